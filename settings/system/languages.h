#pragma once

#include "controls/enumeration.h"
#include "controls/menu_texts/common.h"

namespace orvista {

// clang-format off
/// Languages of the screen's texts, numbered as their string files.
enum class Lang { none, english, german, french, spanish, italian, chineseSimplified, japanese, korean,
    chineseTraditional, portuguese, russian, polish, thai, czech, turkish };
inline constexpr tEnumEntry langValues[] = {
    {Lang::none, text::none, "none"},
    {Lang::english, "English", "english", nullptr, 0, nullptr, "Eng"},
    {Lang::chineseSimplified, "Chinese (Simplified)", "chineseSimp", "SCHinese", 0, nullptr, "Chi(S)"},
    {Lang::chineseTraditional, "Chinese (Traditional)", "chineseTrad", "TCHinese", 0, nullptr, "Chi(T)"},
    {Lang::french, "French", "french", nullptr, 0, nullptr, "Fre"},
    {Lang::german, "German", "german", nullptr, 0, nullptr, "Ger"},
    {Lang::italian, "Italian", "italian", nullptr, 0, nullptr, "Ita"},
    {Lang::japanese, "Japanese", "japanese", nullptr, 0, nullptr, "Jpn"},
    {Lang::korean, "Korean", "korean", nullptr, 0, nullptr, "Kor"},
    {Lang::portuguese, "Portuguese", "portuguese", nullptr, 0, nullptr, "Por"},
    {Lang::russian, "Russian", "russian", nullptr, 0, nullptr, "Rus"},
    {Lang::spanish, "Spanish", "spanish", nullptr, 0, nullptr, "Spa"},
    {Lang::polish, "Polish", "polish", nullptr, 0, nullptr, "Polish"},
    {Lang::thai, "Thai", "thai", nullptr, 0, nullptr, "Thai"},
    {Lang::czech, "Czech", "czech", nullptr, 0, nullptr, "Czech"},
    {Lang::turkish, "Turkish", "turkish", nullptr, 0, nullptr, "Turkish"},
};
constexpr tEnumTable Values(Lang) {
    return langValues;
}

/// Which check of the string files the service menu runs.
enum class eTestMsgType { automatic, manual, print, numbersOnly };
inline constexpr tEnumEntry testMsgTypeValues[] = {
    {eTestMsgType::automatic, "Auto", "auto"},
    {eTestMsgType::manual, "Manual", "manual"},
    {eTestMsgType::print, "Print", "print"},
    {eTestMsgType::numbersOnly, "SID Only", "sidOnly"},
};
constexpr tEnumTable Values(eTestMsgType) {
    return testMsgTypeValues;
}
// clang-format on

}  // namespace orvista
