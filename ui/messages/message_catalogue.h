#pragma once

// What the instrument tells its user in sentences: notes, questions, help. Each language
// has a file with its texts. UTF-8, with
//     {1} {2} ...   the texts that come with the message
//     {M380}        another message
//     \n \t         new line, next tab stop

#include <span>
#include <string>

#include "runtime/hooks/hooks.h"
#include "settings/system/languages.h"

namespace orvista {

struct tMessageText {
    eMessage id;
    const char* text;
};

struct tMenuWord {
    const char *english, *word;
};

// A language as its file registers it. English is complete; what another one lacks is shown in English.
struct tLanguageTexts {
    Lang language;
    std::span<const tMessageText> messages;  // by rising numbers
    std::span<const tMenuWord> menuWords;    // of menus, softkeys and readouts
};
class cLanguageEntry {
public:
    explicit cLanguageEntry(const tLanguageTexts& texts);
};

bool isLanguageLoaded(Lang language);
// False, and nothing changed, for a language that isn't there; none is always accepted. Menu texts follow.
bool selectLanguage(Lang language);

// Never empty: a message that doesn't exist says that there is no help for it.
std::string getLocalText(eMessage message);
// The whole text, ready for the screen's fonts. Without a name the first text is the message.
std::string expandMessage(const tMessage& message);

}  // namespace orvista
