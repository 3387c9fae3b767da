/*
 * Puts the mode into the lug's bits of ext_aux_mode and leaves the rest alone.
 */
#include "hardware/frontend/compensation_output.h"

#include "hardware/chips/fpga.h"

namespace orvista {

void SetCompensationOutput(reg::Lug mode) {
    Fpga().ChangeReg(reg::fpga::ext_aux_mode, reg::lugMask, static_cast<std::uint32_t>(mode) << reg::lugShift);
}

}  // namespace orvista
