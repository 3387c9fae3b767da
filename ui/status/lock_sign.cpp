/*
 * Shows a padlock while at least one lock wants it. Locks report through the hook
 * updateFpLockIndicator, which changes one atomic count; the rule of the view and isFpLockShown
 * read the same count.
 */
#include "ui/status/lock_sign.h"

#include <atomic>

#include "controls/engine.h"
#include "hardware/screen/drawing.h"
#include "hardware/screen/text_drawing.h"
#include "runtime/services.h"
#include "ui/input/input_locks.h"
#include "ui/views/layout.h"
#include "ui/views/managed_views.h"
#include "ui/views/screen_saver.h"
#include "ui/views/view_manager.h"

namespace orvista {
namespace {

std::atomic<int> locks = 0;  // that want the sign

// A padlock.
void DrawLockSign(View& view) {
    const int left = view.area.left + 4, top = view.area.top + 3;
    const auto fill = [&](int x, int y, int width, int height, std::uint8_t colour) {
        // The edges belong to the rectangle, hence the -1: fill(2, 0, 6, 2) covers columns 2 to 7
        // and rows 0 and 1.
        FillRect({left + x, left + x + width - 1, top + y + height - 1, top + y}, colour, kDrawingPlane);
    };
    fill(2, 0, 6, 2, ink::text);
    fill(1, 1, 2, 5, ink::text);
    fill(7, 1, 2, 5, ink::text);
    fill(0, 6, 10, 8, ink::text);
    // The keyhole comes last, since it is drawn over the body.
    fill(4, 8, 2, 4, ink::behind);
}

const cRule whileLocked = rules::When([] { return locks > 0; }, {});
View lockView{.area = layout::lockSign, .rule = &whileLocked, .draw = DrawLockSign};
const cViewList views{&lockView};

void UpdateLockIndicator(int change) {
    if (ctrl::CtrlSys().poweringOn) return;
    int before = locks, after;
    do {
        after = before + change;
        // A release that comes after the count was cleared is ignored, so the count can't go below
        // zero.
        if (after < 0) return;
    } while (!locks.compare_exchange_weak(before, after));
    // The sign changes only between 0 and 1; from 1 to 2 nothing is drawn.
    if ((before > 0) == (after > 0)) return;
    RestartScreenSaver();
    DrawView(lockView);
}

const cServiceEntry service({.place = eService::panel, .name = "lock sign", .start = [](std::string&) {
                                 ClearFpLockIndicator();
                                 updateFpLockIndicator = UpdateLockIndicator;
                                 isFpLockShown = [] { return locks > 0; };
                                 return true;
                             }});

}  // namespace

void ClearFpLockIndicator() {
    locks = 0;
}

}  // namespace orvista
