#include "ui/state/trigger_level.h"

#include "settings/areas/channel/channel_controls.h"
#include "settings/areas/channel/sources.h"
#include "settings/areas/trigger/trigger_controls.h"
#include "settings/areas/trigger/trigger_sources.h"
#include "settings/areas/ui/ui_controls.h"

namespace orvista {

using namespace ctrl;

eChanId TriggerSource() {
    return trigMode == eTrigMode::edge ? edgeSrc : trigSrcSel;
}

ctrl::cF64Ctrl* TriggerLevel() {
    const eChanId source = TriggerSource();
    if (!kAnalogSources.IsMember(source) || !HasTwoTriggerLevels(source)) return TrigLevelOf(source);
    const int channel = IndexInKind(source);
    return trigLevelSel == eTrigLevelSel::lower ? &chanTrigLevelLow[channel] : &chanTrigLevelHigh[channel];
}

}  // namespace orvista
