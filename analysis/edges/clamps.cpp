/*
 * Makes holes of the samples that lie at the limits of a clamping probe or of the converter.
 * LimitsOf turns the clamp's volts into codes of the record's format, and MakeHoles sets what lies
 * at or beyond them to zero and tells which side was hit. ClipClampedSamples joins the two and
 * marks the record, so that a second call leaves it alone.
 */
#include "analysis/edges/clamps.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "hardware/setup/display_settings.h"

namespace orvista {
namespace {

// Both limits at zero stand for a channel without a clamp.
bool IsSet(const tClampLimits& clamp) {
    return clamp.low != 0 || clamp.high != 0;
}

// A sample at or beyond one of them doesn't count.
struct tLimits {
    int low;
    int high;
    eClipping atLow;
    eClipping atHigh;
};

tLimits LimitsOf(const tWaveBuffer& buffer, const tClampLimits& clamp, double attenuation) {
    const tCodeLimits range =
        CodeLimits(buffer.format == eSampleFormat::points ? eSampleFormat::codes8 : buffer.format);
    const bool wide = range.centre == 32768;
    // Samples close to the clamp count as clamped, too: 512 codes in the wide range, 2 in the
    // narrow one.
    const int edge = wide ? 32 : 0, margin = wide ? 512 : 2;
    tLimits limits{range.smallest + edge, range.largest - edge, clippedLow, clippedHigh};
    if (clamp.on) {
        // With the centre at 32768, a scale of 0.001, no offset and an attenuation of 1, an upper
        // clamp of 1 V is code 33768 and the limit 33256. Steps are clamped first, as a huge
        // quotient wouldn't fit an int.
        const auto code = [&](double volts) {
            const double steps = (volts * attenuation - buffer.scale.offset) / buffer.scale.scale;
            return range.centre + static_cast<int>(std::clamp(steps, -65536.0, 65536.0));
        };
        // With a negative scale the higher voltage has the lower code, so the two are sorted anew.
        const auto [low, high] = std::minmax({code(clamp.low), code(clamp.high)});
        // The converter may cut off before the clamp does.
        limits = {std::clamp(low + margin, limits.low, range.largest),
                  std::clamp(high - margin, range.smallest, limits.high), clampedLow, clampedHigh};
    }
    // For the same reason the low codes then report the upper side.
    if (buffer.scale.scale < 0) std::swap(limits.atLow, limits.atHigh);
    return limits;
}

template <class T>
std::uint32_t MakeHoles(std::span<T> codes, const tLimits& limits) {
    std::uint32_t clipping = 0;
    for (T& code : codes) {
        // Zero is a hole already and must not count as clipping at the low limit.
        if (code == 0 || (code > limits.low && code < limits.high)) continue;
        clipping |= code >= limits.high ? limits.atHigh : limits.atLow;
        code = 0;
    }
    return clipping;
}

std::uint32_t MakeHoles(std::span<tWavePoint> points, const tLimits& limits) {
    std::uint32_t clipping = 0;
    for (tWavePoint& point : points) {
        const auto [low, high] = std::minmax({point.any, point.first, point.minimum, point.maximum});
        // One value at a limit spoils the whole point, as its extremes no longer show the signal.
        if (low == 0 || (low > limits.low && high < limits.high)) continue;
        clipping |= high >= limits.high ? limits.atHigh : limits.atLow;
        point = {};
    }
    return clipping;
}

}  // namespace

bool HasClamp(eChanId source) {
    return KindOf(source) == eSourceKind::analog && IsSet(GetDisplaySettings().clamps[IndexInKind(source)]);
}

bool ClipClampedSamples(tWaveBuffer& buffer) {
    // A record without a clamp isn't marked, so it can still be clipped if one is set later.
    if (!buffer.HasSamples() || (buffer.clipping & clampsLooked) || !HasClamp(buffer.source)) return false;
    const tDisplaySettings settings = GetDisplaySettings();
    const auto channel = static_cast<std::size_t>(IndexInKind(buffer.source));
    const tLimits limits = LimitsOf(buffer, settings.clamps[channel], settings.probeAttenuation[channel]);
    std::uint32_t clipping = 0;
    if (buffer.format == eSampleFormat::codes8) clipping = MakeHoles(buffer.Codes8(), limits);
    if (buffer.format == eSampleFormat::codes16) clipping = MakeHoles(buffer.Codes16(), limits);
    if (buffer.format == eSampleFormat::points) clipping = MakeHoles(buffer.Points(), limits);
    buffer.ResetAnalysis();
    buffer.clipping = clampsLooked | clipping;
    return true;
}

}  // namespace orvista
