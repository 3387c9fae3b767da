/*
 * Turns tables, gains, steps and run requests for channels R and G into register writes on the
 * master ASIC, plus a few on the FPGA for precise steps of R. Callers load samples, set segments,
 * a step and frame counts, and only then call Run(), which starts what the frame counts have
 * marked in mRunBits. mMemory mirrors the waveform memory, so that WriteSamples can send
 * differences and FirstSegment can read codes back without asking the chip. After ResetAll that
 * mirror no longer counts as known, and the next WriteSamples sends all of it.
 */
#include "hardware/generator/generator_block.h"

#include <algorithm>
#include <cmath>

#include "hardware/chips/asic_access.h"
#include "hardware/chips/fpga.h"
#include "registers/wave_generator.h"

namespace orvista {
namespace {

using namespace reg::fpga;

reg::Asic Of(eGenChannel channel, reg::Asic ofR) {
    return ofR + (channel == eGenChannel::G ? reg::generatorChannelStep : 0);
}

// Rounds to the nearest value with the given number of fraction bits. Negative input becomes 0,
// because the cast to unsigned has no defined result for it. 0.5 with 10 bits gives 512.
std::uint64_t ToFixed(double value, int bits) {
    return static_cast<std::uint64_t>(std::ldexp(std::max(value, 0.0), bits) + 0.5);
}

// Two bits a channel, one for each segment: R has 0b0011, G has 0b1100. SetFrameCounts shifts by
// the same amount.
std::uint32_t RunBitsOf(eGenChannel channel) {
    return 3u << (2 * static_cast<int>(channel));
}

}  // namespace

cGeneratorBlock& GeneratorBlock() {
    static cGeneratorBlock block;
    return block;
}

void cGeneratorBlock::Write(eGenChannel channel, reg::Asic ofR, std::uint32_t value) {
    Hoskar().WriteRef(masterAsic, Of(channel, ofR), value);
}

std::uint32_t cGeneratorBlock::Read(eGenChannel channel, reg::Asic ofR) const {
    return Hoskar().ReadRef(masterAsic, Of(channel, ofR));
}

void cGeneratorBlock::ResetAll() {
    // Only the flag falls, while mMemory keeps its words; these go out again in full with the next
    // WriteSamples.
    mKnown = false;
    mRunBits = 0;
    Hoskar().WriteRef(masterAsic, reg::wfm_run, 0);
    Hoskar().WriteRef(masterAsic, reg::B_output_control, 3);
    Hoskar().WriteRef(masterAsic, reg::B_dc_mux_load, 0);
    Hoskar().WriteRef(masterAsic, reg::B_dc_mux_cnt_en, 0);
    for (const eGenChannel channel : {eGenChannel::R, eGenChannel::G}) {
        ResetChannel(channel);
        for (const reg::Asic id : {reg::R_noise_prbs_hrm_run, reg::R_hrm_mode}) Write(channel, id, 0);
    }
}

// Leaves wfm_run and mRunBits alone: stopping the channel is up to StopChannel or ResetAll.
void cGeneratorBlock::ResetChannel(eGenChannel channel) {
    using namespace reg;
    // Silent first, so that nothing of what follows is heard.
    for (const Asic id : {R_WFM_AMP_ADJ, R_WFM_OFFSET_ADJ, R_wfm_frame_point1, R_wfm_frame_point2, R_wfm_select,
                          R_wfm_am_offset, R_noise_prbs_run, R_noise_gain, R_mode_sel, R_spi_start, R_dc_mux_reg_val,
                          R_dc_mux_reg_val_off, R_dc_mux_load, R_dc_mux_cnt_en, R_src_sel})
        Write(channel, id, 0);
    constexpr std::uint32_t memory = 3;
    Write(channel, R_output_control, memory);
}

// Addresses count within the channel, and first must lie from 0 to memoryPoints. Codes that would
// run past the channel's end are dropped, so R can't spill into G's half, which starts at sample
// 8192, word 4096.
void cGeneratorBlock::WriteSamples(eGenChannel channel, std::span<const std::int16_t> codes, int first) {
    const std::size_t start = static_cast<std::size_t>(first) + (channel == eGenChannel::G ? memoryPoints : 0);
    const std::size_t count = std::min(codes.size(), static_cast<std::size_t>(memoryPoints - first));
    std::size_t low = mMemory.size(), high = 0;  // words that differ
    for (std::size_t i = 0; i < count; ++i) {
        const std::size_t sample = start + i, word = sample / 2;
        const int shift = sample % 2 == 0 ? 0 : 16;
        // Swaps one half of the word and keeps the neighbouring sample. The mask leaves ten bits
        // of two's complement: -1 is stored as 0x3ff.
        const std::uint32_t value = (mMemory[word] & ~(0xffffu << shift)) | (codes[i] & 0x3ffu) << shift;
        if (value == mMemory[word]) continue;
        mMemory[word] = value;
        low = std::min(low, word);
        high = word + 1;
    }
    // With an unknown memory, a difference from the copy proves nothing, so the whole range goes
    // out, even when no code has changed.
    if (!mKnown) low = 0, high = mMemory.size();
    mKnown = true;
    // One block spans the first to the last changed word, including unchanged ones between. Its
    // offset is in bytes, four a word.
    if (low < high)
        Hoskar().WriteBlock(masterAsic, reg::demo_base,
                            std::span<const std::uint32_t>(mMemory).subspan(low, high - low),
                            static_cast<std::uint32_t>(low * 4));
}

std::vector<std::int16_t> cGeneratorBlock::FirstSegment(eGenChannel channel) const {
    std::vector<std::int16_t> codes;
    const std::size_t base = channel == eGenChannel::G ? memoryPoints : 0,
                      stop = std::min<std::size_t>(Read(channel, reg::R_ARB_stop1), memoryPoints - 1);
    for (std::size_t sample = base + Read(channel, reg::R_ARB_start1); sample <= base + stop; ++sample) {
        // Moves the sample's sign, bit 9, up to bit 15, so that the 16-bit cast sees it; dividing
        // by 64 undoes the shift. 0x3ff becomes 0xffc0, which is -64, and then -1.
        const auto bits = static_cast<std::uint16_t>(mMemory[sample / 2] >> (sample % 2 == 0 ? 0 : 16) << 6);
        codes.push_back(static_cast<std::int16_t>(static_cast<std::int16_t>(bits) / 64));
    }
    return codes;
}

// Stops are inclusive addresses and are cut to 8191. Starts are written as they come, so the
// caller must keep them in range.
void cGeneratorBlock::SetSegments(eGenChannel channel, int start1, int stop1, int start2, int stop2) {
    constexpr int last = memoryPoints - 1;
    Write(channel, reg::R_ARB_start1, static_cast<std::uint32_t>(start1));
    Write(channel, reg::R_ARB_stop1, static_cast<std::uint32_t>(std::min(stop1, last)));
    Write(channel, reg::R_ARB_start2, static_cast<std::uint32_t>(start2));
    Write(channel, reg::R_ARB_stop2, static_cast<std::uint32_t>(std::min(stop2, last)));
}

void cGeneratorBlock::SetFrameCounts(eGenChannel channel, std::uint32_t count1, std::uint32_t count2) {
    Write(channel, reg::R_wfm_frame_point1, count1);
    Write(channel, reg::R_wfm_frame_point2, count2);
    // Only remembers which segments are to run; Run() puts it into effect. Counts 1 and 0 on G
    // give bit 0 shifted by 2, so 4, and R's bits stay.
    const std::uint32_t bits = (count1 != 0 ? 1u : 0) | (count2 != 0 ? 2u : 0);
    mRunBits = (mRunBits & ~RunBitsOf(channel)) | bits << (2 * static_cast<int>(channel));
}

double cGeneratorBlock::SetFrequencyStep(eGenChannel channel, double step, bool interpolate, bool precise) {
    constexpr int fraction = 18, finer = 36;
    constexpr std::uint32_t mask = 0x0fffffff;
    Write(channel, reg::R_chan_interp_on, interpolate);
    if (channel != eGenChannel::R || !precise) {
        // Only R may switch the throttle off, since a new step for G must not disturb a precise R.
        if (channel == eGenChannel::R) Fpga().WriteReg(throttle_config, 0);
        // 28 bits with 18 of fraction leave 10 for whole points, so steps stay below 1024. 1 kHz
        // from 8192 points is a step of 0.08192, written as 21475.
        const auto value = static_cast<std::uint32_t>(ToFixed(step, fraction)) & mask;
        Write(channel, reg::R_WFM_FREQ_ADJ, value);
        return std::ldexp(value, -fraction);
    }
    // The 36 fraction bits are split: the ASIC gets the upper 18 with the whole part, the FPGA the
    // lower 18 as the extension.
    const std::uint64_t value = ToFixed(step, finer);
    const auto whole = static_cast<std::uint32_t>(value >> fraction) & mask;
    Write(channel, reg::R_WFM_FREQ_ADJ, whole);
    Fpga().WriteReg(throttle_freq_A, whole);
    Fpga().WriteReg(throttle_extended_freq_A, value & 0x3ffff);
    Fpga().WriteReg(throttle_div_A, 256);
    Fpga().WriteReg(throttle_config, 1);
    return std::ldexp(static_cast<double>(value), -finer);
}

void cGeneratorBlock::SetAmplitudeGain(eGenChannel channel, double gain) {
    Write(channel, reg::R_WFM_AMP_ADJ, static_cast<std::uint32_t>(ToFixed(std::min(gain, 1.0), 10)));
}

double cGeneratorBlock::AmplitudeGain(eGenChannel channel) const {
    return std::ldexp(Read(channel, reg::R_WFM_AMP_ADJ), -10);
}

void cGeneratorBlock::SetNoiseGain(eGenChannel channel, double gain) {
    // A gain of 1 is 1024. The noise runs only if the rounded value isn't 0: 0.0004 rounds to 0
    // and switches it off.
    const auto value = static_cast<std::uint32_t>(ToFixed(std::min(gain, 1.0), 10));
    Write(channel, reg::R_noise_gain, value);
    Write(channel, reg::R_noise_prbs_run, value != 0);
}

void cGeneratorBlock::StopChannel(eGenChannel channel) {
    // Starts from the register rather than mRunBits, so the other channel keeps its present state
    // and a later Run() still knows what to start.
    Run(Hoskar().ReadRef(masterAsic, reg::wfm_run) & ~RunBitsOf(channel));
}

void cGeneratorBlock::Run(std::uint32_t bits) {
    Hoskar().WriteRef(masterAsic, reg::wfm_run, bits);
}

}  // namespace orvista
