#pragma once

#include <string>

namespace orvista {

// What remote programs know of a real number: beside infinity and NaN these are the values that stand for them.
enum class eRealClass { finite, infinite, negativeInfinite, notANumber };
eRealClass ClassifyReal(double value);

// Appends the number with nine digits, +1.50000000E+000, of which the first `significant` are real ones. Infinity and
// NaN become the numbers that stand for them.
void RealToText(std::string& text, double value, int significant);

}  // namespace orvista
