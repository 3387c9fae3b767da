/*
 * Keeps the analyzer's findings per function, behind one lock, until the settings fetch them.
 * Reports are merged as they come in, and their completion raises the math event if anything is
 * still unshown. The event's handler then publishes: it takes the news of each function, passes it
 * to the controls, and asks for a redraw only if there was some.
 */
#include "settings/math/results.h"

#include <algorithm>
#include <mutex>
#include <utility>

#include "controls/engine.h"
#include "runtime/hooks/event_handlers.h"
#include "settings/math/automatic_scale.h"
#include "settings/math/math_controls.h"

namespace orvista {

namespace {

const cEventHandler computed(Os::eEvent::math, [] {
    return ctrl::PublishMathResults() ? eEventOutcome::redraw : eEventOutcome::nothing;
});

}  // namespace

cMathAnalyzerResults& MathAnalyzerResults() {
    static cMathAnalyzerResults results;
    return results;
}

void cMathAnalyzerResults::ReportMathResults(const tMathReport& report) {
    const std::scoped_lock lock(mLock);
    tResult& result = Of(report.function);
    result.error = report.error;
    // Other operators, or a step that isn't positive, leave the last step standing.
    if (report.op == eFiltType::fft && report.frequencyStep > 0) result.frequencyStep = report.frequencyStep;
    if (!report.chosen) return;
    tMathChoice chosen = *report.chosen;
    if (result.chosen && !chosen.cutoff) chosen.cutoff = result.chosen->cutoff;
    // Range, reference and isForNow belong to the scale, so an earlier choice not yet taken is
    // carried over with all four together.
    if (result.chosen && !chosen.scale) {
        chosen.scale = result.chosen->scale;
        chosen.isForNow = result.chosen->isForNow;
        chosen.range = result.chosen->range;
        chosen.reference = result.chosen->reference;
    }
    result.chosen = chosen;
}

void cMathAnalyzerResults::ReportMathResultsComplete() {
    const std::scoped_lock lock(mLock);
    if (std::ranges::any_of(mResults, &tResult::IsNews)) Os::SignalEvent(Os::eEvent::math);
}

// The shown error stays, so a message still on display counts as news and the next Take removes
// it.
void cMathAnalyzerResults::Forget(eChanId function) {
    const std::scoped_lock lock(mLock);
    tResult& result = Of(function);
    result.chosen.reset();
    result.error = eMathErrorMsg::none;
}

// Resets the shown values too, so nothing is left to report.
void cMathAnalyzerResults::Clear(eChanId function) {
    const std::scoped_lock lock(mLock);
    Of(function) = {};
}

double cMathAnalyzerResults::FrequencyStep(int function) const {
    const std::scoped_lock lock(mLock);
    return mResults.at(std::size_t(function)).frequencyStep;
}

std::optional<cMathAnalyzerResults::tNews> cMathAnalyzerResults::Take(int function) {
    const std::scoped_lock lock(mLock);
    tResult& result = mResults.at(std::size_t(function));
    if (!result.IsNews()) return {};
    // Must be compared before shownStep is overwritten below.
    const bool isOtherStep = result.frequencyStep != result.shownStep;
    result.shownError = result.error;
    result.shownStep = result.frequencyStep;
    return tNews{result.error, std::exchange(result.chosen, {}), isOtherStep};
}

bool ctrl::PublishMathResults() {
    bool isNews = false;
    for (int function = 0; function < 2; ++function) {
        const auto news = MathAnalyzerResults().Take(function);
        if (!news) continue;
        isNews = true;
        funcErrorMsg[function].Set(news->error, quiet);
        if (news->isOtherStep) funcFftResolution[function].Mark();
        if (news->chosen) TakeOverChoice(function, *news->chosen);
    }
    // Once, after both functions have their new values.
    if (isNews) ResolveCtrlSys();
    return isNews;
}

}  // namespace orvista
