#pragma once

// The user's own waveform: points in volts, evenly spread over one period, and the table of codes that the generator
// makes of them. Call it with the action lock held; who draws the waveform without it takes the curve.

#include <atomic>
#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <utility>
#include <vector>

#include "controls/value_formats.h"

namespace orvista {

// An unchangeable copy of the waveform, for views.
struct tArbCurve {
    std::vector<double> points;  // volts, without the offset
    double period = 1e-3, amplitude = 0.5, offset = 0;
    bool interpolate = false;
};

class cArbMgr {
public:
    static constexpr int tableLength = 8192, maxPoints = 8192;
    static constexpr int maxCode = 511, minCode = -512;

    // For the generator: one period in codes, and whether it is another one since the last question.
    std::span<const std::int16_t> Table() const { return mTable; }
    bool TakeTableChanged() { return std::exchange(mTableChanged, false); }

    std::shared_ptr<const tArbCurve> Curve() const { return mCurve.load(); }

    // Points, counted from 0, in volts without the offset. Each change but AppendPoint makes a new table.
    int GetPointCount() const { return static_cast<int>(mPoints.size()); }
    double GetPoint(int index) const { return mPoints.at(index); }
    void SetPoint(int index, double volts);
    int InsertPoint(int index);  // a copy before it; gives its index
    int RemovePoint(int index);  // gives the index of the point that stands there now, or of the last one
    void BeginNewPoints();
    void AppendPoint(double volts);
    void Refresh();  // makes the table after AppendPoint, AddToPoints and ScalePoints
    void AddToPoints(double volts);
    void ScalePoints(double factor);
    void GenerateDefault(int points, double period, double amplitude, double offset);  // half high, half low

    void SetInterpolation(bool on);
    void SetPeriod(double seconds);
    void SetAmplitude(double peakToPeak, bool rescale);
    void SetOffset(double volts);
    double Period() const { return mPeriod; }
    double Amplitude() const { return mAmplitude; }
    double Offset() const { return mOffset; }
    ctrl::Limits GetVoltLimits() const;  // of a point, with the offset

    // The internal file, which survives a power cycle.
    void NoteChange() { ++mSavePending; }
    bool IsSavePending() const { return mSavePending != 0; }
    bool SaveInternal(const std::string& path);
    bool LoadInternal(const std::string& path);

private:
    std::vector<double> mPoints;
    std::vector<std::int16_t> mTable;
    bool mTableChanged = false, mInterpolate = false;
    double mPeriod = 1e-3, mAmplitude = 0.5, mOffset = 0;
    int mSavePending = 0;
    std::atomic<std::shared_ptr<const tArbCurve>> mCurve;
};

cArbMgr& ArbMgr();

}  // namespace orvista
