/*
 * Runs the hardware's mask test, which compares traces with limits in the ASICs' mask memory and
 * counts tests and failures. LoadMask fills that memory; source, peak detection and the on switch
 * are kept as members, and ApplyEnables turns them into the enables of each channel. ReadCounts
 * extends the 32-bit hardware counters to 64-bit totals, which ClearCounters must reset along with
 * them. StatusPage shows both the members and the registers as HTML.
 */
#include "hardware/plots/mask_driver.h"

#include <algorithm>
#include <cstdio>
#include <utility>

#include "hardware/chips/asic_access.h"
#include "hardware/chips/asic_status_page.h"
#include "hardware/screen/display_registers.h"
#include "registers/frame_managers.h"
#include "registers/mask_memory.h"
#include "runtime/platform_profile.h"

namespace orvista {
namespace {

using namespace std::chrono_literals;

constexpr int kRegions = 8;  // that are counted by themselves

void WriteMemory(const tMaskRows& mask) {
    std::array<std::uint32_t, reg::maskColumns> limits, blocks{};
    // The memory has its own number of columns, reg::maskColumns; those the mask doesn't cover
    // keep no limits and empty blocks.
    limits.fill(reg::MaskLimits(tMaskRows::kNoTop, tMaskRows::kNoBottom));
    for (std::size_t column = 0; column < tMaskRows::kColumns; ++column) {
        const int top = mask.top[column], bottom = mask.bottom[column];
        // A top limit above the highest row can't be exceeded and becomes "no top"; one below the
        // lowest row is pulled up to the row just under it, so that every visible row violates it.
        // The bottom limit is treated the same way, mirrored.
        limits[column] = reg::MaskLimits(
            top > tMaskRows::kHighest ? tMaskRows::kNoTop : std::max(top, tMaskRows::kLowest - 1),
            bottom < tMaskRows::kLowest ? tMaskRows::kNoBottom : std::min(bottom, tMaskRows::kHighest + 1));
        const auto& [first, second] = mask.blocks;
        blocks[column] =
            reg::MaskBlocks(first.lower[column], first.upper[column], second.lower[column], second.upper[column]);
    }
    Hoskar().WriteBlock(allAsics, reg::hwm_base, std::span<const std::uint32_t>(limits));
    Hoskar().WriteBlock(allAsics, reg::hwm_base, std::span<const std::uint32_t>(blocks), reg::maskBlocksAt);
}

// The hardware counts on from where it was read last.
std::uint64_t Extend(std::uint64_t last, std::uint32_t now) {
    // The difference is taken modulo 2^32, so a wrap between two reads is counted correctly: from
    // 0xFFFFFFF0 to 0x10 adds 0x20. Fewer than 2^32 counts may pass between reads.
    return last + (now - static_cast<std::uint32_t>(last));
}

}  // namespace

void cHoskarMaskDriver::InitTest() {
    ClearCounters();
    SetTestEnable(false);
    SetTestConfig(0);
    SetMinAverages(0);
    WriteAllAsics(reg::hwm_strobe_pass_width, 0);
    WriteAllAsics(reg::hwm_strobe_fail_width, 0);
    LoadMask({});
    // LoadMask writes nothing for a mask that isn't marked valid, so the memory is emptied
    // directly.
    WriteMemory({});
}

void cHoskarMaskDriver::SetPeakDetect(bool on) {
    // Takes effect at once, also on a running test; the registers are written only if the setting
    // changes.
    if (std::exchange(mIsPeakDetect, on) != on) ApplyEnables();
}

void cHoskarMaskDriver::SetTestConfig(std::uint32_t keepsFailure) {
    WriteAllAsics(reg::hw_mask_test_config, keepsFailure);
}

void cHoskarMaskDriver::SetTestEnable(bool on) {
    mIsOn = on;
    ApplyEnables();
}

void cHoskarMaskDriver::SetMinAverages(std::uint32_t count) {
    // The count is limited to 16 bits: 70,000 is written as 65,535.
    WriteAllAsics(reg::hwm_min_num_averages, std::min(count, 65535u));
}

bool cHoskarMaskDriver::HasFailure() {
    for (int asic = 0; asic < Hoskar().AsicCount(); ++asic)
        if (Hoskar().ReadRef(asic, reg::hwm_failure_status) != 0) return true;
    return false;
}

void cHoskarMaskDriver::SetSource(int channel) {
    // Other numbers are ignored, and the previous source stays in force.
    if ((channel < 0 || channel > 3) && channel != kAllChannels) return;
    mSource = channel;
    ApplyEnables();
}

// The one place where the enables are worked out, so each setter stores its member first and then
// calls this. Channels that aren't tested get 0, which also drops their peak bit.
void cHoskarMaskDriver::ApplyEnables() {
    const std::uint32_t enabled = reg::maskCompares | (mIsPeakDetect ? reg::maskOfPeaks : 0);
    for (const eChanId channel : kAnalogSources) {
        const bool isTested = mIsOn && (mSource == kAllChannels || mSource == Number(channel));
        Hoskar().WriteChan(channel, reg::cx_hwm_test_enab, isTested ? enabled : 0);
    }
    // Depends on the test alone, not on which channel is its source.
    WriteAllAsics(reg::xs_slew_empty_before_plot_akn, mIsOn);
}

void cHoskarMaskDriver::ReadCounts(tCounts& tested, tCounts& failed) {
    // Asks each ASIC for a synchronised copy of its counters and waits up to 17 ms for it, so that
    // tested and failed counts belong to the same moment.
    WriteAllAsics(reg::hwm_sync_counter_enab, 1);
    for (int asic = 0; asic < Hoskar().AsicCount(); ++asic)
        Hoskar().WaitRef(asic, reg::hwm_sync_counter_status, 1, 1, 17ms);
    for (const eChanId channel : kAnalogSources) {
        const std::size_t i = Number(channel);
        // The extended total is stored back, as the next read counts on from it. Any caller may
        // read, since the totals are cumulative.
        mTested[i] = Extend(mTested[i], Hoskar().ReadChan(channel, reg::cx_sync_hwm_count));
        mFailed[i] = Extend(mFailed[i], Hoskar().ReadChan(channel, reg::cx_sync_hwm_failure_count));
    }
    tested = mTested;
    failed = mFailed;
}

void cHoskarMaskDriver::ClearCounters() {
    // Totals and hardware must go to zero together. If only the hardware did, Extend would take
    // the drop from 100 to 0 for a wrap and add 2^32 - 100.
    mTested = mFailed = {};
    // Ten registers with consecutive ids from cx_hwm_count on, the last eight being those of the
    // regions.
    for (int counter = 0; counter < 2 + kRegions; ++counter) Hoskar().WriteAllChans(reg::cx_hwm_count + counter, 0);
    WriteAllAsics(reg::hwm_strobe_all_count, 0);
    WriteAllAsics(reg::hwm_strobe_fail_count, 0);
}

void cHoskarMaskDriver::StrobeFailMarker() {
    Hoskar().WriteSlReg(allAsics, 2, reg::fm_strobe, reg::frameForgetsFailure);
}

bool cHoskarMaskDriver::LoadMask(const tMaskRows& mask) {
    // A refused mask leaves the previous one in place.
    if (!mask.isValid) return false;
    for (int i = 0; i < 2; ++i) {
        // Left and right registers alternate, hence the step of two from one block to the next.
        WriteAllAsics(reg::hwm_ko3_left_bucket + 2 * i, static_cast<std::uint32_t>(mask.blocks[i].left));
        WriteAllAsics(reg::hwm_ko3_right_bucket + 2 * i, static_cast<std::uint32_t>(mask.blocks[i].right));
    }
    WriteMemory(mask);
    return true;
}

namespace {

// Indexed by the distance from cx_hwm_region1_count, so the order must be that of the registers.
constexpr const char* kRegionNames[kRegions] = {"R1 top of screen", "R2 bot of screen", "R3 left",   "R3 middle",
                                                "R3 right",         "R4 left",          "R4 middle", "R4 right"};

// A row of a table with one cell for each ASIC or channel, and dashes for those that the instrument lacks.
template <class Read>
void AddRow(cStatusLines& page, const std::string& title, int columns, int present, const char* format, Read read) {
    std::string row = "<tr><td>" + title + "</td>";
    for (int column = 0; column < columns; ++column) {
        char cell[40] = "<td>--</td>";
        // An absent ASIC or channel is not read at all. The value is passed to the format twice,
        // for hexadecimal and for decimal.
        const std::uint32_t value = column < present ? read(column) : 0;
        if (column < present) std::snprintf(cell, sizeof cell, format, value, value);
        row += cell;
    }
    page.Add("%s</tr>", row.c_str());
}

}  // namespace

std::string cHoskarMaskDriver::StatusPage() {
    tCounts tested, failed;
    // Synchronises the counters first, so the page shows current totals and the register tables
    // below have fresh copies.
    ReadCounts(tested, failed);
    const auto word = [](bool on) { return on ? "true" : "false"; };
    const int channels = PlatformProfile().analogChannels;
    constexpr const char* table = "<TABLE cellSpacing=2 cellPadding=2 rules=box border=1 frame=box><TBODY>";
    cStatusLines page;
    // The page expects to be placed inside a PRE block: it closes that here for the tables and
    // opens it again at the end.
    page.Add("</PRE>\n%s", table);
    page.Add("<TR><TH class=table_header1 colspan=1>cHoskarMaskDriver variables</TH></TR>\n<TR><TD><PRE>");
    page.Add("Hoskar Mask (driver variables)");
    page.Add("%30s  : %s", "mbPeakDetect", word(mIsPeakDetect));
    page.Add("%30s  : %s", "mbTestEnable", word(mIsOn));
    page.Add("%30s  : %s", "mbTestIntent", word(mIsOn));  // who wants a test has it at once
    for (int channel = 0; channel < channels; ++channel) {
        // The page shows the low 32 bits of the 64-bit totals.
        page.Add("                 mCount[CHAN%d]  : %u", channel + 1, static_cast<std::uint32_t>(tested[channel]));
        page.Add("             mFailCount[CHAN%d]  : %u", channel + 1, static_cast<std::uint32_t>(failed[channel]));
    }
    page.Add("%30s  : %s", "mbStopOnFail", word(ReadMaster(reg::hw_mask_test_config) != 0));
    page.Add("%30s  : %s", "mStopOnWhat", "NO_STOP");  // the software ends a run
    page.Add("%30s  : %d", "mStopOnNum", 0);
    page.Add("</PRE></TD></TR>\n</TBODY></TABLE>");

    page.Add(
        "%s<TR><TH class=table_header1>reg</th><TH class=table_header1 colspan=1>MASTER</TH>"
        "<TH class=table_header1 colspan=1>SLAVE</TH></TR>",
        table);
    // Lists each register id from the first to the last inclusive, so one added between them
    // appears by itself.
    for (int i = 0; i <= reg::hwm_strobe_all_count - reg::hw_mask_test_config; ++i) {
        const reg::Asic id = reg::hw_mask_test_config + i;
        AddRow(page, reg::Row(id).name, 2, Hoskar().AsicCount(), "<td>0x%x (%u)</td>",
               [&](int asic) { return Hoskar().ReadRef(asic, id); });
    }
    page.Add("</TBODY></TABLE>\n%s<TR><TH class=table_header1>reg name</TH>", table);
    for (int channel = 1; channel <= 4; ++channel) page.Add("<TH class=table_header1>CH%d</TH>", channel);
    page.Add("</TR>");
    for (int i = 0; i <= reg::cx_sync_hwm_failure_count - reg::cx_hwm_test_enab; ++i) {
        const reg::Asic id = reg::cx_hwm_test_enab + i;
        const int region = id - reg::cx_hwm_region1_count;
        std::string title = reg::Row(id).name;
        // Only the eight region counters get a description; for the other registers the distance
        // falls outside 0 to 7.
        if (region >= 0 && region < kRegions) title += std::string(" (") + kRegionNames[region] + ")";
        AddRow(page, title, 4, channels, "<td>0x%8x (%u)</td>",
               [&](int channel) { return Hoskar().ReadChan(eChanId(channel), id); });
    }
    page.Add("</TBODY></TABLE>\n<PRE>");
    return page.Text();
}

}  // namespace orvista
