#pragma once

// Trace and fault texts of the whole core, to the console, to a log file and to whoever connects to the debug port.
// Printing never waits for a reader and never fails.

#include <cstdint>
#include <string>
#include <string_view>

namespace orvista {

enum eDebugOutput : std::uint8_t { debugToConsole = 1, debugToLogFile = 2, debugToServer = 4 };  // console: stderr

enum eDebugCategory : std::uint32_t {
    debugKeyboardLink = 0x2,
    debugAutoscale = 0x40,
    debugPodSearch = 0x80,
    debugExternalSearch = 0x100,
    debugSerialDecode = 0x800,
    debugMeasurementLog = 0x2000,  // and power analysis
    debugSettings = 0x10000,       // who set what, and all that followed from it
};

// Opens the debug port; false when it can't. Printing works before, and without.
bool InitDebugOutput(const std::string& listenAddress, std::uint16_t port);
void CloseDebugOutput();  // the port, its clients and the log file

void SetDebugOutputs(unsigned outputs);  // eDebugOutput bits; at start the server alone
unsigned GetDebugOutputs();
void SetDebugCategories(std::uint32_t categories);
void SwitchDebugCategory(eDebugCategory category, bool on);
bool IsDebugCategoryOn(eDebugCategory category);

// At most 511 characters. Result: the characters printed.
int DebugPrintf(const char* format, ...) __attribute__((format(printf, 1, 2)));
int DebugPrintfMasked(std::uint32_t categories, const char* format, ...) __attribute__((format(printf, 2, 3)));
void DebugPrintString(std::string_view text);  // as it stands, any length

// Starts the file anew, in place of the one before. An instrument path ("\Secure\cal\callog.txt") or the computer's.
bool OpenDebugLogFile(const std::string& path);
void CloseDebugLogFile();

}  // namespace orvista
