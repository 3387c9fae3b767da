/*
 * Holds one atomic pointer per driver interface. The accessors hand out the object it points to,
 * and each Install overload swaps it through Set. Installing doesn't take over the object: the
 * owner keeps it alive for as long as it is installed.
 */
#include "hardware/screen/drivers.h"

#include <atomic>

#include "controls/enumerations/meas_status.h"

namespace orvista {
namespace {

template <class Driver>
Driver gNone;  // answers until a driver is installed

template <class Driver>
std::atomic<Driver*> gInstalled{&gNone<Driver>};

template <class Driver>
void Set(Driver* driver) {
    // Null puts the do-nothing object back. The pointer is thus never null, and the accessors can
    // dereference it without a check.
    gInstalled<Driver>.store(driver ? driver : &gNone<Driver>);
}

}  // namespace

eMeasStatus cUserAnalyzer::DoMeasurement(tMeasResult&) {
    return eMeasStatus::noSignal;
}

cGuiDvr& GuiDvr() {
    return *gInstalled<cGuiDvr>.load();
}
cDispDvr& DispDvr() {
    return *gInstalled<cDispDvr>.load();
}
cPlotDriver& PlotDriver() {
    return *gInstalled<cPlotDriver>.load();
}
cFuncPlotDriver& FuncPlotDriver() {
    return *gInstalled<cFuncPlotDriver>.load();
}
cFrameMgr& FrameMgr() {
    return *gInstalled<cFrameMgr>.load();
}
cMaskDriver& MaskDriver() {
    return *gInstalled<cMaskDriver>.load();
}
cUserAnalyzer& Analyzer() {
    return *gInstalled<cUserAnalyzer>.load();
}

void Install(cGuiDvr* driver) {
    Set(driver);
}
void Install(cDispDvr* driver) {
    Set(driver);
}
void Install(cPlotDriver* driver) {
    Set(driver);
}
void Install(cFuncPlotDriver* driver) {
    Set(driver);
}
void Install(cFrameMgr* driver) {
    Set(driver);
}
void Install(cMaskDriver* driver) {
    Set(driver);
}
void Install(cUserAnalyzer* driver) {
    Set(driver);
}

}  // namespace orvista
