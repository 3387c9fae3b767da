/*
 * Compares pictures of the screen with the screen itself, byte by byte for bitmaps and, for PNG,
 * after decoding with libpng. The instrument is stopped first, because a moving trace would make
 * two pictures differ. The same count of differences runs through all steps and must stay zero to
 * the end.
 */
#include <png.h>

#include <atomic>
#include <cstring>
#include <thread>

#include <doctest/doctest.h>

#include "hardware/screen/screen_snapshot.h"
#include "settings/timebase/timebase_controls.h"
#include "storage/screen_image.h"
#include "tests/ui/running_instrument.h"

using namespace orvista;

namespace {

// Unpacks a PNG from memory into packed rows of RGB, three bytes a pixel. The version has to be
// set before the header is read, and the wanted format after it, since reading the header fills in
// the file's own.
std::vector<Rgb> Decode(const std::string& file) {
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    REQUIRE(png_image_begin_read_from_memory(&image, file.data(), file.size()));
    CHECK(image.width == 800);
    CHECK(image.height == 480);
    image.format = PNG_FORMAT_RGB;
    std::vector<Rgb> pixels(std::size_t{image.width} * image.height);
    REQUIRE(png_image_finish_read(&image, nullptr, pixels.data(), 0, nullptr));
    return pixels;
}

}  // namespace

TEST_CASE("pictures of the screen hold what it shows") {
    tRunningInstrument instrument;
    instrument.Act([] {
        ctrl::runMode.Set(eRunMode::stopped);
        ctrl::ResolveChanges(false);
    });
    Os::Sleep(std::chrono::milliseconds(200));  // the last trace is drawn

    std::vector<std::uint8_t> shown(800 * 480);
    REQUIRE(TakeSnapshot(shown));
    cBitmap bitmap;
    const std::string file = GetScreenImage({.format = eImageFormat::bitmap8});
    REQUIRE(bitmap.Load(std::span(reinterpret_cast<const std::uint8_t*>(file.data()), file.size())));
    int different = 0;
    for (int y = 0; y < 480; ++y) different += std::memcmp(bitmap.Row(y), &shown[std::size_t(800 * y)], 800) != 0;
    CHECK(different == 0);

    // A viewer that polls the screen doesn't get between a picture's lines.
    std::atomic<bool> polls = true;
    std::thread viewer([&] {
        std::vector<std::uint8_t> seen(800 * 480);
        while (polls && TakeSnapshot(seen)) Os::Sleep(std::chrono::milliseconds(1));
    });
    // Every picture must equal the first one while the other thread takes snapshots.
    for (int i = 0; i < 100; ++i) different += GetScreenImage({.format = eImageFormat::bitmap8}) != file;
    // The flag has to fall before the join, or the thread would go on polling and the join never
    // return.
    polls = false;
    viewer.join();
    CHECK(different == 0);

    for (const bool onWhite : {false, true}) {
        const tImageChoice choice{.format = eImageFormat::png, .palette = ePalette::grey, .onWhite = onWhite};
        REQUIRE(CaptureScreen(bitmap, choice));
        const std::vector<Rgb> pixels = Decode(EncodeImage(bitmap, eImageFormat::png));
        for (int y = 0; y < 480; ++y)
            for (int x = 0; x < 800; ++x) different += pixels[std::size_t(800 * y + x)] != bitmap.GetPixel(x, y);
        CHECK(different == 0);
        // The first pixel is background, so its brightness tells whether the choice took effect.
        CHECK((pixels[0].red > 128) == onWhite);
    }
    CHECK(EncodeImage(cBitmap(), eImageFormat::png).empty());
}
