// Serial buses: which one, its signals, its settings, and what of it triggers. All softkeys work on the selected bus.

#include "settings/display/display_controls.h"
#include "settings/serial/serial_controls.h"
#include "settings/trigger/trigger_controls.h"
#include "settings/ui/ui_controls.h"
#include "ui/menus/digits.h"
#include "ui/menus/menu_numbers.h"
#include "ui/menus/menu_table.h"
#include "ui/menus/menu_words.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rules;
using enum eSoftkey;

const cRule i2c = Is(serialDecodeMode, eSerialDecodeMode::i2c), spi = Is(serialDecodeMode, eSerialDecodeMode::spi),
            can = Is(serialDecodeMode, eSerialDecodeMode::can), lin = Is(serialDecodeMode, eSerialDecodeMode::lin),
            flexRay = Is(serialDecodeMode, eSerialDecodeMode::flexRay),
            uart = Is(serialDecodeMode, eSerialDecodeMode::uart), i2s = Is(serialDecodeMode, eSerialDecodeMode::i2s),
            m1553 = Is(serialDecodeMode, eSerialDecodeMode::m1553),
            a429 = Is(serialDecodeMode, eSerialDecodeMode::a429);

const cMenu serial({.id = eMenuId::serialDecode, .title = "Serial Decode Menu", .rule = &notYet},
                   {{0, choice, &serialBusSel, "Serial"},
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
                    {3, choice, &m1553Base, label::base, &m1553},
                    {3, submenu, menus::a429Bus, label::busConfig, &a429},
                    {4, onOff, &serialDecodeState, "Decode"},
                    {5, choice, &listerDisplay, "Lister"}});

// --- Signals

const cMenu i2cSignals({.id = eMenuId::i2cSignals,
                        .title = "I\xB2"
                                 "C Signals Menu"},
                       {{0, choice, &i2cClkSrc, "SCL"},
                        {1, number, LevelOf(i2cClkSrc), label::threshold},
                        {2, choice, &i2cDataSrc, "SDA"},
                        {3, number, LevelOf(i2cDataSrc), label::threshold}});

const cRule framed = IsNot(spiFrame, SpiFrameType::timeout), timed = Is(spiFrame, SpiFrameType::timeout);

const cMenu spiSignals({.id = menus::spiSignals, .title = "SPI Signals Menu"},
                       {{0, choice, &spiClkSrc, label::clock},
                        {1, choice, &spiClkPolarity, label::slope},
                        {2, choice, &spiMosiSrc, "MOSI"},
                        {3, choice, &spiMisoSrc, "MISO"},
                        {4, choice, &spiFrame, "Frame by"},
                        {5, choice, &spiFrameSrc, "CS", &framed},
                        {5, number, &spiTimeout, "Timeout", &timed}});

const cRule ownCanRate = Is(canBitRate, BitRateSelect::user), ownLinRate = Is(linBitRate, BitRateSelect::user),
            ownUartRate = Is(uartBitRate, UartBitRateSelect::user), ownA429Rate = Is(a429Speed, eA429Speed::user);

const cMenu canSignals({.id = eMenuId::canSignals, .title = "CAN Signals Menu"},
                       {{0, choice, &canSrc, label::source},
                        {1, number, LevelOf(canSrc), label::threshold},
                        {2, choice, &canBitRate, label::baudRate},
                        {3, number, &canUserBitRate, label::userBaud, &ownCanRate},
                        {4, choice, &canSampleLocation, label::samplePoint},
                        {5, choice, &canSignal, label::signal}});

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

const cMenu flexRaySignals({.id = menus::flexRaySignals, .title = "FlexRay Signals Menu"},
                           {{0, choice, &frayEventSrc, label::source},
                            {1, number, LevelOf(frayEventSrc), label::threshold},
                            {2, choice, &frayBitRate, label::baudRate},
                            {3, choice, &frayChan, "Channel"},
                            {4, action, &frayAutoSet, label::autoSetup}});

const cMenu uartSignals({.id = menus::uartSignals, .title = "UART/RS232 Signals Menu"},
                        {{0, choice, &uartRxSrc, "Rx"},
                         {1, number, LevelOf(uartRxSrc), label::threshold},
                         {2, choice, &uartTxSrc, "Tx"},
                         {3, number, LevelOf(uartTxSrc), label::threshold}});

const cMenu i2sSignals({.id = eMenuId::i2sSignals,
                        .title = "I\xB2"
                                 "S Signals Menu"},
                       {{0, choice, &i2sSclkSrc, "SCLK"},
                        {1, choice, &i2sSclkPolarity, label::slope},
                        {2, choice, &i2sWsSrc, "WS"},
                        {3, choice, &i2sSdataSrc, "SDATA"}});

const cMenu m1553Signals({.id = menus::m1553Signals, .title = "MIL-STD-1553 Signals Menu"},
                         {{0, choice, &m1553InputLow, label::source}, {1, action, &m1553AutoSet, label::autoSetup}});

const cMenu a429Signals({.id = menus::a429Signals, .title = "ARINC 429 Signals Menu"},
                        {{0, choice, &a429Src, label::source},
                         {1, choice, &a429Speed, label::baudRate},
                         {2, number, &a429BitRate, label::userBaud, &ownA429Rate},
                         {3, choice, &a429SigType, label::signal},
                         {4, action, &a429AutoSet, label::autoSetup}});

// --- Format of the bus

const cMenu spiBus({.id = menus::spiBus, .title = "SPI Bus Menu"},
                   {{0, number, &serialDecodeWordSize, "Word Size"}, {1, choice, &spiBitOrder, label::bitOrder}});

const cMenu uartBus({.id = menus::uartBus, .title = "UART/RS232 Bus Menu"},
                    {{0, number, &uartDataLength, label::bits},
                     {1, choice, &uartParity, "Parity"},
                     {2, choice, &uartBitRate, label::baudRate},
                     {3, number, &uartUserBitRate, label::userBaud, &ownUartRate},
                     {4, choice, &uartPolarity, label::polarity},
                     {5, submenu, menus::uartSettings, label::settings}});

const cMenu uartSettings({.id = menus::uartSettings, .title = "UART/RS232 Settings Menu"},
                         {{0, choice, &uartBitOrder, label::bitOrder}, {1, choice, &uartBase, label::base}});

const cMenu i2sBus({.id = menus::i2sBus,
                    .title = "I\xB2"
                             "S Bus Menu"},
                   {{0, number, &i2sTxWordSize, "Word Size"},
                    {1, number, &i2sRxWordSize, "Receiver"},
                    {2, choice, &i2sDataAlign, "Alignment"},
                    {3, choice, &i2sWsPolarity, "WS Low"},
                    {4, choice, &i2sDecodeBase, label::base}});

const cMenu a429Bus({.id = menus::a429Bus, .title = "ARINC 429 Bus Menu"},
                    {{0, choice, &a429Format, "Word Format"}, {1, choice, &a429Base, label::base}});

// --- Trigger on what a bus carries

const cRule awaitsData = IsOneOf(uartTrig, {UartTrigger::rxData, UartTrigger::rxData1, UartTrigger::rxData0,
                                            UartTrigger::txData, UartTrigger::txData1, UartTrigger::txData0});
const cRule uartByData = All(&uart, &awaitsData);
const cRule m1553Bits = All(&m1553, Is(m1553Trigger, eM1553Trigger::rtaAndBits)),
            a429Bits = All(&a429, Is(a429Trigger, eA429Trigger::labelAndBits));
constexpr tMenuText bits{"Bits"};

const cMenu serialTrigger({.id = menus::serialTrigger, .title = "Serial Trigger Menu", .fallback = eMenuId::trigger},
                          {{0, choice, &i2cTrig, label::when, &i2c},
                           {1, number, &i2cAddr, label::address, &i2c},
                           {2, choice, &i2cDataQual, label::qualifier, &i2c},
                           {3, number, &i2cData, label::data, &i2c},
                           {4, number, &i2cData2, "Data2", &i2c},
                           {0, choice, &spiTrigger, label::when, &spi},
                           {1, number, &spiMosiDataLength, label::bits, &spi},
                           {2, submenu, eMenuId::spiBits, bits, &spi},
                           {0, choice, &canTrig, label::when, &can},
                           {1, choice, &canAddrMode, "ID", &can},
                           {2, number, &canDataBytes, "#Bytes", &can},
                           {3, submenu, eMenuId::canBits, bits, &can},
                           {0, choice, &linTrig, label::when, &lin},
                           {1, number, &linFrameId, label::frameId, &lin},
                           {2, number, &linDataBytes, "#Bytes", &lin},
                           {3, submenu, eMenuId::linBits, bits, &lin},
                           {0, choice, &frayTrig, label::when, &flexRay},
                           {1, choice, &frayFrameType, "Frames", &flexRay},
                           {2, number, &fraySlotId, label::frameId, &flexRay},
                           {3, number, &frayCycleCntBase, "Cyc Ct Bas", &flexRay},
                           {4, number, &frayCycleCntRep, "Cyc Ct Rep", &flexRay},
                           {5, choice, &frayError, "Error", &flexRay},
                           {0, choice, &uartTrig, label::when, &uart},
                           {1, choice, &uartDataQual, label::qualifier, &uartByData},
                           {2, number, &uartData, label::data, &uartByData},
                           {3, number, &uartBurstCnt, "Burst", &uart},
                           {4, number, &uartIdleTime, "Idle", &uart},
                           {0, choice, &i2sTrig, label::when, &i2s},
                           {1, choice, &i2sAudioChan, "Channel", &i2s},
                           {2, submenu, eMenuId::i2sBits, "Word", &i2s},
                           {0, choice, &m1553Trigger, label::when, &m1553},
                           {1, number, &m1553Rta, "RTA", &m1553},
                           PlaceSoftkey(2, m1553BitDataSel, "Bit", &m1553Bits),
                           {3, choice, &m1553BitDataValue, "Value", &m1553Bits},
                           AllBitsSoftkey(4, bits, &m1553Bits),
                           {0, choice, &a429Trigger, label::when, &a429},
                           {1, number, &a429Label, label::label, &a429},
                           {2, submenu, eMenuId::a429Bits, bits, &a429Bits}});

}  // namespace
}  // namespace orvista
