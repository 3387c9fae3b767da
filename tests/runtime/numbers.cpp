#include <doctest/doctest.h>

#include <cfloat>
#include <cmath>

#include "runtime/number_rounding.h"
#include "runtime/number_text.h"
#include "runtime/polynomial_fit.h"

using namespace orvista;

TEST_CASE("Values round to resolution and digits, and to the nearest double") {
    CHECK(RoundToResolution(1.23456, 0.001, 3) == 1.23);
    CHECK(RoundToResolution(1.23456, 0.001) == 1.235);
    CHECK(RoundToResolution(0.30000000000000004, 0.1) == 0.3);
    CHECK(RoundToResolution(-7.5e-9, 5e-12, 4) == -7.5e-9);
    CHECK(RoundToResolution(9.996, 0.001, 3) == 10.0);
    CHECK(DecadeExponentOf(0) == -306);
    CHECK(DecadeExponentOf(999) == 2);
    for (int exponent = -300; exponent <= 300; ++exponent) {
        REQUIRE(DecadeExponentOf(Pow10(exponent)) == exponent);
        REQUIRE(DecadeExponentOf(std::nextafter(Pow10(exponent), 0)) == exponent - 1);
    }
}

TEST_CASE("A knob steps through decades and comes back") {
    CHECK(StepValue(1.0, 0.001, 1, 3, false) == 0.999);
    CHECK(StepValue(1.02, 0.001, 4, 3, false) == 0.998);
    CHECK(StepValue(1.5, 0.1, 3, 3, false) == 1.2);
    double value = 0.5;
    for (int turn = 0; turn < 700; ++turn) value = StepValue(value, 1e-6, 1, 3, true);
    CHECK(value == 3.0);  // 500 steps of 0.001, then 200 of 0.01
    for (int turn = 0; turn < 700; ++turn) value = StepValue(value, 1e-6, 1, 3, false);
    CHECK(value == 0.5);
    CHECK(NearestTableStepOfDouble(0.0021) == 0.002);
    CHECK(TableStep(0) == 1e11);
    CHECK(TableStep(200) == 1e-15);
    CHECK(TableStep(TableStepAtOrAbove(0.00201)) == 0.005);
}

TEST_CASE("Numbers read as on the screen, in files and in answers") {
    const struct {
        double value, resolution;
        int digits;
        unsigned form;
        tUnit unit;
        const char* text;
    } cases[] = {
        {1e6, 1, 3, readoutText, eBaseUnits::hertz, "1.00MHz"},
        {0.5, 1e-3, 3, readoutText, units::voltsPerDivision, "500mV/"},
        {100e-6, 5e-12, 4, readoutText, units::secondsPerDivision, "100.0us/"},
        {999.96e-9, 0, 3, readoutText, eBaseUnits::second, "1.00us"},
        {0, 1e-3, 4, readoutText, eBaseUnits::second, "0.0s"},
        {-0.25, 0.25, 3, readoutText, eBaseUnits::volt, "-250mV"},
        {50, 1, 3, readoutText, eBaseUnits::percent, "50%"},
        {1234567, 1, 6, readoutText, {}, "1.23457M"},
        {50, 0, 3, summaryText, eBaseUnits::ohm, "50.0Ohm"},
        {10, 0, 3, readoutNumber, eBaseUnits::ratio, "10.0"},
        {1e4, 0, 0, realSettingText, {}, "+1.0E+04"},
        {1e-3, 1e-12, 4, realSettingText, {}, "+1.0E-03"},
        {0, 1e-12, 4, realSettingText, {}, "+0.0E+00"},
        {-123456, 0, 5, resultText, {}, "-123.46E+03"},
        {1e4, 0, 0, resultText, {}, "+10.0E+03"},
        {123456, 1, 3, integerText, {}, "123456"},
        {NAN, 0, 0, resultText, {}, "NaN"},
        {-DBL_MAX, 0, 0, resultText, {}, "-INF"},
        {3232235777.0, 0, 0, formAddress, {}, "192.168.1.1"},
    };
    for (const auto& c : cases) CHECK(FormatNumber(c.value, c.resolution, c.digits, c.form, c.unit) == c.text);

    std::string field = "11111111";
    ConvertDigits("0x1$", field);
    CHECK(field == "00011111");
    CHECK(ParseRadixString("101XXXX01X1") == "0x5X$");
    CHECK(FormatGroupedInteger(1234567) == "1,234,567");
}

TEST_CASE("Units multiply and print") {
    const tUnit volt = eBaseUnits::volt, second = eBaseUnits::second;
    CHECK(MultiplyUnits(volt, volt) == units::voltsSquared);
    CHECK(MultiplyUnits(units::voltsPerSecond, second) == volt);
    CHECK(MultiplyUnits(second, units::voltsPerSecond) == volt);
    CHECK(MultiplyUnits(volt, {}) == volt);
    CHECK(MultiplyUnits(units::voltsPerSecond, eBaseUnits::ampere) == tUnit(eBaseUnits::unknown));
    CHECK(FormatUnitsText(units::voltsSquared, eUnitSpelling::plainSymbol) == "V^2");
    CHECK(FormatUnitsText(tUnit(eBaseUnits::second, -1, eBaseUnits::constant, 0)) == "1/s");
    CHECK(FormatUnitsText(units::voltsPerDivision, eUnitSpelling::plainName) == "Volt/division");
}

TEST_CASE("A polynomial goes through its points") {
    cPolyFit fit;
    double c[7] = {};
    for (double x : {0.0, 1.0, 2.0, 3.0}) fit.AddPoint(x, 1 + 2 * x - 0.5 * x * x);
    REQUIRE(fit.Fit(2, c));
    CHECK(c[0] == doctest::Approx(1));
    CHECK(c[1] == doctest::Approx(2));
    CHECK(c[2] == doctest::Approx(-0.5));
    CHECK_FALSE(fit.Fit(7, c));
}
