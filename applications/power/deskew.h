#pragma once

namespace orvista::ctrl {

// Measures how much later the current's edge arrives than the voltage's, and has the current's channel take it away.
// Both probes must see the same steps.
bool DeskewProbes();

}  // namespace orvista::ctrl
