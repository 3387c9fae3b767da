/*
 * Splits a text at white space into words, looks up the setting that each one names and hands it
 * the value in the way its class takes it. The constructor only stores the text and notes it in
 * one shared list; names are looked up anew at each use. Setting and testing go through the same
 * code, told apart by a flag.
 */
#include "controls/setting_list.h"

#include <cstdlib>
#include <sstream>

#include "controls/action_control.h"
#include "controls/engine.h"
#include "controls/enumerated_control.h"
#include "controls/numeric_control.h"
#include "controls/text_control.h"

namespace orvista::ctrl {
namespace {

// A static inside a function, so that the list exists as soon as a static object in another file
// adds to it, whichever is constructed first.
std::vector<std::string>& Texts() {
    static std::vector<std::string> texts;
    return texts;
}

struct tWord {
    cCtrl* control;
    int mux;
    std::string value;

    explicit tWord(const std::string& word) {
        // In "digitalBitState[3]=on" the bracket is at 15 and the equals sign at 18: the name is
        // the first 15 characters, atoi reads 3 and stops at the closing bracket, and the value is
        // "on".
        const auto equals = word.find('='), bracket = word.find('[');
        control = cCtrlEngineOperator::Get().FindControl(word.substr(0, std::min(equals, bracket)));
        mux = bracket == word.npos ? currentMux : std::atoi(word.c_str() + bracket + 1);
        if (equals != word.npos) value = word.substr(equals + 1);
    }

    // False: there is no such setting or value.
    bool Use(bool sets) const {
        if (!control) return false;
        if (sets) control->Expect(quiet, mux);
        if (auto* number = dynamic_cast<cContCtrl*>(control)) {
            char* end = nullptr;
            const double parsed = std::strtod(value.c_str(), &end);
            // An empty value fails the first test, a tail as in "0.1V" the second.
            if (end == value.c_str() || *end) return false;
            if (sets) number->SetNumber(parsed, mux);
        } else if (auto* choice = dynamic_cast<cEnumBaseCtrl*>(control)) {
            const tEnumEntry* entry = FindEntry(choice->Table(), value);
            if (!entry) return false;
            if (sets) choice->SetValue(entry->value, mux);
        } else if (auto* text = dynamic_cast<cStringCtrl*>(control)) {
            if (sets) text->Set(value, mux);
        } else if (auto* action = dynamic_cast<cMntCtrl*>(control)) {
            if (sets) action->Set(mux);
        }
        return true;
    }
};

template <class Use>
void ForEachWord(const std::string& text, Use use) {
    std::istringstream words(text);
    for (std::string word; words >> word;) use(word);
}

}  // namespace

cSettingText::cSettingText(std::string text) : mText(std::move(text)) {
    Texts().push_back(mText);
}

void cSettingText::Set() const {
    // The result is dropped: an unknown word is passed over and those behind it are still set.
    ForEachWord(mText, [](const std::string& word) { tWord(word).Use(true); });
}

std::vector<std::string> cSettingText::UnknownWords() {
    std::vector<std::string> unknown;
    for (const std::string& text : Texts())
        ForEachWord(text, [&](const std::string& word) {
            if (!tWord(word).Use(false)) unknown.push_back(word);
        });
    return unknown;
}

}  // namespace orvista::ctrl
