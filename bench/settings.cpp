// How long settings take: to start, to settle for the first time, to follow one change, to be saved and recalled.

#include <chrono>
#include <cstdio>
#include <deque>
#include <string>

#include "controls/controls.h"
#include "controls/engine.h"

using namespace orvista;
using namespace orvista::ctrl;

namespace {

// Times the life of 1400 settings in four groups: making them, starting the engine, the first
// resolve, following single changes, and saving and recalling a setup. The order matters, since
// each stage works on the controls and engine state left by the one before. Construction runs once
// because MakeControls appends to the shared deques, and a repeat would add a second set.
template <class Call>
void Measure(const char* what, int times, Call call) {
    const auto start = std::chrono::steady_clock::now();
    for (int n = 0; n < times; ++n) call(n);
    const std::chrono::duration<double, std::micro> spent = std::chrono::steady_clock::now() - start;
    std::printf("%-46s %10.2f us\n", what, spent.count() / times);
}

// As many settings as the instrument has; each depends on one before it, so that a change runs through a chain of five.
constexpr int perGroup = 350;
// A deque does not move its elements when it grows at the end, so the pointers to earlier controls
// and to the characters of their names stay valid. A vector would break both.
std::deque<cF64Ctrl> controls;
std::deque<std::string> names;

void MakeControls() {
    for (int n = 0; n < 4 * perGroup; ++n) {
        names.push_back("setting" + std::to_string(n));
        // Setting 749 goes to the third group with index 49 and depends on 748. Each multiple of 5
        // depends on nothing and starts a new chain, here 745 to 749.
        controls.emplace_back(cF64Ctrl::Definition{.group = Group::bench1 + n / perGroup,
                                                   .index = n % perGroup,
                                                   .name = names.back().c_str(),
                                                   .initial = 1.0,
                                                   .limits = {0, 1e6, 0.001},
                                                   .digits = 9,
                                                   .dependsOn = {n % 5 ? &controls[n - 1] : nullptr},
                                                   .adjustLimits = [](cCtrl&) {},
                                                   .onChange = [](cCtrl&) {}});
    }
}

}  // namespace

int main() {
    const tGroupRow groups[] = {{.id = Group::bench1, .name = "1"},
                                {.id = Group::bench2, .name = "2"},
                                {.id = Group::bench3, .name = "3"},
                                {.id = Group::bench4, .name = "4"}};
    auto& engine = cCtrlEngineOperator::Get();
    std::printf("%d settings\n", 4 * perGroup);
    Measure("construct", 1, [](int) { MakeControls(); });
    Measure("start", 1, [&](int) { engine.Start(groups); });
    Measure("first resolve", 1, [](int) { ResolveCtrlSys(true); });
    Measure("resolve after one change", 100000, [](int n) {
        // 1400 is 4 * perGroup and has to follow it. A later visit to a setting brings a value
        // 1400 higher, so there is a real change, and 99,999 stays within the limit of 1e6.
        controls[n % 1400].Set(n);
        ResolveCtrlSys();
    });
    std::string setup;
    Measure("write a setup", 100, [&](int) { setup = engine.SaveSetupToString(); });
    // Recalls the text of the last save, so the values equal those already set.
    Measure("recall it", 100, [&](int) { engine.RecallSetupFromString(setup); });
}
