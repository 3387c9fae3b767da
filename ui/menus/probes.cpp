#include "ui/menus/probes.h"

#include "runtime/hooks/hooks.h"
#include "runtime/number_text.h"
#include "settings/channel/channel_controls.h"
#include "settings/ui/ui_controls.h"
#include "ui/dialogs/dialogs.h"
#include "ui/input/press_handlers.h"
#include "ui/menus/menu_table.h"

namespace orvista {
namespace {

using namespace ctrl;

bool IsCurrentProbe(eProbeId probe) {
    return probe >= eProbeId::currentFirst && probe <= eProbeId::current;
}

std::string Summary(const cF64Ctrl& attenuation, eBaseUnits unit, eProbeId probe) {
    constexpr int digits = 3;
    const std::string ratio =
        attenuation.FormatValue(readoutNumber, IsCurrentProbe(probe) ? attenuation.Digits() : digits) + ":1";
    if (unit != eBaseUnits::ampere) return ratio;
    return formatNumber(1 / attenuation, 0, digits, readoutNumber) + "V/A (" + ratio + ")";
}

eMessage CalibrationQuestion(eProbeId probe) {
    constexpr eProbeId demagnetized{41};
    if (probe == demagnetized) return eMessage::connectToDemagnetize;
    if (probe == eProbeId::smart) return eMessage::connectSmartProbe;
    return probe == eProbeId::unityGain ? eMessage::connectUnityGainProbe : eMessage::connectToProbeComp;
}

}  // namespace

std::string ProbeSummary() {
    if (menu == eMenuId::externalInput) return Summary(chanExtProbeAtten, chanExtUnits, chanExtProbeId);
    const cMenu* shown = FindMenu(menu);
    const int channel = shown ? shown->UnitOf(menu) : -1;
    if (channel < 0) return "";
    return Summary(chanProbeAtten[channel], chanUnits[channel], chanProbeId[channel]);
}

void pressProbeCalibrate(const Binding& binding) {
    const eProbeId probe = chanProbeId[binding.unit];
    const double attenuation = chanProbeAtten[binding.unit];
    const bool isOfAnotherFirm = probe >= eProbeId::p6245 && probe <= eProbeId::last;
    if (isOfAnotherFirm && (attenuation > 49 || attenuation < 4.9)) {
        return hooks::showMessage({.id = eMessage::attenuationTooFarOff, .type = MessageType::lineStays});
    }
    RequestProbeCalDialog(chanProbeCal[binding.unit], CalibrationQuestion(probe));
}

void pressProbeCheck(const Binding& binding) {
    const double attenuation = chanProbeAtten[binding.unit];
    if (IsCurrentProbe(chanProbeId[binding.unit])) {
        return hooks::showMessage({.id = eMessage::currentProbeNotChecked, .type = MessageType::panelWaits});
    }
    if (attenuation < 0.9 || attenuation > 101) {
        return hooks::showMessage({.id = eMessage::probeCheckNotPossible, .type = MessageType::lineStays});
    }
    selectMenu(eMenuId{int(eMenuId::probeCheck1) + binding.unit}, binding.token);
    hooks::showMessage({.id = eMessage::connectProbeForCheck, .type = MessageType::panelStays});
}

}  // namespace orvista
