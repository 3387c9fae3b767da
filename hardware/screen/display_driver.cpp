/*
 * Drives the display hardware by register writes, most of them to the master ASIC or to all ASICs
 * at once. Init sets timing and memory layout first, then resets the clock, erases collected
 * traces and sets up fading. Later calls change single settings under a recursive lock, and many
 * wait until the master shows the new state. The autostore register is changed through a copy of
 * the last written value, so its writes must go through WriteAutostore. Timing isn't stored but
 * worked out anew from panel and variant.
 */
#include "hardware/screen/display_driver.h"

#include <cmath>

#include "hardware/chips/asic_status_page.h"
#include "hardware/screen/display_registers.h"
#include "hardware/screen/drawing.h"
#include "hardware/screen/plots.h"
#include "hardware/screen/text_drawing.h"
#include "registers/screen_planes.h"
#include "runtime/platform_profile.h"

namespace orvista {
namespace {

// The longest wait for a register bit; the results of the waits aren't used, so the driver goes on
// after it.
constexpr int kWaitMs = 100;
constexpr std::uint32_t kStatusLines = 21;
constexpr std::uint32_t kGridLines = 398;
constexpr std::uint32_t kWaveformPixels = 639;
constexpr std::uint32_t kLastMainLine = 418;
constexpr std::uint32_t kLastMainLineInZoom = 218;
constexpr std::uint32_t kPrintBuffer = 0x300000;

constexpr int kFramesPerSecond = 60;
// About 273 seconds at 60 frames a second.
constexpr double kLongestFade = 16384;  // frames

}  // namespace

// In pixel clocks and lines.
struct cHoskarDispDvr::tTiming {
    std::uint32_t frontPorch, sync, backPorch;
    std::uint32_t lineReadLead, masterStart, slaveStart;  // before the line's end; the start pixels may lie behind it
    std::uint32_t upperPorch, verticalSync, lowerPorch;
    std::uint32_t initLine;
    std::uint32_t clockHigh, clockLow, clockConfig;
    std::uint32_t loadTarget;
    std::uint32_t transferLineInZoom, transferLine;

    std::uint32_t LineLength() const { return frontPorch + sync + backPorch + kScreenWidth; }
    // The pixel that lies `lead` clocks before the line's end, wrapped into the line. The doubled
    // length keeps the unsigned subtraction from going below zero for leads of up to two lines. On
    // a line of 1058 clocks, a lead of 1052 gives 1064 % 1058 = 6.
    std::uint32_t Before(std::uint32_t lead) const { return (2 * LineLength() - lead) % LineLength(); }
};

cHoskarDispDvr::tTiming cHoskarDispDvr::TimingOf(int panel, bool alternate) {
    // One row per panel number, in the order of tTiming's fields. Each initLine is the frame's
    // total of lines: for VGA 11 + 2 + 32 + 480 = 525.
    constexpr tTiming kTimings[] = {
        {34, 175, 60, 128, 11, 15, 3, 2, 33, 518, 1, 0, 7, 110, 128, 0},
        {21, 109, 38, 80, 11, 15, 2, 1, 21, 504, 3, 3, 5, 128, 104, 4},
        {11, 55, 19, 40, 11, 15, 1, 1, 10, 492, 15, 15, 5, 128, 104, 4},
        {41, 128, 89, 100, 0, 0, 11, 2, 32, 525, 2, 2, 5, 128, 104, 4},
    };
    tTiming timing = panel >= 0 && panel <= 3 ? kTimings[panel] : tTiming{};
    if (panel == kVgaPanel) {
        // Must come before the start leads, which depend on the line length: 1058 clocks normally,
        // 1056 with these porches.
        if (alternate) timing.frontPorch = 40, timing.backPorch = 88;
        timing.masterStart = timing.LineLength() - 6;  // 6 and 2 pixels into the next line
        timing.slaveStart = timing.LineLength() - 2;
    }
    return timing;
}

cHoskarDispDvr::cHoskarDispDvr(int panel, bool alternateTiming) : mPanel(panel), mAlternateTiming(alternateTiming) {}

// Needs the GUI driver installed, because the last step clears plane 0 through it.
void cHoskarDispDvr::Init() {
    ProgramTiming(TimingOf(mPanel, mAlternateTiming));
    ProgramMemory();
    // Sets two reset bits, then drops bit 0 and after it bit 1, once the timing is in place.
    for (const std::uint32_t reset : {3, 2, 0}) WriteAllAsics(reg::dclk_reset_config, reset);
    WriteAutostore(0x38);
    WaitMaster(reg::autostore_config, 0, reg::eraseCollected, kWaitMs);
    // Forced, so the traces are cleared whatever the registers say about their use.
    ClearDisplay(true);
    WriteAllAsics(reg::twinkle_fade_config, 0);
    WriteAllAsics(reg::twinkle_fade_reset, 1);
    SetPersistenceTime(1.0);
    GuiDvr().ClearPlane(0);
}

void cHoskarDispDvr::ProgramTiming(const tTiming& t) {
    const bool hasSlave = Hoskar().HasSlave();
    // The clock configuration stays 0 while the high and low times change; the table below writes
    // it after both.
    WriteAllAsics(reg::dclk_gen_config, 0);
    WriteMaster(reg::use_falling_clock, 16);
    WriteSlave(reg::use_falling_clock, 31);
    WriteMaster(reg::display_clock_config, 9);
    WriteSlave(reg::display_clock_config, 1);

    // Values that master and slave share. They are written in this order.
    const std::pair<reg::Asic, std::uint32_t> everywhere[] = {
        {reg::dclk_gen_high, t.clockHigh},
        {reg::dclk_gen_low, t.clockLow},
        {reg::dclk_gen_config, t.clockConfig},
        {reg::horiz_FP, t.frontPorch},
        {reg::horiz_SYNC, t.sync},
        {reg::horiz_BP, t.backPorch},
        {reg::horiz_ACTIVE, kScreenWidth},
        {reg::vert_FP, t.upperPorch},
        {reg::vert_SYNC, t.verticalSync},
        {reg::vert_BP, t.lowerPorch},
        {reg::vert_ACTIVE, kScreenHeight},
        {reg::last_main_line, kLastMainLine},
        {reg::xs_last_main_xfer_line_cur, t.transferLine},
        {reg::xs_last_main_xfer_line_last, t.transferLine},
        {reg::conf_lines, kStatusLines},
        {reg::grat_lines, kGridLines},
        {reg::vert_init_line, t.initLine - 7},
        {reg::scope_num_pixels, kWaveformPixels},
        {reg::logic_num_pixels, kWaveformPixels},
    };
    for (const auto& [id, value] : everywhere) WriteAllAsics(id, value);

    WriteMaster(reg::frame_manager_vsync_line, kScreenHeight - 1);
    WriteMaster(reg::lineread_start_pixel, t.LineLength() - t.lineReadLead);
    WriteMaster(reg::function_start_pixel, t.LineLength() - 7);
    WriteMaster(reg::function_stop_pixel, 793);
    WriteMaster(reg::marker_init_pixel, 8);
    // Master and slave start their plots at different pixels: 6 and 2 on the VGA panel. WriteSlave
    // does nothing where there is no slave.
    for (const reg::Asic id : {reg::scope_start_pixel, reg::logic_start_pixel}) {
        WriteMaster(id, t.Before(t.masterStart));
        WriteSlave(id, t.Before(t.slaveStart));
    }
    WriteMaster(reg::rgb_config, hasSlave ? 48 : 32);
    WriteSlave(reg::rgb_config, 12);
}

void cHoskarDispDvr::ProgramMemory() {
    const ePlatform platform = PlatformProfile().platform;
    // On an unknown platform the DAC control keeps what it has.
    if (platform != ePlatform::unknown) {
        WriteMaster(reg::analog_dac_control, platform == ePlatform::tarnik ? 0x41 : 0x61);
        WriteSlave(reg::analog_dac_control, platform == ePlatform::tarnik ? 0x61 : 0x51);
    }
    WriteAllAsics(reg::seg_mem_ctl, 0);
    WriteAllAsics(reg::gui_plane_base, 0);
    WriteMaster(reg::mono_dram_addr, reg::PlaneLine(0, kStatusLines));
    WriteMaster(reg::hardcopy_dram_addr, kPrintBuffer);
    WriteMaster(reg::color_plane_enable, 15);
    WriteMaster(reg::plane_read_load_target, TimingOf(mPanel, mAlternateTiming).loadTarget);
    // Kept in step with the register, which is set to 0 next.
    mPixelMemory = 0;
    WriteMaster(reg::pixmem_config, 0);
    WriteMaster(reg::print_config, 0);
    WriteMaster(reg::mask_config, 0);
    WriteMaster(reg::autostore_chan, 63);
}

// --- Collected traces (persistence) ---

void cHoskarDispDvr::WriteAutostore(std::uint32_t value) {
    mAutostore = value;
    WriteMaster(reg::autostore_config, value);
}

// Erases what was collected but lets collecting go on if it was on.
void cHoskarDispDvr::ClearAutostore() {
    const tGuard guard(mLock);
    std::uint32_t erasing = (mAutostore & ~reg::collectOnce) | reg::eraseCollected;
    // Without collecting there is nothing left to show after the erase, so showing ends too.
    if (!(erasing & reg::collectAll)) erasing &= ~reg::showCollected;
    WriteAutostore(erasing);
    WaitMaster(reg::autostore_config, 0, reg::eraseCollected, kWaitMs);
    // The hardware drops this bit when it has finished. The copy must follow, or the next write
    // would start another erase.
    mAutostore &= ~reg::eraseCollected;
}

void cHoskarDispDvr::SetAutostore(bool on) {
    const tGuard guard(mLock);
    if (on) {
        // If nothing was collected or shown, memory may hold old traces; they are erased before
        // they could appear.
        if (!(ReadMaster(reg::autostore_config) & (reg::collectAll | reg::showCollected))) ClearAutostore();
        // collectOnce is only a pulse: it is set together with collectAll, held until collectAll
        // reads back as set, then dropped.
        WriteAutostore((mAutostore & 0xE0) + 0x18 + reg::collectAll + reg::collectOnce);
        WaitMaster(reg::autostore_config, reg::collectAll, reg::collectAll, kWaitMs);
        WriteAutostore(mAutostore & ~reg::collectOnce);
    } else {
        // Ends collecting but keeps showing, so the collected traces stay visible until they are
        // erased.
        WriteAutostore((mAutostore & 0xF8) + reg::showCollected);
        WaitMaster(reg::autostore_config, 0, reg::collectAll, kWaitMs);
    }
    mAutostoreOn = on;
}

// Tells what SetAutostore was last asked for, not the register's state; ForceAutostore doesn't
// change it.
bool cHoskarDispDvr::GetDisplayMode() const {
    const tGuard guard(mLock);
    return mAutostoreOn;
}

// Leaves collectOnce set; ReleaseAutostoreStep takes it back.
void cHoskarDispDvr::ForceAutostore() {
    const tGuard guard(mLock);
    WriteAutostore(mAutostore | reg::collectOnce | reg::collectAll | reg::showCollected);
    WaitMaster(reg::autostore_config, reg::collectAll, reg::collectAll, kWaitMs);
}

void cHoskarDispDvr::ReleaseAutostoreStep() {
    const tGuard guard(mLock);
    WriteAutostore(mAutostore & ~reg::collectOnce);
}

// Both call other drivers and take `PrintSem`: so not under this driver's lock.
void cHoskarDispDvr::ClearPersistence() {
    if (!(ReadMaster(reg::autostore_config) & (reg::collectAll | reg::showCollected))) return;
    FrameMgr().ResumeAndPause();
    ClearAutostore();
}

void cHoskarDispDvr::ClearDisplay(bool force) {
    FrameMgr().ResumeAndPause();
    FuncPlotDriver().ClearMath();
    // Without force, only what the registers report as in use is cleared; math plots are cleared
    // in any case.
    if (force || ReadMaster(reg::autostore_config) & (reg::collectAll | reg::showCollected)) ClearAutostore();
    if (force || ReadMaster(reg::pixmem_config) & reg::storedTraceShown) ClearTrace();
}

// Read, change and write happen under the lock, so that changes of the enable and the hold bit
// can't undo each other. All ASICs get the value derived from the master's.
void cHoskarDispDvr::SetFadeBit(std::uint32_t bit, bool on) {
    const tGuard guard(mLock);
    const std::uint32_t config = ReadMaster(reg::twinkle_fade_config);
    WriteAllAsics(reg::twinkle_fade_config, on ? config | bit : config & ~bit);
    WriteAllAsics(reg::twinkle_fade_reset, 1);
}

void cHoskarDispDvr::SetFadeEnable(bool on) {
    SetFadeBit(reg::fadeOn, on);
}
void cHoskarDispDvr::SetFadeHold(bool on) {
    SetFadeBit(reg::fadeHeld, on);
}

void cHoskarDispDvr::SetPersistenceTime(double seconds) {
    // Rounds up, so that a short time still gives a frame: 0.01 s becomes 1, 1 s becomes 60.
    const double frames = std::ceil(seconds * kFramesPerSecond);
    // Written as a negation so that NaN is refused too. A refused time leaves the earlier one in
    // force.
    if (!(frames >= 0 && frames < kLongestFade)) return;
    const tGuard guard(mLock);
    WriteAllAsics(reg::twinkle_fade_persistance, static_cast<std::uint32_t>(frames));
    WriteAllAsics(reg::twinkle_fade_reset, 1);
}

// --- Mask planes and zoom ---

void cHoskarDispDvr::SetHwMaskPlane(bool enable, int channel) {
    const tGuard guard(mLock);
    // Any number outside 0 to 3 means all four channels.
    const bool one = channel >= 0 && channel <= 3;
    const std::uint32_t planes = !enable ? 0 : one ? 1u << channel : 15;
    WriteMaster(reg::hwmask_plane_enable, planes);
    // Bit 0 switches the masks on and the planes follow above it: channel 2 gives 4 << 1 | 1 = 9,
    // all channels give 31.
    WriteAllAsics(reg::mask_config, enable ? planes << 1 | 1 : 0);
    WaitMaster(reg::mask_config, enable ? 1 : 0, 1, kWaitMs);
}

void cHoskarDispDvr::SetLastMainLine(bool zoom) {
    WriteAllAsics(reg::last_main_line, zoom ? kLastMainLineInZoom : kLastMainLine);
}

// The current and the last acquisition are set separately, as one may be zoomed and the other not.
// On the VGA panel the line is 104 with zoom and 4 without.
void cHoskarDispDvr::SetTransferLines(bool zoom, bool zoomOfLast) {
    const tTiming timing = TimingOf(mPanel, mAlternateTiming);
    const auto line = [&](bool inZoom) { return inZoom ? timing.transferLineInZoom : timing.transferLine; };
    WriteAllAsics(reg::xs_last_main_xfer_line_cur, line(zoom));
    WriteAllAsics(reg::xs_last_main_xfer_line_last, line(zoomOfLast));
}

// Reads the registers afresh. With detail it splits them up: 90 frames are 1.5 seconds, and a
// configuration of 9 means mode 1, no hold, enabled.
std::string DisplayStatusPage(bool detail) {
    const std::uint32_t frames = ReadMaster(reg::twinkle_fade_persistance),
                        config = ReadMaster(reg::twinkle_fade_config);
    cStatusLines lines;
    lines.Add("*********  Display Settings *********");
    lines.Add("%s", std::string(79, '*').c_str());
    lines.Add("** Twinkle Fade **");
    lines.Add("   twinkle_fade_persistance = 0x%x", frames);
    lines.Add("   twinkle_fade_config      = 0x%x", config);
    if (!detail) return lines.Text();
    lines.Add("   numFrames : %u", frames);
    lines.Add("   seconds   : %g", static_cast<double>(frames) / kFramesPerSecond);
    lines.Add("   mode      : %u", config & 3);
    lines.Add("   hold      : %u", config >> 2 & 1);
    lines.Add("   enable    : %u", config >> 3 & 1);
    return lines.Text();
}

}  // namespace orvista
