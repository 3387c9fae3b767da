#pragma once

// Texts that a menu enters. Knobs, softkeys and keyboard change them through the same context.

#include <string>
#include <string_view>

#include "controls/text_control.h"
#include "settings/ui/menu_ids.h"

namespace orvista {

struct tCharEntryContext {
    eMenuId menu = eMenuId::none;
    ctrl::cStringCtrl* text = nullptr;
    const char* label = "";
    std::string_view characters{};  // that the knob goes through; the text takes no others
    int blanksAtEnd = -1;           // that are kept; -1: all
    void (*enter)() = nullptr;      // what the keyboard's Enter does

    int Capacity() const { return text->Length(); }
};
const tCharEntryContext* GetCharEntryContext(eMenuId menu);  // null: it enters no text

int FindCharIndex(char character, std::string_view text);  // the text's length when it isn't there

}  // namespace orvista
