/*
 * Defines the CAN and LIN settings of the buses and maps them to the blocks that their decoders
 * read. canBitRate, linBitRate and canAddrMode do not reach a decoder themselves: they pin
 * canUserBitRate, linUserBitRate and canAddrLength, and those are copied. The table at the end
 * registers the copied settings by mode. A change to one of them thereby leads to serialConfig,
 * which copies the row of the protocol in use.
 */
#include "settings/serial/serial_controls.h"

#include "settings/serial/bus_routines.h"

#include "settings/trigger/trigger_sources.h"

namespace orvista::ctrl {

namespace {

// AdjUserRate takes these ranges by reference as template arguments, so they must stay objects
// with static storage duration. The LIN range runs from 2400 to 625000, the lowest and highest
// fixed rates of linBitRate.
constexpr Limits linRates{2400, 625000, 100};
constexpr Limits canRates{10000, 4000000, 100};

void AdjCanAddrLength(cCtrl&) {
    // Pinning leaves the length one possible value: 29 for bits29, otherwise 11.
    canAddrLength.Pin(canAddrMode == CanAddrMode::bits29 ? 29 : 11);
}

}  // namespace

// clang-format off
cEnumCtrl<SerialSignal> canSignal({
    .group = Group::serial, .index = 29, .name = "canSignal", .label = "CAN Signal",
    .initial = SerialSignal::canLowMinusHigh,
    .allowed = {SerialSignal::canHigh, SerialSignal::canLow, SerialSignal::rx, SerialSignal::tx,
                SerialSignal::canLowMinusHigh, SerialSignal::canHighMinusLow},
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
cEnumCtrl<CanTrigger> canTrig({
    .group = Group::serial, .index = 30, .name = "canTrig", .label = "CAN Trigger",
    .initial = CanTrigger::startOfFrame, .allowed = OfferedBy<CanTrigger>(eOfferedBy::trigger),
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
cEnumCtrl<CanAddrMode> canAddrMode({
    .group = Group::serial, .index = 31, .name = "canAddrMode", .label = "CAN Extended ID",
    .initial = CanAddrMode::bits11,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
cEnumCtrl<SampleLocation> canSampleLocation({
    .group = Group::serial, .index = 32, .name = "canSampleLocation", .label = "CAN Sample Point",
    .initial = SampleLocation::percent75,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
// The limits here span both lengths, and AdjCanAddrLength narrows them to one. With muxedLimits
// one bus can be held at 11 while another is at 29.
cI32Ctrl canAddrLength({
    .group = Group::serial, .index = 33, .name = "canAddrLength", .label = "CAN ID Length", .initial = 11,
    .limits = {11, 29, 1},
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots, .attributes = muxedLimits,
    .dependsOn = {&canAddrMode},
    .adjustLimits = AdjCanAddrLength,
});
// The pattern has 32 characters in both address modes, more than the 29 bits of the longest
// identifier, so the decoder gets canAddrLength beside it.
cStringCtrl canAddr({
    .group = Group::serial, .index = 34, .name = "canAddr", .label = "CAN ID", .initial = AnyPattern(32),
    .characters = "01X", .length = 32,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
// Goes to the decoder beside canData, whose length does not follow it: with 4 bytes chosen the
// pattern still has 64 characters.
cI32Ctrl canDataBytes({
    .group = Group::serial, .index = 35, .name = "canDataBytes", .label = "CAN Data Bytes", .initial = 4,
    .limits = {1, 8, 1},
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
// 64 characters are one per bit of the 8 bytes that canDataBytes allows at most.
cStringCtrl canData({
    .group = Group::serial, .index = 36, .name = "canData", .label = "CAN Data", .initial = AnyPattern(64),
    .characters = "01X", .length = 64,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
// With b125k chosen, AdjUserRate pins canUserBitRate to 125000. With user there is no fixed rate
// to pin, and one can be entered within canRates.
cEnumCtrl<BitRateSelect> canBitRate({
    .group = Group::serial, .index = 37, .name = "canBitRate", .label = "CAN Baud", .initial = BitRateSelect::b125k,
    .allowed = {BitRateSelect::b10k, BitRateSelect::b20k, BitRateSelect::b33_3k, BitRateSelect::b50k,
                BitRateSelect::b62_5k, BitRateSelect::b83_3k, BitRateSelect::b100k, BitRateSelect::b125k,
                BitRateSelect::b250k, BitRateSelect::b500k, BitRateSelect::b800k, BitRateSelect::b1M,
                BitRateSelect::b2M, BitRateSelect::b4M, BitRateSelect::b5M, BitRateSelect::user},
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
// AdjBusSource narrows the bus signals to what earlier buses leave for this one. They may leave
// nothing, hence mayBeEmpty.
cEnumCtrl<eChanId> canSrc({
    .group = Group::serial, .index = 38, .name = "canSrc", .label = "CAN Source", .initial = eChanId::ch1,
    .allowed = kBusSignals, .mayBeEmpty = true,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots, .attributes = muxedLimits,
    .dependsOn = {&serialDecodeMode},
    .adjustLimits = AdjBusSource,
});
cI32Ctrl canUserBitRate({
    .group = Group::serial, .index = 39, .name = "canUserBitRate", .label = "CAN User Baud", .initial = 125000,
    .limits = canRates, .digits = 7, .format = bitsPerSecond,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots, .attributes = muxedLimits,
    .dependsOn = {&canBitRate},
    .adjustLimits = AdjUserRate<canUserBitRate, canBitRate, canRates>,
});
// Stands for an action, not a value: it resets the counters of the bus it is muxed to and leaves
// the others alone.
cMntCtrl canCountReset({
    .group = Group::serial, .index = 40, .name = "canCountReset", .label = "CAN Count Reset",
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
    .onChange = EffSerialCountReset,
});
cEnumCtrl<LinTrigger> linTrig({
    .group = Group::serial, .index = 41, .name = "linTrig", .label = "LIN Trigger", .initial = LinTrigger::sync,
    .allowed = OfferedBy<LinTrigger>(eOfferedBy::trigger),
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
cEnumCtrl<BitRateSelect> linBitRate({
    .group = Group::serial, .index = 42, .name = "linBitRate", .label = "LIN Baud", .initial = BitRateSelect::b19_2k,
    .allowed = {BitRateSelect::b2400, BitRateSelect::b9600, BitRateSelect::b10_4k, BitRateSelect::b19_2k,
                BitRateSelect::b115_2k, BitRateSelect::b625k, BitRateSelect::user},
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
// One value is possible, and it is not handed to the decoder: unlike the CAN row, the LIN row has
// no signal entry.
cEnumCtrl<SerialSignal> linSignal({
    .group = Group::serial, .index = 43, .name = "linSignal", .label = "LIN Signal", .initial = SerialSignal::lin,
    .allowed = {SerialSignal::lin},
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
cEnumCtrl<eChanId> linSrc({
    .group = Group::serial, .index = 44, .name = "linSrc", .label = "LIN Source", .initial = eChanId::ch1,
    .allowed = kBusSignals, .mayBeEmpty = true,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots, .attributes = muxedLimits,
    .dependsOn = {&serialDecodeMode},
    .adjustLimits = AdjBusSource,
});
// LIN identifiers have six bits, 0 to 63. The initial -1 lies outside them and so names no single
// frame.
cI32Ctrl linFrameId({
    .group = Group::serial, .index = 45, .name = "linFrameId", .label = "LIN Frame ID", .initial = -1,
    .limits = {-1, 63, 1}, .digits = 3,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
cEnumCtrl<LinStandard> linStandard({
    .group = Group::serial, .index = 46, .name = "linStandard", .label = "LIN Standard",
    .initial = LinStandard::lin1_3,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
cEnumCtrl<SyncBreakLengthSelect> linSyncBreak({
    .group = Group::serial, .index = 47, .name = "linSyncBreak", .label = "LIN Sync Break",
    .initial = SyncBreakLengthSelect::atLeast13,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
cEnumCtrl<SampleLocation> linSampleLocation({
    .group = Group::serial, .index = 48, .name = "linSampleLocation", .label = "LIN Sample Point",
    .initial = SampleLocation::percent60,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
// While linBitRate has its initial b19_2k, this is pinned to 19200 and the 2400 given here does
// not count.
cI32Ctrl linUserBitRate({
    .group = Group::serial, .index = 49, .name = "linUserBitRate", .label = "LIN User Baud", .initial = 2400,
    .limits = linRates, .digits = 6, .format = bitsPerSecond,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots, .attributes = muxedLimits,
    .dependsOn = {&linBitRate},
    .adjustLimits = AdjUserRate<linUserBitRate, linBitRate, linRates>,
});
cI32Ctrl linDataBytes({
    .group = Group::serial, .index = 50, .name = "linDataBytes", .label = "LIN Data Bytes", .initial = 4,
    .limits = {1, 8, 1},
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
// As with canData, 8 bytes of 8 bits make 64 characters, whatever linDataBytes holds.
cStringCtrl linData({
    .group = Group::serial, .index = 51, .name = "linData", .label = "LIN Data", .initial = AnyPattern(64),
    .characters = "01X", .length = 64,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
// Goes to DecodeSetup through the row's toRead list, for those who read the decoded words, and not
// into the LIN block.
cEnumCtrl<eState> linParityState({
    .group = Group::serial, .index = 52, .name = "linParityState", .label = "LIN Parity State",
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
// An entry pairs a member of the block with its control; the sources pass through SignalFrom,
// which adds whether the signal is turned. A new setting has to be entered here, both to be copied
// and to be among those that serialConfig depends on. The second list of the LIN row fills
// tBusDecodeSetup instead of the block.
const cBusFields fields({
    {eSerialDecodeMode::can,
     {&tSerialBusConfig::can,
      {{&tCanBus::signal, canSignal}, {&tCanBus::source, canSrc, SignalFrom}, {&tCanBus::trigger, canTrig},
       {&tCanBus::bitRate, canUserBitRate}, {&tCanBus::samplePoint, canSampleLocation},
       {&tCanBus::idLength, canAddrLength}, {&tCanBus::id, canAddr}, {&tCanBus::dataBytes, canDataBytes},
       {&tCanBus::data, canData}}}},
    {eSerialDecodeMode::lin,
     {&tSerialBusConfig::lin,
      {{&tLinBus::source, linSrc, SignalFrom}, {&tLinBus::trigger, linTrig},
       {&tLinBus::bitRate, linUserBitRate}, {&tLinBus::standard, linStandard},
       {&tLinBus::syncBreak, linSyncBreak}, {&tLinBus::samplePoint, linSampleLocation},
       {&tLinBus::frameId, linFrameId}, {&tLinBus::dataBytes, linDataBytes}, {&tLinBus::data, linData}},
      {{&tBusDecodeSetup::linParity, linParityState}}}},
});
// clang-format on

}  // namespace orvista::ctrl
