#pragma once

// What every hardware decoder of a serial bus can do, whether it is the ASIC's or the FPGA's.

#include <string>

#include "hardware/serial/bus_setup.h"

namespace orvista {

// Where in a bit it is read, as a part of it.
constexpr double SampleAt(SampleLocation place) {
    constexpr double places[] = {0.6, 0.625, 0.68, 0.7, 0.75, 0.8, 0.875};
    return places[static_cast<int>(place)];
}

// The first line of a bus or, for MISO of SPI, the second one.
enum class eBusLine : std::uint8_t { first, second };

class cHoskarSerialBase {
public:
    virtual ~cHoskarSerialBase() = default;

    virtual std::string GetName() const = 0;
    virtual void SetDisabled() = 0;
    // Takes over a bus that decodes or triggers. Gives the number of the ASIC's bus on which its words come, or what
    // tDecoderOutput has in place of one.
    virtual int Configure(const tSerialBusConfig& config, int bus, eBusLine line) = 0;

    // For the status page: what its settings mean, then its registers.
    virtual std::string Summary() const = 0;
    virtual std::string Registers() const = 0;
};

}  // namespace orvista
