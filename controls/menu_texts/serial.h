// Names of the serial buses in lists of triggers and searches. The decoding of a bus rewrites them: "Serial 1 (I2C)".
#pragma once

#include "controls/menu_texts.h"

namespace orvista::text {

inline constexpr tMenuText serial1WithProtocol{1823, "Serial 1"};
inline constexpr tMenuText serial2WithProtocol{1826, "Serial 2"};
inline constexpr tMenuText serial3WithProtocol{1829, "Serial 3"};
inline constexpr tMenuText serial4WithProtocol{1832, "Serial 4"};

}  // namespace orvista::text
