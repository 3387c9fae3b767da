/*
 * Holds the drivers to register values worked out by hand for typical settings. A row sets the
 * mode and the time base, programs a board of the given model for a set of sources, and reads back
 * the registers it lists. All rows of one Check share a board, so a row also shows that nothing of
 * the rows before it gets in the way.
 */
#include <doctest/doctest.h>

#include <vector>

#include "tests/acquisition/acquiring_board.h"

using namespace orvista;

namespace {

// What the settings make the drivers write. A channel register belongs to the channel, others to the ASIC.
struct tRegister {
    // Counted from zero: for a channel register 2 means channel 3, otherwise it is the number of
    // the ASIC.
    int place;
    reg::Asic id;
    std::uint32_t value;
};

struct tRow {
    const char* name;
    double scale;
    cSourceSet sources;
    eAcqMode mode;
    // Registers that are not listed are not compared.
    std::vector<tRegister> registers;
};

void Check(const char* model, const std::vector<tRow>& rows) {
    tAcquiringBoard on(model);
    for (const tRow& row : rows) {
        // A failure then tells which row it belongs to, as the rows share the check below.
        CAPTURE(std::string(row.name));
        AcqSetup().SetAcqMode(row.mode);
        on.SetWindow(eWindow::main, row.scale);
        on.Program(row.sources);
        for (const tRegister& wanted : row.registers) {
            // The register itself decides whether place is a channel or an ASIC, because the two
            // kinds are read in different ways.
            const std::uint32_t written = reg::IsChannel(wanted.id)
                                              ? Hoskar().ReadChan(eChanId::ch1 + wanted.place, wanted.id)
                                              : Hoskar().ReadRef(wanted.place, wanted.id);
            CHECK_MESSAGE(written == wanted.value, reg::Row(wanted.id).name, " of ", wanted.place);
        }
    }
}

// Start addresses are written as a distance back from the ring's end, because the samples before
// the trigger lie there. It is 31,744 times 128, which fits the highest row of 31,743 expected
// below.
constexpr std::uint32_t kRing = 4'063'232;          // bytes
// Copies follow each other in steps of one, in the order of the sources in use: of channels 1, 2
// and 4 the last is the third and starts at + 2. A channel that is not in use is expected at
// 0x207'ffff.
constexpr std::uint32_t kFirstBlock = 0x2'040'300;  // of the first copy, in DDR memory

}  // namespace

// Half of each record lies before the trigger. One channel has 50,000 samples, so it starts 25,000
// bytes back. Four channels at 1.25 GSa/s take 1,250,000 samples in 1 ms, of which 625,000 come
// first; the factor 2 stands for the two channels that share each ASIC. Spread over 50,000 points
// they make 25 samples a bucket, and the last bucket is 49,999 since they count from 0.
TEST_CASE("settings in, registers out: two ASICs") {
    // Where there are more points than samples, the whole part of samples per bucket is 0 and the
    // fraction carries all: 250 / 640 = 0.390625, times 2 to the 32nd, is 0x6400'0000. Channel 2
    // then starts 125 samples back, and channel 1 one more, to cover its shift by half a sample.
    // The pods' 10 us at 1.25 GSa/s are 12,500 samples, one a bucket, with 6,250 before the
    // trigger.
    Check(
        "model brask",
        {
            {"one channel, 10 us in 50,000 samples",
             1e-6,
             {eChanId::ch1},
             eAcqMode::normal,
             {{0, reg::scope_store_config, 0x101},
              {1, reg::scope_store_config, 0x100},
              {0, reg::scope_store_N, 0},
              {1, reg::xs_write_row_max_p1, 15871},
              {0, reg::xl_write_row_min_p0, 32767},
              {0, reg::cx_meas_mid_spb_main_cur, 1},
              {0, reg::cx_meas_samples_per_bucket_fraction_main_cur, 0},
              {0, reg::cx_meas_last_bucket_main_cur, 49999},
              {0, reg::cx_ra_offset_main_cur, kRing - 25'000 + 64},
              {0, reg::cx_ti_offset_main_cur, 0x6c00},
              {0, reg::cx_meas_loc_main_cur, kFirstBlock},
              {1, reg::cx_meas_loc_main_cur, 0x207'ffff},
              {0, reg::cx_meas_ddr2_shifts_main_cur, 0}}},
            // Channels 1 and 3 are sampled a little later, so their first samples lie a fourth of one behind the edge.
            {"four channels, 1 ms at 1.25 GSa/s in 50,000 points",
             100e-6,
             kAnalogSources,
             eAcqMode::normal,
             {{0, reg::scope_store_config, 0x103},
              {1, reg::scope_store_config, 0x103},
              {1, reg::scope_store_N, 3},
              {1, reg::cx_meas_first_spb_main_cur, 25},
              {1, reg::cx_meas_mid_spb_main_cur, 25},
              {1, reg::cx_meas_last_bucket_main_cur, 49'999},
              {0, reg::cx_meas_init_fract_main_cur, 0xbfff'ffff},
              {2, reg::cx_ra_offset_main_cur, kRing - 2 * 625'000 + 64},
              {2, reg::cx_ti_offset_main_cur, 0x6c00},
              {3, reg::cx_ra_offset_main_cur, kRing - 2 * 625'000 + 64},
              {3, reg::cx_ti_offset_main_cur, 0x6c00},
              {3, reg::cx_meas_loc_main_cur, kFirstBlock + 3},
              {3, reg::cx_meas_ddr2_shifts_main_cur, 1}}},
            {"four channels, 100 ns at 2.5 GSa/s: 640 points between 250 samples, from half a sample on in channel 1",
             10e-9,
             kAnalogSources,
             eAcqMode::normal,
             {{0, reg::cx_meas_mid_spb_main_cur, 0},
              {0, reg::cx_meas_samples_per_bucket_fraction_main_cur, 0x6400'0000},
              {0, reg::cx_meas_init_fract_source_main_cur, 1},
              {0, reg::cx_ra_offset_main_cur, kRing - 2 * 126 + 64},
              {0, reg::cx_ti_offset_main_cur, 0x6c50},
              {1, reg::cx_ra_offset_main_cur, kRing - 2 * 125 + 64},
              {1, reg::cx_ti_offset_main_cur, 0x6c00}}},
            {"a channel and both pods at 1.25 GSa/s, with their copies side by side",
             1e-6,
             {eChanId::ch1, eChanId::d3, eChanId::d9},
             eAcqMode::normal,
             {{0, reg::logic_store_config, 3},
              {0, reg::logic_store_N, 1},
              {0, reg::xl_write_row_min_p0, 0},
              {0, reg::xl_write_row_max_p0, 31'743},
              {0, reg::xl_ra_offset_main_cur, kRing - 2 * 6'250 + 32},
              {0, reg::xl_ti_offset_main_cur, 0x6c00},
              {0, reg::xl_meas_mid_spb_main_cur, 1},
              {0, reg::xl_meas_last_bucket_main_cur, 12'499},
              {0, reg::xl_meas_data_format_main_cur, 1},
              {0, reg::xl_meas_loc_main_cur, kFirstBlock + 1},
              {0, reg::xl_meas_ddr2_shifts_main_cur, 3},
              {0, reg::cx_meas_ddr2_shifts_main_cur, 1}}},
        });
}

// All channels share one ring here, so the distance back grows with their number and with the size
// of a sample. Peak detect takes 16 bytes for each moment, 4 for each of four channels; high
// resolution takes 4, 2 for each of two channels.
TEST_CASE("settings in, registers out: one ASIC") {
    // 10 ms at 25 MSa/s are 250,000 samples, 5 for each of the 50,000 points, and 125,000 of them
    // lie before the trigger. In high resolution it is 125 of 250.
    Check("model entry", {
                             {"peak detect on four channels, 10 ms at 25 MSa/s in 50,000 points",
                              1e-3,
                              kAnalogSources,
                              eAcqMode::peakDetect,
                              {{0, reg::scope_store_config, 0x333f},
                               {0, reg::scope_store_N, 99},
                               {0, reg::cx_meas_mid_spb_main_cur, 5},
                               {3, reg::cx_meas_data_format_main_cur, 0},
                               {3, reg::cx_ra_offset_main_cur, kRing - 16 * 125'000},
                               {3, reg::cx_ti_offset_main_cur, 0},
                               {3, reg::cx_meas_loc_main_cur, kFirstBlock + 3},
                               {3, reg::cx_meas_ddr2_shifts_main_cur, 2}}},
                             {"high resolution on two channels, 100 ns at 2.5 GSa/s: 640 points between 250 samples",
                              10e-9,
                              {eChanId::ch1, eChanId::ch3},
                              eAcqMode::highResolution,
                              {{0, reg::scope_store_config, 0x145},
                               {0, reg::scope_store_N, 1},
                               {0, reg::cx_meas_mid_spb_main_cur, 0},
                               {0, reg::cx_meas_samples_per_bucket_fraction_main_cur, 0x6400'0000},
                               {0, reg::cx_meas_init_fract_source_main_cur, 0},
                               {0, reg::cx_meas_last_bucket_main_cur, 639},
                               {0, reg::cx_meas_data_format_main_cur, 2},
                               {2, reg::cx_ra_offset_main_cur, kRing - 4 * 125},
                               {2, reg::cx_meas_loc_main_cur, kFirstBlock + 1}}},
                             {"three channels are stored as four",
                              1e-6,
                              {eChanId::ch1, eChanId::ch2, eChanId::ch4},
                              eAcqMode::normal,
                              {{0, reg::scope_store_config, 0x10f},
                               {0, reg::scope_store_N, 3},
                               {0, reg::cx_ti_offset_main_cur, 0x6c00},
                               {2, reg::cx_meas_loc_main_cur, 0x207'ffff},
                               {3, reg::cx_meas_loc_main_cur, kFirstBlock + 2}}},
                         });
}
