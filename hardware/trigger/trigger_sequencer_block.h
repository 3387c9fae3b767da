#pragma once

// Waits for a find event, then triggers at a trigger event or at the nth one; a reset event lets it start over.

#include "hardware/trigger/edge_detector_block.h"
#include "hardware/trigger/pattern_detector_block.h"
#include "hardware/trigger/resource_block.h"
#include "hardware/trigger/trigger_setup.h"

namespace orvista {

class cHoskarTrigTimerBlock;

class cHoskarTrigSequenceTrigger : public cHoskarTrigBlock {
public:
    void SetDefaults() override;
    void Write() override;

    // Nothing is found while it stands still.
    void RunOn() { Run(true); }
    void RunOff() { Run(false); }

    // These write at once.
    void SetNthEdgeMode(int edge);
    void SetEdgeThenEdgeMode(int edge);
    void SetTransitionMode();  // it has always found something

    // A whole sequence, with the blocks that it takes.
    void Program(const tTrigSetup& setup, cHoskarTrigPatternBlock& patterns, cHoskarTrigEdgeBlock& edges,
                 cHoskarTrigResourceBlock& resources, cHoskarTrigTimerBlock& timers);

private:
    void Run(bool on);
    void SetCount(int count);
    void SetControl(std::uint32_t mask, std::uint32_t value) { mControl = (mControl & ~mask) | value; }

    std::uint32_t mControl = 0, mRunAndCount = 0, mData = 0;
};

}  // namespace orvista
