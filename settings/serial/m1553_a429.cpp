/*
 * Defines the settings of the MIL-STD-1553 and ARINC 429 buses and how they reach the hardware
 * configuration. Those with muxedBy keep a value for each bus slot, and serialBusMuxIndex picks
 * the slot that a plain read means. Two auto set handlers write channel scale, trigger levels and
 * bus settings, and two adjusters narrow what can be selected to the word format in use. The table
 * at the end pairs settings with members of the trigger and decode records, grouped by decode
 * mode.
 */
#include "settings/serial/serial_controls.h"

#include "settings/channel/channel_controls.h"
#include "settings/serial/bus_routines.h"

namespace orvista::ctrl {

namespace {

// Lowest, highest and step in bits per second. It has to be a constant expression because
// a429BitRate passes it to AdjUserRate as a template argument, besides using it as its own limits.
constexpr Limits a429Rates{10000, 1000000, 100};

void EffM1553AutoSet(cCtrl& control) {
    // Without a source there is no channel to set up, so nothing is changed and the decode mode
    // stays as it was.
    if (m1553InputLow.IsEmpty()) return;
    const int channel = PrepareBusChannel(m1553InputLow);
    // A third of a division on either side of zero: at 1.5 V per division the levels become +0.5 V
    // and -0.5 V. The scale is read after PrepareBusChannel, so the levels fit the scale that the
    // channel has by then.
    const double level = chanScale[channel] / 3;
    chanTrigLevelHigh[channel].Set(level);
    chanTrigLevelLow[channel].Set(-level);
    ShowAndTrigger(eSerialDecodeMode::m1553, control.CurrentMux(), eNRejLimit::off);
}

// --- ARINC 429

void EffA429AutoSet(cCtrl& control) {
    if (a429Src.IsEmpty()) return;
    // Fixed volts here, not a share of the present scale: with 4 V per division, 3 V lies three
    // quarters of a division from zero. Changing one of the two moves the levels on the screen.
    constexpr double voltsPerDivision = 4, level = 3;
    const int channel = PrepareBusChannel(a429Src);
    chanScale[channel].Set(voltsPerDivision);
    chanTrigLevelHigh[channel].Set(level);
    chanTrigLevelLow[channel].Set(-level);
    // Base, trigger and format go back to the values they have as .initial below. Speed, signal
    // type and bit rate aren't written here.
    a429Base.Set(eBusBase::hex);
    a429Trigger.Set(eA429Trigger::wordStart);
    a429Format.Set(eA429Format::labelSdiDataSsm);
    ShowAndTrigger(eSerialDecodeMode::a429, control.CurrentMux(), eNRejLimit::off);
}

// Offers only those fields of the word that the current bus's format keeps apart. It runs again
// when the format or the selected bus changes, since either can change the answer.
void AdjA429SelToDef(cCtrl&) {
    a429SelToDef.AllowOnly(FieldsOf(a429Format));
}

// Narrows the bit selection to the data bits of the current format. The .limits of a429DataBitSel,
// 0 to 22, are the widest case.
void AdjA429DataBitSel(cCtrl&) {
    const tBitRange bits = DataBitsOf(a429Format);
    a429DataBitSel.SetRange(bits.first, bits.last);
}

}  // namespace

// clang-format off
cEnumCtrl<eChanId> m1553InputLow({
    .group = Group::serial, .index = 103, .name = "m1553InputLow", .label = "M1553 Input Low",
    .initial = eChanId::ch1, .allowed = kAnalogSources, .mayBeEmpty = true,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots, .attributes = muxedLimits,
    .dependsOn = {&serialDecodeMode},
    .adjustLimits = AdjBusSource,
});
cEnumCtrl<eM1553Trigger> m1553Trigger({
    .group = Group::serial, .index = 104, .name = "m1553Trigger", .label = "M1553 Trigger",
    .initial = eM1553Trigger::commandStart, .allowed = OfferedBy<eM1553Trigger>(eOfferedBy::trigger),
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
// Remote terminal addresses have five bits, 0 to 31. The initial -1 lies just outside them, so it
// can't be mistaken for an address.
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
    .onChange = EffM1553AutoSet,
});
// A 16-bit command word begins with the five address bits that m1553Rta covers; the other 11 are
// given here, one character for each bit.
cStringCtrl m1553Data({
    .group = Group::serial, .index = 108, .name = "m1553Data", .label = "M1553 Data", .initial = AnyPattern(11),
    .characters = "01X", .length = 11,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
cEnumCtrl<eChanId> a429Src({
    .group = Group::serial, .index = 109, .name = "a429Src", .label = "A429 Source", .initial = eChanId::ch1,
    .allowed = kAnalogSources, .mayBeEmpty = true,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots, .attributes = muxedLimits,
    .dependsOn = {&serialDecodeMode},
    .adjustLimits = AdjBusSource,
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
// Seven digits are what the highest rate, 1000000, needs. A change of a429Speed makes AdjUserRate
// run again, so the two settings have to be seen together.
cI32Ctrl a429BitRate({
    .group = Group::serial, .index = 112, .name = "a429BitRate", .label = "A429 Bit Rate", .initial = 100000,
    .limits = a429Rates, .digits = 7, .format = bitsPerSecond,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots, .attributes = muxedLimits,
    .dependsOn = {&a429Speed},
    .adjustLimits = AdjUserRate<a429BitRate, a429Speed, a429Rates>,
});
cEnumCtrl<eA429Trigger> a429Trigger({
    .group = Group::serial, .index = 113, .name = "a429Trigger", .label = "A429 Trigger",
    .initial = eA429Trigger::wordStart, .allowed = OfferedBy<eA429Trigger>(eOfferedBy::trigger),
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
// Labels have eight bits, 0 to 255; -1 is the one value that is no label.
cI32Ctrl a429Label({
    .group = Group::serial, .index = 116, .name = "a429Label", .label = "A429 Label", .initial = -1,
    .limits = {-1, 255, 1}, .digits = 3,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
// Tied to a429LabelMax by .below, as that is to this one by .above. The limits end at 254 here and
// begin at 1 there, so each always has room for the other.
cI32Ctrl a429LabelMin({
    .group = Group::serial, .index = 117, .name = "a429LabelMin", .label = "A429 Label Min", .limits = {0, 254, 1},
    .below = &a429LabelMax,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
cI32Ctrl a429LabelMax({
    .group = Group::serial, .index = 118, .name = "a429LabelMax", .label = "A429 Label Max", .initial = 1,
    .limits = {1, 255, 1}, .above = &a429LabelMin,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
cMntCtrl a429AutoSet({
    .group = Group::serial, .index = 119, .name = "a429AutoSet", .label = "A429 AutoSet",
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
    .onChange = EffA429AutoSet,
});
// Long enough for the format with the widest data: 19 data bits and the two each of SDI and SSM
// make 23. Where these are fields of their own, a429Sdi and a429Ssm hold their patterns.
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
// Not muxed, so all buses share one value. It still depends on serialBusMuxIndex, because the
// format that limits it is the selected bus's.
cEnumCtrl<eA429SelToDef> a429SelToDef({
    .group = Group::serial, .index = 123, .name = "a429SelToDef", .label = "A429 Select to Define",
    .initial = eA429SelToDef::data, .attributes = notRecalled,
    .dependsOn = {&serialBusMuxIndex, &a429Format},
    .adjustLimits = AdjA429SelToDef,
});
// Counts the 23 characters of a429Data from 0, hence 22 as the last.
cI32Ctrl a429DataBitSel({
    .group = Group::serial, .index = 124, .name = "a429DataBitSel", .label = "A429 Data Bit Select",
    .limits = {0, 22, 1}, .attributes = notRecalled,
    .dependsOn = {&serialBusMuxIndex, &a429Format},
    .adjustLimits = AdjA429DataBitSel,
});
// SSM has two bits in whatever format, so the limits are fixed and need no adjuster, unlike those
// of the data bits. The same holds for SDI below.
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
    .onChange = EffSerialCountReset,
});
// For each mode, first the member of tSerialBusConfig with its fields, then the fields of
// tBusDecodeSetup. Format and bit rate of ARINC 429 stand in both lists, since both records carry
// them. A new setting needs an entry here to be copied by this table; a429Speed has none and is
// tied only to a429BitRate.
const cBusFields fields({
    {eSerialDecodeMode::m1553,
     {&tSerialBusConfig::m1553,
      {{&tM1553Bus::source, m1553InputLow, SignalFrom}, {&tM1553Bus::trigger, m1553Trigger},
       {&tM1553Bus::rta, m1553Rta}, {&tM1553Bus::data, m1553Data}},
      {{&tBusDecodeSetup::m1553Base, m1553Base}}}},
    {eSerialDecodeMode::a429,
     {&tSerialBusConfig::a429,
      {{&tA429Bus::source, a429Src, SignalFrom}, {&tA429Bus::signal, a429SigType},
       {&tA429Bus::bitRate, a429BitRate}, {&tA429Bus::format, a429Format},
       {&tA429Bus::trigger, a429Trigger}, {&tA429Bus::label, a429Label}, {&tA429Bus::labelMin, a429LabelMin},
       {&tA429Bus::labelMax, a429LabelMax}, {&tA429Bus::data, a429Data}, {&tA429Bus::ssm, a429Ssm},
       {&tA429Bus::sdi, a429Sdi}},
      {{&tBusDecodeSetup::a429Base, a429Base}, {&tBusDecodeSetup::a429Format, a429Format},
       {&tBusDecodeSetup::a429BitRate, a429BitRate}}}},
});
// clang-format on

}  // namespace orvista::ctrl
