#include "settings/trigger/inversion.h"

#include "settings/trigger/trigger_types.h"

namespace orvista::ctrl {

namespace {

void Flip(cEnumCtrl<eSlope>& slope) {
    if (slope == eSlope::positive)
        slope.Set(eSlope::negative, quiet);
    else if (slope == eSlope::negative)
        slope.Set(eSlope::positive, quiet);
}

void Flip(cStringCtrl& pattern, eChanId source) {
    std::string text = pattern.Get();
    if (std::size_t(Number(source)) >= text.size()) return;
    char& state = text[Number(source)];
    const std::string states = "01RF", opposite = "10FR";
    const auto known = states.find(state);
    if (known == states.npos) return;
    state = opposite[known];
    pattern.Set(text, quiet);
}

}  // namespace

void invertSourceSlopes(eChanId source) {
    for (const auto& [mode, type] : cTriggerTypes::All()) {
        for (const tTriggerLine& line : type.lines)
            if (line.slope && *line.source == source) Flip(*line.slope);
        for (cStringCtrl* pattern : type.patterns) Flip(*pattern, source);
    }
}

}  // namespace orvista::ctrl
