#pragma once

#include <string_view>

#include "runtime/hooks/happenings.h"

namespace orvista {

class cStatusModule;
class cTeeReporter;

// How the rest of the instrument tells remote clients what happens. All results: false when there is nobody to tell.

// To every client: events and states.
bool RemReportHappening(Happening code);
bool RemReportTriggers(const tTriggerCounts& now);
// To the client whose command is running: what was wrong with it, and a few words that tell why.
bool RemReportToCurrent(Happening code, std::string_view why = {});

// That client, for an error that comes later of what its command has begun; 0: none. Who has gone hears nothing.
unsigned CurrentClient();
void RemReportTo(unsigned client, Happening code, std::string_view why);

// The same, as the result of that command.
Happening RefusalBecause(Happening error, std::string_view why);

// Who "every client" is; null when the remote side stops.
void SetHappeningReporter(cTeeReporter* everybody);
// Whose command runs, null for none. Set while the action lock is held. Gives the one before, which has to come back
// after a command that ran inside another one; else the outer command's later errors would be lost.
cStatusModule* ExchangeActionPort(cStatusModule* port);

}  // namespace orvista
