// The countdown that wants its button pressed, and the pad to draw on with the knobs.
#include "settings/preferences/preference_controls.h"

namespace orvista::ctrl {

// clang-format off
cEnumCtrl<eState> lostPressTheButton({
    .group = Group::pref, .index = 11, .name = "lostPressTheButton", .label = "The Button",
    .attributes = notRecalled | factoryDefaultOnly | noLimitMessage,
});
cI32Ctrl lostCountdown({
    .group = Group::pref, .index = 12, .name = "lostCountdown", .label = "Countdown",
    .initial = 6480, .limits = {-1, 6480, 1, 1}, .digits = 4, .format = seconds,
    .attributes = notRecalled | factoryDefaultOnly | noLimitMessage,
});

cMntCtrl etchClear({
    .group = Group::pref, .index = 13, .name = "etchClear", .label = "Etch Clear",
});
cEnumCtrl<eState> etchPenState({
    .group = Group::pref, .index = 14, .name = "etchPenState", .label = "Etch Pen",
    .initial = eState::on, .attributes = notRecalled,
});
cEnumCtrl<eColor> etchColor({
    .group = Group::pref, .index = 15, .name = "etchColor", .label = "Etch Color",
    .initial = eColor::white, .count = 256, .unlimited = true, .attributes = notRecalled,
});
cI32Ctrl etchX({
    .group = Group::pref, .index = 16, .name = "etchX", .label = "Etch X",
    .initial = 399, .limits = {0, 799, 1, 1}, .digits = 4, .attributes = notRecalled | noLimitMessage,
});
cI32Ctrl etchY({
    .group = Group::pref, .index = 17, .name = "etchY", .label = "Etch Y",
    .initial = 239, .limits = {0, 419, 1, 1}, .digits = 4, .attributes = notRecalled | noLimitMessage,
});
// clang-format on

}  // namespace orvista::ctrl
