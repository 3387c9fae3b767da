/*
 * Builds the grid behind the waveforms as a picture of one bit a pixel and draws it on request.
 * The constructor picks the lines, ticks and labels for the graticule's type, and all of them end
 * in Light, which sets single bits. SetGraticule replaces the shared picture when the settings
 * differ, and DrawGraticule paints a strip of the current one. A picture isn't changed once it is
 * shared, so a drawing thread can go on using an old one.
 */
#include "hardware/screen/graticule_image.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <mutex>
#include <string>

#include "hardware/screen/fonts.h"

namespace orvista {
namespace {

constexpr int kWidth = kGraticule.Width();
constexpr int kHeight = kGraticule.Height();
constexpr int kColumns = 64;  // a division
constexpr int kRows = 50;
constexpr int kCentreRow = 198;  // of the level in the middle
constexpr int kCentreColumn = kWidth / 2;
constexpr int kVideoRow = kCentreRow - kRows / 4;  // of 40 IRE, so that the video signal's whole range is in the grid
constexpr int kLabelFont = 0;

std::string Hertz(double frequency) {
    // Rounding the exponent absorbs small errors in a decade reached by repeated multiplication.
    // 10000 gives exponent 4, unit 1 and "10kHz"; from 1000 GHz on the unit stays GHz.
    const int exponent = static_cast<int>(std::lround(std::log10(frequency)));
    static constexpr const char* kUnits[] = {"Hz", "kHz", "MHz", "GHz"};
    const int unit = std::clamp(exponent / 3, 0, 3);
    return std::to_string(std::lround(frequency / std::pow(1000, unit))) + kUnits[unit];
}

}  // namespace

cGraticuleImage::cGraticuleImage(const tGraticule& graticule) : mWords((kWidth * kHeight + 31) / 32) {
    for (const int y : {0, kHeight - 1}) LyingLine(y);
    for (const int x : {0, kWidth - 1}) StandingLine(x);
    // Halves count for the full type only; other types ignore the setting.
    if (graticule.halves && graticule.type == eGraticule::full) {
        Halves();
        return;
    }
    const bool isVideo = graticule.type == eGraticule::millivolts || graticule.type == eGraticule::ire;
    const int row = isVideo ? kVideoRow : kCentreRow;
    // Starts at the topmost line that is in step with the reference row: 198 gives 48, 98, 148 and
    // so on, the video row 186 gives 36, 86, 136.
    for (int y = row % kRows; y < kHeight; y += kRows) LyingLine(y);
    if (graticule.type == eGraticule::logFrequency) {
        LogarithmicLines(graticule);
        return;
    }
    for (int x = kColumns; x < kWidth; x += kColumns) StandingLine(x);
    Ticks(row, isVideo ? kWidth - kColumns : kWidth);  // the labels stand in the last division
    if (graticule.type == eGraticule::millivolts) LabelLines(140, "mV");
    if (graticule.type == eGraticule::ire) LabelLines(20, "IRE");
}

tMonoImage cGraticuleImage::Image() const {
    return {mWords.data(), kWidth, kHeight};
}

void cGraticuleImage::Light(int x, int y) {
    // Points outside are dropped, so ticks and labels may reach over the border without checks of
    // their own.
    if (x < 0 || y < 0 || x >= kWidth || y >= kHeight) return;
    const int bit = y * kWidth + x;
    // The highest bit is the leftmost pixel, and rows follow each other without padding: bit 33 is
    // 0x40000000 in word 1.
    mWords[bit / 32] |= 0x80000000u >> bit % 32;
}

void cGraticuleImage::LyingLine(int y, int step) {
    for (int x = 0; x < kWidth; x += step) Light(x, y);
}

void cGraticuleImage::StandingLine(int x, int step) {
    for (int y = 0; y < kHeight; y += step) Light(x, y);
}

// Fifths of a division on the lines through the centre.
void cGraticuleImage::Ticks(int row, int end) {
    for (int fifth = 1; fifth * kColumns / 5 < end; fifth++) {
        // Multiplying before dividing keeps the rounding from adding up: ticks fall on 12, 25, 38,
        // 51 and then exactly on the division line at 64.
        const int x = fifth * kColumns / 5;
        for (int y = row - 3; y <= row + 3; y++) Light(x, y);
    }
    for (int y = row % (kRows / 5); y < kHeight; y += kRows / 5) {
        for (int x = kCentreColumn - 3; x <= kCentreColumn + 3; x++) Light(x, y);
    }
}

// Each as many divisions as the whole grid, half as high.
void cGraticuleImage::Halves() {
    constexpr int border = kCentreRow + 1, rows = kRows / 2;
    for (int x = kColumns; x < kWidth; x += kColumns) StandingLine(x);
    for (const int centre : {border - 4 * rows, border + 4 * rows}) {
        for (int line = -3; line <= 3; line++) LyingLine(centre + line * rows);
        for (int x = kColumns / 5; x < kWidth; x += kColumns / 5) {
            for (int y = centre - 2; y <= centre + 2; y++) Light(x, y);
        }
    }
    for (const int y : {border - 1, border, border + 1}) LyingLine(y);
}

void cGraticuleImage::Label(const char* text, int right, int y) {
    const std::string label = text;
    int x = right;
    // The text ends at `right`, so its whole width is taken off first to find where the pen
    // starts.
    for (const char c : label) x -= GetSign(c, kLabelFont).glyph.advance;
    for (const char c : label) {
        const tSign sign = GetSign(c, kLabelFont);
        const tGlyph& glyph = sign.glyph;
        // y is the line's lowest row. With baseline -3, up 0 and height 9, y = 100 puts the
        // picture on rows 89 to 97.
        const int top = y + sign.font.baseline - glyph.height - glyph.up + 1;
        // A glyph without a picture has no bits, so the loop doesn't run and nothing is divided by
        // its zero width.
        for (int bit = 0; bit < glyph.width * glyph.height; bit++) {
            const bool lit = sign.font.bits[glyph.offset + bit / 32] >> (31 - bit % 32) & 1;
            if (lit) Light(x + glyph.left + bit % glyph.width, top + bit / glyph.width);
        }
        x += glyph.advance;
    }
}

// From -2 steps, a synchronising pulse, to 5, white.
void cGraticuleImage::LabelLines(int step, const char* unit) {
    for (int line = -2; line <= 5; line++) {
        const std::string label = std::to_string(line * step) + (line == 5 ? std::string(" ") + unit : std::string());
        Label(label.c_str(), kWidth - 6, kVideoRow - (line - 2) * kRows - 1);
    }
}

void cGraticuleImage::LogarithmicLines(const tGraticule& graticule) {
    const double decades = std::log10(graticule.endHz / graticule.startHz);
    // Written as a negation so that NaN is refused too. The limit of 20 decades bounds the loop
    // below.
    if (!(graticule.startHz > 0 && decades > 0 && decades < 20)) return;
    // Begins at the power of ten at or below the start. From 20 Hz to 20 kHz that is 10 Hz, whose
    // first digit lies left of the grid and is skipped; digit 2 lands on column 0.
    for (double decade = std::pow(10, std::floor(std::log10(graticule.startHz))); decade <= graticule.endHz;
         decade *= 10) {
        for (int digit = 1; digit <= 9; digit++) {
            const double place = std::log10(digit * decade / graticule.startHz) / decades;
            if (place < -1e-9 || place > 1 + 1e-9) continue;
            // The end frequency would land on kWidth, one column too far, hence the clamp.
            const int x = std::clamp(static_cast<int>(std::lround(place * kWidth)), 0, kWidth - 1);
            StandingLine(x, digit == 1 ? 1 : 4);
            const std::string label = digit == 1 ? Hertz(decade) : std::string();
            // The label stands left of its line, so a decade within the first division has no room
            // for one. Lines between decades pass an empty text, which draws nothing.
            if (x > kColumns) Label(label.c_str(), x - 4, kHeight - 4);
        }
    }
}

namespace {

struct tShown {
    std::mutex lock;
    // Must stay ahead of the image, whose initializer reads it.
    tGraticule graticule;
    std::shared_ptr<const cGraticuleImage> image = std::make_shared<cGraticuleImage>(graticule);
};
tShown& Shown() {
    static tShown shown;
    return shown;
}

}  // namespace

void SetGraticule(const tGraticule& graticule) {
    const std::lock_guard guard(Shown().lock);
    if (graticule == Shown().graticule) return;
    Shown().graticule = graticule;
    // Makes a new picture instead of altering the old one, which a drawing in progress may still
    // hold.
    Shown().image = std::make_shared<cGraticuleImage>(graticule);
}

void DrawGraticule(const Rect& strip, int plane, std::uint8_t behind) {
    std::shared_ptr<const cGraticuleImage> image;
    {
        const std::lock_guard guard(Shown().lock);
        // Takes a share of the picture and lets go of the lock, so that it isn't held while
        // waiting for the drawing engine.
        image = Shown().image;
    }
    const cClip clip(strip);
    GuiDvr().DrawMonoBitmap(image->Image(), kGraticule.left, kGraticule.bottom, plane, colour::grid, behind);
}

}  // namespace orvista
