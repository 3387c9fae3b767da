#include "runtime/number_rounding.h"

#include <algorithm>
#include <array>
#include <cfloat>
#include <charconv>
#include <cmath>
#include <string>

namespace orvista {

namespace {

constexpr int lowestExponent = -323;
constexpr int highestExponent = 308;

std::array<double, highestExponent - lowestExponent + 1> MakePowers() {
    std::array<double, highestExponent - lowestExponent + 1> powers{};
    for (int exponent = lowestExponent; exponent <= highestExponent; ++exponent) {
        const std::string text = "1e" + std::to_string(exponent);
        std::from_chars(text.data(), text.data() + text.size(), powers[exponent - lowestExponent]);
    }
    return powers;
}

// log10 alone may miss an exact power of ten by one.
int FloorExponent(double magnitude) {
    int exponent = static_cast<int>(std::floor(std::log10(magnitude)));
    if (Pow10(exponent + 1) <= magnitude) ++exponent;
    if (Pow10(exponent) > magnitude) --exponent;
    return exponent;
}

double Magnitude(double x) {
    return std::isnan(x) ? DBL_MAX : std::clamp(std::fabs(x), 100 * DBL_MIN, DBL_MAX);
}

// A product with a decimal fraction such as 0.1 is rarely the nearest double; the quotient by its reciprocal is.
double Multiple(double count, double resolution) {
    const double reciprocal = std::round(1 / resolution);
    const bool exact = reciprocal > 1 && reciprocal < 1e15 && std::fabs(reciprocal * resolution - 1) < 1e-14;
    return exact ? count / reciprocal : count * resolution;
}

double StepAt(double x, double resolution, int digits) {
    return std::max(Pow10(DecadeExponentOf(x) + 1 - digits), resolution);
}

}  // namespace

double Pow10(int exponent) {
    static const auto powers = MakePowers();
    if (exponent < lowestExponent) return 0;
    return exponent > highestExponent ? HUGE_VAL : powers[exponent - lowestExponent];
}

int DecadeExponentOf(double x) {
    return FloorExponent(Magnitude(x));
}

int DecadeFloor(double x, double& power) {
    const int exponent = DecadeExponentOf(x);
    power = Pow10(exponent);
    return exponent;
}

double RoundToResolution(double x, double resolution, int digits) {
    if (!std::isfinite(x)) return x;
    if (digits > 0) resolution = StepAt(x, resolution, digits);
    if (!(resolution > 0)) return x;
    // A little more than a half, so that values a hair below a half step round up.
    const double count = std::floor(x / resolution + 0.5001);
    return std::fabs(count) < 1e15 ? Multiple(count, resolution) : x;
}

float RoundToResolution(float x, float resolution, int digits) {
    return static_cast<float>(RoundToResolution(static_cast<double>(x), static_cast<double>(resolution), digits));
}

double StepValue(double x, double resolution, int steps, int digits, bool up) {
    if (steps <= 0 || digits <= 0) return RoundToResolution(x, resolution, digits);
    double step = StepAt(x, resolution, digits);
    if (up || step <= resolution) return RoundToResolution(x + (up ? steps : -steps) * step, resolution, digits);

    for (int left = steps; left > 0; --left) {
        const double next = RoundToResolution(x - step, step);
        if (StepAt(next, 0, digits) < step) {  // into the lower decade, where the steps are finer
            step = std::max(step / 10, resolution);
            return RoundToResolution(x - left * step, resolution, digits);
        }
        x = next;
    }
    return RoundToResolution(x, resolution, digits);
}

double TableStep(int index) {
    constexpr int highest = 11;
    index = std::clamp(index, 0, stepTableSize - 1);
    constexpr int mantissas[] = {1, 5, 2};
    const int decade = highest - (index + 2) / 3;
    return decade >= 0 ? mantissas[index % 3] * Pow10(decade) : mantissas[index % 3] / Pow10(-decade);
}

int NearestTableStep(double value) {
    int nearest = 0;
    for (int index = 1; index < stepTableSize; ++index) {
        if (std::fabs(TableStep(index) - value) < std::fabs(TableStep(nearest) - value)) nearest = index;
    }
    return nearest;
}

double NearestTableStepOfDouble(double value) {
    return TableStep(NearestTableStep(value));
}

int TableStepAtOrAbove(double value) {
    for (int index = stepTableSize - 1; index > 0; --index) {
        if (TableStep(index) >= value * (1 - 1e-11)) return index;
    }
    return 0;
}

}  // namespace orvista
