/*
 * Sets and answers the voltage at which a source is told low from high, as a number or as a logic
 * family. Digital inputs go through their pod, which keeps a family besides a level; other sources
 * have just level settings, so a family becomes its voltage there. Setting refuses a source
 * without a level, whereas asking gets a fixed value.
 */
#include "remote/commands/source_thresholds.h"

#include <algorithm>

#include "remote/commands/control_bridge.h"
#include "remote/commands/shown_sources.h"
#include "remote/engine/happening_reports.h"
#include "settings/channel/channel_controls.h"
#include "settings/channel/sources.h"
#include "settings/digital/digital_channels.h"

namespace orvista {
namespace {

using namespace ctrl;
using enum Happening;

// The index is the number of the family: SetPodThreshold gets one from the other, and the count,
// 3, has to be the number of the user's family.
constexpr double familyVolts[] = {1.4, 2.5, -1.3};  // TTL, CMOS, ECL

// Null for what has no level of its own.
cF64Ctrl* LevelOf(eChanId source, eLevelKind kind) {
    // Sources that aren't analog have at most one level, so upper and lower mean the same there.
    if (kind == eLevelKind::trigger || !kAnalogSources.IsMember(source)) return TrigLevelOf(source);
    return &(kind == eLevelKind::upper ? chanTrigLevelHigh : chanTrigLevelLow)[IndexInKind(source)];
}

Happening SetPodThreshold(eChanId bit, tThreshold threshold) {
    if (!IsInstalled(bit)) return hardwareMissing;
    if (threshold.family == eLogicFamily::user) {
        // Both sides are rounded to float, so differences beyond its precision don't keep 1.4 from
        // being TTL.
        const auto isSame = [&](double volts) { return float(volts) == float(threshold.level.number); };
        threshold.family = eLogicFamily(std::ranges::find_if(familyVolts, isSame) - familyVolts);  // none of them: user
    }
    const bool isUsers = threshold.family == eLogicFamily::user;
    const Happening result = isUsers ? SetSetting(PodOf(bit).userLevel, threshold.level) : success;
    // The family changes after the level was taken, so a refused level leaves the family as it
    // was.
    if (result == success) SetPodLogicFamily(bit, threshold.family);
    return result;
}

}  // namespace

bool HasThreshold(eChanId source) {
    return kDigitalBits.IsMember(source) || LevelOf(source, eLevelKind::trigger);
}

Happening SetSourceThreshold(eChanId source, tThreshold threshold, eLevelKind kind) {
    if (kDigitalBits.IsMember(source)) return SetPodThreshold(source, threshold);
    cF64Ctrl* const level = LevelOf(source, kind);
    if (!level) return RefusalBecause(parameterError, "This source has no such level");
    const bool isUsers = threshold.family == eLogicFamily::user;
    return SetSetting(*level, isUsers ? threshold.level : GivenNumber(familyVolts[int(threshold.family)]));
}

Happening AnswerSourceThreshold(RemoteCall& call, eChanId source, eLevelKind kind) {
    if (kDigitalBits.IsMember(source)) {
        return IsInstalled(source) ? AnswerSetting(call, PodOf(source).level) : hardwareMissing;
    }
    if (const cF64Ctrl* const level = LevelOf(source, kind)) return AnswerSetting(call, *level);
    constexpr double fixedLevel = 0.1;
    call.Answer(RemFormatNumberText(fixedLevel));
    return success;
}

eLogicFamily LogicFamilyOf(eChanId source) {
    return kDigitalBits.IsMember(source) ? PodOf(source).logicFamily.Get() : eLogicFamily::user;
}

}  // namespace orvista
