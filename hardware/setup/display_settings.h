#pragma once

// What drivers and analysis need to know of display and channel settings. (Time mode, zoom and acquisition mode stand
// in the acquisition set-up.) The settings change it, everybody reads.

#include <array>
#include <cstdint>
#include <functional>
#include <vector>

#include "controls/signal_sources.h"

namespace orvista {

// How many points the reduced record of a window gets.
enum class eRecordSizing : std::uint8_t {
    longest,       // as many as fit
    pixels,        // one for each pixel
    wholePixels,   // a whole number for each pixel
    wholeSamples,  // a whole number of samples in each point
};

// Where a digital trace lies: rows of the panel, from the top; none when both are 0.
struct tTraceRows {
    int top = 0;
    int bottom = 0;
    bool operator==(const tTraceRows&) const = default;
};

// The span of a probe or clamp outside of which samples don't count; both 0: no clamp.
struct tClampLimits {
    double low = 0;
    double high = 0;
    bool on = false;  // the probe clamps there; else only samples that the converter clips are left out
};

// How a reference waveform is shown: units of its vertical axis.
struct tShownScale {
    double perDivision = 1;
    double offset = 0;  // in the middle of the screen
};

struct tDisplaySettings {
    std::vector<eChanId> drawOrder;  // displayed sources, from back to front
    eRecordSizing recordSizing = eRecordSizing::wholeSamples;
    bool vectors = true;
    bool persistence = false;
    float traceIntensity = 50;                                // percent
    std::array<std::array<tTraceRows, 16>, 2> digitalRows{};  // by window and digital channel
    eChanId selectedDigital = eChanId::none;                  // the digital channel that the knob moves
    std::array<std::uint16_t, 2> busMembers{};                // of the digital buses: a bit for each digital channel
    std::array<tClampLimits, 4> clamps{};                     // by analog channel
    std::array<double, 4> probeAttenuation{1, 1, 1, 1};
    std::array<tShownScale, 4> references{};
};

tDisplaySettings GetDisplaySettings();  // a copy: it stays as it is
// Changes some of it: ChangeDisplaySettings([&](tDisplaySettings& settings) { settings.vectors = on; });
void ChangeDisplaySettings(const std::function<void(tDisplaySettings&)>& change);

}  // namespace orvista
