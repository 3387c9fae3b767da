#include "ui/messages/message_catalogue.h"

#include <algorithm>
#include <array>
#include <atomic>
#include <charconv>
#include <map>
#include <optional>
#include <utility>

#include "controls/menu_texts.h"

namespace orvista {
namespace {

constexpr int languages = 16;

std::array<std::optional<tLanguageTexts>, languages>& Languages() {
    static std::array<std::optional<tLanguageTexts>, languages> loaded;
    return loaded;
}
std::atomic<Lang> current = Lang::english;

const tLanguageTexts* Find(Lang language) {
    const int number = static_cast<int>(language);
    if (number <= 0 || number >= languages) return nullptr;
    const auto& texts = Languages()[static_cast<std::size_t>(number)];
    return texts ? &*texts : nullptr;
}

const char* FindMessage(const tLanguageTexts& language, eMessage message) {
    const auto found = std::ranges::lower_bound(language.messages, message, {}, &tMessageText::id);
    return found != language.messages.end() && found->id == message ? found->text : nullptr;
}

// The screen's fonts have the signs of Latin-1, a byte each.
std::string ForScreen(std::string_view utf8) {
    std::string text;
    for (std::size_t at = 0; at < utf8.size(); ++at) {
        const auto byte = static_cast<unsigned char>(utf8[at]);
        const bool isPair = (byte == 0xC2 || byte == 0xC3) && at + 1 < utf8.size();
        text += isPair ? static_cast<char>((byte & 3) << 6 | (utf8[++at] & 0x3F)) : utf8[at];
    }
    return text;
}

// Puts in what stands in braces. A message that names itself, directly or by another one, ends at some depth.
class cExpansion {
public:
    explicit cExpansion(const std::vector<std::string>& texts) : mTexts(texts) {}

    void Add(std::string_view text) {
        while (!text.empty()) {
            const std::size_t open = text.find('{'), close = text.find('}', open);
            mResult += text.substr(0, open);
            if (close == text.npos) {
                if (open != text.npos) mResult += text.substr(open);
                return;
            }
            AddField(text.substr(open + 1, close - open - 1));
            text.remove_prefix(close + 1);
        }
    }
    std::string Take() { return std::move(mResult); }

private:
    static constexpr int deepest = 8;

    void AddField(std::string_view field) {
        const bool isMessage = field.starts_with('M');
        if (isMessage) field.remove_prefix(1);
        int number = 0;
        std::from_chars(field.data(), field.data() + field.size(), number);
        if (isMessage) {
            if (++mDepth <= deepest) Add(getLocalText(eMessage{number}));
            --mDepth;
        } else if (number >= 1 && number <= std::ssize(mTexts)) {
            mResult += mTexts[static_cast<std::size_t>(number - 1)];
        }
    }

    const std::vector<std::string>& mTexts;
    std::string mResult;
    int mDepth = 0;
};

}  // namespace

cLanguageEntry::cLanguageEntry(const tLanguageTexts& texts) {
    Languages()[static_cast<std::size_t>(texts.language)] = texts;
}

bool isLanguageLoaded(Lang language) {
    return Find(language) != nullptr;
}

bool selectLanguage(Lang language) {
    const tLanguageTexts* texts = Find(language);
    if (!texts && language != Lang::none) return false;
    std::map<std::string, std::string, std::less<>> words;
    for (const tMenuWord& word : texts ? texts->menuWords : std::span<const tMenuWord>()) {
        words.emplace(word.english, ForScreen(word.word));
    }
    SetMenuLanguage(std::move(words));
    current = language;
    return true;
}

std::string getLocalText(eMessage message) {
    const tLanguageTexts* language = Find(current);
    if (!language) return "No active language selected.";
    for (const eMessage each : {message, eMessage::noHelp}) {
        for (const tLanguageTexts* texts : {language, Find(Lang::english)}) {
            if (const char* text = texts ? FindMessage(*texts, each) : nullptr) return ForScreen(text);
        }
    }
    return "MESSAGE NOT FOUND.";
}

std::string expandMessage(const tMessage& message) {
    if (message.id == eMessage::none) return message.texts.empty() ? std::string() : message.texts.front();
    cExpansion expansion(message.texts);
    expansion.Add(getLocalText(message.id));
    return expansion.Take();
}

}  // namespace orvista
