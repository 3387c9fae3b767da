/*
 * Passes reports from any thread on to the remote clients, through two pointers that one recursive
 * lock guards. One pointer stands for all clients, the other for the client whose command is
 * running. While a pointer is null, its reports are dropped, and the functions that return bool
 * say so with false.
 */
#include "remote/engine/happening_reports.h"

#include <mutex>
#include <utility>

#include "remote/engine/status_module.h"

namespace orvista {
namespace {

// Held while a report is under way, so that nobody leaves meanwhile. What an error is shown with may report again.
std::recursive_mutex portsLock;
cTeeReporter* everyClient = nullptr;
cStatusModule* actionPort = nullptr;

}  // namespace

// Waits for a report under way in another thread. After it returns, no other thread still uses the
// former reporter through these functions.
void SetHappeningReporter(cTeeReporter* everybody) {
    const std::lock_guard lock(portsLock);
    everyClient = everybody;
}

cStatusModule* ExchangeActionPort(cStatusModule* port) {
    const std::lock_guard lock(portsLock);
    return std::exchange(actionPort, port);
}

bool RemReportHappening(Happening code) {
    const std::lock_guard lock(portsLock);
    if (everyClient) everyClient->Report(code);
    return everyClient;
}

bool RemReportTriggers(const tTriggerCounts& now) {
    const std::lock_guard lock(portsLock);
    if (everyClient) everyClient->FollowTriggers(now);
    return everyClient;
}

bool RemReportToCurrent(Happening code, std::string_view why) {
    const std::lock_guard lock(portsLock);
    if (actionPort) actionPort->Report(code, why.substr(0, cStatusModule::maxNoteLength));
    return actionPort;
}

unsigned CurrentClient() {
    const std::lock_guard lock(portsLock);
    return everyClient ? everyClient->ClientOf(actionPort) : 0;
}

void RemReportTo(unsigned client, Happening code, std::string_view why) {
    const std::lock_guard lock(portsLock);
    if (everyClient) everyClient->ReportTo(client, code, why.substr(0, cStatusModule::maxNoteLength));
}

Happening RefusalBecause(Happening error, std::string_view why) {
    // Once the client has been told, the error's own code is replaced; with nobody to tell, it
    // goes back to the caller.
    return RemReportToCurrent(error, why) ? Happening::alreadyReported : error;
}

}  // namespace orvista
