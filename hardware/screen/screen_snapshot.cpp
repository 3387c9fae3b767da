#include "hardware/screen/screen_snapshot.h"

#include <array>

#include "hardware/screen/display_registers.h"
#include "hardware/screen/fonts.h"
#include "hardware/screen/intensity_colours.h"
#include "registers/screen_planes.h"
#include "runtime/error_log.h"
#include "runtime/os_sync.h"

namespace orvista {
namespace {

constexpr std::uint32_t kPrintBuffer =
    0x300000;  // in the display's memory: two pixels a word, the first in its low half
constexpr std::uint32_t kWordsPerLine = kScreenWidth / 2;
constexpr int kFooterFont = 2;

using tCodes = std::array<std::uint16_t, kScreenWidth>;

void WaitPrintBuffer() {
    if (!WaitMaster(reg::print_config, 0, reg::printBusy, 40)) ReportHardwareError(eHardwareFault::printBufferBusy);
}

// What is drawn as a whole (under the engine's lock) is in the picture as a whole.
void Capture() {
    const std::lock_guard lock(GuiDvr().EngineLock());
    GuiDvr().WaitFontEngineFree(20000);
    WaitPrintBuffer();
    WriteMaster(reg::print_config, reg::printScreen);
    WaitPrintBuffer();
}

void ReadLine(int y, tCodes& codes) {
    std::array<std::uint32_t, kWordsPerLine> words;
    ReadDisplayMemory(kPrintBuffer + kWordsPerLine * static_cast<std::uint32_t>(y), words);
    for (std::size_t i = 0; i < words.size(); i++) {
        codes[2 * i] = static_cast<std::uint16_t>(words[i]);
        codes[2 * i + 1] = static_cast<std::uint16_t>(words[i] >> 16);
    }
}

int PaletteFor(const tPrintSettings& settings) {
    const int palette = settings.palette == currentPalette ? GuiDvr().CurrentPalette() : settings.palette;
    if (settings.onWhite && palette == colourOnBlack) return colourOnWhite;
    if (settings.onWhite && palette == greyOnBlack) return greyOnWhite;
    return palette;
}

void ConvertToIndices(cBitmap& bitmap, int firstLine) {
    tCodes codes;
    std::array<std::uint8_t, kScreenWidth> line;
    for (int y = 0; y < kScreenHeight; y++) {
        ReadLine(y, codes);
        for (std::size_t x = 0; x < codes.size(); x++) line[x] = IndexOfCode(codes[x]);
        bitmap.SetIndexRow(firstLine + y, line);
    }
}

void ConvertToRgb(cBitmap& bitmap, int firstLine, int palette) {
    const std::vector<Rgb> colours = GuiDvr().GetCodeColours(palette);
    if (colours.empty()) return;
    tCodes codes;
    std::array<Rgb, kScreenWidth> line;
    for (int y = 0; y < kScreenHeight; y++) {
        ReadLine(y, codes);
        for (std::size_t x = 0; x < codes.size(); x++) line[x] = colours[codes[x]];
        bitmap.SetRgbRow(firstLine + y, line);
    }
}

}  // namespace

bool TakeSnapshot(cBitmap& bitmap, const tPrintSettings& settings) {
    const Os::cSemaphoreGuard guard(Os::PrintSem());
    if (!guard) return false;
    Capture();
    cGuiDvr& gui = GuiDvr();
    const int palette = PaletteFor(settings);
    const int footer = settings.footer.empty() ? 0 : GetFont(kFooterFont).height + 8;
    if (!bitmap.Create(kScreenWidth, kScreenHeight + footer, settings.bitsPerPixel, settings.turned)) return false;
    if (settings.bitsPerPixel == 8) {
        std::array<Rgb, 256> colours;
        gui.SelectPalette(palette);
        gui.GetPalette(palette, colours);
        bitmap.SetPalette(colours);
    }
    if (footer > 0) {
        bitmap.FillRect({0, kScreenWidth - 1, footer - 1, 0}, {255, gui.GetColourRgb(255, palette)});
        bitmap.DrawText(settings.footer, 2, footer - 4, kFooterFont, {1, gui.GetColourRgb(1, palette)});
    }
    settings.bitsPerPixel == 8 ? ConvertToIndices(bitmap, footer) : ConvertToRgb(bitmap, footer, palette);
    return true;
}

bool TakeSnapshot(std::span<std::uint8_t> indices) {
    if (indices.size() < static_cast<std::size_t>(kScreenWidth) * kScreenHeight) return false;
    const Os::cSemaphoreGuard guard(Os::PrintSem());
    if (!guard) return false;
    Capture();
    tCodes codes;
    for (int y = 0; y < kScreenHeight; y++) {
        ReadLine(y, codes);
        std::uint8_t* line = &indices[static_cast<std::size_t>(y) * kScreenWidth];
        for (std::size_t x = 0; x < codes.size(); x++) line[x] = IndexOfCode(codes[x]);
    }
    return true;
}

}  // namespace orvista
