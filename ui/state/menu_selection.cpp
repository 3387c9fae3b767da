#include "settings/areas/ui/ui_controls.h"

#include "settings/areas/search/search_controls.h"
#include "settings/areas/serial/serial_controls.h"
#include "settings/areas/system/message_controls.h"
#include "settings/areas/timebase/timebase_controls.h"
#include "settings/areas/wavegen/wavegen_controls.h"

namespace orvista::ctrl {

// clang-format off
cEnumCtrl<eMenuId> menu({
    .group = Group::ui, .index = 0, .name = "menu", .label = "Menu", .initial = eMenuId::start, .count = menuCount,
    .unlimited = true, .attributes = notRecalled | noLimitMessage,
    .dependsOn = {&configTimeMode, &canTrig, &linTrig, &frayTrig, &frayError, &searchMode, &fgenSignal},
});
cEnumCtrl<eEntryInputDeviceId> menuEntryIn({
    .group = Group::ui, .index = 1, .name = "menuEntryIn", .label = "Menu Entry Index", .count = entryCount,
    .unlimited = true, .attributes = notRecalled,
});
cMntCtrl connectKey({
    .group = Group::ui, .index = 24, .name = "connectKey", .label = "Connect Key",
});
cMntCtrl connectSoftkey({
    .group = Group::ui, .index = 25, .name = "connectSoftkey", .label = "Connect Softkey",
});
cEnumCtrl<ScreenSaverState> screenSaverState({
    .group = Group::ui, .index = 26, .name = "screenSaverState", .label = "Screen Saver State", .count = 3,
    .attributes = notRecalled | noLimitMessage,
});
cEnumCtrl<eAcqRefSignalMode> acqRefSignalSelect({
    .group = Group::ui, .index = 43, .name = "acqRefSignalSelect", .label = "Acq Ref Signal Select",
    .mayBeEmpty = true, .attributes = notRecalled | noLimitMessage,
});
cEnumCtrl<eFuncSel> funcSel({
    .group = Group::ui, .index = 49, .name = "funcSel", .label = "Function Select", .initial = eFuncSel::f1,
    .attributes = notRecalled | noLimitMessage,
});
cMntCtrl updateTrigModeNode({
    .group = Group::ui, .index = 92, .name = "updateTrigModeNode", .label = "Update Trig Mode Node",
    .dependsOn = {&selectLang, &serialDecodeMode},
});
cMntCtrl updateDemoNode({
    .group = Group::ui, .index = 93, .name = "updateDemoNode", .label = "Update Demo Node",
    .dependsOn = {&selectLang},
});
// clang-format on

}  // namespace orvista::ctrl
