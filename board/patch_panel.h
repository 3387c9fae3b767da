#pragma once

// What is plugged into the instrument's inputs: synthetic signals, or its own outputs.

#include <array>
#include <optional>

#include "board/board.h"
#include "board/signal_sources.h"

namespace board {

// The instrument's outputs, and lines inside it that can trigger.
enum class Output { compensation, demo, wavegen, calibrator, generatorSync, modulationSync };

class PatchPanel : public Device {
public:
    static constexpr int analog = 4, digital = 16;
    enum Input { channel1 = 0, external = analog, digital0 = external + 1, inputs = digital0 + digital };

    explicit PatchPanel(Board& board);

    const SignalPtr& At(int input) const;  // never null
    const SignalPtr& Channel(int channel) const { return At(channel); }
    const SignalPtr& External() const { return At(external); }
    const SignalPtr& Digital(int bit) const { return At(digital0 + bit); }

    // For the models that drive an output. Without a signal an output is at 0 V.
    void SetOutput(Output output, SignalPtr signal);
    const SignalPtr& At(Output output) const { return mOutputs[static_cast<int>(output)]; }

    // Connects an output to an input for as long as a demo or a check runs. Who has put another signal there through
    // the socket keeps it.
    void Lend(Input input, Output output) {
        mPlugs[input].lent = output;
        ++mChanges;
    }
    void TakeBack(Input input) {
        mPlugs[input].lent.reset();
        ++mChanges;
    }

    // Differs after every change, for those who derive something from the signals.
    unsigned Changes() const { return mChanges; }

private:
    struct Patch {
        std::string name;
        SignalPtr signal;  // null: an output feeds the input
        Output output = Output::compensation;
    };
    struct Plug {
        Patch rest;                    // as board.conf has it
        std::optional<Patch> patched;  // through the socket
        std::optional<Output> lent;
        bool divided = false;   // a 10:1 probe stands between signal and input
        SignalPtr tip, behind;  // what touches the probe, and what arrives
    };

    const SignalPtr& Source(const Plug& plug) const;
    std::string Set(Command& command);
    std::string SetProbe(Command& command);
    static Patch Read(Command& command, bool logic);
    std::string Describe() const;

    mutable std::array<Plug, inputs> mPlugs;
    std::array<SignalPtr, 6> mOutputs;
    unsigned mChanges = 0;
    int mChannels;
    int mBits;
};

}  // namespace board
