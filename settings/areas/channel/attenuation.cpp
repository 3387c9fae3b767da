// How much a probe divides, and what it is made of.
#include "settings/areas/channel/channel_controls.h"
#include "settings/areas/channel/current_probe_controls.h"
#include "settings/areas/demo/demo_controls.h"
#include "settings/areas/preferences/preference_controls.h"

namespace orvista::ctrl {

// clang-format off
// The ratio and its decibels are one setting in two forms.
PerChannel<cF64Ctrl> chanProbeAtten({
    .group = Group::chan1, .index = 2, .name = "chan#ProbeAtten", .label = "Channel # Probe Atten",
    .initial = 1, .limits = {0.1, 10000, 1e-12, 0.1}, .digits = 8, .format = ratios, .attributes = factoryDefaultOnly,
    .dependsOn = {&chanProbeChg, &chanProbeHead, &chanUnits, &chanUnitsOverride, &chanProbeAttenOverride,
                  &chanLcapTevraMode, &chanTesselZoomIn, &chanRSense, &probeSenseOverride, &tesselProbeA2Src,
                  &tesselProbeB2Src},
});
// The limits are those of chanProbeAtten in decibels: 20 * log10(0.1) = -20 and 20 * log10(10000)
// = 80. Change one pair and the other must follow. Both forms also list the same dependencies, so
// that nothing can move one without the other.
PerChannel<cF64Ctrl> chanProbeAttenDecibel({
    .group = Group::chan1, .index = 35, .name = "chan#ProbeAttenDecibel", .label = "Channel # Probe dB Atten",
    .limits = {-20, 80, 0.001, 0.1}, .digits = 4, .format = decibels, .attributes = notRecalled | recalledAtPowerOn,
    .dependsOn = {&chanProbeChg, &chanProbeHead, &chanUnits, &chanUnitsOverride, &chanProbeAttenOverride,
                  &chanLcapTevraMode, &chanTesselZoomIn, &chanRSense, &probeSenseOverride, &tesselProbeA2Src,
                  &tesselProbeB2Src},
});
// eBaseUnits has other units too, so `allowed` narrows the choice to the two forms of the
// attenuation.
PerChannel<cEnumCtrl<eBaseUnits>> chanProbeAttenUnits({
    .group = Group::chan1, .index = 34, .name = "chan#ProbeAttenUnits", .label = "Channel # Probe Atten Units",
    .initial = eBaseUnits::ratio, .allowed = {eBaseUnits::ratio, eBaseUnits::decibel},
    .attributes = factoryDefaultOnly,
});
// Unsigned, with four possible values, 0 to 3.
PerChannel<cUi32Ctrl> chanProbeAttenIndex({
    .group = Group::chan1, .index = 3, .name = "chan#ProbeAttenIndex", .label = "Channel # Probe Atten Index",
    .limits = {0, 3, 1, 1}, .format = divisions, .attributes = factoryDefaultOnly,
});
// Depends on chanProbeChg, and both forms of the attenuation depend on the two of them. A new
// probe therefore reaches the attenuation directly and through its head.
PerChannel<cEnumCtrl<eProbeHead>> chanProbeHead({
    .group = Group::chan1, .index = 4, .name = "chan#ProbeHead", .label = "Channel # Probe Head",
    .initial = eProbeHead::none, .attributes = factoryDefaultOnly, .dependsOn = {&chanProbeChg},
});
// What can be chosen comes from the table probeDiffModeValues instead of an `allowed` list.
// chanOffset and chanYScale depend on this mode.
PerChannel<cEnumCtrl<eState>> chanProbeDiffMode({
    .group = Group::chan1, .index = 31, .name = "chan#ProbeDiffMode", .label = "Channel # Probe Diff Mode",
    .values = probeDiffModeValues, .attributes = factoryDefaultOnly, .dependsOn = {&chanProbeChg, &chanProbeHead},
});
// The middle of a chain: chanRSenseModule, then this resistance, then both forms of the
// attenuation. It reaches from 10 microohms to 1 megohm and starts at 0.1 ohm.
PerChannel<cF64Ctrl> chanRSense({
    .group = Group::chan1, .index = 48, .name = "chan#RSense", .label = "Channel # R-Sense",
    .initial = 0.1, .limits = {1e-5, 1e6, 1e-5, 1e-5}, .digits = 3, .format = ohms, .stepping = eStepping::sequence,
    .attributes = factoryDefaultOnly, .dependsOn = {&chanRSenseModule},
});
// The start of that chain, with no dependencies of its own. It is not recalled, whereas the
// resistance that depends on it lacks that attribute.
PerChannel<cEnumCtrl<eTesselRSenseModule>> chanRSenseModule({
    .group = Group::chan1, .index = 49, .name = "chan#RSenseModule", .label = "Channel # R-Sense Module",
    .initial = eTesselRSenseModule::none, .count = 9, .attributes = notRecalled,
});
// clang-format on

}  // namespace orvista::ctrl
