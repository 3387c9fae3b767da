#include "controls/menu_texts.h"

#include <cstring>
#include <mutex>
#include <utility>
#include <vector>

namespace orvista {

namespace {

struct tSlots {
    std::mutex lock;
    std::vector<const tMenuText*> texts = std::vector<const tMenuText*>(menuTextLimit);
    std::vector<std::string> written = std::vector<std::string>(menuTextLimit);
    std::map<std::string, std::string, std::less<>> words;  // of the language, by the English ones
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
    if (!written.empty()) return written;
    auto word = slots.words.find("#" + std::to_string(text.number));
    if (word == slots.words.end()) word = slots.words.find(text.text);
    return word == slots.words.end() ? text.text : word->second;
}

std::string MenuText(int number) {
    const tMenuText* text = FindMenuText(number);
    return MenuText(text ? *text : tMenuText{.number = number});
}

void SetMenuLanguage(std::map<std::string, std::string, std::less<>> words) {
    tSlots& slots = Slots();
    const std::lock_guard lock(slots.lock);
    slots.words = std::move(words);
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
