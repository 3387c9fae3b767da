// Graticule, backlight, labels and annotation.
#include <cmath>

#include "hardware/screen/drawing.h"
#include "settings/channel/channel_controls.h"
#include "settings/display/display_controls.h"
#include "settings/math/math_controls.h"
#include "settings/power/power_controls.h"
#include "settings/system/system_controls.h"
#include "settings/timebase/timebase_controls.h"
#include "settings/trigger/trigger_controls.h"
#include "settings/ui/ui_controls.h"

namespace orvista::ctrl {

namespace {

// A video signal of 1 V fills the grid in steps of 10 IRE then.
bool HasVideoScale(int unit) {
    constexpr double voltsPerDivision = 0.14;
    // The scale is a double and so is compared within 0.1 mV: 0.14005 V passes, 0.1402 V doesn't.
    // A channel that is off doesn't count, whatever its scale.
    return chanOn[unit] && std::abs(chanScale[unit] - voltsPerDivision) < 1e-4;
}

// The first function alone is enough. The power analysis has to be the chosen feature, switched on
// and in one of the two sweep modes, all at once.
bool IsLogGratAvailable() {
    const bool sweeps = pwrAnalysisMode == ePwrAnls::gainPhase || pwrAnalysisMode == ePwrAnls::psrr;
    return funcOp[0] == eFiltType::measLog || (analyzeFeature == eAnalyzeFeature::power && pwrState && sweeps);
}

// Starts from full and adds what the settings permit now, so that nothing stays allowed from an
// earlier state. The two additions are independent: a TV trigger with one channel at 140 mV per
// division, together with a logarithmic function, allows all four offered types. A setting that is
// read here has to be in the dependsOn of gratType as well.
void AdjGratType(cCtrl&) {
    gratType.AllowOnly({eGratType::full});
    if (trigMode == eTrigMode::tv && (HasVideoScale(0) || HasVideoScale(1) || HasVideoScale(2) || HasVideoScale(3))) {
        gratType.Allow(eGratType::millivolts);
        gratType.Allow(eGratType::ire);
    }
    if (IsLogGratAvailable()) gratType.Allow(eGratType::logX);
}

// The percentage goes on as it is, not as a fraction: 20 becomes 20.0.
void EffGratInten(cCtrl&) {
    GuiDvr().SetGridIntensity(float(gratInten));
}

// Off stays possible in every case; it is on that XY mode, a display of harmonics or
// remoteLogScreenDisp rules out.
void AdjLabels(cCtrl&) {
    const bool harmonics = analyzeFeature == eAnalyzeFeature::power && pwrState &&
                           pwrAnalysisMode == ePwrAnls::harmonics && pwrHarmonicsDisp != ePwrHarmonicsDisp::off;
    // Lifts an earlier ban first, or labels could not be switched on again once its cause has
    // gone.
    labels.AllowAll();
    if (timeMode == eTimeMode::xy || harmonics || remoteLogScreenDisp) labels.Forbid(eState::on);
}

}  // namespace

// clang-format off
cEnumCtrl<eGratType> gratType({
    .group = Group::disp, .index = 0, .name = "gratType", .label = "Grat Type",
    .offered = {eGratType::full, eGratType::millivolts, eGratType::ire, eGratType::logX},
    .dependsOn = {&trigMode, &chanScale, &chanOn, &pwrState, &pwrAnalysisMode, &menu, &analyzeFeature, {&funcOp, 0}},
    .adjustLimits = AdjGratType,
});
cI32Ctrl gratInten({
    .group = Group::disp, .index = 1, .name = "gratInten", .label = "Graticule Intensity",
    .initial = 20, .limits = {0, 100, 1}, .format = percents,
    .onChange = EffGratInten,
});
cEnumCtrl<eBacklightLevel> backlightLevel({
    .group = Group::disp, .index = 2, .name = "backlightLevel", .label = "Backlight Level",
    .allowed = {eBacklightLevel::high},
    .attributes = notRecalled | recalledAtPowerOn | factoryDefaultOnly, .dependsOn = {&screenSaverState},
});
cEnumCtrl<eState> labels({
    .group = Group::disp, .index = 13, .name = "labels", .label = "Labels",
    .dependsOn = {&configTimeMode, &timeMode, &saveFormat, &selectRecallType, &pwrState, &pwrAnalysisMode,
                  &pwrHarmonicsDisp, &analyzeFeature, &menu, &remoteLogScreenDisp},
    .adjustLimits = AdjLabels,
});

cEnumCtrl<eState> annotationDisp({
    .group = Group::disp, .index = 27, .name = "annotationDisp", .label = "Annotation Disp",
});
cStringCtrl annotationText({
    .group = Group::disp, .index = 28, .name = "annotationText", .label = "Annotation Text", .length = 255,
});
// Gets its choices from annotationColorValues and not from a table found by type, so a further
// colour needs a row there.
cEnumCtrl<eColor> annotationTextColor({
    .group = Group::disp, .index = 29, .name = "annotationTextColor", .label = "Annotation Text Color",
    .initial = eColor::channel1, .values = annotationColorValues,
});
cEnumCtrl<eAnnotationBgMode> annotationBgMode({
    .group = Group::disp, .index = 30, .name = "annotationBgMode", .label = "Annotation Bg Mode",
});
// An action without a value: it puts the text back to its default and leaves the colour, the
// background and annotationDisp as they are.
cMntCtrl annotationClear({
    .group = Group::disp, .index = 31, .name = "annotationClear", .label = "Annotation Clear",
    .onChange = [](cCtrl&) { annotationText.SetToDefault(); },
});
// clang-format on

}  // namespace orvista::ctrl
