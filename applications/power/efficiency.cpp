// Efficiency: what a supply delivers of the power that it takes.
#include "applications/power/auto_setup.h"
#include "applications/power/power_analysis.h"
#include "controls/engine.h"
#include "settings/acquisition/acquisition_controls.h"
#include "settings/channel/channel_controls.h"
#include "settings/channel/sources.h"
#include "settings/timebase/timebase_controls.h"
#include "settings/trigger/trigger_controls.h"

namespace orvista::ctrl {

namespace {

// One end of the supply. Both its channels are scaled by the same rule, which isDc chooses.
struct tSide {
    eChanId voltage, current;
    bool isDc;
};
tSide Input() {
    // With dcToAc the input is direct and the output is not; acToDc is the reverse.
    return {pwrVoltSrc1, pwrCurrSrc1, pwrEffIo == ePwrIo::dcToDc || pwrEffIo == ePwrIo::dcToAc};
}
tSide Output() {
    return {pwrVoltSrc2, pwrCurrSrc2, pwrEffIo == ePwrIo::dcToDc || pwrEffIo == ePwrIo::acToDc};
}

// The output's power is computed, not shown.
void ComputePowers() {
    const tSide input = Input(), output = Output();
    // The number counts from 0: 1 is the function that is not shown, and 0 is f1, labelled P_IN
    // below.
    SetUpFunction(1, eFiltType::multiply, output.voltage, output.current);
    SetUpFunction(0, input.isDc ? eFiltType::powerMultiply : eFiltType::multiply, input.voltage, input.current);
    ShowLabels({{input.voltage, "V_IN"},
                {input.current, "I_IN"},
                {output.voltage, "V_OUT"},
                {output.current, "I_OUT"},
                {eChanId::f1, "P_IN"}});
}

bool Scale(const tSide& side) {
    return side.isDc ? ScaleToAverage({side.voltage, side.current}) : ScaleToScreen({side.voltage, side.current});
}

bool SetUp() {
    // Checked first, so that a refusal leaves the scope as it was.
    if (pwrVoltSrc2.IsEmpty() || pwrCurrSrc2.IsEmpty()) return Fail(eMessage::noAcquisition);
    const std::initializer_list<eChanId> channels{pwrVoltSrc1, pwrCurrSrc1, pwrVoltSrc2, pwrCurrSrc2};
    PrepareScope();
    for (const eChanId channel : channels) SetThresholdDefaults(channel);
    if (!FindSignals(channels)) return false;
    trigNRej.Set(eNRejLimit::on, quiet);
    // A duration of 20 ms becomes 2 ms on each of ten divisions.
    mainScale.Set(pwrEffDuration / 10, quiet);
    acqMode.Set(eAcqMode::highResolution, quiet);
    // A direct input has no regular edge to trigger on, but the alternating output has.
    if (pwrEffIo == ePwrIo::dcToAc) edgeSrc.Set(pwrVoltSrc2, quiet);
    for (const eChanId channel : channels) chanBwLimit[IndexInKind(channel)].Set(eBwLimit::on, quiet);
    if (!Scale(Input()) || !Scale(Output())) return false;
    ComputePowers();
    ShowPowerMenu();
    return true;
}

bool Apply() {
    // Pointers, because the controls themselves are asked: a source must be chosen and also be on.
    for (const cEnumCtrl<eChanId>* source : {&pwrVoltSrc1, &pwrCurrSrc1, &pwrVoltSrc2, &pwrCurrSrc2})
        if (source->IsEmpty() || !IsSourceOn(source->Get())) return Fail(eMessage::noAcquisition);
    // Set up anew, since the sources or pwrEffIo may have changed after SetUp. The efficiency
    // below is measured on f1, so f1 must be right by then.
    ComputePowers();
    return AddMeasurements({{.type = eMeasType::inputPower, .source1 = pwrVoltSrc1, .source2 = pwrCurrSrc1},
                            {.type = eMeasType::outputPower, .source1 = pwrVoltSrc2, .source2 = pwrCurrSrc2},
                            {.type = eMeasType::efficiency, .source1 = eChanId::f1}});
}

// SetUp and Apply are local to this file and are handed out through this table alone.
const cPowerAnalyses efficiency({{ePwrAnls::efficiency, {.setUp = SetUp, .apply = Apply}}});

}  // namespace

}  // namespace orvista::ctrl
