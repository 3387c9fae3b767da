#include <algorithm>
#include <cstdio>

#include "hardware/acquisition/acquisition_driver.h"
#include "hardware/setup/horizontal_axis.h"
#include "remote/commands/shared_handlers.h"
#include "remote/compatibility/choices.h"
#include "remote/compatibility/compatibility_tables.h"
#include "runtime/number_rounding.h"
#include "settings/acquisition/acquisition_controls.h"
#include "settings/measurement/measurement_controls.h"
#include "settings/preferences/preference_controls.h"
#include "settings/system/system_controls.h"
#include "settings/timebase/run_control.h"
#include "settings/timebase/timebase_controls.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rows;
using enum Happening;

// --- Mode and run control

constexpr Word modeWords[] = {{"SAMple", int(eAcqMode::normal)},
                              {"PEAKdetect", int(eAcqMode::peakDetect)},
                              {"AVErage", int(eAcqMode::averaging)},
                              {"SAMple", int(eAcqMode::highResolution)}};

// The nearest power of two, of which there are those from 2 to 512.
Happening setAverages(RemoteCall& call) {
    int count = 2;
    while (count < 512 && call.number(0) > count * 1.5) count *= 2;
    avgCount.Set(count);
    return success;
}

Happening refuse(RemoteCall&) {
    return unknownKeyword;
}

constexpr Word runWords[] = {{"RUN", 1}, {"STOP", 0}};
constexpr Word runsAsWords[] = {{"RUNSTop", int(eRunMode::running)}, {"SEQuence", int(eRunMode::single)}};

void countAcquisitions() {
    EmulatedSettings().acquisitions += AcqDriver().TakeTriggerCount(eAcqCounter::programs);
}

Happening setRunning(RemoteCall& call) {
    ResolveCtrlSys();
    tEmulatedSettings& settings = EmulatedSettings();
    if (call.value(0) == 0) return RunAs(eRunMode::stopped), success;
    if (!settings.countsAcquisitions || !isAcqRunning()) {
        countAcquisitions();
        settings.acquisitions = 0;
        settings.countsAcquisitions = true;
        resetMeasStats.Set();
    }
    RunAs(settings.runsAs);
    return success;
}
Happening isRunning(RemoteCall& call) {
    ResolveCtrlSys();
    call.answer(runMode != eRunMode::stopped);
    return success;
}

Happening setRunsAs(RemoteCall& call) {
    EmulatedSettings().runsAs = eRunMode{call.value(0)};
    ResolveCtrlSys();
    if (EmulatedSettings().runsAs != eRunMode::single || !isAcqRunning()) return success;
    RunAs(eRunMode::stopped);
    ResolveCtrlSys();
    RunAs(eRunMode::single);
    return success;
}

Happening acquisitions(RemoteCall& call) {
    if (EmulatedSettings().countsAcquisitions) countAcquisitions();
    call.answer(std::to_string(EmulatedSettings().acquisitions));
    return success;
}

constexpr Word executeWord[] = {{"EXECute", 1}};

Happening runAutoscale(RemoteCall&) {
    autoscaleFastDebugMode.Set(eState::on);
    autoscaleChan.Set(eState::off);
    autoscaleMode.Set(eAutoscaleMode::custom);
    autoscaleEnable.Set(eState::on);
    ResolveCtrlSys();
    ctrl::autoscale.Set();
    return success;
}

// --- The time axis. Places on it are percents of the screen, from its left edge.

double screenWidth() {
    return mainScale * cDvrXAxis::kDivisions;
}
double leftEdge() {
    return mainDelay - TimeDriver().Main().Reference() * screenWidth();
}
double percentAt(double seconds) {
    constexpr double resolution = 0.001;
    return RoundToResolution(std::clamp((seconds - leftEdge()) / screenWidth() * 100, 0.0, 100.0), resolution);
}

double triggerPlace() {
    return EmulatedSettings().isDelayed ? EmulatedSettings().triggerPlace : percentAt(0);
}
void placeTrigger(double percent) {
    mainDelay.Set((TimeDriver().Main().Reference() - percent / 100) * screenWidth(), quiet);
}

Happening setTriggerPlace(RemoteCall& call) {
    ResolveCtrlSys();
    const double percent = std::clamp(call.number(0), 0.0, 100.0);
    EmulatedSettings().triggerPlace = percent;
    if (!EmulatedSettings().isDelayed) placeTrigger(percent);
    return success;
}
Happening triggerPlace(RemoteCall& call) {
    ResolveCtrlSys();
    AnswerNumber(call, triggerPlace());
    return success;
}

// The trigger stays where it is on the screen.
Happening setScale(RemoteCall& call) {
    if (call.number(0) <= 0) return illegalValue;
    ResolveCtrlSys();
    const double percent = triggerPlace();
    const Happening result = SetSetting(mainScale, call.parameter(0));
    ResolveCtrlSys();
    if (!EmulatedSettings().isDelayed) placeTrigger(percent);
    return result;
}

Happening setDelayed(RemoteCall& call) {
    ResolveCtrlSys();
    tEmulatedSettings& settings = EmulatedSettings();
    const bool on = call.value(0) != 0;
    if (on == settings.isDelayed) return success;
    if (on) {
        settings.triggerPlace = triggerPlace();
        mainDelay.Set(settings.delay, quiet);
    } else {
        settings.delay = mainDelay;
        placeTrigger(settings.triggerPlace);
    }
    settings.isDelayed = on;
    return success;
}

double delay() {
    return EmulatedSettings().isDelayed ? mainDelay.Get() : EmulatedSettings().delay;
}
Happening setDelay(RemoteCall& call) {
    EmulatedSettings().delay = call.number(0);
    return EmulatedSettings().isDelayed ? SetSetting(mainDelay, call.parameter(0)) : success;
}
Happening delay(RemoteCall& call) {
    ResolveCtrlSys();
    AnswerNumber(call, delay());
    return success;
}
Happening delaySetup(RemoteCall& call) {
    ResolveCtrlSys();
    char text[32];
    std::snprintf(text, sizeof text, "%d;%.2E", EmulatedSettings().isDelayed, delay());
    call.answer(text);
    return success;
}

Happening answerRecordLength(RemoteCall& call) {
    call.answer("10000");
    return success;
}
Happening answerResolution(RemoteCall& call) {
    call.answer("LOW");
    return success;
}

Happening setZoomPlace(RemoteCall& call) {
    ResolveCtrlSys();
    dlydDelay.Set(leftEdge() + std::clamp(call.number(0), 0.0, 100.0) / 100 * screenWidth(), quiet);
    return success;
}
Happening zoomPlace(RemoteCall& call) {
    ResolveCtrlSys();
    AnswerNumber(call, percentAt(dlydDelay));
    return success;
}

constexpr CommandForm setAScale = set(setScale, Real.in(seconds)), aScale = control(mainScale);

constexpr CommandRow acquisitionRows[] = {
    choice<acqMode, modeWords>(":ACQuire:MODe"),
    {":ACQuire:NUMACq", get(acquisitions)},
    {":ACQuire:NUMAVg", set(setAverages, Real), control(avgCount)},
    {":ACQuire:NUMEnv", set(refuse, Real | AnyWord), get(refuse)},
    {":ACQuire:STATe", set(setRunning, Boolean | words(runWords)).thatEndsWaiting(), get(isRunning)},
    {":ACQuire:STOPAfter", set(setRunsAs, words(runsAsWords)),
     get(remembered<&tEmulatedSettings::runsAs>, words(runsAsWords))},
    {":AUTOSet", set(runAutoscale, words(executeWord))},
    {":HORizontal:DELay", get(delaySetup)},
    {":HORizontal:DELay:STATE", set(setDelayed, Boolean), get(remembered<&tEmulatedSettings::isDelayed>)},
    {":HORizontal:DELay:TIMe", set(setDelay, Real.in(seconds)), get(delay)},
    {":HORizontal:MAIn:SCAle", setAScale, aScale},
    {":HORizontal:MAIn:SECdiv", setAScale, aScale},
    {":HORizontal:POSition", control(mainDelay)},
    {":HORizontal:RECORDLength", ignored(Real), get(answerRecordLength)},
    {":HORizontal:RESOlution", ignored(Real | AnyWord), get(answerResolution)},
    {":HORizontal:SCAle", setAScale, aScale},
    {":HORizontal:SECdiv", setAScale, aScale},
    {":HORizontal:TRIGger:POSition", set(setTriggerPlace, Real), get(triggerPlace)},
    {":ZOOm:HORizontal:POSition", set(setZoomPlace, Real), get(zoomPlace)},
    {":ZOOm:HORizontal:SCAle", control(dlydScale)},
    {":ZOOm:STATE", control(zoomMode)},
};

}  // namespace

constinit const cCommandTree::Table emulatedAcquisition = acquisitionRows;

}  // namespace orvista
