// The windows by the time that they show.
#pragma once

namespace orvista::ctrl {

void SetMainRange(double seconds);

}  // namespace orvista::ctrl
