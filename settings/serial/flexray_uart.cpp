#include "settings/serial/serial_controls.h"

#include "settings/trigger/trigger_sources.h"

namespace orvista::ctrl {

// clang-format off
cEnumCtrl<eFrayTrigger> frayTrig({
    .group = Group::serial, .index = 53, .name = "frayTrig", .label = "FlexRay Trigger",
    .initial = eFrayTrigger::frame, .allowed = {eFrayTrigger::frame, eFrayTrigger::error, eFrayTrigger::event},
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
cEnumCtrl<eFrayError> frayError({
    .group = Group::serial, .index = 54, .name = "frayError", .label = "FlexRay Error", .initial = eFrayError::all,
    .allowed = {eFrayError::all, eFrayError::headerCrc, eFrayError::frameCrc},
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
cEnumCtrl<BitRateSelect> frayBitRate({
    .group = Group::serial, .index = 55, .name = "frayBitRate", .label = "FlexRay Baud",
    .initial = BitRateSelect::b10M, .allowed = {BitRateSelect::b2_5M, BitRateSelect::b5M, BitRateSelect::b10M},
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
cEnumCtrl<eFrayChan> frayChan({
    .group = Group::serial, .index = 56, .name = "frayChan", .label = "FlexRay Channel", .initial = eFrayChan::a,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
cEnumCtrl<eFrayFrame> frayFrameType({
    .group = Group::serial, .index = 57, .name = "frayFrameType", .label = "FlexRay Frame Type",
    .initial = eFrayFrame::all,
    .allowed = {eFrayFrame::all, eFrayFrame::startup, eFrayFrame::null, eFrayFrame::sync, eFrayFrame::normal,
                eFrayFrame::notStartup, eFrayFrame::notNull, eFrayFrame::notSync},
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
cI32Ctrl frayCycleCntBase({
    .group = Group::serial, .index = 58, .name = "frayCycleCntBase", .label = "FlexRay Cycle Count Base",
    .initial = -1, .limits = {-1, 63, 1}, .digits = 2,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots, .attributes = muxedLimits,
    .dependsOn = {&frayCycleCntRep},
});
cI32Ctrl frayCycleCntRep({
    .group = Group::serial, .index = 59, .name = "frayCycleCntRep", .label = "FlexRay Cycle Count Rep", .initial = 1,
    .limits = {1, 64, 1},
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
cI32Ctrl fraySlotId({
    .group = Group::serial, .index = 60, .name = "fraySlotId", .label = "FlexRay Slot ID", .limits = {0, 2047, 1},
    .digits = 4,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
cEnumCtrl<eFrayEvent> frayEvent({
    .group = Group::serial, .index = 61, .name = "frayEvent", .label = "FlexRay Event", .initial = eFrayEvent::wakeUp,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots, .attributes = muxedLimits,
});
cEnumCtrl<eChanId> frayEventSrc({
    .group = Group::serial, .index = 62, .name = "frayEventSrc", .label = "FlexRay Event Source",
    .initial = eChanId::ch1, .allowed = kAnalogSources, .mayBeEmpty = true,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots, .attributes = muxedLimits,
});
cMntCtrl frayEventConfig({
    .group = Group::serial, .index = 63, .name = "frayEventConfig", .label = "FlexRay Event Config",
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
cMntCtrl frayEventSetChg({
    .group = Group::serial, .index = 64, .name = "frayEventSetChg", .label = "FlexRay Set Event Change",
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
    .dependsOn = {&frayEvent, &frayEventSrc, &frayBitRate},
});
cEnumCtrl<eState> frayEventChg({
    .group = Group::serial, .index = 65, .name = "frayEventChg", .label = "FlexRay Event Change",
    .initial = eState::on,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots, .attributes = notRecalled,
});
cI32Ctrl frayEventBssSlotHigh({
    .group = Group::serial, .index = 66, .name = "frayEventBssSlotHigh", .label = "FlexRay Event Bss Slot High",
    .limits = {0, 2047, 1}, .digits = 4,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
cMntCtrl frayAutoSet({
    .group = Group::serial, .index = 67, .name = "frayAutoSet", .label = "fray AutoSet",
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
cMntCtrl frayCountReset({
    .group = Group::serial, .index = 68, .name = "frayCountReset", .label = "Fray Count Reset",
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
cEnumCtrl<eChanId> uartTxSrc({
    .group = Group::serial, .index = 69, .name = "uartTxSrc", .label = "UART Tx Source", .initial = eChanId::ch2,
    .allowed = kBusSignals, .mayBeEmpty = true,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots, .attributes = muxedLimits,
    .dependsOn = {&uartRxSrc},
});
cEnumCtrl<eChanId> uartRxSrc({
    .group = Group::serial, .index = 70, .name = "uartRxSrc", .label = "UART Rx Source", .initial = eChanId::ch1,
    .allowed = kBusSignals, .mayBeEmpty = true,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots, .attributes = muxedLimits,
});
cI32Ctrl uartDataLength({
    .group = Group::serial, .index = 71, .name = "uartDataLength", .label = "UART Data Length", .initial = 8,
    .limits = {5, 9, 1}, .format = bits,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
cEnumCtrl<UartParity> uartParity({
    .group = Group::serial, .index = 72, .name = "uartParity", .label = "UART Parity", .initial = UartParity::none,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
cEnumCtrl<UartBitRateSelect> uartBitRate({
    .group = Group::serial, .index = 73, .name = "uartBitRate", .label = "UART Baud",
    .initial = UartBitRateSelect::b19_2k,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
cEnumCtrl<UartPolarity> uartPolarity({
    .group = Group::serial, .index = 74, .name = "uartPolarity", .label = "UART Polarity",
    .initial = UartPolarity::idleLow,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
cEnumCtrl<eBitOrder> uartBitOrder({
    .group = Group::serial, .index = 75, .name = "uartBitOrder", .label = "UART Bit Order",
    .initial = eBitOrder::lsbFirst,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
cEnumCtrl<UartTrigger> uartTrig({
    .group = Group::serial, .index = 76, .name = "uartTrig", .label = "UART Trigger", .initial = UartTrigger::rxStart,
    .allowed = {UartTrigger::rxStart, UartTrigger::rxStop, UartTrigger::rxData, UartTrigger::rxData1,
                UartTrigger::rxData0, UartTrigger::rxDataX, UartTrigger::txStart, UartTrigger::txStop,
                UartTrigger::txData, UartTrigger::txData1, UartTrigger::txData0, UartTrigger::txDataX,
                UartTrigger::parityError},
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots, .attributes = muxedLimits,
    .dependsOn = {&uartDataLength, &uartParity},
});
cEnumCtrl<QualifierType> uartDataQual({
    .group = Group::serial, .index = 77, .name = "uartDataQual", .label = "UART Data Qualifier",
    .initial = QualifierType::equal,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
cI32Ctrl uartData({
    .group = Group::serial, .index = 78, .name = "uartData", .label = "UART Data", .limits = {0, 255, 1},
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots, .attributes = muxedLimits,
    .dependsOn = {&uartDataLength},
});
cI32Ctrl uartBurstCnt({
    .group = Group::serial, .index = 79, .name = "uartBurstCnt", .label = "UART Burst Count", .limits = {0, 4096, 1},
    .digits = 5,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
cF64Ctrl uartIdleTime({
    .group = Group::serial, .index = 80, .name = "uartIdleTime", .label = "UART Idle Time", .initial = 0.005,
    .limits = {1e-06, 10.0, 1e-06}, .digits = 3, .format = seconds,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
cI32Ctrl uartFrameId({
    .group = Group::serial, .index = 81, .name = "uartFrameId", .label = "UART Frame ID", .initial = -1,
    .limits = {-1, 255, 1},
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots, .attributes = muxedLimits,
    .dependsOn = {&uartDataLength},
});
cEnumCtrl<eBusBase> uartBase({
    .group = Group::serial, .index = 82, .name = "uartBase", .label = "UART Base", .initial = eBusBase::hex,
    .allowed = {eBusBase::hex, eBusBase::binary, eBusBase::ascii},
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots, .attributes = muxedLimits,
    .dependsOn = {&uartDataLength},
});
cI32Ctrl uartUserBitRate({
    .group = Group::serial, .index = 83, .name = "uartUserBitRate", .label = "UART User Baud", .initial = 19200,
    .limits = {100, 8000000, 1}, .digits = 7, .format = bitsPerSecond,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots, .attributes = muxedLimits,
    .dependsOn = {&uartBitRate},
});
cEnumCtrl<eBusBase> uartTrigBase({
    .group = Group::serial, .index = 84, .name = "uartTrigBase", .label = "UART Trig Base", .initial = eBusBase::hex,
    .allowed = {eBusBase::hex, eBusBase::ascii},
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots, .attributes = muxedLimits,
    .dependsOn = {&uartDataLength},
});
cMntCtrl uartCountReset({
    .group = Group::serial, .index = 85, .name = "uartCountReset", .label = "UART Count Reset",
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
// clang-format on

}  // namespace orvista::ctrl
