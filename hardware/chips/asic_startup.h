#pragma once

// Brings the acquisition ASICs up: reset, register defaults, and the checks that each one answers and is the one it
// should be. A failed check prints a line and start-up goes on.

#include <string_view>

namespace orvista {

// The whole sequence, after the FPGA and the clocks. False when a check failed.
bool StartAsics(int asics);

// The service technician's way to fix registers: pairs of name and value in "\usb\hoskarInit.txt".
void ReadHoskarInitFile();
void ParseHoskarInit(std::string_view text);

// Which acquisition memory each ASIC uses, from "\Secure\cal\hoskacqram.txt"; 0 leaves it to the ASICs.
int ReadUramOverride();

// Scratch registers in the two clock domains.
bool TestIclkRegisters();
bool TestStoreRegisters();

}  // namespace orvista
