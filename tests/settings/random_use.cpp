// Settings that limit, push and follow each other, set to anything in any order.
#include <array>
#include <random>
#include <regex>

#include "tests/settings/instrument.h"

using namespace orvista;
using namespace orvista::ctrl;

namespace {

// Searched by name among the controls, so each word must match one exactly.
const std::string names =
    "timeMode zoomMode timeRef mainScale mainDelay dlydScale dlydDelay acqMode avgCount trigMode trigCoup trigHfRej "
    "trigNRej trigHoldoff edgeSrc edgeSlope glitchMode glitchRangeMinWidth glitchRangeMaxWidth setupHoldSetupTime "
    "setupHoldHoldTime tvStd tvLine digitalState digitalPod0LogicFamily digitalPod0UserLevel measDefThresholdSrc "
    "measDefThresholdType measDefThresholdAbsoluteTop measDefThresholdAbsoluteMid measDefThresholdAbsoluteBot "
    "digitalBitSelect digitalBitState digitalBitPosition digitalChanSelect digitalSelectByOrder digitalTraceSize "
    "digitalBus1State";
// Endings that are put behind chan1 to chan4, so each word stands for four controls.
const std::string channelNames =
    "On Scale Offset ProbeAtten ProbeAttenDecibel Units Coupling Impedance Invert BwLimit TrigLevel TrigLevelHigh "
    "TrigLevelLow";

std::vector<cCtrl*> Settings() {
    std::vector<cCtrl*> settings;
    const auto add = [&](const std::string& prefix, const std::string& list) {
        std::istringstream words(list);
        for (std::string word; words >> word;) {
            settings.push_back(cCtrlEngineOperator::Get().FindControl(prefix + word));
            // Stops at a name that isn't found, and shows it, before anybody uses the null
            // pointer.
            REQUIRE_MESSAGE(settings.back(), word);
        }
    };
    add("", names);
    for (const char* channel : {"chan1", "chan2", "chan3", "chan4"}) add(channel, channelNames);
    return settings;
}

void SetToAnything(cCtrl& control, std::mt19937& random) {
    // Takes any entry of the table, also one that can't be chosen at the moment. CheckLimits then
    // shows whether such a value got in.
    if (auto* choice = dynamic_cast<cEnumBaseCtrl*>(&control))
        return void(choice->SetValue(choice->Table()[random() % choice->Table().size()].value));
    auto& number = dynamic_cast<cContCtrl&>(control);
    const Limits& limits = number.GetLimits();
    // The edges and the middle of what is allowed now, values that are often outside of it, and
    // powers of ten from 1e-12 to 1e7. The cast to int is needed because the remainder is
    // unsigned, and subtracting 12 from it could wrap around.
    const std::array values = {limits.min,          limits.max,       std::midpoint(limits.min, limits.max),
                               number.Number() * 3, -number.Number(), std::pow(10, int(random() % 20) - 12)};
    number.SetNumber(values[random() % values.size()]);
}

void CheckLimits(const cCtrl& control) {
    CAPTURE(control.Name());
    if (const auto* choice = dynamic_cast<const cEnumBaseCtrl*>(&control)) CHECK(choice->Accepts(choice->Value()));
    if (const auto* number = dynamic_cast<const cContCtrl*>(&control)) CHECK(number->Accepts(number->Number()));
}

// The values that two setups don't have in common, but for the place in a list of files.
std::string Difference(const std::string& setup, const std::string& other) {
    static const std::regex asked(" asked=\"[^\"]*\"");
    std::istringstream lines(std::regex_replace(setup, asked, "")), others(std::regex_replace(other, asked, ""));
    std::string line, otherLine, name, different;
    while (std::getline(lines, line) && std::getline(others, otherLine)) {
        // A value stands on a line after its name, so the last name is kept to report a difference
        // and to leave out saveRecallSelectFile.
        if (line.find("<name>") != line.npos) name = line;
        if (line != otherLine && name.find("saveRecallSelectFile") == name.npos)
            different += name + line + " -> " + otherLine;
    }
    return different;
}

}  // namespace

TEST_CASE("Whatever is set: limits hold, and a restart, a setup and the defaults bring back what they should") {
    tInstrument instrument;
    cCtrlEngineOperator& engine = cCtrlEngineOperator::Get();
    instrument.Reset();
    const std::string defaults = engine.SaveSetupToString();
    const std::vector<cCtrl*> settings = Settings();
    for (unsigned seed = 1; seed <= 20; ++seed) {
        CAPTURE(seed);
        // A fixed seed makes the same changes in each run. Still, a round begins with the settings
        // recalled at the end of the one before, so a failure at seed 5 may need seeds 1 to 4
        // first.
        std::mt19937 random(seed);
        for (int change = 0; change < 50; ++change) {
            SetToAnything(*settings[random() % settings.size()], random);
            instrument.Resolve();
            // All settings are checked after each change, not just the one that was set, because
            // one may push or limit others.
            for (const cCtrl* control : settings) CheckLimits(*control);
        }
        const std::string left = engine.SaveSetupToString();
        // Saved in the slot for the last setup, from which PowerOn must restore the same state.
        REQUIRE(engine.SaveSetup(eSetupSlot::last) == eSetupResult::done);
        engine.PowerOn();
        instrument.Resolve();
        CHECK(Difference(left, engine.SaveSetupToString()) == "");

        instrument.Reset();
        // Nothing from the random changes may survive the reset. It also clears the way for the
        // recall below, which could prove nothing if the values were still in place.
        CHECK(Difference(defaults, engine.SaveSetupToString()) == "");
        REQUIRE(engine.RecallSetupFromString(left) == eSetupResult::done);
        instrument.Resolve();
        CHECK(Difference(left, engine.SaveSetupToString()) == "");
    }
}
