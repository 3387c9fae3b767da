#pragma once

namespace orvista {

class cStatusModule;

// Messages for the user become the errors of the remote command that runs. At start, after the panel has filled its
// hook for them. Events reach remote clients by themselves.
void ConnectMessages();

// Shows the user what clients do wrong.
void ShowErrorsOf(cStatusModule& client);

// Whether the instrument runs and its clock is locked, for a client that has just come.
void ReportStatusConditions(cStatusModule& status);

}  // namespace orvista
