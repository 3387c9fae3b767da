#pragma once

// What the instrument and the program that speaks to its IPP printers give each other.

namespace orvista {

// What a printer takes, in the order of ePageLanguage.
constexpr const char* ippFormats[] = {"application/pdf", "application/postscript", "image/pwg-raster"};

struct tIppPrinterKind {
    int format = 1;  // of those
    int hasColour = 0;
    char name[128] = {};  // as people know it; ends with a zero
};

constexpr int ippPrinterIsBusy = 2;  // the program's exit code: it has refused, but won't for long

}  // namespace orvista
