// What the computations of the math functions found: the settings show it, and take over what was left to choose.
#pragma once

#include <array>
#include <optional>

#include "analysis/math/math_setup.h"
#include "runtime/os_sync.h"

namespace orvista {

class cMathAnalyzerResults {
public:
    // The analyzer's.
    void ReportMathResults(const tMathReport& report);
    void ReportMathResultsComplete();

    // With the signal path halted: what comes next was computed with another setup.
    void Forget(eChanId function);
    void Clear(eChanId function);  // it isn't computed any more, and its settings say so
    double FrequencyStep(int function) const;

    // What nobody has seen yet.
    struct tNews {
        eMathErrorMsg error;
        std::optional<tMathChoice> chosen;
        bool isOtherStep;
    };
    std::optional<tNews> Take(int function);

private:
    struct tResult {
        eMathErrorMsg error = eMathErrorMsg::none, shownError = eMathErrorMsg::none;
        double frequencyStep = 0, shownStep = 0;
        std::optional<tMathChoice> chosen;

        bool IsNews() const { return chosen || error != shownError || frequencyStep != shownStep; }
    };
    tResult& Of(eChanId function) { return mResults.at(std::size_t(IndexInKind(function))); }

    mutable Os::cLock mLock{"WfmMathAnalyzerResultsLock"};
    std::array<tResult, 4> mResults;
};
cMathAnalyzerResults& MathAnalyzerResults();

namespace ctrl {

// Has the settings of the functions say what was found until now. The user interface's thread does so after each
// computation that brought news. Who keeps it from that, because he holds the action lock and waits for an
// acquisition, does it himself. False: there were no news.
bool PublishMathResults();

}  // namespace ctrl
}  // namespace orvista
