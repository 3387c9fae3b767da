// The colour side of the GUI driver: palettes, brightness of traces and grid.

#include <algorithm>
#include <cmath>

#include "hardware/screen/display_registers.h"
#include "hardware/screen/gui_planes.h"
#include "hardware/screen/intensity_colours.h"

namespace orvista {
namespace {

using tGuard = std::lock_guard<std::recursive_mutex>;

constexpr int kAlternativeChannel = 1;  // has a second colour, for people who can't tell its own from another

bool IsGrey(int palette) {
    return palette == greyOnBlack || palette == greyOnWhite;
}

}  // namespace

cHoskarGuiDvr::cHoskarGuiDvr() {
    for (int palette = 0; palette < kPalettes; palette++) mPalettes[palette] = BuiltInPalette(palette);
}

// Turns a selector into a table index: the palette in use for currentPalette, 0 for a number out
// of range. It reads mCurrent, so callers hold mColourLock.
int cHoskarGuiDvr::Resolve(int selector) const {
    if (selector == currentPalette) return mCurrent;
    return selector >= 0 && selector < kPalettes ? selector : 0;
}

int cHoskarGuiDvr::CurrentPalette() const {
    const tGuard guard(mColourLock);
    return mCurrent;
}

void cHoskarGuiDvr::GetPalette(int selector, std::span<Rgb, 256> result) const {
    const tGuard guard(mColourLock);
    std::ranges::copy(mPalettes[Resolve(selector)], result.begin());
}

// One entry of the palette in use, and what the hardware derives from it.
void cHoskarGuiDvr::WriteEntry(int entry) {
    const Rgb rgb = mPalettes[mCurrent][entry];
    const std::uint32_t word = std::uint32_t{rgb.red} << 16 | std::uint32_t{rgb.green} << 8 | rgb.blue;
    Hoskar().WriteBlock(masterAsic, reg::color_base, std::span(&word, 1), static_cast<std::uint32_t>(4 * entry));
    // The channels' trace colours are kept a second time as scale factors, which would go on
    // giving the old colour if only the palette entry were written.
    for (int channel = 0; channel < 4; channel++) {
        if (entry == colour::channel[channel]) WriteChannelScale(channel);
    }
    // The math entry is also the second colour of channel 1, so that channel's factors have to
    // follow. With mAlternate off this writes the same values again.
    if (entry == colour::math) WriteChannelScale(kAlternativeChannel);
}

void cHoskarGuiDvr::WriteChannelScale(int channel) {
    const bool alternative = mAlternate && channel == kAlternativeChannel;
    const Rgb rgb = mPalettes[mCurrent][alternative ? colour::math : colour::channel[channel]];
    // Maps 0 to 255 onto 0 to 2048, rounding down: 128 becomes 128 * 2048 / 255 = 1028.
    const auto scale = [](int component) { return static_cast<std::uint32_t>(component * 2048 / 255); };
    WriteMaster(reg::c1_red_scale + 3 * channel, scale(rgb.red));
    WriteMaster(reg::c1_green_scale + 3 * channel, scale(rgb.green));
    WriteMaster(reg::c1_blue_scale + 3 * channel, scale(rgb.blue));
}

void cHoskarGuiDvr::SetPaletteEntry(int entry, Rgb rgb, int palette) {
    const tGuard guard(mColourLock);
    if (entry < 0 || entry > 255 || palette < 0 || palette >= kPalettes) return;
    mPalettes[palette][entry] = rgb;
    // Only the palette in use is mirrored in the hardware; a change to another one waits in its
    // table until LoadPalette.
    if (palette == mCurrent) WriteEntry(entry);
    mColourVersion++;
}

// Returns the palette that was in use before, so that a caller can put it back. A number out of
// range changes nothing.
int cHoskarGuiDvr::LoadPalette(int palette) {
    const tGuard guard(mColourLock);
    const int before = mCurrent;
    if (palette < 0 || palette >= kPalettes) return before;
    constexpr std::array<std::uint32_t, 256> kUnused{};
    Hoskar().WriteBlock(masterAsic, reg::color_base, std::span<const std::uint32_t>(kUnused), 4 * 256);
    mCurrent = palette;
    for (int entry = 0; entry < 256; entry++) WriteEntry(entry);
    mColourVersion++;
    return before;
}

Rgb cHoskarGuiDvr::GetColourRgb(std::uint16_t code, int selector) const {
    const tGuard guard(mColourLock);
    const int number = Resolve(selector);
    const tPalette& palette = mPalettes[number];
    if (code < 256) return palette[code];
    // Codes 256 to 4095 and those from 8192 up come out as transparent, 5120 to 8191 in the colour
    // of text.
    if (code < kFirstGradedCode || code >= 8192) return palette[colour::transparent];
    if (code >= kEndOfGradedCodes) return palette[colour::text];
    const int channel = (code - kFirstGradedCode) / 256;
    const bool alternative = mAlternate && channel == kAlternativeChannel;
    const Rgb full =
        IsGrey(number) ? Rgb{255, 255, 255} : palette[alternative ? colour::math : colour::channel[channel]];
    // Code 4736 is channel 2 at level 128: the scale is 128 * 3327 / 255 + 768 = 2438, so a
    // component of 255 becomes 255 * 2438 / 4095 = 151, or 104 when inverted.
    return GradedColour(full, code & 255, number == greyOnWhite);
}

std::vector<Rgb> cHoskarGuiDvr::GetCodeColours(int selector) const {
    const tGuard guard(mColourLock);
    // Has a place for every 16-bit code. Those from 8192 up keep this filling, so the loop can
    // stop there.
    std::vector<Rgb> colours(65536, mPalettes[Resolve(selector)][colour::transparent]);
    for (int code = 0; code < 8192; code++) colours[code] = GetColourRgb(static_cast<std::uint16_t>(code), selector);
    return colours;
}

// Fills the entries that stand for brightness levels where there are only 256 colours.
int cHoskarGuiDvr::SelectPalette(int selector) {
    const tGuard guard(mColourLock);
    const int palette = Resolve(selector);
    for (int channel = 0; channel < 4; channel++) {
        for (int step = 0; step < 8; step++) {
            // Each step gets the colour of the lowest of its 32 levels. Channel 1 at step 3 is
            // code 4096 + 256 + 96 = 4448, which IndexOfCode puts at firstGrade + 11.
            const int code = kFirstGradedCode + 256 * channel + 32 * step;
            SetPaletteEntry(IndexOfCode(static_cast<std::uint16_t>(code)),
                            GetColourRgb(static_cast<std::uint16_t>(code), palette), palette);
        }
    }
    return palette;
}

void cHoskarGuiDvr::InitIntensityScale() {
    const tGuard guard(mColourLock);
    mPalettes[adjustable] = mPalettes[colourOnBlack];
    mMathColours = {mPalettes[colourOnBlack][colour::math], mPalettes[colourOnWhite][colour::math]};
    // The same bounds, 4095 and 768, that GradedColour reckons with; they have to be changed
    // together.
    WriteMaster(reg::max_scale_color_val, 4095);
    WriteMaster(reg::min_scale_color_val, 768);
    WriteMaster(reg::floor_scale_color_val, 1);
}

void cHoskarGuiDvr::SetGridIntensity(float percent) {
    const auto grey = static_cast<std::uint8_t>(std::clamp(percent, 0.0f, 100.0f) * 0.01 * 255);
    for (const int palette : {colourOnBlack, greyOnBlack})
        SetPaletteEntry(colour::gridLine, {grey, grey, grey}, palette);
    WriteMaster(reg::background_floor, grey);
}

void cHoskarGuiDvr::SetAlternateColours(bool on) {
    const tGuard guard(mColourLock);
    // The swap further down is its own inverse, so a second call with the same value would undo
    // it.
    if (on == mAlternate) return;
    mAlternate = on;
    WriteEntry(colour::math);
    constexpr int kOfChannel = colour::autostore + kAlternativeChannel;
    constexpr int kOfMath = colour::autostore + 5;
    for (int palette = colourOnBlack; palette <= greyOnWhite; palette++) {
        const Rgb ofChannel = mPalettes[palette][kOfChannel];
        SetPaletteEntry(kOfChannel, mPalettes[palette][kOfMath], palette);
        SetPaletteEntry(kOfMath, ofChannel, palette);
        // The graded entries of channel 1 still come from its former colour; GetColourRgb now sees
        // the new mAlternate.
        SelectPalette(palette);
    }
}

// While the math trace is being computed anew it is shown at a third of its brightness.
void cHoskarGuiDvr::SetDimmedColour(bool on) {
    const tGuard guard(mColourLock);
    if (on == mDimmed) return;
    mDimmed = on;
    const int part = on ? 3 : 1;
    const auto shown = [&](Rgb c) {
        return Rgb{static_cast<std::uint8_t>(c.red / part), static_cast<std::uint8_t>(c.green / part),
                   static_cast<std::uint8_t>(c.blue / part)};
    };
    // Worked out from the saved colours, not from the table, as the division loses digits: 200 / 3
    // = 66, and 66 * 3 is only 198.
    SetPaletteEntry(colour::math, shown(mMathColours[0]), colourOnBlack);
    SetPaletteEntry(colour::math, shown(mMathColours[1]), colourOnWhite);
}

}  // namespace orvista
