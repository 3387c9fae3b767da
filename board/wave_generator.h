#pragma once

// What comes out of the wave generator: the front socket behind its output stage, the two demo outputs, and the lines
// inside the instrument that tell when a waveform begins. All of it follows from the registers and the waveform memory.

#include <array>
#include <vector>

#include "board/composed_signal.h"
#include "board/dac_bank.h"
#include "board/demo_player.h"
#include "board/generator_channels.h"
#include "board/patch_panel.h"

namespace board {

class WaveGenerator : public Device {
public:
    explicit WaveGenerator(Board& board);
    void Reset() override;

private:
    // FM and FSK: the step of channel R as the FPGA moves it, again and again.
    struct Modulation {
        struct Part {
            std::uint32_t ticks;  // of its clock
            double step, gain;
        };
        std::vector<Part> parts;
        double tick = 0;
    };

    void Change();  // after every write: the outputs are made anew when somebody looks
    void ConnectDemos();
    void Control(std::uint32_t value);
    Modulation Modulated() const;
    SignalPtr Carrier(double gain, double offset) const;  // gain x the codes of R + offset, with modulation
    SignalPtr Stage() const;                              // before the relay
    SignalPtr Lug1() const;
    SignalPtr Lug2() const;
    SignalPtr Sync() const;
    SignalPtr ModulationSync() const;
    SignalPtr WithLine(SignalPtr signal, int line) const;
    double FullScale() const;
    std::uint32_t Status() const;

    Board& mBoard;
    PatchPanel& mPanel;
    DacBank& mDacs;
    GeneratorChannels mChannels;
    DemoPlayer mPlayer;
    std::uint64_t mRun = 0;
    bool mOutputOn = false, mDivided = false, mLends = false;
    Time mModulationStart = 0;
    std::array<std::int32_t, 4096> mModulation{};  // the FPGA's table of the modulating signal
    std::array<std::uint16_t, 1024> mGains{};      // R's gain by the whole part of its step
    LazySignal mStage{MakeConstant(0)};  // before the relay
};

}  // namespace board
