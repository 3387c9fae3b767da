/*
 * Chooses a channel's next scale, offset and trigger level from the highest and lowest converter
 * codes of a voltmeter result. Next drops the first result after a change, then passes a signal
 * that is seen whole to Fit and one that is cut off to Search. The members hold just the progress
 * of a search, not the range itself, so the caller has to apply what Next returns and hand it back
 * as `now`.
 */
#include "settings/acquisition/voltmeter_range.h"

#include <algorithm>
#include <cmath>

#include "runtime/number_rounding.h"
#include "settings/acquisition/voltmeter_reading.h"

namespace orvista::ctrl {
namespace {

constexpr double halfScreen = 4;  // divisions
// In the channel's unit, except leastStep, which is in divisions. leastSpan keeps a flat signal
// from asking for a scale of zero: 0.001 / 4 gives 0.00025, which leastScale then raises to 0.01.
constexpr double leastScale = 0.01, leastSpan = 1e-3, leastStep = 0.02;

bool Holds(const Limits& limits, double value) {
    return value >= limits.min && value <= limits.max;
}

// Dividing by 2.0 keeps half codes: 100 and 103 give 101.5, not 101.
double Middle(const tCodeExtremes& codes, const tVerticalScale& volts) {
    return volts.Volts((codes.highest + codes.lowest) / 2.0);
}

// The tolerance is relative, so rounding in a stored scale doesn't make it count as a step between
// those of the table.
bool IsTableStep(double scale) {
    return std::abs(TableStep(NearestTableStep(scale)) - scale) < 1e-6 * scale;
}

// The smallest scale from a quarter of the span on that shows all of it, with the offset as far as it goes there.
double FittingScale(double bottom, double top, double span, double offset, const tRangeLimits& limits) {
    // A lower step number is a larger scale. A span of 2 starts at 0.5 per division, where a
    // centred signal fills half of the screen's eight divisions. The loop ends at the largest
    // allowed scale even if the signal doesn't fit there.
    for (int step = NearestTableStep(span / halfScreen);; --step) {
        const double scale = std::clamp(std::max(TableStep(step), leastScale), limits.scale.min, limits.scale.max);
        const double most = limits.mostOffset(scale), centre = std::clamp(offset, -most, most);
        const bool fits = centre - halfScreen * scale <= bottom && centre + halfScreen * scale >= top;
        if (fits || scale >= limits.scale.max) return scale;
    }
}

}  // namespace

void cAutoRange::FindAgain() {
    mWasAbove = mWasBelow = mHasOvershot = false;
    mStep = firstStep;
}

// The whole signal is seen.
tChannelRange cAutoRange::Fit(const tCodeExtremes& codes, const tVerticalScale& volts, tChannelRange range,
                              const tRangeLimits& limits, std::optional<double> reading) {
    FindAgain();
    const double top = volts.Volts(codes.highest), bottom = volts.Volts(codes.lowest), middle = Middle(codes, volts);
    const double span = std::max(top - bottom, leastSpan);
    // A signal below one division lets level and offset stay up to 0.2 divisions outside it; a
    // larger one wants them in its middle half. From 0 to 4 V at 1 V per division the margin is
    // -1, so 1 to 3 V may stay.
    const double margin = span < range.scale ? 0.2 * range.scale : -0.25 * span;
    const auto isOff = [&](double value) { return value > top + margin || value < bottom - margin; };
    const double scale = range.scale;
    if (Holds(limits.level, middle) && isOff(range.level)) range.level = middle;
    if (Holds(limits.offset, middle) && isOff(range.offset)) range.offset = middle;

    const double found = FittingScale(bottom, top, span, range.offset, limits);
    // Both conditions keep the scale from flickering: it must change by over a tenth, and the
    // signal must cover less than two or more than eight divisions.
    bool isWanted = std::abs(found - scale) > 0.1 * scale && (span < 2 * scale || span > 8 * scale);
    if (reading) {
        const bool isNear = std::abs(found - *reading) < std::abs(0.05 * *reading);
        // With an offset of 10 V, a found scale below 0.5 V is not worth following.
        if (found < 0.05 * std::abs(range.offset) || isNear) isWanted = false;
    }
    // A scale between table steps is replaced even when no change is wanted otherwise.
    if (isWanted || !IsTableStep(scale)) range.scale = found;
    return range;
}

// It is cut off: the scale grows, and the offset goes to where it is cut off. Once it has gone too far, by ever smaller
// steps.
tChannelRange cAutoRange::Search(const tCodeExtremes& codes, const tVerticalScale& volts, tChannelRange range,
                                 const tRangeLimits& limits) {
    const bool isAbove = IsCutOffAbove(codes.highest), isBelow = IsCutOffBelow(codes.lowest);
    // Must be taken before the scale grows, as it is the old screen's edge. With offset 0 and a
    // scale going from 1 to 2, a signal cut off above moves the offset to 4 + 4 * 2 = 12, so the
    // new screen begins at 4, where the old one ended.
    const double edge = (isAbove ? halfScreen : -halfScreen) * range.scale;
    const double larger = std::max(TableStep(NearestTableStep(range.scale) - 1), leastScale);
    if (Holds(limits.scale, larger)) range.scale = larger;
    const double middle = Middle(codes, volts);
    if (Holds(limits.level, middle) && std::abs(middle - range.level) > 0.1 * std::abs(range.level))
        range.level = middle;

    // Halves when a side that was cut off no longer is: above, below, below, above gives steps of
    // 2, 2 and 1 divisions from the second result on.
    if ((mWasBelow && !isBelow) || (mWasAbove && !isAbove)) mStep = std::max(mStep / 2, leastStep);
    // With both ends cut off no direction is better, so the offset stays and just the larger scale
    // can help.
    if (isAbove && isBelow) {
        FindAgain();
        return range;
    }
    // Compares with the previous result, so it has to come before the two flags are overwritten.
    // Once set, it stays until FindAgain.
    mHasOvershot |= isAbove ? mWasBelow : mWasAbove;
    mWasAbove = isAbove;
    mWasBelow = isBelow;
    const double side = isAbove ? 1 : -1;
    const double offset =
        range.offset + (mHasOvershot ? side * mStep * range.scale : edge + side * halfScreen * range.scale);
    if (Holds(limits.offset, offset)) range.offset = offset;
    return range;
}

std::optional<tChannelRange> cAutoRange::Next(const tCodeExtremes& codes, const tVerticalScale& volts,
                                              const tChannelRange& now, const tRangeLimits& limits,
                                              std::optional<double> reading) {
    if (!mHasSettled) {
        mHasSettled = true;
        return {};
    }
    const bool isSeen = !IsCutOffAbove(codes.highest) && !IsCutOffBelow(codes.lowest);
    const tChannelRange next = isSeen ? Fit(codes, volts, now, limits, reading) : Search(codes, volts, now, limits);
    // An unchanged range leaves mHasSettled true, so the next result is judged at once. This also
    // ends a search that has reached its limits.
    if (next == now) return {};
    mHasSettled = false;
    return next;
}

}  // namespace orvista::ctrl
