// Settings in, picture out: drivers and simulated board together.

#include <doctest/doctest.h>

#include <cmath>
#include <numbers>

#include "hardware/plots/function_plotter.h"
#include "hardware/records/averaging.h"
#include "hardware/records/computed_record.h"
#include "hardware/screen/display_controller.h"
#include "tests/display/plotting_board.h"

using namespace orvista;

namespace {

void Redraw() {
    // Starts a drawing without a new acquisition; the plots for which IsLast holds need it to
    // appear.
    Hoskar().WriteSlReg(allAsics, 2, reg::fm_strobe, 16);
}

}  // namespace

TEST_CASE("every plot draws what its registers say") {
    // 500 samples of code 178 from the trigger on, then 500 of code 128, and so on; 15.625 in a column.
    const struct {
        // Both rates put 10,000 points on the screen: 1 us apart at 1 ms a division, where one
        // sample in 5000 is kept, and 0.2 ns apart at 200 ns. Half a period is 500 points in both.
        const char* input;
        double scale;
        std::uint32_t divider, later, fine;
    } rates[] = {{"input ch1 square freq=1e3 vpp=0.105 offset=0.05", 1e-3, 4999, 0, 0},
                 {"input ch1 square freq=5e6 vpp=0.105 offset=0.05", 200e-9, 0, 64, 0x6C00}};
    for (const auto& [input, scale, divider, later, fine] : rates) {
        CAPTURE(divider);
        tPlottingBoard on(input);
        on.SetWindow(eWindow::main, scale);
        on.Program({eChanId::ch1});
        // Written after Program, which sets up the whole path; from here on the test's own values
        // replace what it chose.
        Hoskar().WriteRef(allAsics, reg::scope_store_N, divider);
        SetPlotDelayed(true);
        // Positions before the trigger count back from the end of the ring: ring - 5000 is 5000
        // points before it, the left half of the 10,000.
        const std::uint32_t ring = ScopeMemory().RingBytes(AcqFactors().analog);
        // The M registers group samples into points, one to one here, and the P registers group
        // points into columns: 15 + 0xA0000 / 2^20 = 15.625 points in each.
        const std::pair<reg::Asic, std::uint32_t> registers[] = {
            {reg::cx_ra_offset_main_cur, ring - 5000 + later},
            {reg::cx_ti_offset_main_cur, fine},
            {reg::cx_pix_first_spbM_main_cur, 1},
            {reg::cx_pix_mid_spbM_main_cur, 1},
            {reg::cx_pix_last_spbM_main_cur, 1},
            {reg::cx_pix_samples_per_bucket_fractionM_main_cur, 0},
            {reg::cx_pix_wide_sizeM_main_cur, 1},
            {reg::cx_pix_init_fractM_main_cur, 0},
            {reg::cx_pix_init_fractM_source_main_cur, 0},
            {reg::cx_pix_first_bucketM_main_cur, 0},
            {reg::cx_pix_last_bucketM_main_cur, 9999},
            {reg::cx_pix_first_spbP_main_cur, 15},
            {reg::cx_pix_mid_spbP_main_cur, 15},
            {reg::cx_pix_last_spbP_main_cur, 15},
            {reg::cx_pix_samples_per_bucket_fractionP_main_cur, 0xA0000},
            {reg::cx_pix_wide_sizeP_main_cur, 1},
            {reg::cx_pix_init_fractP_main_cur, 0},
            {reg::cx_pix_first_bucketP_main_cur, 0},
            {reg::cx_pix_last_bucketP_main_cur, 639},
            {reg::cx_vpz_gain_main_cur, 128},
            {reg::cx_vpz_offset_main_cur, 1},  // the square wave reaches 1 code below 0 V, to trigger
            {reg::cx_vpz_clip_min_main_cur, 29},
            {reg::cx_vpz_clip_max_main_cur, 227},
        };
        Hoskar().WriteChan(eChanId::ch1, reg::cx_vpz_polarity, 0);
        // One plot is tested at a time: the modes of all are cleared first, and its own mode is
        // written once its other registers stand.
        for (const ePlotIndex plot : kPlots) {
            CAPTURE(Number(plot));
            for (const ePlotIndex other : kPlots) WritePlot(reg::cx_plot_mode_main_cur, other, 0);
            for (const auto& [id, value] : registers) WritePlot(eChanId::ch1, id, plot, value);
            WritePlot(eChanId::ch1, reg::cx_plot_mode_main_cur, plot, 0x3B);
            Hoskar().WriteChan(eChanId::ch1, reg::cx_plot_pd_enable, reg::plotEnable[Number(plot)]);
            REQUIRE(on.Acquire(0.1));
            // An acquisition leaves these plots undrawn; they take the record when a redraw is
            // asked for.
            if (IsLast(plot)) {
                CHECK(cTraces().Channel(0, 100).IsEmpty());
                Redraw();
            }
            const cTraces traces;
            int wrong = 0;
            for (int column = 1; column < 640; ++column) {
                const auto [top, bottom] = traces.Channel(0, column);
                // 500 points are 32 columns, so the level alternates every 32; column 320, the
                // trigger, is 10 * 32 and starts a high one. Code 178 is 50 above 128, which is
                // 100 rows at two rows a code: 119 against 219. At an edge the trace covers both
                // levels.
                const bool high = column / 32 % 2 == 0, edge = column % 32 == 0;
                const int first = high || edge ? 119 : 219, last = high && !edge ? 120 : 220;
                // The converter's noise is a code, two rows.
                wrong += std::abs(top - first) > (edge ? 4 : 2) || std::abs(bottom - last) > (edge ? 4 : 2);
            }
            CHECK(wrong == 0);
        }
    }
}

TEST_CASE("signals appear where their volts and times belong") {
    const struct {
        double scale, delay;
        eAcqMode mode;
        tShown shown;
        // The frequency is derived from this and the scale: 0.3 cycles a division at 100 us is 3
        // kHz.
        double cycles;  // a division
    } rows[] = {
        {100e-6, 0, eAcqMode::normal, {0.1, 0}, 0.3},       {100e-6, 130e-6, eAcqMode::normal, {0.1, 0.05}, 0.3},
        {1e-9, 0, eAcqMode::normal, {0.1, 0}, 0.02},        {2e-9, -7e-9, eAcqMode::normal, {0.1, 0}, 0.04},
        {50e-9, 1e-6, eAcqMode::normal, {0.2, -0.1}, 0.5},  {20e-3, 0, eAcqMode::normal, {0.1, 0}, 0.3},
        {1e-3, 0, eAcqMode::highResolution, {0.1, 0}, 0.3}, {1e-3, 2e-3, eAcqMode::peakDetect, {0.1, 0}, 0.3},
        {10e-6, 0, eAcqMode::averaging, {0.05, 0.1}, 0.3},
    };
    for (const char* model : {"", "model entry\n"})
        for (const auto& row : rows) {
            CAPTURE(std::string(model));
            CAPTURE(row.scale);
            CAPTURE(row.mode);
            const double frequency = row.cycles / row.scale;
            const auto sine = [&](double t) { return 0.2 * std::sin(2 * std::numbers::pi * frequency * t); };
            const auto cosine = [&](double t) { return 0.2 * std::cos(2 * std::numbers::pi * frequency * t); };
            // Channel 4 runs a quarter of a period ahead, so a trace drawn from the wrong channel
            // can't pass for the right one.
            tPlottingBoard on(model + ("input ch1 sine vpp=0.4 freq=" + std::to_string(frequency)) +
                              "\ninput ch4 sine vpp=0.4 phase=90 freq=" + std::to_string(frequency));
            AcqSetup().SetAcqMode(row.mode);
            on.shown.fill(row.shown);
            on.SetWindow(eWindow::main, row.scale, row.delay);
            on.Plot({eChanId::ch1});
            const double left = TimeDriver().Main().LeftEdge(), perColumn = row.scale / 64;
            // Time for fifty divisions, twice the delay and 10 us more: 5 ms + 0.26 ms + 0.01 ms
            // at 100 us a division and 130 us of delay.
            REQUIRE(on.Acquire(50 * row.scale + 2 * std::abs(row.delay) + 1e-5));
            CheckTrace(cTraces(), 0, row.shown, left, perColumn, sine);
            on.Plot({eChanId::ch4});
            REQUIRE(on.Acquire(50 * row.scale + 2 * std::abs(row.delay) + 1e-5));
            CheckTrace(cTraces(), 3, row.shown, left, perColumn, cosine);
        }
}

TEST_CASE("a stopped record follows the windows, scales and vectors") {
    tPlottingBoard on("input ch1 sine vpp=0.4 freq=10e3\ninput ch2 square vpp=0.3 freq=1e6");
    const auto sine = [](double t) { return 0.2 * std::sin(2 * std::numbers::pi * 10e3 * t); };
    on.SetWindow(eWindow::main, 50e-6);
    on.Plot({eChanId::ch1, eChanId::ch2});
    REQUIRE(on.Acquire(0.01));
    // From here on the input has nothing to offer: a sine on the screen can only come from the
    // record taken before.
    REQUIRE(on.Run("input ch1 open") == "ok");
    AcqSetup().SetRunMode(eRunMode::stopped);

    on.SetWindow(eWindow::main, 20e-6, 60e-6);
    on.shown[0] = {0.2, 0.1};
    SignalSources().displayed.Set({eChanId::ch1});
    on.PlotAgain();
    // The left edge is 60 us less 5 divisions of 20 us, -40 us; for the zoom window below it is 25
    // - 5 = 20 us.
    CheckTrace(cTraces(), 0, on.shown[0], -40e-6, 20e-6 / 64, sine);
    CHECK(cTraces().Channel(1, 300).IsEmpty());

    AcqSetup().SetZoom(true);
    on.SetWindow(eWindow::zoom, 1e-6, 25e-6);
    on.shown[0] = {0.1, 0};
    on.PlotAgain();
    // One look serves both windows: main above row 220 and zoom from there down, each at half
    // height, round 120 and 320.
    const cTraces both;
    CheckTrace(both, 0, on.shown[0], -40e-6, 20e-6 / 64, sine, kTop, 219, 120, 0.5);
    CheckTrace(both, 0, on.shown[0], 20e-6, 1e-6 / 64, sine, 220, kBottom, 320, 0.5);

    // An edge between two samples shows only with vectors.
    AcqSetup().SetZoom(false);
    on.SetWindow(eWindow::main, 500e-9);
    SignalSources().displayed.Set({eChanId::ch2});
    for (const bool vectors : {true, false}) {
        ChangeDisplaySettings([&](tDisplaySettings& settings) { settings.vectors = vectors; });
        on.PlotAgain();
        const cTraces traces;
        int lit = 0;  // rows between the two levels, at an edge
        for (int y = 160; y < 280; ++y)
            for (int column = 318; column < 323; ++column) lit += !traces.Channel(1, column, y, y).IsEmpty();
        // The loop covers 120 rows. A line that joins the levels lights more than 100 pixels
        // there; samples without lines must not.
        CHECK((lit > 100) == vectors);
    }
}

TEST_CASE("an average takes the record's place, also after a stop") {
    tPlottingBoard on("input ch1 sine vpp=0.2 freq=10e3\ninput ch2 noise vpp=0.3");
    AcqSetup().SetAcqMode(eAcqMode::averaging);
    on.SetWindow(eWindow::main, 1e-6);
    on.Plot({eChanId::ch2});
    // Noise is judged by the tallest column among every tenth one. A column without a trace is an
    // error, not a height of 0.
    const auto highest = [] {
        int height = 0;
        const cTraces traces;
        for (int column = 5; column < 635; column += 10) {
            const cTraces::tRows rows = traces.Channel(1, column);
            REQUIRE(!rows.IsEmpty());
            height = std::max(height, rows.bottom - rows.top);
        }
        return height;
    };
    ForgetComputedRecord();
    cAveraging averaging(200);
    REQUIRE(on.Acquire(0.001));
    const int single = highest();
    // In each round the last record is added, the mean stored and a new acquisition made, so after
    // the last round the screen has to show the full mean.
    while (!averaging.IsFull()) {
        averaging.Add();
        StoreComputedRecord(1);
        REQUIRE(on.Acquire(0.001));
    }
    // The mean of 200 waveforms has about a fourteenth of the noise, by the square root of their
    // number; asking for a quarter leaves room.
    CHECK(highest() < single / 4);

    // Half a division to the left, and twice as wide: the mean is still there, and measured.
    const auto& buffer = *GetSigWaveBuffer(eChanId::ch2, eWaveType::screenMain);
    AcqSetup().SetRunMode(eRunMode::stopped);
    on.SetWindow(eWindow::main, 500e-9, 500e-9);
    on.PlotAgain();
    CHECK(highest() < single / 4);
    REQUIRE(on.Redraw());
    REQUIRE(buffer.time.count == buffer.time.screenSamples);
    const std::span<const std::uint16_t> codes = buffer.Codes16();
    const auto [least, most] = std::minmax_element(codes.begin(), codes.end());
    // Codes have 16 bits, 256 to one step of an 8-bit code, so 30 such steps are allowed between
    // the extremes.
    CHECK(*most - *least < 256 * 30);
    ForgetComputedRecord();
    // Without the mean, the raw record is drawn again with its full noise.
    on.PlotAgain();
    CHECK(highest() > single / 2);
}

TEST_CASE("XY, roll, slow records and digital inputs") {
    SUBCASE("one channel moves the point sideways, the other one up") {
        std::string frequency;
        SUBCASE("slowly") {
            frequency = "10e3";
        }
        SUBCASE("many times between two points that are drawn") {
            frequency = "10e6";
        }
        tPlottingBoard on("input ch1 sine vpp=0.4 freq=" + frequency +
                          "\ninput ch2 sine vpp=0.4 phase=90 freq=" + frequency);
        AcqSetup().SetTimeMode(eTimeMode::xy);
        on.SetWindow(eWindow::main, 50e-6);
        on.Plot({eChanId::ch1, eChanId::ch2});
        REQUIRE(on.Acquire(0.01));
        const cTraces traces;
        for (const int column : {195, 250, 320, 400, 445}) {  // a circle of 2 divisions: 128 columns, 100 rows
            // Column 250 is 70 of 128 columns left of the centre: x = -0.547 and height = 83.7, so
            // rows 136 and 304.
            const double x = (column - 320) / 128.0, height = 100 * std::sqrt(1 - x * x);
            const auto [top, bottom] = traces.Channel(0, column);
            CHECK(top == doctest::Approx(220 - height).epsilon(0.05));
            CHECK(bottom == doctest::Approx(220 + height).epsilon(0.05));
        }
        CHECK(traces.Channel(0, 180).IsEmpty());
        CHECK(traces.Channel(0, 460).IsEmpty());
        // The inside of the circle stays empty; lines drawn across it would show here.
        CHECK(traces.Channel(0, 320, 130, 310).IsEmpty());
        AcqSetup().SetTimeMode(eTimeMode::normal);
    }
    SUBCASE("a roll fills the screen from the right") {
        tPlottingBoard on("input ch1 dc offset=0.1");
        AcqSetup().SetTimeMode(eTimeMode::roll);
        TimeDriver().Main().SetReference(1);  // the right edge is now
        on.SetWindow(eWindow::main, 0.1);
        on.Plot({eChanId::ch1});
        // 0.25 s at 0.1 s a division are 2.5 divisions, 160 columns, so the trace starts at column
        // 480.
        REQUIRE(on.Acquire(0.25));
        const cTraces traces;
        CHECK(traces.Channel(0, 460).IsEmpty());
        CHECK(std::abs(traces.Channel(0, 500).top - 170) < 4);
        CHECK(std::abs(traces.Channel(0, 638).top - 170) < 4);
        CHECK(std::abs(cRollScroll(eAcqKind::analog).SampleRollPosition() - 480) < 3);
        TimeDriver().Main().SetReference(0.5);
        AcqSetup().SetTimeMode(eTimeMode::normal);
    }
    SUBCASE("a slow record shows what it has so far") {
        tPlottingBoard on("input ch1 dc offset=0.1");
        on.SetWindow(eWindow::main, 0.1);
        on.Plot({eChanId::ch1});
        Hoskar().WriteRef(masterAsic, reg::auto_trigger, 1);
        // The record isn't complete, hence the false. 0.75 s are 7.5 divisions, so the trace
        // reaches column 480.
        REQUIRE(!on.Acquire(0.75));  // half a second stands before the trigger
        const cTraces traces;
        CHECK(std::abs(traces.Channel(0, 2).top - 170) < 4);
        CHECK(std::abs(traces.Channel(0, 470).top - 170) < 4);
        CHECK(traces.Channel(0, 490).IsEmpty());
    }
    SUBCASE("digital traces have their rows; those on the same rows share them") {
        tPlottingBoard on(
            "input ch1 square freq=10e3 vpp=0.2\ninput d3 square freq=10e3 vpp=3 offset=1.5\n"
            "input d9 square freq=10e3 vpp=3 offset=1.5 phase=180\ninput d12 dc offset=3");
        ChangeDisplaySettings([](tDisplaySettings& settings) {
            settings.digitalRows[0].fill({});
            settings.digitalRows[0][3] = {300, 310};
            settings.digitalRows[0][9] = {320, 330};
            settings.digitalRows[0][12] = {320, 330};
            settings.selectedDigital = eChanId::d9;
        });
        // Half a period is 50 us, half of the screen, so the one change is at the trigger: D3 goes
        // from low to high there and D9 the other way.
        on.SetWindow(eWindow::main, 10e-6);
        on.Plot({eChanId::ch1, eChanId::d3, eChanId::d9, eChanId::d12});
        REQUIRE(on.Acquire(0.01));
        const cTraces traces;
        const int high = 26, change = 27, low = 28, selectedHigh = 30, selectedLow = 32;
        // A high level is drawn on the first of a trace's rows and a low one on the last, each in
        // its own colour.
        CHECK(traces.At(kLeft + 200, 310) == low);  // before the trigger
        CHECK(traces.At(kLeft + 200, 300) != high);
        CHECK(traces.At(kLeft + 400, 300) == high);
        // The change may fall in either of the two columns at the centre, and it fills the rows
        // from high to low.
        const int edge = traces.At(kLeft + 320, 305) == change ? 320 : 319;
        CHECK(traces.Rows(change, change, edge, 295, 315).top == 300);
        CHECK(traces.Rows(change, change, edge, 295, 315).bottom == 310);
        CHECK(traces.At(kLeft + 200, 320) == selectedHigh);
        CHECK(traces.At(kLeft + 400, 330) == selectedLow);
        CHECK(traces.At(kLeft + 400, 320) == high);  // D12 behind it
    }
}

TEST_CASE("computed waveforms have a picture for each window, in front of the channels or behind") {
    tPlottingBoard on("input ch1 dc offset=0");
    on.SetWindow(eWindow::main, 1e-6);
    on.Plot({eChanId::ch1});
    Hoskar().WriteRef(masterAsic, reg::auto_trigger, 1);
    REQUIRE(on.Acquire(0.01));

    constexpr int math = 35, reference = 50;
    cFunctionPlotter& plotter = FunctionPlotter();
    plotter.Reset();
    // 1280 points of a ramp from row 100 to 420, counted from the bottom; and one level on the channel's.
    tPlotXMap samples;
    // Two points to a column: column 200 has points 400 and 401 at height 200, which is row 479 -
    // 200 = 279.
    samples.columns = 1280;
    samples.lastBucket = 1279;
    std::vector<std::uint16_t> ramp(1280), level(1280, 479 - 219);
    for (int i = 0; i < 1280; ++i) ramp[i] = static_cast<std::uint16_t>(100 + i / 4);
    // These are both points of column 500; one of them left in place would keep the column from
    // being empty.
    ramp[1000] = ramp[1001] = 0;
    const tPlotXMap points = MapPoints(samples);
    CHECK(plotter.Draw(eComputed::math, eWindow::main, points, ramp));
    CHECK(plotter.Draw(eComputed::reference, eWindow::main, points, level));
    // Drawing puts nothing on the screen until Show switches the picture on.
    CHECK(cTraces().Rows(math, math, 200).IsEmpty());
    plotter.Show(eComputed::math, eWindow::main, true);
    plotter.Show(eComputed::reference, eWindow::main, true);
    CHECK(cTraces().Rows(math, math, 200).top == 479 - 200);
    CHECK(cTraces().Rows(math, math, 500).IsEmpty());  // a hole
    CHECK(cTraces().Rows(reference, reference, 200).IsEmpty());
    plotter.SetOrder(eComputed::math, false);
    // The order was given for math, yet it moves the reference to the front too: its level, hidden
    // by the channel on the same row before, is now seen.
    CHECK(cTraces().Rows(reference, reference, 200).top == 219);
    plotter.Clear(eComputed::math, eWindow::main);
    CHECK(cTraces().Rows(math, math, 200).IsEmpty());
    CHECK(!cTraces().Rows(reference, reference, 200).IsEmpty());
}

TEST_CASE("persistence keeps earlier plots, lets them fade and forgets them") {
    tPlottingBoard on("input ch1 dc offset=0.1");
    constexpr int kept = 80;
    on.SetWindow(eWindow::main, 1e-6);
    on.Plot({eChanId::ch1});
    Hoskar().WriteRef(masterAsic, reg::auto_trigger, 1);
    const auto acquire = [&](const char* input) {
        REQUIRE(on.Run(input) == "ok");
        REQUIRE(on.Acquire(0.01));
    };
    // 0.1 V stands at row 170, so rows 160 to 179 catch that level and not the one at -0.1 V, at
    // row 270.
    const auto count = [&] {
        int pixels = 0;
        const cTraces traces;
        for (int column = 0; column < 640; ++column)
            for (int y = 160; y < 180; ++y) pixels += traces.At(kLeft + column, y) == kept;
        return pixels;
    };
    DispDvr().SetAutostore(true);
    acquire("input ch1 dc offset=0.1");
    // The second level moves the live trace out of the counted rows; what is still found there was
    // kept by persistence.
    acquire("input ch1 dc offset=-0.1");
    const int all = count();
    CHECK(all >= 2 * 640);
    CHECK(std::abs(cTraces().Channel(0, 300).top - 270) < 4);

    DispDvr().SetPersistenceTime(1);
    DispDvr().SetFadeEnable(true);
    // 0.6 s into a fade of 1 s, part of the pixels must be gone and part still there; the bounds
    // are wide, from a fifth to four fifths.
    on.Pass(0.6);
    const int faded = count();
    CHECK(faded > all / 5);
    CHECK(faded < all * 4 / 5);
    DispDvr().SetFadeHold(true);
    // Five seconds would outlast the fade several times over; on hold not one pixel may go.
    on.Pass(5);
    CHECK(count() == faded);
    DispDvr().SetFadeHold(false);
    // 0.6 s and 0.5 s together pass the full second, so the rest must be gone.
    on.Pass(0.5);
    CHECK(count() == 0);

    DispDvr().SetFadeEnable(false);
    CHECK(count() == 0);  // what has faded stays away
    acquire("input ch1 dc offset=0.1");
    acquire("input ch1 dc offset=-0.1");
    CHECK(count() >= 2 * 640);
    DispDvr().ClearAutostore();
    CHECK(count() == 0);
}
