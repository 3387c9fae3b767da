#pragma once

// Faults: the log that a run leaves for the next one, hardware faults, and problems found at start.

#include <cstdint>
#include <string>
#include <string_view>

namespace orvista {

// Takes over what the last run left, removes the file, and keeps its path for the faults of this run.
// True when there was something.
bool LoadPreviousErrorLog(const std::string& path);
std::string GetPreviousErrorLog();

void AppendErrorLog(std::string_view line);  // with date and time
void InstallFaultHandler();                  // a crash leaves a line in the error log, then takes its usual course

enum class eHardwareFault : int {
    interpolatorCalibration = 2,
    pllNotLocked = 4,
    ddrPowerUp = 5,
    ddrCalibration = 6,
    ddrBusy = 8,
    areaFillBusy = 10,
    printBufferBusy = 11,
    clockTreeNotLocked = 12,
    fpgaClock = 14,
    acquisitionTimeout = 20,
    memoryReadTimeout = 21,
};
void ReportHardwareError(eHardwareFault fault);  // prints it and, once a run, writes it to the error log
bool WasReported(eHardwareFault fault);

// What the start-up has to tell the user; the panel shows it when it is up.
enum class eStartupProblem : int {
    softwareFault = 0,
    batteryLow = 1,
    clockDefaulted = 2,
    clockHardware = 3,
    calFactorsInvalid = 4,
    uncalibrated = 5,
    settingsInvalid = 6,
    networkSettingsInvalid = 7,
    defaultSetupLoaded = 8,
    defaultLabelsLoaded = 9,
    probeFactorsDefaulted = 10,
    languageFileInvalid = 11,
    fpgaNotCurrent = 12,
    frontPanelMissing = 13,
    referenceWaveformInvalid = 14,
    systemVersion = 15,
    lanVgaModule = 17,
    gpibModule = 18,
    probeError = 19,
    identityInvalid = 20,
};
void NoteStartupProblem(eStartupProblem problem);
std::uint32_t StartupProblems();  // bit n = problem n

}  // namespace orvista
