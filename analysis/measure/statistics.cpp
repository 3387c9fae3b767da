/*
 * Keeps running statistics of a measurement, without a pass over earlier values. Each counted
 * result is rounded and pushed into the history, then enters two sets: recent grows by Add until
 * the history is full and from then on trades its oldest value for the new one in Slide, while all
 * only grows. The oldest value must be read before the push, and Slide relies on the history after
 * it.
 */
#include "analysis/measure/statistics.h"

#include <cmath>
#include <limits>

#include "runtime/number_rounding.h"

namespace orvista {
namespace {

// Keeps a mean from drifting in its last digits while the same value keeps coming.
double SnapToPrevious(double previous, double next) {
    // A previous mean of 0 gives infinity or NaN, which fails the comparison, so the new mean is
    // taken.
    const double quotient = next / previous;
    return quotient > 0.999999999999999 && quotient < 1.000000000000001 ? previous : next;
}

// Instead of dividing by 0 it gives 0 for 0 / 0 and the largest double otherwise.
double SafeRatio(double a, double b) {
    if (b != 0) return a / b;
    return a == 0 ? 0 : std::numeric_limits<double>::max();
}

double Square(double x) {
    return x * x;
}

// n is the number of values before the change; deviations are those of a sample, with the divisor n - 1.
double AddToMean(double value, double mean, double n) {
    return SnapToPrevious(mean, (n * mean + value) / (n + 1));
}
double AddToDeviation(double value, double deviation, double n, double newMean, double mean) {
    // The old sum of squares, its growth as the mean moves, and the new value's own share. Adding
    // 5 to 1 and 3: (2 + 2 + 4) / 2 = 4, a deviation of 2. n must not be 0.
    return std::sqrt(((n - 1) * Square(deviation) + n * Square((value - mean) / (n + 1)) + Square(value - newMean)) /
                     n);
}
double ReplaceInDeviation(double old, double value, double deviation, double n, double newMean, double mean) {
    if (n < 2) return 0;
    const double without = SnapToPrevious(mean, (n * mean - old) / (n - 1));
    double rest = 0;
    // Takes the old value out first. With n = 2 one value remains, which has no deviation, and the
    // divisor n - 2 would be 0.
    if (n > 2) {
        const double squares = n * Square((old - mean) / (n - 1)) + (n - 1) * Square(deviation);
        rest = std::sqrt(std::max(0.0, squares - Square(old - without)) / (n - 2));
    }
    return AddToDeviation(value, rest, n - 1, newMean, without);
}

void Add(tMeasStatistics& statistics, double value) {
    if (statistics.count == 0) {
        statistics = {1, value, value, value, 0, 0};
        return;
    }
    statistics.maximum = std::max(statistics.maximum, value);
    statistics.minimum = std::min(statistics.minimum, value);
    const double n = statistics.count;
    const double mean = AddToMean(value, statistics.mean, n);
    // Needs the mean from before the change, so the new one is stored afterwards.
    statistics.deviation = AddToDeviation(value, statistics.deviation, n, mean, statistics.mean);
    statistics.mean = mean;
    statistics.ratio = SafeRatio(statistics.deviation, mean);
    // Stops at the limit; wrapping to 0 would start the statistics anew.
    if (statistics.count < std::numeric_limits<std::uint32_t>::max()) ++statistics.count;
}

void Slide(tMeasStatistics& statistics, const cMeasHistory& history, double old, double value) {
    // The history is searched only when the value that left was itself the extreme.
    if (value >= statistics.maximum)
        statistics.maximum = value;
    else if (old == statistics.maximum)
        statistics.maximum = history.Maximum()->value;
    if (value < statistics.minimum)
        statistics.minimum = value;
    else if (old == statistics.minimum)
        statistics.minimum = history.Minimum()->value;
    const double n = statistics.count;
    const double mean = SnapToPrevious(statistics.mean, (n * statistics.mean + (value - old)) / n);
    statistics.deviation = ReplaceInDeviation(old, value, statistics.deviation, n, mean, statistics.mean);
    statistics.mean = mean;
    statistics.ratio = SafeRatio(statistics.deviation, mean);
}

bool IsCounted(const tMeasResult& result) {
    if (result.status != eMeasStatus::ok) return false;
    const tMeasDefinition& definition = *result.definition;
    // Relies on the order of the enumerators from delay to ratio. Such a result counts if either
    // source can change.
    const bool between = definition.type >= eMeasType::delay && definition.type <= eMeasType::ratio;
    return !kReferences.IsMember(definition.source1) || (between && !kReferences.IsMember(definition.source2));
}

}  // namespace

void UpdateMeasStatistics(tMeasResult& result) {
    if (!IsCounted(result)) return;
    const double value = RoundToResolution(result.value, result.resolution, 15);
    cMeasHistory& history = *result.history;
    if (history.Length() != result.windowLength) history.Resize(result.windowLength);
    // Only the recent values start again; all keeps counting.
    if (history.Count() == 0) result.recent = {};
    const bool full = history.Count() == history.Length();
    const double oldest = full ? history.Entry(0)->value : 0;
    history.Push(value);
    if (full)
        Slide(result.recent, history, oldest, value);
    else
        Add(result.recent, value);
    Add(result.all, value);
}

}  // namespace orvista
