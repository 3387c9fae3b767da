#include "hardware/plots/mask_driver.h"

#include <algorithm>
#include <utility>

#include "hardware/chips/asic_access.h"
#include "hardware/screen/display_registers.h"
#include "registers/frame_managers.h"
#include "registers/mask_memory.h"

namespace orvista {
namespace {

using namespace std::chrono_literals;

constexpr int kRegionCounters = 8;

void WriteMemory(const tMaskRows& mask) {
    std::array<std::uint32_t, reg::maskColumns> limits, blocks{};
    limits.fill(reg::maskLimits(tMaskRows::kNoTop, tMaskRows::kNoBottom));
    for (std::size_t column = 0; column < tMaskRows::kColumns; ++column) {
        const int top = mask.top[column], bottom = mask.bottom[column];
        limits[column] =
            reg::maskLimits(top > tMaskRows::kHighest ? tMaskRows::kNoTop : std::max(top, tMaskRows::kLowest),
                            bottom < tMaskRows::kLowest ? tMaskRows::kNoBottom : std::min(bottom, tMaskRows::kHighest));
        const auto& [first, second] = mask.blocks;
        blocks[column] =
            reg::maskBlocks(first.lower[column], first.upper[column], second.lower[column], second.upper[column]);
    }
    Hoskar().WriteBlock(allAsics, reg::hwm_base, std::span<const std::uint32_t>(limits));
    Hoskar().WriteBlock(allAsics, reg::hwm_base, std::span<const std::uint32_t>(blocks), reg::maskBlocksAt);
}

// The hardware counts on from where it was read last.
std::uint64_t Extend(std::uint64_t last, std::uint32_t now) {
    return last + (now - static_cast<std::uint32_t>(last));
}

}  // namespace

void cHoskarMaskDriver::initTest() {
    clearCounters();
    setTestEnable(false);
    setTestConfig(0);
    setMinAverages(0);
    WriteAllAsics(reg::hwm_strobe_pass_width, 0);
    WriteAllAsics(reg::hwm_strobe_fail_width, 0);
    loadMask({});
    WriteMemory({});
}

void cHoskarMaskDriver::setPeakDetect(bool on) {
    if (std::exchange(mIsPeakDetect, on) != on) ApplyEnables();
}

void cHoskarMaskDriver::setTestConfig(std::uint32_t stopsAtFailure) {
    WriteAllAsics(reg::hw_mask_test_config, stopsAtFailure);
}

void cHoskarMaskDriver::setTestEnable(bool on) {
    mIsOn = on;
    if (!on) mIsIntended = false;
    ApplyEnables();
}

void cHoskarMaskDriver::setMinAverages(std::uint32_t count) {
    WriteAllAsics(reg::hwm_min_num_averages, std::min(count, 65535u));
}

bool cHoskarMaskDriver::hasFailure() {
    for (int asic = 0; asic < Hoskar().AsicCount(); ++asic)
        if (Hoskar().ReadRef(asic, reg::hwm_failure_status) != 0) return true;
    return false;
}

void cHoskarMaskDriver::setSource(int channel) {
    if ((channel < 0 || channel > 3) && channel != kAllChannels) return;
    mSource = channel;
    ApplyEnables();
}

void cHoskarMaskDriver::ApplyEnables() {
    const std::uint32_t enabled = reg::maskCompares | (mIsPeakDetect ? reg::maskOfPeaks : 0);
    for (const eChanId channel : kAnalogSources) {
        const bool isTested = mIsOn && (mSource == kAllChannels || mSource == Number(channel));
        Hoskar().WriteChan(channel, reg::cx_hwm_test_enab, isTested ? enabled : 0);
    }
    WriteAllAsics(reg::xs_slew_empty_before_plot_akn, mIsOn);
}

void cHoskarMaskDriver::readCounts(tCounts& tested, tCounts& failed) {
    WriteAllAsics(reg::hwm_sync_counter_enab, 1);
    for (int asic = 0; asic < Hoskar().AsicCount(); ++asic)
        Hoskar().WaitRef(asic, reg::hwm_sync_counter_status, 1, 1, 17ms);
    for (const eChanId channel : kAnalogSources) {
        const std::size_t i = Number(channel);
        mTested[i] = Extend(mTested[i], Hoskar().ReadChan(channel, reg::cx_sync_hwm_count));
        mFailed[i] = Extend(mFailed[i], Hoskar().ReadChan(channel, reg::cx_sync_hwm_failure_count));
    }
    tested = mTested;
    failed = mFailed;
}

void cHoskarMaskDriver::restoreCounts(const tCounts& tested, const tCounts& failed) {
    mTested = tested;
    mFailed = failed;
    for (const eChanId channel : kAnalogSources) {
        const std::size_t i = Number(channel);
        Hoskar().WriteChan(channel, reg::cx_hwm_count, static_cast<std::uint32_t>(tested[i]));
        Hoskar().WriteChan(channel, reg::cx_hwm_failure_count, static_cast<std::uint32_t>(failed[i]));
    }
}

void cHoskarMaskDriver::clearCounters() {
    restoreCounts({}, {});
    for (int region = 0; region < kRegionCounters; ++region)
        Hoskar().WriteAllChans(reg::cx_hwm_region1_count + region, 0);
    WriteAllAsics(reg::hwm_strobe_all_count, 0);
    WriteAllAsics(reg::hwm_strobe_fail_count, 0);
}

void cHoskarMaskDriver::clearRegionCounts(bool all) {
    for (int region = 0; region < kRegionCounters; ++region)
        Hoskar().WriteAllChans(reg::cx_hwm_region1_count + region, 0);
    if (all) {
        Hoskar().WriteAllChans(reg::cx_hwm_status_cur_p0, 0);
        Hoskar().WriteAllChans(reg::cx_hwm_status_cur_p1, 0);
    }
    strobeFailMarker();
}

void cHoskarMaskDriver::strobeFailMarker() {
    Hoskar().WriteSlReg(allAsics, 2, reg::fm_strobe, reg::frameForgetsFailure);
}

bool cHoskarMaskDriver::loadMask(const tMaskRows& mask) {
    if (!mask.isValid) return false;
    for (int i = 0; i < 2; ++i) {
        WriteAllAsics(reg::hwm_ko3_left_bucket + 2 * i, static_cast<std::uint32_t>(mask.blocks[i].left));
        WriteAllAsics(reg::hwm_ko3_right_bucket + 2 * i, static_cast<std::uint32_t>(mask.blocks[i].right));
    }
    WriteMemory(mask);
    return true;
}

}  // namespace orvista
