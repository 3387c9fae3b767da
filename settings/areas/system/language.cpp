/*
 * Defines the controls that select a language and run message tests; selectLang lists updateLang
 * and so follows that action.
 */
#include "settings/areas/system/message_controls.h"

namespace orvista::ctrl {

// clang-format off
cMntCtrl updateLang({
    .group = Group::msg, .index = 0, .name = "updateLang", .label = "Update Lang",
});
cEnumCtrl<Lang> selectLang({
    .group = Group::msg, .index = 1, .name = "selectLang", .label = "Select Lang", .dependsOn = {&updateLang},
});
cEnumCtrl<eTestMsgType> selectMsgTest({
    .group = Group::msg, .index = 2, .name = "selectMsgTest", .label = "Select Msg Test",
});
cMntCtrl runMsgTest({
    .group = Group::msg, .index = 3, .name = "runMsgTest", .label = "Run Msg Test",
});
// Both ends of the range count, so 1524 different values can be selected, the last being 1523.
cI32Ctrl selectMsgMeaning({
    .group = Group::msg, .index = 4, .name = "selectMsgMeaning", .label = "Select Msg Meaning",
    .limits = {0, 1523, 1}, .digits = 4,
});
// clang-format on

}  // namespace orvista::ctrl
