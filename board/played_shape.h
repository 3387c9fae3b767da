#pragma once

#include <atomic>
#include <limits>
#include <memory>
#include <mutex>
#include <vector>

#include "board/line_curve.h"
#include "board/played_signal.h"

namespace board {

// A table behind its low-pass, as lines.
class PlayedShape {
public:
    // The low-pass has a step response with this standard deviation in ticks.
    PlayedShape(std::shared_ptr<const PlayedTable> table, double spread);

    // The period in stretches: of a long run of rounds that are all alike, one stands for them.
    struct Block {
        LineCurve curve;
        double start, length, rounds;  // length: of one round
        double areaBefore;
    };
    const std::vector<Block>& Blocks() const {
        Ensure();
        return mBlocks;
    }
    // How samplers may take it instead of line by line.
    struct Shortcut {
        // The whole period at so many evenly spread places that no line between them is needed.
        std::vector<float> row;
        // A sine but for the rounding of its codes, which no converter sees: a row of cosines takes a third of the
        // time.
        double amplitude = 0, offset = 0;
        std::uint32_t peak = 0;  // its place, in parts of 2^32
    };
    const Shortcut& Short() const {
        Ensure();
        return mShortcut;
    }

    double Period() const { return mPeriod; }
    bool IsFlat() const { return mTableRange.min == mTableRange.max; }
    double Spread() const { return mSpread; }
    const std::shared_ptr<const PlayedTable>& Table() const { return mTable; }
    Range All() const {
        Ensure();
        return mAll;
    }
    double Area() const { return AreaOf(Blocks()); }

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

    std::vector<Knot> Knots(const PlayedTable::Run& run, double length);
    std::vector<Kink> Kinks(double from, double to) const;
    double Filtered(const std::vector<Kink>& kinks, double t) const;
    LineCurve Smooth(double from, double to) const;
    void Bend(LineCurve& curve, const std::vector<Kink>& kinks, double zero, double from, double start, double to,
              double end, double tolerance, int depth) const;

    static double AreaOf(const std::vector<Block>& blocks) {
        return blocks.empty() ? 0 : blocks.back().areaBefore + blocks.back().rounds * blocks.back().curve.Area();
    }

    // Samplers ask for every row, and call_once alone would take longer than the rest.
    void Ensure() const {
        if (!mIsBuilt.load(std::memory_order_acquire)) std::call_once(mOnce, [this] { Build(); });
    }
    void Build() const;
    bool MakeRow(int bits) const;
    void FitSine() const;

    std::shared_ptr<const PlayedTable> mTable;
    double mSpread, mPeriod = 0;
    bool mLines;  // the table's points are joined by lines, not by steps
    std::vector<Run> mRuns;
    Range mTableRange{std::numeric_limits<double>::max(), std::numeric_limits<double>::lowest()};

    mutable std::once_flag mOnce;  // most signals are replaced before anybody looks
    mutable std::atomic<bool> mIsBuilt = false;
    mutable std::vector<Block> mBlocks;
    mutable Range mAll{};
    mutable Shortcut mShortcut;
};

}  // namespace board
