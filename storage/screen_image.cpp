/*
 * Takes the screen into a bitmap and turns the bitmap into the bytes of a picture file.
 * GetScreenImage does both at once; a caller that wants to convert later calls CaptureScreen and
 * then EncodeImage. Both steps need the same format: the first picks the depth by it, and the PNG
 * encoder takes nothing but 24 bits. A failure comes out as false or as an empty string.
 */
#include "storage/screen_image.h"

#include <png.h>

#include <csetjmp>

#include "hardware/screen/plots.h"
#include "hardware/screen/screen_snapshot.h"
#include "runtime/debug_output.h"
#include "runtime/hooks/hooks.h"
#include "settings/acquisition/apply_and_wait.h"

namespace orvista {
namespace {

constexpr int fastCompression = 1;

void AppendToText(png_structp writer, png_bytep data, png_size_t size) {
    static_cast<std::string*>(png_get_io_ptr(writer))->append(reinterpret_cast<const char*>(data), size);
}

[[noreturn]] void GiveUp(png_structp writer, png_const_charp message) {
    DebugPrintf("PNG: %s\n", message);
    png_longjmp(writer, 1);
}

// Returns, unlike GiveUp, so the encoding goes on after a warning.
void Warn(png_structp, png_const_charp message) {
    DebugPrintf("PNG: %s\n", message);
}

// libpng leaves by longjmp when it fails, so nothing here may need a destructor.
bool WritePng(png_structp writer, png_infop info, const cBitmap& bitmap, std::string& file) {
    // GiveUp's jump lands here with 1. It has to stand before the first libpng call that can fail.
    if (setjmp(png_jmpbuf(writer))) return false;
    png_set_write_fn(writer, &file, AppendToText, nullptr);
    png_set_IHDR(writer, info, static_cast<png_uint_32>(bitmap.Width()), static_cast<png_uint_32>(bitmap.Height()), 8,
                 PNG_COLOR_TYPE_RGB, PNG_INTERLACE_NONE, PNG_COMPRESSION_TYPE_DEFAULT, PNG_FILTER_TYPE_DEFAULT);
    png_set_compression_level(writer, fastCompression);
    // Stores each byte as its difference from the one above, so lines that repeat become zeros and
    // shrink well even at the fastest level.
    png_set_filter(writer, PNG_FILTER_TYPE_BASE, PNG_FILTER_UP);
    png_write_info(writer, info);
    // The bitmap's rows hold blue first, while PNG wants red first.
    png_set_bgr(writer);
    for (int y = 0; y < bitmap.Height(); ++y) png_write_row(writer, bitmap.Row(y));
    png_write_end(writer, nullptr);
    return true;
}

std::string EncodePng(const cBitmap& bitmap) {
    std::string file;
    file.reserve(bitmap.Data().size() / 2);
    png_structp writer = png_create_write_struct(PNG_LIBPNG_VER_STRING, nullptr, GiveUp, Warn);
    png_infop info = writer ? png_create_info_struct(writer) : nullptr;
    const bool isWritten = info && WritePng(writer, info, bitmap, file);
    png_destroy_write_struct(&writer, &info);
    // After a failure the string may hold the beginning of a file.
    if (!isWritten) file.clear();
    return file;
}

}  // namespace

bool CaptureScreen(cBitmap& bitmap, const tImageChoice& choice) {
    // A wait in vain doesn't stop the capture; the picture is then taken without the last record.
    if (choice.mayWait && !ctrl::AwaitPicture()) PlotDriver().HideLastRecord();
    hooks::beforePicture();
    return TakeSnapshot(bitmap, {.bitsPerPixel = choice.format == eImageFormat::bitmap8 ? 8 : 24,
                                 .palette = static_cast<int>(choice.palette),
                                 .onWhite = choice.onWhite});
}

std::string EncodeImage(const cBitmap& bitmap, eImageFormat format) {
    if (!bitmap.IsValid()) return {};
    if (format == eImageFormat::png) return bitmap.GetBitsPerPixel() == 24 ? EncodePng(bitmap) : std::string();
    return {bitmap.Data().begin(), bitmap.Data().end()};
}

std::string GetScreenImage(const tImageChoice& choice) {
    cBitmap bitmap;
    return CaptureScreen(bitmap, choice) ? EncodeImage(bitmap, choice.format) : std::string();
}

}  // namespace orvista
