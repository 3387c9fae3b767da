/*
 * Measures how a channel's analog path departs from the ideal and stores the corrections in that
 * channel's factors. A step builds a cPellinDcCal, sets the channel up, measures and writes what
 * it finds; a measurement without a result ends it with the reason from WhyNot(). The factors link
 * the steps, so order counts: the offset converter's gain and range ratios come before its zero
 * error, and the 50 ohm offset needs the preamp's errors and the dividers' ratios. Paths that the
 * instrument lacks get copies of measured ones.
 */
#include "calibration/levels/channel_steps.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "calibration/calibration_log.h"
#include "calibration/levels/dc_level.h"
#include "calibration/levels/dc_search.h"
#include "hardware/frontend/calibration_factors.h"
#include "hardware/frontend/channel_configuration.h"
#include "hardware/generator/calibrator.h"
#include "hardware/records/signal_path.h"
#include "hardware/records/waveform_buffers.h"
#include "runtime/platform_profile.h"
#include "runtime/polynomial_fit.h"
#include "settings/acquisition/apply_and_wait.h"
#include "settings/channel/channel_controls.h"
#include "settings/channel/sources.h"
#include "settings/timebase/run_control.h"
#include "settings/trigger/trigger_controls.h"

namespace orvista {
namespace {

// Full scale at the input is screenAtConverter over the measured gain of the path: at a gain of
// 0.5 the 0.390625 V make 0.78125 V.
constexpr double wideWindow = 0.625, screenAtConverter = 0.390625;  // volts
constexpr int unityGain = 8, vernierCodes[] = {0, 31, 63, 95, 127, 159, 191, 223, 255};

// An input of the chip and a divider of its own. Others use those of 1 Mohm.
bool HasFiftyOhmPath() {
    return PlatformProfile().HasFiftyOhm() && PlatformProfile().bandwidthMHz == 1000;
}

void Log(const char* what, double value) {
    CalLog().Line("  %s: %10.9g", what, value);
}
void Log(const char* what, const tCalLine& line) {
    CalLog().Line("  %s: %6.5g, %6.5g", what, double{line.B0}, double{line.B1});
}
void Log(const char* what, const tCalParabola& curve) {
    CalLog().Line("  %s: %6.5g, %6.5g, %6.5g", what, double{curve.B0}, double{curve.B1}, double{curve.B2});
}

tCalParabola FitParabola(const cPolyFit& points) {
    double terms[3]{};
    points.Fit(2, terms);
    return {terms[0], terms[1], terms[2]};
}

}  // namespace

eCalResult InitChanDcCal(int channel) {
    cPellinDcCal cal(channel);
    return cal.SetupChannel() ? eCalResult::passed : cal.WhyNot();
}

eCalResult OffsetDacGainCal(int channel) {
    cPellinDcCal cal(channel);
    const auto codes = cal.SetupChannel(false) ? cal.MeasureOffsetDacDelta() : std::nullopt;
    if (!codes) return cal.WhyNot();
    // The delta is the number of codes that the offset converter needs for the reference voltage,
    // so the division gives volts per code: 2000 codes for 1 V would make 0.0005.
    // OffsetDacOffsetCal() later scales its result with this B1.
    cal.Factors().offsetCoeff.B1 = cPellinDcCal::ReferenceVolts() / *codes;
    Log("dac B1 (offsetCoeff.B1) (V/q)", cal.Factors().offsetCoeff.B1);
    return eCalResult::passed;
}

eCalResult OffsetRangeCal(int channel) {
    constexpr const char* names[] = {"1x ratio (offsetRange[TARNIK_OSR_5V])",
                                     "20x (Tarnik), 50x (Brask) ratio (offsetRange[TARNIK_OSR_20V])",
                                     "75x ratio (offsetRange[TARNIK_OSR_75V])"};
    cPellinDcCal cal(channel);
    if (!cal.SetupChannel(false)) return cal.WhyNot();
    double codesOfFirst = 0;
    for (int range = 0; range < cRuxel::OffsetRanges(); ++range) {
        cal.SetOffsetRange(range);
        const auto codes = cal.MeasureOffsetDacDelta();
        if (!codes) return cal.WhyNot();
        // Range 0 is the measure for the others and gets exactly 1. A range with more effect needs
        // fewer codes for the same reference: 8000 codes in range 0 and 400 in another make a
        // ratio of 20.
        if (range == 0) codesOfFirst = *codes;
        cal.Factors().offsetRange[range] = static_cast<float>(codesOfFirst / *codes);
        Log(names[range], cal.Factors().offsetRange[range]);
    }
    cal.SetOffsetRange(0);
    return eCalResult::passed;
}

// The ranges multiply what the converter gives, but not the error of the preamp behind it.
eCalResult OffsetDacOffsetCal(int channel) {
    cPellinDcCal cal(channel);
    if (!cal.SetupChannel()) return cal.WhyNot();
    cal.SetLevelTime(kMainsPeriod);
    double codes[2];
    for (const int range : {0, 1}) {
        cal.SetOffsetRange(range);
        cal.SetupOffsetWindow(0, wideWindow);
        const auto offset = cal.MeasureOffset();
        if (!offset) return cal.WhyNot();
        codes[range] = cal.CodeOf(-*offset);
    }
    cal.SetOffsetRange(0);
    const double ratio = cal.Factors().offsetRange[1];
    // With a preamp error e and a zero error z of the converter in codes, -e is (codes[0] + z) *
    // B1 in range 0 and ratio * (codes[1] + z) * B1 in range 1. Setting them equal removes e and
    // leaves z. A ratio of 20 and codes of 10 and -9 give -190 / -19 = 10 codes, which B1 turns
    // into volts. The ratio must differ from 1, and OffsetDacGainCal() and OffsetRangeCal() must
    // have run.
    cal.Factors().offsetCoeff.B0 = (ratio * codes[1] - codes[0]) / (1 - ratio) * cal.Factors().offsetCoeff.B1;
    Log("dac B0 (offsetCoeff.B0) (V)", cal.Factors().offsetCoeff.B0);
    return eCalResult::passed;
}

// What changes as soon as the converter also serves the other channel of the pair.
eCalResult TwoChanOffsetCal(int channel) {
    cPellinDcCal cal(channel);
    std::optional<cPellinDcCal::tPath> alone, sharing;
    if (cal.SetupChannel()) alone = cal.MeasureGainAndOffset();
    if (alone && cal.SetupChannel(true, true)) sharing = cal.MeasureGainAndOffset();
    if (!sharing) return cal.WhyNot();
    CalLog().Line("1-chan mode measured offset:  %f, measured gain:  %f", alone->offset, alone->gain);
    CalLog().Line("2-chan mode measured offset:  %f, measured gain:  %f", sharing->offset, sharing->gain);
    tCalLine& factors = cal.Factors().adcCoeff[1];
    // An offset times its gain is the error in volts at the converter, where the two modes can be
    // compared. An offset of 0.010 V at a gain of 0.5 alone, and 0.012 V at 0.49 when sharing,
    // give B0 = 0.005 - 0.00588 = -0.00088 V and B1 = 0.98.
    factors = {alone->offset * alone->gain - sharing->offset * sharing->gain, sharing->gain / alone->gain};
    Log("adc coeff, 2-chan mode (adcCoeff[1].B0,.B1) (V, ratio)", factors);
    return eCalResult::passed;
}

// --- Flatness

namespace {

struct tFlatnessPath {
    const char* name;
    bool fiftyOhm, divided;
    double window;     // seconds, long enough for the end of a step
    double fullScale;  // volts
};
// The 1 Mohm rows must come before those of 50 ohm, which copy their factors where the instrument
// has no 50 ohm path of its own.
constexpr tFlatnessPath flatnessPaths[] = {
    {"Flatness 1M /1 (flatness[1M_OHM][DIV_1])", false, false, 2.8e-3, 1.2},
    {"Flatness 1M /X (flatness[1M_OHM][DIV_X])", false, true, 0.41e-3, 1.7},
    {"Flatness 50 /1 (flatness[50_OHM][DIV_1])", true, false, 5e-3, 0.8},
    {"Flatness 50 /X (flatness[50_OHM][DIV_X])", true, true, 5e-3, 0.9},
};

// The calibrator's falling edge stands just before the window, and its low level fills it.
void ShowStepEnd(eChanId channel, const tFlatnessPath& path) {
    using namespace ctrl;
    constexpr double high = 0.6;  // volts of the square wave
    const int index = Number(channel);
    HaltSigPath();
    // The period is at least four windows and the width takes two, so the low level lasts two or
    // more and no rising edge gets into the window. For 2.8 ms, 89.29 Hz is cut to 89 Hz: a period
    // of 11.24 ms, of which the width takes 5.6 ms.
    StartCalSquare({.frequency = std::trunc(1 / (4 * path.window)), .width = 2 * path.window});
    chanImpedance[index].Set(path.fiftyOhm ? eImpedance::fiftyOhm : eImpedance::oneMegohm);
    SetChanScaleOffset(channel, path.fullScale, high / 2);
    SetupTimebase(path.window, 0.118 * path.window, eTimeRef::left);
    trigMode.Set(eTrigMode::edge);
    trigSweepMode.Set(eTrigSweepMode::normal);
    edgeSrc.Set(channel);
    edgeSlope.Set(eSlope::negative);
    SetSourceTrigLevel(channel, high / 2);
    SetAcqMode(eAcqMode::highResolution, true);
    ResolveAndApply();
}

// By how much the trace begins higher than it ends, in codes.
std::optional<double> MeasureDroop(eChanId channel) {
    // The first and the last 33rd of the trace are averaged, and 256 turns 16-bit codes into 8-bit
    // ones. Of 1000 samples 30 are summed at each end, and means of 25600 and 25344 give a droop
    // of 1. Fewer than 33 samples give no result.
    constexpr int bins = 33;
    if (!ctrl::AcquireOnce(std::chrono::seconds(10))) return {};
    const tWaveBuffer& trace = *GetSigWaveBuffer(channel, eWaveType::screenMain);
    const auto codes = trace.Codes16();
    const std::size_t part = codes.size() / bins;
    if (trace.format != eSampleFormat::codes16 || part == 0) return {};
    const auto sum = [&](std::size_t first) {
        double total = 0;
        for (const int code : codes.subspan(first, part)) total += code;
        return total;
    };
    return (sum(0) - sum(codes.size() - part)) / static_cast<double>(part) / 256;
}

}  // namespace

// What comes late of a step goes with the code in a straight line, so two codes tell where it vanishes.
eCalResult DcLoopFlatnessCal(int channel) {
    constexpr double tried[] = {64, 192}, leastDroop = 0.5;
    cPellinDcCal cal(channel);
    if (!cal.SetupChannel()) return cal.WhyNot();
    ApplyFrontEnd();  // as the settings have it: from now on they work the input
    const eChanId source = eChanId::ch1 + channel;
    for (const tFlatnessPath& path : flatnessPaths) {
        tU16& factor = cal.Factors().flatness[path.fiftyOhm][path.divided];
        if (path.fiftyOhm && !HasFiftyOhmPath()) {
            factor = cal.Factors().flatness[0][path.divided];
            continue;
        }
        ShowStepEnd(source, path);
        double droops[2]{};
        for (int i = 0; i < 2; ++i) {
            cal.FrontEnd().SetFlatness(static_cast<int>(tried[i]));
            const auto droop = MeasureDroop(source);
            if (!cal.Proceed() || !droop) return cal.WhyNot();
            droops[i] = *droop;
            CalLog().Line("    histogram spread: %#6x, %6.5g", static_cast<int>(tried[i]), *droop);
        }
        const double change = droops[1] - droops[0];
        // The zero of the line through both points: droops of 3 at code 64 and -1 at code 192 give
        // 64 - 3 * 128 / -4 = 160.
        const double flat = tried[0] - droops[0] * (tried[1] - tried[0]) / change;
        // Half a code of change or less is too little for a slope. This also catches a change of
        // 0, for which the division above gives no usable number. Nor may the zero lie outside 0
        // to 255.
        if (!(std::abs(change) > leastDroop && flat >= 0 && flat <= 255)) return cal.WhyNot();
        factor = static_cast<std::uint16_t>(std::lround(flat));
        CalLog().Line("  %s: %#6x", path.name, static_cast<unsigned>(factor));
    }
    SetCalSource(eCalSource::ground);
    return eCalResult::passed;
}

// --- Preamp

namespace {

std::optional<tCalParabola> MeasureGainVernier(cPellinDcCal& cal) {
    cPolyFit points;
    double lowest = 0;
    for (const int code : vernierCodes) {
        cal.SetGain(unityGain, code);
        const auto path = cal.MeasureGainAndOffset();
        if (!path) return {};
        if (code == 0) lowest = path->gain;
        // The fit goes from ratio to code, so that the curve answers directly which code a wanted
        // gain needs.
        points.AddPoint(path->gain / lowest, code);
    }
    tCalParabola curve = FitParabola(points);
    // Without the half, a curve value of 100.7 would be cut to 100; with it, 101.2 becomes 101.
    curve.B0 = curve.B0 + 0.5;  // codes are cut off, not rounded
    return curve;
}

// The path's coarse gain that is set: its full scale, and the offset that goes with the vernier.
bool MeasureCoarseGain(cPellinDcCal& cal, int gain, tF32& maxRange, tCalParabola& offsetError) {
    cal.SetGain(gain);
    cal.SetupOffsetWindow(0, cPellinDcCal::HalfWindow(gain));
    const auto path = cal.MeasureGainAndOffset();
    if (!path) return false;
    maxRange = static_cast<float>(screenAtConverter / path->gain);
    cPolyFit points;
    // This point comes from the measurement with the vernier at 0, so the loop leaves out that
    // code. Higher codes need just the offset, as vernGain already tells what they do to the gain.
    points.AddPoint(0, path->offset);
    for (const int code : vernierCodes) {
        if (code == 0) continue;
        cal.SetGain(gain, code);
        const auto offset = cal.MeasureOffset();
        if (!offset) return false;
        points.AddPoint(code, *offset);
    }
    offsetError = FitParabola(points);
    return true;
}

}  // namespace

eCalResult PreampCal(int channel) {
    cPellinDcCal cal(channel);
    if (!cal.SetupChannel()) return cal.WhyNot();
    tChanCal& factors = cal.Factors();
    const auto vernier = MeasureGainVernier(cal);
    if (!vernier) return cal.WhyNot();
    factors.vernGain = *vernier;
    Log("gain vernier (vernGain.B0, vernGain.B1, vernGain.B2)", factors.vernGain);

    // Each path has its input of the chip. The divider stays off all the time: it is no matter of the chip.
    for (int path = 0; path < 4; ++path) {
        const bool fiftyOhm = path / 2 != 0, divided = path % 2 != 0;
        // Paths 0 and 1 are 1 Mohm, 2 and 3 are 50 ohm, the odd ones divided. 50 ohm is measured
        // only undivided and only with an input of its own, so path 3 is a copy either way.
        const bool isMeasured = !fiftyOhm || (HasFiftyOhmPath() && !divided);
        if (isMeasured) {
            cal.FrontEnd().SetInput(fiftyOhm, divided);
            cal.ApplyFlatness(fiftyOhm, divided);
        }
        for (const bool limited : {false, true}) {
            auto& ranges = factors.maxRange[limited][fiftyOhm][divided];
            auto& errors = factors.offsetError[limited][fiftyOhm][divided];
            if (!isMeasured) {
                // The source is filled by then, for path counts upwards and the same bandwidth
                // setting is copied. With a 50 ohm input path 3 copies path 2; without one, paths
                // 2 and 3 copy 0 and 1.
                const bool fromFiftyOhm = HasFiftyOhmPath(), fromDivided = !fromFiftyOhm && divided;
                std::ranges::copy(factors.maxRange[limited][fromFiftyOhm][fromDivided], ranges);
                std::ranges::copy(factors.offsetError[limited][fromFiftyOhm][fromDivided], errors);
                continue;
            }
            CalLog().Line("\n  %s, /%s, bwLimit %s", fiftyOhm ? "50 ohm" : "1M ohm", divided ? "25" : "1",
                          limited ? "on" : "off");
            cal.FrontEnd().SetBwLimit(limited);
            for (int gain = 0; gain < 16; ++gain) {
                // None of these is 0 or follows another of them, so the entry before has always
                // been measured in this pass.
                const bool isAsBefore = gain == 2 || gain == 4 || gain == 7 || gain == 10;
                if (isAsBefore) {
                    ranges[gain] = ranges[gain - 1];
                    errors[gain] = errors[gain - 1];
                } else if (!MeasureCoarseGain(cal, gain, ranges[gain], errors[gain])) {
                    return cal.WhyNot();
                }
                Log("maxRange", ranges[gain]);
                Log("offset error (offsetError.B0,.B1,.B2)", errors[gain]);
            }
        }
    }
    return eCalResult::passed;
}

// --- Dividers

namespace {

struct tDivider {
    bool fiftyOhm;
    double ratio, tolerance;  // division, and the part that it may be off
    double window;            // volts behind the divider
    const char *gainName, *offsetName;
};
// The window is 25 times the 0.25 V used without the divider, so the chip sees about the same
// swing in both positions; for byTen it is 10 times. A tolerance of 0.15 takes divisions from
// 21.25 to 28.75.
constexpr tDivider byTwentyFive{false,
                                25,
                                0.15,
                                6.25,
                                "div 25 gain ratio (attenCoeff[1M_OHM][DIV_X].B1)",
                                "div 25 offset (attenCoeff[1M_OHM][DIV_X].B0)"};
constexpr tDivider byTen{true,
                         10,
                         0.05,
                         2.5,
                         "div 10 (50) gain ratio (attenCoeff[50_OHM][DIV_X].B1)",
                         "div 10 (50) offset (attenCoeff[50_OHM][DIV_X].B0)"};

// Both positions go through the same input of the chip, so its error falls out.
eCalResult CalibrateDivider(int channel, const tDivider& divider) {
    constexpr double narrowWindow = 0.25;
    cPellinDcCal cal(channel);
    if (!cal.SetupChannel()) return cal.WhyNot();
    cal.FrontEnd().SetImpedance(divider.fiftyOhm);
    cal.FrontEnd().SetInput(divider.fiftyOhm, true);
    cal.ApplyFlatness(divider.fiftyOhm, false);
    cal.SetupOffsetWindow(0, narrowWindow);
    const auto direct = cal.MeasureGainAndOffset();
    if (!direct) return cal.WhyNot();
    cal.SetDivider(true, divider.fiftyOhm);
    cal.ApplyFlatness(divider.fiftyOhm, true);
    cal.SetupOffsetWindow(0, divider.window);
    const auto divided = cal.MeasureGainAndOffset();
    if (!divided) return cal.WhyNot();

    auto& factors = cal.Factors().attenCoeff[divider.fiftyOhm];
    const double ratio = divided->gain / direct->gain;
    factors[0] = {0, 1};
    // The chip's error shows at the connector enlarged by the division, and is taken off at that
    // size. With a ratio of 0.04, 0.002 V of direct offset count as 0.05 V, and a divided offset
    // of 0.06 V leaves B0 = 0.01 V.
    factors[1] = {divided->offset - direct->offset / ratio, ratio};
    Log(divider.gainName, factors[1].B1);
    Log(divider.offsetName, factors[1].B0);
    const double division = 1 / ratio;
    const bool isSound = std::abs(division / divider.ratio - 1) <= divider.tolerance;
    return isSound ? eCalResult::passed : eCalResult::failed;
}

}  // namespace

eCalResult AttenGainOffsetCal(int channel) {
    const eCalResult result = CalibrateDivider(channel, byTwentyFive);
    if (result != eCalResult::passed) return result;
    if (HasFiftyOhmPath()) return CalibrateDivider(channel, byTen);
    auto& paths = FrameCal().channels[channel].attenCoeff;
    std::ranges::copy(paths[0], paths[1]);
    return eCalResult::passed;
}

// What the path adds at 0 V, besides the error of the chip's input.
eCalResult FiftyOhmOffsetCal(int channel) {
    if (!PlatformProfile().HasFiftyOhm()) {
        CalLog().Line("(instrument does not have 50 ohm mode, skipping cal)");
        return eCalResult::passed;
    }
    constexpr int highestGain = 0;
    cPellinDcCal cal(channel);
    if (!cal.SetupChannel(false)) return cal.WhyNot();
    tChanCal& factors = cal.Factors();
    cal.FrontEnd().SetImpedance(true);
    cal.SetGain(highestGain);
    for (const bool divided : {false, true}) {
        // The divided position is measured only with a path of its own; otherwise its factors stay
        // those copied from 1 Mohm.
        if (divided && !HasFiftyOhmPath()) break;
        cal.FrontEnd().SetAtten(divided);
        cal.SetDivider(divided, true);
        cal.ApplyFlatness(true, divided);
        cal.SetupOffsetWindow(0, divided ? 2.5 : 0.25);
        const auto offset = cal.MeasureOffset();
        if (!offset) return cal.WhyNot();
        Log(divided ? "/10 v2" : "v2", *offset);
        tCalLine& path = factors.attenCoeff[1][divided];
        // The chip's error at vernier code 0 is brought to the connector by B1 and taken off: an
        // offset of 0.07 V, an error of 0.005 V and a B1 of 0.1 leave 0.07 - 0.05 = 0.02 V.
        // PreampCal() and AttenGainOffsetCal() must have run, and just the B0 of the latter is
        // replaced.
        path.B0 = *offset - factors.offsetError[0][1][divided][highestGain](0) / path.B1;
    }
    Log("Final attenCoeff[1M_OHM][DIV_1].B0,.B1", factors.attenCoeff[0][0]);
    Log("Final attenCoeff[1M_OHM][DIV_X].B0,.B1", factors.attenCoeff[0][1]);
    Log("Final attenCoeff[50_OHM][DIV_1].B0,.B1", factors.attenCoeff[1][0]);
    Log("Final attenCoeff[50_OHM][DIV_X].B0,.B1", factors.attenCoeff[1][1]);
    return eCalResult::passed;
}

}  // namespace orvista
