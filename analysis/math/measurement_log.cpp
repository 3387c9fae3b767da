// One result of a measurement for each acquisition, the latest on the right.

#include <algorithm>
#include <cmath>

#include "analysis/core/measurement_dispatch.h"
#include "analysis/edges/levels.h"
#include "analysis/math/measurement_trend.h"
#include "hardware/records/run_state.h"
#include "runtime/number_rounding.h"

namespace orvista {
namespace {

// Starts with the default length of tMathSetup::logLength; ChartLog adapts it to the setup.
cMeasHistory& Log() {
    static cMeasHistory log("gMeasLogResults", 640);
    return log;
}

// A measurement without a value gives kNoResult, which is logged like any other result and leaves
// a hole in the curve.
double MeasureNow(const tMathJob& job) {
    const eWindow window = WindowOf(job.source1.type);
    const tMeasDefinition definition{
        .type = job.setup.trend, .source1 = job.setup.source1, .source2 = job.setup.source2};
    tMeasResult result;
    tMeasContext context{definition, result, *MeasSourceOf(definition.source1, window),
                         MeasSourceOf(definition.source2, window)};
    if (!HasValue(PrepareAndMeasure(context))) return kNoResult;
    return RoundToResolution(result.value, result.resolution, 15);
}

cSourceSet ClippedSources(const tMathJob& job) {
    cSourceSet clipped;
    for (const eChanId source : {job.setup.source1, job.setup.source2})
        if (const tMeasSource* state = MeasSourceOf(source, WindowOf(job.source1.type));
            state && Has(*state, baseClipped | topClipped))
            clipped.Add(source);
    return clipped;
}

// An empty log has no pause to keep. With a pause of 2 s and the last result 1.5 s old, the answer
// is no, and ChartLog passes over that record instead of logging it later.
bool IsPauseOver(double seconds) {
    const cMeasHistory::tEntry* last = Log().Count() ? Log().Entry(Log().Count() - 1) : nullptr;
    return !last || std::chrono::duration<double>(cMeasHistory::tClock::now() - last->time).count() >= seconds;
}

}  // namespace

cLogSweep& LogSweep() {
    static cLogSweep sweep;
    return sweep;
}

void ClearMeasurementLog() {
    Log().Reset();
}

eMathErrorMsg ChartLog(tMathJob& job) {
    const auto length = static_cast<std::size_t>(std::max(job.setup.logLength, 1));
    if (Log().Length() != length) Log().Resize(length);
    cLogSweep& sweep = LogSweep();
    // Taking the flag uses it up, so charting the same record again adds no second result.
    const bool isNewRecord = RunState().Take(eRunFlag::logIncrement);
    if (!sweep.mIsOn) {
        if (isNewRecord && IsPauseOver(job.setup.logPause)) Log().Push(MeasureNow(job));
    } else if (isNewRecord && sweep.mWanted) {
        // A result of a clipped source is neither logged nor counted, yet the request is used up:
        // the sweep has to call Want() again to get another.
        const double result = MeasureNow(job);
        sweep.mClipped.Set(ClippedSources(job));
        sweep.mWanted = false;
        sweep.mIsSilent = Has(*MeasSourceOf(job.setup.source1, WindowOf(job.source1.type)), lowSignal);
        if (sweep.mClipped.Get().IsEmpty()) Log().Push(result), ++sweep.mLogged;
    }

    const int count = static_cast<int>(Log().Count());
    job.values.resize(Log().Count());
    for (std::size_t i = 0; i < Log().Count(); ++i) job.values[i] = Log().Entry(i)->value;
    // Read before job.time is replaced. The full length of the log spans the source's time: 640
    // results over 10 ms are 0.015625 ms apart, so the first 64 fill the left tenth.
    const double start = job.time.Start(), width = job.time.End() - start;
    job.time = {.refTime = start,
                .interval = width / static_cast<double>(length),
                .count = count,
                .last = count - 1,
                .screenSamples = static_cast<int>(length)};
    job.end = count;
    // A log goes on: what it has so far doesn't tell how high it will become.
    if (job.setup.chooseScale) job.scale = tMathScale{job.setup.range, job.setup.reference};
    return eMathErrorMsg::none;
}

}  // namespace orvista
