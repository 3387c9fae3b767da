#pragma once

#include <string_view>

#include "controls/enumerations/save_format.h"
#include "controls/value_set.h"

namespace orvista {

inline constexpr cSet<eSaveFormatId> kImageFormats{eSaveFormatId::tif, eSaveFormatId::gif, eSaveFormatId::bitmap8,
                                                   eSaveFormatId::bitmap24, eSaveFormatId::png};
inline constexpr cSet<eSaveFormatId> kWaveformFormats{eSaveFormatId::csv, eSaveFormatId::asciiXy,
                                                      eSaveFormatId::binary};

// Without a dot; empty for a format that isn't saved as a file.
std::string_view saveFormatExtension(eSaveFormatId format);
// Who writes it; none: not the spooler.
ePrintDriverId saveFormatToDriverId(eSaveFormatId format);

}  // namespace orvista
