/*
 * Prepares the registers by which the ASICs scroll a rolling picture. Initialize sets the limits
 * that hold for any record; Program adds what depends on the record and its map: blank gap, points
 * per column and samples per column. Write lets one body of code serve both the analog and the
 * digital path.
 */
#include "hardware/plots/roll_scroll.h"

#include <algorithm>
#include <bit>

#include "hardware/records/run_state.h"
#include "hardware/screen/display_registers.h"
#include "runtime/platform_profile.h"

namespace orvista {
namespace {

constexpr int kColumns = cDvrXAxis::kPixels;
constexpr int kBlankColumns = 4;  // the gap in front of the newest data

}  // namespace

// Both paths have the same registers in the same order.
void cRollScroll::Write(reg::Asic analog, std::uint32_t value) const {
    // Register names are given for the analog path; port 1 adds the constant distance to its
    // digital twin.
    WriteAllAsics(mPort == 0 ? analog : analog + (reg::xl_first_bucketP_roll - reg::xs_first_bucketP_roll), value);
}

void cRollScroll::Initialize() {
    Write(reg::xs_first_bucketP_roll, 0);
    Write(reg::xs_last_bucketP_roll, kColumns - 1);
    Write(reg::xs_scroll_blank_sizeP, kBlankColumns);
    const bool fourOnOne = !PlatformProfile().HasSlave() && PlatformProfile().IsFourChannel();
    WriteAllAsics(reg::scroll_blocking_mode, fourOnOne ? 0 : 1);
    mRollPosition = 0;
}

void cRollScroll::Program(const cDvrAcqFactors& record, const tPlotXMap& samples) {
    // The plot driver calls this for every plot it programs, so all but a rolling main window are
    // turned away here.
    if (samples.index != ePlotIndex::main || record.Setup().TimeMode() != eTimeMode::roll || !record.IsOn()) return;
    // At least one point a column keeps the ratio from becoming 0. With 2.5 points a column the
    // ratio is 2, and the gap of 4 columns becomes 10 points.
    const int points = std::max(samples.columns, kColumns);
    const int ratio = std::min(points / kColumns, 255);
    Write(reg::xs_scroll_blank_sizeM, static_cast<std::uint32_t>((kBlankColumns * points + kColumns - 1) / kColumns));
    Write(reg::xs_last_bucketM_roll, static_cast<std::uint32_t>(samples.lastBucket) & 0xFFFF);
    Write(reg::xs_roll_meas_pix_ratio, static_cast<std::uint32_t>(ratio));

    // Samples in a column, as 32.32. High resolution makes points first, and columns hold whole ones.
    const std::int64_t screen = (record.mTimeRightEdge - record.mTimeLeftEdge) / record.mSamplePeriod;
    const bool wholePoints = RunState().plots[0].Is(ePlotMark::highResolution);
    // 64 bits would overflow from 2^31 samples on.
    const __int128 all = static_cast<__int128>(screen) << 32;
    // For 10 samples and 2.5 points a column, whole points give 4 * 2 = 8 samples, otherwise it is
    // 10.
    const __int128 perColumn = wholePoints ? all / points * ratio : all / kColumns;
    const auto whole = static_cast<std::uint32_t>(perColumn >> 32) & 0xFFFF;
    Write(reg::xs_roll_samples_per_pixel, whole == 0 ? 0xFFFF : whole);
    // 2.25 samples a column are written as 2, 3 and a fraction of 0x40000000.
    Write(reg::xs_roll_samples_per_wide_pixel, whole + 1);
    Write(reg::xs_roll_spp_fraction, static_cast<std::uint32_t>(perColumn));
    const auto bytes = static_cast<unsigned>(ConfigFactor(record.mAcqConfig));
    // The base-2 logarithm, rounded up: 1, 2 and 4 give 0, 1 and 2.
    Write(reg::xs_roll_bytes_per_sample, static_cast<std::uint32_t>(std::bit_width(bytes - 1)));
}

int cRollScroll::SampleRollPosition() {
    mRollPosition = static_cast<int>(Hoskar().ReadSlReg(masterAsic, mPort, reg::roll_first_bucket));
    return mRollPosition;
}

}  // namespace orvista
