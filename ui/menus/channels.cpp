// Analog channels, their probes, and the external trigger input.

#include "controls/engine.h"
#include "hardware/frontend/probe_manager.h"
#include "runtime/hooks/hooks.h"
#include "settings/channel/channel_controls.h"
#include "settings/channel/current_probe_controls.h"
#include "settings/ui/ui_controls.h"
#include "ui/input/press_handlers.h"
#include "ui/menus/menu_numbers.h"
#include "ui/menus/menu_table.h"
#include "ui/menus/menu_words.h"
#include "ui/menus/probes.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rules;
using enum eSoftkey;

// Shared by the menus of a channel, its probe and its probe check, which are there under the same
// condition.
const cRule isThere = IsPresent(chanOn);

// One table serves four channels, so the settings are named without an index.
const cMenu channel({.id = eMenuId::channel1, .units = 4, .title = "Channel # Menu", .rule = &isThere},
                    {{0, choice, &chanCoupling, "Coupling"},
                     {1, choice, &chanImpedance, "Impedance"},
                     {2, onOff, &chanBwLimit, "BW Limit"},
                     {3, onOff, &chanVernier, label::fine},
                     {4, onOff, &chanInvert, "Invert"},
                     {5, submenu, eMenuId::probe1, label::probe}});

// The channels and the external input choose between ratio and decibels separately, so each needs
// its own rule.
const cRule inDecibels = Is(chanProbeAttenUnits, eBaseUnits::decibel),
            externalInDecibels = Is(chanExtProbeAttenUnits, eBaseUnits::decibel);
// What the summary lines of three menus depend on: the probe menu, the probe settings and the
// external input. One list covers them, so it holds settings that a single menu may not need. A
// setting that a summary newly uses belongs here too.
const std::vector<Parent> probeSettings{&chanProbeAtten,        &chanUnits,        &chanProbeId,
                                        &chanProbeSerialNumber, &chanProbeCaled,   &chanExtUnits,
                                        &chanExtProbeAtten,     &chanTesselZoomIn, &tesselProbeA1Src,
                                        &tesselProbeA2Src,      &tesselProbeB1Src, &tesselProbeB2Src};

// The ratio and the decibel softkeys share position 1 and differ in target and rule. The ratio one
// comes without a rule, the decibel one with the test of the unit.
tSoftkey ProbeFactor(const tSoftkeyTarget& factor, const cRule* rule = nullptr) {
    return {.position = 1,
            .kind = number,
            .target = factor,
            .label = label::probe,
            .rule = rule,
            .turn = StepChanScaleKnob,
            .digits = 4};
}

// Asks the probe manager anew each time, for the channel whose probe menu is meant, so the rules
// below hold no copy that could become outdated.
tProbe ShownProbe() {
    return ProbeMgr().Probe(ProbeMenuUnit());
}
// A rule can't see what its function reads, so the list beside it names this. The menu belongs
// there because it decides which channel ShownProbe asks for, and the probe's identity because
// another probe may have other abilities.
const cRule canCalibrate = When([] { return ShownProbe().canCalibrate; }, {&menu, &chanProbeId});
const cRule demagnetizes = When([] { return ShownProbe().id == eProbeId::clamp; }, {&menu, &chanProbeId});
const cRule isAdapter = When([] { return ShownProbe().isAdapter; }, {&menu, &chanProbeId});
const cRule isSmart = When([] { return ShownProbe().id == eProbeId::smart; }, {&menu, &chanProbeId});
const cRule hasHeads = When([] { return ShownProbe().hasHeads; }, {&menu, &chanProbeId});
const cRule hasOffset = When([] { return ShownProbe().offset.has_value(); }, {&menu, &chanProbeId});
// Depends on units and impedance as well, which can change while the probe stays the same. The
// probe menu uses it as usable and not as rule, unlike the conditions above.
const cRule canCheck =
    When([] { return IsProbeCheckOffered(ProbeMenuUnit()); }, {&menu, &chanProbeId, &chanUnits, &chanImpedance});
// True just for the channel that comes first in its pair. The second channel's menu thus lacks
// Zoom In and R-Sense, though it belongs to the same pair. The two primary sources are listed
// because a change of them can make another channel the first.
const cRule hasModule = When([] { return GetTesselPair(ProbeMenuUnit()).first == ProbeMenuUnit(); },
                             {&menu, &chanProbeId, &tesselProbeA1Src, &tesselProbeB1Src});

// Calibrate and Demag share position 3 and the same handler; the rule decides which words stand on
// the softkey. What depends on the kind of probe is in the probe settings menu, reached by the
// last softkey.
const cMenu probe({.id = eMenuId::probe1,
                   .units = 4,
                   .title = "Channel # Probe Menu",
                   .rule = &isThere,
                   .summary = ProbeSummary,
                   .summaryReads = probeSettings},
                  {{0, choice, OnlyPossible(&chanUnits), label::units},
                   ProbeFactor(&chanProbeAtten),
                   ProbeFactor(&chanProbeAttenDecibel, &inDecibels),
                   {2, number, &chanSkew, "Skew"},
                   {3, action, PressProbeCalibrate, "Calibrate", &canCalibrate, label::probe},
                   {3, action, PressProbeCalibrate, "Demag", &demagnetizes, "& Calibrate"},
                   {.position = 4,
                    .target = PressProbeCheck,
                    .label = label::probe,
                    .second = {"Check", "a probe"},
                    .usable = &canCheck},
                   {5, submenu, menus::probeSettings, label::settings}});

// What only some probes have.
const cMenu probeMore(
    {.id = menus::probeSettings,
     .title = "Probe Settings Menu",
     .unit = ProbeMenuUnit,
     .unitReads = {&menu},
     .summary = ProbePair,
     .summaryReads = probeSettings},
    {{0, choice, &chanProbeAttenUnits, label::units},
     {1, choice, OnlyPossible(&chanProbeHead), "Head", &hasHeads},
     {2, choice, &chanProbeDiffMode, label::mode, &hasHeads},
     {1, choice, OnlyPossible(&chanLcapTevraMode), label::mode, &isSmart},
     {2, choice, OnlyPossible(&chanSingleButtonMode), "Button", &isSmart},
     {1, onOff, &chanTesselZoomIn, "Zoom In", &hasModule},
     {2, number, &chanRSense, "R-Sense", &hasModule},
     {1, choice, &chanTekProbe, "Model", &isAdapter},
     {3, action, &chanProbeFindSignal, {"Find", "the probe's signal"}, &hasOffset, {"Signal", "Find"}}});

// Besides being opened like other menus, it is opened and left by EffTesselProbeConfigPrompt,
// which runs when one of these four sources changes.
const cMenu pairs({.id = menus::probePairs, .title = "Current Probe Menu"},
                  {{0, choice, &tesselProbeA1Src, "Primary 1"},
                   {1, choice, &tesselProbeA2Src, "Secondary 1"},
                   {2, choice, &tesselProbeB1Src, "Primary 2"},
                   {3, choice, &tesselProbeB2Src, "Secondary 2"}});

// Asks for the pairs where several are possible, until there is nothing left to choose.
void EffTesselProbeConfigPrompt(cCtrl&) {
    // No menu or message may come up while the instrument is still starting.
    if (CtrlSys().poweringOn) return;
    // Counts the channels that at least one of the two sources accepts. A channel that both accept
    // counts once: {1, 2} and {2} give 2, not 3.
    const auto join = [](const cEnumCtrl<eChanId>& a, const cEnumCtrl<eChanId>& b) {
        cSet<eChanId> both = a.Allowed();
        both.UnionWith(b.Allowed());
        return both.Count();
    };
    // The first number is of the candidates for primary, the second of those for secondary, over
    // both pairs.
    const int first = join(tesselProbeA1Src, tesselProbeB1Src), second = join(tesselProbeA2Src, tesselProbeB2Src);
    // There must be a candidate for each role and more than one for at least one of them. 2 and 1
    // ask, 1 and 2 ask; 1 and 1 leave nothing to choose, and with 2 and 0 or 0 and 2 no pair is
    // possible.
    const bool asks = (first > 1 && second >= 1) || (first == 1 && second > 1);
    // Without the second test a further change of a source, such as the user's own choice in this
    // menu, would store the menu as its own way back and show the message again.
    if (asks && menu != menus::probePairs) {
        // Must come before the menu is set, as it reads the menu that is still shown. When none is
        // shown, the way back leads to the start menu instead of to off.
        SetMenuReturnId(menus::probePairs, menu == eMenuId::off ? eMenuId::start : menu.Get());
        menu.Set(menus::probePairs);
        hooks::showMessage({.id = eMessage::chooseProbePairs, .type = MessageType::panelStays});
    } else if (!asks && menu == menus::probePairs) {
        // The message is of the type that stays, so it is taken away here, together with the menu
        // it belongs to.
        hooks::clearMessage(MessageType::panelStays, eMessage::chooseProbePairs);
        menu.Set(GetMenuReturnId(menus::probePairs));
    }
}

// Both softkeys act on settings directly, without a handler in between.
const cMenu probeCheck({.id = eMenuId::probeCheck1, .units = 4, .title = "Channel # Probe Check", .rule = &isThere},
                       {{0, action, &chanProbeCheckOk, label::ok}, {1, action, &chanProbeCheckCancel, label::cancel}});

// The external input has a single unit and no probe settings menu, so the choice between ratio and
// decibels is a softkey here, at position 4. For the channels it is in the probe settings.
const cMenu external({.id = eMenuId::externalInput,
                      .title = "External Trigger Menu",
                      .summary = ProbeSummary,
                      .summaryReads = probeSettings},
                     {{0, choice, OnlyPossible(&chanExtUnits), label::units},
                      ProbeFactor(&chanExtProbeAtten),
                      ProbeFactor(&chanExtProbeAttenDecibel, &externalInDecibels),
                      {2, number, &chanExtRange, "Range"},
                      {3, number, &chanExtTrigLevel, label::level},
                      {4, choice, &chanExtProbeAttenUnits, "Probe Units"}});

}  // namespace

// clang-format off
cMntCtrl ctrl::tesselProbeConfigPrompt({
    .group = Group::chanSystem, .index = 4, .name = "tesselProbeConfigPrompt", .label = "Tessel Probe Config Prompt",
    .dependsOn = {&tesselProbeA1Src, &tesselProbeA2Src, &tesselProbeB1Src, &tesselProbeB2Src},
    .onChange = EffTesselProbeConfigPrompt,
});
// clang-format on

}  // namespace orvista
