// Mode, sample rates, numbers of points, and what passes them to the hardware.
#include "settings/areas/acquisition/acquisition_controls.h"
#include "settings/areas/channel/channel_controls.h"
#include "settings/areas/demo/demo_controls.h"
#include "settings/areas/digital/digital_controls.h"
#include "settings/areas/display/display_controls.h"
#include "settings/areas/mask/mask_controls.h"
#include "settings/areas/math/math_controls.h"
#include "settings/areas/power/power_controls.h"
#include "settings/areas/preferences/preference_controls.h"
#include "settings/areas/serial/serial_controls.h"
#include "settings/areas/timebase/timebase_controls.h"
#include "settings/areas/trigger/trigger_controls.h"
#include "settings/areas/ui/ui_controls.h"
#include "settings/areas/wavegen/wavegen_controls.h"
#include "settings/areas/wfmmem/wfmmem_controls.h"

namespace orvista::ctrl {

// clang-format off
cEnumCtrl<eAcqMode> acqMode({
    .group = Group::acq, .index = 0, .name = "acqMode", .label = "Acq Mode",
    .initial = eAcqMode::normal, .dependsOn = {&timeMode, &runMode, &segmentedState},
});
// Starts at two, since an average of one changes nothing. acqXConfig and wavePoints both depend on
// it.
cI32Ctrl avgCount({
    .group = Group::acq, .index = 1, .name = "avgCount", .label = "Avg Count",
    .initial = 16, .limits = {2, 65536, 1, 1}, .digits = 5, .dependsOn = {&timeMode, &acqMode},
});
// Names element 0 of funcOn and funcOp, whereas neededChan names both controls whole: the other
// functions don't bear on dither.
cEnumCtrl<eState> dither({
    .group = Group::acq, .index = 2, .name = "dither", .label = "Dither",
    .initial = eState::on, .attributes = notRecalled,
    .dependsOn = {&runMode, &wfmAntialiasing, {&funcOn, 0}, {&funcOp, 0}},
});
// Depends on segmentedState and maskTestState besides the modes, and acqXConfig names those two
// again, so they reach the configuration both directly and through this control.
cEnumCtrl<eState> realtime({
    .group = Group::acq, .index = 4, .name = "realtime", .label = "Realtime",
    .initial = eState::on, .dependsOn = {&timeMode, &runMode, &acqMode, &segmentedState, &maskTestState},
});
// Both limits are -1, the same as the initial value, so the definition by itself admits no other.
// A real rate needs wider limits first.
cI32Ctrl updateRate({
    .group = Group::acq, .index = 27, .name = "updateRate", .label = "Update Rate",
    .initial = -1, .limits = {-1, -1, 1, 1}, .digits = 5, .dependsOn = {&wavegenMode, &demoSignal, &menu},
});

// --- The sources that an acquisition must capture, and the steps that configure it
cMntCtrl neededChan({
    .group = Group::acq, .index = 3, .name = "neededChan", .label = "Needed Chan",
    .dependsOn = {&serialDecodeMasterState, &serialDecodeState, &serialDecodeMode, &serialConfigHw,
                  &chanOn, &digitalYScale, &funcOn, &funcOp, &funcSrc1, &funcSrc2,
                  &wfmMemMasterState, &wfmMemState, &pwrAnalysisMode, &dvmsState, &dvmSrc, &pwrState},
});
// The middle of a chain: neededChan, then the skews, then acqXConfig. A changed chanSkew gets to
// the acquisition by this way, as acqXConfig doesn't name it.
cMntCtrl calcPathSkews({
    .group = Group::acq, .index = 9, .name = "calcPathSkews", .label = "Calc Path Skews",
    .dependsOn = {&neededChan, &chanSkew, &trigConfig},
});
// Gathers what shapes the capture in time. neededChan and trigConfig are named here although
// calcPathSkews already depends on them. The automatic choices autoSampleRate and autoPoints are
// named, but not acqSampleRate or acqPoints: those are chosen by the hardware, and naming them
// would make the configuration depend on its own outcome. A new setting that changes the capture
// belongs in this list, unless one named here already depends on it.
cMntCtrl acqXConfig({
    .group = Group::acq, .index = 10, .name = "acqXConfig", .label = "Acq X Config",
    .dependsOn = {&acqMode, &avgCount, &dither, &neededChan, &realtime, &wantedSegments,
                  &serialDecodeMasterState, &serialDecodeState, &serialDecodeMode, &serialDecodeWordSize,
                  &autoSampleRate, &autoPoints, &acqComplete, &calcPathSkews, &maskTestState, &maskTestAutoCreateDone,
                  &runMode, &configTimeMode, &segmentedState, &calcMain, &calcDlyd, &trigConfig, &deepAnalysisMode,
                  &updateRate, &vectors},
});
// The vertical counterpart. Scale, offset, coupling and the like come in through chanYScale, which
// depends on them, so they aren't repeated here. acqMode is the one control that this list shares
// with acqXConfig.
cMntCtrl acqYConfig({
    .group = Group::acq, .index = 11, .name = "acqYConfig", .label = "Acq Y Config",
    .dependsOn = {&acqMode, &chanYScale, &digitalConfigPosition, &digitalYScale},
});

// --- Rates and points: the hardware chooses them
cEnumCtrl<eState> autoSampleRate({
    .group = Group::acq, .index = 6, .name = "autoSampleRate", .label = "Auto Sample Rate",
    .initial = eState::on, .allowed = {eState::on},
});
// As with autoSampleRate, `on` is the sole allowed value. Both still stand in the list of
// acqXConfig.
cEnumCtrl<eState> autoPoints({
    .group = Group::acq, .index = 8, .name = "autoPoints", .label = "Auto Points",
    .initial = eState::on, .allowed = {eState::on},
});
// The one of the four sample rates with a dependency: it follows plotXConfig, what is plotted,
// rather than the acquisition. The upper limit of 1e30 is no real bound, and the initial 2e8 is
// 200 million samples per second.
cF64Ctrl measSampleRate({
    .group = Group::acq, .index = 5, .name = "measSampleRate", .label = "Meas Sample Rate",
    .initial = 2e8, .limits = {0, 1e30, 1, 1}, .digits = 3, .format = samplesPerSecond,
    .attributes = notRecalled | adjustOnly, .dependsOn = {&plotXConfig},
});
cF64Ctrl acqSampleRate({
    .group = Group::acq, .index = 13, .name = "acqSampleRate", .label = "Acq Sample Rate",
    .initial = 2e8, .limits = {0, 1e30, 1, 1}, .digits = 3, .format = samplesPerSecond, .attributes = notRecalled,
});
// Together with digitalSampleRate it carries noLimitMessage, which acqSampleRate does not.
cF64Ctrl dataSampleRate({
    .group = Group::acq, .index = 14, .name = "dataSampleRate", .label = "Data Sample Rate",
    .initial = 2e8, .limits = {0, 1e30, 1, 1}, .digits = 3, .format = samplesPerSecond,
    .attributes = notRecalled | noLimitMessage,
});
cF64Ctrl digitalSampleRate({
    .group = Group::acq, .index = 23, .name = "digitalSampleRate", .label = "Digital Sample Rate",
    .initial = 2e8, .limits = {0, 1e30, 1, 1}, .digits = 3, .format = samplesPerSecond,
    .attributes = notRecalled | noLimitMessage,
});
// The upper limit of 2e9 still fits a signed 32-bit integer, whose largest value is 2,147,483,647;
// raising it much would overflow. The initial value is that limit.
cI32Ctrl acqPoints({
    .group = Group::acq, .index = 7, .name = "acqPoints", .label = "Acq Points",
    .initial = 2'000'000'000, .limits = {100, 2e9, 1, 1}, .digits = 8, .format = points,
    .attributes = notRecalled | noLimitMessage,
});
// Kept apart from acqPoints because the digital channels have a count of their own, with the same
// limits and initial value.
cI32Ctrl digitalAcqPoints({
    .group = Group::acq, .index = 24, .name = "digitalAcqPoints", .label = "Digital Acq Points",
    .initial = 2'000'000'000, .limits = {100, 2e9, 1, 1}, .digits = 8, .format = points,
    .attributes = notRecalled | noLimitMessage,
});
// The one of the three counts with dependencies. Like measSampleRate it follows plotXConfig, and
// also the modes and avgCount.
cI32Ctrl wavePoints({
    .group = Group::acq, .index = 15, .name = "wavePoints", .label = "Wave Points",
    .initial = 2'000'000'000, .limits = {100, 2e9, 1, 1}, .digits = 8, .format = points, .attributes = notRecalled,
    .dependsOn = {&timeMode, &acqMode, &avgCount, &plotXConfig, &runMode, &configTimeMode},
});
// Zero percent is excluded, so some part of a record is always asked for. It depends on timeMode,
// and acqXConfig depends on it in turn.
cI32Ctrl acqComplete({
    .group = Group::acq, .index = 12, .name = "acqComplete", .label = "Acq Complete",
    .initial = 100, .limits = {1, 100, 1, 1}, .digits = 3, .format = percents,
    .attributes = adjustOnly, .dependsOn = {&timeMode},
});

// --- Reference clock
cEnumCtrl<eAcqRefSignalMode> acqRefSignalMode({
    .group = Group::acq, .index = 16, .name = "acqRefSignalMode", .label = "Ref Signal Mode",
    .initial = eAcqRefSignalMode::off, .attributes = notRecalled | recalledAtPowerOn | factoryDefaultOnly,
});
// Has neither a value nor dependencies here, and neither does its counterpart pllEventClear.
// chanOverload and chanClearOverload form the same kind of pair for the channels.
cMntCtrl pllEvent({
    .group = Group::acq, .index = 17, .name = "pllEvent", .label = "PLL Event",
});
cMntCtrl pllEventClear({
    .group = Group::acq, .index = 18, .name = "pllEventClear", .label = "PLL Event Clear",
});
// clang-format on

}  // namespace orvista::ctrl
