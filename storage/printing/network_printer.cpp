// Address and account of the two network printers.
#include "settings/system/system_controls.h"
#include "settings/ui/ui_controls.h"
#include "storage/requests/request_attributes.h"

namespace orvista::ctrl {

namespace {

constexpr const char* passwordCharacters =
    "`~!@#$%^&*()-=_+[]\\;',./{}|:\"<>?ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789 ";
constexpr int networkPrinters = 2;

}  // namespace

// clang-format off
cStringCtrl networkPrintDomain({
    .group = Group::sys, .index = 51, .name = "networkPrintDomain", .label = "Network Print Domain",
    .characters = "~!@#$%^&()-_'{}.abcdefghijklmnopqrstuvwxyz0123456789", .length = 52, .attributes = userChoice,
});
cStringCtrl networkPrintUsername({
    .group = Group::sys, .index = 52, .name = "networkPrintUsername", .label = "Network Print Username",
    .characters = "abcdefghijklmnopqrstuvwxyz0123456789-_. ", .length = 25, .attributes = userChoice,
});
cStringCtrl networkPrintPwd({
    .group = Group::sys, .index = 53, .name = "networkPrintPwd", .label = "Network Print Pwd",
    .characters = passwordCharacters, .length = 25, .attributes = notRecalled | factoryDefaultOnly | secret,
});
cStringCtrl networkPrintMaskedPwd({  // for the screen; it shows the character that is being typed, so it is secret too
    .group = Group::sys, .index = 56, .name = "networkPrintMaskedPwd", .label = "Network Print Masked Pwd",
    .characters = passwordCharacters, .length = 25, .attributes = notRecalled | factoryDefaultOnly | secret,
});
cMntCtrl networkPrintClearPwd({
    .group = Group::sys, .index = 54, .name = "networkPrintClearPwd", .label = "Network Print Clear Pwd",
});
cEnumCtrl<eState> networkPrintPwdApplied({
    .group = Group::sys, .index = 55, .name = "networkPrintPwdApplied", .label = "Network Print Pwd Applied",
    .initial = eState::on, .values = yesNoValues, .attributes = notRecalled | factoryDefaultOnly,
});
cMntCtrl networkPrintPartialPwdMask({
    .group = Group::sys, .index = 57, .name = "networkPrintPartialPwdMask",
    .label = "Network Print Partial Pwd Mask", .dependsOn = {&networkPrintPwd, &outCharSelect},
});
cMntCtrl networkPrintFullPwdMask({
    .group = Group::sys, .index = 58, .name = "networkPrintFullPwdMask", .label = "Network Print Full Pwd Mask",
    .dependsOn = {&menuEntryIn, &networkPrintCtrlSel},
});

cEnumCtrl<int> networkPrintAddrIndex({
    .group = Group::sys, .index = 59, .name = "networkPrintAddrIndex", .label = "Network Print Address Index",
    .count = networkPrinters, .attributes = immediate | userChoice,
});
cStringCtrl networkPrintAddress({
    .group = Group::sys, .index = 60, .name = "networkPrintAddress", .label = "Network Print Address",
    .characters = "~!@#$%^&()-_'{}:abcdefghijklmnopqrstuvwxyz0123456789/\\. ", .length = 52,
    .muxedBy = &networkPrintAddrIndex, .muxCount = networkPrinters, .attributes = userChoice,
});
cEnumCtrl<eNetPrintStatus> networkPrintStatus({
    .group = Group::sys, .index = 63, .name = "networkPrintStatus", .label = "Network Print Status",
    .muxedBy = &networkPrintAddrIndex, .muxCount = networkPrinters, .attributes = notRecalled,
});
cMntCtrl networkPrintConfig({
    .group = Group::sys, .index = 61, .name = "networkPrintConfig", .label = "Network Print Config",
});
cMntCtrl networkPrintConfigComp({
    .group = Group::sys, .index = 62, .name = "networkPrintConfigComp", .label = "Network Print Config Comp",
});
// clang-format on

}  // namespace orvista::ctrl
