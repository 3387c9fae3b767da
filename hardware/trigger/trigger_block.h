#pragma once

// A group of trigger registers. A block keeps what it is to write, so that a mode is put together before the hardware
// sees any of it.

#include "hardware/chips/asic_access.h"

namespace orvista {

class cHoskarTrigBlock {
public:
    virtual ~cHoskarTrigBlock() = default;
    virtual void Init() {  // at power-up
        SetDefaults();
        Write();
    }
    virtual void SetDefaults() = 0;  // nothing triggers
    virtual void Write() = 0;

protected:
    static void WriteReg(reg::Asic id, std::uint32_t value) { Hoskar().WriteRef(masterAsic, id, value); }
};

}  // namespace orvista
