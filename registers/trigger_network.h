#pragma once

// The trigger network: detectors look at the input bus, resources are made of them, and timers and a sequencer admit
// what a resource finds.

#include <cstdint>

#include "registers/bit_field.h"

namespace reg {

// The input bus: D0 to D15, two comparators of each channel and the external input.
constexpr int firstComparator = 16, externalInput = 24, triggerInputs = 25;
constexpr std::uint32_t allTriggerInputs = (1u << triggerInputs) - 1;

// A channel's comparator, counted from the first one. 0 is the high level's, 1 the low level's.
constexpr int ComparatorOf(int channel, int comparator) {
    return 2 * (3 - channel) + comparator;
}

// pat1_control to pat3_control
constexpr Field<> patternDelay{0, 2};
constexpr std::uint32_t patternTellsEnd = 1 << 4, patternAlternates = 1 << 5;

// resourceA to resourceC: two paths, each from one detector. One that is off gives its invert bit: off and inverted it
// is always true.
enum class eDetector : std::uint8_t { pattern1, pattern2, edge1, edge2 };
enum class eResourceOutput : std::uint8_t { both, monostable, either, synchronised };

struct ResourcePath {
    bool on = false, inverted = false;
    eDetector input = eDetector::pattern1;
};
constexpr std::uint32_t ResourceWord(ResourcePath first, ResourcePath second, eResourceOutput output) {
    return (first.on ? 1u : 0) | (second.on ? 2u : 0) | (first.inverted ? 4u : 0) | (second.inverted ? 8u : 0) |
           static_cast<std::uint32_t>(first.input) << 4 | static_cast<std::uint32_t>(second.input) << 6 |
           static_cast<std::uint32_t>(output) << 8;
}
constexpr ResourcePath PathOfResource(std::uint64_t word, int path) {
    return {(word >> path & 1) != 0, (word >> (2 + path) & 1) != 0, static_cast<eDetector>(word >> (4 + 2 * path) & 3)};
}
constexpr Field<eResourceOutput> resourceOutput{8, 2};

// xtrig_qual_sel: what triggers, and what has to admit it.
enum class eXtrig : std::uint32_t {
    resourceC = 0,
    resourceA = 1,
    resourceB = 4,
    timer = 5,
    misc = 6,
    serial1 = 8,  // the serial buses
    serial2,
    serial3,
    serial4,
    video = 12,
    runt = 13,
    longDelay = 15,  // pattern 1 after the long delay
};
enum class eQualifier : std::uint32_t {
    resourceC = 0,
    resourceA = 1,
    resourceB = 4,
    timer = 5,
    always = 6,
    sequencer = 7,
    video = 8,
    sequencerAndTimer = 9,
    miscGate = 14,  // each pulse of the miscellaneous input admits one trigger
};
constexpr Field<eXtrig> xtrigSelect{0, 4};
constexpr Field<eQualifier> qualifierSelect{4, 4};
constexpr Field<> xtrigDelay{8, 3}, qualifierDelay{11, 3}, triggerSyncSpeed{14, 2};

// sequenceTrig_cntrl1: how it works, then what finds, what triggers and what lets it start over.
constexpr std::uint32_t sequenceFindsAgain = 1, sequenceResetMode = 2, sequenceFindSignal = 4, sequenceFastReset = 8;
enum class eSequenceFind : std::uint8_t { resourceA = 1, idleTime = 5, pattern3 = 12 };
enum class eSequenceTrigger : std::uint8_t { nthEvent = 0, afterTimer = 2, nextEvent = 7 };
enum class eSequenceReset : std::uint8_t { resourceB = 4, timer = 5, never = 7, trigger = 12 };
constexpr Field<eSequenceFind> sequenceFind{4, 4};
constexpr Field<eSequenceTrigger> sequenceTrigger{8, 4};
constexpr Field<eSequenceReset> sequenceReset{12, 4};

// sequenceTrig_cntrl2: counts up to 3 are a code in it, larger ones stand in sequenceTrig_data.
constexpr std::uint32_t sequenceRuns = 1;
constexpr Field<> sequenceCount{1, 2};
constexpr std::uint32_t countInData = 3, firstCountInData = 4;

// triggerTimerMisc1: the ways to the two timers
enum class eTimerInput : std::uint32_t {
    pattern1 = 0,
    pattern2 = 1,
    sequenceFind = 2,
    edge1 = 3,
    gatedEdge1 = 5,
    always = 6,
    never = 7,
    runt = 8,
    bothPatterns = 15,  // at once: digital inputs and channels together
};
constexpr std::uint32_t timerFastPath = 1 << 6, timerSecond = 1 << 11, timerOscillatorOut = 1 << 12;
constexpr std::uint32_t InternalTimer(int timer) {
    return 1u << (7 + timer);
}
constexpr std::uint32_t SyncTimer(int timer) {
    return 1u << (9 + timer);
}

// triggerTimerMisc2
constexpr std::uint32_t timerOscillatorOn = 1 << 2, timerFineDelay = 1 << 10, timerFindsPhase = 1 << 11;
constexpr Field<eTimerInput> timerInput{3, 4};
constexpr Field<> timerPhase{7, 3};

// runtEnable
constexpr std::uint32_t positiveRunts = 1, negativeRunts = 2;

// trigMisc
enum class eMiscOutput : std::uint32_t { sysTrig, hTrig, xtrig, rSync, gSync, rOrGSync, maskFail, low };
constexpr std::uint32_t miscInputFalls = 1 << 3, miscOutputFalls = 1 << 9;
constexpr Field<> miscInput{0, 3}, demoPatterns{14, 2};
constexpr std::uint32_t miscFromFpga = 1, miscFromDecoders = 3;  // what line_trigger_mode tells, of each its own
constexpr Field<eMiscOutput> miscOutput{10, 3};

// The FPGA's line_trigger_mode: what it passes to the ASIC's miscellaneous input
enum class eExtTrigInput : std::uint32_t {
    line = 2,
    generatorSync = 4,
    random = 5,
    strayPulses = 6,
    uart1 = 9,
    i2s = 11,
    serialPattern = 12,
    uart2 = 14,
    m1553First = 16,
    m1553Second = 17,
    spi = 18,
    flexRayFrame = 20,
    flexRayError1 = 21,
    flexRayError2 = 22,
    a429First = 23,
    a429Second = 24,
    modulationSync = 27,
    linChecksum1 = 28,
    linParity1 = 29,
    linChecksum2 = 30,
    linParity2 = 31,
};

// holdoff_control
constexpr std::uint32_t holdoffEnd = 1 << 1, triggerOn = 1 << 2, longPulsesOnly = 1 << 3, holdoffRestart = 1 << 5;

// tb_status and tb_status_nd
constexpr std::uint32_t statusArmed = 1 << 8, statusTriggered = 1 << 9, statusPattern1False = 1 << 11;
constexpr Field<> triggerState{4, 3};
constexpr std::uint32_t recordsPreTrigger = 5, waitsForTrigger = 6;

}  // namespace reg
