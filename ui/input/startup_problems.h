#pragma once

namespace orvista {

// Tells the user, and remote clients, what the start found wrong. False when there was nothing.
bool ReportStartupProblems();

}  // namespace orvista
