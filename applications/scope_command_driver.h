#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "runtime/hooks/own_commands.h"

namespace orvista {

// The instrument as a remote program would use it, for the mask test's sequences. They work on a thread of their own
// and don't hold the action lock. Commands tell whether they worked; what failed is printed.
class cScopeDrv {
public:
    cScopeDrv();

    bool doCmd(std::string_view command);

    // 0 or nothing when the answer can't be read.
    std::string queryText(std::string_view command);
    int queryInt(std::string_view command);
    double queryReal(std::string_view command);

    // --- Acquisition
    int triggerEvent() { return queryInt(":TER?") & 0xFFFF; }
    bool isRunning() { return queryInt(":OPER:COND?") & runBit; }
    bool Run() { return doCmd("RUN"); }

    // --- Mask test
    bool isMaskTestOn() { return queryInt(":MTES:ENAB?") != 0; }
    bool enableMaskTest(bool on) { return doCmd(on ? ":MTES:ENAB 1" : ":MTES:ENAB 0"); }
    bool setMaskScaleX1(double seconds) { return Send(":MTES:SCAL:X1 %lg", seconds); }
    std::string maskSource() { return queryText(":MTES:SOUR?"); }

    // --- Channels and time
    bool setScale(const std::string& source, double scale) { return Send("%s:SCAL %lg", source.c_str(), scale); }
    double scale(const std::string& source) { return queryReal(source + ":SCAL?"); }
    std::string timebaseSetup() { return queryText(":TIM?"); }
    bool setTimeRange(double seconds) { return Send(":TIM:RANG %lg", seconds); }
    bool setTimePosition(double seconds) { return Send(":TIM:POS %lg", seconds); }

    // --- Trigger
    std::string triggerSetup() { return queryText(":TRIG?"); }
    // By the byte starts of FlexRay frames, on serial bus 1 to 4.
    bool setFlexRayBssTrigger(int bus);
    bool setFlexRayBaudRate(int bus, int rate) { return Send(":SBUS%d:FLEX:BAUD %d", bus, rate); }
    std::string serialBusSetup(int bus) { return queryText(":SBUS" + std::to_string(bus) + "?"); }

    // What one of these setups holds. Together it may be longer than one message can be.
    void bringBack(const std::string& setup);

    // --- Display and measurements
    std::string displaySetup() { return queryText(":DISP?"); }
    bool setInfinitePersistence(bool on) { return doCmd(on ? ":DISP:PERS INF" : ":DISP:PERS MIN"); }
    // The n-th rising crossing of the level; the falling ones have negative numbers.
    double crossingTime(double level, int crossing, const std::string& source);

private:
    static constexpr int runBit = 8;

    bool doCmdQuery(std::string_view command, std::string& answer);  // its first line
    bool Send(const char* format, ...) __attribute__((format(printf, 2, 3)));

    std::unique_ptr<cStrDrv> mDriver;
};

}  // namespace orvista
