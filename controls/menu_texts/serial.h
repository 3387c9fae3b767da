// Names of the serial buses in lists of triggers and searches. The decoding of a bus adds to them: "Serial 1 (I2C)".
#pragma once

#include "controls/menu_texts.h"

namespace orvista::text {

inline constexpr tMenuText serial1WithProtocol{"Serial 1", "with protocol"};
inline constexpr tMenuText serial2WithProtocol{"Serial 2", "with protocol"};
inline constexpr tMenuText serial3WithProtocol{"Serial 3", "with protocol"};
inline constexpr tMenuText serial4WithProtocol{"Serial 4", "with protocol"};

}  // namespace orvista::text
