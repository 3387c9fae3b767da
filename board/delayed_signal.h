#pragma once

// The same signal, so much later.

#include "board/signal_sources.h"

namespace board {

SignalPtr MakeDelayed(SignalPtr signal, Time delay);

}  // namespace board
