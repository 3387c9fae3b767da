#pragma once

// What the instrument tells its user in sentences. english.cpp has all messages, a row each; other languages have a
// file with their texts, and what one lacks appears in English. UTF-8, with
//     {1} {2} ...   the texts that come with the message
//     {M380}        another message
//     \n \t         new line, next tab stop

#include <algorithm>
#include <span>
#include <string>
#include <string_view>

#include "runtime/hooks/happenings.h"
#include "runtime/hooks/hooks.h"
#include "settings/system/languages.h"

namespace orvista {

struct tMessageRow {
    eMessage id;
    Happening error;  // what a program learns whose command brings this message; `note`: nothing has failed
    const char* text;
};
constexpr Happening note = Happening::success;
std::span<const tMessageRow> AllMessages();

struct tMessageText {
    eMessage id;
    const char* text;
};

// Texts are found by halving: they stand in the order of the messages' numbers, each once.
constexpr bool AreInOrder(const auto& rows) {
    return std::ranges::adjacent_find(rows, [](const auto& a, const auto& b) { return a.id >= b.id; }) ==
           std::ranges::end(rows);
}

struct tMenuWord {
    const char *english, *word;
};

// A language as its file registers it.
struct tLanguageTexts {
    Lang language;
    std::span<const tMessageText> messages;
    std::span<const tMenuWord> menuWords;  // of menus, softkeys and readouts
};
class cLanguageEntry {
public:
    explicit cLanguageEntry(const tLanguageTexts& texts);
};

bool IsLanguageLoaded(Lang language);
// False, and nothing changed, for a language that isn't there; none is always accepted. Menu texts follow.
bool SelectLanguage(Lang language);

// Never empty: a message that doesn't exist says that there is no help for it.
std::string GetLocalText(eMessage message);
// The whole text, ready for the screen's fonts. Without a name the first text is the message.
std::string ExpandMessage(const tMessage& message);
// What a program learns of it; success: nothing.
Happening ErrorOf(eMessage message);
// ... and its first line, where that is plain text.
std::string EnglishText(const tMessage& message);

}  // namespace orvista
