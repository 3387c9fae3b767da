/*
 * Replaces the codes in the screen arrays, in place, by their running means. The public Add() goes
 * through the windows and channels of the last acquisition and hands each array to the private
 * one, which keeps a sum and a count per point. A code of 0 means that no sample came for a point.
 * The smallest count then tells how far a repetitive average has got.
 */
#include "hardware/records/averaging.h"

#include <algorithm>

#include "hardware/records/waveform_buffers.h"
#include "hardware/records/waveform_fill.h"
#include "hardware/setup/acquisition_factors.h"

namespace orvista {
void cAveraging::Add() {
    int least = mWanted;
    for (const eWindow window : {eWindow::main, eWindow::zoom}) {
        if (window == eWindow::zoom && !LastAcqSetup().IsZoomOn()) continue;
        const bool main = window == eWindow::main;
        const cDvrAcqFactors& record = LastAcqFactors().analog;
        const cDvrAcqFactors& points =
            LastAcqFactors().Plot(eAcqKind::analog, main ? ePlotIndex::main : ePlotIndex::zoom);
        const auto covered = static_cast<std::size_t>(CoveredPoints(record, points).count);
        for (const eChanId channel : record.mSources& kAnalogSources) {
            const std::span<std::uint32_t> words =
                SigWaveBufMgr().GetLaneArray(channel, main ? eWaveType::screenMain : eWaveType::screenZoom);
            // Each 32-bit word holds two codes; the limit keeps the span inside the array when
            // more points are covered.
            const std::span codes(reinterpret_cast<std::uint16_t*>(words.data()), std::min(covered, 2 * words.size()));
            const int count = Add(mPlaces[Index(window)][Number(channel)], codes);
            // Zoom is averaged too, but doesn't hold back the count.
            if (main) least = std::min(least, count);
        }
    }
    // In real time each record has all samples.
    mCount = IsRepetitiveMode(LastAcqFactors().analog.mAcqConfig) ? least : std::min(mCount + 1, mWanted);
}

int cAveraging::Add(tPlaces& places, std::span<std::uint16_t> codes) const {
    const auto wanted = static_cast<std::uint32_t>(mWanted);
    std::uint32_t least = wanted;
    // With another number of points the old sums no longer match their places, so averaging starts
    // again.
    if (places.size() != codes.size()) places.assign(codes.size(), {});
    for (std::size_t i = 0; i < codes.size(); ++i) {
        auto& [sum, count] = places[i];
        if (codes[i] != 0) {
            if (count == wanted)
                sum -= sum / count;
            else
                ++count;
            sum += codes[i];
        }
        if (count != 0) codes[i] = static_cast<std::uint16_t>((sum + count / 2) / count);  // also where none came now
        least = std::min(least, count);
    }
    return static_cast<int>(least);
}

}  // namespace orvista
