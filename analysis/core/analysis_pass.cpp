/*
 * Keeps the registered steps sorted by place and runs those that the pass and the run flags allow,
 * until a halt is requested.
 */
#include "analysis/core/analysis_pass.h"

#include <algorithm>
#include <vector>

#include "hardware/records/signal_path.h"

namespace orvista {
namespace {

// A local static, so that it exists as soon as another source file's static cAnalysisStep
// registers during start-up.
std::vector<tAnalysisStep>& Steps() {
    static std::vector<tAnalysisStep> steps;
    return steps;
}

}  // namespace

cAnalysisStep::cAnalysisStep(const tAnalysisStep& step) {
    // Behind the steps of equal place: those keep their order of registration.
    const auto place = std::ranges::upper_bound(Steps(), step.place, {}, &tAnalysisStep::place);
    Steps().insert(place, step);
}

void RunAnalysisSteps(eAnalysisPass pass) {
    for (const tAnalysisStep& step : Steps()) {
        if (IsSigPathHaltRequested()) return;
        if (pass == eAnalysisPass::quick && !step.inQuickPass) continue;
        if (!step.flag || RunState().Is(*step.flag)) step.run();
    }
}

void ClearAnalysisSteps() {
    for (const tAnalysisStep& step : Steps())
        if (step.clear) step.clear();
}

}  // namespace orvista
