// Language and messages.
#pragma once

#include "controls/controls.h"
#include "settings/system/languages.h"

namespace orvista::ctrl {

// Declarations alone: each control is one object, shared by all code that includes this.
extern cMntCtrl updateLang;
extern cEnumCtrl<Lang> selectLang;
extern cEnumCtrl<eTestMsgType> selectMsgTest;
extern cMntCtrl runMsgTest;
extern cI32Ctrl selectMsgMeaning;

}  // namespace orvista::ctrl
