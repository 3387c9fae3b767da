// The probe that is plugged in: its identity, its modes and its button.
#include <cmath>

#include "controls/engine.h"
#include "registers/front_panel.h"
#include "runtime/hooks/hooks.h"
#include "settings/channel/channel_input.h"
#include "settings/channel/current_probe_controls.h"
#include "settings/channel/probe_calibration_file.h"
#include "settings/channel/sources.h"
#include "settings/display/display_controls.h"
#include "settings/system/system_controls.h"
#include "settings/timebase/timebase_controls.h"
#include "settings/trigger/trigger_controls.h"

namespace orvista::ctrl {

namespace {

void SetIdentity(int unit, const tProbe& probe) {
    chanProbeId[unit].Set(probe.id);
    chanProbeSerialNumber[unit].Set(probe.serial);
    chanProbeCaled[unit].Set(eState::off);
}

// A current-probe module that was read anew knows nothing of its settings.
void SetUpModule(int unit) {
    const tTesselPair pair = GetTesselPair(unit);
    if (pair.first != unit) return;
    ProbeMgr().SetProbePair(unit, pair.second);
    ProbeMgr().SetSenseOhms(unit, chanRSense[unit]);
    ProbeMgr().SetZoom(unit, bool(chanTesselZoomIn[unit]));
    ProbeMgr().SetClamp(unit, bool(chanTesselClampState[unit]));
}

// Plugged in, taken off, or to be looked at again. Impedance, unit and most factors follow through the limits of their
// settings, so that what the user had before comes back with the bare input.
void EffChanProbeChg(cCtrl& control) {
    const int unit = control.Unit();
    const bool isRecall = CtrlSys().recalling || CtrlSys().poweringOn;
    const tProbe probe = isRecall ? ProbeMgr().Probe(unit) : ProbeMgr().ReadProbeId(unit);
    if (ProbeMgr().NeedsFirmware(unit))
        AfterChanges([unit] {
            ProbeMgr().WriteFirmware(unit);
            chanProbeChg[unit].Set();
        });
    if (probe.id == eProbeId::unchanged) return;
    const bool isSame = probe.id == chanProbeId[unit] && probe.serial == chanProbeSerialNumber[unit].Get();
    if (!isSame) SetIdentity(unit, probe);
    if (!probe.supported) {
        const bool hasSupply = probe.id != SupplyFaultProbe().id;
        if (!isSame)
            RaiseBadProbe(SourceOf(control), hasSupply ? eProbeFault::notSupported : eProbeFault::tooMuchCurrent);
        return;
    }
    // The notice is about the probe before. Clearing it reads all of them anew, so this change has to settle first.
    if (!isSame && MayBeBadProbe(SourceOf(control))) hooks::postCall(ClearBadProbe, {.resolve = true});
    if (probe.id == eProbeId::none) {
        if (!isSame) chanProbeAtten[unit].SetToDefault();
        return;
    }
    if (!isSame && probe.impedance == eImpedance::fiftyOhm && chanProtect[unit])
        hooks::showMessage({eMessage::probeNeedsOtherImpedance});
    if (probe.canCalibrate) chanProbeCaled[unit].Set(ReadProbeCalFile(unit) ? eState::on : eState::off);
    // Probes that can have any factor begin with the usual one.
    if (!isSame && !probe.hasList && !probe.hasHeads)
        chanProbeAtten[unit].Set(ProbeMgr().Probe(unit).attenuations[0], quiet);
    chanRSenseModule[unit].Set(ProbeMgr().SenseModule(unit));
    if (isSame) SetUpModule(unit);
    chanRSense[unit].Mark();
}

// The setup at power-on tells scale and factor for the probe that was there. Whether that one still is, only the
// hardware knows.
void IniChanProbeId(cCtrl& control) {
    const int unit = control.Unit();
    tProbe probe = ProbeMgr().ReadProbeId(unit);
    if (ProbeMgr().NeedsFirmware(unit)) {  // nobody acts yet who would have to wait
        ProbeMgr().WriteFirmware(unit);
        probe = ProbeMgr().ReadProbeId(unit);
    }
    if (!probe.supported) return hooks::postKey(EVT_CH1PROBE + unit);  // the panel tells of it when it is there
    chanProbeId[unit].Preset(probe.id);
    chanProbeSerialNumber[unit].Preset(probe.serial);
    chanProbeAtten[unit].Preset(probe.attenuations[0]);
    chanProbeAttenDecibel[unit].Preset(20 * std::log10(probe.attenuations[0]));
}

// What a probe had forced isn't what the user wants for the next one.
void ForgetForced(int unit, const tProbe& probe) {
    if (probe.impedance == eImpedance::fiftyOhm) chanImpedance[unit].Request(eImpedance::oneMegohm);
    if (probe.unit && probe.unit != eBaseUnits::volt) chanUnits[unit].Request(eBaseUnits::volt);
}

// A setup may come from an instrument with other probes. Those that are plugged in stay.
void RclChanProbeChg(cCtrl& control) {
    const int unit = control.Unit();
    ForgetForced(unit, FindProbeByKind(chanProbeId[unit].Requested()));
    if (!CtrlSys().poweringOn) {
        chanTekProbe[unit].Request(chanTekProbe[unit]);
    } else if (ProbeMgr().ChooseOtherFirmsProbe(unit, chanTekProbe[unit].Requested());
               ProbeMgr().Probe(unit).isAdapter) {
        chanProbeId[unit].Put(ProbeMgr().Probe(unit).id);
    }
    if (CtrlSys().poweringOn && chanProbeId[unit] != eProbeId::none) control.Mark();
    if (chanProbeId[unit].Requested() == chanProbeId[unit] &&
        chanProbeSerialNumber[unit].Requested() == chanProbeSerialNumber[unit].Get())
        return;
    chanProbeId[unit].Request(chanProbeId[unit]);
    chanProbeSerialNumber[unit].Request(chanProbeSerialNumber[unit]);
    chanProbeAtten[unit].Request(chanProbeAtten[unit]);
    chanProbeAttenDecibel[unit].Request(chanProbeAttenDecibel[unit]);
    chanProbeCaled[unit].Request(chanProbeCaled[unit]);
}

void EffChanTekProbe(cCtrl& control) {
    const int unit = control.Unit();
    ProbeMgr().ChooseOtherFirmsProbe(unit, chanTekProbe[unit]);
    const bool isNews = chanTekProbe[unit] != chanTekProbe[unit].Previous() && !CtrlSys().recalling;
    if (isNews && ProbeMgr().Probe(unit).isAdapter) chanProbeChg[unit].Set();
}

void EffChanBadProbe(cCtrl&) {
    hooks::openDialog(eDialog::badProbe);  // it asks BadProbe() what to say
}

void EffChanClearBadProbe(cCtrl&) {
    for (cMntCtrl& probe : chanProbeChg) probe.Set(byPartner);
}

// --- Smart probes

void AdjChanLcapTevraMode(cCtrl& control) {
    cEnumCtrl<eLcapTevraMode>& mode = chanLcapTevraMode[control.Unit()];
    mode.AllowAll();
    if (chanProbeId[control.Unit()] == eProbeId::smart)
        mode.Forbid(eLcapTevraMode::none);
    else
        mode.AllowOnly({eLcapTevraMode::none});
}

void AdjChanSingleButtonMode(cCtrl& control) {
    cEnumCtrl<eLcapButton>& mode = chanSingleButtonMode[control.Unit()];
    mode.AllowAll();
    if (chanProbeId[control.Unit()] == eProbeId::smart)
        mode.Forbid(eLcapButton::none);
    else
        mode.AllowOnly({eLcapButton::none});
}

void EffChanProbeConfig(cCtrl& control) {
    const int unit = control.Unit();
    if (chanProbeId[unit] != eProbeId::smart) return;
    const bool done = ProbeMgr().SetSmartProbe(unit, chanLcapTevraMode[unit], int(chanProbeAttenIndex[unit]),
                                               chanSingleButtonMode[unit] == eLcapButton::headlight);
    if (!done) RaiseBadProbe(SourceOf(control), eProbeFault::failed);
    MarkCtrlList({{&chanOffset, unit}, {&chanYScale, unit}});
}

void DoButtonAction(int unit) {
    switch (chanSingleButtonMode[unit]) {
        case eLcapButton::tevraMode:
            chanLcapTevraMode[unit].Step(1, true);
            break;
        case eLcapButton::runStop:
            runMode.Set(runMode == eRunMode::stopped ? eRunMode::running : eRunMode::stopped);
            break;
        case eLcapButton::single:
            runMode.Set(eRunMode::single);
            break;
        case eLcapButton::clearDisplay:
            dispClear.Set();
            break;
        case eLcapButton::autoscale:
            autoscale.Set();
            break;
        case eLcapButton::forceTrigger:
            trigForceTrigger.Set();
            break;
        case eLcapButton::quickAction:
            hooks::postKey(HK_QUICK_ACTION);
            break;
        default:
            break;
    }
}

// The probe has something to tell: its button, another resistor, or that it has failed.
void EffChanProbeInt(cCtrl& control) {
    const int unit = control.Unit();
    if (chanProbeId[unit] == eProbeId::smart) {
        const int event = ProbeMgr().SmartProbeStatus(unit);
        if (event == cSmartProbe::failed) RaiseBadProbe(SourceOf(control), eProbeFault::failed);
        if (event == cSmartProbe::buttonPressed) DoButtonAction(unit);
        return;
    }
    const int event = ProbeMgr().CurrentProbeStatus(unit);
    if (event == cCurrentProbe::failed) RaiseBadProbe(SourceOf(control), eProbeFault::failed);
    if (event != cCurrentProbe::noAnswer) chanRSenseModule[unit].Set(ProbeMgr().SenseModule(unit));
}

}  // namespace

// clang-format off
PerChannel<cMntCtrl> chanProbeChg({
    .group = Group::chan1, .index = 1, .name = "chan#ProbeChg", .label = "Channel # Probe Change",
    .recall = RclChanProbeChg, .onChange = EffChanProbeChg,
});
PerChannel<cEnumCtrl<eProbeId>> chanProbeId({
    .group = Group::chan1, .index = 36, .name = "chan#ProbeId", .label = "Channel # Id",
    .initial = eProbeId::none, .attributes = factoryDefaultOnly, .initialise = IniChanProbeId,
});
PerChannel<cStringCtrl> chanProbeSerialNumber({
    .group = Group::chan1, .index = 37, .name = "chan#ProbeSerialNumber", .label = "Channel # Probe Serial Number",
    .initial = "<NA>", .length = 11, .attributes = factoryDefaultOnly,
});
PerChannel<cEnumCtrl<eProbeId>> chanTekProbe({
    .group = Group::chan1, .index = 42, .name = "chan#TekProbe", .label = "Channel # Tek Probe",
    .initial = eProbeId::p6245, .allowed = cSet<eProbeId>::Range(eProbeId::p6245, eProbeId::last),
    .attributes = factoryDefaultOnly, .onChange = EffChanTekProbe,
});
PerChannel<cMntCtrl> chanBadProbe({
    .group = Group::chan1, .index = 29, .name = "chan#BadProbe", .label = "Channel # Bad Probe",
    .onChange = EffChanBadProbe,
});
PerChannel<cMntCtrl> chanClearBadProbe({
    .group = Group::chan1, .index = 30, .name = "chan#ClearBadProbe", .label = "Channel # Clear Bad Probe",
    .onChange = EffChanClearBadProbe,
});

// --- Smart probes
PerChannel<cMntCtrl> chanProbeInt({
    .group = Group::chan1, .index = 43, .name = "chan#ProbeInt", .label = "Channel # Probe Interrupt",
    .onlyWhenSet = true, .onChange = EffChanProbeInt,
});
PerChannel<cEnumCtrl<eLcapTevraMode>> chanLcapTevraMode({
    .group = Group::chan1, .index = 44, .name = "chan#LcapTevraMode", .label = "Channel # Lcap TevraMode",
    .initial = eLcapTevraMode::differential, .attributes = factoryDefaultOnly, .dependsOn = {&chanProbeId},
    .adjustLimits = AdjChanLcapTevraMode,
});
PerChannel<cEnumCtrl<eLcapButton>> chanSingleButtonMode({
    .group = Group::chan1, .index = 45, .name = "chan#SingleButtonMode", .label = "Channel # Lcap Single Button",
    .initial = eLcapButton::headlight, .attributes = factoryDefaultOnly, .dependsOn = {&chanProbeId},
    .adjustLimits = AdjChanSingleButtonMode,
});
PerChannel<cMntCtrl> chanProbeConfig({
    .group = Group::chan1, .index = 52, .name = "chan#ProbeConfig", .label = "Channel # Probe Config",
    .dependsOn = {&chanProbeChg, &chanLcapTevraMode, &chanProbeAttenIndex, &chanSingleButtonMode},
    .onChange = EffChanProbeConfig,
});

// --- Calibration and guided check stand in calibration/probes/
PerChannel<cEnumCtrl<eState>> chanProbeCaled({
    .group = Group::chan1, .index = 38, .name = "chan#ProbeCaled", .label = "Channel # Caled",
    .attributes = notRecalled | recalledAtPowerOn | factoryDefaultOnly,
});
// clang-format on

}  // namespace orvista::ctrl
