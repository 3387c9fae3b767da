/*
 * Turns message numbers into texts in the current language. Entry objects register tables for a
 * language, SelectLanguage makes one current, and lookups try its table before the English rows of
 * AllMessages. ExpandMessage and EnglishText pass the text through cExpansion, which fills in the
 * fields and comes back to GetLocalText for messages named inside. The language records and
 * `current` are shared state.
 */
#include "ui/messages/message_catalogue.h"

#include <algorithm>
#include <array>
#include <atomic>
#include <charconv>
#include <map>
#include <utility>

#include "controls/menu_texts.h"
#include "runtime/run_settings.h"
#include "runtime/text_utilities.h"
#include "ui/messages/help_texts.h"

namespace orvista {
namespace {

constexpr int languages = 16;

struct tLanguage {
    bool isLoaded = false;
    std::span<const tMessageText> messages{};
    std::span<const tMenuWord> menuWords{};
    std::span<const tHelpText> helpTexts{};
};
// A local static is made at the first call, so entry objects can register during static
// initialisation whatever the order of files. at() throws from 16 on, so every value passed,
// Lang::none included, must lie below.
tLanguage& Language(Lang language) {
    static std::array<tLanguage, languages> all = [] {
        std::array<tLanguage, languages> none;
        none[static_cast<std::size_t>(Lang::english)].isLoaded = true;
        return none;
    }();
    return all.at(static_cast<std::size_t>(language));
}
std::atomic<Lang> current = Lang::english;

// Needs rows in ascending order. A missing number ends at its successor or at the end, and the id
// test turns both into null. The pointer leads to the row itself and stays good after a span
// passed as a temporary is gone.
template <class Rows>
auto Find(const Rows& rows, eMessage message) {
    const auto found = std::ranges::lower_bound(rows, message, {}, [](const auto& row) { return row.id; });
    return found != rows.end() && found->id == message ? &*found : nullptr;
}

const char* TextOf(eMessage message) {
    if (const tMessageText* text = Find(Language(current).messages, message)) return text->text;
    const tMessageRow* row = Find(AllMessages(), message);
    return row ? row->text : nullptr;
}

// Puts in what stands in braces. A message that names itself, directly or by another one, ends at some depth.
class cExpansion {
public:
    explicit cExpansion(const std::vector<std::string>& texts) : mTexts(texts) {}

    void Add(std::string_view text) {
        while (!text.empty()) {
            // Without '{' the second search starts at npos and finds nothing either, so one test
            // of `close` covers plain text and an unclosed field.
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
            // Nested messages share mDepth and mResult. One that names itself is put in at most
            // eight levels deep; the ninth call adds nothing.
            if (++mDepth <= deepest) Add(GetLocalText(eMessage{number}));
            --mDepth;
        } else if (number >= 1 && number <= std::ssize(mTexts)) {
            // Texts go in as they are: braces inside them aren't expanded.
            mResult += mTexts[static_cast<std::size_t>(number - 1)];
        }
    }

    const std::vector<std::string>& mTexts;
    std::string mResult;
    int mDepth = 0;
};

}  // namespace

cLanguageEntry::cLanguageEntry(const tLanguageTexts& texts) {
    tLanguage& language = Language(texts.language);
    language.isLoaded = true;
    // Only views are kept, so the registered arrays must outlive their use here.
    language.messages = texts.messages;
    language.menuWords = texts.menuWords;
}

cHelpEntry::cHelpEntry(Lang language, std::span<const tHelpText> texts) {
    Language(language).helpTexts = texts;
}

bool IsLanguageLoaded(Lang language) {
    return Language(language).isLoaded;
}

bool SelectLanguage(Lang language) {
    if (!IsLanguageLoaded(language) && language != Lang::none) return false;
    std::map<std::string, std::string, std::less<>> words;
    if (!RunSettings().builtInTexts)
        for (const tMenuWord& word : Language(language).menuWords) words.emplace(word.english, ForScreen(word.word));
    SetMenuLanguage(std::move(words));
    current = language;
    return true;
}

std::string GetLocalText(eMessage message) {
    if (current == Lang::none) return "No active language selected.";
    const char* text = TextOf(message);
    // noHelp itself needs a row in AllMessages, as this second result isn't tested.
    return ForScreen(text ? text : TextOf(eMessage::noHelp));
}

Happening ErrorOf(eMessage message) {
    const tMessageRow* row = Find(AllMessages(), message);
    return row ? row->error : Happening::success;
}

std::string EnglishText(const tMessage& message) {
    const tMessageRow* row = Find(AllMessages(), message.id);
    // Fields with M would bring in the current language by GetLocalText, so such a message yields
    // no English text.
    if (!row || std::string_view(row->text).find("{M") != std::string_view::npos) return {};
    cExpansion expansion(message.texts);
    expansion.Add(row->text);
    std::string text = expansion.Take();
    // Without a line break find gives npos, and the size keeps the text whole.
    text.resize(std::min(text.find('\n'), text.size()));
    return text.find_first_of("\t\"") == text.npos ? text : std::string();
}

std::span<const tHelpText> HelpTexts(Lang language) {
    return Language(language).helpTexts;
}

std::string FindHelpText(const tHelpKey& of) {
    for (const Lang language : {current.load(), Lang::english}) {
        const auto texts = HelpTexts(language);
        const auto found = std::ranges::find(texts, of, &tHelpText::of);
        if (found != texts.end()) return found->text;
    }
    return {};
}

std::string GetHelpText(const tHelpKey& of) {
    return ForScreen(FindHelpText(of));
}

std::string ExpandMessage(const tMessage& message) {
    if (message.id == eMessage::none) return message.texts.empty() ? std::string() : ForScreen(message.texts.front());
    cExpansion expansion(message.texts);
    expansion.Add(GetLocalText(message.id));
    return expansion.Take();
}

}  // namespace orvista
