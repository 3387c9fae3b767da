// Serial buses: which one, its signals, its settings, and what of it triggers. All softkeys work on the selected bus.

#include "controls/engine.h"
#include "controls/menu_texts/common.h"
#include "runtime/hooks/hooks.h"
#include "runtime/number_text.h"
#include "settings/channel/sources.h"
#include "settings/serial/serial_controls.h"
#include "settings/timebase/timebase_controls.h"
#include "settings/trigger/trigger_controls.h"
#include "settings/ui/ui_controls.h"
#include "ui/input/press_handlers.h"
#include "ui/menus/bus_counts.h"
#include "ui/menus/bus_values.h"
#include "ui/menus/digits.h"
#include "ui/menus/menu_numbers.h"
#include "ui/menus/menu_table.h"
#include "ui/menus/menu_words.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rules;
using enum eSoftkey;

// Nine rules for the protocol of the selected bus, of which at most one holds. The menus below
// rely on this when they give several protocols the same position. The search menus have rules
// with the same names that look at the searched bus instead.
const cRule i2c = Is(serialDecodeMode, eSerialDecodeMode::i2c), spi = Is(serialDecodeMode, eSerialDecodeMode::spi),
            can = Is(serialDecodeMode, eSerialDecodeMode::can), lin = Is(serialDecodeMode, eSerialDecodeMode::lin),
            flexRay = Is(serialDecodeMode, eSerialDecodeMode::flexRay),
            uart = Is(serialDecodeMode, eSerialDecodeMode::uart), i2s = Is(serialDecodeMode, eSerialDecodeMode::i2s),
            m1553 = Is(serialDecodeMode, eSerialDecodeMode::m1553),
            a429 = Is(serialDecodeMode, eSerialDecodeMode::a429);

// The two texts of the softkeys that reset counters: reset is given as the label and counters as
// the second text.
constexpr tMenuText reset{"Reset", "Counters"}, counters{"Counters", "Reset"};

// The key switches all of them off, and brings those back that were on.
std::optional<bool> IsDecoded(int bus) {
    // A bus counts as decoded only if the master state is on too. With the master off the answer
    // is false even for a bus whose own state is on.
    return serialDecodeMasterState && serialDecodeState.Get(bus) == eState::on;
}
void SwitchDecode(const Binding&) {
    const int bus = int(serialBusSel.Get());
    // Asks for the opposite of what IsDecoded says, not of the bus's own state. If the master is
    // off and the bus's own state is on, flipping that state would switch the bus off, while this
    // asks for it to be on.
    SetSourceOn(eChanId::ser1 + bus, IsDecoded(bus) != true);
}

// Positions 2 and 3 change with the protocol, and the rest stays. LIN has nothing on position 3,
// as its further settings are reached from its signals menu. "Decode" goes through SwitchDecode
// and shows what IsDecoded says, so both depend on the master state, which is therefore among its
// reads.
const cMenu serial({.id = eMenuId::serialDecode,
                    .title = "Serial Decode Menu",
                    .summary = FrameCounts,
                    .summaryReads = {&serialDecodeMode, &serialDecodeMasterState, &serialDecodeState},
                    .summaryCounts = true},
                   {{.position = 0,
                     .kind = choice,
                     .target = &serialBusSel,
                     .label = "Serial",
                     .reads = {&serialDecodeState, &serialDecodeMasterState},
                     .isChecked = IsDecoded},
                    {1, choice, &serialDecodeMode, label::mode},
                    {2, submenu, eMenuId::i2cSignals, label::signals, &i2c},
                    {2, submenu, menus::spiSignals, label::signals, &spi},
                    {2, submenu, eMenuId::canSignals, label::signals, &can},
                    {2, submenu, menus::linSignals, label::signals, &lin},
                    {2, submenu, menus::flexRaySignals, label::signals, &flexRay},
                    {2, submenu, menus::uartSignals, label::signals, &uart},
                    {2, submenu, eMenuId::i2sSignals, label::signals, &i2s},
                    {2, submenu, menus::m1553Signals, label::signals, &m1553},
                    {2, submenu, menus::a429Signals, label::signals, &a429},
                    {3, choice, &i2cDecodeAddrMode, label::address, &i2c},
                    {3, submenu, menus::spiBus, label::busConfig, &spi},
                    {3, submenu, menus::uartBus, label::busConfig, &uart},
                    {3, submenu, menus::i2sBus, label::busConfig, &i2s},
                    {3, action, &canCountReset, reset, &can, counters},
                    {3, action, &frayCountReset, reset, &flexRay, counters},
                    {3, choice, &m1553Base, label::base, &m1553},
                    {3, submenu, menus::a429Bus, label::busConfig, &a429},
                    {.position = 4,
                     .kind = onOff,
                     .target = &serialDecodeState,
                     .label = "Decode",
                     .choose = SwitchDecode,
                     .reads = {&serialDecodeMasterState},
                     .isChecked = IsDecoded},
                    {5, submenu, menus::listerSettings, "Lister"}});

// --- Signals

const cMenu i2cSignals({.id = eMenuId::i2cSignals,
                        .title = "I\xB2"
                                 "C Signals Menu"},
                       {{0, choice, &i2cClkSrc, "SCL"},
                        {1, number, LevelOf(i2cClkSrc), label::threshold},
                        {2, choice, &i2cDataSrc, "SDA"},
                        {3, number, LevelOf(i2cDataSrc), label::threshold}});

// Exact opposites, so one of them holds at any time. They share out position 1 of the chip select
// menu.
const cRule framed = IsNot(spiFrame, SpiFrameType::timeout), timed = Is(spiFrame, SpiFrameType::timeout);

// Each line has a menu of its own for its source and threshold, so this one mostly leads on to
// others. Only the summary is switched here.
const cMenu spiSignals({.id = menus::spiSignals, .title = "SPI Signals Menu"},
                       {{0, submenu, menus::spiClock, label::clock},
                        {1, submenu, menus::spiMosi, "MOSI"},
                        {2, submenu, menus::spiMiso, "MISO"},
                        {3, submenu, menus::spiSelect, "CS"},
                        {4, onOff, &spiSummaryEnable, "Summary"}});
// LevelOf gets the control for the source and not a level, so the threshold belongs to the source
// that is selected at the time. The other signal menus do the same.
const cMenu spiClock({.id = menus::spiClock, .title = "SPI Clock Menu"},
                     {{0, choice, &spiClkSrc, label::clock},
                      {1, choice, &spiClkPolarity, label::slope},
                      {2, number, LevelOf(spiClkSrc), label::threshold}});
const cMenu spiMosi({.id = menus::spiMosi, .title = "SPI MOSI Menu"},
                    {{0, choice, &spiMosiSrc, "MOSI"}, {1, number, LevelOf(spiMosiSrc), label::threshold}});
const cMenu spiMiso({.id = menus::spiMiso, .title = "SPI MISO Menu"},
                    {{0, choice, &spiMisoSrc, "MISO"}, {1, number, LevelOf(spiMisoSrc), label::threshold}});
// Framing by a signal needs a source and its threshold. Framing by a timeout needs only the time,
// which takes position 1 and leaves position 2 empty.
const cMenu spiSelect({.id = menus::spiSelect, .title = "SPI CS Menu"},
                      {{0, choice, &spiFrame, "Frame by"},
                       {1, choice, &spiFrameSrc, "CS", &framed},
                       {2, number, LevelOf(spiFrameSrc), label::threshold, &framed},
                       {1, number, &spiTimeout, "Timeout", &timed}});

// A rate of the user's own can be entered only when the list of rates is set to it. UART and ARINC
// 429 have their own enumerations for this, and for ARINC 429 the choice is a429Speed, while
// a429BitRate holds the number.
const cRule ownCanRate = Is(canBitRate, BitRateSelect::user), ownLinRate = Is(linBitRate, BitRateSelect::user),
            ownUartRate = Is(uartBitRate, UartBitRateSelect::user), ownA429Rate = Is(a429Speed, eA429Speed::user);

// Position 3 is empty for a standard rate. The softkeys after it keep their places, so they don't
// move when the user changes the rate.
const cMenu canSignals({.id = eMenuId::canSignals, .title = "CAN Signals Menu"},
                       {{0, choice, &canSrc, label::source},
                        {1, number, LevelOf(canSrc), label::threshold},
                        {2, choice, &canBitRate, label::baudRate},
                        {3, number, &canUserBitRate, label::userBaud, &ownCanRate},
                        {4, choice, &canSampleLocation, label::samplePoint},
                        {5, choice, &canSignal, label::signal}});

// Arranged as for CAN up to the sample point. The last position leads to the settings that find no
// room here.
const cMenu linSignals({.id = menus::linSignals, .title = "LIN Signals Menu"},
                       {{0, choice, &linSrc, label::source},
                        {1, number, LevelOf(linSrc), label::threshold},
                        {2, choice, &linBitRate, label::baudRate},
                        {3, number, &linUserBitRate, label::userBaud, &ownLinRate},
                        {4, choice, &linSampleLocation, label::samplePoint},
                        {5, submenu, menus::linSettings, label::settings}});

const cMenu linSettings({.id = menus::linSettings, .title = "LIN Settings Menu"},
                        {{0, choice, &linStandard, "Standard"},
                         {1, choice, &linSyncBreak, "Sync Break"},
                         {2, onOff, &linParityState, "Show Parity"}});

// FlexRay has no softkey for a rate of the user's own, so position 3 is free for the channel. The
// auto setup here is an action on a control, unlike the one for an event in the trigger menu,
// which calls PressEventSetup.
const cMenu flexRaySignals({.id = menus::flexRaySignals, .title = "FlexRay Signals Menu"},
                           {{0, choice, &frayEventSrc, label::source},
                            {1, number, LevelOf(frayEventSrc), label::threshold},
                            {2, choice, &frayBitRate, label::baudRate},
                            {3, choice, &frayChan, "Channel"},
                            {4, action, &frayAutoSet, label::autoSetup}});

// The two directions have a source and a threshold each, so they can be on different inputs with
// different levels.
const cMenu uartSignals({.id = menus::uartSignals, .title = "UART/RS232 Signals Menu"},
                        {{0, choice, &uartRxSrc, "Rx"},
                         {1, number, LevelOf(uartRxSrc), label::threshold},
                         {2, choice, &uartTxSrc, "Tx"},
                         {3, number, LevelOf(uartTxSrc), label::threshold}});

// The title is written in two pieces because a hex escape in C++ takes in every hex digit that
// follows. In the titles with "C" the letter would become part of the escape. "S" is no hex digit,
// and the split merely keeps the same form here.
const cMenu i2sSignals({.id = eMenuId::i2sSignals,
                        .title = "I\xB2"
                                 "S Signals Menu"},
                       {{0, choice, &i2sSclkSrc, "SCLK"},
                        {1, number, LevelOf(i2sSclkSrc), label::threshold},
                        {2, choice, &i2sWsSrc, "WS"},
                        {3, number, LevelOf(i2sWsSrc), label::threshold},
                        {4, choice, &i2sSdataSrc, "SDATA"},
                        {5, number, LevelOf(i2sSdataSrc), label::threshold}});

// One source with two thresholds: LevelOf is told which of the two levels is meant. Leaving that
// argument out, as the buses with one threshold do, would not tell the softkeys apart.
const cMenu m1553Signals({.id = menus::m1553Signals, .title = "MIL-STD-1553 Signals Menu"},
                         {{0, choice, &m1553InputLow, label::source},
                          {1, number, LevelOf(m1553InputLow, eTrigLevelSel::upper), label::upper},
                          {2, number, LevelOf(m1553InputLow, eTrigLevelSel::lower), label::lower},
                          {3, action, &m1553AutoSet, label::autoSetup}});

// Has an upper and a lower threshold on one source, like MIL-STD-1553, and in addition the type of
// the signal.
const cMenu a429Signals({.id = menus::a429Signals, .title = "ARINC 429 Signals Menu"},
                        {{0, choice, &a429Src, label::source},
                         {1, number, LevelOf(a429Src, eTrigLevelSel::upper), label::upper},
                         {2, number, LevelOf(a429Src, eTrigLevelSel::lower), label::lower},
                         {3, choice, &a429SigType, label::signal},
                         {4, action, &a429AutoSet, label::autoSetup}});

// --- Format of the bus

const cMenu spiBus({.id = menus::spiBus, .title = "SPI Bus Menu"},
                   {{0, number, &serialDecodeWordSize, "Word Size"}, {1, choice, &spiBitOrder, label::bitOrder}});

// All six positions are taken, with the user's rate on 3 when it applies. Bit order, base, framing
// and the counters are therefore in the settings menu behind the last softkey.
const cMenu uartBus({.id = menus::uartBus, .title = "UART/RS232 Bus Menu"},
                    {{0, number, &uartDataLength, label::bits},
                     {1, choice, &uartParity, "Parity"},
                     {2, choice, &uartBitRate, label::baudRate},
                     {3, number, &uartUserBitRate, label::userBaud, &ownUartRate},
                     {4, choice, &uartPolarity, label::polarity},
                     {5, submenu, menus::uartSettings, label::settings}});

std::string FramingText(const cCtrl&) {
    // A negative value stands for no framing, so 0 remains a character that can be framed by. It
    // is written in the base of the bus, which is why the softkey names uartBase as a further
    // read.
    return uartFrameId < 0 ? MenuText(text::off) : CharacterText(uartFrameId, uartBase);
}

// The summary asks for the selected bus each time it is called, so it follows when another bus is
// selected. The reset needs no rule for the protocol, unlike the ones in the serial decode menu,
// since this menu is about UART alone.
const cMenu uartSettings({.id = menus::uartSettings,
                          .title = "UART/RS232 Settings Menu",
                          .summary = [] { return UartCounts(int(serialBusSel.Get())); },
                          .summaryReads = {&serialDecodeMasterState, &serialDecodeState},
                          .summaryCounts = true},
                         {{0, choice, &uartBitOrder, label::bitOrder},
                          {1, choice, &uartBase, label::base},
                          As(FramingText, {2, number, &uartFrameId, "Framing"}, {&uartBase}),
                          {3, action, &uartCountReset, reset, nullptr, counters}});

// The sent and the received word have separate sizes: "Word Size" sets the first and "Receiver"
// the second.
const cMenu i2sBus({.id = menus::i2sBus,
                    .title = "I\xB2"
                             "S Bus Menu"},
                   {{0, number, &i2sTxWordSize, "Word Size"},
                    {1, number, &i2sRxWordSize, "Receiver"},
                    {2, choice, &i2sDataAlign, "Alignment"},
                    {3, choice, &i2sWsPolarity, "WS Low"},
                    {4, choice, &i2sSclkPolarity, "SCLK Slope"},
                    {5, choice, &i2sDecodeBase, label::base}});

// The rate on position 3 comes and goes with the speed on position 2, and the reset after it stays
// where it is. As for UART, the counts in the summary are those of the bus selected at the moment
// of the call.
const cMenu a429Bus({.id = menus::a429Bus,
                     .title = "ARINC 429 Bus Menu",
                     .summary = [] { return A429Counts(int(serialBusSel.Get())); },
                     .summaryReads = {&serialDecodeMasterState, &serialDecodeState},
                     .summaryCounts = true},
                    {{0, choice, &a429Format, "Word Format"},
                     {1, choice, &a429Base, label::base},
                     {2, choice, &a429Speed, label::baudRate},
                     {3, number, &a429BitRate, label::userBaud, &ownA429Rate},
                     {4, action, &a429CountReset, reset, nullptr, counters}});

// --- Trigger on what a bus carries

using enum eCompared;

// These rules look at the trigger conditions, where those of the same names in the search menus
// look at the search. The protocol is part of each, because Compares sees only the setting of one
// protocol and would hold just as well while the bus carries another.
const cRule i2cAddress = All(&i2c, Compares(i2cTrig, address)), i2cWithData = All(&i2c, Compares(i2cTrig, data)),
            i2cTwoData = All(&i2c, Compares(i2cTrig, secondByte)),
            i2cQualified = All(&i2c, Compares(i2cTrig, qualifier));

// The lengths of MOSI and MISO data are separate settings on the same position. The trigger type
// is one of the two, so this rule and the next never hold together.
const cRule mosiData = All(&spi, Is(spiTrigger, eSpiTrigOrSearchType::mosi));
const cRule misoData = All(&spi, Is(spiTrigger, eSpiTrigOrSearchType::miso));

// The number of bytes goes with the data, while the softkey for the bits goes with the id. For
// LIN, below, the bits go with the data.
const cRule canWithId = All(&can, Compares(canTrig, address)), canWithData = All(&can, Compares(canTrig, data));
const cRule linWithId = All(&lin, Compares(linTrig, address)), linWithData = All(&lin, Compares(linTrig, data));

// A frame is recognised by the part that the condition compares, an error or an event by the
// condition itself. The three share position 1 of the menu, so no condition may fulfil two of
// them.
const cRule flexRayFrame = All(&flexRay, Compares(frayTrig, address));
const cRule flexRayError = All(&flexRay, Is(frayTrig, eFrayTrigger::error));
const cRule flexRayEvent = All(&flexRay, Is(frayTrig, eFrayTrigger::event));
// Builds on flexRayEvent, so the type of the event counts only while the trigger is on an event at
// all. Of the events, this is the one for which the menu asks for a frame id.
const cRule flexRayByteStart = All(&flexRayEvent, Is(frayEvent, eFrayEvent::bss));

// Data brings qualifier, value and base, and a burst brings its count and the idle time. The
// softkeys of the two have different positions.
const cRule uartByData = All(&uart, Compares(uartTrig, data)), uartBurst = All(&uart, Compares(uartTrig, burst));
// For the menus of bit patterns. The lengths of SPI data use label::bits, which reads "#Bits".
constexpr tMenuText bits{"Bits"};

const cRule m1553Address = All(&m1553, Compares(m1553Trigger, address)),
            m1553Bits = All(&m1553, Compares(m1553Trigger, data));
// The lowest label of a range has the position of the single label, and the highest has that of
// the bits. A condition that compares a range must therefore compare neither of the others.
const cRule a429ByLabel = All(&a429, Compares(a429Trigger, address)),
            a429Bits = All(&a429, Compares(a429Trigger, data)), a429ByRange = All(&a429, Compares(a429Trigger, range));

std::string BurstText(const cCtrl&) {
    // Only 0 has a text of its own here, "off". For other counts the string is empty.
    return uartBurstCnt == 0 ? MenuText(text::off) : std::string();
}
std::string UartTriggerData(const cCtrl&) {
    // Uses the base of the trigger, which has its own softkey in the trigger menu, and not
    // uartBase of the bus. The same value can thus be written differently in the decoded data and
    // here.
    return CharacterText(uartData, uartTrigBase);
}

// What the screen shows of the event, and what it was set up to.
void PressEventSetup(const Binding&) {
    // If this event has no setup to make, the user is told to choose another one, and nothing is
    // set.
    if (frayEventChg != eState::on) return hooks::showMessage({eMessage::chooseOtherEvent});
    frayEventConfig.Set();
    // Must stand between the setting above and the message below: the message reads level, delay
    // and holdoff back from their controls, and would otherwise tell values from before the setup.
    ResolveChanges(true);
    constexpr double reference = -0.3;
    // The source may have no trigger level, in which case the pointer is null. The message then
    // gets an empty text in that place, so the texts after it keep their order.
    const cF64Ctrl* const level = TrigLevelOf(frayEventSrc);
    // The texts go by position: event, level, delay, reference and holdoff. The reference is the
    // constant -0.3 V from above and isn't read from a control, so it has to be kept in step by
    // hand with what the setup does.
    hooks::showMessage(
        {.id = eMessage::eventSetup,
         .texts = {frayEvent.FormatValue(), level ? level->FormatValue(readoutText, 3) : std::string(),
                   mainDelay.FormatValue(readoutText, 4), FormatNumber(reference, 0.001, 3, readoutText, volts),
                   trigHoldoff.FormatValue(readoutText, 5)}});
}

// One table for nine protocols. Position 0 has the condition of each, and the protocol rules let
// one of them through. An I²C condition that compares address and one data byte, without a
// qualifier, fills positions 0, 1 and 3. The numbers given to AllOr differ because the settings
// do: for the cycle base 0 is a usable value, so -1 takes that role, while the repetition starts
// at 1. For I²S, channel and word are there under any condition, unlike in the search menu.
const cMenu serialTrigger({.id = menus::serialTrigger, .title = "Serial Trigger Menu", .fallback = eMenuId::trigger},
                          {{0, choice, &i2cTrig, label::when, &i2c},
                           As(I2cAddress, {1, number, &i2cAddr, label::address, &i2cAddress}),
                           {2, choice, &i2cDataQual, label::qualifier, &i2cQualified},
                           As(HexOrAny<2>, {3, number, &i2cData, label::data, &i2cWithData}),
                           As(HexOrAny<2>, {4, number, &i2cData2, "Data2", &i2cTwoData}),

                           {0, choice, &spiTrigger, label::when, &spi},
                           {1, number, &spiMosiDataLength, label::bits, &mosiData},
                           {1, number, &spiMisoDataLength, label::bits, &misoData},
                           {2, submenu, eMenuId::spiBits, bits, &spi},

                           {0, choice, &canTrig, label::when, &can},
                           {1, choice, &canAddrMode, "ID", &canWithId},
                           {2, number, &canDataBytes, "#Bytes", &canWithData},
                           {3, submenu, eMenuId::canBits, bits, &canWithId},

                           {0, choice, &linTrig, label::when, &lin},
                           As(HexOrAny<2>, {1, number, &linFrameId, label::frameId, &linWithId}),
                           {2, number, &linDataBytes, "#Bytes", &linWithData},
                           {3, submenu, eMenuId::linBits, bits, &linWithData},

                           {0, choice, &frayTrig, label::when, &flexRay},
                           {1, choice, &frayFrameType, "Frames", &flexRayFrame},
                           As(AllOr<0>, {2, number, &fraySlotId, label::frameId, &flexRayFrame}),
                           As(AllOr<1>, {3, number, &frayCycleCntRep, "Cyc Ct Rep", &flexRayFrame}),
                           As(AllOr<-1>, {4, number, &frayCycleCntBase, "Cyc Ct Bas", &flexRayFrame}),
                           {1, choice, &frayError, "Error", &flexRayError},
                           {1, choice, &frayEvent, "Event", &flexRayEvent},
                           As(AllOr<0>, {2, number, &frayEventBssSlotHigh, label::frameId, &flexRayByteStart}),
                           {3, action, PressEventSetup, label::autoSetup, &flexRayEvent, "for Event"},

                           {0, choice, &uartTrig, label::when, &uart},
                           {1, choice, &uartDataQual, label::qualifier, &uartByData},
                           As(UartTriggerData, {2, number, &uartData, label::data, &uartByData}, {&uartTrigBase}),
                           {3, choice, &uartTrigBase, label::base, &uartByData},
                           As(BurstText, {4, number, &uartBurstCnt, "Burst", &uartBurst}),
                           {5, number, &uartIdleTime, "Idle", &uartBurst},

                           {0, choice, &i2sTrig, label::when, &i2s},
                           {1, choice, &i2sAudioChan, "Channel", &i2s},
                           {2, submenu, eMenuId::i2sBits, "Word", &i2s},

                           {0, choice, &m1553Trigger, label::when, &m1553},
                           As(HexOrAny<2>, {1, number, &m1553Rta, "RTA", &m1553Address}),
                           PlaceSoftkey(2, m1553BitDataSel, "Bit", &m1553Bits),
                           {3, choice, &m1553BitDataValue, "Value", &m1553Bits},
                           AllBitsSoftkey(4, bits, &m1553Bits),

                           {0, choice, &a429Trigger, label::when, &a429},
                           As(A429Label, {1, number, &a429Label, label::label, &a429ByLabel}),
                           {2, submenu, eMenuId::a429Bits, bits, &a429Bits},
                           As(A429Label, {1, number, &a429LabelMin, "Lowest Label", &a429ByRange}),
                           As(A429Label, {2, number, &a429LabelMax, "Highest Label", &a429ByRange})});

}  // namespace
}  // namespace orvista
