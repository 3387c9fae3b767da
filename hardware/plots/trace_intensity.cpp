/*
 * Turns the user's intensity and the number of samples per column into one grading word and writes
 * it for a single plot, on all channels, while a reset gives every plot the ungraded word.
 */
#include "hardware/plots/trace_intensity.h"

#include "hardware/records/plot_registers.h"
#include "registers/trace_plotters.h"

namespace orvista {
namespace {

// Each plot has a register for its accurate and one for its fast frames.
void Write(ePlotIndex plot, std::uint32_t code) {
    const reg::Asic accurate =
        (IsZoom(plot) ? reg::cx_pd_config_dlyd_hq_cur : reg::cx_pd_config_main_hq_cur) + (IsLast(plot) ? 1 : 0);
    Hoskar().WriteAllChans(accurate, code);
    // The register after the accurate one belongs to the last plot, so the fast one stands two
    // further on.
    Hoskar().WriteAllChans(accurate + 2, code);
}

}  // namespace

void ResetTraceIntensity() {
    for (const ePlotIndex plot : kPlots) Write(plot, reg::plotUngraded);
}

std::uint32_t PeakDetectCode(int level, double samples) {
    constexpr std::uint32_t single = reg::plotUngraded | 6;
    if (samples < 2) return single;
    constexpr struct {
        double below;
        int steepness;
    } gradings[] = {{20, 10}, {30, 15}, {40, 20}, {80, 25}, {200, 30}, {400, 35}, {1000, 40}};
    // Holds from 1000 samples on, where no entry matches. The limits ascend and the first one
    // above the count wins: 30 samples pass 20 and 30, stop at 40 and get 20.
    int steepness = 45;
    for (const auto& grading : gradings) {
        if (samples >= grading.below) continue;
        steepness = grading.steepness;
        break;
    }
    // Full steepness up to level 25, none from 75 on, linear between: level 50 with steepness 20
    // gives 25 * 20 / 50 = 10.
    if (level >= 75)
        steepness = 0;
    else if (level > 25)
        steepness = (75 - level) * steepness / 50;
    return reg::GradingWord(static_cast<std::uint32_t>(steepness));
}

void ProgramTraceIntensity(ePlotIndex plot, float percent, double samplesPerColumn) {
    Write(plot, PeakDetectCode(static_cast<int>(percent), samplesPerColumn));
}

}  // namespace orvista
