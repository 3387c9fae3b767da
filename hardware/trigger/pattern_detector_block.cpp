/*
 * Holds the wanted state of three pattern detectors in memory and sends it to the master ASIC in
 * Write, four registers for each detector. A mode starts from SetDefaults, chooses inputs and
 * levels, and then sets the delays, because choosing a single source or loading a pattern replaces
 * the control word that carries the coarse delay. A delay is split into that coarse code and a
 * fine trombone code, both worked out from the calibration factors. The enable words also tell the
 * driver which inputs the main trigger needs.
 */
#include "hardware/trigger/pattern_detector_block.h"

#include <algorithm>

#include "hardware/chips/asic_interface.h"
#include "hardware/frontend/calibration_factors.h"
#include "registers/trigger_network.h"
#include "runtime/debug_output.h"

namespace orvista {
namespace {

constexpr int lastCoarse = 3, lastFine = 63;

constexpr reg::Asic kRegisters[][4] = {
    {reg::pat1_control, reg::pat1TrmbnDelay, reg::pat1_enable, reg::pat1_phase},
    {reg::pat2_control, reg::pat2TrmbnDelay, reg::pat2_enable, reg::pat2_phase},
    {reg::pat3_control, reg::pat3TrmbnDelay, reg::pat3_enable, reg::pat3_phase},
};

bool IsPart(eChanId source, ePatternPart part) {
    switch (part) {
        case ePatternPart::analog:
            return kAnalogSources.IsMember(source);
        case ePatternPart::digital:
            return kDigitalBits.IsMember(source);
        case ePatternPart::all:
            return true;
    }
    return false;
}

// The code whose delay is nearest below the wanted one.
int CodeFor(double seconds, double secondsPerCode, int highest) {
    // A step of zero or less can't be divided by and gives code 0. The quotient is clamped before
    // the cast, so a negative or huge delay can't leave the range of int: 3.7 steps give 3, -2
    // steps give 0.
    if (secondsPerCode <= 0) return 0;
    return static_cast<int>(std::clamp(seconds / secondsPerCode, 0.0, static_cast<double>(highest)));
}

}  // namespace

void cHoskarTrigPatternBlock::SetDefaults() {
    // Each mode that wants the coarse delay has to call AllowDelay anew after this.
    mNoQualifier = true;
    mDetectors = {};
}

void cHoskarTrigPatternBlock::Write() {
    for (std::size_t i = 0; i < mDetectors.size(); ++i) {
        tDetector& detector = mDetectors[i];
        // The delay is cleared in the kept word, not just in what is sent, so ProgrammedDelay
        // counts coarse code 0 from here on.
        if (mNoQualifier) detector.control &= ~reg::patternDelay.Mask();
        const std::uint32_t values[] = {detector.control, detector.trombone, detector.enable, detector.phase};
        for (int k = 0; k < 4; ++k) WriteReg(kRegisters[i][k], values[k]);
    }
}

void cHoskarTrigPatternBlock::SetDetectorSource(int number, eChanId source, eSlope slope, int comparator) {
    std::uint32_t input = InputOf(source, comparator);
    // A source without a detector input leaves the detector exactly as it was.
    if (input == 0) return;
    const eSlope level = EffectiveSlope(source, slope);
    // The comparators lie half a hysteresis above and below the level. Whichever leaves first does so at the level.
    if (level == eSlope::alternating) input |= InputOf(source, 1 - comparator);
    const bool high = level == eSlope::positive || level == eSlope::alternating;
    tDetector& detector = Detector(number);
    // Enable, phase and control are replaced, which drops an earlier exit flag and sets the coarse
    // code to 1. SetDeltaT and SetEnterExit therefore come after this call. The trombone code
    // stays.
    detector.enable = input;
    detector.phase = high ? input : 0;
    detector.control = reg::patternDelay(1) | (level == eSlope::alternating ? reg::patternAlternates : 0);
}

void cHoskarTrigPatternBlock::SetFromPattern(int number, std::string_view pattern, ePatternPart part) {
    tDetector& detector = Detector(number);
    for (std::size_t i = 0; i < pattern.size(); ++i) {
        const eChanId source = eChanId::ch1 + static_cast<int>(i);
        // The place in the text gives the source, the first character being ch1. Characters other
        // than 0 and 1, such as the edges R and F, are passed over.
        if ((pattern[i] != '0' && pattern[i] != '1') || !IsPart(source, part)) continue;
        detector.enable |= InputOf(source);
        // An inverted input needs the opposite level: a 1 there leaves the phase bit clear. Bits
        // are added and not removed, so a 0 can't undo an earlier 1 for the same input.
        if ((pattern[i] == '1') != IsInvertedInput(source)) detector.phase |= InputOf(source);
    }
}

void cHoskarTrigPatternBlock::LoadPattern(int number, std::string_view pattern) {
    Detector(number) = {};
    SetFromPattern(number, pattern, ePatternPart::all);
}

void cHoskarTrigPatternBlock::SetDeltaT(int number, int code) {
    // Nothing limits the code here, so the caller keeps it within 0 to 3, as CodeFor does for
    // ApplyPatternDelay.
    std::uint32_t& control = Detector(number).control;
    control = Replace(control, reg::patternDelay, static_cast<std::uint32_t>(code));
}

void cHoskarTrigPatternBlock::SetTrombone(int number, int code) {
    Detector(number).trombone = static_cast<std::uint32_t>(std::clamp(code, 0, lastFine));
}

void cHoskarTrigPatternBlock::SetEnterExit(int number) {
    Detector(number).control |= reg::patternTellsEnd;
}

void cHoskarTrigPatternBlock::ApplyPatternDelay(int number, double wanted) {
    const tPatternCal& factors = FrameCal().pattern;
    // Without a calibrated step the detector keeps the delay codes it has.
    if (factors.deltaT.B1 == 0) {
        DebugPrintf("Pattern delay is not calibrated\n");
        return;
    }
    // The coarse code takes as much as fits and the trombone gets the rest. With zero offsets and
    // steps of 1 ns and 0.02 ns, 2.51 ns gives coarse 2, a rest of 0.51 ns and fine 25, so 2.50 ns
    // in all.
    const int coarse = CodeFor(wanted - factors.deltaT.B0, factors.deltaT.B1, lastCoarse);
    const double rest = wanted - factors.deltaT(coarse);
    SetDeltaT(number, coarse);
    SetTrombone(number, CodeFor(rest - factors.trombone.B0, factors.trombone.B1, lastFine));
}

double cHoskarTrigPatternBlock::ProgrammedDelay(int number) const {
    const tDetector& detector = mDetectors[number - 1];
    const tPatternCal& factors = FrameCal().pattern;
    return factors.deltaT(reg::patternDelay.Of(detector.control)) + factors.trombone(detector.trombone);
}

double cHoskarTrigPatternBlock::LongestDelay() {
    return FrameCal().pattern.deltaT(lastCoarse) + FrameCal().pattern.trombone(lastFine);
}

std::uint32_t cHoskarTrigPatternBlock::UsedInputs() const {
    return mDetectors[0].enable | mDetectors[1].enable | mDetectors[2].enable;
}

}  // namespace orvista
