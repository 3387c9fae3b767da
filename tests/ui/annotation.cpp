/*
 * Puts an annotation with a very long word on the screen and counts pixels of its colour, inside
 * its place and in two areas outside it, then clears it.
 */
#include "settings/display/display_controls.h"
#include "tests/display/traces.h"
#include "tests/ui/running_instrument.h"

using namespace orvista;
using namespace orvista::ctrl;

TEST_CASE("An annotation stands on the picture and keeps to its place, however long a word is") {
    tRunningInstrument instrument;
    const auto set = [&](auto change) {
        instrument.Act([&] {
            change();
            ResolveChanges(false);
        });
    };
    const auto count = [](const Rect& area) {
        const cTraces screen;
        int pixels = 0;
        for (int y = area.top; y <= area.bottom; ++y)
            for (int x = area.left; x <= area.right; ++x) pixels += screen.At(x, y) == int(eColor::warning);
        return pixels;
    };
    constexpr Rect place{25, 311, 197, 31}, below{17, 656, 418, 198}, beside{312, 656, 197, 21};
    set([] {
        annotationTextColor.Set(eColor::warning);
        // The 240 letters hold no space at which a line could be broken.
        annotationText.Set("Rev\033f3 B\n" + std::string(240, 'W'));
        annotationDisp.Set(eState::on);
    });
    CHECK(Becomes([&] { return count(place) > 2000; }));
    // Checked only once the text is visible, as empty areas would prove nothing before that.
    CHECK(count(below) + count(beside) == 0);
    set([] { annotationClear.Set(); });
    CHECK(Becomes([&] { return count(place) == 0; }));
}
