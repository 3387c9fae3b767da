/*
 * Replaces the time record in job by its spectrum, as effective values or in decibels. Samples are
 * read, holes between them are filled, and the powers from the FFT then decide the new count of
 * values, the step of the frequency axis and the end. A scale is chosen last, since the one for
 * effective values needs the finished results.
 */
#include "analysis/math/spectrum.h"

#include <algorithm>
#include <cmath>

#include "analysis/math/fft_manager.h"
#include "analysis/math/result_scale.h"
#include "analysis/math/source_values.h"

namespace orvista {
namespace {

constexpr double kDbmOverDbv = 13.01;  // 1 V at 50 ohm

// 20 dB a division, and the top above the largest sine that the source's record can hold.
tMathScale ScaleForDecibels(const tMathJob& job, double shift) {
    constexpr double range = 160, room = 5.9 + 2;
    const double span = ConverterStep(job.source1) * 2 * job.source1.scale.centre;
    // A sine as high as span has an effective value of span / √8: without a shift, 8 V give 9.03
    // dB, the reference becomes -63 and the top, 80 dB higher, 17.
    const double largest = 20 * std::log10(span / std::sqrt(8)) + shift;
    return {range, std::ceil(largest + room - range / 2)};
}

// 0 lies a division above the bottom.
tMathScale ScaleForVolts(const tMathJob& job) {
    const double highest = *std::ranges::max_element(job.values);
    const double range = RoundRangeUp(1.4676 * highest, job.setup);
    // The reference is the middle, so the bottom lies at 0.375 - 0.5 = -0.125 of the range, one
    // division of eight.
    return {range, 0.375 * range};
}

double ShiftOf(const tMathSetup& setup) {
    return setup.unit.first == eBaseUnits::dBm ? kDbmOverDbv : 0;
}

}  // namespace

eMathErrorMsg ComputeSpectrum(tMathJob& job) {
    constexpr std::size_t fewest = 64;
    std::vector<double> samples(job.values.size());
    ReadValues(job.source1, 0, samples);
    const std::span<const double> filled = FillHoles(samples);
    if (filled.size() < fewest) return eMathErrorMsg::noData;

    const std::span<const float> powers = FftManager().ComputePower(filled, job.setup.fftWindow);
    const int bins = static_cast<int>(powers.size());
    // The right side still uses the interval of the samples: 1000 bins from samples 1 ns apart lie
    // 500 kHz apart.
    job.time = {.interval = 1 / (2 * bins * job.time.interval), .count = bins, .last = bins - 1, .screenSamples = bins};
    job.values.resize(powers.size());
    job.end = bins;
    if (powers.empty()) return eMathErrorMsg::none;  // halted

    // A sine has half of its power in the negative frequencies.
    if (job.setup.fftVertical == eFftVertType::voltsRms) {
        std::ranges::transform(powers, job.values.begin(), [](float power) { return std::sqrt(2 * power); });
        if (job.setup.chooseScale) job.scale = ScaleForVolts(job);
    } else {
        const double shift = ShiftOf(job.setup);
        // 10 log10(2 p) is octave * log2(p) + octave, hence octave in the constant, too.
        const auto octave = static_cast<float>(10 * std::log10(2.0)), constant = static_cast<float>(octave + shift);
        std::ranges::transform(powers, job.values.begin(),
                               [=](float power) { return octave * std::log2(power) + constant; });
        if (job.setup.chooseScale) job.scale = ScaleForDecibels(job, shift);
    }
    return eMathErrorMsg::none;
}

double DecibelsOfSine(double shown, const tMathSetup& setup) {
    const bool isInDecibels = setup.fftVertical == eFftVertType::decibels;
    return isInDecibels ? shown - ShiftOf(setup) : 20 * std::log10(std::max(shown, 1e-30));
}

}  // namespace orvista
