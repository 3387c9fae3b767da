#include "calibration/calibration_log.h"

#include <cstdarg>
#include <cstdio>

#include "runtime/debug_output.h"

namespace orvista {
namespace {

void Print(const char* format, va_list arguments, const char* end) {
    char text[520];
    std::vsnprintf(text, sizeof text, format, arguments);
    DebugPrintString(std::string(text) + end);
}

}  // namespace

cCalLog& CalLog() {
    static cCalLog log;
    return log;
}

void cCalLog::Open() {
    if (OpenDebugLogFile("\\Secure\\cal\\callog.txt")) SetDebugOutputs(GetDebugOutputs() | debugToLogFile);
}

void cCalLog::Close() {
    SetDebugOutputs(GetDebugOutputs() & ~unsigned{debugToLogFile});
    CloseDebugLogFile();
}

void cCalLog::Line(const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    Print(format, arguments, "\n");
    va_end(arguments);
}

void cCalLog::Text(const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    Print(format, arguments, "");
    va_end(arguments);
}

}  // namespace orvista
