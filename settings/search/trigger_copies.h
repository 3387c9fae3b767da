// Search and trigger look for the same things: one takes over what the other looks for.
#pragma once

namespace orvista::ctrl {

// Whether the other side can do all of it.
bool CanSearchCopyToTrigger();
bool CanSearchCopyFromTrigger();

}  // namespace orvista::ctrl
