/*
 * Checks how settings settle after they are set, and what limits, messages, steps and rules make
 * of them. Set mostly just records a wish; ResolveCtrlSys then applies it, lets dependent settings
 * adjust and runs the on-change routines. The settings are globals shared by the cases, so each
 * case starts the engine itself, and those that compare the log empty it after Start. The expected
 * values rest on the numbers in the bench definitions.
 */
#include <doctest/doctest.h>

#include "controls/availability.h"
#include "controls/engine.h"
#include "controls/record_fields.h"
#include "runtime/hooks/hooks.h"
#include "tests/controls/bench_controls.h"

using namespace bench;
using tNames = std::vector<std::string>;

namespace {

// The messages that the user saw.
class cMessages {
public:
    cMessages() : mBefore(hooks::showMessage) {
        // The hook holds a pointer to this object, so it must stay in place for as long as the
        // hook is set.
        hooks::showMessage = [this](const tMessage& message) { mMessages.push_back(message.id); };
    }
    // Without this, the next message would go to an object that is gone.
    ~cMessages() { hooks::showMessage = mBefore; }
    std::vector<eMessage> Take() { return std::exchange(mMessages, {}); }

private:
    std::function<void(const tMessage&)> mBefore;
    std::vector<eMessage> mMessages;
};

}  // namespace

TEST_CASE("All rows are linked and their first values hold") {
    // Drops what earlier cases left, so that a problem found below comes from this Start.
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
    // Set has accepted the value, but readers see the old one until the resolve.
    CHECK(scale == 100e-6);
    ResolveCtrlSys();
    CHECK(scale == 2e-3);
    CHECK(range == 20e-3);
    // range changed as well but has no on-change routine, so it leaves no entry.
    CHECK(TakeLog() == tNames{"scale", "apply"});

    scale.Set(2e-3);  // the same value again
    ResolveCtrlSys();
    CHECK(TakeLog().empty());
    ResolveCtrlSys(true);
    CHECK(TakeLog().empty());  // nothing was flagged
    // forced runs the routines though the value is the same, unlike the plain Set above.
    scale.Set(2e-3, forced);
    press.Set();
    ResolveCtrlSys();
    CHECK(TakeLog() == tNames{"scale", "press", "apply"});

    inputScale[2].Set(1);
    ResolveCtrlSys();
    CHECK(TakeLog() == tNames{"input3Apply", "apply"});
    inputOn[0].Set(eState::off);
    ResolveCtrlSys();
    CHECK(TakeLog() == tNames{"input1Apply", "input2Apply", "input3Apply", "input4Apply"});

    range.Set(5);  // only its limits routine decides
    ResolveCtrlSys();
    CHECK(range == 20e-3);
}

TEST_CASE("A value that was clamped returns when its limit goes away") {
    Start();
    // The wish of 5 is kept throughout. Fast caps it at 1e-3; power off forces slow, whose upper
    // limit is 50, so 5 comes back; power on restores fast and with it the cap.
    scale.Set(5);
    ResolveCtrlSys();
    speed.Set(eSpeed::fast);
    ResolveCtrlSys();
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

TEST_CASE("A setting that may be empty is filled when its first value becomes possible") {
    Start();
    CHECK(gear.IsEmpty());  // as it was declared
    power.Set(eState::off);
    ResolveCtrlSys();
    CHECK(gear.IsEmpty());
    power.Set(eState::on);
    ResolveCtrlSys();
    CHECK(gear == eSpeed::slow);
    gear.SetValue(gear.noValue);
    ResolveCtrlSys();
    // Flags gear again without a new value: an empty setting that the user emptied must not be
    // filled the way it was above.
    gear.Mark();
    ResolveCtrlSys();
    CHECK(gear.IsEmpty());  // the user's will
}

TEST_CASE("The user hears of a limit once, when all has settled") {
    Start();
    cMessages messages;
    scale.Set(100);
    ResolveCtrlSys();
    CHECK(messages.Take() == std::vector{eMessage::valueOutOfRange});
    // quiet keeps the limit of 50 from being reported here, so the single message below belongs to
    // averages, where 70000 exceeds 65536.
    scale.Set(100, quiet);
    averages.Set(70000);
    power.Set(eState::on);
    ResolveCtrlSys();
    CHECK(messages.Take() == std::vector{eMessage::valueOutOfRange});
    // averages already stands at 65536, and a step reports that at once, without a resolve.
    averages.Step(1);
    CHECK(messages.Take() == std::vector{eMessage::valueLimited});

    // Allowed by what is set with it, in whichever order.
    power.Set(eState::off);
    ResolveCtrlSys();
    // Fast isn't possible at this moment, but it is judged only in the resolve, when power is on
    // again, so there is nothing to report.
    speed.Set(eSpeed::fast);
    power.Set(eState::on);
    ResolveCtrlSys();
    CHECK(messages.Take().empty());
    CHECK(speed == eSpeed::fast);

    // What was refused doesn't come up by itself later; what had been taken before does.
    power.Set(eState::off);
    ResolveCtrlSys();
    speed.Set(eSpeed::medium);
    ResolveCtrlSys();
    CHECK(messages.Take() == std::vector{eMessage::notAvailable});
    power.Set(eState::on);
    ResolveCtrlSys();
    CHECK(speed == eSpeed::fast);
}

TEST_CASE("Muxed settings: the selector says which value is meant, a routine works on its own") {
    Start();
    TakeLog();
    // The selector is immediate, so thousands of changes need no resolve, and the log below shows
    // that they run no routine of the settings it selects for.
    for (int n = 0; n < 5000; ++n) busSelect.Set(n % 4);  // resolved at once
    busSelect.Set(2);
    CHECK(busRate == 300);
    busRate.Set(500);
    ResolveCtrlSys();
    CHECK(busRate.Get(2) == 500);
    CHECK(busRate.Get(0) == 100);
    CHECK(TakeLog() == tNames{"busRate 2", "busApply 2"});

    busLimit.Set(50, 1);  // not the selected one; its limits are its own
    ResolveCtrlSys();
    CHECK(busRate.Get(1) == 50);
    CHECK(busRate == 500);
    CHECK(TakeLog() == tNames{"busLimit 1", "busRate 1", "busApply 1"});
    // Positions run from 0 to 3, so 4 is refused.
    CHECK_FALSE(busRate.Set(1, 4));
}

TEST_CASE("One list fills a record and tells what to follow") {
    struct tRecord {
        int rate = 0;
        bool on = false;
        std::string label, speed;
    };
    // Each entry ties a member to a setting; the last adds a conversion, which turns fast, the
    // third enumerator, into "2".
    const tRecordFields<tRecord> fields{
        {&tRecord::rate, busRate},
        {&tRecord::on, inputOn[1]},
        {&tRecord::label, busLabel},
        {&tRecord::speed, speed, [](eSpeed value) { return std::to_string(int(value)); }}};
    Start();
    busRate.Set(250, 1);
    busLabel.Set("B", 1);
    inputOn[1].Set(eState::on);
    speed.Set(eSpeed::fast);
    ResolveCtrlSys();
    tRecord record;
    // The 1 picks the position of the muxed settings; speed and inputOn[1] have just one value.
    CopyFields(fields, record, 1);
    CHECK(record.rate == 250);
    CHECK(record.label == "B");
    CHECK(record.on);
    CHECK(record.speed == "2");

    CHECK(SettingsOf(fields) == std::vector<cCtrl*>{&busRate, &inputOn[1], &busLabel, &speed});
}

TEST_CASE("Settings that drive each other round and round are stopped") {
    Start();
    // Together with the next line this closes a circle: each run of one action calls for the
    // other.
    apply.Follow(inputApply[0]);
    inputApply[0].Follow(apply);
    TakeLog();
    apply.Set();
    ResolveCtrlSys();
    // The circle goes round many times before the resolve gives up, and it does return.
    CHECK(TakeLog().size() > 100);
    scale.Set(1);  // and can be used on
    ResolveCtrlSys();
    CHECK(scale == 1);
}

TEST_CASE("An ordered pair keeps its order: who is set pushes the other") {
    Start();
    // The pair keeps one step of 0.01 between its members, so 3 pushes the upper level from 1 to
    // 3.01.
    levelLow.Set(3);
    ResolveCtrlSys();
    CHECK(levelLow == 3);
    CHECK(levelHigh == doctest::Approx(3.01));
    // The lower level can't go below -6, so the upper one, though set last, has to settle one step
    // above it.
    levelHigh.Set(-6);
    ResolveCtrlSys();
    CHECK(levelLow == -6);
    CHECK(levelHigh == doctest::Approx(-5.99));
    levelHigh.Set(1);  // as a setup brings them: both at once
    levelLow.Set(0.5);
    ResolveCtrlSys();
    CHECK(levelHigh == 1);
    CHECK(levelLow == 0.5);
}

TEST_CASE("Knob steps") {
    Start();
    gain[0].Step(1);
    ResolveCtrlSys();
    CHECK(gain[0] == 2);
    gain[0].Step(2);
    ResolveCtrlSys();
    CHECK(gain[0] == 10);
    // Steps follow the order of the value table, not of the enumerators, so one step from medium
    // leads to slow. The next stays there, as turbo isn't offered, and only the wrapping step
    // returns to fast.
    speed.Step(1);  // along the menu: Fast, Medium, Slow
    ResolveCtrlSys();
    CHECK(speed == eSpeed::slow);
    speed.Step(1);
    ResolveCtrlSys();
    CHECK(speed == eSpeed::slow);
    speed.Step(1, true);
    ResolveCtrlSys();
    CHECK(speed == eSpeed::fast);
}

TEST_CASE("Texts keep to their characters and length") {
    Start();
    // Letters become capitals, the brackets are dropped, and the twelve characters left are cut to
    // eleven, which costs the N.
    title.Set("clock 1 (main)");
    ResolveCtrlSys();
    CHECK(title.Get() == "CLOCK 1 MAI");
    // Changes only what is shown; the stored text stays.
    title.SetSubstitute("SCL");
    CHECK(title.Shown() == "SCL");
    CHECK(title.Get() == "CLOCK 1 MAI");
}

TEST_CASE("A setting that the instrument hasn't can't be set") {
    const tGroupRow rows[] = {{.id = Group::bench1, .name = "Bench"},
                              {.id = Group::bench2, .name = "Inputs", .present = [](Group) { return false; }}};
    cCtrlEngineOperator::Get().Start(rows);
    CHECK_FALSE(inputScale[0].Set(1));
    CHECK_FALSE(inputScale[0].Mark());
    CHECK_FALSE(levelHigh.Set(2));  // its group isn't even listed
    power.Set(eState::off);
    ResolveCtrlSys();
    CHECK(inputScale[0] == 5);
}

TEST_CASE("Rules follow the settings and name them") {
    using namespace rules;
    Start();
    // Static, so that the lambda below can read it without a capture.
    static bool plugged = false;
    const cRule fast = Is(speed, eSpeed::fast);
    const cRule usable = All(Is(power, eState::on), Any(&fast, Is(inputOn, eState::on)));
    const cRule odd =
        Not(Any(When([] { return plugged; }, {&page}), Offers(speed, eSpeed::turbo), IsOneOf(busRate, {1, 2})));
    // The argument picks the channel: input 1 is on, input 2 is off, and speed isn't fast yet, so
    // the rule holds for 0 and not for 1.
    CHECK(usable.Holds(0));
    CHECK_FALSE(usable.Holds(1));
    CHECK(odd.Holds());
    CHECK(EvaluateAvailRule(nullptr));
    plugged = true;
    CHECK_FALSE(odd.Holds());
    speed.Set(eSpeed::fast);
    ResolveCtrlSys();
    CHECK(usable.Holds(1));
    power.Set(eState::off);
    ResolveCtrlSys();
    // Power off leaves slow alone, and a single value is no choice.
    CHECK_FALSE(HasChoice(speed).Holds());
    CHECK_FALSE(Allows(speed, eSpeed::fast).Holds());

    std::vector<cCtrl*> controls;
    usable.CollectControls(controls, 1);
    // Settings come in the order of the rule, also those of nested rules, and a family gives the
    // member for the index asked.
    CHECK(controls == std::vector<cCtrl*>{&power, &speed, &inputOn[1]});
}
