#include "remote/engine/happening_reports.h"

#include <bit>
#include <mutex>
#include <utility>

#include "remote/engine/status_module.h"
#include "runtime/error_log.h"

namespace orvista {
namespace {

// Held while a report is under way, so that nobody leaves meanwhile. What an error is shown with may report again.
std::recursive_mutex portsLock;
cTeeReporter* everyClient = nullptr;
cStatusModule* actionPort = nullptr;

Happening happeningOf(eStartupProblem problem) {
    switch (problem) {
        using enum eStartupProblem;
        case batteryLow:
        case clockDefaulted:
        case clockHardware:
        case languageFileInvalid:
            return Happening::notImplemented;
        case calFactorsInvalid:
            return Happening::success;  // "uncalibrated" comes with it
        case uncalibrated:
            return Happening::calibrationLost;
        case settingsInvalid:
        case networkSettingsInvalid:
        case defaultSetupLoaded:
        case defaultLabelsLoaded:
        case probeFactorsDefaulted:
        case referenceWaveformInvalid:
        case identityInvalid:
            return Happening::configurationLost;
        case frontPanelMissing:
            return Happening::hardwareMissing;
        case lanVgaModule:
        case gpibModule:
        case probeError:
            return Happening::hardwareError;
        default:
            return Happening::softwareFault;
    }
}

}  // namespace

void setHappeningReporter(cTeeReporter* everybody) {
    const std::lock_guard lock(portsLock);
    everyClient = everybody;
}

cStatusModule* exchangeActionPort(cStatusModule* port) {
    const std::lock_guard lock(portsLock);
    return std::exchange(actionPort, port);
}

bool RemReportHappening(Happening code) {
    const std::lock_guard lock(portsLock);
    if (everyClient) everyClient->Report(code);
    return everyClient;
}

bool RemReportToCurrent(Happening code) {
    const std::lock_guard lock(portsLock);
    if (actionPort) actionPort->Report(code);
    return actionPort;
}

void RemReportStartupFaults(std::uint32_t problems) {
    for (; problems; problems &= problems - 1) {
        RemReportHappening(happeningOf(eStartupProblem(std::countr_zero(problems))));
    }
}

}  // namespace orvista
