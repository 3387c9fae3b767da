#include "ui/state/trigger_level.h"

#include "settings/areas/channel/channel_controls.h"
#include "settings/areas/digital/digital_channels.h"
#include "settings/areas/trigger/trigger_controls.h"
#include "settings/areas/trigger/trigger_sources.h"
#include "settings/areas/ui/ui_controls.h"

namespace orvista {

using namespace ctrl;

ctrl::cF64Ctrl* TriggerLevel() {
    const eChanId source = trigMode == eTrigMode::edge ? edgeSrc : trigSrcSel;
    if (source == eChanId::ext) return &chanExtTrigLevel;
    if (!kAnalogSources.IsMember(source)) return nullptr;
    const int channel = IndexInKind(source);
    if (!HasTwoTriggerLevels(source)) return &chanTrigLevel[channel];
    return trigLevelSel == eTrigLevelSel::lower ? &chanTrigLevelLow[channel] : &chanTrigLevelHigh[channel];
}

}  // namespace orvista
