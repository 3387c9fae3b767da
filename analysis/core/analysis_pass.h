#pragma once

// What happens to each acquisition once its records lie in the waveform buffers. The parts of the analysis register
// themselves; they run on the signal path, in the order below:
//
//     const cAnalysisStep math({.place = eAnalysisPlace::math, .run = RunMath, .flag = eRunFlag::math});
//
// Long loops ask IsSigPathHaltRequested() and give up. Who computes a record anew calls its ResetAnalysis(), so that
// nothing is measured on the old one's levels and edges.

#include <optional>

#include "hardware/records/run_state.h"

namespace orvista {

enum class eAnalysisPlace {
    math,
    switchingLoss,
    digitalBuses,
    measurements,
    snapshot,
    waveformSearch,
    serialDecode,
    serialSearch,
    power,
    lister,
};

struct tAnalysisStep {
    eAnalysisPlace place;
    void (*run)();
    std::optional<eRunFlag> flag{};  // only while it is set; none: always
    bool inQuickPass = false;        // also when no results are wanted but those of buses
    void (*clear)() = nullptr;       // the displayed record is gone, and its results with it
};

class cAnalysisStep {
public:
    explicit cAnalysisStep(const tAnalysisStep& step);
};

enum class eAnalysisPass { full, quick };
void RunAnalysisSteps(eAnalysisPass pass);
void ClearAnalysisSteps();

}  // namespace orvista
