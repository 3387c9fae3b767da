// Modulation: how a switching device's cycles change over a longer time.
#include "applications/power/auto_setup.h"
#include "applications/power/power_analysis.h"
#include "controls/engine.h"
#include "settings/math/math_controls.h"
#include "settings/timebase/timebase_controls.h"

namespace orvista::ctrl {

namespace {

// Follows a value of each switching cycle, of voltage or current, as a trend in f1. SetUp finds
// the signals, stretches the time base over the chosen duration and scales the screen; Apply puts
// the trend into f1 and adds its maximum and minimum, between which the cycles vary. Both are run
// through the table entry at the end.
void ShowVoltageAndCurrent() {
    ShowLabels({{pwrVoltSrc1, "V"}, {pwrCurrSrc1, "I"}, {eChanId::f1, PwrXSrcLabel()}});
}

bool SetUp() {
    if (pwrVoltSrc1 == pwrCurrSrc1) return Fail(eMessage::sameVoltageAndCurrentSource);
    PrepareScope();
    for (const eChanId source : {pwrVoltSrc1.Get(), pwrCurrSrc1.Get(), eChanId::f1}) SetThresholdDefaults(source);
    funcMeasTrend[0].Set(pwrModulationType, quiet);
    if (!FindSignals({pwrVoltSrc1, pwrCurrSrc1})) return false;
    timeVernier.Set(eState::on, quiet);
    mainScale.Set(pwrModulationDuration / 10, quiet);
    if (!ScaleToScreen({PwrXSrcSource()}, {pwrVoltSrc1, pwrCurrSrc1})) return false;
    ShowVoltageAndCurrent();
    ShowPowerMenu();
    return true;
}

bool Apply() {
    // Without this check an empty choice would pass for voltage, which PwrXSrcSource returns for
    // everything but current.
    if (pwrXSrc.IsEmpty()) return Fail(eMessage::noAcquisition);
    SetUpFunction(0, eFiltType::measTrend, PwrXSrcSource(), PwrXSrcOther());
    ShowVoltageAndCurrent();
    return AddMeasurements(
        {{.type = eMeasType::maximum, .source1 = eChanId::f1}, {.type = eMeasType::minimum, .source1 = eChanId::f1}});
}

const cPowerAnalyses modulation({{ePwrAnls::modulation, {.setUp = SetUp, .apply = Apply}}});

}  // namespace

}  // namespace orvista::ctrl
