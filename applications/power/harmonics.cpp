// Which harmonics a supply takes from the line: the spectrum of its current, beside the limits of its class. The signal
// path brings a new table with each acquisition.
#include "applications/power/harmonics.h"

#include <algorithm>
#include <cmath>

#include "analysis/core/analysis_pass.h"
#include "analysis/math/math_pass.h"
#include "analysis/math/spectrum.h"
#include "applications/power/auto_setup.h"
#include "applications/power/power_analysis.h"
#include "controls/engine.h"
#include "hardware/records/signal_path.h"
#include "runtime/hooks/hooks.h"
#include "settings/channel/sources.h"
#include "settings/math/math_controls.h"
#include "settings/measurement/measurement_controls.h"
#include "settings/timebase/timebase_controls.h"

namespace orvista {

namespace {

// Turns the spectrum of a supply's current into a table of 40 harmonics, each beside its limit,
// with tallies and a verdict that go on from record to record. SetUp finds and scales the signals;
// Apply shows the spectrum, sets the powerCalculate flag and captures. Under that flag the signal
// path runs Calculate, which reads peaks through cSpectrum, has JudgeHarmonics fill the table and
// publishes it. The table in ListerPwrResults is the shared state: each calculation starts from a
// copy of it, and the power factor that class C needs must be in it beforehand.
constexpr int harmonics = tHarmonicsTable::harmonics;

// --- Limits: 0 for a harmonic that has none

double LimitOfClassA(int number) {
    // Amperes, whatever the fundamental is. The fundamental's 0 means that it has no limit; place
    // 0 only makes the index equal to the number.
    constexpr double first[] = {0, 0, 1.08, 2.30, 0.43, 1.14, 0.30, 0.77};
    if (number < 8) return first[number];
    // From here on limits fall with the number: the 10th gets 0.23 * 8 / 10 = 0.184 A, the 39th
    // below 0.15 * 15 / 39 = 0.058 A.
    if (number % 2 == 0) return 0.23 * 8 / number;
    return number == 9 ? 0.40 : number == 11 ? 0.33 : number == 13 ? 0.21 : 0.15 * 15 / number;
}

// Percent of the fundamental.
double LimitOfClassC(int number, double powerFactor) {
    if (number == 2) return 2;
    if (number == 1 || number % 2 == 0) return 0;
    // Only the third one follows the power factor: at 0.9 it may reach 27 percent.
    return number == 3 ? 30 * powerFactor : number == 5 ? 10 : number == 7 ? 7 : number == 9 ? 5 : 3;
}

// In amperes for each class, so the percentages of class C are applied to the measured
// fundamental: with 2 A and a power factor of 0.9 the third harmonic's limit is 0.27 * 2 = 0.54 A.
double LimitOf(int number, ePwrHarmonicsStd standard, double fundamental, double powerFactor) {
    switch (standard) {
        case ePwrHarmonicsStd::classA:
            return LimitOfClassA(number);
        case ePwrHarmonicsStd::classB:
            return 1.5 * LimitOfClassA(number);
        case ePwrHarmonicsStd::classC:
            return LimitOfClassC(number, powerFactor) / 100 * fundamental;
        case ePwrHarmonicsStd::classD:
            return number % 2 ? LimitOfClassA(number) : 0;
    }
    return 0;
}

// Reaching the limit already fails, and the margin is negative beyond it. With a limit of 2.30 A,
// marginal starts above 1.955 A: 2.0 A is marginal with 13 percent left, 2.53 A fails with -10.
tHarmonic Judge(double value, double limit) {
    constexpr double marginal = 0.85;
    if (limit == 0) return {.value = value, .status = eHarmonicStatus::noLimit};
    const eHarmonicStatus status = value >= limit             ? eHarmonicStatus::fail
                                   : value > marginal * limit ? eHarmonicStatus::marginal
                                                              : eHarmonicStatus::pass;
    return {.value = value, .limit = limit, .margin = (limit - value) / limit * 100, .status = status};
}

// A harmonic that couldn't be measured, or was clipped, counts as failed too. A failure stays in
// the overall verdict, as later records only add to the same table.
void Count(tHarmonicsTable& table, eHarmonicStatus status) {
    if (status == eHarmonicStatus::noLimit) return;
    ++table.tested;
    if (status == eHarmonicStatus::pass || status == eHarmonicStatus::marginal) return;
    ++table.failed;
    table.overall = eHarmonicStatus::fail;
}

// It stays while the bars fit.
void ScaleChart(tHarmonicsTable& table) {
    constexpr double room = 1.2;
    const double largest = std::ranges::max(table.rows, {}, &tHarmonic::value).value;
    // A new table gets its scale afresh, then it only grows: 2 A gives 2.4, which holds until a
    // bar of, say, 2.5 A makes it 3.
    const bool isNew = table.overall == eHarmonicStatus::untested;
    if (isNew || largest > table.scale) table.scale = largest > 0 ? room * largest : 1;
}

}  // namespace

void JudgeHarmonics(tHarmonicsTable& table, const tHarmonicValues& values, ePwrHarmonicsStd standard) {
    const double fundamental = values[0].value_or(0);
    const bool isRelative = standard == ePwrHarmonicsStd::classC;
    double squares = 0;
    for (int number = 1; number <= harmonics; ++number) {
        const auto i = static_cast<std::size_t>(number - 1);
        // Limits of class C are parts of the fundamental. Without one they would all be 0, which
        // Judge takes for no limit, so every row becomes an error instead. The other classes can
        // still judge the second harmonic and those above it.
        const bool isMeasured = values[i] && (fundamental > 0 || (number > 1 && !isRelative));
        table.rows[i] = isMeasured ? Judge(*values[i], LimitOf(number, standard, fundamental, table.powerFactor))
                                   : tHarmonic{.status = eHarmonicStatus::error};
        const eHarmonicStatus status = table.rows[i].status;
        // A clipped record can't show that a limit is kept, so a pass isn't believed. A failure
        // stays one.
        if (table.isClipped && (status == eHarmonicStatus::pass || status == eHarmonicStatus::marginal))
            table.rows[i].status = eHarmonicStatus::clipped;
        if (number > 1) squares += table.rows[i].value * table.rows[i].value;
    }
    // Has to come before Count, which may change the overall verdict from untested, the sign of a
    // new table.
    ScaleChart(table);
    for (const tHarmonic& harmonic : table.rows) Count(table, harmonic.status);
    if (table.overall == eHarmonicStatus::untested) table.overall = eHarmonicStatus::pass;
    // Percent of the fundamental: harmonics of 0.6 A and 0.8 A beside 2 A give 1 / 2 = 50.
    table.distortion = fundamental > 0 ? std::sqrt(squares) / fundamental * 100 : 0;
}

}  // namespace orvista

namespace orvista::ctrl {

namespace {

// --- From the spectrum

double Hertz(ePwrLineFreq frequency) {
    return frequency == ePwrLineFreq::hertz50 ? 50 : frequency == ePwrLineFreq::hertz60 ? 60 : 400;
}

// Sines between the points of a spectrum: the lobe of the window is a parabola in decibels.
class cSpectrum {
public:
    cSpectrum(const tMathValues& spectrum, const tMathSetup& setup) : mSpectrum(spectrum), mSetup(setup) {}

    struct tPeak {
        double frequency, value;
    };
    // Takes the highest point within reach and lays a parabola through it and its neighbours, in
    // decibels. With -3, 0 and -1 dB the bend is -4, the shift 0.25 of a point and the top 0.125
    // dB. At the edge of the spectrum, where a neighbour is missing, the point itself is the peak.
    std::optional<tPeak> PeakNear(double frequency, double reach) const {
        const int first = Index(frequency - reach), last = Index(frequency + reach);
        int highest = -1;
        for (int i = first; i <= last; ++i)
            if (HasValue(i) && (highest < 0 || mSpectrum.values[At(i)] > mSpectrum.values[At(highest)])) highest = i;
        if (highest < 0) return {};
        double shift = 0, top = Decibels(highest);
        if (HasValue(highest - 1) && HasValue(highest + 1)) {
            const double before = Decibels(highest - 1), after = Decibels(highest + 1);
            const double bend = before - 2 * top + after;
            // The highest point within reach may lie on the slope of a higher one outside. The
            // clamp keeps the result within half a point then.
            if (bend < 0) shift = std::clamp((before - after) / (2 * bend), -0.5, 0.5);
            top -= (before - after) * shift / 4;
        }
        return tPeak{mSpectrum.time.TimeAt(highest + shift), std::pow(10, top / 20)};
    }

private:
    static std::size_t At(int i) { return static_cast<std::size_t>(i); }
    int Index(double frequency) const { return static_cast<int>(std::lround(mSpectrum.time.IndexAt(frequency))); }
    bool HasValue(int i) const {
        return i >= 0 && At(i) < mSpectrum.values.size() && std::isfinite(mSpectrum.values[At(i)]);
    }
    double Decibels(int i) const { return DecibelsOfSine(mSpectrum.values[At(i)], mSetup); }

    // References only: the spectrum and its setup must outlive this object, as they do in
    // Calculate.
    const tMathValues& mSpectrum;
    const tMathSetup& mSetup;
};

// What is between the first harmonics is noise. Without a current there is nothing else.
double NoiseOf(const cSpectrum& spectrum, double line) {
    double noise = 0;
    // A reach of 0 looks at the one nearest point, so that the lobes of the harmonics on both
    // sides aren't taken for noise.
    for (const double number : {1.5, 2.5, 3.5})
        if (const auto peak = spectrum.PeakNear(number * line, 0)) noise = std::max(noise, peak->value);
    return noise;
}

// The line isn't exactly at its frequency, and its 40th harmonic is off by 40 times as much. Without a fundamental
// there are no harmonics.
tHarmonicValues ReadHarmonics(const cSpectrum& spectrum, double step, double line) {
    constexpr double drift = 0.02, leastAboveNoise = 10;
    tHarmonicValues values;
    // For 50 Hz this searches from 49 to 51 Hz. The frequency found then spaces the others: at
    // 50.3 Hz the 40th is sought at 2012 Hz, within one point of the spectrum. A search as wide in
    // proportion would reach 40 Hz to each side there, nearly to its neighbours.
    const auto fundamental = spectrum.PeakNear(line, drift * line);
    // All values stay empty, which JudgeHarmonics turns into errors; Apply recognises a missing
    // current by that.
    if (!fundamental || fundamental->value < leastAboveNoise * NoiseOf(spectrum, line)) return values;
    const double spacing = fundamental->frequency;
    for (int number = 1; number <= harmonics; ++number)
        if (const auto peak = spectrum.PeakNear(number * spacing, step))
            values[static_cast<std::size_t>(number - 1)] = peak->value;
    return values;
}

// Also while the panel is locked. No settings change, so the instrument goes on acquiring.
void Publish(const tHarmonicsTable& table) {
    ListerPwrResults().SetTable(table);
    for (cMntCtrl* shown : {&pwrBarPublish, &pwrListerPublish}) shown->GuiMark();
    Os::SignalEvent(Os::eEvent::redraw);
}

void Calculate() {
    const tPowerConfig& config = PowerConfig();
    const tMathSetup& setup = MathSetupOf(eChanId::f1);
    tHarmonicsTable table = *ListerPwrResults().Table();
    if (std::exchange(PowerConfig().isHarmonicsNew, false)) table = {.powerFactor = table.powerFactor};
    const bool hasSpectrum = setup.op == eFiltType::fft && setup.source1 == config.current;
    // With a power factor of 0 the third harmonic would have a limit of 0 and pass as one without
    // any.
    const bool hasLimits = config.harmonicsStandard != ePwrHarmonicsStd::classC || table.powerFactor > 0;
    if (!hasSpectrum || !hasLimits) return Publish({.powerFactor = table.powerFactor});  // until Apply is pressed
    const std::optional<tMathValues> spectrum = ComputeValues(setup);
    if (!spectrum) return;
    // Set for each record before it is judged, as JudgeHarmonics reads it from the table.
    table.isClipped = spectrum->isOfClipped;
    JudgeHarmonics(table, ReadHarmonics({*spectrum, setup}, spectrum->time.interval, Hertz(config.lineFrequency)),
                   config.harmonicsStandard);
    Publish(table);
}
// Runs only under the flag that Apply sets and StopCurrent clears.
const cAnalysisStep step({.place = eAnalysisPlace::power, .run = Calculate, .flag = eRunFlag::powerCalculate});

// --- The analysis

void ShowSignals() {
    ShowLabels({{pwrVoltSrc1, "V"}, {pwrCurrSrc1, "I"}, {eChanId::f1, "FFT"}});
}

bool SetUp() {
    if (pwrVoltSrc1 == pwrCurrSrc1) return Fail(eMessage::sameVoltageAndCurrentSource);
    PrepareScope();
    for (const eChanId source : {pwrVoltSrc1.Get(), pwrCurrSrc1.Get(), eChanId::f1}) SetThresholdDefaults(source);
    funcFftVertType[0].SetToDefault();
    if (!FindSignals({pwrVoltSrc1, pwrCurrSrc1}) || !ShowCycles(pwrVoltSrc1, pwrHarmonicsCycles) ||
        !ScaleToScreen({pwrVoltSrc1, pwrCurrSrc1}))
        return false;
    ShowSignals();
    ShowPowerMenu();
    return true;
}

// Drops the power factor as well, so Apply calls it before that is measured.
void Reset() {
    Publish({});
}

// The limits of class C depend on the power factor.
std::optional<double> MeasurePowerFactor() {
    // The product occupies f1 just for this capture; ShowSpectrum puts the FFT in its place
    // afterwards.
    SetUpFunction(0, eFiltType::multiply, pwrVoltSrc1, pwrCurrSrc1);
    if (!Capture()) return {};
    const auto factor = Measured({.type = eMeasType::powerFactor, .source1 = pwrVoltSrc1, .source2 = pwrCurrSrc1});
    if (!factor) Fail(eMessage::noPowerFactor);
    return factor;
}

// All 40 harmonics fill four fifths of the screen.
void ShowSpectrum() {
    const double span = pwrLineFreq == ePwrLineFreq::hertz400 ? 20000 : 5000;
    SetUpFunction(0, eFiltType::fft, pwrCurrSrc1);
    Put(funcFftWindow[0], eFftWinType::blackmanHarris);
    Put(funcFftSpan[0], span);
    // Half the span as the centre makes the spectrum begin at 0 Hz.
    Put(funcFftCenter[0], span / 2);
}

bool Apply() {
    Reset();
    if (pwrVoltSrc1 == pwrCurrSrc1) return Fail(eMessage::sameVoltageAndCurrentSource);
    for (const eChanId source : {pwrVoltSrc1.Get(), pwrCurrSrc1.Get()}) SetSourceOn(source, true);
    if (pwrHarmonicsStd == ePwrHarmonicsStd::classC) {
        const auto factor = MeasurePowerFactor();
        if (!factor) return false;
        ListerPwrResults().SetTable({.powerFactor = *factor});
    }
    clearMeas.Set(quiet);
    ShowSpectrum();
    ShowSignals();
    ShowPowerMenu();
    RunState().Set(eRunFlag::powerCalculate);
    if (!Capture()) return false;
    // The capture has let Calculate fill the table. The first row is an error when no fundamental
    // stood out from the noise.
    if (ListerPwrResults().Table()->rows[0].status != eHarmonicStatus::error) return true;
    // The flag goes first, so that later records don't fill the emptied table again.
    RunState().Clear(eRunFlag::powerCalculate);
    Reset();
    return Fail(eMessage::noLineCurrent);
}

const cPowerAnalyses row({{ePwrAnls::harmonics, {.setUp = SetUp, .apply = Apply, .stop = Reset}}});

}  // namespace

}  // namespace orvista::ctrl
