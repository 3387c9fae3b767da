#pragma once

#include <chrono>
#include <optional>

#include "hardware/records/signal_path.h"
#include "runtime/clocks.h"
#include "runtime/os_threads.h"

namespace orvista {

// How the pass ended behind which the signal path has parked by itself.
inline std::optional<eSigPathPass> WaitForPark(std::chrono::nanoseconds limit) {
    for (const cDeadline deadline(limit); !PassBeforePark() && !deadline.Expired();)
        Os::Sleep(std::chrono::milliseconds(1));
    return PassBeforePark();
}

}  // namespace orvista
