#pragma once

#include <array>
#include <optional>

#include "analysis/power/harmonics_table.h"
#include "settings/power/power_choices.h"

namespace orvista {

// Puts a record's harmonics, in effective amperes, beside their limits, and counts on. One without a value couldn't be
// measured. Limits of class C are parts of the fundamental; the third one's follows the table's power factor.
using tHarmonicValues = std::array<std::optional<double>, tHarmonicsTable::harmonics>;
void JudgeHarmonics(tHarmonicsTable& table, const tHarmonicValues& values, ePwrHarmonicsStd standard);

}  // namespace orvista
