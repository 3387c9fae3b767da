#pragma once

#include "controls/control.h"
#include "storage/file_format.h"

namespace orvista::ctrl {

// How to save and print stays as the user chose it, whatever setup is recalled.
constexpr unsigned userChoice = notRecalled | recalledAtPowerOn | factoryDefaultOnly;

// On the flash each kind of file has its folder: who is in none of them goes to that one.
void EnterFolderOf(const tFileFormat& format);

constexpr const char* pathCharacters =
    "abcdefghijklmnopqrstuvwxyz0123456789_ABCDEFGHIJKLMNOPQRSTUVWXYZ/\\:,.-+=~!@#$%^&()[]{};' ";

}  // namespace orvista::ctrl
