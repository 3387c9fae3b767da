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
    {Lang::english, {8800, "English"}, "english", nullptr, 0, nullptr, "Eng"},
    {Lang::chineseSimplified, {8801, "Chinese (Simplified)"}, "chineseSimp", "SCHinese", 0, nullptr, "Chi(S)"},
    {Lang::chineseTraditional, {8802, "Chinese (Traditional)"}, "chineseTrad", "TCHinese", 0, nullptr, "Chi(T)"},
    {Lang::french, {8803, "French"}, "french", nullptr, 0, nullptr, "Fre"},
    {Lang::german, {8804, "German"}, "german", nullptr, 0, nullptr, "Ger"},
    {Lang::italian, {8805, "Italian"}, "italian", nullptr, 0, nullptr, "Ita"},
    {Lang::japanese, {8806, "Japanese"}, "japanese", nullptr, 0, nullptr, "Jpn"},
    {Lang::korean, {8807, "Korean"}, "korean", nullptr, 0, nullptr, "Kor"},
    {Lang::portuguese, {8808, "Portuguese"}, "portuguese", nullptr, 0, nullptr, "Por"},
    {Lang::russian, {8809, "Russian"}, "russian", nullptr, 0, nullptr, "Rus"},
    {Lang::spanish, {8810, "Spanish"}, "spanish", nullptr, 0, nullptr, "Spa"},
    {Lang::polish, {8811, "Polish"}, "polish", nullptr, 0, nullptr, "Polish"},
    {Lang::thai, {8812, "Thai"}, "thai", nullptr, 0, nullptr, "Thai"},
    {Lang::czech, {8813, "Czech"}, "czech", nullptr, 0, nullptr, "Czech"},
    {Lang::turkish, {8814, "Turkish"}, "turkish", nullptr, 0, nullptr, "Turkish"},
};
constexpr tEnumTable Values(Lang) {
    return langValues;
}

/// Which check of the string files the service menu runs.
enum class eTestMsgType { automatic, manual, print, numbersOnly };
inline constexpr tEnumEntry testMsgTypeValues[] = {
    {eTestMsgType::automatic, {8815, "Auto"}, "auto"},
    {eTestMsgType::manual, {8816, "Manual"}, "manual"},
    {eTestMsgType::print, {8817, "Print"}, "print"},
    {eTestMsgType::numbersOnly, {8818, "SID Only"}, "sidOnly"},
};
constexpr tEnumTable Values(eTestMsgType) {
    return testMsgTypeValues;
}
// clang-format on

}  // namespace orvista
