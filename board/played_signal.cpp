/*
 * Plays a table's shape as a signal in volts. MakePlayed returns a constant for what cannot vary
 * and otherwise builds the shape that Played reads. Times become places in the period through
 * TurnsOf and PlaceOf, SpotAt finds the block and round there, and the queries walk on from that
 * spot or add up areas. Gain and offset are applied to the shape's levels at the end, so Limited
 * and Above can return new signals on the same shape. Rows of levels use the shape's cosine or row
 * if there is one, else its lines.
 */
#include "board/played_signal.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <numbers>
#include <utility>

#include "board/code_vectors.h"
#include "board/line_levels.h"
#include "board/played_shape.h"

namespace board {

namespace {

class Played : public Signal {
public:
    Played(std::shared_ptr<const PlayedShape> shape, double gain, double offset)
        : mShape(std::move(shape)), mGain(gain), mOffset(offset), mPeriod(mShape->Period()) {
        // Of the period, in parts of 2^128: exact for months.
        mStep = static_cast<Wide>(std::ldexp(1.0L / static_cast<long double>(mPeriod), 127)) << 1;
    }

    double Level(Time t) const override {
        const Spot spot = SpotAt(PlaceOf(t));
        return Volts(spot.block->curve.Level(spot.block->curve.LineAt(spot.place), spot.place));
    }

    Time NextCrossing(Time t, double threshold, Direction direction, Time limit) const override {
        // The search runs in the table's levels. With gain -2 and offset 1, a threshold of 3 V is
        // level -1, and rising volts are a falling level.
        const double level = (threshold - mOffset) / mGain;
        if (mGain < 0) direction = direction == Direction::rising ? Direction::falling : Direction::rising;
        if (!Crosses(mShape->All(), level, direction)) return never;
        Spot spot = SpotAt(PlaceOf(t));
        // Negative at first: at place 30 of a round of 100 ticks, a crossing at 50 is -30 + 50 =
        // 20 ticks away, and one at 10 in the next round is 80 away.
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
                // Whole rounds are taken in one go by the range of their curve. From place 40 in
                // rounds of 100 ticks, a length of 1000 takes 60, then nine rounds at once, then
                // 40.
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
        // A negative gain swaps lowest and highest.
        const double a = Volts(range.min), b = Volts(range.max);
        return {std::min(a, b), std::max(a, b)};
    }

    double Average(Time from, Time to) const override {
        if (to <= from) return Level(from);
        const double length = static_cast<double>(to - from), start = PlaceOf(from), end = PlaceOf(to);
        // The whole periods between the two places; rounding removes the error of the
        // floating-point places. With a period of 100, places 90 and 20 and a length of 230, it is
        // (230 + 70) / 100 = 3.
        const double periods = std::round((length - (end - start)) / mPeriod);
        return Volts((AreaUpTo(end) - AreaUpTo(start) + periods * mShape->Area()) / length);
    }

    double Mean() const override { return Volts(mShape->Area() / mPeriod); }

    // One round of those that it plays most: who walks back a period must not walk a million clocks.
    double Period() const override {
        // Blocks with several rounds come from the middle of a long run. A table with a lone run
        // has none, and its period is one round already.
        for (const Block& block : mShape->Blocks())
            if (block.rounds > 1 && block.curve.All().min < block.curve.All().max) return block.length;
        return mPeriod;
    }

    bool Levels(const Instants& times, LevelRow& levels) const override {
        const PlayedShape::Shortcut& shortcut = mShape->Short();
        if (shortcut.row.empty()) return LevelsOfLines(times, levels);
        const auto stride = [this](Time step) {
            // The product drops whole periods by overflow, and adding 2^95 rounds to the nearest
            // of 2^32 parts: a step of 250 in a period of 1000 ticks gives 2^30.
            return static_cast<std::uint32_t>((static_cast<Wide>(step) * mStep + (Wide{1} << 95)) >> 96);
        };
        Phases places{static_cast<std::uint32_t>(TurnsOf(times.first) >> 32), stride(times.step),
                      times.late ? stride(times.unit) : 0, times.late};
        if (shortcut.amplitude != 0) {
            // Counts the phase from the cosine's peak; unsigned wrap-around keeps it within the
            // period.
            places.first -= shortcut.peak;
            CosineRow(places, static_cast<float>(Volts(shortcut.offset)),
                      static_cast<float>(mGain * shortcut.amplitude), levels.data());
        } else {
            TableRow(places, shortcut.row.data(), std::countr_zero(shortcut.row.size()), static_cast<float>(mOffset),
                     static_cast<float>(mGain), levels.data());
        }
        return false;
    }

    SignalPtr Limited(double bandwidth) const override {
        // Spreads of low-passes in series add as squares: 3 and 4 make 5. If the total grows by
        // less than 2 %, which takes a new spread below about a fifth of the old, the shape is
        // kept. Otherwise a new one is made from the table itself with the total spread, so
        // nothing is filtered twice.
        const double spread = std::hypot(mShape->Spread(), 0.1325 / bandwidth * static_cast<double>(second));
        if (spread < 1.02 * mShape->Spread()) return std::make_shared<Played>(mShape, mGain, mOffset);
        auto shape = std::make_shared<PlayedShape>(mShape->Table(), spread);
        if (shape->IsFlat()) return MakeConstant(Mean());
        return std::make_shared<Played>(std::move(shape), mGain, mOffset);
    }
    // Its steepest line passes like that of a sine.
    SignalPtr Above(double corner) const override {
        const Range all = mShape->All();
        double steepest = 0;
        for (const Block& block : mShape->Blocks())
            steepest = std::max(steepest, block.curve.Steepest(0.1 * (all.max - all.min)));
        // A sine with peak-to-peak size s and frequency f has its steepest slope at pi * f * s,
        // which is solved here for f. At f = corner the gain falls to 0.707. The new offset takes
        // away the mean.
        const double frequency =
            steepest / std::max(all.max - all.min, 1e-300) / std::numbers::pi * static_cast<double>(second);
        const double gain = mGain / std::hypot(1, corner / frequency);
        return std::make_shared<Played>(mShape, gain, -gain * mShape->Area() / mPeriod);
    }

private:
    using Block = PlayedShape::Block;
    using Wide = unsigned __int128;
    struct Spot {
        const Block* block;
        double round, place;  // in the block, in the round
    };

    double Volts(double level) const { return mOffset + mGain * level; }

    bool LevelsOfLines(const Instants& times, LevelRow& levels) const {
        Spot spot = SpotAt(PlaceOf(times.first));
        std::size_t line = spot.block->curve.LineAt(spot.place);
        // Moves on from the time of the call before, so times must not go backwards. Usually the
        // same or the next line fits; past the end of the round the spot is worked out anew from
        // t, which also drops the rounding errors summed up in place.
        return LineLevels(times, levels, [&, last = times.first](Time t) mutable {
            spot.place += static_cast<double>(t - std::exchange(last, t));
            if (line + 1 < spot.block->curve.Lines() && spot.place >= spot.block->curve.End(line)) ++line;
            if (spot.place >= spot.block->curve.End(line)) {
                if (spot.place >= spot.block->length) spot = SpotAt(PlaceOf(t));
                line = spot.block->curve.LineAt(spot.place);
            }
            const LineRest rest = spot.block->curve.Rest(line, spot.place);
            return LineRest{Volts(rest.level), mGain * rest.slope, rest.length};
        });
    }

    // Overflow beyond 128 bits drops the whole periods, and times before the table's start wrap to
    // the right place as well: 2250 ticks after the start, a period of 1000 gives a quarter of
    // 2^64.
    std::uint64_t TurnsOf(Time t) const {  // parts of 2^64
        return static_cast<std::uint64_t>(
            static_cast<Wide>(static_cast<__int128>(t - mShape->Table()->start)) * mStep >> 64);
    }
    // 53 bits fit a double exactly. With all 64, the last places could round up to a full period.
    double PlaceOf(Time t) const { return static_cast<double>(TurnsOf(t) >> 11) * 0x1p-53 * mPeriod; }
    Spot SpotAt(double place) const {
        const auto& blocks = mShape->Blocks();
        const Block* block = &blocks.back();
        while (block != &blocks.front() && block->start > place) --block;
        const double in = place - block->start;
        if (block->rounds == 1) return {block, 0, std::min(in, block->length)};
        // Rounding in the division may point just past the last round or outside the curve, hence
        // the limits here and below.
        const double round = std::min(std::floor(in / block->length), block->rounds - 1);
        return {block, round, std::clamp(in - round * block->length, 0.0, block->length)};
    }
    double AreaUpTo(double place) const {
        const Spot spot = SpotAt(place);
        return spot.block->areaBefore + spot.round * spot.block->curve.Area() + spot.block->curve.AreaUpTo(spot.place);
    }
    // The first tick after the crossing, so that the same one isn't found again.
    static Time Found(Time t, double way, Time limit) {
        // Compared as doubles first, so that a way too long for Time is not converted. A way of
        // 12.3 gives t + 13, and 12.995 counts as tick 13 and gives t + 14.
        if (way > static_cast<double>(limit - t)) return never;
        const Time at = t + static_cast<Time>(way + 0.01) + 1;
        return at <= limit ? at : never;
    }

    std::shared_ptr<const PlayedShape> mShape;
    double mGain, mOffset, mPeriod;
    // 2^128 / period. A period of one tick wraps to 0, which is right, as each tick is then a
    // whole turn.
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
    // What gets past this has two different levels, a gain other than 0 and a positive finite
    // point time, so Played may divide by gain and period. The negated comparison catches NaN too.
    // Without points, first is 0 and the offset remains.
    if (constant || gain == 0 || !(table.pointTime > 0) || !std::isfinite(table.pointTime))
        return MakeConstant(offset + gain * first);
    auto shared = std::make_shared<const PlayedTable>(std::move(table));
    return std::make_shared<Played>(std::make_shared<PlayedShape>(std::move(shared), spread), gain, offset);
}

}  // namespace board
