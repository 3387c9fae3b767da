/*
 * Rates a channel by how far its samples of a sine stray from the best fitting sine. The channel's
 * own samples are picked out of its chip's raw stream, and their frequency is estimated unless the
 * caller gives it. Least-squares fits at that fixed frequency then yield the amplitude and what is
 * left over, and their ratio becomes a number of bits. Samples that can't be used come back as a
 * fault, with bits at 0.
 */
#include "calibration/converters/effective_bits.h"

#include <algorithm>
#include <cmath>
#include <complex>
#include <numbers>
#include <vector>

#include "calibration/converters/converter_bench.h"
#include "calibration/converters/converter_steps.h"
#include "calibration/converters/linear_equations.h"
#include "calibration/converters/sine_frequency.h"
#include "hardware/chips/settling_manager.h"
#include "hardware/frontend/converter_chip.h"
#include "runtime/debug_output.h"

namespace orvista {
namespace {

// A constant, and cosine and sine of a frequency and its multiples: what comes nearest to the samples.
template <std::size_t harmonics>
class cHarmonicFit {
public:
    // Sums up the normal equations in one pass over the samples. The matrix is symmetric, so only
    // its upper half is summed, and the lower half is copied from it before Solve. If Solve finds
    // no definite solution, all coefficients are 0 and IsGood() tells so.
    cHarmonicFit(std::span<const std::uint8_t> codes, double angle) : mCodes(codes), mAngle(angle) {
        tEquations<terms> system{};
        ForSamples([&](const tTerms& values, double code) {
            for (std::size_t row = 0; row < terms; ++row) {
                for (std::size_t column = row; column < terms; ++column)
                    system[row][column] += values[row] * values[column];
                system[row][terms] += values[row] * code;
            }
        });
        for (std::size_t row = 0; row < terms; ++row)
            for (std::size_t column = 0; column < row; ++column) system[row][column] = system[column][row];
        mIsGood = Solve<terms>(system);
        for (std::size_t i = 0; i < terms; ++i) mCoefficients[i] = mIsGood ? system[i][terms] : 0;
    }

    bool IsGood() const { return mIsGood; }
    double Amplitude() const { return std::hypot(mCoefficients[1], mCoefficients[2]); }

    struct tRest {
        double largest = 0, squares = 0;
    };
    tRest Rest() const {
        tRest rest;
        ForSamples([&](const tTerms& values, double code) {
            for (std::size_t i = 0; i < terms; ++i) code -= mCoefficients[i] * values[i];
            rest.largest = std::max(rest.largest, code);
            rest.squares += code * code;
        });
        return rest;
    }

private:
    static constexpr std::size_t terms = 1 + 2 * harmonics;
    using tTerms = std::array<double, terms>;

    template <class Use>
    void ForSamples(Use use) const {
        // Each harmonic is a complex number of length 1 that is turned by a fixed angle per
        // sample, which spares a sine and cosine for every one. The terms are in the order
        // constant, cosine 1, sine 1, cosine 2 and so on; Amplitude() relies on that.
        std::array<std::complex<double>, harmonics> turns, steps;
        turns.fill(1);
        for (std::size_t i = 0; i < harmonics; ++i) steps[i] = std::polar(1.0, mAngle * static_cast<double>(i + 1));
        tTerms values{1};
        for (const std::uint8_t code : mCodes) {
            for (std::size_t i = 0; i < harmonics; ++i) {
                const double re = turns[i].real(), im = turns[i].imag();
                values[1 + 2 * i] = re;
                values[2 + 2 * i] = im;
                turns[i] = {re * steps[i].real() - im * steps[i].imag(), re * steps[i].imag() + im * steps[i].real()};
            }
            use(values, code);
        }
    }

    std::span<const std::uint8_t> mCodes;
    double mAngle;
    bool mIsGood;
    tTerms mCoefficients;
};

std::vector<std::uint8_t> Capture(const tSampleTurn& turn, int points) {
    const auto first = FindSliceZero(turn.chip);
    if (!first) return {};
    const std::vector<std::uint8_t> all =
        Zirra().Capture(turn.chip, static_cast<std::size_t>(points) * turn.step + kSlices);
    std::vector<std::uint8_t> own(points);
    // The remainder gives the channel's earliest sample. With slice 0 at 5, turn.first 1 and a
    // step of 2, it is 6 % 2 = 0, and samples 0, 2, 4 follow. As the place starts below the step,
    // the last one read lies below points * step.
    std::size_t place = (*first + turn.first) % turn.step;
    for (std::uint8_t& code : own) {
        code = all[place];
        place += turn.step;
    }
    return own;
}

}  // namespace

tEffBits MeasureEffBits(const tEffBitsQuestion& question) {
    const eChanId channel{question.channel};
    if (!SignalSources().needed.IsMember(channel)) return {eEffBitsFault::channelOff};
    const tSampleTurn turn = Zirra().TurnOf(channel);
    if (question.points > static_cast<int>(cZirra::mostSamples) / turn.step) return {eEffBitsFault::tooManyPoints};
    Settling().WaitSettled();
    const std::vector<std::uint8_t> codes = Capture(turn, question.points);
    if (codes.empty()) return {eEffBitsFault::noSine};
    const auto [lowest, highest] = std::ranges::minmax(codes);
    if (lowest == 0 || highest == 255) return {eEffBitsFault::noSine};  // cut off
    // The channel gets only every step-th sample of the chip, so its own rate is lower by that
    // factor. Frequency and angle below both refer to this rate.
    const double rate = Zirra().SampleRate() / turn.step;
    double frequency = question.frequency;
    if (frequency < 1) {
        const auto found = EstimateSineFrequency(codes, rate);
        if (!found) return {eEffBitsFault::noSine};
        frequency = found->frequency;
        DebugPrintf("Freq = %e\n", frequency);
    }
    const double angle = 2 * std::numbers::pi * frequency / rate;
    const cHarmonicFit<1> sine(codes, angle);
    if (!sine.IsGood()) return {eEffBitsFault::noSine};
    // Where harmonics fall upon each other, the sine alone has to do.
    const cHarmonicFit<7> withHarmonics(codes, angle);
    const double amplitude = withHarmonics.IsGood() ? withHarmonics.Amplitude() : sine.Amplitude();
    // Taken from the fit without harmonics, so that distortion counts as noise, too. The larger
    // fit only serves to tell the amplitude.
    const auto rest = sine.Rest();
    // Three degrees of freedom went into the constant, the cosine and the sine.
    const double noise = std::sqrt(rest.squares / (question.points - 3));
    // Written as a negation so that a NaN ends here as well.
    if (!(amplitude > 0 && noise > 0)) return {eEffBitsFault::noSine};
    // An ideal converter's rounding error is 1/sqrt(12) of a code, which makes the ratio of a full
    // sine to it 2^bits * sqrt(6)/2; the last term takes that factor out. An amplitude of 100 with
    // a noise of 0.5 gives a ratio of 141.4, thus 7.14 - 0.29 = 6.85 bits.
    const double bits = std::log2(amplitude * std::sqrt(0.5) / noise) - std::log2(std::sqrt(6.0) / 2);
    DebugPrintf("Max Noise = %f\n", rest.largest);
    DebugPrintf("EFF Bits = %f\n", bits);
    return bits > 0 ? tEffBits{eEffBitsFault::none, bits} : tEffBits{eEffBitsFault::noSine};
}

// Passes whenever a number of bits could be found, however low; the number itself goes only to the
// debug output.
eCalResult RunEffBits(int channel) {
    return MeasureEffBits({.channel = channel}).fault == eEffBitsFault::none ? eCalResult::passed : eCalResult::failed;
}

}  // namespace orvista
