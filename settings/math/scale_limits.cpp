/*
 * Derives from a function's operator and sources the unit of its result and the limits of its
 * scale and offset. ScalesOf first reduces both sources to what their own settings show: range,
 * middle, reach, steps and unit. From these follow the unit, then the scale limits, and last the
 * offset limits, which build on the scale. If function 2 is a source, its own ScalesOf result
 * describes it, so the calculation nests. Nothing is cached: each call reads the controls as they
 * stand.
 */
#include "settings/math/scale_limits.h"

#include <algorithm>
#include <cmath>

#include "analysis/core/measurement_dispatch.h"
#include "runtime/number_rounding.h"
#include "settings/channel/channel_controls.h"
#include "settings/math/math_controls.h"
#include "settings/timebase/timebase_controls.h"

namespace orvista::ctrl {

namespace {

using enum eFiltType;

constexpr int divisions = 8;
constexpr Limits widest{1e-15, 1e15, 1e-15, 1e-15};

// Low is expected not to exceed high. Largest is the greatest magnitude, so -3 to 2 gives 3.
struct tSpan {
    double low, high;

    double Width() const { return high - low; }
    double Largest() const { return std::max(std::abs(low), std::abs(high)); }
};
tSpan Around(double middle, double width) {
    return {middle - width / 2, middle + width / 2};
}

// A source, as its own settings show it.
struct tShownSource {
    double range = divisions;  // of the screen
    double middle = 0;
    tSpan reach{-4, 4};  // all that its samples can tell
    // Zero means that the source has no steps of its own, so it never coarsens the limits in
    // WithStepsOf.
    double resolution = 0, step = 0;
    tUnit unit;
    bool hasFiftyOhm = false;

    tSpan Screen() const { return Around(middle, range); }
};

// For function 2 this calls ScalesOf(1), which looks at that function's sources in turn: function
// 2 must not be among them, or the calls would never end.
tShownSource ShownSource(eChanId source) {
    if (source == eChanId::f2) {
        const tFunctionScales scales = ScalesOf(1);
        const auto hasFiftyOhm = [](eChanId channel) {
            return kAnalogSources.IsMember(channel) && chanImpedance[IndexInKind(channel)] == eImpedance::fiftyOhm;
        };
        return {.range = scales.Range(),
                .middle = scales.Middle(),
                .reach = Around(scales.Middle(), scales.Range()),
                .resolution = scales.scale.resolution,
                .step = scales.scale.step,
                .unit = scales.unit,
                .hasFiftyOhm = hasFiftyOhm(funcSrc1[1]) && hasFiftyOhm(funcSrc2[1])};
    }
    // Such sources keep the defaults: 8 divisions of 1 around zero.
    if (!kAnalogSources.IsMember(source)) return {.unit = blankUnit};
    // The samples reach beyond the screen: 254 codes at 25 per division are 10.16 divisions. At 1
    // V per division and offset 0 the screen shows -4 to 4 V, the reach is -5.08 to 5.08 V.
    constexpr double codes = 254, codesPerDivision = 25;
    const int unit = IndexInKind(source);
    const double scale = chanScale[unit], offset = chanOffset[unit];
    const Limits& limits = chanScale[unit].GetLimits();
    return {.range = scale * divisions,
            .middle = offset,
            .reach = Around(offset, scale * codes / codesPerDivision),
            .resolution = limits.resolution,
            .step = limits.step,
            .unit = chanUnits[unit].Get(),
            .hasFiftyOhm = chanImpedance[unit] == eImpedance::fiftyOhm};
}

// --- Units

tUnit ProductUnit(const tUnit& a, const tUnit& b) {
    // Equal units double their power, volts becoming volts squared, but only if no second unit is
    // involved.
    if (a == b && a.second == eBaseUnits::constant) return {a.first, 2 * a.firstNum, eBaseUnits::constant, 0};
    // Whole units are compared, powers included: volts squared times amperes is unknown, not
    // watts.
    const auto is = [&](eBaseUnits one, eBaseUnits other) { return a == tUnit{one} && b == tUnit{other}; };
    if (is(eBaseUnits::volt, eBaseUnits::ampere) || is(eBaseUnits::ampere, eBaseUnits::volt)) return eBaseUnits::watt;
    return eBaseUnits::unknown;
}

tUnit QuotientUnit(const tUnit& a, const tUnit& b) {
    if (a == b) return eBaseUnits::blank;
    if (a == volts && b == amperes) return eBaseUnits::ohm;
    if (a == amperes && b == volts) return eBaseUnits::siemens;
    return eBaseUnits::unknown;
}

tUnit RootUnit(tUnit unit) {
    // An even power is halved, so volts squared become volts. Any other is put over 2, so volts
    // become volts to the power 1/2.
    if (unit.firstNum % 2 == 0 && unit.firstNum != 0)
        unit.firstNum = std::int8_t(unit.firstNum / 2);
    else
        unit.firstDen = 2;
    return unit;
}

// Decibels need a reference. Only volts have one here: dBm if the source is terminated with 50
// ohms, as power then follows from voltage, otherwise dBV.
tUnit SpectrumUnit(int function, const tShownSource& source) {
    if (funcFftVertType[function] == eFftVertType::voltsRms) return source.unit;
    if (source.unit != volts) return decibels;
    return source.hasFiftyOhm ? eBaseUnits::dBm : eBaseUnits::dBV;
}

tUnit UnitOfResult(int function, const tShownSource& first, const tShownSource& second) {
    // Operators that leave the loop of cases by break keep the unit of the first source.
    switch (funcOp[function]) {
        case add:
        case subtract:
            return first.unit == second.unit ? first.unit : tUnit{eBaseUnits::unknown};
        case multiply:
        case powerMultiply:
            return ProductUnit(first.unit, second.unit);
        case square:
            return ProductUnit(first.unit, first.unit);
        case divide:
            return QuotientUnit(first.unit, second.unit);
        case differentiate:
            return {first.unit.first, first.unit.firstNum, eBaseUnits::second, -1};
        case integrate:
            return {first.unit.first, first.unit.firstNum, eBaseUnits::second, 1};
        case fft:
            return SpectrumUnit(function, first);
        case squareRoot:
            return RootUnit(first.unit);
        case commonLogarithm:
        case naturalLogarithm:
        case exponential:
        case tenToThe:
            return eBaseUnits::blank;
        case measTrend:
        case measLog:
            return FindMeasRow(funcMeasTrend[function])->unit.value_or(first.unit);
        case busTiming:
        case busState:
            return funcPlotBusYUnits[function].Get();
        case none:
        case absolute:
        case lowPass:
        case highPass:
        case linear:
        case magnify:
            break;
    }
    return first.unit;
}

// "V/", "V\xB2/", "V/s/": a unit without a power has the power 0 here.
tUnit PerDivision(int function, const tUnit& unit) {
    if (funcOp[function] == fft && funcFftVertType[function] == eFftVertType::decibels) return decibelsPerDivision;
    if (unit.second == eBaseUnits::second) return {unit.first, unit.firstNum, eBaseUnits::secondPer, unit.secondNum};
    tUnit scale{unit.first, unit.firstNum, eBaseUnits::division, -1};
    scale.firstDen = unit.firstDen;
    if (scale.firstNum == 1 && scale.firstDen == 1) scale.firstNum = 0;
    return scale;
}

// --- Scales

tSpan ProductOf(const tSpan& a, const tSpan& b) {
    // The extremes of a product lie at the ends of its factors, but signs decide at which: -1 to 3
    // times -2 to 4 gives 2, -4, -6 and 12, hence -6 to 12.
    const auto [low, high] = std::minmax({a.low * b.low, a.low * b.high, a.high * b.low, a.high * b.high});
    return {low, high};
}

// In the sources' unit: what is finer than their own steps tells nothing.
Limits WithStepsOf(const tShownSource& first, const tShownSource& second, Limits limits) {
    // The coarser source decides. The step is never finer than the resolution, and the smallest
    // scale never below it.
    limits.resolution = std::max(first.resolution, second.resolution);
    limits.step = std::max({first.step, second.step, limits.resolution});
    limits.min = std::max(limits.min, limits.resolution);
    return limits;
}

// Four decades up to the largest scale: 2 gives 0.0002 to 2.
Limits UpTo(double largest) {
    return {largest * 1e-4, largest, largest * 1e-4};
}

// For a trend the measurement decides, not the operator. Width is the screen's time in seconds; it
// sets the step for frequencies and for the default case.
Limits TrendScales(eMeasType type, const tShownSource& source, double width) {
    switch (type) {
        case eMeasType::frequency:
            return {0.002, 1.6e10, 0.001, 1000 / width};
        case eMeasType::dutyCycle:
            return {1e-6, 100, 1e-6, 1};
        case eMeasType::average:
        case eMeasType::rmsAc:
            return UpTo(source.range / divisions);
        case eMeasType::phase:
            return {1, 360, 1, 1};
        case eMeasType::ratio:
        case eMeasType::ratioCycles:
        case eMeasType::ratioScreen:
            return {0.01, 25, 0.001, 0.001};
        default:
            return {1e-9, 500, 1e-9, 0.001 * width};
    }
}

Limits ScaleLimits(int function, const tShownSource& first, const tShownSource& second) {
    const double width = 10 * mainScale;  // of the screen, in seconds
    switch (funcOp[function]) {
        case add:
        case subtract:
            // Two channels at 1 V per division reach 10.16 V each, together 20.32 V, so the
            // largest scale is 2.54 V per division.
            return WithStepsOf(first, second, UpTo((first.reach.Width() + second.reach.Width()) / divisions));
        case multiply:
        case powerMultiply: {
            // Two ranges of 8 V give a least scale of 8e-6. With reaches of -5.08 to 5.08 V the
            // product spans 51.6, so the largest is about 6.45. The maximum below keeps the two
            // limits at least a factor of 100 apart.
            const double least = first.range * second.range * 1.25e-7;
            const double most = ProductOf(first.reach, second.reach).Width() / divisions;
            return {least, std::max(most, 100 * least), least};
        }
        case divide: {
            constexpr double codes = 65536;
            // Equal ranges give the quotient 1 and limits from 1/65536 to 65536. The second range
            // is the divisor and must not be zero.
            const double quotient = first.range / second.range;
            return {quotient / codes, quotient * codes, quotient / codes};
        }
        case differentiate: {
            constexpr double steepest = 1e11;
            // With 8 V and a screen of 1 ms this is 1600 V/s, and the largest scale 1.28e8 V/s.
            // Both ends are capped at the same value, so the minimum can't pass the maximum.
            const double least = std::min(first.range / (5 * width), steepest);
            return {least, std::min(80000 * least, steepest), least};
        }
        case integrate:
            // The largest scale is what a constant signal as high as the whole range adds up to
            // across the screen: 8 V over 1 ms gives 0.008 Vs.
            return {2.5e-5 * width * first.range, width * first.range, 2.5e-5 * width * first.range};
        case fft:
            if (funcFftVertType[function] == eFftVertType::decibels) return {1, 50, 1, 1};
            return UpTo(first.range / divisions);
        case squareRoot: {
            // Largest is a magnitude, so the root exists even if the screen lies wholly below
            // zero. A screen of -4 to 4 V gives scales from 0.1 to 2.
            const double root = std::sqrt(first.Screen().Largest());
            return {0.05 * root, root, 0.05 * root};
        }
        case square: {
            // The factor 0.0025 is 0.05 squared, matching the square root's. A screen of -4 to 4 V
            // gives 0.04 to 16.
            const double largest = first.Screen().Largest();
            return {0.0025 * largest * largest, largest * largest, 0.0025 * largest * largest};
        }
        case absolute:
        case lowPass:
        case highPass:
            return UpTo(first.range / divisions);
        case measTrend:
        case measLog:
            return TrendScales(funcMeasTrend[function], first, width);
        case none:
        case commonLogarithm:
        case naturalLogarithm:
        case exponential:
        case tenToThe:
        case linear:
        case magnify:
        case busTiming:
        case busState:
            break;
    }
    // For these operators no limits are derived from the sources.
    return widest;
}

// --- Offsets

tSpan LogarithmOf(const tShownSource& source, double (*logarithm)(double)) {
    constexpr double codesOfRange = 200;
    // Zero and negative values have no logarithm, so the span starts here: 8 V gives 0.02 V. The
    // upper end is at least twice that, which keeps the span valid when the source lies entirely
    // below zero.
    const double least = source.range / codesOfRange / 2;  // half a step of the converter
    return {logarithm(least), logarithm(std::max(source.reach.high, 2 * least))};
}

// All that the function can come to.
tSpan ResultSpan(int function, const tShownSource& first, const tShownSource& second, const Limits& scale) {
    const tSpan all{-divisions * scale.max, divisions * scale.max};
    const tSpan& reach = first.reach;
    // The cap at 15 keeps powers of ten within 1e15, the largest scale of widest. The exponential
    // uses it as well, since e to the x is 10 to the x / ln 10.
    const auto power = [](double exponent) { return std::pow(10, std::min(exponent, 15.0)); };
    switch (funcOp[function]) {
        case multiply:
        case powerMultiply:
            return ProductOf(reach, second.reach);
        case divide:
            // Half of each side makes 8 divisions in all, one screen height at the largest scale.
            return {all.low / 2, all.high / 2};
        case squareRoot:
            // A source entirely below zero gives the span 0 to 0 instead of a root that doesn't
            // exist.
            return {0, std::sqrt(std::max(reach.high, 0.0))};
        case square:
            return {0, reach.Largest() * reach.Largest()};
        case absolute:
            return {0, reach.Largest()};
        case commonLogarithm:
            return LogarithmOf(first, std::log10);
        case naturalLogarithm:
            return LogarithmOf(first, std::log);
        case exponential:
            return {power(reach.low / std::log(10)), power(reach.high / std::log(10))};
        case tenToThe:
            return {power(reach.low), power(reach.high)};
        case linear: {
            const double gain = funcLinearGain[function], offset = funcLinearOffset[function];
            return {gain * reach.low + offset, gain * reach.high + offset};
        }
        case busTiming:
        case busState: {
            constexpr double counts = 65535;
            // From the value of count 0 to that of count 65535.
            const double origin = funcPlotBusYOrg[function];
            return {origin, origin + counts * funcPlotBusYinc[function]};
        }
        case measTrend:
        case measLog:
            return all;
        case none:
        case add:
        case subtract:
        case differentiate:
        case integrate:
        case fft:
        case lowPass:
        case highPass:
        case magnify:
            break;
    }
    // Filters and the remaining operators are taken to stay within the source's reach. Sums,
    // differences, derivatives, integrals and decibel spectra don't come here: OffsetLimits
    // settles them before it asks for a span.
    return reach;
}

Limits OffsetLimits(int function, const tShownSource& first, const tShownSource& second, const Limits& scale) {
    const eFiltType op = funcOp[function];
    // Offsets are a thousand times finer than the scale's resolution, and both ends are rounded to
    // that.
    const double resolution = scale.resolution / 1000;
    const auto limits = [&](double low, double high) {
        const auto tidy = [&](double value) { return RoundToResolution(value, resolution, funcOffset[0].Digits()); };
        return Limits{tidy(low), tidy(high), resolution};
    };
    if (op == add || op == subtract) {
        // The offset can move by both ranges either way from where the sources' middles put the
        // result. Offsets of 1 V and 2 V with ranges of 8 V give -13 to 19 V for the sum and -17
        // to 15 V for the difference.
        const double middle = op == add ? first.middle + second.middle : first.middle - second.middle;
        return limits(middle - first.range - second.range, middle + first.range + second.range);
    }
    if (op == differentiate || op == integrate) return limits(-divisions * scale.max, divisions * scale.max);
    if (op == fft && funcFftVertType[function] == eFftVertType::decibels) return limits(-400, 400);
    const tSpan span = ResultSpan(function, first, second, scale);
    // Widened by its own width on both sides: a span of -4 to 4 gives -12 to 12.
    return limits(span.low - span.Width(), span.high + span.Width());
}

// Function 1 is set by hand: decades are easier to remember.
Limits InDecades(const Limits& limits) {
    // The minimum goes down to its decade and the maximum up to the next: 0.000254 to 2.54 becomes
    // 0.0001 to 10.
    const double least = Pow10(DecadeExponentOf(limits.min));
    const int most = DecadeExponentOf(limits.max);
    // The tolerance keeps a maximum that is a decade but for rounding errors from gaining another
    // one. The new minimum also serves as resolution and step, replacing those of the sources.
    return {least, Pow10(Pow10(most) < limits.max * (1 - 1e-9) ? most + 1 : most), least, least};
}

}  // namespace

tFunctionScales ScalesOf(int function) {
    const tShownSource first = ShownSource(funcSrc1[function]), second = ShownSource(funcSrc2[function]);
    tFunctionScales scales;
    scales.unit = UnitOfResult(function, first, second);
    scales.perDivision = PerDivision(function, scales.unit);
    scales.scale = ScaleLimits(function, first, second);
    const bool isInDecibels = funcOp[function] == fft && funcFftVertType[function] == eFftVertType::decibels;
    // In decibels the limits stay 1 to 50, which decades would stretch to 100. This must precede
    // the offset limits, which depend on the final scale.
    if (function == 0 && !isInDecibels) scales.scale = InDecades(scales.scale);
    scales.offset = OffsetLimits(function, first, second, scales.scale);
    return scales;
}

}  // namespace orvista::ctrl
