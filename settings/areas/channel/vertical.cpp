// Scale, offset and input of the channels.
#include "settings/areas/channel/channel_controls.h"
#include "settings/areas/demo/demo_controls.h"
#include "settings/areas/label_characters.h"
#include "settings/areas/preferences/preference_controls.h"
#include "settings/areas/serial/serial_controls.h"
#include "settings/areas/system/system_controls.h"
#include "settings/areas/timebase/timebase_controls.h"
#include "settings/areas/trigger/trigger_controls.h"

namespace orvista::ctrl {

// clang-format off
PerChannel<cEnumCtrl<eState>> chanOn({
    .group = Group::chan1, .index = 0, .name = "chan#On", .label = "Channel # On",
    .initial = {eState::on, eState::off}, .dependsOn = {&timeMode},
});

// --- Scale and offset. Limits are those without a probe; they follow its attenuation.
PerChannel<cF64Ctrl> chanScale({
    .group = Group::chan1, .index = 10, .name = "chan#Scale", .label = "Channel # Scale",
    .initial = 5, .limits = {0.001, 5, 0.001, 0.001}, .digits = 3, .format = voltsPerDivision,
    .dependsOn = {&chanProbeChg, &chanProbeAtten, &chanUnits, &chanImpedance, &autoscale, &configTimeMode, &timeMode},
});
// The whole screen of eight divisions: 8 * 5 = 40 and 8 * 0.001 = 0.008, so limits and initial
// value must change together with those of chanScale. It follows from the scale and so isn't
// recalled by itself.
PerChannel<cF64Ctrl> chanRange({
    .group = Group::chan1, .index = 9, .name = "chan#Range", .label = "Channel # Range",
    .initial = 40, .limits = {0.008, 40, 0.001, 0.001}, .digits = 3, .format = volts,
    .attributes = notRecalled | adjustOnly | noLimitMessage, .dependsOn = {&chanScale, &chanUnits},
});
PerChannel<cEnumCtrl<eState>> chanVernier({
    .group = Group::chan1, .index = 8, .name = "chan#Vernier", .label = "Channel # Vernier",
});
// With a probe of ratio 10 the limits of 50 V become 500 V. It depends on chanScale, so a change
// of scale can affect the offset too. Unlike the scale it also depends on zoomMode and
// chanProbeDiffMode.
PerChannel<cF64Ctrl> chanOffset({
    .group = Group::chan1, .index = 11, .name = "chan#Offset", .label = "Channel # Offset",
    .limits = {-50, 50, 0.001, 0.05}, .digits = 6, .format = volts,
    .dependsOn = {&chanProbeChg, &chanProbeDiffMode, &chanProbeAtten, &chanLcapTevraMode, &chanUnits, &chanImpedance,
                  &chanScale, &autoscale, &configTimeMode, &timeMode, &zoomMode},
});
// In divisions, from the lower to the upper edge of the screen, so it needs neither the scale nor
// the probe among its dependencies.
PerChannel<cF64Ctrl> chanPosition({
    .group = Group::chan1, .index = 12, .name = "chan#Position", .label = "Channel # Position",
    .limits = {-4, 4, 0.001, 0.001}, .digits = 6, .format = divisions,
    .attributes = noLimitMessage, .dependsOn = {&configTimeMode, &timeMode},
});
// Has the limits of chanOffset but depends on chanUnits alone. chanYScale names chanOffset and
// chanPosition, not this control or chanTekPosition.
PerChannel<cF64Ctrl> chanTekOffset({
    .group = Group::chan1, .index = 32, .name = "chan#TekOffset", .label = "Channel # Tek Offset",
    .limits = {-50, 50, 0.001, 0.05}, .digits = 6, .format = volts, .dependsOn = {&chanUnits},
});
PerChannel<cF64Ctrl> chanTekPosition({
    .group = Group::chan1, .index = 33, .name = "chan#TekPosition", .label = "Channel # Tek Position",
    .limits = {-4, 4, 0.001, 0.001}, .digits = 6, .format = divisions,
});
// Brings together what decides how a channel's input is set and converted. acqYConfig and
// chanTrigScale depend on it in turn, so a setting added here reaches both the acquisition and the
// trigger.
PerChannel<cMntCtrl> chanYScale({
    .group = Group::chan1, .index = 17, .name = "chan#YScale", .label = "Channel # Y Scale",
    .dependsOn = {&chanProbeChg, &chanProbeHead, &chanProbeDiffMode, &chanProbeAtten, &chanBwLimit, &chanCoupling,
                  &chanImpedance, &chanScale, &chanOffset, &chanPosition, &chanInvert, &configTimeMode, &timeMode},
});

// --- Input
PerChannel<cEnumCtrl<eCoupling>> chanCoupling({
    .group = Group::chan1, .index = 14, .name = "chan#Coupling", .label = "Channel # Coupling",
    .initial = eCoupling::dc, .allowed = {eCoupling::dc, eCoupling::ac},
    .dependsOn = {&chanProbeChg, &chanProtect, &timeMode},
});
// Comes after chanProtect and chanCoupling, and chanCoupling itself depends on chanProtect. The
// scale and offset depend on the impedance, so a switch to fifty ohms can change them as well.
PerChannel<cEnumCtrl<eImpedance>> chanImpedance({
    .group = Group::chan1, .index = 15, .name = "chan#Impedance", .label = "Channel # Impedance",
    .initial = eImpedance::oneMegohm, .allowed = {eImpedance::oneMegohm, eImpedance::fiftyOhm},
    .dependsOn = {&chanProbeChg, &chanProtect, &chanCoupling, &fiftyOhmImpedLock},
});
// Depends on chanProbeId, where coupling, impedance and units depend on chanProbeChg.
PerChannel<cEnumCtrl<eBwLimit>> chanBwLimit({
    .group = Group::chan1, .index = 13, .name = "chan#BwLimit", .label = "Channel # BW Limit",
    .initial = eBwLimit::off, .dependsOn = {&chanProbeId},
});
// Both chanYScale and the three trigger levels depend on it, as turning the signal over concerns
// the levels too.
PerChannel<cEnumCtrl<eState>> chanInvert({
    .group = Group::chan1, .index = 16, .name = "chan#Invert", .label = "Channel # Invert",
});
// Near the start of the chain: attenuation, scale, range, offset and trigger levels depend on the
// unit, and it depends on none of them.
PerChannel<cEnumCtrl<eBaseUnits>> chanUnits({
    .group = Group::chan1, .index = 6, .name = "chan#Units", .label = "Channel # Units",
    .initial = eBaseUnits::volt, .attributes = factoryDefaultOnly, .dependsOn = {&chanProbeChg, &chanUnitsOverride},
});
// Up to 100 ns either way in steps of 2.5 ps, which makes 40000 steps to each side. It takes
// effect through calcPathSkews, not chanYScale.
PerChannel<cF64Ctrl> chanSkew({
    .group = Group::chan1, .index = 28, .name = "chan#Skew", .label = "Channel # Skew",
    .limits = {-100e-9, 100e-9, 2.5e-12, 2.5e-12}, .digits = 3, .format = seconds, .attributes = factoryDefaultOnly,
});
// One initial text for each of four channels. Most of the dependencies are choices of source, for
// the serial buses and for setup and hold: a source added there needs its place in this list as
// well.
PerChannel<cStringCtrl> chanLabel({
    .group = Group::chan1, .index = 27, .name = "chan#Label", .label = "Channel # Label",
    .initial = {"1", "2", "3", "4"}, .characters = labelCharacters, .length = labelLength,
    .dependsOn = {&serialDecodeMasterState, &serialDecodeState, &serialDecodeMode, &trigMode, &i2cClkSrc, &i2cDataSrc,
                  &spiClkSrc, &spiMosiSrc, &spiMisoSrc, &spiFrame, &spiFrameSrc, &canSignal, &canSrc, &linSignal,
                  &linSrc, &frayEventSrc, &uartRxSrc, &uartTxSrc, &i2sSclkSrc, &i2sWsSrc, &i2sSdataSrc, &m1553InputLow,
                  &a429Src, &usbDpSrc, &usbDnSrc, &setupHoldClkSrc, &setupHoldDataSrc},
});

// --- Too much voltage: the input protects itself
PerChannel<cEnumCtrl<eState>> chanProtect({
    .group = Group::chan1, .index = 7, .name = "chan#Protect", .label = "Channel # Protect", .attributes = notRecalled,
});
// The event, without a value; the lasting state is chanProtect, on which coupling and impedance
// depend.
PerChannel<cMntCtrl> chanOverload({
    .group = Group::chan1, .index = 25, .name = "chan#Overload", .label = "Channel # Overload",
});
// A control apart from chanOverload, so that clearing is not mistaken for a new overload.
PerChannel<cMntCtrl> chanClearOverload({
    .group = Group::chan1, .index = 26, .name = "chan#ClearOverload", .label = "Channel # Clear Overload",
});
// clang-format on

}  // namespace orvista::ctrl
