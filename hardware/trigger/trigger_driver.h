#pragma once

// Programs the trigger hardware. The settings hand over a record of what they want, the acquisition arms and asks for
// the state, calibrations and decoders reach the blocks.

#include <array>
#include <cstdint>
#include <optional>

#include "hardware/setup/ticks.h"
#include "hardware/trigger/edge_detector_block.h"
#include "hardware/trigger/pattern_detector_block.h"
#include "hardware/trigger/resource_block.h"
#include "hardware/trigger/trigger_control_block.h"
#include "hardware/trigger/trigger_path_delays.h"
#include "hardware/trigger/trigger_sequencer_block.h"
#include "hardware/trigger/trigger_setup.h"
#include "hardware/trigger/trigger_timer_block.h"
#include "hardware/trigger/tv_trigger_block.h"

namespace orvista {

struct tTrigStatus {
    bool triggered;
    bool armed;
    bool waiting;  // armed, and what comes before the trigger is recorded

    bool IsTooEarly() const { return armed && !waiting && !triggered; }  // a trigger that came now would be missed
};

class cHoskarTrigDriver {
public:
    void Init();  // once the ASICs answer

    // For the settings, with the signal path halted. Also moves the channels' trigger levels within the hysteresis, so
    // that the edges that trigger lie exactly at the set level.
    void Apply(const tTrigSetup& setup);
    void Apply();  // the last one anew, as after a channel was inverted
    // For the serial decoders, in a serial trigger mode: the ASIC's decoder on one of its buses triggers, or without
    // one what the FPGA passes on. Instead, a decoder may apply a set-up with `serialTrig`.
    void SelectSerialTrigger(std::optional<int> bus = std::nullopt);
    // `programmed`: seconds by which the set-up itself delays it.
    void ReportTrigDelay(eChanId source, tTrigDelay delay, double programmed = 0);
    void SetHoldoff(double seconds) { mControl.SetHoldoff(seconds); }

    // For the acquisition, from any thread.
    void Rearm() { mControl.Rearm(); }  // ends the holdoff and looks for triggers from now on
    void EnableTrigger();
    void DisableTrigger();
    void SetAutoTrigger(bool on) { mControl.SetAutoTrigger(on); }  // triggers by itself when nothing else does
    void ForceTrigger();                                           // one, now
    // Latched: also a trigger that came since this was last asked.
    tTrigStatus ReadTrigStatus(bool latched) const;

    // For calibrations that search a level: whether channel signals are above it, by pattern detector 1.
    bool IsFired() const;
    bool IsArmed() const { return !IsFired(); }

    // How much later than the event itself the trigger is told, by the calibration: its source's skew, what was found
    // beyond the latency of its way, and what the present set-up delays.
    tTicks Lateness() const;

    cHoskarTrigPatternBlock& Patterns() { return mPatterns; }
    cHoskarTrigEdgeBlock& Edges() { return mEdges; }
    cHoskarTriggerControl& Control() { return mControl; }
    cHoskarTrigTimerBlock& Timers() { return mTimers; }

private:
    class cModes;

    std::array<cHoskarTrigBlock*, 7> Blocks() {
        return {&mResources, &mPatterns, &mEdges, &mControl, &mSequence, &mTv, &mTimers};
    }
    void TurnOff(eChanId source);
    void ProgramMode(const tTrigSetup& setup);
    std::optional<eSlope> SourceSlope(eChanId channel) const;
    void CentreLevels() const;

    cHoskarTrigResourceBlock mResources;
    cHoskarTrigPatternBlock mPatterns;
    cHoskarTrigEdgeBlock mEdges;
    cHoskarTriggerControl mControl;
    cHoskarTrigSequenceTrigger mSequence;
    cHoskarTrigTv mTv;
    cHoskarTrigTimerBlock mTimers;

    tTrigSetup mSetup;
    eChanId mSource = eChanId::ch1;
    tTrigDelay mDelay;
    tTicks mProgrammed = 0;
};

cHoskarTrigDriver& TrigDriver();

}  // namespace orvista
