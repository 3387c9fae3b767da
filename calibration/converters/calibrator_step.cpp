// How the channels bring the calibrator's signals onto the screen: gain and offset for its sine, and the code of the
// offset converter for each level.

#include <algorithm>
#include <cstdlib>

#include "calibration/calibration_log.h"
#include "calibration/converters/converter_bench.h"
#include "calibration/converters/converter_steps.h"
#include "hardware/frontend/calibration_factors.h"
#include "hardware/frontend/converter_chip.h"
#include "hardware/frontend/preamp.h"
#include "runtime/polynomial_fit.h"

namespace orvista {
namespace {

constexpr std::size_t look = 4096;  // samples
// The 256 codes span 0.5 V, the full scale that the bench sets, with code 128 as 0 V. Code 192 is
// therefore (192 - 128) / 512 = 0.125 V.
constexpr double voltsPerCode = 1 / 512.0, middle = 128;

struct tCodes {
    // The extremes start at the opposite ends, so the first sample replaces both.
    int top = 0, bottom = 255;
    double mean = 0;
};
// Finds highest, lowest and mean code of one channel. A chip's samples can belong to several
// channels in turn, so only every step-th one counts: first 1 and step 2 take samples 1, 3, 5 and
// so on. At least one sample must belong to the channel, as the sum is divided by their count.
tCodes CodesOf(eChanId channel, const tChipSamples& samples) {
    const tSampleTurn turn = Zirra().TurnOf(channel);
    const std::vector<std::uint8_t>& all = samples[turn.chip];
    tCodes codes;
    int count = 0;
    for (std::size_t i = turn.first; i < all.size(); i += turn.step, ++count) {
        codes.top = std::max<int>(codes.top, all[i]);
        codes.bottom = std::min<int>(codes.bottom, all[i]);
        codes.mean += all[i];
    }
    codes.mean /= count;
    return codes;
}

// notYet means that a factor was changed and the signal has to be acquired again before it can be
// judged.
enum class eSized { yes, notYet, failed };

// One channel, one step nearer to a sine of 120 to 230 codes around the middle.
eSized SizeSine(eChanId channel, const tCodes& codes, int firstGain) {
    constexpr int smallest = 120, largest = 230, nearMiddle = 8, mostDown = 6, mostUp = 4;
    tZirraCalibratorCal& cal = FrameCal().calibrator[Number(channel)];
    const int number = Number(channel) + 1, height = codes.top - codes.bottom;
    // Height comes first: the offset is corrected only once the sine has a usable size, because
    // its position says little while it is too small or cut off.
    if (height < smallest || height > largest) {
        const bool isSmall = height < smallest;
        // A lower index means more gain, so a sine that is too small moves the index down.
        cal.acGain = cal.acGain + (isSmall ? -1 : 1);
        CalLog().Line("  %s acGainIndex on channel %d to %d", isSmall ? "Reducing" : "Increasing", number,
                      int{cal.acGain});
        const int moved = cal.acGain - firstGain;
        // The index may move at most 5 down and 3 up from where it started, and must stay within 0
        // to 15. From 8, the values 3 to 11 are tried; reaching 2 or 12 is a failure.
        if (moved > -mostDown && moved < mostUp && cal.acGain >= 0 && cal.acGain <= 15) return eSized::notYet;
        CalLog().Line("  FAILED! %s gain to size the Zirra AC pulse to fit the screen.  Chan %d",
                      isSmall ? "Not enough" : "Too much", number);
        return eSized::failed;
    }
    // Distance of the sine's middle from code 128. Codes 60 to 210 have their middle at 135, which
    // is 7 away and good enough; 60 to 220 have it at 140, which is 12 away and needs another
    // round.
    const double away = (codes.top + codes.bottom) / 2.0 - middle;
    CalLog().Line("ch%dMidQ = %.1lf, ch%dOffsetDac = 0X%X", number, away + middle, number,
                  static_cast<unsigned>(cal.acOffsetCode));
    if (std::abs(away) <= nearMiddle) return eSized::yes;
    const tChanCal& factors = ChanCal(channel);
    // The gain falls as the range of the index grows. The vernier raises it by a factor of 1 at
    // code 0 up to 2 at code 255. Dividing by this gain refers the error at the converter back to
    // the input, and B1 turns that into steps of the offset code.
    const double gain = 0.390625 / factors.maxRange[0][0][0][cal.acGain] * (1 + cal.acVernier / 255.0);
    cal.acOffsetCode = cal.acOffsetCode - static_cast<int>(away * voltsPerCode /
                                                           (gain * factors.offsetCoeff.B1));  // it sinks with the code
    return eSized::notYet;
}

// Works on all channels at once: each round makes one acquisition and corrects every channel still
// open. A channel that is done leaves the set, and any left after 20 rounds makes the step fail.
eCalResult SizeSines(cConverterBench& bench) {
    constexpr int rounds = 20;
    const cSourceSet channels = cConverterBench::Channels();
    std::array<int, 4> firstGains;
    // Kept for the whole search, since SizeSine limits how far the index may move from its start,
    // not from the previous round. Only entries of existing channels are filled and read.
    for (const eChanId channel : channels) firstGains[Number(channel)] = FrameCal().calibrator[Number(channel)].acGain;
    cSourceSet open = channels;
    for (int round = 0; round < rounds && !open.IsEmpty(); ++round) {
        // Repeated each round because this is what writes the factors changed by SizeSine to the
        // preamps.
        bench.SelectCalSignal(true);
        tChipSamples codes;
        if (const eCalResult result = bench.Acquire(look, codes); result != eCalResult::passed) return result;
        // Iterates over a copy, as Remove changes the set inside the loop.
        for (const eChanId channel : cSourceSet(open)) {
            const eSized sized = SizeSine(channel, CodesOf(channel, codes), firstGains[Number(channel)]);
            if (sized == eSized::failed) return eCalResult::failed;
            if (sized == eSized::yes) open.Remove(channel);
        }
    }
    for (const eChanId channel : open)
        CalLog().Line("  FAILED! Could not center the Zirra pulse on the screen chan %d", Number(channel) + 1);
    if (!open.IsEmpty()) return eCalResult::failed;
    for (const eChanId channel : channels) {
        const tZirraCalibratorCal& cal = FrameCal().calibrator[Number(channel)];
        CalLog().Line("  Channel %d: Offset 0x%x  GainIndex %d  GainVern 0x%x", Number(channel) + 1,
                      static_cast<unsigned>(cal.acOffsetCode), int{cal.acGain}, unsigned{cal.acVernier});
    }
    return eCalResult::passed;
}

// Fits the offset code as a line over the measured volts, not the other way round, so that
// SetCalLevel can evaluate the line directly to get the code for a wanted level.
eCalResult FitLevels(cConverterBench& bench) {
    constexpr int levels = 20, fewest = 6, tests = 24, middleCode = 131072, reach = 11000;
    std::array<cPolyFit, 4> lines;
    bench.SelectCalSignal(false);
    for (int i = 0; i < levels; ++i) {
        // Steps evenly from 120072 to 142072, centred on 131072, half of the converter's 18-bit
        // range. The division is by integers: i = 1 gives 120072 + 22000 / 19 = 121229.
        const int code = middleCode - reach + 2 * reach * i / (levels - 1);
        for (const eChanId channel : cConverterBench::Channels()) Preamp(channel)->SetOffsetDac(code);
        tChipSamples samples;
        if (const eCalResult result = bench.Acquire(look, samples); result != eCalResult::passed) return result;
        for (const eChanId channel : cConverterBench::Channels()) {
            const tCodes codes = CodesOf(channel, samples);
            // A look that touches code 0 or 255 may be cut off, which would shift its mean and
            // bend the line, so it is left out of the fit.
            if (codes.bottom >= 1 && codes.top <= 254)
                lines[Number(channel)].AddPoint((codes.mean - middle) * voltsPerCode, code);
        }
    }
    for (const eChanId channel : cConverterBench::Channels()) {
        const cPolyFit& line = lines[Number(channel)];
        // Too few usable levels mean that the signal was outside the screen for most of the range,
        // and a line through them would not be reliable.
        if (line.GetCount() < fewest) {
            CalLog().Line("  FAILED!  Not enough valid points (%d) to create a good fit. Chan %d", line.GetCount(),
                          Number(channel) + 1);
            return eCalResult::failed;
        }
        double coefficients[2];
        line.Fit(1, coefficients);
        CalLog().Line("  # Pts (out of 20): %d  B1 = %f  B0 = %f", line.GetCount(), coefficients[1], coefficients[0]);
        // Must be stored before the sweep below, because SetCalLevel reads this line. Channels
        // fitted earlier keep their new line if a later one fails.
        FrameCal().calibrator[Number(channel)].level = {coefficients[0], coefficients[1]};
    }
    CalLog().Line("  Testing...");
    // Sets 24 levels from -0.23 V to 0.23 V by the new line and logs what the converters see. The
    // deviations are only logged, not judged; the result tells whether every acquisition passed.
    // 0.23 V is about 118 codes from the middle, so the test stays within the screen.
    return bench.Sweep(0.23, tests, look, [](double volts, const tChipSamples& samples) {
        for (const eChanId channel : cConverterBench::Channels()) {
            const double code = CodesOf(channel, samples).mean;
            CalLog().Line("    Vin = %f  AvgQLvl = %f VinActual = %f", volts, code, (code - middle) * voltsPerCode);
        }
    });
}

}  // namespace

// The bench prepares the channels when it is constructed and puts the front end back when it goes
// out of scope, on every return. The slices have to be found first because each acquisition is
// aligned by them.
eCalResult CalibrateCalibrator(int) {
    cConverterBench bench;
    if (!bench.FindSlices()) return eCalResult::failed;
    CalLog().Line("Calibrate AC Signal");
    if (const eCalResult result = SizeSines(bench); result != eCalResult::passed) return result;
    CalLog().Line("Calibrate DC Signal");
    return FitLevels(bench);
}

}  // namespace orvista
