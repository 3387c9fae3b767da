#pragma once

// Wires the serial buses to the hardware's decoders and triggers, and reads their counters.

#include <array>
#include <atomic>
#include <cstdint>
#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

#include "hardware/serial/serial_decoder.h"

namespace orvista {

// Of a bus with another protocol, or without a decoder, all counts are 0.
struct tCanCounts {
    std::uint32_t frames = 0, overloads = 0, errors = 0;
};
struct tCanLoad {
    std::uint32_t total = 0, idle = 0;  // in bit times
};
struct tUartCounts {
    std::uint32_t received = 0, sent = 0, errors = 0;
};
struct tFlexRayCounts {
    std::uint32_t frames = 0, nullFrames = 0, syncFrames = 0;
};
struct tA429Counts {
    std::uint32_t words = 0, errors = 0;
};

class cPellinSerialMgr {
public:
    void Init();  // once the ASICs answer

    // For the settings, with the signal path halted: programs decoders, triggers and inputs for all buses. In serial
    // trigger modes it comes after the trigger driver.
    void ConfigureDecoders(const tSerialBusConfigs& buses);

    // For every thread. Buses count from 0.
    bool IsDecoded(int bus) const { return (mDecodedBuses >> bus & 1u) != 0; }
    void ResetCounters(int bus);
    tCanCounts GetCanCounters(int bus);
    tCanLoad GetCanLoad(int bus);
    tUartCounts GetUartCounters(int bus);
    tFlexRayCounts GetFlexRayCounters(int bus);
    tA429Counts GetA429Counters(int bus);

    std::string StatusPage() const;  // what the decoders' registers hold

private:
    using tDecoders = std::vector<std::unique_ptr<cHoskarSerialBase>>;

    cHoskarSerialBase* GetDecoder(eSerialDecodeMode protocol, int unit) const;  // null: there are fewer
    void ConfigureBus(const tSerialBusConfig& config, int bus, int unit);
    void SetLanes();
    cHoskarSerialBase* CounterOf(int bus, eSerialDecodeMode protocol) const;
    void StartCounters(int bus);

    std::map<eSerialDecodeMode, tDecoders> mDecoders;
    std::map<eSerialDecodeMode, tDecoders> mUnused;  // those of a master before the last ASIC
    std::array<cHoskarSerialBase*, serialBusSlots> mOfBus{};
    std::array<std::array<int, 9>, serialBusSlots> mCounted{};  // as which traffic
    std::atomic<unsigned> mDecodedBuses = 0;
    mutable std::mutex mLock;
};

cPellinSerialMgr& SerialMgr();

}  // namespace orvista
