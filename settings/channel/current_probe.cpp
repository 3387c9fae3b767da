// The current-probe module: which channels form a pair on one, its two gains, and the voltages at which it clamps.
#include <limits>

#include "controls/engine.h"
#include "hardware/setup/display_settings.h"
#include "settings/channel/channel_input.h"
#include "settings/channel/current_probe_controls.h"
#include "settings/measurement/measurement_controls.h"

namespace orvista::ctrl {

namespace {

using enum eProbeId;

// Works out which channels hold the two outputs of a current-probe module, and what follows from
// that for zoom, clamping and clamp voltages. The plugged-in probes limit the four source
// settings, which settle in the order A1, A2, B1, B2, since each later one leaves out or waits for
// what earlier ones took. Their effect tells the probe manager the pairs. Zoom, clamp state and
// clamp voltages then find their partner channel through GetTesselPair(), and pass the result on
// to the probe manager and the display settings.
constexpr double unlimited = std::numeric_limits<double>::max();
constexpr double clampedRange = 1.6079;  // volts at the connector; more than that fills the screen without clamping

// --- Pairs

struct tModuleChannels {
    cSet<eChanId> first, second;  // with the module's first and second output
};
// Sorts the installed analog channels by the module output that is plugged into them. While the
// instrument powers on, the ids come straight from the probe manager instead of from chanProbeId.
tModuleChannels FindTesselChannels() {
    tModuleChannels found;
    for (const eChanId channel : SignalSources().installed.Get() & kAnalogSources) {
        const int unit = IndexInKind(channel);
        const eProbeId id = CtrlSys().poweringOn ? ProbeMgr().Probe(unit).id : chanProbeId[unit].Get();
        if (id == currentFirst) found.first.Add(channel);
        if (id == currentSecond) found.second.Add(channel);
    }
    return found;
}

void IniTesselProbeSrc(cCtrl& control) {
    auto& source = static_cast<cEnumCtrl<eChanId>&>(control);
    // Nothing may be chosen until the adjust routine has looked at the probes; what is offered is
    // set apart from that, to the installed channels.
    source.AllowOnly({});
    source.OfferOnly(SignalSources().installed.Get() & kAnalogSources);
}

// Outputs that are plugged in stay a pair, though a default setup or one without them knows none.
void RclTesselProbeSrc(cCtrl& control) {
    auto& source = static_cast<cEnumCtrl<eChanId>&>(control);
    // The request for no channel is replaced by the value that the control has now.
    if (source.Requested() == eChanId::none) source.Request(source);
}

// The set is passed by value, so the caller's own stays whole. An empty control takes nothing
// away.
cSet<eChanId> Without(cSet<eChanId> channels, const cEnumCtrl<eChanId>& taken) {
    if (!taken.IsEmpty()) channels.Remove(taken.Get());
    return channels;
}

void AdjTesselProbeA1Src(cCtrl&) {
    const tModuleChannels found = FindTesselChannels();
    // A first output alone makes no pair. With first outputs on channels 1 and 3 but no second
    // output, A1 has to stay empty; with a second output on channel 2 it may be 1 or 3.
    tesselProbeA1Src.AllowOnly(found.second.IsEmpty() ? cSet<eChanId>() : found.first);
    nextMeasSrc1.Mark(everyMux);
    tesselProbeConfigPrompt.Mark();
}
void AdjTesselProbeA2Src(cCtrl&) {
    tesselProbeA2Src.AllowOnly(tesselProbeA1Src.IsEmpty() ? cSet<eChanId>() : FindTesselChannels().second);
    tesselProbeConfigPrompt.Mark();
}
void AdjTesselProbeB1Src(cCtrl&) {
    const tModuleChannels found = FindTesselChannels();
    // Pair B needs two complete modules. With first outputs on 1 and 3 and second ones on 2 and 4,
    // where A took 1 and 2, B1 is left with 3 and B2 with 4. With only channel 2 as a second
    // output, B1 stays empty.
    const bool hasTwo = found.first.Count() > 1 && found.second.Count() >= found.first.Count();
    tesselProbeB1Src.AllowOnly(hasTwo ? Without(found.first, tesselProbeA1Src) : cSet<eChanId>());
    tesselProbeConfigPrompt.Mark();
}
void AdjTesselProbeB2Src(cCtrl&) {
    tesselProbeB2Src.AllowOnly(tesselProbeB1Src.IsEmpty() ? cSet<eChanId>()
                                                          : Without(FindTesselChannels().second, tesselProbeA2Src));
    tesselProbeConfigPrompt.Mark();
}

void Pair(const cEnumCtrl<eChanId>& first, const cEnumCtrl<eChanId>& second) {
    if (first.IsEmpty()) return;
    // A second channel of -1 tells the probe manager that the first one has no partner.
    ProbeMgr().SetProbePair(IndexInKind(first), second.IsEmpty() ? -1 : IndexInKind(second));
    // The second channel's attenuation has to be worked out again, now that it belongs to a pair.
    if (!second.IsEmpty()) chanProbeAtten[IndexInKind(second)].Mark();
}
void EffTesselProbeASrc(cCtrl&) {
    Pair(tesselProbeA1Src, tesselProbeA2Src);
}
void EffTesselProbeBSrc(cCtrl&) {
    Pair(tesselProbeB1Src, tesselProbeB2Src);
}

// --- Zoom and clamps

bool IsZoomed(int unit) {
    // Takes -1 as well, so callers may pass a member of a pair that has no channel.
    return unit >= 0 && chanTesselZoomIn[unit];
}

// The second channel of a pair has what the first one leaves: no choice.
void AdjChanTesselZoomIn(cCtrl& control) {
    const int unit = control.Unit();
    const tTesselPair pair = GetTesselPair(unit);
    cEnumCtrl<eState>& zoom = chanTesselZoomIn[unit];
    // Off is the starting point for a channel without such a module. The order matters: the first
    // channel adds a choice to it, while the second one replaces it. If channel 1 of the pair 1
    // and 2 is on, channel 2 can only be off, and the other way round.
    zoom.AllowOnly({eState::off});
    if (pair.first == unit) zoom.Allow(eState::on);
    if (pair.second == unit) zoom.AllowOnly({IsZoomed(pair.first) ? eState::off : eState::on});
}

void MarkFactorsOf(int unit) {
    if (unit >= 0) MarkCtrlList({{&chanProbeAtten, unit}, {&chanPClampVolt, unit}, {&chanNClampVolt, unit}});
}

void EffChanTesselZoomIn(cCtrl& control) {
    const int unit = control.Unit();
    const tTesselPair pair = GetTesselPair(unit);
    // Only the first channel's zoom goes to the probe manager. The second one is marked, so that
    // it takes the opposite state in its own adjust routine.
    if (pair.first == unit) {
        ProbeMgr().SetZoom(unit, bool(chanTesselZoomIn[unit]));
        if (pair.second >= 0) chanTesselZoomIn[pair.second].Mark();
    }
    // Attenuation and clamp voltages of both channels depend on which of them is zoomed, so both
    // are marked, whichever changed.
    MarkFactorsOf(pair.first);
    MarkFactorsOf(pair.second);
}

// A large current only fits behind the low gain: there the other one clamps.
void AdjChanTesselClampState(cCtrl& control) {
    const int unit = control.Unit();
    const tTesselPair pair = GetTesselPair(unit);
    // Range divided by attenuation gives the volts at the connector. A range of 16 at a factor of
    // 10 is 1.6, within 1.6079, so the clamp is on; a range of 20 gives 2 and turns it off.
    const bool isOn =
        pair.second >= 0 && IsZoomed(pair.first) && chanRange[unit] / chanProbeAtten[unit] <= clampedRange;
    chanTesselClampState[unit].AllowOnly({isOn ? eState::on : eState::off});
}

void EffChanTesselClampState(cCtrl& control) {
    const int unit = control.Unit();
    // The second channel works out a state too, but only the first one's is passed on.
    if (GetTesselPair(unit).first == unit) ProbeMgr().SetClamp(unit, bool(chanTesselClampState[unit]));
}

// Only the output with the high gain clamps.
bool Clamps(int unit) {
    return ProbeMgr().Clamps(unit).positive != 0 && IsZoomed(unit);
}
void AdjChanClampVolt(cCtrl& control) {
    const int unit = control.Unit();
    // One routine serves both voltages and tells them apart by the control's address.
    const bool isPositive = &control == &chanPClampVolt[unit];
    cF64Ctrl& volts = isPositive ? chanPClampVolt[unit] : chanNClampVolt[unit];
    // The limits come before the value: the positive voltage can't fall below 0, nor the negative
    // one rise above it.
    volts.SetLimits({isPositive ? 0 : -unlimited, isPositive ? unlimited : 0, 0, 0});
    if (!Clamps(unit)) return volts.Pin(isPositive ? unlimited : -unlimited);
    const cCurrentProbe::tClamps clamps = ProbeMgr().Clamps(unit);
    volts.Pin(isPositive ? clamps.positive : clamps.negative);
}
// Measurements leave out what lies at the clamps.
void EffChanClampVolt(cCtrl& control) {
    const int unit = control.Unit();
    ChangeDisplaySettings([unit](tDisplaySettings& settings) {
        // The entry is cleared first, so that old voltages don't outlast a clamp that is gone.
        // Both voltages are written together, whichever of the two controls changed.
        settings.clamps[unit] = {};
        if (Clamps(unit)) settings.clamps[unit] = {chanNClampVolt[unit], chanPClampVolt[unit], true};
    });
}

}  // namespace

// Looks through pair A, then pair B, and returns both channels of the one that holds this unit.
// With A1 on channel 1 and A2 on channel 2, unit 1 gives {0, 1}.
tTesselPair GetTesselPair(int unit) {
    const auto number = [](const cEnumCtrl<eChanId>& source) { return source.IsEmpty() ? -1 : IndexInKind(source); };
    for (const auto& [first, second] : {std::pair{number(tesselProbeA1Src), number(tesselProbeA2Src)},
                                        std::pair{number(tesselProbeB1Src), number(tesselProbeB2Src)}})
        if (unit >= 0 && (unit == first || unit == second)) return {first, second};
    const eProbeId id = unit < 0 ? none : chanProbeId[unit].Get();
    // Outside a pair, a first output or a single current probe counts as a first channel without a
    // second. A lone second output gives {-1, -1}.
    return {id == currentFirst || id == current ? unit : -1, -1};
}

// clang-format off
cEnumCtrl<eChanId> tesselProbeA1Src({
    .group = Group::chanSystem, .index = 0, .name = "tesselProbeA1Src", .label = "Tessel Probe A1 Src",
    .initial = eChanId::none, .allowed = kAnalogSources, .mayBeEmpty = true, .dependsOn = {&chanProbeId},
    .initialise = IniTesselProbeSrc, .recall = RclTesselProbeSrc,
    .adjustLimits = AdjTesselProbeA1Src, .onChange = EffTesselProbeASrc,
});
cEnumCtrl<eChanId> tesselProbeA2Src({
    .group = Group::chanSystem, .index = 1, .name = "tesselProbeA2Src", .label = "Tessel Probe A2 Src",
    .initial = eChanId::none, .allowed = kAnalogSources, .mayBeEmpty = true,
    .dependsOn = {&chanProbeId, &tesselProbeA1Src},
    .initialise = IniTesselProbeSrc, .recall = RclTesselProbeSrc,
    .adjustLimits = AdjTesselProbeA2Src, .onChange = EffTesselProbeASrc,
});
cEnumCtrl<eChanId> tesselProbeB1Src({
    .group = Group::chanSystem, .index = 2, .name = "tesselProbeB1Src", .label = "Tessel Probe B1 Src",
    .initial = eChanId::none, .allowed = kAnalogSources, .mayBeEmpty = true,
    .dependsOn = {&chanProbeId, &tesselProbeA1Src},
    .initialise = IniTesselProbeSrc, .recall = RclTesselProbeSrc,
    .adjustLimits = AdjTesselProbeB1Src, .onChange = EffTesselProbeBSrc,
});
// Depends on A2 as well as on B1, because the second output that A2 took is left out here.
cEnumCtrl<eChanId> tesselProbeB2Src({
    .group = Group::chanSystem, .index = 3, .name = "tesselProbeB2Src", .label = "Tessel Probe B2 Src",
    .initial = eChanId::none, .allowed = kAnalogSources, .mayBeEmpty = true,
    .dependsOn = {&chanProbeId, &tesselProbeB1Src, &tesselProbeA2Src},
    .initialise = IniTesselProbeSrc, .recall = RclTesselProbeSrc,
    .adjustLimits = AdjTesselProbeB2Src, .onChange = EffTesselProbeBSrc,
});
// --- Current probes: zoom, and the voltages at which they clamp
PerChannel<cEnumCtrl<eState>> chanTesselZoomIn({
    .group = Group::chan1, .index = 46, .name = "chan#TesselZoomIn", .label = "Channel # Tessel Zoom In",
    .attributes = notRecalled,
    .dependsOn = {&tesselProbeA1Src, &tesselProbeB1Src, &tesselProbeA2Src, &tesselProbeB2Src, &chanProbeId},
    .adjustLimits = AdjChanTesselZoomIn, .onChange = EffChanTesselZoomIn,
});
// Its adjust routine allows exactly one state at a time, so the state follows from range, factor
// and zoom and isn't a choice.
PerChannel<cEnumCtrl<eState>> chanTesselClampState({
    .group = Group::chan1, .index = 47, .name = "chan#TesselClampState", .label = "Channel # Tessel Clamp",
    .attributes = notRecalled | adjustOnly,
    .dependsOn = {&chanRange, &chanProbeAtten, &chanTesselZoomIn, &chanProbeId,
                  &tesselProbeA1Src, &tesselProbeA2Src, &tesselProbeB1Src, &tesselProbeB2Src},
    .adjustLimits = AdjChanTesselClampState, .onChange = EffChanTesselClampState,
});
PerChannel<cF64Ctrl> chanPClampVolt({
    .group = Group::chan1, .index = 50, .name = "chan#PClampVolt", .label = "Channel # P Clamp Voltage",
    .initial = unlimited, .limits = {0, unlimited}, .digits = 15, .format = volts, .attributes = factoryDefaultOnly,
    .dependsOn = {&chanTesselZoomIn, &tesselProbeA2Src, &tesselProbeB2Src},
    .adjustLimits = AdjChanClampVolt, .onChange = EffChanClampVolt,
});
PerChannel<cF64Ctrl> chanNClampVolt({
    .group = Group::chan1, .index = 51, .name = "chan#NClampVolt", .label = "Channel # N Clamp Voltage",
    .initial = -unlimited, .limits = {-unlimited, 0}, .digits = 15, .format = volts, .attributes = factoryDefaultOnly,
    .dependsOn = {&chanTesselZoomIn, &tesselProbeA2Src, &tesselProbeB2Src},
    .adjustLimits = AdjChanClampVolt, .onChange = EffChanClampVolt,
});
// clang-format on

}  // namespace orvista::ctrl
