#include "ui/input/startup_problems.h"

#include "runtime/error_log.h"
#include "runtime/hooks/hooks.h"

namespace orvista {
namespace {

constexpr int mostTexts = 6;

struct tProblem {
    eStartupProblem problem;
    const char* text;
    int remoteStatus;  // 0: none
};
constexpr tProblem problems[] = {
    {eStartupProblem::softwareFault, "Software fault.", 100},
    {eStartupProblem::batteryLow, "Battery is low.", -56},
    {eStartupProblem::clockDefaulted, "System clock is defaulted.", -56},
    {eStartupProblem::clockHardware, "A clock hardware fault occurred.", -56},
    {eStartupProblem::calFactorsInvalid, "Cal factors are invalid.", 0},
    {eStartupProblem::uncalibrated, "Instrument is uncalibrated.", 62},
    {eStartupProblem::settingsInvalid, "Control settings invalid.", 64},
    {eStartupProblem::networkSettingsInvalid, "Network settings invalid. Set to default.", 64},
    {eStartupProblem::defaultSetupLoaded, "The default setup was loaded.", 64},
    {eStartupProblem::defaultLabelsLoaded, "The default label list was loaded.", 64},
    {eStartupProblem::probeFactorsDefaulted, "Saved probe factors were defaulted.", 64},
    {eStartupProblem::languageFileInvalid, "The language file is invalid.", -56},
    {eStartupProblem::fpgaNotCurrent, "FPGA version is not current. Please update the FPGA firmware.", 100},
    {eStartupProblem::frontPanelMissing, "Front panel not detected.", 40},
    {eStartupProblem::referenceWaveformInvalid, "Reference waveform invalid. Set to default.", 64},
    {eStartupProblem::systemVersion, "", 100},  // the message itself tells it
    {eStartupProblem::lanVgaModule, "LAN VGA option module fault.", 21},
    {eStartupProblem::gpibModule, "GPIB option module fault.", 21},
    {eStartupProblem::probeError, "Probe error. Disconnect and reconnect all probes.", 21},
};

// The last line of what the run before has left: the fault that ended it.
std::string LastFault() {
    std::string log = getPreviousErrorLog();
    while (log.ends_with('\n')) log.pop_back();
    return log.substr(log.find_last_of('\n') + 1);
}

bool IsNoted(eStartupProblem problem) {
    return startupProblems() >> static_cast<int>(problem) & 1;
}

}  // namespace

bool reportStartupProblems() {
    if (startupProblems() == 0) return false;
    std::string joined;
    int texts = 0;
    for (const tProblem& entry : problems) {
        if (!IsNoted(entry.problem) || !*entry.text || texts++ >= mostTexts) continue;
        const bool isFault = entry.problem == eStartupProblem::softwareFault;
        joined.append(joined.empty() ? "" : " ").append(isFault ? LastFault() + "." : entry.text);
    }
    const bool reload = IsNoted(eStartupProblem::systemVersion);
    hooks::showMessage({.id = reload ? eMessage::startupProblemsReload : eMessage::startupProblems,
                        .type = MessageType::panelStays,
                        .texts = {joined}});
    for (const tProblem& entry : problems) {
        if (IsNoted(entry.problem) && entry.remoteStatus) {
            hooks::remoteEvent(static_cast<eRemoteEvent>(entry.remoteStatus));
        }
    }
    return true;
}

}  // namespace orvista
