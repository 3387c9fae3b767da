#pragma once

namespace orvista::ctrl {

/// A capture that has just begun can't see its event before all is recorded that comes before it: waits for that, at
/// most as long as an acquisition takes. Others may act meanwhile. Returns at once when none has begun.
void AwaitCaptureReady();

}  // namespace orvista::ctrl
