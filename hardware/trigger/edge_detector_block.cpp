/*
 * Collects, for each of two detectors, one mask of inputs with rising and one with falling edges.
 * The setters change only these masks and the delay; Write brings them to the registers, so it has
 * to follow them.
 */
#include "hardware/trigger/edge_detector_block.h"

namespace orvista {

void cHoskarTrigEdgeBlock::SetDefaults() {
    mDetectors = {};
    mDelay = 0;
}

void cHoskarTrigEdgeBlock::Write() {
    for (int i = 0; i < 2; ++i) {
        WriteReg(reg::edge1_pos + 2 * i, mDetectors[i].rising);
        // No falling edges thus means a register of all ones.
        WriteReg(reg::edge1_lneg + 2 * i, kAllInputs & ~mDetectors[i].falling);  // a 0 selects the falling edge
    }
    WriteReg(reg::edgeDet_delay, mDelay);
}

void cHoskarTrigEdgeBlock::ClearDetector(int detector) {
    // Detectors count from 1, the array from 0; other numbers than 1 and 2 are not caught.
    mDetectors[detector - 1] = {};
}

void cHoskarTrigEdgeBlock::SetDetectorEdge(int detector, eChanId source, eSlope slope) {
    ClearDetector(detector);
    // With either, the detector stays empty; SetAnyEdge sets both edges.
    if (slope != eSlope::either) AddSourceEdge(detector, source, slope);
}

void cHoskarTrigEdgeBlock::AddSourceEdge(int detector, eChanId source, eSlope slope, int comparator) {
    // The slope as seen at the input, which may differ from the one asked for.
    const eSlope edge = EffectiveSlope(source, slope);
    const std::uint32_t input = InputOf(source, comparator);
    if (edge == eSlope::positive || edge == eSlope::either) mDetectors[detector - 1].rising |= input;
    if (edge == eSlope::negative || edge == eSlope::either) mDetectors[detector - 1].falling |= input;
}

void cHoskarTrigEdgeBlock::SetAnyEdge(int detector, eChanId source, std::span<const cSourceSet, 2> busBits) {
    ClearDetector(detector);
    if (!kDigitalBuses.IsMember(source)) return AddSourceEdge(detector, source, eSlope::either);
    // Bits add up in the cleared masks; a bus without bits leaves the detector empty.
    for (const eChanId bit : busBits[IndexInKind(source)] & kDigitalBits) AddSourceEdge(detector, bit, eSlope::either);
}

void cHoskarTrigEdgeBlock::SetAnyEdgeClock(int detector, eChanId source, std::span<const cSourceSet, 2> busBits) {
    if (!kAnalogSources.IsMember(source)) return SetAnyEdge(detector, source, busBits);
    const bool inverted = IsInvertedInput(source);
    // Rising comes from comparator 0 and falling from 1; an inverted input swaps them. Assigning
    // both masks replaces what was there.
    mDetectors[detector - 1] = {InputOf(source, inverted ? 1 : 0), InputOf(source, inverted ? 0 : 1)};
}

std::uint32_t cHoskarTrigEdgeBlock::UsedInputs() const {
    return mDetectors[0].rising | mDetectors[0].falling | mDetectors[1].rising | mDetectors[1].falling;
}

}  // namespace orvista
