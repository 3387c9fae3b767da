/*
 * Runs whole acquisitions on a simulated board and compares the records with the signal that was
 * fed in. A case sets inputs, window and modes, gives the order through SetRunMode, waits for the
 * signal path thread, and then reads channel 1's buffer. Samples are read while the path is halted
 * or parked, since a running pass would write to them. Triggers are counted since the last taking,
 * so a case takes the count once beforehand to drop older ones.
 */
#include <doctest/doctest.h>

#include <atomic>
#include <cmath>

#include "hardware/acquisition/acquisition_routines.h"
#include "hardware/setup/vertical_scale.h"
#include "registers/front_panel.h"
#include "runtime/hooks/hooks.h"
#include "runtime/os_threads.h"
#include "tests/acquisition/running_instrument.h"

using namespace orvista;
using namespace std::chrono_literals;

namespace {

// Picks the sample nearest to the time and converts its code with the buffer's own scale; of a
// point it takes the first value. The time has to lie inside the record, since the index is used
// as it comes.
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
    // Starts 10 us beside an edge and goes in steps of 20 us, so no sample falls on one of the
    // edges 100 us apart. Rounding down numbers the half periods: 10 us is in number 0, high, and
    // -490 us in number -5, low. The remainder of -5 is -1, hence the comparison with 0 and not
    // with 1.
    for (double time = -490e-6; time < 490e-6; time += 20e-6) {
        CAPTURE(time);
        const bool high = static_cast<int>(std::floor(time / 100e-6)) % 2 == 0;
        // doctest multiplies epsilon by one plus the larger magnitude, so 0.04 allows about 0.08 V
        // here.
        CHECK(VoltsAt(buffer, time) == doctest::Approx(high ? 1 : -1).epsilon(0.04));
    }
    CHECK(VoltsAt(buffer, -0.2e-6) < -0.9);
    CHECK(VoltsAt(buffer, 0.2e-6) > 0.9);
}

}  // namespace

TEST_CASE("the signal path finds the board's square wave with right volts and times") {
    const tInstrument instrument;
    instrument.SetRunMode(eRunMode::running);
    CHECK(WaitForSigPathUpdate(5s));
    // A running path acquires again by itself, so another update comes without a new order.
    CHECK(WaitForSigPathUpdate(5s));
    HaltSigPath();
    CheckSquareWave(instrument.Buffer());
}

TEST_CASE("single, digitize and stop") {
    const tInstrument instrument;
    // Static, so that the lambda in the hook reaches it without a capture; it is set to zero
    // separately because a static is initialised once.
    static std::atomic<int> keys;
    keys = 0;
    hooks::postKey = [](eToken key) { keys += key == EVT_ACQ_DONE; };
    AcqDriver().TakeTriggerCount(eAcqCounter::status);
    cChange& change = DvrChanges().OfBuffer(eChanId::ch1, eWindow::main);
    change.Mark(eChange::scale);

    instrument.SetRunMode(eRunMode::single);
    CHECK(WaitForSigPathUpdate(5s));
    // The new record was made with the changed scale, which settles the mark.
    CHECK_FALSE(change.IsAny());
    CHECK(!WaitForPark(200ms));  // its picture stays
    CHECK(keys == 1);
    CHECK(AcqDriver().TakeTriggerCount(eAcqCounter::status) == 1);

    instrument.SetRunMode(eRunMode::singleDigitize);
    CHECK(WaitForPark(5s) == eSigPathPass::digitized);
    CHECK(AcqDriver().TakeTriggerCount(eAcqCounter::status) == 1);
    CheckSquareWave(instrument.Buffer());

    // One that finds no trigger can be stopped at any moment, and leaves the old record as it was.
    instrument.board.Run("input ch1 dc offset=0.5");
    // A constant voltage has no edge, so the trigger never comes and the order stays open.
    instrument.SetRunMode(eRunMode::single);
    CHECK(!WaitForSigPathUpdate(50ms));
    // A scale that would give wrong volts if it were applied to the old codes. The check after the
    // stop passes because the record keeps the scale it was taken with.
    SetWorkingScale(eChanId::ch1, {1, 0});
    change.Mark(eChange::scale);
    instrument.SetRunMode(eRunMode::stopped);
    CHECK(RequestSigPathReprocess());
    CheckSquareWave(instrument.Buffer());
    CHECK(change.IsAny());  // it concerns the old record still
    CHECK(AcqDriver().TakeTriggerCount(eAcqCounter::status) == 0);
    hooks::postKey = [](eToken) {};
}

TEST_CASE("a stopped record is looked at anew through another window") {
    const tInstrument instrument;
    instrument.SetRunMode(eRunMode::digitize);
    REQUIRE(WaitForPark(5s) == eSigPathPass::digitized);
    instrument.SetRunMode(eRunMode::stopped);
    // From here on the input no longer carries the square wave, so what the checks find must come
    // from the stored record.
    instrument.board.Run("input ch1 open");

    HaltSigPath();
    // Ten divisions of 10 us around 100 us show 50 us to 150 us, with the falling edge in the
    // middle.
    instrument.SetWindow(eWindow::main, 10e-6, 100e-6);
    AcqDriver().ApplyXConfig();
    CHECK(RequestSigPathReprocess());
    const tWaveBuffer& buffer = instrument.Buffer();
    REQUIRE(buffer.HasSamples());
    CHECK(buffer.time.Start() == doctest::Approx(50e-6));
    CHECK(buffer.time.End() == doctest::Approx(150e-6));
    CHECK(VoltsAt(buffer, 99.8e-6) == doctest::Approx(1).epsilon(0.04));
    CHECK(VoltsAt(buffer, 100.2e-6) == doctest::Approx(-1).epsilon(0.04));

    // Wider than the record: it covers the middle.
    instrument.SetWindow(eWindow::main, 1e-3);
    AcqDriver().ApplyXConfig();
    CHECK(RequestSigPathReprocess());
    CHECK(buffer.time.Start() == doctest::Approx(-500e-6).epsilon(0.01));
    CHECK(buffer.time.End() == doctest::Approx(500e-6).epsilon(0.01));
    CHECK(VoltsAt(buffer, 50e-6) == doctest::Approx(1).epsilon(0.04));
    CHECK(VoltsAt(buffer, -50e-6) == doctest::Approx(-1).epsilon(0.04));
}

TEST_CASE("averages lose the noise and keep the signal") {
    const tInstrument instrument;
    // Takes one record in the given mode and returns the standard deviation of 1000 samples. They
    // run from 10 us to 89.92 us, inside one high half period, so the signal itself adds nothing
    // to the spread.
    const auto spread = [&](eAcqMode mode) {
        HaltSigPath();
        AcqSetup().SetAcqMode(mode);
        AcqSetup().SetAvgCount(64);
        instrument.SetRunMode(eRunMode::digitize);
        REQUIRE(WaitForPark(20s) == eSigPathPass::digitized);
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
    // Averaging 64 records divides random noise by the root of 64, which is 8; a quarter leaves
    // room for chance.
    CHECK(spread(eAcqMode::averaging) < plain / 4);
    // One averaged record takes 64 triggers. Those of the plain record were dropped by the taking
    // above.
    CHECK(AcqDriver().TakeTriggerCount(eAcqCounter::status) == 64);
    CHECK(spread(eAcqMode::highResolution) < plain / 2);
}

TEST_CASE("peak detect, zoom and digital channels") {
    const tInstrument instrument;
    // A pulse of 20 ns, far shorter than a sample, 100 us before the next trigger.
    instrument.board.Run("input ch1 pulse freq=5000 vpp=2 width=20e-9");
    instrument.board.Run("input d0 square freq=5000 vpp=3 offset=1.5");
    HaltSigPath();
    // The pod is not displayed, but it has to be needed for its buffer to be filled.
    SignalSources().needed.Set({eChanId::ch1, eChanId::d0});
    AcqSetup().SetAcqMode(eAcqMode::peakDetect);
    AcqSetup().SetZoom(true);
    instrument.SetWindow(eWindow::main, 10e-3);
    instrument.SetWindow(eWindow::zoom, 100e-6);
    instrument.SetRunMode(eRunMode::digitize);
    REQUIRE(WaitForPark(5s) == eSigPathPass::digitized);
    for (const eWaveType type : {eWaveType::screenMain, eWaveType::screenZoom}) {
        const tWaveBuffer& buffer = *GetSigWaveBuffer(eChanId::ch1, type);
        REQUIRE(buffer.HasSamples());
        int pulses = 0;
        bool high = false;
        // Counts the changes from low to high, so that a pulse which touches two neighbouring
        // points counts once.
        for (const tWavePoint point : buffer.Points()) {
            const bool now = buffer.scale.Volts(point.maximum) > 0;
            pulses += now && !high;
            high = now;
        }
        // The main window of 100 ms holds 500 pulses and may miss a few; the zoom window of 1 ms
        // holds 5, where the tolerance is far below one pulse.
        CHECK(pulses == doctest::Approx(buffer.time.count * buffer.time.interval * 5000).epsilon(0.01));
    }
    const tWaveBuffer& pod = *GetSigWaveBuffer(eChanId::d0, eWaveType::screenZoom);
    REQUIRE(pod.HasSamples());
    int high = 0;
    // Channel d0 is bit 0 of each pod sample, and it is high half of the time.
    for (const std::uint16_t sample : pod.Codes16()) high += sample & 1;
    CHECK(high == doctest::Approx(pod.time.count / 2).epsilon(0.01));
}

TEST_CASE("rolling, samples enter at the right edge and move to the left") {
    const tInstrument instrument;
    instrument.board.Run("input ch1 square freq=0.5 vpp=2");
    HaltSigPath();
    AcqSetup().SetTimeMode(eTimeMode::roll);
    instrument.SetWindow(eWindow::main, 50e-3);
    instrument.SetRunMode(eRunMode::running);
    // Lets the path go for one update and halts it again, so each call looks at a new picture. It
    // compares samples from the right with the level 1 ms before the end; the first that differs
    // marks the newest edge.
    const auto findEdge = [&] {  // seconds from the right edge; 1: there is none
        ReleaseSigPath();
        REQUIRE(WaitForSigPathUpdate(5s));
        HaltSigPath();
        const tWaveBuffer& buffer = instrument.Buffer();
        REQUIRE(buffer.HasSamples());
        CHECK(buffer.time.End() - buffer.time.Start() == doctest::Approx(0.5).epsilon(0.01));
        const bool newest = VoltsAt(buffer, buffer.time.End() - 1e-3) > 0;
        for (int i = buffer.time.count - 1; i >= 0; --i)
            if ((buffer.scale.Volts(buffer.Points()[i].first) > 0) != newest)
                return buffer.time.End() - buffer.time.TimeAt(i);
        return 1.0;
    };
    Os::Sleep(500ms);
    // Edges come 1 s apart and the screen shows 0.5 s, so there are times without any. Waiting for
    // one makes sure that the next edge found has just entered and has room to move.
    while (findEdge() < 1) {
    }
    double before = 0;
    // The first turn waits for an edge to come in; each later picture must show it farther from
    // the right.
    for (int i = 0; i < 4; ++i) {
        double edge = findEdge();
        while (i == 0 && edge == 1) edge = findEdge();
        CHECK(edge > before);
        before = edge;
    }
}

TEST_CASE("a channel's skew takes its cable's time back, also on a stopped record") {
    const tInstrument instrument;
    HaltSigPath();
    instrument.SetWindow(eWindow::main, 20e-9);
    instrument.SetRunMode(eRunMode::digitize);
    REQUIRE(WaitForPark(5s) == eSigPathPass::digitized);
    // Walks from the left to the first sample that is not below 0 V. The window is 200 ns wide and
    // the half period 100 us, so there is a single edge in view; without one the last sample is
    // returned.
    const auto findEdge = [&] {
        const tWaveBuffer& buffer = instrument.Buffer();
        int i = 0;
        while (i < buffer.time.count - 1 && VoltsAt(buffer, buffer.time.TimeAt(i)) < 0) ++i;
        return buffer.time.TimeAt(i);
    };
    CHECK(std::abs(findEdge()) < 1e-9);
    TimeDriver().SetChannelSkew(eChanId::ch1, 30e-9);
    instrument.SetRunMode(eRunMode::stopped);
    REQUIRE(RequestSigPathReprocess());
    // With 30 ns of skew taken back, the edge that lay at 0 is now found at -30 ns, in the same
    // samples.
    CHECK(std::abs(findEdge() + 30e-9) < 1e-9);
    // The skew belongs to the driver, which outlives this instrument.
    TimeDriver().SetChannelSkew(eChanId::ch1, 0);
}
