/*
 * Gives one off/on enumeration two wordings: Values yields Off and On, while a setting that wants
 * No and Yes must name yesNoValues itself.
 */
#pragma once

#include "controls/enumeration.h"
#include "controls/menu_texts/common.h"

namespace orvista {

enum class eState { off, on };
inline constexpr tEnumEntry stateValues[] = {
    {eState::off, text::off, "off", "OFF"},
    {eState::on, text::on, "on", "ON"},
};
constexpr tEnumTable Values(eState) {
    return stateValues;
}

// For settings that answer a question.
inline constexpr tEnumEntry yesNoValues[] = {
    {eState::off, text::no, "off"},
    {eState::on, text::yes, "on"},
};

}  // namespace orvista
