/*
 * Runs tables of trigger setups against drawn signals and compares where the triggers come with
 * where they should. The functions named Cases each return a table for one family of modes; an
 * entry holds its signals, a function that fills in a fresh tTrigSetup, and the expected times.
 * SetLevels prepares the inputs, then Check draws, applies, collects and compares for one entry
 * after the other. The two-level modes need split levels and so come last. Further tests cover the
 * line trigger, the interpolator's calibration and the status page.
 */
#include <doctest/doctest.h>

#include <algorithm>
#include <functional>
#include <string>

#include "hardware/trigger/trigger_interpolator.h"
#include "hardware/trigger/trigger_status_page.h"
#include "tests/trigger/triggering_instrument.h"

using namespace orvista;

namespace {

using enum eSlope;

// Sources: channel 1 and D0 see the first signal, channel 2, D1 and the external input the second, D2 the third.
// Channel 3 sees the third inverted.
constexpr eChanId ch1 = eChanId::ch1, ch2 = eChanId::ch2, ch3 = eChanId::ch3, ext = eChanId::ext, d0 = eChanId::d0,
                  d1 = eChanId::d1, d2 = eChanId::d2;

using tSteps = std::vector<tStep>;

// One row of a table. signals has at most three entries, for the inputs in the order told above;
// Check draws those left out as empty, so a short list is enough.
struct tCase {
    std::string name;
    std::vector<tSteps> signals;
    std::function<void(tTrigSetup&)> set;
    std::vector<double> expected;  // ns in the period
};

// From 0 to 2 V and back; each with its start and width.
tSteps Pulses(std::initializer_list<std::pair<double, double>> pulses) {
    tSteps steps;
    // A pulse {1000, 500} becomes a step to 2 V at 1000 and one to 0 V at 1500.
    for (const auto& [start, width] : pulses) steps.insert(steps.end(), {{start, 2}, {start + width, 0}});
    return steps;
}

std::string Pattern(std::initializer_list<std::pair<eChanId, char>> levels) {
    std::string pattern = kAnyPattern;
    // Starts from a pattern that asks for nothing and fills in one place for each source named: 1
    // and 0 are levels, R and F a rising and a falling edge, E either of them.
    for (const auto& [source, level] : levels) pattern[Number(source)] = level;
    return pattern;
}

std::vector<tCase> EdgeCases() {
    const auto edge = [](eChanId source, eSlope slope) {
        return [=](tTrigSetup& s) { s.edgeSrc = source, s.edgeSlope = slope; };
    };
    const auto any = [](const std::string& edges) {
        // The capture copies the string. The setup function is called when the table is run, after
        // this call and its temporaries have gone.
        return [=](tTrigSetup& s) { s.mode = eTrigMode::anyEdge, s.orData = edges; };
    };
    // The signals are high from 1000 to 1500, 3000 to 3700 and 6000 to 6900. Channel 3 shows the
    // third upside down, so its rising edge is at 6900, where the signal itself falls. The case
    // with random times sets neither source nor slope and relies on the defaults of tTrigSetup.
    const tSteps pulse = Pulses({{1000, 500}}), other = Pulses({{3000, 700}}), third = Pulses({{6000, 900}});
    return {
        {"rising edge", {pulse, other}, edge(ch1, positive), {1000}},
        {"falling edge", {pulse, other}, edge(ch2, negative), {3700}},
        {"either edge", {pulse, other}, edge(ch1, either), {1000, 1500}},
        {"alternating edge", {pulse, other}, edge(ch1, alternating), {1000, 1500}},
        {"rising edge of an inverted channel", {pulse, other, third}, edge(ch3, positive), {6900}},
        {"either edge of an inverted channel", {pulse, other, third}, edge(ch3, either), {6000, 6900}},
        {"rising edge of a digital input", {pulse, other}, edge(d0, positive), {1000}},
        {"falling edge of a digital input", {pulse, other}, edge(d1, negative), {3700}},
        {"external input", {pulse, other}, edge(ext, positive), {3000}},
        {"edges at random times", {pulse, other}, [](tTrigSetup& s) { s.edgeRandomMode = true; }, {1000}},
        {"wave generator's sync", {pulse, other, third}, edge(eChanId::wgen, positive), {6000}},
        {"any of several edges",
         {pulse, other, third},
         any(Pattern({{ch1, 'R'}, {d1, 'F'}, {ch3, 'E'}})),
         {1000, 3700, 6000, 6900}},
    };
}

std::vector<tCase> PulseCases() {
    const auto width = [](eChanId source, eSlope polarity, eTimeQual mode, double ns1, double ns2 = 0) {
        return [=](tTrigSetup& s) {
            s.mode = eTrigMode::pulseWidth, s.glitchSrc = source, s.glitchPolarity = polarity, s.glitchMode = mode;
            // ns1 goes to each limit that a mode may read, as the shortest, the longest or the
            // lower end of a range, so one helper serves all three. ns2 matters only for a range.
            s.glitchMinWidth = s.glitchMaxWidth = s.glitchRangeMinWidth = ns1 * 1e-9;
            s.glitchRangeMaxWidth = ns2 * 1e-9;
        };
    };
    using enum eTimeQual;
    // The widths are 6, 12, 33, 37 and 200 ns, and a trigger is expected at the end of a pulse,
    // when its width is known. Limits of 8 to 34 ns thus take the second and third, at 2012 and
    // 3033, while 33 and 37 ns lie close on both sides of the limit of 34.
    const tSteps pulses = Pulses({{1000, 6}, {2000, 12}, {3000, 33}, {4000, 37}, {5000, 200}});
    // The gaps between these pulses last 20 ns, up to 1120, and 50 ns, up to 1270. For the
    // inverted channel a gap is a positive pulse, so 40 to 60 ns finds the second one.
    const tSteps gaps = Pulses({{1000, 100}, {1120, 100}, {1270, 8000}});
    return {
        {"pulse shorter than 10 ns", {pulses}, width(ch1, positive, lessThan, 10), {1006}},
        {"pulse longer than 34 ns", {pulses}, width(ch1, positive, greaterThan, 34), {4037, 5200}},
        {"pulse of 8 to 34 ns", {pulses}, width(ch1, positive, inRange, 8, 34), {2012, 3033}},
        {"low for less than 40 ns", {gaps}, width(ch1, negative, lessThan, 40), {1120}},
        {"digital pulse longer than 150 ns", {pulses}, width(d0, positive, greaterThan, 150), {5200}},
        {"pulse of an inverted channel", {{}, {}, gaps}, width(ch3, positive, inRange, 40, 60), {1270}},
    };
}

std::vector<tCase> PatternCases() {
    const auto pattern = [](const std::string& text, ePatternQual qualifier, double ns1 = 0, double ns2 = 0) {
        return [=](tTrigSetup& s) {
            s.mode = eTrigMode::pattern, s.patnPattern = text, s.patnQual = qualifier;
            // As with pulse widths, the first time is written to each limit that a qualifier may
            // read.
            s.glitchMinWidth = s.glitchMaxWidth = s.glitchRangeMinWidth = ns1 * 1e-9;
            s.glitchRangeMaxWidth = ns2 * 1e-9;
        };
    };
    using enum ePatternQual;
    // Both are high from 2000 to 3000 and from 5050 to 5100.
    const std::vector<tSteps> signals{Pulses({{1000, 2000}, {5000, 100}}), Pulses({{2000, 2000}, {5050, 500}})};
    // The same condition in three ways: on channels, on a channel with a digital input, and on
    // digital inputs. The inputs see the same two signals, so the expected times are the same for
    // each.
    const std::string channels = Pattern({{ch1, '1'}, {ch2, '1'}}), mixed = Pattern({{ch1, '1'}, {d1, '1'}}),
                      digital = Pattern({{d0, '1'}, {d1, '1'}});
    // An edge in a pattern counts only while the other levels hold. The first signal falls at 3000
    // and 5100 while the second is high until 4000 and 5550, so those are the triggers of 'F' with
    // '1'. With the roles exchanged, the second falls at 4000 and 5550 while the first is low.
    std::vector<tCase> cases{
        {"one low, one high", signals, pattern(Pattern({{ch1, '0'}, {ch2, '1'}}), entered), {3000, 5100}},
        {"edge while another channel is high",
         signals,
         pattern(Pattern({{ch1, '1'}, {ch2, 'R'}}), entered),
         {2000, 5050}},
        {"edge while a digital input is high",
         signals,
         pattern(Pattern({{ch1, 'F'}, {d1, '1'}}), entered),
         {3000, 5100}},
        {"digital edge while a channel is low",
         signals,
         pattern(Pattern({{ch1, '0'}, {d1, 'F'}}), entered),
         {4000, 5550}},
        {"only an edge", signals, pattern(Pattern({{ch2, 'F'}}), entered), {4000, 5550}},
    };
    for (const std::string& text : {channels, mixed, digital}) {
        const std::string name = text == channels ? "channels" : text == mixed ? "channel and digital" : "digital";
        cases.push_back({name + " entered", signals, pattern(text, entered), {2000, 5050}});
        // The pattern holds for 1000 ns up to 3000 and for 50 ns up to 5100. Limits on the
        // duration are judged when the pattern ends, so these are the two possible times in the
        // four cases with a length.
        cases.push_back({name + " for more than 500 ns", signals, pattern(text, greaterThan, 500), {3000}});
        cases.push_back({name + " for less than 60 ns", signals, pattern(text, lessThan, 60), {5100}});
        cases.push_back({name + " for 900 to 1100 ns", signals, pattern(text, inRange, 900, 1100), {3000}});
        // 50 ns lies within 20 to 80 and is left out; the stay of 1000 ns triggers.
        cases.push_back({name + " not for 20 to 80 ns", signals, pattern(text, outOfRange, 20, 80), {3000}});
        // A timeout does not wait for the end: the pattern starts at 2000 and the trigger comes
        // 400 ns later. The second stay is over after 50 ns and never gets there.
        cases.push_back({name + " after 400 ns", signals, pattern(text, timeout, 400), {2400}});
    }
    return cases;
}

// Levels at 0.5 and 1.5 V.
std::vector<tCase> TwoLevelCases() {
    const auto transition = [](eSlope slope, eTimeQual qualifier, double ns) {
        return [=](tTrigSetup& s) {
            // Only times are set here; the two voltages come from SetLevels(true), which has to be
            // called before these cases are run.
            s.mode = eTrigMode::edgeTransition, s.edgeTransSlope = slope;
            s.edgeTransQual = qualifier, s.edgeTransQualTime = ns * 1e-9;
        };
    };
    const auto runt = [](eSlope polarity, eTimeQual qualifier, double ns) {
        return [=](tTrigSetup& s) {
            s.mode = eTrigMode::runt, s.runtPolarity = polarity, s.runtQual = qualifier, s.runtQualTime = ns * 1e-9;
        };
    };
    using enum eTimeQual;
    // Up fast, down slowly, up slowly, to the middle and back, down fast.
    const tSteps edges{{1000, 2}, {2000, 0, 200}, {3000, 2, 200}, {4000, 1}, {4500, 2}, {5000, 0}};
    // Pulses to 2 V pass both levels and are no runts. Those to 1 V last 100 and 300 ns and end at
    // 2100 and 3300. The dip from 2 V to 1 V and back lasts 50 ns and ends at 5050. A runt is
    // known at its end, so these are the expected times.
    const tSteps runts{{1000, 2}, {1100, 0}, {2000, 1}, {2100, 0}, {3000, 1},
                       {3300, 0}, {4000, 2}, {5000, 1}, {5050, 2}, {6000, 0}};
    // A step of 2 V in 200 ns spends 100 ns between 0.5 and 1.5 V, more than the limit of 50 ns.
    // The expected times fit a step centred on its own time and a trigger at the second level: 1.5
    // V at 3050 when rising, 0.5 V at 2050 when falling. The way to 1 V and back crosses just one
    // level and must not trigger.
    return {
        {"slow rise", {edges}, transition(positive, greaterThan, 50), {3050}},
        {"slow fall", {edges}, transition(negative, greaterThan, 50), {2050}},
        {"fast rise", {edges}, transition(positive, lessThan, 50), {1000.25}},
        {"fast fall", {edges}, transition(negative, lessThan, 50), {5000.25}},
        {"positive runt", {runts}, runt(positive, none, 0), {2100, 3300}},
        {"negative runt", {runts}, runt(negative, none, 0), {5050}},
        {"any runt", {runts}, runt(either, none, 0), {2100, 3300, 5050}},
        {"runt longer than 200 ns", {runts}, runt(positive, greaterThan, 200), {3300}},
        {"runt shorter than 60 ns", {runts}, runt(either, lessThan, 60), {5050}},
    };
}

std::vector<tCase> SetupHoldCases() {
    const auto violation = [](eChanId clock, eSlope slope, eChanId data) {
        return [=](tTrigSetup& s) {
            s.mode = eTrigMode::setupHold, s.setupHoldClkSrc = clock, s.setupHoldClkSlope = slope;
            s.setupHoldDataSrc = data, s.setupHoldSetupTime = 15e-9, s.setupHoldHoldTime = 8e-9;
            // The bus is set in each case but matters only where b1 is the data source: it joins
            // D1 and D2, the second and third signal.
            s.busBits[0] = {eChanId::d1, eChanId::d2};
        };
    };
    // Data move 10 ns before the first clock edge, 4 ns after the second, and far enough from the others.
    const tSteps clock = Pulses({{1000, 500}, {3000, 500}, {5000, 500}, {7000, 500}});
    // With 15 ns of setup and 8 ns of hold, 990 is too close before the edge at 1000 and 3004 too
    // close after the one at 3000, while 4980 and 7012 keep the distance. On the bus the other
    // line moves at 5003 and spoils the third edge as well. The expected time is that of the clock
    // edge, 3000, not that of the late data.
    const tSteps data{{990, 2}, {3004, 0}, {4980, 2}, {7012, 0}}, other{{5003, 2}, {8000, 0}};
    return {
        {"setup or hold violated", {clock, data}, violation(ch1, positive, ch2), {1000, 3000}},
        {"the same of digital inputs", {clock, data}, violation(d0, positive, d1), {1000, 3000}},
        {"channel as clock, digital data", {clock, data}, violation(ch1, positive, d1), {1000, 3000}},
        {"digital clock, channel as data", {clock, data}, violation(d0, positive, ch2), {1000, 3000}},
        {"data on a bus", {clock, data, other}, violation(ch1, positive, eChanId::b1), {1000, 3000, 5000}},
        {"falling clock edge", {clock, Pulses({{3493, 2000}})}, violation(ch1, negative, ch2), {3500, 5500}},
    };
}

std::vector<tCase> CountingCases() {
    const auto nthEdge = [](eChanId source, eSlope slope, int number, double idle) {
        return [=](tTrigSetup& s) {
            s.mode = eTrigMode::nthEdge, s.nthEdgeSrc = source, s.nthEdgeSlope = slope;
            s.nthEdgeEdgeNum = number, s.nthEdgeIdleTime = idle * 1e-9;
        };
    };
    const auto edges = [](eChanId arm, eChanId source, double delay, int number) {
        return [=](tTrigSetup& s) {
            s.mode = eTrigMode::edgeThenEdge, s.delayArmSrc = arm, s.delayTrigSrc = source;
            s.delayTime = delay * 1e-9, s.delayEvents = number;
        };
    };
    // Rising edges come at 1000, 1020, 1040, 1060, 1469, 1490 and 1510. The signal rests low from
    // 1070 to 1469, 399 ns. An idle time of 398 ns therefore makes two bursts, with second falling
    // edges at 1030 and 1500, while 500 or 1000 ns makes one, whose sixth rising edge is at 1490.
    const tSteps bursts = Pulses({{1000, 10}, {1020, 10}, {1040, 10}, {1060, 10}, {1469, 10}, {1490, 10}, {1510, 10}});
    // The second signal rises at 500, 1999, 3002 and 4000, and the arming edge comes at 1000.
    // After a delay of 1000 ns the edge at 1999 is 1 ns too early, so 3002 is the first to count.
    // After 900 ns it does count, which makes 4000 the third.
    const tSteps arm = Pulses({{1000, 100}}), events = Pulses({{500, 50}, {1999, 1001}, {3002, 100}, {4000, 100}});
    return {
        {"third edge of a burst", {bursts}, nthEdge(ch1, positive, 3, 500), {1040}},
        {"second falling edge of any burst", {bursts}, nthEdge(ch1, negative, 2, 398), {1030, 1500}},
        {"sixth edge of a digital burst", {bursts}, nthEdge(d0, positive, 6, 1000), {1490}},
        {"edge, 2000 ns, edge", {arm, events}, edges(ch1, ch2, 2000, 1), {3002}},
        {"edge, 900 ns, third edge", {arm, events}, edges(ch1, ch2, 900, 3), {4000}},
        {"the same from a digital input to a channel", {arm, events}, edges(d0, ch2, 1000, 1), {3002}},
        {"the same from a channel to a digital input", {arm, events}, edges(ch1, d1, 1000, 1), {3002}},
    };
}

std::vector<tCase> SequenceCases() {
    const auto sequence = [](eSeqFind find, eSeqTrig trigger, eSeqReset reset, double timeout = 0, int count = 1) {
        return [=](tTrigSetup& s) {
            s.mode = eTrigMode::sequence, s.seqFind = find, s.seqTrigger = trigger, s.seqReset = reset;
            // The first pattern wants the first signal high and the second low. The second one
            // wants the second and the third signal high.
            s.seqPattern1 = Pattern({{ch1, '1'}, {d1, '0'}}), s.seqPattern2 = Pattern({{ch2, '1'}, {d2, '1'}});
            s.seqE1Src = ch1, s.seqE2Src = ch2, s.seqE2Slope = negative;
            s.seqTimeout = timeout * 1e-9, s.seqEventCount = count;
        };
    };
    const auto usb = [](UsbTrigger condition) {
        return [=](tTrigSetup& s) { s.mode = eTrigMode::usb, s.usbTrig = condition; };
    };
    using enum eSeqFind;
    using enum eSeqTrig;
    // The first pattern holds from 1000 to 2000 and from 2500 to 4000, the second from 2100 to
    // 2300 and from 5000 to 5200. The second edge, a falling one, comes at 600, 2500 and 5500,
    // while the second pattern does not hold.
    const std::vector<tSteps> signals{Pulses({{1000, 3000}}), Pulses({{500, 100}, {2000, 500}, {5000, 500}}),
                                      Pulses({{2100, 200}, {4500, 700}})};
    // The lines of a bus at 12 Mb/s: idle, a packet's first bits, its end, and a pause that is too long for one.
    const std::vector<tSteps> lines{Pulses({{200, 1800}, {2083, 2917}, {5166, 4600}}), Pulses({{2000, 83}})};
    // Entering the first pattern at 1000 and again at 2500 arms for 2100 and for 5000, hence two
    // triggers. From the edge at 1000 to the pattern at 2100 it takes 1100 ns, within a timeout of
    // 1200 but not of 1000. As a reset, the pattern at 2100 comes before the edge at 2500 and
    // prevents the trigger. In the USB cases both lines are low from 5000 to 5166, two bits of 83
    // ns, and the packet ends when the first line rises.
    return {
        {"edge, then edge", signals, sequence(edge1, edge2, eSeqReset::none), {2500}},
        {"pattern entered, then another",
         signals,
         sequence(pattern1Entered, pattern2Entered, eSeqReset::none),
         {2100, 5000}},
        {"pattern left, then another left",
         signals,
         sequence(pattern1Exited, pattern2Exited, eSeqReset::none),
         {2300, 5200}},
        {"edge while a pattern holds", signals, sequence(edge1, pattern2AndEdge2, eSeqReset::none), {}},
        {"edge, then the second edge", signals, sequence(edge1, nthEdge2, eSeqReset::none, 0, 2), {5500}},
        {"edge, then a pattern in time", signals, sequence(edge1, pattern2Entered, eSeqReset::timeout, 1200), {2100}},
        {"edge, then a pattern too late", signals, sequence(edge1, pattern2Entered, eSeqReset::timeout, 1000), {}},
        {"edge, then edge, but not after a pattern", signals, sequence(edge1, edge2, eSeqReset::pattern2Entered), {}},
        {"end of a USB packet", lines, usb(UsbTrigger::endOfPacket), {5166}},
        {"start of a USB packet", lines, usb(UsbTrigger::startOfPacket), {2000}},
    };
}

void SetLevels(bool split) {
    for (const eChanId source : {ch1, ch2, ch3, eChanId::ch4, ext, eChanId::d0}) {
        tChanFrontEnd& input = ChanFrontEnd(source);
        input.mRange = 8 * 0.5;
        input.mInvert = source == ch3;
        // Turned over, a signal from 0 to 2 V runs from 0 to -2 V, so the level in its middle is
        // -1 V.
        input.mTrigLevel = input.mInvert ? -1 : 1;
        // Without the split the single level of 1 V applies, and the two below are set but not
        // used as a pair.
        input.mSplitLevels = split;
        input.mTrigLevel1 = 1.5;
        input.mTrigLevel2 = 0.5;
        SetChanYScale(input);
        SetChanTrigLevel(input);
    }
}

void Check(tTriggeringInstrument& instrument, const std::vector<tCase>& cases) {
    for (const tCase& c : cases) {
        CAPTURE(c.name);
        // The three inputs are drawn anew each time, empty where the case has no signal, so
        // nothing left from the case before can trigger.
        for (std::size_t i = 0; i < 3; ++i)
            instrument.Draw(static_cast<int>(i), i < c.signals.size() ? c.signals[i] : tSteps{});
        tTrigSetup setup;
        c.set(setup);
        TrigDriver().Apply(setup);
        // A case may have up to four expected times, and each has to turn up at least once, so
        // there must be many more triggers than times.
        const std::vector<double> triggers = instrument.Triggers(33);
        const auto isNear = [](double a) { return [=](double b) { return std::abs(a - b) < 0.3; }; };
        // The comparison goes both ways. This loop finds triggers at wrong places; with nothing
        // expected, any trigger at all fails here. The next loop finds events that never
        // triggered.
        for (const double trigger : triggers) {
            CAPTURE(trigger);
            CHECK(std::ranges::any_of(c.expected, isNear(trigger)));
        }
        for (const double expected : c.expected) {
            CAPTURE(expected);
            CHECK(std::ranges::any_of(triggers, isNear(expected)));
        }
    }
}

}  // namespace

TEST_CASE("each trigger comes at its event and ignores the neighbours") {
    tTriggeringInstrument instrument;
    SetLevels(false);
    for (const auto& cases :
         {EdgeCases(), PulseCases(), PatternCases(), SetupHoldCases(), CountingCases(), SequenceCases()})
        Check(instrument, cases);
    SetLevels(true);
    Check(instrument, TwoLevelCases());
}

TEST_CASE("the line trigger follows the mains") {
    tTriggeringInstrument instrument;
    constexpr double period = 1.0 / 50;
    for (const eSlope slope : {positive, negative}) {
        tTrigSetup setup;
        setup.edgeSrc = eChanId::line;
        setup.edgeSlope = slope;
        TrigDriver().Apply(setup);
        const std::vector<double> triggers = instrument.Triggers(4, period);
        // The loop below would pass with no triggers at all, so their number is required first.
        REQUIRE(triggers.size() == 4);
        // remainder gives the signed distance to the nearest multiple of the period, so a trigger
        // just before a zero crossing counts as slightly early and not as 20 ms late. Triggers are
        // in nanoseconds, the period in seconds. Falling crossings lie half a period, 10 ms, after
        // the rising ones.
        for (const double trigger : triggers)
            CHECK(std::abs(std::remainder(trigger * 1e-9 - (slope == positive ? 0 : period / 2), period)) < 1e-9);
    }
}

TEST_CASE("the interpolator's calibration moves its window into range and keeps where") {
    tTriggeringInstrument instrument;
    TrigInterp().Configure();
    REQUIRE(TrigInterp().CalibrateTi());
    // The calibrated value is kept here for comparison. Configure then puts the register back
    // above 411, which proves that the last call, ApplyStoredPreDelay, brings the value back from
    // what the calibration stored and does not just find it still there.
    const int end = static_cast<int>(Hoskar().ReadRef(masterAsic, reg::fiWide));
    CHECK(end <= 411);
    TrigInterp().Configure();
    CHECK(static_cast<int>(Hoskar().ReadRef(masterAsic, reg::fiWide)) > 411);
    TrigInterp().ApplyStoredPreDelay();
    CHECK(static_cast<int>(Hoskar().ReadRef(masterAsic, reg::fiWide)) == end);
}

TEST_CASE("the status page tells in words what triggers") {
    tTriggeringInstrument instrument;
    tTrigSetup setup;
    setup.mode = eTrigMode::pulseWidth;
    setup.glitchSrc = ch2;
    TrigDriver().Apply(setup);
    const std::string page = TriggerStatusPage();
    // The texts are looked for anywhere in the page but must match to the blank, so the layout of
    // these parts counts as well.
    for (const char* text : {"Path1 Enabled : Inv 1 : Input Selection : Patt1", "P1&P2  ( P1 )", "qual : Timer",
                             "................ ....P....", " ScopeE: Main Trig ", " Chan 2  ON  OFF "}) {
        CAPTURE(text);
        CHECK(page.find(text) != std::string::npos);
    }
}
