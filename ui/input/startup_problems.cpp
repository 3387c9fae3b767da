/*
 * Reports the problems found at start, to the user in one joined message and to remote clients as
 * separate events. The problems arrive as bits of StartupProblems(), and a table gives the text
 * and the error for them. ReportStartupProblems goes through the table twice, because the limit on
 * texts must not hold back events.
 */
#include "ui/input/startup_problems.h"

#include "runtime/error_log.h"
#include "runtime/hooks/hooks.h"

namespace orvista {
namespace {

constexpr int mostTexts = 6;

// An empty text keeps a problem out of the joined message, and Happening::success keeps it from
// raising an event.
struct tProblem {
    eStartupProblem problem;
    const char* text;
    Happening error;  // for programs
};
// The order counts: texts are joined in it, and when more than mostTexts are noted, the later rows
// lose theirs.
constexpr tProblem problems[] = {
    {eStartupProblem::softwareFault, "Software fault.", Happening::softwareFault},
    {eStartupProblem::batteryLow, "Battery is low.", Happening::notImplemented},
    {eStartupProblem::clockDefaulted, "System clock is defaulted.", Happening::notImplemented},
    {eStartupProblem::clockHardware, "A clock hardware fault occurred.", Happening::notImplemented},
    {eStartupProblem::identityInvalid, "The instrument's identity can't be read.", Happening::configurationLost},
    {eStartupProblem::calFactorsInvalid, "Cal factors are invalid.", Happening::success},
    {eStartupProblem::uncalibrated, "Instrument is uncalibrated.", Happening::calibrationLost},
    {eStartupProblem::settingsInvalid, "Control settings invalid.", Happening::configurationLost},
    {eStartupProblem::networkSettingsInvalid, "Network settings invalid. Set to default.",
     Happening::configurationLost},
    {eStartupProblem::defaultSetupLoaded, "The default setup was loaded.", Happening::configurationLost},
    {eStartupProblem::defaultLabelsLoaded, "The default label list was loaded.", Happening::configurationLost},
    {eStartupProblem::probeFactorsDefaulted, "Saved probe factors were defaulted.", Happening::configurationLost},
    {eStartupProblem::languageFileInvalid, "The language file is invalid.", Happening::notImplemented},
    {eStartupProblem::fpgaNotCurrent, "FPGA version is not current. Please update the FPGA firmware.",
     Happening::softwareFault},
    {eStartupProblem::frontPanelMissing, "Front panel not detected.", Happening::hardwareMissing},
    {eStartupProblem::referenceWaveformInvalid, "Reference waveform invalid. Set to default.",
     Happening::configurationLost},
    {eStartupProblem::systemVersion, "", Happening::softwareFault},  // the message itself tells it
    {eStartupProblem::lanVgaModule, "LAN VGA option module fault.", Happening::hardwareError},
    {eStartupProblem::gpibModule, "GPIB option module fault.", Happening::hardwareError},
    {eStartupProblem::probeError, "Probe error. Disconnect and reconnect all probes.", Happening::hardwareError},
};

// The last line of what the run before has left: the fault that ended it.
std::string LastFault() {
    // Trailing newlines go first, or the last line would come out empty: "a\nb\n\n" gives "b". In
    // a log of one line find_last_of returns npos, and npos + 1 wraps to 0, which takes the whole
    // text.
    std::string log = GetPreviousErrorLog();
    while (log.ends_with('\n')) log.pop_back();
    return log.substr(log.find_last_of('\n') + 1);
}

bool IsNoted(eStartupProblem problem) {
    // The enumerator is the bit number: a problem with the value 3 is noted by mask 8. The shift
    // binds tighter than the &.
    return StartupProblems() >> static_cast<int>(problem) & 1;
}

}  // namespace

bool ReportStartupProblems() {
    if (StartupProblems() == 0) return false;
    std::string joined;
    int texts = 0;
    for (const tProblem& entry : problems) {
        // The counter stands last, so only noted problems that have a text use up a place. With
        // eight of them, the first six are joined and two are left out.
        if (!IsNoted(entry.problem) || !*entry.text || texts++ >= mostTexts) continue;
        const bool isFault = entry.problem == eStartupProblem::softwareFault;
        joined.append(joined.empty() ? "" : " ").append(isFault ? LastFault() + "." : entry.text);
    }
    const bool reload = IsNoted(eStartupProblem::systemVersion);
    hooks::showMessage({.id = reload ? eMessage::startupProblemsReload : eMessage::startupProblems,
                        .type = MessageType::panelStays,
                        .texts = {joined}});
    // Problems whose text was left out above still raise their events here.
    for (const tProblem& entry : problems) {
        if (IsNoted(entry.problem) && entry.error != Happening::success) {
            hooks::remoteEvent(entry.error);
        }
    }
    return true;
}

}  // namespace orvista
