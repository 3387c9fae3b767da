/*
 * Guards one set of display settings with a mutex: readers get a copy, a writer's callback edits
 * it in place.
 */
#include "hardware/setup/display_settings.h"

#include <mutex>

#include "hardware/setup/change_records.h"

namespace orvista {
namespace {

std::mutex gLock;

tDisplaySettings& Settings() {
    static tDisplaySettings settings;
    return settings;
}

}  // namespace

tDisplaySettings GetDisplaySettings() {
    std::scoped_lock hold(gLock);
    return Settings();
}

void ChangeDisplaySettings(const std::function<void(tDisplaySettings&)>& change) {
    {
        std::scoped_lock hold(gLock);
        // The callback must not call GetDisplaySettings(), since gLock is held and not recursive.
        change(Settings());
    }
    DvrChanges().display.Mark(eChange::lastPlots);
}

}  // namespace orvista
