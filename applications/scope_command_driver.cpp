#include "applications/scope_command_driver.h"

#include <algorithm>
#include <cstdarg>
#include <cstdio>

#include "runtime/debug_output.h"
#include "runtime/os_threads.h"

namespace orvista {
namespace {

using namespace std::chrono_literals;

constexpr auto pollInterval = 50ms;

struct tTriggerWord {
    cScopeDrv::eTrigger mode;
    const char* word;
};
using enum cScopeDrv::eTrigger;
constexpr tTriggerWord triggerWords[] = {
    {edge, "EDGE"},     {glitch, "GLIT"},   {pattern, "PATT"},  {duration, "DUR"},
    {sequence, "SEQ"},  {nthEdge, "EBUR"},  {serial1, "SBUS1"}, {serial2, "SBUS2"},
    {serial3, "SBUS3"}, {serial4, "SBUS4"}, {usb, "USB"},       {tv, "TV"},
};

constexpr const char* edgeWords[] = {"POS", "NEG", "ALT", "EITH"};

cScopeDrv::eTrigger serialTrigger(int bus) {
    return static_cast<cScopeDrv::eTrigger>(static_cast<int>(serial1) + (bus >= 1 && bus <= 4 ? bus - 1 : 0));
}

}  // namespace

cScopeDrv::cScopeDrv() : mDriver(hooks::openStringDriver(true)) {
    if (!mDriver) debugPrintf("cScopeDrv::cScopeDrv() - Could not get parser\n");
}

bool cScopeDrv::doCmd(std::string_view command) {
    std::string unwanted;
    return doCmdQuery(command, unwanted);
}

bool cScopeDrv::doCmdQuery(std::string_view command, std::string& answer) {
    answer.clear();
    const bool done = mDriver && mDriver->parseStr(command, &answer);
    if (!done) {
        debugPrintf("%s produced %s\n", std::string(command).c_str(),
                    mDriver ? mDriver->GetErrorText().c_str() : "nothing: not opened!");
    }
    answer.resize(std::min(answer.size(), answer.find_first_of("\r\n")));
    return done;
}

bool cScopeDrv::Send(const char* format, ...) {
    char command[256];
    va_list arguments;
    va_start(arguments, format);
    const int length = std::vsnprintf(command, sizeof command, format, arguments);
    va_end(arguments);
    return length < static_cast<int>(sizeof command) && doCmd(command);
}

std::string cScopeDrv::queryText(std::string_view command) {
    std::string answer;
    doCmdQuery(command, answer);
    return answer;
}

bool cScopeDrv::queryIntOk(std::string_view command, int& value) {
    std::string answer;
    return doCmdQuery(command, answer) && std::sscanf(answer.c_str(), "%d", &value) == 1;
}

int cScopeDrv::queryInt(std::string_view command) {
    int value = 0;
    return queryIntOk(command, value) ? value : 0;
}

bool cScopeDrv::queryBool(std::string_view command, bool& value) {
    int number = 0;
    if (!queryIntOk(command, number)) return false;
    value = number != 0;
    return true;
}

double cScopeDrv::queryReal(std::string_view command) {
    double value = 0;
    return std::sscanf(queryText(command).c_str(), "%lg", &value) == 1 ? value : 0;
}

bool cScopeDrv::Contains(std::string_view query, std::string_view word) {
    return queryText(query).find(word) != std::string::npos;
}

// --- Acquisition

bool cScopeDrv::waitForStopped(std::chrono::milliseconds limit) {
    for (; isRunning(); limit -= pollInterval) {
        if (limit < 1ms || !Os::Sleep(pollInterval)) return false;
    }
    return true;
}

bool cScopeDrv::Stop(std::chrono::milliseconds limit) {
    return doCmd("STOP") && waitForStopped(limit);
}

bool cScopeDrv::singleAcq(std::chrono::milliseconds wait) {
    const bool started = doCmd("SING");
    for (; wait >= 1ms && Os::Sleep(pollInterval); wait -= pollInterval) continue;
    return started;
}

// --- Mask test

namespace {

std::string failureSetting(cScopeDrv::eFailureAction action) {
    constexpr const char* words[] = {"STOP", "SAVE", "PRIN", "MEAS"};
    return std::string(":MTES:RMOD:FACT:") + words[static_cast<int>(action)];
}

}  // namespace

bool cScopeDrv::onFailure(eFailureAction action, bool on) {
    return Switch(failureSetting(action), on);
}

bool cScopeDrv::isOnFailure(eFailureAction action, bool& on) {
    return queryBool(failureSetting(action) + "?", on);
}

// --- Trigger

bool cScopeDrv::setTriggerMode(eTrigger mode) {
    for (const tTriggerWord& trigger : triggerWords) {
        if (trigger.mode == mode) return Send(":TRIG:MODE %s", trigger.word);
    }
    return false;
}

cScopeDrv::eTrigger cScopeDrv::triggerMode() {
    const std::string answer = queryText("TRIG:MODE?");
    for (const tTriggerWord& trigger : triggerWords) {
        if (answer.find(trigger.word) != std::string::npos) return trigger.mode;
    }
    return answer.find("NONE") != std::string::npos ? none : unknown;
}

bool cScopeDrv::setEdgeSlope(eEdge slope) {
    return Send(":TRIG:EDGE:SLOP %s", edgeWords[static_cast<int>(slope)]);
}

bool cScopeDrv::setEdgeSlope(eEdge slope, double volts) {
    return Send(":TRIG:EDGE:SLOP %s;LEV %lg", edgeWords[static_cast<int>(slope)], volts);
}

bool cScopeDrv::setGlitchPolarity(bool positive, double volts) {
    return Send(":TRIG:GLIT:POL %s;LEV %lg", positive ? "POS" : "NEG", volts);
}

// --- FlexRay

bool cScopeDrv::setFlexRayEventTrigger(int bus) {
    return setTriggerMode(serialTrigger(bus)) && Send("SBUS%d:FLEX:TRIG EVEN", bus >= 1 && bus <= 4 ? bus : 1);
}

bool cScopeDrv::isFlexRayEventTrigger(int bus) {
    return triggerMode() == serialTrigger(bus) && Contains("SBUS" + std::to_string(bus) + ":FLEX:TRIG?", "EVEN");
}

bool cScopeDrv::isFlexRayBssEvent(int bus) {
    return isFlexRayEventTrigger(bus) && Contains("SBUS" + std::to_string(bus) + ":FLEX:TRIG:EVEN:TYPE?", "BSS");
}

bool cScopeDrv::setFlexRayBssTrigger(int bus) {
    return setFlexRayEventTrigger(bus) && Send("SBUS%d:FLEX:TRIG:EVEN:TYPE BSS", bus) && setUpFlexRayEvent(bus);
}

int cScopeDrv::flexRayChannel(int bus) {
    const std::string source = queryText(":SBUS" + std::to_string(bus) + ":FLEX:SOUR?");
    const bool isChannel = source.size() == 5 && source.starts_with("CHAN") && source[4] >= '1' && source[4] <= '4';
    return isChannel ? source[4] - '0' : 1;
}

// --- Display and measurements

bool cScopeDrv::hasInfinitePersistence() {
    const std::string answer = queryText(":DISP:PERS?");
    return answer == "INF" || answer == "INFINITE";
}

double cScopeDrv::crossingTime(double level, int crossing, const std::string& source) {
    char query[128];
    std::snprintf(query, sizeof query, ":MEAS:TVAL? %lg, %+d, %s", level, crossing, source.c_str());
    return queryReal(query);
}

}  // namespace orvista
