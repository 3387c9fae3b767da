// The drivers and the board's display side together: what is drawn over the bus comes back in a snapshot.

#include <doctest/doctest.h>

#include <thread>

#include "board/display/plane_mixer.h"
#include "hardware/screen/display_driver.h"
#include "hardware/screen/graticule_image.h"
#include "hardware/screen/intensity_colours.h"
#include "hardware/screen/stored_trace.h"
#include "tests/display/instrument_screen.h"

using namespace orvista;

namespace {

// The screen as palette entries.
class cPicture {
public:
    // The screen is read once, here: a cPicture does not follow later drawing, which needs a new
    // one.
    cPicture() { REQUIRE(TakeSnapshot(mPixels)); }
    int At(int x, int y) const { return mPixels[static_cast<std::size_t>(y * kScreenWidth + x)]; }
    std::vector<int> Row(int x, int y, int count) const {
        std::vector<int> pixels;
        for (int i = 0; i < count; i++) pixels.push_back(At(x + i, y));
        return pixels;
    }

private:
    std::vector<std::uint8_t> mPixels = std::vector<std::uint8_t>(kScreenWidth * kScreenHeight);
};

using Row = std::vector<int>;

// A fresh user interface, and waveforms that a test draws.
struct tScreen : cInstrumentScreen {
    tScreen() { gui.InitDispForFirstGuiDraw(); }
    void AddLayer(board::Layer layer, board::DrawLayer draw) {
        const auto lock = board::Lock();
        board::Powered()->Get<board::PlaneMixer>().AddLayer(layer, std::move(draw));
    }
};

}  // namespace

TEST_CASE("fills, copies and pictures arrive where they should and nowhere else") {
    tScreen screen;
    cGuiDvr& gui = screen.gui;
    for (const int width : {1, 2, 3, 4, 5, 9}) {  // planes keep four pixels in a word
        // 100 is a multiple of four, so the four starts cover each position in a word. Width 9
        // from 103 covers 103 to 111: a single pixel, then two whole words.
        for (int start = 100; start < 104; start++) {
            gui.FillRect({90, 120, 30, 30}, 70, 1, false);
            gui.FillRect({start, start + width - 1, 30, 30}, 77, 4, false);
            // Copies plane 4 into plane 1. Plane 4 is not cleared between rounds: 105 still holds
            // 77 from width 3 when width 4 copies 101 to 104, and it must stay 70 on the screen.
            // Copying whole words would bring it along.
            gui.CopyRect({start, start + width - 1, 30, 30}, 1, 4);
            const cPicture picture;
            for (int x = 90; x <= 120; x++) REQUIRE(picture.At(x, 30) == (x >= start && x < start + width ? 77 : 70));
        }
    }
    gui.FillRect({100, 102, 40, 40}, 0, 1, false);  // colour 0 draws nothing unless forced
    CHECK(cPicture().Row(99, 40, 3) == Row{55, 55, 55});

    constexpr std::uint32_t kBits[] = {0b10111000'00000000'00000000'00000000};  // 3 x 2: #.# ##.
    gui.DrawMonoImage({kBits, 3, 2}, 70, 77, {199, 204, 51, 49}, 200, 50, 1);
    gui.DrawMonoImage({kBits, 3, 2}, 70, 0, {-1, 1, 1, 0}, -1, 0, 1);  // hangs over the corner
    gui.DrawMonoBitmap({kBits, 3, 2}, 300, 51, 1, 70, 74);
    constexpr std::uint8_t kPixels[] = {1, 2, 3, 4, 5, 6};
    // Only two of the three columns fit at 798, so 3 and 6 are dropped and must not wrap into the
    // next row.
    gui.DrawImage({kPixels, 3, 2}, 798, 478, 1);
    const cPicture picture;
    CHECK(picture.Row(198, 49, 8) == Row{55, 77, 77, 77, 77, 77, 77, 55});
    CHECK(picture.Row(198, 50, 8) == Row{55, 77, 70, 77, 70, 77, 77, 55});
    CHECK(picture.Row(198, 51, 8) == Row{55, 77, 70, 70, 77, 77, 77, 55});
    CHECK(picture.Row(0, 0, 3) == Row{55, 70, 55});
    CHECK(picture.Row(0, 1, 3) == Row{70, 55, 55});
    CHECK(picture.Row(299, 50, 5) == Row{55, 70, 74, 70, 55});
    CHECK(picture.Row(797, 478, 3) == Row{55, 1, 2});
    CHECK(picture.Row(797, 479, 3) == Row{55, 4, 5});

    // Row 50 is both source and target. Going from the top down, it would be overwritten with row
    // 49 before row 51 takes it, and 201 to 206 would come out wrong. Columns 199 and 200 keep
    // their old 77, 70.
    gui.MoveRect({199, 204, 51, 49}, 201, 50, 1);  // over itself
    CHECK(cPicture().Row(198, 51, 10) == Row{55, 77, 70, 77, 70, 77, 70, 77, 77, 55});
}

TEST_CASE("waveforms lie between the grid and the marker lines, and only in the grid") {
    tScreen screen;
    screen.AddLayer(board::Layer::functions, [](board::WaveformPlane& plane) { plane.Set(40, 219, 35); });
    screen.AddLayer(board::Layer::traces, [](board::WaveformPlane& plane) {
        // Written across the full width, but seen only from 17 to 656, the grid's columns. Channel
        // 2 at 255 becomes entry 214 + 8 * 2 + 7 = 237.
        for (int x = 0; x < 800; x++) plane.Set(x, 219, board::TraceCode(2, 255));
    });
    DrawGraticule();
    // The pattern 0111 is used from its lowest bit and repeats after 4 pixels, counted from the
    // start at 20: 20 to 22 are lit, 23 shows the trace, and so on up to 30.
    screen.gui.SetMarker(0, 219, 30, 20, 92, 0b0111, 4);
    screen.gui.SetMarker(6, 60, 220, 218, 90, 1, 1);
    screen.gui.FillRect({33, 34, 219, 219}, 70, 3, false);
    const cPicture picture;
    CHECK(picture.Row(15, 219, 20) ==
          Row{55, 55, 237, 237, 237, 92, 92, 92, 237, 92, 92, 92, 237, 92, 92, 92, 237, 237, 70, 70});
    CHECK(picture.At(40, 219) == 35);
    CHECK(picture.At(656, 219) == 237);
    CHECK(picture.At(657, 219) == 55);
    CHECK(picture.Row(59, 218, 3) == Row{55, 90, 55});
    CHECK(picture.Row(59, 221, 3) == Row{55, 55, 55});
    CHECK(picture.At(81, 300) == 60);  // the grid's first division
    screen.gui.ClearMarker(6);
    CHECK(cPicture().At(60, 218) == 55);
}

TEST_CASE("a stored trace keeps the waveforms until it is cleared") {
    tScreen screen;
    bool live = true;
    screen.AddLayer(board::Layer::traces, [&](board::WaveformPlane& plane) {
        if (live) plane.Set(100, 30, board::TraceCode(0, 1)), plane.Set(17, 21, board::TraceCode(0, 1));
    });
    cWfmTrace trace;
    REQUIRE(screen.display.SaveWfmsToTrace(trace));
    // A trace keeps the screen's x but counts rows from 21, so row 30 becomes 9 and row 21 becomes
    // 0. Brightness 1 is already enough to be lit.
    CHECK(trace.IsLit(100, 9));
    CHECK(trace.IsLit(17, 0));
    CHECK_FALSE(trace.IsLit(101, 9));
    // With the live layer dark, the lit pixel below can only come from the stored trace, which is
    // drawn in entry 50 instead of the channel's own.
    live = false;
    CHECK(cPicture().At(100, 30) == 55);
    screen.display.DisplayTrace(trace);
    CHECK(cPicture().At(100, 30) == 50);
    CHECK(cPicture().At(101, 30) == 55);
    screen.display.ClearDisplay(false);
    screen.display.ShowTracePlane();
    CHECK(cPicture().At(100, 30) == 55);
}

TEST_CASE("brightness becomes one of eight entries, or a shade of the channel's colour") {
    const struct {
        int code, index;
        Rgb rgb, onWhiteInGrey;
    } cases[] = {
        {77, 77, {255, 50, 40}, {}},
        {4096, 214, {0, 0, 0}, {255, 255, 255}},
        {4351, 221, {255, 255, 0}, {0, 0, 0}},
        {4352, 222, {0, 0, 0}, {255, 255, 255}},
        {4480, 226, {29, 151, 0}, {104, 104, 104}},
        {5119, 245, {255, 0, 132}, {0, 0, 0}},
        {8000, 216, {255, 255, 255}, {}},
    };
    tScreen screen;
    const std::vector<Rgb> colours = screen.gui.GetCodeColours(colourOnBlack);
    for (const auto& c : cases) {
        CAPTURE(c.code);
        const auto code = static_cast<std::uint16_t>(c.code);
        // From 4096 to 5119 each channel has 256 codes and eight entries: 4480 is 4096 + 256 +
        // 128, channel 1 at 128, hence 214 + 8 + 128 / 32 = 226. 8000 lies beyond the four
        // channels and gets 216.
        CHECK(IndexOfCode(code) == c.index);
        CHECK(colours[code] == c.rgb);
        if (c.code >= 4096 && c.code < 5120) CHECK(screen.gui.GetColourRgb(code, greyOnWhite) == c.onWhiteInGrey);
    }
    screen.gui.SetGridIntensity(50);
    CHECK(screen.gui.GetColourRgb(60, currentPalette) == Rgb{127, 127, 127});
    screen.gui.SetAlternateColours(true);
    CHECK(screen.gui.GetColourRgb(4607, 0) == screen.gui.GetColourRgb(colour::math, 0));
    CHECK(screen.gui.LoadPalette(6) == 0);
}

TEST_CASE("a picture of the screen can be turned, printed on white and have a footer") {
    tScreen screen;
    screen.gui.FillRect({0, 0, 0, 0}, 77, 1, false);
    screen.gui.FillRect({799, 799, 479, 479}, 74, 1, false);
    // The snapshots ask for colourOnBlack, yet must show these colours: printing on white takes
    // precedence.
    const Rgb red = screen.gui.GetColourRgb(77, colourOnWhite);
    const Rgb green = screen.gui.GetColourRgb(74, colourOnWhite);
    for (const int bits : {8, 24}) {
        CAPTURE(bits);
        cBitmap bitmap;
        REQUIRE(TakeSnapshot(bitmap, {bits, colourOnBlack, true, false, "model, serial: date"}));
        const int footer = 15 + 8;
        CHECK(bitmap.Height() == 480 + footer);
        // The footer's 23 rows come first, so everything on the screen lies 23 rows further down.
        CHECK(bitmap.GetPixel(0, footer) == red);
        CHECK(bitmap.GetPixel(799, 479 + footer) == green);
        CHECK(bitmap.GetPixel(0, 0) == Rgb{255, 255, 255});
        REQUIRE(TakeSnapshot(bitmap, {bits, colourOnBlack, true, true, "model, serial: date"}));
        CHECK(bitmap.Width() == 480 + footer);
        CHECK(bitmap.Height() == 800);
        // A quarter turn clockwise takes screen (x, y) to (479 - y, x); the footer now fills
        // columns 480 to 502.
        CHECK(bitmap.GetPixel(479, 0) == red);
        CHECK(bitmap.GetPixel(0, 799) == green);

        cBitmap copy;
        REQUIRE(copy.Load(bitmap.Data()));
        CHECK(copy.GetPixel(479, 0) == red);
        // One byte short is refused, and the picture loaded before does not remain valid.
        CHECK_FALSE(copy.Load(bitmap.Data().first(bitmap.Data().size() - 1)));
        CHECK_FALSE(copy.IsValid());
    }
}

TEST_CASE("threads draw at the same time without touching each other's areas") {
    tScreen screen;
    const auto draw = [&](int number) {
        const Rect rect{100 * number, 100 * number + 49, 400, 351};
        for (int i = 0; i < 200; i++) {
            // Each thread fills the whole screen and relies on its own clip; a clip shared between
            // threads would let the colours run into other areas.
            const cClip clip(rect);
            screen.gui.FillRect(kScreen, static_cast<std::uint8_t>(70 + number), 1, false);
        }
    };
    std::vector<std::thread> threads;
    for (int number = 0; number < 4; number++) threads.emplace_back(draw, number);
    // Taken while the threads draw, so the contents are not compared; only the snapshot itself
    // must succeed.
    for (int i = 0; i < 5; i++) cPicture();
    for (std::thread& thread : threads) thread.join();
    const cPicture picture;
    for (int x = 0; x < kScreenWidth; x++) {
        REQUIRE(picture.At(x, 375) == (x < 400 && x % 100 < 50 ? 70 + x / 100 : 55));
        REQUIRE(picture.At(x, 300) == 55);
    }
}

TEST_CASE("the panel's timing and the fade time reach their registers") {
    tScreen screen;
    CHECK(Hoskar().ReadRef(masterAsic, reg::scope_start_pixel) == 6);
    CHECK(Hoskar().ReadRef(slaveAsic, reg::scope_start_pixel) == 2);
    CHECK(Hoskar().ReadRef(masterAsic, reg::lineread_start_pixel) == 958);
    cHoskarDispDvr(kVgaPanel, true).Init();
    CHECK(Hoskar().ReadRef(masterAsic, reg::lineread_start_pixel) == 956);
    cHoskarDispDvr(0).Init();
    CHECK(Hoskar().ReadRef(masterAsic, reg::scope_start_pixel) == 1058);
    const struct {
        double seconds;
        std::uint32_t frames;
    } cases[] = {{1.0, 60}, {273, 16380}, {273.1, 16380}, {-1, 16380}, {0.1, 6}};
    for (const auto& c : cases) {
        // The register counts 60 frames a second, so 0.1 gives 6, with 16380 as the upper limit:
        // 273.1 would be 16386. A negative time gives the longest.
        screen.display.SetPersistenceTime(c.seconds);
        CHECK(Hoskar().ReadRef(slaveAsic, reg::twinkle_fade_persistance) == c.frames);
    }
}
