/*
 * Collects points that are written one by one into spans of rows, one for each screen column, and
 * paints these as joined lines. The bucket registers must be set before the write that begins a
 * picture, because the number of points for each column is worked out there. Each point then goes
 * through Take, and Finish moves on when a column has its points, until the status reads complete.
 * The mixer asks for the functions in two layers, behind the channels and in front of them.
 */
#include "board/display/function_plotter.h"

#include <algorithm>

#include "board/display/plane_mixer.h"
#include "registers/function_plotter.h"

namespace board {

namespace {

const Attach<FunctionPlotter> attach;

constexpr int screenRows = 480;

}  // namespace

FunctionPlotter::FunctionPlotter(Board& board) : mBoard(board) {
    for (int function = 0; function < functions; ++function) {
        const reg::Asic id = reg::function1_config + function;
        board.OnWrite(id, [this, function](Place place, std::uint64_t config) {
            if (place.asic == 0) Select(function, config);
        });
        // The status bits read as 0, whatever was written to them.
        board.OnRead(id,
                     [this, id](Place place) { return mBoard.Value(place, id) & ~std::uint64_t{reg::functionStatus}; });
    }
    board.OnWrite(reg::fun_plotter_write_config, [this](Place place, std::uint64_t config) {
        if (place.asic == 0) Begin(config);
    });
    board.OnWrite(reg::function_write_data, [this](Place place, std::uint64_t row) {
        if (place.asic == 0) Take(static_cast<int>(row));
    });
    // Also complete when nothing was begun, as there are no buckets then.
    board.OnRead(reg::function_write_status,
                 [this](Place) -> std::uint64_t { return mBucket >= mSizes.size() ? reg::functionComplete : 0; });
    auto& mixer = board.Get<PlaneMixer>();
    mixer.AddLayer(Layer::functionsBehind, [this](WaveformPlane& plane) { DrawLayer(true, plane); });
    mixer.AddLayer(Layer::functions, [this](WaveformPlane& plane) { DrawLayer(false, plane); });
}

void FunctionPlotter::Reset() {
    mPictures = {};
    mTarget = nullptr;
    mSizes.clear();
    mBucket = 0;
}

Buckets FunctionPlotter::ReadBuckets() const {
    const auto value = [&](reg::Asic id) { return static_cast<std::uint32_t>(mBoard.Value(id)); };
    // At least 1, since the sizes are divided by it: a size of 12 with a width of 4 makes 3 points
    // a bucket.
    const std::uint32_t wide = std::max(1u, value(reg::fun_wide_size));
    Buckets buckets;
    buckets.firstSize = value(reg::fun_first_spb) / wide;
    buckets.middleSize = value(reg::fun_mid_spb) / wide;
    buckets.lastSize = value(reg::fun_last_spb) / wide;
    buckets.fraction = value(reg::fun_samples_per_bucket_fraction);
    buckets.start = value(reg::fun_init_fraction);
    buckets.first = static_cast<int>(value(reg::fun_first_bucket));
    // Keeps the columns inside the picture's 800.
    buckets.last = std::min(static_cast<int>(value(reg::fun_last_bucket)), screenColumns - 1);
    return buckets;
}

// A picture that is selected for buckets without points is erased.
void FunctionPlotter::Select(int function, std::uint64_t config) {
    const Buckets buckets = ReadBuckets();
    if (buckets.middleSize != 0 || buckets.fraction != 0) return;
    for (int half = 0; half < halves; ++half)
        if ((config & reg::functionSelected[half]) != 0)
            for (int column = buckets.first; column <= buckets.last; ++column) mPictures[function][half][column] = {};
}

void FunctionPlotter::Begin(std::uint64_t config) {
    // Without a target, points written later are dropped.
    if ((config & reg::functionWriting) == 0) {
        mTarget = nullptr;
        return;
    }
    mTarget = &mPictures[(config & reg::writesSecondFunction) != 0][(config & reg::writesZoom) != 0];
    mBuckets = ReadBuckets();
    mSizes.clear();
    BucketWalk walk(mBuckets);
    for (int i = 0; i < mBuckets.Count(); ++i) mSizes.push_back(walk.Next());
    mBucket = 0;
    mTaken = 0;
    // The first buckets may want no points and have to be passed before the first one arrives.
    Finish();
}

void FunctionPlotter::Take(int row) {
    if (mTarget == nullptr || mBucket >= mSizes.size()) return;
    Span& span = (*mTarget)[static_cast<std::size_t>(mBuckets.first) + mBucket];
    // The old span stays until the first new point of its column, so the picture is replaced
    // column by column.
    if (mTaken++ == 0) span = {};
    // A row of 0 counts towards the bucket but marks nothing, which lets the software leave gaps.
    if (row > 0) {
        span.low = span.low == 0 ? row : std::min(span.low, row);
        span.high = std::max(span.high, row);
    }
    Finish();
}

// Goes on to the next bucket that wants points. Those without repeat the one before.
void FunctionPlotter::Finish() {
    // With sizes 2, 0, 3 the second point ends bucket 0, bucket 1 copies its span, and bucket 2
    // waits for three more. A bucket without points at the very start becomes blank.
    while (mBucket < mSizes.size() && mTaken >= mSizes[mBucket]) {
        const std::size_t column = static_cast<std::size_t>(mBuckets.first) + mBucket;
        if (mSizes[mBucket] == 0) (*mTarget)[column] = mBucket > 0 ? (*mTarget)[column - 1] : Span{};
        ++mBucket;
        mTaken = 0;
    }
}

bool FunctionPlotter::IsShown() const {
    constexpr std::uint64_t anyHalf = reg::functionShown[0] | reg::functionShown[1];
    return ((mBoard.Value(reg::function1_config) | mBoard.Value(reg::function1_config + 1)) & anyHalf) != 0;
}

void FunctionPlotter::Draw(WaveformPlane& plane) const {
    DrawLayer(true, plane);
    DrawLayer(false, plane);
}

void FunctionPlotter::DrawLayer(bool behind, WaveformPlane& plane) const {
    const std::uint64_t order = mBoard.Value(reg::function_display_config);
    const int front = (order & reg::secondFunctionInFront) != 0 ? 1 : 0;
    // The one in front is painted last. Each call takes only the functions that belong to its
    // layer, so two calls cover both without painting one twice.
    for (const int function : {1 - front, front})
        if (((order & reg::FunctionBehindChannels(function)) != 0) == behind) Draw(function, plane);
}

void FunctionPlotter::Draw(int function, WaveformPlane& plane) const {
    const std::uint64_t config = mBoard.Value(reg::function1_config + function);
    const auto colour = static_cast<std::uint16_t>(mBoard.Value(reg::color_function1 + function));
    for (int half = 0; half < halves; ++half) {
        if ((config & reg::functionShown[half]) == 0) continue;
        Span last;
        for (int x = 0; x < screenColumns; ++x) {
            const Span span = mPictures[function][half][x];
            if (span.high > 0) {
                const bool joined = last.high > 0;
                // Stretches the span to touch the one before, so that steep parts have no holes:
                // rows 30 to 35 after 10 to 20 become 21 to 35, and after 40 to 50 they become 30
                // to 39. A column without points breaks the line.
                const int low = joined ? std::min(span.low, last.high + 1) : span.low;
                const int high = joined ? std::max(span.high, last.low - 1) : span.high;
                for (int row = low; row <= high; ++row) plane.Set(x, screenRows - 1 - row, colour);
            }
            // The span as it was taken, not the stretched one, or the stretching would carry on
            // from column to column.
            last = span;
        }
    }
}

}  // namespace board
