#pragma once

// The ASIC's two generator channels: each plays two segments of its half of the waveform memory.

#include <array>

#include "board/board.h"
#include "board/played_signal.h"

namespace board {

// Of the low-pass behind every output of the generator, 18 MHz: its step response's standard deviation in ticks.
constexpr double generatorSpread = 7.36 * nanosecond;

enum class GeneratorChannel { r, g };

class GeneratorChannels {
public:
    explicit GeneratorChannels(const Board& board) : mBoard(board) {}

    // What wfm_run was and is: a channel whose bits rise starts anew.
    void Run(std::uint64_t before, std::uint64_t now);
    bool HasRun() const { return mHasRun; }

    // Samples of the memory, whatever else the channel may give out.
    struct Playing {
        PlayedTable table;
        bool once = false;      // a single round
        double Period() const;  // ticks; 0 when nothing plays
    };
    Playing Memory(GeneratorChannel channel) const;

    // Codes as the channel gives them out: gain x code + offset.
    SignalPtr Output(GeneratorChannel channel, double gain, double offset) const;
    // One bit of its samples, in volts that no threshold of a logic input reaches.
    SignalPtr Bit(GeneratorChannel channel, int bit) const;

    Time Started(GeneratorChannel channel) const { return mStarted[static_cast<int>(channel)]; }
    double Gain(GeneratorChannel channel) const { return Register(channel, reg::R_WFM_AMP_ADJ) / 1024; }
    double Offset(GeneratorChannel channel) const { return Register(channel, reg::R_WFM_OFFSET_ADJ); }
    double Noise(GeneratorChannel channel) const;  // codes peak to peak
    double Step(GeneratorChannel channel) const;   // points in 10 ns
    // The level that stands in for the memory, or nothing.
    std::optional<double> Level(GeneratorChannel channel) const;

private:
    double Register(GeneratorChannel channel, reg::Asic ofR) const;

    const Board& mBoard;
    std::array<Time, 2> mStarted{};
    bool mHasRun = false;
};

constexpr Time generatorStep = 10 * nanosecond;

// A played table that comes once or again and again, behind the low-pass.
SignalPtr MakePlayed(GeneratorChannels::Playing playing, double spread, double gain, double offset);

}  // namespace board
