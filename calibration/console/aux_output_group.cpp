// AUX_OUT: what the instrument's own outputs give.

#include "calibration/console/console.h"
#include "hardware/chips/fpga.h"
#include "hardware/frontend/compensation_output.h"

namespace orvista {
namespace {

constexpr tDebugWord words[] = {
    {.word = "PROBEOUT",  // the lug for probes: its signal, 0 V, 2.5 V, 5 V
     .read = [](const cDebugCall&) -> double {
         return (Fpga().ReadReg(reg::fpga::ext_aux_mode) & reg::lugMask) >> reg::lugShift;
     },
     .write = [](const cDebugCall&, double mode) { SetCompensationOutput(static_cast<reg::Lug>(mode)); },
     .highest = 3},
};

}  // namespace

constinit const cDebugGrp auxOutputGroup{"AUX_OUT", words};

}  // namespace orvista
