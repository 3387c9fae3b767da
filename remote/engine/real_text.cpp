#include "remote/engine/real_text.h"

#include <cmath>
#include <cstdio>
#include <cstdlib>

namespace orvista {
namespace {

constexpr int digits = 9;
constexpr double smallest = 1e-308;

}  // namespace

eRealClass ClassifyReal(double value) {
    if (std::isnan(value) || (value >= 9.9099e37 && value <= 9.9101e37)) return eRealClass::notANumber;
    if (value >= 9.9e37) return eRealClass::infinite;
    return value <= -9.9e37 ? eRealClass::negativeInfinite : eRealClass::finite;
}

void RealToText(std::string& text, double value, int significant) {
    switch (ClassifyReal(value)) {
        case eRealClass::infinite:
            text += "9.9E37";
            return;
        case eRealClass::negativeInfinite:
            text += "-9.9E37";
            return;
        case eRealClass::notANumber:
            text += "9.91E37";
            return;
        default:
            break;
    }
    if (std::fabs(value) < smallest) {
        text += "+0.0E+000";
        return;
    }
    char number[40];
    const int fraction = std::min(significant, digits) - 1;
    std::snprintf(number, sizeof number, "%+.*E", fraction, value);
    const int mantissaLength = 3 + fraction;  // sign, digit, point
    text.append(number, mantissaLength).append(digits - 1 - fraction, '0');
    std::snprintf(number, sizeof number, "E%+04d", std::atoi(number + mantissaLength + 1));
    text += number;
}

}  // namespace orvista
