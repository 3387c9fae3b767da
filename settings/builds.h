#pragma once

#include <vector>

namespace orvista::ctrl {

class cCtrl;

// Settings that only the other build of the software has.
std::vector<cCtrl*> SettingsOfOtherBuild();

}  // namespace orvista::ctrl
