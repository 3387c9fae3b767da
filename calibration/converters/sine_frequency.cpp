/*
 * Finds the frequency of a sine in two stages. Counting rising edges gives a first value, along
 * with the extremes of period and code; repeated least-squares steps then refine the frequency
 * alone. The first value has to be close, because each step treats the effect of a frequency error
 * as linear.
 */
#include "calibration/converters/sine_frequency.h"

#include <algorithm>
#include <cmath>
#include <complex>
#include <limits>
#include <numbers>

#include "calibration/converters/linear_equations.h"

namespace orvista {
namespace {

// From the rising edges. Where slices differ and noise adds to it, the samples cross the middle many times: an edge
// counts when it has come a quarter of the swing beyond it.
std::optional<tSineFrequency> CountPeriods(std::span<const std::uint8_t> codes, double interval) {
    if (codes.empty()) return std::nullopt;
    const auto [lowest, highest] = std::ranges::minmax(codes);
    const double middle = (lowest + highest) / 2.0, quarter = (highest - lowest) / 4.0;
    tSineFrequency found{0, std::numeric_limits<double>::max(), 0, lowest, highest};
    double crossing = 0, first = 0, last = 0;
    int edges = 0;
    // The samples may begin in the middle of an edge, so none counts before the signal has been
    // low once. A constant signal never gets there and ends without a result.
    bool isBelow = false;
    for (std::size_t i = 1; i < codes.size(); ++i) {
        const double before = codes[i - 1], code = codes[i];
        // Interpolates between the two samples: from 120 to 136 with the middle at 128, it is half
        // an interval after the first. Of several crossings on a noisy edge the latest one before
        // the edge counts is used.
        if (before < middle && code >= middle)
            crossing = (static_cast<double>(i - 1) + (middle - before) / (code - before)) * interval;
        if (code < middle - quarter) isBelow = true;
        if (!isBelow || code <= middle + quarter) continue;
        isBelow = false;
        if (edges++ == 0) {
            first = last = crossing;
            continue;
        }
        found.shortestPeriod = std::min(found.shortestPeriod, crossing - last);
        found.longestPeriod = std::max(found.longestPeriod, crossing - last);
        last = crossing;
    }
    // Three edges enclose two periods, the least that is accepted.
    if (edges < 3 || !(last > first)) return std::nullopt;
    found.frequency = (edges - 1) / (last - first);
    return found;
}

// One step of a least-squares fit of a sine, a cosine, a constant and the frequency.
std::optional<double> Improve(std::span<const std::uint8_t> codes, double interval, double frequency) {
    using std::complex;
    const double angle = 2 * std::numbers::pi * frequency * interval, count = static_cast<double>(codes.size());
    // Fits three unknowns, or four with the frequency's error as the last. Its term is the
    // derivative of the fitted sine, hence it needs the amplitudes of an earlier fit. Dividing i
    // by count keeps that term from growing with the number of samples, as Solve holds its pivots
    // against the largest coefficient.
    const auto fit = [&]<std::size_t unknowns>(tEquations<unknowns>& system, const complex<double>& amplitude) {
        complex<double> turn = 1;
        const complex<double> step = std::polar(1.0, angle);
        for (std::size_t i = 0; i < codes.size(); ++i) {
            std::array<double, unknowns> terms{turn.real(), turn.imag(), 1};
            // How the sine changes with the angle that all samples make together
            if constexpr (unknowns == 4)
                terms[3] =
                    static_cast<double>(i) / count * (amplitude.imag() * turn.real() - amplitude.real() * turn.imag());
            for (std::size_t row = 0; row < unknowns; ++row) {
                for (std::size_t column = 0; column < unknowns; ++column)
                    system[row][column] += terms[row] * terms[column];
                system[row][unknowns] += terms[row] * codes[i];
            }
            turn = {turn.real() * step.real() - turn.imag() * step.imag(),
                    turn.real() * step.imag() + turn.imag() * step.real()};
        }
        return Solve<unknowns>(system);
    };
    tEquations<3> sine{};
    if (!fit(sine, {})) return std::nullopt;
    tEquations<4> all{};
    if (!fit(all, {sine[0][3], sine[1][3]})) return std::nullopt;
    // The fourth unknown is the angle in radians gained over the whole capture. Over 10 ms, 0.0628
    // of it means 0.0628 / (2 * pi * 0.01) = 1 Hz.
    return frequency + all[3][4] / (2 * std::numbers::pi * interval * count);
}

}  // namespace

std::optional<tSineFrequency> EstimateSineFrequency(std::span<const std::uint8_t> codes, double sampleRate) {
    constexpr int steps = 4;
    auto found = CountPeriods(codes, 1 / sampleRate);
    for (int i = 0; found && i < steps; ++i) {
        const auto better = Improve(codes, 1 / sampleRate, found->frequency);
        if (!better) return std::nullopt;
        // Only the frequency is replaced; the periods and codes remain those of the count.
        found->frequency = *better;
    }
    return found;
}

}  // namespace orvista
