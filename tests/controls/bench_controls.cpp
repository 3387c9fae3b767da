/*
 * Defines the settings that the control tests work on and brings them to their first values.
 * On-change routines write to one shared log, which TakeLog hands over, so a test can compare
 * which routines ran and in what order. Limit routines read other settings to narrow their own,
 * and dependsOn has to name those sources for a change to reach the routine. Start gives the group
 * table to the engine, sets the defaults and resolves once.
 */
#include "tests/controls/bench_controls.h"

#include "controls/engine.h"

namespace bench {

namespace {

// Start adds to this without clearing it, so entries of one test reach the next unless TakeLog is
// called in between.
std::vector<std::string> ran;

void Log(cCtrl& control) {
    // While a routine runs, CurrentMux is the position it works for, not the selected one:
    // busLimit set at 1 while 2 is selected gives "busLimit 1".
    ran.push_back(control.Name() + (control.IsMuxed() ? " " + std::to_string(control.CurrentMux()) : ""));
}

// Its limits hang together over all buses.
void EffBusLimit(cCtrl& control) {
    Log(control);
    busLimit.Mark(everyMux);
}

void AdjSpeed(cCtrl&) {
    // Opens everything first, so that the cut to slow doesn't outlast the time when power was off.
    speed.AllowAll();
    if (!power) speed.AllowOnly({eSpeed::slow});
}
void AdjGear(cCtrl&) {
    // With power off the set is empty and no value fits, so gear has to be able to stay empty.
    gear.AllowOnly(power ? cSet<eSpeed>{eSpeed::slow, eSpeed::fast} : cSet<eSpeed>{});
}
void AdjScale(cCtrl&) {
    scale.SetLimits({1e-9, speed == eSpeed::fast ? 1e-3 : 50.0, 1e-9});
}
void AdjRange(cCtrl&) {
    // With scale at 2e-3 this holds range at 20e-3, whatever was set directly.
    range.Pin(10 * scale);
}
void AdjBusRate(cCtrl&) {
    // busLimit is read at the position being worked on: a limit of 50 at 1 brings that busRate
    // from 200 to 50 and leaves the others.
    busRate.SetRange(1, busLimit);
}

const tGroupRow groups[] = {
    {.id = Group::bench1, .name = "Bench"},
    {.id = Group::bench2, .name = "Inputs", .order = {&inputOn, &inputScale}},
    {.id = Group::bench3, .name = "Levels"},
    {.id = Group::bench4, .name = "Apply"},
};

}  // namespace

std::vector<std::string> TakeLog() {
    return std::exchange(ran, {});
}

// clang-format off
cEnumCtrl<eState> power({
    .group = Group::bench1, .index = 0, .name = "power", .label = "Power", .initial = eState::on, .onChange = Log,
});
// The value table also has turbo, but it isn't offered, so neither a knob step nor the rule about
// offers may find it.
cEnumCtrl<eSpeed> speed({
    .group = Group::bench1, .index = 1, .name = "speed", .label = "Speed", .initial = eSpeed::medium,
    .offered = {eSpeed::slow, eSpeed::medium, eSpeed::fast},
    .dependsOn = {&power}, .adjustLimits = AdjSpeed, .onChange = Log,
});
cEnumCtrl<eState> locked({
    .group = Group::bench1, .index = 2, .name = "locked", .label = "Locked", .values = yesNoValues,
    .attributes = notRecalled,
});
cEnumCtrl<ePage> page({
    .group = Group::bench1, .index = 3, .name = "page", .label = "Page",
    .initial = ePage{1}, .count = 141, .unlimited = true, .attributes = notRecalled | noLimitMessage,
});
cF64Ctrl scale({
    .group = Group::bench1, .index = 4, .name = "scale", .label = "Scale",
    .initial = 100e-6, .limits = {1e-9, 50.0, 1e-9}, .digits = 4, .format = secondsPerDivision,
    .dependsOn = {&speed}, .adjustLimits = AdjScale, .onChange = Log,
});
cF64Ctrl range({
    .group = Group::bench1, .index = 5, .name = "range", .label = "Range",
    .initial = 1e-3, .limits = {1e-9, 500.0, 1e-9}, .digits = 4, .format = seconds,
    .attributes = notRecalled | adjustOnly | noLimitMessage, .dependsOn = {&scale}, .adjustLimits = AdjRange,
});
cI32Ctrl averages({
    .group = Group::bench1, .index = 6, .name = "averages", .label = "Averages",
    .initial = 8, .limits = {2, 65536, 1}, .digits = 5, .attributes = factoryDefaultOnly,
});
cUi32Ctrl address({
    .group = Group::bench1, .index = 7, .name = "address", .label = "Address",
    .initial = 0xFEFEFEA9, .limits = {0, 0xFFFFFFFF, 1}, .digits = 12, .format = blankUnit,
    .attributes = notRecalled | recalledAtPowerOn,
});
cF32Ctrl contrast({
    .group = Group::bench1, .index = 8, .name = "contrast", .label = "Contrast",
    .initial = 0.5F, .limits = {0, 1, 0.01}, .digits = 2,
});
cStringCtrl title({
    .group = Group::bench1, .index = 9, .name = "title", .label = "Title",
    .initial = "BENCH", .characters = "ABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789 <&\"", .length = 11,
});
cStringCtrl password({
    .group = Group::bench1, .index = 10, .name = "password", .label = "Password",
    .length = 24, .attributes = notRecalled | recalledAtPowerOn | secret,
});
cMntCtrl press({
    .group = Group::bench1, .index = 11, .name = "press", .label = "Press",
    .onlyWhenSet = true, .dependsOn = {&speed}, .onChange = Log,
});
// Runs once in a resolve, however many of its sources changed; naming inputScale as a whole means
// any channel counts.
cMntCtrl apply({
    .group = Group::bench4, .index = 0, .name = "apply", .label = "Apply",
    .dependsOn = {&speed, &scale, &inputScale}, .onChange = Log,
});

cEnumCtrl<eSpeed> gear({
    .group = Group::bench4, .index = 2, .name = "gear", .label = "Gear",
    .initial = eSpeed{-1}, .mayBeEmpty = true, .dependsOn = {&power}, .adjustLimits = AdjGear,
});

// A step of 3 leaves room for the two other families of the group: channel 4 gets index 0 + 3 * 3
// = 9.
PerChannel<cF64Ctrl> inputScale({
    .group = Group::bench2, .index = 0, .indexStep = 3, .name = "input#Scale", .label = "Input # Scale",
    .initial = 5.0, .limits = {0.001, 5.0, 0.001}, .digits = 3, .format = voltsPerDivision,
});
PerChannel<cEnumCtrl<eState>> inputOn({
    .group = Group::bench2, .index = 1, .indexStep = 3, .name = "input#On", .label = "Input # On",
    .initial = {eState::on, eState::off}, .dependsOn = {&power},
});
// inputScale counts channel by channel, but the 0 ties all four to the first inputOn: switching
// input 1 runs every one of them.
PerChannel<cMntCtrl> inputApply({
    .group = Group::bench2, .index = 2, .indexStep = 3, .name = "input#Apply", .label = "Input # Apply",
    .dependsOn = {&inputScale, {&inputOn, 0}}, .onChange = Log,
});
Family<cF64Ctrl, 3> gain({
    .group = Group::bench2, .index = 12, .name = "gain#", .label = "Gain #",
    .initial = {1.0, 2.0, 3.0}, .limits = {0, 10, 0.1}, .stepping = eStepping::sequence,
});

// The pair refers to each other by address, which works although levelLow is defined only below,
// as the header declares both.
cF64Ctrl levelHigh({
    .group = Group::bench3, .index = 0, .name = "levelHigh", .label = "Upper Level",
    .initial = 1.0, .limits = {-6, 6, 0.01}, .above = &levelLow,
});
cF64Ctrl levelLow({
    .group = Group::bench3, .index = 1, .name = "levelLow", .label = "Lower Level",
    .limits = {-6, 6, 0.01}, .below = &levelHigh,
});

cEnumCtrl<int> busSelect({
    .group = Group::bench3, .index = 2, .name = "busSelect", .label = "Bus", .count = 4, .attributes = immediate,
});
// Three values for four positions: the last is used again, so position 3 also starts at 300.
cI32Ctrl busRate({
    .group = Group::bench3, .index = 3, .name = "busRate", .label = "Bus Rate",
    .initial = {100, 200, 300}, .limits = {1, 1000, 1}, .digits = 4,
    .muxedBy = &busSelect, .muxCount = 4, .attributes = muxedLimits,
    .dependsOn = {&busLimit}, .adjustLimits = AdjBusRate, .onChange = Log,
});
cI32Ctrl busLimit({
    .group = Group::bench3, .index = 4, .name = "busLimit", .label = "Bus Limit",
    .initial = 1000, .limits = {1, 1000, 1}, .digits = 4, .muxedBy = &busSelect, .muxCount = 4,
    .onChange = EffBusLimit,
});
cStringCtrl busLabel({
    .group = Group::bench3, .index = 5, .name = "busLabel", .label = "Bus Label",
    .initial = {"B0", "B1", "B2", "B3"}, .muxedBy = &busSelect, .muxCount = 4,
});
cMntCtrl busApply({
    .group = Group::bench4, .index = 1, .name = "busApply", .label = "Bus Apply",
    .muxedBy = &busSelect, .muxCount = 4, .dependsOn = {&busRate}, .onChange = Log,
});
// clang-format on

void Start() {
    auto& engine = cCtrlEngineOperator::Get();
    for (const std::string& problem : engine.Start(groups)) ran.push_back("problem: " + problem);
    for (cCtrlGrp* group : engine.Groups())
        for (cCtrl* control : group->controls)
            for (int mux = 0; mux < (control->IsMuxed() ? control->MuxCount() : 1) && control->Kind() != eKind::action;
                 ++mux)
                control->SetToDefault(mux);
    // Comes after the last default, so limit routines see the complete set of first values and not
    // a mixture with older ones.
    ResolveCtrlSys();
}

}  // namespace bench
