// AUX_OUT: the output at the rear and the lug for probes. USEROP is what the rear output carries for the user, CALSIG
// one of the calibration's signals (0 V, the reference, a sine).

#include "calibration/console/console.h"
#include "hardware/chips/fpga.h"
#include "hardware/frontend/compensation_output.h"
#include "hardware/generator/calibrator.h"
#include "settings/calibration/calibration_controls.h"

namespace orvista {
namespace {

double OutputBits(std::uint32_t mask, std::uint32_t shift) {
    return (Fpga().ReadReg(reg::fpga::ext_aux_mode) & mask) >> shift;
}

// A square wave of FREQUENCY instead; up to the end of the share `duty` of its period, or for WIDTH seconds.
bool StartSquare(const cDebugCall& call, std::optional<double> duty) {
    constexpr double lowest = 0.1, highest = 50e6, shortest = 5e-9;  // what the counters have room for
    const std::optional<double> frequency = call.GetNumber("FREQUENCY");
    if (!frequency || !(*frequency >= lowest && *frequency <= highest)) return false;
    const std::optional<double> width = duty ? *duty / *frequency : call.GetNumber("WIDTH");
    if (!width || !(*width >= shortest && *width <= 1 / *frequency - shortest)) return false;
    StartCalSquare({.frequency = *frequency, .width = *width});
    return true;
}

constexpr tDebugWord words[] = {
    {"PULSE", [](cDebugCall& call) { return StartSquare(call, std::nullopt); }},
    {"SQRWAVE", [](cDebugCall& call) { return StartSquare(call, 0.5); }},
    {.word = "CALSIG",
     .write =
         [](const cDebugCall&, double signal) {
             SetCalSource(static_cast<eCalSource>(signal));
             ctrl::auxOutput.Expect(ctrl::forced);
         },
     .highest = 2},
    {.word = "PROBEOUT",  // its signal, 0 V, 2.5 V, 5 V
     .read = [](const cDebugCall&) { return OutputBits(reg::lugMask, reg::lugShift); },
     .write = [](const cDebugCall&, double mode) { SetCompensationOutput(static_cast<reg::Lug>(mode)); },
     .highest = 3},
    {.word = "USEROP",
     .read = [](const cDebugCall&) { return OutputBits(reg::rearOutputMask, reg::rearOutputShift); },
     .write =
         [](const cDebugCall&, double signal) {
             EndCalSquare();
             SetAuxOutput(static_cast<eAuxOutSel>(signal));
             ctrl::auxOutput.Expect(ctrl::forced);  // set again, it counts again
         },
     .highest = static_cast<double>(eAuxOutSel::debugInterfaceClock)},
};

}  // namespace

constinit const cDebugGrp auxOutputGroup{"AUX_OUT", words};

}  // namespace orvista
