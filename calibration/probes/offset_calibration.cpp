/*
 * Calibrates probes whose offset comes from a converter, and finds where a signal lies with them.
 * Both rest on FindZero, which moves the converter until the channel's mean level is 0 V. For an
 * ordinary probe the value at ground gives b0, the value at a known level gives the slope b1, and
 * the step then shown on the screen corrects the attenuation; a smart probe gets one zero for each
 * attenuation and mode. MeasureProbeOffset uses the same line backwards, from a zero to volts at
 * the tip.
 */
#include "calibration/probes/offset_calibration.h"

#include <cmath>

#include "calibration/dac_search.h"
#include "calibration/probes/borrowed_instrument.h"
#include "hardware/acquisition/hardware_manager.h"
#include "hardware/chips/asic_peripherals.h"
#include "hardware/chips/settling_manager.h"
#include "hardware/frontend/channel_configuration.h"
#include "hardware/frontend/compensation_output.h"
#include "hardware/frontend/probe_manager.h"
#include "hardware/panel/probe_sense.h"
#include "hardware/records/store_path.h"
#include "hardware/setup/vertical_scale.h"
#include "runtime/action_turn.h"
#include "runtime/debug_output.h"
#include "runtime/hooks/hooks.h"
#include "runtime/os_threads.h"
#include "settings/acquisition/apply_and_wait.h"
#include "settings/channel/channel_controls.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace std::chrono_literals;

// Codes 0 to 0x3FFFF stand for values from about -1 to 1, with 0 between the two middle codes.
constexpr double converterMiddle = 131071.5, converterStep = 7.629424e-6;
constexpr double steadyTime = 2e-3, signalTime = 40e-3;  // seconds to take the mean of; the latter of two mains periods

void SetConverter(int unit, double value) {
    // Clamped before the cast, since a negative number has no defined result as an unsigned one. A
    // value of 0 gives 131071.5, cut to 131071.
    const double code = std::clamp((value + 1) * converterMiddle, 0.0, double{cHoskarIO::maxCode});
    HoskarIO().SetDac(eDac::probeOffset1 + unit, static_cast<std::uint32_t>(code));
}

// In volts at the tip. A level beyond the screen reads as its edge.
double ReadLevel(int unit, double time) {
    constexpr double settlingTime = 2e-3;
    Settling().WaitSettled();
    Settling().Wait(settlingTime);
    // Summing starts only after the settling, so that the mean holds nothing of the level before.
    SumCodes(true);
    Settling().Wait(time);
    SumCodes(false);
    return WorkingScale(eChanId::ch1 + unit).Volts(ReadMeanCode(eChanId::ch1 + unit));
}

// The converter's value at which the level comes to 0 V.
std::optional<double> FindZero(int unit, const tProbeOffset& offset, double time, bool trace = false) {
    // At a tip voltage V the zero lies at b0 - b1 * V / factor, so the sign of b1 tells whether
    // the level rises or falls with the code. The search needs the right direction.
    const tDacRange rising{0x3FFFF, 0, 0x20000, 1}, falling{0, 0x3FFFF, -0x20000, -1};
    const tDacSearch search{
        .setDac =
            [unit](int code) {
                HoskarIO().SetDac(eDac::probeOffset1 + unit, std::clamp(code, 0, int{cHoskarIO::maxCode}));
            },
        .measure =
            [unit, time](double target, double& level) {
                level = ReadLevel(unit, time);
                return level == target ? eDacMatch::close : level < target ? eDacMatch::below : eDacMatch::above;
            },
        .proceed = [] { return !Os::StopRequested(); },
        .trace = trace};
    double level = 0;
    int code = 0;
    if (!GenDacSearch(offset.b1 < 0 ? falling : rising, search, 0, level, code)) return {};
    // The way back from a code to the value that SetConverter takes.
    return (code - converterMiddle) * converterStep;
}

void PrepareChannel(int unit, double scale) {
    chanScale[unit].Set(scale);
    // With the channel's offset at 0 the converter alone has to bring the level to 0 V; another
    // offset would go into the result.
    chanOffset[unit].Set(0);
    ResolveAndApply();
    HoskarIO().EnableProbeOffset(unit, true);
}

// The trace of a calibration that is hard to get right goes to a file, too.
class cCalibrationLog {
public:
    explicit cCalibrationLog(bool on) : mOn(on) {
        if (mOn && OpenDebugLogFile("\\Secure\\cal\\callog.txt")) SetDebugOutputs(mBefore | debugToLogFile);
    }
    ~cCalibrationLog() {
        if (!mOn) return;
        SetDebugOutputs(mBefore);
        CloseDebugLogFile();
    }
    cCalibrationLog(const cCalibrationLog&) = delete;
    cCalibrationLog& operator=(const cCalibrationLog&) = delete;

private:
    const bool mOn;
    // Initialized before the constructor's body switches the log on, so the destructor brings back
    // the outputs as they were.
    const unsigned mBefore = GetDebugOutputs();
};

// Keeps the compensation output at ground, and turns its signal on again on every way out of the
// calibration.
class cLugAtRest {
public:
    cLugAtRest() { SetCompensationOutput(reg::Lug::ground); }
    ~cLugAtRest() { SetCompensationOutput(reg::Lug::signal); }
    cLugAtRest(const cLugAtRest&) = delete;
    cLugAtRest& operator=(const cLugAtRest&) = delete;
};

// Each attenuation and mode has an offset of its own.
bool CalibrateSmartProbe(int unit, cSmartProbe& smart) {
    const int attenuationBefore = smart.Attenuation(), modeBefore = smart.Mode();
    bool works = true;
    for (int attenuation = 0; attenuation < reg::probe::smartAttenuations; ++attenuation) {
        // After a failure the remaining combinations are skipped; the terms already set stay in
        // the probe.
        for (int mode = 0; mode < reg::probe::smartModes && works; ++mode) {
            works = smart.SetMode(mode) && smart.SetAttn(attenuation);
            const auto zero = works ? FindZero(unit, smart.Offset(), steadyTime) : std::nullopt;
            if (zero) smart.SetOffsetTerm(attenuation, mode, *zero);
            works = zero.has_value();
        }
    }
    // `works` comes last, so that mode and attenuation are put back after a failed search, too.
    return smart.SetMode(modeBefore) && smart.SetAttn(attenuationBefore) && works;
}

struct tReference {
    reg::Lug mode;
    double volts;
};
tReference ReferenceFor(const tProbe& probe) {
    const auto mode = probe.id == eProbeId::unityGain ? reg::Lug::highLevel : reg::Lug::level;
    const reg::LugLevel& level = reg::lugLevels[static_cast<int>(mode)];
    const double load = probe.inputResistance;
    // The output's resistance and the probe's form a divider: 1 V behind 50 ohms arrives at 50
    // ohms as 0.5 V. A resistance of 0 counts as no load.
    return {mode, load > 0 ? level.volts * load / (load + level.ohms) : level.volts};
}

// The level at the lug as the probe shows it, above and below the middle of the screen.
double ShownStep(int unit, const tReference& reference) {
    chanScale[unit].Set(reference.volts > 3 ? 1 : 0.5);
    // Puts ground and level at equal distances from the middle: 2.5 V lie 1.25 V below and above
    // it, 2.5 divisions each at 0.5 V. The difference of both readings drops what is left of an
    // offset error.
    chanOffset[unit].Set(reference.volts / 2);
    MarkCtrlList({{&chanOffset, unit}, {&chanYScale, unit}});
    ResolveAndApply();
    SetCompensationOutput(reg::Lug::ground);
    const double ground = ReadLevel(unit, steadyTime);
    SetCompensationOutput(reference.mode);
    return ReadLevel(unit, steadyTime) - ground;
}

bool CalibrateOffset(int unit, tProbe& probe) {
    const bool hasLog = probe.id == eProbeId::unityGain;
    const cCalibrationLog log(hasLog);
    tProbeOffset& offset = *probe.offset;
    const auto zero = FindZero(unit, offset, steadyTime, hasLog);
    if (!zero) return false;
    offset.b0 = *zero;
    // A clamp needs the zero alone; its slope stays as it was.
    if (probe.id == eProbeId::clamp) {
        DebugPrintf("offset term %g\n", offset.b0);
        return true;
    }

    const tReference reference = ReferenceFor(probe);
    const double factor = probe.id == eProbeId::unityGain ? 1 : chanProbeAtten[unit].Get();
    SetConverter(unit, offset.b0 - offset.b1 * reference.volts / factor);
    SetCompensationOutput(reference.mode);
    const auto raised = FindZero(unit, offset, steadyTime, hasLog);
    // Equal zeros mean that the level didn't arrive, and would make b1 zero, by which
    // MeasureProbeOffset divides.
    if (!raised || *raised == offset.b0) return false;
    // With b0 = 0.02, a zero at -0.23 and 2.5 V through a factor of 10, b1 is 0.25 / 0.25 = 1.
    offset.b1 = (offset.b0 - *raised) / (reference.volts / factor);
    // Made known before ShownStep, whose offset setting relies on the new numbers. CalibrateProbe
    // takes them back when a later step fails.
    ProbeMgr().Change(unit, [&](tProbe& known) { known.offset = offset; });

    const double ratio = reference.volts / ShownStep(unit, reference);
    // 2.5 V shown as 2.45 V give 1.02, which turns a factor of 10 into 10.2. The negated form also
    // refuses a NaN.
    if (!(static_cast<float>(ratio) >= 0.95F && static_cast<float>(ratio) <= 1.05F)) return false;
    if (probe.isAdapter) probe.attenuations.fill(factor);
    for (double& attenuation : probe.attenuations) attenuation *= ratio;
    // The zero depends on b1 / factor, so b1 has to grow along with the attenuation. At unity gain
    // the factor is fixed at 1, and b1 stays.
    if (probe.id != eProbeId::unityGain) offset.b1 *= ratio;
    DebugPrintf("atten ratio %g\n", ratio);
    DebugPrintf("Probe Offset Equation B1: %g  B0: %g\n", offset.b1, offset.b0);
    return true;
}

}  // namespace

bool DemagnetizeProbe(int unit) {
    constexpr auto percent = 80ms;
    if (ProbeMgr().Probe(unit).id != eProbeId::clamp) return true;
    if (!Probes().ResetProbeIf(unit)) return false;
    const Os::cLetOthersAct others;
    hooks::startProgress({eMessage::demagnetizing});
    // 100 steps of 80 ms make 8 seconds; a sleep that is interrupted ends them early.
    for (int done = 0; done < 100 && Os::Sleep(percent); ++done) hooks::setProgress(done);
    hooks::endProgress({});
    return !Os::StopRequested();
}

bool CalibrateProbe(int unit) {
    const tProbe before = ProbeMgr().Probe(unit);
    if (!before.canCalibrate || !before.offset) return false;
    // These three end in reverse order: first the lug gets its signal back, then the user his
    // settings, and last the periodic calibration may run again.
    const cSuspendPeriodicCal suspended;
    const cBorrowedInstrument borrowed(unit);
    const cLugAtRest lug;
    PrepareChannel(unit, 0.4);
    // A smart probe takes its terms directly, so there is no copy to put back here.
    if (cSmartProbe* smart = ProbeMgr().SmartProbe(unit)) return CalibrateSmartProbe(unit, *smart);

    tProbe probe = before;
    const bool done = CalibrateOffset(unit, probe);
    ProbeMgr().Change(unit, [&](tProbe& known) { known = done ? probe : before; });
    return done;
}

std::optional<double> MeasureProbeOffset(int unit) {
    const tProbe probe = ProbeMgr().Probe(unit);
    if (!probe.offset) return {};
    const cSuspendPeriodicCal suspended;
    const cBorrowedInstrument borrowed(unit);
    PrepareChannel(unit, 0.4);
    const double factor = probe.id == eProbeId::unityGain ? 1 : chanProbeAtten[unit].Get();
    const auto zero = FindZero(unit, *probe.offset, signalTime);
    if (!zero) return {};
    // The line of CalibrateOffset backwards: a zero at -0.23 with b0 = 0.02, b1 = 1 and a factor
    // of 10 gives 2.5 V.
    return (*zero - probe.offset->b0) * (-1 / probe.offset->b1) * factor;
}

}  // namespace orvista
