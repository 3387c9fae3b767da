// How a math function can be shown follows from its operator and its sources: the limits of scale and offset, and what
// its result is measured in.
#pragma once

#include "controls/value_formats.h"

namespace orvista::ctrl {

struct tFunctionScales {
    Limits scale, offset;
    tUnit unit;         // of the result
    tUnit perDivision;  // of its scale

    // Function 2 is never seen: its codes span all that it may come to.
    double Range() const { return 8 * scale.max; }
    double Middle() const { return (offset.min + offset.max) / 2; }
};
// Function 1 or 2, from 0.
tFunctionScales ScalesOf(int function);

}  // namespace orvista::ctrl
