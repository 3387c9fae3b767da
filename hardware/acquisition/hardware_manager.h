#pragma once

// Switches the acquisition hardware on and off in order. Other drivers start after it, as services of their own.

#include "hardware/chips/periodic_cal.h"

namespace orvista {

class cPellinHwMgr {
public:
    void Open();  // the FPGA and its interrupts
    void Init();  // clocks, then the ASICs
    void ShutDown();

    void SwitchDisplay(bool on);  // the panel's picture
};

cPellinHwMgr& HwMgr();

}  // namespace orvista
