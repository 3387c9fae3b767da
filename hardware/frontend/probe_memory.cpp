/*
 * Turns the contents of a probe's memory into a tProbe. BuildSmartProbeDesc reads the memory, up
 * to ten times, until its validity text is a known one and DecodeProbeMemory makes a supported
 * probe of it. Decoding picks a layout by version, finds the table row by the model text, and adds
 * the serial number and offset.
 */
#include "hardware/frontend/probe_memory.h"

#include <array>
#include <cmath>
#include <cstring>

#include "hardware/panel/probe_sense.h"
#include "runtime/debug_output.h"
#include "runtime/os_threads.h"

namespace orvista {

using namespace reg::probe;

namespace {

std::string TextAt(std::span<const std::uint8_t> memory, int place, int length) {
    const auto* text = reinterpret_cast<const char*>(&memory[place]);
    // Stops at the first zero byte or at length, so a text that fills its whole field needs no
    // terminator.
    return {text, strnlen(text, length)};
}

bool IsValid(std::span<const std::uint8_t> memory) {
    const std::string text = TextAt(memory, validity, validityLength);
    return text == smartText || text == lcapText || text == tesselText;
}

}  // namespace

tProbe DecodeProbeMemory(std::span<const std::uint8_t, memorySize> memory) {
    const int version = memory[layoutVersion];
    // Versions count from 1 and index layouts as version - 1, so 0 must be refused before the
    // lookup.
    if (!IsValid(memory) || version < 1 || version > static_cast<int>(std::size(layouts))) return UnknownProbe();
    const Layout& layout = layouts[version - 1];
    const tProbe* row = FindProbeByModel(TextAt(memory, layout.model, modelLength));
    if (!row) return UnknownProbe();
    // A copy, because the table row is shared and must keep its defaults.
    tProbe probe = *row;
    probe.serial = TextAt(memory, layout.serial, serialLength);
    if (probe.offset) {
        probe.offset->b0 = FloatAt(memory, layout.b0);
        probe.offset->b1 = FloatAt(memory, layout.b1);
        const bool isSound = std::isfinite(probe.offset->b1) && probe.offset->b1 != 0 &&
                             std::abs(probe.offset->b0) < 1;  // also false when it is no number
        if (!isSound) return UnknownProbe();
    }
    DebugPrintf("  Model #: %s\n", probe.model.c_str());
    return probe;
}

tProbe BuildSmartProbeDesc(int channel, eProbeId kind, const std::function<bool()>& isPlugged) {
    using namespace std::chrono_literals;
    constexpr int attempts = 10;
    std::array<std::uint8_t, memorySize> memory{};
    for (int attempt = 0; attempt < attempts && isPlugged(); ++attempt) {
        DebugPrintf("  Building Smart Probe Desc\n");
        if (!Probes().ReadEeprom(channel, memory, kind == eProbeId::longMemory ? longMemory : shortMemory)) {
            Os::Sleep(250ms);
            continue;
        }
        if (!IsValid(memory)) {
            DebugPrintf("Invalid I2C Probe Valid string\n");
            Os::Sleep(250ms);
            continue;
        }
        // A failed decode shows as the unknown probe, whose supported is false, and leads to
        // another read.
        if (const tProbe probe = DecodeProbeMemory(memory); probe.supported) return probe;
    }
    return UnknownProbe();
}

}  // namespace orvista
