#pragma once

// From what the settings want of an input to what its front end must do, by the instrument's calibration factors.
//
//     tChanFrontEnd& input = ChanFrontEnd(eChanId::ch2);
//     input.mRange = 8 * 0.5;                 // 0.5 V a division
//     SetChanYScale(input);
//
// Write the record first, then call the routine that stands beside what changed. Each leaves gain, offset and trigger
// levels in accord with the whole record, and marks the source's change record.

#include <array>
#include <optional>
#include <string>

#include "controls/enumerations/bw_limit.h"
#include "controls/enumerations/coupling.h"
#include "controls/enumerations/impedance.h"
#include "controls/enumerations/slope.h"
#include "controls/signal_sources.h"

namespace orvista {

struct tChanFrontEnd {
    eChanId mChan;

    // Volts are volts at the probe's tip, as the user sees them: those of an inverted channel are inverted.
    double mRange = 8;  // full scale: 8 times the volts per division. The external input has 8 or 1.6
    double mOffset = 0;
    double mProbeAtten = 1;  // 10 for a 10:1 probe
    eCoupling mCoupling = eCoupling::dc;
    eImpedance mImpedance = eImpedance::oneMegohm;
    eBwLimit mBwLimit = eBwLimit::off;
    bool mInvert = false;

    // The trigger's side: SetChanTrigLevel, SetChanTrigCoupling, SetChanHfReject. Logic inputs only have a level, the
    // threshold of their pod.
    double mTrigLevel = 0;
    bool mSplitLevels = false;  // the comparators have levels of their own:
    double mTrigLevel1 = 0;     // the upper one, of comparator 0
    double mTrigLevel2 = 0;     // the lower one, of comparator 1
    eCoupling mTrigCoupling = eCoupling::dc;
    eBwLimit mHfReject = eBwLimit::off;
    eNRejLimit mNoiseReject = eNRejLimit::off;
    // The edges that the trigger looks for on this channel, as seen on the screen. The comparators have a hysteresis;
    // these edges cross the level exactly where it is set. For both edges, take the rising ones from comparator 0 and
    // the falling ones from comparator 1. Nothing: the level lies in the middle of the hysteresis.
    std::optional<eSlope> mTrigSlope{};
    std::array<bool, 2> mIsOfBus{};  // comparators that a serial bus reads: their levels stay in the middle

    // Probes with an offset of their own.
    double mProbeOffset = 0;      // -1 to 1
    double mProbeOffsetGain = 0;  // of that, by volts of channel offset
    bool mProbeOffsetUsed = false;
    bool mProbeOffsetFollows = false;  // the channel's offset is applied in the probe
    bool mOffsetAtTip = true;          // false: the offset is in volts at the connector

    // Results of SetChanYScale.
    struct {
        double range = 0;       // volts that fill the screen, behind the divider
        double vernier = 1;     // 1 to 2
        int magnify = 1;        // what the hardware lacks of the gain; the display adds it
        double preampGain = 1;  // without the vernier
        bool fiftyOhm = false, divided = false;
        int coarseGain = 0;
        int offsetRange = -1;
        bool sharesConverter = false;
        double offsetError = 0;
        double levelError[2]{};
    } mSet{};
};

// Analog channels, the external input, and the two pods by their first input (d0, d8). Others have none: a record
// without effect.
tChanFrontEnd& ChanFrontEnd(eChanId source);

void SetChanYScale(tChanFrontEnd& input);  // also for the impedance
void SetChanCoupling(tChanFrontEnd& input);
void SetChanBwLimit(tChanFrontEnd& input);
void SetChanTrigLevel(tChanFrontEnd& input);  // also for slope and noise reject
void SetChanTrigCoupling(tChanFrontEnd& input);
void SetChanHfReject(tChanFrontEnd& input);
void MarkChanTrigChange(const tChanFrontEnd& input);

// Two channels share a converter (1 and 2, 3 and 4). After the set of acquired channels has changed.
void UpdateAdcModes();

// Code of a comparator, 0 or 1, for volts at its input; the nearest one that it reaches.
int TrigLevelToDac(eChanId channel, double level, int comparator);

// Prints the steps of each conversion.
struct tFrontEndTrace {
    bool scale = false;
    bool trigger = false;
};
tFrontEndTrace& FrontEndTrace();

void StartFrontEnd();
void StopFrontEnd();
void ApplyFrontEnd();  // programs every input as its record says; when the calibration factors have changed

}  // namespace orvista
