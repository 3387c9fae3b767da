#pragma once

// What the registers of the acquisition ASICs hold, for service: as web pages and as a text that tools compare.

#include <string>

namespace orvista {

std::string AsicRegisterPage();  // each register, in the order of its number
std::string AsicConfigPage();    // interrupts and synchronisation, in words
std::string AsicStatusPage();    // both

std::string TimingTablePage();  // what the store modes were chosen from, and which they are

// "name = 0x12" with a second number where there is a slave; lines that begin with # describe the instrument.
std::string DumpAsicRegisters();
void WriteRegisterDump();  // to \temp\hoskar.txt

}  // namespace orvista
