#pragma once

// The microcontroller of a smart probe or of the current-probe module: registers over I2C, errors, and its firmware.

#include <cstdint>
#include <span>
#include <string>

#include "registers/probe_devices.h"

namespace orvista {

class cProbeController {
public:
    struct tType {
        const char* name;  // in traces: "LCAP"
        const char* firmware;
        std::uint8_t failureBits;
    };
    cProbeController(int channel, const tType& type) : mChannel(channel), mType(type) {}

    int Channel() const { return mChannel; }
    bool Read(std::uint8_t first, std::span<std::uint8_t> values) const;
    bool Write(std::uint8_t first, std::span<const std::uint8_t> values) const;
    bool Write(std::uint8_t reg, std::uint8_t value) const { return Write(reg, {&value, 1}); }
    bool ReadMemory(std::uint16_t place, std::span<std::uint8_t> values) const;

    int ErrorCheck() const;  // 0 nothing, 1 a failure, 2 it can't be read or written

    struct tVersion {
        int major = 0, minor = 0;
        auto operator<=>(const tVersion&) const = default;
    };
    // It needs firmware when the instrument has a newer one, or when it has lost its own.
    enum class eState : std::uint8_t { works, needsFirmware, fails };
    eState State() const;
    bool BringUpToDate() const;  // takes seconds

private:
    struct tFirmware {
        std::string data;
        tVersion version;
    };
    bool ReadFile(tFirmware& firmware) const;
    bool UpgradeFirmware(const tFirmware& firmware) const;
    bool EnterBootLoader() const;
    bool WriteFirmware(const std::string& data) const;
    bool Acknowledges(std::uint8_t reg) const;
    bool ReadVersion(std::uint8_t reg, tVersion& version) const;

    int mChannel;
    const tType& mType;
};

}  // namespace orvista
