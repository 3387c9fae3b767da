// How long a picture of the screen takes. With a file name it also leaves the picture there, as PNG.

#include <png.h>

#include <chrono>
#include <cstdio>

#include "hardware/screen/graticule_image.h"
#include "hardware/screen/text_drawing.h"
#include "tests/display/instrument_screen.h"

using namespace orvista;

namespace {

// Draws an imitation of a full instrument screen and times three jobs: the drawing, a snapshot as
// palette indices, and a snapshot as a 24-bit picture. DrawScreen places the graticule, channel
// line, panels, softkeys, markers and a trace; DrawPanel and DrawSoftkey are its building blocks.
// The drawing is timed first because the later snapshots show what it left on the screen. Each
// printed time is the mean of fifty runs.
void DrawSoftkey(int number, const char* label, const char* value) {
    // A Rect is left, right, bottom, top, with y growing downwards. Keys repeat every 132 pixels:
    // key 0 spans 7 to 132, key 5 spans 667 to 792.
    const Rect rect{7 + 132 * number, 132 + 132 * number, 478, 441};
    DrawFramedBox(rect, false, {71, 72, 54, 63}, kDrawingPlane, 2);
    DrawTextInRect(label, {rect.left, rect.right, 459, 443}, {}, 70, 0, 0, kDrawingPlane);
    DrawTextInRect(value, {rect.left, rect.right, 476, 460}, {}, 74, 0, 0, kDrawingPlane);
}

void DrawPanel(int top, int bottom, const char* title, std::initializer_list<const char*> lines) {
    const Rect rect{658, 799, bottom, top};
    DrawFramedBox(rect, false, {71, 72, 54, 63}, kDrawingPlane, 1);
    GuiDvr().DrawShadedTab({661, 796, top + 21, top + 2}, true, kDrawingPlane, true, true);
    DrawTextInRect(title, {661, 796, top + 21, top + 2}, {}, 70, 0, 2, kDrawingPlane);
    // Lines start below the title and are 17 apart, and nothing here checks them against the
    // bottom. Four lines from top 120 stand at 160, 177, 194 and 211, above the end at 239.
    int y = top + 40;
    for (const char* line : lines) {
        DrawText(line, 70, 0, 668, y, 0, kDrawingPlane);
        y += 17;
    }
}

void DrawScreen() {
    cGuiDvr& gui = GuiDvr();
    gui.InitDispForFirstGuiDraw();
    gui.SetGridIntensity(20);
    DrawGraticule();
    gui.FillRect(kScreen, 63, kDrawingPlane);
    const char* const channels[] = {"1.00V/", "99.9mV/", "5.00V/", "200mV/"};
    for (int c = 0; c < 4; c++) {
        // Colours 14, 16, 18 and 20. The trace at the end uses 14, that of the first channel.
        const auto own = static_cast<std::uint8_t>(14 + 2 * c);
        DrawFramedBox({64 * c + 1, 64 * c + 12, 18, 1}, false, {own, own, own, 63}, kDrawingPlane, 1);
        // A string of one byte, 0xA1 to 0xA4 for the four channels.
        DrawTextInRect(std::string(1, static_cast<char>(0xA1 + c)), {64 * c + 1, 64 * c + 12, 18, 1}, {}, 12, 0, 2,
                       kDrawingPlane);
        DrawText(channels[c], own, 0, 64 * c + 15, 17, 0, kDrawingPlane);
    }
    DrawText("0.0s", 70, 0, 300, 17, 0, kDrawingPlane);
    DrawText("500.0us/", 70, 0, 405, 17, 0, kDrawingPlane);
    DrawText("Trig'd?", 74, 0, 485, 17, 0, kDrawingPlane);
    // The literal is cut after \x1b because a hex escape takes in all hex digits that follow:
    // joined to "fsW", it would also swallow the f.
    DrawText(
        "\x1b"
        "fsW\x1b"
        "fd",
        70, 0, 565, 17, 0, kDrawingPlane);
    DrawText("1.25V", 14, 0, 700, 17, 0, kDrawingPlane);
    DrawPanel(20, 119, "Acquisition", {"Normal", "5.00GSa/s"});
    DrawPanel(120, 239, "Channels", {"DC  10.0:1", "AC  1.00:1  BW", "DC  10.0:1", "DC  1.00:1"});
    DrawPanel(240, 419, "Measurements", {"Freq(1):", "     5.0001kHz", "Pk-Pk(1):", "     2.01V"});
    DrawText("Trigger Menu", 70, 0, 10, 437, 2, kDrawingPlane);
    DrawSoftkey(0,
                "\x1b"
                "fs4\x1b"
                "fd Trigger Type",
                "Edge");
    DrawSoftkey(1, "Source", "1");
    DrawSoftkey(2, "Slope",
                "\x1b"
                "fsW\x1b"
                "fd Rising");
    DrawSoftkey(3, "Level", "1.25V");
    DrawSoftkey(4, "Coupling", "DC");
    DrawSoftkey(5, "More",
                "\x1b"
                "fsN\x1b"
                "fd");
    // These copies follow the drawing because they take the finished parts: the top 20 rows, the
    // right column and the softkey rows. The area of the graticule is not among them.
    gui.CopyRect({0, 799, 19, 0}, 1, kDrawingPlane);
    gui.CopyRect({658, 799, 419, 20}, 1, kDrawingPlane);
    gui.CopyRect({0, 799, 479, 420}, 2, kDrawingPlane);
    gui.SetMarker(0, 150, 656, 17, 90, 124, 7);
    gui.SetMarker(6, 300, 418, 21, 90, 124, 7);
    gui.SetMarker(7, 420, 418, 21, 92, 4092, 12);
    for (int x = kGraticule.left; x < kGraticule.right; x++) {
        // A square trace that changes every 64 columns: 17 to 80 are at 170, 81 to 144 at 270. The
        // segment from 80 to 81 draws the edge.
        const auto level = [](int column) { return (column - 17) / 64 % 2 ? 270 : 170; };
        DrawLine(x, level(x), x + 1, level(x + 1), 14, 1);
    }
}

void SavePng(const char* name, const cBitmap& bitmap) {
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    image.width = static_cast<png_uint_32>(bitmap.Width());
    // libpng takes this as packed 8-bit red, green and blue, one row after another.
    image.height = static_cast<png_uint_32>(bitmap.Height());
    image.format = PNG_FORMAT_RGB;
    std::vector<Rgb> pixels;
    for (int y = 0; y < bitmap.Height(); y++) {
        for (int x = 0; x < bitmap.Width(); x++) pixels.push_back(bitmap.GetPixel(x, y));
    }
    if (!png_image_write_to_file(&image, name, 0, pixels.data(), 0, nullptr)) std::printf("%s\n", image.message);
}

template <class Work>
void Measure(const char* what, Work work) {
    constexpr int kTimes = 50;
    const auto start = std::chrono::steady_clock::now();
    for (int i = 0; i < kTimes; i++) work();
    const std::chrono::duration<double, std::milli> time = std::chrono::steady_clock::now() - start;
    std::printf("%-24s %7.2f ms\n", what, time.count() / kTimes);
}

}  // namespace

int main(int argc, char** argv) {
    cInstrumentScreen screen;
    cBitmap bitmap;
    if (argc > 2) {
        // Taken before DrawScreen runs, so a second file name gets the screen as the fixture
        // leaves it.
        TakeSnapshot(bitmap, {});
        SavePng(argv[2], bitmap);
    }
    Measure("draw the screen", DrawScreen);
    // One byte for each of the 800 by 480 pixels, 384,000 in all.
    std::vector<std::uint8_t> indices(800 * 480);
    Measure("palette indices", [&] { TakeSnapshot(indices); });
    Measure("24-bit picture", [&] { TakeSnapshot(bitmap, {}); });
    // Saves the bitmap left by the last timed run, so the picture costs no extra snapshot.
    if (argc > 1) SavePng(argv[1], bitmap);
}
