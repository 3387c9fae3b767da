#pragma once

// What the table and the bar chart of a current's harmonics tell alike.

#include <cstdint>
#include <string>

#include "analysis/power/harmonics_table.h"
#include "controls/availability.h"
#include "settings/power/power_choices.h"

namespace orvista {

// A current's harmonics are analysed, and shown in this way.
cRule ShowsHarmonics(ePwrHarmonicsDisp display);
// ... in any way, and the menu belongs to them: then keys and knob go from one to the next.
bool IsHarmonicsInReach();

std::uint8_t ColourOf(eHarmonicStatus status);

struct tVerdict {
    std::string text;
    std::string counts;  // "39/39" when all passed, "2/39" when two failed; empty: nothing was tested yet
    std::uint8_t colour;
};
tVerdict VerdictOf(const tHarmonicsTable& table);
std::string DistortionText(const tHarmonicsTable& table);

}  // namespace orvista
