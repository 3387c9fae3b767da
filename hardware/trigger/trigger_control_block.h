#pragma once

// The end of the trigger path: which signal triggers, which one has to admit it, for how long the trigger rests
// afterwards, and whether it triggers by itself.

#include <cstdint>
#include <mutex>

#include "hardware/trigger/trigger_block.h"
#include "registers/trigger_network.h"

namespace orvista {

using reg::eMiscOutput;
using reg::eQualifier;
using reg::eXtrig;

class cHoskarTriggerControl : public cHoskarTrigBlock {
public:
    void Init() override;
    void SetDefaults() override;  // what pulse width and pattern modes change is reset at once
    void Write() override;

    void Select(eXtrig trigger, eQualifier qualifier);
    void SetXtrigDelay(int code);  // 0 to 7
    void SetMiscInput(bool negativeSlope);
    void SetSerialInput();                                      // the misc input: what the FPGA's decoders find
    void SetRuntEnable(std::uint32_t runts) { mRunt = runts; }  // reg::positiveRunts, reg::negativeRunts

    // These act at once.
    void SetAndQual(bool on);  // pattern 3 has to hold, too
    void AllowShortPulses();   // until the next SetDefaults: a pulse may end before the timer's shortest time
    // A serial decoder's pattern triggers. With a second ASIC that one passes it on.
    void SelectSerialTrigger(int bus);

    // For every thread.
    void SetAutoTrigger(bool on);
    void SwitchTrigger(bool on);
    void Rearm();
    void SetHoldoff(double seconds);

private:
    void ChangeHoldoff(std::uint32_t mask, std::uint32_t value);

    std::uint32_t mMisc = 0, mSelect = 0, mRunt = 0;
    std::mutex mLock;  // holdoff_control and auto_trigger
    double mHoldoff = 40e-9;
};

}  // namespace orvista
