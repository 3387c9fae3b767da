#pragma once

#include "controls/engine.h"
#include "remote/commands/command_row.h"
#include "remote/commands/control_bridge.h"
#include "remote/compatibility/emulated_settings.h"

// What most rows of this language are: a setting by other words, or something that is only remembered.

namespace orvista {

// A value that this language has no word for is answered as "OTHER".
void AnswerWord(RemoteCall& call, Words words, int value);

void AnswerNumber(RemoteCall& call, double value);

template <auto& setting>
Happening setByWord(RemoteCall& call) {
    return SetSetting(setting, givenNumber(call.value(0)));
}
template <auto& setting, const auto& table>
Happening byWord(RemoteCall& call) {
    if (!setting.IsPresent()) return Happening::hardwareMissing;
    ctrl::ResolveCtrlSys();
    AnswerWord(call, table, setting.Value());
    return Happening::success;
}

template <auto member>
Happening remember(RemoteCall& call) {
    auto& kept = EmulatedSettings().*member;
    using Kept = std::remove_reference_t<decltype(kept)>;
    if constexpr (std::is_same_v<Kept, std::string>) {
        constexpr std::size_t longest = 36;
        if (call.text(0).size() > longest) return Happening::dataOutOfRange;
        kept = call.text(0);
    } else if constexpr (std::is_same_v<Kept, double>) {
        kept = call.number(0);
    } else {
        kept = static_cast<Kept>(call.value(0));
    }
    return Happening::success;
}
template <auto member>
Happening remembered(RemoteCall& call) {
    const auto& kept = EmulatedSettings().*member;
    using Kept = std::remove_cvref_t<decltype(kept)>;
    if constexpr (std::is_same_v<Kept, std::string>) {
        call.answerQuoted(kept);
    } else if constexpr (std::is_same_v<Kept, double>) {
        AnswerNumber(call, kept);
    } else {
        call.answer(kept);
    }
    return Happening::success;
}

Happening answerZero(RemoteCall& call);
Happening answerOne(RemoteCall& call);
Happening answerNothing(RemoteCall& call);  // an empty line, since somebody waits for one
Happening answerUnimplemented(RemoteCall& call);

namespace rows {

template <auto& setting, const auto& table>
constexpr CommandRow choice(const char* header) {
    return {header, set(setByWord<setting>, words(table)), get(byWord<setting, table>)};
}

inline constexpr Word shownSourceWords[] = {{"CH1", 0},   {"CH2", 1},   {"CH3", 2},   {"CH4", 3},  {"MATH", 25},
                                            {"REF1", 35}, {"REF2", 36}, {"REF3", 37}, {"REF4", 38}};

}  // namespace rows

}  // namespace orvista
