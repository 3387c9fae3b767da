#pragma once

// Addresses are edited a number at a time.

#include <cstdint>

#include "settings/lan/lan_controls.h"

namespace orvista::ctrl {

cUi32Ctrl* GetIpCtrlOfSelect(eIpSelect select);  // null: none has that address
bool IsIpSelectAllowed(eIpSelect select);

// The mask that comes closest: ones, then zeros. What stands at `octet` counts before the others.
std::uint32_t CoerceSubnetMask(std::uint32_t mask, int octet);

}  // namespace orvista::ctrl
