/*
 * Defines the settings for triggers on a pattern, on a sequence of patterns and edges, and on
 * edges joined by OR. Patterns are strings of 39 characters, and the characters allowed differ
 * between the three kinds. The pattern and OR strings depend on trigger mode and serial decoding,
 * while the sequence strings have no dependencies. Beside the strings stand controls for one
 * channel at a time, such as orChan with orSlope.
 */
#include "settings/areas/trigger/trigger_controls.h"

#include "settings/areas/digital/digital_controls.h"
#include "settings/areas/serial/serial_controls.h"
#include "settings/areas/trigger/trigger_sources.h"
#include "settings/areas/ui/ui_controls.h"

namespace orvista::ctrl {

// clang-format off
cStringCtrl patnPattern({
    .group = Group::trig, .index = 33, .name = "patnPattern", .label = "Pattern", .initial = AnyPattern(39),
    .characters = "X01RF", .length = 39,
    .dependsOn = {&m1553InputLow, &serialDecodeMasterState, &serialDecodeState, &serialDecodeMode, &trigMode,
                  &a429Src},
});
// Follows the pattern because the string can hold edges (R, F) as well as levels, and an edge
// lasts only an instant. Which qualifiers make sense can therefore change with the string.
cEnumCtrl<ePatternQual> patnQual({
    .group = Group::trig, .index = 34, .name = "patnQual", .label = "Pattern Qualifier",
    .initial = ePatternQual::entered,
    .dependsOn = {&patnPattern},
});
// Takes digital buses besides the trigger sources, which orChan does not. Through patnQual it also
// comes after the pattern string.
cEnumCtrl<eChanId> patnChan({
    .group = Group::trig, .index = 35, .name = "patnChan", .label = "Pattern Chan", .initial = eChanId::ch1,
    .allowed = kTriggerSources | kDigitalBuses, .mayBeEmpty = true,
    .dependsOn = {&menu, &patnQual, &m1553InputLow, &serialDecodeMasterState, &serialDecodeState, &serialDecodeMode,
                  &trigMode, &a429Src},
});
cI32Ctrl patnBus1HexDataSel({
    .group = Group::trig, .index = 36, .name = "patnBus1HexDataSel", .label = "Pattern Bus 1 Hex Data Select",
    .initial = 4,  // comes up at the highest digit
    .limits = {0, 3, 1}, .digits = 3, .attributes = notRecalled,
    .dependsOn = {&digitalBus1BitState},
});
cI32Ctrl patnBus2HexDataSel({
    .group = Group::trig, .index = 37, .name = "patnBus2HexDataSel", .label = "Pattern Bus 2 Hex Data Select",
    .initial = 4,  // comes up at the highest digit
    .limits = {0, 3, 1}, .digits = 3, .attributes = notRecalled,
    .dependsOn = {&digitalBus2BitState},
});
// Takes levels only: R and F are missing because the edges of a sequence have their own source and
// slope controls. The 39 stands here twice, for the initial string and for the length, and both
// have to change together.
cStringCtrl seqPattern1({
    .group = Group::trig, .index = 38, .name = "seqPattern1", .label = "Sequence Pattern 1",
    .initial = AnyPattern(39), .characters = "01X", .length = 39,
});
// Starts at none, and keepsEmpty goes with that, so a sequence can do without this edge. The
// sources patnChan and orChan may be empty too but do not have keepsEmpty.
cEnumCtrl<eChanId> seqE1Src({
    .group = Group::trig, .index = 39, .name = "seqE1Src", .label = "Sequence Edge 1 Source",
    .initial = eChanId::none, .allowed = kTriggerSources | kDigitalBuses, .mayBeEmpty = true, .keepsEmpty = true,
});
cEnumCtrl<eSlope> seqE1Slope({
    .group = Group::trig, .index = 40, .name = "seqE1Slope", .label = "Sequence Edge 1 Slope",
    .initial = eSlope::positive, .allowed = {eSlope::negative, eSlope::positive},
});
cStringCtrl seqPattern2({
    .group = Group::trig, .index = 41, .name = "seqPattern2", .label = "Sequence Pattern 2",
    .initial = AnyPattern(39), .characters = "01X", .length = 39,
});
cEnumCtrl<eChanId> seqE2Src({
    .group = Group::trig, .index = 42, .name = "seqE2Src", .label = "Sequence Edge 2 Source",
    .initial = eChanId::none, .allowed = kTriggerSources | kDigitalBuses, .mayBeEmpty = true, .keepsEmpty = true,
});
cEnumCtrl<eSlope> seqE2Slope({
    .group = Group::trig, .index = 43, .name = "seqE2Slope", .label = "Sequence Edge 2 Slope",
    .initial = eSlope::positive, .allowed = {eSlope::negative, eSlope::positive},
});
cEnumCtrl<eSeqFind> seqFind({
    .group = Group::trig, .index = 44, .name = "seqFind", .label = "Sequence Find",
    .initial = eSeqFind::pattern1Entered,
});
cEnumCtrl<eSeqTrig> seqTrigger({
    .group = Group::trig, .index = 45, .name = "seqTrigger", .label = "Sequence Trigger",
    .initial = eSeqTrig::pattern2Entered,
});
// Lists both the find and the trigger condition, so set those two first and the reset after them.
cEnumCtrl<eSeqReset> seqReset({
    .group = Group::trig, .index = 46, .name = "seqReset", .label = "Sequence Reset", .initial = eSeqReset::none,
    .dependsOn = {&seqFind, &seqTrigger},
});
cI32Ctrl seqEventCount({
    .group = Group::trig, .index = 47, .name = "seqEventCount", .label = "Sequence Event Count", .initial = 1,
    .limits = {1, 32766, 1}, .digits = 5,
});
// The lower limit and the step are both 10 ns, so the initial 100 ns is the tenth value of the
// grid.
cF64Ctrl seqTimeout({
    .group = Group::trig, .index = 48, .name = "seqTimeout", .label = "Sequence Timeout", .initial = 100e-9,
    .limits = {10e-9, 10, 10e-9}, .digits = 15, .format = seconds,
});
// Takes edges but no levels, so 0 and 1 are missing from the set. Its four characters match the
// four values allowed in orSlope: X for any, R for rising, F for falling and E for either edge.
cStringCtrl orData({
    .group = Group::trig, .index = 71, .name = "orData", .label = "Or Data", .initial = AnyPattern(39),
    .characters = "XRFE", .length = 39,
    .dependsOn = {&m1553InputLow, &serialDecodeMasterState, &serialDecodeState, &serialDecodeMode, &trigMode,
                  &a429Src},
});
// Not recalled, and neither is orSlope, while orData is. The string holds the setup, and these two
// give a view of it one channel at a time.
cEnumCtrl<eChanId> orChan({
    .group = Group::trig, .index = 72, .name = "orChan", .label = "Or Chan", .initial = eChanId::ch1,
    .allowed = kTriggerSources, .mayBeEmpty = true, .attributes = notRecalled,
    .dependsOn = {&m1553InputLow, &serialDecodeMasterState, &serialDecodeState, &serialDecodeMode, &trigMode,
                  &a429Src},
});
// Depends on both the channel and the string, so it has to be brought up to date when either
// changes. If the newly chosen channel has an F in orData, the matching value here is falling.
cEnumCtrl<ePattern> orSlope({
    .group = Group::trig, .index = 73, .name = "orSlope", .label = "Or Slope", .initial = ePattern::rising,
    .allowed = {ePattern::any, ePattern::rising, ePattern::falling, ePattern::eitherEdge}, .attributes = notRecalled,
    .dependsOn = {&orChan, &orData},
});
// clang-format on

}  // namespace orvista::ctrl
