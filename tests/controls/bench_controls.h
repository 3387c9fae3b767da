// Settings of a small instrument that exists in tests alone: every kind, families, muxed ones, an ordered pair, a
// password.
#pragma once

#include <string>
#include <vector>

#include "controls/controls.h"

namespace bench {

using namespace orvista;
using namespace orvista::ctrl;

enum class eSpeed { slow, medium, fast, turbo };
inline constexpr tEnumEntry speedValues[] = {
    {eSpeed::fast, "Fast", "fast", "FAST"}, {eSpeed::medium, "Medium", "medium", "MEDium"}, separator,
    {eSpeed::slow, "Slow", "slow", "SLOW"}, {eSpeed::turbo, "Turbo", "turbo", "TURBo"},
};
constexpr tEnumTable Values(eSpeed) {
    return speedValues;
}

enum class ePage {};

extern cEnumCtrl<eState> power;
extern cEnumCtrl<eSpeed> speed;
extern cEnumCtrl<eState> locked;
extern cEnumCtrl<ePage> page;
extern cF64Ctrl scale;
extern cF64Ctrl range;
extern cI32Ctrl averages;
extern cUi32Ctrl address;
extern cF32Ctrl contrast;
extern cStringCtrl title;
extern cStringCtrl password;
extern cMntCtrl press;
extern cMntCtrl apply;
extern cEnumCtrl<eSpeed> gear;

extern PerChannel<cF64Ctrl> inputScale;
extern PerChannel<cEnumCtrl<eState>> inputOn;
extern PerChannel<cMntCtrl> inputApply;
extern Family<cF64Ctrl, 3> gain;

extern cF64Ctrl levelHigh;
extern cF64Ctrl levelLow;

extern cEnumCtrl<int> busSelect;
extern cI32Ctrl busRate;
extern cI32Ctrl busLimit;
extern cStringCtrl busLabel;
extern cMntCtrl busApply;

// Names of the settings whose on-change routines ran since the last call, muxed ones with their index.
std::vector<std::string> TakeLog();

// Brings the settings up afresh, with their first values, and resolves them.
void Start();

}  // namespace bench
