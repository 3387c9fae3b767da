/*
 * Turns method calls into text commands for the instrument's parser and reads the answers back as
 * text or numbers. They all pass through DoCmdQuery, which runs one command, prints what failed
 * and keeps the first line of the answer. Without a parser each command fails, and the queries
 * give empty text or 0.
 */
#include "applications/scope_command_driver.h"

#include <algorithm>
#include <cstdarg>
#include <cstdio>

#include "runtime/debug_output.h"

namespace orvista {

cScopeDrv::cScopeDrv() : mDriver(hooks::openStringDriver(true)) {
    if (!mDriver) DebugPrintf("cScopeDrv::cScopeDrv() - Could not get parser\n");
}

bool cScopeDrv::DoCmd(std::string_view command) {
    std::string unwanted;
    return DoCmdQuery(command, unwanted);
}

bool cScopeDrv::DoCmdQuery(std::string_view command, std::string& answer) {
    answer.clear();
    const bool done = mDriver && mDriver->ParseStr(command, &answer);
    if (!done) {
        // A word that the instrument doesn't know is a fault of the program: no test with an instrument passes over it.
        const int error = mDriver ? mDriver->GetErrorNumber() : 0;
        // An error of -113 gets the prefix, -222 doesn't.
        DebugPrintf("%s%s produced %s\n", error <= -100 && error > -200 ? "ERROR: " : "", std::string(command).c_str(),
                    mDriver ? mDriver->GetErrorText().c_str() : "nothing: not opened!");
    }
    // Without a line break the search gives npos, the largest size there is, and the answer stays
    // whole.
    answer.resize(std::min(answer.size(), answer.find_first_of("\r\n")));
    return done;
}

bool cScopeDrv::Send(const char* format, ...) {
    char command[256];
    va_list arguments;
    va_start(arguments, format);
    const int length = std::vsnprintf(command, sizeof command, format, arguments);
    va_end(arguments);
    // vsnprintf tells the full length even when it cuts the text: from 256 characters on nothing
    // is sent, rather than part of a command.
    return length < static_cast<int>(sizeof command) && DoCmd(command);
}

std::string cScopeDrv::QueryText(std::string_view command) {
    std::string answer;
    DoCmdQuery(command, answer);
    return answer;
}

int cScopeDrv::QueryInt(std::string_view command) {
    std::string answer;
    int value = 0;
    return DoCmdQuery(command, answer) && std::sscanf(answer.c_str(), "%d", &value) == 1 ? value : 0;
}

double cScopeDrv::QueryReal(std::string_view command) {
    double value = 0;
    return std::sscanf(QueryText(command).c_str(), "%lg", &value) == 1 ? value : 0;
}

bool cScopeDrv::SetFlexRayBssTrigger(int bus) {
    // The first command that fails keeps the later ones from being sent.
    return Send(":TRIG:MODE SBUS%d", bus) && Send(":SBUS%d:FLEX:TRIG EVEN", bus) &&
           Send(":SBUS%d:FLEX:TRIG:EVEN:TYPE BSS", bus) && Send(":SBUS%d:FLEX:TRIG:EVEN:AUT", bus);
}

double cScopeDrv::CrossingTime(double level, int crossing, const std::string& source) {
    char query[128];
    // The sign is written out for rising crossings too: 2 becomes +2.
    std::snprintf(query, sizeof query, ":MEAS:TVAL? %lg, %+d, %s", level, crossing, source.c_str());
    return QueryReal(query);
}

}  // namespace orvista
