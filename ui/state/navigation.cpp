#include "ui/state/navigation.h"

#include "runtime/hooks/hooks.h"
#include "settings/acquisition/acquisition_controls.h"
#include "settings/search/search_controls.h"
#include "ui/input/press_handlers.h"
#include "ui/menus/menu_table.h"

namespace orvista {
namespace {

// Each further press goes faster, up to three times.
void Move(const Binding& binding, int direction) {
    if (!IsMenuBuilt(eMenuId::navigate)) return keyNotUsed(binding);
    switch (ctrl::navigateMode) {
        case eNavigateMode::off:
            return hooks::showMessage({eMessage::notAvailable});
        case eNavigateMode::time:
            ctrl::navigateTimeDir.Set(direction == 0 ? 0 : ctrl::navigateTimeDir + direction);
            return;
        case eNavigateMode::search:
            if (direction != 0) ctrl::navigateSearchWfmEvents.Step(direction);
            return;
        case eNavigateMode::segments:
            if (ctrl::navigatePlayMode == eNavigateSegsMode::automatic) {
                ctrl::navigateSegsDir.Set(direction == 0 ? 0 : ctrl::navigateSegsDir + direction);
            } else if (direction != 0) {
                ctrl::indexSegment.Step(direction);
            }
            return;
    }
}

}  // namespace

void pressNavigateBack(const Binding& binding) {
    Move(binding, -1);
}
void pressNavigatePlay(const Binding& binding) {
    Move(binding, 0);
}
void onNavigatePush(const Binding& binding) {
    Move(binding, 1);
}

}  // namespace orvista
