#pragma once

#include <array>
#include <optional>
#include <string>

#include "analysis/core/measurement.h"
#include "controls/enumerations/math_function.h"
#include "controls/enumerations/run_mode.h"
#include "controls/enumerations/tv_standard.h"
#include "hardware/trigger/trigger_setup.h"

namespace orvista {

enum class eMathType { advanced, phosphor, dual, fft };
enum class eCursorMode { track, independent };
enum class eLogicClass { pattern, state };

struct tMathOperation {
    eFiltType type = eFiltType::add;
    eChanId source1 = eChanId::ch1, source2 = eChanId::ch2;
};

// What a program has put together, and as what the instrument measures it now.
struct tMeasurementRecord {
    tMeasDefinition wanted{.type = eMeasType::frequency, .source2 = eChanId::ch2};
    bool isChosen = false;
    std::optional<tMeasDefinition> installed{};
};

struct tLogicInput {
    eChanId source = eChanId::none;
    ePattern edge = ePattern::rising;
};

// What programs for the other family of instruments set and this one lacks, so that they read it again. All connections
// share it, as they share the settings; changed under the action lock.
struct tEmulatedSettings {
    eRunMode runsAs = eRunMode::running;
    bool countsAcquisitions = false;
    std::uint32_t acquisitions = 0;

    // Two values of the main delay, of which one counts: a time, or where on the screen the trigger is.
    bool isDelayed = false;
    double delay = 0, triggerPlace = 50;

    eCursorMode cursorMode = eCursorMode::track;
    std::array<int, 2> selectedCursor{};  // of the vertical and of the horizontal bars; 0: both

    eMathType mathType = eMathType::dual;
    std::array<tMathOperation, 4> mathOperations{{{}, {}, {}, {.type = eFiltType::fft}}};
    double variable1 = 0, variable2 = 0;
    double spectrumCentre = 50;  // percent
    std::string horizontalUnit, verticalUnit;

    std::array<tMeasurementRecord, 5> measurements{};  // the first one is measured at once and never installed
    bool showsIndicators = false;

    eTrigMode pulseClass = eTrigMode::pulseWidth;
    eTvStandard highDefinition = eTvStandard::i1080at60;
    int videoLine = 1;
    eLogicClass logicClass = eLogicClass::pattern;
    std::array<tLogicInput, 2> logicInputs{{{.source = eChanId::ch1}, {.source = eChanId::ch2}}};

    int bytesPerPoint = 1;  // that count again after texts
    std::string message;
};
tEmulatedSettings& EmulatedSettings();

}  // namespace orvista
