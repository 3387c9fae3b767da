/*
 * Checks what the instrument makes of its acquisition settings: modes and counts that limit one
 * another, the rate and length of a record, and the sources that have to be captured. Settings go
 * in as text and come back as text, and the tables also look at the hardware setup or the source
 * sets that follow from them.
 */
#include "hardware/records/signal_path.h"
#include "hardware/setup/acquisition_setup.h"
#include "hardware/trigger/trigger_driver.h"
#include "settings/acquisition/acquisition_controls.h"
#include "tests/settings/instrument.h"

using namespace orvista;

TEST_CASE("Acquisition modes and counts, as time mode and run state allow them") {
    tInstrument instrument;
    const struct {
        const char *set, *then;
        // Left out, it means that no message may appear. A mode that gives way to a single run
        // does so silently, while one that the time mode forbids is refused with a message.
        std::vector<eMessage> messages = {};
    } cases[] = {
        {"acqMode=avg", "acqMode=avg avgCount=16"},
        {"acqMode=avg avgCount=1", "avgCount=2", {limited}},
        {"acqMode=avg avgCount=70000", "avgCount=65536", {limited}},
        {"acqMode=highRes", "avgCount=1"},
        // One acquisition can't be averaged.
        {"acqMode=avg avgCount=64 runMode=single", "acqMode=highRes avgCount=1"},
        {"acqMode=avg avgCount=64 runMode=single runMode=run", "acqMode=avg avgCount=64"},
        {"runMode=single acqMode=avg", "acqMode=highRes"},
        {"timeMode=roll acqMode=avg", "acqMode=normal", {refused}},
        {"timeMode=xy acqMode=peak", "acqMode=normal", {refused}},
        {"acqMode=peak timeMode=xy timeMode=normal", "acqMode=peak"},
        {"timeMode=roll", "acqComplete=0"},
        // 10 divisions at 5 GSa/s; with both channels of a converter on at half of that.
        {"mainScale=1e-6", "acqSampleRate=5e9 acqPoints=50000"},
        {"mainScale=1e-6 chan2On=on", "acqSampleRate=2.5e9 acqPoints=25000"},
    };
    for (const auto& each : cases) {
        instrument.Reset();
        CAPTURE(std::string(each.set));
        instrument.Set(each.set);
        instrument.Check(each.then);
        CHECK(instrument.messages == each.messages);
        // The setup that the hardware works with must agree with what the setting shows, also
        // after a limit or a replacement.
        CHECK(AcqSetup().AcqMode() == ctrl::acqMode);
        CHECK(AcqSetup().AvgCount() == ctrl::avgCount);
    }
}

TEST_CASE("A stopped record keeps its rate and points") {
    tInstrument instrument;
    instrument.Set("mainScale=1e-6");
    // A record has to exist before the stop, and without a signal an automatic trigger provides
    // it.
    TrigDriver().SetAutoTrigger(true);
    REQUIRE(WaitForSigPathUpdate());
    instrument.Set("runMode=stop chan2On=on");
    // The second channel halves the rate of the next acquisition. The record in memory keeps its 5
    // GSa/s and 50000 points.
    instrument.Check("acqSampleRate=2.5e9 dataSampleRate=5e9 acqPoints=50000");
}

TEST_CASE("An acquisition captures what the screen shows, and what that is made of") {
    tInstrument instrument;
    constexpr auto ch1 = eChanId::ch1, ch2 = eChanId::ch2, ch3 = eChanId::ch3, ch4 = eChanId::ch4;
    constexpr auto f1 = eChanId::f1, f2 = eChanId::f2;
    const struct {
        const char* set;
        // Channel 1 appears wherever it isn't switched off, as it is on by default. An FFT needs
        // its first source alone, so ch3 is missing there, and an FFT of f2 brings in the two
        // channels behind f2.
        cSourceSet needed;
    } cases[] = {
        {"chan3On=on", {ch1, ch3}},
        {"chan1On=off dvmSrc=ch4 dvmsState=on", {ch4}},
        {"func1Op=add func1Src1=ch2 func1Src2=ch3", {ch1, ch2, ch3, f1}},
        {"func1Op=fft func1Src1=ch2 func1Src2=ch3", {ch1, ch2, f1}},
        {"func2Op=subtract func2Src1=ch3 func2Src2=ch4 func1Op=fft func1Src1=f2", {ch1, ch3, ch4, f1, f2}},
        {"digitalBitState[2]=on", {ch1, eChanId::d2}},
        {"digitalBus2State=on", kPod2Bits | cSourceSet{ch1, eChanId::b2}},
    };
    for (const auto& each : cases) {
        instrument.Reset();
        // The texts don't display function 1, so it is put on the screen here, or taken off it.
        // Function 2 isn't: it has to be found through function 1.
        SignalSources().displayed.Put(f1, each.needed.IsMember(f1));
        CAPTURE(std::string(each.set));
        instrument.Set(each.set);
        CHECK(SignalSources().needed.Get().Bits() == each.needed.Bits());
    }
}
