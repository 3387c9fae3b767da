/*
 * Gives views a limited or a repeated life on the screen. A thread wakes at each tick and counts
 * the managed views down: a repeated one starts again and is drawn if stale, another is removed
 * and then told that it ended. The public functions add, restart, highlight and remove entries in
 * the same list. One view at most has the focus, so a new pop-up or highlight puts out the one
 * before. The service empties the list before the views and the thread start, and stops the thread
 * before the views.
 */
#include "ui/views/managed_views.h"

#include <algorithm>

#include "runtime/hooks/hooks.h"
#include "runtime/os_threads.h"
#include "runtime/services.h"
#include "ui/input/view_feedback.h"
#include "ui/views/screen_saver.h"
#include "ui/views/view_manager.h"
#include "ui/views/view_start.h"

namespace orvista {
namespace {

using namespace std::chrono_literals;

constexpr auto tick = 200ms;
constexpr auto highlightTime = 2s;

// One entry for each view at most, as Manage overwrites a known one. The view itself is only
// pointed to, so it has to outlive its entry.
struct tManagedView {
    View* view;
    int countdown;  // ticks
    int reload;     // 0: for ever
    bool highlight;
};

// All under the lock of all drawing.
struct tManager {
    std::vector<tManagedView> views;
    View* focus = nullptr;
    bool phase = false;  // of all that blinks
};
tManager manager;

// The pointer leads into the vector, so it is good only until an entry is added or removed.
tManagedView* Find(const View& view) {
    const auto found = std::find_if(manager.views.begin(), manager.views.end(),
                                    [&](const tManagedView& managed) { return managed.view == &view; });
    return found == manager.views.end() ? nullptr : &*found;
}

void Remove(View& view) {
    std::erase_if(manager.views, [&](const tManagedView& managed) { return managed.view == &view; });
    if (manager.focus == &view) manager.focus = nullptr;
}

int Ticks(std::chrono::milliseconds period) {
    // Rounds up, so a short period still gets one tick: 1 ms gives 1, 250 ms gives 2, 2 s gives
    // 10. A period of 0 gives 0, which means for ever.
    return static_cast<int>((period + tick - 1ms) / tick);
}

// Removes the former holder from the list and redraws it, but doesn't call its ended function;
// that is for views whose time ran out. The caller has to manage the new view next.
void TakeFocus(View& view) {
    if (manager.focus && manager.focus != &view) RemoveManagedView(*manager.focus);
    manager.focus = &view;
}

void Manage(View& view, std::chrono::milliseconds period, bool highlight) {
    const tManagedView managed{&view, Ticks(period), Ticks(period), highlight};
    if (tManagedView* known = Find(view)) {
        *known = managed;
    } else {
        manager.views.push_back(managed);
    }
}

bool IsRepeated(const View& view) {
    return view.manage.mode == eViewMode::blinks || view.manage.mode == eViewMode::periodic;
}

bool IsStale(const View& view) {
    // A view without such a function counts as stale, so it is drawn each time.
    return !view.manage.isStale || view.manage.isStale();
}

// False when the view's time has run out.
bool Elapse(tManagedView& managed) {
    // An entry with reload 0 never counts down. With reload 2 the first tick leaves 1 and the
    // second goes on to the lines below.
    if (managed.reload == 0 || --managed.countdown > 0) return true;
    // A highlight ends even on a view that repeats, as it has replaced the repeated entry.
    if (managed.highlight || !IsRepeated(*managed.view)) return false;
    managed.countdown = managed.reload;
    if (managed.view->manage.mode == eViewMode::blinks) managed.view->phase = manager.phase = !manager.phase;
    if (IsStale(*managed.view)) DrawView(*managed.view);
    return true;
}

// What shows results, as they are now.
void DrawPeriodicViews() {
    const std::scoped_lock lock(ScreenMgrLock());
    // Leaves the countdowns alone, so an extra drawing for a picture doesn't shift the usual
    // rhythm.
    for (const tManagedView& managed : manager.views)
        if (managed.view->manage.mode == eViewMode::periodic && IsStale(*managed.view)) DrawView(*managed.view);
}

void Tick() {
    const std::scoped_lock lock(ScreenMgrLock());
    const bool isLocked = isFpLockShown();
    const std::vector<tManagedView> before = manager.views;  // what ends may open others
    for (const tManagedView& each : before) {
        // Looked up anew for each view, since an ended function called earlier in this loop may
        // have removed it or moved the entries. Views added meanwhile aren't in the copy and wait
        // for the next tick.
        tManagedView* managed = Find(*each.view);
        // While the panel's lock is shown, the time of a pop-up stands still; it goes on from the
        // same count afterwards.
        if (!managed || (isLocked && managed->view->manage.mode == eViewMode::popUp)) continue;
        if (Elapse(*managed)) continue;
        // Taken before the removal, which erases the entry that managed points to. The ended
        // function comes last, so it may manage this view again or open another.
        View& view = *managed->view;
        RemoveManagedView(view);
        if (view.manage.ended) view.manage.ended();
    }
}

void ScreenThread() {
    while (Os::Sleep(tick)) Tick();
}

Os::cThread tScreen("tScreen");

const cServiceEntry service({.place = eService::screen,
                             .name = "tScreen",
                             .start =
                                 [](std::string& error) {
                                     // The screen saver has to go first, so that the results are
                                     // drawn on the screen that the picture will show.
                                     hooks::beforePicture = [] {
                                         HideScreenSaver();
                                         DrawPeriodicViews();
                                     };
                                     // The list is emptied before StartViews, or entries made
                                     // there would be lost. The thread comes last, so its first
                                     // tick finds both done.
                                     InitManagedViews();
                                     StartViews();
                                     if (tScreen.Start(ScreenThread)) return true;
                                     error = "The screen's thread can't start.";
                                     return false;
                                 },
                             .stop =
                                 [] {
                                     tScreen.Stop();
                                     StopViews();
                                 }});

}  // namespace

std::function<bool()> isFpLockShown = [] { return false; };

void AddManagedView(View& view) {
    AddManagedView(view, view.manage.period);
}

void AddManagedView(View& view, std::chrono::milliseconds period) {
    const std::scoped_lock lock(ScreenMgrLock());
    // A view that stays has no time of its own; only HighlightView and PressView bring it into the
    // list.
    if (view.manage.mode == eViewMode::stays) return;
    if (view.manage.mode == eViewMode::popUp) TakeFocus(view);
    Manage(view, period, false);
    SmUpdateView(view);
}

// Gives the view its full time again without drawing it. False tells the caller that it isn't
// managed, so it has to be added instead.
bool ResetManagedView(View& view) {
    const std::scoped_lock lock(ScreenMgrLock());
    tManagedView* managed = Find(view);
    if (managed) managed->countdown = managed->reload;
    return managed != nullptr;
}

bool IsViewManaged(const View& view) {
    const std::scoped_lock lock(ScreenMgrLock());
    return Find(view) != nullptr;
}

bool RemoveManagedView(View& view) {
    // TakeFocus and Tick call this with the lock already held, so the lock has to let the same
    // thread in again.
    const std::scoped_lock lock(ScreenMgrLock());
    if (!Find(view)) return false;
    Remove(view);
    // Cleared before the drawing, so that the view appears in its plain look.
    view.highlighted = false;
    DrawView(view);
    return true;
}

// Takes no lock, so the caller has to hold it. A known view keeps its countdown, where
// AddManagedView would start it again.
void ManageRepeatedView(View& view) {
    if (IsRepeated(view) && !Find(view)) Manage(view, view.manage.period, false);
}

View* GetFocusView() {
    const std::scoped_lock lock(ScreenMgrLock());
    return manager.focus;
}

bool EraseFocusView() {
    const std::scoped_lock lock(ScreenMgrLock());
    return manager.focus && RemoveManagedView(*manager.focus);
}

void HighlightView(View& view) {
    const std::scoped_lock lock(ScreenMgrLock());
    if (view.manage.mode != eViewMode::stays) return;  // its time is its own
    TakeFocus(view);
    Manage(view, highlightTime, true);
    view.highlighted = true;
    SmUpdateView(view);
}

// Doesn't touch the focus, so a press leaves a pop-up open. Should the release not come, the
// highlight still ends after 2 s, which is 10 ticks.
void PressView(View& view, bool isDown) {
    const std::scoped_lock lock(ScreenMgrLock());
    if (!isDown) return void(RemoveManagedView(view));
    Manage(view, highlightTime, true);
    view.highlighted = true;
    SmUpdateView(view);
}

void InitManagedViews() {
    const std::scoped_lock lock(ScreenMgrLock());
    // Forgets the entries without drawing the views or calling their ended functions.
    manager = {};
}

}  // namespace orvista
