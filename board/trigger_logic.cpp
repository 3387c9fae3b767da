/*
 * Turns the trigger registers and the board's signals into a TriggerSetup, then walks that set-up
 * from one input change to the next and gives the instants at which it triggers. Start or SkipTo
 * has to come before Next, because they set the input states and the bus from which every later
 * change is toggled. Next lets Refill look up crossings, NextInstant pick the earliest instant and
 * Step handle it: bus first, then timer, runts, video and sequencer, and last the decision. These
 * share mTimerStart, mLastEdge and mFound, so their order within Step is part of the result.
 * Pattern1Holds works without a search, straight from the registers.
 */
#include "board/trigger_logic.h"

#include <algorithm>
#include <chrono>
#include <utility>

namespace board {

namespace {

using namespace reg;

// The edge detectors' way is this much shorter than the setup-and-hold timer's.
constexpr Time dataPathOffset = 2 * nanosecond;

constexpr std::uint32_t digitalInputs = (1u << firstComparator) - 1;

// How many crossings a look at the past may cost.
constexpr double pastEvents = 4000;

// The trigger signals that reach the network without a comparator of a channel.
Comparator MiscInput(const Board& board, const PatchPanel& panel, bool random) {
    // The sines and the noise swing around 0 V, so a threshold there is crossed in each swing.
    constexpr double middle = 0;
    switch (static_cast<eExtTrigInput>(board.Value(reg::fpga::line_trigger_mode))) {
        case eExtTrigInput::line:
            return {MakeSine({.frequency = 50, .vpp = 2}), middle, middle};
        case eExtTrigInput::generatorSync:
            return {panel.At(Output::generatorSync), 0.5, 0.5};
        case eExtTrigInput::strayPulses:  // in step with nothing, not even with who arms again after each of them
            return {MakeNoise(2, middle, 0), middle, middle};
        case eExtTrigInput::random:
            // Only the gate qualifier asks for this one; otherwise the same selection means the
            // modulation's sync signal.
            if (random) {
                // The register holds a period in microseconds: 100 gives 1e6 / 100 = 10 kHz. A 0
                // counts as 1, which keeps the division valid.
                const double microseconds = std::max(1u, board.Value(reg::fpga::varFreq_trig));
                return {MakeSine({.frequency = 1e6 / microseconds, .vpp = 2}), middle, middle};
            }
            [[fallthrough]];
        case eExtTrigInput::modulationSync:
            return {panel.At(Output::modulationSync), 0.5, 0.5};
        default:
            // A comparator without a signal; SkipTo treats it like a constant level.
            return {};
    }
}

Comparator Matches(const SignalPtr& pulses) {
    return {pulses, 0.5, 0.5};
}

TriggerSetup::Resource ReadResource(std::uint64_t word) {
    return {{PathOfResource(word, 0), PathOfResource(word, 1)}, resourceOutput.Of(word) == eResourceOutput::either};
}

// Small counts are coded in the control word, where code 0 means one event and code 4 five, as
// long as the code is below countInData. From there on the count comes from the data register,
// plus firstCountInData.
TriggerSetup::Sequence ReadSequence(const Board& board) {
    const std::uint64_t control = board.Value(reg::sequenceTrig_cntrl1);
    const std::uint32_t code = sequenceCount.Of(board.Value(reg::sequenceTrig_cntrl2));
    const std::uint64_t count = code < countInData ? code + 1 : board.Value(reg::sequenceTrig_data) + firstCountInData;
    return {static_cast<std::uint32_t>(count), sequenceFind.Of(control), sequenceTrigger.Of(control),
            sequenceReset.Of(control), (control & sequenceFindsAgain) != 0};
}

// Relies on the order of the enumerators: the serial triggers are contiguous and `video` follows
// them.
bool IsSerial(eXtrig trigger) {
    return trigger >= eXtrig::serial1 && trigger < eXtrig::video;
}

// Relies on the edge detectors being numbered after the patterns.
bool IsEdge(const ResourcePath& path) {
    return path.input >= eDetector::edge1;
}
std::size_t DetectorOf(const ResourcePath& path) {  // the first or second one of its kind
    // The lowest bit is the index, so the first detector of each kind must have an even number.
    return static_cast<std::size_t>(path.input) & 1;
}

// Each edge opens a window for triggers, which the second timer closes.
bool IsGatedByEdges(const TriggerSetup& setup) {
    // Setup and hold is left out, since JudgeClock applies the second timer to it in its own way.
    return setup.qualifier == eQualifier::timer && setup.timers.input == eTimerInput::edge1 &&
           setup.trigger != eXtrig::longDelay;
}

// An edge detector that nobody looks at needn't be followed.
bool UsesEdges(const TriggerSetup& setup, int detector) {
    // These three read mLastEdge, which Step sets from the first detector, though no resource may
    // name it. Without its inputs in the search, mLastEdge would stay at never and nothing would
    // be found.
    if (detector == 0 &&
        (setup.trigger == eXtrig::longDelay || setup.sequence.find == eSequenceFind::idleTime || IsGatedByEdges(setup)))
        return true;
    const eDetector wanted = detector == 0 ? eDetector::edge1 : eDetector::edge2;
    for (const TriggerSetup::Resource& resource : setup.resources)
        for (const ResourcePath& path : resource.paths)
            if (path.on && path.input == wanted) return true;
    return false;
}

// Looks at the nine bits from firstComparator up. TimerLatency also takes the result as 0 or 1 in
// a subtraction.
bool HasAnalog(std::uint32_t bits) {
    return (bits >> firstComparator & 0x1FF) != 0;
}

// The ways to the timers take time, too: what is programmed is less than what passes.
Time TimerLatency(const TriggerSetup& setup, const Model& model) {
    // The first matching case wins, so a runt timer gets 0.1 ns even if the sequencer waits for an
    // idle time.
    constexpr Time runt = nanosecond / 10, idle = 5 * nanosecond / 2, find = 9 * nanosecond / 10;
    if (setup.timers.input == eTimerInput::runt) return runt;
    if (setup.sequence.find == eSequenceFind::idleTime) return idle;
    if (setup.sequence.trigger != eSequenceTrigger::afterTimer) return 0;
    const std::uint32_t events = setup.edges[1].rising | setup.edges[1].falling;
    // Gives -1, 0 or 1. If a digital pattern finds and a comparator's event follows, the find is
    // seen late and the wait grows by DigitalLag; the other way round the event is late and it
    // shrinks. With both of a kind the lags cancel.
    const int lag = HasAnalog(events) - HasAnalog(setup.patterns[0].enable);
    return find + lag * DigitalLag(model);
}

}  // namespace

// The order of the steps matters: the clock delay needs the patterns and edges, and the latency
// needs timers, edges, patterns and sequence, so each is read after what it depends on.
TriggerSetup ReadTriggerSetup(const Board& board, AnalogFrontEnd& frontEnd, const PatchPanel& panel,
                              SerialDecoders& decoders) {
    const auto value = [&](reg::Asic id) { return static_cast<std::uint32_t>(board.Value(id)); };
    const Errors& errors = frontEnd.BoardErrors();
    TriggerSetup setup;
    constexpr reg::Asic patterns[][3] = {{reg::pat1_enable, reg::pat1_phase, reg::pat1_control},
                                         {reg::pat2_enable, reg::pat2_phase, reg::pat2_control},
                                         {reg::pat3_enable, reg::pat3_phase, reg::pat3_control}};
    for (int i = 0; i < 3; ++i)
        setup.patterns[i] = {value(patterns[i][0]) & allTriggerInputs, value(patterns[i][1]) & allTriggerInputs,
                             (value(patterns[i][2]) & patternAlternates) != 0, ReadPatternDelay(board, errors, i)};
    // These are there for digital inputs, which are late by nature: together with them only the difference counts.
    if (((setup.patterns[0].enable | setup.patterns[1].enable | setup.patterns[2].enable) & digitalInputs) != 0)
        for (TriggerSetup::Pattern& pattern : setup.patterns)
            if (pattern.delay > 0) pattern.delay -= DigitalLag(board.Type());
    // Falling edges are stored inverted: a cleared bit in the lneg register selects one. The mask
    // comes after the inversion, which would otherwise set the bits above the inputs.
    setup.edges = {{{value(reg::edge1_pos) & allTriggerInputs, ~value(reg::edge1_lneg) & allTriggerInputs},
                    {value(reg::edge2_pos) & allTriggerInputs, ~value(reg::edge2_lneg) & allTriggerInputs}}};
    for (int i = 0; i < 3; ++i) setup.resources[i] = ReadResource(value(reg::resourceA + i));
    setup.trigger = xtrigSelect.Of(value(reg::xtrig_qual_sel));
    setup.qualifier = qualifierSelect.Of(value(reg::xtrig_qual_sel));
    setup.thirdPattern = value(reg::enableANDqual) != 0;
    // A decoder's match counts by its rising edge, whatever slope is set for the misc input. The
    // trigger must have been read by now.
    setup.miscFalls = (value(reg::trigMisc) & miscInputFalls) != 0 && !IsSerial(setup.trigger);
    setup.positiveRunt = (value(reg::runtEnable) & positiveRunts) != 0;
    setup.negativeRunt = (value(reg::runtEnable) & negativeRunts) != 0;
    setup.timers = ReadTriggerTimers(board, errors);
    const std::uint32_t data = setup.edges[0].rising | setup.edges[0].falling;
    // The flag is true when the clock comes through a comparator and the data through digital
    // inputs alone, with at least one data edge selected.
    const ClockDelay clock =
        ReadClockDelay(board, errors, HasAnalog(setup.patterns[0].enable) && data != 0 && !HasAnalog(data));
    setup.clockDelay = clock.judged;
    setup.clockReport = clock.told;
    setup.sequence = ReadSequence(board);
    // Added only to timers that are set; an empty one keeps meaning that there is no such limit to
    // shift.
    const Time latency = TimerLatency(setup, board.Type());
    for (auto* time : {&setup.timers.first, &setup.timers.second})
        if (*time) **time += latency;

    for (int bit = 0; bit < 16; ++bit) setup.inputs[bit] = frontEnd.DigitalInput(bit);
    for (int channel = 0; channel < board.Type().channels; ++channel)
        for (int i = 0; i < 2; ++i) setup.inputs[ComparatorBit(channel, i)] = frontEnd.TriggerInput(channel, i);
    setup.inputs[externalInput] = frontEnd.ExternalInput();
    // A first choice, which a serial trigger or the FPGA's matches replace below. The source is
    // read even if neither trigger nor qualifier uses it; the search then leaves the bit out.
    setup.inputs[miscBit] = MiscInput(board, panel, setup.qualifier == eQualifier::miscGate);
    if (IsSerial(setup.trigger))
        setup.inputs[miscBit] =
            Matches(decoders.BusMatches(static_cast<int>(setup.trigger) - static_cast<int>(eXtrig::serial1)));
    else if (setup.trigger == eXtrig::misc && miscInput.Of(value(reg::trigMisc)) == miscFromDecoders)
        setup.inputs[miscBit] = Matches(decoders.FpgaMatches());
    setup.video = ReadVideoSetup(board);
    // For a channel that this model doesn't have, the video input stays without a signal.
    if (setup.video.on && setup.video.channel < board.Type().channels)
        setup.inputs[videoBit] = SyncPulses(frontEnd.Recipe(setup.video.channel).signal, setup.video.positive);
    return setup;
}

// Reads the registers anew and stops at the first enabled input that disagrees. With nothing
// enabled it holds.
bool Pattern1Holds(const Board& board, AnalogFrontEnd& frontEnd) {
    const std::uint64_t enable = board.Value(reg::pat1_enable) & allTriggerInputs, phase = board.Value(reg::pat1_phase);
    const Time now = board.Now();
    const auto holds = [&](int bit, const Comparator& input) {
        // The first comparison makes the bus bit, inverted for digital inputs: an enabled digital
        // bit with phase 1 agrees while its pin is below the threshold.
        return (enable >> bit & 1) == 0 || (input.StateAt(now) != (bit < firstComparator)) == ((phase >> bit & 1) != 0);
    };
    for (int bit = 0; bit < firstComparator; ++bit)
        if (!holds(bit, frontEnd.DigitalInput(bit))) return false;
    for (int channel = 0; channel < board.Type().channels; ++channel)
        for (int i = 0; i < 2; ++i)
            if (!holds(ComparatorBit(channel, i), frontEnd.TriggerInput(channel, i))) return false;
    return holds(externalInput, frontEnd.ExternalInput());
}

// mVideo is built from mSetup, not from the parameter, which has been moved from by then. That
// works because mSetup is declared before it.
TriggerSearch::TriggerSearch(TriggerSetup setup, bool alternateEdge)
    : mSetup(std::move(setup)), mVideo(mSetup.video, alternateEdge), mAlternate(alternateEdge) {
    std::uint32_t used = 0;
    for (TriggerSetup::Pattern& pattern : mSetup.patterns) {
        // Flips only the enabled bits, so the pattern waits for the opposite level on each of its
        // inputs: enable 0b11 with phase 0b01 becomes phase 0b10.
        if (pattern.alternate && alternateEdge) pattern.phase ^= pattern.enable;
        used |= pattern.enable;
    }
    for (int i = 0; i < 2; ++i)
        if (UsesEdges(mSetup, i)) used |= mSetup.edges[i].rising | mSetup.edges[i].falling;
    const bool isMisc = mSetup.trigger == eXtrig::misc || IsSerial(mSetup.trigger);
    if (isMisc || mSetup.qualifier == eQualifier::miscGate) used |= 1u << miscBit;
    if (mSetup.trigger == eXtrig::video && mSetup.video.on) used |= 1u << videoBit;
    // Bits left out cost no crossings. They stay 0 on the bus, which is harmless because no mask
    // in use looks at them.
    for (int bit = 0; bit < triggerBits; ++bit)
        if (used >> bit & 1) mInputs.push_back({bit, false, never});
}

// The sequencer ignores what happens before mArmed. SkipTo alone leaves mArmed as it was, so after
// a jump the sequencer may also use the past that is replayed.
void TriggerSearch::Start(Time from) {
    mArmed = from;
    SkipTo(from);
}

void TriggerSearch::SkipTo(Time from) {
    // An edge trigger has no past. The others must know when a pulse or an idle time began.
    double past = 0;
    // Relies on the three resources being the first triggers in the enumeration.
    if (mSetup.qualifier != eQualifier::always || mSetup.trigger > eXtrig::resourceB) {
        double events = 0;  // a tick
        past = static_cast<double>(mSetup.timers.Longest());
        for (const Input& input : mInputs) {
            const SignalPtr& signal = mSetup.inputs[input.bit].signal;
            // Period 1 marks a constant level, which has no crossings and needs no past.
            const double period = signal ? signal->Period() : 1;
            // Signals that don't repeat get at least 2 us of past, and are reckoned with two
            // crossings each 10 ns. Periodic ones get at least a period, with two crossings in
            // each.
            if (period != 1) past = std::max(past, period == 0 ? 2.0 * microsecond : period);
            if (period != 1) events += 2 / (period == 0 ? 10.0 * nanosecond : period);
        }
        // Half as much again leaves a margin, and pastEvents caps the work. A 1 ms timer on noise
        // asks for 1.5 ms, but 4000 crossings at two each 10 ns allow 20 us. The lower bound
        // avoids dividing by zero when nothing moves.
        past = std::min(1.5 * past, pastEvents / std::max(events, 1e-12));
    }
    // Next handles the instants before mFrom, to bring the state up to date, but drops their
    // triggers.
    mFrom = from;
    mNow = mHorizon = from - static_cast<Time>(past);
    mBus = 0;
    for (Input& input : mInputs) {
        const Comparator& comparator = mSetup.inputs[input.bit];
        // The bus is built from levels only here. Step then toggles bits, so a wrong state at this
        // point would stay wrong until the next SkipTo.
        input.state = comparator.StateAt(mNow);
        input.next = never;
        if (input.state != IsInverted(input.bit)) mBus |= 1u << input.bit;
    }
    mTimerStart = mRuntStart = mDipStart = mLastEdge = mFoundAt = never;
    mTimerRuns = mFound = mComplete = mGate = false;
    mVideo = VideoTrigger(mSetup.video, mAlternate);
    mCounted = 0;
    mClocks.clear();
}

// A `next` of never means no change up to mHorizon, so the search for one goes on from there and
// not from mNow. The horizon doesn't move back.
void TriggerSearch::Refill(Time limit) {
    if (limit <= mHorizon) return;
    for (Input& input : mInputs)
        if (input.next == never) input.next = mSetup.inputs[input.bit].NextChange(mHorizon, input.state, limit);
    mHorizon = limit;
}

Time TriggerSearch::NextInstant() const {
    Time next = never;
    for (const Input& input : mInputs) next = std::min(next, input.next);
    const std::optional<Time> end = mSetup.timers.End();
    // Strictly after mNow: an end that has just been handled would otherwise be the next instant
    // again, without end.
    if (mSetup.trigger == eXtrig::timer && mTimerRuns && end && mTimerStart + *end > mNow)
        next = std::min(next, mTimerStart + *end);
    // A clock that is already due is judged at mNow, so time doesn't run backwards. JudgeClock
    // removes it, which lets the search move on.
    if (!mClocks.empty()) next = std::min(next, std::max(mClocks.front() + mSetup.clockDelay, mNow));
    return next;
}

// The instant returned includes the report delay, so it can differ from the one at which Step
// found the trigger.
Time TriggerSearch::Next(Time until) {
    using Clock = std::chrono::steady_clock;
    constexpr auto patience = std::chrono::microseconds(100);
    const Clock::time_point start = Clock::now();
    Refill(until);
    for (int i = 1;; ++i) {
        const Time at = NextInstant();
        if (at > until) {
            mNow = std::max(mNow, until);
            return never;
        }
        const Time trigger = Step(at);
        if (trigger != never && at >= mFrom) return trigger;
        // Reading the clock costs time, so it is done once in 256 steps. A never from here leaves
        // mNow where the search stopped, and that tells it from a search that got to `until`.
        if (i % 256 == 0 && Clock::now() - start > patience) return never;
    }
}

// With these inversions a set bit means the active state: for video, a sync pulse begins with a
// rising bit in either polarity.
bool TriggerSearch::IsInverted(int bit) const {
    return bit < firstComparator || (bit == miscBit && mSetup.miscFalls) || (bit == videoBit && !mSetup.video.positive);
}

// The XOR leaves ones where bus and phase differ. With enable 0b11 and phase 0b01, bus 0b01 holds
// and 0b11 doesn't. An empty pattern holds all the time and so has no moment at which it begins
// to.
bool TriggerSearch::Matches(int pattern, std::uint32_t bus) const {
    const TriggerSetup::Pattern& p = mSetup.patterns[pattern];
    return ((bus ^ p.phase) & p.enable) == 0;
}

bool TriggerSearch::Rises(int resource, const Event& event) const {
    const TriggerSetup::Resource& r = mSetup.resources[resource];
    // The starting values are neutral: true for a resource that needs both paths, false for one
    // that needs either.
    bool before = !r.either, after = before, pulse = false, pulses = true, hasEdge = false;
    for (const ResourcePath& path : r.paths) {
        if (path.on && IsEdge(path)) {  // an edge is an instant, inverted or not
            hasEdge = true;
            pulse |= event.edges[DetectorOf(path)];
            pulses &= event.edges[DetectorOf(path)];
            continue;
        }
        // A path that is off contributes its inversion as a constant level, so it can block an
        // "and" or hold an "or" permanently.
        const bool was = path.on ? event.before[DetectorOf(path)] != path.inverted : path.inverted;
        const bool is = path.on ? event.after[DetectorOf(path)] != path.inverted : path.inverted;
        before = r.either ? before || was : before && was;
        after = r.either ? after || is : after && is;
    }
    // With "or", an edge fires even while a level already holds. With "and", all edges must come
    // at this instant and the levels must hold after it; without edges the whole must turn from
    // false to true.
    if (r.either) return pulse || (after && !before);
    return hasEdge ? pulses && after : after && !before;
}

// Unlike Rises it asks for the state, not the change. An edge path is true only at the edge's own
// instant.
bool TriggerSearch::Holds(int resource, const Event& event) const {
    const TriggerSetup::Resource& r = mSetup.resources[resource];
    bool holds = !r.either;
    for (const ResourcePath& path : r.paths) {
        const bool is = !path.on       ? path.inverted
                        : IsEdge(path) ? event.edges[DetectorOf(path)]
                                       : event.after[DetectorOf(path)] != path.inverted;
        holds = r.either ? holds || is : holds && is;
    }
    return holds;
}

void TriggerSearch::UpdateTimer(const Event& event, Time at) {
    // The end of the condition stops the timer but keeps mTimerStart, so a trigger on that very
    // change can still measure how long the pulse was.
    const auto follow = [&](bool before, bool after) {
        if (after && !before) mTimerStart = at, mTimerRuns = true;
        if (!after) mTimerRuns = false;
    };
    switch (mSetup.timers.input) {
        case eTimerInput::pattern1:
            return follow(event.before[0], event.after[0]);
        case eTimerInput::pattern2:
            return follow(event.before[1], event.after[1]);
        case eTimerInput::bothPatterns:
            return follow(event.before[0] && event.before[1], event.after[0] && event.after[1]);
        // The other inputs set mTimerStart where their events are found, as in UpdateRunts and
        // UpdateSequence, or go by mLastEdge.
        default:
            return;
    }
}

// Pattern 1 tells that the level is above the low threshold, pattern 2 that it is above the high one.
void TriggerSearch::UpdateRunts(const Event& event, Time at) {
    // With thresholds at 1 V and 2 V, a pulse to 1.5 V starts a runt on its way up through 1 V and
    // completes it on its way down. Had it reached 2 V, the start would have been cleared. Dips
    // from above mirror this. Ends are judged before starts are set or cleared, and mTimerStart
    // takes the runt's start so that its width can qualify.
    const auto &before = event.before, &after = event.after;
    mRunt = false;
    const auto end = [&](Time& start, bool wanted) {
        if (start != never && wanted) mRunt = true, mTimerStart = start;
        start = never;
    };
    if (before[0] && !after[0]) end(mRuntStart, mSetup.positiveRunt);
    if (!before[1] && after[1]) end(mDipStart, mSetup.negativeRunt);
    if (!before[0] && after[0]) mRuntStart = at;
    if (before[1] && !after[1]) mDipStart = at;
    if (after[1]) mRuntStart = never;
    if (!after[0]) mDipStart = never;
}

void TriggerSearch::UpdateVideo(const Event& event, Time at) {
    const bool byPattern = mSetup.video.byPattern;
    // By pattern, a sync pulse lasts while the third pattern does not hold. The video counter is
    // stepped only when a pulse begins or ends.
    const bool begins = byPattern ? event.before[2] && !event.after[2] : (event.rising >> videoBit & 1) != 0;
    const bool ends = byPattern ? !event.before[2] && event.after[2] : (event.falling >> videoBit & 1) != 0;
    mVideoFires = (begins || ends) && mVideo.Step(begins, at);
}

void TriggerSearch::UpdateSequence(const Event& event, Time at) {
    const TriggerSetup::Sequence& sequence = mSetup.sequence;
    // One timer serves three purposes: the idle time, the time after which a find is dropped, and
    // the wait before events count.
    const Time wait = mSetup.timers.first.value_or(0);
    const auto find = [&] {
        if (mFound && !sequence.restarts) return;
        mFound = true;
        mFoundAt = at;
        mCounted = 0;
        if (mSetup.timers.input == eTimerInput::sequenceFind) mTimerStart = at;
    };
    // The sequencer then counts from its first event on. mFoundAt isn't set, so the timed reset
    // doesn't end this find.
    if (sequence.find == eSequenceFind::pattern3) mFound = true;
    // mLastEdge is still the previous edge here, because Step updates it later. This find precedes
    // the counting, so the edge that ends the idle time can itself be the first event.
    if (sequence.find == eSequenceFind::idleTime && event.edges[0] && mLastEdge != never && at - mLastEdge >= wait)
        find();
    // Before the counting: with a wait of 100 ns, an event exactly 100 ns after the find comes too
    // late.
    if (sequence.reset == eSequenceReset::timer && mFound && at - mFoundAt >= wait) mFound = false;

    mComplete = false;
    // Resource C supplies the events. With a count of 3 the third one completes the sequence, and
    // so does each later one until a trigger or a new find clears the count.
    if (mFound && Rises(2, event) && (sequence.trigger != eSequenceTrigger::afterTimer || at - mFoundAt >= wait))
        mComplete = ++mCounted >= (sequence.trigger == eSequenceTrigger::nextEvent ? 1 : sequence.count);

    // After the counting, so an event that coincides with the find isn't counted, and one that
    // coincides with the reset still is.
    if (sequence.find == eSequenceFind::resourceA && Rises(0, event)) find();
    if (sequence.reset == eSequenceReset::resourceB && Rises(1, event)) mFound = false;
}

// Both ends belong to the gate. A second timer of 10 ns accepts 4 ns to 16 ns after the edge;
// without one it is 4 ns to 6 ns.
bool TriggerSearch::IsInGate(Time sinceEdge) const {
    constexpr Time opens = 4 * nanosecond;
    return sinceEdge >= opens && sinceEdge <= opens + mSetup.timers.second.value_or(0) + dataPathOffset;
}

// Has a side effect: the gate qualifier uses up mGate. It must be asked only when the trigger
// event is there.
bool TriggerSearch::Qualified(const Event& event, Time at) {
    if (mSetup.thirdPattern && !event.after[2]) return false;
    const auto inTime = [&] {
        if (IsGatedByEdges(mSetup)) return mLastEdge != never && IsInGate(at - mLastEdge);
        return mTimerStart != never && mSetup.timers.Pass(at - mTimerStart);
    };
    switch (mSetup.qualifier) {
        case eQualifier::resourceC:
            return Holds(2, event);
        case eQualifier::resourceA:
            return Holds(0, event);
        case eQualifier::resourceB:
            return Holds(1, event);
        case eQualifier::timer:
            return inTime();
        case eQualifier::always:
        case eQualifier::video:
            return true;
        case eQualifier::sequencer:
            return mComplete;
        case eQualifier::sequencerAndTimer:
            return mComplete && inTime();
        case eQualifier::miscGate:
            // Each rise of the misc input lets one trigger through, however much later that comes.
            return std::exchange(mGate, false);
        default:
            return false;
    }
}

bool TriggerSearch::Fires(const Event& event, Time at) {
    const auto rises = [&] {
        switch (mSetup.trigger) {
            case eXtrig::resourceC:
                return Rises(2, event);
            case eXtrig::resourceA:
                return Rises(0, event);
            case eXtrig::resourceB:
                return Rises(1, event);
            case eXtrig::timer:
                // Equality is enough, because NextInstant makes the timer's end an instant of its
                // own. If the condition ends at that same instant, UpdateTimer has already stopped
                // the timer and nothing fires.
                return mTimerRuns && mSetup.timers.End() && at == mTimerStart + *mSetup.timers.End();
            case eXtrig::misc:
            case eXtrig::serial1:
            case eXtrig::serial2:
            case eXtrig::serial3:
            case eXtrig::serial4:
                return (event.rising >> miscBit & 1) != 0;
            case eXtrig::video:
                return mVideoFires;
            case eXtrig::runt:
                return mRunt;
            default:
                return false;
        }
    };
    // The order matters: asked first, Qualified would spend the gate on instants without a trigger
    // event.
    return rises() && Qualified(event, at);
}

// Handles all inputs that change at `at` together, so simultaneous crossings are one event. At a
// timer's end or a clock's judgement there may be no change at all.
Time TriggerSearch::Step(Time at) {
    const std::uint32_t was = mBus;
    for (Input& input : mInputs) {
        if (input.next > at) continue;
        input.state = !input.state;
        mBus ^= 1u << input.bit;
        // Searches no further than the horizon; Refill goes on from there when the limit moves.
        input.next = mSetup.inputs[input.bit].NextChange(at, input.state, mHorizon);
    }
    mNow = at;
    Event event{mBus & ~was, was & ~mBus, {}, {}, {}};
    for (int i = 0; i < 3; ++i) event.before[i] = Matches(i, was), event.after[i] = Matches(i, mBus);
    for (int i = 0; i < 2; ++i)
        event.edges[i] = ((event.rising & mSetup.edges[i].rising) | (event.falling & mSetup.edges[i].falling)) != 0;
    if (event.rising >> miscBit & 1) mGate = true;

    UpdateTimer(event, at);
    if (mSetup.trigger == eXtrig::runt) UpdateRunts(event, at);
    if (mSetup.trigger == eXtrig::video) UpdateVideo(event, at);
    if (at >= mArmed) UpdateSequence(event, at);
    // After the sequencer, which needs the edge before this one, and ahead of the judgements
    // below, for which an edge at this instant already counts.
    if (event.edges[0]) mLastEdge = at;
    if (mSetup.trigger == eXtrig::longDelay) return JudgeClock(event, at);
    const bool fires = Fires(event, at);
    // An edge from level to level has ended. The next one begins at its first level again.
    if (mSetup.timers.input == eTimerInput::pattern2 && event.after[0] && !event.before[0]) mTimerStart = never;
    if (!fires) return never;
    // A trigger uses up the sequence, so the next one needs a new find and a full count.
    mFound = false;
    mCounted = 0;
    return at + ReportDelay(event);
}

// A pattern's channels trigger later by the detector's delay lines.
Time TriggerSearch::ReportDelay(const Event& event) const {
    const auto resource = mSetup.trigger == eXtrig::resourceC   ? 2
                          : mSetup.trigger == eXtrig::resourceA ? 0
                          : mSetup.trigger == eXtrig::resourceB ? 1
                                                                : -1;
    // Other triggers are told at their own instant. For a resource, the first pattern that changed
    // through a comparator input sets the delay; edge paths add none.
    if (resource < 0) return 0;
    for (const ResourcePath& path : mSetup.resources[resource].paths) {
        if (!path.on || IsEdge(path)) continue;
        const TriggerSetup::Pattern& pattern = mSetup.patterns[DetectorOf(path)];
        const bool changes = event.before[DetectorOf(path)] != event.after[DetectorOf(path)];
        if (changes && HasAnalog((event.rising | event.falling) & pattern.enable)) return pattern.delay;
    }
    return 0;
}

// Setup and hold: data that moved around a clock edge is judged when the hold time is over.
Time TriggerSearch::JudgeClock(const Event& event, Time at) {
    // The clock edge is pattern 1 beginning to hold. Several can wait at once: with a 10 ns period
    // and a 25 ns delay, those at 0, 10 and 20 ns are all queued before the first is judged.
    if (event.after[0] && !event.before[0]) mClocks.push_back(at);
    if (mClocks.empty() || at < mClocks.front() + mSetup.clockDelay) return never;
    // The window reaches back from the judgement, not from the clock. With a delay of 5 ns and a
    // window of 12 ns, a clock at 100 ns is judged at 105 ns, and data edges from 93 ns on count.
    // The latest edge is enough to decide this.
    const Time clock = mClocks.front(), window = mSetup.timers.second.value_or(0) + dataPathOffset;
    mClocks.pop_front();
    const bool moved = mLastEdge != never && at - mLastEdge <= window;
    // Without a qualifier each clock edge triggers, whatever the data did. The instant told starts
    // from the clock edge, not from its judgement.
    return moved || mSetup.qualifier == eQualifier::always ? clock + mSetup.clockReport : never;
}

}  // namespace board
