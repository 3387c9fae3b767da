/*
 * Puts three overlapping views of plain colours on a running instrument and reads display memory
 * to see which one shows. Two share the grid's plane, where the zoom view covers part of the scale
 * view; the pop-up has a plane of its own above. Settings decide when the first two are drawn,
 * while the pop-up is opened by hand and closes by itself.
 */
#include "ui/views/view_manager.h"

#include <doctest/doctest.h>

#include <string>

#include "controls/engine.h"
#include "hardware/screen/display_registers.h"
#include "hardware/screen/drawing.h"
#include "settings/timebase/timebase_controls.h"
#include "tests/ui/running_instrument.h"
#include "ui/views/layout.h"
#include "ui/views/managed_views.h"

using namespace orvista;
using namespace std::chrono_literals;

namespace {

int drawings = 0;
void Fill(View& view, std::uint8_t colour) {
    ++drawings;
    GuiDvr().FillRect(kScreen, colour, kDrawingPlane);  // cut to its area
    (void)view;
}
const cRule whileZoomed = rules::Is(ctrl::zoomMode, eState::on);

// Areas give left, right, bottom and top. The point 160, 85 lies in all three views, 110, 60 in
// this one alone, and 240, 110 in the zoom view alone.
View scaleView{.area = {100, 199, 99, 50},
               .layer = eLayer::grid,
               .draw = [](View& view) { Fill(view, 1); },
               .reads = {&ctrl::mainScale}};
View zoomView{.area = {150, 249, 119, 80}, .layer = eLayer::grid, .rule = &whileZoomed, .draw = [](View& view) {
                  Fill(view, 2);
              }};
View popUp{.area = {150, 169, 89, 60},
           .layer = eLayer::popUp,
           .draw = [](View& view) { Fill(view, view.highlighted ? 4 : 3); },
           .manage = {.mode = eViewMode::popUp, .period = 300ms}};
const cViewList views({&scaleView, &zoomView, &popUp});

}  // namespace

TEST_CASE("Views follow their settings, and what they covered comes back") {
    tRunningInstrument instrument;
    // A word holds four pixels, the leftmost in its highest byte: x = 110 is in word 27 of its row
    // and plane, shifted by 8.
    const auto pixel = [](int x, int y, int plane) {
        std::uint32_t word = 0;
        ReadDisplayMemory(static_cast<std::uint32_t>(4096 * y + 256 * plane + x / 4), {&word, 1});
        return static_cast<int>(word >> (24 - 8 * (x % 4)) & 0xFF);
    };
    instrument.Act([&] {
        CHECK(pixel(160, 85, 1) == 1);
        drawings = 0;
        ctrl::mainDelay.Set(1e-3);
        ctrl::ResolveChanges(false);
        // No view reads the delay, so changing it must not cost a drawing.
        CHECK(drawings == 0);
        ctrl::zoomMode.Set(eState::on);
        ctrl::ResolveChanges(false);
        CHECK(pixel(160, 85, 1) == 2);
        ctrl::mainScale.Set(2e-3);  // the lower one is drawn anew and stays below
        ctrl::ResolveChanges(false);
        CHECK(pixel(160, 85, 1) == 2);
        CHECK(pixel(110, 60, 1) == 1);
        ctrl::zoomMode.Set(eState::off);
        ctrl::ResolveChanges(false);
        CHECK(pixel(160, 85, 1) == 1);
        // Nothing lies below this part of the zoom view, so it is cleared rather than redrawn.
        CHECK(pixel(240, 110, 1) == colour::transparent);
    });
    AddManagedView(popUp);
    ResolveViews();
    CHECK(pixel(160, 85, 2) == 3);
    CHECK(GetFocusView() == &popUp);
    // The pop-up's period of 300 ms runs out without any call from here.
    CHECK(Becomes([&] { return !IsViewManaged(popUp); }));
    CHECK(pixel(160, 85, 2) == colour::transparent);

    CHECK(DrawView(popUp) == false);  // it isn't open
    HighlightView(scaleView);
    CHECK(scaleView.highlighted);
    AddManagedView(popUp);  // one at a time
    CHECK_FALSE(scaleView.highlighted);
    CHECK(EraseFocusView());
    CHECK_FALSE(EraseFocusView());
}
