#pragma once

// Triggers on lines and fields of a video signal.

#include "hardware/trigger/trigger_block.h"
#include "hardware/trigger/trigger_setup.h"

namespace orvista {

class cHoskarTrigTv : public cHoskarTrigBlock {
public:
    void Init() override;
    void SetDefaults() override {}
    void Write() override {}

    void Park();  // in all other modes
    void ProgramStandard(const tTrigSetup& setup);

private:
    void ProgramGeneric(const tTrigSetup& setup);

    int mStandard = none;  // the one that the hardware follows
    static constexpr int none = -1;
};

}  // namespace orvista
