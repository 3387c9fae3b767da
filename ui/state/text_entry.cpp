#include "settings/ui/ui_controls.h"

#include "settings/display/display_controls.h"
#include "settings/lan/lan_controls.h"
#include "settings/preferences/preference_controls.h"
#include "settings/serial/protocols.h"
#include "settings/system/system_controls.h"
#include "settings/trigger/trigger_controls.h"

namespace orvista::ctrl {

// clang-format off
cEnumCtrl<eChanId> labelChan({
    .group = Group::ui, .index = 2, .name = "labelChan", .label = "Label Chan", .initial = eChanId::ch1,
    .allowed = kAnalogSources | kDigitalSources | kReferences | cSourceSet{eChanId::f1}, .mayBeEmpty = true,
    .dependsOn = {&busSignals, &trigMode},
});
cMntCtrl labelEnter({
    .group = Group::ui, .index = 3, .name = "labelEnter", .label = "Label Enter",
});
cI32Ctrl predefLabel({
    .group = Group::ui, .index = 4, .name = "predefLabel", .label = "PreDef Label", .limits = {0, 74, 1},
    .attributes = notRecalled | noLimitMessage,
});
cMntCtrl predefEnter({
    .group = Group::ui, .index = 5, .name = "predefEnter", .label = "PreDef Enter",
    .dependsOn = {&menuEntryIn},
});
cStringCtrl newLabel({
    .group = Group::ui, .index = 6, .name = "newLabel", .label = "New Label", .initial = "NO_LBL",
    .characters = "ABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789_~!#-+:./\\ ", .length = 10,
});
cStringCtrl newFile({
    .group = Group::ui, .index = 7, .name = "newFile", .label = "New File", .initial = "scope_0",
    .characters = "abcdefghijklmnopqrstuvwxyz0123456789_ABCDEFGHIJKLMNOPQRSTUVWXYZ/\\:,.-+=~!@#$%^&()[]{};' ",
    .length = 20,
});
cI32Ctrl outCharSelect({
    .group = Group::ui, .index = 8, .name = "outCharSelect", .label = "Out Char Select", .limits = {0, 0, 1},
    .attributes = notRecalled | noLimitMessage,
    .dependsOn = {&menu, &networkPrintCtrlSel, &newLabel, &newFile, &screenSaverText, &hostName, &networkPrintDomain,
                  &networkPrintUsername, &networkPrintPwd, &networkPrintAddress, &remoteLogFileName, &annotationText},
});
cI32Ctrl inCharSelect({
    .group = Group::ui, .index = 9, .name = "inCharSelect", .label = "In Char Select", .limits = {0, 0, 1},
    .attributes = notRecalled | noLimitMessage,
    .dependsOn = {&menu, &outCharSelect, &labelChan, &labelEnter, &networkPrintCtrlSel, &newLabel, &newFile,
                  &screenSaverText, &hostName, &networkPrintDomain, &networkPrintUsername, &networkPrintPwd,
                  &networkPrintAddress, &remoteLogFileName, &annotationText},
});
cMntCtrl labelPosition({
    .group = Group::ui, .index = 10, .name = "labelPosition", .label = "Label Position",
});
cMntCtrl eraseLabel({
    .group = Group::ui, .index = 11, .name = "eraseLabel", .label = "Erase Label",
});
cMntCtrl defaultLabel({
    .group = Group::ui, .index = 12, .name = "defaultLabel", .label = "Default Label",
});
cMntCtrl annotationNextChar({
    .group = Group::ui, .index = 94, .name = "annotationNextChar", .label = "Annotation Next Char",
});
cMntCtrl annotationPrevChar({
    .group = Group::ui, .index = 95, .name = "annotationPrevChar", .label = "Annotation Prev Char",
});
// clang-format on

}  // namespace orvista::ctrl
