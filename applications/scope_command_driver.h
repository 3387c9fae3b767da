#pragma once

#include <chrono>
#include <memory>
#include <string>
#include <string_view>

#include "runtime/hooks/own_commands.h"

namespace orvista {

// The instrument as a remote program would use it, for applications that run measurements by themselves: mask-test
// sequences, power analyses. They work on threads of their own and don't hold the action lock. Commands tell whether
// they worked; what failed is printed.
class cScopeDrv {
public:
    cScopeDrv();

    bool doCmd(std::string_view command);
    bool doCmdQuery(std::string_view command, std::string& answer);  // its first line

    // 0 or nothing when the answer can't be read.
    std::string queryText(std::string_view command);
    int queryInt(std::string_view command);
    bool queryIntOk(std::string_view command, int& value);
    bool queryBool(std::string_view command, bool& value);
    double queryReal(std::string_view command);

    // --- Acquisition
    bool isOperationComplete() { return queryInt("*OPC?") != 0; }
    int triggerEvent() { return queryInt(":TER?") & 0xFFFF; }
    bool isRunning() { return queryInt(":OPER:COND?") & runBit; }
    bool waitForStopped(std::chrono::milliseconds limit);
    bool Run() { return doCmd("RUN"); }
    bool Stop(std::chrono::milliseconds limit);
    bool singleAcq(std::chrono::milliseconds wait);  // and gives it so much time

    // --- Mask test
    enum class eFailureAction { stop, save, print, measure };
    bool isMaskTestOn() { return queryInt(":MTES:ENAB?") != 0; }
    bool enableMaskTest(bool on) { return Switch(":MTES:ENAB", on); }
    bool setMaskScaleX1(double seconds) { return Send(":MTES:SCAL:X1 %lg", seconds); }
    bool onFailure(eFailureAction action, bool on);
    bool isOnFailure(eFailureAction action, bool& on);
    std::string maskSource() { return queryText(":MTES:SOUR?"); }
    bool lockMask(bool on) { return Switch(":MTES:LOCK", on); }
    bool codeTestSequence(bool on) { return Switch(":MTES:TSEQ:COD", on); }
    bool showMaskMenu() { return doCmd("SYST:MENU MASK"); }

    // --- Channels and time
    bool setScale(const std::string& source, double scale) { return Send("%s:SCAL %lg", source.c_str(), scale); }
    double scale(const std::string& source) { return queryReal(source + ":SCAL?"); }
    std::string timebaseSetup() { return queryText(":TIM?"); }
    bool setTimeRange(double seconds) { return Send(":TIM:RANG %lg", seconds); }
    bool setTimePosition(double seconds) { return Send(":TIM:POS %lg", seconds); }

    // --- Trigger
    enum class eTrigger {
        edge,
        glitch,
        pattern,
        duration,
        sequence,
        nthEdge,
        tv,
        usb,
        serial1,
        serial2,
        serial3,
        serial4,
        none,
        unknown
    };
    enum class eEdge { rising, falling, alternating, either };
    std::string triggerSetup() { return queryText(":TRIG?"); }
    bool setDefaultEdgeTrigger() { return doCmd(":TRIG:MODE EDGE;SWE AUTO;NREJ 0;HFR 0;HOLD +60E-09"); }
    bool setTriggerLevel(double volts) { return Send(":TRIG:LEV %lg", volts); }
    double triggerLevel() { return queryReal(":TRIG:LEV?"); }
    bool setTriggerLevel(int channel, double volts) { return Send(":TRIG:LEVEL %lg,CHAN%d", volts, channel); }
    double triggerLevel(int channel) { return queryReal(":TRIG:LEVEL? CHAN" + std::to_string(channel)); }
    bool setTriggerMode(eTrigger mode);
    eTrigger triggerMode();
    bool setEdgeSlope(eEdge slope);
    bool setEdgeSlope(eEdge slope, double volts);
    bool setGlitchRange(double from, double to) { return Send(":TRIG:GLIT:QUAL RANG;RANG %lg, %lg", from, to); }
    bool setGlitchPolarity(bool positive, double volts);
    bool setSweep(bool automatic) { return doCmd(automatic ? ":TRIG:SWE AUTO" : ":TRIG:SWE NORM"); }
    bool setNoiseReject(bool on) { return Switch(":TRIG:NREJ", on); }

    // --- FlexRay on serial bus 1 to 4
    bool setFlexRayEventTrigger(int bus);
    bool isFlexRayEventTrigger(int bus);
    bool isFlexRayBssEvent(int bus);
    bool setFlexRayBssTrigger(int bus);
    bool setUpFlexRayEvent(int bus) { return Send("SBUS%d:FLEX:TRIG:EVEN:AUT", bus); }
    bool setFlexRayBssId(int bus, int id) { return Send("SBUS%d:FLEX:TRIG:EVEN:BSS:ID %d", bus, id); }
    bool setFlexRayBaudRate(int bus, int rate) { return Send(":SBUS%d:FLEX:BAUD %d", bus, rate); }
    int flexRayChannel(int bus);  // 1 to 4
    std::string serialBusSetup(int bus) { return queryText(":SBUS" + std::to_string(bus) + "?"); }

    // --- Display, files and measurements
    std::string displaySetup() { return queryText(":DISP?"); }
    bool clearDisplay() { return doCmd(":DISP:CLE"); }
    bool setInfinitePersistence(bool on) { return doCmd(on ? ":DISP:PERS INF" : ":DISP:PERS MIN"); }
    bool hasInfinitePersistence();
    bool savesWaveforms() { return !Contains(":SAVE:WAV:FORM?", "NONE"); }
    bool savesImages() { return !Contains(":SAVE:IMAG:FORM?", "NONE"); }
    bool clearMeasurements() { return doCmd(":MEAS:CLE"); }
    double largestResult() { return doCmd(":MEAS:STAT MAX") ? queryReal(":MEAS:RES?") : 0; }
    double smallestResult() { return doCmd(":MEAS:STAT MIN") ? queryReal(":MEAS:RES?") : 0; }
    bool measurePeakToPeak(const std::string& source) { return Send(":MEAS:VPP %s", source.c_str()); }
    // The n-th rising crossing of the level; the falling ones have negative numbers.
    double crossingTime(double level, int crossing, const std::string& source);

private:
    static constexpr int runBit = 8;

    bool Send(const char* format, ...) __attribute__((format(printf, 2, 3)));
    bool Switch(std::string_view setting, bool on) { return doCmd(std::string(setting) + (on ? " 1" : " 0")); }
    bool Contains(std::string_view query, std::string_view word);

    std::unique_ptr<cStrDrv> mDriver;
};

}  // namespace orvista
