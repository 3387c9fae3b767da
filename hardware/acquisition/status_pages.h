#pragma once

// What the registers of the acquisition ASICs hold, for service: as web pages and as a text that tools compare.

#include <string>

namespace orvista {

std::string AsicRegisterPage();  // each register, in the order of its number
std::string AsicConfigPage();    // interrupts and synchronisation, in words
std::string AsicStatusPage();    // both

// "name = 0x12" with a second number where there is a slave; lines that begin with # describe the instrument.
std::string DumpAsicRegisters();

}  // namespace orvista
