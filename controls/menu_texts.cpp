#include "controls/menu_texts.h"

#include <mutex>
#include <utility>

namespace orvista {

namespace {

using tWords = std::map<std::string, std::string, std::less<>>;

struct tTexts {
    std::mutex lock;
    tWords language;  // its words, by the English ones
    tWords written;   // at run time
};

tTexts& Texts() {
    static tTexts texts;
    return texts;
}

std::string WithHint(const tMenuText& text) {
    return std::string(text.text) + " (" + text.hint + ")";
}

}  // namespace

std::string MenuText(const tMenuText& text) {
    tTexts& texts = Texts();
    const std::lock_guard lock(texts.lock);
    if (*text.hint) {
        const std::string name = WithHint(text);
        for (const tWords* words : {&texts.written, &texts.language})
            if (const auto found = words->find(name); found != words->end()) return found->second;
    }
    const auto word = texts.language.find(std::string_view(text.text));
    return word == texts.language.end() ? text.text : word->second;
}

void SetMenuLanguage(tWords words) {
    tTexts& texts = Texts();
    const std::lock_guard lock(texts.lock);
    texts.language = std::move(words);
}

void SetMenuText(const tMenuText& text, const std::string& words) {
    tTexts& texts = Texts();
    const std::lock_guard lock(texts.lock);
    if (words.empty())
        texts.written.erase(WithHint(text));
    else
        texts.written[WithHint(text)] = words;
}

}  // namespace orvista
