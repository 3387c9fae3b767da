// Power quality: factor, real, apparent and reactive power, crest factor and angle of what a supply takes from the
// line.
#include <algorithm>

#include "applications/power/auto_setup.h"
#include "applications/power/power_analysis.h"
#include "controls/engine.h"
#include "runtime/platform_profile.h"
#include "settings/math/math_controls.h"
#include "settings/measurement/installed_measurements.h"
#include "settings/measurement/measurement_controls.h"

namespace orvista::ctrl {

namespace {

using enum eMeasType;

void ShowVoltageAndCurrent() {
    ShowLabels({{pwrVoltSrc1, "V"}, {pwrCurrSrc1, "I"}, {eChanId::f1, "VI"}});
}

void ShowPower() {
    const bool isShown =
        funcOn[0] && funcOp[0] == eFiltType::multiply && funcSrc1[0] == pwrVoltSrc1 && funcSrc2[0] == pwrCurrSrc1;
    if (!isShown) SetUpFunction(0, eFiltType::multiply, pwrVoltSrc1, pwrCurrSrc1);
}

bool SetUp() {
    if (pwrVoltSrc1 == pwrCurrSrc1) return Fail(eMessage::sameVoltageAndCurrentSource);
    PrepareScope();
    for (const eChanId source : {pwrVoltSrc1.Get(), pwrCurrSrc1.Get(), eChanId::f1}) SetThresholdDefaults(source);
    pwrQualityMeas.SetToDefault();
    if (!FindSignals({pwrVoltSrc1, pwrCurrSrc1}) || !ShowCycles(pwrVoltSrc1, pwrQualityCycles) ||
        !ScaleToScreen({pwrVoltSrc1, pwrCurrSrc1}))
        return false;
    ShowPower();
    ShowVoltageAndCurrent();
    ShowPowerMenu();
    return true;
}

tMeasDefinition Measurement(eMeasType type) {
    if (type == realPower) return {.type = type, .source1 = eChanId::f1};
    if (type == crestFactor) return {.type = type, .source1 = pwrVoltSrc1};
    return {.type = type, .source1 = pwrVoltSrc1, .source2 = pwrCurrSrc1};
}

bool IsInstalled(const tMeasDefinition& measurement) {
    return std::ranges::any_of(InstalledMeasurements(), [&](const tMeasDefinition& installed) {
        return IsSameMeasurement(installed, measurement);
    });
}

// An instrument without measurements gets the powers at once, and the crest factor with the next press. The largest
// model adds all that there are to four places: the chosen one comes last, so it stays.
bool Install() {
    const eMeasType chosen = pwrQualityMeas;
    if (IsInstalled(Measurement(chosen))) return true;
    const bool isLargest = PlatformProfile().platform == ePlatform::tarnik;
    const bool hasRoom = CountActiveMeas() == 0 && chosen <= reactivePower;
    if (isLargest || hasRoom) {
        for (const eMeasType type : {phaseAngle, reactivePower, apparentPower, realPower, powerFactor})
            if (type != chosen && (isLargest || type <= reactivePower) && !AddMeasurements({Measurement(type)}))
                return false;
        if (!isLargest) pwrQualityMeas.Set(crestFactor, quiet);
    }
    if (chosen == crestFactor && !AddMeasurements({{.type = crestFactor, .source1 = pwrCurrSrc1}})) return false;
    return AddMeasurements({Measurement(chosen)});
}

bool Apply() {
    if (!HasOwnChannels()) return false;
    ShowPower();
    if (!Install()) return false;
    ShowVoltageAndCurrent();
    return true;
}

const cPowerAnalyses quality({{ePwrAnls::quality, {.setUp = SetUp, .apply = Apply}}});

}  // namespace

}  // namespace orvista::ctrl
