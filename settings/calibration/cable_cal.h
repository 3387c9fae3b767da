#pragma once

namespace orvista {

// The steps of a cable's calibration: the user starts it, the measurements end it.
enum class eCableCal { idle, start, measured, finish };

}  // namespace orvista
