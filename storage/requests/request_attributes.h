#pragma once

#include "controls/control.h"

namespace orvista::ctrl {

// How to save and print stays as the user chose it, whatever setup is recalled.
constexpr unsigned userChoice = notRecalled | recalledAtPowerOn | factoryDefaultOnly;

constexpr const char* pathCharacters =
    "abcdefghijklmnopqrstuvwxyz0123456789_ABCDEFGHIJKLMNOPQRSTUVWXYZ/\\:,.-+=~!@#$%^&()[]{};' ";

}  // namespace orvista::ctrl
