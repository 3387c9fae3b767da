#pragma once

#include <vector>

#include "controls/enumerations/demo_signal.h"
#include "controls/setting_list.h"

namespace orvista::ctrl {

// What every demonstration begins with: the default setup, and its signal.
void PlayDemoSignal(eDemoSig signal);
// Each text needs those before it in effect.
void SetUpDemonstration(const std::vector<cSettingText>& settings);
// Sets the instrument up for the single pulse, or for the analog and digital signals.
void SetUpForSignal(eDemoSig signal);

}  // namespace orvista::ctrl
