#pragma once

// The generator in the acquisition ASIC: channels R and G play tables from a waveform memory, each with its own gain,
// step and noise. R is the carrier of everything; G plays the second demo signal or modulates R.

#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include "registers/registers.h"

namespace orvista {

enum class eGenChannel : int { R, G };

class cGeneratorBlock {
public:
    static constexpr int memoryPoints = 8192;
    static constexpr double stepsPerSecond = 1e8;  // a step is the table's points in 10 ns

    void ResetAll();  // every register at rest, and a memory that nobody knows

    // Codes from -512 to 511. What stands there already isn't written again.
    void WriteSamples(eGenChannel channel, std::span<const std::int16_t> codes, int first = 0);
    void WriteSample(eGenChannel channel, int address, std::int16_t code) {
        WriteSamples(channel, {&code, 1}, address);
    }

    void SetSegments(eGenChannel channel, int start1, int stop1, int start2, int stop2);
    void SetFrameCounts(eGenChannel channel, std::uint32_t count1, std::uint32_t count2);  // 0 skips the segment
    // Precise: with the FPGA's help, for low frequencies of R. Gives the step as it became.
    double SetFrequencyStep(eGenChannel channel, double step, bool interpolate, bool precise = false);
    void SetAmplitudeGain(eGenChannel channel, double gain);  // 0 to 1
    void SetNoiseGain(eGenChannel channel, double gain);
    double AmplitudeGain(eGenChannel channel) const;
    std::vector<std::int16_t> FirstSegment(eGenChannel channel) const;  // its codes

    void ResetChannel(eGenChannel channel);
    void StopChannel(eGenChannel channel);

    // Both channels start in one write, and so at the same instant.
    void Run(std::uint32_t bits);
    void Run() { Run(mRunBits); }  // what has frame counts
    void SetRunBits(std::uint32_t bits) { mRunBits = bits; }

    // The register of either channel, by that of R.
    void Write(eGenChannel channel, reg::Asic ofR, std::uint32_t value);
    std::uint32_t Read(eGenChannel channel, reg::Asic ofR) const;

private:
    std::uint32_t mRunBits = 0;
    std::array<std::uint32_t, memoryPoints> mMemory{};  // two samples a word, R first
    bool mKnown = false;                                // whether the copy is what the memory holds
};

cGeneratorBlock& GeneratorBlock();

}  // namespace orvista
