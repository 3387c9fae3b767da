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

const cMenu generator(
    {.id = eMenuId::waveGenerator,
     .title = {2880, "Waveform Generator Menu"},
     .rule = &notYet,
     .summary = Summary,
     .summaryReads = {&fgenSignal, &fgenImpedance, &fgenAddNoise, &wgenModState, &wgenModType, &wgenModSignal}},
    {{0, choice, &fgenSignal, {2881, "Waveform"}},
     Quantity(1, &fgenFrequency, {9451, "Frequency"}, asFrequency, fgenHorzParam, stepSequenceKnob),
     Quantity(1, &fgenFrequency, {9452, "Frequency Fine"}, asFineFrequency, fgenHorzParam, fineStepCtrl),
     Quantity(1, &fgenPeriod, {9453, "Period"}, asPeriod, fgenHorzParam, stepSequenceKnob),
     Quantity(1, &fgenPeriod, {9454, "Period Fine"}, asFinePeriod, fgenHorzParam, fineStepCtrl),
     Quantity(2, &fgenAmplitude, {9455, "Amplitude"}, asAmplitude, fgenVoltParam, fineStepCtrl),
     Quantity(2, &fgenHighLevel, {9456, "High-Level"}, asHighLevel, fgenVoltParam, nullptr),
     Quantity(2, &fgenHighLevel, {9457, "High-Level Fine"}, asFineHighLevel, fgenVoltParam, nullptr),
     Quantity(3, &fgenOffset, {9458, "Offset"}, asOffset, fgenOffsetParam, nullptr),
     Quantity(3, &fgenLowLevel, {9459, "Low-Level"}, asLowLevel, fgenOffsetParam, nullptr),
     Quantity(3, &fgenLowLevel, {9460, "Low-Level Fine"}, asFineLowLevel, fgenOffsetParam, nullptr),
     {4, number, &fgenDutyCycle, {2882, "Duty Cycle"}, &isSquare},
     {4, number, &fgenSymmetry, {2883, "Symmetry"}, &isRamp},
     {4, number, &fgenPulseWidth, {2884, "Width"}, &isPulse},
     {5, submenu, menus::generatorSettings, label::settings}});

const cMenu settings({.id = menus::generatorSettings,
                      .title = {2885, "Waveform Generator Settings Menu"},
                      .summary = Summary,
                      .summaryReads = {&fgenSignal, &fgenImpedance, &fgenAddNoise, &wgenModState, &wgenModType,
                                       &wgenModSignal}},
                     {{0, choice, &fgenImpedance, {2886, "Output Load"}},
                      {1, submenu, menus::generatorPresets, {2887, "Logic Presets"}},
                      {2, submenu, menus::generatorModulation, {2888, "Modulation"}},
                      {3, number, &fgenAddNoise, {2889, "Add Noise"}},
                      {4, action, &fgenReset, {2697, "Default"}, nullptr, {1794, "Wave Gen"}},
                      {5, choice, &wavegenMode, {1541, "Output"}}});

const cMenu presets({.id = menus::generatorPresets, .title = {2890, "Logic Presets Menu"}},
                    {{0, action, &fgenPresetTtl, {2891, "TTL"}},
                     {1, action, &fgenPresetCmos5, {2892, "CMOS"}, nullptr, {2893, "(5.0V)"}},
                     {2, action, &fgenPresetCmos33, {2892, "CMOS"}, nullptr, {2894, "(3.3V)"}},
                     {3, action, &fgenPresetCmos25, {2892, "CMOS"}, nullptr, {2895, "(2.5V)"}},
                     {4, action, &fgenPresetEcl, {2896, "ECL"}}});

const cRule isAm = Is(wgenModType, eWgenMod::am), isFm = Is(wgenModType, eWgenMod::fm),
            isFsk = Is(wgenModType, eWgenMod::fsk);

const cMenu modulation({.id = menus::generatorModulation, .title = {2897, "Modulation Menu"}},
                       {{0, onOff, &wgenModState, {2888, "Modulation"}},
                        {1, choice, &wgenModType, label::type},
                        {2, choice, &wgenModSignal, {2881, "Waveform"}},
                        {.position = 3,
                         .kind = number,
                         .target = &wgenModAmFreq,
                         .label = {2387, "AM Freq"},
                         .rule = &isAm,
                         .again = &wgenModAmFreqVern},
                        {4, number, &wgenModAmDepth, {2898, "AM Depth"}, &isAm},
                        {.position = 3,
                         .kind = number,
                         .target = &wgenModFmFreq,
                         .label = {2389, "FM Freq"},
                         .rule = &isFm,
                         .again = &wgenModFmFreqVern},
                        {.position = 4,
                         .kind = number,
                         .target = &wgenModFmDev,
                         .label = {2390, "FM Dev"},
                         .rule = &isFm,
                         .again = &wgenModFmDevVern},
                        {.position = 3,
                         .kind = number,
                         .target = &wgenModFskHopFreq,
                         .label = {2391, "Hop Freq"},
                         .rule = &isFsk,
                         .again = &wgenModFskHopFreqVern},
                        {.position = 4,
                         .kind = number,
                         .target = &wgenModFskRate,
                         .label = {2392, "FSK Rate"},
                         .rule = &isFsk,
                         .again = &wgenModFskRateVern},
                        {5, number, &wgenModSymmetry, {2883, "Symmetry"}}});

}  // namespace
}  // namespace orvista
