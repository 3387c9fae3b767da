// The log of remote commands.
#include "settings/areas/system/system_controls.h"
#include "storage/requests/request_attributes.h"

namespace orvista::ctrl {

// clang-format off
cEnumCtrl<eState> remoteLogState({  // goes off when its target changes
    .group = Group::sys, .index = 65, .name = "remoteLogState", .label = "Remote Log State",
    .attributes = notRecalled, .dependsOn = {&remoteLogDest, &remoteLogFilePath, &remoteLogFileName},
});
cEnumCtrl<eRemLogDest> remoteLogDest({
    .group = Group::sys, .index = 66, .name = "remoteLogDest", .label = "Remote Log Destination",
    .initial = eRemLogDest::fileAndScreen, .attributes = notRecalled | recalledAtPowerOn | noBounceBack,
    .dependsOn = {&remoteLogFilePath, &remoteLogReadDir},
});
cEnumCtrl<eRemLogWriteMode> remoteLogWriteMode({
    .group = Group::sys, .index = 67, .name = "remoteLogWriteMode", .label = "Remote Log Write Mode",
    .attributes = notRecalled | recalledAtPowerOn,
});
cMntCtrl remoteLogPublish({
    .group = Group::sys, .index = 68, .name = "remoteLogPublish", .label = "Remote Log Publish",
});
cEnumCtrl<eState> remoteLogScreenDisp({
    .group = Group::sys, .index = 69, .name = "remoteLogScreenDisp", .label = "Remote Log Screen Disp",
    .attributes = notRecalled | recalledAtPowerOn,
});
cEnumCtrl<eState> remoteLogTransparent({
    .group = Group::sys, .index = 70, .name = "remoteLogTransparent", .label = "Remote Log Transparent",
    .initial = eState::on, .attributes = notRecalled | recalledAtPowerOn,
});
cStringCtrl remoteLogFileName({
    .group = Group::sys, .index = 73, .name = "remoteLogFileName", .label = "Remote Log File Name",
    .initial = "scpi_log", .characters = pathCharacters, .length = 21, .attributes = notRecalled | recalledAtPowerOn,
});
// clang-format on

}  // namespace orvista::ctrl
