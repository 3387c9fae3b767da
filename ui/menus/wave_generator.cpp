#include <algorithm>
#include <cmath>

#include "controls/engine.h"
#include "runtime/hooks/hooks.h"
#include "runtime/number_rounding.h"
#include "runtime/platform_profile.h"
#include "settings/ui/ui_controls.h"
#include "settings/wavegen/generator_routines.h"
#include "settings/wavegen/wavegen_controls.h"
#include "ui/input/knob_turns.h"
#include "ui/input/press_handlers.h"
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
            isPulse = Is(fgenSignal, eFgenSig::pulse), isArbitrary = Is(fgenSignal, eFgenSig::arbitrary);
const cRule hasFrequency = Not(IsOneOf(fgenSignal, {eFgenSig::dc, eFgenSig::noise})),
            hasAmplitude = IsNot(fgenSignal, eFgenSig::dc);

// --- What the entry knob does

void Turn(cContCtrl& number, double step, int steps) {
    const Limits& limits = number.GetLimits();
    const double now = number.Number(), next = RoundToResolution(now + steps * step, limits.resolution, 0);
    const double kept = std::clamp(next, limits.min, limits.max);
    if (kept == now && next != now) hooks::showMessage({eMessage::valueLimited});
    number.SetNumber(kept);
}

// 1, 2 or 5 of some decade, and no finer than the setting.
double EvenStep(double step, const cContCtrl& number) {
    return std::max(NearestTableStepOfDouble(step), number.GetLimits().Step());
}

// A part of the signal's size, however large that is.
void TurnLevel(const Binding& binding) {
    auto& level = static_cast<cContCtrl&>(*binding.control);
    Turn(level, EvenStep(fgenAmplitude / 50, level), GetKnobSteps(binding));
}
void TurnLevelFine(const Binding& binding) {
    auto& level = static_cast<cContCtrl&>(*binding.control);
    Turn(level, EvenStep(fgenAmplitude / 1000, level), GetKnobSteps(binding));
}

// The period follows from the frequency: it is that which is set.
void TurnPeriod(const Binding& binding, double (*stepping)(double, const Limits&, int)) {
    const Limits& frequencies = fgenFrequency.GetLimits();
    const Limits periods{1 / frequencies.max, 1 / frequencies.min, 1e-11, 1e-11};
    fgenFrequency.Set(1 / stepping(fgenPeriod, periods, GetKnobSteps(binding)));
}
void TurnPeriod(const Binding& binding) {
    TurnPeriod(binding, SequenceStep);
}
void TurnPeriodFine(const Binding& binding) {
    TurnPeriod(binding, FineStep);
}

constexpr int quantityDigits = 5;

tSoftkey Quantity(int position, tSoftkeyTarget target, const tMenuText& name, const cRule& rule, cCtrl& selector,
                  tPressHandler turn, const cRule* usable = nullptr) {
    return {.position = position,
            .kind = number,
            .target = target,
            .label = name,
            .rule = &rule,
            .usable = usable,
            .turn = turn,
            .again = &selector,
            .digits = quantityDigits};
}

// "Sine, High-Z, +10% Noise, Mod(AM, Sine)"
std::string Summary() {
    std::string text = fgenSignal.FormatValue() + ", " + fgenImpedance.FormatValue();
    if (fgenAddNoise > 0 && fgenSignal != eFgenSig::noise)
        text += ", +" + std::to_string(fgenAddNoise) + "% " + MenuText("Noise");
    if (wgenModState) text += ", Mod(" + wgenModType.FormatValue() + ", " + wgenModSignal.FormatValue() + ")";
    return text;
}

const cMenu generator(
    {.id = eMenuId::waveGenerator,
     .title = "Waveform Generator Menu",
     .rule = &hasGenerator,
     .summary = Summary,
     .summaryReads = {&fgenSignal, &fgenImpedance, &fgenAddNoise, &wgenModState, &wgenModType, &wgenModSignal}},
    {{0, choice, &fgenSignal, "Waveform"},
     Quantity(1, &fgenFrequency, "Frequency", asFrequency, fgenHorzParam, StepSequenceKnob, &hasFrequency),
     Quantity(1, &fgenFrequency, "Frequency Fine", asFineFrequency, fgenHorzParam, FineStepCtrl, &hasFrequency),
     Quantity(1, &fgenPeriod, "Period", asPeriod, fgenHorzParam, TurnPeriod, &hasFrequency),
     Quantity(1, &fgenPeriod, "Period Fine", asFinePeriod, fgenHorzParam, TurnPeriodFine, &hasFrequency),
     Quantity(2, &fgenAmplitude, "Amplitude", asAmplitude, fgenVoltParam, FineStepCtrl, &hasAmplitude),
     Quantity(2, &fgenHighLevel, "High-Level", asHighLevel, fgenVoltParam, TurnLevel),
     Quantity(2, &fgenHighLevel, "High-Level Fine", asFineHighLevel, fgenVoltParam, TurnLevelFine),
     {.position = 3,
      .kind = number,
      .target = &fgenOffset,
      .label = "Offset",
      .rule = &asOffset,
      .turn = TurnLevel,
      .digits = quantityDigits,
      .isZeroed = true},
     Quantity(3, &fgenLowLevel, "Low-Level", asLowLevel, fgenOffsetParam, TurnLevel),
     Quantity(3, &fgenLowLevel, "Low-Level Fine", asFineLowLevel, fgenOffsetParam, TurnLevelFine),
     {4, number, &fgenDutyCycle, "Duty Cycle", &isSquare},
     {4, number, &fgenSymmetry, "Symmetry", &isRamp},
     {.position = 4,
      .kind = number,
      .target = &fgenPulseWidth,
      .label = "Width",
      .rule = &isPulse,
      .again = &fgenPulseWidthFine,
      .labelAgain = "Width Fine"},
     {4, submenu, menus::arbWaveform, "Edit Waveform", &isArbitrary},
     {5, submenu, menus::generatorSettings, label::settings}});

// The key switches the output.
const cMenu settings({.id = menus::generatorSettings,
                      .title = "Waveform Generator Settings Menu",
                      .summary = Summary,
                      .summaryReads = {&fgenSignal, &fgenImpedance, &fgenAddNoise, &wgenModState, &wgenModType,
                                       &wgenModSignal}},
                     {{0, choice, &fgenImpedance, "Output Load"},
                      {1, submenu, menus::generatorPresets, "Logic Presets"},
                      {2, submenu, menus::generatorModulation, "Modulation"},
                      {3, number, &fgenAddNoise, "Add Noise"},
                      {4, action, &fgenReset, {"Default", "Wave Gen"}, nullptr, {"Wave Gen", "Default"}}});

// --- Levels of logic families

template <cMntCtrl& preset>
cRule HasRoomFor() {
    return When([] { return CanPresetLevels(preset); }, {&fgenSignal, &fgenImpedance});
}
const cRule forTtl = HasRoomFor<fgenPresetTtl>(), forCmos5 = HasRoomFor<fgenPresetCmos5>(),
            forCmos33 = HasRoomFor<fgenPresetCmos33>(), forCmos25 = HasRoomFor<fgenPresetCmos25>(),
            forEcl = HasRoomFor<fgenPresetEcl>();

const cMenu presets({.id = menus::generatorPresets, .title = "Logic Presets Menu"},
                    {{0, action, &fgenPresetTtl, "TTL", nullptr, {}, &forTtl},
                     {1, action, &fgenPresetCmos5, "CMOS", nullptr, "(5.0V)", &forCmos5},
                     {2, action, &fgenPresetCmos33, "CMOS", nullptr, "(3.3V)", &forCmos33},
                     {3, action, &fgenPresetCmos25, "CMOS", nullptr, "(2.5V)", &forCmos25},
                     {4, action, &fgenPresetEcl, "ECL", nullptr, {}, &forEcl}});

// --- Modulation

const cRule isAm = Is(wgenModType, eWgenMod::am), isFm = Is(wgenModType, eWgenMod::fm),
            isFsk = Is(wgenModType, eWgenMod::fsk), hasShape = Not(&isFsk),
            isModulatedByRamp = All(&hasShape, Is(wgenModSignal, eFgenSig::ramp));

tSoftkey Modulated(int position, tSoftkeyTarget target, const tMenuText& name, const tMenuText& fineName,
                   const cRule& rule, cCtrl& vernier) {
    return {.position = position,
            .kind = number,
            .target = target,
            .label = name,
            .rule = &rule,
            .again = &vernier,
            .labelAgain = fineName};
}

const cMenu modulation({.id = menus::generatorModulation, .title = "Modulation Menu"},
                       {{0, onOff, &wgenModState, "Modulation"},
                        {1, choice, &wgenModType, label::type},
                        {2, choice, &wgenModSignal, "Waveform", &hasShape},
                        Modulated(3, &wgenModAmFreq, "AM Freq", "AM Freq (Fine)", isAm, wgenModAmFreqVern),
                        {4, number, &wgenModAmDepth, "AM Depth", &isAm},
                        Modulated(3, &wgenModFmFreq, "FM Freq", "FM Freq (Fine)", isFm, wgenModFmFreqVern),
                        Modulated(4, &wgenModFmDev, "FM Dev", "FM Dev (Fine)", isFm, wgenModFmDevVern),
                        Modulated(3, &wgenModFskHopFreq, "Hop Freq", "Hop Freq (Fine)", isFsk, wgenModFskHopFreqVern),
                        Modulated(4, &wgenModFskRate, "FSK Rate", "FSK Rate (Fine)", isFsk, wgenModFskRateVern),
                        {5, number, &wgenModSymmetry, "Symmetry", &isModulatedByRamp}});

// --- The arbitrary waveform

void TurnPoint(const Binding& binding) {
    constexpr int turnsToTheEnd = 100;
    Turn(arbCurrentPoint, arbPointVern ? 1 : std::max(1, arbTotalPts / turnsToTheEnd), GetKnobSteps(binding));
}
void TurnPoints(const Binding& binding) {
    arbPointVern ? StepCtrl(binding) : StepDoublingKnob(binding);
}
void TurnVolt(const Binding& binding) {
    Turn(arbVolt, EvenStep(fgenAmplitude * (arbVoltVern ? 0.001 : 0.05), arbVolt), GetKnobSteps(binding));
}

// From there Back leads past the menu that asked for the points.
void CreateWaveform(const Binding&) {
    arbInit.Set();
    SetMenuReturnId(menus::arbEditor, menus::arbWaveform);
    menu.Set(menus::arbEditor);
    hooks::showMessage({eMessage::newWaveform});
}

const cMenu arbWaveform({.id = menus::arbWaveform, .title = "Edit Waveform Menu"},
                        {{0, submenu, menus::arbCreate, "Create New"},
                         {1, submenu, menus::arbEditor, "Edit Existing"},
                         {2, onOff, &arbInterpolate, "Interpolate"},
                         {3, choice, &arbSrc, label::source},
                         {4, action, &arbStore, "Store Source", nullptr, "to Arb"}});

const cMenu arbCreate({.id = menus::arbCreate, .title = "New Waveform Menu"},
                      {{.position = 0,
                        .kind = number,
                        .target = &arbInitialPts,
                        .label = "Initial Pts",
                        .turn = TurnPoints,
                        .again = &arbPointVern,
                        .labelAgain = "Initial Pts (Fine)"},
                       {1, action, CreateWaveform, "Apply &", nullptr, "Edit"}});

const cMenu arbEditor({.id = menus::arbEditor, .title = "Edit Waveform Points Menu"},
                      {{0, onOff, &arbTransparent, "Transparent"},
                       {.position = 1,
                        .kind = number,
                        .target = &arbCurrentPoint,
                        .label = "Point #",
                        .turn = TurnPoint,
                        .again = &arbPointVern,
                        .labelAgain = "Point # (Fine)"},
                       {.position = 2,
                        .kind = number,
                        .target = &arbVolt,
                        .label = label::voltage,
                        .turn = TurnVolt,
                        .again = &arbVoltVern,
                        .labelAgain = "Voltage (Fine)"},
                       {3, action, &arbInsertPoint, {"Insert", "Point"}, nullptr, {"Point", "Insert"}},
                       {4, action, &arbRemovePoint, {"Remove", "Point"}, nullptr, {"Point", "Remove"}}});

}  // namespace
}  // namespace orvista
