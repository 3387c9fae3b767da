// What each trigger mode makes of detectors, resources, timers and sequencer. All blocks are at their defaults before
// and are written afterwards.

#include "hardware/chips/asic_interface.h"
#include "hardware/chips/fpga.h"
#include "hardware/frontend/calibration_factors.h"
#include "hardware/trigger/trigger_driver.h"
#include "hardware/trigger/trigger_path_delays.h"
#include "registers/video_path.h"

namespace orvista {
namespace {

using enum eSlope;
using enum eDetector;
using enum eResource;
// The name `either` belongs to the slope here, so the resource output gets another one.
constexpr auto both = cHoskarTrigResourceBlock::both, anyOf = cHoskarTrigResourceBlock::either;

// What the ways to the timers take, in seconds.
constexpr double idleLatency = 2.5e-9, runtLatency = 0.1e-9, armLatency = 0.9e-9;

// What a pattern text asks for, reduced to what decides the choice of detectors and the reported
// delay. `level` and `edge` are none when the text has no such source.
struct tPatternPlan {
    bool analog = false, digital = false;  // levels of these are wanted
    eChanId level = eChanId::none;         // the one that tells the delay
    bool high = false;
    eChanId edge = eChanId::none;
    bool rising = false;

    bool IsMixed() const { return analog && digital; }
    bool HasEdge() const { return edge != eChanId::none; }
    // Its levels include some of the kind that the edge is not.
    bool IsEdgeMixed() const { return HasEdge() && (kAnalogSources.IsMember(edge) ? digital : analog); }
};

tPatternPlan Analyse(const std::string& pattern) {
    tPatternPlan plan;
    // The text needs a character for each of the kPatternSources sources, as it is read by index.
    for (int i = 0; i < kPatternSources; ++i) {
        const eChanId source = eChanId::ch1 + i;
        const bool isAnalog = kAnalogSources.IsMember(source), isLevel = pattern[i] == '0' || pattern[i] == '1';
        if (!isLevel || (!isAnalog && !kDigitalBits.IsMember(source))) continue;
        // The first channel with a level wins and digital inputs can't replace it; without
        // channels the last digital input stays. The flag must be set after this test, or the
        // first channel would shut itself out. With 0 on ch1 and 1 on ch2 the result is ch1, low.
        if (!plan.analog) plan.level = source, plan.high = pattern[i] == '1';
        (isAnalog ? plan.analog : plan.digital) = true;
    }
    // Just one edge is used, and a rising one goes first wherever it stands: XF1R gives ch4,
    // rising.
    for (const char wanted : {'R', 'F'}) {
        const std::size_t place = pattern.find(wanted);
        if (plan.HasEdge() || place == std::string::npos) continue;
        plan.edge = eChanId::ch1 + static_cast<int>(place);
        plan.rising = wanted == 'R';
    }
    return plan;
}

// Picks the delay for the event that really fires the trigger: the start of the level for an
// entered pattern or a timeout, its end for the other timed qualifiers, and the edge if an entered
// pattern has one. For a low level on a channel that isn't inverted the start is a falling edge
// and the end a rising one.
tTrigDelay DelayOf(const tPatternPlan& plan, ePatternQual qualifier) {
    const eSlope levelSlope = plan.high ? positive : negative;
    const eSlope start = EffectiveSlope(plan.level, levelSlope), end = Opposite(start);
    if (qualifier == ePatternQual::timeout) return TimeoutDelay(plan.level, start);
    if (qualifier != ePatternQual::entered)
        return plan.IsMixed() ? MixedDelay(ePatternPath::timedMixed, plan.level, end) : EdgeDelay(plan.level, end);
    if (!plan.HasEdge()) {
        if (plan.IsMixed()) return MixedDelay(ePatternPath::mixed, plan.level, start);
        // Without channels the start counts as positive, whatever level the digital input has to
        // take.
        return PatternDelay(ePatternPath::pattern, plan.level, plan.analog ? start : positive);
    }
    // A digital edge comes first here because its slope doesn't matter for the delay, unlike that
    // of a channel below.
    if (!kAnalogSources.IsMember(plan.edge))
        return plan.analog ? EdgeDelay(plan.edge, positive)
                           : PatternDelay(ePatternPath::edgeInPattern, plan.edge, positive);
    const eSlope slope = EffectiveSlope(plan.edge, plan.rising ? positive : negative);
    return plan.digital ? MixedDelay(ePatternPath::mixed, plan.edge, slope)
                        : PatternDelay(ePatternPath::edgeInPattern, plan.edge, slope);
}

}  // namespace

// The blocks of the driver by their names, and a function for each mode.
class cHoskarTrigDriver::cModes {
public:
    explicit cModes(cHoskarTrigDriver& driver) : mDriver(driver) {}
    void Program(const tTrigSetup& setup);

private:
    void AdmitAtRandom();
    void ProgramEdge(const tTrigSetup& setup);
    void ProgramPulseWidth(const tTrigSetup& setup);
    void ProgramPattern(const tTrigSetup& setup);
    void ProgramTv(const tTrigSetup& setup);
    void ProgramNthEdge(const tTrigSetup& setup);
    void ProgramEdgeTransition(const tTrigSetup& setup);
    void ProgramRunt(const tTrigSetup& setup);
    void ProgramSetupHold(const tTrigSetup& setup);
    void ProgramSequence(const tTrigSetup& setup);
    void ProgramOr(const tTrigSetup& setup);
    void ProgramEdgeThenEdge(const tTrigSetup& setup);
    void ReportTrigDelay(eChanId source, tTrigDelay delay, double programmed = 0) {
        mDriver.ReportTrigDelay(source, delay, programmed);
    }

    // Has to stay the first member: the references below are initialised from it, in the order of
    // declaration.
    cHoskarTrigDriver& mDriver;
    cHoskarTrigResourceBlock& mResources = mDriver.mResources;
    cHoskarTrigPatternBlock& mPatterns = mDriver.mPatterns;
    cHoskarTrigEdgeBlock& mEdges = mDriver.mEdges;
    cHoskarTriggerControl& mControl = mDriver.mControl;
    cHoskarTrigSequenceTrigger& mSequence = mDriver.mSequence;
    cHoskarTrigTv& mTv = mDriver.mTv;
    cHoskarTrigTimerBlock& mTimers = mDriver.mTimers;
};

void cHoskarTrigDriver::ProgramMode(const tTrigSetup& setup) {
    // Made for one call and holding only references, so nothing is carried from one mode to the
    // next except in the blocks.
    cModes(*this).Program(setup);
}

void cHoskarTrigDriver::cModes::Program(const tTrigSetup& setup) {
    switch (setup.mode) {
        case eTrigMode::edge:
        case eTrigMode::xy:
            return ProgramEdge(setup);
        case eTrigMode::pulseWidth:
            return ProgramPulseWidth(setup);
        case eTrigMode::pattern:
            return ProgramPattern(setup);
        case eTrigMode::tv:
            return ProgramTv(setup);
        case eTrigMode::nthEdge:
            return ProgramNthEdge(setup);
        case eTrigMode::edgeTransition:
            return ProgramEdgeTransition(setup);
        case eTrigMode::runt:
            return ProgramRunt(setup);
        case eTrigMode::setupHold:
            return ProgramSetupHold(setup);
        case eTrigMode::sequence:
            return ProgramSequence(setup);
        case eTrigMode::anyEdge:
            return ProgramOr(setup);
        case eTrigMode::edgeThenEdge:
            return ProgramEdgeThenEdge(setup);
        // Apply deals with off and the serial modes before it gets here. For usb the blocks are
        // left at their defaults. There is no default label, so that compilers can warn about a
        // mode that was forgotten.
        case eTrigMode::off:
        case eTrigMode::usb:
        case eTrigMode::serial1:
        case eTrigMode::serial2:
        case eTrigMode::serial3:
        case eTrigMode::serial4:
            return;
    }
}

// The edges by which the present mode triggers on a channel.
std::optional<eSlope> cHoskarTrigDriver::SourceSlope(eChanId channel) const {
    const tTrigSetup& setup = mSetup;
    // No slope for a channel that isn't the source. An alternating trigger uses both edges in turn
    // and so counts as either.
    const auto of = [&](eChanId source, eSlope slope) {
        if (channel != source) return std::optional<eSlope>();
        return std::optional(slope == eSlope::alternating ? eSlope::either : slope);
    };
    switch (setup.mode) {
        case eTrigMode::edge:
        case eTrigMode::xy:
            return of(setup.edgeSrc, setup.edgeSlope);
        case eTrigMode::tv:
            return of(setup.tvSrc, setup.tvPolarity);
        case eTrigMode::nthEdge:
            return of(setup.nthEdgeSrc, setup.nthEdgeSlope);
        case eTrigMode::edgeTransition:
            return of(setup.edgeTransSrc, setup.edgeTransSlope);
        case eTrigMode::setupHold:
            // The clock is asked first, so its slope decides if clock and data are the same
            // channel. The data may change in both directions.
            if (channel == setup.setupHoldClkSrc) return setup.setupHoldClkSlope;
            return of(setup.setupHoldDataSrc, eSlope::either);
        case eTrigMode::anyEdge:
            // Other letters, such as E, give no slope.
            if (setup.orData[Number(channel)] == 'F') return eSlope::negative;
            if (setup.orData[Number(channel)] == 'R') return eSlope::positive;
            return std::nullopt;
        case eTrigMode::edgeThenEdge:
            // If one channel both arms and triggers, the triggering edge decides.
            if (channel == setup.delayTrigSrc) return setup.delayTrigSlope;
            return of(setup.delayArmSrc, setup.delayArmSlope);
        case eTrigMode::off:
        // These modes look at levels or at more than one edge, so no single slope is to be
        // favoured.
        case eTrigMode::pulseWidth:
        case eTrigMode::pattern:
        case eTrigMode::runt:
        case eTrigMode::sequence:
        case eTrigMode::usb:
        case eTrigMode::serial1:
        case eTrigMode::serial2:
        case eTrigMode::serial3:
        case eTrigMode::serial4:
            break;
    }
    return std::nullopt;
}

void cHoskarTrigDriver::cModes::AdmitAtRandom() {
    constexpr std::uint32_t averagePeriod = 125;
    // Resource C still triggers, but only while the misc input, fed here with the FPGA's random
    // signal, admits it. ProgramEdge uses this for its random mode and ProgramOr for its pulses.
    mControl.Select(eXtrig::resourceC, eQualifier::miscGate);
    mControl.SetMiscInput(false);
    SelectExtTrigInput(eExtTrigInput::random);
    Fpga().WriteReg(reg::fpga::varFreq_trig, averagePeriod);
}

void cHoskarTrigDriver::cModes::ProgramEdge(const tTrigSetup& setup) {
    const eChanId source = setup.edgeSrc;
    const eSlope slope = setup.edgeSlope;
    // These signals come through the FPGA and the misc input instead of the detectors. They return
    // before the random mode is looked at, since that needs the misc input for itself. Any slope
    // but the positive one counts as falling, and no delay is known for them.
    if (source == eChanId::line || source == eChanId::wgen || source == eChanId::wgenMod) {
        mControl.Select(eXtrig::misc, eQualifier::always);
        mControl.SetMiscInput(slope != positive);
        SelectExtTrigInput(source == eChanId::line   ? eExtTrigInput::line
                           : source == eChanId::wgen ? eExtTrigInput::generatorSync
                                                     : eExtTrigInput::modulationSync);
        return ReportTrigDelay(source, {});
    }
    setup.edgeRandomMode ? AdmitAtRandom() : mControl.Select(eXtrig::resourceC, eQualifier::always);
    if (slope == either) {
        // The delay is looked up as for a single positive edge and then shortened by this amount,
        // because edge detector 2 is used instead of a pattern's end.
        constexpr std::int32_t edgePathLead = 4000;
        mResources.SelectInput(C, edge2);
        mEdges.SetAnyEdgeClock(2, source, setup.busBits);
        return ReportTrigDelay(source, EdgeDelay(source, EffectiveSlope(source, positive)) - edgePathLead);
    }
    // It triggers when the pattern ends.
    mResources.SelectInput(C, pattern1, true);
    // For a rising edge the detector is true below the level. When the signal climbs through it
    // the pattern ends, and the inverted resource C becomes true.
    mPatterns.SetDetectorSource(1, source, Opposite(slope));
    ReportTrigDelay(source, EdgeDelay(source, EffectiveSlope(source, slope)));
}

void cHoskarTrigDriver::cModes::ProgramPulseWidth(const tTrigSetup& setup) {
    const eChanId source = setup.glitchSrc;
    // Pattern 1 holds as long as the pulse does. Its end makes the inverted resource C true, and
    // the timer, which runs on the same pattern, decides whether the width was right.
    mControl.Select(eXtrig::resourceC, eQualifier::timer);
    mResources.SelectInput(C, pattern1, true);
    mPatterns.SetDetectorSource(1, source, setup.glitchPolarity);
    switch (setup.glitchMode) {
        case eTimeQual::none:
            break;
        case eTimeQual::lessThan:
            // With just an upper limit a pulse may be as short as it likes. The next SetDefaults
            // takes this back.
            mControl.AllowShortPulses();
            mTimers.SetTimer2(eTimerInput::pattern1, setup.glitchMaxWidth);
            break;
        case eTimeQual::greaterThan:
            mTimers.SetTimer1(eTimerInput::pattern1, setup.glitchMinWidth);
            break;
        case eTimeQual::inRange:
            // The last argument asks for widths inside the two limits; ProgramPattern passes false
            // for those outside.
            mTimers.SetTimerPair(eTimerInput::pattern1, setup.glitchRangeMinWidth, setup.glitchRangeMaxWidth, true);
            break;
    }
    // The trigger comes at the end of the pulse, so a positive one is timed by its falling edge.
    ReportTrigDelay(source, EdgeDelay(source, EffectiveSlope(source, Opposite(setup.glitchPolarity))));
}

// Works in three steps: choose trigger, qualifier and timers by the kind of pattern, give levels
// and edge to the detectors, then delay the detectors so that channels and digital inputs fit
// together. Resource A, where used, feeds the timer with a pattern spread over two detectors. An
// edge in the text counts only for an entered pattern; the timed qualifiers look at the levels
// alone.
void cHoskarTrigDriver::cModes::ProgramPattern(const tTrigSetup& setup) {
    const tPatternPlan plan = Analyse(setup.patnPattern);
    const bool mixed = plan.IsMixed(), timed = setup.patnQual != ePatternQual::entered;
    const eTimerInput timerInput = mixed ? eTimerInput::bothPatterns : eTimerInput::pattern1;
    // Without this Write would clear the coarse delays chosen below.
    mPatterns.AllowDelay();

    // Which detector sees the channels, and which one the digital inputs.
    int analog = 1, digital = mixed ? 2 : 1;
    // The edge takes detector 2 and triggers through resource B, while the levels qualify through
    // detector 1 and resource C. Levels of the digital inputs move to detector 3 if edge and
    // levels are of both kinds, and the AND qualifier then requires that one, too. With R on ch1,
    // 1 on ch2 and 1 on a digital input, ch2 goes to detector 1, ch1 to 2 and the digital input to
    // 3.
    if (!timed && plan.HasEdge()) {
        mControl.Select(eXtrig::resourceB, eQualifier::resourceC);
        mResources.SelectInput(C, pattern1);
        mResources.SelectInput(B, pattern2);
        digital = plan.IsEdgeMixed() ? 3 : 1;
        mControl.SetAndQual(plan.IsEdgeMixed());
    } else if (!timed) {
        // Resource C becomes true as the pattern begins. A mixed pattern changes the usual places
        // here: the digital inputs go to detector 1 and the channels to 2, and both have to hold.
        mControl.Select(eXtrig::resourceC, eQualifier::always);
        if (mixed)
            analog = 2, digital = 1, mResources.Combine(C, both, pattern1, pattern2);
        else
            mResources.SelectInput(C, pattern1);
    } else if (setup.patnQual == ePatternQual::timeout) {
        // The timer itself triggers, so no resource has to tell the end of the pattern. For a
        // mixed pattern resource A joins the two detectors as the timer's input.
        mControl.Select(eXtrig::timer, eQualifier::always);
        if (mixed) mResources.Combine(A, both, pattern1, pattern2);
    } else {  // when the pattern ends
        mControl.Select(eXtrig::resourceC, eQualifier::timer);
        // Replaced below if the pattern is mixed.
        mResources.SelectInput(C, pattern1, true);
        if (mixed) {
            // The timer measures how long both detectors hold, through A. The pattern ends as soon
            // as one of them lets go, so C takes either of the inverted outputs: if pattern 2
            // turns false while pattern 1 holds, C is true at once.
            mResources.Combine(A, both, pattern1, pattern2);
            mResources.Combine(C, anyOf, pattern1, pattern2, true);
            // The calibrated delay of this path has three bits, which is what SetXtrigDelay takes.
            mControl.SetXtrigDelay(static_cast<int>(FrameCal().pattern.xtrigDelay & 7));
        }
    }
    switch (setup.patnQual) {
        case ePatternQual::entered:
            break;
        case ePatternQual::lessThan:
            mControl.AllowShortPulses();
            mTimers.SetTimer2(timerInput, setup.glitchMaxWidth);
            break;
        case ePatternQual::greaterThan:
        // Both use the same timer; the difference is that a timeout triggers when the time is
        // over, while greaterThan waits for the pattern's end.
        case ePatternQual::timeout:
            mTimers.SetTimer1(timerInput, setup.glitchMinWidth);
            break;
        case ePatternQual::inRange:
        case ePatternQual::outOfRange:
            mTimers.SetTimerPair(timerInput, setup.glitchRangeMinWidth, setup.glitchRangeMaxWidth,
                                 setup.patnQual == ePatternQual::inRange);
            break;
    }

    // Both calls add to what is there, so they may name the same detector. The parts keep each
    // input from being entered twice.
    mPatterns.SetFromPattern(analog, setup.patnPattern, ePatternPart::analog);
    mPatterns.SetFromPattern(digital, setup.patnPattern, ePatternPart::digital);
    // By how much the delay lines miss the digital inputs' lateness.
    const auto delay = [&](int detector, eChanId channel, eSlope slope) {
        // The channel has to wait only for what it isn't late by itself. The result is the error
        // that remains after rounding to the codes: if 2.51 ns are wanted and 2.50 ns are set, it
        // is -0.01 ns.
        const double wanted = RequiredPatternDelay() - LatenessBesideDigital(channel, EffectiveSlope(channel, slope));
        mPatterns.ApplyPatternDelay(detector, wanted);
        return mPatterns.ProgrammedDelay(detector) - wanted;
    };
    const bool byEdge = !timed && plan.HasEdge();
    double delayed = 0;
    if (mixed) {
        // The slope that matters is the one that enters the level, or for a timed pattern the one
        // that leaves it. High and entered gives positive, high and timed negative, low and timed
        // positive again.
        delayed = delay(analog, plan.level, plan.high != timed ? positive : negative);
    } else {
        // There is no other kind of level to wait for, but the detector gets the full delay all
        // the same. With channels alone the whole of it makes the trigger late and is reported,
        // not just a rounding error.
        mPatterns.ApplyPatternDelay(analog, RequiredPatternDelay());
        if (!plan.digital) delayed = mPatterns.ProgrammedDelay(analog);
    }
    if (byEdge) {
        mPatterns.SetDetectorSource(2, plan.edge, plan.rising ? positive : negative);
        // SetDetectorSource has replaced the control word and put coarse code 1 into it, so the
        // delay has to be cleared after it.
        mPatterns.SetDeltaT(2, 0);
        const bool isMixed = kAnalogSources.IsMember(plan.edge) && plan.digital;
        // A channel's edge has to wait for the later digital levels that qualify it. In the other
        // cases the edge isn't delayed, and since the edge now decides the moment, the value found
        // for the levels above is dropped.
        delayed = isMixed ? delay(2, plan.edge, plan.rising ? positive : negative) : 0;
    }
    // A time that is over has no detector to wait for.
    if (setup.patnQual == ePatternQual::timeout) delayed = 0;
    if (plan.HasEdge() || plan.level != eChanId::none)
        ReportTrigDelay(byEdge ? plan.edge : plan.level, DelayOf(plan, setup.patnQual), delayed);
    else
        ReportTrigDelay(eChanId::ch1, {});
}

void cHoskarTrigDriver::cModes::ProgramTv(const tTrigSetup& setup) {
    mControl.Select(eXtrig::video, eQualifier::video);
    mTv.ProgramStandard(setup);
    tTrigDelay delay;
    // In raw mode detector 3 feeds the video trigger with the channel compared to its level.
    if (setup.tvRawMode) {  // the channel's trigger level separates the sync pulses
        mPatterns.SetDetectorSource(3, setup.tvSrc, Opposite(setup.tvPolarity));
        Hoskar().ChangeRef(masterAsic, reg::videoTrigMisc1, reg::videoInput.Mask(),
                           reg::videoInput(reg::eVideoInput::pattern3));
        // Takes over just the part that was found for the edge; the rest of the delay record keeps
        // its default.
        delay.found = EdgeDelay(setup.tvSrc, EffectiveSlope(setup.tvSrc, setup.tvPolarity)).found;
    }
    ReportTrigDelay(setup.tvSrc, delay);
}

void cHoskarTrigDriver::cModes::ProgramNthEdge(const tTrigSetup& setup) {
    const eChanId source = setup.nthEdgeSrc;
    // Three parts work together: edge detector 1 sees every edge and drives the idle timer, the
    // end of pattern 1 marks the edges to be counted, and the sequencer decides when the wanted
    // number is reached.
    mControl.Select(eXtrig::resourceC, eQualifier::sequencer);
    mEdges.SetAnyEdge(1, source, setup.busBits);  // these end the idle time
    mEdges.SetEdgeDelay(1);
    mPatterns.SetDetectorSource(1, source, Opposite(setup.nthEdgeSlope));
    mResources.SelectInput(C, pattern1, true);
    mSequence.SetNthEdgeMode(setup.nthEdgeEdgeNum);
    // The way to the timer takes part of the time, so 10 ns of idle time are programmed as 7.5 ns.
    mTimers.SetTimer1(eTimerInput::edge1, setup.nthEdgeIdleTime - idleLatency);
    ReportTrigDelay(source, EdgeDelay(source, EffectiveSlope(source, setup.nthEdgeSlope)));
}

// Pattern 2 begins at the first level that the edge crosses, pattern 1 at the second one.
void cHoskarTrigDriver::cModes::ProgramEdgeTransition(const tTrigSetup& setup) {
    const eChanId source = setup.edgeTransSrc;
    const eSlope slope = setup.edgeTransSlope;
    // Comparator 1 has the low level and comparator 0 the high one. A rising edge therefore
    // crosses 1 first and 0 second; any other slope is taken as falling, with the order reversed.
    const int first = slope == positive ? 1 : 0, second = 1 - first;
    mResources.SelectInput(C, pattern1);
    mResources.SelectInput(A, pattern2);
    mPatterns.SetDetectorSource(1, source, slope, second);
    mPatterns.SetDetectorSource(2, source, slope, first);
    mPatterns.SetDetectorSource(3, source, slope, first);
    mSequence.SetTransitionMode();
    // The timer starts with pattern 2, at the first level, and is looked at when pattern 1 begins
    // at the second. Timer 2 sets the upper limit for a fast edge; every other qualifier is
    // treated as a lower limit with timer 1 and needs the sequencer as well.
    if (setup.edgeTransQual == eTimeQual::lessThan) {
        mControl.Select(eXtrig::resourceC, eQualifier::timer);
        mTimers.SetTimer2(eTimerInput::pattern2, setup.edgeTransQualTime);
    } else {
        mControl.Select(eXtrig::resourceC, eQualifier::sequencerAndTimer);
        mTimers.SetTimer1(eTimerInput::pattern2, setup.edgeTransQualTime);
    }
    ReportTrigDelay(source, TransitionDelay(source, slope));
}

// Pattern 1: above the low level. Pattern 2: above the high one.
void cHoskarTrigDriver::cModes::ProgramRunt(const tTrigSetup& setup) {
    const eChanId source = setup.runtSrc;
    const double seconds = setup.runtQualTime - runtLatency;
    mPatterns.SetDetectorSource(1, source, positive, 1);
    mPatterns.SetDetectorSource(2, source, positive, 0);
    mControl.Select(eXtrig::runt, setup.runtQual == eTimeQual::none ? eQualifier::always : eQualifier::timer);
    // Each test excludes the opposite polarity, so a positive runt sets one bit, a negative one
    // the other, and either sets both.
    mControl.SetRuntEnable((setup.runtPolarity != negative ? reg::positiveRunts : 0) |
                           (setup.runtPolarity != positive ? reg::negativeRunts : 0));
    // Without a time qualifier no timer is set, and the selection above has already made the
    // trigger independent of it.
    if (setup.runtQual == eTimeQual::lessThan) mTimers.SetTimer2(eTimerInput::runt, seconds);
    if (setup.runtQual == eTimeQual::greaterThan) mTimers.SetTimer1(eTimerInput::runt, seconds);
    ReportTrigDelay(source, RuntDelay(source, EffectiveSlope(source, setup.runtPolarity)));
}

void cHoskarTrigDriver::cModes::ProgramSetupHold(const tTrigSetup& setup) {
    const eChanId clock = setup.setupHoldClkSrc, data = setup.setupHoldDataSrc;
    const bool analogClock = kAnalogSources.IsMember(clock);
    const bool analogClockForDigitalData = analogClock && kDigitalSources.IsMember(data);
    // What triggers is the clock edge, delayed until the hold time is over, because only then is
    // it known whether the data changed too near to it. The timer runs on the data's edges and
    // qualifies the trigger.
    mControl.Select(eXtrig::longDelay, eQualifier::timer);
    mPatterns.SetDetectorSource(1, clock, setup.setupHoldClkSlope);
    mResources.SelectInput(A, pattern1);
    mEdges.SetAnyEdgeClock(1, data, setup.busBits);
    mEdges.SetEdgeDelay(3);
    // Called after detector 1 has its source, since SetDetectorSource would replace a delay in its
    // control word. The returned clock delay is reported as the programmed one.
    const double clockDelay =
        mTimers.SetSetupHold(setup.setupHoldSetupTime, setup.setupHoldHoldTime, analogClockForDigitalData, mPatterns);

    constexpr double digitalClockLag = 1e-9;
    // Digital data reach the detectors late, so a channel used as their clock has to wait for
    // them. If both are channels nothing is added. With a digital clock and 5 ns of hold time the
    // sum is 6 ns and the clock path's offset.
    const double other = analogClockForDigitalData ? RequiredPatternDelay() : analogClock ? 0 : digitalClockLag;
    const double delay = setup.setupHoldHoldTime + FrameCal().trigTimer.clockPathOffset + other;
    ReportTrigDelay(clock, ClockDelay(clock, setup.setupHoldClkSlope, delay), clockDelay);
}

void cHoskarTrigDriver::cModes::ProgramSequence(const tTrigSetup& setup) {
    mControl.Select(eXtrig::resourceC, eQualifier::sequencer);
    mSequence.Program(setup, mPatterns, mEdges, mResources, mTimers);
    // The latency is the sequencer's own; what the event's source adds is known from its edges.
    const tPatternPlan plan = Analyse(setup.seqPattern2);
    // Relies on the order of the enumeration: edge2 and what follows it are triggered by the
    // second edge, what comes before by the second pattern.
    const bool byEdge = setup.seqTrigger >= eSeqTrig::edge2, entered = setup.seqTrigger == eSeqTrig::pattern2Entered;
    const eChanId source = byEdge ? setup.seqE2Src : plan.level;
    // Entering a high level and leaving a low one are rising edges; entering a low level and
    // leaving a high one are falling.
    const eSlope slope = byEdge ? setup.seqE2Slope : plan.high == entered ? positive : negative;
    // A second pattern without any level has no source whose delay could be given.
    if (source == eChanId::none) return ReportTrigDelay(eChanId::ch1, {});
    ReportTrigDelay(source, {0, EdgeDelay(source, EffectiveSlope(source, slope)).found});
}

void cHoskarTrigDriver::cModes::ProgramOr(const tTrigSetup& setup) {
    // The value for both edges is the mean of the other two: (352 + 608) / 2 = 480.
    constexpr std::int32_t fallingLag = 352, risingLag = 608, eitherLag = 480;
    setup.orPulses == eOrPulses::none ? mControl.Select(eXtrig::resourceC, eQualifier::always) : AdmitAtRandom();
    // All sources share edge detector 2, so an edge on any of them makes resource C true.
    mResources.SelectInput(C, edge2);
    bool reported = false;
    for (const eChanId source : kAnalogSources | kDigitalBits) {
        const char wanted = setup.orData[Number(source)];
        if (wanted == 'O') {
            // A high pulse begins with a rise through comparator 0, the high level, and a low one
            // with a fall through comparator 1, the low level. Unless one kind is chosen, both
            // edges are added.
            if (setup.orPulses != eOrPulses::low) mEdges.AddSourceEdge(2, source, positive, 0);
            if (setup.orPulses != eOrPulses::high) mEdges.AddSourceEdge(2, source, negative, 1);
            ReportTrigDelay(source, EdgeDelay(source, EffectiveSlope(source, positive)) + eitherLag);
        }
        if (wanted != 'R' && wanted != 'F' && wanted != 'E') continue;
        const eSlope slope = wanted == 'R' ? positive : wanted == 'F' ? negative : either;
        mEdges.AddSourceEdge(2, source, slope);
        // There can be just one reported delay, so the first source with an R, F or E gives it.
        // The later ones still add their edges.
        if (reported) continue;
        reported = true;
        const std::int32_t lag = wanted == 'F' ? fallingLag : wanted == 'R' ? risingLag : eitherLag;
        ReportTrigDelay(source, EdgeDelay(source, EffectiveSlope(source, wanted == 'F' ? negative : positive)) + lag);
    }
}

void cHoskarTrigDriver::cModes::ProgramEdgeThenEdge(const tTrigSetup& setup) {
    constexpr std::int32_t fallingLag = 352, risingLag = 608;
    const eChanId arm = setup.delayArmSrc, source = setup.delayTrigSrc;
    mControl.Select(eXtrig::resourceC, eQualifier::sequencerAndTimer);
    // Pattern 1 holds before the arming edge and ends with it, which makes the inverted resource A
    // true. Resource C brings the edges of the second source, which the sequencer counts, and the
    // timer keeps them from triggering before the delay is over.
    mPatterns.SetDetectorSource(1, arm, Opposite(setup.delayArmSlope));
    mResources.SelectInput(A, pattern1, true);
    mEdges.SetDetectorEdge(2, source, setup.delayTrigSlope);
    mResources.SelectInput(C, edge2);
    mSequence.SetEdgeThenEdgeMode(setup.delayEvents);

    // Digital inputs answer later than channels.
    double seconds = setup.delayTime - armLatency;
    // If a digital input arms a channel, the arming is noticed late and the timer has to run
    // shorter by that time. The other way round the counted edges come late, so it runs longer.
    // For two sources of one kind the lateness cancels out, and 10 ns are programmed as 9.1 ns.
    if (kDigitalBits.IsMember(arm) && kAnalogSources.IsMember(source)) seconds -= RequiredPatternDelay();
    if (kAnalogSources.IsMember(arm) && kDigitalBits.IsMember(source)) seconds += RequiredPatternDelay();
    mTimers.SetTimer1(eTimerInput::sequenceFind, seconds);
    // Uses the same lags as ProgramOr, since the trigger comes through edge detector 2 here as
    // well.
    ReportTrigDelay(source, EdgeDelay(source, EffectiveSlope(source, setup.delayTrigSlope)) +
                                (setup.delayTrigSlope == negative ? fallingLag : risingLag));
}

}  // namespace orvista
