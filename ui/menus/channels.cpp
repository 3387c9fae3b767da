// Analog channels, their probes, and the external trigger input.

#include "runtime/hooks/hooks.h"
#include "settings/channel/channel_controls.h"
#include "ui/input/value_entry.h"
#include "ui/menus/menu_table.h"
#include "ui/menus/menu_words.h"
#include "ui/menus/probes.h"

namespace orvista {
namespace {

using namespace ctrl;
using enum eSoftkey;

const cMenu channel({.id = eMenuId::channel1, .units = 4, .title = "Channel # Menu"},
                    {{0, choice, &chanCoupling, "Coupling"},
                     {1, choice, &chanImpedance, "Impedance"},
                     {2, onOff, &chanBwLimit, "BW Limit"},
                     {3, onOff, &chanVernier, label::fine},
                     {4, onOff, &chanInvert, "Invert"},
                     {5, submenu, eMenuId::probe1, label::probe}});

const cRule inDecibels = rules::Is(chanProbeAttenUnits, eBaseUnits::decibel);
const std::vector<Parent> probeSettings{&chanProbeAtten, &chanUnits, &chanProbeId, &chanExtProbeAtten, &chanExtUnits};

tSoftkey ProbeRatio(const tSoftkeyTarget& ratio) {
    return {
        .position = 1, .kind = number, .target = ratio, .label = label::probe, .turn = stepSequenceKnob, .digits = 4};
}

const cMenu probe({.id = eMenuId::probe1,
                   .units = 4,
                   .title = "Channel # Probe Menu",
                   .summary = ProbeSummary,
                   .summaryReads = probeSettings},
                  {{0, choice, OnlyPossible(&chanUnits), label::units},
                   ProbeRatio(&chanProbeAtten),
                   {.position = 1,
                    .kind = number,
                    .target = &chanProbeAttenDecibel,
                    .label = label::probe,
                    .rule = &inDecibels,
                    .digits = 4},
                   {2, number, &chanSkew, "Skew"},
                   {3, action, pressProbeCalibrate, "Calibrate", &notYet, label::probe},
                   {4, action, pressProbeCheck, "Probe Check", &notYet}});

const cMenu probeCheck({.id = eMenuId::probeCheck1, .units = 4, .title = "Channel # Probe Check"},
                       {{0, action, &chanProbeCheckOk, label::ok}, {1, action, &chanProbeCheckCancel, label::cancel}});

const cMenu external({.id = eMenuId::externalInput,
                      .title = "External Trigger Menu",
                      .summary = ProbeSummary,
                      .summaryReads = probeSettings},
                     {{0, choice, OnlyPossible(&chanExtUnits), label::units},
                      ProbeRatio(&chanExtProbeAtten),
                      {2, number, &chanExtRange, "Range"},
                      {3, number, &chanExtTrigLevel, label::level}});

}  // namespace
}  // namespace orvista
