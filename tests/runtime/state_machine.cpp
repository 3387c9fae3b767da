/*
 * Walks a machine of two states through known, unknown and empty transitions, while the states
 * write their calls to a shared string: "-a1+b1" is leaving a and then entering b, both by event
 * 1.
 */
#include "runtime/state_machine.h"

#include <doctest/doctest.h>

using namespace orvista;

TEST_CASE("events lead through the states, leaving one before entering the next") {
    // Static, because the methods of a local class can't use the function's automatic variables.
    static std::string steps;
    struct cState : cFsmState {
        explicit cState(char name) : mName(name) {}
        void OnEnter(std::uint32_t event) override { steps += '+', steps += mName, steps += std::to_string(event); }
        void OnExit(std::uint32_t event) override { steps += '-', steps += mName, steps += std::to_string(event); }
        char mName;
    };
    cState a('a');
    cState b('b');
    a.AddTransition(1, &a);
    a.AddTransition(1, &b);  // the later one counts
    a.AddTransition(2, nullptr);

    cFsm machine;
    CHECK_FALSE(machine.HandleEvent(1));
    machine.SetInitialState(&a);
    // The first initial state stays, and setting it calls no OnEnter: steps is still empty below.
    machine.SetInitialState(&b);
    CHECK(machine.Current() == &a);
    CHECK(machine.HandleEvent(2));  // known, and leads nowhere
    CHECK_FALSE(machine.HandleEvent(3));
    CHECK(steps.empty());
    CHECK(machine.HandleEvent(1));
    CHECK(machine.Current() == &b);
    CHECK(steps == "-a1+b1");
    CHECK_FALSE(machine.HandleEvent(1));
}
