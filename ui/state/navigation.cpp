/*
 * Carries out the three navigate keys. Each handler hands Move a direction of -1, 0 or 1, and Move
 * applies it to whatever navigateMode selects. Travel through time and automatic play of segments
 * keep a signed speed in a setting, so presses add up and 0 stops.
 */
#include "ui/state/navigation.h"

#include "runtime/hooks/hooks.h"
#include "settings/acquisition/acquisition_controls.h"
#include "settings/power/power_controls.h"
#include "settings/search/navigation.h"
#include "settings/search/search_controls.h"
#include "ui/readouts/harmonics_texts.h"
#include "ui/readouts/navigation_status.h"

namespace orvista {
namespace {

void StepHarmonic(int direction) {
    if (direction != 0) ctrl::pwrHarmonicsIndex.Step(direction);
}

// Each further press goes faster, up to three times.
void Move(int direction) {
    switch (ctrl::navigateMode) {
        case eNavigateMode::off:
            return hooks::showMessage({eMessage::notAvailable});
        case eNavigateMode::time:
            if (IsHarmonicsInReach()) return StepHarmonic(direction);
            // From 2, forward asks for 3 and back for 1; back again gives 0 and so stops. The
            // bound is left to the setting's own limits.
            ctrl::navigateTimeDir.Set(direction == 0 ? 0 : ctrl::navigateTimeDir + direction);
            // Skips ShowNavigationStatus, which search and segments go on to.
            return;
        case eNavigateMode::search:
            direction == 0 ? ctrl::ToggleSearchEvent() : ctrl::StepSearchEvent(direction);
            break;
        case eNavigateMode::segments:
            if (ctrl::navigatePlayMode == eNavigateSegsMode::automatic) {
                ctrl::navigateSegsDir.Set(direction == 0 ? 0 : ctrl::navigateSegsDir + direction);
            } else if (direction != 0) {
                ctrl::indexSegment.Step(direction);
            }
            break;
    }
    ShowNavigationStatus(direction);
}

}  // namespace

void PressNavigateBack(const Binding&) {
    Move(-1);
}
void PressNavigatePlay(const Binding&) {
    Move(0);
}
void OnNavigatePush(const Binding&) {
    Move(1);
}

}  // namespace orvista
