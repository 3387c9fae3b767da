// The list of decoded packets.
#include "settings/display/display_controls.h"
#include "settings/mask/mask_controls.h"
#include "settings/power/power_controls.h"
#include "settings/serial/serial_controls.h"
#include "settings/timebase/timebase_controls.h"

namespace orvista::ctrl {

// clang-format off
cEnumCtrl<eListerDisp> listerDisplay({
    .group = Group::disp, .index = 20, .name = "listerDisplay", .label = "Lister Display",
    .allowed = {eListerDisp::off},  // until packets are decoded
    .dependsOn = {&timeMode, &maskTestState, &serialDecodeMasterState, &serialDecodeState, &pwrState},
});
cMntCtrl listerUpdate({
    .group = Group::disp, .index = 21, .name = "listerUpdate", .label = "Update Lister",
    .dependsOn = {&listerDisplay, &runMode, &serialConfig},
});
cMntCtrl listerSetProtocol({
    .group = Group::disp, .index = 22, .name = "listerSetProtocol", .label = "Lister Set Protocol",
    .dependsOn = {&listerDisplay, &serialDecodeState, &serialDecodeMode, &linStandard},
});
cMntCtrl listerIndexZoom({
    .group = Group::disp, .index = 23, .name = "listerIndexZoom", .label = "Lister Zoom",
});
cMntCtrl listerIndexUndoZoom({
    .group = Group::disp, .index = 24, .name = "listerIndexUndoZoom", .label = "Lister Undo Zoom",
});
cEnumCtrl<eState> listerLockToTime({
    .group = Group::disp, .index = 25, .name = "listerLockToTime", .label = "Lister Lock To Time",
    .initial = eState::on,
});
cEnumCtrl<eListerTimeFormat> listerTimeFormat({
    .group = Group::disp, .index = 26, .name = "listerTimeFormat", .label = "lister Time Format",
});
// clang-format on

}  // namespace orvista::ctrl
