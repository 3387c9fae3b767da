/*
 * Computes the two math functions from the records of their sources and stores the results as
 * 16-bit codes in the functions' own records. ComputeMath or ComputeHiddenFunction starts a run;
 * cComputation then builds a job for a window, has the matching operator fill it with numbers, and
 * Take scales and stores them. The settings in Setups() are shared, but a run works on its own
 * copy, which is written back and reported only if no halt came. Function 2 has to be computed
 * before function 1 where function 1 takes it as its source.
 */
#include "analysis/math/math_pass.h"

#include <algorithm>
#include <cmath>

#include "analysis/core/analysis_pass.h"
#include "analysis/core/analysis_results.h"
#include "analysis/edges/clamps.h"
#include "analysis/edges/levels.h"
#include "analysis/math/arithmetic.h"
#include "analysis/math/bus_charts.h"
#include "analysis/math/filters.h"
#include "analysis/math/measurement_trend.h"
#include "analysis/math/point_functions.h"
#include "analysis/math/result_scale.h"
#include "analysis/math/slopes.h"
#include "analysis/math/spectrum.h"
#include "controls/value_set.h"
#include "hardware/records/signal_path.h"
#include "hardware/records/waveform_fill.h"
#include "hardware/setup/acquisition_setup.h"
#include "hardware/setup/horizontal_axis.h"

namespace orvista {
namespace {

using enum eFiltType;

// They need all of the main window's record. The zoom window shows a part of their result.
constexpr cSet<eFiltType> kWholeRecord{differentiate, integrate, fft,       lowPass, highPass,
                                       measTrend,     measLog,   busTiming, busState};

std::array<tMathSetup, 2>& Setups() {
    static std::array<tMathSetup, 2> setups;
    return setups;
}
tMathSetup& SetupOf(eChanId function) {
    return Setups()[static_cast<std::size_t>(IndexInKind(function))];
}

// The two-operand set is asked first because the switch doesn't list those operators. What neither
// names, such as square or linear, is a point function. ComputeMath and ComputeHiddenFunction turn
// `none` away before it could get here.
tMathOperator OperatorFor(eFiltType op) {
    if (kTwoOperands.IsMember(op)) return ComputeArithmetic;
    switch (op) {
        case differentiate:
            return Differentiate;
        case integrate:
            return Integrate;
        case fft:
            return ComputeSpectrum;
        case lowPass:
        case highPass:
            return ComputeFilter;
        case measTrend:
            return ChartTrend;
        case measLog:
            return ChartLog;
        case busTiming:
            return ChartBusTiming;
        case busState:
            return ChartBusStates;
        default:
            return ComputePointFunction;
    }
}

eWaveType ScreenType(eWindow window) {
    return window == eWindow::main ? eWaveType::screenMain : eWaveType::screenZoom;
}

// A bus chart's clock travels in the place of the second source. A trend that compares two signals
// gets none here: ChartTrend looks up its second source from the setup itself.
eChanId SecondSource(const tMathSetup& setup) {
    if (setup.op == busState) return setup.busClock;
    return kTwoOperands.IsMember(setup.op) ? setup.source2 : eChanId::none;
}

// The source's record of this window; null when it has no samples.
tWaveBuffer* RecordOf(eChanId source, eWindow window) {
    tWaveBuffer* record = source == eChanId::none ? nullptr : GetSigWaveBuffer(source, ScreenType(window));
    if (!record || !record->HasSamples()) return nullptr;
    if (KindOf(source) == eSourceKind::analog) ClipClampedSamples(*record);
    MarkSourceChanged(*record);
    return record;
}

// They tell of something else than their source's volts.
constexpr cSet<eFiltType> kCharts{measTrend, measLog, busTiming, busState};

// The record's own flags are asked first, so levels are only worked out when those don't settle
// it. Either source is enough to mark the result.
bool IsOfClipped(const tMathJob& job) {
    constexpr std::uint32_t beyond = minimumClipped | maximumClipped | madeOfClipped;
    const auto isClipped = [](tWaveBuffer* record) {
        return record && ((record->clipping & (clippedLow | clippedHigh)) ||
                          (EnsureLevels(*record) && (record->levels.mLevelFlags & beyond)));
    };
    return !kCharts.IsMember(job.setup.op) && (isClipped(&job.source1) || isClipped(job.source2));
}

// What is left of a fast signal's samples after these is slow.
constexpr cSet<eFiltType> kSmooth{lowPass, integrate};

bool IsOfFaster(const tMathJob& job) {
    return !(kCharts | kSmooth).IsMember(job.setup.op) && IsFasterThanPoints(job.source1) &&
           (!job.source2 || IsFasterThanPoints(*job.source2));
}

// How many of the result's 8-bit codes a step of the converter takes. Sums keep it, a gain is known, and others stretch
// it about as they stretch their sources' heights.
double CodeStep(const tMathJob& job, double range) {
    // `step` is the coarsest source's step and `sources` the sum of the sources' heights, both in
    // the sources' unit. Example for a product: a step of 0.03125, heights of 2 in all and results
    // that span 4 make the step 0.0625; with a range of 8, a code is 8 / 256 = 0.03125, so the
    // answer is 2.
    double step = 0, sources = 0;
    for (tWaveBuffer* source : {&job.source1, job.source2}) {
        if (!source || !EnsureLevels(*source)) continue;
        step = std::max(step, ConverterStep(*source) * source->info.codeStep);
        sources += ConverterStep(*source) * (source->levels.mRawMax - source->levels.mRawMin) / 256;
    }
    if (job.setup.op == linear) {
        step *= std::abs(job.setup.gain);
    } else if (job.setup.op != add && job.setup.op != subtract && job.setup.op != magnify) {
        const tExtremes span = FindExtremes(job.values);
        // Without results or without any height there is no ratio to form; the step of 0 then ends
        // as 1 in the clamp below.
        step *= span.IsEmpty() || sources <= 0 ? 0 : (span.high - span.low) / sources;
    }
    return std::clamp(step / (range / 256), 1.0, 256.0);
}

// Of 1000 samples, 950 holes are too many and 800 are not.
bool IsNearlyEmpty(const tWaveBuffer& record) {
    return GetWaveBufferHoles(record) > 0.9 * record.time.count;
}

// In equivalent time a record has its extremes only when it is full.
bool IsFilling(const tWaveBuffer& record) {
    return IsRepetitiveMode(LastAcqFactors().analog.mAcqConfig) && GetWaveBufferHoles(record) > 0;
}

tTimeLimits EdgesOf(eChanId function, eWindow window) {
    const cDvrXAxis& axis = TimeDriver().GetSourceDriver(function, window);
    return {axis.LeftEdge(), axis.RightEdge()};
}

// The job refers to the setup and the records, so they must outlive it. A vector that is handed in
// may still hold numbers of the previous job, as resize() only fills what it adds: an operator has
// to write each value, as ChartTrend does by filling in kNoResult first.
tMathJob JobOf(const tMathSetup& setup, tWaveBuffer& source1, tWaveBuffer* source2, std::vector<double> values) {
    tMathJob job{.setup = setup, .source1 = source1, .source2 = source2, .values = std::move(values)};
    job.time = source1.time;
    job.end = source1.time.count;
    job.values.resize(static_cast<std::size_t>(job.end));
    return job;
}

// One run for one function. The setup is a copy because ChooseScale changes it along the way; a
// halted run is dropped with its copy, and the wish to choose stays in the shared setup.
class cComputation {
public:
    cComputation(eChanId function, const tMathSetup& setup)
        : mFunction(function), mSetup(setup), mReport{.function = function, .op = setup.op} {}

    // False: it was halted. What it chose counts only when all is done, or else the next one chooses again.
    bool Run() {
        // Both windows are cleared first, so an error, a halt or a zoom window that is off doesn't
        // leave an earlier result marked as filled.
        for (const eWindow window : {eWindow::main, eWindow::zoom})
            Output(window).flags.Clear(eWaveFlag::filled | eWaveFlag::fixed);
        SetUnits();
        mReport.error = Compute(eWindow::main);
        // The report carries the main window's error only. The zoom window comes second because it
        // uses the range and reference that the main window may just have chosen.
        if (AcqSetup().IsZoomOn() && mReport.error == eMathErrorMsg::none) {
            if (kWholeRecord.IsMember(mSetup.op)) {
                PrepareWindowedCopy(Output(eWindow::zoom), Output(eWindow::main), EdgesOf(mFunction, eWindow::zoom));
                Output(eWindow::zoom).clipping = Output(eWindow::main).clipping;
            } else {
                Compute(eWindow::zoom);
            }
        }
        // Asked once more at the end: a halt that comes after Take has finished still makes the
        // run count as halted.
        const bool halted = IsSigPathHaltRequested();
        if (halted) Output(eWindow::main).flags.Set(eWaveFlag::fixed);
        return !halted;
    }
    const tMathSetup& Setup() const { return mSetup; }
    const tMathReport& Report() const { return mReport; }

private:
    tWaveBuffer& Output(eWindow window) const { return *GetSigWaveBuffer(mFunction, ScreenType(window)); }

    void SetUnits() const {
        tSigSource& record = *GetSigSourceRecord(mFunction);
        record.yUnit = mSetup.unit;
        record.xUnit = mSetup.op == fft ? tUnit{eBaseUnits::hertz} : GetSigSourceRecord(mSetup.source1)->xUnit;
    }

    eMathErrorMsg Compute(eWindow window) {
        const eChanId second = SecondSource(mSetup);
        tWaveBuffer *source1 = RecordOf(mSetup.source1, window), *source2 = RecordOf(second, window);
        // A missing second record is an error only for operators that can't do without it.
        if (!source1 || (!source2 && (kTwoOperands.IsMember(mSetup.op) || mSetup.op == busState)))
            return eMathErrorMsg::noInput;
        if (IsNearlyEmpty(*source1) || (source2 && IsNearlyEmpty(*source2))) return eMathErrorMsg::noInput;
        static std::vector<double> values;  // keeps its memory
        // The memory is lent to the job and given back below, whatever the outcome. Both functions
        // share it, so two computations must not run at once.
        tMathJob job = JobOf(mSetup, *source1, source2, std::move(values));
        eMathErrorMsg error = OperatorFor(mSetup.op)(job);
        // A halted operator may return `none` with values half written, so the halt is checked
        // before they are taken.
        if (error == eMathErrorMsg::none && !IsSigPathHaltRequested()) error = Take(job, window);
        values = std::move(job.values);
        return error;
    }

    eMathErrorMsg Take(const tMathJob& job, eWindow window) {
        const bool chooses = mSetup.chooseScale && window == eWindow::main;
        // This also holds for no values at all, as with a log that is still empty. Nothing has
        // been changed at this point.
        if (std::ranges::all_of(job.values, [](double value) { return std::isnan(value); }))
            return eMathErrorMsg::noData;
        // Has to come before the scale and the codes below, which both use the range and reference
        // it sets.
        if (chooses) ChooseScale(job);
        if (job.cutoff) Choice().cutoff = job.cutoff;

        tWaveBuffer& output = Output(window);
        output.data = reinterpret_cast<std::byte*>(SigWaveBufMgr().GetLaneArray(mFunction, output.type).data());
        output.format = eSampleFormat::computed;
        output.info = job.source1.info;
        // Reference, value of one code, and the code of the reference. With a range of 8 and a
        // reference of 0, a code is worth 8 / 65536, and code 40960 stands for 1.
        output.scale = {mSetup.reference, mSetup.range / 65536, 32768};
        output.time = job.time;
        output.ResetAnalysis();
        ToCodes(job.values, {mSetup.range, mSetup.reference}, job.floor, output.Codes16());
        // Charts, low pass and integral keep the step that was copied from source 1 with its info.
        if (!(kCharts | kSmooth).IsMember(mSetup.op)) output.info.codeStep = CodeStep(job, mSetup.range);
        output.flags.Set(eWaveFlag::filled);
        // The job's end is exclusive, the last index given here is not.
        NarrowWave(output, job.first, job.end - 1);
        if (mSetup.op == fft) {
            mReport.frequencyStep = job.time.interval;
            ClipWaveToWindow(output, EdgesOf(mFunction, window));
        }
        output.clipping = (IsOfClipped(job) ? sourceClipped : 0u) | (IsOfFaster(job) ? sourceFaster : 0u);
        return eMathErrorMsg::none;
    }

    void ChooseScale(const tMathJob& job) {
        const tExtremes span = FindExtremes(job.values);
        // The wish stays set on this way out, and no choice of scale is reported. An operator that
        // brings its own scale isn't held up by holes.
        if (!job.scale && span.holes > 0.9 * static_cast<double>(job.values.size()))
            return;  // the next record, perhaps
        const tMathScale scale = job.scale ? *job.scale : FitScale(span, mSetup);
        mSetup.range = std::clamp(scale.range, mSetup.ranges.smallest, mSetup.ranges.largest);
        mSetup.reference = std::clamp(scale.reference, mSetup.references.smallest, mSetup.references.largest);
        // While a source is still filling, the wish stays set and the next computation fits the
        // scale again.
        mSetup.chooseScale = IsFilling(job.source1) || (job.source2 && IsFilling(*job.source2));
        Choice().isForNow = mSetup.chooseScale;
        Choice().scale = true;
        Choice().range = mSetup.range;
        Choice().reference = mSetup.reference;
    }
    // Created at first use, so a report without any choice has none.
    tMathChoice& Choice() { return mReport.chosen ? *mReport.chosen : mReport.chosen.emplace(); }

    const eChanId mFunction;
    tMathSetup mSetup;
    tMathReport mReport;
};

// False: the signal path was halted.
bool Compute(eChanId function) {
    cComputation computation(function, SetupOf(function));
    const bool done = computation.Run();
    const tWaveBuffer& record = *GetSigWaveBuffer(function, eWaveType::screenMain);
    // Done after a halt or an error too; without samples the count becomes 0.
    SetShownPoints(function, record.HasSamples() ? record.time.count : 0);
    if (!done) return false;
    tMathSetup& setup = SetupOf(function);
    setup = computation.Setup();
    // The filter's cutoff is in the report, not in the computation's setup, so it is stored after
    // that setup has been copied back.
    if (const auto& chosen = computation.Report().chosen; chosen && chosen->cutoff) {
        (setup.op == lowPass ? setup.lowPassCutoff : setup.highPassCutoff) = *chosen->cutoff;
        setup.chooseCutoff = false;
    }
    AnalysisResults().ReportMathResults(computation.Report());
    return true;
}

void Forget() {
    for (const eChanId function : {eChanId::f1, eChanId::f2}) {
        SetShownPoints(function, 0);
        for (const eWindow window : {eWindow::main, eWindow::zoom})
            GetSigWaveBuffer(function, ScreenType(window))->flags.Clear(eWaveFlag::filled | eWaveFlag::fixed);
    }
}

// Which records function 2 was computed of: those of its sources in both windows.
using tFills = std::array<std::uint32_t, 4>;
tFills& HiddenFills() {
    static tFills fills;
    return fills;
}
// Compared by position with the kept counts. An absent source counts as 0.
tFills FillsNow() {
    const tMathSetup& setup = SetupOf(eChanId::f2);
    const auto fills = [](eChanId source, eWindow window) {
        return source == eChanId::none ? 0 : GetSigWaveBuffer(source, ScreenType(window))->fills;
    };
    return {fills(setup.source1, eWindow::main), fills(setup.source1, eWindow::zoom),
            fills(SecondSource(setup), eWindow::main), fills(SecondSource(setup), eWindow::zoom)};
}

const cAnalysisStep step({.place = eAnalysisPlace::math, .run = ComputeMath, .flag = eRunFlag::math, .clear = Forget});

}  // namespace

void SetupMath(eChanId function, const tMathSetup& setup) {
    if (function != eChanId::f1 && function != eChanId::f2) return;
    SetupOf(function) = setup;
    if (function == eChanId::f2) HiddenFills() = {};
    // Function 1 alone decides whether the step runs: function 2 is computed for it or through
    // ComputeHiddenFunction.
    RunState().Put(eRunFlag::math, SetupOf(eChanId::f1).op != none);
}

const tMathSetup& MathSetupOf(eChanId function) {
    return SetupOf(function);
}

// Nothing is stored or reported here: no codes are made, and a scale or cutoff that the operator
// chooses is dropped with the job.
std::optional<tMathValues> ComputeValues(const tMathSetup& setup) {
    tWaveBuffer *source1 = RecordOf(setup.source1, eWindow::main),
                *source2 = RecordOf(SecondSource(setup), eWindow::main);
    if (!source1) return {};
    tMathJob job = JobOf(setup, *source1, source2, {});
    if (OperatorFor(setup.op)(job) != eMathErrorMsg::none || IsSigPathHaltRequested()) return {};
    return tMathValues{std::move(job.values), job.time, IsOfClipped(job)};
}

void ComputeMath() {
    const tMathSetup& first = SetupOf(eChanId::f1);
    if (first.op == none) return;
    const bool isNested = first.source1 == eChanId::f2 && SetupOf(eChanId::f2).op != none;
    // Only a halt ends the pass here. An error in function 2 is reported, and function 1 is still
    // computed.
    if (isNested && !Compute(eChanId::f2)) return;
    if (Compute(eChanId::f1)) AnalysisResults().ReportMathResultsComplete();
}

void ComputeHiddenFunction() {
    const tMathSetup &first = SetupOf(eChanId::f1), &second = SetupOf(eChanId::f2);
    if (second.op == none || (first.op != none && first.source1 == eChanId::f2)) return;
    // Taken before the computation and kept only after it, so a halted one is repeated at the next
    // call. One that ended with an error counts as done until a source is filled anew or the setup
    // changes.
    const tFills fills = FillsNow();
    if (fills == HiddenFills()) return;
    if (!Compute(eChanId::f2)) return;
    HiddenFills() = fills;
    AnalysisResults().ReportMathResultsComplete();
}

}  // namespace orvista
