/*
 * Answers another command language's acquisition and time axis commands with this instrument's
 * controls, and keeps in EmulatedSettings what the controls can't express. The horizontal commands
 * share mainDelay between two uses. Without delay it is calculated from the trigger's place on the
 * screen; with delay it holds the program's own delay, and the place is only remembered.
 * SetDelayed swaps the two, and the other handlers look at isDelayed to know which one mainDelay
 * holds. The count of acquisitions is a sum kept here and fed from the driver's counter.
 */
#include <algorithm>
#include <cstdio>

#include "controls/engine.h"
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
Happening SetAverages(RemoteCall& call) {
    // Doubling goes on while the number is above the middle between count and its double. 24 stops
    // at 16, because 24 is not above 16 * 1.5, and 25 goes on to 32. Anything up to 3 gives 2,
    // anything above 384 gives 512.
    int count = 2;
    while (count < 512 && call.Number(0) > count * 1.5) count *= 2;
    avgCount.Set(count);
    return success;
}

// The row accepts numbers and words alike, so setting and query both get this same error.
Happening Refuse(RemoteCall&) {
    return unknownKeyword;
}

constexpr Word runWords[] = {{"RUN", 1}, {"STOP", 0}};
// The numbers are values of eRunMode, which SetRunsAs casts back.
constexpr Word runsAsWords[] = {{"RUNSTop", int(eRunMode::running)}, {"SEQuence", int(eRunMode::single)}};

void CountAcquisitions() {
    // Adding up relies on TakeTriggerCount giving only the triggers since it was last asked.
    EmulatedSettings().acquisitions += AcqDriver().TakeTriggerCount(eAcqCounter::programs);
}

Happening SetRunning(RemoteCall& call) {
    tEmulatedSettings& settings = EmulatedSettings();
    // Stopping leaves the count as it is, so it can still be read afterwards.
    if (call.Value(0) == 0) return RunAs(eRunMode::stopped), success;
    // A RUN while acquisitions already run and are counted doesn't begin a new count.
    if (!settings.countsAcquisitions || !IsAcqRunning()) {
        // Takes what the driver has counted so far, so that old triggers don't enter the new
        // count. It must come before the sum is set to zero.
        CountAcquisitions();
        settings.acquisitions = 0;
        settings.countsAcquisitions = true;
        resetMeasStats.Set();
    }
    RunAs(settings.runsAs);
    return success;
}
Happening IsRunning(RemoteCall& call) {
    call.Answer(runMode != eRunMode::stopped);
    return success;
}

Happening SetRunsAs(RemoteCall& call) {
    // Remembered in any state, since the next start in SetRunning uses it.
    EmulatedSettings().runsAs = eRunMode{call.Value(0)};
    ResolveCtrlSys();
    // Only a change to single during a run needs more: the run is stopped and begun again as a
    // single one.
    if (EmulatedSettings().runsAs != eRunMode::single || !IsAcqRunning()) return success;
    RunAs(eRunMode::stopped);
    // Lets the stop take effect first; otherwise stop and start would be resolved together.
    ResolveCtrlSys();
    RunAs(eRunMode::single);
    return success;
}

Happening Acquisitions(RemoteCall& call) {
    // Before the first start by SetRunning nothing is taken from the driver, and the stored sum is
    // answered.
    if (EmulatedSettings().countsAcquisitions) CountAcquisitions();
    call.Answer(std::to_string(EmulatedSettings().acquisitions));
    return success;
}

constexpr Word executeWord[] = {{"EXECute", 1}};

Happening RunAutoscale(RemoteCall&) {
    autoscaleFastDebugMode.Set(eState::on);
    autoscaleChan.Set(eState::off);
    autoscaleMode.Set(eAutoscaleMode::custom);
    autoscaleEnable.Set(eState::on);
    // The choices above must be in force before autoscale is triggered.
    ResolveCtrlSys();
    ctrl::autoscale.Set();
    return success;
}

// --- The time axis. Places on it are percents of the screen, from its left edge.

double ScreenWidth() {
    return mainScale * cDvrXAxis::kDivisions;
}
double LeftEdge() {
    // Times count from the trigger, and Reference is a fraction of the width. With no delay, a
    // reference of 0.5 and a width of 10 ms, the left edge is at -5 ms.
    return mainDelay - TimeDriver().Main().Reference() * ScreenWidth();
}
double PercentAt(double seconds) {
    constexpr double resolution = 0.001;
    // A place beyond the screen is answered as 0 or 100. Rounding removes the small errors of the
    // calculation.
    return RoundToResolution(std::clamp((seconds - LeftEdge()) / ScreenWidth() * 100, 0.0, 100.0), resolution);
}

double TriggerPlace() {
    // The trigger is at time 0, so its place can be measured unless a delay has moved it.
    return EmulatedSettings().isDelayed ? EmulatedSettings().triggerPlace : PercentAt(0);
}
void PlaceTrigger(double percent) {
    // PercentAt(0) solved for the delay. With a reference of 0.5 and a width of 10 ms, 10 percent
    // needs a delay of 4 ms, which puts the left edge at -1 ms.
    mainDelay.Set((TimeDriver().Main().Reference() - percent / 100) * ScreenWidth(), quiet);
}

Happening SetTriggerPlace(RemoteCall& call) {
    const double percent = std::clamp(call.Number(0), 0.0, 100.0);
    EmulatedSettings().triggerPlace = percent;
    // During a delay the place only waits in the settings, until SetDelayed switches back.
    if (!EmulatedSettings().isDelayed) PlaceTrigger(percent);
    return success;
}
Happening TriggerPlace(RemoteCall& call) {
    AnswerNumber(call, TriggerPlace());
    return success;
}

// The trigger stays where it is on the screen.
Happening SetScale(RemoteCall& call) {
    if (call.Number(0) <= 0) return illegalValue;
    // The place below is measured from scale and delay, so pending changes to them must be in
    // force.
    ResolveCtrlSys();
    const double percent = TriggerPlace();
    const Happening result = SetSetting(mainScale, call.Parameter(0));
    // PlaceTrigger calculates with the width, which must already follow from the new scale.
    ResolveCtrlSys();
    if (!EmulatedSettings().isDelayed) PlaceTrigger(percent);
    return result;
}

Happening SetDelayed(RemoteCall& call) {
    tEmulatedSettings& settings = EmulatedSettings();
    const bool on = call.Value(0) != 0;
    // A repeated OFF would otherwise save the delay that belongs to the trigger's place as the
    // program's own.
    if (on == settings.isDelayed) return success;
    if (on) {
        // Measured before the next line overwrites the delay it is calculated from.
        settings.triggerPlace = TriggerPlace();
        mainDelay.Set(settings.delay, quiet);
    } else {
        // Saved first, because PlaceTrigger overwrites mainDelay.
        settings.delay = mainDelay;
        PlaceTrigger(settings.triggerPlace);
    }
    settings.isDelayed = on;
    return success;
}

double Delay() {
    return EmulatedSettings().isDelayed ? mainDelay.Get() : EmulatedSettings().delay;
}
Happening SetDelay(RemoteCall& call) {
    EmulatedSettings().delay = call.Number(0);
    // Without delay the value is only remembered, for the next time SetDelayed switches on.
    return EmulatedSettings().isDelayed ? SetSetting(mainDelay, call.Parameter(0)) : success;
}
Happening Delay(RemoteCall& call) {
    AnswerNumber(call, Delay());
    return success;
}
Happening DelaySetup(RemoteCall& call) {
    char text[32];
    // A delay of 1 ms that is switched on gives "1;1.00E-03".
    std::snprintf(text, sizeof text, "%d;%.2E", EmulatedSettings().isDelayed, Delay());
    call.Answer(text);
    return success;
}

Happening AnswerRecordLength(RemoteCall& call) {
    call.Answer("10000");
    return success;
}
Happening AnswerResolution(RemoteCall& call) {
    call.Answer("LOW");
    return success;
}

Happening SetZoomPlace(RemoteCall& call) {
    // With the left edge at -5 ms and a width of 10 ms, 10 percent is -4 ms.
    dlydDelay.Set(LeftEdge() + std::clamp(call.Number(0), 0.0, 100.0) / 100 * ScreenWidth(), quiet);
    return success;
}
Happening ZoomPlace(RemoteCall& call) {
    AnswerNumber(call, PercentAt(dlydDelay));
    return success;
}

// Four headers share this pair, so they all keep the trigger's place.
constexpr CommandForm setAScale = Set(SetScale, Real.In(seconds)), aScale = Control(mainScale);

// modeWords has SAMple for two modes, so high resolution is answered with a word of this language
// too.
constexpr CommandRow acquisitionRows[] = {
    Choice<acqMode, modeWords>(":ACQuire:MODe"),
    {":ACQuire:NUMACq", Get(Acquisitions)},
    {":ACQuire:NUMAVg", Set(SetAverages, Real), Control(avgCount)},
    {":ACQuire:NUMEnv", Set(Refuse, Real | AnyWord), Get(Refuse)},
    {":ACQuire:STATe", Set(SetRunning, Boolean | OneOf(runWords)).ThatEndsWaiting(), Get(IsRunning)},
    {":ACQuire:STOPAfter", Set(SetRunsAs, OneOf(runsAsWords)),
     Get(Remembered<&tEmulatedSettings::runsAs>, OneOf(runsAsWords))},
    {":AUTOSet", Set(RunAutoscale, OneOf(executeWord))},
    {":HORizontal:DELay", Get(DelaySetup)},
    {":HORizontal:DELay:STATE", Set(SetDelayed, Boolean), Get(Remembered<&tEmulatedSettings::isDelayed>)},
    {":HORizontal:DELay:TIMe", Set(SetDelay, Real.In(seconds)), Get(Delay)},
    {":HORizontal:MAIn:SCAle", setAScale, aScale},
    {":HORizontal:MAIn:SECdiv", setAScale, aScale},
    {":HORizontal:POSition", Control(mainDelay)},
    {":HORizontal:RECORDLength", Ignored(Real), Get(AnswerRecordLength)},
    {":HORizontal:RESOlution", Ignored(Real | AnyWord), Get(AnswerResolution)},
    {":HORizontal:SCAle", setAScale, aScale},
    {":HORizontal:SECdiv", setAScale, aScale},
    {":HORizontal:TRIGger:POSition", Set(SetTriggerPlace, Real), Get(TriggerPlace)},
    {":ZOOm:HORizontal:POSition", Set(SetZoomPlace, Real), Get(ZoomPlace)},
    {":ZOOm:HORizontal:SCAle", Control(dlydScale)},
    {":ZOOm:STATE", Control(zoomMode)},
};

}  // namespace

constinit const cCommandTree::Table emulatedAcquisition = acquisitionRows;

}  // namespace orvista
