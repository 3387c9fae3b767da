#pragma once

namespace orvista {

void UpdateLamps();  // to what the settings are now

}  // namespace orvista
