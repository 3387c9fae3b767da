// An end of an I2S range, which is entered as a number or bit by bit.
#pragma once

#include "controls/controls.h"
#include "settings/trigger/patterns.h"

namespace orvista::ctrl {

// The number stays when the word gets another size; a text that came together with it, in a setup, brings its own.
template <cStringCtrl& text, cI32Ctrl& number, cI32Ctrl& size>
struct tSignedWord {
    static void TakeNumber() {
        if (text.WasSet()) number.Set(BitStringToInt(text, size));
    }
    // Routines of the text's row.
    static eCheck Check(cCtrl&) {
        if (!text.WasSet()) text.Request(WithWord(text, number, size));
        return text.StandardCheck();
    }
    static void OnChange(cCtrl&) { TakeNumber(); }
};

}  // namespace orvista::ctrl
