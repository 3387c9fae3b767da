#pragma once

// Programs the trigger hardware. The settings hand over a record of what they want, the acquisition arms and asks for
// the state, calibrations and decoders reach the blocks.

#include <atomic>
#include <cstdint>
#include <mutex>

#include "hardware/trigger/trigger_setup.h"

namespace orvista {

struct tTrigStatus {
    bool triggered, armed, waiting;
};

// At which crossing of its level a trigger looks at a channel. The front end shifts the level by half the hysteresis
// so that it is this crossing that lies at the level.
enum class eSlopeCode : std::uint8_t {
    none,
    falling,
    rising,
    both,  // comparator 0 at the rising, comparator 1 at the falling one
};

class cHoskarTrigDriver {
public:
    void Init();  // once the ASICs answer

    // For the settings, with the signal path halted.
    void Apply(const tTrigSetup& setup);
    void Apply();  // the last one anew
    void SetHoldoff(double seconds);
    eSlopeCode SourceSlopeCode(eChanId channel) const;

    // For the acquisition, from any thread.
    void Rearm();  // ends the holdoff and looks for triggers from now on
    void EnableTrigger();
    void DisableTrigger();
    void SetAutoTrigger(bool on);  // triggers by itself when nothing else does
    void ForceTrigger();           // one, now
    // Latched: also a trigger that came since this was last asked.
    tTrigStatus ReadTrigStatus(bool latched) const;
};

cHoskarTrigDriver& TrigDriver();

}  // namespace orvista
