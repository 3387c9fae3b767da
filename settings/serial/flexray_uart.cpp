/*
 * Defines the settings of FlexRay and UART buses, held separately for each serial bus slot, with
 * the rules that tie them together. A change spreads through dependsOn: adjustLimits narrows what
 * a dependent setting may hold, check corrects a value, and onChange acts on other settings. The
 * FlexRay commands set trigger, delay and channel for a chosen event or for the bus as a whole,
 * and a flag keeps track of whether the event setup still fits. On the UART side the data length
 * bounds values, bases and triggers. The table at the end says which setting fills which member of
 * the bus and decode configurations.
 */
#include "settings/serial/serial_controls.h"

#include <bit>
#include <optional>

#include "controls/engine.h"
#include "settings/channel/channel_controls.h"
#include "settings/channel/sources.h"
#include "settings/serial/bus_routines.h"
#include "settings/timebase/timebase_controls.h"
#include "settings/trigger/trigger_controls.h"
#include "settings/trigger/trigger_sources.h"

namespace orvista::ctrl {

namespace {

// Serves both as the limits of uartUserBitRate and as the argument of its AdjUserRate, so the two
// can't drift apart. The top value has seven digits, as many as that control shows.
constexpr Limits uartRates{100, 8000000, 1};

// --- FlexRay

constexpr double flexRayLevel = -0.3;  // volts: below it a line isn't idle

// Of so many cycles the base is one; each cycle has none.
void AdjFrayCycleCntBase(cCtrl&) {
    // A repetition of 4 gives a base of 0 to 3. A repetition of 1 leaves nothing to choose, so the
    // base is pinned to -1, a value outside the range of real bases.
    frayCycleCntRep == 1 ? frayCycleCntBase.Pin(-1) : frayCycleCntBase.SetRange(0, frayCycleCntRep - 1);
}

// A repetition has to be a power of two, and anything else is rounded up: 5 becomes 8 and 33
// becomes 64. The upper limit of 64 is itself a power of two, so rounding a value within the
// limits can't push it past them.
eCheck ChkFrayCycleCntRep(cCtrl&) {
    const eCheck outcome = frayCycleCntRep.StandardCheck();
    // Read after StandardCheck, so that the rounding starts from the value that check leaves
    // behind. The cast is needed because std::bit_ceil takes unsigned types only.
    const int cycles = frayCycleCntRep, power = int(std::bit_ceil(unsigned(cycles)));
    if (power == cycles) return outcome;
    frayCycleCntRep.Preset(power);
    // Reported even if the standard check found nothing wrong, since the value now differs from
    // the one asked for.
    return eCheck::coerced;
}

// The end of a frame is noticed only after a time without edges: the screen shows the end itself.
double EventDelay() {
    // Only this event is noticed late; the others need no shift and get a delay of 0.
    if (frayEvent != eFrayEvent::fesDts) return 0;
    constexpr double bits = 10;
    // Ten bit times back from the trigger, hence the minus sign: at 10 Mbit/s that is -1
    // microsecond, at 2.5 Mbit/s -4 microseconds. As the result depends on the bit rate, a new
    // rate makes an earlier setup stale, which is why frayEventSetChg watches frayBitRate too.
    return -bits / BitsPerSecond(frayBitRate);
}

// Sets up sweep, noise rejection, holdoff, delay and level for the chosen event in one go. Without
// a source nothing is touched, and frayEventChg keeps its state, so the setup still counts as
// outstanding.
void EffFrayEventConfig(cCtrl&) {
    if (frayEventSrc.IsEmpty()) return;
    trigSweepMode.Set(eTrigSweepMode::automatic);
    trigNRej.Set(eNRejLimit::on);
    trigHoldoff.SetToDefault();
    mainDelay.Set(EventDelay());
    SetSourceTrigLevel(frayEventSrc, flexRayLevel);
    ResolveCtrlSys();
    // Has to stay last. ResolveCtrlSys lets the changes above take effect first, so a mark raised
    // in the course of that is cleared as well and doesn't survive a setup that was just made.
    frayEventChg.Set(eState::off);
}

// What was set up for the event before doesn't fit any more.
void EffFrayEventSetChg(cCtrl&) {
    // During a recall the event, source and bit rate may change simply because stored values come
    // back, and that must not count as a change by the user.
    if (!CtrlSys().recalling) frayEventChg.Set(eState::on);
}

// Prepares the source channel for FlexRay, then shows the bus and triggers on it. Unlike
// EffFrayEventConfig it leaves delay, holdoff and frayEventChg alone.
void EffFrayAutoSet(cCtrl& control) {
    if (frayEventSrc.IsEmpty()) return;
    // Needs a real source, so the check for an empty one must come first. The result indexes the
    // per-channel settings below.
    const int channel = PrepareBusChannel(frayEventSrc);
    // A passive probe keeps its 1 megohm.
    if (chanImpedance[channel].Allows(eImpedance::fiftyOhm)) chanImpedance[channel].Set(eImpedance::fiftyOhm);
    // The same level as in the event setup: at -0.3 V it tells a driven line from an idle one near
    // 0 V.
    chanTrigLevel[channel].Set(flexRayLevel);
    // The command exists once per slot, so the slot it was given for is passed on; otherwise
    // another bus might be shown.
    ShowAndTrigger(eSerialDecodeMode::flexRay, control.CurrentMux(), eNRejLimit::on);
}

// --- UART

void AdjUartData(cCtrl&) {
    // The top of the range follows the data length, so a shorter word also lowers the highest
    // value that can be compared. There is no value below 0 here, unlike in uartFrameId.
    uartData.SetRange(0, HighestUartData(uartDataLength));
}
void AdjUartFrameId(cCtrl&) {
    // Keeps -1 below the real values at any data length, so the frame ID can always be left open.
    uartFrameId.SetRange(-1, HighestUartData(uartDataLength));
}

// Starts from the full set, so that a trigger forbidden under an earlier length or parity comes
// back once it fits again. Without parity there is no parity bit that could be wrong, hence no
// trigger on its error.
void AdjUartTrig(cCtrl&) {
    uartTrig.AllowAll();
    ForbidOtherUartData(uartTrig, uartDataLength);
    if (uartParity == UartParity::none) uartTrig.Forbid(UartTrigger::parityError);
}

// The control is a template argument, so that one rule serves uartBase and uartTrigBase and still
// has the plain signature adjustLimits expects. An ASCII character takes 7 bits: lengths 5 and 6
// rule it out, while 7, 8 and 9 keep it.
template <cEnumCtrl<eBusBase>& base>
void AdjUartBase(cCtrl&) {
    base.AllowAll();
    if (uartDataLength < 7) base.Forbid(eBusBase::ascii);
}

// Turns the number that stands for any ID into an empty optional, so the decoder's setup can't
// mistake it for an ID to look for.
std::optional<int> FrameId(int id) {
    return id == anyValue ? std::nullopt : std::optional(id);
}

}  // namespace

// clang-format off
cEnumCtrl<eFrayTrigger> frayTrig({
    .group = Group::serial, .index = 53, .name = "frayTrig", .label = "FlexRay Trigger",
    .initial = eFrayTrigger::frame, .allowed = OfferedBy<eFrayTrigger>(eOfferedBy::trigger),
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
cEnumCtrl<eFrayError> frayError({
    .group = Group::serial, .index = 54, .name = "frayError", .label = "FlexRay Error", .initial = eFrayError::all,
    .allowed = {eFrayError::all, eFrayError::headerCrc, eFrayError::frameCrc},
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
// Besides going into the bus configuration, the rate sets the length of the delay in EventDelay.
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
// The fixed limits span all that AdjFrayCycleCntBase can set: -1 for a repetition of 1, up to 63
// for one of 64. The initial -1 fits the initial repetition of 1. The repetition is defined
// further down, which is fine as just its address is taken here.
cI32Ctrl frayCycleCntBase({
    .group = Group::serial, .index = 58, .name = "frayCycleCntBase", .label = "FlexRay Cycle Count Base",
    .initial = -1, .limits = {-1, 63, 1}, .digits = 2,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots, .attributes = muxedLimits,
    .dependsOn = {&frayCycleCntRep},
    .adjustLimits = AdjFrayCycleCntBase,
});
// Both limits are powers of two, as ChkFrayCycleCntRep relies on. Values between them may be
// entered but are rounded up.
cI32Ctrl frayCycleCntRep({
    .group = Group::serial, .index = 59, .name = "frayCycleCntRep", .label = "FlexRay Cycle Count Rep", .initial = 1,
    .limits = {1, 64, 1},
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
    .check = ChkFrayCycleCntRep,
});
// A FlexRay frame ID has 11 bits, hence 2047 as the highest value.
cI32Ctrl fraySlotId({
    .group = Group::serial, .index = 60, .name = "fraySlotId", .label = "FlexRay Slot ID", .limits = {0, 2047, 1},
    .digits = 4,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
cEnumCtrl<eFrayEvent> frayEvent({
    .group = Group::serial, .index = 61, .name = "frayEvent", .label = "FlexRay Event", .initial = eFrayEvent::wakeUp,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots, .attributes = muxedLimits,
});
// Takes analog sources, while the UART lines take any of kBusSignals: the routines above set a
// level of -0.3 V on it and may switch its impedance. It may also be empty, so they test for that
// first.
cEnumCtrl<eChanId> frayEventSrc({
    .group = Group::serial, .index = 62, .name = "frayEventSrc", .label = "FlexRay Event Source",
    .initial = eChanId::ch1, .allowed = kAnalogSources, .mayBeEmpty = true,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots, .attributes = muxedLimits,
    .dependsOn = {&serialDecodeMode},
    .adjustLimits = AdjBusSource,
});
cMntCtrl frayEventConfig({
    .group = Group::serial, .index = 63, .name = "frayEventConfig", .label = "FlexRay Event Config",
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
    .onChange = EffFrayEventConfig,
});
// Carries no setting of its own. It gathers the three settings the event setup is built from, so
// that a change in one of them runs EffFrayEventSetChg.
cMntCtrl frayEventSetChg({
    .group = Group::serial, .index = 64, .name = "frayEventSetChg", .label = "FlexRay Set Event Change",
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
    .dependsOn = {&frayEvent, &frayEventSrc, &frayBitRate},
    .onChange = EffFrayEventSetChg,
});
// Starts as on because no event has been set up yet. It isn't recalled, as it speaks of what was
// done on the instrument and not of a stored choice.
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
    .onChange = EffFrayAutoSet,
});
cMntCtrl frayCountReset({
    .group = Group::serial, .index = 68, .name = "frayCountReset", .label = "Fray Count Reset",
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
    .onChange = EffSerialCountReset,
});
// Depends on uartRxSrc, but not the other way round. This gives the two sources a fixed order, Rx
// before Tx, and keeps the dependencies free of a circle.
cEnumCtrl<eChanId> uartTxSrc({
    .group = Group::serial, .index = 69, .name = "uartTxSrc", .label = "UART Tx Source", .initial = eChanId::ch2,
    .allowed = kBusSignals, .mayBeEmpty = true,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots, .attributes = muxedLimits,
    .dependsOn = {&serialDecodeMode, &uartRxSrc},
    .adjustLimits = AdjBusSource,
});
cEnumCtrl<eChanId> uartRxSrc({
    .group = Group::serial, .index = 70, .name = "uartRxSrc", .label = "UART Rx Source", .initial = eChanId::ch1,
    .allowed = kBusSignals, .mayBeEmpty = true,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots, .attributes = muxedLimits,
    .dependsOn = {&serialDecodeMode},
    .adjustLimits = AdjBusSource,
});
// Five settings hang on this one: uartData, uartFrameId, uartTrig, uartBase and uartTrigBase. A
// wider range here has to be matched by HighestUartData and by the fixed limits of the first two.
cI32Ctrl uartDataLength({
    .group = Group::serial, .index = 71, .name = "uartDataLength", .label = "UART Data Length", .initial = 8,
    .limits = {5, 9, 1}, .format = bits,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
cEnumCtrl<UartParity> uartParity({
    .group = Group::serial, .index = 72, .name = "uartParity", .label = "UART Parity", .initial = UartParity::none,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
// The selection itself isn't handed to the bus. It acts through uartUserBitRate, which depends on
// it and holds the rate as a number.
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
    .allowed = OfferedBy<UartTrigger>(eOfferedBy::trigger),
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots, .attributes = muxedLimits,
    .dependsOn = {&uartDataLength, &uartParity},
    .adjustLimits = AdjUartTrig,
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
    .adjustLimits = AdjUartData,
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
    .adjustLimits = AdjUartFrameId,
});
cEnumCtrl<eBusBase> uartBase({
    .group = Group::serial, .index = 82, .name = "uartBase", .label = "UART Base", .initial = eBusBase::hex,
    .allowed = {eBusBase::hex, eBusBase::binary, eBusBase::ascii},
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots, .attributes = muxedLimits,
    .dependsOn = {&uartDataLength},
    .adjustLimits = AdjUartBase<uartBase>,
});
// The number the bus configuration receives, whichever way the rate was chosen. Its initial 19200
// agrees with the initial selection in uartBitRate, so the two start out consistent.
cI32Ctrl uartUserBitRate({
    .group = Group::serial, .index = 83, .name = "uartUserBitRate", .label = "UART User Baud", .initial = 19200,
    .limits = uartRates, .digits = 7, .format = bitsPerSecond,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots, .attributes = muxedLimits,
    .dependsOn = {&uartBitRate},
    .adjustLimits = AdjUserRate<uartUserBitRate, uartBitRate, uartRates>,
});
cEnumCtrl<eBusBase> uartTrigBase({
    .group = Group::serial, .index = 84, .name = "uartTrigBase", .label = "UART Trig Base", .initial = eBusBase::hex,
    .allowed = {eBusBase::hex, eBusBase::ascii},
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots, .attributes = muxedLimits,
    .dependsOn = {&uartDataLength},
    .adjustLimits = AdjUartBase<uartTrigBase>,
});
cMntCtrl uartCountReset({
    .group = Group::serial, .index = 85, .name = "uartCountReset", .label = "UART Count Reset",
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
    .onChange = EffSerialCountReset,
});

// Pairs configuration members with the settings that fill them, by type of bus. A third entry
// converts the value on the way, such as SignalFrom for sources or FrameId for the open ID. UART
// has a second list for the decoder, so data length and bit order appear in both and must stay in
// step. Being const at namespace scope, the table is local to its file, so the other files can use
// the same name.
const cBusFields fields({
    {eSerialDecodeMode::flexRay,
     {&tSerialBusConfig::flexRay,
      {{&tFlexRayBus::source, frayEventSrc, SignalFrom}, {&tFlexRayBus::bitRate, frayBitRate},
       {&tFlexRayBus::channel, frayChan}, {&tFlexRayBus::trigger, frayTrig}, {&tFlexRayBus::error, frayError},
       {&tFlexRayBus::frameType, frayFrameType}, {&tFlexRayBus::cycleBase, frayCycleCntBase},
       {&tFlexRayBus::cycleRepetition, frayCycleCntRep}, {&tFlexRayBus::slotId, fraySlotId},
       {&tFlexRayBus::event, frayEvent},
       {&tFlexRayBus::bssSlot, frayEventBssSlotHigh}}}},
    {eSerialDecodeMode::uart,
     {&tSerialBusConfig::uart,
      {{&tUartBus::rx, uartRxSrc, SignalFrom}, {&tUartBus::tx, uartTxSrc, SignalFrom},
       {&tUartBus::bitRate, uartUserBitRate}, {&tUartBus::parity, uartParity},
       {&tUartBus::polarity, uartPolarity}, {&tUartBus::bitOrder, uartBitOrder}, {&tUartBus::dataBits, uartDataLength},
       {&tUartBus::trigger, uartTrig}, {&tUartBus::data, uartData}, {&tUartBus::dataQualifier, uartDataQual},
       {&tUartBus::burstCount, uartBurstCnt}, {&tUartBus::idleTime, uartIdleTime}},
      {{&tBusDecodeSetup::uartDataBits, uartDataLength}, {&tBusDecodeSetup::uartBitOrder, uartBitOrder},
       {&tBusDecodeSetup::uartFrameId, uartFrameId, FrameId}, {&tBusDecodeSetup::uartBase, uartBase}}}},
});
// clang-format on

}  // namespace orvista::ctrl
