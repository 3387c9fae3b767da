/*
 * Holds the installed result store; installing null brings back gNowhere, so there is one to
 * report to.
 */
#include "analysis/core/analysis_results.h"

#include <atomic>

namespace orvista {
namespace {

cAnalysisResults gNowhere;
std::atomic<cAnalysisResults*> gInstalled = &gNowhere;

}  // namespace

cAnalysisResults& AnalysisResults() {
    return *gInstalled.load();
}

void Install(cAnalysisResults* results) {
    gInstalled = results ? results : &gNowhere;
}

}  // namespace orvista
