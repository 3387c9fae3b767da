// The output stage measures itself: a comparator tells whether its output is above the calibrator's voltage.

#include <chrono>
#include <cmath>
#include <cstdarg>
#include <cstdio>
#include <optional>

#include "hardware/chips/asic_peripherals.h"
#include "hardware/chips/fpga.h"
#include "hardware/chips/fpga_interrupts.h"
#include "hardware/chips/settling_manager.h"
#include "hardware/frontend/calibration_factors.h"
#include "hardware/generator/output_stage.h"
#include "hardware/generator/wave_generator.h"
#include "runtime/clocks.h"

namespace orvista {
namespace {

using namespace reg::fpga;
using namespace std::chrono_literals;

enum eLevel { lowest = 0, zero = 1, highest = 2 };  // of the generator's signal

constexpr std::uint32_t middleCode = 0x20000;
// About -13173 codes per volt: a higher code is a lower voltage.
constexpr double calibratorGain = -0x1p18 * 0.05025125628140704;  // codes per volt, by its resistors

std::string Format(const char* format, ...) __attribute__((format(printf, 1, 2)));
std::string Format(const char* format, ...) {
    char text[128];
    va_list values;
    va_start(values, format);
    std::vsnprintf(text, sizeof text, format, values);
    va_end(values);
    return text;
}

// One hit within the window of 1 ms is enough for true, so an output that swings around the
// calibrator's voltage counts as above. The deadline of 100 ms ends the loop if the settling
// doesn't.
bool IsAboveCalibrator() {
    Settling().WaitSettled();
    Settling().AddSettling(1e-3);
    const cDeadline standstill(100ms);
    bool above = false;
    do {
        above |= Fpga().ReadReg(fg_status) != 0;
    } while (!Settling().IsSettled() && !standstill.Expired());
    return above;
}

bool HasFault() {
    return (Fpga().ReadReg(immediate_status) & 1) != 0;
}

// The code of a converter at which the comparator switches.
std::optional<std::uint32_t> FindTransition(eDac dac, double milliseconds) {
    // The step halves from 0x10000 to 1, which makes 17 tries: above at 0x20000 leads to 0x10000,
    // below there to 0x18000. The code stays between 1 and 0x3ffff. Going down when above suits
    // both converters, as a lower calibrator code raises the calibrator's voltage and a lower
    // offset code lowers the output.
    std::uint32_t code = middleCode;
    bool wasAbove = false, wasBelow = false;
    for (std::uint32_t step = middleCode / 2; step > 0; step /= 2) {
        HoskarIO().SetDac(dac, code);
        Settling().WaitMilliseconds(milliseconds);
        const bool above = IsAboveCalibrator();
        (above ? wasAbove : wasBelow) = true;
        code = above ? code - step : code + step;
    }
    // With the same answer throughout, the search has run to an end of the range and found no
    // crossing.
    if (wasAbove && wasBelow) return code;
    return std::nullopt;
}

// Measures with the calibrator as the ruler, so FindCalibratorZero must succeed before
// MeasureRange. Results go straight into the frame's calibration; when a later step fails or is
// called off, those written before stay. Log and proceed are kept as references and must outlive
// the object.
class cWaveGenCalibration {
public:
    cWaveGenCalibration(const cPellinWaveGen::tLog& log, const std::function<bool()>& proceed)
        : mLog(log), mProceed(proceed), mCal(FrameCal().waveGen) {}

    // Expects the output at its strongest attenuation, by 5 times 64, so that what stands there
    // counts as 0 V.
    bool FindCalibratorZero() {
        if (HasFault()) return Fail("FG Interrupt occured");
        const auto code = FindCalibratorCode();
        if (!code) return false;
        mCal.calibrator = {*code, calibratorGain};
        mLog(Format("  Calibrator Dac 0V = code: 0x%x", static_cast<unsigned>(*code)));
        mLog(Format("  Calibrator Gain is constant at: %f dac codes/volt", calibratorGain));
        return true;
    }

    bool MeasureRange(int range) {
        constexpr int squareFilter = 0;
        tCalLine& offset = mCal.offset[squareFilter][range];
        if (!FindOffsetZero(offset) || !FindOffsetGain(offset)) return false;
        // The search for the gain leaves the converter at 0x2ffff; the amplitude has to be
        // measured around this range's zero.
        HoskarIO().SetDac(eDac::wavegenOffset, static_cast<std::uint32_t>(offset.B0 + 0.5));
        return MeasureAmplitude(mCal.amplitude[squareFilter][range]);
    }

private:
    bool Fail(const char* text) {
        mLog(text);
        return false;
    }

    std::optional<double> FindCalibratorCode() {
        if (!mProceed()) return {};
        const auto code = FindTransition(eDac::calibrator, 10);
        // Fail gives false, which would turn into an optional holding 0.0; the comma drops it and
        // an empty one is returned.
        if (HasFault()) return Fail("FG Interrupt occured during calibrator dac search"), std::nullopt;
        if (!code) return Fail("Could not find a transition code for the function generator"), std::nullopt;
        return *code;
    }

    bool FindOffsetZero(tCalLine& line) {
        WavegenDriver().SetCalibrationLevel(zero);
        HoskarIO().SetDac(eDac::calibrator, static_cast<std::uint32_t>(mCal.calibrator.B0 + 0.5));
        const auto code = FindTransition(eDac::wavegenOffset, 20);
        if (!code) return Fail("ERROR!  Could not find the center point for the FG offset DAC");
        line.B0 = *code;
        mLog(Format("    Offset Center Code = 0x%x", *code));
        return true;
    }

    bool FindOffsetGain(tCalLine& line) {
        constexpr std::uint32_t low = 0xffff, high = 0x2ffff;
        double codes[2];
        for (int i = 0; i < 2; ++i) {
            HoskarIO().SetDac(eDac::wavegenOffset, i == 0 ? low : high);
            const auto code = FindCalibratorCode();
            if (!code) return false;
            codes[i] = *code;
        }
        // Two offset codes 131072 apart were measured in calibrator codes. If these differ by
        // -26346, that is 2 V, and the gain is 65536 codes per volt. The generator still has to
        // give the zero level set by FindOffsetZero.
        line.B1 = (high - low) / ((codes[1] - codes[0]) / mCal.calibrator.B1);
        mLog(Format("    Offset Gain = %f DacCodes/V", static_cast<double>(line.B1)));
        return true;
    }

    bool MeasureAmplitude(tF64& amplitude) {
        double codes[2];
        for (const eLevel level : {highest, lowest}) {
            WavegenDriver().SetCalibrationLevel(level);
            const auto code = FindCalibratorCode();
            if (!code) return false;
            // Highest goes to index 0, lowest to 1. A difference of -13173 codes divided by the
            // negative gain gives 1 V peak to peak. The middle of both against the calibrator's
            // zero is the offset error, which is logged and not stored.
            codes[level == lowest] = *code;
        }
        amplitude = (codes[0] - codes[1]) / mCal.calibrator.B1;
        const double error = ((codes[0] + codes[1]) / 2 - mCal.calibrator.B0) / mCal.calibrator.B1;
        mLog(Format("    Amplitude = %f V, Offset error = %f V", static_cast<double>(amplitude), error));
        return true;
    }

    const cPellinWaveGen::tLog& mLog;
    const std::function<bool()>& mProceed;
    tWaveGenCal& mCal;
};

}  // namespace

bool cPellinWaveGen::Calibrate(const tLog& log, const std::function<bool()>& proceed) {
    Interrupts().CallIndexedHandlers(eInterrupt::functionGenerator, false);
    cWaveGenCalibration calibration(log, proceed);
    tWaveGenOutput wanted = mApplied;
    const auto setRange = [&](int range) {
        wanted.isDivided = range >= 4;
        wanted.postFilterAttenuator = range & 3;
        wanted.offsetCode = middleCode;
        Apply(wanted);
    };
    log("Calibrator Cal");
    wanted.outputOn = wanted.outputPath = true;
    setRange(7);
    bool done = calibration.FindCalibratorZero();
    if (done) log("Calibrating FG attens:");
    // Goes out with the next setRange, which holds wanted by reference: the ranges are measured
    // with the relay open and the path off.
    wanted.outputOn = wanted.outputPath = wanted.sineFilter = false;
    for (int range = 0; range < 8 && done; ++range) {
        setRange(range);
        log(Format("  Atten: %d Filter: %d", range, 0));
        done = calibration.MeasureRange(range);
    }
    // Needed after a failure in the first step, too: the relay was closed for it, and the loop
    // that would open it is skipped.
    SetOutputRelay(false);
    WavegenDriver().SetFirstOutput(cHoskarArb::eFirstOutput::nothing);  // nor do the demo outputs go on
    Interrupts().CallIndexedHandlers(eInterrupt::functionGenerator, true);
    return done;
}

}  // namespace orvista
