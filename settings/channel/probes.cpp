// The probe that is plugged in: its identity, its modes and button, its calibration and check.
#include <limits>

#include "controls/engine.h"
#include "runtime/hooks/hooks.h"
#include "settings/channel/channel_controls.h"
#include "settings/channel/current_probe_controls.h"
#include "settings/channel/sources.h"

namespace orvista::ctrl {

namespace {

constexpr double unlimited = std::numeric_limits<double>::max();

/// Nothing reads the identity of probes yet: each input has a plain one, whose factor the user sets.
void EffChanProbeChg(cCtrl& control) {
    const int unit = control.Unit();
    if (chanProbeId[unit] == eProbeId::none) return;
    chanProbeId[unit].Set(eProbeId::none);
    chanProbeSerialNumber[unit].SetToDefault();
    chanProbeCaled[unit].Set(eState::off);
    chanProbeAtten[unit].SetToDefault();
}

/// A setup may come from an instrument with other probes. Those that are plugged in stay.
void RclChanProbeChg(cCtrl& control) {
    const int unit = control.Unit();
    if (chanProbeId[unit].Requested() == chanProbeId[unit]) return;
    chanProbeId[unit].Request(chanProbeId[unit]);
    chanProbeSerialNumber[unit].Request(chanProbeSerialNumber[unit]);
    chanProbeAtten[unit].Request(chanProbeAtten[unit]);
    chanProbeAttenDecibel[unit].Request(chanProbeAttenDecibel[unit]);
    chanProbeCaled[unit].Request(chanProbeCaled[unit]);
}

void EffChanBadProbe(cCtrl&) {
    hooks::openDialog(eDialog::badProbe);  // it asks BadProbe() what to say
}

void EffChanClearBadProbe(cCtrl&) {
    for (cMntCtrl& probe : chanProbeChg) probe.Set(byPartner);
}

}  // namespace

// clang-format off
PerChannel<cMntCtrl> chanProbeChg({
    .group = Group::chan1, .index = 1, .name = "chan#ProbeChg", .label = "Channel # Probe Change",
    .recall = RclChanProbeChg, .onChange = EffChanProbeChg,
});
PerChannel<cEnumCtrl<eProbeId>> chanProbeId({
    .group = Group::chan1, .index = 36, .name = "chan#ProbeId", .label = "Channel # Id",
    .initial = eProbeId::none, .attributes = factoryDefaultOnly,
});
PerChannel<cStringCtrl> chanProbeSerialNumber({
    .group = Group::chan1, .index = 37, .name = "chan#ProbeSerialNumber", .label = "Channel # Probe Serial Number",
    .initial = "<NA>", .length = 11, .attributes = factoryDefaultOnly,
});
PerChannel<cEnumCtrl<eProbeId>> chanTekProbe({
    .group = Group::chan1, .index = 42, .name = "chan#TekProbe", .label = "Channel # Tek Probe",
    .initial = eProbeId::p6245, .allowed = cSet<eProbeId>::Range(eProbeId::p6245, eProbeId::last),
    .attributes = factoryDefaultOnly,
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
});
PerChannel<cEnumCtrl<eLcapTevraMode>> chanLcapTevraMode({
    .group = Group::chan1, .index = 44, .name = "chan#LcapTevraMode", .label = "Channel # Lcap TevraMode",
    .initial = eLcapTevraMode::differential, .attributes = factoryDefaultOnly, .dependsOn = {&chanProbeId},
});
PerChannel<cEnumCtrl<eLcapButton>> chanSingleButtonMode({
    .group = Group::chan1, .index = 45, .name = "chan#SingleButtonMode", .label = "Channel # Lcap Single Button",
    .initial = eLcapButton::headlight, .attributes = factoryDefaultOnly, .dependsOn = {&chanProbeId},
});
PerChannel<cMntCtrl> chanProbeConfig({
    .group = Group::chan1, .index = 52, .name = "chan#ProbeConfig", .label = "Channel # Probe Config",
    .dependsOn = {&chanProbeChg, &chanLcapTevraMode, &chanProbeAttenIndex, &chanSingleButtonMode},
});

// --- Current probes: zoom, and the voltages at which they clamp
PerChannel<cEnumCtrl<eState>> chanTesselZoomIn({
    .group = Group::chan1, .index = 46, .name = "chan#TesselZoomIn", .label = "Channel # Tessel Zoom In",
    .attributes = notRecalled,
    .dependsOn = {&tesselProbeA1Src, &tesselProbeB1Src, &tesselProbeA2Src, &tesselProbeB2Src, &chanProbeId},
});
PerChannel<cEnumCtrl<eState>> chanTesselClampState({
    .group = Group::chan1, .index = 47, .name = "chan#TesselClampState", .label = "Channel # Tessel Clamp",
    .attributes = notRecalled | adjustOnly,
    .dependsOn = {&chanRange, &chanProbeAtten, &chanTesselZoomIn, &chanProbeId,
                  &tesselProbeA1Src, &tesselProbeA2Src, &tesselProbeB1Src, &tesselProbeB2Src},
});
PerChannel<cF64Ctrl> chanPClampVolt({
    .group = Group::chan1, .index = 50, .name = "chan#PClampVolt", .label = "Channel # P Clamp Voltage",
    .initial = unlimited, .limits = {0, unlimited}, .digits = 15, .format = volts, .attributes = factoryDefaultOnly,
    .dependsOn = {&chanTesselZoomIn, &tesselProbeA2Src, &tesselProbeB2Src},
});
PerChannel<cF64Ctrl> chanNClampVolt({
    .group = Group::chan1, .index = 51, .name = "chan#NClampVolt", .label = "Channel # N Clamp Voltage",
    .initial = -unlimited, .limits = {-unlimited, 0}, .digits = 15, .format = volts, .attributes = factoryDefaultOnly,
    .dependsOn = {&chanTesselZoomIn, &tesselProbeA2Src, &tesselProbeB2Src},
});

// --- Calibration, search for the signal, guided check
PerChannel<cMntCtrl> chanProbeCal({
    .group = Group::chan1, .index = 5, .name = "chan#ProbeCal", .label = "Channel # Probe Cal",
});
PerChannel<cEnumCtrl<eState>> chanProbeCaled({
    .group = Group::chan1, .index = 38, .name = "chan#ProbeCaled", .label = "Channel # Caled",
    .attributes = notRecalled | recalledAtPowerOn | factoryDefaultOnly,
});
PerChannel<cMntCtrl> chanProbeFindSignal({
    .group = Group::chan1, .index = 53, .name = "chan#ProbeFindSignal", .label = "Channel # Probe Find Signal",
});
PerChannel<cEnumCtrl<eProbeCheck>> chanProbeCheck({
    .group = Group::chan1, .index = 41, .name = "chan#ProbeCheck", .label = "Channel # Probe Check",
    .initial = eProbeCheck::idle, .count = 10, .attributes = notRecalled,
});
PerChannel<cMntCtrl> chanProbeCheckOk({
    .group = Group::chan1, .index = 39, .name = "chan#ProbeCheckOk", .label = "Channel # Probe Check OK",
});
PerChannel<cMntCtrl> chanProbeCheckCancel({
    .group = Group::chan1, .index = 40, .name = "chan#ProbeCheckCancel", .label = "Channel # Probe Check Cancel",
});
// clang-format on

}  // namespace orvista::ctrl
