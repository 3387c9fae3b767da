/*
 * Decides which protocols a bus may carry, switches decoding on and off, and hands the resulting
 * configuration to the decoders. The limits depend on the model, the demo signal and the inputs
 * left by earlier buses. EffSerialConfig gathers the settings of one bus into its slot of configs
 * and into DecodeSetup. EffSerialConfigHw follows through its dependency on serialConfig and
 * passes all slots on together. Controls muxed by serialBusMuxIndex have one value per bus, and
 * CurrentMux tells their routines which bus they work for.
 */
#include "settings/serial/serial_controls.h"

#include "controls/engine.h"
#include "hardware/records/run_state.h"
#include "hardware/records/signal_path.h"
#include "hardware/serial/serial_manager.h"
#include "runtime/platform_profile.h"
#include "settings/channel/channel_controls.h"
#include "settings/channel/sources.h"
#include "settings/demo/demo_controls.h"
#include "settings/power/power_controls.h"
#include "settings/search/search_controls.h"
#include "settings/serial/bus_routines.h"
#include "settings/timebase/timebase_controls.h"
#include "settings/trigger/trigger_controls.h"
#include "settings/trigger/trigger_types.h"
#include "settings/ui/ui_controls.h"
#include "settings/wavegen/wavegen_controls.h"

namespace orvista::ctrl {

namespace {

// --- Which protocols a bus can carry

bool PlaysBuses() {
    using enum eDemoSig;
    constexpr cSet<eDemoSig> ofBuses{can, lin, canAndLin, i2c, spi, i2s, uart, flexRay, arinc, m1553, m1553Dual};
    return wavegenMode == eWgMode::demo && ofBuses.IsMember(demoSignal);
}

// SPI and I2S are there once. The demo signals have lines for only one of the two.
cSet<eSerialDecodeMode> TakenByOtherBuses(int bus) {
    constexpr cSet<eSerialDecodeMode> wide{eSerialDecodeMode::spi, eSerialDecodeMode::i2s};
    for (int other = 0; other < PlatformProfile().serialBuses; ++other) {
        const eSerialDecodeMode mode = serialDecodeMode.Get(other);
        // With bus 1 on SPI, bus 0 loses SPI; while the demo plays a bus signal it loses I2S too.
        if (other != bus && wide.IsMember(mode)) return PlaysBuses() ? wide : cSet{mode};
    }
    return {};
}

void AdjSerialDecodeMode(cCtrl& control) {
    cSet<eSerialDecodeMode> installed, possible;
    for (const tProtocol& protocol : Protocols()) {
        if (protocol.lines.size() == 0) continue;
        // Tested as if for the first bus, so the offer does not shrink with the inputs that others
        // have taken. The next line tests this bus itself.
        if (HasSourcesFor(protocol, 0)) installed.Add(protocol.mode);
        if (HasSourcesFor(protocol, control.CurrentMux())) possible.Add(protocol.mode);
    }
    possible = possible - TakenByOtherBuses(control.CurrentMux());
    // Off is what remains when no protocol is possible, offered as well as allowed, so the control
    // still has a value to take.
    if (possible.IsEmpty()) possible = installed = {eSerialDecodeMode::off};
    serialDecodeMode.OfferOnly(installed);
    serialDecodeMode.AllowOnly(possible);
}

void EffSerialDecodeMode(cCtrl& control) {
    // Marking has the others adjusted again, since SPI or I2S may have become free or taken.
    // Without this return, buses could go on marking each other.
    if (serialDecodeMode.Previous() == serialDecodeMode) return;
    for (int other = 0; other < PlatformProfile().serialBuses; ++other)
        if (other != control.CurrentMux()) serialDecodeMode.Mark(other);
}

// What a bus listens to is taken from those behind it.
void EffSerialSrcAdj(cCtrl& control) {
    // Just the later buses are marked, because FreeInputsFor looks at earlier ones. Their mode is
    // marked too, as its protocol may no longer find enough inputs.
    for (int bus = control.CurrentMux() + 1; bus < PlatformProfile().serialBuses; ++bus) {
        serialDecodeMode.Mark(bus);
        for (const tBusLine& line : ProtocolOf(bus).lines) line.source->Mark(bus);
    }
}

// --- On and off

void AdjSerialDecodeMasterState(cCtrl&) {
    // Lifts an earlier ban first, so that on becomes possible again once the reason is gone.
    serialDecodeMasterState.AllowAll();
    if (serialDecodeMode == eSerialDecodeMode::off || timeMode == eTimeMode::roll || timeMode == eTimeMode::xy ||
        pwrState)
        serialDecodeMasterState.Forbid(eState::on);
}

void AdjSerialDecodeState(cCtrl&) {
    serialDecodeState.AllowAll();
    if (serialDecodeMode == eSerialDecodeMode::off) serialDecodeState.Forbid(eState::on);
}

// Switched on with nothing to show, it shows the first bus.
void EffSerialDecodeMasterState(cCtrl&) {
    // During a recall the buses stay as recalled, even if none of them is on.
    if (!serialDecodeMasterState || !serialDecodeMasterState.WasSet() || CtrlSys().recalling) return;
    for (int bus = 0; bus < PlatformProfile().serialBuses; ++bus)
        if (serialDecodeState.Requested(bus) == eState::on) return;
    SetSourceOn(eChanId::ser1, true);
}

// --- The bus that panel and menus show

void IniSerialBus(cCtrl& control) {
    auto& choice = static_cast<cEnumCtrl<eSerialBus>&>(control);
    // The values count from 0, so two buses allow serial1 and the one after it.
    choice.AllowOnly(cSet<eSerialBus>::Range(eSerialBus::serial1, eSerialBus(PlatformProfile().serialBuses - 1)));
    choice.OfferAllowed();
}

eCheck ChkSerialBusMuxIndex(cCtrl&) {
    // An explicit choice wins. Otherwise the open menu decides, and where it names no bus the
    // index gets no new request.
    if (!serialBusMuxIndex.WasSet()) {
        // serial1 gives 0, and modes ordered before it give a negative number, which the search
        // branch refuses.
        const int searched = int(searchMode.Get()) - int(eSearchMode::serial1);
        if (menu == eMenuId::trigger && TriggeringBus() >= 0)
            serialBusMuxIndex.Request(eSerialBus(TriggeringBus()));
        else if (menu == eMenuId::serialDecode)
            serialBusMuxIndex.Request(serialBusSel);
        else if (menu == eMenuId::search && searched >= 0)
            serialBusMuxIndex.Request(eSerialBus(searched));
    }
    return serialBusMuxIndex.StandardCheck();
}

void EffSerialBusSel(cCtrl&) {
    serialBusMuxIndex.Set(serialBusSel);
}

// --- To the decoders

tSerialBusConfigs configs;

void EffSerialConfig(cCtrl& control) {
    HaltSigPath();
    const int bus = control.CurrentMux();
    tSerialBusConfig& config = configs[bus];
    // The mux has serialBusSlots slots whatever the model, so a slot beyond its buses must not
    // decode.
    config.decodes = bus < PlatformProfile().serialBuses && serialDecodeMasterState && serialDecodeState;
    config.triggers = TriggeringBus() == bus;
    config.mode = serialDecodeMode;
    // A bus that just triggers needs its decoder too, even while its decoding is switched off.
    const auto used = config.decodes || config.triggers ? config.mode : eSerialDecodeMode::off;
    DecodeSetup().SetDecodeOn(bus, config.decodes);
    DecodeSetup().buses[bus].protocol = used;
    const tBusFields* const fields = cBusFields::Find(used);
    // By now DecodeSetup knows that the bus is off, so leaving here does not keep an old protocol
    // running.
    if (!fields) return;
    fields->configure(config, bus);
    CopyFields(fields->toRead, DecodeSetup().buses[bus], bus);
    // There is one set of trigger sources, so a bus that does not trigger must leave it alone.
    if (!config.triggers) return;
    cSourceSet sources;
    AddBusSources(sources, bus);
    SignalSources().trigger.Set(sources);
}

void EffSerialConfigHw(cCtrl&) {
    HaltSigPath();
    for (int bus = 0; bus < PlatformProfile().serialBuses; ++bus)
        SignalSources().displayed.Put(eChanId::ser1 + bus, configs[bus].decodes);
    RunState().Put(eRunFlag::serialDecode, DecodeSetup().IsAnyOn());
    SerialMgr().ConfigureDecoders(configs);
}

// Given as a function, not as a finished list: the rows of cBusFields come from static objects in
// other source files, and C++ leaves the order of initialisation between files open.
cCtrlList configured([] {
    cCtrlList::tSettings settings{&trigMode, &serialDecodeMode, &serialDecodeMasterState, &serialDecodeState};
    for (const auto& [mode, fields] : cBusFields::All()) {
        settings.insert(settings.end(), fields.settings.begin(), fields.settings.end());
        for (cCtrl* setting : SettingsOf(fields.toRead)) settings.push_back(setting);
    }
    return settings;
});

}  // namespace

// clang-format off
cEnumCtrl<eState> serialDecodeMasterState({
    .group = Group::serial, .index = 0, .name = "serialDecodeMasterState", .label = "Serial Decode Master State",
    .dependsOn = {&timeMode, &pwrState},
    .adjustLimits = AdjSerialDecodeMasterState, .onChange = EffSerialDecodeMasterState,
});
cEnumCtrl<eState> serialDecodeState({
    .group = Group::serial, .index = 1, .name = "serialDecodeState", .label = "Serial Decode State",
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots, .attributes = muxedLimits,
    .dependsOn = {&serialDecodeMode},
    .adjustLimits = AdjSerialDecodeState,
});
cEnumCtrl<eSerialDecodeMode> serialDecodeMode({
    .group = Group::serial, .index = 2, .name = "serialDecodeMode", .label = "Serial Decode Mode",
    .initial = eSerialDecodeMode::i2c,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots, .attributes = muxedLimits,
    .dependsOn = {&wavegenMode, &demoSignal},
    .adjustLimits = AdjSerialDecodeMode, .onChange = EffSerialDecodeMode,
});
cEnumCtrl<eSerialBus> serialBusMuxIndex({
    .group = Group::serial, .index = 3, .name = "serialBusMuxIndex", .label = "Serial Bus Mux Index",
    .initial = eSerialBus::serial1, .attributes = immediate,
    .dependsOn = {&menu, &trigMode, &serialBusSel, &searchMode},
    .initialise = IniSerialBus, .check = ChkSerialBusMuxIndex,
});
cEnumCtrl<eSerialBus> serialBusSel({
    .group = Group::serial, .index = 4, .name = "serialBusSel", .label = "Serial Bus Select",
    .initial = eSerialBus::serial1,
    .initialise = IniSerialBus, .onChange = EffSerialBusSel,
});
// The triggering bus counts as in use even when it is not switched on, so a changed trigMode can
// take or free inputs.
cMntCtrl serialSrcAdj({
    .group = Group::serial, .index = 5, .name = "serialSrcAdj", .label = "Serial Source Adjust",
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
    .dependsOn = {&busSignals, &trigMode},
    .onChange = EffSerialSrcAdj,
});
cI32Ctrl serialDecodeWordSize({
    .group = Group::serial, .index = 27, .name = "serialDecodeWordSize", .label = "Serial Decode Word Size",
    .initial = 8, .limits = {4, 16, 1}, .digits = 3,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
// chanInvert is listed beside the registered settings because SignalFrom reads it when it converts
// a source.
cMntCtrl serialConfig({
    .group = Group::serial, .index = 131, .name = "serialConfig", .label = "Config Serial",
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
    .dependsOn = {&chanInvert, &configured},
    .onChange = EffSerialConfig,
});
// Depends on serialConfig alone, so that the decoders are set up after the slots have been filled.
cMntCtrl serialConfigHw({
    .group = Group::serial, .index = 132, .name = "serialConfigHw", .label = "Config Serial HW",
    .dependsOn = {&serialConfig},
    .onChange = EffSerialConfigHw,
});
// clang-format on

}  // namespace orvista::ctrl
