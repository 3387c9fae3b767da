#pragma once

#include <cstdint>
#include <span>
#include <string>

#include "hardware/screen/bitmap.h"

namespace orvista {

struct tPrintSettings {
    int bitsPerPixel = 24;  // or 8, with a palette
    int palette = 0;        // as palettes.h numbers them; 6 = the one in use
    bool onWhite = false;   // palette 0 or 1, but on white paper
    bool turned = false;    // by 90 degrees, the screen's top at the right
    std::string footer{};   // a line above the picture, such as model, serial number and date; empty: none
};

// Each copies the screen and converts the copy while it holds `PrintSem`, so that no other copy comes in between.
bool TakeSnapshot(cBitmap& bitmap, const tPrintSettings& settings);
bool TakeSnapshot(std::span<std::uint8_t> indices);  // 800 x 480 entries of palette 0, top line first

}  // namespace orvista
