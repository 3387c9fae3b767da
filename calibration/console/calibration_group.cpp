// CAL_CONTROL: the steps of a calibration, one by one.

#include "calibration/calibration_steps.h"
#include "calibration/console/console.h"

namespace orvista {
namespace {

bool ListSteps(cDebugCall& call) {
    for (const auto& steps : {CalSteps(), SingleSteps()})
        for (const tCalStep& step : steps) call.AddName(step.name);
    return true;
}

constexpr tDebugWord words[] = {{"REFRESH", ListSteps}};

}  // namespace

constinit const cDebugGrp calibrationGroup{"CAL_CONTROL", words};

}  // namespace orvista
