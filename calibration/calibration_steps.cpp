#include "calibration/calibration_steps.h"

namespace orvista {
namespace {

constexpr auto once = tCalStep::once;
constexpr auto perChannel = tCalStep::perChannel;

constexpr tCalStep steps[] = {
    {"Over voltage", once},
    {"Hoskar Interpolator", once},
    {"Zirra Calibrator", once},
    {"Zirra", once},
    {"Init Chan Dc Cal"},
    {"Offset Dac Gain"},
    {"Offset Range"},
    {"Offset Dac Offset"},
    {"Two Chan Offset"},
    {"Dc Loop Flatness"},
    {"Init Chan Dc Cal"},  // anew, with what the steps before have found
    {"Gain Vernier Offset (PreampCal)"},
    {"Atten Gain and Offset"},
    {"50 Ohm Offset"},
    {"Trigger Dac Gain"},
    {"Trigger Bandwidth Gain"},
    {"Trigger Bandwidth Offset"},
    {"Trigger Coupling Offset"},
    {"Trigger Gain Vernier Offset"},
    {"Trigger Hysteresis"},
    {"Hoskar Trig Time Qual", once},
    {"Hoskar Setup and Hold", once},
    {"Hoskar Pattern Trig", once},
    {"External Trigger", once},
    {"Digital Threshold", once},
    {"Wave Gen", once},
    {"Channel Delays"},
    {"Analog Channel Skews"},
    {"Digital Delays", perChannel, tCalStep::factoryOnly},
};

constexpr tCalStep singleSteps[] = {
    {"Raw Data Acq"},
    {"EffBits"},
};

}  // namespace

std::span<const tCalStep> CalSteps() {
    return steps;
}

std::span<const tCalStep> SingleSteps() {
    return singleSteps;
}

}  // namespace orvista
