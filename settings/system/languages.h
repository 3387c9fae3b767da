/*
 * Pairs two enumerations, the languages and the checks of the string files, with tables of their
 * texts. An overload of Values leads from each enumeration to its table; the argument serves by
 * its type alone, and its value is ignored.
 */
#pragma once

#include "controls/enumeration.h"
#include "controls/menu_texts/common.h"

namespace orvista {

// clang-format off
// Languages of the screen's texts, numbered as their string files.
enum class Lang { none, english, german, french, spanish, italian, chineseSimplified, japanese, korean,
    // The count goes on from korean, which is 8: chineseTraditional is 9 and turkish 15. A
    // language inserted further up would shift all behind it away from the numbers of their string
    // files, so a new one belongs at the end.
    chineseTraditional, portuguese, russian, polish, thai, czech, turkish };
// The entries don't follow the order of the numbers: german is 2 but stands sixth. An entry has to
// be found by its value, not by its place.
inline constexpr tEnumEntry langValues[] = {
    {Lang::none, text::none, "none"},
    {Lang::english, "English", "english", nullptr, nullptr, "Eng"},
    {Lang::chineseSimplified, "Chinese (Simplified)", "chineseSimp", "SCHinese", nullptr, "Chi(S)"},
    {Lang::chineseTraditional, "Chinese (Traditional)", "chineseTrad", "TCHinese", nullptr, "Chi(T)"},
    {Lang::french, "French", "french", nullptr, nullptr, "Fre"},
    {Lang::german, "German", "german", nullptr, nullptr, "Ger"},
    {Lang::italian, "Italian", "italian", nullptr, nullptr, "Ita"},
    {Lang::japanese, "Japanese", "japanese", nullptr, nullptr, "Jpn"},
    {Lang::korean, "Korean", "korean", nullptr, nullptr, "Kor"},
    {Lang::portuguese, "Portuguese", "portuguese", nullptr, nullptr, "Por"},
    {Lang::russian, "Russian", "russian", nullptr, nullptr, "Rus"},
    {Lang::spanish, "Spanish", "spanish", nullptr, nullptr, "Spa"},
    {Lang::polish, "Polish", "polish", nullptr, nullptr, "Polish"},
    {Lang::thai, "Thai", "thai", nullptr, nullptr, "Thai"},
    {Lang::czech, "Czech", "czech", nullptr, nullptr, "Czech"},
    {Lang::turkish, "Turkish", "turkish", nullptr, nullptr, "Turkish"},
};
constexpr tEnumTable Values(Lang) {
    return langValues;
}

// Which check of the string files the service menu runs.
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
