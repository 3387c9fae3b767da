#include "hardware/meters/voltmeter.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "board/bus.h"
#include "hardware/chips/asic_access.h"
#include "hardware/chips/fpga.h"
#include "hardware/chips/periodic_cal.h"

namespace orvista {

using namespace reg::fpga;

namespace {

constexpr std::uint32_t window = 16;  // codes of each quarter that make a sample
constexpr std::uint32_t wordsPerSample = 5, mostWords = 1020, wordsWaiting = 0x3ff, notReady = 1u << 31;
constexpr int unsettledReadings = 2, readingsPerResult = 17;

// From one sample to the next, in steps of 16 ns: 92 to 108 us. Of a signal whose frequency is known each sample comes
// 0.38 of a period behind the last one's place, or before it. So neither it nor its harmonics are in step.
std::uint32_t Interval(unsigned dither, double frequency) {
    constexpr double step = 16e-9, spread = 0.382, slow = 0.3;
    const std::uint32_t interval = 5754 + dither % 32 * 32;
    const double periods = frequency * step * interval;
    if (periods < slow) return interval;
    const double wanted = std::min(std::ceil(periods - spread) + spread, std::ceil(periods + spread) - spread);
    const auto first = static_cast<std::uint32_t>(std::lround(wanted / frequency / step));
    // Fast signals have many periods in a step.
    const auto miss = [&](std::uint32_t steps) {
        return std::abs(std::abs(std::remainder(frequency * step * steps, 1)) - spread);
    };
    constexpr std::uint32_t choice = 16;
    std::uint32_t best = first;
    for (std::uint32_t steps = first + 1; steps < first + choice; ++steps)
        if (miss(steps) < miss(best)) best = steps;
    return best;
}

}  // namespace

void cDmm::Start(eChanId source) {
    mSource = source;
    Clear();
    SuspendPeriodicCal();
    SetStoreClocks(eStoreClocks::least);
    Fpga().WriteReg(dvm_sample_run, 0);
    Fpga().WriteReg(dvm_sample_window, window);
    mQuarters = QuartersOf(mSource);
    mUntilSynchronised = 0;
    Resynchronise();
    Sample();
}

void cDmm::Stop() {
    Fpga().WriteReg(dvm_sample_run, 0);
    SetStoreClocks(eStoreClocks::all);
    ResumePeriodicCal();
    Clear();
}

void cDmm::Clear() {
    mLastSamples.Clear();
    mLastExtremes.Clear();
    mSkipped = unsettledReadings;
    mUntilResults = readingsPerResult;
    mResults = {};
}

void cDmm::Sample() {
    mDither += 7;
    Fpga().WriteReg(dvm_sample_interval, Interval(mDither, mFrequency));
    if (mQuarters.count > 0) Fpga().WriteReg(dvm_sample_run, static_cast<std::uint32_t>(mQuarters.asic) + 1);
}

// Samples that came while the converters' clocks were synchronised are worth nothing, so it happens between readings.
void cDmm::Resynchronise() {
    constexpr std::uint32_t ready = 1 << 14;
    if (--mUntilSynchronised > 0) return;
    ResyncAdcClocks();
    Hoskar().WaitMasterFast(reg::ti_cal_result, ready, ready, std::chrono::milliseconds(1));
    ReadCodeExtremes(mSource);  // begins anew
    mSynchronised += 3;
    mUntilSynchronised = 47 + mSynchronised % 8;
}

void cDmm::ReadSamples() {
    mSamples.clear();
    const std::uint32_t status = Fpga().ReadReg(dvm_status);
    if ((status & notReady) != 0) return;
    std::array<std::uint32_t, mostWords> words;
    const std::size_t count = std::min(status & wordsWaiting, mostWords) / wordsPerSample * wordsPerSample;
    board::ReadPort(board::Window::fpga, reg::Row(dvm_sram_read).offset, {words.data(), count});
    for (std::size_t at = 0; at < count; at += wordsPerSample) {
        const double codes = words[at] * static_cast<double>(mQuarters.count);
        if (codes == 0) break;
        const auto first = words.begin() + static_cast<std::ptrdiff_t>(at) + 1 + mQuarters.first;
        mSamples.push_back(std::accumulate(first, first + mQuarters.count, 0u) / codes);
    }
}

// False when there is none, or channels have come or gone: then the quarters were those of another one for a while.
bool cDmm::Read(tCodeExtremes& codes) {
    Fpga().WriteReg(dvm_sample_run, 0);
    const tQuarters quarters = QuartersOf(mSource);
    const bool isSame = quarters == mQuarters;
    mQuarters = quarters;
    codes = ReadCodeExtremes(mSource);
    ReadSamples();
    Resynchronise();
    Sample();
    return isSame && codes.highest != 0 && codes.highest >= codes.lowest && !mSamples.empty();
}

bool cDmm::Service(bool isDue, double frequency) {
    mFrequency = frequency;
    tCodeExtremes codes;
    const bool isRead = Read(codes);
    if (mSkipped > 0) return --mSkipped, false;
    if (isRead) {
        for (const double sample : mSamples) mLastSamples.Add(sample);
        mLastExtremes.Add(codes);
        --mUntilResults;
    }
    return (isDue || mUntilResults <= 0) && Compute();
}

bool cDmm::Compute() {
    mUntilResults = readingsPerResult;
    const auto samples = mLastSamples.Get();
    const auto extremes = mLastExtremes.Get();
    if (samples.empty()) return false;
    const double count = static_cast<double>(samples.size());
    const double mean = std::accumulate(samples.begin(), samples.end(), 0.0) / count;
    double variance = 0;
    for (const double sample : samples) variance += (sample - mean) * (sample - mean) / count;

    mResults.highest = std::ranges::max(extremes, {}, &tCodeExtremes::highest).highest;
    mResults.lowest = std::ranges::min(extremes, {}, &tCodeExtremes::lowest).lowest;
    mResults.mean = mean;
    mResults.meanSquare = variance + mean * mean;
    mResults.acRms = std::sqrt(variance);
    mResults.meanResolution = 1 / std::sqrt(static_cast<double>(extremes.size()));
    mResults.rmsResolution = 1 / std::sqrt(count);

    return true;
}

}  // namespace orvista
