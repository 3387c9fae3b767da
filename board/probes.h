#pragma once

// What hangs between the signals and the channels' connectors: nothing, a plain probe, or one that the instrument can
// ask what it is. The keyboard's controller carries what they tell.

#include <array>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "board/board.h"
#include "board/dac_bank.h"
#include "board/patch_panel.h"
#include "registers/preamp.h"

namespace board {

struct ProbeKind;

// A microcontroller with registers: in a smart probe, or in the current-probe module, whose two outputs may go to two
// channels. It keeps its firmware as long as it is plugged in, also a half-written one.
struct ProbeController {
    std::array<std::uint8_t, 256> registers{};
    std::uint8_t control = 0;  // the control bits that are in force
    bool inBoot = false, complete = true;
    std::vector<std::uint8_t> firmware;
};

class Probes : public Device {
public:
    explicit Probes(Board& board);

    // What arrives at a channel's connector, by the load that it has there.
    SignalPtr Connector(int channel, bool fiftyOhm);
    unsigned Changes() const { return mChanges + mPanel.Changes(); }

    // For the keyboard's controller: the sense contacts, and the I2C transfers that it is asked for.
    int SenseCode(int channel) const { return mSense[channel]; }
    void OnSense(std::function<void(int channel)> changed) { mChanged = std::move(changed); }
    bool Write(std::uint8_t device, int offset, std::span<const std::uint8_t> data);
    bool Read(std::uint8_t device, int offset, std::span<std::uint8_t> data);

private:
    struct Probe {
        const ProbeKind* kind;
        int output = 0;  // of the current-probe module: 1 is the second one, for what the first one's channel has
        int first = 0;   // that channel
        double gain = 1, offset = 0, trim = 1, sense = 0.1;
        int head = 1;
        std::string serial = "SN0001", model{};
        std::vector<std::uint8_t> memory{};
        std::shared_ptr<ProbeController> controller{};
    };
    struct Trimmed {
        SignalPtr tip, behind;
        double trim = 1;
    };

    std::string Set(Command& command);
    void Plug(int channel, Probe probe, bool atOnce);
    void Press(int channel);
    void SetSense(int channel, int code);
    void CheckSupply();
    double Shift(int channel) const;
    SignalPtr Behind(int channel, const SignalPtr& tip);
    Probe* Selected();
    std::string Describe() const;

    Board& mBoard;
    PatchPanel& mPanel;
    DacBank& mDacs;
    std::array<Probe, 4> mProbes;
    std::array<unsigned, 4> mSwaps{};  // how often each was changed: a later change overtakes an earlier one
    std::array<bool, 4> mOpen{};       // a hand is changing it
    std::array<int, 4> mSense;
    std::array<Trimmed, 4> mTrimmed;
    std::function<void(int)> mChanged = [](int) {};
    reg::Lug mLug = reg::Lug::signal;
    std::uint8_t mSelected = 0;  // the multiplexer's mask
    unsigned mChanges = 0;
};

}  // namespace board
