/*
 * Holds the settings that say which quantity a generator knob works on and whether it steps
 * finely. The volt and offset selectors form a pair: the limits of both follow fgenSignal, and the
 * change handler of each sets the other, so that the two speak either of amplitude and offset or
 * of high and low level. The remaining settings are plain data, without routines of their own.
 */
#include "settings/ui/ui_controls.h"

#include "settings/ui/generator_selectors.h"
#include "settings/wavegen/generator_routines.h"
#include "settings/wavegen/wavegen_controls.h"

namespace orvista::ctrl {
namespace {

void AdjFgenVoltParam(cCtrl&) {
    // A signal without levels leaves amplitude alone here and offset alone in AdjFgenOffsetParam,
    // so both selectors end on the same pair. AllowAll brings the level choices back once a signal
    // has levels again.
    FgenSignalHasLevels() ? fgenVoltParam.AllowAll() : fgenVoltParam.AllowOnly({eFgenVoltParam::amplitude});
    fgenVoltParam.OfferAllowed();
}
void AdjFgenOffsetParam(cCtrl&) {
    FgenSignalHasLevels() ? fgenOffsetParam.AllowAll() : fgenOffsetParam.AllowOnly({eFgenOffsetParam::offset});
    fgenOffsetParam.OfferAllowed();
}

// Amplitude goes with offset, high level with low level.
void EffFgenVoltParam(cCtrl&) {
    // Choosing highLevel while the partner still says offset moves the partner to lowLevel. When
    // the partner's handler runs in turn, it finds highLevel already there and sets nothing, so
    // the two don't chase each other.
    if (fgenVoltParam == eFgenVoltParam::amplitude) {
        fgenOffsetParam.Set(eFgenOffsetParam::offset);
    } else if (fgenOffsetParam == eFgenOffsetParam::offset) {
        fgenOffsetParam.Set(eFgenOffsetParam::lowLevel);
    }
}
void EffFgenOffsetParam(cCtrl&) {
    if (fgenOffsetParam == eFgenOffsetParam::offset) {
        // The mirror of EffFgenVoltParam. A change to one of these handlers needs the matching
        // change in the other, or the pair can end up as amplitude with lowLevel.
        fgenVoltParam.Set(eFgenVoltParam::amplitude);
    } else if (fgenVoltParam == eFgenVoltParam::amplitude) {
        fgenVoltParam.Set(eFgenVoltParam::highLevel);
    }
}

}  // namespace

// clang-format off
cEnumCtrl<eFgenHorzParam> fgenHorzParam({
    .group = Group::ui, .index = 96, .name = "fgenHorzParam", .label = "Fgen Horiz Param",
    .initial = eFgenHorzParam::frequency, .attributes = factoryDefaultOnly,
});
// The dependency on fgenSignal has the limits worked out again when the signal changes, without
// anyone touching the knob.
cEnumCtrl<eFgenVoltParam> fgenVoltParam({
    .group = Group::ui, .index = 97, .name = "fgenVoltParam", .label = "Fgen Volt Param",
    .initial = eFgenVoltParam::amplitude, .attributes = factoryDefaultOnly,
    .dependsOn = {&fgenSignal},
    .adjustLimits = AdjFgenVoltParam, .onChange = EffFgenVoltParam,
});
cEnumCtrl<eFgenOffsetParam> fgenOffsetParam({
    .group = Group::ui, .index = 98, .name = "fgenOffsetParam", .label = "Fgen Offset Param",
    .initial = eFgenOffsetParam::offset, .attributes = factoryDefaultOnly,
    .dependsOn = {&fgenSignal},
    .adjustLimits = AdjFgenOffsetParam, .onChange = EffFgenOffsetParam,
});
cEnumCtrl<eState> fgenPulseWidthFine({
    .group = Group::ui, .index = 99, .name = "fgenPulseWidthFine", .label = "Fgen Pulse Width Fine",
    .initial = eState::on, .values = pulseWidthFineValues, .attributes = factoryDefaultOnly,
});
cEnumCtrl<eState> arbVoltVern({
    .group = Group::ui, .index = 100, .name = "arbVoltVern", .label = "Arb Volt Vernier", .values = arbVoltFineValues,
    .attributes = factoryDefaultOnly,
});
cEnumCtrl<eState> arbPointVern({
    .group = Group::ui, .index = 101, .name = "arbPointVern", .label = "Arb Point Vernier",
    .values = arbPointFineValues, .attributes = factoryDefaultOnly,
});
cEnumCtrl<eState> arbTransparent({
    .group = Group::ui, .index = 102, .name = "arbTransparent", .label = "Arb Transparent",
    .attributes = notRecalled | recalledAtPowerOn | factoryDefaultOnly | noLimitMessage,
});
// Each modulation vernier names the value table of its own quantity, so fine steps for one leave
// the others as they are.
cEnumCtrl<eState> wgenModAmFreqVern({
    .group = Group::ui, .index = 104, .name = "wgenModAmFreqVern", .label = "Wgen Mod AM Freq Vernier",
    .values = amFreqFineValues, .attributes = factoryDefaultOnly,
});
cEnumCtrl<eState> wgenModFmFreqVern({
    .group = Group::ui, .index = 105, .name = "wgenModFmFreqVern", .label = "Wgen Mod FM Freq Vernier",
    .values = fmFreqFineValues, .attributes = factoryDefaultOnly,
});
cEnumCtrl<eState> wgenModFmDevVern({
    .group = Group::ui, .index = 106, .name = "wgenModFmDevVern", .label = "Wgen Mod FM Dev Vernier",
    .values = fmDevFineValues, .attributes = factoryDefaultOnly,
});
cEnumCtrl<eState> wgenModFskHopFreqVern({
    .group = Group::ui, .index = 107, .name = "wgenModFskHopFreqVern", .label = "Wgen Mod FSK Hop Freq Vernier",
    .values = fskHopFreqFineValues, .attributes = factoryDefaultOnly,
});
cEnumCtrl<eState> wgenModFskRateVern({
    .group = Group::ui, .index = 108, .name = "wgenModFskRateVern", .label = "Wgen Mod FSK Rate Vernier",
    .values = fskRateFineValues, .attributes = factoryDefaultOnly,
});
// clang-format on

}  // namespace orvista::ctrl
