#include "hardware/generator/calibrator.h"

#include <cmath>

#include "hardware/chips/asic_access.h"
#include "hardware/chips/fpga.h"
#include "registers/preamp.h"
#include "runtime/platform_profile.h"

namespace orvista {
namespace {

enum ePort : std::uint32_t { ownClock = 0, sampleClock = 1, restingPort = 5 };

double ClockOf(ePort port) {
    if (port == ownClock) return 200e6;
    return PlatformProfile().sampleRate > 4.5e9 ? 156.25e6 : 125e6;
}

}  // namespace

void SetAuxOutput(eAuxOutSel signal) {
    Fpga().ChangeReg(reg::fpga::ext_aux_mode, reg::rearOutputMask,
                     static_cast<std::uint32_t>(signal) << reg::rearOutputShift);
}

void SetCalSource(eCalSource source) {
    EndCalSquare();
    SetAuxOutput(static_cast<eAuxOutSel>(static_cast<int>(eAuxOutSel::debug0V) + static_cast<int>(source)));
}

void StartCalSquare(const tCalSquare& square) {
    const ePort port = square.bySampleClock ? sampleClock : ownClock;
    const double clock = ClockOf(port);
    Hoskar().WriteRef(masterAsic, reg::calPortSel, port);
    Hoskar().WriteRef(masterAsic, reg::cal_dutyCycle, std::uint32_t(std::lround(square.width * clock)));
    Hoskar().WriteRef(masterAsic, reg::cal_freq, std::uint32_t(std::lround(clock / square.frequency)) - 2);
}

void EndCalSquare() {
    Hoskar().WriteRef(masterAsic, reg::calPortSel, restingPort);
}

}  // namespace orvista
