#pragma once

// How many bits an ideal converter would need to be as exact as a channel is: of a sine that is connected to it, with
// the settings as they are.

#include <optional>

namespace orvista {

struct tEffBitsQuestion {
    int channel = 0;       // 0 to 3
    int points = 8192;     // a multiple of 32
    double frequency = 0;  // Hz; below 1 it finds that by itself
};

enum class eEffBitsFault { none, channelOff, tooManyPoints, noSine };
struct tEffBits {
    eEffBitsFault fault = eEffBitsFault::none;
    double bits = 0;
};
tEffBits MeasureEffBits(const tEffBitsQuestion& question);

}  // namespace orvista
