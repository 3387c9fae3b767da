// Kinds of files, as lists of formats to save, to recall and to print call them.
#pragma once

#include "controls/menu_texts.h"

namespace orvista::text {

// None of these texts has a hint, so MenuText looks them up whole, with the ending in brackets; a
// changed ending also needs a changed translation key.
inline constexpr tMenuText setupFile{"Setup (*.scp)"};
inline constexpr tMenuText maskFile{"Mask (*.msk)"};
inline constexpr tMenuText referenceFile{"Reference Waveform data (*.h5)"};
inline constexpr tMenuText tifImage{"TIF image (*.tif)"};
inline constexpr tMenuText gifImage{"GIF image (*.gif)"};
// Both bitmap kinds end in *.bmp, so the depth in the text tells them apart.
inline constexpr tMenuText bitmap8Image{"8-bit Bitmap image (*.bmp)"};
inline constexpr tMenuText bitmap24Image{"24-bit Bitmap image (*.bmp)"};
inline constexpr tMenuText pngImage{"PNG, 24-bit image (*.png)"};
inline constexpr tMenuText prnData{"PRN data (*.prn)"};
inline constexpr tMenuText textData{"Text data (*.txt)"};
// The ending *.csv also belongs to asciiXyData and listerData.
inline constexpr tMenuText csvData{"CSV data (*.csv)"};
inline constexpr tMenuText asciiXyData{"ASCII XY data (*.csv)"};
inline constexpr tMenuText kivData{"Kiv data (*.kiv)"};
inline constexpr tMenuText binaryData{"Binary data (*.bin)"};
inline constexpr tMenuText listerData{"Lister data (*.csv)"};

}  // namespace orvista::text
