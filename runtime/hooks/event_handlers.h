#pragma once

// What the user-interface thread does when an event between threads (runtime/os_sync.h) arrives: publish results, take
// over a state. Whoever owns the results registers the handler before threads run:
//
//     const cEventHandler publish(Os::eEvent::measurements, [] { return PublishMeasResults(); });

#include <functional>

#include "runtime/os_sync.h"

namespace orvista {

// What is to be done after a handler: draw what was marked; settle settings, too; or restart the acquisition with them.
enum class eEventOutcome { nothing, redraw, resolve, apply };

class cEventHandler {
public:
    cEventHandler(Os::eEvent event, std::function<eEventOutcome()> handler);
};

// Runs the handlers of these events in the order of the events' numbers; the most that one of them asks for.
eEventOutcome RunEventHandlers(Os::cEventSet events);

}  // namespace orvista
