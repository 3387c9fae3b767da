#pragma once

namespace orvista {

// The panel's thread shows what became of a printer's set-up. Any thread.
void ReportSetUp(int printer, bool isReady);

}  // namespace orvista
