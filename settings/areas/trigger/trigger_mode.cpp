/*
 * Defines the settings that shape triggering in general: mode, sweep, holdoff, coupling, the two
 * rejections and level selection. Each is one row of data without callbacks of its own, and its
 * dependsOn names the settings that it follows. The mode stands near the root: it follows the
 * timebase and the serial decoder, while coupling, rejections and level selection follow it.
 * trigHoldoffConfig follows the holdoff, and trigTimer follows both of these and the mode.
 */
#include "settings/areas/trigger/trigger_controls.h"

#include "settings/areas/serial/serial_controls.h"
#include "settings/areas/timebase/timebase_controls.h"

namespace orvista::ctrl {

// clang-format off
cEnumCtrl<eTrigMode> trigMode({
    .group = Group::trig, .index = 0, .name = "trigMode", .label = "Trigger Mode", .initial = eTrigMode::edge,
    .dependsOn = {&timeMode, &serialDecodeMode, &serialDecodeMasterState, &serialDecodeState},
});
cEnumCtrl<eTrigSweepMode> trigSweepMode({
    .group = Group::trig, .index = 1, .name = "trigSweepMode", .label = "Trigger Sweep Mode",
    .initial = eTrigSweepMode::automatic,
    .dependsOn = {&runMode},
});
// Holdoff starts at its lower limit. Just below 10 s, a grain of 5 ns needs ten significant digits
// (9.999999995), so 15 are enough where the seven of a float would not be.
cF64Ctrl trigHoldoff({
    .group = Group::trig, .index = 2, .name = "trigHoldoff", .label = "Trigger Holdoff", .initial = 40e-9,
    .limits = {40e-9, 10, 5e-9}, .digits = 15, .format = seconds,
    .dependsOn = {&mainDelay},
});
cF64Ctrl trigHoldoffTvField({
    .group = Group::trig, .index = 3, .name = "trigHoldoffTvField", .label = "Trigger Holdoff TV Field",
    .limits = {0, 10000000, 10e-9, 0.5}, .digits = 15, .format = tvFields,
    .dependsOn = {&tvStd},
});
cMntCtrl trigHoldoffConfig({
    .group = Group::trig, .index = 4, .name = "trigHoldoffConfig", .label = "Trigger Holdoff Config",
    .dependsOn = {&trigHoldoff},
});
cMntCtrl trigHoldoffForce({
    .group = Group::trig, .index = 5, .name = "trigHoldoffForce", .label = "Trigger Holdoff Force",
});
// trigCoup is defined further down, yet can be named here: only its address is taken, and that is
// valid before the object is constructed.
cEnumCtrl<eBwLimit> trigHfRej({
    .group = Group::trig, .index = 6, .name = "trigHfRej", .label = "Trig HF Reject", .initial = eBwLimit::off,
    .dependsOn = {&trigMode, &trigCoup},
});
cEnumCtrl<eNRejLimit> trigNRej({
    .group = Group::trig, .index = 7, .name = "trigNRej", .label = "Trig Noise Reject", .initial = eNRejLimit::off,
    .dependsOn = {&trigMode},
});
cEnumCtrl<eCoupling> trigCoup({
    .group = Group::trig, .index = 8, .name = "trigCoup", .label = "Trig Coupling", .initial = eCoupling::dc,
    .allowed = {eCoupling::dc, eCoupling::ac, eCoupling::lfReject, eCoupling::tv},
    .dependsOn = {&trigMode, &tvRawMode},
});
// Index 9 isn't free: trigTimer has it in the same group.
cMntCtrl trigLevelAutoset({
    .group = Group::trig, .index = 10, .name = "trigLevelAutoset", .label = "trig Level Autoset",
});
cMntCtrl trigForceTrigger({
    .group = Group::trig, .index = 11, .name = "trigForceTrigger", .label = "Force Trigger",
});
cEnumCtrl<eTrigLevelSel> trigLevelSel({
    .group = Group::trig, .index = 53, .name = "trigLevelSel", .label = "Trig Level Select",
    .initial = eTrigLevelSel::normal,
    .dependsOn = {&trigMode, &serialDecodeMode},
});
// clang-format on

}  // namespace orvista::ctrl
