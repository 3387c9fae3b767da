#pragma once

// The decoders of the acquisition ASICs, each with its trigger: two for I2C, four for SPI and two for CAN in an ASIC.

#include <chrono>
#include <cstdint>
#include <memory>

#include "hardware/serial/serial_decoder.h"
#include "registers/registers.h"
#include "registers/serial_decoders.h"

namespace orvista {

struct tCanCounts;
struct tCanLoad;

class cHoskarSerialDecode : public cHoskarSerialBase {
public:
    std::string GetName() const override;
    void SetDisabled() override;
    int Configure(const tSerialBusConfig& config, int bus, eBusLine line) override;
    std::string Registers() const override;

protected:
    struct tPlace {
        reg::Asic first;  // of its registers
        int registers;
        reg::eBusOutput output;
    };
    cHoskarSerialDecode(int asic, int unit, tPlace place);

    virtual const char* GetProtocolName() const = 0;
    // Programs the decoder; its trigger counts only for a bus that triggers.
    virtual void SetupTrigger(const tSerialBusConfig& config, eBusLine line) = 0;
    virtual bool Triggers(const tSerialBusConfig& config, eBusLine) const { return config.triggers; }

    void Write(int number, std::uint32_t value);
    std::uint32_t Read(int number) const;
    int Unit() const { return mUnit; }
    int Asic() const { return mAsic; }

private:
    int mAsic, mUnit;
    tPlace mPlace;
};

class cHoskarI2cDecode : public cHoskarSerialDecode {
public:
    cHoskarI2cDecode(int asic, int unit);
    std::string Summary() const override;

protected:
    const char* GetProtocolName() const override { return "I2C"; }
    void SetupTrigger(const tSerialBusConfig& config, eBusLine line) override;
};

class cHoskarSpiDecode : public cHoskarSerialDecode {
public:
    cHoskarSpiDecode(int asic, int unit);
    std::string Summary() const override;

protected:
    const char* GetProtocolName() const override { return "SPI"; }
    void SetupTrigger(const tSerialBusConfig& config, eBusLine line) override;
    bool Triggers(const tSerialBusConfig& config, eBusLine line) const override;
};

class cHoskarCanDecode : public cHoskarSerialDecode {
public:
    cHoskarCanDecode(int asic, int unit);
    std::string Summary() const override;

    void ResetCounters();
    tCanCounts ReadCounters() const;
    tCanLoad ReadBusLoad();  // of the last third of a second

protected:
    const char* GetProtocolName() const override { return "CAN"; }
    void SetupTrigger(const tSerialBusConfig& config, eBusLine line) override;

private:
    using tClock = std::chrono::steady_clock;
    reg::Asic Counter(reg::Asic ofFirst) const;

    std::uint32_t mTotal = 0, mIdle = 0;
    tClock::time_point mLoadTaken;
};

// Null for a protocol or unit that the ASICs don't decode.
std::unique_ptr<cHoskarSerialDecode> MakeAsicDecoder(eSerialDecodeMode protocol, int asic, int unit);

// Whether the ASIC's own SPI decoders trigger; where there is only one, the FPGA does.
bool AsicTriggersOnSpi();

}  // namespace orvista
