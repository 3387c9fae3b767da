#pragma once

// The drivers that need each other, as plain interfaces: display and GUI planes, plot pipeline, mask test, analyzer.
// The base classes do nothing and answer "nothing there". So before its owner has installed a driver (and in tests),
// callers need no check: they talk to a driver that does nothing.

#include <cstdint>
#include <mutex>
#include <span>
#include <string>
#include <vector>

#include "hardware/screen/rect.h"

namespace orvista {

class cWfmTrace;
enum class eAcqRoutine : std::uint8_t;
enum class eChanId : std::int32_t;
enum class eMeasStatus;
enum class eMeasType : int;
enum class eMeasWindow;
struct tMaskRegions;
struct tWaveBuffer;
struct tMeasDefinition;
struct tMeasResult;
struct tAllMeasSetup;
struct tMarkerSetup;
struct tMathSetup;
struct tMeasThresholds;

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
    virtual void MoveRect(const Rect&, int /*newX*/, int /*newY*/, int /*plane*/) {}

    // Fills the cell with the off colour, then draws the picture's set bits, its top left corner at x, y.
    virtual void DrawMonoImage(const tMonoImage&, std::uint8_t /*on*/, std::uint8_t /*off*/, const Rect& /*cell*/,
                               int /*x*/, int /*y*/, int /*plane*/) {}
    // Here y is the picture's bottom row.
    virtual void DrawMonoBitmap(const tMonoImage&, int /*x*/, int /*y*/, int /*plane*/, std::uint8_t /*on*/,
                                std::uint8_t /*off*/) {}
    virtual void DrawImage(const tIndexImage&, int /*x*/, int /*y*/, int /*plane*/) {}

    // The shaded face of a tab or button; the ramp lies at its top (downward) or at its bottom.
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

// The display controller. Pictures of the screen are taken by screen_snapshot.h.
class cDispDvr {
public:
    virtual ~cDispDvr() = default;

    virtual void Init() {}
    virtual void ShowSplashScreen() {}
    virtual void ShowUpdateMessage(bool /*keepText*/) {}  // on the start-up screen, until that ends
    virtual void EndSplashScreen() {}

    virtual void ClearDisplay(bool /*force*/) {}
    virtual void ClearPersistence() {}
    virtual void SetAutostore(bool) {}  // persistence: collect every plot behind the live one
    virtual bool GetDisplayMode() const { return false; }
    virtual void ClearAutostore() {}
    virtual void StepAutostore() {}
    virtual void ForceAutostore() {}
    virtual void ReleaseAutostoreStep() {}
    virtual void SetFadeEnable(bool) {}
    virtual void SetFadeHold(bool) {}
    virtual void SetPersistenceTime(double /*seconds*/) {}

    virtual bool SaveWfmsToTrace(cWfmTrace&) { return false; }
    virtual void DisplayTrace(const cWfmTrace&) {}
    virtual void ClearTrace() {}
    virtual void ShowTracePlane() {}
    virtual void HideTracePlane() {}

    virtual void SetHwMaskPlane(bool /*enable*/, int /*channel, else all*/) {}
    virtual bool IsHwMaskOn() { return false; }

    // With zoom the main window ends in the middle. It counts in normal time mode only, not in roll or XY.
    virtual void SetLastMainLine(bool /*zoom*/) {}
    virtual void SetTransferLines(bool /*zoom*/, bool /*zoomOfLastAcquisition*/) {}
};

// What the hardware plots, from the records that the settings write: sources, acquisition set-up and factors, time
// bases, front end and display settings.
class cPlotDriver {
public:
    virtual ~cPlotDriver() = default;

    // Everything, as the settings are now; what hasn't changed costs next to nothing. The signal path runs it whenever
    // it goes on after a change (applyResolvedSettings), so settings needn't.
    virtual void configurePlots() {}
    virtual void updateLastPlots() {}  // the record on the screen is a new one
    virtual void clearPlots() {}       // the screen shows no record until there is a new one

    // The signal path's, after each acquisition and before a change.
    virtual void startPlot() {}
    virtual void stopPlot() {}
};

// Waveforms that the software computes: math functions and references.
class cFuncPlotDriver {
public:
    virtual ~cFuncPlotDriver() = default;

    virtual void plotMath() {}        // after the functions were computed
    virtual void plotReferences() {}  // after a change of theirs, or of the windows
    virtual void clearMath() {}       // until it is computed anew
};

// The hardware that takes finished acquisitions into frames and draws them.
class cFrameMgr {
public:
    virtual ~cFrameMgr() = default;

    virtual void SetMode(eAcqRoutine, bool /*zoom*/) {}
    virtual void SetVectors(bool) {}  // joins the points of a trace

    // An acquisition.
    virtual bool Arm() { return false; }  // false: the ASICs disagree
    virtual void StartPlots() {}
    virtual void Stop() {}    // forgets one that isn't finished
    virtual void Finish() {}  // ends a slow one that is already on the screen: it is complete with what it has

    // While frames are paused nothing is drawn, and registers may change. Resuming draws the last record anew.
    virtual void Resume() {}
    virtual void EnsurePaused() {}
    virtual void ResumeAndPause() {}  // a single frame

    // Freezes the picture while acquisitions go on, until it is released or a setting changes. False when nothing runs.
    virtual bool SetHold(bool) { return false; }
    virtual bool IsHoldActive() const { return false; }
};

// Compares every plotted column with the mask and counts what fails.
class cMaskDriver {
public:
    virtual ~cMaskDriver() = default;

    virtual void initTest() {}
    virtual void setPeakDetect(bool) {}
    virtual void setTestConfig(std::uint32_t) {}
    virtual void setTestEnable(bool) {}
    virtual void setTestIntent() {}
    virtual bool isTestOn() const { return false; }
    virtual void setMinAverages(std::uint32_t) {}
    virtual bool hasFailure() { return false; }
    virtual void setSource(int /*channel*/) {}
    virtual int getSource() const { return -1; }
    virtual void readCounts(std::span<std::uint64_t, 4> /*tested*/, std::span<std::uint64_t, 4> /*failed*/,
                            bool /*settle*/) {}
    virtual void readLatchedCounts(std::span<std::uint64_t, 4> /*tested*/, std::span<std::uint64_t, 4> /*failed*/) {}
    virtual void restoreCounts(std::span<const std::uint64_t, 4>, std::span<const std::uint64_t, 4>) {}
    virtual void clearCounters() {}
    virtual void clearRegionCounts(bool /*all*/) {}
    virtual void strobeFailMarker() {}
    virtual void pulseMaskInterrupt() {}
    virtual bool loadMask(const tMaskRegions&) { return false; }
};

// Turns finished acquisitions into numbers. Results leave it through the result stores. All set-up operations are
// called with the signal path halted (SyncSigPath); the next pass works with them.
class cUserAnalyzer {
public:
    virtual ~cUserAnalyzer() = default;

    // The signal path's. A request makes it process the record anew, once it goes on.
    virtual void RequestAnalysis() {}
    virtual bool IsAnalysisRequested() const { return false; }
    virtual void ClearAnalysisRequest() {}
    virtual void DoAnalysis() {}
    virtual void DoQuickAnalysis() {}                // when nothing asks for results but those of buses
    virtual void ClearAnalysis(bool /*history*/) {}  // the displayed record is gone
    virtual void AnalyzeSegments() {}
    virtual int GetSegmentIndex() const { return 0; }  // the one that is analysed

    virtual bool IsAnalysisBusy() const { return false; }
    virtual std::uint32_t GetPassCount() const { return 0; }
    virtual void WaitForAnalysisDone() {}  // of the pass in progress

    // Installed measurements: at most six, each with its slot in the result store.
    virtual void SetMeasurements(const std::vector<tMeasDefinition>&) {}
    virtual void SetAllMeasSetup(const tAllMeasSetup&) {}
    virtual void SetMeasWindow(eMeasWindow) {}
    virtual void SetViews(std::uint32_t /*bit 0 main, bit 1 zoom*/) {}
    virtual void ResetMeasHistory() {}
    virtual void SetStatisticsWindow(std::uint32_t /*results*/) {}
    virtual void SetSourceThresholds(eChanId, const tMeasThresholds&) {}
    virtual bool GetSourceLevels(eChanId, double& /*upper*/, double& /*middle*/, double& /*lower*/) { return false; }

    // One measurement on the records as they are, with the signal path halted.
    virtual eMeasStatus DoMeasurement(tMeasResult&);
    // The same after an acquisition of its own. `parameter` and the value that comes in mean what the type needs: level
    // and number of the crossing, number of the edge, time. False when there is no valid result.
    virtual bool MeasureByType(eChanId, eMeasType, double /*parameter*/, double& /*value*/) { return false; }

    virtual void SetMarkerSetup(const tMarkerSetup&) {}

    virtual void SetupMathFunction(eChanId /*function*/, const tMathSetup&) {}
    virtual void ClearMathLog() {}
};

// The drivers in use. Their owners install them at start-up and take them out (null) before they go.
cGuiDvr& GuiDvr();
cDispDvr& DispDvr();
cPlotDriver& PlotDriver();
cFuncPlotDriver& FuncPlotDriver();
cFrameMgr& FrameMgr();
cMaskDriver& MaskDriver();
cUserAnalyzer& Analyzer();

void Install(cGuiDvr*);
void Install(cDispDvr*);
void Install(cPlotDriver*);
void Install(cFuncPlotDriver*);
void Install(cFrameMgr*);
void Install(cMaskDriver*);
void Install(cUserAnalyzer*);

// While it lives, drawing is cut to the rectangle (and to that of an outer cClip); other threads wait with theirs.
class cClip {
public:
    explicit cClip(const Rect& rect) : mGui(GuiDvr()), mLock(mGui.EngineLock()), mBefore(mGui.MainClip()) {
        mGui.SetMainClip(Common(rect, mBefore));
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
