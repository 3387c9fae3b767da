#include "runtime/platform_profile.h"
#include "settings/ui/ui_controls.h"
#include "settings/wavegen/wavegen_controls.h"
#include "ui/input/value_entry.h"
#include "ui/menus/menu_numbers.h"
#include "ui/menus/menu_table.h"
#include "ui/menus/menu_words.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rules;
using enum eSoftkey;

const cRule hasGenerator = When([] { return PlatformProfile().waveGenerator; }, {});

// A softkey shows one quantity of several; the next press shows the next one, coarse and fine.
const cRule asFrequency = Is(fgenHorzParam, eFgenHorzParam::frequency),
            asFineFrequency = Is(fgenHorzParam, eFgenHorzParam::frequencyFine),
            asPeriod = Is(fgenHorzParam, eFgenHorzParam::period),
            asFinePeriod = Is(fgenHorzParam, eFgenHorzParam::periodFine);
const cRule asAmplitude = Is(fgenVoltParam, eFgenVoltParam::amplitude),
            asHighLevel = Is(fgenVoltParam, eFgenVoltParam::highLevel),
            asFineHighLevel = Is(fgenVoltParam, eFgenVoltParam::highLevelFine);
const cRule asOffset = Is(fgenOffsetParam, eFgenOffsetParam::offset),
            asLowLevel = Is(fgenOffsetParam, eFgenOffsetParam::lowLevel),
            asFineLowLevel = Is(fgenOffsetParam, eFgenOffsetParam::lowLevelFine);
const cRule isSquare = Is(fgenSignal, eFgenSig::square), isRamp = Is(fgenSignal, eFgenSig::ramp),
            isPulse = Is(fgenSignal, eFgenSig::pulse);

tSoftkey Quantity(int position, tSoftkeyTarget target, const tMenuText& name, const cRule& rule, cCtrl& selector,
                  tPressHandler turn) {
    return {.position = position,
            .kind = number,
            .target = target,
            .label = name,
            .rule = &rule,
            .turn = turn,
            .again = &selector};
}

// "Sine, High-Z, +10% Noise, Mod(AM, Sine)"
std::string Summary() {
    std::string text = fgenSignal.FormatValue() + ", " + fgenImpedance.FormatValue();
    if (fgenAddNoise > 0 && fgenSignal != eFgenSig::noise) text += ", +" + std::to_string(fgenAddNoise) + "% Noise";
    if (wgenModState) text += ", Mod(" + wgenModType.FormatValue() + ", " + wgenModSignal.FormatValue() + ")";
    return text;
}

const cMenu generator({.id = eMenuId::waveGenerator,
                       .title = "Waveform Generator Menu",
                       .rule = &hasGenerator,
                       .summary = Summary,
                       .summaryReads = {&fgenSignal, &fgenImpedance, &fgenAddNoise, &wgenModState, &wgenModType,
                                        &wgenModSignal}},
                      {{0, choice, &fgenSignal, "Waveform"},
                       Quantity(1, &fgenFrequency, "Frequency", asFrequency, fgenHorzParam, stepSequenceKnob),
                       Quantity(1, &fgenFrequency, "Frequency Fine", asFineFrequency, fgenHorzParam, fineStepCtrl),
                       Quantity(1, &fgenPeriod, "Period", asPeriod, fgenHorzParam, stepSequenceKnob),
                       Quantity(1, &fgenPeriod, "Period Fine", asFinePeriod, fgenHorzParam, fineStepCtrl),
                       Quantity(2, &fgenAmplitude, "Amplitude", asAmplitude, fgenVoltParam, fineStepCtrl),
                       Quantity(2, &fgenHighLevel, "High-Level", asHighLevel, fgenVoltParam, nullptr),
                       Quantity(2, &fgenHighLevel, "High-Level Fine", asFineHighLevel, fgenVoltParam, nullptr),
                       Quantity(3, &fgenOffset, "Offset", asOffset, fgenOffsetParam, nullptr),
                       Quantity(3, &fgenLowLevel, "Low-Level", asLowLevel, fgenOffsetParam, nullptr),
                       Quantity(3, &fgenLowLevel, "Low-Level Fine", asFineLowLevel, fgenOffsetParam, nullptr),
                       {4, number, &fgenDutyCycle, "Duty Cycle", &isSquare},
                       {4, number, &fgenSymmetry, "Symmetry", &isRamp},
                       {4, number, &fgenPulseWidth, "Width", &isPulse},
                       {5, submenu, menus::generatorSettings, label::settings}});

const cMenu settings({.id = menus::generatorSettings,
                      .title = "Waveform Generator Settings Menu",
                      .summary = Summary,
                      .summaryReads = {&fgenSignal, &fgenImpedance, &fgenAddNoise, &wgenModState, &wgenModType,
                                       &wgenModSignal}},
                     {{0, choice, &fgenImpedance, "Output Load"},
                      {1, submenu, menus::generatorPresets, "Logic Presets"},
                      {2, submenu, menus::generatorModulation, "Modulation"},
                      {3, number, &fgenAddNoise, "Add Noise"},
                      {4, action, &fgenReset, "Default", nullptr, "Wave Gen"},
                      {5, choice, &wavegenMode, "Output"}});

const cMenu presets({.id = menus::generatorPresets, .title = "Logic Presets Menu"},
                    {{0, action, &fgenPresetTtl, "TTL"},
                     {1, action, &fgenPresetCmos5, "CMOS", nullptr, "(5.0V)"},
                     {2, action, &fgenPresetCmos33, "CMOS", nullptr, "(3.3V)"},
                     {3, action, &fgenPresetCmos25, "CMOS", nullptr, "(2.5V)"},
                     {4, action, &fgenPresetEcl, "ECL"}});

const cRule isAm = Is(wgenModType, eWgenMod::am), isFm = Is(wgenModType, eWgenMod::fm),
            isFsk = Is(wgenModType, eWgenMod::fsk);

const cMenu modulation({.id = menus::generatorModulation, .title = "Modulation Menu"},
                       {{0, onOff, &wgenModState, "Modulation"},
                        {1, choice, &wgenModType, label::type},
                        {2, choice, &wgenModSignal, "Waveform"},
                        {.position = 3,
                         .kind = number,
                         .target = &wgenModAmFreq,
                         .label = "AM Freq",
                         .rule = &isAm,
                         .again = &wgenModAmFreqVern},
                        {4, number, &wgenModAmDepth, "AM Depth", &isAm},
                        {.position = 3,
                         .kind = number,
                         .target = &wgenModFmFreq,
                         .label = "FM Freq",
                         .rule = &isFm,
                         .again = &wgenModFmFreqVern},
                        {.position = 4,
                         .kind = number,
                         .target = &wgenModFmDev,
                         .label = "FM Dev",
                         .rule = &isFm,
                         .again = &wgenModFmDevVern},
                        {.position = 3,
                         .kind = number,
                         .target = &wgenModFskHopFreq,
                         .label = "Hop Freq",
                         .rule = &isFsk,
                         .again = &wgenModFskHopFreqVern},
                        {.position = 4,
                         .kind = number,
                         .target = &wgenModFskRate,
                         .label = "FSK Rate",
                         .rule = &isFsk,
                         .again = &wgenModFskRateVern},
                        {5, number, &wgenModSymmetry, "Symmetry"}});

}  // namespace
}  // namespace orvista
