// Buses that rest between two levels: MIL-STD-1553 and ARINC 429.

#include <algorithm>
#include <cmath>
#include <limits>

#include "board/serial/wires.h"

namespace board {

namespace {

// Decodes two buses whose signal is positive, negative or at rest, each seen through two compared
// lines. Runs merges the lines into stretches of one level; M1553Walk or A429Walk then goes
// through them in time order and writes words, trigger matches and event counts into Decoded.
// Read1553 and ReadA429 turn registers into a setup and a decode function that holds its own copy
// of it, so later register changes don't reach a model already made. The walks keep references to
// setup and output and live for one decode call.
struct Run {
    Time start, end;
    int level;  // 1, -1, or 0 at rest
};

// Both inputs high mean +, both low -. The short rest between two levels belongs to their edge.
std::vector<Run> Runs(const BusLine& high, const BusLine& low, Time from, Time to, Time shortest) {
    std::vector<Run> runs;
    for (Time at = from; at < to;) {
        const Time next = std::min({high.Next(at), low.Next(at), to});
        const bool isHigh = high.At(at);
        const int level = isHigh != low.At(at) ? 0 : isHigh ? 1 : -1;
        // A rest shorter than the limit is added to the level before it: + up to 10.0 us, rest up
        // to 10.1, then - gives a + run that ends at 10.1. A rest cut off by the window's end
        // stays a rest, since its real length is unknown.
        if (!runs.empty() && (level == runs.back().level || (level == 0 && next - at < shortest && next != to)))
            runs.back().end = next;
        else
            runs.push_back({at, next, level});
        at = next;
    }
    return runs;
}

// Before the first run the line counts as resting. The runs join without holes, so the last one
// begun by t is the one that holds t.
int LevelAt(const std::vector<Run>& runs, Time t) {
    const auto run = std::ranges::upper_bound(runs, t, {}, &Run::start);
    return run == runs.begin() ? 0 : std::prev(run)->level;
}

}  // namespace

// ---- MIL-STD-1553

namespace {

struct M1553Setup {
    std::optional<reg::m1553::eTrigger> trigger;
    PatternTrigger pattern;
};

class M1553Walk {
public:
    M1553Walk(const M1553Setup& setup, std::vector<Run> runs, Decoded& out)
        : mSetup(setup), mRuns(std::move(runs)), mOut(out) {}

    void Run() {
        for (Time start = AfterRest(std::numeric_limits<Time>::min()); start != never;) {
            const auto turn = RunAfter(start + bit / 4);
            if (turn == mRuns.end()) return;
            const int first = LevelAt(mRuns, start + bit / 4);
            const Time middle = turn->start;
            // A sync is 1.5 bits of one level and 1.5 of the other. The turn may lie 1.25 to 1.75
            // us after the start. The second half has just a lower limit, because a first bit that
            // begins at the same level stretches it to 2 us.
            const bool isSync = turn->level == -first && std::abs(middle - start - 3 * bit / 2) < bit / 4 &&
                                turn->end - middle > 5 * bit / 4;
            if (!isSync) {
                Put(start, eWord::wrongSync);
                Match(reg::m1553::eTrigger::syncError, start);
            }
            const Time end = isSync ? Word(start, middle, first > 0) : never;
            // A level a quarter bit after the end means that the next word joins directly.
            // Otherwise the search for a start goes back one bit, so that one slightly ahead of
            // the computed end isn't missed; after a failure it goes on from the sync's middle.
            const bool isFollowed = end != never && LevelAt(mRuns, end + bit / 4) != 0;
            start = isFollowed ? end : AfterRest(end != never ? end - bit : middle);
        }
    }

private:
    using eWord = reg::m1553::eWord;
    static constexpr Time bit = microsecond;

    std::vector<board::Run>::const_iterator RunAfter(Time t) const {
        return std::ranges::upper_bound(mRuns, t, {}, &board::Run::start);
    }
    // The window's first run doesn't count as a start, as nothing shows that a rest came before
    // it.
    Time AfterRest(Time t) const {
        for (auto run = RunAfter(t); run != mRuns.end(); ++run)
            if (run->level != 0 && run != mRuns.begin() && std::prev(run)->level == 0) return run->start;
        return never;
    }

    void Put(Time at, eWord word, std::uint32_t value = 0) { mOut.Word(at, reg::m1553::word(word) | value); }
    void Match(reg::m1553::eTrigger kind, Time at) {
        if (mSetup.trigger == kind) mOut.Match(at);
    }

    // Gives the word's end, never when it breaks off.
    Time Word(Time start, Time middle, bool isCommand) {
        using enum reg::m1553::eTrigger;
        Put(start, isCommand ? eWord::commandSync : eWord::dataSync);
        Match(isCommand ? commandStart : dataStart, start);
        Time begin = middle + 3 * bit / 2;
        std::uint32_t word = 0;
        bool isOdd = false;
        reg::BitPattern history;
        // Sixteen data bits and the parity bit. A bit is 1 when its first half is positive, and
        // the second half must have the opposite level.
        for (int place = 0; place <= 16; ++place, begin += bit) {
            const Time at = begin + 3 * bit / 4;
            const int level = LevelAt(mRuns, begin + bit / 4);
            if (level == 0 || LevelAt(mRuns, at) != -level) {
                Put(at, eWord::wrongManchester);
                Match(manchester, at);
                return never;
            }
            // Taking the start anew from that edge keeps a sender's clock error from adding up: an
            // edge at 10.55 us puts the bit's start at 10.05 and the next at 11.05. The check
            // above ensures that there is such a run.
            begin = RunAfter(begin + bit / 4)->start - bit / 2;  // each bit has an edge in its middle
            isOdd ^= level > 0;
            // Parity counts for isOdd but stays out of the word. Leaving here also skips the step
            // to a next bit, so begin is still the parity bit's start below.
            if (place == 16) break;
            word = word << 1 | (level > 0 ? 1u : 0);
            history.Take(level > 0);
            if (isCommand && mSetup.pattern.Matches(history, place + 1)) mOut.Match(at);
            if (place == 7) Put(at, isCommand ? eWord::commandHigh : eWord::dataHigh, word);
        }
        const Time last = begin + 3 * bit / 4;
        const eWord command = isOdd ? eWord::commandLow : eWord::commandWithWrongParity,
                    data = isOdd ? eWord::dataLow : eWord::dataWithWrongParity;
        Put(last, isCommand ? command : data, word & 0xFF);
        if (!isOdd) Match(parityError, last);
        Match(isCommand ? commandStop : dataStop, last);
        // A word with wrong parity counts as a frame too; one that broke off has returned before.
        mOut.Count(last, eBusEvent::frame);
        return begin + bit;
    }

    const M1553Setup& mSetup;
    std::vector<board::Run> mRuns;
    Decoded& mOut;
};

}  // namespace

DecoderModel Read1553(const DecoderWires& wires, int unit) {
    using namespace reg::m1553;
    const std::uint32_t control = wires.Value(reg::fpga::mil1553 + unit);
    if ((control & disabled) != 0) return {};
    M1553Setup setup;
    const reg::eExtTrigInput own = unit == 0 ? reg::eExtTrigInput::m1553First : reg::eExtTrigInput::m1553Second;
    // Trigger and pattern are set just when the FPGA's trigger input selects them; otherwise the
    // unit decodes without matches.
    if (wires.Trigger() == own) setup.trigger = trigger.Of(control);
    if (wires.Trigger() == reg::eExtTrigInput::serialPattern)
        setup.pattern = ReadPatternTrigger(wires, reg::pattern1553 + static_cast<std::uint32_t>(unit));
    const auto decode = [setup](std::span<const BusLine> lines, Time from, Time to, Decoded& out) {
        M1553Walk(setup, Runs(lines[0], lines[1], from, to, microsecond / 5), out).Run();
    };
    // A word takes 3 + 16 + 1 = 20 us, so 24 us spans a whole one.
    return {
        {wires.FpgaLine(static_cast<int>(highLine.Of(control))), wires.FpgaLine(static_cast<int>(lowLine.Of(control)))},
        decode,
        24 * microsecond,
        microsecond};
}

// ---- ARINC 429

namespace {

struct A429Setup {
    Time bit, shortest, longest, idle;  // of a bit's step; the pause between two words
    std::optional<reg::a429::eTrigger> trigger{};
    PatternTrigger pattern{};
};

class A429Walk {
public:
    A429Walk(const A429Setup& setup, std::vector<Run> runs, Decoded& out)
        : mSetup(setup), mPulses(std::move(runs)), mOut(out) {
        // Each bit returns to rest, so without the rests one pulse is one bit, and equal
        // neighbours stay separate.
        std::erase_if(mPulses, [](const board::Run& run) { return run.level == 0; });
    }

    void Run() {
        // Pulses that start less than two bits apart form a word; with 10 us bits, a distance of
        // 20 us begins a new one. The pause is measured from the last pulse's end and reported
        // ahead of the word it precedes.
        for (std::size_t first = 0, next; first < mPulses.size(); first = next) {
            next = first + 1;
            while (next < mPulses.size() && mPulses[next].start - mPulses[next - 1].start < 2 * mSetup.bit) ++next;
            if (first > 0 && mPulses[first].start - mPulses[first - 1].end < mSetup.idle) Gap(mPulses[first].start);
            Word(std::span(mPulses).subspan(first, next - first));
        }
    }

private:
    using eWord = reg::a429::eWord;
    using eTrigger = reg::a429::eTrigger;
    static constexpr std::size_t bits = 32;

    void Put(Time at, eWord word, std::uint32_t value = 0) { mOut.Word(at, reg::a429::word(word) | value); }
    void Match(std::initializer_list<eTrigger> kinds, Time at) {
        if (mSetup.trigger && std::ranges::find(kinds, *mSetup.trigger) != kinds.end()) mOut.Match(at);
    }

    void Gap(Time end) {
        Put(end - mSetup.bit / 2, eWord::wrongGap);
        mOut.Count(end, eBusEvent::third);
        Match({eTrigger::gapError, eTrigger::wordOrGapError, eTrigger::anyError}, end);
    }

    void Word(std::span<const board::Run> pulses) {
        const Time end = pulses.back().end;
        Match({eTrigger::start}, pulses.front().start);
        bool isRegular = pulses.size() == bits, isOdd = false;
        std::uint32_t label = 0, others = 0;
        reg::BitPattern history;
        for (std::size_t place = 0; place < std::min(pulses.size(), bits); ++place) {
            const bool level = pulses[place].level > 0;
            // The first bit has no predecessor, so the nominal bit time stands in for its step.
            const Time at = pulses[place].end,
                       step = place > 0 ? pulses[place].start - pulses[place - 1].start : mSetup.bit;
            isRegular = isRegular && step >= mSetup.shortest && step <= mSetup.longest;
            isOdd ^= level;
            history.Take(level);
            if (mSetup.pattern.Matches(history, static_cast<int>(place) + 1)) mOut.Match(at);
            // The label arrives highest bit first, the rest lowest bit first.
            if (place < 8)
                label = label << 1 | (level ? 1u : 0);
            else
                others |= (level ? 1u : 0) << (place - 8);
            if (place == 7) Put(at, eWord::label, label);
            if (place == 9) Put(at, eWord::sdi, others & 3);
            // Bits 0 and 1 of others are the SDI, 2 to 20 the data, 21 and 22 the SSM, 23 the
            // parity. Data 6ABCD thus gives CD here and 6AB at place 28.
            if (place == 17) Put(at, eWord::dataLow, others >> 2 & 0xFF);
            if (place == 28) Put(at, eWord::dataHigh, others >> 10 & 0x7FF);
        }
        // Fields already written stay, but a word with a wrong number of pulses or a step out of
        // range is no frame and gets no SSM.
        if (!isRegular) {
            Put(end, eWord::wrongLength);
            mOut.Count(end, eBusEvent::third);
            Match({eTrigger::wordError, eTrigger::wordOrGapError, eTrigger::anyError}, end);
            return;
        }
        Put(end, isOdd ? eWord::ssm : eWord::ssmWithWrongParity, others >> 21 & 3);
        mOut.Count(end, eBusEvent::frame);
        // With wrong parity the word counts twice, as a frame and as an error, and still matches
        // stop.
        if (!isOdd) mOut.Count(end, eBusEvent::third);
        if (!isOdd) Match({eTrigger::parityError, eTrigger::anyError}, end);
        Match({eTrigger::stop}, end);
    }

    const A429Setup& mSetup;
    std::vector<board::Run> mPulses;
    Decoded& mOut;
};

}  // namespace

DecoderModel ReadA429(const DecoderWires& wires, int unit) {
    using namespace reg::a429;
    // Both units' registers have the same layout, so one distance shifts every address.
    const int block = unit == 0 ? 0 : reg::fpga::a429cntrl_2 - reg::fpga::a429cntrl;
    const std::uint32_t control = wires.Value(reg::fpga::a429cntrl + block);
    if ((control & disabled) != 0) return {};
    const auto time = [&](reg::Fpga id) { return FromSeconds(wires.Value(id + block) / reg::fpgaDecoderClock); };
    // A register time of 7.2 us gives a bit of 10 us.
    A429Setup setup{.bit = static_cast<Time>(static_cast<double>(time(reg::fpga::a429Time2)) / 0.72),
                    .shortest = time(reg::fpga::a429Time3),
                    .longest = time(reg::fpga::a429Time4),
                    .idle = time(reg::fpga::a429TimeIdle)};
    // With a bit time of zero, each pulse would become a word of its own.
    if (setup.bit <= 0) return {};
    if (wires.Trigger() == (unit == 0 ? reg::eExtTrigInput::a429First : reg::eExtTrigInput::a429Second))
        setup.trigger = trigger.Of(control);
    if (wires.Trigger() == reg::eExtTrigInput::serialPattern)
        setup.pattern = ReadPatternTrigger(wires, reg::patternA429 + static_cast<std::uint32_t>(unit));
    const auto decode = [setup](std::span<const BusLine> lines, Time from, Time to, Decoded& out) {
        A429Walk(setup, Runs(lines[0], lines[1], from, to, setup.bit / 8), out).Run();
    };
    return {
        {wires.FpgaLine(static_cast<int>(highLine.Of(control))), wires.FpgaLine(static_cast<int>(lowLine.Of(control)))},
        decode,
        40 * setup.bit,
        setup.bit};
}

}  // namespace board
