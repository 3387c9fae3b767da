// Settings in, registers out.

#include <doctest/doctest.h>

#include "hardware/plots/function_plotter.h"
#include "hardware/plots/plot_mode_tables.h"
#include "hardware/plots/trace_intensity.h"
#include "hardware/plots/vertical_registers.h"
#include "tests/display/plotting_board.h"

using namespace orvista;

namespace {

const cSourceSet kOne{eChanId::ch1}, kOuter{eChanId::ch1, eChanId::ch4};

}  // namespace

TEST_CASE("plots of one and of two ASICs") {
    const struct {
        const char* model;
        cSourceSet sources;
        eAcqMode mode;
        double scale;
        std::array<unsigned, 4> plotModes;  // by channel
        std::array<unsigned, 2> stored;     // by ASIC
        // columnSize and columnFraction are one number, the fraction in 2^20ths: 0x20000 is 0.125,
        // and 50,000 points over 640 columns give 78.125. With 3 and 0xE8000 it is 3.90625, for
        // 2,500 points.
        unsigned pointSize, columnSize, columnFraction, peaks, means, interpolated;
    } rows[] = {
        // 2.5 million samples become 50,000 points, these 640 columns.
        {"", kOne, eAcqMode::normal, 100e-6, {0xBF, 4, 4, 4}, {0x40, 0}, 50, 78, 0x20000, 5, 0, 0},
        {"", kOuter, eAcqMode::normal, 100e-6, {0xBF, 4, 4, 0xBF}, {0x40, 0x10}, 50, 78, 0x20000, 5, 0, 0},
        {"", kAnalogSources, eAcqMode::normal, 100e-9, {0xB9, 0xBA, 0xB9, 0xBA}, {0x50, 0x50}, 1, 3, 0xE8000, 0, 0, 0},
        {"", kOne, eAcqMode::normal, 10e-9, {0xBB, 0, 0, 0}, {0x40, 0}, 1, 1, 0, 0, 0, 0x1000},
        {"", kOne, eAcqMode::highResolution, 1e-3, {0xBF, 4, 4, 4}, {0x40, 0}, 1, 15, 0xA0000, 0, 1, 0},
        {"model entry", kOne, eAcqMode::peakDetect, 1e-3, {0xBF, 4, 4, 4}, {0x40}, 25, 39, 0x10000, 5, 0, 0},
        {"model entry", kOuter, eAcqMode::normal, 100e-6, {0xBD, 4, 4, 0xBE}, {0x41}, 25, 78, 0x20000, 5, 0, 0},
        {"model entry",
         kAnalogSources,
         eAcqMode::averaging,
         100e-6,
         {0x3D, 0x3E, 0x7D, 0x7E},
         {0x55},
         1,
         24,
         0x6A000,
         0,
         15,
         0},
    };
    for (const auto& row : rows) {
        CAPTURE(std::string(row.model));
        CAPTURE(row.sources.Count());
        CAPTURE(row.scale);
        // A new board for each row, so no register keeps a value from the row before.
        tPlottingBoard on(row.model);
        AcqSetup().SetAcqMode(row.mode);
        on.SetWindow(eWindow::main, row.scale);
        on.Plot(row.sources);
        // A channel's registers are in one of the ASICs; PlaceOf tells where to read them.
        const auto of = [&](int channel, reg::Asic id) { return on->Value(on->PlaceOf(channel), id); };
        for (int i = 0; i < 4; ++i) CHECK(of(i, reg::cx_plot_mode_main_cur) == row.plotModes[i]);
        // An entry model has one ASIC, so the second number of its row isn't read.
        for (int i = 0; i < on->Asics(); ++i) CHECK(on->Value({i}, reg::xs_acq_chan) == row.stored[i]);
        CHECK(of(0, reg::cx_pix_mid_spbM_main_cur) == row.pointSize);
        CHECK(of(0, reg::cx_pix_mid_spbP_main_cur) == row.columnSize);
        CHECK(of(0, reg::cx_pix_samples_per_bucket_fractionP_main_cur) == row.columnFraction);
        CHECK(of(0, reg::cx_pix_last_bucketP_main_cur) == 639);
        CHECK(of(0, reg::cx_plot_pd_enable) == row.peaks);
        CHECK(of(0, reg::cx_plot_lfd_enable) == 5);
        CHECK(of(1, reg::cx_plot_lfd_enable) == (row.sources.IsMember(eChanId::ch2) ? 5 : 0));
        CHECK(on->Value(reg::xs_hrm_enab) == row.means);
        CHECK(of(0, reg::cx_interp_cfg) == row.interpolated);
    }
}

TEST_CASE("gain, offset and inversion put a code on its row") {
    tPlottingBoard on("");
    // A gain of 1 is 128. The offset is the shift + 128 - gain, which keeps code 128 in its place
    // however large the gain is: -50 + 128 - 64 = 14. Values out of range stop at a limit, the
    // gain at 19 bits and the offset at -2^20 in 21 bits, and the offset is worked out with the
    // limited gain.
    const struct {
        tPlotYScale scale;
        unsigned gain, offset;
    } rows[] = {
        {{1, 0, false}, 128, 0},
        {{0.5, -50, true}, 64, 14},
        {{4, 25, false}, 512, 0x1FFFFF & (25 + 128 - 512)},
        {{1e5, 0, false}, 0x7FFFF, 0x1FFFFF & (128 - 0x7FFFF)},
        {{1, -1e9, false}, 128, 0x100000},
    };
    for (const auto& [scale, gain, offset] : rows) {
        CAPTURE(gain);
        ProgramVertical(eChanId::ch3, ePlotIndex::zoomLast, scale);
        const board::Place place = on->PlaceOf(2);
        CHECK(on->Value(place, reg::cx_vpz_gain_dlyd_last) == gain);
        CHECK(on->Value(place, reg::cx_vpz_offset_dlyd_last) == offset);
        // Only bit 3 is compared: it is the one that follows the inversion of the plot programmed
        // here.
        CHECK((on->Value(place, reg::cx_vpz_polarity) & 8) == (scale.inverted ? 8 : 0));
    }
}

TEST_CASE("the drawing order becomes ranks") {
    tPlottingBoard on("");
    const struct {
        std::vector<eChanId> order;  // from back to front
        // Rank 3 is the front. Channels in the list take the highest ranks, the last of them 3,
        // and the others follow in channel order: with r1 and ch2 listed, channel 2 has 3 and
        // channels 1, 3 and 4 have 2, 1 and 0.
        std::array<unsigned, 4> ranks;
        unsigned digital, functions;
    } rows[] = {
        {{eChanId::ch1, eChanId::ch3, eChanId::ch2}, {1, 3, 2, 0}, 0, 2},
        {{eChanId::ch4, eChanId::d2, eChanId::d7, eChanId::ch1}, {3, 1, 0, 2}, 3, 2},
        {{eChanId::ch1, eChanId::r2, eChanId::f1}, {3, 2, 1, 0}, 0, 0},
        {{eChanId::f1, eChanId::ch1, eChanId::r1}, {3, 2, 1, 0}, 0, 4},
        {{eChanId::r1, eChanId::ch2}, {2, 3, 1, 0}, 0, 6},
    };
    for (const auto& row : rows) {
        ChangeDisplaySettings([&](tDisplaySettings& settings) { settings.drawOrder = row.order; });
        PlotDriver().ConfigurePlots();
        for (int i = 0; i < 4; ++i) CHECK(on->Value(reg::scope_stacking_order0 + i) == row.ranks[i]);
        CHECK(on->Value(reg::logic_stacking_order) == row.digital);
        CHECK(on->Value(reg::function_display_config) == row.functions);
    }
}

TEST_CASE("trace intensity by samples in a column") {
    // The code goes by bands of sample counts. At level 0, 2 and 19 samples share a code, 500 and
    // 999 have another, and 1000 and 1e11 a third, so the last band is open. At 500 and at 1000
    // samples a higher level lowers the code, down to 0x800.
    const struct {
        int level;
        double samples;
        std::uint32_t code;
    } rows[] = {{50, 1, 0x406},   {0, 2, 0x80A},     {0, 19, 0x80A},   {25, 20, 0x80F},
                {0, 500, 0x848},  {50, 500, 0x81C},  {80, 500, 0x800}, {0, 999, 0x848},
                {0, 1000, 0x84D}, {74, 1000, 0x800}, {0, 1e11, 0x84D}};
    for (const auto& [level, samples, code] : rows) CHECK(PeakDetectCode(level, samples) == code);
}

TEST_CASE("a roll's columns are told in samples and in points") {
    tPlottingBoard on("");
    AcqSetup().SetTimeMode(eTimeMode::roll);
    const struct {
        eAcqMode mode;
        double scale;
        unsigned samples, fraction, ratio;
    } rows[] = {{eAcqMode::normal, 0.1, 97, 0xA8000000, 10}, {eAcqMode::highResolution, 0.1, 97, 0xA8000000, 2}};
    for (const auto& row : rows) {
        AcqSetup().SetAcqMode(row.mode);
        on.SetWindow(eWindow::main, row.scale);
        on.Plot(kOne);
        // 97 + 0xA8000000 / 2^32 = 97.65625 samples a pixel, 62,500 over 640 columns. Pixels of 97
        // and of 98 samples mix to that mean, hence the wide pixel with one more.
        CHECK(on->Value(reg::xs_roll_samples_per_pixel) == row.samples);
        CHECK(on->Value(reg::xs_roll_samples_per_wide_pixel) == row.samples + 1);
        CHECK(on->Value(reg::xs_roll_spp_fraction) == row.fraction);
        CHECK(on->Value(reg::xs_roll_meas_pix_ratio) == row.ratio);
    }
    AcqSetup().SetTimeMode(eTimeMode::normal);
}
