// What a switching device does at its edges: how fast its voltage or current changes, and how much power it loses. The
// set-ups find its period and show one cycle, the voltage's rise in the middle.
#include <algorithm>
#include <cmath>

#include "analysis/core/analysis_pass.h"
#include "analysis/core/analysis_results.h"
#include "analysis/math/math_pass.h"
#include "analysis/math/source_values.h"
#include "applications/power/auto_setup.h"
#include "applications/power/power_analysis.h"
#include "controls/engine.h"
#include "runtime/number_rounding.h"
#include "settings/acquisition/acquisition_controls.h"
#include "settings/channel/channel_controls.h"
#include "settings/math/math_controls.h"
#include "settings/math/results.h"
#include "settings/measurement/measurement_controls.h"
#include "settings/preferences/preference_controls.h"
#include "settings/timebase/timebase_controls.h"
#include "settings/trigger/trigger_controls.h"

namespace orvista::ctrl {

namespace {

// --- Set-up

// Of the voltage, or of the current where that shows none.
std::optional<double> MeasurePeriod() {
    constexpr int attempts = 5;
    for (int attempt = 0; attempt < attempts; ++attempt) {
        if (!Capture()) return {};
        for (const eChanId source : {pwrVoltSrc1.Get(), pwrCurrSrc1.Get()})
            if (const auto period = Measured({.type = eMeasType::period, .source1 = source})) return period;
    }
    Fail(eMessage::noPeriod);
    return {};
}

bool ShowPeriods(double periods) {
    const auto period = MeasurePeriod();
    if (!period) return false;
    Put(timeVernier, eState::on);
    Put(mainScale, periods * *period / 10);
    Put(mainDelay, 0.0);
    return true;
}

struct tAmplitudes {
    double voltage = 0, current = 0, base = 0;  // that of the voltage: a switch that is on may have some left
};

std::optional<tAmplitudes> MeasureAmplitudes(bool needsCurrent = true) {
    if (!Capture()) return {};
    const auto voltage = Measured({.type = eMeasType::amplitude, .source1 = pwrVoltSrc1});
    if (!voltage) return Fail(eMessage::noVoltageAmplitude), std::nullopt;
    const auto current = Measured({.type = eMeasType::amplitude, .source1 = pwrCurrSrc1});
    if (!current && needsCurrent) return Fail(eMessage::noCurrentAmplitude), std::nullopt;
    const auto base = Measured({.type = eMeasType::base, .source1 = pwrVoltSrc1});
    return tAmplitudes{*voltage, current.value_or(0), base.value_or(0)};
}

// A probe that divides a lot leaves too little of a small voltage.
bool FitProbe(const tAmplitudes& amplitudes) {
    constexpr double usual = 100, leastBehindUsual = 1.5, leastBehindLarger = 5, largest = 9999;
    const double attenuation = chanProbeAtten[IndexInKind(pwrVoltSrc1.Get())];
    if (attenuation > usual && amplitudes.voltage < leastBehindLarger) return Fail(eMessage::tooSmallForProbe);
    if (attenuation < usual && amplitudes.voltage < leastBehindUsual) return Fail(eMessage::tooSmall);
    return std::max(amplitudes.voltage, amplitudes.current) <= largest || Fail(eMessage::tooLarge);
}

void TriggerAtRise(const tAmplitudes& amplitudes) {
    constexpr double level = 0.15;
    Put(trigMode, eTrigMode::edge);
    Put(trigCoup, eCoupling::dc);
    Put(edgeSrc, pwrVoltSrc1.Get());
    Put(edgeSlope, eSlope::positive);
    Put(trigSweepMode, eTrigSweepMode::normal);
    Put(chanTrigLevel[IndexInKind(pwrVoltSrc1.Get())], amplitudes.base + level * amplitudes.voltage);
}

// Both signals fill the screen, which shows so many periods.
bool SetUp(double periods, const std::string& function, bool needsCurrent = true) {
    constexpr double manyPeriods = 20.5, fewPeriods = 2.5;  // which have two equal edges, wherever they begin
    if (pwrVoltSrc1 == pwrCurrSrc1) return Fail(eMessage::sameVoltageAndCurrentSource);
    PrepareScope();
    for (const eChanId source : {pwrVoltSrc1.Get(), pwrCurrSrc1.Get(), eChanId::f1}) SetThresholdDefaults(source);
    if (!FindSignals({pwrVoltSrc1, pwrCurrSrc1}) || !ShowPeriods(manyPeriods) || !ShowPeriods(fewPeriods)) return false;
    const auto amplitudes = MeasureAmplitudes(needsCurrent);
    if (!amplitudes || !FitProbe(*amplitudes)) return false;
    const bool isScaled =
        needsCurrent ? ScaleToScreen({pwrVoltSrc1, pwrCurrSrc1}) : ScaleToScreen({pwrVoltSrc1}, {pwrCurrSrc1});
    if (!isScaled || !ShowPeriods(periods)) return false;
    ShowLabels({{pwrVoltSrc1, "V"}, {pwrCurrSrc1, "I"}, {eChanId::f1, function}});
    TriggerAtRise(*amplitudes);
    return true;
}

void ZoomIn(double part) {
    Put(zoomMode, eState::on);
    ResolveCtrlSys();
    Put(dlydScale, part * mainScale);
    Put(dlydDelay, 0.0);
    ShowPowerMenu();
}

// --- Slew rate

// Of the edge in the middle of the screen, where the voltage rises and the current falls, or else of the other one; 0:
// they are too fast to tell.
double MeasureEdgeTime(eChanId source) {
    const auto rise = Measured({.type = eMeasType::riseTime, .source1 = source});
    const auto fall = Measured({.type = eMeasType::fallTime, .source1 = source});
    const bool rises = source == pwrVoltSrc1;
    return (rises ? rise : fall).value_or((rises ? fall : rise).value_or(0));
}

// A slope is computed over eight samples. Of an edge that has many more these are mostly noise, and the more averages
// it takes to get rid of that. So a slow edge has its part of the screen, though several periods are on it then.
bool ChooseResolution() {
    constexpr double leastPart = 1. / 100, fewestSamples = 8, quietSamples = 12;
    if (!Capture()) return false;
    const double edge = MeasureEdgeTime(PwrXSrcSource());
    // Round, so that each point is made of as many samples: none is left out amid an edge.
    Put(mainScale, RoundToResolution(std::max(mainScale.Get(), edge / leastPart / 10), 0, 2));
    Put(acqMode, eAcqMode::averaging);
    ResolveCtrlSys();
    const double samples = edge * measSampleRate;  // averages have fewer of them, each the mean of several
    if (samples < fewestSamples) Put(acqMode, eAcqMode::normal);
    const double needed = std::pow(samples / quietSamples, 2) * measSampleRate / acqSampleRate;
    Put(avgCount, std::max(2, static_cast<int>(needed)));
    return true;
}

bool SetUpSlewRate() {
    if (!SetUp(1, PwrXSrcLabel(), pwrXSrc == ePwrXSrc::current) || !ChooseResolution()) return false;
    ZoomIn(0.05);
    return true;
}

// The next edge may look a little steeper. The scale still follows the time base: nobody has chosen it.
bool LeaveRoom() {
    constexpr double divisions = 4, room = 0.8;
    if (!Capture()) return false;
    PublishMathResults();
    double largest = 0;
    for (const eMeasType type : {eMeasType::maximum, eMeasType::minimum})
        largest = std::max(largest, std::abs(Measured({.type = type, .source1 = eChanId::f1}).value_or(0)));
    if (largest > room * divisions * funcScale[0]) funcScale[0].Set(2 * funcScale[0], quiet | byPartner);
    return true;
}

bool ApplySlewRate() {
    if (!HasOwnChannels()) return false;
    Put(deepAnalysisMode, eState::off);
    SetUpFunction(0, eFiltType::differentiate, PwrXSrcSource());
    ShowLabels({{pwrVoltSrc1, "V"}, {pwrCurrSrc1, "I"}, {eChanId::f1, PwrXSrcLabel()}});
    return LeaveRoom() && AddMeasurements({{.type = eMeasType::maximum, .source1 = eChanId::f1},
                                           {.type = eMeasType::minimum, .source1 = eChanId::f1}});
}

// --- Switching loss

// By which the signal path knows when the switch is on or off. Written while that is halted.
tAmplitudes switched;

// While the switch is off there is only the noise of the current, and while it is on the voltage is too low to be read
// beside that of the open switch.
void ConditionLoss(eWaveType window) {
    tWaveBuffer& power = *GetSigWaveBuffer(eChanId::f1, window);
    const tPowerConfig& config = PowerConfig();
    const tMathSetup& setup = MathSetupOf(eChanId::f1);
    if (setup.op != eFiltType::multiply || setup.source1 != config.voltage || setup.source2 != config.current) return;
    const tWaveBuffer &voltage = *GetSigWaveBuffer(config.voltage, window),
                      &current = *GetSigWaveBuffer(config.current, window);
    const auto isBeside = [&](const tWaveBuffer& record) {
        return record.HasSamples() && record.time.count == power.time.count &&
               record.time.interval == power.time.interval && record.time.Start() == power.time.Start();
    };
    if (!power.HasSamples() || !isBeside(voltage) || !isBeside(current)) return;

    constexpr double lowestCode = 256, highestCode = 65280;
    static std::vector<double> volts, amperes;  // keep their memory
    for (auto* values : {&volts, &amperes}) values->resize(static_cast<std::size_t>(power.time.count));
    ReadValues(voltage, 0, volts);
    ReadValues(current, 0, amperes);
    const double off = config.currentReference * switched.current, on = config.voltageReference * switched.voltage;
    const std::span<std::uint16_t> codes = power.Codes16();
    for (std::size_t i = 0; i < codes.size(); ++i) {
        double watts = 0;
        if (!(std::abs(amperes[i]) < off)) {
            if (config.conduction == ePwrCond::waveform || !(volts[i] < on)) continue;
            const bool isResistive = config.conduction == ePwrCond::rdsOn;
            watts = amperes[i] * (isResistive ? amperes[i] * config.rdsOn : config.vceSaturation);
        }
        const double code = std::round((watts - power.scale.offset) / power.scale.scale) + power.scale.centre;
        codes[i] = static_cast<std::uint16_t>(std::clamp(code, lowestCode, highestCode));
    }
    const std::uint32_t clipping = power.clipping;
    power.ResetAnalysis();
    power.clipping = clipping;
}

const cAnalysisStep step({.place = eAnalysisPlace::switchingLoss,
                          .run =
                              [] {
                                  for (const eWaveType window : {eWaveType::screenMain, eWaveType::screenZoom})
                                      ConditionLoss(window);
                              },
                          .flag = eRunFlag::switchingLoss});

bool SetUpLoss() {
    if (!SetUp(2, "VI")) return false;
    ZoomIn(0.5);
    return true;
}

bool ApplyLoss() {
    if (!HasOwnChannels()) return false;
    const eChanId voltage = pwrVoltSrc1;
    ShowLabels({{voltage, "V"}, {pwrCurrSrc1, "I"}, {eChanId::f1, "VI"}});
    SetUpFunction(0, eFiltType::multiply, voltage, pwrCurrSrc1);
    Put(measWindow, eMeasWindow::zoom);
    const auto amplitudes = MeasureAmplitudes();
    if (!amplitudes) return false;
    switched = *amplitudes;
    RunState().Set(eRunFlag::switchingLoss);
    return AddMeasurements({{.type = eMeasType::counter, .source1 = voltage},
                            {.type = eMeasType::switchingPower, .source1 = eChanId::f1},
                            {.type = eMeasType::switchingCyclePower, .source1 = eChanId::f1, .source2 = voltage},
                            {.type = eMeasType::switchingEnergy, .source1 = eChanId::f1, .source2 = voltage}});
}

// The counter takes a moment.
bool IsCounted() {
    tMeasDefinition loss{.type = eMeasType::switchingCyclePower, .source1 = eChanId::f1, .source2 = pwrVoltSrc1};
    AnalysisResults().FillPowerParameters(loss);
    return !RunState().Is(eRunFlag::switchingLoss) || loss.power.switchingFrequency > 0;
}

const cPowerAnalyses rows({{ePwrAnls::slewRate, {.setUp = SetUpSlewRate, .apply = ApplySlewRate}},
                           {ePwrAnls::switchingLoss, {.setUp = SetUpLoss, .apply = ApplyLoss, .isReady = IsCounted}}});

}  // namespace

}  // namespace orvista::ctrl
