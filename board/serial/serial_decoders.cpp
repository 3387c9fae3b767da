/*
 * Builds decodings from the board's registers when they are asked for, and serves matches,
 * captures and counters from them. At makes or reuses the decoding of a numbered decoder, while
 * Change and Forget drop them when settings or wiring change. CountUpToNow has to run before a
 * decoding goes, because the tallies are brought up to date with the one that held until then.
 * Look repeats the check of At while something counts, and OnBus tells triggers and captures which
 * decoder a bus carries.
 */
#include "board/serial/serial_decoders.h"

#include <algorithm>
#include <utility>

namespace board {

namespace {

const Attach<SerialDecoders> attach;

using reg::eFpgaDecoder;

constexpr std::uint32_t saturated = 0xFFFFFFFF;

// The tallies have 64 bits and the registers 32: a count beyond the range reads as all ones rather
// than starting again from 0.
std::uint64_t Saturated(std::uint64_t count) {
    return std::min<std::uint64_t>(count, saturated);
}

// Two UART words in one time step: what only one line has stays, of what both words have something is lost.
std::uint32_t MergeHalves(std::uint32_t first, std::uint32_t second) {
    using enum reg::uart::eWord;
    constexpr std::uint32_t silent = reg::uart::word(nothing), lost = reg::uart::word(tooMany);
    std::uint32_t merged = 0;
    for (int half = 0; half <= reg::uart::txHalf; half += reg::uart::txHalf) {
        const std::uint32_t a = first >> half & 0xFFFF, b = second >> half & 0xFFFF;
        // Each half is settled by itself: if both words have something in the low half and just
        // one in the high half, the low half becomes `lost` and the high half is kept.
        merged |= (a == silent ? b : b == silent ? a : lost) << half;
    }
    return merged;
}

// These bits of a CAN control word only run its counters.
constexpr std::uint32_t canCounterBits =
    reg::can::resetsEvents | reg::can::countsEvents | reg::can::resetsLoad | reg::can::countsLoad;

// By the event source code.
std::optional<eFpgaDecoder> CountedDecoder(std::uint32_t code) {
    constexpr std::optional<eFpgaDecoder> sources[] = {
        eFpgaDecoder::uart1, eFpgaDecoder::uart2, eFpgaDecoder::flexRay1,  eFpgaDecoder::flexRay2,
        std::nullopt,        std::nullopt,        eFpgaDecoder::a429First, eFpgaDecoder::a429Second};
    // The mask lets callers pass a register that is merely shifted, with other fields still above
    // the code. Codes 4 and 5 have no decoder, code 6 gives a429First.
    return sources[code & 7];
}

eFpgaDecoder PatternDecoder(std::uint32_t code) {
    constexpr eFpgaDecoder decoders[] = {eFpgaDecoder::lin1,        eFpgaDecoder::lin2,      eFpgaDecoder::m1553First,
                                         eFpgaDecoder::m1553Second, eFpgaDecoder::flexRay1,  eFpgaDecoder::flexRay2,
                                         eFpgaDecoder::a429First,   eFpgaDecoder::a429Second};
    return decoders[code & 7];
}

}  // namespace

std::vector<reg::SerialEntry> SerialCapture::Entries(int lane, Time trigger, std::int64_t first, Time end) const {
    // The first entry is a header whose word becomes the number of entries after it. A lane
    // without a decoding returns it alone, with 0.
    std::vector<reg::SerialEntry> entries{{0, 0}};
    const SerialDecoding* decoding = lanes.at(static_cast<std::size_t>(lane)).get();
    if (!decoding) return entries;
    const Time from = trigger + first * period;
    const std::optional<std::uint32_t> rest = decoding->RestWord();
    // The record opens with the rest word when the last word before it was that one, or when none
    // was found.
    if (rest && decoding->WordBefore(from).value_or(*rest) == *rest)
        entries.push_back({static_cast<std::int32_t>(first), *rest});
    decoding->Words(from, end, [&](const BusWord& word) {
        const auto sample =
            static_cast<std::int32_t>((word.at - trigger - (word.at < trigger ? period - 1 : 0)) / period);
        // One sample holds one word. The size test keeps the header from being taken for a word of
        // sample 0.
        if (entries.size() > 1 && entries.back().sample == sample) {
            std::uint32_t& kept = entries.back().word;
            // Without halves the later word wins, with a mark that something was lost.
            kept = decoding->HasHalves() ? MergeHalves(kept, word.word) : word.word | reg::serialWordsLost;
        } else {
            entries.push_back({sample, word.word});
        }
        // The size includes the header, so the walk stops once mostSerialEntries entries follow
        // it.
        return entries.size() <= reg::mostSerialEntries;
    });
    entries[0].word = static_cast<std::uint32_t>(entries.size() - 1);
    return entries;
}

SerialDecoders::SerialDecoders(Board& board) : mBoard(board), mFrontEnd(board.Get<AnalogFrontEnd>()) {
    WatchSettings();
    // Other wiring makes the decodings stale, although no register was written.
    board.Get<PatchPanel>().OnChange([this] { Forget(); });
    for (int unit = 0; unit < 2; ++unit) {
        ServeCanCounters(unit);
        ServeEventCounters(unit);
    }
    Look();
}

// Registers are written anew whenever anything is set; only what differs counts.
void SerialDecoders::WatchSettings() {
    // A value that is the same as before must not lead to Change, which would throw away all
    // decodings.
    const auto note = [this](std::uint32_t& seen, std::uint32_t value) {
        if (seen == value) return;
        seen = value;
        Change();
    };
    const int last = mBoard.Asics() - 1;
    for (int id = reg::serI2C1cntrl1; id <= reg::serDbnc; ++id) {
        // Starting, stopping or resetting a CAN counter leaves the decoding as it is, so these
        // bits are masked out before the comparison; ServeCanCounters deals with them.
        const std::uint32_t ignored = id == reg::serCAN1cntrl1 || id == reg::serCAN2cntrl1 ? canCounterBits : 0;
        const bool isOutput = id >= reg::serlOutputA && id <= reg::serlOutCntrl;
        mBoard.OnWrite(static_cast<reg::Asic>(id), [=, this](Place at, std::uint64_t value) {
            // The decoder settings that matter are those of the last ASIC. Of the others, writes
            // to the output registers count, and without a comparison.
            if (at.asic == last)
                note(mAsicSeen[static_cast<std::size_t>(id)], static_cast<std::uint32_t>(value) & ~ignored);
            else if (isOutput)  // the first ASIC's lead to the second
                Change();
        });
    }
    const auto watch = [&](int first, int end) {
        for (int id = first; id <= end; ++id)
            mBoard.OnWrite(static_cast<reg::Fpga>(id),
                           [=, this](std::uint32_t value) { note(mFpgaSeen[static_cast<std::size_t>(id)], value); });
    };
    // The trigger mode belongs to the settings too, since a decoder's model depends on it:
    // ReadFlexRay, for one, takes from it what is to match.
    watch(reg::fpga::line_trigger_mode, reg::fpga::line_trigger_mode);
    watch(reg::fpga::serialDecoderBusSel, reg::fpga::uartIdleCount);
    watch(reg::fpga::i2sControl, reg::fpga::uartIdleCount_2);
    watch(reg::fpga::linControl_2, reg::fpga::a429TimeIdle_2);
}

DecoderModel SerialDecoders::Read(int decoder) {
    const DecoderWires wires(mBoard, mFrontEnd);
    // Decoder numbers lie in blocks, in the order I2C, SPI, CAN, FPGA, and the tests rely on that
    // order. spiTrigger isn't below `fpga`, so it has to be sorted out before the switch.
    if (decoder < spi1) return ReadI2c(wires, decoder - i2c1);
    if (decoder < can1) return ReadSpi(wires, decoder - spi1);
    if (decoder < fpga) return ReadCan(wires, decoder - can1);
    if (decoder == spiTrigger) return ReadSpiTrigger(wires);
    switch (static_cast<eFpgaDecoder>(decoder - fpga)) {
        case eFpgaDecoder::uart1:
            return ReadUart(wires, 0);
        case eFpgaDecoder::uart2:
            return ReadUart(wires, 1);
        case eFpgaDecoder::i2s:
            return ReadI2s(wires);
        case eFpgaDecoder::lin1:
            return ReadLin(wires, 0);
        case eFpgaDecoder::lin2:
            return ReadLin(wires, 1);
        case eFpgaDecoder::m1553First:
            return Read1553(wires, 0);
        case eFpgaDecoder::m1553Second:
            return Read1553(wires, 1);
        case eFpgaDecoder::flexRay1:
            return ReadFlexRay(wires, 0);
        case eFpgaDecoder::flexRay2:
            return ReadFlexRay(wires, 1);
        case eFpgaDecoder::a429First:
            return ReadA429(wires, 0);
        case eFpgaDecoder::a429Second:
            return ReadA429(wires, 1);
    }
    // An empty model has no decode function, so its decoding is off and yields nothing.
    return {};
}

void SerialDecoders::Change() {
    ++mChanges;
    mChangedAt = mBoard.Now();
    // Forget first, as it still counts with the old decodings; Look then sees to it that running
    // counters get new ones.
    Forget();
    Look();
}

// What was decoded until now has been right so far.
void SerialDecoders::Forget() {
    // Must come before the units are emptied, because Add takes the decodings from there. Captures
    // and match lines that share a decoding keep it alive.
    CountUpToNow();
    for (Unit& unit : mUnits) unit = {};
}

// Decodings are made on first use and stay until Forget or until the front end reports other
// inputs.
SerialDecoders::Unit& SerialDecoders::At(int decoder) {
    Unit& unit = mUnits.at(static_cast<std::size_t>(decoder));
    const unsigned inputs = mFrontEnd.Changes();
    if (unit.decoding && unit.inputs == inputs) return unit;
    // The time up to now belongs to the old inputs, so it is counted before the decoding is
    // replaced. CountUpToNow doesn't call At, so this can't go round in circles.
    if (unit.decoding) CountUpToNow();
    unit.decoding = std::make_shared<SerialDecoding>(Read(decoder));
    unit.matches = MakeMatchLine(unit.decoding);
    unit.inputs = inputs;
    return unit;
}

int SerialDecoders::OnBus(int bus) {
    const DecoderWires wires(mBoard, mFrontEnd);
    // One register holds the outputs of two buses: buses 2 and 3 are both in the second.
    const auto output = static_cast<int>(reg::BusOutput(bus).Of(wires.Value(reg::serBusOutSelA + bus / 2)));
    const auto from = [output](reg::eBusOutput first) { return output - static_cast<int>(first); };
    const auto within = [](int place, int count) { return place >= 0 && place < count; };
    constexpr int oldSpi = 2, buses = 4;
    if (within(from(reg::eBusOutput::i2c1), 2)) return i2c1 + from(reg::eBusOutput::i2c1);
    // SPI has two blocks of output codes that lead to the same four decoders. In this one, code 3
    // is place 1 and gives spi1 + 1.
    if (within(output - oldSpi, 4)) return spi1 + output - oldSpi;
    if (within(from(reg::eBusOutput::spi1), 4)) return spi1 + from(reg::eBusOutput::spi1);
    if (within(from(reg::eBusOutput::can1), 2)) return can1 + from(reg::eBusOutput::can1);
    if (!within(from(reg::eBusOutput::fpgaBus1), buses)) return -1;
    // An FPGA bus takes a second step: another register selects which FPGA decoder it carries, and
    // codes past the last decoder give -1.
    const auto select = reg::FpgaBusDecoder(from(reg::eBusOutput::fpgaBus1));
    const int decoder = static_cast<int>(select.Of(wires.Value(reg::fpga::serialDecoderBusSel)));
    return decoder <= static_cast<int>(eFpgaDecoder::a429Second) ? fpga + decoder : -1;
}

// Null when the bus carries no decoder; callers have to be ready for that.
SignalPtr SerialDecoders::BusMatches(int bus) {
    const int decoder = OnBus(bus);
    return decoder < 0 ? nullptr : At(decoder).matches;
}

// The trigger mode names the decoder whose matches are wanted. Modes that belong to no serial
// decoder give null.
SignalPtr SerialDecoders::FpgaMatches() {
    using enum reg::eExtTrigInput;
    const auto of = [this](eFpgaDecoder decoder) { return At(fpga + static_cast<int>(decoder)).matches; };
    switch (static_cast<reg::eExtTrigInput>(mBoard.Value(reg::fpga::line_trigger_mode))) {
        case uart1:
            return of(eFpgaDecoder::uart1);
        case uart2:
            return of(eFpgaDecoder::uart2);
        case i2s:
            return of(eFpgaDecoder::i2s);
        case serialPattern:
            return of(PatternDecoder(reg::patternDecoder.Of(mBoard.Value(reg::fpga::trigControl))));
        case m1553First:
            return of(eFpgaDecoder::m1553First);
        case m1553Second:
            return of(eFpgaDecoder::m1553Second);
        case spi:
            return At(spiTrigger).matches;
        // Both FlexRay units share this mode. The bit that picks one must be read here as in
        // ReadFlexRay, or the line would come from the unit that doesn't trigger on frames.
        case flexRayFrame:
            return of((mBoard.Value(reg::fpga::FlexMisc) & reg::flexray::secondDecoder) != 0 ? eFpgaDecoder::flexRay2
                                                                                             : eFpgaDecoder::flexRay1);
        case flexRayError1:
            return of(eFpgaDecoder::flexRay1);
        case flexRayError2:
            return of(eFpgaDecoder::flexRay2);
        case a429First:
            return of(eFpgaDecoder::a429First);
        case a429Second:
            return of(eFpgaDecoder::a429Second);
        case linChecksum1:
        case linParity1:
            return of(eFpgaDecoder::lin1);
        case linChecksum2:
        case linParity2:
            return of(eFpgaDecoder::lin2);
        default:
            return nullptr;
    }
}

SerialCapture SerialDecoders::Capture() {
    const DecoderWires wires(mBoard, mFrontEnd);
    const std::uint32_t config = wires.Value(reg::logic_store_config);
    const std::uint32_t held = wires.Value(reg::serDecodePcntrl),
                        busSelect = wires.Value(reg::fpga::serialDecoderBusSel);
    SerialCapture capture;
    // The base step depends on the board's sample rate and is stretched by the divider plus one:
    // from 1280, a register value of 0 gives 1280 and a value of 3 gives 5120.
    capture.period =
        (mBoard.Type().samplesPerNs == 5 ? 1280 : 1600) * (static_cast<Time>(wires.Value(reg::logic_store_N)) + 1);
    constexpr std::uint32_t all = 3;
    const std::uint32_t lanes = reg::serialLanes.Of(config);
    // Codes 0 to 2 are the number of lanes, while 3 means four of them. With four, each lane shows
    // the bus of its own number; otherwise the configuration names the bus.
    for (std::uint32_t lane = 0; lane < (lanes == all ? 4 : lanes); ++lane) {
        const auto bus = static_cast<int>(lanes == all ? lane
                                          : lane == 0  ? reg::busOfLane0.Of(config)
                                                       : reg::busOfLane1.Of(config));
        const int decoder = OnBus(bus);
        // A lane whose bus has no decoder or is held gets no decoding.
        if (decoder < 0 || (held >> bus & 1) != 0) continue;
        const auto output = reg::BusOutput(bus).Of(wires.Value(reg::serBusOutSelA + bus / 2));
        const int fpgaBus = static_cast<int>(output) - static_cast<int>(reg::eBusOutput::fpgaBus1);
        // FPGA buses have a reset bit of their own, beside the hold bits above.
        if (fpgaBus >= 0 && (busSelect & reg::FpgaBusReset(fpgaBus)) != 0) continue;
        capture.lanes[lane] = At(decoder).decoding;
    }
    return capture;
}

// ---- Counters

std::optional<int> SerialDecoders::EventSource(std::size_t group, std::size_t counter) const {
    // A code takes four bits and a group three codes, so group 1, counter 2 starts at bit 12 + 8 =
    // 20.
    const auto source = CountedDecoder(mBoard.Value(reg::fpga::eventCntSrc) >> (12 * group + 4 * counter));
    return source ? std::optional(fpga + static_cast<int>(*source)) : std::nullopt;
}

void SerialDecoders::Add(int decoder, Tally& tally, bool isLoad) {
    const std::shared_ptr<const SerialDecoding> decoding = mUnits[static_cast<std::size_t>(decoder)].decoding;
    if (!decoding) return;  // its settings are just being written: the time counts when they are complete
    // `since` moves on even when the tally is stopped or the decoder is off, so that this time
    // isn't added later.
    const Time now = mBoard.Now(), since = std::exchange(tally.since, now);
    if (!tally.runs || now <= since || !decoding->IsOn()) return;
    if (isLoad) {
        // Load is kept in bit times: `total` is the time that passed, `busy` the part of it in
        // which the bus was in use.
        tally.total += (now - since) / decoding->Bit();
        tally.busy += decoding->Busy(since, now) / decoding->Bit();
        return;
    }
    // All kinds are tallied, whichever of them is read later.
    for (std::size_t kind = 0; kind < tally.events.size(); ++kind)
        tally.events[kind] += decoding->Count(static_cast<eBusEvent>(kind), since, now);
}

// By the decodings as they were until now.
void SerialDecoders::CountUpToNow() {
    // Goes by the decodings already in mUnits and makes none. A caller that needs a count now
    // therefore calls At first.
    for (std::size_t unit = 0; unit < 2; ++unit) {
        Add(can1 + static_cast<int>(unit), mCanEvents[unit], false);
        Add(can1 + static_cast<int>(unit), mCanLoad[unit], true);
        for (std::size_t counter = 0; counter < 3; ++counter)
            if (const auto source = EventSource(unit, counter)) Add(*source, mFpgaEvents[unit][counter], false);
    }
}

// Thresholds change without a word. While something counts, the board looks after them.
void SerialDecoders::Look() {
    // At most one look is pending, however often this is called.
    if (mLooks) return;
    mLooks = true;
    mBoard.After(100 * millisecond, [this] {
        mLooks = false;
        bool counts = false;
        // At stands on the left of the `or` so that it is called for each decoder, even when an
        // earlier one is on: calling it is what notices new inputs.
        const auto look = [&](int decoder) { counts = At(decoder).decoding->IsOn() || counts; };
        for (std::size_t unit = 0; unit < 2; ++unit) {
            if (mCanEvents[unit].runs || mCanLoad[unit].runs) look(can1 + static_cast<int>(unit));
            for (std::size_t counter = 0; counter < 3; ++counter)
                if (const auto source = EventSource(unit, counter)) look(*source);
        }
        // The chain ends when none of the decoders looked at is on; a change of settings or a
        // write to a CAN control register starts it again.
        if (counts) Look();
    });
}

void SerialDecoders::ServeCanCounters(int number) {
    const auto unit = static_cast<std::size_t>(number);
    mBoard.OnWrite(reg::serCAN1cntrl1 + 12 * number, [=, this](Place at, std::uint64_t control) {
        if (at.asic != mBoard.Asics() - 1) return;
        // The decoding must exist before the count, and the count must come before the flags
        // change: the time up to this write belongs to the old run state.
        At(can1 + number);
        CountUpToNow();
        const auto set = [&](Tally& tally, std::uint32_t reset, std::uint32_t run) {
            // A reset clears the tally and starts its time now; the run flag is set after it, so
            // one write can do both.
            if ((control & reset) != 0) tally = {.since = mBoard.Now()};
            tally.runs = (control & run) != 0;
        };
        set(mCanEvents[unit], reg::can::resetsEvents, reg::can::countsEvents);
        set(mCanLoad[unit], reg::can::resetsLoad, reg::can::countsLoad);
        Look();
    });
    const auto serve = [&](reg::Asic id, auto value) {
        // A read brings the tallies up to date first, and `value` is called after that, so it sees
        // the new numbers.
        mBoard.OnRead(id, [=, this](Place) {
            At(can1 + number);
            CountUpToNow();
            return Saturated(static_cast<std::uint64_t>(value()));
        });
    };
    const auto event = [this, unit](eBusEvent kind) {
        return [this, unit, kind] { return mCanEvents[unit].events[static_cast<std::size_t>(kind)]; };
    };
    serve(reg::CANframeCnt1 + 6 * number, event(eBusEvent::frame));
    serve(reg::CANovrldCnt1 + 6 * number, event(eBusEvent::second));
    serve(reg::CANerrCnt1 + 6 * number, event(eBusEvent::third));
    serve(reg::CANackErrCnt1 + 2 * number, event(eBusEvent::ackError));
    serve(reg::CANstuffErrCnt1 + 2 * number, event(eBusEvent::stuffError));
    serve(reg::CANldTotal1 + 6 * number, [this, unit] { return mCanLoad[unit].total; });
    // Idle time isn't tallied; it is what remains of the total when the busy bits are taken off.
    serve(reg::CANldIdle1 + 6 * number, [this, unit] { return mCanLoad[unit].total - mCanLoad[unit].busy; });
    // Done means that the total has reached the largest number its register can show.
    serve(reg::CANldCntrDone1 + 6 * number, [this, unit] { return mCanLoad[unit].total >= saturated ? 1 : 0; });
}

void SerialDecoders::ServeEventCounters(int number) {
    const auto group = static_cast<std::size_t>(number);
    const reg::Fpga control = number == 0 ? reg::fpga::eventCntrCntrl : reg::fpga::eventCntrCntrl_2;
    const reg::Fpga first = number == 0 ? reg::fpga::grp1Cntr1Val : reg::fpga::grp2Cntr1Val;
    // The counters run from the start, without waiting for a write to the control register.
    for (Tally& tally : mFpgaEvents[group]) tally.runs = true;
    mBoard.OnWrite(control, [=, this](std::uint32_t word) {
        // Any write to the control register clears the whole group; bit 0 then tells whether it
        // stands still (1) or runs (0). Nothing needs to be counted before, as the old numbers are
        // dropped.
        for (Tally& tally : mFpgaEvents[group]) tally = {.runs = (word & 1) == 0, .since = mBoard.Now()};
    });
    for (std::size_t counter = 0; counter < 3; ++counter)
        mBoard.OnRead(first + counter, [=, this]() -> std::uint32_t {
            const auto source = EventSource(group, counter);
            // A counter whose code names no decoder reads 0.
            if (!source) return 0;
            At(*source);
            CountUpToNow();
            // A counter's place in its group is also the kind it shows: the first gives `frame`,
            // the next two `second` and `third`.
            return static_cast<std::uint32_t>(Saturated(mFpgaEvents[group][counter].events[counter]));
        });
}

}  // namespace board
