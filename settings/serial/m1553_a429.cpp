#include "settings/serial/serial_controls.h"

namespace orvista::ctrl {

// clang-format off
cEnumCtrl<eChanId> m1553InputLow({
    .group = Group::serial, .index = 103, .name = "m1553InputLow", .label = "M1553 Input Low",
    .initial = eChanId::ch1, .allowed = kAnalogSources, .mayBeEmpty = true,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots, .attributes = muxedLimits,
});
cEnumCtrl<eM1553Trigger> m1553Trigger({
    .group = Group::serial, .index = 104, .name = "m1553Trigger", .label = "M1553 Trigger",
    .initial = eM1553Trigger::commandStart,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
cI32Ctrl m1553Rta({
    .group = Group::serial, .index = 105, .name = "m1553Rta", .label = "M1553 Rta", .initial = -1,
    .limits = {-1, 31, 1}, .digits = 2,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
cEnumCtrl<eBusBase> m1553Base({
    .group = Group::serial, .index = 106, .name = "m1553Base", .label = "M1553 Base", .initial = eBusBase::hex,
    .allowed = {eBusBase::hex, eBusBase::binary},
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
cMntCtrl m1553AutoSet({
    .group = Group::serial, .index = 107, .name = "m1553AutoSet", .label = "M1553 AutoSet",
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
cStringCtrl m1553Data({
    .group = Group::serial, .index = 108, .name = "m1553Data", .label = "M1553 Data", .initial = AnyPattern(11),
    .characters = "01X", .length = 11,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
cEnumCtrl<eChanId> a429Src({
    .group = Group::serial, .index = 109, .name = "a429Src", .label = "A429 Source", .initial = eChanId::ch1,
    .allowed = kAnalogSources, .mayBeEmpty = true,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots, .attributes = muxedLimits,
});
cEnumCtrl<eA429Speed> a429Speed({
    .group = Group::serial, .index = 110, .name = "a429Speed", .label = "A429 Speed", .initial = eA429Speed::high,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
cEnumCtrl<eA429SigType> a429SigType({
    .group = Group::serial, .index = 111, .name = "a429SigType", .label = "A429 Sig Type",
    .initial = eA429SigType::differential,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
cI32Ctrl a429BitRate({
    .group = Group::serial, .index = 112, .name = "a429BitRate", .label = "A429 Bit Rate", .initial = 100000,
    .limits = {10000, 1000000, 100}, .digits = 7, .format = bitsPerSecond,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots, .attributes = muxedLimits,
    .dependsOn = {&a429Speed},
});
cEnumCtrl<eA429Trigger> a429Trigger({
    .group = Group::serial, .index = 113, .name = "a429Trigger", .label = "A429 Trigger",
    .initial = eA429Trigger::wordStart,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
cEnumCtrl<eBusBase> a429Base({
    .group = Group::serial, .index = 114, .name = "a429Base", .label = "A429 Base", .initial = eBusBase::hex,
    .allowed = {eBusBase::hex, eBusBase::binary},
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
cEnumCtrl<eA429Format> a429Format({
    .group = Group::serial, .index = 115, .name = "a429Format", .label = "A429 Format",
    .initial = eA429Format::labelSdiDataSsm,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
cI32Ctrl a429Label({
    .group = Group::serial, .index = 116, .name = "a429Label", .label = "A429 Label", .initial = -1,
    .limits = {-1, 255, 1}, .digits = 3,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
cI32Ctrl a429LabelMin({
    .group = Group::serial, .index = 117, .name = "a429LabelMin", .label = "A429 Label Min", .limits = {0, 254, 1},
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
cI32Ctrl a429LabelMax({
    .group = Group::serial, .index = 118, .name = "a429LabelMax", .label = "A429 Label Max", .initial = 1,
    .limits = {1, 255, 1},
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
cMntCtrl a429AutoSet({
    .group = Group::serial, .index = 119, .name = "a429AutoSet", .label = "A429 AutoSet",
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
cStringCtrl a429Data({
    .group = Group::serial, .index = 120, .name = "a429Data", .label = "A429 Data", .initial = AnyPattern(23),
    .characters = "01X", .length = 23,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
cStringCtrl a429Sdi({
    .group = Group::serial, .index = 121, .name = "a429Sdi", .label = "A429 SDI", .initial = AnyPattern(2),
    .characters = "01X", .length = 2,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
cStringCtrl a429Ssm({
    .group = Group::serial, .index = 122, .name = "a429Ssm", .label = "A429 SSM", .initial = AnyPattern(2),
    .characters = "01X", .length = 2,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
cEnumCtrl<eA429SelToDef> a429SelToDef({
    .group = Group::serial, .index = 123, .name = "a429SelToDef", .label = "A429 Select to Define",
    .initial = eA429SelToDef::data, .attributes = notRecalled,
    .dependsOn = {&serialBusMuxIndex, &a429Format},
});
cI32Ctrl a429DataBitSel({
    .group = Group::serial, .index = 124, .name = "a429DataBitSel", .label = "A429 Data Bit Select",
    .limits = {0, 22, 1}, .attributes = notRecalled,
    .dependsOn = {&serialBusMuxIndex, &a429Format},
});
cI32Ctrl a429SsmBitSel({
    .group = Group::serial, .index = 126, .name = "a429SsmBitSel", .label = "A429 SSM Bit Select",
    .limits = {0, 1, 1}, .attributes = notRecalled,
});
cI32Ctrl a429SdiBitSel({
    .group = Group::serial, .index = 128, .name = "a429SdiBitSel", .label = "A429 SDI Bit Select",
    .limits = {0, 1, 1}, .attributes = notRecalled,
});
cMntCtrl a429CountReset({
    .group = Group::serial, .index = 130, .name = "a429CountReset", .label = "A429 Count Reset",
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
// clang-format on

}  // namespace orvista::ctrl
