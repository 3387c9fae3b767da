#pragma once

// The four printers that the instrument knows. The two on USB are folders that people put beside the memory stick:
// "\printer" and "\printer2". The two in the network are those that the user has set up.

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "controls/enumerations/palette.h"
#include "controls/enumerations/save_format.h"
#include "controls/value_set.h"
#include "storage/printing/printer.h"

namespace orvista {

constexpr int networkPrinters = 2;
constexpr ePrintDriverId NetworkPrinter(int number) {
    return ePrintDriverId(int(ePrintDriverId::networkPrinter0) + number);
}

std::string GetPrinterPortName(ePrintDriverId id);  // "LPT1:", "NETPRT0"; empty for no printer
// Whether it can be given a job. One that is being set up can: the job waits for it.
bool IsPrinterConnected(ePrintDriverId id);
// What the printer is called; none while it isn't there, empty when it doesn't tell.
std::optional<std::string> GetPrinterName(ePrintDriverId id);
cSet<ePalette> PalettesOf(ePrintDriverId id);

// The printer itself, once it is set up; null when it isn't there.
tPrinter AwaitPrinter(ePrintDriverId id, tGoesOn goesOn);

// Goes on at once; `networkPrintStatus` tells how it goes. No address: takes the printer away.
void SetUpNetworkPrinter(int number, const tPrinterAddress& address);

// Where a job goes: the document is kept until it is complete, and printed by Commit.
std::unique_ptr<cPrintIo> MakePrinterPort(ePrintDriverId id);

// The names of those that are there now, sorted.
std::vector<std::string> UsbPrinters();

}  // namespace orvista
