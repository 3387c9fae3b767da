/*
 * Keeps trigger slopes and pattern states in step with the inversion of channels.
 * InvertSourceSlopes flips slopes and pattern states that look at the channel and notes the
 * flipped slopes in turnedSlopes. TurnSlopesWithSources then flips a noted slope back when its
 * line moves to another source, and again when it returns. Both finish by writing the map as text
 * to the control slopesTurned, and a recall of that control rebuilds the map from the text.
 */
#include "settings/trigger/inversion.h"

#include <map>
#include <sstream>

#include "controls/engine.h"
#include "settings/trigger/trigger_controls.h"
#include "settings/trigger/trigger_types.h"

namespace orvista::ctrl {

namespace {

// A slope that turned round with its channel. On another source it turns back, until the channel returns.
struct tTurned {
    eChanId source;
    bool isNow;
    unsigned timesSet;  // who sets the slope himself means it for any source
};
std::map<cEnumCtrl<eSlope>*, tTurned> turnedSlopes;

// So that setups hold them: names of slopes, each with the number of its source and whether it is turned now.
void KeepTurnedSlopes() {
    // A slope edgeSlope that is turned now for source number 1 gives "edgeSlope 1 1 ". The recall
    // splits the text at blanks, so a name must not contain one.
    std::ostringstream text;
    for (const auto& [slope, turned] : turnedSlopes)
        text << slope->Name() << ' ' << Number(turned.source) << ' ' << turned.isNow << ' ';
    if (text.str() != slopesTurned.Requested()) slopesTurned.Set(text.str(), quiet);
}
void RclSlopesTurned(cCtrl&) {
    turnedSlopes.clear();
    std::istringstream text(slopesTurned.Requested());
    int source = 0;
    bool isNow = false;
    for (std::string name; text >> name >> source >> isNow;)
        for (const auto& [mode, type] : cTriggerTypes::All())
            for (const tTriggerLine& line : type.lines)
                if (line.slope && line.slope->Name() == name)
                    turnedSlopes[line.slope] = {eChanId{source}, isNow, line.slope->TimesSet()};
}

// Slopes other than positive and negative have no opposite here and stay as they are.
void Flip(cEnumCtrl<eSlope>& slope) {
    const eSlope asked = slope.Requested();
    if (asked != eSlope::positive && asked != eSlope::negative) return;
    slope.Request(asked == eSlope::positive ? eSlope::negative : eSlope::positive);
    slope.Mark();
}

// In "X1R" source number 1 gives "X0R" and number 2 gives "X1F". X and E stay, and a text too
// short for the source is left alone.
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

void InvertSourceSlopes(eChanId source, bool isInverted) {
    // Old notes go first: when the inversion ends, only slopes that are on the channel now have to
    // be flipped.
    std::erase_if(turnedSlopes, [&](const auto& turned) { return turned.second.source == source; });
    for (const auto& [mode, type] : cTriggerTypes::All()) {
        for (const tTriggerLine& line : type.lines) {
            if (!line.slope || line.source->Requested() != source || line.slope->WasSet()) continue;
            Flip(*line.slope);
            // The count is read after the flip, so that the flip itself can't pass for a later
            // setting.
            if (isInverted) turnedSlopes[line.slope] = {source, true, line.slope->TimesSet()};
        }
        for (cStringCtrl* pattern : type.patterns) Flip(*pattern, source);
    }
    KeepTurnedSlopes();
}

void TurnSlopesWithSources() {
    if (CtrlSys().recalling) return;  // not all sources are there yet
    std::erase_if(turnedSlopes, [](const auto& turned) { return turned.second.timesSet != turned.first->TimesSet(); });
    for (const auto& [mode, type] : cTriggerTypes::All()) {
        for (const tTriggerLine& line : type.lines) {
            // A line without a slope finds nothing, because null is never put into the map.
            const auto turned = turnedSlopes.find(line.slope);
            if (turned == turnedSlopes.end()) continue;
            const bool isOnIt = line.source->Requested() == turned->second.source;
            // Moving from the inverted channel makes isNow false and flips once; staying away
            // changes nothing; coming back flips again.
            if (std::exchange(turned->second.isNow, isOnIt) != isOnIt) Flip(*line.slope);
        }
    }
    KeepTurnedSlopes();
}

cStringCtrl slopesTurned({
    .group = Group::trig,
    .index = 82,
    .name = "slopesTurned",
    .label = "Slopes Turned by Inversion",
    .recall = RclSlopesTurned,
});

}  // namespace orvista::ctrl
