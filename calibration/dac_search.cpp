#include "calibration/dac_search.h"

#include "runtime/debug_output.h"

namespace orvista {

bool GenDacSearch(const tDacRange& range, const tDacSearch& search, double target, double& measured, int& code) {
    bool wentDown = false;
    bool wentUp = false;
    measured = target;
    int step = range.step;
    int tried = range.base + step;
    search.setDac(tried);
    for (;;) {
        step /= 2;
        const eDacMatch match = search.measure(target, measured);
        if (search.trace) DebugPrintf("genDacSearch(): dacVal = %d, measuredVal = %f\n", tried, measured);
        if (match == eDacMatch::close) {
            wentDown = wentUp = true;
            break;
        }
        if (match != eDacMatch::below && match != eDacMatch::above) return false;
        const int move = match == eDacMatch::below ? step : -step;
        (match == eDacMatch::below ? wentUp : wentDown) = true;
        tried += move;
        search.setDac(tried);
        if (step == 0 || (range.step < 0 ? step >= range.minimumStep : step <= range.minimumStep)) {
            double last = measured;
            search.measure(target, last);
            if (std::abs(last - target) > std::abs(measured - target)) {
                tried -= move;
                search.setDac(tried);
            } else {
                measured = last;
            }
            break;
        }
        if (search.proceed && !search.proceed()) {
            code = tried;
            return false;
        }
    }
    if (search.trace) DebugPrintf("genDacSearch(): final dacVal = %d measuredVal = %f\n", tried, measured);
    code = tried;
    return wentDown && wentUp;
}

}  // namespace orvista
