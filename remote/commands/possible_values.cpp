/*
 * Builds the texts that tell a program what a setting can take and why a value was refused.
 * WhyRefused picks the explanation by the kind of setting: a range, a list of words, a conflict
 * between sources or a sign that doesn't fit. Settings are named by the command that sets them,
 * which NameOf finds by searching the command tables. The functions only read the settings, and an
 * empty text means that there is nothing to tell.
 */
#include "remote/commands/possible_values.h"

#include <algorithm>
#include <cstdio>
#include <vector>

#include "controls/controls.h"
#include "controls/signal_sources.h"
#include "remote/commands/command_tables.h"
#include "remote/commands/control_bridge.h"
#include "remote/engine/keywords.h"
#include "remote/engine/possible_words.h"
#include "remote/engine/status_module.h"
#include "settings/channel/sources.h"

namespace orvista {
namespace {

using namespace ctrl;

// A form spread over several divisions takes a multiple of the setting, so its numbers wouldn't
// match the limits told here. In a family the unit comes from the form or else from the setting;
// it is checked against the size before the member is fetched, and the addresses must be the same.
bool Sets(const CommandForm& form, const cCtrl& setting) {
    if (form.divisions > 1) return false;
    if (!form.family) return form.control == &setting;
    const int unit = form.unit >= 0 ? form.unit : setting.Unit();
    return unit >= 0 && unit < form.family->Size() && &form.family->Member(unit) == &setting;
}

// Its shortest command: others are for programs of earlier days. Where all numbers set the same, none is named.
std::string NameOf(const cCtrl& setting, int mux = currentMux) {
    // Units count from 0 and headers from 1: unit 1 is written as 2. The setting's own unit goes
    // before the mux that was passed in. Where neither applies, # holds the place.
    const int unit = setting.Unit() >= 0 ? setting.Unit() : mux == currentMux ? setting.CurrentMux() : mux;
    const std::string number = setting.Unit() >= 0 || setting.IsMuxed() ? std::to_string(unit + 1) : "#";
    std::string name;
    for (const cCommandTree::Table table : MainCommands()) {
        for (const CommandRow& row : table) {
            for (const CommandForm* form : {&row.command, &row.query}) {
                if (!Sets(*form, setting)) continue;
                const std::string header = ShortHeader(row.header, form->unit < 0 ? number : "");
                // Among names of equal length the first one found stays.
                if (name.empty() || header.size() < name.size()) name = header;
            }
        }
    }
    // Replaced only after the search, so that the placeholder counted as one character in the
    // comparison of lengths.
    if (const auto at = name.find('#'); at != name.npos) name.replace(at, 1, "<n>");
    return name.empty() ? setting.Label() : name;
}

// As a program writes numbers.
std::string RangeOf(const cContCtrl& setting, int mux) {
    const Limits& limits = setting.GetLimits(mux);
    // Large enough: %.7g writes 14 characters at most, as in -1.234567e+308, so the longer form
    // needs 7 + 14 + 4 + 14 = 39.
    char numbers[64];
    if (limits.min == limits.max)
        std::snprintf(numbers, sizeof numbers, "can only be %.7g", limits.min);
    else
        std::snprintf(numbers, sizeof numbers, "can be %.7g to %.7g", limits.min, limits.max);
    std::string unit = FormatUnitsText(setting.Format(), eUnitSpelling::plainSymbol);
    // A unit per division ends with a bare slash. Limits of 0.001 and 5 with V/ become "can be
    // 0.001 to 5 V/div".
    if (unit.ends_with('/')) unit += "div";
    return numbers + (unit.empty() || unit.starts_with(' ') ? unit : " " + unit);
}

std::string WordsOf(const cEnumBaseCtrl& setting, int mux) {
    cPossibleWords words;
    for (const tEnumEntry& entry : setting.Table()) {
        if (entry.IsValue() && setting.AllowedSet(mux).IsMember(entry.value)) words.Add(ShortForm(KeywordOf(entry)));
    }
    return words.Text();
}

std::string WordOf(const cEnumBaseCtrl& setting, int value) {
    const tEnumEntry* const entry = FindEntry(setting.Table(), value);
    return entry ? ShortForm(KeywordOf(*entry)) : std::string();
}

bool IsSource(const cEnumBaseCtrl& setting) {
    // Compares the address of the table, not its contents.
    return setting.Table().data() == TableOf<eChanId>().data();
}

// The choices that the setting follows.
std::vector<const cEnumBaseCtrl*> ChoicesBehind(const cCtrl& setting) {
    std::vector<const cEnumBaseCtrl*> choices;
    for (const cCtrl* parent : setting.Parents()) {
        // The kind has to be tested first, as the static_cast doesn't check it.
        if (parent->Kind() == eKind::enumerated) choices.push_back(static_cast<const cEnumBaseCtrl*>(parent));
    }
    return choices;
}

// One signal can't be two lines of a bus, and some settings only take signals that are shown.
std::string WhyNotSource(const cEnumBaseCtrl& setting, int source) {
    const std::string name = WordOf(setting, source);
    if (name.empty()) return {};
    for (const cEnumBaseCtrl* other : ChoicesBehind(setting)) {
        // A line beside is another source setting of the same group. The first parent that
        // explains the refusal wins; if none does, the empty text makes WhyRefused list the
        // possible values.
        const bool isLineBeside = IsSource(*other) && other->GroupId() == setting.GroupId();
        if (isLineBeside && other->Value() == source) return name + " is already " + NameOf(*other);
        if (other == SwitchOf(eChanId(source)) && !IsSourceOn(eChanId(source))) return name + " is off";
    }
    return {};
}

// Of several choices that a setting follows, the one that isn't as usual.
const cEnumBaseCtrl* Condition(const cCtrl& setting) {
    const std::vector<const cEnumBaseCtrl*> choices = ChoicesBehind(setting);
    const auto isUnusual = [](const cEnumBaseCtrl* choice) { return choice->Value() != choice->InitialValue(); };
    // A single choice is named even when it is as usual. Of several, one is named only if it alone
    // differs from its initial value; with none or two unusual ones the cause would be a guess.
    if (choices.size() == 1) return choices[0];
    return std::ranges::count_if(choices, isUnusual) == 1 ? *std::ranges::find_if(choices, isUnusual) : nullptr;
}

// The first one of the wanted text that it doesn't take: as it stands there, also when it has several bytes.
std::string RefusedSign(const cStringCtrl& setting) {
    const std::string& wanted = setting.Requested();
    const auto refused = std::ranges::find_if(wanted, [&](char c) { return !setting.Fitting(c); });
    if (refused == wanted.end()) return {};
    // Where char is signed, the bytes of a longer UTF-8 sign are negative and must not pass for
    // control characters.
    if (*refused >= 0 && *refused < ' ') return "control characters";
    // Bytes of the form 10xxxxxx continue a sign in UTF-8. With µ, the bytes C2 B5, the search
    // skips B5, so both bytes are returned together.
    const auto next = std::find_if(refused + 1, wanted.end(), [](char c) { return (c & 0xC0) != 0x80; });
    return {refused, next};
}

std::string TextsOf(const cStringCtrl& setting) {
    constexpr std::size_t shortList = 20;
    if (!setting.Length()) return {};
    // A sign that was refused explains more than the length, so it goes first. Sets of more than
    // 20 characters aren't listed.
    if (const std::string sign = RefusedSign(setting); !sign.empty()) return NameOf(setting) + " can't have " + sign;
    const std::string allowed = setting.Characters() ? setting.Characters() : "";
    return NameOf(setting) + " can have " + std::to_string(setting.Length()) + " characters" +
           (allowed.empty() || allowed.size() > shortList ? "" : " of " + allowed);
}

}  // namespace

// Text settings give an empty result, as do lists without a word.
std::string PossibleValues(const cCtrl& setting, int mux) {
    std::string values;
    if (setting.Kind() == eKind::numeric) values = RangeOf(static_cast<const cContCtrl&>(setting), mux);
    if (setting.Kind() == eKind::enumerated) values = WordsOf(static_cast<const cEnumBaseCtrl&>(setting), mux);
    return values.empty() ? values : NameOf(setting, mux) + " " + values;
}

std::string WhyRefused(const cEnumBaseCtrl& setting, int value) {
    const std::string values = PossibleValues(setting);
    if (IsSource(setting)) {
        const std::string why = WhyNotSource(setting, value);
        return why.empty() ? values : why;
    }
    const cEnumBaseCtrl* const condition = Condition(setting);
    const std::string now = condition ? WordOf(*condition, condition->Value()) : std::string();
    if (now.empty()) return values;
    const std::string both = values + " with " + NameOf(*condition) + " " + now;
    // A text too long for the status module loses its condition, not its values.
    return both.size() <= cStatusModule::maxNoteLength ? both : values;
}

std::string WhyRefused(const cCtrl& setting) {
    if (setting.Kind() == eKind::text) return TextsOf(static_cast<const cStringCtrl&>(setting));
    if (setting.Kind() != eKind::enumerated) return PossibleValues(setting);
    const auto& choice = static_cast<const cEnumBaseCtrl&>(setting);
    // The value that was asked for, since the setting itself may still hold another one.
    return WhyRefused(choice, choice.RequestedValue());
}

}  // namespace orvista
