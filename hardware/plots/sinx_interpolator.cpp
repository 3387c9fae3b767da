#include "hardware/plots/sinx_interpolator.h"

#include <cmath>
#include <numbers>

#include "hardware/records/run_state.h"
#include "runtime/platform_profile.h"

namespace orvista {
namespace {

using tCoefficients = std::array<std::int16_t, 128>;

// The filter's first zero, in steps of its coefficients: the lower the bandwidth in relation to the sample rate, the
// farther it lies. All sets have the same gain.
constexpr double kFirstZero[] = {23.5, 29, 20, 31, 27, 22, 36.7, 17.7, 25, 33, 38, 42.7, 40};
constexpr int kPlainSet = 6;

// One half of the kernel; the hardware mirrors it. Its largest coefficient is the second.
tCoefficients MakeCoefficients(int set) {
    constexpr double gain = 272'000;
    const double zero = kFirstZero[set];
    std::array<double, 128> kernel;
    double sum = 0;
    for (int k = 0; k < 128; ++k) {
        const double x = std::numbers::pi * (k - 1) / zero;
        const double window = 0.5 + 0.5 * std::cos(std::numbers::pi * (k - 1) / 127);
        sum += kernel[k] = (k == 1 ? 1 : std::sin(x) / x) * window;
    }
    tCoefficients result;
    for (int k = 0; k < 128; ++k) result[k] = static_cast<std::int16_t>(std::lround(kernel[k] * gain / sum));
    return result;
}

// By bandwidth and clock: the sets for channels alone on a converter, for two and for four that share one.
struct tChoice {
    int megahertz;
    int platform;   // -1: any
    int fastClock;  // -1: either
    int sets[3];
};
constexpr tChoice kChoices[] = {
    {100, 1, 0, {7, 4, 6}},  {100, 1, 1, {2, 7, 6}},    {100, 2, -1, {6, 11, 12}}, {200, 1, 0, {9, 4, 6}},
    {200, 1, 1, {2, 7, 6}},  {200, 2, -1, {6, 11, 12}}, {350, -1, 0, {6, 7, 6}},   {350, -1, 1, {6, 0, 6}},
    {500, -1, 0, {4, 7, 6}}, {500, -1, 1, {6, 7, 6}},   {1000, -1, 1, {3, 7, 6}},
};

}  // namespace

int ChooseSinxSet(eStoreMode mode) {
    const tPlatformProfile& profile = PlatformProfile();
    const int fast = profile.sampleRate > 4.5e9 ? 1 : 0, sharing = ChannelsSharing(mode);
    for (const tChoice& choice : kChoices) {
        if (choice.megahertz != profile.bandwidthMHz) continue;
        if (choice.platform >= 0 && choice.platform != static_cast<int>(profile.platform)) continue;
        if (choice.fastClock >= 0 && choice.fastClock != fast) continue;
        return choice.sets[sharing == 4 ? 2 : sharing == 2 ? 1 : 0];
    }
    return kPlainSet;
}

void cSinxInterp::Initialize() {
    mChannels = {};
    mLoaded = {-1, -1};
    Hoskar().WriteAllChans(reg::cx_interp_cfg, 0);
}

void cSinxInterp::SelectSinxCoefficients(eStoreMode mode, bool last) {
    const int set = ChooseSinxSet(mode);
    if (mLoaded[last] == set) return;
    mLoaded[last] = set;
    const tCoefficients coefficients = MakeCoefficients(set);
    Hoskar().WriteBlock(allAsics, last ? reg::coef0_last : reg::coef0_cur,
                        std::span(reinterpret_cast<const std::uint8_t*>(coefficients.data()), sizeof coefficients));
}

void cSinxInterp::Program(const cDvrAcqFactors& record, const tPlotXMap& samples) {
    const ePlotIndex index = samples.index;
    cBlkUsed& plot = RunState().plots[Number(index)];
    const bool used = samples.samplesPerBucket == 0 && samples.fraction != 0 && samples.IsValid() &&
                      !plot.Is(ePlotMark::alternateRegion);
    plot.Put(ePlotMark::interpolated, used);
    if (used) SelectSinxCoefficients(record.mAcqConfig, IsLast(index));
    WritePlot(reg::cx_interp_samples_per_bucket_fraction_main_cur, index, used ? samples.fraction : 0);
    WritePlot(reg::cx_interp_init_fract_source_main_cur, index, 0);
    for (const eChanId channel : kAnalogSources)
        WritePlot(channel, reg::cx_interp_init_fract_main_cur, index, used ? samples.Start(channel).fraction : 0);

    // One switch a channel serves all plots.
    mChannels[Number(index)] = used ? record.mSources : cSourceSet{};
    cSourceSet enabled;
    for (const cSourceSet& channels : mChannels) enabled |= channels;
    Hoskar().WriteAllChans(reg::cx_interp_cfg, static_cast<std::uint32_t>(enabled.Bits() & 15) << 12);
}

}  // namespace orvista
