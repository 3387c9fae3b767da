#pragma once

#include <string>
#include <string_view>

#include "runtime/hooks/happenings.h"

namespace orvista {

// Makes commands of a list of queries and its answers: ":TIM:RANG?;POS?" and "1.0E-03;0.0E+00" give
// ":TIM:RANG 1.0E-03;POS 0.0E+00". Appends them. noData or tooMuchData when there isn't one answer for each query.
Happening SettingsText(std::string_view queries, std::string_view answers, std::string& commands);

}  // namespace orvista
