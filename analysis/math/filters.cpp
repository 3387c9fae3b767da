#include "analysis/math/filters.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "analysis/math/result_scale.h"
#include "analysis/math/source_values.h"
#include "hardware/records/signal_path.h"

namespace orvista {
namespace {

using std::numbers::pi;

// A recursive filter of second order. It starts as if the first value had always been there.
class cSection {
public:
    // numerator and denominator: powers 0 to 2 of s, with 1 where s is `cutoff`. The digital filter has the same
    // gain at the cutoff; `part` is that as a part of the samples' rate.
    cSection(std::array<double, 3> numerator, std::array<double, 3> denominator, double cutoff, double part) {
        const double g = cutoff / std::tan(pi * part);
        const auto [b0, b1, b2] = Transform(numerator, g);
        const auto [a0, a1, a2] = Transform(denominator, g);
        mB0 = b0 / a0, mB1 = b1 / a0, mB2 = b2 / a0, mA1 = a1 / a0, mA2 = a2 / a0;
        mGain = numerator[0] / denominator[0];
    }
    double Start(double value) {
        mSecond = mB2 * value - mA2 * mGain * value;
        mFirst = mB1 * value - mA1 * mGain * value + mSecond;
        return mGain * value;
    }
    double Next(double value) {
        const double result = mB0 * value + mFirst;
        mFirst = mB1 * value - mA1 * result + mSecond;
        mSecond = mB2 * value - mA2 * result;
        return result;
    }

private:
    static std::array<double, 3> Transform(const std::array<double, 3>& s, double g) {
        const double square = s[2] * g * g, plain = s[1] * g;
        return {square + plain + s[0], 2 * (s[0] - square), square - plain + s[0]};
    }
    double mB0, mB1, mB2, mA1, mA2, mGain;
    double mFirst = 0, mSecond = 0;
};

struct tFilter {
    std::vector<cSection> sections;
    double settling = 0;  // samples until nothing is left of the start
    double delay = 0;     // samples by which it is late
};

// 105 / (s^4 + 10 s^3 + 45 s^2 + 105 s + 105), which delays all frequencies alike.
tFilter MakeLowPass(double part) {
    constexpr double cutoff = 2.113917674904216;  // where it is 3 dB down
    if (part >= 0.5) return {};
    return {{{{9.14013089027709, 0, 0}, {9.14013089027709, 5.79242120564077, 1}, cutoff, part},
             {{11.48780047871304, 0, 0}, {11.48780047871304, 4.20757879435923, 1}, cutoff, part}},
            2.1017 / part,
            cutoff / (2 * pi * part)};
}

tFilter MakeHighPass(double part) {
    return {{{{0, 1, 0}, {1, 1, 0}, 1, std::min(part, 0.49)}}, 7 / (2 * pi * part), 0};
}

// A screen of the auto-scaled cutoff shows what the filter does: some ten or five cycles.
double ChooseCutoff(const tMathJob& job, double cyclesOnScreen) {
    const tMathLimits& limits = job.setup.cutoffs;
    const double wanted = cyclesOnScreen / (job.time.screenSamples * job.time.interval);
    return std::clamp(RoundRangeUp(wanted, {.ranges = limits}), limits.smallest, limits.largest);
}

}  // namespace

eMathErrorMsg ComputeFilter(tMathJob& job) {
    const tMathSetup& setup = job.setup;
    const bool isLowPass = setup.op == eFiltType::lowPass;
    double cutoff = isLowPass ? setup.lowPassCutoff : setup.highPassCutoff;
    if (setup.chooseCutoff) job.cutoff = cutoff = ChooseCutoff(job, isLowPass ? 10.508 : 5.57);
    tFilter filter = (isLowPass ? MakeLowPass : MakeHighPass)(cutoff * job.time.interval);

    ReadValues(job.source1, 0, job.values);
    if (setup.chooseScale) {
        const tExtremes span = FindExtremes(job.values);
        const double height = span.high - span.low;
        if (!span.IsEmpty()) job.scale = isLowPass ? FitScale(span, setup) : FitScale({-height, height}, setup, 0);
    }
    std::vector<double> samples = job.values;
    const std::span<double> filled = FillHoles(samples);
    const auto settled = static_cast<std::int64_t>(std::min(filter.settling, 1e9));
    if (settled >= std::ssize(filled)) return eMathErrorMsg::bandwidth;
    for (cSection& section : filter.sections) {
        filled[0] = section.Start(filled[0]);
        for (double& value : filled.subspan(1)) value = section.Next(value);
        if (IsSigPathHaltRequested()) return eMathErrorMsg::none;
    }

    const auto delay = static_cast<std::int64_t>(std::lround(filter.delay));
    const std::int64_t start = filled.data() - samples.data();
    job.first = static_cast<int>(start + std::max<std::int64_t>(settled - delay, 0));
    job.end = static_cast<int>(start + std::ssize(filled) - delay);
    for (int i = job.first; i < job.end; ++i) {
        double& value = job.values[static_cast<std::size_t>(i)];
        if (!std::isnan(value)) value = samples[static_cast<std::size_t>(i + delay)];
    }
    return eMathErrorMsg::none;
}

}  // namespace orvista
