/*
 * Keeps a list of functions to call once results are complete: owners register and remove them
 * under the lock, a completed pass hands one call to hooks::postCall, and that call runs the list.
 */
#include "analysis/core/analysis_done_actions.h"

#include <algorithm>
#include <mutex>

#include "runtime/hooks/hooks.h"

namespace orvista {

void cAnalyzerDoneResults::RegisterAction(tAction action, int argument) {
    const std::scoped_lock lock(mLock);
    const auto isSame = [action](const auto& entry) { return entry.first == action; };
    // Null is ignored, since PublishResults calls each entry unchecked.
    if (action && std::ranges::none_of(mActions, isSame)) mActions.emplace_back(action, argument);
}

void cAnalyzerDoneResults::RemoveAction(tAction action) {
    const std::scoped_lock lock(mLock);
    std::erase_if(mActions, [action](const auto& entry) { return entry.first == action; });
}

void cAnalyzerDoneResults::ReportResultsComplete() {
    {
        const std::scoped_lock lock(mLock);
        if (mActions.empty()) return;
    }
    hooks::postCall([this] { PublishResults(); }, {.resolve = true});
}

void cAnalyzerDoneResults::PublishResults() {
    // Copied so that actions run without the lock held and may register or remove others; such
    // changes count from the next round.
    std::vector<std::pair<tAction, int>> actions;
    {
        const std::scoped_lock lock(mLock);
        actions = mActions;
    }
    for (const auto& [action, argument] : actions) action(argument);
}

cAnalyzerDoneResults& AnalyzerDoneResults() {
    static cAnalyzerDoneResults results;
    return results;
}

}  // namespace orvista
