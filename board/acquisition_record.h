#pragma once

// A finished acquisition is a recipe, not a buffer: the trigger's instant, the sample period, and for every channel its
// signal and what the front end made of it. A sample is computed when somebody reads it, always to the same value, so
// four million points cost nothing until then and picture, measurements and downloads can't disagree.

#include <array>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "board/signal_sources.h"

namespace board {

// The last code of each pair is the largest; 0 marks a place without a sample and is never a sample's code.
constexpr int lowestCode = 1, highestCode = 255;

// What the board stores for a time step, by store mode.
enum class Element : std::uint8_t { none, code, peak, mean, pod, podGlitch, serial };

struct StoreFormat {
    Element element;
    std::uint8_t elementBytes;  // of one channel, pod or lane
    std::uint8_t stepBytes;     // of all of them, in memory
};
StoreFormat FormatOf(int mode);

// Peak detect's four bytes, in memory order. Reduced columns have the same form.
struct Column {
    std::uint8_t any, first, min, max;
    bool operator==(const Column&) const = default;
};

struct ChannelRecipe {
    SignalPtr signal;             // null: the channel isn't stored
    double zero = 128, gain = 0;  // code = zero + gain x volts
    Time late = 0;                // channels that share a converter are sampled in turn
};

struct DigitalRecipe {
    SignalPtr signal;
    double threshold = 0;
};

class AcquisitionRecord {
public:
    static constexpr int channelCount = 4, bitCount = 16;

    Time trigger = 0;            // sample 0 lies exactly here
    Time period = 640;           // between two stored samples
    Time converterPeriod = 640;  // between two samples of the converter
    std::int64_t end = 0;        // the number after the last stored sample
    Time until = never;          // stopped before that: nothing came in from then on
    std::uint64_t seed = 0;
    bool dithered = false;  // each sample is any one of the converter's in its period, the same for all channels
    int mode = 0;           // store mode
    std::array<ChannelRecipe, channelCount> channels;
    std::array<DigitalRecipe, bitCount> bits;

    // In equivalent time each n-th sample comes from another acquisition of the same signal: the first one of these has
    // samples 0, n, 2n ... Null: it hasn't come yet, and its samples are missing.
    std::vector<std::shared_ptr<const AcquisitionRecord>> parts;

    // Samples are numbered from the trigger on; those before it are negative.
    void Codes(int channel, std::int64_t first, std::span<std::uint8_t> codes) const;

    // What the converter saw from sample `first` on for `count` periods.
    Column Peak(int channel, std::int64_t first, std::int64_t count = 1) const;
    std::uint16_t Mean(int channel, std::int64_t first, std::int64_t count = 1) const;  // code x 256

    // Eight digital inputs: a bit each, or two: the level below, "toggled inside this sample" above it.
    std::uint8_t Pod(int pod, std::int64_t sample) const;
    std::uint16_t PodGlitch(int pod, std::int64_t first, std::int64_t count = 1) const;

    // Without dither.
    Time TimeOf(int channel, std::int64_t sample) const { return trigger + sample * period + channels[channel].late; }

private:
    using CodeRow = std::array<std::uint8_t, rowLength>;
    void Rows(int channel, std::int64_t row, std::size_t count, std::uint8_t* codes) const;
    void Interleave(int channel, std::int64_t first, std::span<std::uint8_t> codes) const;
    std::uint64_t Seed(int channel) const { return seed + static_cast<std::uint64_t>(channel); }
};

}  // namespace board
