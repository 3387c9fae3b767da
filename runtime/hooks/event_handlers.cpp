#include "runtime/hooks/event_handlers.h"

#include <algorithm>
#include <map>
#include <utility>

namespace orvista {
namespace {

std::multimap<Os::eEvent, std::function<eEventOutcome()>>& Handlers() {
    static std::multimap<Os::eEvent, std::function<eEventOutcome()>> handlers;
    return handlers;
}

}  // namespace

cEventHandler::cEventHandler(Os::eEvent event, std::function<eEventOutcome()> handler) {
    Handlers().emplace(event, std::move(handler));
}

eEventOutcome RunEventHandlers(Os::cEventSet events) {
    eEventOutcome outcome = eEventOutcome::nothing;
    for (const auto& [event, handler] : Handlers()) {
        if (events.Has(event)) outcome = std::max(outcome, handler());
    }
    return outcome;
}

}  // namespace orvista
