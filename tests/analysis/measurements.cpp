/*
 * Checks what the analyzer computes against answers found in simpler ways. A record is built from
 * a function of time, Measure sends a definition to the analyzer, and the result's value, status
 * or resolution is compared with a plain loop over the same samples or with a number worked out by
 * hand. A definition names channels and not a record, so the record has to exist before Measure is
 * called and must stay alive until the result is there. The first test crosses kinds of record
 * with signals and types of measurement; the later ones take up statuses, envelopes, pairs of
 * channels, noise, gates and digital channels.
 */
#include <doctest/doctest.h>

#include <map>
#include <numbers>
#include <optional>
#include <random>

#include "analysis/core/measurement.h"
#include "analysis/edges/measurement_source.h"
#include "analysis/edges/thresholds.h"
#include "analysis/measure/envelope.h"
#include "hardware/records/analyzer.h"
#include "hardware/setup/display_settings.h"
#include "runtime/platform_profile.h"
#include "tests/analysis/record.h"

using namespace orvista;
using doctest::Approx;

namespace {

// The part of the period that has passed, from 0 up to 1. Floor rounds downwards, so times before
// the reference work too: a quarter period before zero gives -0.25 + 1 = 0.75.
double Phase(double time, double period) {
    return time / period - std::floor(time / period);
}
double Sine(double time, double period) {
    return std::sin(2 * std::numbers::pi * time / period);
}
// Noise as a pure function of time: the seed is the time in steps of 0.1 µs, so asking twice for
// the same time gives the same value. The added 100 million keeps the seed positive for negative
// times; -5 ms gives -50,000 before the addition. Neighbouring seeds give neighbouring first
// numbers in this kind of generator, hence the three that are thrown away.
double Noise(double time) {
    std::minstd_rand random(static_cast<unsigned>(std::llround(time * 1e7)) + 100'000'000);
    random.discard(3);
    return std::normal_distribution<double>(0, 1)(random);
}

// The result refers to the definition by pointer while the analyzer works. The definition is a
// parameter that ends with this call, so the pointer is cleared before the result goes out;
// callers can't read the definition from it.
tMeasResult Measure(tMeasDefinition definition) {
    tMeasResult result;
    result.definition = &definition;
    Analyzer().DoMeasurement(result);
    result.definition = nullptr;
    return result;
}
tMeasResult Measure(eMeasType type, eChanId source = eChanId::ch1, eChanId second = eChanId::none) {
    return Measure({.type = type, .source1 = source, .source2 = second});
}

// The plain way: volts in a list, and loops over all of it.
class cPlainRecord {
public:
    // Turns the samples into volts and finds the edges once; the other methods work on these
    // lists. The record of the buffer must be in place already, as the analyzer is asked for base
    // and top here.
    explicit cPlainRecord(const tWaveBuffer& buffer) : time(buffer.time) {
        // The centre of the scale tells the width of a code: 128 is the middle of 8 bits. This
        // also covers formats that don't name their width, such as computed.
        const bool narrow = buffer.scale.centre == 128;
        for (std::size_t i = 0; i < static_cast<std::size_t>(time.count); ++i) {
            const int code = buffer.format == eSampleFormat::points ? buffer.Points()[i].first
                             : narrow                               ? buffer.Codes8()[i]
                                                                    : buffer.Codes16()[i];
            // For points, this is the first value of the point; its extremes go to the other two
            // lists.
            volts.push_back(buffer.scale.Volts(code));
            if (buffer.format != eSampleFormat::points) {
                // A sample that is no point has one value, which is its own minimum and maximum.
                // So low and high are as long as volts for whatever format.
                low.push_back(volts.back());
                high.push_back(volts.back());
                continue;
            }
            const tWavePoint& point = buffer.Points()[i];
            // With an inverted scale the smaller code is the higher voltage, so the two are sorted
            // after the conversion and not before.
            const double a = buffer.scale.Volts(point.minimum), b = buffer.scale.Volts(point.maximum);
            low.push_back(std::min(a, b));
            high.push_back(std::max(a, b));
        }
        // Base and top come from the analyzer itself. What is built on them, such as amplitude and
        // overshoot, is therefore a check of the steps that follow and not of these two levels.
        base = Measure(eMeasType::base, buffer.source).value;
        top = Measure(eMeasType::top, buffer.source).value;
        FindEdges(buffer.levels);
    }

    tWaveTime time;
    std::vector<double> volts, low, high;
    double base, top;
    // Indexes of samples: first is where the signal leaves the starting threshold, middle where it
    // reaches the middle level, last where it reaches the far threshold. They never decrease in
    // this order. Successive edges have opposite directions, which the methods below rely on.
    struct tEdge {
        bool rising;
        int first, middle, last;
    };
    std::vector<tEdge> edges;

    double Minimum() const { return *std::ranges::min_element(low); }
    double Maximum() const { return *std::ranges::max_element(high); }
    double Seconds(int samples) const { return samples * time.interval; }

    // Index of the edge whose middle is nearest to the reference, of one direction if that is
    // given. The comparison is strict, so of two edges equally far the earlier one wins. Without a
    // match it is -1, which callers must check before they use it as an index.
    int Nearest(std::optional<bool> rising = {}) const {
        int nearest = -1;
        for (int i = 0; i < static_cast<int>(edges.size()); ++i)
            if ((!rising || edges[i].rising == *rising) && (nearest < 0 || Distance(i) < Distance(nearest)))
                nearest = i;
        return nearest;
    }
    // The first of the three edges around the reference.
    const tEdge* Three() const {
        // The nearest edge is the second of the three where possible; the clamp shifts the group
        // at the ends. With 5 edges and the last one nearest, clamp(3, 0, 2) gives 2, so edges 2,
        // 3 and 4 are taken. Fewer than three edges give a null pointer.
        const int last = static_cast<int>(edges.size()) - 3;
        return last < 0 ? nullptr : &edges[std::clamp(Nearest() - 1, 0, last)];
    }
    // From the first edge to the last one of the same direction.
    std::pair<int, int> Cycles() const {
        // Without a whole cycle the range is the complete record.
        if (edges.size() < 3) return {0, time.count};
        // Rounds down to an even index, where the direction is that of the first edge: 6 edges
        // give 5 / 2 * 2 = 4, and the last edge is left out.
        const std::size_t last = (edges.size() - 1) / 2 * 2;
        return {edges.front().middle, edges[last].middle};
    }
    // Mean of (volts - zero) to a power over a range that excludes its end. Power 2 gives the mean
    // square, and with the mean as zero the variance. The range must not be empty, since its
    // length is the divisor.
    double Mean(std::pair<int, int> range, double power = 1, double zero = 0) const {
        double sum = 0;
        for (int i = range.first; i < range.second; ++i) sum += std::pow(volts[i] - zero, power);
        return sum / (range.second - range.first);
    }
    // Beyond top or base, after the nearest edge or before it.
    double Shoot(bool after) const {
        // There must be at least one edge, as Nearest would give -1 otherwise.
        const int edge = Nearest();
        const int count = static_cast<int>(edges.size());
        // A single edge has no neighbours to limit the search, so the extremes of the whole record
        // count. After a rising edge the signal goes beyond the top, before it beyond the base;
        // for a falling edge it's the other way round.
        if (count == 1) return 100 * (edges[0].rising == after ? Maximum() - top : base - Minimum()) / (top - base);
        const int from = after ? edges[edge].middle : (edge > 0 ? edges[edge - 1].middle : 0);
        const int to = after ? (edge + 1 < count ? edges[edge + 1].middle : time.count) : edges[edge].middle;
        // Only the half next to the edge is searched, as the other half belongs to the
        // neighbouring edge. With edges at 100, 300 and 500 and the middle one nearest, overshoot
        // is looked for in 300 to 400 and preshoot in 200 to 300.
        const int middle = (from + to) / 2;
        double beyond = 0;
        for (int i = after ? from : middle; i < (after ? middle : to); ++i)
            beyond = std::max(beyond, edges[edge].rising == after ? high[i] - top : base - low[i]);
        // In percent of the amplitude. It can't be negative, because beyond starts at 0.
        return 100 * beyond / (top - base);
    }

private:
    int Distance(int edge) const { return std::abs(edges[edge].middle - time.refIndex); }

    // Finds edges with hysteresis: a sample between the two thresholds leaves the state as it is,
    // so noise around the middle makes no edges. The state is unknown until a first sample lies
    // beyond a threshold, and that sample sets it without counting as an edge.
    void FindEdges(const tWaveLevels& levels) {
        std::optional<bool> isHigh;
        for (int i = 0; i < time.count; ++i) {
            const bool up = volts[i] >= levels.mUpperLevel, down = volts[i] < levels.mLowerLevel;
            if (isHigh && (*isHigh ? down : up)) {
                // The threshold on the side the signal comes from: the lower one for a rising
                // edge, the upper one for a falling edge.
                const double first = up ? levels.mLowerLevel : levels.mUpperLevel;
                edges.push_back({up, Back(i, first, up), Back(i, levels.mMiddleLevel, up), i});
            }
            if (up || down) isHigh = up;
        }
    }
    // The first sample beyond a level, on the way back from an edge's end.
    int Back(int from, double level, bool rising) const {
        while ((volts[from - 1] >= level) == rising) --from;
        // The walk back needs no check for the start of the record. An edge is found only after an
        // earlier sample beyond the opposite threshold, and that sample stops the loop for each of
        // the levels in use.
        return from;
    }
};

// What a type should give, and how far it may be off: the codes that are compared with thresholds are a little coarser
// than those of a record with 16 bits, so an edge may lie one sample further.
struct tExpected {
    // The tolerance is absolute and in the unit of the value. Where a plain way returns no
    // tExpected at all, the analyzer has to answer with noEdges.
    double value;
    double tolerance;
};
using tPlain = std::optional<tExpected> (*)(const cPlainRecord&);

// From threshold to threshold of the nearest edge in this direction. Both ends may lie a sample
// off, which makes two samples, and 0.1 more for rounding.
template <bool rising>
std::optional<tExpected> Transition(const cPlainRecord& plain) {
    const int edge = plain.Nearest(rising);
    if (edge < 0) return {};
    return tExpected{plain.Seconds(plain.edges[edge].last - plain.edges[edge].first), 2.1 * plain.time.interval};
}
template <bool rising>
std::optional<tExpected> Width(const cPlainRecord& plain) {
    const auto* edge = plain.Three();
    if (!edge) return {};
    // Directions alternate, so the next edge has the wanted one. The edge after it is still one of
    // the three, and edge[1] stays valid.
    if (edge->rising != rising) ++edge;
    return tExpected{plain.Seconds(edge[1].middle - edge[0].middle), 2.1 * plain.time.interval};
}
// A count is exact or wrong, so the tolerance is 0. No edges of this direction means no answer
// rather than a count of 0.
template <bool rising>
std::optional<tExpected> Edges(const cPlainRecord& plain) {
    const auto count = std::ranges::count(plain.edges, rising, &cPlainRecord::tEdge::rising);
    return count ? std::optional(tExpected{static_cast<double>(count), 0}) : std::nullopt;
}
// A pulse needs both of its edges, so the last edge starts none. Rising, falling, rising makes one
// positive and one negative pulse.
template <bool positive>
std::optional<tExpected> Pulses(const cPlainRecord& plain) {
    int count = 0;
    for (std::size_t i = 1; i < plain.edges.size(); ++i) count += plain.edges[i - 1].rising == positive;
    return count ? std::optional(tExpected{static_cast<double>(count), 0}) : std::nullopt;
}
std::optional<tExpected> Period(const cPlainRecord& plain) {
    const auto* edge = plain.Three();
    if (!edge) return {};
    // The first and third edge have the same direction, so their distance is a whole period
    // whichever direction comes first.
    return tExpected{plain.Seconds(edge[2].middle - edge[0].middle), 1.1 * plain.time.interval};
}

// Which samples a mean is taken over. With cycles, a record without a whole cycle has no answer;
// screen takes the complete record; plain takes whole cycles if there are some and the complete
// record otherwise.
enum class eExtent { cycles, screen, plain };
template <eExtent extent>
std::optional<std::pair<int, int>> Range(const cPlainRecord& plain) {
    if (extent == eExtent::cycles && plain.edges.size() < 3) return {};
    return extent == eExtent::screen ? std::pair(0, plain.time.count) : plain.Cycles();
}
// Two samples more or less at the ends, and the finer codes.
double ToleranceOf(const cPlainRecord& plain, std::pair<int, int> range) {
    // A range that is two samples off can shift the mean by about two full heights divided by the
    // number of samples. For 4 V and 1000 samples that is 8 mV, and the term for the codes adds
    // 2.5 mV.
    return 2 * (plain.Maximum() - plain.Minimum()) / (range.second - range.first) + 16 * 8.0 / 51200;
}
template <eExtent extent>
std::optional<tExpected> Average(const cPlainRecord& plain) {
    const auto range = Range<extent>(plain);
    if (!range) return {};
    return tExpected{plain.Mean(*range), ToleranceOf(plain, *range)};
}
template <eExtent extent>
std::optional<tExpected> Area(const cPlainRecord& plain) {
    const auto range = Range<extent>(plain);
    if (!range) return {};
    const double seconds = plain.Seconds(range->second - range->first);
    // The area is the mean times the duration, so the tolerance of the mean grows by the same
    // factor.
    return tExpected{plain.Mean(*range) * seconds, ToleranceOf(plain, *range) * seconds};
}
template <eExtent extent>
std::optional<tExpected> RmsDc(const cPlainRecord& plain) {
    const auto range = Range<extent>(plain);
    if (!range) return {};
    return tExpected{std::sqrt(plain.Mean(*range, 2)), ToleranceOf(plain, *range)};
}
template <eExtent extent>
std::optional<tExpected> RmsAc(const cPlainRecord& plain) {
    const auto range = Range<extent>(plain);
    if (!range) return {};
    // The inner mean becomes the zero of the outer one, which leaves the deviation without the
    // constant part.
    return tExpected{std::sqrt(plain.Mean(*range, 2, plain.Mean(*range))), ToleranceOf(plain, *range)};
}

// 2.5 mV and one percent more, so that a difference of exactly 2.5 mV doesn't fail by rounding.
constexpr double kFineCode = 1.01 * 16 * 8 / 51200;

// The types that are compared, each with its plain way. Top and base are missing, since
// cPlainRecord takes them from the analyzer. The lambdas capture nothing and return the same
// optional type, as they have to become plain function pointers.
const std::map<eMeasType, tPlain> plainWays{
    {eMeasType::maximum,
     [](const cPlainRecord& p) {
         return std::optional(tExpected{p.Maximum(), kFineCode});
     }},
    {eMeasType::minimum,
     [](const cPlainRecord& p) {
         return std::optional(tExpected{p.Minimum(), kFineCode});
     }},
    {eMeasType::peakToPeak,
     [](const cPlainRecord& p) {
         // Both extremes may be off by one tolerance, in opposite directions.
         return std::optional(tExpected{p.Maximum() - p.Minimum(), 2 * kFineCode});
     }},
    {eMeasType::amplitude,
     [](const cPlainRecord& p) {
         // Top and base are the analyzer's own values here, so no more than rounding is allowed
         // for.
         return std::optional(tExpected{p.top - p.base, 1e-6});
     }},
    {eMeasType::completeness,
     [](const cPlainRecord&) {
         return std::optional(tExpected{100, 0});
     }},
    {eMeasType::averageCycles, Average<eExtent::cycles>},
    {eMeasType::averageScreen, Average<eExtent::screen>},
    {eMeasType::average, Average<eExtent::plain>},
    {eMeasType::areaCycles, Area<eExtent::cycles>},
    {eMeasType::areaScreen, Area<eExtent::screen>},
    {eMeasType::area, Area<eExtent::plain>},
    {eMeasType::rmsDcCycles, RmsDc<eExtent::cycles>},
    {eMeasType::rmsDcScreen, RmsDc<eExtent::screen>},
    {eMeasType::rmsDc, RmsDc<eExtent::plain>},
    {eMeasType::rmsAcCycles, RmsAc<eExtent::cycles>},
    {eMeasType::rmsAcScreen, RmsAc<eExtent::screen>},
    {eMeasType::rmsAc, RmsAc<eExtent::plain>},
    {eMeasType::frequency,
     [](const cPlainRecord& p) {
         auto period = Period(p);
         // An error of the period changes the frequency by error / period². For 130.3 µs and 1.1
         // µs that is about 65 Hz at 7675 Hz. Both new values are worked out from the old ones
         // before the assignment.
         if (period) *period = {1 / period->value, period->tolerance / period->value / period->value};
         return period;
     }},
    {eMeasType::period, Period},
    {eMeasType::positiveWidth, Width<true>},
    {eMeasType::negativeWidth, Width<false>},
    {eMeasType::dutyCycle,
     [](const cPlainRecord& p) {
         auto width = Width<true>(p);
         // Width and period come from the same three edges, so there is a period whenever there is
         // a width. The tolerance is two samples in percent of the period.
         if (width) *width = {100 * width->value / Period(p)->value, 200 * p.time.interval / Period(p)->value};
         return width;
     }},
    {eMeasType::bitRate,
     [](const cPlainRecord& p) {
         if (p.edges.size() < 2) return std::optional<tExpected>();
         // The start of one second is longer than the distances in these records, so the first
         // pair of edges replaces it.
         double shortest = 1;
         for (std::size_t i = 1; i < p.edges.size(); ++i)
             shortest = std::min(shortest, p.Seconds(p.edges[i].middle - p.edges[i - 1].middle));
         // The shortest distance between two edges is taken as one bit. The tolerance follows from
         // that of the distance in the same way as for the frequency.
         return std::optional(tExpected{1 / shortest, 1.2 * p.time.interval / shortest / shortest});
     }},
    {eMeasType::riseTime, Transition<true>},
    {eMeasType::fallTime, Transition<false>},
    {eMeasType::overshoot,
     [](const cPlainRecord& p) {
         // Shoot needs an edge to start from, so a record without one is sorted out first.
         return p.edges.empty() ? std::nullopt : std::optional(tExpected{p.Shoot(true), 0.2});
     }},
    {eMeasType::preshoot,
     [](const cPlainRecord& p) {
         return p.edges.empty() ? std::nullopt : std::optional(tExpected{p.Shoot(false), 0.2});
     }},
    {eMeasType::risingEdges, Edges<true>},
    {eMeasType::fallingEdges, Edges<false>},
    {eMeasType::positivePulses, Pulses<true>},
    {eMeasType::negativePulses, Pulses<false>},
    {eMeasType::burstWidth,
     [](const cPlainRecord& p) {
         if (p.edges.size() < 2) return std::optional<tExpected>();
         return std::optional(
             tExpected{p.Seconds(p.edges.back().middle - p.edges.front().middle), 1.1 * p.time.interval});
     }},
    {eMeasType::timeOfMaximum,
     [](const cPlainRecord& p) {
         // Of several equal extremes, max_element finds the first. The tolerance is far below a
         // sample, so the analyzer must settle on this very sample.
         return std::optional(
             tExpected{p.time.TimeAt(static_cast<double>(std::ranges::max_element(p.high) - p.high.begin())), 1e-12});
     }},
    {eMeasType::timeOfMinimum,
     [](const cPlainRecord& p) {
         return std::optional(
             tExpected{p.time.TimeAt(static_cast<double>(std::ranges::min_element(p.low) - p.low.begin())), 1e-12});
     }},
};

// Types whose answer doesn't depend on edges. They are the ones compared for noise, where the
// edges found hang on tiny differences between thresholds.
constexpr cSet<eMeasType> edgeless{eMeasType::maximum,      eMeasType::minimum,       eMeasType::peakToPeak,
                                   eMeasType::completeness, eMeasType::averageScreen, eMeasType::areaScreen,
                                   eMeasType::rmsDcScreen,  eMeasType::rmsAcScreen,   eMeasType::timeOfMaximum,
                                   eMeasType::timeOfMinimum};

// Edges rise within 8 samples and ring for a while.
double Ringing(double time, double period, double duty) {
    // Since is the time after the last edge, rising at the start of the period or falling after
    // the duty part. The ring starts at 1 - 1.2 = -0.2 and settles at 1, so a pulse begins at -1.4
    // V, swings beyond 1 V and ends there; the low part mirrors this.
    const double phase = Phase(time, period) * period, fall = duty * period;
    const double since = phase < fall ? phase : phase - fall;
    const double ring = 1 - 1.2 * std::exp(-since / 6e-6) * std::cos(since / 4e-6);
    return phase < fall ? 2 * ring - 1 : 1 - 2 * ring;
}

// A signal gives volts for a time in seconds, so one and the same signal can fill records of
// different formats.
struct tSignal {
    std::string name;
    cRecord::tSignal volts;
    bool hasEdges = true;  // else there are as many as one likes to see
};
// Periods such as 130.3 µs aren't whole numbers of samples, so edges fall at changing places
// between them. The single step leads to the branch of Shoot for one edge and to the types that
// must answer noEdges.
const tSignal signals[] = {
    {"sine", [](double t) { return 0.4 + 2 * Sine(t, 130.3e-6); }},
    {"pulses that ring", [](double t) { return 0.3 + Ringing(t, 700.7e-6, 0.3); }},
    {"ramp", [](double t) { return 6 * Phase(t + 33e-6, 75.2e-6) - 3; }},
    {"burst", [](double t) { return std::abs(t - 1e-3) < 0.4e-3 && Phase(t, 90.1e-6) < 0.4 ? 2 : -0.5; }},
    {"one step", [](double t) { return 3 * std::tanh((t - 20.2e-6) / 10e-6); }},
    {"noise", [](double t) { return std::clamp(0.5 * Noise(t), -3.0, 3.0); }, false},
};

struct tVariant {
    std::string name;
    tRecordSetup setup;
};
// Settings that a variant doesn't name keep their defaults. The inverted points make a code's
// minimum the higher voltage, and the reference waveform puts its data on another channel than
// ch1.
const tVariant variants[] = {
    {"16 bits", {.format = eSampleFormat::codes16}},
    {"8 bits", {.format = eSampleFormat::codes8}},
    {"points", {.format = eSampleFormat::points}},
    {"inverted points", {.format = eSampleFormat::points, .offset = 0.2, .inverted = true}},
    {"averaged", {.format = eSampleFormat::codes16, .inverted = true, .mode = eAcqMode::averaging}},
    {"reference waveform", {.source = eChanId::r3, .format = eSampleFormat::computed, .offset = -0.3}},
};

}  // namespace

TEST_CASE("measurements agree with plain loops over the record") {
    for (const tVariant& variant : variants)
        for (const tSignal& signal : signals) {
            // The order matters: the plain record asks the analyzer for levels, which needs the
            // finished record.
            const cRecord record(variant.setup, signal.volts);
            const cPlainRecord plain(record.buffer);
            for (const auto& [type, way] : plainWays) {
                CAPTURE(variant.name);
                CAPTURE(signal.name);
                CAPTURE(FindMeasType(type)->text.text);
                // Edges of noise are too uncertain for a comparison, so types that depend on them
                // are passed over.
                if (!signal.hasEdges && !edgeless.IsMember(type)) continue;
                const tMeasResult result = Measure(type, variant.setup.source);
                const std::optional<tExpected> expected = way(plain);
                if (!expected) {
                    CHECK(result.status == eMeasStatus::noEdges);
                    continue;
                }
                CAPTURE(result.value);
                CAPTURE(expected->value);
                // The analyzer may answer with a limit instead of a value. The limit has to lie
                // above the plain value, and the check below keeps it from being uselessly large:
                // about one sample for transitions, about three for other types.
                if (result.status == eMeasStatus::less) {  // shorter than the samples tell
                    CHECK(expected->value < result.value);
                    const bool isTransition = type == eMeasType::riseTime || type == eMeasType::fallTime;
                    CHECK(result.value <= (isTransition ? 1.001 : 3.1) * plain.time.interval);
                    continue;
                }
                CHECK(result.status == eMeasStatus::ok);
                CHECK(std::abs(result.value - expected->value) <= expected->tolerance);
            }
        }
}

TEST_CASE("where there is no exact answer, the status says why") {
    using enum eMeasStatus;
    using enum eMeasType;
    struct tCase {
        std::string name;
        tRecordSetup setup;
        cRecord::tSignal volts;
        std::vector<std::pair<eMeasType, eMeasStatus>> statuses;
    };
    // High for the first 40 percent of a period. The shift of 0.3 µs puts the edges between
    // samples, so that rounding can't decide on which side a sample falls. The inner lambda copies
    // the levels, as it outlives this call.
    const auto square = [](double high, double low, double period = 1e-3) {
        return [=](double time) { return Phase(time + 0.3e-6, period) < 0.4 ? high : low; };
    };
    // Clipping tells in which direction the true value lies. A cut top puts the middle level too
    // low, where positive pulses are wider and negative ones narrower than at the true middle, so
    // the two widths get opposite statuses. With both sides cut, the errors of a mean oppose each
    // other and it is just clipped, while a mean square can only be too small. The record with one
    // falling edge covers 0 to 499 µs and falls at 399.7 µs; the one with a pulse starts 300 µs
    // earlier and gets a rising edge too.
    const tCase cases[] = {
        {"clipped top",
         {},
         square(7, -1),
         {{maximum, aboveScreen},
          {minimum, ok},
          {top, aboveScreen},
          {base, ok},
          {amplitude, aboveScreen},
          {peakToPeak, aboveScreen},
          {average, aboveScreen},
          {areaScreen, aboveScreen},
          {rmsDc, aboveScreen},
          {frequency, ok},
          {positiveWidth, belowScreen},
          {negativeWidth, aboveScreen},
          {dutyCycle, less},
          {riseTime, aboveScreen},
          {overshoot, eMeasStatus::clipped},
          {timeOfMaximum, eMeasStatus::clipped},
          {timeOfMinimum, ok}}},
        {"clipped on both sides",
         {},
         square(7, -7),
         {{average, eMeasStatus::clipped},
          {area, eMeasStatus::clipped},
          {rmsAc, eMeasStatus::clipped},
          {rmsDc, aboveScreen},
          {period, ok},
          {positiveWidth, eMeasStatus::clipped},
          {risingEdges, eMeasStatus::clipped},
          {burstWidth, eMeasStatus::clipped}}},
        {"all above the screen",
         {},
         [](double) { return 7.0; },
         {{maximum, aboveScreen},
          {minimum, aboveScreen},
          {amplitude, eMeasStatus::clipped},
          {peakToPeak, eMeasStatus::clipped},
          {extinctionRatio, eMeasStatus::clipped},
          {average, aboveScreen}}},
        {"flat",
         {},
         [](double) { return 1.0; },
         {{maximum, ok},
          {top, lowSignal},
          {amplitude, lowSignal},
          {peakToPeak, ok},
          {averageCycles, noEdges},
          {average, ok},
          {rmsAcScreen, ok},
          {frequency, lowSignal},
          {riseTime, lowSignal},
          {overshoot, lowSignal},
          {timeOfMaximum, lowSignal},
          {risingEdges, lowSignal}}},
        {"one falling edge",
         {.count = 500, .refIndex = 0},
         square(1, -1),
         {{period, noEdges},
          {positiveWidth, noEdges},
          {bitRate, noEdges},
          {burstWidth, noEdges},
          {riseTime, noEdges},
          {fallTime, less},
          {risingEdges, noEdges},
          {fallingEdges, ok},
          {rmsDcCycles, noEdges},
          {rmsDc, ok}}},
        {"a positive pulse",
         {.count = 800, .refIndex = 300},
         square(1, -1),
         {{period, noEdges}, {positiveWidth, ok}, {negativeWidth, noEdges}, {bitRate, ok}}},
        {"too fast for its samples",
         {},
         square(1, -1, 5.001e-6),
         {{frequency, greater}, {period, less}, {positiveWidth, less}, {bitRate, greater}, {dutyCycle, noEdges}}},
        {"one sample", {.count = 1, .refIndex = 0}, square(1, -1), {{average, ok}, {maximum, ok}, {period, lowSignal}}},
        {"empty", {.count = 0, .refIndex = 0}, square(1, -1), {{average, noSignal}, {maximum, noSignal}}},
        {"nothing but holes",
         {},
         [](double) { return cRecord::noSample; },
         {{maximum, incomplete}, {average, incomplete}, {completeness, ok}, {frequency, incomplete}}},
        {"what comes later", {}, square(1, -1), {{snapshotAll, error}}},
    };
    for (const tCase& row : cases) {
        // The record lives for one row, so the next row starts with a new one on the channel.
        const cRecord record(row.setup, row.volts);
        for (const auto& [type, status] : row.statuses) {
            CAPTURE(row.name);
            CAPTURE(FindMeasType(type)->text.text);
            CHECK(Measure(type).status == status);
        }
    }
}

TEST_CASE("effective bits tell how far the samples are from a sine") {
    // Cycles in a record of 10 ms, from a few long ones to periods of about 20 samples. None is a
    // whole number, so the sine doesn't end where it began.
    for (const double cycles : {2.3, 37.0, 500.7})
        for (const eSampleFormat format : {eSampleFormat::codes8, eSampleFormat::codes16}) {
            const auto sine = [=](double time) { return 0.2 + 2.5 * Sine(time + 0.3e-6, 10e-3 / cycles); };
            const cRecord record({.format = format, .inverted = true},
                                 [&](double time) { return sine(time) + 0.02 * Noise(time); });
            const cPlainRecord plain(record.buffer);
            double squares = 0;
            for (std::size_t i = 0; i < plain.volts.size(); ++i) {
                // The distance to the sine without noise, so both the noise and the rounding to
                // codes count as error.
                const double off = plain.volts[i] - sine(plain.time.TimeAt(static_cast<double>(i)));
                squares += off * off / static_cast<double>(plain.volts.size());
            }
            const double height = plain.Maximum() - plain.Minimum();
            CAPTURE(cycles);
            // Steps of size q have an rms error of q / √12, so the error found here is turned into
            // a step, and the height divided by it gives the number of levels. An error of 20 mV
            // at 5.1 V makes about 74 levels or 6.2 bits.
            CHECK(std::abs(Measure(eMeasType::effectiveBits).value - std::log2(height / std::sqrt(12 * squares))) <
                  0.05);
        }
}

TEST_CASE("the envelope of a signal, with a margin") {
    // After 3 ms the signal is far above the screen, where the record can't tell how high it goes.
    const auto signal = [](double time) { return time > 3e-3 ? 9.0 : 2 * Sine(time, 1e-3); };
    const cRecord record({.format = eSampleFormat::codes8}, signal);
    const std::optional<tEnvelope> envelope = GetEnvelope(eChanId::ch1, 50e-6, 0.25, 500);
    REQUIRE(envelope);
    // 10,000 samples in 500 steps make 20 samples a step. The 50 µs at either end are 100 samples
    // together, or 5 steps, which leaves 495.
    REQUIRE(envelope->times.size() == 495);  // one for every 20 samples, away from the ends
    for (std::size_t i = 0; i < envelope->times.size(); ++i) {
        const double time = envelope->times[i];
        double low = 9, high = -9;
        // The plain way again: the extremes of the signal within 50 µs on both sides, sample by
        // sample.
        for (int k = -50; k <= 50; ++k)
            low = std::min(low, signal(time + k * 1e-6)), high = std::max(high, signal(time + k * 1e-6));
        // The window touches the clipped part from 2.95 ms on, and there the envelope sets no
        // upper limit. The 10 µs on either side of that point are left out, as the steps of the
        // envelope don't meet it exactly.
        if (time > 2.96e-3) CHECK(envelope->maxima[i] == std::numeric_limits<double>::max());
        if (time < 2.94e-3) CHECK(std::abs(envelope->maxima[i] - high - 0.25) < 0.03);
        if (time < 2.94e-3) CHECK(std::abs(envelope->minima[i] - low + 0.25) < 0.03);
    }
    // A reach of 11 ms is longer than the record, and a digital channel has no voltages; both give
    // no envelope.
    CHECK(!GetEnvelope(eChanId::ch1, 11e-3, 0, 500));
    CHECK(!GetEnvelope(eChanId::d0, 50e-6, 0, 500));
}

TEST_CASE("single points: values at times, and times of values and edges") {
    const auto sine = [](double t) { return 2 * Sine(t, 1e-3); };
    // The hole takes the samples from 1.501 to 1.599 ms. Those at 1.5 and 1.6 ms are its
    // neighbours, which skipHoles falls back on.
    const cRecord record({}, [&](double t) { return t > 1.5005e-3 && t < 1.5995e-3 ? cRecord::noSample : sine(t); });
    struct tCase {
        tMeasDefinition definition;
        double value, tolerance;
        eMeasStatus status = eMeasStatus::ok;
    };
    using enum eMeasType;
    constexpr double step = 1e-6;
    // The time may lie up to half a sample before the first one, so -5.0004 ms has a value and
    // -5.0006 ms is clipped. Edges and crossings count from 1 at the start of the record, and a
    // negative number means falling: edge 3 is the rise at -2 ms after those at -4 and -3, and
    // edge -2 the fall at -3.5 ms. A sine of 2 V passes 1 V at 1/12 of its period and again at
    // 5/12.
    const tCase cases[] = {
        {{.type = valueAtTime, .time = 0.1234567e-3}, sine(0.1234567e-3), 2e-4},
        {{.type = valueAtTime, .time = -5.0004e-3}, sine(-5.0004e-3), 2e-4},  // a little before the first sample
        {{.type = valueAtTime, .time = -5.0006e-3}, 0, 0, eMeasStatus::clipped},
        {{.type = valueAtTime, .time = 4.9994e-3}, sine(4.9994e-3), 2e-4},
        {{.type = valueAtTime, .time = 5e-3}, 0, 0, eMeasStatus::clipped},
        {{.type = valueAtTime, .time = 1.53e-3}, 0, 0, eMeasStatus::incomplete},
        {{.type = valueAtTime, .time = 1.53e-3, .skipHoles = true}, sine(1.5e-3), 2e-4},
        {{.type = valueAtTime, .time = 1.58e-3, .skipHoles = true}, sine(1.6e-3), 2e-4},
        {{.type = timeAtEdge, .edge = 3}, -2e-3, step},  // the one at the start can't be seen
        {{.type = timeAtEdge, .edge = -2}, -3.5e-3, step},
        {{.type = timeAtEdge, .edge = 11}, 0, 0, eMeasStatus::noEdges},
        {{.type = timeAtValue, .level = 1, .crossing = 1}, -5e-3 + 1e-3 / 12, step},
        {{.type = timeAtValue, .level = 1, .crossing = -2}, -4e-3 + 5e-3 / 12, step},
        {{.type = timeAtValue, .level = 2.1}, 0, 0, eMeasStatus::lowSignal},
    };
    for (const tCase& row : cases) {
        // The rows have no names, so a failure is reported with the index of its row.
        const std::string what = std::to_string(&row - cases);
        CAPTURE(what);
        const tMeasResult result = Measure(row.definition);
        CHECK(result.status == row.status);
        // Where no answer is expected, the value means nothing and isn't compared.
        if (row.status == eMeasStatus::ok) CHECK(std::abs(result.value - row.value) <= row.tolerance);
    }
}

TEST_CASE("delay, phase and ratio of two signals") {
    constexpr double cycle = 200e-6, late = 30e-6, step = 1e-6;
    // Both records must exist together, since a delay is taken between two channels. The shift of
    // 0.2 µs keeps the edges off the samples.
    const cRecord first({}, [](double t) { return 2 * Sine(t + 0.2e-6, cycle); });
    // Half as fine, and not around the same reference.
    const cRecord second({.source = eChanId::ch2, .count = 5000, .refIndex = 1000, .interval = 2 * step},
                         [](double t) { return 0.2 + Sine(t + 0.2e-6 - late, cycle); });
    struct tCase {
        tMeasDefinition definition;
        double value, tolerance;
    };
    using enum eMeasType;
    const auto edges = [](int number1, bool rising1, int number2, bool rising2) {
        return std::array<tDelayEdge, 2>{{{number1, rising1}, {number2, rising2}}};
    };
    // Number 0 stands for the edge nearest to the reference, other numbers count from the start of
    // the record. The first rise that can be seen is at -4.8 ms in the first record and at -1.97
    // ms in the second, which makes 2.83 ms. The phase is 360 * 30 / 200 = 54 degrees. Twice the
    // amplitude gives 6.02 dB, and the offset of 0.2 V must not enter into it.
    const tCase cases[] = {
        {{.type = delay}, late, 3 * step},
        {{.type = delay, .delayEdges = edges(0, true, 0, false)}, late - cycle / 2, 3 * step},
        {{.type = delay, .delayEdges = edges(0, false, 0, false)}, late, 3 * step},
        // The first record starts at -5 ms, the second one at -2 ms.
        {{.type = delay, .delayEdges = edges(1, true, 1, true)}, 3e-3 + late - cycle, 3 * step},
        {{.type = delay, .delayEdges = edges(3, false, 1, true)}, 3e-3 + late - 2.5 * cycle, 3 * step},
        {{.type = phase}, 360 * late / cycle, 360 * 3 * step / cycle},
        {{.type = ratioScreen}, 20 * std::log10(2), 0.02},
        {{.type = ratioCycles}, 20 * std::log10(2), 0.02},
    };
    for (const tCase& row : cases) {
        const std::string what = std::to_string(&row - cases);
        CAPTURE(what);
        tMeasDefinition definition = row.definition;
        // The rows leave the second source open, as it is the same for them all.
        definition.source2 = eChanId::ch2;
        const tMeasResult result = Measure(definition);
        CHECK(result.status == eMeasStatus::ok);
        CAPTURE(result.value);
        CHECK(std::abs(result.value - row.value) <= row.tolerance);
        // Whoever looks for this record's edges next finds those around its own reference.
        CHECK(MeasSourceOf(eChanId::ch2, eWindow::main)->Reference() == 1000);
    }
    // With the channels exchanged the delay changes its sign, and so does the phase.
    CHECK(Measure(phase, eChanId::ch2, eChanId::ch1).value == Approx(-54).epsilon(0.1));
    CHECK(Measure(phase, eChanId::ch1, eChanId::ch1).value == 0);
    CHECK(Measure(delay).status == eMeasStatus::noSignal);  // from what?

    // A flat signal has no alternating part, so a ratio with it has no finite value in decibels.
    // The result then stops at 225 in either direction, and the status says that this is a limit.
    const cRecord flat({.source = eChanId::ch3}, [](double) { return 1.0; });
    const tMeasResult loud = Measure(ratioScreen, eChanId::ch1, eChanId::ch3);
    const tMeasResult quiet = Measure(ratioScreen, eChanId::ch3, eChanId::ch1);
    CHECK(loud.value == 225);
    CHECK(loud.status == eMeasStatus::greater);
    CHECK(quiet.value == -225);
    CHECK(quiet.status == eMeasStatus::less);
    const tMeasResult failed = Measure(phase, eChanId::ch1, eChanId::ch3);
    CHECK(failed.status == eMeasStatus::lowSignal);
    CHECK(failed.unit == eBaseUnits::degree);  // its statistics go on
}

TEST_CASE("averaged records tell times within the sample") {
    constexpr double period = 33.37e-6;
    const cRecord record({.mode = eAcqMode::averaging}, [](double t) { return 2 * Sine(t, period); });
    // The period is 33.37 samples, so a whole sample would be 3 percent of it. The resolution
    // asked for below is under 1 percent, which takes times between the samples.
    for (const auto& [type, expected] : {std::pair(eMeasType::period, period),
                                         {eMeasType::frequency, 1 / period},
                                         {eMeasType::positiveWidth, period / 2},
                                         {eMeasType::dutyCycle, 50}}) {
        const tMeasResult result = Measure(type);
        CHECK(std::abs(result.value - expected) < result.resolution);
        CHECK(result.resolution < 0.01 * expected);
    }
}

TEST_CASE("an edge of a few samples is passed between two of them") {
    constexpr double period = 33.37e-6;
    for (const eSampleFormat format : {eSampleFormat::codes8, eSampleFormat::points}) {
        const cRecord record({.format = format}, [](double t) { return 2 * Sine(t, period); });
        // An error below 0.15 of a sample is out of reach for edges that are placed on whole
        // samples.
        CHECK(std::abs(Measure(eMeasType::period).value - period) < 0.15 * record.buffer.time.interval);
        CHECK(std::abs(Measure(eMeasType::positiveWidth).value - period / 2) < 0.15 * record.buffer.time.interval);
    }
}

TEST_CASE("noise doesn't move slow edges") {
    constexpr double period = 4e-3, height = 2;
    for (const bool inverted : {false, true})
        for (const eSampleFormat format : {eSampleFormat::codes8, eSampleFormat::points}) {
            // The same seed for each record, so the four runs differ in format and direction but
            // not in their noise.
            std::minstd_rand random(1);
            std::normal_distribution<double> noise(0, 0.02);
            const cRecord record({.format = format, .inverted = inverted}, [&](double t) {
                const double part = t / period - std::floor(t / period);
                // A triangle that takes 2000 samples for 2 V, or 1 mV a sample. Noise of 20 mV is
                // as much as 20 samples of slope, so the signal passes a level many times on its
                // way.
                return height * std::abs(1 - 2 * part) + noise(random);
            });
            // The time for 0.8 of the measured amplitude on a slope that needs half a period for
            // the full height. Noise makes the amplitude differ a little from 2 V, hence the
            // correction.
            const double edge = 0.8 * period / 2 * Measure(eMeasType::amplitude).value / height;
            CHECK(std::abs(Measure(eMeasType::period).value / period - 1) < 0.003);
            CHECK(std::abs(Measure(eMeasType::riseTime).value / edge - 1) < 0.01);
            CHECK(std::abs(Measure(eMeasType::fallTime).value / edge - 1) < 0.01);
        }
}

TEST_CASE("a slow edge ends before the next one") {
    const cRecord record({.format = eSampleFormat::codes8}, [](double t) {
        const double part = Phase(t, 1e-3);
        // Falls from 2 V to 0.7 V at once, creeps down to 0.23 V and drops to 0 at 0.97 ms,
        // shortly before the next rise. A tenth of the height is 0.2 V, which the slope doesn't
        // reach, so the edge lasts from 0.5 to 0.97 ms.
        return part < 0.5 ? 2 : part < 0.97 ? 1.2 - part : 0;
    });
    CHECK(std::abs(Measure(eMeasType::fallTime).value - 0.47e-3) < 2e-6);
}

TEST_CASE("a slow signal and its copy of more bits pass the middle at the same time") {
    constexpr double step = 8.0 / 200;  // of 8 bits
    // 25 and 25.5 steps of 8 bits, so the peaks lie on a step in one case and halfway between two
    // in the other.
    for (const double height : {1.0, 1.02}) {
        const auto signal = [height](std::minstd_rand& random, double t) {
            // A new distribution for each sample keeps no number back for the next call, so the
            // values follow from the generator alone.
            std::normal_distribution<double> noise(0, 0.02);
            return step * std::round((height * Sine(t, 4e-3) + noise(random)) / step);
        };
        // Two generators with the same seed give both records the same noise. The signal is
        // rounded to steps of 8 bits beforehand, so the copy gains bits but no detail.
        std::minstd_rand random(1), again(1);
        const cRecord first({.format = eSampleFormat::codes8}, [&](double t) { return signal(random, t); });
        const cRecord copy({.source = eChanId::ch2}, [&](double t) { return signal(again, t); });
        const tMeasResult delay = Measure({.type = eMeasType::delay, .source2 = eChanId::ch2});
        CHECK(delay.status == eMeasStatus::ok);
        CHECK(std::abs(delay.value) < 1e-6);
    }
}

TEST_CASE("a gate chooses the samples") {
    const cRecord record({}, [](double t) { return t < 0 ? -1 : 2; });
    // Both ends of the gate belong to it: samples 4999 to 5001 are -1, 2 and 2, with a mean of 1.
    // Sample 5000 is the one at time 0.
    tMeasDefinition definition{.type = eMeasType::average, .gate = {true, 4999, 5001}};
    CHECK(Measure(definition).value == Approx(1).epsilon(0.01));
    // A gate that reaches beyond the record is cut at its end; one that lies wholly outside, as
    // below, has no samples to offer.
    definition.gate = {true, 9000, 90'000};
    CHECK(Measure(definition).value == Approx(2).epsilon(0.01));
    definition.gate = {true, 90'000, 90'010};
    CHECK(Measure(definition).status == eMeasStatus::incomplete);
}

TEST_CASE("a clamping probe's lost samples come from the second channel") {
    // A current of 1 mA in pulses of 2 A: the first channel shows it up to 10 mA.
    const auto current = [](double t) { return Phase(t + 0.5e-6, 1e-3) < 0.25 ? 2 : 1e-3 + 0.5e-3 * Sine(t, 50e-6); };
    // The limits of the clamp belong to the display settings, which outlast this test, so they are
    // put back at its end. The checks in between go on after a failure and can't skip that.
    ChangeDisplaySettings([](tDisplaySettings& settings) { settings.clamps[0] = {-10e-3, 10e-3, true}; });
    const cRecord fine({.range = 30e-3}, [&](double t) { return std::min(current(t), 12e-3); });
    const cRecord coarse({.source = eChanId::ch2}, current);
    struct tCase {
        eMeasType type;
        double value, tolerance;
    };
    using enum eMeasType;
    // A signal that is high for a quarter of the time deviates by √(0.25 * 0.75) of its height,
    // here 1.999 A.
    const double deviation = std::sqrt(0.25 * 0.75) * 1.999;
    // The mean is a quarter of 2 A and three quarters of 1 mA. The area is that mean over 10 ms,
    // divided by 3600 to get from seconds to hours. Peaks and amplitude reach from 0.5 mA, which
    // the fine channel shows, to 2 A, which the coarse one does.
    const tCase cases[] = {
        {averageDualScreen, 0.25 * 2 + 0.75e-3, 5e-4},
        {averageDualCycles, 0.25 * 2 + 0.75e-3, 2e-3},
        {areaDualScreen, (0.25 * 2 + 0.75e-3) * 10e-3 / 3600, 1e-8},
        {rmsDcDual, 1, 2e-3},
        {rmsAcDualScreen, deviation, 2e-3},
        {peakToPeakDual, 2 - 0.5e-3, 3e-3},
        {amplitudeDual, 2 - 0.5e-3, 3e-3},
        {baseDual, 0.5e-3, 0.1e-3},
    };
    for (const tCase& row : cases) {
        CAPTURE(FindMeasType(row.type)->text.text);
        // The answer must not depend on which of the two channels is named first.
        for (const bool exchanged : {false, true}) {
            const tMeasResult result = exchanged ? Measure(row.type, eChanId::ch2, eChanId::ch1)
                                                 : Measure(row.type, eChanId::ch1, eChanId::ch2);
            CAPTURE(result.value);
            CHECK(result.status == eMeasStatus::ok);
            CHECK(std::abs(result.value - row.value) <= row.tolerance);
        }
    }
    const tMeasResult result = Measure(amplitudeDual, eChanId::ch1, eChanId::ch2);
    CHECK(result.y1Source == eChanId::ch1);
    CHECK(result.y2Source == eChanId::ch2);
    ChangeDisplaySettings([](tDisplaySettings& settings) { settings.clamps[0] = {}; });
}

TEST_CASE("times of digital channels") {
    // The buffer is shared and not made for this test. It is copied first and put back at the end,
    // before the words that its data points to are gone.
    tWaveBuffer& buffer = *GetSigWaveBuffer(eChanId::d0, eWaveType::screenMain);
    const tWaveBuffer before = buffer;
    // D0: a clock of 20 samples, high for 5. D1: the same, 3 samples later. No data in the last 100 samples.
    std::vector<std::uint16_t> words(1000);
    // Two bits for a channel: the lower one is its level, the upper one marks a sample without
    // data. So D1 sits at bit 2, and 0xAAAA marks the channels as empty. Adding 17 modulo 20 is
    // the same as 3 samples later.
    for (int i = 0; i < 1000; ++i)
        words[static_cast<std::size_t>(i)] =
            static_cast<std::uint16_t>(i < 900 ? (i % 20 < 5) | ((i + 17) % 20 < 5) << 2 : 0xAAAA);
    buffer.format = eSampleFormat::bits;
    buffer.time = {0, 1e-6, 500, 1000, 0, 999, 1000};
    buffer.data = reinterpret_cast<std::byte*>(words.data());
    buffer.ResetAnalysis();
    buffer.flags.Set(eWaveFlag::filled);
    struct tCase {
        tMeasDefinition definition;
        double value;
    };
    using enum eMeasType;
    // Sample 500 is time 0 and a rising edge of D0. So 4.4 µs is nearest to sample 504, the last
    // high one, and 4.6 µs to 505. The edge at sample 0 can't be seen, which makes the second one
    // sample 40, at -460 µs. A delay of 3 in 20 samples is 54 degrees.
    const tCase cases[] = {
        {{.type = frequency}, 50e3},
        {{.type = period}, 20e-6},
        {{.type = positiveWidth}, 5e-6},
        {{.type = negativeWidth}, 15e-6},
        {{.type = dutyCycle}, 25},
        {{.type = bitRate}, 200e3},
        {{.type = valueAtTime, .time = 4.4e-6}, 1},
        {{.type = valueAtTime, .time = 4.6e-6}, 0},
        {{.type = timeAtEdge, .edge = 2}, -460e-6},
        {{.type = completeness}, 90},
        {{.type = delay, .source2 = eChanId::d1}, 3e-6},
        {{.type = phase, .source2 = eChanId::d1}, 54},
    };
    for (tCase row : cases) {
        CAPTURE(FindMeasType(row.definition.type)->text.text);
        row.definition.source1 = eChanId::d0;
        const tMeasResult result = Measure(row.definition);
        CHECK(result.status == eMeasStatus::ok);
        CHECK(result.value == Approx(row.value));
    }
    // A mean needs voltages, which a digital channel doesn't have.
    CHECK(Measure(eMeasType::average, eChanId::d0).status == eMeasStatus::error);
    // The copy would also turn the count of fills back. It is kept aside and goes on by one, so
    // that the restored buffer doesn't carry a count that stood for other samples.
    const std::uint32_t fills = buffer.fills;
    buffer = before;
    buffer.fills = fills + 1;
}
