#pragma once

// The horizontal settings of a window: as the user gave them, and as the exact times that the drivers compute with.

#include <array>
#include <atomic>
#include <string>

#include "controls/signal_sources.h"
#include "hardware/setup/change_records.h"
#include "hardware/setup/ticks.h"

namespace orvista {

inline constexpr int kTimebaseSteps = 34;
// Time per division of a step: 0 is 50 s, 33 is 500 ps, in steps of 1, 2, 5.
tTicks TimebaseStep(int index);
// The step to acquire with: the shortest one that is not below the time per division.
int TimebaseIndexOf(tTicks timePerDiv);

class cDvrXAxis {
public:
    cDvrXAxis() { Apply(); }

    // Settings. They count from the next Apply on. Each marks the axis' change record when it differs.
    void SetTimePerDiv(double seconds) { Set(mTimePerDiv, seconds, eChange::timeRange); }
    void SetFullScale(double seconds) { Set(mFullScale, seconds, eChange::timeRange); }
    void SetDelay(double seconds) { Set(mDelay, seconds, eChange::timePosition); }  // trigger to reference point
    void SetReference(double fraction) { Set(mReference, fraction, eChange::timePosition); }  // 0 left edge, 1 right
    // The axis of a spectrum is in hertz; wherever seconds are told here, it takes and gives hertz.
    void SetFrequency(bool on) { mTick = on ? 6.25e-5 : kTick; }
    void SetChange(cChange* change) { mChange = change; }
    void Apply();

    double TimePerDiv() const { return mTimePerDiv; }
    double FullScale() const { return mFullScale; }
    double Delay() const { return mDelay; }
    double Reference() const { return mReference; }
    double LeftEdge() const { return mDelay - mFullScale * mReference; }
    double RightEdge() const { return LeftEdge() + mFullScale; }

    // The same in ticks, from the trigger on. The delay is moved to the nearest pixel, so that a trace keeps its
    // columns from one acquisition to the next.
    tTicks ScrLeft() const { return mScrLeft; }
    tTicks ScrRight() const { return mScrRight; }
    tTicks ScrFullScale() const { return mScrFullScale; }
    tTicks ScrTimePerPix() const { return mScrTimePerPix; }
    tTicks ScrTimeDelayPix() const { return mScrTimeDelayPix; }
    int TimebaseIndex() const { return mTimebaseIndex; }

    tTicks ToUnits(double value) const { return ToTicks(value, mTick); }
    double FromUnits(tTicks ticks) const { return static_cast<double>(ticks) * mTick; }
    std::string Dump() const;

    static constexpr int kDivisions = 10;
    static constexpr int kPixels = 640;

private:
    void Set(double& setting, double value, eChange kind);
    void PlaceEdges();

    cChange* mChange = nullptr;
    double mTick = kTick;
    double mFullScale = 1e-3;
    double mDelay = 0;
    double mReference = 0.5;
    double mTimePerDiv = 1e-4;

    tTicks mScrTimePerDiv = 0;
    tTicks mScrFullScale = 0;
    tTicks mScrLeft = 0;
    tTicks mScrRight = 0;
    tTicks mScrTimeDelayPix = 0;
    tTicks mScrTimePerPix = 0;
    int mTimebaseIndex = 0;
};

// The axes of all sources: functions and references have their own, all others share the main and the zoom time base.
class cPellinTimeDriver {
public:
    cPellinTimeDriver();

    cDvrXAxis& Main() { return mTimebase[0]; }
    cDvrXAxis& Zoom() { return mTimebase[1]; }
    cDvrXAxis& Window(eWindow window) { return mTimebase[Index(window)]; }
    cDvrXAxis& GetSourceDriver(eChanId source, eWindow window);

    void SetChannelSkew(eChanId channel, double seconds);  // its signal comes so much later than the others'
    tTicks GetChannelSkew(eChanId channel) const;          // 0 for other sources

private:
    std::array<cDvrXAxis, 2> mTimebase;
    std::array<std::array<cDvrXAxis, 2>, 4> mFunctions;
    std::array<std::array<cDvrXAxis, 2>, 4> mReferences;
    std::array<std::atomic<tTicks>, 4> mSkews{};
};

cPellinTimeDriver& TimeDriver();

}  // namespace orvista
