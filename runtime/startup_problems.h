#pragma once

// What went wrong while the instrument started. The panel and the remote status report it once start-up is over.

#include <cstdint>

namespace orvista {

enum class eStartupProblem : std::uint8_t {
    softwareFault = 0,
    batteryLow = 1,
    clockDefaulted = 2,
    clockHardware = 3,
    calibrationFactorsInvalid = 4,
    notCalibrated = 5,
    settingsInvalid = 6,
    networkSettingsInvalid = 7,
    defaultSetupLoaded = 8,
    defaultLabelsLoaded = 9,
    probeFactorsDefaulted = 10,
    languageFileInvalid = 11,
    fpgaOutdated = 12,
    frontPanelMissing = 13,
    referenceWaveformInvalid = 14,
    systemOutdated = 15,
    lanModuleFault = 17,
    gpibModuleFault = 18,
    probeError = 19,
};

void ReportStartupProblem(eStartupProblem problem);
std::uint32_t StartupProblems();  // bit n is problem n
inline bool HasStartupProblem(eStartupProblem problem) {
    return StartupProblems() >> static_cast<unsigned>(problem) & 1;
}

}  // namespace orvista
