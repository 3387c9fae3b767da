// Where a source's edges begin and end. Each source has its own thresholds.
#include <cfloat>

#include "settings/areas/measurement/measurement_controls.h"

namespace orvista::ctrl {

namespace {

// One range fits all sources, so the percent controls do without the muxedLimits attribute that
// the absolute ones carry.
constexpr Limits percentLimits{0, 100, 1, 1};
// This is the whole finite range of a double, so the numbers by themselves hold nothing back. A
// control that uses them needs muxedLimits.
constexpr Limits levelLimits{-DBL_MAX, DBL_MAX};  // those of the source's offset

}  // namespace

// clang-format off
cEnumCtrl<eChanId> measDefThresholdSrc({
    .group = Group::meas, .index = 25, .name = "measDefThresholdSrc", .label = "Meas Def Threshold Src",
    .initial = eChanId::ch1, .attributes = immediate,
});
// There are kSources copies of this value, and measDefThresholdSrc picks the one that is reached.
// Select the source before reading or setting it.
cEnumCtrl<eThresholdDef> measDefThresholdType({
    .group = Group::meas, .index = 18, .name = "measDefThresholdType", .label = "Meas Def Threshold Type",
    .muxedBy = &measDefThresholdSrc, .muxCount = kSources, .attributes = muxedLimits,
});
// The above and below links keep the three percentages in order. They join neighbours only: from
// 90, 50 and 10, the middle has room between 10 and 90, and top and bottom are held apart through
// it. The middle control is defined further down, which works because only its address is taken
// here.
cF64Ctrl measDefThresholdPercentTop({
    .group = Group::meas, .index = 30, .name = "measDefThresholdPercentTop", .label = "Meas Def Top Percent",
    .initial = 90, .limits = percentLimits, .digits = 3, .format = percents, .above = &measDefThresholdPercentMid,
    .muxedBy = &measDefThresholdSrc, .muxCount = kSources,
});
// Each link has a counterpart: this control names the top in below, and the top names this one in
// above. Change both sides together.
cF64Ctrl measDefThresholdPercentMid({
    .group = Group::meas, .index = 31, .name = "measDefThresholdPercentMid", .label = "Meas Def Middle Percent",
    .initial = 50, .limits = percentLimits, .digits = 3, .format = percents,
    .above = &measDefThresholdPercentBot, .below = &measDefThresholdPercentTop,
    .muxedBy = &measDefThresholdSrc, .muxCount = kSources,
});
cF64Ctrl measDefThresholdPercentBot({
    .group = Group::meas, .index = 29, .name = "measDefThresholdPercentBot", .label = "Meas Def Bottom Percent",
    .initial = 10, .limits = percentLimits, .digits = 3, .format = percents, .below = &measDefThresholdPercentMid,
    .muxedBy = &measDefThresholdSrc, .muxCount = kSources,
});
cF64Ctrl measDefThresholdAbsoluteTop({
    .group = Group::meas, .index = 27, .name = "measDefThresholdAbsoluteTop", .label = "Meas Def Top Absolute",
    .initial = 1.5, .limits = levelLimits, .digits = 6, .format = volts, .above = &measDefThresholdAbsoluteMid,
    .muxedBy = &measDefThresholdSrc, .muxCount = kSources, .attributes = muxedLimits,
});
// The same chain as for the percentages, with its own three values: 0.8, 1.2 and 1.5 V from bottom
// to top.
cF64Ctrl measDefThresholdAbsoluteMid({
    .group = Group::meas, .index = 28, .name = "measDefThresholdAbsoluteMid", .label = "Meas Def Middle Absolute",
    .initial = 1.2, .limits = levelLimits, .digits = 6, .format = volts,
    .above = &measDefThresholdAbsoluteBot, .below = &measDefThresholdAbsoluteTop,
    .muxedBy = &measDefThresholdSrc, .muxCount = kSources, .attributes = muxedLimits,
});
cF64Ctrl measDefThresholdAbsoluteBot({
    .group = Group::meas, .index = 26, .name = "measDefThresholdAbsoluteBot", .label = "Meas Def Bottom Absolute",
    .initial = 0.8, .limits = levelLimits, .digits = 6, .format = volts, .below = &measDefThresholdAbsoluteMid,
    .muxedBy = &measDefThresholdSrc, .muxCount = kSources, .attributes = muxedLimits,
});
// Lists both sets of three thresholds and the type, so a change to any of the seven counts,
// whichever set is in use. The source is not among them, as muxedBy already ties the action to it.
cMntCtrl measDefUpdateThresholds({
    .group = Group::meas, .index = 32, .name = "measDefUpdateThresholds", .label = "Meas Def Update Thresholds",
    .muxedBy = &measDefThresholdSrc, .muxCount = kSources,
    .dependsOn = {&measDefThresholdAbsoluteBot, &measDefThresholdAbsoluteTop, &measDefThresholdAbsoluteMid,
                  &measDefThresholdPercentBot, &measDefThresholdPercentTop, &measDefThresholdPercentMid,
                  &measDefThresholdType},
});
// clang-format on

}  // namespace orvista::ctrl
