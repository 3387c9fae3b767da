/*
 * Draws on the GUI planes by setting registers of the display controller and streaming pixel data
 * to it. A typical drawing method takes the engine's lock, cuts its area to the clip or the
 * screen, and calls SetTarget, which waits for the engine and sets box and plane. Then it sets
 * colours and source, and the operation last. Pictures go through Stream, while MoveRect works on
 * display memory directly. Init has to run before any drawing, as it sets the clip, the palettes
 * and the colour registers; InitDispForFirstGuiDraw later ends the splash screen and readies
 * planes 0 to 3.
 */
#include "hardware/screen/gui_planes.h"

#include <algorithm>
#include <chrono>

#include "hardware/screen/display_controller.h"
#include "hardware/screen/display_registers.h"
#include "registers/screen_planes.h"
#include "runtime/error_log.h"
#include "runtime/os_threads.h"

namespace orvista {
namespace {

constexpr int kEngineTimeoutMs = 20000;

using tGuard = std::lock_guard<std::recursive_mutex>;

// A part of a picture, cut out where the picture hangs over the screen's edge.
std::vector<std::uint32_t> CutBits(const tMonoImage& image, const Rect& part) {
    // Rows follow each other without padding, in the picture as in the result, so only the last
    // word can have spare bits: 20 x 3 pixels are 60 bits in 2 words.
    std::vector<std::uint32_t> words(static_cast<std::size_t>(part.Width() * part.Height() + 31) / 32);
    std::size_t target = 0;
    for (int y = part.top; y <= part.bottom; y++) {
        for (int x = part.left; x <= part.right; x++, target++) {
            const int source = y * image.width + x;
            // The first pixel is the top bit. In a picture 10 wide, x 3 of row 2 is bit 23,
            // reached by a shift of 8.
            const std::uint32_t bit = image.words[source / 32] >> (31 - source % 32) & 1;
            words[target / 32] |= bit << (31 - target % 32);
        }
    }
    return words;
}

std::vector<std::uint32_t> PackBytes(const tIndexImage& image, const Rect& part) {
    std::vector<std::uint32_t> words(static_cast<std::size_t>(part.Width() * part.Height() + 3) / 4);
    std::size_t target = 0;
    for (int y = part.top; y <= part.bottom; y++) {
        for (int x = part.left; x <= part.right; x++, target++) {
            words[target / 4] |= std::uint32_t{image.pixels[y * image.width + x]} << (24 - 8 * (target % 4));
        }
    }
    return words;
}

using tPlaneLine = std::array<std::uint32_t, kScreenWidth / 4>;

std::uint8_t Pixel(const tPlaneLine& line, int x) {
    return static_cast<std::uint8_t>(line[x / 4] >> (24 - 8 * (x % 4)));
}
void SetPixel(tPlaneLine& line, int x, std::uint8_t colour) {
    // The pixel's byte is cleared before the new one goes in, as or-ing alone would mix the two
    // colours. For x 5 that is bits 16 to 23 of word 1.
    const int shift = 24 - 8 * (x % 4);
    line[x / 4] = (line[x / 4] & ~(0xFFu << shift)) | std::uint32_t{colour} << shift;
}

}  // namespace

// Callers hold the engine's lock and pass a box that isn't empty. The wait comes first, since new
// coordinates could otherwise reach an operation that is still running.
void cHoskarGuiDvr::SetTarget(const Rect& rect, int plane) {
    WaitFontEngineFree(kEngineTimeoutMs);
    WriteMaster(reg::draw_x1, static_cast<std::uint32_t>(rect.left));
    WriteMaster(reg::draw_x2, static_cast<std::uint32_t>(rect.right));
    WriteMaster(reg::draw_y1, static_cast<std::uint32_t>(rect.top));
    WriteMaster(reg::draw_y2, static_cast<std::uint32_t>(rect.bottom));
    WriteMaster(reg::font_dest_sel, static_cast<std::uint32_t>(plane & 15));
}

void cHoskarGuiDvr::FillRect(const Rect& rect, std::uint8_t colour, int plane, bool force) {
    // Without force, colour::none means leave alone, which lets DrawMonoImage pass its background
    // on unchecked.
    if (colour == colour::none && !force) return;
    const tGuard guard(EngineLock());
    const Rect part = CommonRect(rect, MainClip());
    if (part.empty()) return;
    SetTarget(part, plane);
    WriteMaster(reg::font_on_color, colour);
    WriteMaster(reg::font_source_sel, 0);
    // Goes last, as it sets the engine to work with what the other registers hold.
    WriteMaster(reg::font_operation, reg::fillBox);
}

void cHoskarGuiDvr::CopyRect(const Rect& rect, int destination, int source) {
    const tGuard guard(EngineLock());
    const Rect part = CommonRect(rect, MainClip());
    if (destination == source || part.empty()) return;
    SetTarget(part, destination);
    WriteMaster(reg::font_source_sel, static_cast<std::uint32_t>(source & 15));
    WriteMaster(reg::font_operation, reg::copyPlane);
}

void cHoskarGuiDvr::MoveRect(const Rect& rect, int newX, int newY, int plane) {
    const tGuard guard(EngineLock());
    const Rect source = CommonRect(rect, kScreen);
    // Measured from the corner as given, before any cutting, so that a rectangle hanging over the
    // edge keeps its parts in place.
    const int right = newX - rect.left;
    const int down = newY - rect.top;
    if (source.empty() || (right == 0 && down == 0)) return;
    const Rect moved{source.left + right, source.right + right, source.bottom + down, source.top + down};
    const Rect target = CommonRect(moved, MainClip());
    std::vector<tPlaneLine> lines(static_cast<std::size_t>(source.Height()));
    // The source is read completely before a line is written, so source and target may overlap.
    for (int i = 0; i < source.Height(); i++) ReadDisplayMemory(reg::PlaneLine(plane, source.top + i), lines[i]);
    for (int y = target.top; y <= target.bottom; y++) {
        tPlaneLine line;
        // Memory is written by whole lines, so the pixels beside the target are fetched and put
        // back.
        ReadDisplayMemory(reg::PlaneLine(plane, y), line);
        const tPlaneLine& from = lines[static_cast<std::size_t>(y - down - source.top)];
        for (int x = target.left; x <= target.right; x++) SetPixel(line, x, Pixel(from, x - right));
        WriteDisplayMemory(reg::PlaneLine(plane, y), line);
    }
}

// The port takes so many words at a time as it says.
void cHoskarGuiDvr::Stream(std::span<const std::uint32_t> words) {
    WriteMaster(reg::font_operation, reg::takeData);
    while (!words.empty()) {
        const std::size_t room = reg::freeWords.Of(ReadMaster(reg::font_status));
        // A full port is waited for; on a timeout the rest of the picture is dropped. After a wait
        // the block below is empty, and the next pass reads the room afresh.
        if (room == 0 && !WaitMaster(reg::font_status, reg::engineReady, reg::engineReady, kEngineTimeoutMs)) {
            ReportHardwareError(eHardwareFault::areaFillBusy);
            return;
        }
        const auto block = words.first(std::min(room, words.size()));
        Hoskar().WritePort(masterAsic, reg::font_port1_base, block);
        words = words.subspan(block.size());
    }
}

void cHoskarGuiDvr::DrawBits(const tMonoImage& image, int x, int y, int plane, std::uint8_t on, std::uint8_t off) {
    const Rect whole{x, x + image.width - 1, y + image.height - 1, y};
    // The clip decides only whether to draw at all; the bits are cut at the screen's edge alone.
    if (!IntersectRect(whole, MainClip())) return;
    const Rect part = CommonRect(whole, kScreen);
    SetTarget(part, plane);
    WriteMaster(reg::font_on_color, on);
    WriteMaster(reg::font_off_color, off);
    WriteMaster(reg::font_source_sel, reg::bitsFromPort);
    // A picture wholly on the screen goes out as it is, since its packing is the one that CutBits
    // makes.
    if (part == whole) {
        Stream({image.words, static_cast<std::size_t>(image.width * image.height + 31) / 32});
    } else {
        Stream(CutBits(image, {part.left - x, part.right - x, part.bottom - y, part.top - y}));
    }
}

void cHoskarGuiDvr::DrawMonoImage(const tMonoImage& image, std::uint8_t on, std::uint8_t off, const Rect& cell, int x,
                                  int y, int plane) {
    // Held over both steps, so that no other thread draws between background and picture. FillRect
    // takes the lock once more, hence a recursive one.
    const tGuard guard(EngineLock());
    FillRect(cell, off, plane, false);
    // Unset bits are sent as colour::none, so the cell's filling stays visible there.
    DrawBits(image, x, y, plane, on, colour::none);
}

void cHoskarGuiDvr::DrawMonoBitmap(const tMonoImage& image, int x, int y, int plane, std::uint8_t on,
                                   std::uint8_t off) {
    const tGuard guard(EngineLock());
    // Here y is the bottom row: 16 rows ending at 99 start at 84.
    DrawBits(image, x, y - image.height + 1, plane, on, off);
}

void cHoskarGuiDvr::DrawImage(const tIndexImage& image, int x, int y, int plane) {
    const tGuard guard(EngineLock());
    const Rect part = CommonRect({x, x + image.width - 1, y + image.height - 1, y}, MainClip());
    if (part.empty()) return;
    SetTarget(part, plane);
    WriteMaster(reg::font_source_sel, reg::bytesFromPort);
    Stream(PackBytes(image, {part.left - x, part.right - x, part.bottom - y, part.top - y}));
}

void cHoskarGuiDvr::DrawShadedTab(const Rect& rect, bool downward, int plane, bool alternateSet, bool noBorder) {
    constexpr int kRampLines = 20;
    const int face = alternateSet ? 121 : 100;  // the ramp rises from here
    const int top = alternateSet ? 140 : 119;
    const tGuard guard(EngineLock());
    for (int line = 0; line < rect.Height(); line++) {
        // Upward the ramp takes the last 20 lines. With bottom 59 and top 0 they are 40 to 59, in
        // shades 100 to 119; downward, shade 119 is at the top and falls to 100.
        const int y = downward ? rect.top + line : rect.bottom - kRampLines + 1 + line;
        if (line >= kRampLines) break;
        const int shade = downward ? top - line : face + line;
        if (y >= rect.top) DrawHLine(rect.left, rect.right, y, static_cast<std::uint8_t>(shade), plane);
    }
    // Rect takes left, right, bottom, top. This is what the ramp leaves over, filled with the
    // ramp's lowest shade so that no edge shows where they meet.
    const Rect rest = downward ? Rect{rect.left, rect.right, rect.bottom, rect.top + kRampLines}
                               : Rect{rect.left, rect.right, rect.bottom - kRampLines, rect.top};
    FillRect(rest, static_cast<std::uint8_t>(face), plane, false);
    if (noBorder) return;
    const auto outer = static_cast<std::uint8_t>(alternateSet ? 132 : 111);
    const auto inner = static_cast<std::uint8_t>(outer - 2);
    DrawVLine(rect.left, rect.bottom - 2, rect.top + 2, outer, plane);
    DrawVLine(rect.left + 1, rect.bottom - 2, rect.top + 2, inner, plane);
    DrawVLine(rect.right, rect.bottom - 2, rect.top + 2, outer, plane);
    DrawVLine(rect.right - 1, rect.bottom - 2, rect.top + 2, inner, plane);
}

void cHoskarGuiDvr::SetMainClip(const Rect& clip) {
    const tGuard guard(EngineLock());
    Rect part = CommonRect(clip, kScreen);
    // One fixed form of an empty clip: with left 1 beyond right 0 it holds no pixel.
    if (part.empty()) part = {1, 0, 0, 1};
    // The software's clip and the hardware's have to agree, so both get the cut one.
    cGuiDvr::SetMainClip(part);
    WriteMaster(reg::clip_main_x1, static_cast<std::uint32_t>(part.left));
    WriteMaster(reg::clip_main_x2, static_cast<std::uint32_t>(part.right));
    WriteMaster(reg::clip_main_y1, static_cast<std::uint32_t>(part.top));
    WriteMaster(reg::clip_main_y2, static_cast<std::uint32_t>(part.bottom));
}

void cHoskarGuiDvr::SetMarker(int marker, int position, int last, int first, std::uint8_t colour, std::uint32_t pattern,
                              int length) {
    const tGuard guard(EngineLock());
    mMarkers.Set(marker, position, last, first, colour, pattern, length);
}

void cHoskarGuiDvr::ClearMarker(int marker) {
    const tGuard guard(EngineLock());
    mMarkers.Clear(marker);
}

bool cHoskarGuiDvr::WaitFontEngineFree(int timeoutMs) {
    if (WaitMaster(reg::font_status, 0, 0x80, timeoutMs)) return true;
    ReportHardwareError(eHardwareFault::areaFillBusy);
    return false;
}

void cHoskarGuiDvr::SetRgbConfigBit0(bool on) {
    // The value read from the master goes to all the ASICs, whereas bit 1 below is set in the
    // master alone.
    WriteAllAsics(reg::rgb_config, (ReadMaster(reg::rgb_config) & ~1u) | (on ? 1 : 0));
}

void cHoskarGuiDvr::SetRgbConfigBit1(bool on) {
    WriteMaster(reg::rgb_config, (ReadMaster(reg::rgb_config) & ~2u) | (on ? 2 : 0));
}

// --- Start ---

void cHoskarGuiDvr::Init() {
    {
        const tGuard guard(EngineLock());
        SetRgbConfigBit0(false);
        SetRgbConfigBit1(false);
        WriteMaster(reg::scope_display_resolution, 2);
        WriteMaster(reg::scope_lsb_mask, 0);
        InitIntensityScale();
        LoadPalette(colourOnBlack);
        InitColourRegisters();
        mMarkers.Reset();
        SetMainClip(kScreen);
        WriteMaster(reg::clip_alt_x1, 0);
        WriteMaster(reg::clip_alt_x2, kScreenWidth - 1);
        WriteMaster(reg::clip_alt_y1, 0);
        WriteMaster(reg::clip_alt_y2, kScreenHeight - 1);
        for (int plane = 0; plane < kGuiPlanes; plane++) ClearPlane(plane);
        WriteMaster(reg::nodraw_color, 0);
        WriteMaster(reg::mono_config, 0);
        WriteMaster(reg::gui_mode, 0);
        WriteMaster(reg::ddr_block_mode, 0);
        for (int palette = colourOnBlack; palette <= greyOnWhite; palette++) SelectPalette(palette);
    }
    // Stands outside the block, so that the engine's lock is released by now.
    DispDvr().ShowSplashScreen();
}

void cHoskarGuiDvr::InitDispForFirstGuiDraw() {
    DispDvr().EndSplashScreen();
    // Slept through before locking, so that other threads aren't held up meanwhile.
    Os::Sleep(std::chrono::milliseconds(34));  // two frames
    const tGuard guard(EngineLock());
    SetRgbConfigBit1(false);
    FillPlane(0, colour::graticule);
    for (int plane = 1; plane <= 3; plane++) ClearPlane(plane);
}

// The registers hold entry numbers, not colours, so they stay right when another palette is
// loaded.
void cHoskarGuiDvr::InitColourRegisters() {
    constexpr std::pair<reg::Asic, std::uint8_t> kRoles[] = {
        {reg::color_nodraw, colour::none},
        {reg::color_transparent, colour::transparent},
        {reg::color_grat_bg, colour::graticule},
        {reg::color_grid, colour::gridLine},
        {reg::color_grid_mask, colour::grid},
        {reg::color_marker0, colour::marker[0]},
        {reg::color_marker1, colour::marker[1]},
        {reg::color_marker2, colour::marker[2]},
        {reg::color_hwmask_err_fb, 77},
        {reg::color_hwmask_err_hb, 78},
        {reg::color_function1, colour::math},
        {reg::color_function2, colour::reference},
        {reg::color_digital_hi, 26},
        {reg::color_digital_low, 28},
        {reg::color_digital_trans, 27},
        {reg::color_digital_off, 29},
        {reg::color_digital_sel_hi, 30},
        {reg::color_digital_sel_trans, 31},
        {reg::color_digital_sel_low, 32},
        {reg::color_digital_sel_off, 33},
        {reg::color_mask_test, 56},
        {reg::color_memory_a, 50},
        {reg::color_memory_b, 51},
    };
    WaitFontEngineFree(kEngineTimeoutMs);
    for (const auto& [id, entry] : kRoles) WriteMaster(id, entry);
    // SetAlternateColours swaps the colours in two of these entries and leaves the registers as
    // they are.
    for (int i = 0; i < 7; i++)
        WriteMaster(reg::color_autostore0 + i, static_cast<std::uint32_t>(colour::autostore + i));
}

}  // namespace orvista
