/*
 * Handlers here are templates over a control or a member of tEmulatedSettings, so a constexpr
 * table can name a ready function for each row. SetByWord and ByWord work on a real control
 * through a word table, while Remember and Remembered use the shared object from EmulatedSettings
 * and leave the instrument alone.
 */
#pragma once

#include "remote/commands/command_row.h"
#include "remote/commands/control_bridge.h"
#include "remote/compatibility/emulated_settings.h"

// What most rows of this language are: a setting by other words, or something that is only remembered.

namespace orvista {

// A value that this language has no word for is answered as "OTHER".
void AnswerWord(RemoteCall& call, Words words, int value);

void AnswerNumber(RemoteCall& call, double value);

template <auto& setting>
Happening SetByWord(RemoteCall& call) {
    // The parser has already turned the word into its table number, which SetSetting takes like
    // any other number.
    return SetSetting(setting, GivenNumber(call.Value(0)));
}
template <auto& setting, const auto& table>
Happening ByWord(RemoteCall& call) {
    // A control this instrument lacks has no value to look up.
    if (!setting.IsPresent()) return Happening::hardwareMissing;
    AnswerWord(call, table, setting.Value());
    return Happening::success;
}

template <auto member>
Happening Remember(RemoteCall& call) {
    // The member's type decides which part of the call is read below: text, number or keyword
    // value.
    auto& kept = EmulatedSettings().*member;
    using Kept = std::remove_reference_t<decltype(kept)>;
    if constexpr (std::is_same_v<Kept, std::string>) {
        constexpr std::size_t longest = 36;
        // 36 characters are accepted; 37 are refused and the old text stays.
        if (call.Text(0).size() > longest) return Happening::dataOutOfRange;
        kept = call.Text(0);
    } else if constexpr (std::is_same_v<Kept, double>) {
        kept = call.Number(0);
    } else {
        kept = static_cast<Kept>(call.Value(0));
    }
    return Happening::success;
}
template <auto member>
Happening Remembered(RemoteCall& call) {
    const auto& kept = EmulatedSettings().*member;
    using Kept = std::remove_cvref_t<decltype(kept)>;
    if constexpr (std::is_same_v<Kept, std::string>) {
        call.AnswerQuoted(kept);
    } else if constexpr (std::is_same_v<Kept, double>) {
        AnswerNumber(call, kept);
    } else {
        call.Answer(kept);
    }
    return Happening::success;
}

Happening AnswerZero(RemoteCall& call);
Happening AnswerOne(RemoteCall& call);
Happening AnswerNothing(RemoteCall& call);  // an empty line, since somebody waits for one
Happening AnswerUnimplemented(RemoteCall& call);

namespace rows {

template <auto& setting, const auto& table>
constexpr CommandRow Choice(const char* header) {
    // One table serves both directions, so a program can send back the word it was given.
    return {header, Set(SetByWord<setting>, OneOf(table)), Get(ByWord<setting, table>)};
}

inline constexpr Word shownSourceWords[] = {{"CH1", 0},   {"CH2", 1},   {"CH3", 2},   {"CH4", 3},  {"MATH", 25},
                                            {"REF1", 35}, {"REF2", 36}, {"REF3", 37}, {"REF4", 38}};

}  // namespace rows

}  // namespace orvista
