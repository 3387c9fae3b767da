#pragma once

// Finds the DAC code at which something measured meets its target, by steps that are halved each time.

#include <functional>

namespace orvista {

struct tDacRange {
    int top;          // for the caller; the search doesn't read it
    int base;         // the first code tried is base + step
    int step;         // half the width of the range; negative when a higher code lowers what is measured
    int minimumStep;  // the search ends with it; has the sign of step
};

enum class eDacMatch {
    close,  // good enough: the search ends here
    below,  // the target: the code moves on
    above,  // the code moves back
    failed,
};

struct tDacSearch {
    std::function<void(int code)> setDac;
    // Measures at the code that is set, and compares with the target.
    std::function<eDacMatch(double target, double& value)> measure;
    std::function<bool()> proceed = nullptr;  // asked between the steps; false stops the search
    bool trace = false;                       // each step to the debug output
};

// True when the target was met or lay between two of the codes tried. Else `code` and `measured` tell the best position
// found, or the last one when `proceed` stopped the search; after a failed measurement `code` is as it was.
bool GenDacSearch(const tDacRange& range, const tDacSearch& search, double target, double& measured, int& code);

}  // namespace orvista
