// While an acquisition waits for its trigger, a timer looks after it: Auto sweep triggers by itself after a while.
#pragma once

namespace orvista::ctrl {

// The last acquisition had a trigger of its own: "Trig'd", else "Auto" or "Trig'd?" in the status line.
bool PollTrigFound();
bool IsTriggerAwaited();  // a run is on that needs one

}  // namespace orvista::ctrl
