/*
 * Keeps the views on the screen in step with the settings. A changed setting only marks the views
 * that read it; ResolveViews later takes the marks and paints plane by plane, first into the
 * drawing plane, from where the changed places are copied to the plane of the view's layer.
 * ScreenMgrLock guards all drawing and the state of the screen, a smaller mutex the marks and
 * readers; where both are held, the smaller one is taken second. StartViews has to run first, as
 * it sorts the views, finds their readers and sets the hooks.
 */
#include "ui/views/view_manager.h"

#include <algorithm>
#include <mutex>
#include <unordered_map>
#include <utility>

#include "hardware/screen/drawing.h"
#include "runtime/hooks/hooks.h"
#include "ui/views/layout.h"
#include "ui/views/managed_views.h"
#include "ui/views/view_start.h"

namespace orvista {
namespace {

constexpr int lastShownPlane = 3;
// What panels stand on.
constexpr Rect aroundGrid[] = {{0, 799, 19, 0}, {0, 16, 419, 20}, {657, 799, 419, 20}, {0, 799, 479, 420}};

// Static within a function, since view lists register from static objects of other files, in an
// order that C++ leaves open.
std::vector<View*>& AllViews() {  // from back to front once the instrument has started
    static std::vector<View*> views;
    return views;
}

// Which views a changed setting asks for, and what was asked for. Settings change on any thread, often and in the
// middle of a resolve: so all of this has a small lock of its own.
struct tMarks {
    std::mutex lock;
    std::unordered_map<const ctrl::cCtrl*, std::vector<View*>> readers;
    bool any = false;
};
tMarks& Marks() {
    static tMarks marks;
    return marks;
}

enum class eScreen { others, ours, held };
eScreen screen = eScreen::others;  // under the lock of all drawing

int PlaneOf(eLayer layer) {
    switch (layer) {
        case eLayer::back:
            return 0;
        case eLayer::panel:
        case eLayer::grid:
        case eLayer::table:
            return 1;
        case eLayer::sheet:
        case eLayer::popUp:
        case eLayer::dialog:
            return 2;
        default:
            return 3;
    }
}

std::uint8_t BehindViews(eLayer layer) {
    if (layer == eLayer::back) return colour::graticule;
    return layer == eLayer::panel ? ink::behind : colour::transparent;
}

// --- Marks

void AddReader(View& view, const ctrl::cCtrl* control) {
    if (!control) return;
    std::vector<View*>& readers = Marks().readers[control];
    if (std::find(readers.begin(), readers.end(), &view) == readers.end()) readers.push_back(&view);
}

// What `shown` shows concerns the view: its own settings, or those of what it stands on.
void ConnectReads(View& view, const View& shown) {
    std::vector<ctrl::cCtrl*> controls;
    if (shown.rule) shown.rule->CollectControls(controls, shown.unit);
    for (ctrl::cCtrl* control : controls) AddReader(view, control);
    for (const ctrl::Parent& read : shown.reads) {
        AddReader(view, read.control);
        // A read without a unit takes that of the view shown; if that is -1 too, all members of
        // the family count. A view of unit 2 thus listens to member 2 alone.
        const int unit = read.unit == -1 ? shown.unit : read.unit;
        for (int each = 0; read.family && each < read.family->Size(); ++each) {
            if (unit < 0 || unit == each) AddReader(view, &read.family->Member(each));
        }
    }
}
void ConnectReads(View& view) {
    ConnectReads(view, view);
    // Only lower floors count. `none` is the lowest value, so a view without a floor gets nothing
    // here.
    for (const View* other : AllViews())
        if (other->floor != eFloor::none && other->floor < view.floor) ConnectReads(view, *other);
}

void MarkLocked(View& view) {
    view.pending = true;
    Marks().any = true;
}

void MarkReaders(ctrl::cCtrl& control) {
    const std::lock_guard lock(Marks().lock);
    const auto readers = Marks().readers.find(&control);
    if (readers == Marks().readers.end()) return;
    for (View* view : readers->second) MarkLocked(*view);
}

std::vector<View*> TakeMarked() {
    const std::lock_guard lock(Marks().lock);
    std::vector<View*> marked;
    if (!std::exchange(Marks().any, false)) return marked;
    for (View* view : AllViews()) {
        if (std::exchange(view->pending, false)) marked.push_back(view);
    }
    return marked;
}

// --- Drawing

bool IsThere(const View& view) {
    const bool isTimed = view.manage.mode == eViewMode::popUp || view.manage.mode == eViewMode::readout;
    return (!isTimed || IsViewManaged(view)) && EvaluateAvailRule(view.rule, view.unit);
}

void Draw(View& view) {
    // Remembered because `area` may change before the next painting, and FreePlace must then clean
    // the old place.
    view.shown = view.area;
    view.drawn = true;
    ManageRepeatedView(view);
    const cClip clip(view.area);
    GuiDvr().FillRect(view.area, BehindViews(view.layer), kDrawingPlane);
    if (view.draw) view.draw(view);
}

// One plane at a time: the drawing plane shows what it will look like in the places that change.
class cPlanePainter {
public:
    cPlanePainter(int plane, const std::vector<View*>& due) : mPlane(plane), mDue(due) {}

    // Places are freed first, so that the second loop knows what was uncovered. That loop goes
    // from back to front and adds the place of each view it draws: one further front that overlaps
    // it is drawn again too, even if it wasn't marked.
    void Paint() {
        for (View* view : mDue) {
            if (IsMine(*view)) FreePlace(*view);
        }
        for (View* view : AllViews()) {
            if (!IsMine(*view) || !(IsDue(*view) ? view->drawn : view->drawn && IsTouched(view->shown))) continue;
            Draw(*view);
            mTouched.push_back(view->shown);
        }
        Publish();
    }

private:
    bool IsMine(const View& view) const { return PlaneOf(view.layer) == mPlane; }
    bool IsDue(const View& view) const { return std::find(mDue.begin(), mDue.end(), &view) != mDue.end(); }
    bool IsTouched(const Rect& rect) const {
        return std::any_of(mTouched.begin(), mTouched.end(), [&](const Rect& t) { return IntersectRect(t, rect); });
    }

    // What disappears or moves away uncovers what it stood on. `drawn` tells from here on whether it is there.
    void FreePlace(View& view) {
        const bool there = IsThere(view);
        if (there && view.place) view.area = view.place(view);
        if (view.drawn && (!there || view.area != view.shown)) {
            GuiDvr().FillRect(view.shown, BehindViews(view.layer), kDrawingPlane);
            mTouched.push_back(view.shown);
        }
        // A view whose area is empty counts as not there, even if its rule holds.
        view.drawn = there && !view.area.empty();
        if (!there) view.highlighted = false;
    }

    // Pictures of the screen wait until all is there.
    void Publish() const {
        const std::lock_guard lock(GuiDvr().EngineLock());
        // Only touched places are copied, as the rest of the drawing plane may hold what was drawn
        // for another plane.
        for (const Rect& rect : mTouched) GuiDvr().CopyRect(rect, mPlane, kDrawingPlane);
    }

    int mPlane;
    const std::vector<View*>& mDue;
    std::vector<Rect> mTouched;
};

void Paint(const std::vector<View*>& due) {
    if (due.empty()) return;
    for (int plane = 0; plane <= lastShownPlane; ++plane) cPlanePainter(plane, due).Paint();
}

// The first one ends the start-up screen.
bool TakeScreen() {
    if (screen == eScreen::others) {
        GuiDvr().InitDispForFirstGuiDraw();
        for (const Rect& rect : aroundGrid) GuiDvr().FillRect(rect, ink::behind, 1);
        screen = eScreen::ours;
    }
    // False after StopViews, when the screen is `held`: ResolveViews then leaves the marks where
    // they are.
    return screen == eScreen::ours;
}

}  // namespace

// One thread must be able to take it twice: DoAllViewUpdate calls ResolveViews while holding it.
Os::cLock& ScreenMgrLock() {
    static Os::cLock lock("ScreenMgrLock");
    return lock;
}

// Only pointers are kept, so the views must live on and stay where they are.
cViewList::cViewList(std::initializer_list<View*> views) {
    AllViews().insert(AllViews().end(), views);
}
cViewList::cViewList(std::span<View> views) {
    for (View& view : views) AllViews().push_back(&view);
}

void SmUpdateViews(std::initializer_list<View*> views) {
    const std::lock_guard lock(Marks().lock);
    for (View* view : views) MarkLocked(*view);
}

void SmUpdateAllViews() {
    const std::lock_guard lock(Marks().lock);
    for (View* view : AllViews()) MarkLocked(*view);
}

void SmSetViewReads(View& view, std::vector<ctrl::Parent> reads) {
    const std::lock_guard lock(Marks().lock);
    // This removes the view from the settings of its rule as well; ConnectReads enters those again
    // with the new reads.
    for (auto& [control, readers] : Marks().readers) std::erase(readers, &view);
    view.reads = std::move(reads);
    ConnectReads(view);
}

void ResolveViews() {
    const std::scoped_lock lock(ScreenMgrLock());
    if (TakeScreen()) Paint(TakeMarked());
}

// Paints at once instead of waiting for ResolveViews. While the screen isn't ours it only marks
// the view, and the result tells what was so before.
bool DrawView(View& view) {
    const std::scoped_lock lock(ScreenMgrLock());
    if (screen == eScreen::ours) {
        Paint({&view});
    } else {
        SmUpdateView(view);
    }
    return view.drawn;
}

// `end` itself isn't counted, so a view can pass its own floor. Places are asked anew, as those in
// `shown` may be outdated. Views with tops at 380 and 350 within the columns give 350; if there
// are none, the result is the row below the grid.
int TopOfFloors(eFloor first, eFloor end, int left, int right) {
    const std::scoped_lock lock(ScreenMgrLock());
    int top = kGraticule.bottom + 1;
    for (const View* view : AllViews()) {
        if (view->floor < first || view->floor >= end || !IsThere(*view)) continue;
        const Rect area = view->place ? view->place(*view) : view->area;
        if (area.left <= right && area.right >= left) top = std::min(top, area.top);
    }
    return top;
}

void DoAllViewUpdate() {
    const std::scoped_lock lock(ScreenMgrLock());
    // The screen is prepared afresh, so no old place needs cleaning; FreePlace does that only for
    // a view that counts as drawn.
    for (View* view : AllViews()) view->drawn = false;
    SmUpdateAllViews();
    if (screen == eScreen::ours) screen = eScreen::others;
    ResolveViews();
}

// --- Start

void StartViews() {
    const std::scoped_lock lock(ScreenMgrLock());
    screen = eScreen::others;
    {
        const std::lock_guard marks(Marks().lock);
        // Stable, so that views of one layer keep the order in which they were registered.
        std::stable_sort(AllViews().begin(), AllViews().end(),
                         [](const View* a, const View* b) { return a->layer < b->layer; });
        Marks().readers.clear();
        for (View* view : AllViews()) {
            view->drawn = view->highlighted = view->phase = false;
            ConnectReads(*view);
        }
    }
    // Outside the block above, since this takes the same mutex, which a thread can't take twice.
    SmUpdateAllViews();
    hooks::controlChanged = MarkReaders;
    hooks::resolveViews = ResolveViews;
}

// The hooks stay: other threads still run, and call them.
void StopViews() {
    const std::scoped_lock lock(ScreenMgrLock());
    screen = eScreen::held;
}

}  // namespace orvista
