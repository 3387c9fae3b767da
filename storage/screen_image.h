#pragma once

// The screen as a picture file, for remote programs, files and the web.

#include <string>

#include "controls/enumerations/palette.h"
#include "hardware/screen/bitmap.h"

namespace orvista {

enum class eImageFormat { bitmap8, bitmap24, png };

struct tImageChoice {
    eImageFormat format = eImageFormat::png;
    ePalette palette = ePalette::colour;
    bool onWhite = false;  // the colours that print well
    bool mayWait = true;   // for a record of the settings that it names; who presses a key has seen what he wants
};

// The screen as it is now, for who converts it later. False when there is no picture to be had.
bool CaptureScreen(cBitmap& bitmap, const tImageChoice& choice);
// The file's bytes; empty when the picture isn't valid.
std::string EncodeImage(const cBitmap& bitmap, eImageFormat format);

std::string GetScreenImage(const tImageChoice& choice);

}  // namespace orvista
