/*
 * Defines the controls for date and time together with two actions: updateClock, which depends on
 * nothing, and setClockHw, which lists all six fields so that date and time are handled as one.
 */
#include "settings/areas/system/system_controls.h"

namespace orvista::ctrl {

// clang-format off
cMntCtrl updateClock({
    .group = Group::sys, .index = 26, .name = "updateClock", .label = "Update Clock",
});
cI32Ctrl year({
    .group = Group::sys, .index = 33, .name = "year", .label = "Year",
    .initial = 1, .limits = {2009, 2099, 1}, .digits = 4, .attributes = notRecalled,
});
cEnumCtrl<Month> month({
    .group = Group::sys, .index = 32, .name = "month", .label = "Month",
    .attributes = notRecalled, .dependsOn = {&year},
});
// The limit of 31 fits the longest months only. Year and month are both dependencies because the
// length of a month can need both: February has 29 days in 2024 and 28 in 2023.
cI32Ctrl day({
    .group = Group::sys, .index = 31, .name = "day", .label = "Day",
    .initial = 1, .limits = {1, 31, 1}, .digits = 2, .attributes = notRecalled, .dependsOn = {&year, &month},
});
cI32Ctrl hour({
    .group = Group::sys, .index = 30, .name = "hour", .label = "Hour",
    .limits = {0, 23, 1}, .digits = 2, .attributes = notRecalled,
});
cI32Ctrl minute({
    .group = Group::sys, .index = 29, .name = "minute", .label = "Minute",
    .limits = {0, 59, 1}, .digits = 2, .attributes = notRecalled,
});
cI32Ctrl second({
    .group = Group::sys, .index = 28, .name = "second", .label = "Second",
    .limits = {0, 59, 1}, .digits = 2, .format = seconds, .attributes = notRecalled,
});
cMntCtrl setClockHw({
    .group = Group::sys, .index = 27, .name = "setClockHw", .label = "Set Clock",
    .dependsOn = {&year, &month, &day, &hour, &minute, &second},
});
// clang-format on

}  // namespace orvista::ctrl
