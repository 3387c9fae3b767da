/*
 * Starts an instrument, changes settings from commands and from requests posted beside them, and
 * restarts it to see what it remembers. Act runs its body as one command, and Becomes waits for
 * what happens after that.
 */
#include <doctest/doctest.h>

#include <atomic>

#include "runtime/file_system.h"
#include "runtime/hooks/hooks.h"
#include "settings/acquisition/acquisition_controls.h"
#include "settings/timebase/timebase_controls.h"
#include "tests/ui/running_instrument.h"

using namespace orvista;
using namespace std::chrono_literals;

TEST_CASE("The instrument comes up with its last setup, and serves other threads' requests between remote commands") {
    tRunningInstrument instrument;
    instrument.Act([] {
        hooks::postControl(ctrl::avgCount, 64.0);
        Os::Sleep(20ms);
        CHECK(ctrl::avgCount == 16);  // waits until this command is done
    });
    CHECK(Becomes([] { return ctrl::avgCount == 64; }));

    // The posted call writes to this local, so the test has to wait for it before leaving.
    std::atomic<bool> called = false;
    hooks::postCall([&] { called = true; }, {.resolve = true});
    CHECK(Becomes([&] { return called.load(); }));

    instrument.Act([] {
        ctrl::mainScale.Set(2e-3);
        ctrl::ResolveChanges(true);
    });
    // Needs no body: doctest runs the test from the top for each subcase, and this run restarts
    // without waiting for the setup to be saved.
    SUBCASE("saved as it goes down") {}
    SUBCASE("saved once nobody has changed anything for a while") {
        CHECK(Becomes([&] {
            bool isDirty = true;
            instrument.Act([&] { isDirty = ctrl::cCtrlEngineOperator::Get().IsSetupDirty(); });
            return !isDirty;
        }));
    }
    instrument.Restart();
    CHECK(ctrl::mainScale == 2e-3);

    SUBCASE("unless the factory's setup is asked for") {
        CreateFolder("\\Secure\\orvista");
        // An empty file is enough to ask for it; the restart uses it up.
        REQUIRE(WriteWholeFile("\\Secure\\orvista\\factoryDefault.txt", ""));
        instrument.Restart();
        CHECK(ctrl::mainScale == 100e-6);
        CHECK_FALSE(FileExists("\\Secure\\orvista\\factoryDefault.txt"));
    }
}
