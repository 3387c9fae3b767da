// The whole trigger in one call, for procedures that need to know what triggers. Nothing is resolved here.
#pragma once

#include "controls/enumerations/slope.h"
#include "controls/enumerations/trig_pattern.h"
#include "controls/enumerations/trig_sweep.h"
#include "controls/signal_sources.h"

namespace orvista::ctrl {

struct tTrigWait {
    eTrigSweepMode sweep = eTrigSweepMode::automatic;
    double holdoff = 60e-9;
};

// A level of 5 V or more leaves the present one; so does an external range of 0.
void SetupEdgeTrigger(eChanId source, eSlope slope, double level, tTrigWait wait = {}, double externalRange = 0);
void SetupGlitchGtTrigger(eChanId source, eSlope polarity, double shortest, double level, tTrigWait wait = {});
void SetupRuntTrigger(eChanId channel, eSlope polarity, double upper, double lower, tTrigWait wait = {});

struct tClockAndData {
    eChanId clock = eChanId::ch1, data = eChanId::ch2;
    double clockLevel = 0, dataLevel = 0;
    double setup = 2e-9, hold = 2e-9;
};
void SetupSetupHoldTrigger(const tClockAndData& signals, eSlope clockSlope, tTrigWait wait = {});

// When a single input has had this state for so long.
void SetupPatternBitTrigger(eChanId source, ePattern state, double seconds, double level, tTrigWait wait = {});

// Patterns of channels 1 and 2, and D0 with logic levels that make it `low` or `high` while nothing is connected.
struct tKnownPattern {
    ePattern channel1 = ePattern::any, channel2 = ePattern::any, d0 = ePattern::any;
    double level1 = 0, level2 = 0;
};
void SetupPatternEnteredTrigger(const tKnownPattern& pattern, tTrigWait wait = {});  // channel 1 may have an edge
void SetupPatternGtTrigger(const tKnownPattern& pattern, double seconds, tTrigWait wait = {});

}  // namespace orvista::ctrl
