/*
 * Puts drawing and colour handling behind the cGuiDvr interface, with a lock for each: the
 * engine's lock for drawing, mColourLock for the palette tables. SetTarget, Stream and DrawBits
 * expect their caller to hold the first, Resolve, WriteEntry and WriteChannelScale the second.
 * Init comes first, then InitDispForFirstGuiDraw when the splash screen is to go.
 */
#pragma once

#include <atomic>
#include <span>
#include <vector>

#include "hardware/screen/drawing.h"
#include "hardware/screen/marker_lines.h"
#include "hardware/screen/palettes.h"

namespace orvista {

// Draws on the GUI planes with the drawing engine of the display controller, and keeps the palettes.
// Every operation takes the engine's lock: it is several register writes, and many threads draw.
class cHoskarGuiDvr : public cGuiDvr {
public:
    cHoskarGuiDvr();

    void Init() override;
    void InitDispForFirstGuiDraw() override;

    void FillRect(const Rect& rect, std::uint8_t colour, int plane, bool force) override;
    void CopyRect(const Rect& rect, int destination, int source) override;
    void MoveRect(const Rect& rect, int newX, int newY, int plane) override;
    void DrawMonoImage(const tMonoImage& image, std::uint8_t on, std::uint8_t off, const Rect& cell, int x, int y,
                       int plane) override;
    void DrawMonoBitmap(const tMonoImage& image, int x, int y, int plane, std::uint8_t on, std::uint8_t off) override;
    void DrawImage(const tIndexImage& image, int x, int y, int plane) override;
    void DrawShadedTab(const Rect& rect, bool downward, int plane, bool alternateSet, bool noBorder) override;
    void SetMainClip(const Rect& clip) override;

    // Refills the graded entries of one palette and returns its number. The palette in use stays
    // the same; LoadPalette is what changes it.
    int SelectPalette(int selector) override;
    int LoadPalette(int palette) override;
    int CurrentPalette() const override;
    void GetPalette(int selector, std::span<Rgb, 256> result) const override;
    Rgb GetColourRgb(std::uint16_t code, int selector) const override;
    void SetPaletteEntry(int entry, Rgb rgb, int palette) override;
    void SetGridIntensity(float percent) override;
    void SetAlternateColours(bool on) override;
    void SetDimmedColour(bool on) override;
    std::vector<Rgb> GetCodeColours(int selector) const override;
    // Goes up with SetPaletteEntry and LoadPalette, so a caller that keeps colours can compare
    // numbers and fetch them anew.
    std::uint32_t ColourVersion() const override { return mColourVersion; }

    void SetMarker(int marker, int position, int last, int first, std::uint8_t colour, std::uint32_t pattern,
                   int length) override;
    void ClearMarker(int marker) override;

    bool WaitFontEngineFree(int timeoutMs) override;
    void SetRgbConfigBit0(bool on) override;
    void SetRgbConfigBit1(bool on) override;

private:
    void InitColourRegisters();
    void InitIntensityScale();
    void SetTarget(const Rect& rect, int plane);
    void Stream(std::span<const std::uint32_t> words);
    void DrawBits(const tMonoImage& image, int x, int y, int plane, std::uint8_t on, std::uint8_t off);
    int Resolve(int selector) const;
    void WriteEntry(int entry);
    void WriteChannelScale(int channel);

    mutable std::recursive_mutex mColourLock;  // taken for the tables below only, never around the engine's lock
    // Colours are changed here first; WriteEntry then copies those of mPalettes[mCurrent] to the
    // hardware.
    std::array<tPalette, kPalettes> mPalettes;
    std::array<Rgb, 2> mMathColours{};  // of palettes 0 and 2, undimmed
    int mCurrent = 0;
    // While set, channel 1 takes the math entry's colour.
    bool mAlternate = false;
    bool mDimmed = false;
    // Atomic because ColourVersion reads it without mColourLock.
    std::atomic<std::uint32_t> mColourVersion = 0;
    cMarkerLines mMarkers;
};

}  // namespace orvista
