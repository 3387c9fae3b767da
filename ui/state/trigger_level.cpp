/*
 * Tells which source the trigger panel works on, edgeSrc in edge mode and trigSrcSel in the
 * others, and which level control belongs to it.
 */
#include "ui/state/trigger_level.h"

#include "settings/channel/channel_controls.h"
#include "settings/channel/sources.h"
#include "settings/trigger/trigger_controls.h"
#include "settings/trigger/trigger_sources.h"
#include "settings/ui/ui_controls.h"

namespace orvista {

using namespace ctrl;

eChanId TriggerSource() {
    return trigMode == eTrigMode::edge ? edgeSrc : trigSrcSel;
}

ctrl::cF64Ctrl* TriggerLevel() {
    const eChanId source = TriggerSource();
    // Only an analog source with two levels goes on to trigLevelSel, where anything but lower
    // means the high one.
    if (!kAnalogSources.IsMember(source) || !HasTwoTriggerLevels(source)) return TrigLevelOf(source);
    const int channel = IndexInKind(source);
    return trigLevelSel == eTrigLevelSel::lower ? &chanTrigLevelLow[channel] : &chanTrigLevelHigh[channel];
}

}  // namespace orvista
