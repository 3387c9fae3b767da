#include "board/played_signal.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <mutex>
#include <numbers>
#include <utility>

namespace board {

namespace {

// The step response of the low-pass, and its integral, without the plain step and ramp: what is left near a kink.
class Response {
public:
    static constexpr double reach = 5;  // standard deviations

    Response() {
        for (int i = 0; i < entries; ++i) {
            const double x = static_cast<double>(i) / density, rest = std::erfc(x / std::numbers::sqrt2) / 2;
            mStep[i] = rest;
            mRamp[i] = std::exp(-x * x / 2) / std::sqrt(2 * std::numbers::pi) - x * rest;
        }
    }
    double Step(double x) const { return x < 0 ? At(mStep, -x) : -At(mStep, x); }
    double Ramp(double x) const { return At(mRamp, std::abs(x)); }

private:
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

// Straight lines from knot to knot over one stretch of time.
class Curve {
public:
    void Add(double at, double level) {
        if (!mAt.empty())
            mArea.push_back(mArea.back() + (mLevel.back() + level) / 2 * (at - mAt.back()));
        else
            mArea.push_back(0);
        mAt.push_back(at);
        mLevel.push_back(level);
    }
    void Finish() {
        mBuckets.resize(std::max<std::size_t>(Lines() / 2, 1) + 1);
        mPerTick = static_cast<double>(mBuckets.size() - 1) / mAt.back();
        for (std::size_t line = 0, i = 0; i < mBuckets.size(); ++i) {
            while (line + 1 < Lines() && mAt[line + 1] * mPerTick <= static_cast<double>(i)) ++line;
            mBuckets[i] = static_cast<std::uint32_t>(line);
        }
        for (std::size_t line = 0; line < Lines(); line += group) mGroups.push_back(Reach(line, line + group));
        mAll = Reach(0, Lines());
    }

    std::size_t Lines() const { return mAt.size() - 1; }
    double End(std::size_t line) const { return mAt[line + 1]; }
    const Range& All() const { return mAll; }
    double Area() const { return mArea.back(); }

    std::size_t LineAt(double place) const {
        const auto bucket = static_cast<std::size_t>(std::max(place * mPerTick, 0.0));
        if (bucket + 1 >= mBuckets.size()) return Lines() - 1;
        const auto first = mAt.begin() + mBuckets[bucket] + 1, last = mAt.begin() + mBuckets[bucket + 1] + 1;
        return static_cast<std::size_t>(std::upper_bound(first, last, place) - mAt.begin()) - 1;
    }
    double Level(std::size_t line, double place) const {
        return mLevel[line] + (mLevel[line + 1] - mLevel[line]) * ((place - mAt[line]) / (mAt[line + 1] - mAt[line]));
    }
    bool IsFlat(std::size_t line) const { return mLevel[line] == mLevel[line + 1]; }
    double AreaUpTo(double place) const {
        const std::size_t line = LineAt(place);
        return mArea[line] + (mLevel[line] + Level(line, place)) / 2 * (place - mAt[line]);
    }
    double Steepest() const {
        double slope = 0;
        for (std::size_t i = 0; i < Lines(); ++i)
            slope = std::max(slope, std::abs(mLevel[i + 1] - mLevel[i]) / (mAt[i + 1] - mAt[i]));
        return slope;
    }

    void Extend(Range& range, double from, double to) const {
        const std::size_t first = LineAt(from), last = LineAt(to);
        const double start = Level(first, from), end = Level(last, to);
        range = {std::min({range.min, start, end}), std::max({range.max, start, end})};
        for (std::size_t knot = first + 1; knot <= last;) {
            const bool whole = knot % group == 0 && knot + group <= last;
            const Range part = whole ? mGroups[knot / group] : Range{mLevel[knot], mLevel[knot]};
            range = {std::min(range.min, part.min), std::max(range.max, part.max)};
            knot += whole ? group : 1;
        }
    }

    // The first place from `from` on where the level reaches the threshold; negative when it doesn't.
    double Crossing(double from, double threshold, Direction direction) const {
        std::size_t line = LineAt(from);
        double start = Level(line, from), at = from;
        for (;;) {
            const double end = mLevel[line + 1];
            if (direction == Direction::rising ? start < threshold && end >= threshold
                                               : start > threshold && end <= threshold)
                return at + (mAt[line + 1] - at) * (threshold - start) / (end - start);
            ++line;
            while (line % group == 0 && line < Lines() && !Crosses(mGroups[line / group], threshold, direction))
                line += group;
            if (line >= Lines()) return -1;
            start = mLevel[line];
            at = mAt[line];
        }
    }

private:
    static constexpr std::size_t group = 32;

    Range Reach(std::size_t first, std::size_t last) const {
        const auto [min, max] =
            std::minmax_element(mLevel.begin() + first, mLevel.begin() + std::min(last, Lines()) + 1);
        return {*min, *max};
    }

    std::vector<double> mAt, mLevel, mArea;  // the area below the lines up to each knot
    std::vector<std::uint32_t> mBuckets;     // the line at evenly spread places
    std::vector<Range> mGroups;
    double mPerTick = 0;
    Range mAll{};
};

// A table behind its low-pass, as lines.
class Shape {
public:
    Shape(std::shared_ptr<const PlayedTable> table, double spread)
        : mTable(std::move(table)), mSpread(spread), mLines(mTable->interpolate) {
        for (const PlayedTable::Run& run : mTable->runs) {
            if (run.rounds == 0 || run.points.empty()) continue;
            const double length = static_cast<double>(run.points.size()) * mTable->pointTime;
            mRuns.push_back({Knots(run, length), mPeriod, length, static_cast<double>(run.rounds)});
            mPeriod += length * static_cast<double>(run.rounds);
        }
        if (mRuns.size() == 1) {
            mPeriod = mRuns[0].length;
            mRuns[0].rounds = 1;
        }
    }

    struct Block {
        Curve curve;
        double start, length, rounds;
        double areaBefore;
    };
    const std::vector<Block>& Blocks() const {
        std::call_once(mBuilt, [this] { Build(); });
        return mBlocks;
    }
    double Period() const { return mPeriod; }
    double Spread() const { return mSpread; }
    const std::shared_ptr<const PlayedTable>& Table() const { return mTable; }
    Range All() const {
        Blocks();
        return mAll;
    }
    double Area() const { return Blocks().back().areaBefore + Blocks().back().rounds * Blocks().back().curve.Area(); }

private:
    struct Knot {
        double at, level;
    };
    struct Run {
        std::vector<Knot> knots;  // of one round
        double start, length, rounds;
    };
    struct Kink {
        double at, before, after;  // the levels at its two sides
        double slope;              // from here on
        double turn;               // the slope's change here
    };

    // The points that matter. Those much closer together than the low-pass can tell are joined.
    std::vector<Knot> Knots(const PlayedTable::Run& run, double length) {
        const double point = mTable->pointTime, cell = std::min(mSpread / 8, length / 256);
        const std::size_t count = run.points.size();
        const std::size_t joined = point < cell ? static_cast<std::size_t>(cell / point) : 1;
        if (joined > 1) mLines = true;
        const double middle = mTable->interpolate ? 0 : joined > 1 ? point / 2 : 0;
        std::vector<Knot> knots;
        for (std::size_t i = 0; i < count; i += joined) {
            const std::size_t end = std::min(i + joined, count);
            double sum = 0;
            for (std::size_t k = i; k < end; ++k) sum += run.points[k];
            knots.push_back(
                {static_cast<double>(i + end - 1) / 2 * point + middle, sum / static_cast<double>(end - i)});
            mTableRange = {std::min(mTableRange.min, knots.back().level),
                           std::max(mTableRange.max, knots.back().level)};
            // In the middle of a flat part a point says nothing.
            const std::size_t last = knots.size() - 1;
            if (last > 1 && knots[last].level == knots[last - 1].level && knots[last].level == knots[last - 2].level)
                knots[last - 1] = knots[last], knots.pop_back();
        }
        return knots;
    }

    // The table's own lines around a stretch of time, with a knot on either side of it.
    std::vector<Kink> Kinks(double from, double to) const {
        std::vector<Kink> kinks;
        const double base = std::floor(from / mPeriod) * mPeriod, place = from - base;
        std::size_t run = mRuns.size() - 1;
        while (run > 0 && mRuns[run].start > place) --run;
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
        if (kinks.back().at <= to) kinks.push_back({to + 1, kinks.back().after, kinks.back().after, 0, 0});
        for (std::size_t i = 0; i + 1 < kinks.size(); ++i) {
            kinks[i].slope = (kinks[i + 1].before - kinks[i].after) / (kinks[i + 1].at - kinks[i].at);
            kinks[i].turn = i > 0 ? kinks[i].slope - kinks[i - 1].slope : 0;
        }
        return kinks;
    }

    double Filtered(const std::vector<Kink>& kinks, double t) const {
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

    Curve Smooth(double from, double to) const {
        const double reach = Response::reach * mSpread, size = mTableRange.max - mTableRange.min;
        const std::vector<Kink> kinks = Kinks(from - reach, to + reach);
        // Where the curve may bend: around every kink that can be seen behind the low-pass.
        std::vector<double> places{from, to};
        const auto place = [&](double at) {
            if (at > from && at < to) places.push_back(at);
        };
        for (const Kink& kink : kinks) {
            const double strength = std::abs(kink.after - kink.before) + std::abs(kink.turn) * mSpread;
            const int width = strength > 0.02 * size ? 4 : strength > 1e-4 * size ? 2 : 0;
            place(kink.at);
            for (int i = width > 2 ? 1 : 2; i <= width; ++i) {
                place(kink.at - i * mSpread);
                place(kink.at + i * mSpread);
            }
        }
        std::sort(places.begin(), places.end());
        const double close = std::min(mSpread / 4, (to - from) / 64);
        Curve curve;
        double last = from, level = Filtered(kinks, from);
        curve.Add(0, level);
        for (std::size_t i = 1; i < places.size(); ++i) {
            if (places[i] - last < close && i + 1 < places.size()) continue;
            if (places[i] <= last) continue;
            const double next = Filtered(kinks, places[i]);
            Bend(curve, kinks, from, last, level, places[i], next, 1e-4 * size, 0);
            curve.Add(places[i] - from, next);
            last = places[i];
            level = next;
        }
        curve.Finish();
        return curve;
    }

    // Halves a line until it follows the curve.
    void Bend(Curve& curve, const std::vector<Kink>& kinks, double zero, double from, double start, double to,
              double end, double tolerance, int depth) const {
        const double middle = (from + to) / 2, level = Filtered(kinks, middle);
        if (depth > 8 || std::abs(level - (start + end) / 2) < tolerance) return;
        Bend(curve, kinks, zero, from, start, middle, level, tolerance, depth + 1);
        curve.Add(middle - zero, level);
        Bend(curve, kinks, zero, middle, level, to, end, tolerance, depth + 1);
    }

    // Rounds far from a run's ends are all alike: one stands for them.
    void Build() const {
        const auto add = [this](double start, double length, double rounds) {
            const double area =
                mBlocks.empty() ? 0 : mBlocks.back().areaBefore + mBlocks.back().rounds * mBlocks.back().curve.Area();
            mBlocks.push_back({Smooth(start, start + length), start, length, rounds, area});
        };
        for (const Run& run : mRuns) {
            const double ends = mRuns.size() == 1 ? 0 : std::ceil(Response::reach * mSpread / run.length) + 1;
            if (run.rounds <= 2 * ends + 1) {
                add(run.start, run.length * run.rounds, 1);
                continue;
            }
            add(run.start, run.length * ends, 1);
            add(run.start + run.length * ends, run.length, run.rounds - 2 * ends);
            add(run.start + run.length * (run.rounds - ends), run.length * ends, 1);
        }
        mAll = mBlocks.front().curve.All();
        for (const Block& block : mBlocks)
            mAll = {std::min(mAll.min, block.curve.All().min), std::max(mAll.max, block.curve.All().max)};
    }

    std::shared_ptr<const PlayedTable> mTable;
    double mSpread, mPeriod = 0;
    bool mLines;  // the table's points are joined by lines, not by steps
    std::vector<Run> mRuns;
    Range mTableRange{std::numeric_limits<double>::max(), std::numeric_limits<double>::lowest()};

    mutable std::once_flag mBuilt;  // most signals are replaced before anybody looks
    mutable std::vector<Block> mBlocks;
    mutable Range mAll{};
};

class Played : public Signal {
public:
    Played(std::shared_ptr<const Shape> shape, double gain, double offset)
        : mShape(std::move(shape)), mGain(gain), mOffset(offset), mPeriod(mShape->Period()) {
        // Of the period, in parts of 2^128: exact for months.
        mStep = static_cast<Wide>(std::ldexp(1.0L / static_cast<long double>(mPeriod), 127)) << 1;
    }

    double Level(Time t) const override {
        const Spot spot = SpotAt(PlaceOf(t));
        return Volts(spot.block->curve.Level(spot.block->curve.LineAt(spot.place), spot.place));
    }

    Time NextCrossing(Time t, double threshold, Direction direction, Time limit) const override {
        const double level = (threshold - mOffset) / mGain;
        if (mGain < 0) direction = direction == Direction::rising ? Direction::falling : Direction::rising;
        if (!Crosses(mShape->All(), level, direction)) return never;
        Spot spot = SpotAt(PlaceOf(t));
        double way = -spot.place;  // from t to the start of the round
        double rounds = spot.block->rounds - spot.round;
        const auto& blocks = mShape->Blocks();
        for (std::size_t i = 0; i <= blocks.size() + 1; ++i) {
            const Block& block = *spot.block;
            // The rest of the round, one more, and then no other one can differ.
            if (Crosses(block.curve.All(), level, direction))
                for (int more = 0; more < 2 && more < rounds; ++more) {
                    const double at = block.curve.Crossing(more == 0 ? spot.place : 0, level, direction);
                    if (at >= 0) return Found(t, way + more * block.length + at, limit);
                }
            way += rounds * block.length;
            if (way > static_cast<double>(limit - t)) return never;
            spot.block = &block == &blocks.back() ? &blocks.front() : &block + 1;
            spot.place = 0;
            rounds = spot.block->rounds;
        }
        return never;
    }

    Range Extremes(Time from, Time to) const override {
        const double length = static_cast<double>(to - from);
        Range range = mShape->All();
        if (length < mPeriod) {
            range = {std::numeric_limits<double>::max(), std::numeric_limits<double>::lowest()};
            Spot spot = SpotAt(PlaceOf(from));
            double rest = length, rounds = spot.block->rounds - spot.round;
            for (;;) {
                const Block& block = *spot.block;
                const double inRound = std::min(rest, block.length - spot.place);
                block.curve.Extend(range, spot.place, spot.place + inRound);
                rest -= inRound;
                if (rest <= 0) break;
                spot.place = 0;
                if (--rounds >= 1) {
                    if (rest < block.length) continue;
                    range = {std::min(range.min, block.curve.All().min), std::max(range.max, block.curve.All().max)};
                    const double whole = std::min(rounds, std::floor(rest / block.length));
                    rest -= whole * block.length;
                    rounds -= whole;
                    if (rounds >= 1) continue;
                }
                spot.block = &block == &mShape->Blocks().back() ? &mShape->Blocks().front() : &block + 1;
                rounds = spot.block->rounds;
            }
        }
        const double a = Volts(range.min), b = Volts(range.max);
        return {std::min(a, b), std::max(a, b)};
    }

    double Average(Time from, Time to) const override {
        if (to <= from) return Level(from);
        const double length = static_cast<double>(to - from), start = PlaceOf(from), end = PlaceOf(to);
        const double periods = std::round((length - (end - start)) / mPeriod);
        return Volts((AreaUpTo(end) - AreaUpTo(start) + periods * mShape->Area()) / length);
    }

    double Mean() const override { return Volts(mShape->Area() / mPeriod); }

    // One round of those that it plays most: who walks back a period must not walk a million clocks.
    double Period() const override {
        for (const Block& block : mShape->Blocks())
            if (block.rounds > 1 && block.curve.All().min < block.curve.All().max) return block.length;
        return mPeriod;
    }

    bool Levels(Time first, Time step, LevelRow& levels) const override {
        double place = PlaceOf(first);
        const double stride = std::fmod(static_cast<double>(step), mPeriod);
        Spot spot = SpotAt(place);
        std::size_t line = spot.block->curve.LineAt(spot.place);
        if (spot.block->curve.IsFlat(line) &&
            spot.place + static_cast<double>(step) * (rowLength - 1) <= spot.block->curve.End(line))
            return levels[0] = static_cast<float>(Volts(spot.block->curve.Level(line, spot.place))), true;
        for (float& level : levels) {
            const Curve& curve = spot.block->curve;
            level = static_cast<float>(Volts(curve.Level(line, spot.place)));
            place += stride;
            spot.place += stride;
            if (spot.place < curve.End(line)) continue;
            if (line + 1 < curve.Lines() && spot.place < curve.End(line + 1)) {
                ++line;
                continue;
            }
            if (place >= mPeriod) place -= mPeriod;
            if (spot.place >= spot.block->length) spot = SpotAt(place);
            line = spot.block->curve.LineAt(spot.place);
        }
        return false;
    }

    SignalPtr Limited(double bandwidth) const override {
        const double spread = std::hypot(mShape->Spread(), 0.1325 / bandwidth * static_cast<double>(second));
        if (spread < 1.02 * mShape->Spread()) return std::make_shared<Played>(mShape, mGain, mOffset);
        return std::make_shared<Played>(std::make_shared<Shape>(mShape->Table(), spread), mGain, mOffset);
    }
    // Its steepest line passes like that of a sine.
    SignalPtr Above(double corner) const override {
        const Range all = mShape->All();
        double steepest = 0;
        for (const Block& block : mShape->Blocks()) steepest = std::max(steepest, block.curve.Steepest());
        const double frequency =
            steepest / std::max(all.max - all.min, 1e-300) / std::numbers::pi * static_cast<double>(second);
        const double gain = mGain / std::hypot(1, corner / frequency);
        return std::make_shared<Played>(mShape, gain, -gain * mShape->Area() / mPeriod);
    }

private:
    using Block = Shape::Block;
    using Wide = unsigned __int128;
    struct Spot {
        const Block* block;
        double round, place;  // in the block, in the round
    };

    double Volts(double level) const { return mOffset + mGain * level; }

    double PlaceOf(Time t) const {
        const auto turns = static_cast<std::uint64_t>(
            static_cast<Wide>(static_cast<__int128>(t - mShape->Table()->start)) * mStep >> 64);
        return static_cast<double>(turns >> 11) * 0x1p-53 * mPeriod;
    }
    Spot SpotAt(double place) const {
        const auto& blocks = mShape->Blocks();
        const Block* block = &blocks.back();
        while (block != &blocks.front() && block->start > place) --block;
        const double in = place - block->start;
        if (block->rounds == 1) return {block, 0, std::min(in, block->length)};
        const double round = std::min(std::floor(in / block->length), block->rounds - 1);
        return {block, round, std::clamp(in - round * block->length, 0.0, block->length)};
    }
    double AreaUpTo(double place) const {
        const Spot spot = SpotAt(place);
        return spot.block->areaBefore + spot.round * spot.block->curve.Area() + spot.block->curve.AreaUpTo(spot.place);
    }
    // The first tick after the crossing, so that the same one isn't found again.
    static Time Found(Time t, double way, Time limit) {
        if (way > static_cast<double>(limit - t)) return never;
        const Time at = t + static_cast<Time>(way + 0.01) + 1;
        return at <= limit ? at : never;
    }

    std::shared_ptr<const Shape> mShape;
    double mGain, mOffset, mPeriod;
    Wide mStep;
};

}  // namespace

SignalPtr MakePlayed(PlayedTable table, double spread, double gain, double offset) {
    float first = 0;
    bool constant = true, any = false;
    for (const PlayedTable::Run& run : table.runs) {
        if (run.rounds == 0) continue;
        for (const float point : run.points) {
            if (!std::exchange(any, true)) first = point;
            constant &= point == first;
        }
    }
    if (constant || gain == 0 || !(table.pointTime > 0) || !std::isfinite(table.pointTime))
        return MakeConstant(offset + gain * first);
    auto shared = std::make_shared<const PlayedTable>(std::move(table));
    return std::make_shared<Played>(std::make_shared<Shape>(std::move(shared), spread), gain, offset);
}

}  // namespace board
