/*
 * Modulates the carrier on channel R in amplitude, frequency or between two frequencies. Apply
 * picks the way: AM lets channel G play the modulating signal, while FM and FSK program the FPGA's
 * mod_arb engine. The carrier must be set up first, because steps are worked out from its table
 * length in the generator block and from the driver's settings. Stop turns the engine off and has
 * the driver restore the carrier. Engine registers and tables are remembered, so applying again
 * sends mostly what has changed.
 */
#include "hardware/generator/generator_modulation.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "hardware/chips/fpga.h"
#include "hardware/generator/wave_generator.h"
#include "registers/wave_generator.h"

namespace orvista {
namespace {

using namespace reg::fpga;
using namespace std::numbers;

constexpr auto R = eGenChannel::R, G = eGenChannel::G;

// mod_arb_config

constexpr int channelPoints = 3815, enginePoints = 955;
constexpr double engineTick = 16e-9;
// 100 ticks of 16 ns make an update every 1.6 µs. Init writes one less to the interval register.
constexpr std::uint32_t updateTicks = 100;

std::uint32_t ToFixed(double value, int bits) {
    return static_cast<std::uint32_t>(std::ldexp(std::max(value, 0.0), bits) + 0.5);
}

// One period of the modulating signal, from -1 to 1, at 0 to 1 of its period.
double Modulating(eFgenSig shape, int symmetry, double x) {
    // The part of the period that a ramp spends rising: symmetry 30 gives 0.3. At 0 the rising
    // branch is never taken and at 100 the falling one isn't, so neither divides by zero.
    const double rise = symmetry * 0.01;
    switch (shape) {
        case eFgenSig::square:
            return x < 0.5 ? 1 : -1;
        case eFgenSig::ramp:
            return x < rise ? 2 * x / rise - 1 : 1 - 2 * (x - rise) / (1 - rise);
        case eFgenSig::sinc: {
            // The distance to the nearer end of the period puts the peak at x = 0 and makes the
            // signal symmetrical, with 20 zero crossings up to the middle. At the peak, 0 / 0 is
            // avoided by giving 1.
            const double angle = 40 * pi * std::min(x, 1 - x);
            return angle == 0 ? 1 : std::sin(angle) / angle;
        }
        case eFgenSig::exponentialRise:
            return 1 - 2 * std::exp(-2 * pi * x);
        case eFgenSig::exponentialFall:
            return 2 * std::exp(-2 * pi * x) - 1;
        // Shapes without a formula here modulate as a sine. Naming them instead of using a default
        // lets a compiler warn about a new enumerator.
        case eFgenSig::sine:
        case eFgenSig::pulse:
        case eFgenSig::dc:
        case eFgenSig::noise:
        case eFgenSig::cardiac:
        case eFgenSig::gaussianPulse:
        case eFgenSig::arbitrary:
            break;
    }
    return std::sin(2 * pi * x);
}

// The stop address is inclusive, hence the 1: 8191 means 8192 points. This counts on the first
// segment starting at 0.
int CarrierPoints() {
    return static_cast<int>(GeneratorBlock().Read(R, reg::R_ARB_stop1)) + 1;
}
// Table points to advance in 10 ns: 1 kHz from 8192 points gives 0.08192.
double StepOf(double frequency) {
    return frequency * CarrierPoints() / cGeneratorBlock::stepsPerSecond;
}

}  // namespace

cWaveGenModulation& WavegenModulation() {
    static cWaveGenModulation modulation;
    return modulation;
}

void cWaveGenModulation::Init() {
    *this = {};
    Write(mod_arb_config, reg::modulationOff);
    Write(mod_arb_update_interval, updateTicks - 1);
}

// Skips values already written. This holds only as long as these registers are changed through
// here and nowhere else.
void cWaveGenModulation::Write(reg::Fpga number, std::uint32_t value) {
    if (mWritten[number] == value) return;
    mWritten[number] = value;
    Fpga().WriteReg(number, value);
}

void cWaveGenModulation::Apply(const tWaveGenModulation& modulation) {
    if (!modulation.enabled || !WavegenDriver().Settings()) return Stop();
    // A change of type first undoes the old one, as AM and the engine use different hardware. The
    // same type is applied over the running one, without a stop in between.
    if (mActive != modulation.type) Stop();
    mActive = modulation.type;
    switch (modulation.type) {
        case eWgenMod::am:
            ApplyAm(modulation);
            break;
        case eWgenMod::fm:
            ApplyFm(modulation);
            break;
        case eWgenMod::fsk:
            ApplyFsk(modulation);
            break;
    }
    if (WavegenDriver().IsOn()) WavegenDriver().EnableOutput(true);  // starts channel G, too
}

void cWaveGenModulation::Stop() {
    if (!mActive) return;
    // Cleared before the carrier is restored, so that a Stop reached from there would return at
    // once.
    mActive.reset();
    Write(mod_arb_config, reg::modulationOff);
    WavegenDriver().RestoreCarrier();
}

// Channel G plays the modulating signal, and scales R around half of its size.
void cWaveGenModulation::ApplyAm(const tWaveGenModulation& modulation) {
    cGeneratorBlock& block = GeneratorBlock();
    // Maps -1 to 1 onto the full range of ten-bit codes: 1 gives 511 and -1 gives -512.
    constexpr double top = 511.5, middle = -0.5;
    const auto code = [&](double level) { return static_cast<std::int16_t>(std::lround(level * top + middle)); };
    if (modulation.shape == eFgenSig::square) {
        // A square needs just two samples, each held as a segment of its own. At one point per 10
        // ns the frame counts are the durations: 1 kHz gives 100000, 50000 for each half. An odd
        // total leaves the extra one to the second half.
        const auto steps = static_cast<std::uint32_t>(cGeneratorBlock::stepsPerSecond / modulation.frequency + 0.5);
        const std::int16_t levels[] = {code(1), code(-1)};
        block.WriteSamples(G, levels);
        block.SetSegments(G, 0, 0, 1, 1);
        block.SetFrequencyStep(G, 1, false);
        block.SetFrameCounts(G, steps / 2, steps - steps / 2);
    } else {
        std::vector<std::int16_t> codes(channelPoints);
        for (int i = 0; i < channelPoints; ++i)
            codes[i] =
                code(Modulating(modulation.shape, modulation.rampSymmetry, static_cast<double>(i) / channelPoints));
        block.WriteSamples(G, codes);
        block.SetSegments(G, 0, channelPoints - 1, 0, 0);
        // The step carries G through its 3815 points once per modulating period: 0.03815 at 1 kHz.
        block.SetFrequencyStep(G, modulation.frequency * channelPoints / cGeneratorBlock::stepsPerSecond, true);
        block.SetFrameCounts(G, 1, 0);
    }
    constexpr std::uint32_t halfSize = 256;
    block.Write(G, reg::R_WFM_OFFSET_ADJ, halfSize);
    // A depth of 100 gives 512, a gain of one half, which brings the codes to about 256 either
    // way, as much as the offset. A depth of 50 gives 256 and half that swing.
    block.Write(G, reg::R_WFM_AMP_ADJ, static_cast<std::uint32_t>(modulation.amDepth * 5.12));
    block.Write(R, reg::R_wfm_select, 1);
}

void cWaveGenModulation::LoadModulatingTable(eFgenSig shape, int symmetry) {
    // Only a ramp depends on symmetry. Setting it to 0 for the others keeps an irrelevant change
    // from loading the same table again.
    if (shape != eFgenSig::ramp) symmetry = 0;
    if (mModulatingTable == std::pair(shape, symmetry)) return;
    mModulatingTable = {shape, symmetry};
    // A ramp starts in its middle, as the sine does.
    const double start = shape == eFgenSig::ramp ? symmetry * 0.005 : 0;
    // The same mapping for 18-bit samples: -131072 to 131071.
    constexpr double top = 131071.5, middle = -0.5;
    for (int i = 0; i < enginePoints; ++i) {
        const double x = start + static_cast<double>(i) / enginePoints;
        // Taking off the whole part wraps the shifted start back into the period: 1.2 is read at
        // 0.2.
        const long sample = std::lround(Modulating(shape, symmetry, x - std::floor(x)) * top + middle);
        Fpga().WriteReg(mod_arb_sram_write_reg,
                        static_cast<std::uint32_t>(i) << 20 | (static_cast<std::uint32_t>(sample) & 0x3ffff));
    }
    Write(mod_arb_sram_start_address, 0);
    Write(mod_arb_sram_stop_address, enginePoints);
}

// Enters the gain for one step into the engine's table and gives the configuration bit that turns
// the table on, or 0 if the carrier's shape needs no correction. That answer depends on the
// carrier alone, not on the step. The driver must have settings, which Apply has checked.
std::uint32_t cWaveGenModulation::SetGain(double step) {
    const tWavegenSettings& carrier = *WavegenDriver().Settings();
    const auto flatness = [&](double at) { return FlatnessCorrection(carrier.shape, at); };
    if (flatness(carrier.frequency) == 1 && flatness(1e6) == 1) return 0;  // the same at all frequencies
    const double frequency = step * cGeneratorBlock::stepsPerSecond / CarrierPoints();
    // The driver's gain is for the carrier's own frequency, so the correction there is divided out
    // and the one at the new frequency put in.
    const double gain = WavegenDriver().AmplitudeGain() * flatness(frequency) / flatness(carrier.frequency);
    // One entry serves a whole step: 3.7 goes to place 3. Steps from 1023 up share the last place.
    const auto place = static_cast<std::uint32_t>(std::clamp(step, 0.0, 1023.0));
    const std::uint32_t value = std::min(ToFixed(gain, 10), 2047u);
    if (mGains[place] != value) Fpga().WriteReg(mod_arb_amp_adj_sram_write_reg, place << 19 | (mGains[place] = value));
    return reg::modulationGainTable;
}

void cWaveGenModulation::ApplyFm(const tWaveGenModulation& modulation) {
    LoadModulatingTable(modulation.shape, modulation.rampSymmetry);
    // Table points per update, with 18 fraction bits: 1 kHz advances 1.528 of the 955 points every
    // 1.6 µs.
    Write(mod_arb_freq_adj_times_update_interval,
          ToFixed(enginePoints * engineTick * updateTicks * modulation.frequency, 18));

    const double carrier = WavegenDriver().Settings()->frequency;
    const double low = StepOf(carrier - modulation.fmDeviation), high = StepOf(carrier + modulation.fmDeviation);
    std::uint32_t gainTable = 0;
    // Fills an entry for each whole step the sweep can touch. The extra 1 covers the upper end:
    // from 2.6 to 4.2 it visits 2.6, 3.6 and 4.6, so places 2, 3 and 4.
    for (double step = std::max(low, 0.0); step <= high + 1; ++step) gainTable = SetGain(step);

    // The engine scales its table by a fraction, shifted left by the bits of the span's whole part.
    const double span = high - low;
    // Finds the smallest power of two above the span: 5 gives 3 bits, for 8, and a span below 1
    // gives none.
    int bits = 0;
    while (span >= std::ldexp(1.0, bits)) ++bits;
    Write(mod_arb_shift, static_cast<std::uint32_t>(bits));
    // The fraction of that power, with 17 bits: 5 of 8 is about 0.625, written as 81920. The small
    // term taken off allows for the table's span being one unit short of 2 to the 18th.
    Write(mod_arb_gain, ToFixed(span / (std::ldexp(1.0, bits) - std::ldexp(1.0, bits - 18)), 17));
    Write(mod_arb_offset, ToFixed(StepOf(carrier), 18));
    Write(mod_arb_config, reg::modulatesFrequency | gainTable);
}

void cWaveGenModulation::ApplyFsk(const tWaveGenModulation& modulation) {
    // The period in engine ticks: a rate of 1 kHz gives 62500, of which the low value, the
    // carrier's own step, takes 31250.
    const auto ticks = static_cast<std::uint32_t>(1 / engineTick / modulation.fskRate + 0.5);
    Write(mod_arb_pulse_low_count, ticks / 2);
    Write(mod_arb_pulse_period_count, ticks);
    const double hop = StepOf(modulation.fskHopFrequency), own = WavegenDriver().FrequencyStep();
    Write(mod_arb_pulse_low_value, ToFixed(own, 18));
    Write(mod_arb_pulse_high_value, ToFixed(hop, 18));
    // Both frequencies need their gain entry. This result can be dropped, as the call for the
    // carrier's step returns the same bit. If both steps share a whole part, the carrier's entry
    // is written last and stays.
    SetGain(hop);
    Write(mod_arb_config, reg::shiftsFrequency | SetGain(own));
}

}  // namespace orvista
