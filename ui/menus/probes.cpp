/*
 * Builds the texts about a probe, decides whether a check is offered, and handles the softkeys and
 * the knob for probe settings. The texts start from the menu that is shown: ProbeMenuUnit turns
 * its number into a channel, from which the summary or the pair is made. The press handlers take
 * the channel from the binding instead, and the knob takes it from the control that it turns. They
 * share the channel settings and the ranges of probe ids, so the order of the ids in their
 * enumeration matters here.
 */
#include "ui/menus/probes.h"

#include <cmath>

#include "runtime/build_variant.h"
#include "runtime/hooks/hooks.h"
#include "runtime/number_text.h"
#include "settings/channel/channel_input.h"
#include "settings/channel/current_probe_controls.h"
#include "settings/ui/ui_controls.h"
#include "ui/dialogs/dialogs.h"
#include "ui/input/knob_turns.h"
#include "ui/input/press_handlers.h"
#include "ui/input/value_entry.h"
#include "ui/menus/menu_numbers.h"

namespace orvista {
namespace {

using namespace ctrl;

// The probes that are never checked. The earlier build counts them in another way.
constexpr eProbeId notChecked[] = {eProbeId::p6245, eProbeId::last}, notCheckedEarlier[] = {eProbeId{47}, eProbeId{61}};

// Both ends belong to the range, so the ids of current probes must lie together in the
// enumeration.
bool IsCurrentProbe(eProbeId probe) {
    return probe >= eProbeId::currentFirst && probe <= eProbeId::current;
}

// The unit of the channel decides about the V/A form, while the probe id decides only about the
// digits of the ratio: four for a current probe, otherwise three. An attenuation of 10 gives 1 /
// 10 = 0.1 V per ampere, with the ratio in parentheses after it.
std::string Summary(const cF64Ctrl& attenuation, eBaseUnits unit, eProbeId probe) {
    constexpr int digits = 3;
    const std::string ratio =
        attenuation.FormatValue(readoutNumber, IsCurrentProbe(probe) ? digits + 1 : digits) + ":1";
    if (unit != eBaseUnits::ampere) return ratio;
    return FormatNumber(1 / attenuation, 0, digits, readoutNumber) + "V/A (" + ratio + ")";
}

// Adds to the ratio what is known of the probe. Without a model name the text begins with the
// ratio and has no comma, and a probe that can't be calibrated gets no remark about it.
std::string WithProbe(int channel, const std::string& ratio) {
    constexpr char zoomSign[] = " \033fs\252\033fd";
    const tProbe probe = ProbeMgr().Probe(channel);
    std::string text = (probe.model.empty() ? "" : probe.model + ", ") + ratio;
    constexpr tMenuText calibrated{"Probe calibrated"}, uncalibrated{"Probe uncalibrated"};
    if (probe.canCalibrate) text += " (" + MenuText(chanProbeCaled[channel] ? calibrated : uncalibrated) + ")";
    if (IsCurrentProbe(probe.id) && chanTesselZoomIn[channel]) text += zoomSign;
    return text;
}

eMessage CalibrationQuestion(eProbeId probe) {
    if (probe == eProbeId::clamp) return eMessage::connectToDemagnetize;
    if (probe == eProbeId::smart) return eMessage::connectSmartProbe;
    return probe == eProbeId::unityGain ? eMessage::connectUnityGainProbe : eMessage::connectToProbeComp;
}

}  // namespace

int ProbeMenuUnit() {
    // The settings menu serves several channels under one number, so the channel comes from the
    // menu that it returns to.
    const eMenuId shown = menu == menus::probeSettings ? GetMenuReturnId(menu) : menu.Get();
    const int number = int(shown), first = int(eMenuId::probe1);
    // Needs four consecutive ids for the probe menus, and below likewise for the channel menus.
    // The distance from the first is the channel counted from 0: probe1 + 2 gives 2.
    if (number >= first && number < first + 4) return number - first;
    return number >= int(eMenuId::channel1) && number < int(eMenuId::channel1) + 4 ? number - int(eMenuId::channel1)
                                                                                   : -1;
}

bool IsProbeCheckOffered(int channel) {
    if (channel < 0) return false;
    const eProbeId probe = chanProbeId[channel];
    const bool explains = BuildVariant().explainsProbeCheck;
    // Must come before the test of the range and the unit. Where the build explains, a current
    // probe gets the softkey too, and PressProbeCheck then answers with a message instead of a
    // check.
    if (explains && IsCurrentProbe(probe)) return true;
    // Binds the two ends of the range that fits the build. Both ends are excluded from the check.
    const auto& [first, last] = explains ? notChecked : notCheckedEarlier;
    return (probe < first || probe > last) && chanUnits[channel] == eBaseUnits::volt &&
           chanImpedance[channel] == eImpedance::oneMegohm;
}

std::string ProbeSummary() {
    // The external input has settings of its own and no channel number, so it is dealt with before
    // ProbeMenuUnit is asked.
    if (menu == eMenuId::externalInput) return Summary(chanExtProbeAtten, chanExtUnits, eProbeId::none);
    const int channel = ProbeMenuUnit();
    if (channel < 0) return "";
    return WithProbe(channel, Summary(chanProbeAtten[channel], chanUnits[channel], chanProbeId[channel]));
}

std::string ProbePair() {
    const tTesselPair pair = GetTesselPair(ProbeMenuUnit());
    // A negative half means that there is no pair, and the text stays empty. The channels count
    // from 0, hence the + 1 below.
    if (pair.first < 0 || pair.second < 0) return "";
    constexpr tMenuText primary{"Primary"}, secondary{"Secondary"};
    return MenuText(primary) + " Ch" + std::to_string(pair.first + 1) + "  --  " + MenuText(secondary) + " Ch" +
           std::to_string(pair.second + 1);
}

void StepChanScaleKnob(const Binding& binding) {
    auto* factor = dynamic_cast<cF64Ctrl*>(binding.control);
    if (!factor) return;
    // The name of the control tells a ratio from a factor in decibels, so renaming such a control
    // changes how the knob steps it.
    const bool isRatio = factor->Name().ends_with("Atten");
    const int channel = factor->Unit();
    if (channel < 0 || !HasProbeFactors(channel)) return isRatio ? StepSequenceKnob(binding) : StepCtrl(binding);

    // The four places may hold repeated values at the end: 1, 10, 10, 10 leaves the factors 1 and
    // 10, or 0 and 20 in decibels. The comparison uses the ratios because the factors may already
    // be in decibels. The first ratio is taken in any case, so the list is never empty.
    const std::array<double, 4> ratios = ProbeMgr().GetProbeGains(channel);
    std::vector<double> factors;
    for (const double ratio : ratios)
        if (factors.empty() || ratio > ratios[factors.size() - 1])
            factors.push_back(isRatio ? ratio : 20 * std::log10(ratio));
    // Starts from the factor nearest to the present value, the lower one on a tie. With 1, 10 and
    // 100 and a value of 12 that is 10, so a turn up sets 100 and a turn down sets 1. Only the
    // direction of the turn counts, not how many steps it had.
    const double now = *factor;
    std::size_t at = 0;
    while (at + 1 < factors.size() && std::abs(factors[at + 1] - now) < std::abs(factors[at] - now)) ++at;
    // Beyond the ends the setting tells the user that there is no more.
    if (GetKnobSteps(binding) > 0)
        factor->Set(at + 1 < factors.size() ? factors[at + 1] : factors.back() + 1);
    else
        factor->Set(at > 0 ? factors[at - 1] : factors.front() - 1);
}

void PressProbeCalibrate(const Binding& binding) {
    const eProbeId probe = chanProbeId[binding.unit];
    const double attenuation = chanProbeAtten[binding.unit];
    const bool isOfAnotherFirm = probe >= eProbeId::p6245 && probe <= eProbeId::last;
    // The limits themselves still pass: 10 goes on to the dialog, while 1 and 50 end with the
    // message. Probes outside this range of ids are not held to it.
    if (isOfAnotherFirm && (attenuation > 49 || attenuation < 4.9)) {
        return hooks::showMessage({.id = eMessage::attenuationTooFarOff, .type = MessageType::lineStays});
    }
    RequestProbeCalDialog(chanProbeCal[binding.unit], CalibrationQuestion(probe));
}

void PressProbeCheck(const Binding& binding) {
    const double attenuation = chanProbeAtten[binding.unit];
    if (IsCurrentProbe(chanProbeId[binding.unit])) {
        return hooks::showMessage({.id = eMessage::currentProbeNotChecked, .type = MessageType::panelWaits});
    }
    // Leaves a margin around ratios from 1:1 to 100:1. Current probes were answered above,
    // whatever their attenuation.
    if (attenuation < 0.9 || attenuation > 101) {
        return hooks::showMessage({.id = eMessage::probeCheckNotPossible, .type = MessageType::lineStays});
    }
    // The check menus of the channels need consecutive ids, as the channel is added to the first
    // one.
    SelectMenu(eMenuId{int(eMenuId::probeCheck1) + binding.unit}, binding.token);
    hooks::showMessage({.id = eMessage::connectProbeForCheck, .type = MessageType::panelStays});
}

}  // namespace orvista
