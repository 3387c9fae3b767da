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

    bool DoCmd(std::string_view command);

    // 0 or nothing when the answer can't be read.
    std::string QueryText(std::string_view command);
    int QueryInt(std::string_view command);
    double QueryReal(std::string_view command);

    // --- Acquisition
    int TriggerEvent() { return QueryInt(":TER?") & 0xFFFF; }
    bool IsRunning() { return QueryInt(":OPER:COND?") & runBit; }
    bool Run() { return DoCmd("RUN"); }

    // --- Mask test
    bool IsMaskTestOn() { return QueryInt(":MTES:ENAB?") != 0; }
    bool EnableMaskTest(bool on) { return DoCmd(on ? ":MTES:ENAB 1" : ":MTES:ENAB 0"); }
    bool SetMaskScaleX1(double seconds) { return Send(":MTES:SCAL:X1 %lg", seconds); }
    std::string MaskSource() { return QueryText(":MTES:SOUR?"); }

    // --- Channels and time
    bool SetScale(const std::string& source, double scale) { return Send("%s:SCAL %lg", source.c_str(), scale); }
    double Scale(const std::string& source) { return QueryReal(source + ":SCAL?"); }
    bool SetTimeRange(double seconds) { return Send(":TIM:RANG %lg", seconds); }
    bool SetTimePosition(double seconds) { return Send(":TIM:POS %lg", seconds); }

    // --- Trigger
    // By the byte starts of FlexRay frames, on serial bus 1 to 4.
    bool SetFlexRayBssTrigger(int bus);
    bool SetFlexRayBaudRate(int bus, int rate) { return Send(":SBUS%d:FLEX:BAUD %d", bus, rate); }

    // --- Display and measurements
    bool SetInfinitePersistence(bool on) { return DoCmd(on ? ":DISP:PERS INF" : ":DISP:PERS MIN"); }
    // The n-th rising crossing of the level; the falling ones have negative numbers.
    double CrossingTime(double level, int crossing, const std::string& source);

private:
    static constexpr int runBit = 8;

    bool DoCmdQuery(std::string_view command, std::string& answer);  // its first line
    bool Send(const char* format, ...) __attribute__((format(printf, 2, 3)));

    std::unique_ptr<cStrDrv> mDriver;
};

}  // namespace orvista
