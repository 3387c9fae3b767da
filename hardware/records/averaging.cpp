#include "hardware/records/averaging.h"

#include <algorithm>

#include "hardware/records/waveform_buffers.h"
#include "hardware/setup/acquisition_factors.h"

namespace orvista {

void cAveraging::Add() {
    mFading = mCount == mWanted;
    mCount = std::min(mCount + 1, mWanted);
    for (const eWindow window : {eWindow::main, eWindow::zoom}) {
        if (window == eWindow::zoom && !LastAcqSetup().IsZoomOn()) continue;
        const bool main = window == eWindow::main;
        const cDvrAcqFactors& record =
            LastAcqFactors().Plot(eAcqKind::analog, main ? ePlotIndex::main : ePlotIndex::zoom);
        for (const eChanId channel : record.mSources& kAnalogSources) {
            const std::span<std::uint32_t> words =
                SigWaveBufMgr().GetLaneArray(channel, main ? eWaveType::screenMain : eWaveType::screenZoom);
            const std::size_t codes = std::min<std::size_t>(record.mDepth, 2 * words.size());
            Add(mSums[Index(window)][Number(channel)], {reinterpret_cast<std::uint16_t*>(words.data()), codes});
        }
    }
}

void cAveraging::Add(tSums& sums, std::span<std::uint16_t> codes) const {
    const auto count = static_cast<std::uint32_t>(mCount);
    if (sums.size() != codes.size()) sums.assign(codes.size(), 0);
    for (std::size_t i = 0; i < codes.size(); ++i) {
        std::uint32_t sum = sums[i];
        std::uint32_t code = codes[i];
        if (mFading) sum -= sum / count;
        // A place without a sample, now or in all records before, takes the others' value.
        if (code == 0 && count > 1) code = sum / (count - 1);
        if (sum == 0) sum = code * (count - 1);
        sums[i] = sum + code;
        codes[i] = static_cast<std::uint16_t>((sums[i] + count / 2) / count);
    }
}

}  // namespace orvista
