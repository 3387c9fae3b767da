// The instrument acquires and draws by itself; only the records that settings write are changed.

#include <doctest/doctest.h>

#include <algorithm>
#include <cmath>
#include <numbers>

#include "hardware/plots/function_plot.h"
#include "hardware/records/reference_records.h"
#include "hardware/records/run_state.h"
#include "hardware/screen/display_controller.h"
#include "hardware/setup/acquisition_factors.h"
#include "tests/display/running_scope.h"
#include "tests/display/traces.h"

using namespace orvista;

namespace {

// What a new instrument is connected to: 5 kHz, 2 V, rising at the trigger.
double Square(double time) {
    // One second is 5000 whole periods; adding it keeps fmod's argument positive for times before
    // the trigger. At -50 us the remainder is 150 us, so the signal is low.
    return std::fmod(time + 1, 200e-6) < 100e-6 ? 1 : -1;
}

// Ten divisions of 64 columns have the delay at their centre, so the left edge is 5 divisions
// before it. A window that has half of the screen passes its own rows, its own middle and a height
// of 0.5.
void CheckSquare(const tShown& shown, double scale, double delay, int from = kTop, int to = kBottom,
                 double middle = 220, double height = 1) {
    CheckTrace(cTraces(), 0, shown, delay - 5 * scale, scale / 64, Square, from, to, middle, height);
}

}  // namespace

TEST_CASE("a signal stands where its volts and times belong, running and stopped") {
    tRunningScope scope;
    scope.Wait();
    CheckSquare({0.5, 0}, 100e-6, 0);

    // No new trigger comes: the last record follows the settings.
    REQUIRE(scope.board.Run("input ch1 open") == "ok");
    // With the input open the record stays as it is, so new volts and times must come from drawing
    // it again. CheckSquare follows without a wait: the picture has to be right when Change
    // returns.
    scope.Change([&] {
        scope.SetWindow(eWindow::main, 50e-6, 30e-6);
        scope.SetChannel(eChanId::ch1, 1, 0.5);
    });
    CheckSquare({1, 0.5}, 50e-6, 30e-6);

    scope.Run(eRunMode::stopped);
    scope.Wait();
    CheckSquare({1, 0.5}, 50e-6, 30e-6);
    scope.Change([&] {
        scope.SetWindow(eWindow::main, 20e-6, -150e-6);
        scope.SetChannel(eChanId::ch1, 0.5, -0.2);
    });
    scope.Wait();
    CheckSquare({0.5, -0.2}, 20e-6, -150e-6);

    scope.Change([&] {
        AcqSetup().SetZoom(true);
        scope.SetWindow(eWindow::main, 100e-6);
        // 110 us at 10 us a division shows 60 to 160 us, with the falling edge at 100 us in it.
        scope.SetWindow(eWindow::zoom, 10e-6, 110e-6);
    });
    scope.Wait();
    CheckSquare({0.5, -0.2}, 100e-6, 0, kTop, 219, 120, 0.5);
    CheckSquare({0.5, -0.2}, 10e-6, 110e-6, 220, kBottom, 320, 0.5);
}

TEST_CASE("the channel that was switched on last lies in front") {
    tRunningScope scope("input ch1 dc offset=0.1\ninput ch2 dc offset=0.1");
    // A constant input gives no trigger, so without this nothing would be acquired.
    TrigDriver().SetAutoTrigger(true);
    for (const int front : {0, 1}) {
        scope.Change([&] {
            scope.Show({eChanId::ch1, eChanId::ch2});
            ChangeDisplaySettings([&](tDisplaySettings& settings) {
                settings.drawOrder = {eChanId::ch1 + (1 - front), eChanId::ch1 + front};
            });
        });
        scope.Wait();
        const cTraces traces;
        // 0.1 V at 0.5 V a division is 10 rows above the middle at 220. The channel behind must
        // leave nothing in those rows.
        CHECK(std::abs(traces.Channel(front, 300).top - 210) < 5);
        CHECK(traces.Channel(1 - front, 300, 209, 211).IsEmpty());
    }
}

TEST_CASE("a stopped record can be looked at as XY when it has both channels") {
    tRunningScope scope("input ch1 sine vpp=2 freq=10e3\ninput ch2 sine vpp=2 freq=10e3 phase=90");
    for (const bool both : {false, true}) {
        scope.Change([&] {
            AcqSetup().SetTimeMode(eTimeMode::normal);
            AcqSetup().SetRunMode(eRunMode::running);
            // The first pass records channel 1 alone. Showing both after the stop can't supply the
            // missing samples, so its XY picture has to stay empty.
            scope.Show(both ? cSourceSet{eChanId::ch1, eChanId::ch2} : cSourceSet{eChanId::ch1});
        });
        scope.Wait();
        scope.Change([&] {
            AcqSetup().SetTimeMode(eTimeMode::xy);
            AcqSetup().SetRunMode(eRunMode::stopped);
            scope.Show({eChanId::ch1, eChanId::ch2});
            ChanFrontEnd(eChanId::ch1).mRange = 12.8 * 0.5;
            SetChanYScale(ChanFrontEnd(eChanId::ch1));
        });
        scope.Wait();
        const cTraces traces;  // a circle of 2 divisions
        // 1 V is 2 divisions: 128 columns and 100 rows. The centre column therefore has rows 120
        // and 320, and column 180, which is 140 from the centre, lies outside.
        CHECK(traces.Channel(0, 320).IsEmpty() != both);
        CHECK(traces.Channel(0, 180).IsEmpty());
        if (both) CHECK(traces.Channel(0, 320).top == doctest::Approx(120).epsilon(0.04));
        if (both) CHECK(traces.Channel(0, 320).bottom == doctest::Approx(320).epsilon(0.04));
    }
}

TEST_CASE("a roll goes on while settings change, and begins anew when it is cleared") {
    tRunningScope scope("input ch1 dc offset=1");
    scope.Change([&] {
        AcqSetup().SetTimeMode(eTimeMode::roll);
        TimeDriver().Main().SetReference(1);
        scope.SetWindow(eWindow::main, 100e-3);
    });
    const auto columns = [] {
        const cTraces traces;
        int filled = 0;
        // At 100 ms for 64 columns, the 200 columns waited for below take about 0.31 s to fill.
        for (int column = 0; column < 640; ++column) filled += !traces.Channel(0, column).IsEmpty();
        return filled;
    };
    while (columns() < 200) scope.Wait();
    scope.Change([&] { scope.SetChannel(eChanId::ch1, 1, 0); });
    scope.Wait();
    CHECK(columns() >= 200);
    CHECK(std::abs(cTraces().Channel(0, 600).top - 170) < 5);
    // Halted first, or new columns could arrive between the clearing and the count.
    HaltSigPath();
    PlotDriver().ClearPlots();
    CHECK(columns() == 0);
    scope.Run(eRunMode::running);
    scope.Wait();
    CHECK(columns() > 0);
    CHECK(columns() < 200);
}

TEST_CASE("a picture can be frozen, collected and cleared") {
    tRunningScope scope;
    // Column 340 is 20 columns, about 31 us, after the trigger, where the 5 kHz square wave is
    // high.
    const auto rowsOf = [](int column) { return cTraces().Channel(0, column); };
    const auto collected = [] { return !cTraces().Rows(80, 80, 200).IsEmpty(); };
    scope.Wait();
    REQUIRE(FrameMgr().SetHold(true));
    scope.board.Run("input ch1 square freq=5e3 vpp=1");
    scope.Wait();
    // The frozen picture still has the 1 V level at row 120; once released, the screen has 0.5 V
    // at row 170.
    CHECK(std::abs(rowsOf(340).top - 120) < 5);
    FrameMgr().SetHold(false);
    CHECK(std::abs(rowsOf(340).top - 170) < 5);

    scope.Change([] {
        ChangeDisplaySettings([](tDisplaySettings& settings) { settings.persistence = true; });
        DispDvr().SetAutostore(true);
    });
    scope.Wait();
    scope.board.Run("input ch1 square freq=5e3 vpp=2");
    scope.Wait();
    CHECK(collected());
    scope.board.Run("input ch1 open");
    scope.Change([&] { scope.SetChannel(eChanId::ch1, 1, 0); });
    CHECK(!collected());  // it would lie at wrong volts now

    scope.Run(eRunMode::stopped);
    scope.Wait();
    CHECK(!rowsOf(340).IsEmpty());
    PlotDriver().ClearPlots();
    CHECK(rowsOf(340).IsEmpty());
    scope.Change([&] { scope.SetWindow(eWindow::main, 50e-6); });
    // Clearing takes the stopped record out of use too: neither a new window nor a request may
    // bring the old trace back, and the request returns false.
    CHECK(!RequestSigPathReprocess());
    CHECK(rowsOf(340).IsEmpty());
}

TEST_CASE("all waveforms show while they come, and the last one alone when it stays") {
    tRunningScope scope;
    scope.board.Run("input ch2 square freq=33337 vpp=1");  // it isn't locked to the trigger
    scope.Change([] { tRunningScope::Show({eChanId::ch1, eChanId::ch2}); });
    // 1 V peak to peak has its levels at rows 170 and 270. A single waveform has both in one
    // column just at an edge; many unlocked ones fill both levels all along.
    const auto columnsWithBothLevels = [] {
        const cTraces traces;
        int count = 0;
        for (int column = 0; column < 640; ++column)
            count += !traces.Channel(1, column, 160, 180).IsEmpty() && !traces.Channel(1, column, 260, 280).IsEmpty();
        return count;
    };
    scope.Wait();
    int most = 0;
    for (const cDeadline limit(std::chrono::seconds(10)); most <= 600 && !limit.Expired();)
        most = std::max(most, columnsWithBothLevels());
    CHECK(most > 600);
    scope.Run(eRunMode::stopped);
    scope.Wait();
    // One waveform of 1 ms has 33 periods, about 67 edges, so fewer than 100 columns have both
    // levels.
    CHECK(columnsWithBothLevels() < 100);
}

TEST_CASE("computed waveforms are drawn point by point, references in their own scale") {
    tRunningScope scope;
    constexpr int math = 35, reference = 51;
    scope.Run(eRunMode::stopped);
    HaltSigPath();
    scope.Show({eChanId::f1, eChanId::r2});
    // A ramp of 640 points from the lowest to the highest row, and one of 64 from -2 to 2.
    const auto ramp = [](int count) {
        std::vector<std::uint16_t> codes;
        for (int i = 0; i < count; ++i) codes.push_back(static_cast<std::uint16_t>(65535 * i / (count - 1)));
        // Code 0 makes a hole, here in the middle. The ramp's first point is 0 as well, and the
        // columns below are checked from 1 on.
        codes[static_cast<std::size_t>(count / 2)] = 0;
        return codes;
    };
    // 1 ms from 500 us before the trigger, whatever the number of points: 640 of them are one
    // column apart, 64 are ten.
    const auto time = [](int count) { return tWaveTime{-500e-6, 1e-3 / count, 0, count, 0, count - 1, count}; };
    for (const eWaveType type : {eWaveType::screenMain, eWaveType::screenZoom}) {
        tWaveBuffer& wave = *GetSigWaveBuffer(eChanId::f1, type);
        wave.time = time(640);
        wave.scale = {0, 1, 32768};
        wave.flags.Set(eWaveFlag::filled);
        std::ranges::copy(ramp(640), wave.Codes16().begin());
    }
    SetReferenceRecord(eChanId::r2, {.info{}, .time = time(64), .scale = {0, 4.0 / 65536, 32768}, .codes = ramp(64)});
    // 1 V a division with -1 V in the middle: the ramp's -1.94 V at column 10 is 0.94 divisions
    // below it, 47 rows, at 267.
    ChangeDisplaySettings([](tDisplaySettings& settings) { settings.references[1] = {1, -1}; });
    const auto plot = [] {
        FuncPlotDriver().PlotMath();
        FuncPlotDriver().PlotReferences();
        return cTraces();
    };
    const cTraces whole = plot();
    int wrong = 0;
    for (int column = 1; column < 640; ++column) {
        const auto [top, bottom] = whole.Rows(math, math, column);
        // Column 320 is the hole, where Rows must give a negative bottom. Elsewhere the ramp
        // climbs 400 rows in 639 columns: column 160 is at 419 - 100 = 319.
        const int row = std::max(419 - column * 400 / 639, kTop);
        wrong += column == 320 ? bottom >= 0 : std::abs(bottom - row) > 1 || std::abs(top - row) > 1;
    }
    CHECK(wrong == 0);
    CHECK(whole.Rows(reference, reference, 10).bottom == doctest::Approx(267).epsilon(0.01));
    CHECK(whole.Rows(reference, reference, 620).top == doctest::Approx(72).epsilon(0.02));
    CHECK(whole.Rows(reference, reference, 315).IsEmpty());  // between the points beside the hole

    AcqSetup().SetZoom(true);
    const cTraces halves = plot();
    // Half as high: row 319, 99 below the middle, moves to about 50 below 120 in the upper window
    // and 50 below 320 in the lower one.
    CHECK(halves.Rows(math, math, 160, kTop, 219).top == doctest::Approx(170).epsilon(0.01));
    CHECK(halves.Rows(math, math, 160, 220, kBottom).top == doctest::Approx(370).epsilon(0.01));
    SignalSources().displayed.Set({});
    CHECK(plot().Rows(math, math, 160).IsEmpty());
    SetReferenceRecord(eChanId::r2, {});
}

TEST_CASE("a record is fitted to the columns of a window") {
    std::vector<std::uint16_t> samples{10, 20, 30, 40};
    tWaveBuffer wave;
    wave.data = reinterpret_cast<std::byte*>(samples.data());
    wave.time = {0, 1, 0, 4, 0, 3, 4};
    // Lines between samples, up to the last one.
    tFittedWave fitted = FitToWindow(wave, -2, 4.4);
    // The window from -2 to 4.4 has 0.01 a column: sample 0 is at column 200 and sample 3 at 500,
    // which makes 301 columns with two codes each. Column 350 is at 1.5, halfway between 20 and
    // 30.
    CHECK(fitted.firstColumn == 200);
    CHECK(fitted.codes.size() == 2 * 301);
    CHECK(fitted.codes[2 * 150] == 25);
    // Lowest and highest of a column; some are beyond the record.
    fitted = FitToWindow(wave, -2, 2 * 640 - 2);
    // Two samples fall in a column, so the codes are pairs of lowest and highest; column 0 lies
    // before the record and is left out.
    CHECK(fitted.firstColumn == 1);
    CHECK(fitted.codes == std::vector<std::uint16_t>{10, 20, 30, 40});
    CHECK(FitToWindow(wave, 5, 6).codes.empty());
}
