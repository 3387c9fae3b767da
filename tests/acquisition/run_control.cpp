#include <doctest/doctest.h>

#include <atomic>
#include <cmath>
#include <thread>

#include "hardware/acquisition/abort_service.h"
#include "hardware/acquisition/acquisition_driver.h"
#include "hardware/acquisition/acquisition_routines.h"
#include "hardware/acquisition/asic_access.h"
#include "hardware/acquisition/hardware_manager.h"
#include "hardware/acquisition/vertical_scale.h"
#include "hardware/display/drivers.h"
#include "hardware/display/signal_path.h"
#include "hardware/display/waveform_buffers.h"
#include "hardware/frontend/channel_configuration.h"
#include "hardware/trigger/trigger_driver.h"
#include "runtime/hooks/hooks.h"
#include "runtime/os_threads.h"
#include "runtime/platform_profile.h"
#include "tests/board/powered_board.h"

using namespace orvista;
using namespace std::chrono_literals;

namespace {

// Strobes without frames.
class cPlainFrames : public cFrameMgr {
    void StartPlots(bool) override { Strobe(1); }
    void Stop() override { Strobe(4); }

public:
    static void Strobe(std::uint32_t command) { Hoskar().WriteSlReg(allAsics, 2, reg::fm_strobe, command); }
};
class cPlainPlots : public cPlotDriver {
    void startPlot() override { cPlainFrames::Strobe(16); }
};

// The hardware as it starts with the instrument, and settings written by hand.
struct tInstrument {
    PoweredBoard board;
    cPlainFrames frames;
    cPlainPlots plots;

    tInstrument() {
        SetBoardId(DecodeBoardId(ReadBoardVoltages()));
        IdentifyPlatform(BoardId());
        HwMgr().Open();
        HwMgr().Init();
        Hoskar().WriteRef(allAsics, reg::xs_hrm_enab, 0);
        Hoskar().WriteAllChans(reg::cx_interp_cfg, 0);
        Install(&frames);
        Install(&plots);
        StartSigPath();
        ChanFrontEnd(eChanId::ch1).mRange = 8 * 0.5;
        StartFrontEnd();
        TrigDriver().Init();
        TrigDriver().Apply({});  // a rising edge on channel 1
        SignalSources().displayed.Set({eChanId::ch1});
        SignalSources().needed.Set({eChanId::ch1});
        TimeDriver().Main().SetTimePerDiv(100e-6);
        TimeDriver().Main().SetFullScale(1e-3);
        TimeDriver().Main().SetDelay(0);
        TimeDriver().Main().SetReference(0.5);
        TimeDriver().Main().Apply();
    }
    ~tInstrument() {
        StopSigPath();
        AcqSetup().SetAcqMode(eAcqMode::normal);
        AcqSetup().SetRunMode(eRunMode::stopped);
        Install(static_cast<cFrameMgr*>(nullptr));
        Install(static_cast<cPlotDriver*>(nullptr));
        StopFrontEnd();
        HwMgr().ShutDown();
    }

    static void SetRunMode(eRunMode mode) {
        doDisableSigPath();
        AcqSetup().SetRunMode(mode);
        AcqDriver().ApplyXConfig();
        applyResolvedSettings();
    }
    static const tWaveBuffer& Buffer() { return *GetSigWaveBuffer(eChanId::ch1, eWaveType::screenMain); }
};

double VoltsAt(const tWaveBuffer& buffer, double time) {
    const auto index = static_cast<std::size_t>(std::lround(buffer.time.IndexAt(time)));
    const double code = buffer.format == eSampleFormat::points ? buffer.Points()[index].first : buffer.Codes16()[index];
    return buffer.scale.Volts(code);
}

// 5 kHz, 2 V peak to peak, rising at the trigger.
void CheckSquareWave(const tWaveBuffer& buffer) {
    REQUIRE(buffer.HasSamples());
    CHECK(buffer.time.Start() == doctest::Approx(-500e-6));
    CHECK(buffer.time.End() == doctest::Approx(500e-6));
    for (double time = -490e-6; time < 490e-6; time += 20e-6) {
        CAPTURE(time);
        const bool high = static_cast<int>(std::floor(time / 100e-6)) % 2 == 0;
        CHECK(VoltsAt(buffer, time) == doctest::Approx(high ? 1 : -1).epsilon(0.04));
    }
    CHECK(VoltsAt(buffer, -0.2e-6) < -0.9);
    CHECK(VoltsAt(buffer, 0.2e-6) > 0.9);
}

}  // namespace

TEST_CASE("the signal path finds the board's square wave with right volts and times") {
    const tInstrument instrument;
    instrument.SetRunMode(eRunMode::running);
    CHECK(WaitForSigPathUpdate(1s));
    CHECK(WaitForSigPathUpdate(5s));
    doDisableSigPath();
    CheckSquareWave(instrument.Buffer());
}

TEST_CASE("single, digitize and stop") {
    const tInstrument instrument;
    static std::atomic<int> keys;
    keys = 0;
    hooks::postKey = [](int key) { keys += key == 75; };
    AcqDriver().TakeTriggerCount(eAcqCounter::status);

    instrument.SetRunMode(eRunMode::single);
    CHECK(WaitForSigPathUpdate(5s));
    CHECK(!WaitForSigPathPark(200ms));  // its picture stays
    CHECK(keys == 1);
    CHECK(AcqDriver().TakeTriggerCount(eAcqCounter::status) == 1);

    instrument.SetRunMode(eRunMode::singleDigitize);
    CHECK(WaitForSigPathPark(5s) == eSigPathPass::singleDigitized);
    CHECK(AcqDriver().TakeTriggerCount(eAcqCounter::status) == 1);
    CheckSquareWave(instrument.Buffer());

    // One that finds no trigger can be stopped at any moment, and leaves the old record as it was.
    instrument.board.Run("input ch1 dc offset=0.5");
    instrument.SetRunMode(eRunMode::single);
    CHECK(!WaitForSigPathUpdate(50ms));
    SetWorkingScale(eChanId::ch1, {1, 0});
    instrument.SetRunMode(eRunMode::stopped);
    CHECK(RequestSigPathReprocess());
    CheckSquareWave(instrument.Buffer());
    CHECK(AcqDriver().TakeTriggerCount(eAcqCounter::status) == 0);
    hooks::postKey = [](int) {};
}

TEST_CASE("a stopped record is looked at anew through another window") {
    const tInstrument instrument;
    instrument.SetRunMode(eRunMode::digitize);
    REQUIRE(WaitForSigPathPark(5s) == eSigPathPass::digitized);
    instrument.SetRunMode(eRunMode::stopped);
    instrument.board.Run("input ch1 open");

    doDisableSigPath();
    TimeDriver().Main().SetTimePerDiv(10e-6);
    TimeDriver().Main().SetFullScale(100e-6);
    TimeDriver().Main().SetDelay(100e-6);
    TimeDriver().Main().Apply();
    AcqDriver().ApplyXConfig();
    CHECK(RequestSigPathReprocess());
    const tWaveBuffer& buffer = instrument.Buffer();
    REQUIRE(buffer.HasSamples());
    CHECK(buffer.time.Start() == doctest::Approx(50e-6));
    CHECK(buffer.time.End() == doctest::Approx(150e-6));
    CHECK(VoltsAt(buffer, 99.8e-6) == doctest::Approx(1).epsilon(0.04));
    CHECK(VoltsAt(buffer, 100.2e-6) == doctest::Approx(-1).epsilon(0.04));

    // Wider than the record: it covers the middle.
    TimeDriver().Main().SetTimePerDiv(1e-3);
    TimeDriver().Main().SetFullScale(10e-3);
    TimeDriver().Main().SetDelay(0);
    TimeDriver().Main().Apply();
    AcqDriver().ApplyXConfig();
    CHECK(RequestSigPathReprocess());
    CHECK(buffer.time.Start() == doctest::Approx(-500e-6).epsilon(0.01));
    CHECK(buffer.time.End() == doctest::Approx(500e-6).epsilon(0.01));
    CHECK(VoltsAt(buffer, 50e-6) == doctest::Approx(1).epsilon(0.04));
    CHECK(VoltsAt(buffer, -50e-6) == doctest::Approx(-1).epsilon(0.04));
}

TEST_CASE("averages lose the noise and keep the signal") {
    const tInstrument instrument;
    const auto spread = [&](eAcqMode mode) {
        doDisableSigPath();
        AcqSetup().SetAcqMode(mode);
        AcqSetup().SetAvgCount(64);
        instrument.SetRunMode(eRunMode::digitize);
        REQUIRE(WaitForSigPathPark(20s) == eSigPathPass::digitized);
        CheckSquareWave(instrument.Buffer());
        double sum = 0, squares = 0;
        constexpr int count = 1000;
        for (int i = 0; i < count; ++i) {
            const double volts = VoltsAt(instrument.Buffer(), 10e-6 + i * 80e-9);
            sum += volts;
            squares += volts * volts;
        }
        return std::sqrt(squares / count - sum * sum / count / count);
    };
    const double plain = spread(eAcqMode::normal);
    AcqDriver().TakeTriggerCount(eAcqCounter::status);
    CHECK(spread(eAcqMode::averaging) < plain / 4);
    CHECK(AcqDriver().TakeTriggerCount(eAcqCounter::status) == 64);
    CHECK(spread(eAcqMode::highResolution) < plain / 2);
}

TEST_CASE("an analysis gets an acquisition of its own, stopped or running") {
    const tInstrument instrument;
    for (const eRunMode mode : {eRunMode::stopped, eRunMode::running}) {
        instrument.SetRunMode(mode);
        CHECK(ForceAnalysisDataCapture());
        CheckSquareWave(instrument.Buffer());
    }
    instrument.board.Run("input ch1 open");
    std::thread abort([] { Os::Sleep(50ms), doAbort(); });
    CHECK(!ForceAnalysisDataCapture());
    abort.join();
    clearAbort();
}
