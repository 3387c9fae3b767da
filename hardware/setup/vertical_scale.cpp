/*
 * Keeps two sets of volts per code for the analog channels, working and acquired, under a single
 * lock. Settings go into the working set, AcquireScales copies it whole to the acquired one, and
 * later corrections touch only the acquired set. Sources that aren't analog read a default scale,
 * and writes to them are dropped.
 */
#include "hardware/setup/vertical_scale.h"

#include <array>
#include <mutex>

namespace orvista {
namespace {

struct tScales {
    std::mutex lock;
    std::array<tVerticalScale, 4> working;
    std::array<tVerticalScale, 4> acquired;
};

tScales& Scales() {
    static tScales scales;
    return scales;
}

bool IsChannel(eChanId source) {
    return KindOf(source) == eSourceKind::analog;
}

}  // namespace

tVerticalScale MakeVerticalScale(double fullScaleRange, double offset, int magnify, bool inverted) {
    const double codes = 8.0 * tVerticalScale::kCodesPerDivision;
    return {(inverted ? -fullScaleRange : fullScaleRange) * magnify / codes, offset};
}

tVerticalScale WorkingScale(eChanId channel) {
    std::scoped_lock hold(Scales().lock);
    return IsChannel(channel) ? Scales().working[Number(channel)] : tVerticalScale{};
}

void SetWorkingScale(eChanId channel, const tVerticalScale& scale) {
    std::scoped_lock hold(Scales().lock);
    if (IsChannel(channel)) Scales().working[Number(channel)] = scale;
}

tVerticalScale AcquiredScale(eChanId channel) {
    std::scoped_lock hold(Scales().lock);
    return IsChannel(channel) ? Scales().acquired[Number(channel)] : tVerticalScale{};
}

void AcquireScales() {
    std::scoped_lock hold(Scales().lock);
    Scales().acquired = Scales().working;
}

void InvertAcquiredScale(eChanId channel) {
    // Takes no lock here: ScaleAcquired does, and a std::mutex can't be locked twice by one
    // thread.
    ScaleAcquired(channel, -1);
}

void ScaleAcquired(eChanId channel, double factor) {
    std::scoped_lock hold(Scales().lock);
    if (!IsChannel(channel)) return;
    tVerticalScale& scale = Scales().acquired[Number(channel)];
    // Scaling both terms scales every reading: with factor 10, 1.5 V becomes 15 V.
    scale = {scale.voltsPerCode * factor, scale.offset * factor};
}

}  // namespace orvista
