/*
 * Derives the delay range from what memory can hold for the next acquisition, or from the records
 * of the last one.
 */
#include "hardware/setup/delay_limits.h"

#include <algorithm>

#include "hardware/setup/acquisition_factors.h"

namespace orvista {
namespace {

constexpr std::array kKinds{eAcqKind::analog, eAcqKind::digital, eAcqKind::serial};

// A long delay loses its meaning: the clock's error then moves the picture by whole screens.
constexpr double kScreensAfterTrigger = 1000;
constexpr tDelayRange kLatest{1, 500};

cSourceSet SourcesOf(eAcqKind kind) {
    return kind == eAcqKind::analog ? kAnalogSources : kind == eAcqKind::digital ? kDigitalSources : kSerialSources;
}

}  // namespace

tDelayRange AcquirableDelays(const cDvrXAxis& axis) {
    tTicks memory = 0;
    for (const eAcqKind kind : kKinds) {
        // A copy, so that trying the needed sources leaves AcqFactors() untouched.
        cDvrAcqFactors factors = AcqFactors().Of(kind);
        factors.mSources = SignalSources().needed.Get() & SourcesOf(kind);
        if (factors.mSources.IsEmpty()) continue;
        const tTicks longest = factors.MaxMemoryTime(axis);
        memory = memory == 0 ? longest : std::min(memory, longest);
    }
    // At least one screen, even when no kind is needed and memory is still 0.
    const double time = std::max(ToSeconds(memory), axis.FullScale());
    // With a 10 ms screen, Reference() 0.5 and 100 ms of memory, the minimum is 5 - 100 = -95 ms
    // and the maximum 10 s.
    return {axis.Reference() * axis.FullScale() - time,
            std::clamp(kScreensAfterTrigger * axis.FullScale(), kLatest.min, kLatest.max)};
}

tDelayRange RecordedDelays() {
    // Starting from 0 keeps the trigger itself in range: a record from 2 to 12 ms gives 0 to 12
    // ms.
    tDelayRange range{0, 0};
    for (const eAcqKind kind : kKinds) {
        const tAcqSetup::tRecord& record = LastAcqSetup().Record(kind);
        range.min = std::min(range.min, record.startTime);
        range.max = std::max(range.max, record.endTime);
    }
    return range;
}

}  // namespace orvista
