/*
 * Sets the attenuators, filter, offset converter and relays between the generator and the socket.
 * A range from 0 to 7 stands for the attenuation: its low two bits are the post filter attenuator,
 * and from 4 on the divider is in. ApplyOutput, ReapplyOutput and SetSafeState put a wanted state
 * together and hand it to Apply, which compares it with mApplied, the last state sent, and writes
 * in a fixed order. The relay field returns to idle after a pulse, so mApplied is what remembers
 * the relays' positions.
 */
#include "hardware/generator/output_stage.h"

#include <algorithm>
#include <cmath>
#include <cstdio>

#include "hardware/chips/asic_peripherals.h"
#include "hardware/chips/fpga.h"
#include "hardware/chips/fpga_interrupts.h"
#include "hardware/chips/settling_manager.h"
#include "hardware/frontend/calibration_factors.h"
#include "registers/interrupts.h"

namespace orvista {
namespace {

using namespace reg::fpga;

using reg::eGeneratorRelay;

// From 0 to 7: the attenuator behind the filter, and from 4 on the divider.
int RangeOf(double amplitude, double offset, double offsetLimit) {
    struct tRow {
        double upTo;
        int near, far;  // with the offset within its limit, and beyond
    };
    // Rows go by rising amplitude, and the first that fits wins: 0.3 V gives range 4, the divider
    // alone, with a near offset, and range 2, an attenuation by 16, with a far one. Far offsets
    // get ranges below 4, so the divider stays out. Range 7 never comes from here.
    constexpr tRow rows[] = {{0.06, 6, 3}, {0.08, 5, 3}, {0.25, 5, 2}, {0.32, 4, 2}, {1, 4, 1}, {1.25, 1, 1}};
    const bool isNear = std::abs(offset) <= offsetLimit;
    for (const tRow& row : rows)
        if (amplitude <= row.upTo) return isNear ? row.near : row.far;
    return 0;
}

}  // namespace

cPellinWaveGen& WavegenOutputStage() {
    static cPellinWaveGen stage;
    return stage;
}

void cPellinWaveGen::PulseRelay(eGeneratorRelay relay) {
    Fpga().ChangeReg(fg_control, reg::generatorRelay.Mask(), reg::generatorRelay(relay));
    Settling().WaitMilliseconds(10);
    Fpga().ChangeReg(fg_control, reg::generatorRelay.Mask(), reg::generatorRelay(eGeneratorRelay::idle));
}

void cPellinWaveGen::SwitchOutput(bool on) {
    Interrupts().CallIndexedHandlers(eInterrupt::functionGenerator, on);
    PulseRelay(on ? eGeneratorRelay::on : eGeneratorRelay::off);
    mApplied.outputOn = on;
}

// A larger attenuation goes out before the offset changes, a smaller one after it.
void cPellinWaveGen::Apply(const tWaveGenOutput& wanted, bool force) {
    if (wanted.isDivided && (force || !mApplied.isDivided)) PulseRelay(eGeneratorRelay::divided);
    // From range 1 to range 4 the divider goes in first, then the offset changes, and then the
    // attenuator goes from 1 to 0. Filter and path wait for the later write.
    if (wanted.postFilterAttenuator > mApplied.postFilterAttenuator)
        Fpga().ChangeReg(fg_control, reg::generatorAttenuator.Mask(),
                         reg::generatorAttenuator(wanted.postFilterAttenuator));
    const bool differs = wanted.postFilterAttenuator != mApplied.postFilterAttenuator ||
                         wanted.sineFilter != mApplied.sineFilter || wanted.outputPath != mApplied.outputPath;
    const bool undivides = !wanted.isDivided && (force || mApplied.isDivided);
    // A calibration or the console may have moved it.
    if (wanted.offsetCode != HoskarIO().GetDac(eDac::wavegenOffset))
        HoskarIO().SetDac(eDac::wavegenOffset, wanted.offsetCode);
    if (force || differs)
        Fpga().ChangeReg(fg_control, reg::generatorAttenuator.Mask() | reg::generatorSineFilter | reg::generatorPath,
                         reg::generatorAttenuator(wanted.postFilterAttenuator) |
                             (wanted.sineFilter ? reg::generatorSineFilter : 0) |
                             (wanted.outputPath ? reg::generatorPath : 0));
    if (undivides) PulseRelay(eGeneratorRelay::undivided);
    // Comes last, so that a relay that closes finds range, filter and offset already set.
    if (force || wanted.outputOn != mApplied.outputOn) SwitchOutput(wanted.outputOn);
    mApplied = wanted;
}

void cPellinWaveGen::SetSafeState() {
    // Range 7 with the offset at the middle code. It is forced, because mApplied may not match
    // what the relays really do.
    Apply({true, 3, true, 0x20000, false, true}, true);
}

void cPellinWaveGen::SetOutputRelay(bool on) {
    if (on != mApplied.outputOn) SwitchOutput(on);
}

// The flag comes back at once while the voltage is there. Those of the channels' overloads must stay.
bool cPellinWaveGen::IsOverloaded() {
    constexpr std::uint32_t generator = reg::InterruptMask(reg::generatorOverloadBit);
    Fpga().WriteReg(interrupt_status, generator);
    // The flag is read 16 bits above the place where it is written; the shift binds before the
    // mask.
    return (Fpga().ReadReg(interrupt_status) >> 16 & generator) != 0;
}

// ApplyOutput picks its range the same way, so both need the same amplitude, offset and limit for
// this full scale to fit the output.
double cPellinWaveGen::GetFullScale(bool sineFilter, double amplitude, double offset, double offsetLimit) const {
    return FrameCal().waveGen.amplitude[sineFilter][RangeOf(amplitude, offset, offsetLimit)];
}

void cPellinWaveGen::ApplyOutput(bool sineFilter, double amplitude, double offset, double shift, double offsetLimit) {
    const int range = RangeOf(amplitude, offset, offsetLimit);
    const double code = FrameCal().waveGen.offset[sineFilter][range](offset + shift);
    // Starting from the applied state keeps the output relay as it is. The shift moves the offset
    // code but has no say in the range.
    tWaveGenOutput wanted = mApplied;
    wanted.isDivided = range >= 4;
    wanted.postFilterAttenuator = range & 3;
    wanted.sineFilter = sineFilter;
    // The added half rounds to the nearest code. The clamp comes before the cast, because a
    // negative number can't be cast to an unsigned one.
    wanted.offsetCode = static_cast<std::uint32_t>(std::clamp(code + 0.5, 0.0, double{cHoskarIO::maxCode}));
    wanted.outputPath = true;
    Apply(wanted);
}

void cPellinWaveGen::ReapplyOutput() {
    tWaveGenOutput wanted = mApplied;
    wanted.isDivided = true;
    wanted.postFilterAttenuator = 3;
    Apply(wanted);
}

std::string cPellinWaveGen::StatusPage() const {
    constexpr const char* attenuators[] = {"/1", "/4", "/16", "/64"};
    char code[16];
    std::snprintf(code, sizeof code, "0x%x", HoskarIO().GetDac(eDac::wavegenOffset));
    return std::string("Output Attenuator: ") + (mApplied.isDivided ? "/5" : "/1") +
           "\nPost Filter Attenuator: " + attenuators[mApplied.postFilterAttenuator & 3] +
           "\nFilter Select: " + (mApplied.sineFilter ? "Sine" : "Square") + "\nOffset Dac Code: " + code +
           "\nWave Gen Output enable: " + (mApplied.outputOn ? "Enabled" : "Disabled") + "\n";
}

}  // namespace orvista
