// Output ripple: what is left of line and switch in a supply's direct voltage.
#include "applications/power/auto_setup.h"
#include "applications/power/power_analysis.h"
#include "settings/channel/channel_controls.h"
#include "settings/timebase/timebase_controls.h"

namespace orvista::ctrl {

namespace {

// Shows and measures the alternating part of a direct voltage. SetUp scales the output over the
// chosen duration, captures once and triggers on what it measured there; Apply only labels the
// signal and adds the two measurements. A setup without a measurable period or maximum ends with a
// message.
bool SetUp() {
    const eChanId output = pwrVoltSrc1;
    const int unit = IndexInKind(output);
    PrepareScope();
    SetThresholdDefaults(output);
    if (!FindSignals({output})) return false;
    timeVernier.Set(eState::on, quiet);
    mainScale.Set(pwrOutputDuration / 10, quiet);
    chanCoupling[unit].Set(eCoupling::ac, quiet);
    chanOffset[unit].Set(0, quiet);
    if (!ScaleToScreen({output}) || !Capture()) return false;
    if (!Measured({.type = eMeasType::period, .source1 = output})) return Fail(eMessage::noPeriod);
    const auto maximum = Measured({.type = eMeasType::maximum, .source1 = output});
    if (!maximum) return Fail(eMessage::noMaximum);
    // With AC coupling the ripple lies around 0, so it crosses half its maximum: 20 mV give a
    // level of 10 mV.
    chanTrigLevel[unit].Set(*maximum / 2, quiet);
    ShowLabels({{output, "V"}});
    ShowPowerMenu();
    return true;
}

bool Apply() {
    ShowLabels({{pwrVoltSrc1, "V"}});
    return AddMeasurements({{.type = eMeasType::rmsAcScreen, .source1 = pwrVoltSrc1},
                            {.type = eMeasType::outputRipple, .source1 = pwrVoltSrc1}});
}

const cPowerAnalyses ripple({{ePwrAnls::ripple, {.setUp = SetUp, .apply = Apply}}});

}  // namespace

}  // namespace orvista::ctrl
