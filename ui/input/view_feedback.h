#pragma once

// What input wants from the views. The view manager fills this at start; until then there is nothing to be drawn.

#include <functional>

#include "ui/input/key_bindings.h"

namespace orvista {

enum class eOverlay { none, shown, waiting };  // waiting: opened again while it is shown

struct tViewFeedback {
    // Before the message acts: closes lists that belong to other keys, draws that the key is pressed or turned.
    // False: it isn't to act, as the entry knob belongs to what is open.
    std::function<bool(const Binding&, const FpInputMsg&)> show = [](const Binding&, const FpInputMsg&) {
        return true;
    };
    // A message that stands there goes with the next input, and may keep that for itself: true.
    std::function<bool(const FpInputMsg&)> takenByMessage = [](const FpInputMsg&) { return false; };
    std::function<void(View&)> update = [](View&) {};
    std::function<eOverlay()> menuOverlay = [] { return eOverlay::none; };  // a softkey's list of choices
    // A click there: takes the line of the open list; false when there is none.
    std::function<bool(int x, int y)> chooseInList = [](int, int) { return false; };
    std::function<void(eToken)> showHelp = [](eToken) {};  // of a held key
    std::function<void()> endScreenSaver = [] {};          // its time begins anew
};
tViewFeedback& Views();

}  // namespace orvista
