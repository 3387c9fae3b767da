// Signals drawn from point to point: pulse trains of any kind, video.

#include <algorithm>
#include <cmath>
#include <utility>

#include "board/input_signals.h"
#include "board/line_levels.h"

namespace board {

namespace {

// A periodic signal of straight lines. A time is first brought to its place in the period, from 0
// to mPeriod - 1, and then to the line it lies on; line i leads from point i to point i + 1.
class Drawn : public Signal {
public:
    Drawn(std::vector<Point> points, double period, Time origin)
        : mPoints(std::move(points)), mPeriod(FromSeconds(period)), mOrigin(origin) {
        mMin = mMax = mPoints.front().volts;
        for (const Point& point : mPoints) {
            // Points that fall on the same tick are set one apart, 5 and 5 becoming 5 and 6, since
            // slopes are divided by a line's length.
            mTimes.push_back(std::max(FromSeconds(point.seconds), mTimes.empty() ? 0 : mTimes.back() + 1));
            mMin = std::min(mMin, point.volts);
            mMax = std::max(mMax, point.volts);
        }
        mTimes.push_back(std::max(mPeriod, mTimes.back() + 1));
        mPeriod = mTimes.back();
        mPoints.push_back({period, mPoints.front().volts});
        mAreas.push_back(0);
        // Each line adds its middle level times its length: from 0 to 2 V in 10 ticks adds 10.
        for (std::size_t i = 0; i + 1 < mPoints.size(); ++i)
            mAreas.push_back(mAreas.back() + (mPoints[i].volts + mPoints[i + 1].volts) / 2 *
                                                 static_cast<double>(mTimes[i + 1] - mTimes[i]));
    }

    double Level(Time t) const override {
        const Time place = Place(t);
        return At(Line(place), place);
    }

    // Finds the first tick after t, up to limit. It tries one line more than a period has, because
    // t's own line may cross before t and then counts only a period later.
    Time NextCrossing(Time t, double threshold, Direction direction, Time limit) const override {
        if (threshold < mMin || threshold > mMax) return never;
        const Time place = Place(t), start = t - place;
        const std::size_t lines = mTimes.size() - 1, first = Line(place);
        for (std::size_t i = first; i <= first + lines; ++i) {
            const Time from = start + static_cast<Time>(i / lines) * mPeriod;
            if (from + mTimes[i % lines] > limit) return never;
            const Time at = from + Crossing(i % lines, threshold, direction);
            // A line that doesn't cross gives a time far beyond the period, which the second
            // condition sorts out.
            if (at > t && at - from <= mPeriod) return at <= limit ? at : never;
        }
        return never;
    }

    // A straight line is furthest at its ends, so the levels at both times and at the points
    // between them are enough.
    Range Extremes(Time from, Time to) const override {
        if (to - from >= mPeriod) return {mMin, mMax};
        const double first = Level(from), last = Level(to);
        Range range{std::min(first, last), std::max(first, last)};
        Time place = Place(from);
        std::size_t line = Line(place);
        for (Time rest = to - from;;) {
            rest -= mTimes[line + 1] - place;
            if (rest <= 0) return range;
            place = mTimes[line + 1];
            range = {std::min(range.min, mPoints[line + 1].volts), std::max(range.max, mPoints[line + 1].volts)};
            if (++line + 1 == mTimes.size()) line = 0, place = 0;
        }
    }

    double Average(Time from, Time to) const override {
        if (to <= from) return Level(from);
        // Counts from the start of one period to the start of the other; the areas then correct
        // both ends. With a period of 100, 90 to 110 gives 1 period + Area(10) - Area(90).
        const Time periods = (to - Place(to) - from + Place(from)) / mPeriod;
        const double area = static_cast<double>(periods) * mAreas.back() + Area(Place(to)) - Area(Place(from));
        return area / static_cast<double>(to - from);
    }

    double Mean() const override { return mAreas.back() / static_cast<double>(mPeriod); }
    double Period() const override { return static_cast<double>(mPeriod); }

    bool Levels(const Instants& times, LevelRow& levels) const override {
        Time place = Place(times.first), last = times.first;
        std::size_t line = Line(place);
        return LineLevels(times, levels, [&](Time t) {
            // Place and line are carried from call to call, so times must not go back. This spares
            // the search while they stay on a line or reach the next one.
            place += t - std::exchange(last, t);
            if (place >= mPeriod) place %= mPeriod, line = 0;
            // There is a line + 2: place lies before the period's end, so the line just left
            // wasn't the last.
            if (place >= mTimes[line + 1]) line = place < mTimes[line + 2] ? line + 1 : Line(place);
            const double slope =
                (mPoints[line + 1].volts - mPoints[line].volts) / static_cast<double>(mTimes[line + 1] - mTimes[line]);
            const double level = mPoints[line].volts + slope * static_cast<double>(place - mTimes[line]);
            return LineRest{level, slope, mTimes[line + 1] - place};
        });
    }

    // Steep lines take longer, around their middle.
    SignalPtr Limited(double bandwidth) const override {
        // The rise from 10 to 90 % takes 0.35 / bandwidth, and that is 0.8 of a whole straight
        // line: 437.5 ns at 1 MHz.
        const double rise = 0.35 / 0.8 / bandwidth;
        std::vector<Point> points(mPoints.begin(), mPoints.end() - 1);
        for (std::size_t i = 0; i + 1 < points.size(); ++i) {
            const double length = mPoints[i + 1].seconds - mPoints[i].seconds;
            // A line of 4 times the rise would grow by only 3 %.
            if (mPoints[i].volts == mPoints[i + 1].volts || length > 4 * rise) continue;
            // The two times add as squares, and each end takes half of the growth: a length of 3
            // with a rise of 4 becomes 5, so each end moves by 1.
            const double more = (std::hypot(length, rise) - length) / 2;
            // Points go at most halfway to their neighbours, which keeps their order; the first
            // one stays at 0.
            const double before = i > 0 ? (mPoints[i].seconds - mPoints[i - 1].seconds) / 2 : mPoints[i].seconds;
            const double after = (mPoints[i + 2].seconds - mPoints[i + 1].seconds) / 2;
            points[i].seconds -= std::min(more, before);
            points[i + 1].seconds += std::min(more, after);
        }
        return std::make_shared<Drawn>(std::move(points), mPoints.back().seconds, mOrigin);
    }
    // Its steep lines pass.
    SignalPtr Above(double) const override {
        std::vector<Point> points(mPoints.begin(), mPoints.end() - 1);
        for (Point& point : points) point.volts -= Mean();
        return std::make_shared<Drawn>(std::move(points), mPoints.back().seconds, mOrigin);
    }

private:
    Time Place(Time t) const {
        // The remainder keeps the sign: 30 ticks before the origin is -30, which is place 70 in a
        // period of 100.
        const Time place = (t - mOrigin) % mPeriod;
        return place < 0 ? place + mPeriod : place;
    }
    std::size_t Line(Time place) const {
        // A place right on a point belongs to the line that begins there.
        return static_cast<std::size_t>(std::upper_bound(mTimes.begin(), mTimes.end() - 1, place) - mTimes.begin()) - 1;
    }
    double At(std::size_t line, Time place) const {
        const double part =
            static_cast<double>(place - mTimes[line]) / static_cast<double>(mTimes[line + 1] - mTimes[line]);
        return mPoints[line].volts + (mPoints[line + 1].volts - mPoints[line].volts) * part;
    }
    double Area(Time place) const {
        const std::size_t line = Line(place);
        return mAreas[line] + (mPoints[line].volts + At(line, place)) / 2 * static_cast<double>(place - mTimes[line]);
    }
    // Within a line, as a time from the period's start; later than all when it doesn't cross.
    Time Crossing(std::size_t line, double threshold, Direction direction) const {
        const double from = mPoints[line].volts, to = mPoints[line + 1].volts;
        // Touching the threshold counts for the line that arrives there, not for the one that
        // leaves, so no crossing is found twice.
        const bool crosses =
            direction == Direction::rising ? from < threshold && to >= threshold : from > threshold && to <= threshold;
        // Half of never leaves room for the caller to add a period's start without overflow.
        if (!crosses) return never / 2;
        const double length = static_cast<double>(mTimes[line + 1] - mTimes[line]);
        // Rounded up to the first tick that reaches the threshold: 1.5 V on a line from 0 to 2 V
        // in 10 ticks is at 7.5, so 8.
        return mTimes[line] + static_cast<Time>(std::ceil((threshold - from) / (to - from) * length));
    }

    std::vector<Point> mPoints;  // the last one is the first again, a period later
    // Ticks from the period's start, strictly rising from 0 to mPeriod.
    std::vector<Time> mTimes;
    std::vector<double> mAreas;  // below the signal up to each point, volts x ticks
    Time mPeriod, mOrigin;
    double mMin, mMax;
};

// "1e-4:2": a time and a level.
Point ReadPoint(const std::string& text) {
    const std::size_t colon = text.find(':');
    if (colon == std::string::npos) throw CommandError("a point is written as seconds:volts, not '" + text + "'");
    return {ToNumber("a point's time", text.substr(0, colon)), ToNumber("a point's level", text.substr(colon + 1))};
}

SignalPtr ReadDrawn(Command& command, bool) {
    const double period = command.Number("period", 1e-3, 1e-9, 1000);
    std::vector<Point> points{ReadPoint(command.Word("first point"))};
    if (points[0].seconds != 0) throw CommandError("the first point stands at 0 seconds");
    for (std::string text; !(text = command.Word("point", "")).empty();) {
        points.push_back(ReadPoint(text));
        if (points.back().seconds <= points.end()[-2].seconds) throw CommandError("the points' times must rise");
    }
    if (points.back().seconds >= period) throw CommandError("all points must lie before the period's end");
    for (const Point& point : points)
        if (std::abs(point.volts) > 1000) throw CommandError("levels must be from -1000 to 1000");
    return MakeDrawn(std::move(points), period);
}

// These points make a 2 V pulse from 0.1 to 0.15 ms with edges of 1 us, once in each millisecond.
const InputSignals signals{{"drawn", "0:0 1e-4:0 1.01e-4:2 1.5e-4:2 1.51e-4:0 period=1e-3", ReadDrawn}};

}  // namespace

SignalPtr MakeDrawn(std::vector<Point> points, double period, Time start) {
    if (points.empty()) return MakeConstant(0);
    // Line() finds a line for every place only when the first time is 0.
    points.front().seconds = 0;
    return std::make_shared<Drawn>(std::move(points), period, start);
}

}  // namespace board
