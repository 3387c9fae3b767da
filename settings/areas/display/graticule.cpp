// Graticule, backlight, labels and annotation.
#include "settings/areas/channel/channel_controls.h"
#include "settings/areas/display/display_controls.h"
#include "settings/areas/math/math_controls.h"
#include "settings/areas/power/power_controls.h"
#include "settings/areas/system/system_controls.h"
#include "settings/areas/timebase/timebase_controls.h"
#include "settings/areas/trigger/trigger_controls.h"
#include "settings/areas/ui/ui_controls.h"

namespace orvista::ctrl {

// clang-format off
cEnumCtrl<eGratType> gratType({
    .group = Group::disp, .index = 0, .name = "gratType", .label = "Grat Type",
    .dependsOn = {&trigMode, &chanScale, &chanOn, &pwrState, &pwrAnalysisMode, &menu, &analyzeFeature, {&funcOp, 0}},
});
// Depends on nothing, so no other control's change reaches it through this table.
cI32Ctrl gratInten({
    .group = Group::disp, .index = 1, .name = "gratInten", .label = "Graticule Intensity",
    .initial = 20, .limits = {0, 100, 1}, .format = percents,
});
// The flags work together: a recalled setup leaves the backlight alone, while power-on brings the
// last level back.
cEnumCtrl<eBacklightLevel> backlightLevel({
    .group = Group::disp, .index = 2, .name = "backlightLevel", .label = "Backlight Level",
    .attributes = notRecalled | recalledAtPowerOn | factoryDefaultOnly, .dependsOn = {&screenSaverState},
});
// The indexes of Group::disp are split with waveforms.cpp, which has 3 to 12 and 14 to 19. Look in
// both files before giving out a new one.
cEnumCtrl<eState> labels({
    .group = Group::disp, .index = 13, .name = "labels", .label = "Labels",
    .dependsOn = {&configTimeMode, &timeMode, &saveFormat, &selectRecallType, &pwrState, &pwrAnalysisMode,
                  &pwrHarmonicsDisp, &analyzeFeature, &menu, &remoteLogScreenDisp},
});

// Nothing declared here links this state to annotationText, so switching the annotation and
// changing its text are separate steps.
cEnumCtrl<eState> annotationDisp({
    .group = Group::disp, .index = 27, .name = "annotationDisp", .label = "Annotation Disp",
});
// Unlike the channel and bus labels it names no set of permitted characters, only the length.
cStringCtrl annotationText({
    .group = Group::disp, .index = 28, .name = "annotationText", .label = "Annotation Text", .length = 255,
});
cEnumCtrl<eColor> annotationTextColor({
    .group = Group::disp, .index = 29, .name = "annotationTextColor", .label = "Annotation Text Color",
    .initial = eColor::channel1, .values = annotationColorValues,
});
cEnumCtrl<eAnnotationBgMode> annotationBgMode({
    .group = Group::disp, .index = 30, .name = "annotationBgMode", .label = "Annotation Bg Mode",
});
// An action rather than a setting: it has no initial value and no limits, and with no dependsOn it
// has to be triggered directly.
cMntCtrl annotationClear({
    .group = Group::disp, .index = 31, .name = "annotationClear", .label = "Annotation Clear",
});
// clang-format on

}  // namespace orvista::ctrl
