#pragma once

// What is plugged into the instrument's inputs: synthetic signals, or its own outputs.

#include <array>
#include <functional>
#include <optional>
#include <utility>
#include <vector>

#include "board/board.h"
#include "board/signal_sources.h"

namespace board {

// The instrument's outputs, lines inside it that can trigger, and what a power supply on the bench gives.
enum class Output {
    compensation,
    demo,
    wavegen,
    calibrator,
    generatorSync,
    modulationSync,
    mainsVoltage,
    mainsCurrent,
    switchVoltage,
    switchCurrent,
    supplyVoltage,
    supplyCurrent,
    rejected,
    count
};

// A signal that is made when somebody asks for it: a model may change it a thousand times before.
class LazySignal {
public:
    LazySignal(SignalPtr signal = nullptr) : mSignal(std::move(signal)) {}
    LazySignal(std::function<SignalPtr()> make) : mMake(std::move(make)) {}
    const SignalPtr& Get() const {
        if (mMake) mSignal = std::exchange(mMake, nullptr)();
        return mSignal;
    }

private:
    mutable SignalPtr mSignal;
    mutable std::function<SignalPtr()> mMake;
};

class PatchPanel : public Device {
public:
    static constexpr int analog = 4, digital = 16;
    enum Input { channel1, channel2, external = analog, digital0 = external + 1, inputs = digital0 + digital };

    explicit PatchPanel(Board& board);

    const SignalPtr& At(int input) const;  // never null
    const SignalPtr& Channel(int channel) const { return At(channel); }
    const SignalPtr& External() const { return At(external); }
    const SignalPtr& Digital(int bit) const { return At(digital0 + bit); }

    // For the models that make signals of their own kind: an input by its name, and what is plugged in there.
    int Find(const std::string& name) const;  // throws CommandError
    void Plug(int input, std::string name, SignalPtr signal, bool atRest);

    // For the models that drive an output.
    void SetOutput(Output output, LazySignal signal);
    // One that is made of another output, anew whenever that gives another signal.
    void DeriveOutput(Output output, Output source, std::function<SignalPtr(const SignalPtr&)> make);
    const SignalPtr& At(Output output) const;
    bool IsWired(Input input, Output output) const;

    // The lug for probes gives this level instead of its signal; none: the signal again.
    void SwitchLug(std::optional<double> volts);

    // A line inside the instrument takes the place of a logic input's pin, whatever is wired to that.
    void ReplacePin(int bit, LazySignal signal);
    void GiveBackPin(int bit);

    // Connects an output to an input for as long as a demo or a check runs. Who has put another signal there through
    // the socket, or the calibration cable anyhow, keeps it.
    void Lend(Input input, Output output) {
        mPlugs[input].lent = output;
        Change();
    }
    void TakeBack(Input input) {
        mPlugs[input].lent.reset();
        Change();
    }
    // What comes on the line for that, on the entry model through a 10:1 probe; null: nothing is lent to this input.
    const SignalPtr* LentTo(int input) const;

    // Differs after every change, for those who derive something from the signals.
    unsigned Changes() const { return mChanges; }
    void OnChange(std::function<void()> listener) { mListeners.push_back(std::move(listener)); }

private:
    struct Patch {
        std::string name;
        SignalPtr signal;  // null: an output feeds the input
        Output output = Output::compensation;
    };
    struct Socket {
        Patch rest;                    // as board.conf has it
        std::optional<Patch> patched;  // through the socket
        std::optional<Output> lent;
        SignalPtr tip, behind;  // of an output that is lent through a probe
    };
    struct Derived {
        Output source;
        std::function<SignalPtr(const SignalPtr&)> make;
        SignalPtr from, made;
    };
    static constexpr std::size_t outputs = static_cast<std::size_t>(Output::count);

    void Change() {
        ++mChanges;
        for (const auto& listener : mListeners) listener();
    }
    const SignalPtr& Source(const Socket& plug) const;
    static bool IsLent(const Socket& plug) {
        const bool holdsCable = !plug.rest.signal && plug.rest.output == Output::calibrator;
        return plug.lent && !plug.patched && !holdsCable;
    }
    void Set(int input, Patch patch, bool atRest);
    std::string Set(Command& command);
    static Patch Read(Command& command, int input);
    std::string Describe() const;

    mutable std::array<Socket, inputs> mPlugs;
    std::array<LazySignal, outputs> mOutputs;
    mutable std::array<std::optional<Derived>, outputs> mDerived;
    SignalPtr mLug;
    std::array<std::optional<LazySignal>, digital> mReplaced;
    unsigned mChanges = 0;
    std::vector<std::function<void()>> mListeners;
    int mChannels;
    int mBits;
    bool mLendsThroughProbe;
};

}  // namespace board
