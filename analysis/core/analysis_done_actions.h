#pragma once

// Actions that want to run after each analysed acquisition, such as the steps of a power analysis. They run on the
// user-interface thread, in the order in which they were registered, until their owner removes them.

#include <utility>
#include <vector>

#include "runtime/os_sync.h"

namespace orvista {

class cAnalyzerDoneResults {
public:
    using tAction = void (*)(int argument);

    void RegisterAction(tAction action, int argument = 0);  // a second time it changes nothing
    void RemoveAction(tAction action);                      // also while it runs
    void ReportResultsComplete();                           // after each full pass

private:
    void PublishResults();

    Os::cLock mLock{"AnalyzerDoneResultsLock"};
    std::vector<std::pair<tAction, int>> mActions;
};

cAnalyzerDoneResults& AnalyzerDoneResults();

}  // namespace orvista
