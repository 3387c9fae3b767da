#pragma once

// What a probe with a memory tells about itself.

#include <cstdint>
#include <functional>
#include <span>

#include "hardware/frontend/probe_tables.h"
#include "registers/probe_devices.h"

namespace orvista {

// By the memory's content; the unknown probe when it makes no sense.
tProbe DecodeProbeMemory(std::span<const std::uint8_t, reg::probe::memorySize> memory);

// Reads it, several times if need be. `isPlugged` false gives up: there is nothing left to read.
tProbe BuildSmartProbeDesc(int channel, eProbeId kind, const std::function<bool()>& isPlugged);

}  // namespace orvista
