/*
 * Defines two self-test actions, one of them for the front panel; neither depends on another
 * control.
 */
#include "settings/areas/system/system_controls.h"

namespace orvista::ctrl {

// clang-format off
cMntCtrl userSelftest({
    .group = Group::test, .index = 0, .name = "userSelftest", .label = "User Selftest",
});
cMntCtrl userFpSelftest({
    .group = Group::test, .index = 1, .name = "userFpSelftest", .label = "User Front Panel Selftest",
});
// clang-format on

}  // namespace orvista::ctrl
