/*
 * Drives the trigger settings through text assignments and through the pattern controls, and
 * checks what is left of them once they have limited one another. The table cases run alike:
 * reset, assign, compare the settings that matter, then compare the messages. The pattern test
 * uses the controls directly, so it has to resolve by itself before it reads a result back.
 * Assignments in a text depend on their order, since a later one may limit or undo what an earlier
 * one has set.
 */
#include "hardware/trigger/trigger_driver.h"
#include "settings/trigger/patterns.h"
#include "settings/trigger/trigger_controls.h"
#include "tests/settings/instrument.h"

using namespace orvista;

TEST_CASE("Trigger modes, sources and conditions limit one another") {
    tInstrument instrument;
    const struct {
        const char *set, *then;
        // A case without a third entry expects silence, because the default is an empty list.
        std::vector<eMessage> messages = {};
    } cases[] = {
        {"trigMode=off", "trigMode=edge", {absent}},
        {"edgeSrc=line edgeSlope=alternating", "edgeSlope=positive", {absent}},
        {"edgeSlope=alternating edgeSrc=line edgeSrc=ch2", "edgeSlope=alternating"},
        {"timeMode=xy edgeSrc=ch1", "edgeSrc=ext trigCoup=dc", {absent}},
        {"edgeSrc=ch2 timeMode=xy edgeSrc=ch1 timeMode=normal", "edgeSrc=ch2", {absent}},
        // What the trigger path lets through holds for all channels.
        {"trigCoup=acLf1", "trigHfRej=off chan1TrigCoup=acLf1 chan4TrigCoup=acLf1"},
        {"trigHfRej=on trigCoup=acLf1 trigCoup=ac", "trigHfRej=on chan2TrigHfRej=on"},
        {"trigCoup=ac trigMode=tv", "trigCoup=tv"},
        {"trigMode=tv trigNRej=on", "trigNRej=off", {refused}},
        // Holdoff of television counts fields; the other one comes back.
        {"trigHoldoff=1e-3 trigMode=tv trigHoldoffTvField=2", "trigHoldoff=33.4e-3"},
        {"trigHoldoff=1e-3 trigMode=tv trigHoldoffTvField=2 tvStd=pal", "trigHoldoff=40e-3"},
        {"trigHoldoff=1e-3 trigMode=tv trigHoldoffTvField=2 trigMode=edge", "trigHoldoff=1e-3"},
        {"trigHoldoff=20", "trigHoldoff=10", {limited}},
        {"trigHoldoff=10e-9", "trigHoldoff=40e-9", {limited}},  // also when the knob's steps are far larger
        // Pulses and pairs of edges.
        {"trigMode=pulse glitchMinWidth=1e-9 glitchSrc=d3", "glitchMinWidth=5e-9", {limited}},
        {"glitchRangeMinWidth=1e-6", "glitchRangeMaxWidth=1.005e-6"},
        {"runtSrc=d0", "runtSrc=ch1", {absent}},
        {"setupHoldHoldTime=0", "setupHoldSetupTime=3e-9"},
        {"setupHoldClkSrc=d0", "setupHoldDataSrc=d1"},
        {"setupHoldSetupTime=1e-6 setupHoldDataSrc=b1", "setupHoldSetupTime=10e-9"},
        {"delayArmSrc=d0 delayTime=4e-9", "delayTime=14e-9", {limited}},
        {"delayArmSrc=d0 delayTrigSrc=d1 delayTime=4e-9", "delayTime=4e-9"},
        {"usbDnSrc=ch1", "usbDnSrc=ch2", {refused}},
        {"usbDpSrc=ch2", "usbDnSrc=ch1"},
        // Sequences and lines.
        {"seqReset=e1 seqFind=e1", "seqReset=none"},
        {"seqTrigger=nthE2 seqReset=e2", "seqReset=none", {refused}},
        {"tvStd=pal tvMode=lineField2 tvLine=1", "tvLine=314", {limited}},
        {"tvMode=field2 tvStd=720p60 tvLine=800", "tvMode=allFields tvLine=750", {limited}},
    };
    for (const auto& each : cases) {
        instrument.Reset();
        CAPTURE(std::string(each.set));
        instrument.Set(each.set);
        instrument.Check(each.then);
        // The whole list is compared, so a message too many fails just as a missing one does.
        CHECK(instrument.messages == each.messages);
    }
}

TEST_CASE("Pattern texts") {
    using namespace ctrl;
    tInstrument instrument;
    // Reads back what is left of a text after a reset and a resolve. Only the first eleven
    // characters count here; a shorter text comes back filled with X, as "01XRX" does.
    const auto after = [&](cStringCtrl& control, const std::string& text) {
        instrument.Reset();
        control.Set(text);
        instrument.Resolve();
        return control.Get().substr(0, 11);
    };
    CHECK(after(patnPattern, "01XRX") == "01XRXXXXXXX");
    CHECK(instrument.messages.empty());
    CHECK(after(patnPattern, "0RXXXXXXXFX") == "0RXXXXXXXXX");  // one edge at most
    CHECK(instrument.messages == std::vector{refused});
    // The E in fifth place turns into X, while the one in tenth place stays.
    CHECK(after(orData, "RFXXEXXXXEX") == "RFXXXXXXXEX");  // channels and digital inputs

    SetPatternChar(patnPattern, eChanId::ch2, ePattern::rising);
    instrument.Resolve();
    CHECK(patnQual == ePatternQual::entered);
    SetPatternChar(patnPattern, eChanId::ch3, ePattern::falling);  // takes the edge's place
    SetPatternChar(patnPattern, eChanId::d0, ePattern::high);
    CHECK(!SetPatternChar(seqPattern1, eChanId::ch1, ePattern::rising));
    instrument.Resolve();
    // The rising edge of ch2 has gone when ch3 got its falling one, so ch2 is no longer a source;
    // the high level on d0 doesn't compete with an edge and stays.
    CHECK(PatternToSourceSet(patnPattern) == cSourceSet{eChanId::ch3, eChanId::d0});
    instrument.Check("patnQual=entered");

    instrument.Reset();
    // orSlope belongs to the channel chosen at that moment: ch2 keeps its falling edge, and after
    // the change to ch1 the control shows that channel's own state.
    instrument.Set("orChan=ch2 orSlope=negative orChan=ch1");
    CHECK(PatternCharState(orData, eChanId::ch2) == ePattern::falling);
    instrument.Check("orSlope=dontCare");
}
