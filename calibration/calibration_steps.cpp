/*
 * Two constant tables tie the name of each calibration step to the routine that does it, and say
 * whether it belongs to a channel and which instruments need it. CalSteps() hands out the sequence
 * of a full run, SingleSteps() the rows outside it. Both return views of static arrays, so nothing
 * is copied and a view stays valid as long as the program runs. Nothing here runs a step: the
 * caller walks the rows and calls their function pointers.
 */
#include "calibration/calibration_steps.h"

#include "calibration/converters/converter_steps.h"
#include "calibration/converters/raw_data_step.h"
#include "calibration/levels/channel_steps.h"
#include "calibration/levels/comparator_steps.h"
#include "calibration/levels/overvoltage_step.h"
#include "calibration/levels/threshold_steps.h"
#include "calibration/times/delay_steps.h"
#include "calibration/times/pattern_step.h"
#include "calibration/times/timer_steps.h"
#include "calibration/wave_generator_step.h"

namespace orvista {
namespace {

constexpr auto once = tCalStep::once;
constexpr auto perChannel = tCalStep::perChannel;
constexpr auto everyone = tCalStep::everyone;

// The order matters, as a step measures with the factors that the rows above it have written. A
// row moved or put in also shifts the status numbers of those behind it. "Init Chan Dc Cal" is in
// rows 4 and 10, counted from 0; both have the same routine, so a search by name may stop at
// either.
constexpr tCalStep steps[] = {
    {"Over voltage", once, everyone, OvervoltageCal},
    {"Hoskar Interpolator", once, everyone, InterpolatorCal},
    {"Zirra Calibrator", once, everyone, CalibrateCalibrator},
    {"Zirra", once, everyone, CalibrateConverters},
    {"Init Chan Dc Cal", perChannel, everyone, InitChanDcCal},
    {"Offset Dac Gain", perChannel, everyone, OffsetDacGainCal},
    {"Offset Range", perChannel, everyone, OffsetRangeCal},
    {"Offset Dac Offset", perChannel, everyone, OffsetDacOffsetCal},
    {"Two Chan Offset", perChannel, everyone, TwoChanOffsetCal},
    {"Dc Loop Flatness", perChannel, everyone, DcLoopFlatnessCal},
    {"Init Chan Dc Cal", perChannel, everyone, InitChanDcCal},  // anew, with what the steps before have found
    {"Gain Vernier Offset (PreampCal)", perChannel, everyone, PreampCal},
    {"Atten Gain and Offset", perChannel, everyone, AttenGainOffsetCal},
    {"50 Ohm Offset", perChannel, everyone, FiftyOhmOffsetCal},
    {"Trigger Dac Gain", perChannel, everyone, TriggerDacGainCal},
    {"Trigger Bandwidth Gain", perChannel, everyone, TriggerBwGainCal},
    {"Trigger Bandwidth Offset", perChannel, everyone, TriggerBwOffsetCal},
    {"Trigger Coupling Offset", perChannel, everyone, TriggerCoupCal},
    {"Trigger Gain Vernier Offset", perChannel, everyone, TriggerVernOffsetCal},
    {"Trigger Hysteresis", perChannel, everyone, TriggerHysteresisCal},
    {"Hoskar Trig Time Qual", once, everyone, TrigTimeQualCal},
    {"Hoskar Setup and Hold", once, everyone, SetupAndHoldCal},
    {"Hoskar Pattern Trig", once, everyone, PatternTrigCal},
    {"External Trigger", once, everyone, ExtTrigCal},
    {"Digital Threshold", once, everyone, DigThreshCal},
    {"Wave Gen", once, everyone, WaveGenCal},
    {"Channel Delays", perChannel, everyone, ChannelDelaysCal},
    {"Analog Channel Skews", perChannel, everyone, ChannelSkewsCal},
    {"Digital Delays", perChannel, tCalStep::factoryOnly, DigitalDelaysCal},
};

// The console lists these behind the 29 rows above, so they are its NAME29 and NAME30.
constexpr tCalStep singleSteps[] = {
    {"Raw Data Acq", perChannel, everyone, DataAcqCal},
    {"EffBits", once, everyone, RunEffBits},
};

}  // namespace

// The span takes its length from the array, so a new row needs no count changed.
std::span<const tCalStep> CalSteps() {
    return steps;
}

std::span<const tCalStep> SingleSteps() {
    return singleSteps;
}

}  // namespace orvista
