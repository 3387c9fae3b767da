/*
 * Checks how a channel's settings act on one another and on the analogue hardware. The first table
 * stays with the settings: text goes in, and the resulting values and messages are compared. The
 * later cases follow the settings to the simulated board, and compare sample codes and trigger
 * thresholds with volts at the connector. The last one looks at the labels that sources get from
 * buses and triggers.
 */
#include "hardware/setup/vertical_scale.h"
#include "settings/channel/channel_controls.h"
#include "settings/channel/sources.h"
#include "settings/digital/digital_controls.h"
#include "tests/settings/instrument.h"

using namespace orvista;

TEST_CASE("Scale, offset and input of a channel limit one another") {
    tInstrument instrument;
    // With 1 V per division and an offset of 10 V the screen shows 6 to 14 V, and ground lies
    // below it. At 0.5 V the lower edge keeps its 6 V, so the centre becomes 6 + 4 * 0.5 = 8 V.
    // With an offset of 2 V ground is in view, 2 divisions down, and stays there: the offset
    // becomes 1 V.
    const struct {
        // Words in a text are applied from left to right, so a row can set a value and then change
        // what limits it. What is checked afterwards are the values that remain, not those that
        // were asked for.
        const char *set, *then;
        // A value that ends at its limit reports limited, and a choice that isn't taken reports
        // refused. Values that move because another setting changed do so without a message, as do
        // scales that are rounded to three digits.
        std::vector<eMessage> messages = {};
    } cases[] = {
        // A scale moves the limits of the offset, and 50 ohm those of the scale.
        {"chan1Scale=0.1 chan1Offset=10", "chan1Offset=2", {limited}},
        {"chan1Scale=0.5 chan1Offset=10", "chan1Offset=10"},
        {"chan1Scale=5 chan1Impedance=50", "chan1Scale=1 chan1Impedance=50"},
        {"chan1Scale=9", "chan1Scale=5", {limited}},
        {"chan1Scale=0.0001", "chan1Scale=0.001", {limited}},
        {"chan1Scale=0.01234", "chan1Scale=0.0123 chan1Range=0.0984"},
        // Ground keeps its place on the screen; when it lies outside, the nearer edge keeps its voltage.
        {"chan1Scale=1 chan1Offset=2 chan1Scale=0.5", "chan1Offset=1 chan1Position=-2"},
        {"chan1Scale=1 chan1Offset=10 chan1Scale=0.5", "chan1Offset=8 chan1Position=-4"},
        {"chan1Scale=5 chan1Offset=30 chan1Scale=0.01", "chan1Offset=2"},  // without a word: the user set a scale
        {"chan1Scale=1 chan1Offset=-10 chan1Scale=0.5", "chan1Offset=-8 chan1Position=4"},
        {"expandMode=center chan1Scale=1 chan1Offset=2 chan1Scale=0.5", "chan1Offset=2 chan1Position=-4"},
        // A probe scales volts and levels.
        {"chan1Scale=0.5 chan1Offset=1 chan1TrigLevel=2 chan1ProbeAtten=10",
         "chan1Scale=5 chan1Offset=10 chan1TrigLevel=20 chan1ProbeAttenDecibel=20 chan1Position=-2"},
        {"chan1Scale=0.5 chan1ProbeAttenDecibel=40", "chan1Scale=50 chan1ProbeAtten=100"},
        {"chan1ProbeAtten=10 chan1Scale=100", "chan1Scale=50", {limited}},
        {"chan1ProbeAtten=20000", "chan1ProbeAtten=10000 chan1ProbeAttenDecibel=80", {limited}},
        // 50 ohm is for signals with their DC part, and not for too many volts.
        {"chan1Coupling=ac chan1Impedance=50", "chan1Impedance=1M", {refused}},
        {"chan1Impedance=50 chan1Coupling=ac", "chan1Impedance=1M chan1Coupling=ac"},
        {"chan1Impedance=50 chan1Overload chan1Impedance=50", "chan1Impedance=1M chan1Protect=on", {refused}},
        {"chan1Overload chan1ClearOverload chan1Impedance=50", "chan1Impedance=50"},
        {"fiftyOhmImpedLock=on chan1Impedance=50", "chan1Impedance=1M", {refused}},
        // Levels stay within 6 divisions of what the trigger sees as the centre.
        {"chan1Scale=1 chan1TrigLevel=7", "chan1TrigLevel=6", {limited}},
        {"chan1Scale=1 chan1Offset=3 chan1TrigLevel=7", "chan1TrigLevel=7"},
        {"chan1Scale=1 chan1Offset=3 chan1TrigCoup=ac chan1TrigLevel=7", "chan1TrigLevel=6", {limited}},
        {"chan1Scale=1 chan1TrigLevel=2 chan1Invert=on", "chan1TrigLevel=-2 edgeSlope=negative"},
        {"edgeSrc=ch2 chan1Invert=on", "edgeSlope=positive"},
        {"chan1Scale=1 chan1TrigLevelHigh=2 chan1TrigLevelLow=1 chan1Invert=on",
         "chan1TrigLevelHigh=-1 chan1TrigLevelLow=-2"},
        {"chan1Scale=1 chan1TrigLevelLow=9", "chan1TrigLevelLow=6 chan1TrigLevelHigh=6", {limited}},
        // In XY mode channel 1 is the horizontal axis, and channel 4 blanks the trace.
        {"timeMode=xy chan3On=on", "chan1On=on chan2On=on chan3On=off", {refused}},
        {"chan4Offset=1 timeMode=xy", "chan4Offset=0 chan4TrigLevel=1.4 chan4Scale=5"},
        {"chan1Scale=5 timeMode=xy timeMode=normal", "chan1Scale=5"},
        {"chan4Offset=0.7 timeMode=xy timeMode=normal", "chan4Offset=0.7 chan4Scale=1"},
        {"chan1Units=watt", "chan1Units=volt", {refused}},
    };
    for (const auto& each : cases) {
        instrument.Reset();
        CAPTURE(std::string(each.set));
        instrument.Set(each.set);
        // Inverting negates the levels, and the two of a pair change places, as the high one must
        // stay above the low one: 2 and 1 become -1 and -2. The slope turns as well, if this
        // channel is the edge source.
        instrument.Check(each.then);
        // The whole list is compared, so a message too many fails like one that is missing.
        CHECK(instrument.messages == each.messages);
    }
}

TEST_CASE("A channel's settings place its signal on the screen and its trigger levels on the signal") {
    tInstrument instrument;
    const struct {
        const char* set;
        // A row worked out: a probe of 10 makes 0.4 V at the connector into 4 V, and less the
        // offset of 2 V, at 1 V per division, that is 2 divisions. The level of 4 V is 0.4 V at
        // the connector.
        double volts, divisions;  // at the connector; above the centre of the screen
        double level;             // at the connector
    } cases[] = {
        {"chan2Scale=1 chan2TrigLevel=2", 3, 3, 2},
        {"chan2Scale=0.5 chan2Offset=1 chan2TrigLevel=2", 2, 2, 2},
        {"chan2Scale=0.037 chan2TrigLevel=0.05", 0.074, 2, 0.05},  // between the steps
        {"chan2ProbeAtten=10 chan2Scale=1 chan2Offset=2 chan2TrigLevel=4", 0.4, 2, 0.4},
        {"chan2Impedance=50 chan2Scale=0.1 chan2TrigLevel=0.1", 0.2, 2, 0.1},
        {"chan2Scale=1 chan2Offset=1 chan2TrigLevel=2 chan2Invert=on", -3, 2, 2},
        {"chan2BwLimit=on chan2Scale=0.1 chan2Offset=0.1 chan2TrigLevel=0.2", 0.3, 2, 0.2},
    };
    for (const auto& each : cases) {
        instrument.Reset();
        CAPTURE(std::string(each.set));
        instrument.Set(each.set);
        // Inversion is done by the scale and not in the codes. In the inverted row -3 V counts as
        // 3 V, 2 divisions above the centre, but its code is 78, 2 divisions below, so the sign
        // has to be turned here.
        const double sign = WorkingScale(eChanId::ch2).voltsPerCode < 0 ? -1 : 1;
        // Code 128 is the centre of the screen and 25 codes make a division, so 3 divisions up are
        // code 203.
        CHECK((instrument.Code(eChanId::ch2, each.volts) - 128) / 25 * sign ==
              doctest::Approx(each.divisions).epsilon(0.03));
        CHECK(instrument.TriggerVolts(eChanId::ch2) == doctest::Approx(each.level).epsilon(0.03));
    }
}

TEST_CASE("Runts and transitions have two levels on their channel") {
    tInstrument instrument;
    // Takes the levels of the channel's two comparators, numbered 0 and 1. An edge puts both on
    // the same level; a runt puts the first on the high level and the second on the low one.
    const auto check = [&](double first, double second) {
        const double hysteresis = 0.25;  // its half, which the trigger may add
        CHECK(std::abs(instrument.TriggerVolts(eChanId::ch1, 0) - first) < hysteresis);
        CHECK(std::abs(instrument.TriggerVolts(eChanId::ch1, 1) - second) < hysteresis);
    };
    instrument.Set("chan1Scale=1 chan1TrigLevel=0.5 chan1TrigLevelHigh=2 chan1TrigLevelLow=-1");
    check(0.5, 0.5);
    instrument.Set("trigMode=runt runtSrc=ch1");
    check(2, -1);
    // Going back to the edge must restore the single level, which the runt's levels didn't
    // overwrite.
    instrument.Set("trigMode=edge");
    check(0.5, 0.5);
}

TEST_CASE("The external input has a level, and on some models a second range") {
    const struct {
        const char *model, *set, *then;
        // The settings are in volts at the probe's tip, so 20 V with a probe of 10 are 2 V here.
        // The range grows with the probe too, from 8 to 80.
        double level;  // at the connector
        std::vector<eMessage> messages = {};
    } cases[] = {
        {"model brask", "chanExtTrigLevel=9", "chanExtTrigLevel=8", 8, {limited}},
        {"model brask", "chanExtRange=1", "chanExtRange=8", 0},
        {"model brask", "chanExtProbeAtten=10 chanExtTrigLevel=20", "chanExtRange=80 chanExtTrigLevel=20", 2},
        {"model brask", "chanExtTrigLevel=2 chanExtProbeAtten=10", "chanExtTrigLevel=20", 2},
        {"model brask", "chanExtTrigLevel=2 chanExtProbeAttenDecibel=20", "chanExtProbeAtten=10 chanExtTrigLevel=20", 2},
        {"model tarnik", "chanExtRange=2", "chanExtRange=1.6", 0},
        {"model tarnik", "chanExtRange=1.6 chanExtTrigLevel=2", "chanExtTrigLevel=1.6", 1.6, {limited}},
    };
    for (const auto& each : cases) {
        // The model is chosen when the instrument is made, so each row makes a new one instead of
        // calling Reset().
        tInstrument instrument(each.model);
        CAPTURE(std::string(each.set));
        instrument.Set(each.set);
        instrument.Check(each.then);
        CHECK(instrument.messages == each.messages);
        // Held to the end of the round, because input refers to the board's own data and not to a
        // copy.
        const auto lock = board::Lock();
        const board::Comparator& input = instrument.board->Get<board::AnalogFrontEnd>().ExternalInput();
        // The middle of the two thresholds is the level itself, whatever the hysteresis between
        // them.
        CHECK(std::abs((input.rises + input.falls) / 2 - each.level) < 0.15);
    }
}

TEST_CASE("A source that carries a bus's signal is labelled so, until the bus is off") {
    tInstrument instrument;
    // The index 1 means the second bus, which is why its labels end in 2. The bus is switched on
    // by itself and by the master switch for all of them.
    instrument.Set("serialDecodeMode[1]=i2c i2cClkSrc[1]=ch2 i2cDataSrc[1]=d3 serialDecodeState[1]=on");
    instrument.Set("serialDecodeMasterState=on");
    CHECK(ctrl::GetSourceLabel(eChanId::ch2) == "SCL2");
    CHECK(ctrl::GetSourceLabel(eChanId::d3) == "SDA2");
    CHECK(ctrl::GetSourceLabel(eChanId::ch1) == "1");
    // A trigger names its sources as well, without a bus number, and the labels of the decoded bus
    // are left alone.
    instrument.Set("trigMode=usb usbDpSrc=ch1");
    CHECK(ctrl::GetSourceLabel(eChanId::ch1) == "D+");
    // Ends both reasons for a label at once: the trigger no longer uses channel 1, and the master
    // switch turns the bus off although its own state is still on.
    instrument.Set("trigMode=edge serialDecodeMasterState=off");
    CHECK(ctrl::GetSourceLabel(eChanId::ch1) == "1");
    CHECK(ctrl::GetSourceLabel(eChanId::ch2) == "2");
}
