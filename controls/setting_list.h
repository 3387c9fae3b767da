// Settings as one text, for whoever sets many: "chan1Scale=0.1 chan1Coupling=ac digitalBitState[3]=on dispClear". The
// bracket is the place of a setting that has several.
#pragma once

#include <functional>
#include <string>

#include "controls/control.h"

namespace orvista::ctrl {

// Sets them one after the other, as Set() does. False: a name or a value that doesn't exist; the others are set.
bool SetByText(const std::string& settings);

// For each of them: the setting, its place (or currentMux) and what stands behind "=". Unknown ones are null.
void ForEachInText(const std::string& settings,
                   const std::function<void(const std::string& name, cCtrl*, int mux, const std::string& value)>& use);

}  // namespace orvista::ctrl
