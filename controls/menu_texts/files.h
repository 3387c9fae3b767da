// Kinds of files, as lists of formats to save, to recall and to print call them.
#pragma once

#include "controls/menu_texts.h"

namespace orvista::text {

inline constexpr tMenuText setupFile{8610, "Setup (*.scp)"};
inline constexpr tMenuText maskFile{8611, "Mask (*.msk)"};
inline constexpr tMenuText referenceFile{8612, "Reference Waveform data (*.h5)"};
inline constexpr tMenuText tifImage{8613, "TIF image (*.tif)"};
inline constexpr tMenuText gifImage{8614, "GIF image (*.gif)"};
inline constexpr tMenuText bitmap8Image{8615, "8-bit Bitmap image (*.bmp)"};
inline constexpr tMenuText bitmap24Image{8616, "24-bit Bitmap image (*.bmp)"};
inline constexpr tMenuText pngImage{8617, "PNG, 24-bit image (*.png)"};
inline constexpr tMenuText prnData{8618, "PRN data (*.prn)"};
inline constexpr tMenuText textData{8619, "Text data (*.txt)"};
inline constexpr tMenuText csvData{8620, "CSV data (*.csv)"};
inline constexpr tMenuText asciiXyData{8621, "ASCII XY data (*.csv)"};
inline constexpr tMenuText kivData{8622, "Kiv data (*.kiv)"};
inline constexpr tMenuText binaryData{8623, "Binary data (*.bin)"};
inline constexpr tMenuText listerData{8624, "Lister data (*.csv)"};

}  // namespace orvista::text
