/*
 * Sets grid types on a running instrument and counts grid-coloured pixels at the right edge to
 * tell whether the lines have labels there.
 */
#include "hardware/screen/palettes.h"
#include "settings/channel/channel_controls.h"
#include "settings/display/display_controls.h"
#include "settings/trigger/trigger_controls.h"
#include "tests/display/traces.h"
#include "tests/ui/running_instrument.h"

using namespace orvista;
using namespace orvista::ctrl;

TEST_CASE("The grid on the screen is of the type that is set") {
    tRunningInstrument instrument;
    const auto set = [&](auto change) {
        instrument.Act([&] {
            change();
            ResolveChanges(false);
        });
    };
    // Labels stand between the lines at the right edge.
    const auto isLabelled = [] {
        const cTraces screen;
        int points = 0;
        for (int column = 600; column < 635; ++column)
            for (int y = 225; y < 265; ++y) points += screen.At(kLeft + column, y) == colour::gridLine;
        // The field has 35 x 40 = 1400 pixels; up to 30 of them in the grid's colour don't count
        // as a label yet.
        return points > 30;
    };
    set([] {
        chanScale[0].Set(0.14);
        trigMode.Set(eTrigMode::tv);
        gratInten.Set(100);
    });
    CHECK(!isLabelled());
    for (const eGratType type : {eGratType::ire, eGratType::full, eGratType::millivolts}) {
        set([&] { gratType.Set(type); });
        CHECK(Becomes([&] { return isLabelled() == (type != eGratType::full); }));
    }
    set([] { chanScale[0].Set(0.2); });
    // The type is still millivolts; the change of scale from 0.14 to 0.2 alone takes the labels
    // away.
    CHECK(Becomes([&] { return !isLabelled(); }));
}
