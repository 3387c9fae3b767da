/*
 * Works a whole instrument from its front panel, by the board's text commands, and watches
 * settings, lamps and the captured picture. Keys take effect on another thread, so nearly every
 * outcome is awaited with Becomes. Settings that no key is meant to reach are set within Act and
 * resolved there.
 */
#include <doctest/doctest.h>

#include "runtime/hooks/hooks.h"
#include "runtime/self_test.h"
#include "settings/preferences/preference_controls.h"
#include "settings/system/system_controls.h"
#include "settings/timebase/timebase_controls.h"
#include "settings/ui/ui_controls.h"
#include "settings/wavegen/wavegen_controls.h"
#include "storage/screen_image.h"
#include "tests/ui/running_instrument.h"
#include "ui/menus/menu_numbers.h"
#include "ui/views/panel_picture.h"

using namespace orvista;
using namespace std::chrono_literals;

TEST_CASE("The keyboard test passes when every key and knob was used, on every model") {
    for (const char* model : {"model tarnik", "model brask", "model entry"}) {
        CAPTURE(std::string(model));
        tRunningInstrument instrument(0, model);
        const auto run = [&](const std::string& command) { CHECK(instrument.board.Run(command) == "ok"); };
        const auto lit = [&] { return instrument.board.Run("leds"); };
        // Taken before the test, which uses the lamps itself and has to put them back.
        const std::string lamps = lit();
        const auto start = [&] {
            instrument.Act([] {
                ctrl::userFpSelftest.Set();
                ctrl::ResolveChanges(false);
            });
            // The state may change before the panel's thread takes messages within the test, and a
            // key sent too early might not count. A call that comes back shows that the thread is
            // there. It also writes to a local, so it must be awaited before this returns.
            CHECK(Becomes([] { return SelfTestStatus() == eSelfTestState::running; }));
            std::atomic<bool> isServing = false;  // the panel's thread, within the test
            hooks::postCall([&] { isServing = true; }, {});
            CHECK(Becomes([&] { return isServing.load(); }));
        };
        const auto end = [&] {
            for (int n = 0; n < 4; ++n) run("key press RUN_STOP");  // three for the keys, one for the lamps
        };
        const auto useAll = [&] {
            for (const eToken token : PanelTokens()) {
                // Run/Stop ends the test, so it is left for end().
                if (token == HK_RUN_STOP) continue;
                run((IsKnobTurn(token) ? "knob " : "key press ") + std::string(TokenName(token)) +
                    (IsKnobTurn(token) ? " -1" : ""));
            }
        };
        start();
        run("button calibration");
        useAll();
        end();
        CHECK(Becomes([] { return SelfTestStatus() == eSelfTestState::passed; }, 30s));
        CHECK(ctrl::runMode == eRunMode::running);  // the keys did nothing else
        CHECK(Becomes([&] { return lit() == lamps; }));

        // The same instrument again: what was used in the first round must not count for this one.
        start();
        useAll();
        end();  // without the button at the rear
        CHECK(Becomes([] { return SelfTestStatus() == eSelfTestState::failed; }));
    }
}

TEST_CASE("The key that finds the screen saver only ends it; a saved picture doesn't show it") {
    tRunningInstrument instrument;
    const auto show = [&] {
        instrument.Act([] {
            ctrl::screenSaverState.Set(ScreenSaverState::shown);
            ctrl::ResolveChanges(false);
        });
    };
    const auto isOff = [] { return ctrl::screenSaverState == ScreenSaverState::off; };
    // The sum of the three colours, 0 for black. More than that while the saver is up means that
    // the instrument's own screen was captured.
    const auto inkOfTopLine = [] {
        cBitmap picture;
        REQUIRE(CaptureScreen(picture, {}));
        const Rgb pixel = picture.GetPixel(700, 400);  // beside the grid
        return pixel.red + pixel.green + pixel.blue;
    };
    show();
    instrument.board.Run("key press RUN_STOP");
    CHECK(Becomes(isOff));
    instrument.board.Run("key press TRIGGER");
    CHECK(Becomes([] { return ctrl::menu == eMenuId::trigger; }));
    // Looked at after the second key has worked, when a stop by the first one would have shown.
    CHECK(ctrl::runMode == eRunMode::running);
    show();
    CHECK(inkOfTopLine() > 0);
    // Capturing the screen has ended the saver as well.
    CHECK(Becomes(isOff));
}

TEST_CASE("The store's demonstration is set up whenever its title comes: by Preview, and when the instrument starts") {
    tRunningInstrument instrument;
    instrument.Act([] {
        ctrl::menu.Set(menus::screenSaver);
        ctrl::ResolveChanges(false);
    });
    instrument.board.Run("key press SOFTKEY4");  // Store Demo
    CHECK(Becomes([] { return ctrl::storeDemoState == eState::on; }));
    // Turning the demonstration on sets nothing up yet; that waits for the title.
    CHECK(ctrl::wavegenMode == eWgMode::off);
    // All three have to hold at once: the title, the running generator and the measurement menu.
    const auto isSetUp = [] {
        return ctrl::screenSaverState == ScreenSaverState::shown && ctrl::wavegenMode == eWgMode::generator &&
               ctrl::menu == eMenuId::measure;
    };
    instrument.board.Run("key press SOFTKEY5");  // Preview
    CHECK(Becomes(isSetUp));
    instrument.board.Run("key press MENU_OFF");
    CHECK(Becomes([] { return ctrl::screenSaverState == ScreenSaverState::off; }));
    // The demonstration is still on, so the start brings the title and its setup without a key.
    instrument.Restart();
    CHECK(Becomes(isSetUp));
}
