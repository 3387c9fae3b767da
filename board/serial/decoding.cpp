/*
 * Turns the changes of comparator lines into sorted words, matches, events and busy times, and
 * answers queries about them. BusLine holds the changes of one line; Decode hands a set of them to
 * the model's decode function and keeps what lies in the wanted stretch. The queries ask Repeats
 * first, since it decides what mPart holds: one period from time 0, to be shifted by whole
 * periods, or the stretch last decoded by Part. NextMatch keeps a separate stretch, mSearched, for
 * lines that don't repeat, and MatchLine makes pulses of its answers.
 */
#include "board/serial/decoding.h"

#include <algorithm>
#include <chrono>
#include <cmath>

namespace board {

namespace {

// More crossings than that aren't looked at in one go.
constexpr std::size_t mostChanges = 1'000'000, mostInPart = 10'000;

// The least time decoded ahead of a stretch, so that a decoder that starts amid traffic can find
// its place before its results count.
constexpr Time shortestRunIn = 200 * microsecond;

// The time after which all of the lines repeat; 0 when there is none. Lines that never move don't matter.
double CommonPeriod(const std::vector<Tap>& taps) {
    double longest = 0;
    const auto period = [](const Tap& tap) { return tap.comparator.signal ? tap.comparator.signal->Period() : 1; };
    for (const Tap& tap : taps) {
        if (period(tap) == 0) return 0;
        longest = std::max(longest, period(tap));
    }
    // Periods of 300 and 200 give 600: at 300 the second line is half a round off, at 600 it has
    // made three whole rounds. An empty list gives 0, as `longest` is still 0.
    for (int times = 1; times <= 64; ++times) {
        const double common = longest * times;
        const auto fits = [&](const Tap& tap) {
            // The distance from a whole number of rounds, times the line's period, is the error in
            // ticks; it must stay below one.
            const double rounds = common / period(tap);
            return period(tap) <= 1 || std::abs(rounds - std::round(rounds)) * period(tap) < 1;
        };
        if (std::ranges::all_of(taps, fits)) return common;
    }
    return 0;
}

// Both ends are found by bisection, so the times must be sorted, and `from` must not lie after
// `to` or the unsigned difference wraps. Of 10, 20 and 30, from 10 to 30 counts 2.
std::uint64_t Between(const std::vector<Time>& times, Time from, Time to) {  // after `from`, up to `to`
    return static_cast<std::uint64_t>(std::ranges::upper_bound(times, to) - std::ranges::upper_bound(times, from));
}

// Shows a match as a pulse of fixed width. The level is 1 while a match lies after t - width, up
// to t: a match at 100 ns makes it high from 100 ns on and low again at 105 ns.
class MatchLine : public Signal {
public:
    explicit MatchLine(std::shared_ptr<const SerialDecoding> decoding) : mDecoding(std::move(decoding)) {}

    double Level(Time t) const override { return mDecoding->NextMatch(t - width, t) != never ? 1 : 0; }
    Time NextCrossing(Time t, double, Direction direction, Time limit) const override {
        if (direction == Direction::rising) return mDecoding->NextMatch(t, limit);
        // A pulse under way at t is the one whose end is wanted; without one, it is the pulse of
        // the next match. From 102 ns, a match at 100 ns gives 105 ns if the limit allows.
        const Time last = mDecoding->NextMatch(t - width, t);
        const Time start = last != never ? last : mDecoding->NextMatch(t, limit);
        return start != never && start + width <= limit ? start + width : never;
    }
    Range Extremes(Time, Time) const override { return {0, 1}; }
    double Average(Time, Time) const override { return 0; }
    double Mean() const override { return 0; }
    double Period() const override { return mDecoding->Period(); }
    bool Levels(const Instants& times, LevelRow& levels) const override {
        for (int k = 0; k < rowLength; ++k) levels[k] = static_cast<float>(Level(times.At(k)));
        return false;
    }
    SignalPtr Limited(double) const override { return std::make_shared<MatchLine>(*this); }
    SignalPtr Above(double) const override { return std::make_shared<MatchLine>(*this); }

private:
    static constexpr Time width = 5 * nanosecond;

    std::shared_ptr<const SerialDecoding> mDecoding;
};

}  // namespace

// The comparator is asked with the state it is in, so `state` flips after each change. Inversion
// enters just once, in mFirst, as all later levels follow from the number of changes.
BusLine::BusLine(const Tap& tap, Time from, Time to, std::size_t most) {
    bool state = tap.comparator.StateAt(from);
    mFirst = state != tap.inverted;
    for (Time at = from; (at = tap.comparator.NextChange(at, state, to)) != never; state = !state) {
        mChanges.push_back(at);
        // With `most` changes the line counts as incomplete: it is known up to End(), its last
        // change, and no further.
        if (mChanges.size() < most) continue;
        mComplete = false;
        break;
    }
}

std::size_t BusLine::Passed(Time t) const {
    const auto begin = mChanges.begin();
    const auto isAfter = [&](std::size_t place) { return place >= mChanges.size() || mChanges[place] > t; };
    // The time went back behind the last answer, so the change sought is among those already
    // passed.
    if (mPlace > 0 && mChanges[mPlace - 1] > t)
        return mPlace = static_cast<std::size_t>(std::upper_bound(begin, begin + static_cast<long>(mPlace), t) - begin);
    // Small moves forward are settled by up to four single steps; a longer one goes on by
    // bisection from where the steps ended.
    for (int steps = 0; steps < 4; ++steps, ++mPlace)
        if (isAfter(mPlace)) return mPlace;
    return mPlace =
               static_cast<std::size_t>(std::upper_bound(begin + static_cast<long>(mPlace), mChanges.end(), t) - begin);
}

Time BusLine::Next(Time after) const {
    const std::size_t place = Passed(after);
    return place < mChanges.size() ? mChanges[place] : never;
}

Time BusLine::Next(bool level, Time after) const {
    // The level is mFirst, flipped when the count of changes is odd. If it already is the wanted
    // one, the next change leaves it and the one after returns to it. Starting high with changes
    // at 10 and 20, Next(true, 5) skips 10 and gives 20.
    const std::size_t place = Passed(after), skipped = (mFirst != (place % 2 != 0)) == level ? 1 : 0;
    return place + skipped < mChanges.size() ? mChanges[place + skipped] : never;
}

Time BusLine::AfterRest(Time from, Time length) const {
    // A line already high at `from` is counted from there, whenever it really rose.
    for (Time rise = At(from) ? from : Next(true, from); rise != never;) {
        const Time fall = Next(false, rise);
        if (fall == never || fall - rise >= length) return fall;
        rise = Next(true, fall);
    }
    return never;
}

// CommonPeriod reads mModel, so mModel must stay declared before mPeriod: members are set up in
// that order.
SerialDecoding::SerialDecoding(DecoderModel model) : mModel(std::move(model)), mPeriod(CommonPeriod(mModel.taps)) {
    double longest = 1;
    for (const Tap& tap : mModel.taps)
        if (tap.comparator.signal) longest = std::max(longest, tap.comparator.signal->Period());
    constexpr double enough = 2;  // periods: what doesn't come within them never does
    if (mPeriod > 1)
        mModel.foresight = static_cast<Time>(std::min(static_cast<double>(mModel.foresight), enough * mPeriod));
    const auto runIn = [&](Time past) {
        double ticks = static_cast<double>(std::max({shortestRunIn, 2 * mModel.foresight, 2 * past}));
        if (mPeriod > 1) {  // whole periods, so that both ends of a period are decoded alike
            // Two periods at most, unless shortestRunIn needs more. With a short foresight, a
            // period of 30 us makes 200 us into 7 periods, or 210 us, and a period of 1 ms gives
            // one.
            const double most = std::max(enough, std::ceil(shortestRunIn / mPeriod));
            ticks = std::clamp(std::ceil(ticks / mPeriod), 1.0, most) * mPeriod;
        }
        return static_cast<Time>(std::min(std::max(ticks, longest), static_cast<double>(second)));
    };
    mRunIn = runIn(0);
    mMatchRunIn = runIn(mModel.past);
}

// Looks at more than the stretch: a run-in before it, and the foresight after it for items that
// are known late. False means that a line had too many changes and the result may end early.
bool SerialDecoding::Decode(Stretch& stretch, Time runIn, std::size_t most) const {
    if (!mModel.decode) return true;
    const Time from = stretch.from - runIn, to = stretch.to + mModel.foresight;
    std::vector<BusLine> lines;
    Time end = to;
    for (const Tap& tap : mModel.taps) {
        lines.emplace_back(tap, from, end, most);
        // The lines that follow are read no further than this one, and the decoder gets the same
        // end, so a line cut short isn't taken for a quiet one.
        if (!lines.back().IsComplete()) end = lines.back().End();
    }
    Decoded& decoded = stretch.decoded;
    mModel.decode(lines, from, end, decoded);
    // Half open, so that an item on the border of two stretches belongs to just one of them.
    const auto isOutside = [&](Time at) { return at < stretch.from || at >= stretch.to; };
    std::erase_if(decoded.words, [&](const BusWord& word) { return isOutside(word.at); });
    // Queries bisect these lists, so they must be sorted; stable, because words of one instant
    // keep the order in which the decoder gave them.
    std::ranges::stable_sort(decoded.words, {}, &BusWord::at);
    std::erase_if(decoded.matches, isOutside);
    std::ranges::sort(decoded.matches);
    for (std::vector<Time>& events : decoded.events) {
        std::erase_if(events, isOutside);
        std::ranges::sort(events);
    }
    // Cut, not dropped: an interval across a border keeps its part inside, and one wholly outside
    // shrinks to nothing.
    for (auto& [start, stop] : decoded.busy) {
        start = std::clamp(start, stretch.from, stretch.to);
        stop = std::clamp(stop, stretch.from, stretch.to);
    }
    return end == to;
}

bool SerialDecoding::Repeats() const {
    if (mRepeats) return *mRepeats;
    // Set before the tests, so that a no from any return below is remembered and the period isn't
    // decoded again.
    mRepeats = false;
    if (mPeriod == 0 || mPeriod > 100.0 * second) return false;
    Stretch period{0, std::max<Time>(std::llround(mPeriod), 1), {}};
    if (!Decode(period, mMatchRunIn, mostChanges)) return false;
    mPart = std::move(period);
    return *(mRepeats = true);
}

// The reference points into mPart and its content lasts until another stretch is decoded. A kept
// stretch may be longer than the one asked for, so callers pick out their times.
const Decoded& SerialDecoding::Part(Time from, Time to) const {
    if (!mPart || mPart->from > from || mPart->to < to) {
        mPart = Stretch{from, to, {}};
        Decode(*mPart, mRunIn, mostChanges);
    }
    return mPart->decoded;
}

void SerialDecoding::Words(Time from, Time to, const std::function<bool(const BusWord&)>& take) const {
    if (from >= to) return;
    const auto walk = [&](const std::vector<BusWord>& words, Time shift) {
        for (auto word = std::ranges::lower_bound(words, from - shift, {}, &BusWord::at);
             word != words.end() && word->at + shift < to; ++word)
            if (!take({word->at + shift, word->word})) return false;
        return true;
    };
    if (!Repeats()) {
        walk(Part(from, to).words, 0);
        return;
    }
    // Without this, the loop below would go through every round up to `to` for nothing.
    if (mPart->decoded.words.empty()) return;
    for (double round = std::floor(static_cast<double>(from) / mPeriod);; ++round) {
        // Rounded anew from the exact period, so that errors don't add up: with a period of
        // 1000.4, round 10 starts at 10004, not at 10000.
        const Time shift = std::llround(round * mPeriod);
        if (shift >= to || !walk(mPart->decoded.words, shift)) return;
    }
}

std::optional<std::uint32_t> SerialDecoding::WordBefore(Time t) const {
    std::optional<std::uint32_t> last;
    // One period back meets the last word if the period has any; the extra tick makes up for the
    // fraction cut off.
    const Time past = Repeats() ? static_cast<Time>(mPeriod) + 1 : mRunIn;
    Words(t - past, t, [&](const BusWord& word) {
        last = word.word;
        return true;
    });
    return last;
}

Time SerialDecoding::NextMatch(Time after, Time limit) const {
    const auto find = [&](const std::vector<Time>& matches, Time shift) {
        const auto match = std::ranges::upper_bound(matches, after - shift);
        return match != matches.end() && *match + shift <= limit ? *match + shift : never;
    };
    if (Repeats()) {
        if (mPart->decoded.matches.empty()) return never;
        const double round = std::floor(static_cast<double>(after) / mPeriod);
        // Two rounds are enough, as the period has a match. With a period of 1000 and a match at
        // 300, a search after 2500 passes over 2300 and finds 3300.
        for (int i = 0; i < 2; ++i) {
            const Time found = find(mPart->decoded.matches, std::llround((round + i) * mPeriod));
            if (found != never) return found;
        }
        return never;
    }
    // In pieces. What takes too long is left out, as a search does that can't keep up with its signals.
    using Clock = std::chrono::steady_clock;
    constexpr auto patience = std::chrono::milliseconds(2);
    const Time piece = std::max(mMatchRunIn, millisecond);
    for (const Clock::time_point start = Clock::now(); after < limit && Clock::now() - start < patience;) {
        if (!mSearched || mSearched->from > after + 1 || mSearched->to <= after + 1) {
            mSearched = Stretch{after + 1, after + 1 + piece, {}};
            Decode(*mSearched, mMatchRunIn, mostInPart);
        }
        const Time found = find(mSearched->decoded.matches, 0);
        if (found != never) return found;
        // The piece is searched up to its last tick, so the next one starts at its `to`, without a
        // gap.
        after = mSearched->to - 1;
    }
    return never;
}

// Of what `measure` gives for a stretch of a decoded part.
template <class Measure>
std::uint64_t SerialDecoding::Sum(Time from, Time to, Measure measure) const {
    if (from >= to) return 0;
    if (!Repeats()) {  // a tenth of a second tells the rate
        const Time sample = std::min(to - from, second / 10), end = std::max(to, sample);
        const Decoded& part = mPart && mPart->to - mPart->from >= sample ? mPart->decoded : Part(end - sample, end);
        // Read after Part, which may have replaced mPart. With 50 events in a part of a tenth of a
        // second, a whole second has a share of 10 and gives 500.
        const double share = static_cast<double>(to - from) / static_cast<double>(mPart->to - mPart->from);
        return static_cast<std::uint64_t>(static_cast<double>(measure(part, mPart->from - 1, mPart->to)) * share + 0.5);
    }
    const Decoded& period = mPart->decoded;
    const auto upTo = [&](Time t, double round) {
        return measure(period, Time{-1}, t - std::llround(round * mPeriod));
    };
    const double first = std::floor(static_cast<double>(from) / mPeriod),
                 last = std::floor(static_cast<double>(to) / mPeriod);
    const std::uint64_t all = measure(period, Time{-1}, mPart->to);
    // Whole periods, plus the begun one at `to`, less what came before `from`. With a period of
    // 1000 and events at 100 and 600, from 500 to 2300 gives 2 * 2 + 1 - 1 = 4.
    return all * static_cast<std::uint64_t>(last - first) + upTo(to, last) - upTo(from, first);
}

std::uint64_t SerialDecoding::Count(eBusEvent event, Time from, Time to) const {
    return Sum(from, to, [event](const Decoded& part, Time start, Time end) {
        return Between(part.events[static_cast<std::size_t>(event)], start, end);
    });
}

Time SerialDecoding::Busy(Time from, Time to) const {
    return static_cast<Time>(Sum(from, to, [](const Decoded& part, Time start, Time end) {
        Time sum = 0;
        // An interval gives its overlap with the window, or 0: 100 to 300 and 500 to 900, seen
        // from 200 to 600, give 100 + 100.
        for (const auto& [first, last] : part.busy)
            sum += std::max<Time>(std::min(last, end) - std::max(first, start), 0);
        return static_cast<std::uint64_t>(sum);
    }));
}

SignalPtr MakeMatchLine(std::shared_ptr<const SerialDecoding> decoding) {
    return std::make_shared<MatchLine>(std::move(decoding));
}

}  // namespace board
