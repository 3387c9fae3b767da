#include "remote/commands/possible_values.h"

#include <cstdio>

#include "controls/controls.h"
#include "remote/commands/control_bridge.h"
#include "remote/engine/keywords.h"
#include "remote/engine/possible_words.h"

namespace orvista {
namespace {

using namespace ctrl;

// As a program writes numbers.
std::string RangeOf(const cContCtrl& setting) {
    const Limits& limits = setting.GetLimits();
    char numbers[64];
    if (limits.min == limits.max)
        std::snprintf(numbers, sizeof numbers, "can only be %.7g", limits.min);
    else
        std::snprintf(numbers, sizeof numbers, "can be %.7g to %.7g", limits.min, limits.max);
    std::string unit = formatUnitsText(setting.Format(), eUnitSpelling::plainSymbol);
    if (unit.ends_with('/')) unit += "div";
    return numbers + (unit.empty() || unit.starts_with(' ') ? unit : " " + unit);
}

std::string WordsOf(const cEnumBaseCtrl& setting) {
    cPossibleWords words;
    for (const tEnumEntry& entry : setting.Table()) {
        if (entry.IsValue() && setting.AllowedSet().IsMember(entry.value)) words.Add(shortForm(KeywordOf(entry)));
    }
    return words.Text();
}

}  // namespace

std::string PossibleValues(const cCtrl& setting) {
    std::string values;
    if (setting.Kind() == eKind::numeric) values = RangeOf(static_cast<const cContCtrl&>(setting));
    if (setting.Kind() == eKind::enumerated) values = WordsOf(static_cast<const cEnumBaseCtrl&>(setting));
    return values.empty() ? values : setting.Label() + " " + values;
}

}  // namespace orvista
