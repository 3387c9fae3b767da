/*
 * Holds the table of serial protocols and answers questions from it: which row a mode or a bus
 * has, how many screen rows a bus takes and which channels it listens to. The mode of a bus leads
 * to its row, and the row's lines lead to the source settings. The same table yields the list of
 * settings by which buses find their signals, so a new row extends that list too.
 */
#include "settings/serial/protocols.h"

#include <algorithm>

#include "settings/serial/serial_controls.h"

namespace orvista::ctrl {

namespace {

// An empty name for other frame types makes tBusLine::IsUsed false, so spiFrameSrc then doesn't
// count as a source, even if a channel is set.
const char* SelectName(int bus) {
    const SpiFrameType frame = spiFrame.Get(bus);
    return frame == SpiFrameType::notChipSelect ? "~CS" : frame == SpiFrameType::chipSelect ? "CS" : "";
}

const char* NameOf(SerialSignal signal) {
    // Indexed by the enumerator's value: the order must follow SerialSignal, and a new signal
    // needs a name here.
    constexpr const char* names[] = {"CAN_H", "CAN_L", "RX", "TX", "CAN_L-H", "CAN_H-L", "LIN"};
    return names[int(signal)];
}
const char* CanName(int bus) {
    return NameOf(canSignal.Get(bus));
}
const char* LinName(int bus) {
    return NameOf(linSignal.Get(bus));
}

// clang-format off
using enum eBusDecoder;

// The row for off must stay first, because ProtocolOf falls back on it.
const tProtocol protocols[] = {
    {eSerialDecodeMode::off, "", "SBUS", 0, 0, none, false, {}},
    {eSerialDecodeMode::i2c, "I2C", "I2C", '\'', 1, shared, false, {{&i2cClkSrc, "SCL"}, {&i2cDataSrc, "SDA"}}},
    {eSerialDecodeMode::spi, "SPI", "MISO|MOSI", '(', 3, shared, false,
     {{&spiClkSrc, "CLK"}, {&spiMosiSrc, "MOSI"}, {&spiMisoSrc, "MISO"}, {&spiFrameSrc, "", SelectName, &spiFrame}}},
    {eSerialDecodeMode::can, "CAN", "CAN", ')', 1, shared, false, {{&canSrc, "", CanName, &canSignal}}},
    {eSerialDecodeMode::lin, "LIN", "LIN", '+', 1, own, false, {{&linSrc, "", LinName, &linSignal}}},
    {eSerialDecodeMode::flexRay, "FlexRay", "FLEX", ',', 1, ownChannel, false, {{&frayEventSrc, "Flex"}}},
    {eSerialDecodeMode::uart, "UART", "TX|RX", '-', 2, own, false, {{&uartRxSrc, "RX"}, {&uartTxSrc, "TX"}}},
    {eSerialDecodeMode::i2s, "I2S", "I2S", '.', 2, own, false,
     {{&i2sSclkSrc, "SCLK"}, {&i2sWsSrc, "WS"}, {&i2sSdataSrc, "SDATA"}}},
    {eSerialDecodeMode::m1553, "1553", "1553", '/', 1, ownChannel, true, {{&m1553InputLow, "1553_"}}},
    {eSerialDecodeMode::a429, "429", "429", 169, 1, ownChannel, true, {{&a429Src, "429_"}}},
};
// clang-format on

cCtrlList::tSettings SettingsOfSignals() {
    cCtrlList::tSettings settings{&serialDecodeMasterState, &serialDecodeState, &serialDecodeMode};
    for (const tProtocol& protocol : protocols) {
        for (const tBusLine& line : protocol.lines) {
            settings.push_back(line.source);
            // Changing such a setting can rename a line or take it out of use, so it belongs to
            // the list as much as the source.
            if (line.namedBy) settings.push_back(line.namedBy);
        }
    }
    return settings;
}

}  // namespace

std::span<const tProtocol> Protocols() {
    return protocols;
}
const tProtocol& ProtocolOf(eSerialDecodeMode mode) {
    const auto* const found = std::ranges::find(protocols, mode, &tProtocol::mode);
    // A mode without a row is treated as off: no lines and 0 rows.
    return found == std::end(protocols) ? protocols[0] : *found;
}
const tProtocol& ProtocolOf(int bus) {
    return ProtocolOf(serialDecodeMode.Get(bus));
}

int DecodeRowCount(int bus) {
    // Both the master switch and the bus's own must be on. A UART bus then takes 2 rows, one that
    // is off 0.
    return serialDecodeMasterState && serialDecodeState.Get(bus) == eState::on ? ProtocolOf(bus).rows : 0;
}

void AddBusSources(cSourceSet& sources, int bus) {
    // Doesn't ask whether decoding is on: a bus counts its sources by its mode alone.
    for (const tBusLine& line : ProtocolOf(bus).lines)
        if (line.IsUsed(bus)) sources.Add(line.source->Get(bus));
}

cCtrlList busSignals(SettingsOfSignals);

}  // namespace orvista::ctrl
