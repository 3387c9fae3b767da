#pragma once

// The serial decoders of ASIC and FPGA: what their registers select is decoded when somebody asks for it, and kept
// until a register, a threshold, a wire or a signal changes.

#include <array>
#include <memory>

#include "board/patch_panel.h"
#include "board/serial/wires.h"

namespace board {

// The words of the stored buses as they were at an acquisition's trigger.
struct SerialCapture {
    std::array<std::shared_ptr<const SerialDecoding>, 4> lanes;  // null: nothing is stored there
    Time period = 1;                                             // the store path's time step

    // For a transfer: the entries of a lane from a sample on, up to a time; the first one tells their number.
    std::vector<reg::SerialEntry> Entries(int lane, Time trigger, std::int64_t first, Time end) const;
};

class SerialDecoders : public Device {
public:
    explicit SerialDecoders(Board& board);
    void Reset() override { Change(); }

    // What triggers: the decoder on a bus, or the one that line_trigger_mode lets the FPGA pass on. Null: none does.
    SignalPtr BusMatches(int bus);
    SignalPtr FpgaMatches();

    SerialCapture Capture();

    // Differs after every change of a decoder's setting.
    unsigned Changes() const { return mChanges; }
    Time ChangedAt() const { return mChangedAt; }

private:
    enum Decoder { i2c1, spi1 = i2c1 + 2, can1 = spi1 + 4, fpga = can1 + 2, spiTrigger = fpga + 11, decoders };
    struct Unit {
        std::shared_ptr<const SerialDecoding> decoding;
        SignalPtr matches;
        unsigned settings = ~0u, inputs = ~0u;
    };
    // Counts since the last reset, up to `since`.
    struct Tally {
        bool runs = false;
        Time since = 0;
        std::array<std::uint64_t, static_cast<std::size_t>(eBusEvent::kinds)> events{};
        Time total = 0, busy = 0;
    };

    void WatchSettings();
    void ServeCanCounters(int unit);
    void ServeEventCounters(int group);
    void Change();
    void Forget();
    Unit& At(int decoder);
    int OnBus(int bus);  // -1: nothing
    DecoderModel Read(int decoder);
    std::optional<int> EventSource(std::size_t group, std::size_t counter) const;
    void Add(int decoder, Tally& tally, bool isLoad);
    void CountUpToNow();
    void Look();

    Board& mBoard;
    AnalogFrontEnd& mFrontEnd;
    std::array<Unit, decoders> mUnits;
    std::array<Tally, 2> mCanEvents, mCanLoad;
    std::array<std::array<Tally, 3>, 2> mFpgaEvents;  // by group and counter
    std::array<std::uint32_t, reg::asicCount> mAsicSeen{};
    std::array<std::uint32_t, reg::fpga::count> mFpgaSeen{};
    unsigned mChanges = 0;
    Time mChangedAt = 0;
    bool mLooks = false;
};

}  // namespace board
