// Demonstrations on the entry model, which lacks what some of them need.
#include "settings/demo/demo_controls.h"
#include "settings/system/loan.h"
#include "settings/trigger/trigger_controls.h"
#include "tests/settings/instrument.h"

using namespace orvista;
using namespace orvista::ctrl;

TEST_CASE("The entry model offers the demonstrations that it can run, and has its own settings back afterwards") {
    // The odd values 100, 7 and off make it easy to tell later whether the user's settings came
    // back or a default took their place.
    tInstrument instrument("model entry channels=2");
    instrument.Set("chan1ProbeAtten=100 chan2ProbeAtten=7 transparentReadout=off");
    CHECK(appDemoSerial.Allowed() == cSet<eAppDemoSerial>{eAppDemoSerial::i2c, eAppDemoSerial::spi,
                                                          eAppDemoSerial::uart, eAppDemoSerial::can,
                                                          eAppDemoSerial::lin});
    instrument.Set("menu=82 appDemo=serial");
    for (const char* demo : {"i2c", "spi", "uart", "can", "lin"}) {
        CAPTURE(demo);
        instrument.Set("appDemoSerial=" + std::string(demo));
        // Each demo takes over decoding, trigger and probe: the attenuation reads 10 although the
        // user has set 100.
        instrument.Check("serialDecodeMode[0]=" + std::string(demo) + " trigMode=serial1 chan1ProbeAtten=10");
    }
    CHECK(appDemoAdvTrig.Allowed() == cSet<eAppDemoTrig>{eAppDemoTrig::pulseWidth, eAppDemoTrig::nthEdge,
                                                         eAppDemoTrig::setupHold1, eAppDemoTrig::setupHold2});
    // One message for each demo chosen, in the order of the loop. Reading Allowed() adds none.
    CHECK(instrument.TakeMessages() == std::vector<eMessage>{eMessage::demoI2c, eMessage::demoSpi, eMessage::demoUart,
                                                             eMessage::demoCan, eMessage::demoLin});
    // An override given while the demo runs changes units and attenuation together: volt and 7
    // become amp and 100.
    instrument.Set("chan2UnitsOverride=amp chan2ProbeAttenOverride=10");  // as a current probe
    instrument.Check("chan2ProbeAtten=100 chan2Units=amp");
    // Switching the generator off ends the demo. Even channel 2, which was changed in the
    // meantime, returns to 7 and volt.
    instrument.Set("wavegenMode=off");
    instrument.Check("chan1ProbeAtten=100 chan2ProbeAtten=7 chan2Units=volt demoModeWarning=off");
    // Once the demo is over, GiveBack() must not disturb the values that have already come back.
    GiveBack();
    instrument.Check("chan1ProbeAtten=100 transparentReadout=off");
}

TEST_CASE("A setup replaces what a demo signal has changed, and an undo gives the user's own back") {
    tInstrument instrument;
    auto& engine = cCtrlEngineOperator::Get();
    // The setup saved here holds the same 1 and 0.5 that the demo sets below. With 10 set
    // afterwards, the user's own values differ from both.
    instrument.Set("chan1ProbeAtten=1 chan1Scale=0.5");
    const std::string setup = engine.SaveSetupToString();
    instrument.Set("chan1ProbeAtten=10 wavegenMode=demo");
    instrument.Check("chan1ProbeAtten=1 chan1Scale=0.5");
    // The recall ends the demo, but the user's 10 must not be given back over the setup's 1.
    REQUIRE(engine.RecallSetupFromString(setup) == eSetupResult::done);
    instrument.Resolve();
    instrument.Check("wavegenMode=off chan1ProbeAtten=1 chan1Scale=0.5");

    instrument.Set("chan1ProbeAtten=10 wavegenMode=demo");
    // A setup saved during the demo brings back 10 and 5, the user's values, and not the demo's 1
    // and 0.5. The scale of 5 is 0.5 V carried from attenuation 1 to 10.
    REQUIRE(engine.RecallSetupFromString(engine.SaveSetupToString()) == eSetupResult::done);
    instrument.Resolve();
    instrument.Check("wavegenMode=off chan1ProbeAtten=10 chan1Scale=5");

    instrument.Set("chan1ProbeAtten=10 wavegenMode=demo defaultSetup undoDefaultSetup");
    instrument.Check("wavegenMode=off chan1ProbeAtten=10 chan1Scale=5");
}
