#pragma once

// The softkeys of every menu that enters a text, for its rows.

#include "ui/menus/menu_table.h"

namespace orvista {

tSoftkey SpellCharacter(int position);
tSoftkey EnterCharacter(int position);
tSoftkey DeleteCharacter(int position);
tSoftkey DefaultLibrary(int position, const cRule* rule = nullptr);  // the labels that it came with

}  // namespace orvista
