#pragma once

// Draws views. Nobody who changes something draws it: a changed setting marks the views that show it, others are marked
// with SmUpdateViews, and the next resolveViews draws them all, the lowest first. A view is drawn on the drawing plane
// and appears at once; a picture of the screen never shows a part of it.

#include <initializer_list>
#include <span>

#include "runtime/os_sync.h"
#include "ui/views/view.h"

namespace orvista {

// Makes views known, before the instrument starts. They live as long as it does. Of one layer, later ones cover earlier
// ones; files come in any order, so views of several files must not overlap in their layer.
class cViewList {
public:
    cViewList(std::initializer_list<View*> views);
    explicit cViewList(std::span<View> views);
};

// To be drawn in the next resolveViews, or erased when they aren't there any more. From any thread.
void SmUpdateViews(std::initializer_list<View*> views);
inline void SmUpdateView(View& view) {
    SmUpdateViews({&view});
}
void SmUpdateAllViews();

void ResolveViews();

// At once. False, and erased, when it isn't there now.
bool DrawView(View& view);

// For a view that shows other settings than before, such as a softkey: what it reads from now on.
void SmSetViewReads(View& view, std::vector<ctrl::Parent> reads);

// The uppermost row of the readouts that stand between these floors, the first one among them, and in these columns;
// without any just below the grid.
int TopOfFloors(eFloor first, eFloor end, int left = kGraticule.left, int right = kGraticule.right);

// Draws everything again, after something else had the screen.
void DoAllViewUpdate();

// Around all drawing of views and of texts; may be entered again by its thread.
Os::cLock& ScreenMgrLock();

}  // namespace orvista
