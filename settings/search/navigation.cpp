#include "settings/search/navigation.h"

#include <optional>

#include "settings/power/power_controls.h"
#include "settings/search/search_controls.h"
#include "settings/timebase/timebase_controls.h"

namespace orvista::ctrl {

namespace {

std::optional<eNavigateMode> modeBefore;

}  // namespace

void SyncNavigateMode(eNavigateMode mode, bool on) {
    if (on) {
        if (navigateMode != mode) modeBefore = navigateMode;
        navigateMode.Set(mode);
    } else if (modeBefore && navigateMode == mode && navigateMode.Allows(*modeBefore)) {
        navigateMode.Set(*modeBefore);
    }
}

// clang-format off
cEnumCtrl<eNavigateMode> navigateMode({
    .group = Group::search, .index = 65, .name = "navigateMode", .label = "Navigate Mode",
    .initial = eNavigateMode::time,
    .dependsOn = {&searchActive, &segmentedState, &timeMode, &pwrState},
});
cI32Ctrl navigateTimeDir({
    .group = Group::search, .index = 66, .name = "navigateTimeDir", .label = "Navigate Time Dir",
    .limits = {-3, 3, 1}, .digits = 1, .attributes = notRecalled,
});
cEnumCtrl<eState> navigateAutoZoom({
    .group = Group::search, .index = 67, .name = "navigateAutoZoom", .label = "Navigate Auto Zoom",
    .initial = eState::on,
});
cEnumCtrl<eNavigateSegsMode> navigatePlayMode({
    .group = Group::search, .index = 68, .name = "navigatePlayMode", .label = "Navigate Play Mode",
    .initial = eNavigateSegsMode::manual,
});
cI32Ctrl navigateSegsDir({
    .group = Group::search, .index = 69, .name = "navigateSegsDir", .label = "Navigate Seg Dir", .limits = {-3, 3, 1},
    .digits = 1, .attributes = notRecalled | noLimitMessage,
});
cI32Ctrl navigateSearchWfmEvents({
    .group = Group::search, .index = 70, .name = "navigateSearchWfmEvents", .label = "Navigate Wfm Events",
    .limits = {0, 999999, 1}, .digits = 6, .attributes = notRecalled,
    .dependsOn = {&searchConfig},
});
// clang-format on

}  // namespace orvista::ctrl
