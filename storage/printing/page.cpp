/*
 * Lays out pictures and text on letter sheets and returns the document as bytes, in PDF,
 * PostScript or PWG raster. cPage keeps the position on the sheet and breaks lines and pages;
 * cPageDrawing does the drawing with cairo, in dots of 300 to the inch counted from the margins. A
 * page goes out when the next one begins, and Finish sends the last. Nothing can be drawn after
 * Finish, since it gives up the drawing context. Errors are kept until then, and an empty document
 * stands for failure.
 */
#include "storage/printing/page.h"

#include <cairo-pdf.h>
#include <cairo-ps.h>
#include <cairo.h>
#include <cups/cups.h>
#include <cups/pwg.h>
#include <cups/raster.h>
#include <fontconfig/fontconfig.h>

#include <algorithm>
#include <numbers>
#include <utility>

#include "runtime/text_utilities.h"

namespace orvista {
namespace {

// Letter paper, 8.5 by 11 inches: 8.5 * 300 = 2550 and 11 * 300 = 3300. The margins of a quarter
// inch leave 2400 by 3150.
constexpr int sheetWidth = 2550, sheetHeight = 3300, margin = 75, dotsPerInch = 300;
constexpr double dotsPerPoint = dotsPerInch / 72.0;
// Nine tenths of the sheet. Below a picture of full height on an upright sheet, 3150 - 2975 = 175
// dots are left, enough for three lines of text.
constexpr int pictureWidth = 2295, pictureHeight = 2970, gapBelowPicture = 5;
constexpr int textHeight = 50, linePitch = textHeight + 2;
constexpr const char* wrappedIndent = "     ";

// The instrument's characters are those of Latin-1.
std::string ToUtf8(std::string_view text) {
    std::string converted;
    for (const char c : text) {
        const auto code = static_cast<unsigned char>(c);
        if (code >= 0x80) {
            // Two bytes for each code from 0x80 on: 0xB5 gives 0xC0 | 2 = 0xC2, then 0x80 | 0x35 =
            // 0xB5.
            converted += static_cast<char>(0xC0 | code >> 6);
            converted += static_cast<char>(0x80 | (code & 0x3F));
        } else if (code >= ' ') {
            // Control characters below the space are dropped, so tabs and carriage returns leave
            // nothing behind.
            converted += c;
        }
    }
    return converted;
}

cairo_status_t AppendToDocument(void* document, const unsigned char* data, unsigned int size) {
    static_cast<std::string*>(document)->append(reinterpret_cast<const char*>(data), size);
    return CAIRO_STATUS_SUCCESS;
}
ssize_t AppendRaster(void* document, unsigned char* data, std::size_t size) {
    AppendToDocument(document, data, static_cast<unsigned>(size));
    // CUPS takes any smaller number for a failed write.
    return static_cast<ssize_t>(size);
}

// Both libraries keep fonts from page to page; at the program's end they give them back.
struct tKeptFonts {
    // Cairo has to let go of its fonts first, as they refer to Fontconfig's data.
    ~tKeptFonts() {
        cairo_debug_reset_static_data();
        FcFini();
    }
};

struct tCairoCloser {
    void operator()(cairo_surface_t* surface) const { cairo_surface_destroy(surface); }
    void operator()(cairo_t* context) const { cairo_destroy(context); }
    void operator()(cups_raster_t* raster) const { cupsRasterClose(raster); }
};
using tSurface = std::unique_ptr<cairo_surface_t, tCairoCloser>;

tSurface SurfaceOf(const cBitmap& picture) {
    tSurface surface(cairo_image_surface_create(CAIRO_FORMAT_RGB24, picture.Width(), picture.Height()));
    unsigned char* const pixels = cairo_image_surface_get_data(surface.get());
    // A surface that couldn't be made has no pixels. The loop below steps three bytes a pixel, so
    // only pictures of 24 bits will do.
    if (!pixels || picture.GetBitsPerPixel() != 24) return nullptr;
    const int stride = cairo_image_surface_get_stride(surface.get());
    for (int y = 0; y < picture.Height(); ++y) {
        // The bytes come as blue, green, red; cairo wants one number with red on top, 0x00RRGGBB.
        const std::uint8_t* from = picture.Row(y);
        auto* to = reinterpret_cast<std::uint32_t*>(pixels + std::ptrdiff_t(y) * stride);
        for (int x = 0; x < picture.Width(); ++x, from += 3)
            to[x] = std::uint32_t(from[2]) << 16 | std::uint32_t(from[1]) << 8 | from[0];
    }
    // Cairo must be told of pixels that were written past it, or it may use what it had before.
    cairo_surface_mark_dirty(surface.get());
    return surface;
}

}  // namespace

tPrintedSize PrintedSizeOf(int width, int height, bool landscape) {
    constexpr double largest = 3, nearlyLeast = 0.75, nearlyMost = 1.25;
    const double mostWidth = landscape ? pictureHeight : pictureWidth,
                 mostHeight = landscape ? pictureWidth : pictureHeight;
    // Upright, 800 by 600 gives the least of 2.87, 4.95 and 3, so it is printed as 2295 by 1721. A
    // picture of 640 by 480 stops at 3 and becomes 1920 by 1440.
    const double scale = std::min({mostWidth / width, mostHeight / height, largest});
    // A picture that nearly fits keeps its own dots instead of being resampled: 2000 by 1500 has
    // the scale 1.15 and stays as it is.
    if (scale >= nearlyLeast && scale <= nearlyMost) return {width, height};
    return {int(width * scale), int(height * scale)};
}

// What the languages have in common is drawn by cairo; the raster is its picture, line by line.
class cPageDrawing {
public:
    cPageDrawing(const tPageKind& kind, bool landscape)
        : mKind(kind), mIsTurned(landscape && kind.language != ePageLanguage::pdf) {
        // Made with the first page and destroyed at the program's end, not with this page.
        static const tKeptFonts keptFonts;
        // A document turns the sheet, a printer has it lie as it always does.
        const bool lies = landscape && !mIsTurned;
        // PDF and PostScript surfaces are measured in points: 2550 dots are 612 of them.
        const double width = (lies ? sheetHeight : sheetWidth) / dotsPerPoint,
                     height = (lies ? sheetWidth : sheetHeight) / dotsPerPoint;
        switch (kind.language) {
            case ePageLanguage::pdf:
                mSurface.reset(cairo_pdf_surface_create_for_stream(AppendToDocument, &mDocument, width, height));
                break;
            case ePageLanguage::postScript:
                mSurface.reset(cairo_ps_surface_create_for_stream(AppendToDocument, &mDocument, width, height));
                break;
            case ePageLanguage::raster:
                // Already in dots, and upright even for landscape, for which the drawing is turned
                // instead.
                mSurface.reset(cairo_image_surface_create(CAIRO_FORMAT_RGB24, sheetWidth, sheetHeight));
                mRaster.reset(cupsRasterOpenIO(AppendRaster, &mDocument, CUPS_RASTER_WRITE_PWG));
                break;
        }
        Width = landscape ? sheetHeight - 2 * margin : sheetWidth - 2 * margin;
        Height = landscape ? sheetWidth - 2 * margin : sheetHeight - 2 * margin;
        mCairo.reset(cairo_create(mSurface.get()));
        // From here on one unit is one dot in all three languages.
        if (kind.language != ePageLanguage::raster) cairo_scale(mCairo.get(), 1 / dotsPerPoint, 1 / dotsPerPoint);
        if (mIsTurned) {
            // The origin goes to the lower left corner; after the quarter turn x runs up the sheet
            // and y to the right. The margins are added after this, so they follow the turned
            // axes.
            cairo_translate(mCairo.get(), 0, sheetHeight);
            cairo_rotate(mCairo.get(), -std::numbers::pi / 2);
        }
        cairo_translate(mCairo.get(), margin, margin);
        cairo_select_font_face(mCairo.get(), "monospace", CAIRO_FONT_SLANT_NORMAL, CAIRO_FONT_WEIGHT_NORMAL);
        cairo_set_font_size(mCairo.get(), textHeight);
        cairo_font_extents(mCairo.get(), &mFont);
        // The first size is only a trial. If ascent and descent make 60 at size 50, the font is
        // set to 2500 / 60 = 41.7, so that a line is 50 high. It is measured again because
        // DrawLine needs the new ascent.
        cairo_set_font_size(mCairo.get(), textHeight * textHeight / (mFont.ascent + mFont.descent));
        cairo_font_extents(mCairo.get(), &mFont);
        Clear();
    }

    int Width = 0, Height = 0;  // between the margins

    bool DrawPicture(const cBitmap& picture, const tPrintedSize& size, int top) {
        const tSurface image = SurfaceOf(picture);
        if (!image) return false;
        cairo_t* const cairo = mCairo.get();
        // Shift, clip and scale are for the picture alone; without the restore they would act on
        // the text after it.
        cairo_save(cairo);
        cairo_translate(cairo, 0, top);
        // The clip is needed because the padding below would otherwise spread the picture's edge
        // colours over the rest of the page.
        cairo_rectangle(cairo, 0, 0, size.width, size.height);
        cairo_clip(cairo);
        cairo_scale(cairo, double(size.width) / picture.Width(), double(size.height) / picture.Height());
        cairo_set_source_surface(cairo, image.get(), 0, 0);
        cairo_pattern_set_extend(cairo_get_source(cairo), CAIRO_EXTEND_PAD);  // no pale edge
        cairo_paint(cairo);
        cairo_restore(cairo);
        return IsSound();
    }

    double WidthOf(const std::string& line) {
        cairo_text_extents_t extents;
        cairo_text_extents(mCairo.get(), ToUtf8(line).c_str(), &extents);
        return extents.x_advance;
    }
    bool DrawLine(const std::string& line, int top) {
        // Cairo places text by its baseline, so the ascent is added to the top of the line.
        cairo_move_to(mCairo.get(), 0, top + mFont.ascent);
        cairo_show_text(mCairo.get(), ToUtf8(line).c_str());
        return IsSound();
    }

    bool EndPage() {
        // The raster has to be written before Clear paints the page white. A failure is
        // remembered, so that Finish gives no document even if later pages succeed.
        if (mRaster && !WriteRaster()) return mHasFailed = true, false;
        cairo_show_page(mCairo.get());
        Clear();
        return IsSound();
    }

    std::string Finish() {
        // The order matters: the context lets go of the surface, finishing the surface writes the
        // rest of a PDF or PostScript document, and closing the raster ends its stream. Only then
        // is mDocument complete.
        mCairo.reset();
        cairo_surface_finish(mSurface.get());
        mRaster.reset();
        const bool isSound = !mHasFailed && cairo_surface_status(mSurface.get()) == CAIRO_STATUS_SUCCESS;
        return isSound ? std::move(mDocument) : std::string();
    }

private:
    // An error stays in the cairo context, and later drawing does nothing, so asking after a group
    // of calls is enough.
    bool IsSound() const { return !mHasFailed && cairo_status(mCairo.get()) == CAIRO_STATUS_SUCCESS; }

    void Clear() {
        // A new image is black, and after a page it still holds the old one. The other languages
        // begin each page blank.
        if (mKind.language == ePageLanguage::raster) {
            cairo_set_source_rgb(mCairo.get(), 1, 1, 1);
            cairo_paint(mCairo.get());
        }
        cairo_set_source_rgb(mCairo.get(), 0, 0, 0);
    }

    bool WriteRaster() {
        cups_page_header2_t header;
        const char* const type = mKind.hasColour ? "srgb_8" : "sgray_8";
        // Fills in the width, height and bytes of a line that the loops below go by: 2550 by 3300,
        // with 7650 bytes in colour or 2550 in grey.
        if (!cupsRasterInitPWGHeader(&header, pwgMediaForPWG("na_letter_8.5x11in"), type, dotsPerInch, dotsPerInch,
                                     "one-sided", "normal") ||
            !cupsRasterWriteHeader2(mRaster.get(), &header))
            return false;
        // Cairo may still hold back drawing; the pixels are read directly after this.
        cairo_surface_flush(mSurface.get());
        const unsigned char* const pixels = cairo_image_surface_get_data(mSurface.get());
        const int stride = cairo_image_surface_get_stride(mSurface.get());
        std::vector<unsigned char> line(header.cupsBytesPerLine);
        for (unsigned y = 0; y < header.cupsHeight; ++y) {
            const auto* from = reinterpret_cast<const std::uint32_t*>(pixels + std::ptrdiff_t(y) * stride);
            unsigned char* to = line.data();
            for (unsigned x = 0; x < header.cupsWidth; ++x) {
                const unsigned red = from[x] >> 16 & 255, green = from[x] >> 8 & 255, blue = from[x] & 255;
                // The grey weights add up to 1000, and the 500 rounds: white stays 255, and pure
                // red gives 76745 / 1000 = 76.
                if (mKind.hasColour) {
                    *to++ = static_cast<unsigned char>(red);
                    *to++ = static_cast<unsigned char>(green);
                    *to++ = static_cast<unsigned char>(blue);
                } else {
                    *to++ = static_cast<unsigned char>((299 * red + 587 * green + 114 * blue + 500) / 1000);
                }
            }
            if (cupsRasterWritePixels(mRaster.get(), line.data(), unsigned(line.size())) != line.size()) return false;
        }
        return true;
    }

    const tPageKind mKind;
    const bool mIsTurned;
    // Stands before the surface and the raster, so it is destroyed after them: they may still
    // write into it while they close.
    std::string mDocument;
    tSurface mSurface;
    std::unique_ptr<cups_raster_t, tCairoCloser> mRaster;
    std::unique_ptr<cairo_t, tCairoCloser> mCairo;
    cairo_font_extents_t mFont{};
    bool mHasFailed = false;
};

cPage::cPage(const tPageKind& kind, bool landscape) : mDrawing(std::make_unique<cPageDrawing>(kind, landscape)) {}
// Defined here, where cPageDrawing is complete, as deleting it requires.
cPage::~cPage() = default;

bool cPage::PrintPicture(const cBitmap& picture) {
    if (!picture.IsValid()) return false;
    // The sheet's direction is read from the drawing area, which is wider than high only in
    // landscape.
    const tPrintedSize size = PrintedSizeOf(picture.Width(), picture.Height(), mDrawing->Width > mDrawing->Height);
    const bool isDrawn = mDrawing->DrawPicture(picture, size, mPosition);
    mPosition += size.height + gapBelowPicture;
    return isDrawn;
}

bool cPage::PrintText(std::string_view text) {
    // Otherwise the line end that closes the text would print one more, empty line.
    if (text.ends_with('\n')) text.remove_suffix(1);
    bool isPrinted = true;
    for (const std::string& line : SplitFields(text, "\n"))
        isPrinted = mDrawing->WidthOf(line) > mDrawing->Width ? PrintWrapped(line) : PrintLine(line);
    return isPrinted;
}

bool cPage::PrintLine(const std::string& line) {
    // The gap below the last line needn't fit: an upright page takes 60 lines, the last from 3068
    // to 3118 of 3150.
    if (mPosition + textHeight > mDrawing->Height && !NewPage()) return false;
    const bool isPrinted = mDrawing->DrawLine(line, mPosition);
    mPosition += linePitch;
    return isPrinted;
}

bool cPage::PrintWrapped(const std::string& line) {
    constexpr std::string_view separator = ", ";
    std::string collected;
    for (std::size_t from = 0; from < line.size();) {
        const std::size_t at = line.find(separator, from);
        // The separator stays with the piece before it, so a broken line ends in a comma and the
        // next starts with the indent.
        const std::size_t end = at == line.npos ? line.size() : at + separator.size();
        const std::string piece = line.substr(from, end - from);
        from = end;
        // A first piece is taken even when it is too wide by itself, so no empty line is printed.
        // Pieces are never split.
        if (!collected.empty() && mDrawing->WidthOf(collected + piece) > mDrawing->Width) {
            if (!PrintLine(collected)) return false;
            collected = wrappedIndent;
        }
        collected += piece;
    }
    return PrintLine(collected);
}

bool cPage::NewPage() {
    // An empty page isn't sent. Together with the check in Finish this keeps blank sheets out of
    // the document.
    if (mPosition < 1) return false;
    mPosition = 0;
    return mDrawing->EndPage();
}

std::string cPage::Finish() {
    if (mPosition > 0 && !NewPage()) return {};
    return mDrawing->Finish();
}

}  // namespace orvista
