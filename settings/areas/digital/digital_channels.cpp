// Digital channels, pods and buses: what is on, thresholds, members and labels.
#include "settings/areas/digital/digital_controls.h"
#include "settings/areas/label_characters.h"
#include "settings/areas/serial/serial_controls.h"
#include "settings/areas/timebase/timebase_controls.h"
#include "settings/areas/trigger/trigger_controls.h"

namespace orvista::ctrl {

namespace {

// Short names for the member lists of the two buses further down, where nine states stand in one
// line.
constexpr auto on = eState::on;
constexpr auto off = eState::off;

}  // namespace

// clang-format off
cEnumCtrl<eState> digitalState({
    .group = Group::digital, .index = 0, .name = "digitalState", .label = "Digital State",
    .dependsOn = {&timeMode, &serialDecodeMasterState},
});
// Some controls named in dependsOn are defined further down. Only their addresses are taken here,
// so code that runs while this object is built must not read them yet. The indexes of
// Group::digital are split between this file and digital_layout.cpp: together they use 0 to 30
// with no gap and no repeat, so look in both before giving out a new one.
cMntCtrl digitalAutoState({
    .group = Group::digital, .index = 1, .name = "digitalAutoState", .label = "Digital Auto State",
    .dependsOn = {&digitalBitState, &digitalPod0State, &digitalPod1State, &digitalBus1State, &digitalBus2State},
});
// How every change of a digital, pod or bus state reaches the displayed sources.
cMntCtrl digitalYScale({
    .group = Group::digital, .index = 19, .name = "digitalYScale", .label = "Digital Y Scale",
    .dependsOn = {&digitalState, &digitalPod0State, &digitalPod1State, &digitalBitState,
                  &digitalBus1State, &digitalBus2State, &digitalBus1BitState, &digitalBus2BitState},
});

// --- Pods and their thresholds
cEnumCtrl<eState> digitalPod0State({
    .group = Group::digital, .index = 2, .name = "digitalPod0State", .label = "Pod 0 State",
});
// The pods are two separate controls with indexes of their own, not one control muxed by a
// selector as the channels are. What is added for pod 0 has to be added for pod 1 as well.
cEnumCtrl<eState> digitalPod1State({
    .group = Group::digital, .index = 3, .name = "digitalPod1State", .label = "Pod 1 State",
});
// The initial TTL family goes with the initial 1.4 V of digitalPod0Level. Change the two together,
// or the pod starts with a family and a threshold that disagree.
cEnumCtrl<eLogicFamily> digitalPod0LogicFamily({
    .group = Group::digital, .index = 4, .name = "digitalPod0LogicFamily", .label = "Pod 0 Logic Family",
    .initial = eLogicFamily::ttl,
});
cEnumCtrl<eLogicFamily> digitalPod1LogicFamily({
    .group = Group::digital, .index = 5, .name = "digitalPod1LogicFamily", .label = "Pod 1 Logic Family",
    .initial = eLogicFamily::ttl,
});
// Has no initial value of its own, unlike digitalPod0Level, but the same limits of -8 V to 8 V, so
// that each level accepted here also fits there.
cF64Ctrl digitalPod0UserLevel({
    .group = Group::digital, .index = 6, .name = "digitalPod0UserLevel", .label = "Pod 0 User Level",
    .limits = {-8, 8, 0.001, 0.01}, .digits = 3, .format = volts,
});
cF64Ctrl digitalPod1UserLevel({
    .group = Group::digital, .index = 7, .name = "digitalPod1UserLevel", .label = "Pod 1 User Level",
    .limits = {-8, 8, 0.001, 0.01}, .digits = 3, .format = volts,
});
// Neither the logic family nor the user level is in a dependsOn here, so this table does not make
// the link between the three. Unlike the user level it carries noLimitMessage.
cF64Ctrl digitalPod0Level({
    .group = Group::digital, .index = 8, .name = "digitalPod0Level", .label = "Pod 0 Level",
    .initial = 1.4, .limits = {-8, 8, 0.001, 0.01}, .digits = 3, .format = volts, .attributes = noLimitMessage,
});
cF64Ctrl digitalPod1Level({
    .group = Group::digital, .index = 9, .name = "digitalPod1Level", .label = "Pod 1 Level",
    .initial = 1.4, .limits = {-8, 8, 0.001, 0.01}, .digits = 3, .format = volts, .attributes = noLimitMessage,
});

// --- Channels; digitalBitSelect tells which one is meant
cEnumCtrl<eDigBitId> digitalBitSelect({
    .group = Group::digital, .index = 28, .name = "digitalBitSelect", .label = "Digital Bit Select",
    .initial = eDigBitId::d0, .attributes = immediate,
});
// Holds sixteen states behind one name, so digitalBitSelect has to be set before this is read or
// written. The count of 16 must agree with the sixteen names in digitalBitLabel and the sixteen
// places in digitalBitPosition.
cEnumCtrl<eState> digitalBitState({
    .group = Group::digital, .index = 29, .name = "digitalBitState", .label = "Digital Bit State",
    .muxedBy = &digitalBitSelect, .muxCount = 16, .attributes = muxedLimits,
});
// One initial name for each of the sixteen entries, in the order of digitalBitSelect. The
// dependencies take in the source controls of the serial buses beside the decode and trigger
// modes; a further serial bus whose sources should affect the labels needs its controls in this
// list too.
cStringCtrl digitalBitLabel({
    .group = Group::digital, .index = 30, .name = "digitalBitLabel", .label = "Digital Label",
    .initial = {"D0", "D1", "D2", "D3", "D4", "D5", "D6", "D7", "D8", "D9", "D10", "D11", "D12", "D13", "D14", "D15"},
    .characters = labelCharacters, .length = labelLength,
    .muxedBy = &digitalBitSelect, .muxCount = 16,
    .dependsOn = {&serialDecodeMasterState, &serialDecodeState, &serialDecodeMode, &trigMode, &i2cClkSrc, &i2cDataSrc,
                  &spiClkSrc, &spiMosiSrc, &spiMisoSrc, &spiFrame, &spiFrameSrc, &canSignal, &canSrc, &linSignal,
                  &linSrc, &uartRxSrc, &uartTxSrc, &usbDpSrc, &usbDnSrc, &i2sSclkSrc, &i2sWsSrc, &i2sSdataSrc},
});

// --- Buses; each has one state for each channel that may belong to it
cEnumCtrl<eDigBusId> digitalBusSelect({
    .group = Group::digital, .index = 10, .name = "digitalBusSelect", .label = "Digital Bus Select",
    .initial = eDigBusId::bus1,
});
// Not muxed by digitalBusSelect: each bus has its own state, members, base and label, so code for
// a selected bus has to choose between the two sets itself.
cEnumCtrl<eState> digitalBus1State({
    .group = Group::digital, .index = 11, .name = "digitalBus1State", .label = "Bus 1 State",
});
cEnumCtrl<eState> digitalBus2State({
    .group = Group::digital, .index = 12, .name = "digitalBus2State", .label = "Bus 2 State",
});
// The list starts with eight times on, for entries 0 to 7, and then has off for entry 8. There are
// sixteen entries but no muxedBy, so digitalBitSelect does not choose among them as it does for
// digitalBitState.
cEnumCtrl<eState> digitalBus1BitState({
    .group = Group::digital, .index = 13, .name = "digitalBus1BitState", .label = "Bus 1 Bit State",
    .initial = {on, on, on, on, on, on, on, on, off}, .muxCount = 16, .attributes = muxedLimits,
});
// The opposite of the bus 1 list, entry by entry: 0 to 7 off, 8 on. Keep the two opposed, or a
// channel starts as a member of both buses.
cEnumCtrl<eState> digitalBus2BitState({
    .group = Group::digital, .index = 14, .name = "digitalBus2BitState", .label = "Bus 2 Bit State",
    .initial = {off, off, off, off, off, off, off, off, on}, .muxCount = 16, .attributes = muxedLimits,
});
// Only the bases listed in allowed can be chosen, so a value added to eBusBase has to be added
// here and for bus 2 as well.
cEnumCtrl<eBusBase> digitalBus1Base({
    .group = Group::digital, .index = 15, .name = "digitalBus1Base", .label = "Bus 1 Base",
    .initial = eBusBase::hex, .allowed = {eBusBase::hex, eBusBase::binary},
});
cEnumCtrl<eBusBase> digitalBus2Base({
    .group = Group::digital, .index = 16, .name = "digitalBus2Base", .label = "Bus 2 Base",
    .initial = eBusBase::hex, .allowed = {eBusBase::hex, eBusBase::binary},
});
// Takes the same characters and length as the channel labels, but depends only on the trigger and
// decode modes, not on the single serial sources that digitalBitLabel lists.
cStringCtrl digitalBus1Label({
    .group = Group::digital, .index = 17, .name = "digitalBus1Label", .label = "Bus 1 Label",
    .initial = "Bus1", .characters = labelCharacters, .length = labelLength,
    .dependsOn = {&trigMode, &serialDecodeMasterState, &serialDecodeState, &serialDecodeMode},
});
cStringCtrl digitalBus2Label({
    .group = Group::digital, .index = 18, .name = "digitalBus2Label", .label = "Bus 2 Label",
    .initial = "Bus2", .characters = labelCharacters, .length = labelLength,
    .dependsOn = {&trigMode, &serialDecodeMasterState, &serialDecodeState, &serialDecodeMode},
});
// clang-format on

}  // namespace orvista::ctrl
