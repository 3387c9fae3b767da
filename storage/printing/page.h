#pragma once

// A sheet of letter paper, drawn once for whichever language a printer speaks. Everything is measured in dots, 300 to
// the inch, from the margins; what is printed comes below what was printed before.

#include <memory>
#include <string>
#include <string_view>

#include "hardware/screen/bitmap.h"
#include "storage/output_port.h"

namespace orvista {

class cPageDrawing;

class cPage {
public:
    cPage(const tPageKind& kind, bool landscape);
    ~cPage();

    // As large as the sheet allows, up to three times its size; one that nearly fits stays pixel for pixel.
    bool PrintPicture(const cBitmap& picture);
    // Lines that end in line feeds, in the instrument's characters. Long ones are wrapped behind a ", ".
    bool PrintText(std::string_view text);
    bool NewPage();  // false, and nothing done, on an empty one
    // The document; empty when something has failed.
    std::string Finish();

private:
    bool PrintLine(const std::string& line);
    bool PrintWrapped(const std::string& line);

    std::unique_ptr<cPageDrawing> mDrawing;
    int mPosition = 0;  // down the sheet
};

struct tPrintedSize {
    int width, height;
};
tPrintedSize PrintedSizeOf(int width, int height, bool landscape);  // of a picture

}  // namespace orvista
