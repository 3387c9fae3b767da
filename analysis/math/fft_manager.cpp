/*
 * Turns a real record into the power of its frequencies. ComputePower renews the tables if the
 * length or window changed, packs the weighted samples into a complex array of half the length,
 * has Transform work on it and then separates the result into one value per frequency. Each
 * quarter step reads mWork, writes mNext and swaps the two, so the newest values are in mWork.
 * Tables, work memory and result belong to the object: the next call overwrites the span that the
 * last one returned.
 */
#include "analysis/math/fft_manager.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <numbers>
#include <numeric>
#include <utility>

#include "hardware/records/signal_path.h"

namespace orvista {
namespace {

// Factors of cos(0), cos(t), cos(2t)... over the samples. The first one is what a window leaves of an amplitude.
constexpr std::array<double, 5> FactorsOf(eFftWinType window) {
    constexpr double unit = 4096, hanning = 3833.5 / unit, blackmanHarris = 2.7;
    switch (window) {
        case eFftWinType::flatTop:
            return {3946.67 / unit, -7660.17 / unit, 5163.53 / unit, -1594.60 / unit, 138.68 / unit};
        case eFftWinType::hanning:
            return {hanning, -hanning};
        case eFftWinType::blackmanHarris:
            return {0.35875 * blackmanHarris, -0.48829 * blackmanHarris, 0.14128 * blackmanHarris,
                    -0.01168 * blackmanHarris};
        default:
            // The other factors are 0, so every sample weighs the same.
            return {1};
    }
}

}  // namespace

std::size_t cFftManager::LengthFor(std::size_t samples) {
    // 1000 samples give 2048, 1025 give 4096, and 10 are still filled up to 2048.
    return std::max<std::size_t>(2 * std::bit_ceil(samples), 2048);
}

void cFftManager::PrepareTurns(std::size_t length) {
    // The table covers the full length although the transform runs on half of it: the steps skip
    // entries, and the final separation needs all of the first half.
    if (mTurnRe.size() == length) return;
    mTurnRe.resize(length);
    mTurnIm.resize(length);
    for (std::size_t i = 0; i < length; ++i) {
        const double angle = -2 * std::numbers::pi * static_cast<double>(i) / static_cast<double>(length);
        mTurnRe[i] = static_cast<float>(std::cos(angle));
        mTurnIm[i] = static_cast<float>(std::sin(angle));
    }
}

// Arrays that lie a power of 2 apart would push each other out of the cache.
void cFftManager::PrepareWork(std::size_t size) {
    constexpr std::size_t gap = 16;
    mMemory.resize(4 * (size + gap));
    const auto part = [&](std::size_t i) { return std::span(mMemory).subspan(i * (size + gap), size); };
    // Set anew each time, since resizing can move the memory and the steps of the last transform
    // swapped the spans.
    mWork = {part(0), part(1)};
    mNext = {part(2), part(3)};
    // These are the zeros that follow the samples. Without them, values of the last transform
    // would remain there. mNext needs none, as a step writes all of it before it is read.
    std::ranges::fill(mWork.re, 0);
    std::ranges::fill(mWork.im, 0);
}

void cFftManager::PrepareWindow(eFftWinType window, std::size_t samples) {
    // The window spans the samples without the zeros, so the number of samples counts here and not
    // the transform's length.
    if (mWeights.size() == samples && mWindow == window) return;
    mWeights.resize(samples);
    mWindow = window;
    const std::array<double, 5> factors = FactorsOf(window);
    for (std::size_t i = 0; i < samples; ++i) {
        const double cosine = std::cos(2 * std::numbers::pi * static_cast<double>(i) / static_cast<double>(samples));
        double before = 1, now = cosine, sum = factors[0];  // cos(n t) = 2 cos(t) cos((n - 1) t) - cos((n - 2) t)
        for (std::size_t n = 1; n < factors.size(); ++n) {
            sum += factors[n] * now;
            // The new cosine is worked out before either variable changes. For a cosine of 0.5,
            // that is 60 degrees, the values go 0.5, -0.5, -1.
            before = std::exchange(now, 2 * cosine * now - before);
        }
        mWeights[i] = static_cast<float>(sum);
    }
}

// A step of the transform: groups of `length` values, `stride` of them interleaved, become four groups each. The
// results come out in order, so nothing needs to be sorted at the end.
void cFftManager::TransformQuarters(std::size_t length, std::size_t stride) {
    // One table serves all steps. With 2048 entries, a step of length 1024 takes every second one
    // and the next, of length 256, every eighth.
    const std::size_t quarter = length / 4, turn = mTurnRe.size() / length;
    const float *turnRe = mTurnRe.data(), *turnIm = mTurnIm.data();
    for (std::size_t p = 0; p < quarter; ++p) {
        const float w1Re = turnRe[p * turn], w1Im = turnIm[p * turn];
        const float w2Re = turnRe[2 * p * turn], w2Im = turnIm[2 * p * turn];
        const float w3Re = turnRe[3 * p * turn], w3Im = turnIm[3 * p * turn];
        // Inputs lie a quarter of the array apart, outputs only `stride` apart; this is what puts
        // the results in order. The __restrict holds because mWork and mNext are separate parts of
        // the memory.
        const float* __restrict re = mWork.re.data() + stride * p;
        const float* __restrict im = mWork.im.data() + stride * p;
        float* __restrict toRe = mNext.re.data() + 4 * stride * p;
        float* __restrict toIm = mNext.im.data() + 4 * stride * p;
        const std::size_t second = stride * quarter, third = 2 * second, fourth = 3 * second;
        for (std::size_t q = 0; q < stride; ++q) {
            const float evenSumRe = re[q] + re[q + third], evenSumIm = im[q] + im[q + third];
            const float evenRe = re[q] - re[q + third], evenIm = im[q] - im[q + third];
            const float oddSumRe = re[q + second] + re[q + fourth], oddSumIm = im[q + second] + im[q + fourth];
            const float oddRe = re[q + second] - re[q + fourth], oddIm = im[q + second] - im[q + fourth];
            const auto store = [&](std::size_t part, float a, float b, float wRe, float wIm) {
                toRe[q + part * stride] = a * wRe - b * wIm;
                toIm[q + part * stride] = a * wIm + b * wRe;
            };
            toRe[q] = evenSumRe + oddSumRe;
            toIm[q] = evenSumIm + oddSumIm;
            // Multiplying by -i or i only swaps the real and imaginary parts and changes a sign,
            // hence the crossed terms here and in the fourth group.
            store(1, evenRe + oddIm, evenIm - oddRe, w1Re, w1Im);
            store(2, evenSumRe - oddSumRe, evenSumIm - oddSumIm, w2Re, w2Im);
            store(3, evenRe - oddIm, evenIm + oddRe, w3Re, w3Im);
        }
    }
    std::swap(mWork, mNext);
}

bool cFftManager::Transform() {
    std::size_t length = mWork.re.size(), stride = 1;
    for (; length >= 4; length /= 4, stride *= 4) {
        if (IsSigPathHaltRequested()) return false;
        TransformQuarters(length, stride);
    }
    // 1024 values are done after five quarter steps, but 2048 leave pairs over. Their turn is 1,
    // and each pair writes only where it was read, so this works in place.
    if (length == 2)
        for (const std::span<float> part : {mWork.re, mWork.im})
            for (std::size_t i = 0; i < stride; ++i) {
                const float a = part[i], b = part[i + stride];
                part[i] = a + b;
                part[i + stride] = a - b;
            }
    return true;
}

std::span<const float> cFftManager::ComputePower(std::span<const double> samples, eFftWinType window) {
    const std::size_t length = LengthFor(samples.size()), bins = length / 2;
    PrepareTurns(length);
    PrepareWindow(window, samples.size());

    // Half as many complex values: an even sample and the odd one after it.
    PrepareWork(bins);
    // Taken away before weighting, or the window would spread a large constant part over the
    // lowest frequencies.
    const double mean = std::accumulate(samples.begin(), samples.end(), 0.0) / static_cast<double>(samples.size());
    const auto weighted = [&](std::size_t i) { return static_cast<float>(samples[i] - mean) * mWeights[i]; };
    for (std::size_t i = 0; i + 1 < samples.size(); i += 2) {
        mWork.re[i / 2] = weighted(i);
        mWork.im[i / 2] = weighted(i + 1);
    }
    // An odd last sample has no partner; the imaginary part beside it stays 0.
    if (samples.size() % 2) mWork.re[samples.size() / 2] = weighted(samples.size() - 1);
    if (!Transform()) return {};

    // Take the spectra of even and odd samples apart, and add them up.
    mPower.resize(bins);
    const float *re = mWork.re.data(), *im = mWork.im.data();
    const double amplitude = FactorsOf(window)[0] * static_cast<double>(samples.size());
    // The sums below are twice the spectrum and their squares four times the power, which 0.25
    // undoes. The zeros add nothing to a sine's amplitude, so only the real samples count.
    const auto perSample = static_cast<float>(0.25 / (amplitude * amplitude));
    // Frequency 0 has no mirror and isn't doubled, so the 4 makes up for the 0.25.
    mPower[0] = (re[0] + im[0]) * (re[0] + im[0]) * 4 * perSample;
    for (std::size_t k = 1; k < bins; ++k) {
        const std::size_t mirror = bins - k;
        const float evenRe = re[k] + re[mirror], evenIm = im[k] - im[mirror];
        // The odd samples were the imaginary part, so their spectrum is the other half of the sum
        // divided by i, which crosses re and im. The turn then accounts for their being one sample
        // late.
        const float oddRe = im[k] + im[mirror], oddIm = re[mirror] - re[k];
        const float sumRe = evenRe + oddRe * mTurnRe[k] - oddIm * mTurnIm[k];
        const float sumIm = evenIm + oddRe * mTurnIm[k] + oddIm * mTurnRe[k];
        mPower[k] = (sumRe * sumRe + sumIm * sumIm) * perSample;
    }
    return mPower;
}

cFftManager& FftManager() {
    static cFftManager manager;
    return manager;
}

}  // namespace orvista
