#pragma once

// The registers of the acquisition ASICs, by name: the one way to them for every driver.
//
//     Hoskar().WriteRef(allAsics, reg::scope_store_N, decimation - 1);
//     Hoskar().WriteChan(eChanId::ch2, reg::cx_vpz_gain_main_cur + plotIndex, gain);
//
// A shadow keeps what was written and read. Ordinary registers are read from it, and writing what a register holds
// already costs nothing, so drivers re-apply whole settings. Live registers (see asic_registers.inc) always go over the
// bus. Threads may use different registers at the same time; who changes bits of a shared one holds a lock of its own.

#include <array>
#include <atomic>
#include <chrono>
#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "board/bus.h"
#include "controls/signal_sources.h"
#include "registers/registers.h"

namespace orvista {

constexpr int masterAsic = 0;  // has channels 1 and 2, or all; digital channels and trigger
constexpr int slaveAsic = 1;
constexpr int allAsics = 4;  // writes reach every ASIC, reads the master

class cHoskar {
public:
    // Forgets everything and takes over the ASICs that there are.
    void SetUp(int asics);
    int AsicCount() const { return mAsics; }
    bool HasSlave() const { return mAsics > 1; }

    void WriteRef(int asic, reg::Asic id, std::uint32_t value);
    std::uint32_t ReadRef(int asic, reg::Asic id);
    void WriteRef40(int asic, reg::Asic id, std::uint64_t value);  // for the 40-bit registers, and only for them
    std::uint64_t ReadRef40(int asic, reg::Asic id);
    void ChangeRef(int asic, reg::Asic id, std::uint32_t mask, std::uint32_t value);  // the masked bits, on each ASIC

    // The register that belongs to a source: an analog channel's own, else its ASIC's.
    void WriteChan(eChanId source, reg::Asic id, std::uint32_t value);
    std::uint32_t ReadChan(eChanId source, reg::Asic id);
    void WriteAllChans(reg::Asic id, std::uint32_t value);

    // Frame manager and measurement copy, port 0 of the analog and 1 of the digital path. Writes to port 2 reach both.
    void WriteSlReg(int asic, int port, reg::Asic id, std::uint32_t value);
    std::uint32_t ReadSlReg(int asic, int port, reg::Asic id);

    // Until (value & mask) == expected. With sleep the thread looks every 8 ms, else far more often.
    bool WaitRef(int asic, reg::Asic id, std::uint32_t expected, std::uint32_t mask, std::chrono::milliseconds limit,
                 bool sleep = false);
    bool WaitMasterFast(reg::Asic id, std::uint32_t expected, std::uint32_t mask, std::chrono::milliseconds limit);

    // Without shadow: the drawing engine, and ports that take value after value at one address.
    std::uint32_t ReadFast(reg::Asic id);
    void WritePort(int asic, reg::Asic id, std::span<const std::uint32_t> values);

    // Memories behind the window. Offsets are in bytes and divisible by 4; the last word is filled up with zeros.
    void WriteBlock(int asic, reg::Asic id, std::span<const std::uint8_t> bytes, std::uint32_t offset = 0);
    void WriteBlock(int asic, reg::Asic id, std::span<const std::uint32_t> words, std::uint32_t offset = 0);
    void ReadBlock(int asic, reg::Asic id, std::span<std::uint32_t> words, std::uint32_t offset = 0);

    void Invalidate(int asic, reg::Asic id);  // the next access goes over the bus
    void InvalidateAll();
    bool IsValid(reg::Asic id) const;  // in any ASIC or channel
    void SetShadowing(bool on);        // off, to see what the chip itself has

    // A value that replaces every other one written to the register from now on.
    void Override(reg::Asic id, std::uint32_t value);

    // Writes all ones to every register that was not written yet and starts nothing.
    void ResetToDefaults();

private:
    struct tPlace {
        int asic;
        int block;  // of the channel registers; 4 is the digital path's
    };
    using tShadow = std::atomic<std::uint64_t>;  // value, with the highest bit set while it is valid

    tPlace PlaceOf(eChanId source) const;
    bool IsPresent(int asic) const { return asic == allAsics ? mAsics > 0 : asic >= 0 && asic < mAsics; }
    bool CanUse(const char* caller, int asic, reg::Asic id) const;
    std::uint32_t OffsetOf(tPlace place, reg::Asic id) const;
    tShadow& Shadow(tPlace place, reg::Asic id);
    void Store(tPlace place, reg::Asic id, std::uint64_t value);
    std::uint64_t Load(tPlace place, reg::Asic id);
    template <class Read>
    bool Poll(Read read, std::uint32_t expected, std::uint32_t mask, std::chrono::milliseconds limit, bool sleep);

    int mAsics = 0;
    std::atomic<bool> mShadowing = true;
    std::vector<tShadow> mSystem;    // by ASIC and id
    std::vector<tShadow> mChannels;  // by ASIC, block and id
    std::array<std::optional<std::uint32_t>, reg::asicCount> mOverrides{};
};

cHoskar& Hoskar();

}  // namespace orvista
