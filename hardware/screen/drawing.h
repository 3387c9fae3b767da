#pragma once

// Colours, pictures and planes: what everything on the panel is drawn with.

#include <cstdint>
#include <mutex>
#include <span>
#include <vector>

#include "hardware/screen/rect.h"
#include "runtime/hooks/installed.h"

namespace orvista {

struct Rgb {
    std::uint8_t red = 0;
    std::uint8_t green = 0;
    std::uint8_t blue = 0;
    constexpr bool operator==(const Rgb&) const = default;
};

// A picture of one bit a pixel: highest bit first, rows packed without padding, padded to whole words at the end.
struct tMonoImage {
    const std::uint32_t* words = nullptr;
    int width = 0;
    int height = 0;
};

// A picture of one palette index a pixel, top row first.
struct tIndexImage {
    const std::uint8_t* pixels = nullptr;
    int width = 0;
    int height = 0;
};

// The GUI planes: 800 x 480 palette indices each. 0 to 3 are shown, a higher one in front; 4 is the drawing board,
// whose finished rectangles are copied to a shown plane.
inline constexpr int kDrawingPlane = 4;
inline constexpr int kGuiPlanes = 5;

namespace colour {
inline constexpr std::uint8_t none = 0;  // a fill with it is skipped, a set or clear bit of a picture leaves the pixel
inline constexpr std::uint8_t transparent = 11;  // shows what lies behind the plane
inline constexpr std::uint8_t background = 12;
inline constexpr std::uint8_t text = 13;
inline constexpr std::uint8_t graticule = 55;  // background of plane 0
inline constexpr std::uint8_t grid = 56;       // a point of the grid, shown in the grid's brightness
}  // namespace colour

// Everything that is drawn goes through here. All of it is cut to the screen and to the clip rectangle.
class cGuiDvr {
public:
    virtual ~cGuiDvr() = default;

    virtual void Init() {}                     // ends with the start-up screen
    virtual void InitDispForFirstGuiDraw() {}  // the user interface takes over from the start-up screen

    virtual void FillRect(const Rect&, std::uint8_t /*colour*/, int /*plane*/, bool /*force*/ = false) {}
    virtual void CopyRect(const Rect&, int /*destination*/, int /*source*/) {}
    // For views that scroll; all redraw themselves today.
    virtual void MoveRect(const Rect&, int /*newX*/, int /*newY*/, int /*plane*/) {}

    // Fills the cell with the off colour, then draws the picture's set bits, its top left corner at x, y.
    virtual void DrawMonoImage(const tMonoImage&, std::uint8_t /*on*/, std::uint8_t /*off*/, const Rect& /*cell*/,
                               int /*x*/, int /*y*/, int /*plane*/) {}
    // Here y is the picture's bottom row.
    virtual void DrawMonoBitmap(const tMonoImage&, int /*x*/, int /*y*/, int /*plane*/, std::uint8_t /*on*/,
                                std::uint8_t /*off*/) {}
    virtual void DrawImage(const tIndexImage&, int /*x*/, int /*y*/, int /*plane*/) {}

    // The shaded face of a tab or button, for views with tabs; the ramp lies at its top (downward) or at its bottom.
    virtual void DrawShadedTab(const Rect&, bool /*downward*/, int /*plane*/, bool /*alternateSet*/,
                               bool /*noBorder*/ = false) {}

    void DrawHLine(int first, int last, int y, std::uint8_t colour, int plane) {
        FillRect({first, last, y, y}, colour, plane);
    }
    void DrawVLine(int x, int last, int first, std::uint8_t colour, int plane) {
        FillRect({x, x, last, first}, colour, plane);
    }
    void DrawPixel(int x, int y, std::uint8_t colour, int plane) { FillRect({x, x, y, y}, colour, plane); }
    void FillPlane(int plane, std::uint8_t colour) { FillRect(kScreen, colour, plane, true); }
    void ClearPlane(int plane) { FillPlane(plane, colour::transparent); }

    // The rectangle that everything is cut to. Use cClip, below.
    const Rect& MainClip() const { return mClip; }
    virtual void SetMainClip(const Rect& clip) { mClip = clip; }

    // Each operation takes this lock by itself. Hold it for a series that other threads mustn't mix with.
    std::recursive_mutex& EngineLock() { return mEngineLock; }

    // Colours. A palette selector names one of five palettes (colour on black, grey on black, colour on white, grey on
    // white, an adjustable copy of the first); 6 is the one in use.
    virtual int SelectPalette(int /*selector*/) { return 0; }
    virtual int LoadPalette(int /*palette*/) { return 0; }  // the palette before
    virtual int CurrentPalette() const { return 0; }
    virtual void GetPalette(int /*selector*/, std::span<Rgb, 256>) const {}
    virtual Rgb GetColourRgb(std::uint16_t /*code*/, int /*selector*/) const { return {}; }
    virtual void SetPaletteEntry(int /*entry*/, Rgb, int /*palette*/) {}
    virtual void SetGridIntensity(float /*percent*/) {}
    virtual void SetAlternateColours(bool) {}
    virtual void SetDimmedColour(bool) {}
    virtual std::vector<Rgb> GetCodeColours(int /*selector*/) const { return {}; }  // of all 65536 screen codes
    virtual std::uint32_t ColourVersion() const { return 0; }  // another number means: fetch the palette anew

    // Twelve lines over the waveforms, drawn by the hardware: 0 to 5 lie (position = y), 6 to 11 stand (position = x).
    // The pattern's lowest `length` bits repeat along the line from its start.
    virtual void SetMarker(int /*marker*/, int /*position*/, int /*last*/, int /*first*/, std::uint8_t /*colour*/,
                           std::uint32_t /*pattern*/, int /*length*/) {}
    virtual void ClearMarker(int /*marker*/) {}

    virtual bool WaitFontEngineFree(int /*timeoutMs*/) { return true; }
    virtual void SetRgbConfigBit0(bool) {}
    virtual void SetRgbConfigBit1(bool) {}

private:
    Rect mClip = kScreen;
    std::recursive_mutex mEngineLock;
};

inline cGuiDvr& GuiDvr() {
    return Installed<cGuiDvr>();
}

// While it lives, drawing is cut to the rectangle (and to that of an outer cClip); other threads wait with theirs.
class cClip {
public:
    explicit cClip(const Rect& rect) : mGui(GuiDvr()), mLock(mGui.EngineLock()), mBefore(mGui.MainClip()) {
        mGui.SetMainClip(CommonRect(rect, mBefore));
    }
    ~cClip() { mGui.SetMainClip(mBefore); }
    cClip(const cClip&) = delete;
    cClip& operator=(const cClip&) = delete;

private:
    cGuiDvr& mGui;
    std::lock_guard<std::recursive_mutex> mLock;
    Rect mBefore;
};

}  // namespace orvista
