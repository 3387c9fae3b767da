#pragma once

// What the files of the FPGA's decoders share. Each protocol has one, with its class and a row:
//
//     const cFpgaDecoders row({{eSerialDecodeMode::uart, {2, MakeBy<cPellinFpgaUartSerialDecode>}}});

#include <initializer_list>
#include <memory>

#include "controls/rows_for.h"
#include "hardware/chips/asic_interface.h"
#include "hardware/serial/fpga_serial_decoders.h"
#include "hardware/serial/serial_routing.h"
#include "hardware/trigger/trigger_driver.h"

namespace orvista {

struct tFpgaDecoder {
    int count;
    std::unique_ptr<cPellinFpgaSerialDecode> (*make)(int instance);
};
using cFpgaDecoders = cRowsFor<eSerialDecodeMode, tFpgaDecoder>;

template <class Decoder>
std::unique_ptr<cPellinFpgaSerialDecode> MakeBy(int instance) {
    return std::make_unique<Decoder>(instance);
}

inline std::uint32_t Word(int value) {
    return static_cast<std::uint32_t>(value);
}

void TurnLine(int line, bool inverted);
// Gives the line. A signal that the bus doesn't have rests as if it were there.
std::uint32_t ConnectLine(const tBusSignal& signal, bool inverted, int comparator = ownComparator);

tTrigSetup OwnTrigger(eTrigMode mode);  // of the ASIC, in place of the decoder's
void StartPattern(std::uint32_t decoder, int bits, const reg::BitPattern& pattern, std::uint32_t options = 0);

// Each of a group's three event counters has a source.
void CountEvents(int bus, std::uint32_t source, std::initializer_list<int> counters);

}  // namespace orvista
