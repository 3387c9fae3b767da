/*
 * Keeps, for each numbered menu text, the text registered for it and a written replacement, which
 * wins unless it is empty, with one lock over both tables.
 */
#include "settings/menu_texts.h"

#include <cstring>
#include <mutex>
#include <vector>

namespace orvista {

namespace {

// Both tables have their full size from the start, so HasSlot's test is enough before indexing.
struct tSlots {
    std::mutex lock;
    std::vector<const tMenuText*> texts = std::vector<const tMenuText*>(menuTextLimit);
    std::vector<std::string> written = std::vector<std::string>(menuTextLimit);
};

tSlots& Slots() {
    static tSlots slots;
    return slots;
}

bool HasSlot(int number) {
    return number >= 0 && number < menuTextLimit;
}

}  // namespace

std::string MenuText(const tMenuText& text) {
    if (!HasSlot(text.number)) return text.text;
    tSlots& slots = Slots();
    const std::lock_guard lock(slots.lock);
    const std::string& written = slots.written[text.number];
    return written.empty() ? text.text : written;
}

// FindMenuText has released the lock before the other MenuText takes it; std::mutex can't be
// locked twice by one thread. An unregistered number still finds its replacement.
std::string MenuText(int number) {
    const tMenuText* text = FindMenuText(number);
    return MenuText(text ? *text : tMenuText{.number = number});
}

void SetMenuText(int number, const std::string& text) {
    if (!HasSlot(number)) return;
    tSlots& slots = Slots();
    const std::lock_guard lock(slots.lock);
    slots.written[number] = text;
}

bool RegisterMenuText(const tMenuText& text) {
    if (!HasSlot(text.number)) return false;
    tSlots& slots = Slots();
    const std::lock_guard lock(slots.lock);
    const tMenuText*& known = slots.texts[text.number];
    // The first registration stays, and a later one learns whether its text is the same. The
    // address is kept, so the text must outlive its use here.
    if (!known) known = &text;
    return std::strcmp(known->text, text.text) == 0;
}

const tMenuText* FindMenuText(int number) {
    if (!HasSlot(number)) return nullptr;
    tSlots& slots = Slots();
    const std::lock_guard lock(slots.lock);
    return slots.texts[number];
}

}  // namespace orvista
