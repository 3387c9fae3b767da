#pragma once

// The probe contacts of the channels, which the keyboard's controller reads: a resistor that tells the kind of probe,
// and the I2C bus of those that have more to tell.

#include <array>
#include <atomic>
#include <cstdint>
#include <functional>
#include <span>

#include "registers/probe_devices.h"

namespace orvista {

class cProbes {
public:
    // Before the link starts. `probeChanged` is called on the link's thread, which must not ask the keyboard anything.
    void HandleMessages(std::function<void(int channel)> probeChanged);

    // The code of the contact: the last one that was told, or a new one. An open contact also where there is none.
    std::uint16_t GetProbeSense(int channel, bool refresh = false);
    std::uint8_t GetProbeAdaptorState(int channel, bool refresh = false);

    bool ReadEeprom(int channel, std::span<std::uint8_t, reg::probe::memorySize> memory, std::uint8_t device);
    bool ResetProbeIf(int channel);

private:
    static constexpr int channels = 4;
    static constexpr std::uint16_t unread = 0xFFFF;

    bool HasContacts(int channel) const;
    void OnProbeSenseMsg(std::span<const std::uint8_t> payload);
    void OnAdaptorStateMsg(std::span<const std::uint8_t> payload);

    std::function<void(int)> mProbeChanged;
    std::array<std::atomic<std::uint16_t>, channels> mSense{unread, unread, unread, unread};
    std::array<std::atomic<std::uint8_t>, channels> mAdaptor{};
    std::atomic<int> mSenseAsked = -1, mAdaptorAsked = -1;  // the channel that an answer is awaited for
};

cProbes& Probes();

}  // namespace orvista
