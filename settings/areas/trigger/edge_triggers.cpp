/*
 * Defines the settings of the triggers that look at edges, pulse widths and the time between
 * edges. Each kind has its own source and its own slope or polarity, so the values of one kind are
 * kept apart from those of another. Every source lists the same six controls, which cover trigger
 * mode and serial decoding; a further source of this sort would need them too. The allowed sets
 * differ by kind, from analog channels alone up to trigger sources together with digital buses.
 */
#include "settings/areas/trigger/trigger_controls.h"

#include "settings/areas/serial/serial_controls.h"
#include "settings/areas/timebase/timebase_controls.h"
#include "settings/areas/trigger/trigger_sources.h"
#include "settings/areas/wavegen/wavegen_controls.h"

namespace orvista::ctrl {

// clang-format off
cEnumCtrl<eChanId> edgeSrc({
    .group = Group::trig, .index = 12, .name = "edgeSrc", .label = "Edge Source", .initial = eChanId::ch1,
    .allowed = kEdgeSources,
    .dependsOn = {&m1553InputLow, &serialDecodeMasterState, &serialDecodeState, &serialDecodeMode, &trigMode,
                  &a429Src, &timeMode, &fgenSignal},
});
// Has no allowed list, unlike the other slopes and polarities here, so the choice is not narrowed
// at this point. The source is a dependency, which the other slopes do without.
cEnumCtrl<eSlope> edgeSlope({
    .group = Group::trig, .index = 13, .name = "edgeSlope", .label = "Edge Slope", .initial = eSlope::positive,
    .dependsOn = {&trigMode, &edgeSrc},
});
// With notRecalled, a stored setup does not bring this mode back.
cEnumCtrl<eState> edgeRandomMode({
    .group = Group::trig, .index = 14, .name = "edgeRandomMode", .label = "Edge Random Mode",
    .attributes = notRecalled | factoryDefaultOnly,
});
// May be empty, unlike edgeSrc, so code that uses the source has to allow for there being none.
cEnumCtrl<eChanId> glitchSrc({
    .group = Group::trig, .index = 15, .name = "glitchSrc", .label = "Glitch Source", .initial = eChanId::ch1,
    .allowed = kTriggerSources, .mayBeEmpty = true,
    .dependsOn = {&m1553InputLow, &serialDecodeMasterState, &serialDecodeState, &serialDecodeMode, &trigMode,
                  &a429Src},
});
// Stored as an eSlope but presented through polarityValues, since a pulse has a polarity and not a
// slope. The value either is left out, so one polarity is always chosen.
cEnumCtrl<eSlope> glitchPolarity({
    .group = Group::trig, .index = 16, .name = "glitchPolarity", .label = "Glitch Polarity",
    .initial = eSlope::positive, .values = polarityValues, .allowed = {eSlope::negative, eSlope::positive},
});
// A comparison with one bound needs one width, while inRange needs two at once. That is what the
// linked pair glitchRangeMinWidth and glitchRangeMaxWidth can hold.
cEnumCtrl<eTimeQual> glitchMode({
    .group = Group::trig, .index = 17, .name = "glitchMode", .label = "Glitch Mode", .initial = eTimeQual::lessThan,
    .allowed = {eTimeQual::lessThan, eTimeQual::greaterThan, eTimeQual::inRange},
});
// Not linked to glitchMaxWidth by above or below, so the two are set independently of each other.
// Trigger mode and source are dependencies of both.
cF64Ctrl glitchMinWidth({
    .group = Group::trig, .index = 18, .name = "glitchMinWidth", .label = "Glitch Min Width", .initial = 20e-9,
    .limits = {2e-9, 10, 1e-9}, .digits = 15, .format = seconds,
    .dependsOn = {&trigMode, &glitchSrc},
});
cF64Ctrl glitchMaxWidth({
    .group = Group::trig, .index = 19, .name = "glitchMaxWidth", .label = "Glitch Max Width", .initial = 30e-9,
    .limits = {2e-9, 10, 1e-9}, .digits = 15, .format = seconds,
    .dependsOn = {&trigMode, &glitchSrc},
});
// Stays below the maximum through the pair of links. The grid is coarser than for the single
// widths: it starts at 10 ns and moves by 5 ns, so the initial 20 ns lies two steps up and the
// maximum's 30 ns four.
cF64Ctrl glitchRangeMinWidth({
    .group = Group::trig, .index = 20, .name = "glitchRangeMinWidth", .label = "Glitch Range Min Width",
    .initial = 20e-9, .limits = {10e-9, 10, 5e-9}, .digits = 15, .format = seconds, .stepping = eStepping::digits,
    .below = &glitchRangeMaxWidth,
});
// To move the whole range up, raise this one first: going from 20 and 30 ns to 40 and 50 ns, a
// minimum of 40 ns would not be below a maximum still at 30 ns. To move it down, start with the
// minimum.
cF64Ctrl glitchRangeMaxWidth({
    .group = Group::trig, .index = 21, .name = "glitchRangeMaxWidth", .label = "Glitch Range Max Width",
    .initial = 30e-9, .limits = {10e-9, 10, 5e-9}, .digits = 15, .format = seconds, .stepping = eStepping::digits,
    .above = &glitchRangeMinWidth,
});
cEnumCtrl<eChanId> nthEdgeSrc({
    .group = Group::trig, .index = 49, .name = "nthEdgeSrc", .label = "Nth Edge Burst Source",
    .initial = eChanId::ch1, .allowed = kTriggerSources, .mayBeEmpty = true,
    .dependsOn = {&m1553InputLow, &serialDecodeMasterState, &serialDecodeState, &serialDecodeMode, &trigMode,
                  &a429Src},
});
cEnumCtrl<eSlope> nthEdgeSlope({
    .group = Group::trig, .index = 50, .name = "nthEdgeSlope", .label = "Nth Edge Burst Slope",
    .initial = eSlope::positive, .allowed = {eSlope::negative, eSlope::positive},
});
cF64Ctrl nthEdgeIdleTime({
    .group = Group::trig, .index = 51, .name = "nthEdgeIdleTime", .label = "Nth Edge Burst Idle Time",
    .initial = 500e-9, .limits = {10e-9, 10, 1e-9}, .digits = 15, .format = seconds,
});
// Counts from 1, so an edge number of zero cannot be asked for. The upper limit is the largest
// unsigned 16-bit value and needs all five digits.
cI32Ctrl nthEdgeEdgeNum({
    .group = Group::trig, .index = 52, .name = "nthEdgeEdgeNum", .label = "Nth Edge Burst Edge Num", .initial = 1,
    .limits = {1, 65535, 1}, .digits = 5,
});
// Limited to analog sources and never empty. A transition time is taken between two voltage
// levels, and a digital channel only tells high from low.
cEnumCtrl<eChanId> edgeTransSrc({
    .group = Group::trig, .index = 54, .name = "edgeTransSrc", .label = "Edge Transition Source",
    .initial = eChanId::ch1, .allowed = kAnalogSources,
    .dependsOn = {&m1553InputLow, &serialDecodeMasterState, &serialDecodeState, &serialDecodeMode, &trigMode,
                  &a429Src},
});
cEnumCtrl<eSlope> edgeTransSlope({
    .group = Group::trig, .index = 55, .name = "edgeTransSlope", .label = "Edge Transition Slope",
    .initial = eSlope::positive, .allowed = {eSlope::negative, eSlope::positive},
});
// Leaves out eTimeQual::none, so a comparison is always chosen and edgeTransQualTime always has a
// meaning.
cEnumCtrl<eTimeQual> edgeTransQual({
    .group = Group::trig, .index = 56, .name = "edgeTransQual", .label = "Edge Transition Qualifier",
    .initial = eTimeQual::greaterThan, .allowed = {eTimeQual::lessThan, eTimeQual::greaterThan},
});
cF64Ctrl edgeTransQualTime({
    .group = Group::trig, .index = 57, .name = "edgeTransQualTime", .label = "Edge Transition Time", .initial = 20e-9,
    .limits = {1e-9, 10, 1e-9}, .digits = 15, .format = seconds,
});
// A runt passes one level but falls short of a second, so this source too has to be an analog one.
cEnumCtrl<eChanId> runtSrc({
    .group = Group::trig, .index = 58, .name = "runtSrc", .label = "Runt Source", .initial = eChanId::ch1,
    .allowed = kAnalogSources,
    .dependsOn = {&m1553InputLow, &serialDecodeMasterState, &serialDecodeState, &serialDecodeMode, &trigMode,
                  &a429Src},
});
// Allows either as well, unlike glitchPolarity, so runts of both polarities can be caught with one
// setting.
cEnumCtrl<eSlope> runtPolarity({
    .group = Group::trig, .index = 59, .name = "runtPolarity", .label = "Runt Polarity", .initial = eSlope::positive,
    .values = polarityValues, .allowed = {eSlope::negative, eSlope::positive, eSlope::either},
});
// Starts at none, which leaves runtQualTime without effect until lessThan or greaterThan is
// chosen.
cEnumCtrl<eTimeQual> runtQual({
    .group = Group::trig, .index = 60, .name = "runtQual", .label = "Runt Qualifier", .initial = eTimeQual::none,
    .allowed = {eTimeQual::none, eTimeQual::lessThan, eTimeQual::greaterThan},
});
cF64Ctrl runtQualTime({
    .group = Group::trig, .index = 61, .name = "runtQualTime", .label = "Runt Time", .initial = 20e-9,
    .limits = {2e-9, 10, 1e-9}, .digits = 15, .format = seconds,
});
// Lists the clock source, but the clock does not list this one, so influence runs from clock to
// data only. The initial ch2 differs from the clock's ch1. A digital bus is allowed as data but
// not as clock, since a clock has to supply a single edge.
cEnumCtrl<eChanId> setupHoldDataSrc({
    .group = Group::trig, .index = 62, .name = "setupHoldDataSrc", .label = "Setup and Hold Data Source",
    .initial = eChanId::ch2, .allowed = kTriggerSources | kDigitalBuses, .mayBeEmpty = true,
    .dependsOn = {&m1553InputLow, &serialDecodeMasterState, &serialDecodeState, &serialDecodeMode, &trigMode,
                  &a429Src, &setupHoldClkSrc},
});
cEnumCtrl<eChanId> setupHoldClkSrc({
    .group = Group::trig, .index = 63, .name = "setupHoldClkSrc", .label = "Setup and Hold Clock Source",
    .initial = eChanId::ch1, .allowed = kTriggerSources, .mayBeEmpty = true,
    .dependsOn = {&m1553InputLow, &serialDecodeMasterState, &serialDecodeState, &serialDecodeMode, &trigMode,
                  &a429Src},
});
cEnumCtrl<eSlope> setupHoldClkSlope({
    .group = Group::trig, .index = 64, .name = "setupHoldClkSlope", .label = "Setup and Hold Clock Slope",
    .initial = eSlope::positive, .allowed = {eSlope::negative, eSlope::positive},
});
// Setup time is counted back from the clock edge, so a negative value lies after it: at -2 ns the
// data may still settle up to 2 ns past the edge. The grid is 500 ps, which puts the initial 2 ns
// four steps above zero.
cF64Ctrl setupHoldSetupTime({
    .group = Group::trig, .index = 65, .name = "setupHoldSetupTime", .label = "Setup Time", .initial = 2e-9,
    .limits = {-7e-9, 10, 500e-12}, .digits = 15, .format = seconds,
    .dependsOn = {&setupHoldDataSrc},
});
cF64Ctrl setupHoldHoldTime({
    .group = Group::trig, .index = 66, .name = "setupHoldHoldTime", .label = "Hold Time", .initial = 2e-9,
    .limits = {0, 10e-9, 500e-12}, .digits = 15, .format = seconds,
});
cEnumCtrl<eChanId> delayArmSrc({
    .group = Group::trig, .index = 74, .name = "delayArmSrc", .label = "Delay Arm Source", .initial = eChanId::ch1,
    .allowed = kTriggerSources, .mayBeEmpty = true,
    .dependsOn = {&m1553InputLow, &serialDecodeMasterState, &serialDecodeState, &serialDecodeMode, &trigMode,
                  &a429Src},
});
cEnumCtrl<eSlope> delayArmSlope({
    .group = Group::trig, .index = 75, .name = "delayArmSlope", .label = "Delay Arm Slope",
    .initial = eSlope::positive, .allowed = {eSlope::negative, eSlope::positive},
});
// Starts at ch2 so that it differs from the arm source, which starts at ch1. Neither source lists
// the other, so changing one leaves the other as it is.
cEnumCtrl<eChanId> delayTrigSrc({
    .group = Group::trig, .index = 76, .name = "delayTrigSrc", .label = "Delay Trig Source", .initial = eChanId::ch2,
    .allowed = kTriggerSources, .mayBeEmpty = true,
    .dependsOn = {&m1553InputLow, &serialDecodeMasterState, &serialDecodeState, &serialDecodeMode, &trigMode,
                  &a429Src},
});
cEnumCtrl<eSlope> delayTrigSlope({
    .group = Group::trig, .index = 77, .name = "delayTrigSlope", .label = "Delay Trig Slope",
    .initial = eSlope::positive, .allowed = {eSlope::negative, eSlope::positive},
});
// The initial 4 ns is also the lower limit, so the time can only be raised from there. Both
// sources are dependencies, since the delay runs between an edge on one and an edge on the other.
cF64Ctrl delayTime({
    .group = Group::trig, .index = 78, .name = "delayTime", .label = "Delay Time", .initial = 4e-9,
    .limits = {4e-9, 10, 1e-9}, .digits = 15, .format = seconds,
    .dependsOn = {&delayArmSrc, &delayTrigSrc},
});
// Starts at its lower limit of 1, so a count of zero events cannot be set.
cI32Ctrl delayEvents({
    .group = Group::trig, .index = 79, .name = "delayEvents", .label = "Delay Events", .initial = 1,
    .limits = {1, 65535, 1}, .digits = 5,
});
// clang-format on

}  // namespace orvista::ctrl
