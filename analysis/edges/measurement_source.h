#pragma once

// A source in one window, as measurements see it: its samples in one format, its thresholds and the edges around a
// reference. It is made once for each record and shared by all measurements. Whoever measures is the signal path, or
// has halted it.

#include <array>
#include <cstdint>
#include <vector>

#include "hardware/records/waveform_buffers.h"

namespace orvista {

// Measurement codes reach from -2048 to 2047 whatever the format of the record: 16 of them are one 8-bit code.
inline constexpr std::int16_t kHoleCode = -2048;  // no sample

// The samples at which the signal crossed the thresholds, in the order of time: lower, middle, upper when it rises.
// Digital channels cross the middle only; for them first and last are -1.
struct tSourceEdge {
    int first = -1;
    int middle = -1;
    int last = -1;
};

struct tMeasSource {
    eChanId source = eChanId::none;
    eWindow window = eWindow::main;
    tWaveBuffer* buffer = nullptr;  // the bits of a pod share theirs

    // The samples; see LoadMeasSamples. Empty: not loaded yet. Digital channels have none.
    std::vector<std::int16_t> codes;
    std::vector<std::int16_t> anyCodes;  // see CodesForSums
    int holes = 0;

    // Up to three edges in a row, rising and falling in turn; see EnsureEdgeList.
    int edgeCount = -1;  // -1: not searched yet
    std::array<tSourceEdge, 3> edges{};
    int selectedEdge = 0;  // the one nearest to the reference
    bool firstRising = false;
    bool missesEdges = false;  // the signal has more of them than the record tells

    // The sample around which edges are wanted: the record's own reference unless a measurement sets another one.
    int Reference() const { return mReference >= 0 ? mReference : buffer->time.refIndex; }
    void SetReference(int sample);  // -1: the record's own. The edges are searched anew.
    bool IsRising(int edge) const { return firstRising == (edge % 2 == 0); }

    bool IsDigital() const { return KindOf(source) == eSourceKind::digitalBit; }
    const tSigSource& Record() const { return *GetSigSourceRecord(source); }  // name and units
    double Volts(double code) const { return code * buffer->levels.mVoltsPerCode + buffer->levels.mOffsetVolts; }

    void Forget();  // what was made of the record

private:
    friend tMeasSource* MeasSourceOf(eChanId, eWindow);
    int mReference = -1;
    std::uint32_t mRecord = 0;  // the fill that all this was made of
};

// Null for what can't be measured: buses and trigger inputs. A record that was filled anew since has neither samples
// nor edges yet.
tMeasSource* MeasSourceOf(eChanId source, eWindow window);

// Whether the record's levels have one of these flags (levels.h).
inline bool Has(const tMeasSource& source, std::uint32_t flags) {
    return (source.buffer->levels.mLevelFlags & flags) != 0;
}

}  // namespace orvista
