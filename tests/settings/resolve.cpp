/*
 * Checks the settings engine on a small bench of controls. Set just flags a value; ResolveCtrlSys
 * puts it in force, adjusts what depends on it and runs the apply steps, whose names go to a log
 * that TakeLog reads and empties. Each case calls Start first, to begin from the first values.
 */
#include <doctest/doctest.h>

#include "runtime/hooks/hooks.h"
#include "settings/engine.h"
#include "tests/settings/bench_controls.h"

using namespace bench;
using tNames = std::vector<std::string>;

TEST_CASE("All rows are linked and their first values hold") {
    TakeLog();
    Start();
    for (const std::string& line : TakeLog()) CHECK_FALSE(line.starts_with("problem"));
    CHECK(speed == eSpeed::medium);
    CHECK(inputOn[0] == eState::on);
    CHECK_FALSE(inputOn[3]);
    CHECK(busRate.Get(1) == 200);
    CHECK(busRate.Get(3) == 300);  // the last one given holds on
    CHECK(gain[2].Name() == "gain3");
    CHECK(gain[2].GroupId() == Group::bench4);
    CHECK(cCtrlEngineOperator::Get().GetControl(Group::bench2, 9) == &inputScale[3]);
    CHECK(cCtrlEngineOperator::Get().FindControl("input4Scale") == &inputScale[3]);
}

TEST_CASE("Set flags, the resolve changes, and what depends on it follows in the same resolve") {
    Start();
    TakeLog();
    CHECK(scale.Set(2e-3));
    CHECK(scale == 100e-6);
    ResolveCtrlSys();
    CHECK(scale == 2e-3);
    // The range follows at ten times the scale, without being set itself.
    CHECK(range == 20e-3);
    CHECK(TakeLog() == tNames{"scale", "apply"});

    scale.Set(2e-3);  // the same value again
    ResolveCtrlSys();
    CHECK(TakeLog().empty());

    inputScale[2].Set(1);
    ResolveCtrlSys();
    CHECK(TakeLog() == tNames{"input3Apply", "apply"});
    inputOn[0].Set(eState::off);
    ResolveCtrlSys();
    // One input's scale applies that input alone, but switching an input applies all four.
    CHECK(TakeLog() == tNames{"input1Apply", "input2Apply", "input3Apply", "input4Apply"});
}

TEST_CASE("A value that was clamped returns when its limit goes away") {
    Start();
    scale.Set(5);
    ResolveCtrlSys();
    speed.Set(eSpeed::fast);
    ResolveCtrlSys();
    // The engine keeps the wanted 5 apart from the value in force. Fast speed limits it to 1e-3;
    // with the power off the speed drops to slow and 5 returns, and with the power on both the
    // fast speed and the limit are back.
    CHECK(scale == 1e-3);
    CHECK(range == 10e-3);
    power.Set(eState::off);  // leaves the speed no choice
    ResolveCtrlSys();
    CHECK(speed == eSpeed::slow);
    CHECK(scale == 5);
    power.Set(eState::on);
    ResolveCtrlSys();
    CHECK(speed == eSpeed::fast);
    CHECK(scale == 1e-3);
}
