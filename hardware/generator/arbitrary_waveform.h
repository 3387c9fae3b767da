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
    static constexpr int tableLength = 8192, minPoints = 2, maxPoints = 8192;
    static constexpr int maxCode = 511, minCode = -512;

    cArbMgr() { GenerateDefault(minPoints, mPeriod, mAmplitude, mOffset); }

    // For the generator: one period in codes, and whether it is another one since the last question.
    std::span<const std::int16_t> Table() const { return mTable; }
    bool TakeTableChanged() { return std::exchange(mTableChanged, false); }

    std::shared_ptr<const tArbCurve> Curve() const { return mCurve.load(); }

    // Points, counted from 0, in volts without the offset.
    int GetPointCount() const { return static_cast<int>(mPoints.size()); }
    double GetPoint(int index) const { return mPoints.at(static_cast<std::size_t>(index)); }
    void SetPoint(int index, double volts);
    int InsertPoint(int index);  // a copy before it, unless the waveform is full; gives its index
    int RemovePoint(int index);  // unless two are left; gives the index that stands there now, or the last one

    void GenerateDefault(int points, double period, double amplitude, double offset);  // half high, half low

    // Another waveform. When it can't be taken, the old one stays.
    enum class eLoad { done, noData, tooMany, outOfRange };
    eLoad LoadNormalized(std::span<const double> values);  // from -1 to 1, for the present amplitude
    // In volts, with the range that they use: amplitude and offset follow from it. What is too large for the limits is
    // scaled down. Of too many values each n-th is taken.
    struct tRange {
        double low, high;
    };
    eLoad LoadVolts(std::span<const double> volts, tRange range, const ctrl::Limits& amplitudes,
                    const ctrl::Limits& offsets);
    // How many values make a point when there are too many.
    static int ValuesPerPoint(std::size_t values);

    void SetInterpolation(bool on);
    void SetPeriod(double seconds);
    void SetAmplitude(double peakToPeak);  // the points grow with it
    void SetOffset(double volts);
    double Period() const { return mPeriod; }
    double Amplitude() const { return mAmplitude; }
    double Offset() const { return mOffset; }
    ctrl::Limits GetVoltLimits() const;  // of a point, with the offset

    // The internal file, which survives a power cycle.
    void NoteChange() { mSavePending = true; }
    bool IsSavePending() const { return mSavePending; }
    bool SaveInternal(const std::string& path);  // pending until it has worked
    bool LoadInternal(const std::string& path);

private:
    void Refresh();  // table and curve, after the points have changed
    void Publish();

    std::vector<double> mPoints;
    std::vector<std::int16_t> mTable;
    bool mTableChanged = false, mInterpolate = false, mSavePending = false;
    double mPeriod = 1e-3, mAmplitude = 0.5, mOffset = 0;
    std::atomic<std::shared_ptr<const tArbCurve>> mCurve;
};

cArbMgr& ArbMgr();

}  // namespace orvista
