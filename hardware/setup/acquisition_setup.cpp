/*
 * Each setter marks a change before it stores the value, because the mark can call a hook that
 * ends the running acquisition while its old settings still stand. CopyFrom() reuses setters to
 * mark differences in the target, then takes over the settings, the published records and the
 * routine. The two shared records are made on first use, each bound to its own change record.
 */
#include "hardware/setup/acquisition_setup.h"

#include <algorithm>

namespace orvista {

void tAcqSetup::CopyFrom(const tAcqSetup& other) {
    const tSettings& from = other.mSettings;
    SetTimeMode(from.timeMode);
    SetZoom(from.zoom);
    SetAcqMode(from.acqMode);
    SetAvgCount(from.avgCount);
    SetRealtime(from.realtime);
    SetDither(from.dither);
    if (from.segmentCount != mSettings.segmentCount) SetSegmentCount(from.segmentCount);
    // Compared here because SetRunMode() would also mark a stop that is merely copied again.
    if (from.runMode != mSettings.runMode) mChange->Mark(eChange::runState);
    // Comes last, as the comparisons above need the old values; it also brings over what they
    // leave out, such as indexSegment.
    mSettings = from;
    mRecords = other.mRecords;
    mMeas = other.mMeas;
    mRoutine = other.mRoutine;
}

void tAcqSetup::SetRunMode(eRunMode mode) {
    // A second stop counts as a change too: it ends what was started in between for a measurement.
    if (mode == eRunMode::stopped || mode != mSettings.runMode) mChange->Mark(eChange::runState);
    mSettings.runMode = mode;
}

bool tAcqSetup::IsRunning() const {
    switch (mSettings.runMode) {
        case eRunMode::running:
        case eRunMode::single:
        case eRunMode::digitize:
        case eRunMode::singleDigitize:
            return true;
        default:
            return false;
    }
}

void tAcqSetup::SetSegmented(eSegmentedMode mode) {
    if (mode != eSegmentedMode::off && mode != mSettings.segmented) mChange->Mark(eChange::segments);
    mSettings.segmented = mode;
}

void tAcqSetup::SetSegmentCount(int count) {
    if (count > 1 && count != mSettings.segmentCount) mChange->Mark(eChange::segments);
    mSettings.segmentCount = std::max(count, 1);
}

void tAcqSetup::SetIndexSegment(int index) {
    if (mSettings.segmentCount > 1) mChange->Mark(eChange::segments);
    mSettings.indexSegment = std::max(index, 0);
}

double tAcqSetup::GetMeasSampleRate(eWindow window) const {
    for (const tRecord& record : mMeas[Index(window)])
        if (record.sampleRate > 0) return record.sampleRate;
    return 0;
}

std::int64_t tAcqSetup::GetMeasPoints(eWindow window) const {
    return std::max(MeasRecord(eAcqKind::analog, window).points, MeasRecord(eAcqKind::digital, window).points);
}

tAcqSetup& AcqSetup() {
    // DvrChanges() finishes its construction first, so it is destroyed after setup, which points
    // into it.
    static tAcqSetup setup(DvrChanges().acquisition);
    return setup;
}

tAcqSetup& LastAcqSetup() {
    static tAcqSetup setup(DvrChanges().lastAcquisition);
    return setup;
}

}  // namespace orvista
