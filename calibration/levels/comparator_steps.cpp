/*
 * Finds the factors of a channel's two trigger comparators from the input voltages at which they
 * switch. The steps for levels, filters, couplings and vernier pass a function to
 * ForBothComparators(), which prepares the path, runs it for comparator 0 and then 1, and restores
 * the usual trigger settings, also when it fails. The function stores into the channel's factors
 * as it goes and returns false to stop. Hysteresis has a step of its own, as one result serves
 * both comparators, and takes its divisions from the preamp's full scale.
 */
#include "calibration/levels/comparator_steps.h"

#include <functional>
#include <optional>

#include "calibration/calibration_log.h"
#include "calibration/dac_search.h"
#include "calibration/levels/dc_search.h"
#include "runtime/polynomial_fit.h"

namespace orvista {
namespace {

constexpr int unityGain = 8, firstCoarse = 2, middleCoarse = 8, levelCodes[] = {0, 31, 63, 95, 127, 159, 191, 223, 255};
constexpr double wideWindow = 0.625;
constexpr int usualHysteresis = 32;

void Log(const char* what, double value) {
    CalLog().Line("  %s: %10.9g", what, value);
}

// The values are indices of the names and of the factor arrays, so their order is part of what is
// stored.
enum eFilter { unlimited, limited, noHigh, filters };

void SetFilter(const cPellinDcCal& cal, eFilter filter) {
    constexpr const char* names[] = {"bwLimit off", "bwLimit on", "hfReject on"};
    CalLog().Line("%s", names[filter]);
    // Both switches are set each time, so one filter does not stay on behind the other.
    cal.FrontEnd().SetBwLimit(filter == limited);
    cal.FrontEnd().SetHfReject(filter == noHigh);
}

// Measures each comparator in turn, without hysteresis, and leaves the trigger path as it was.
eCalResult ForBothComparators(int channel, const std::function<bool(cPellinDcCal&, int comparator)>& measure) {
    cPellinDcCal cal(channel);
    if (!cal.SetupChannel()) return cal.WhyNot();
    // Hysteresis would move the switching point with the direction of the search.
    cal.FrontEnd().SetHystCode(0);
    cal.SetupOffsetWindow(0, wideWindow);
    bool isDone = true;
    for (int comparator = 0; isDone && comparator < 2; ++comparator) {
        CalLog().Line("Trig #%d", comparator + 1);
        cal.SelectTrigPath(comparator);
        cal.SetTrigLevel(-0.02);
        isDone = measure(cal, comparator);
    }
    // This runs after a failure, too, so a measuring function may return from the middle of a
    // filter, coupling or vernier setting without undoing it.
    cal.SetGain(unityGain);
    cal.FrontEnd().SetBwLimit(false);
    cal.FrontEnd().SetHfReject(false);
    cal.FrontEnd().SetTrigCoupling(eTrigPath::dc);
    cal.FrontEnd().SetHystCode(usualHysteresis);
    cal.SelectTrigPath(0);
    return isDone ? eCalResult::passed : cal.WhyNot();
}

// With the input at 0 V behind what the chip adds.
std::optional<double> ThresholdAtZero(cPellinDcCal& cal, bool isLimited, int vernier = 0) {
    // Both arguments must match what the front end is set to, for the chip's error differs with
    // them. What is left of the threshold then belongs to the trigger path.
    cal.CancelOffsetError(isLimited, vernier);
    return cal.FindTrigThreshold();
}

}  // namespace

eCalResult TriggerDacGainCal(int channel) {
    return ForBothComparators(channel, [](cPellinDcCal& cal, int comparator) {
        tChanCal& factors = cal.Factors();
        CalLog().Line("msb level breakpoints");
        auto& levels = factors.trigMsb[comparator];
        std::optional<double> shift;  // of the last level, from where it was; the next one won't be far from that
        for (int i = 0; i < static_cast<int>(std::size(levels)); ++i) {
            const int coarse = firstCoarse + i;
            cal.SetTrigDac(coarse << 8);
            // The first level is searched for without a hint, the next ones from their old value
            // plus the last shift. If 0.100 V became 0.104 V, an old 0.200 V is looked for from
            // 0.204 V.
            const auto volts = cal.FindSwitching(shift ? std::optional(levels[i] + *shift) : std::nullopt);
            if (!volts) return false;
            // Has to be taken before the old level is overwritten.
            shift = *volts - levels[i];
            levels[i] = *volts;
            CalLog().Line("    dac, Volt (trigMsb): %#6x, %6.5g", static_cast<unsigned>(coarse), *volts);
        }
        cPolyFit points;
        // Coarse 8 stands at index 6 and was renewed just above. B1 is codes per volt, so the one
        // still stored, which must not be 0, gives a first guess: 5000 makes 0.0002 V per code,
        // and code 127 is sought 0.0254 V above the breakpoint.
        const double middle = levels[middleCoarse - firstCoarse],
                     voltsPerCode = 1 / factors.trigLsbCoeff[comparator].B1;
        for (const int code : levelCodes) {
            cal.SetTrigDac(middleCoarse << 8 | code);
            const auto volts = cal.FindSwitching(middle + code * voltsPerCode);
            if (!volts) return false;
            // Volts above the breakpoint are the x and codes the y, so that the line turns a
            // wanted level into the low byte.
            points.AddPoint(*volts - middle, code);
        }
        double line[2]{};
        points.Fit(1, line);
        factors.trigLsbCoeff[comparator] = {line[0], line[1]};
        CalLog().Line("  lsb poly (trigLsbCoeff.B0,.B1): %6.5g, %6.5g", line[0], line[1]);
        return true;
    });
}

eCalResult TriggerBwGainCal(int channel) {
    constexpr const char* names[] = {"gain ratio (trigGain[TRIG_BW_LIMIT0]) (default)",
                                     "gain ratio (trigGain[TRIG_BW_LIMIT1])", "gain ratio (trigGain[TRIG_BW_LIMIT2])"};
    return ForBothComparators(channel, [&](cPellinDcCal& cal, int comparator) {
        double plain = 0;
        // unlimited has to come first, because the other ratios are taken from its span; its own
        // is 1. A span of 0.40 V there and 0.38 V with bwLimit give 0.40 / 0.38 = 1.053.
        for (const eFilter filter : {unlimited, limited, noHigh}) {
            SetFilter(cal, filter);
            const auto span = cal.MeasureTrigDacStep();
            if (!span) return false;
            if (filter == unlimited) plain = *span;
            // Fewer volts for the same levels: the path amplifies more, and levels must do so, too.
            cal.Factors().trigGain[comparator][filter] = plain / *span;
            Log(names[filter], plain / *span);
        }
        return true;
    });
}

eCalResult TriggerBwOffsetCal(int channel) {
    constexpr const char* names[] = {"offset (trigHfOffset[TRIG_BW_LIMIT0]) (default, V)",
                                     "offset (trigHfOffset[TRIG_BW_LIMIT1]) (V)",
                                     "offset (trigHfOffset[TRIG_BW_LIMIT2]) (V)"};
    return ForBothComparators(channel, [&](cPellinDcCal& cal, int comparator) {
        double plain = 0;
        for (const eFilter filter : {unlimited, limited, noHigh}) {
            SetFilter(cal, filter);
            const auto threshold = ThresholdAtZero(cal, filter == limited);
            if (!threshold) return false;
            // plain is assigned within the call, on the first pass. The offsets are differences to
            // it: 0.012 V unlimited and 0.015 V limited store 0 and 0.003 V.
            if (filter == unlimited) Log("offset (measured, V)", plain = *threshold);
            cal.Factors().trigHfOffset[comparator][filter] = *threshold - plain;
            Log(names[filter], *threshold - plain);
        }
        return true;
    });
}

eCalResult TriggerCoupCal(int channel) {
    struct {
        eTrigPath path;
        const char *start, *name;
    } constexpr couplings[] = {
        {eTrigPath::dc, "trig coupling dc", "offset (trigLfOffset[TRIG_DC_COUP]) (default, V)"},
        {eTrigPath::ac, "trig coupling ac", "offset (trigLfOffset[TRIG_AC_COUP]) (V)"},
        {eTrigPath::lfReject, "trig coupling lfReject", "offset (trigLfOffset[TRIG_50K_LF_REJ]) (V)"}};
    return ForBothComparators(channel, [&](cPellinDcCal& cal, int comparator) {
        double plain = 0;
        // dc leads the table because the other offsets are differences to its threshold. The
        // factor's index comes from the path, not from the place in the table.
        for (const auto& coupling : couplings) {
            CalLog().Line("%s", coupling.start);
            cal.FrontEnd().SetTrigCoupling(coupling.path);
            const auto threshold = ThresholdAtZero(cal, false);
            if (!threshold) return false;
            if (coupling.path == eTrigPath::dc) Log("offset (measured, V)", plain = *threshold);
            cal.Factors().trigLfOffset[comparator][static_cast<int>(coupling.path)] = *threshold - plain;
            Log(coupling.name, *threshold - plain);
        }
        cal.FrontEnd().SetTrigCoupling(eTrigPath::dc);
        return true;
    });
}

eCalResult TriggerVernOffsetCal(int channel) {
    constexpr const char* names[] = {"BwLimit off (trigDcVernOffset[BW_LIMIT_OFF])",
                                     "BwLimit on (trigDcVernOffset[BW_LIMIT_ON])"};
    CalLog().Line("Dc coupled");
    return ForBothComparators(channel, [&](cPellinDcCal& cal, int comparator) {
        for (const eFilter filter : {unlimited, limited}) {
            SetFilter(cal, filter);
            cPolyFit points;
            for (const int vernier : levelCodes) {
                cal.SetGain(unityGain, vernier);
                // The vernier changes the chip's error, so each code cancels its own. Unlike the
                // filter and coupling offsets, the curve keeps the thresholds themselves, not
                // differences: nine points for each filter.
                const auto threshold = ThresholdAtZero(cal, filter == limited, vernier);
                if (!threshold) return false;
                points.AddPoint(vernier, *threshold);
            }
            double curve[3]{};
            points.Fit(2, curve);
            cal.Factors().trigDcVernOffset[comparator][filter] = {curve[0], curve[1], curve[2]};
            CalLog().Line("  %s: %6.5g, %6.5g, %6.5g", names[filter], curve[0], curve[1], curve[2]);
        }
        return true;
    });
}

namespace {

struct tHysteresis {
    double width;
    int code;
};

// The code whose hysteresis comes nearest to a width, from whatever side.
std::optional<tHysteresis> FindHysteresis(cPellinDcCal& cal, double wanted) {
    const tDacSearch search{
        .setDac = [&cal](int code) { cal.FrontEnd().SetHystCode(code); },
        .measure =
            [&cal](double target, double& width) {
                const auto found = cal.HystSearch();
                if (!found) return eDacMatch::failed;
                width = *found;
                // Only an exact match counts as close; otherwise the side of the target steers the
                // search. A measurement without a result has left already, so no stale width is
                // compared.
                return width < target ? eDacMatch::below : width > target ? eDacMatch::above : eDacMatch::close;
            },
        .proceed = [&cal] { return cal.Proceed(); }};
    tHysteresis found{};
    if (!GenDacSearch({63, 0, 32, 1}, search, wanted, found.width, found.code)) return {};
    return found;
}

// The next code, for a hysteresis on the other side of the limit.
bool MoveHysteresis(cPellinDcCal& cal, tHysteresis& hysteresis, int step) {
    cal.FrontEnd().SetHystCode(hysteresis.code += step);
    const auto width = cal.HystSearch();
    hysteresis.width = width.value_or(0);
    return width.has_value();
}

bool FindBothHystereses(cPellinDcCal& cal) {
    tChanCal& factors = cal.Factors();
    // Eight divisions make the full scale that PreampCal() found for 1 Mohm, undivided, without
    // bandwidth limit, at gain 8. A full scale of 0.4 V makes 0.05 V per division, thus limits of
    // 0.02 V and 0.04 V.
    const double division = factors.maxRange[0][0][0][unityGain] / 8;
    cal.CancelOffsetError(false);

    const double narrow = 0.4 * division;  // at most
    CalLog().Line("target = scale * N_DIV_HYST_NORM = %f (< 0.4 divisions)", narrow);
    auto found = FindHysteresis(cal, narrow);
    if (!found) return false;
    const auto log = [&](const char* what) {
        CalLog().Line("First pass %s hysteresis width %f (%f divisions), dac value %d (0x%x) ", what, found->width,
                      found->width / division, found->code, static_cast<unsigned>(found->code));
    };
    log("normal");
    // The nearest code may be just too wide: 0.021 V at code 12 exceeds 0.020 V, so code 11 is
    // taken. Both corrections count on higher codes giving a wider hysteresis.
    if (found->width > narrow) {
        // A step down from code 1 would end at 0, with no hysteresis at all, and from 0 below the
        // range.
        if (found->code < 2) {
            CalLog().Line("triggerHysteresis(): hystNormal <= 1 CAL_FAILED");
            return false;
        }
        if (!MoveHysteresis(cal, *found, -1)) {
            CalLog().Line("Second pass normal hystSearch failed");
            return false;
        }
    }
    factors.hysteresis[0] = static_cast<std::uint16_t>(found->code);
    CalLog().Line("  normal dac (hysteresis[TRIG_NOISE_REJ_OFF]), width (div): %#6x, %6.5g",
                  static_cast<unsigned>(found->code), found->width / division);

    const double wide = 0.8 * division;  // at least
    CalLog().Line("target = scale * N_DIV_HYST_NREJ = %f (> 0.8 divisions)", wide);
    found = FindHysteresis(cal, wide);
    if (!found) return false;
    log("nr");
    // Here the limit is from below, so the correction goes up: 0.039 V at code 30 is less than
    // 0.040 V and leads to code 31.
    if (found->width < wide) {
        if (found->code >= 63) {
            CalLog().Line("triggerHysteresis(): hystNReject >= 63 CAL_FAILED");
            return false;
        }
        if (!MoveHysteresis(cal, *found, 1)) {
            CalLog().Line("Second pass nr hystSearch failed");
            return false;
        }
    }
    factors.hysteresis[1] = static_cast<std::uint16_t>(found->code);
    CalLog().Line("  nReject dac (hysteresis[TRIG_NOISE_REJ_ON]), width (div): %#6x, %6.5g",
                  static_cast<unsigned>(found->code), found->width / division);
    return true;
}

}  // namespace

// Both comparators have the same one.
eCalResult TriggerHysteresisCal(int channel) {
    cPellinDcCal cal(channel);
    if (!cal.SetupChannel()) return cal.WhyNot();
    cal.SetupOffsetWindow(0, wideWindow);
    const bool isDone = FindBothHystereses(cal);
    // Set back before the result is looked at, so that a failure does not leave the hysteresis of
    // the search behind.
    cal.FrontEnd().SetHystCode(usualHysteresis);
    cal.FrontEnd().SetCoupling(false);
    return isDone ? eCalResult::passed : cal.WhyNot();
}

}  // namespace orvista
