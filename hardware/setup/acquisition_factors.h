#pragma once

// From horizontal settings, sources and timing table to the numbers that an acquisition runs with: store mode,
// decimation, sample period, depth, and where the record lies around the trigger.

#include <array>
#include <cstdint>
#include <string>

#include "controls/signal_sources.h"
#include "hardware/setup/acquisition_setup.h"
#include "hardware/setup/horizontal_axis.h"
#include "hardware/setup/timing_table.h"

namespace orvista {

// By how much the hardware's times are late, as far as the calibration knows.
struct tLateness {
    tTicks trigger = 0;                // the instant that it names, after the event itself
    std::array<tTicks, 4> channels{};  // a signal, from the connector to its samples
    bool operator==(const tLateness&) const = default;
};

// Times are ticks from the trigger; samples count from the first one in the record.
struct tAcqFactors {
    cSourceSet mSources;  // empty: nothing of this kind is acquired
    eStoreMode mAcqConfig = eStoreMode::none;
    int mTimebaseIndex = 0;
    tTicks mTimeLeftEdge = 0;  // of the window
    tTicks mTimeRightEdge = 0;
    tTicks mTimeLeftMem = 0;  // of the record: its first sample, and the end of its last
    tTicks mTimeRightMem = 0;
    std::int64_t mPreTrigDelay = 0;     // samples kept from before the trigger
    std::int64_t mPostTrigDelay = 0;    // samples skipped after it
    std::int64_t mPostTrigSamples = 0;  // samples kept after that
    tTicks mSamplePeriod = 0;
    double mInterval = 0;          // the same in seconds; for reduced records exact where ticks are not
    std::int64_t mSampleRate = 0;  // samples per second
    std::uint32_t mDecimation = 1;
    std::uint32_t mPlaces = 1;  // in equivalent time an acquisition brings only each n-th sample
    std::uint32_t mDepth = 0;   // samples in the record
    std::uint32_t mMinDepth = 0;
    std::uint32_t mMaxDepth = 0;
    std::int64_t mSamples = 0;  // those of them that hold data
    std::int64_t mMinSampleNum = 0;
    std::int64_t mMaxSampleNum = 0;
    std::uint32_t mBlocksPerSegment = 1;
    tLateness mLateness;

    bool IsOn() const { return !mSources.IsEmpty() && mAcqConfig != eStoreMode::none; }
};

// In which lanes the words of the serial decoders are stored. A bus may have a second line.
struct tSerialLanes {
    static constexpr int none = -1;

    int count = 1;                // 1, 2 or 4
    std::uint32_t storeBits = 0;  // for the store path: which buses are in them
    std::array<std::array<int, 2>, 4> laneOf{{{none, none}, {none, none}, {none, none}, {none, none}}};
    bool operator==(const tSerialLanes&) const = default;
};

class cDvrAcqFactors : public tAcqFactors {
public:
    cDvrAcqFactors(eAcqKind kind, tAcqSetup& setup) : mKind(kind), mSetup(&setup) {}
    cDvrAcqFactors(const cDvrAcqFactors&) = default;
    cDvrAcqFactors& operator=(const cDvrAcqFactors& other);  // takes the numbers; kind and set-up record stay

    eAcqKind Kind() const { return mKind; }
    const tAcqSetup& Setup() const { return *mSetup; }

    void Reset();  // nothing is acquired
    void UpdateChannels(cSourceSet sources);
    void SetLanes(const tSerialLanes& lanes) { mLanes = lanes; }  // of the serial decoders
    const tSerialLanes& Lanes() const { return mLanes; }

    // The acquisition itself: rate, depth and place around the trigger.
    void Calculate(const cDvrXAxis& axis, std::uint32_t leastDecimation = 1);
    std::uint32_t NeededDecimation(const cDvrXAxis& axis) const { return Lookup(axis).decimation; }
    // The record that a window shows and measures, reduced by the hardware from the one in memory: exactly the window,
    // at least as many samples as it has pixels, at most `requested`.
    void CalculateMeas(const cDvrXAxis& axis, const cDvrAcqFactors& source, std::uint32_t requested = kMeasDepthLimit);

    // The time of sample 0, from which the hardware counts: that at the trigger or, rolling, the newest one.
    tTicks CountedFrom() const;
    tAcqSetup::tRecord Record() const;                  // what the set-up record publishes of it
    tTicks MaxMemoryTime(const cDvrXAxis& axis) const;  // the longest time that memory can hold at this time base
    std::string Dump(const cDvrXAxis& axis) const;

    static constexpr std::uint32_t kMeasDepthLimit = 65536;

private:
    int Sharing() const;
    tTiming Lookup(const cDvrXAxis& axis, std::uint32_t leastDecimation = 1) const;
    std::int64_t DepthForWindow(const cDvrXAxis& axis) const;
    void FitSegment();
    void CalculateWindow(const cDvrXAxis& axis);
    void CalculateMemEdges(const cDvrXAxis& axis);
    std::int64_t MeasRecordSize(const tAcqSetup& setup, std::int64_t samples, std::int64_t requested) const;
    void SetDecimation(std::uint32_t decimation, std::uint32_t places = 1);
    void SetDepth(std::int64_t depth);
    void FillWindow(const cDvrXAxis& axis, std::int64_t depth);

    eAcqKind mKind;
    tAcqSetup* mSetup;
    tSerialLanes mLanes;
};

// Plot indexes: each window shows the running acquisition or, after a stop, the last one.
enum class ePlotIndex : std::uint8_t { main, mainLast, zoom, zoomLast };

// All factors of one set-up record.
struct tAcqFactorSet {
    explicit tAcqFactorSet(tAcqSetup& setup);

    cDvrAcqFactors analog;
    cDvrAcqFactors digital;
    cDvrAcqFactors serial;
    std::array<std::array<cDvrAcqFactors, 4>, 3> plots;  // by kind and plot index: the reduced records

    cDvrAcqFactors& Of(eAcqKind kind);
    cDvrAcqFactors& Plot(eAcqKind kind, ePlotIndex index) {
        return plots[static_cast<int>(kind)][static_cast<int>(index)];
    }
};

tAcqFactorSet& AcqFactors();      // what the next arm uses
tAcqFactorSet& LastAcqFactors();  // what the record on the screen was made with

// Computes all of AcqFactors() from sources, set-up and time bases, and publishes them in the working set-up record.
// While the acquisition is stopped, the published reduced records are those of the last one.
void CalculateFactors(cSourceSet needed);
// Before an arm: copies the working set-up and factors to the latched ones.
void LatchFactors();

}  // namespace orvista
