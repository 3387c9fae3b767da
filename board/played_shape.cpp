/*
 * Turns a table of played points into curves of straight lines, as it looks behind a low-pass. The
 * constructor reduces the runs to knots and fixes the period. The curves wait for Build, which the
 * accessors in the header start once through Ensure. Build draws the period in blocks with Smooth,
 * which takes the table's own lines from Kinks, levels from Filtered and extra points from Bend. A
 * period that is one block may also get a row of evenly spaced levels, and FitSine then tests
 * whether a cosine can stand for it.
 */
#include "board/played_shape.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <complex>
#include <numbers>

namespace board {

namespace {

// The step response of the low-pass, and its integral, without the plain step and ramp: what is left near a kink.
class Response {
public:
    static constexpr double reach = 5;  // standard deviations

    // Both tables hold the side x >= 0: the normal distribution's upper tail Q(x) for a step, and
    // its density minus x * Q(x) for a change of slope. At 0 these are 0.5 and about 0.399.
    Response() {
        for (int i = 0; i < entries; ++i) {
            const double x = static_cast<double>(i) / density, rest = std::erfc(x / std::numbers::sqrt2) / 2;
            mStep[i] = rest;
            mRamp[i] = std::exp(-x * x / 2) / std::sqrt(2 * std::numbers::pi) - x * rest;
        }
    }
    // The filtered level runs ahead of a step and lags after it: about +0.159 at x = -1 and -0.159
    // at x = 1. At 0 it gives -0.5, because Filtered counts a kink at t as passed.
    double Step(double x) const { return x < 0 ? At(mStep, -x) : -At(mStep, x); }
    double Ramp(double x) const { return At(mRamp, std::abs(x)); }

private:
    // At reads entry i + 1, and i is at most 319 for x below reach, so the table must go on to x =
    // reach.
    static constexpr int density = 64, entries = static_cast<int>(reach) * density + 2;
    static double At(const std::array<double, entries>& table, double x) {
        if (x >= reach) return 0;
        const double place = x * density;
        const int i = static_cast<int>(place);
        return table[i] + (table[i + 1] - table[i]) * (place - i);
    }
    std::array<double, entries> mStep, mRamp;
};

const Response& TheResponse() {
    static const Response response;
    return response;
}

// A round that is this much shorter than the low-pass's response is seen as its mean.
constexpr double blurred = 0.6;

}  // namespace

PlayedShape::PlayedShape(std::shared_ptr<const PlayedTable> table, double spread)
    : mTable(std::move(table)), mSpread(spread), mLines(mTable->interpolate) {
    for (const PlayedTable::Run& run : mTable->runs) {
        // At least one run must be left, since Kinks and Build take the last or first of what they
        // find. MakePlayed returns a constant for a table without points.
        if (run.rounds == 0 || run.points.empty()) continue;
        const double length = static_cast<double>(run.points.size()) * mTable->pointTime;
        mRuns.push_back({Knots(run, length), mPeriod, length, static_cast<double>(run.rounds)});
        mPeriod += length * static_cast<double>(run.rounds);
    }
    // A lone run repeats itself for ever, so one round of it is already the period.
    if (mRuns.size() == 1) {
        mPeriod = mRuns[0].length;
        mRuns[0].rounds = 1;
    }
}

// The points that matter. Those much closer together than the low-pass can tell are joined.
std::vector<PlayedShape::Knot> PlayedShape::Knots(const PlayedTable::Run& run, double length) {
    const bool isBlurred = mSpread > blurred * length;
    // With a spread of 80 ticks and 5120 points of 1 tick, a cell is min(10, 20) = 10 ticks and
    // ten points become one knot. A blurred round becomes a single knot at its mean.
    const double point = mTable->pointTime, cell = isBlurred ? length : std::min(mSpread / 8, length / 256);
    const std::size_t count = run.points.size();
    const std::size_t joined = isBlurred ? count : point < cell ? static_cast<std::size_t>(cell / point) : 1;
    if (joined > 1) mLines = true;
    // A held point lasts until the next one, so the mean of the first ten belongs at 4.5 + 0.5 = 5
    // points. An unjoined step keeps its starting place.
    const double middle = mTable->interpolate ? 0 : joined > 1 ? point / 2 : 0;
    std::vector<Knot> knots;
    for (std::size_t i = 0; i < count; i += joined) {
        const std::size_t end = std::min(i + joined, count);
        double sum = 0;
        for (std::size_t k = i; k < end; ++k) sum += run.points[k];
        knots.push_back({static_cast<double>(i + end - 1) / 2 * point + middle, sum / static_cast<double>(end - i)});
        mTableRange = {std::min(mTableRange.min, knots.back().level), std::max(mTableRange.max, knots.back().level)};
        // In the middle of a flat part a point says nothing.
        const std::size_t last = knots.size() - 1;
        // The first and last knot of a flat part stay, so that lines into and out of it keep their
        // slopes: 1, 1, 1, 1 leaves the first and the fourth.
        if (last > 1 && knots[last].level == knots[last - 1].level && knots[last].level == knots[last - 2].level)
            knots[last - 1] = knots[last], knots.pop_back();
    }
    const auto differs = [&](const Knot& knot) { return knot.level != knots[0].level; };
    if (std::none_of(knots.begin(), knots.end(), differs)) knots.resize(1);
    return knots;
}

// The table's own lines around a stretch of time, with a knot on either side of it.
std::vector<PlayedShape::Kink> PlayedShape::Kinks(double from, double to) const {
    std::vector<Kink> kinks;
    const double base = std::floor(from / mPeriod) * mPeriod, place = from - base;
    std::size_t run = mRuns.size() - 1;
    while (run > 0 && mRuns[run].start > place) --run;
    // Starts a round early, because the first knot of a round may lie behind the round's start and
    // so behind from.
    double round =
        std::clamp(std::floor((place - mRuns[run].start) / mRuns[run].length) - 1, 0.0, mRuns[run].rounds - 1);
    double turn = base;
    if (round == 0) {  // begin with the last round of the run before
        turn -= run == 0 ? mPeriod : 0;
        run = run == 0 ? mRuns.size() - 1 : run - 1;
        round = mRuns[run].rounds - 1;
    }
    for (bool enough = false; !enough;) {
        const double start = turn + mRuns[run].start + round * mRuns[run].length;
        for (const Knot& knot : mRuns[run].knots) {
            const double at = start + knot.at;
            if (!mLines && !kinks.empty() && kinks.back().after == knot.level) {
                enough = at > to;
                continue;
            }
            // Of the kinks up to from the two latest stay: the line at from begins at the second,
            // whose turn needs the slope before it.
            if (at <= from && kinks.size() > 1) kinks.erase(kinks.begin());
            kinks.push_back({at, mLines || kinks.empty() ? knot.level : kinks.back().after, knot.level, 0, 0});
            if ((enough = at > to)) break;
        }
        if (++round < mRuns[run].rounds) continue;
        round = 0;
        if (++run < mRuns.size()) continue;
        run = 0;
        turn += mPeriod;
    }
    // The last line needs an end to get a slope from. For steps the walk can stop at a repeated
    // level without leaving a kink past to.
    if (kinks.back().at <= to) kinks.push_back({to + 1, kinks.back().after, kinks.back().after, 0, 0});
    for (std::size_t i = 0; i + 1 < kinks.size(); ++i) {
        kinks[i].slope = (kinks[i + 1].before - kinks[i].after) / (kinks[i + 1].at - kinks[i].at);
        kinks[i].turn = i > 0 ? kinks[i].slope - kinks[i - 1].slope : 0;
    }
    return kinks;
}

// Takes the plain line at t and adds what the low-pass changes for the kinks within reach on both
// sides. At a step from 0 to 1 the line already has level 1, and Step(0) = -0.5 makes it 0.5; a
// turn of 1 adds 0.399 times the spread. The kinks must be in order of time.
double PlayedShape::Filtered(const std::vector<Kink>& kinks, double t) const {
    const auto later = [](double at, const Kink& kink) { return at < kink.at; };
    const double reach = Response::reach * mSpread;
    const auto next = std::upper_bound(kinks.begin(), kinks.end(), t, later);
    const Kink& line = next == kinks.begin() ? kinks.front() : *(next - 1);
    double level = line.after + line.slope * (t - line.at);
    const auto add = [&](const Kink& kink) {
        const double x = (t - kink.at) / mSpread;
        level += (kink.after - kink.before) * TheResponse().Step(x) + kink.turn * mSpread * TheResponse().Ramp(x);
    };
    for (auto kink = next; kink != kinks.end() && kink->at < t + reach; ++kink) add(*kink);
    for (auto kink = next; kink != kinks.begin() && (kink - 1)->at > t - reach; --kink) add(*(kink - 1));
    return level;
}

LineCurve PlayedShape::Smooth(double from, double to) const {
    const double reach = Response::reach * mSpread, size = mTableRange.max - mTableRange.min;
    const std::vector<Kink> kinks = Kinks(from - reach, to + reach);
    const double tolerance = (kinks.size() > 1000 ? 2e-3 : 2e-4) * size;
    // Where the curve may bend: around every kink that can be seen behind the low-pass.
    std::vector<double> places{from, to};
    const auto place = [&](double at) {
        if (at > from && at < to) places.push_back(at);
    };
    for (const Kink& kink : kinks) {
        const double strength = std::abs(kink.after - kink.before) + std::abs(kink.turn) * mSpread;
        // A change above 2 % of the table's range gets places at 1, 2, 3 and 4 spreads on either
        // side, one above 0.01 % just at 2 spreads.
        const int width = strength > 0.02 * size ? 4 : strength > 1e-4 * size ? 2 : 0;
        place(kink.at);
        for (int i = width > 2 ? 1 : 2; i <= width; ++i) {
            place(kink.at - i * mSpread);
            place(kink.at + i * mSpread);
        }
    }
    std::sort(places.begin(), places.end());
    const double close = std::min(mSpread / 4, (to - from) / 64);
    LineCurve curve;
    double last = from, level = Filtered(kinks, from);
    curve.Add(0, level);
    for (std::size_t i = 1; i < places.size(); ++i) {
        // Crowded places are passed over, but the final one is to itself and must stay, or the
        // curve would end short of its length.
        if (places[i] - last < close && i + 1 < places.size()) continue;
        if (places[i] <= last) continue;
        const double next = Filtered(kinks, places[i]);
        Bend(curve, kinks, from, last, level, places[i], next, tolerance, 0);
        curve.Add(places[i] - from, next);
        last = places[i];
        level = next;
    }
    curve.Finish();
    return curve;
}

// Halves a line until it follows the curve.
void PlayedShape::Bend(LineCurve& curve, const std::vector<Kink>& kinks, double zero, double from, double start,
                       double to, double end, double tolerance, int depth) const {
    // Only the middle is compared. A lone step's flank, taken from 4 spreads before to 4 after,
    // meets the straight line exactly there and would pass as straight, which is why Smooth begins
    // with places around the kinks. Halving stops after 9 levels, at 512 pieces at most.
    const double middle = (from + to) / 2, level = Filtered(kinks, middle);
    if (depth > 8 || std::abs(level - (start + end) / 2) < tolerance) return;
    Bend(curve, kinks, zero, from, start, middle, level, tolerance, depth + 1);
    curve.Add(middle - zero, level);
    Bend(curve, kinks, zero, middle, level, to, end, tolerance, depth + 1);
}

// Rounds far from a run's ends are all alike.
void PlayedShape::Build() const {
    const auto append = [this](LineCurve curve, double start, double length, double rounds) {
        mBlocks.push_back({std::move(curve), start, length, rounds, AreaOf(mBlocks)});
    };
    const auto add = [&](double start, double length, double rounds) {
        append(Smooth(start, start + length), start, length, rounds);
    };
    for (const Run& run : mRuns) {
        // Rounds near a run's ends feel its neighbours. With a spread of 10 and rounds of 100
        // ticks that makes ceil(0.5) + 1 = 2 rounds at either end, so of 1000 rounds 996 share one
        // curve.
        const double ends = mRuns.size() == 1 ? 0 : std::ceil(Response::reach * mSpread / run.length) + 1;
        if (run.rounds <= 2 * ends + 1) {
            add(run.start, run.length * run.rounds, 1);
            continue;
        }
        const double start = run.start + run.length * ends, rounds = run.rounds - 2 * ends;
        add(run.start, run.length * ends, 1);
        if (run.knots.size() == 1) {
            LineCurve flat;
            flat.Add(0, run.knots[0].level);
            flat.Add(run.length * rounds, run.knots[0].level);
            flat.Finish();
            append(std::move(flat), start, run.length * rounds, 1);
        } else {
            add(start, run.length, rounds);
        }
        add(run.start + run.length * (run.rounds - ends), run.length * ends, 1);
    }
    mAll = mBlocks.front().curve.All();
    for (const Block& block : mBlocks)
        mAll = {std::min(mAll.min, block.curve.All().min), std::max(mAll.max, block.curve.All().max)};
    if (mBlocks.size() == 1 && (MakeRow(14) || MakeRow(16))) FitSine();
    // Set last, so that a thread which sees it also sees the blocks, the range and the shortcut.
    // Code that runs inside Build must use the members, not Blocks(), All() or Short(), which
    // would enter call_once again from within.
    mIsBuilt.store(true, std::memory_order_release);
}

bool PlayedShape::MakeRow(int bits) const {
    const LineCurve& curve = mBlocks[0].curve;
    const double step = mPeriod / (1 << bits), size = mAll.max - mAll.min;
    // Half a place may change the level by 0.05 % of the range. That admits about 16 ranges per
    // period with 14 bits and 65 with 16; a sine needs pi. On refusal the row stays empty.
    if (curve.Steepest(1e-3 * size) * step / 2 > 5e-4 * size) return false;
    std::vector<float>& row = mShortcut.row;
    row.resize(std::size_t{1} << bits);
    std::size_t line = 0;
    for (std::size_t i = 0; i < row.size(); ++i) {
        const double place = (static_cast<double>(i) + 0.5) * step;
        while (place > curve.End(line) && line + 1 < curve.Lines()) ++line;
        row[i] = static_cast<float>(curve.Level(line, place));
    }
    return true;
}

// Gets amplitude and phase from the row's first harmonic, then compares the cosine with the row
// place by place. One level off by more than 0.07 % of the range leaves amplitude at 0, and
// samplers then use the row.
void PlayedShape::FitSine() const {
    const std::vector<float>& row = mShortcut.row;
    const auto count = static_cast<double>(row.size());
    std::complex<double> first = 0;
    double sum = 0;
    const std::complex<double> turn = std::polar(1.0, -2 * std::numbers::pi / count);
    std::complex<double> angle = std::sqrt(turn);  // the places stand in the middle of their parts
    for (const float level : row) {
        first += static_cast<double>(level) * angle;
        sum += level;
        angle *= turn;
    }
    const double amplitude = 2 * std::abs(first) / count, offset = sum / count;
    const std::complex<double> phase = first / std::abs(first);
    angle = std::sqrt(turn);
    for (const float level : row) {
        const double sine = offset + amplitude * (phase * std::conj(angle)).real();
        if (std::abs(level - sine) > 7e-4 * (mAll.max - mAll.min)) return;
        angle *= turn;
    }
    mShortcut.amplitude = amplitude;
    mShortcut.offset = offset;
    // The cast wraps negative values: a peak at a quarter of the period gives 2^30, one at three
    // quarters comes out as -2^30 and becomes 3 * 2^30.
    mShortcut.peak = static_cast<std::uint32_t>(std::llround(-std::arg(first) / (2 * std::numbers::pi) * 0x1p32));
}

}  // namespace board
