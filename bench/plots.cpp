// How long a picture with traces takes. With a folder it leaves the pictures there, as PNG.

#include <png.h>

#include <chrono>
#include <cstdio>

#define DOCTEST_CONFIG_IMPLEMENT
#include "hardware/screen/graticule_image.h"
#include "tests/display/plotting_board.h"

using namespace orvista;

namespace {

// Times a snapshot of the screen for a table of signals and display modes. For each row Run builds
// a board with the inputs, sets the acquisition and display, plots the sources, and averages
// twenty snapshots, each after a new acquisition. Acquisition settings are reached through a
// global accessor and not through the board, so Run sets the modes on each row, even where a row
// keeps the defaults. With a folder, the last picture of a row is saved under its name.
struct tCase {
    // Also the file name of the picture, so two rows with one name would overwrite each other's.
    const char* name;
    // Commands for the board, one to a line. Neighbouring literals join without a break, hence the
    // \n between inputs.
    const char* inputs;
    cSourceSet sources;
    double scale;
    // Rows are filled by position, so reaching a later field means spelling out those before it:
    // the xy row gives true and normal to get to its time mode.
    bool vectors = true;
    eAcqMode mode = eAcqMode::normal;
    eTimeMode timeMode = eTimeMode::normal;
    // Zero means no zoom window; any greater value is its scale.
    double zoom = 0;
};

const tCase cases[] = {
    {"square", "input ch1 square freq=5000 vpp=0.4", {eChanId::ch1}, 100e-6},
    {"square-dots", "input ch1 square freq=5000 vpp=0.4", {eChanId::ch1}, 100e-6, false},
    {"sine", "input ch1 sine freq=1e6 vpp=0.5", {eChanId::ch1}, 200e-9},
    {"sine-fast", "input ch1 sine freq=200e6 vpp=0.5", {eChanId::ch1}, 1e-9},
    {"sine-fast-dots", "input ch1 sine freq=200e6 vpp=0.5", {eChanId::ch1}, 1e-9, false},
    {"edge-fast", "input ch1 square freq=20e6 vpp=0.5", {eChanId::ch1}, 1e-9},
    {"many", "input ch1 sine freq=1e6 vpp=0.5", {eChanId::ch1}, 50e-6},
    {"four",
     "input ch1 sine freq=5e3 vpp=0.5\ninput ch2 triangle freq=10e3 vpp=0.3\ninput ch3 square freq=20e3 vpp=0.2\n"
     "input ch4 noise vpp=0.4",
     kAnalogSources, 50e-6},
    {"high-resolution",
     "input ch1 noise vpp=0.4\ninput ch2 sine freq=1e3 vpp=0.5",
     {eChanId::ch1, eChanId::ch2},
     1e-3,
     true,
     eAcqMode::highResolution},
    {"peak", "input ch1 pulse freq=1e3 vpp=0.4 width=10e-9", {eChanId::ch1}, 1e-3, true, eAcqMode::peakDetect},
    {"zoom",
     "input ch1 sine freq=10e3 vpp=0.5\ninput ch3 square freq=100e3 vpp=0.4",
     {eChanId::ch1, eChanId::ch3},
     50e-6,
     true,
     eAcqMode::normal,
     eTimeMode::normal,
     5e-6},
    {"xy",
     "input ch1 sine freq=3e3 vpp=0.5\ninput ch2 sine freq=2e3 vpp=0.5 phase=30",
     {eChanId::ch1, eChanId::ch2},
     100e-6,
     true,
     eAcqMode::normal,
     eTimeMode::xy},
    {"digital",
     "input ch1 square freq=5000 vpp=0.4\ninput d0 square freq=10e3 vpp=3 offset=1.5\n"
     "input d1 square freq=20e3 vpp=3 offset=1.5\ninput d7 square freq=3e6 vpp=3 offset=1.5",
     {eChanId::ch1, eChanId::d0, eChanId::d1, eChanId::d7},
     50e-6},
};

void SavePng(const std::string& name, const cBitmap& bitmap) {
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    image.width = static_cast<png_uint_32>(bitmap.Width());
    image.height = static_cast<png_uint_32>(bitmap.Height());
    // Three bytes a pixel, so Rgb must hold just these: a row of 800 pixels is 2400 bytes.
    image.format = PNG_FORMAT_RGB;
    std::vector<Rgb> pixels;
    for (int y = 0; y < bitmap.Height(); y++)
        for (int x = 0; x < bitmap.Width(); x++) pixels.push_back(bitmap.GetPixel(x, y));
    if (!png_image_write_to_file(&image, name.c_str(), 0, pixels.data(), 0, nullptr))
        std::printf("%s\n", image.message);
}

void Run(const tCase& row, const char* folder) {
    tPlottingBoard on(row.inputs);
    GuiDvr().SetGridIntensity(20);
    DrawGraticule();
    AcqSetup().SetAcqMode(row.mode);
    AcqSetup().SetTimeMode(row.timeMode);
    AcqSetup().SetZoom(row.zoom > 0);
    on.SetWindow(eWindow::main, row.scale);
    if (row.zoom > 0) on.SetWindow(eWindow::zoom, row.zoom);
    ChangeDisplaySettings([&](tDisplaySettings& settings) {
        // Rows are 10 high and 14 apart: d0 gets 290 to 300, d7 gets 388 to 398. The upper eight
        // channels repeat the places of the lower eight.
        for (int i = 0; i < 16; ++i) settings.digitalRows[0][i] = {290 + 14 * (i % 8), 300 + 14 * (i % 8)};
        settings.selectedDigital = eChanId::d1;
        settings.vectors = row.vectors;
        settings.drawOrder.clear();
        // Inserting at the front reverses the order: ch1, ch3 in the table becomes ch3, ch1.
        for (const eChanId source : row.sources) settings.drawOrder.insert(settings.drawOrder.begin(), source);
    });
    on.Plot(row.sources);
    // The limit grows with the time scale: 100e-6 gives 6 ms, while at 1e-9 the fixed millisecond
    // is nearly all of it.
    if (!on.Acquire(50 * row.scale + 1e-3)) return std::printf("%s: nothing acquired\n", row.name), void();

    cBitmap bitmap;
    constexpr int times = 20;
    std::chrono::duration<double, std::milli> time{};
    for (int i = 0; i < times; ++i) {
        // Stays outside the clock, so the time is that of the picture and not of waiting for
        // samples.
        on.Acquire(50 * row.scale + 1e-3);
        const auto start = std::chrono::steady_clock::now();
        TakeSnapshot(bitmap, {});
        time += std::chrono::steady_clock::now() - start;
    }
    std::printf("%-16s %7.2f ms\n", row.name, time.count() / times);
    // The folder must exist, since libpng opens the file but makes no directories.
    if (folder) SavePng(std::string(folder) + "/" + row.name + ".png", bitmap);
    AcqSetup().SetTimeMode(eTimeMode::normal);
}

}  // namespace

int main(int argc, char** argv) {
    doctest::Context context;  // the board's fixture checks that it comes up
    context.setAsDefaultForAssertsOutOfTestCases();
    // doctest aborts on a failed assert outside a test case unless a handler is set. This one
    // prints the expression instead.
    context.setAssertHandler([](const doctest::AssertData& data) { std::printf("%s: failed\n", data.m_expr); });
    for (const tCase& row : cases) Run(row, argc > 1 ? argv[1] : nullptr);
}
