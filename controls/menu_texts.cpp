/*
 * Looks up menu texts in the current language and appends words added at run time. One lock guards
 * both maps, so threads can read texts while another changes them.
 */
#include "controls/menu_texts.h"

#include <mutex>
#include <utility>

namespace orvista {

namespace {

using tWords = std::map<std::string, std::string, std::less<>>;

struct tTexts {
    std::mutex lock;
    tWords language;  // its words, by the English ones
    tWords added;     // at run time
};
thread_local bool isEnglish = false;

// Built at the first call, so texts can be asked for even while other static objects are being set
// up.
tTexts& Texts() {
    static tTexts texts;
    return texts;
}

std::string WithHint(const tMenuText& text) {
    return std::string(text.text) + " (" + text.hint + ")";
}

}  // namespace

// The hinted name is tried first, then the bare text: "Current (value)", then "Current", then the
// built-in words. The result is a copy, made while the lock still protects the map entries.
std::string MenuText(const tMenuText& text) {
    tTexts& texts = Texts();
    const std::lock_guard lock(texts.lock);
    const auto translated = [&](std::string_view name) {
        const auto word = texts.language.find(name);
        return isEnglish || word == texts.language.end() ? nullptr : &word->second;
    };
    const std::string name = *text.hint ? WithHint(text) : "";
    const std::string* words = name.empty() ? nullptr : translated(name);
    if (!words) words = translated(text.text);
    // Without a hint the name is empty and finds nothing, since added keys contain brackets.
    const auto added = texts.added.find(name);
    return (words ? *words : text.text) + (added == texts.added.end() ? "" : added->second);
}

cEnglishMenuTexts::cEnglishMenuTexts() {
    isEnglish = true;
}
cEnglishMenuTexts::~cEnglishMenuTexts() {
    isEnglish = false;
}

void SetMenuLanguage(tWords words) {
    tTexts& texts = Texts();
    const std::lock_guard lock(texts.lock);
    texts.language = std::move(words);
}

void AddToMenuText(const tMenuText& text, const std::string& words) {
    tTexts& texts = Texts();
    const std::lock_guard lock(texts.lock);
    texts.added[WithHint(text)] = words;
}

}  // namespace orvista
