/*
 * Recognises a start picture by its name, and stores it as an 8-bit bitmap in the colours of the
 * built-in palette, or deletes the stored one. TakeStartPicture reads the file into a tPicture,
 * through ReadBmp or ReadPng, and Store looks up the nearest palette entry for each pixel. A
 * reader that fails returns a picture without pixels, which Store refuses before it writes
 * anything.
 */
#include "storage/start_picture.h"

#include <png.h>

#include <algorithm>
#include <array>

#include "hardware/screen/bitmap.h"
#include "hardware/screen/palettes.h"
#include "hardware/screen/start_picture_file.h"
#include "runtime/file_system.h"
#include "runtime/path_names.h"
#include "runtime/text_utilities.h"
#include "settings/preferences/preference_controls.h"

namespace orvista {
namespace {

constexpr std::size_t largestFile = 4 << 20;

struct tPicture {
    int width = 0, height = 0;
    std::vector<Rgb> pixels{};  // top line first
};

// In 64 bits, because PNG sizes are unsigned 32-bit numbers that could turn negative as int.
bool IsOnScreen(std::int64_t width, std::int64_t height) {
    return width > 0 && height > 0 && width <= kScreenWidth && height <= kScreenHeight;
}

tPicture ReadBmp(const std::string& file) {
    cBitmap bitmap;
    if (!bitmap.Load({reinterpret_cast<const std::uint8_t*>(file.data()), file.size()})) return {};
    if (!IsOnScreen(bitmap.Width(), bitmap.Height())) return {};
    tPicture picture{bitmap.Width(), bitmap.Height()};
    for (int y = 0; y < picture.height; ++y)
        for (int x = 0; x < picture.width; ++x) picture.pixels.push_back(bitmap.GetPixel(x, y));
    return picture;
}

tPicture ReadPng(const std::string& file) {
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    // Reads no more than the header, so the size is checked before memory is taken for the pixels.
    if (!png_image_begin_read_from_memory(&image, file.data(), file.size())) return {};
    tPicture picture;
    if (IsOnScreen(image.width, image.height)) {
        image.format = PNG_FORMAT_RGB;
        picture = {int(image.width), int(image.height), std::vector<Rgb>(std::size_t{image.width} * image.height)};
        static_assert(sizeof(Rgb) == 3);
        // The pixels have no alpha, so transparent parts are laid on black.
        const png_color black{};
        // With a row stride of 0 the lines follow each other without gaps, top line first,
        // straight into the vector; hence the check that Rgb has three bytes.
        if (!png_image_finish_read(&image, &black, picture.pixels.data(), 0, nullptr)) picture = {};
    }
    png_image_free(&image);
    return picture;
}

// The entry that comes nearest to each of 32768 colours, found when it is asked for first.
class cNearest {
public:
    std::uint8_t operator()(Rgb colour) {
        // Five bits of each colour make the index: 200, 100, 50 become 25, 12, 6, and 25 * 1024 +
        // 12 * 32 + 6 = 25990.
        std::uint8_t& known = mKnown[std::size_t(colour.red >> 3 << 10 | colour.green >> 3 << 5 | colour.blue >> 3)];
        // `none` marks a cell not yet asked for; Find passes over that entry. The first colour
        // that falls into a cell decides for all 512 that share it.
        if (known == colour::none) known = Find(colour);
        return known;
    }

private:
    // Those that don't show as they are have no place in a picture.
    static bool IsPlain(int entry) {
        return entry != colour::none && entry != colour::transparent && entry != colour::graticule &&
               entry != colour::grid;
    }
    std::uint8_t Find(Rgb colour) const {
        // More than the greatest distance, 3 * 255 * 255 = 195075, so the first plain entry is
        // always taken. Of equally near ones the lowest stays.
        int nearest = colour::background, least = 1 << 20;
        for (int entry = 0; entry < int(mPalette.size()); ++entry) {
            const Rgb other = mPalette[std::size_t(entry)];
            const int red = other.red - colour.red, green = other.green - colour.green, blue = other.blue - colour.blue;
            const int distance = red * red + green * green + blue * blue;
            if (distance < least && IsPlain(entry)) least = distance, nearest = entry;
        }
        return std::uint8_t(nearest);
    }

    // Must be the palette that Store gives the bitmap, or the indices would show other colours.
    const tPalette mPalette = BuiltInPalette(colourOnBlack);
    std::vector<std::uint8_t> mKnown = std::vector<std::uint8_t>(1 << 15, colour::none);
};

bool Store(const tPicture& picture) {
    cBitmap stored;
    if (picture.pixels.empty() || !stored.Create(picture.width, picture.height, 8)) return false;
    stored.SetPalette(BuiltInPalette(colourOnBlack));
    cNearest nearest;
    std::vector<std::uint8_t> row(std::size_t(picture.width));
    for (int y = 0; y < picture.height; ++y) {
        const auto first = picture.pixels.begin() + std::ptrdiff_t{y} * picture.width;
        std::transform(first, first + picture.width, row.begin(), [&](Rgb colour) { return nearest(colour); });
        stored.SetIndexRow(y, row);
    }
    return WriteWholeFile(startPictureFile,
                          {reinterpret_cast<const char*>(stored.Data().data()), stored.Data().size()});
}

// Counts just while there is a stored picture to delete.
bool IsRemoval(const std::string& path) {
    return StrCaseCmp(GetBaseName(path), "splashscreenremove") == 0 && FileExists(startPictureFile);
}

}  // namespace

bool IsStartPicture(const std::string& path) {
    constexpr const char* kinds[] = {"bmp", "png", "gif", "jpg"};
    const bool isPicture = std::ranges::any_of(kinds, [&](const char* kind) { return HasExtension(path, kind); });
    const bool isNamed = isPicture && StrCaseCmp(GetBaseName(path), "splashscreen") == 0;
    // A removal doesn't depend on the preference, so a picture can be taken away after such
    // pictures have been switched off.
    return IsRemoval(path) || (isNamed && ctrl::CustomSplashScreenEnable == eState::on);
}

bool TakeStartPicture(const std::string& path) {
    if (IsRemoval(path)) return DeletePath(startPictureFile);
    const auto file = ReadWholeFile(path, largestFile);
    // The content decides, not the extension: a PNG named .bmp is read as well. What doesn't begin
    // with "BM" must pass as a PNG.
    return file && Store(file->starts_with("BM") ? ReadBmp(*file) : ReadPng(*file));
}

}  // namespace orvista
