/*
 * Keeps the thresholds of each source and turns them into the units that edge searches work in.
 * SetThresholds stores a definition, drops the edges found with the old one and has
 * ComputeCodeThresholds renew volts and sample codes in each of the source's buffers.
 * ThresholdCodesOf works out measurement codes anew on each call and stores nothing.
 */
#include "analysis/edges/thresholds.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "analysis/edges/levels.h"

namespace orvista {
namespace {

std::array<tMeasThresholds, kSources>& Definitions() {
    static std::array<tMeasThresholds, kSources> definitions;
    return definitions;
}

bool IsSource(eChanId source) {
    return Number(source) >= 0 && Number(source) < kSources;
}

// Also of values that no integer holds, and of what isn't a number (0).
int RoundWithin(double value, int limit) {
    // Clamping comes before rounding, as lround has no defined result for what a long can't hold.
    return value != value ? 0 : static_cast<int>(std::lround(std::clamp<double>(value, -limit, limit)));
}

std::uint16_t CodeOf(double volts, const tWaveScale& scale) {
    const double largest = scale.centre == 128 ? 255 : 65535;
    constexpr double slack = 1 + 1e-9;  // a level that is a code is that code, in spite of rounding
    // Truncation goes towards the centre. With a centre of 128, a quotient that came out as
    // 28.9999999999 becomes 29.00000003 with the slack and gives 157 instead of 156.
    const double code = scale.centre + std::trunc((volts - scale.offset) / scale.scale * slack);
    return static_cast<std::uint16_t>(code > 0 ? std::min(code, largest) : 0);
}

}  // namespace

tMeasThresholds ThresholdsOf(eChanId source) {
    return IsSource(source) ? Definitions()[Number(source)] : tMeasThresholds{};
}

void SetThresholds(eChanId source, const tMeasThresholds& thresholds) {
    if (!IsSource(source)) return;
    // Stored before the loop, because ComputeCodeThresholds reads the definition back from here.
    Definitions()[Number(source)] = thresholds;
    for (eWaveType type : WaveTypesOf(KindOf(source))) {
        tWaveBuffer& buffer = *GetSigWaveBuffer(source, type);
        if (buffer.edges) buffer.edges->Reset();
        if (buffer.edgeStats) buffer.edgeStats->Reset();
        if (!(buffer.levels.mLevelFlags & noLevels)) ComputeCodeThresholds(buffer);
        if (tMeasSource* state = MeasSourceOf(source, WindowOf(type))) state->edgeCount = -1;
    }
}

tThresholdCodes ThresholdCodesOf(const tMeasSource& source) {
    const tMeasThresholds thresholds = ThresholdsOf(source.source);
    const tWaveLevels& levels = source.buffer->levels;
    const auto code = [&](double threshold) {
        if (thresholds.type == eThresholdDef::absolute)
            return RoundWithin((threshold - levels.mOffsetVolts) / levels.mVoltsPerCode, 2048);
        // With the base at -1000 and the top at 1000, thresholds of 0.1, 0.5 and 0.9 give -800, 0
        // and 800.
        return RoundWithin(levels.mBaseCode + (levels.mTopCode - levels.mBaseCode) * threshold, 32767);
    };
    return {code(thresholds.lower), code(thresholds.middle), code(thresholds.upper)};
}

bool IsTooLowForEdges(const tMeasSource& source) {
    return Has(source, lowSignal) && ThresholdsOf(source.source).type != eThresholdDef::absolute;
}

void ComputeCodeThresholds(tWaveBuffer& buffer) {
    const tMeasThresholds thresholds = ThresholdsOf(buffer.source);
    tWaveLevels& levels = buffer.levels;
    const auto level = [&](double threshold) {
        if (thresholds.type == eThresholdDef::absolute) return threshold;
        // Raw levels of 8-bit records count 256ths of a code.
        const double unit = buffer.scale.centre == 128 ? 256 : 1;
        const double top = buffer.scale.Volts(levels.mRawTop / unit);
        const double base = buffer.scale.Volts(levels.mRawBase / unit);
        // An inverted channel can have its top code at the lower voltage, so this counts up from
        // the smaller one: between -1 V and 3 V, 0.1 is -0.6 V.
        return std::min(base, top) + std::abs(top - base) * threshold;
    };
    levels.mLowerLevel = level(thresholds.lower);
    levels.mMiddleLevel = level(thresholds.middle);
    levels.mUpperLevel = level(thresholds.upper);
    // Codes of an inverted channel fall while its signal rises. The lower code is always the smaller one.
    const bool inverted = buffer.scale.scale < 0;
    levels.mLowerCode = CodeOf(inverted ? levels.mUpperLevel : levels.mLowerLevel, buffer.scale);
    levels.mMiddleCode = CodeOf(levels.mMiddleLevel, buffer.scale);
    levels.mUpperCode = CodeOf(inverted ? levels.mLowerLevel : levels.mUpperLevel, buffer.scale);
}

}  // namespace orvista
