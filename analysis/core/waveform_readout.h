#pragma once

// A source's record for a remote client or a file: codes that one increment and one origin turn into volts, whatever
// format the record has and whether the channel is inverted. With the signal path halted.
//
//     tDataReadout readout{.source = eChanId::ch1, .points = 1000};
//     if (PrepareDataReadout(readout)) data = ReadReadoutData(readout, 0, readout.points);

#include <cstddef>
#include <cstdint>
#include <vector>

#include "hardware/records/waveform_buffers.h"

namespace orvista {

enum class ePointsMode {
    normal,   // the record that the window shows and measures
    maximum,  // the one in acquisition memory when more points are wanted than the window's record has, and that one
              // isn't an average
    raw       // always that one, unless it is an average in equivalent time
};

enum class eReadoutFormat {
    none,
    codes8,   // a byte a value, 128 in the middle; 0 where there is no sample
    codes16,  // 16 bits, 32768 in the middle; 0 where there is no sample
    levels8,  // a pod: a bit for each channel
    levels16  // a bus: its member channels, from bit 0 up
};
constexpr std::size_t BytesPerValue(eReadoutFormat format) {
    return format == eReadoutFormat::codes16 || format == eReadoutFormat::levels16 ? 2 : 1;
}
constexpr bool IsDigital(eReadoutFormat format) {
    return format == eReadoutFormat::levels8 || format == eReadoutFormat::levels16;
}

struct tDataReadout {
    // What is asked for. A pod is asked for by its first channel.
    eChanId source = eChanId::ch1;
    eWindow window = eWindow::main;  // zoom: falls back to the main window's record
    ePointsMode mode = ePointsMode::normal;
    int points = 0;         // at most so many, 0: all. The answer tells how many there are
    bool extremes = false;  // minimum and maximum of each point, where peak detect has found them
    std::uint16_t busMembers = 0xFFFF;
    int decimation = 1;  // at least; the answer tells of how many points one is sent

    // What there is.
    eReadoutFormat format = eReadoutFormat::none;
    int valuesPerPoint = 1;
    eAcqMode acquisition = eAcqMode::normal;
    int averages = 1;
    double xIncrement = 0;
    double xOrigin = 0;
    double yIncrement = 1;
    double yOrigin = 0;
    int yReference = 0;
    const tWaveBuffer* record = nullptr;

    double Value(int code) const { return (code - yReference) * yIncrement + yOrigin; }
    std::size_t BytesPerPoint() const { return BytesPerValue(format) * static_cast<std::size_t>(valuesPerPoint); }
};

bool PrepareDataReadout(tDataReadout& readout);  // false: there is no data
// In the processor's byte order. Fewer than wanted when the record ends or can't be read. `room` is memory to use
// again.
std::vector<std::byte> ReadReadoutData(const tDataReadout& readout, int first, int count,
                                       std::vector<std::byte> room = {});

}  // namespace orvista
