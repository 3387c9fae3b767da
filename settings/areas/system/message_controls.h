// Language and messages.
#pragma once

#include "settings/controls.h"

namespace orvista {
// Naming the underlying type makes the enum complete here, so cEnumCtrl can take it without seeing
// its enumerators.
enum class Lang : int;
enum class eTestMsgType : int;
}  // namespace orvista

namespace orvista::ctrl {

extern cMntCtrl updateLang;
extern cEnumCtrl<Lang> selectLang;
extern cEnumCtrl<eTestMsgType> selectMsgTest;
extern cMntCtrl runMsgTest;
extern cI32Ctrl selectMsgMeaning;

}  // namespace orvista::ctrl
