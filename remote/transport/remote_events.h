#pragma once

namespace orvista {

class cStatusModule;

// What the rest of the instrument tells the remote side, by its hooks: events, and messages that become the running
// command's errors. At start, after the panel has filled the hooks.
void ConnectRemoteEvents();

// Shows the user what clients do wrong.
void ShowErrorsOf(cStatusModule& client);

// Whether the instrument runs and its clock is locked, for a client that has just come.
void ReportStatusConditions(cStatusModule& status);

}  // namespace orvista
