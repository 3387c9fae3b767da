#include "hardware/screen/palettes.h"

#include <algorithm>
#include <cmath>

namespace orvista {
namespace {

struct tEntry {
    std::uint8_t number;
    Rgb rgb;
};

constexpr tEntry kColours[] =
    {
        {0, {0, 0, 0}},         {1, {0, 0, 0}},       // text of a printed footer
        {7, {128, 128, 128}},                         // drawn, but not in use
        {11, {0, 0, 0}},                              // transparent
        {12, {0, 0, 0}},                              // background
        {13, {255, 255, 255}},  {14, {255, 255, 0}},  // channels 1 to 4
        {16, {50, 255, 0}},     {18, {85, 120, 255}},
        {20, {255, 0, 132}},    {22, {255, 140, 0}},  // external trigger
        {24, {0, 190, 190}},                          // buses of digital channels
        {25, {110, 200, 160}},                        //
        {26, {0, 200, 255}},                          // digital channels: high, changing, low, off
        {27, {150, 230, 255}},  {28, {70, 150, 255}},
        {29, {80, 110, 130}},   {30, {120, 255, 255}},  // the selected one
        {31, {255, 255, 255}},  {32, {170, 210, 255}},
        {33, {130, 150, 170}},  {34, {150, 200, 120}},  // second math function
        {35, {215, 130, 255}},                          // math
        {36, {215, 130, 255}},  {50, {255, 170, 100}},  // reference waveforms 1 to 4
        {51, {90, 210, 200}},   {52, {210, 200, 130}},
        {53, {200, 150, 180}},  {54, {44, 46, 50}},  // face of panels and softkeys
        {55, {0, 0, 0}},                             // behind the grid
        {56, {51, 51, 51}},     {60, {51, 51, 51}},  // grid, at 20 percent
        {61, {90, 90, 90}},                          // frame of the grid
        {62, {180, 255, 0}},                         // what the entry knob turns
        {63, {28, 29, 32}},                          // behind panels
        {64, {44, 46, 50}},                          // plain face
        {70, {255, 255, 255}},  // panels: text, lit edge, dark edge, second text, what is on, shaded choice
        {71, {120, 124, 132}},  {72, {12, 12, 14}},
        {73, {150, 154, 160}},  {74, {70, 225, 90}},
        {75, {200, 205, 212}},  {77, {255, 50, 40}},  // mask errors, warnings
        {78, {200, 20, 20}},    {80, {130, 130, 0}},  // collected traces, darker than the live ones
        {81, {25, 130, 0}},     {82, {45, 62, 140}},
        {83, {135, 0, 70}},     {84, {0, 95, 125}},
        {85, {105, 62, 130}},   {86, {100, 100, 100}},
        {90, {255, 150, 30}},  // marker lines: chosen, others, trigger level
        {92, {180, 110, 40}},   {94, {220, 220, 220}},
        {65, {150, 154, 160}},  // results: without a limit, passed, just passed
        {250, {40, 190, 70}},   {251, {255, 190, 0}},
        {255, {255, 255, 255}},
};

// Shades of tabs and buttons, from the plain face to the lit edge.
struct tRamp {
    std::uint8_t first, last;
    Rgb from, to;
};
constexpr tRamp kRamps[] = {{100, 120, {44, 46, 50}, {106, 114, 130}}, {121, 140, {20, 52, 104}, {88, 138, 214}}};

std::uint8_t Between(int from, int to, int step, int steps) {
    return static_cast<std::uint8_t>(from + (to - from) * step / steps);
}

std::uint8_t Grey(Rgb c) {
    return static_cast<std::uint8_t>((c.red * 299 + c.green * 587 + c.blue * 114 + 500) / 1000);
}

// Dark becomes light and light dark, and the hue stays: the three components swap ends together.
Rgb OnWhite(Rgb c) {
    const auto [low, high] = std::minmax({int{c.red}, int{c.green}, int{c.blue}});
    const int shift = 255 - low - high;
    const auto moved = [&](int value) { return static_cast<std::uint8_t>(std::clamp(value + shift, 0, 255)); };
    return {moved(c.red), moved(c.green), moved(c.blue)};
}

tPalette Black() {
    tPalette palette;
    palette.fill({128, 128, 128});
    for (const tRamp& ramp : kRamps) {
        const int steps = ramp.last - ramp.first;
        for (int i = 0; i <= steps; i++) {
            palette[ramp.first + i] = {Between(ramp.from.red, ramp.to.red, i, steps),
                                       Between(ramp.from.green, ramp.to.green, i, steps),
                                       Between(ramp.from.blue, ramp.to.blue, i, steps)};
        }
    }
    for (const tEntry& entry : kColours) palette[entry.number] = entry.rgb;
    return palette;
}

tPalette White() {
    tPalette palette = Black();
    for (Rgb& entry : palette) entry = OnWhite(entry);
    // Pure colours that would stay too light to be read on white.
    constexpr tEntry kDarker[] = {
        {14, {170, 140, 0}},    {16, {0, 150, 0}},     {18, {40, 70, 220}},   {20, {215, 0, 110}},
        {22, {200, 90, 0}},     {24, {0, 125, 125}},   {26, {0, 120, 170}},   {35, {130, 0, 190}},
        {62, {124, 173, 0}},    {74, {0, 140, 30}},    {77, {220, 0, 0}},     {80, {215, 195, 90}},
        {81, {140, 205, 140}},  {82, {150, 165, 235}}, {83, {240, 150, 195}}, {84, {140, 195, 215}},
        {85, {200, 150, 225}},  {90, {210, 100, 0}},   {92, {190, 140, 90}},  {60, {55, 55, 55}},
        {56, {55, 55, 55}},     {250, {0, 140, 30}},   {251, {210, 140, 0}},  {1, {0, 0, 0}},
        {255, {255, 255, 255}},
    };
    for (const tEntry& entry : kDarker) palette[entry.number] = entry.rgb;
    return palette;
}

tPalette InGrey(tPalette palette, std::uint8_t channels) {
    for (Rgb& entry : palette) entry = {Grey(entry), Grey(entry), Grey(entry)};
    for (const std::uint8_t channel : colour::channel) palette[channel] = {channels, channels, channels};
    return palette;
}

}  // namespace

tPalette BuiltInPalette(int palette) {
    switch (palette) {
        case greyOnBlack:
            return InGrey(Black(), 255);
        case colourOnWhite:
            return White();
        case greyOnWhite:
            return InGrey(White(), 0);
        default:
            return Black();
    }
}

}  // namespace orvista
