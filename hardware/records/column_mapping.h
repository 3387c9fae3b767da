#pragma once

// How the hardware turns samples into the points of a window, and codes into its rows.
//
// It reduces twice. First the acquired samples become the points that a window shows and measures, up to 65,536; then
// these become the 640 columns of the screen. So there are two maps for each plot: what the second one calls samples
// are the points that the first one's reducer delivers.

#include <array>
#include <cstdint>

#include "hardware/setup/acquisition_factors.h"
#include "hardware/setup/vertical_scale.h"

namespace orvista {

// Buckets are the points or columns of a window, numbered from its left edge; each takes the samples of its time.
struct tPlotXMap {
    // Where the hardware begins with the first mapped bucket. Interpolating, it needs the last sample before the
    // bucket's edge and how far that edge lies behind it.
    struct tStart {
        std::int64_t sample = 0;     // the first one in the bucket, or that one; from the trigger on
        tTicks fine = 0;             // from the sample to the edge
        std::uint32_t fraction = 0;  // what its sum of fractions begins with, 2^32 = one sample
        double late = 0;             // samples from a bucket's edge to the first one that it holds, on average
    };

    ePlotIndex index = ePlotIndex::main;
    eAcqKind kind = eAcqKind::analog;

    std::uint32_t samplesPerBucket = 0;  // 0: there are fewer samples than buckets, and the hardware interpolates
    std::uint32_t fraction = 0;          // the rest of it, 2^32 = one sample
    std::uint32_t firstSize = 0;         // like samplesPerBucket; less where the record ends inside of a bucket
    std::uint32_t lastSize = 0;
    int columns = 0;      // of the whole window
    int firstBucket = 0;  // those that the record covers; none when the last one is before the first
    int lastBucket = -1;
    bool fineStart = false;        // the fine word of the record's address tells the hardware what lies before a sample
    std::array<tStart, 4> starts;  // by analog channel; digital and serial sources use the first one

    bool IsValid() const { return lastBucket >= firstBucket; }
    int Count() const { return IsValid() ? lastBucket - firstBucket + 1 : 0; }
    double SamplesPerBucket() const { return samplesPerBucket + fraction * 0x1p-32; }
    const tStart& Start(eChanId source) const {
        return starts[kind == eAcqKind::analog && KindOf(source) == eSourceKind::analog ? Number(source) : 0];
    }
};

// Samples of a record to the points of a window's reduced record.
tPlotXMap MapSamples(ePlotIndex index, const cDvrAcqFactors& record, const cDvrAcqFactors& window);
// These points to columns of the screen.
tPlotXMap MapPoints(const tPlotXMap& samples, int columns = cDvrXAxis::kPixels);

// How much later than its place in the window a point's sample was taken, in seconds: a bucket that holds whole samples
// begins with the next one, which channels that are sampled in turn have at different times.
double PointLateness(const tPlotXMap& samples, const cDvrAcqFactors& record, eChanId channel);

// A plot's record and its window, as the next acquisition will have them or, for the last plots, as the record on the
// screen has them.
struct tPlotFactors {
    const cDvrAcqFactors& record;
    const cDvrAcqFactors& window;
};
tPlotFactors FactorsOf(eAcqKind kind, ePlotIndex index);
inline tPlotXMap SampleMap(eAcqKind kind, ePlotIndex index) {
    const auto [record, window] = FactorsOf(kind, index);
    return MapSamples(index, record, window);
}

// How much later than their places in the record say the samples of a channel were taken: channels that share a
// converter are sampled in turn, a channel's skew takes its cable's time back, and the hardware has delays of its own.
// Digital and serial sources only have those of the trigger.
tTicks SampleLateness(const cDvrAcqFactors& record, eChanId channel);

// Screen code = 128 + (code - 128) x gain + offset, 25 codes a division; inverted: code - 128 with the other sign.
struct tPlotYScale {
    double gain = 1;
    double offset = 0;
    bool inverted = false;

    double Row(double code) const { return 128 + (inverted ? 128 - code : code - 128) * gain + offset; }
};

enum class ePlotHalf : std::uint8_t { whole, upper, lower };  // with zoom, the main window is the upper half

// `record` is how the samples were acquired, the others how they are shown: volts per division, and volts in the
// middle.
tPlotYScale MapVolts(const tVerticalScale& record, double voltsPerDivision, double offset,
                     ePlotHalf half = ePlotHalf::whole);

}  // namespace orvista
