#pragma once

// The decoders of the front-end FPGA: two each for LIN, FlexRay, UART, MIL-STD-1553 and ARINC 429, and one for I2S.
// Their triggers reach the ASIC by its miscellaneous input.

#include <cstdint>
#include <memory>
#include <span>

#include "hardware/chips/fpga.h"
#include "hardware/serial/serial_decoder.h"
#include "registers/serial_decoders.h"
#include "registers/trigger_network.h"

namespace orvista {

void StartFpgaDecoders();  // no bus has one

class cPellinFpgaSerialDecode : public cHoskarSerialBase {
public:
    std::string GetName() const override;
    void SetDisabled() override { SetDisabled(true); }
    int Configure(const tSerialBusConfig& config, int bus, eBusLine line) override;
    std::string Summary() const override;
    std::string Registers() const override;

protected:
    // A field of a control register, as the status page names it.
    struct tFieldText {
        const char* label;
        reg::Field<> field;
    };
    struct tSection {
        const char* title;
        reg::Fpga control;
        std::span<const tFieldText> fields;
    };
    struct tPlace {
        const char* name;
        reg::eFpgaDecoder decoder;
        reg::Fpga control;
        std::uint32_t disabled;  // a bit in it
    };
    cPellinFpgaSerialDecode(int instance, tPlace place);

    // The first writes everything but the control register, for which it gives the word. Events are counted in the
    // bus's group.
    virtual std::uint32_t SetupDecode(const tSerialBusConfig& config, int bus) = 0;
    virtual void SetupTrigger(const tSerialBusConfig& config) = 0;
    virtual std::vector<reg::Fpga> RegisterList() const = 0;
    virtual std::vector<tSection> Sections() const = 0;

    int Instance() const { return mInstance; }
    // Of two places the one that belongs to this instance.
    template <class T>
    T Own(T first, T second) const {
        return mInstance == 0 ? first : second;
    }

private:
    void SetDisabled(bool disabled);

    int mInstance;
    tPlace mPlace;
};

// Null for a protocol or instance that the FPGA doesn't decode.
std::unique_ptr<cPellinFpgaSerialDecode> MakeFpgaDecoder(eSerialDecodeMode protocol, int instance);

// The FPGA's own trigger on SPI, for instruments with one ASIC. It has the first input lines for itself.
constexpr int fpgaSpiLines = 4;
void SetupFpgaSpiTrigger(const tSpiBus& bus);

// Each of the two first buses has a group of three counters.
struct tEventCounts {
    std::uint32_t first, second, third;
};
tEventCounts ReadEventCounters(int bus);
void ResetEventCounter(int bus);

std::string FpgaSerialPage();

}  // namespace orvista
