/*
 * Defines the settings of the trigger on video signals. The standard is the root: tvMode follows
 * it, tvLine follows both, and so does the holdoff in fields follow the standard. tvRawMode acts
 * outside this set, as trigCoup names it as a parent. Except for tvAutoSet, the settings here are
 * parents of trigConfig, so a new one that shapes the trigger belongs in that list too.
 */
#include "settings/areas/trigger/trigger_controls.h"

namespace orvista::ctrl {

// clang-format off
cEnumCtrl<eChanId> tvSrc({
    .group = Group::trig, .index = 22, .name = "tvSrc", .label = "TV Source", .initial = eChanId::ch1,
    .allowed = kAnalogSources,
});
cEnumCtrl<eTvMode> tvMode({
    .group = Group::trig, .index = 23, .name = "tvMode", .label = "TV Mode", .initial = eTvMode::field1,
    .allowed = {eTvMode::field1, eTvMode::field2, eTvMode::allFields, eTvMode::allLines, eTvMode::line,
                eTvMode::lineField1, eTvMode::lineField2, eTvMode::lineAlternate},
    .dependsOn = {&tvStd},
});
cEnumCtrl<eSlope> tvPolarity({
    .group = Group::trig, .index = 24, .name = "tvPolarity", .label = "TV Polarity", .initial = eSlope::negative,
    .values = polarityValues, .allowed = {eSlope::negative, eSlope::positive},
});
cEnumCtrl<eTvStandard> tvStd({
    .group = Group::trig, .index = 25, .name = "tvStd", .label = "TV Standard", .initial = eTvStandard::ntsc,
});
// Lines count from 1, and the upper limit of 1024 takes up all four digits. A line number has a
// meaning only together with the standard and the mode, hence the two parents.
cI32Ctrl tvLine({
    .group = Group::trig, .index = 26, .name = "tvLine", .label = "TV Line", .initial = 1, .limits = {1, 1024, 1},
    .digits = 4,
    .dependsOn = {&tvStd, &tvMode},
});
cF64Ctrl tvGenTime({
    .group = Group::trig, .index = 27, .name = "tvGenTime", .label = "TV Generic Time", .initial = 26e-6,
    .limits = {20e-9, 300e-6, 10e-9}, .digits = 15, .format = seconds,
});
cI32Ctrl tvGenEdge({
    .group = Group::trig, .index = 28, .name = "tvGenEdge", .label = "TV Generic Edge", .initial = 1,
    .limits = {1, 4095, 1}, .digits = 8,
});
cEnumCtrl<eState> tvHorzSyncEnable({
    .group = Group::trig, .index = 29, .name = "tvHorzSyncEnable", .label = "TV Horz Sync Enable",
});
// 0 lies below the lower limit of 1 us, so it is the limit that gives the first value: whoever
// moves the limit moves the start as well.
cF64Ctrl tvHorzSync({
    .group = Group::trig, .index = 30, .name = "tvHorzSync", .label = "TV Horz Sync",
    .initial = 0,  // comes up at the shortest time
    .limits = {1e-6, 200e-6, 10e-9},
    .digits = 15, .format = seconds,
});
cMntCtrl tvAutoSet({
    .group = Group::trig, .index = 31, .name = "tvAutoSet", .label = "TV AutoSet",
});
cEnumCtrl<eState> tvRawMode({
    .group = Group::trig, .index = 32, .name = "tvRawMode", .label = "TV Raw Mode",
    .attributes = notRecalled | factoryDefaultOnly,
});
// clang-format on

}  // namespace orvista::ctrl
