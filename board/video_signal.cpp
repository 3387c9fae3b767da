// Video signals of the broadcast standards: sync pulses as they prescribe, and a picture of ramps that grow from line
// to line.

#include <cmath>

#include "board/signal_sources.h"

namespace board {

namespace {

struct Standard {
    double lineTime;   // seconds
    int lines;         // of a frame
    bool interlaced;   // two fields; in the vertical interval a pulse every half line
    int verticalSync;  // its first line
    int vertical;  // its length, and that of the equalising pulses before and after it: in half lines when interlaced
    int equalising;
    double sync;  // length of a line's pulse
};

// clang-format off
constexpr Standard standards[] = {  // in the order of videoStandards
    {1001.0 / 30000 / 525, 525, true, 4, 6, 6, 4.7e-6},
    {1.0 / 25 / 625, 625, true, 1, 5, 5, 4.7e-6},
    {1001.0 / 30000 / 525, 525, true, 4, 6, 6, 4.7e-6},
    {1.0 / 25 / 625, 625, true, 1, 5, 5, 4.7e-6},
    {1001.0 / 60000 / 525, 525, false, 7, 6, 0, 2.33e-6},
    {1.0 / 50 / 625, 625, false, 1, 5, 0, 2.33e-6},
    {1.0 / 50 / 750, 750, false, 1, 5, 0, 0.54e-6},
    {1.0 / 60 / 750, 750, false, 1, 5, 0, 0.54e-6},
    {1.0 / 24 / 1125, 1125, false, 1, 5, 0, 0.59e-6},
    {1.0 / 25 / 1125, 1125, false, 1, 5, 0, 0.59e-6},
    {1.0 / 30 / 1125, 1125, false, 1, 5, 0, 0.59e-6},
    {1.0 / 50 / 1125, 1125, false, 1, 5, 0, 0.3e-6},
    {1.0 / 60 / 1125, 1125, false, 1, 5, 0, 0.3e-6},
    {1.0 / 25 / 1125, 1125, true, 1, 10, 0, 0.59e-6},
    {1.0 / 30 / 1125, 1125, true, 1, 10, 0, 0.59e-6},
};
// clang-format on

// Levels as parts of the signal's size.
constexpr double tip = 0, black = 0.3, white = 1;

class Drawing {
public:
    explicit Drawing(const Standard& standard) : mStandard(standard), mEdge(standard.sync / 30) {}

    std::vector<Point> Frame() {
        mPoints.push_back({0, (tip + black) / 2});
        const int halves = mStandard.lines * 2;
        for (int half = 0; half < halves; ++half) {
            const double start = half * mStandard.lineTime / 2, length = PulseAt(half);
            if (length == 0) continue;
            To(start, black, tip);
            To(start + length, tip, black);
            if (length == mStandard.sync) Picture(start, half / 2);
        }
        mPoints.push_back({mStandard.lines * mStandard.lineTime - mEdge / 2, black});
        return std::move(mPoints);
    }

private:
    // The sync pulse that begins at a half line, counted from the frame's start; 0: none.
    double PulseAt(int half) const {
        const int halves = mStandard.lines * 2, first = 2 * (mStandard.verticalSync - 1);
        if (!mStandard.interlaced) {
            const bool vertical = half >= first && half < first + 2 * mStandard.vertical;
            return half % 2 != 0 ? 0 : vertical ? mStandard.lineTime - mStandard.sync : mStandard.sync;
        }
        for (const int field : {first, first + mStandard.lines}) {
            const int place = (half - field + mStandard.equalising + halves) % halves - mStandard.equalising;
            if (place >= 0 && place < mStandard.vertical) return mStandard.lineTime / 2 - mStandard.sync;
            if (place < mStandard.vertical + mStandard.equalising) return mStandard.sync / 2;
        }
        return half % 2 == 0 ? mStandard.sync : 0;
    }

    void To(double time, double from, double to) {
        if (time > 0) mPoints.push_back({time - mEdge / 2, from});
        mPoints.push_back({time + mEdge / 2, to});
    }

    void Picture(double start, int line) {
        const double end = (black + (white - black) * (line % 64 + 1) / 64);
        mPoints.push_back({start + 0.16 * mStandard.lineTime, black});
        mPoints.push_back({start + 0.45 * mStandard.lineTime, end});
        mPoints.push_back({start + 0.4501 * mStandard.lineTime, black});
    }

    const Standard& mStandard;
    const double mEdge;
    std::vector<Point> mPoints;
};

}  // namespace

SignalPtr MakeVideo(const VideoShape& shape) {
    const Standard& standard = standards[shape.standard];
    std::vector<Point> points = Drawing(standard).Frame();
    const double sign = shape.positiveSync ? -1 : 1;
    for (Point& point : points) point.volts = shape.offset + sign * shape.vpp * (point.volts - black);
    return MakeDrawn(std::move(points), standard.lineTime * standard.lines);
}

}  // namespace board
