#include "hardware/screen/text_drawing.h"

#include <algorithm>
#include <array>
#include <cstdlib>

#include "hardware/screen/drawing.h"

namespace orvista {
namespace {

constexpr char kEscape = '\x1b';
constexpr int kEllipsis = 0x9F;  // in fonts 1 and 2

bool IsDoubleByte(int font) {
    return font >= kFirstLanguageFont;
}

// Walks a text sign by sign and follows its font changes.
class cTextScanner {
public:
    cTextScanner(std::string_view text, int font) : mText(text), mBase(font), mFont(font) {}

    // Goes to the next sign; false at the text's end.
    bool Next() {
        while (mAt < mText.size() && mText[mAt] != '\0') {
            mStart = mAt;
            if (mText[mAt] == kEscape) {
                if (Escape()) return true;
            } else {
                return Plain();
            }
        }
        mStart = mAt;
        return false;
    }

    int Code() const { return mCode; }
    int Font() const { return mCodeFont; }
    std::size_t Start() const { return mStart; }  // of the sign in the text
    std::size_t end() const { return mAt; }
    int Widest() const { return mHighest; }  // font height seen so far

private:
    std::uint8_t Byte(std::size_t at) const { return static_cast<std::uint8_t>(mText[at]); }

    bool Plain() {
        mCodeFont = mFont;
        mCode = Byte(mAt++);
        if (!IsDoubleByte(mFont)) return true;
        if (mCode < 0x80) {
            mCodeFont = 0;
        } else if (mAt < mText.size()) {
            mCode = mCode << 8 | Byte(mAt++);
        }
        return true;
    }

    // True when the escape code itself gives a sign.
    bool Escape() {
        const char kind = mAt + 1 < mText.size() ? mText[mAt + 1] : '\0';
        if (kind == '\0') {
            mText = mText.substr(0, mAt);
            return false;
        }
        mAt += 2;
        if (kind == 'f' || kind == 'h') {
            if (mAt >= mText.size()) return false;
            if (kind == 'f') {
                Change(mText[mAt++]);
                return false;
            }
            mCodeFont = 0;
            mCode = Byte(mAt++);
            return true;
        }
        if (kind == 'M' || kind == 'P' || kind == 'V') {
            while (mAt < mText.size() && mText[mAt] >= '0' && mText[mAt] <= '9') mAt++;
            mAt = std::min(mAt + 1, mText.size());
        }
        return false;
    }

    void Change(char letter) {
        const int font = FontFromLetter(letter);
        if (font != kNoFont) {
            // Deeper changes than the stack holds are counted, so that their ends match, but not followed.
            if (mDepth < mPushed.size()) {
                mPushed[mDepth] = mFont;
                mFont = font;
            }
            mDepth++;
        } else if (mDepth == 0) {
            mFont = mBase;
        } else if (--mDepth < mPushed.size()) {
            mFont = mPushed[mDepth];
        }
        mHighest = std::max(mHighest, GetFontHeight(mFont));
    }

    std::string_view mText;
    std::size_t mAt = 0;
    std::size_t mStart = 0;
    std::size_t mDepth = 0;
    std::array<int, 10> mPushed{};
    int mBase;
    int mFont;
    int mCode = 0;
    int mCodeFont = 0;
    int mHighest = GetFontHeight(mBase);
};

bool IsFont(int font) {
    return font >= 0 && font < kFonts;
}

tMonoImage Picture(const tSign& sign) {
    return {sign.font.bits + sign.glyph.offset, sign.glyph.width, sign.glyph.height};
}

// The font changes of a text, without anything else.
std::string FontChanges(std::string_view text) {
    std::string changes;
    for (std::size_t at = 0; at + 2 < text.size(); at++) {
        if (text[at] != kEscape) continue;
        if (text[at + 1] == '\0') break;
        if (text[at + 1] == 'f') changes += text.substr(at, 3);
        at += text[at + 1] == 'f' || text[at + 1] == 'h' ? 2 : 1;
    }
    return changes;
}

}  // namespace

int GetFontHeight(int font) {
    return GetFont(font).height;
}
int GetCharWidth(int code, int font) {
    return GetSign(code, font).glyph.advance;
}
int GetCharBitmapWidth(int code, int font) {
    return GetSign(code, font).glyph.width;
}
int GetCharBitmapHeight(int code, int font) {
    return GetSign(code, font).glyph.height;
}

int DrawChar(int code, std::uint8_t colour, std::uint8_t background, int x, int y, int font, int plane) {
    const tSign sign = GetSign(code, font);
    const tGlyph& glyph = sign.glyph;
    if (glyph.advance <= 0) return x;
    const Rect cell{x, x + glyph.advance - 1, y, y - sign.font.height + 1};
    const int top = y + sign.font.baseline - glyph.height - glyph.up + 1;
    GuiDvr().DrawMonoImage(Picture(sign), colour, background, cell, x + glyph.left - sign.font.bias, top, plane);
    return x + glyph.advance;
}

int DrawSymbol(int code, std::uint8_t colour, std::uint8_t background, int x, int y, int font, int plane) {
    const tSign sign = GetSign(code, font);
    const int top = y - sign.glyph.height + 1;
    GuiDvr().DrawMonoImage(Picture(sign), colour, background, {x, x + sign.glyph.width - 1, y, top}, x, top, plane);
    return x + sign.glyph.width;
}

int DrawText(std::string_view text, std::uint8_t colour, std::uint8_t background, int x, int y, int font, int plane) {
    if (!IsFont(font)) return x;
    for (cTextScanner scan(text, font); scan.Next();) {
        x = DrawChar(scan.Code(), colour, background, x, y, scan.Font(), plane);
    }
    return x;
}

int GetTextWidth(int font, std::string_view text) {
    int width = 0;
    if (!IsFont(font)) return width;
    for (cTextScanner scan(text, font); scan.Next();) width += GetCharWidth(scan.Code(), scan.Font());
    return width;
}

int DrawTextInRect(std::string_view text, const Rect& rect, const tTextPlace& place, std::uint8_t colour,
                   std::uint8_t background, int font, int plane) {
    const int width = GetTextWidth(font, text);
    const int height = GetFontHeight(font);
    const int insetX = place.insetX ? GetFrameCornerWidth(place.frameStyle) : 0;
    const int insetY = place.insetY ? GetFrameCornerHeight(place.frameStyle) : 0;

    int x = rect.left + insetX;
    if (place.across == Align::centre) x = ((rect.left + rect.right) >> 1) - (width >> 1);
    if (place.across == Align::end) x = rect.right - insetX - width + 1;
    if (place.across == Align::given) x = place.x;
    if (place.across == Align::startFrom) x = rect.left + std::max(insetX, place.x);

    int y = rect.bottom - insetY;
    if (place.down == Align::start) y = rect.top + insetY + height - 1;
    if (place.down == Align::centre) y = ((rect.top + rect.bottom) >> 1) + (height >> 1);
    if (place.down == Align::given) y = place.y;
    if (place.down == Align::startFrom) y = rect.top + std::max(insetY, place.y) + height - 1;

    const bool free = place.across == Align::given || place.down == Align::given;
    if (free || rect.Contains(Rect{x, x + width - 1, y, y - height + 1})) {
        return DrawText(text, colour, background, x, y, font, plane);
    }
    const cClip clip(rect);
    return DrawText(text, colour, background, x, y, font, plane);
}

int FitTextToWidth(std::string& text, int font, int maximumWidth, int minimumCharacters) {
    const int fullWidth = GetTextWidth(font, text);
    if (fullWidth <= maximumWidth) return fullWidth;
    const int ellipsisFont = font == 1 ? 1 : 2;
    const std::string ellipsis = FontEscape(ellipsisFont) + static_cast<char>(kEllipsis) +
                                 "\x1b"
                                 "fd";
    const int ellipsisWidth = GetCharWidth(kEllipsis, ellipsisFont);
    if (ellipsisWidth >= maximumWidth && minimumCharacters <= 0) {
        text = ellipsisWidth == maximumWidth ? ellipsis : std::string();
        return text.empty() ? 0 : ellipsisWidth;
    }

    int width = ellipsisWidth;
    int kept = 0;
    std::size_t cut = 0;
    for (cTextScanner scan(text, font); scan.Next(); kept++) {
        const int wider = width + GetCharWidth(scan.Code(), scan.Font());
        cut = scan.Start();
        if (wider > maximumWidth && kept >= minimumCharacters) break;
        width = wider;
        cut = scan.end();
    }
    if (cut >= text.size()) return width - ellipsisWidth;  // the characters asked for are all that there are
    // Font changes behind the cut stay, so that each one still finds its end.
    text = text.substr(0, cut) + ellipsis + FontChanges(std::string_view(text).substr(cut));
    return width;
}

void FillRect(const Rect& rect, std::uint8_t colour, int plane) {
    GuiDvr().FillRect(rect, colour, plane);
}

void DrawLine(int x1, int y1, int x2, int y2, std::uint8_t colour, int plane) {
    x1 = std::max(x1, 0);
    y1 = std::max(y1, 0);
    x2 = std::max(x2, 0);
    y2 = std::max(y2, 0);
    cGuiDvr& gui = GuiDvr();
    if (y1 == y2) return gui.DrawHLine(std::min(x1, x2), std::max(x1, x2), y1, colour, plane);
    if (x1 == x2) return gui.DrawVLine(x1, std::max(y1, y2), std::min(y1, y2), colour, plane);

    const int dx = std::abs(x2 - x1);
    const int dy = std::abs(y2 - y1);
    const int stepX = x1 < x2 ? 1 : -1;
    const int stepY = y1 < y2 ? 1 : -1;
    for (int error = dx - dy;;) {
        gui.DrawPixel(x1, y1, colour, plane);
        if (x1 == x2 && y1 == y2) return;
        const int twice = 2 * error;
        if (twice > -dy) {
            error -= dy;
            x1 += stepX;
        }
        if (twice < dx) {
            error += dx;
            y1 += stepY;
        }
    }
}

}  // namespace orvista
