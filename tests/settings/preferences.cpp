/*
 * Checks which preferences are accepted, adjusted or refused, and which of them outlive a default
 * setup. Each row starts from a reset; the identity string and the expand mode are then followed
 * through a recall of the defaults and the start of a demonstration.
 */
#include "runtime/secure_store.h"
#include "settings/preferences/preference_controls.h"
#include "tests/settings/instrument.h"

using namespace orvista;
using namespace orvista::ctrl;

TEST_CASE("Preferences offer what can be had, and keep what a default setup doesn't concern") {
    tInstrument instrument;
    const struct {
        // With expandMode=ground, an offset of 1 V at 1 V a division is one division, and stays
        // one at 2 V a division: 2 V. With center the offset itself stays.
        const char *settings, *outcome;
        std::vector<eMessage> messages{};
    } cases[] = {
        {"expandMode=center chan1Offset=1 chan1Scale=2", "chan1Offset=1"},
        {"expandMode=ground chan1Offset=1 chan1Scale=2", "chan1Offset=2"},
        {"muxKnobMode=math", "muxKnobMode=off"},
        {"func1On=on", "muxKnobMode=math"},
        {"screenSaverTimeout=0", "screenSaverTimeout=1", {limited}},
        {"screenSaverSelect=storeDemo", "screenSaverSelect=logo", {absent}},
        {"storeDemoState=on", "screenSaverSelect=storeDemo screenSaverTimeout=2", {eMessage::storeDemo}},
        {"wfmAntialiasing=off", "dither=off"},
        {"deepAnalysisMode=on", "deepAnalysisMode=off", {absent}},
    };
    for (const auto& each : cases) {
        CAPTURE(std::string(each.settings));
        instrument.Reset();
        instrument.Set(each.settings);
        instrument.Check(each.outcome);
        CHECK(instrument.TakeMessages() == each.messages);
    }
    const std::string identity = BuildIdentityString();
    CHECK(userIdnString.Get() == identity);
    userIdnString.Set("  ");
    instrument.Resolve();
    // Blanks don't count as an identity, so the built one is used again.
    CHECK(userIdnString.Get() == identity);
    userIdnString.Set("Bench 7");
    instrument.Set("expandMode=center");
    cCtrlEngineOperator::Get().RecallDefault(false);
    instrument.Resolve();
    CHECK(userIdnString.Get() == "Bench 7");
    instrument.Check("expandMode=center");
    instrument.Set("fgenSignal=ramp demoSetupWgenStart");  // a demonstration that begins with a fresh generator
    instrument.Check("fgenSignal=sine expandMode=center");
}
