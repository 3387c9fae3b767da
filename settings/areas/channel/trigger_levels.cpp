// What each channel contributes to the trigger: levels, coupling, rejects.
#include "settings/areas/channel/channel_controls.h"
#include "settings/areas/serial/serial_controls.h"
#include "settings/areas/timebase/timebase_controls.h"
#include "settings/areas/trigger/trigger_controls.h"

namespace orvista::ctrl {

// clang-format off
// Limits are in divisions here; the limits routine turns them into volts around the offset.
PerChannel<cF64Ctrl> chanTrigLevel({
    .group = Group::chan1, .index = 18, .name = "chan#TrigLevel", .label = "Channel # Trig Level",
    .limits = {-6, 6, 0.002, 0.05}, .digits = 6, .format = volts,
    .dependsOn = {&chanProbeChg, &chanProbeAtten, &chanUnits, &chanImpedance, &chanScale, &chanOffset, &chanTrigCoup,
                  &chanInvert, &configTimeMode, &timeMode},
});
// Tied to the lower level by `above`, as that one is to this by `below`; the two links belong
// together, since either level may be the one that moves. It starts at 1 so that the pair begins
// apart. With 0.5 V per division and an offset of 1 V, the limits of -6 and 6 divisions become -2
// V and 4 V.
PerChannel<cF64Ctrl> chanTrigLevelHigh({
    .group = Group::chan1, .index = 19, .name = "chan#TrigLevelHigh", .label = "Channel # Upper Trig Level",
    .initial = 1, .limits = {-6, 6, 0.002, 0.05}, .digits = 6, .format = volts, .above = &chanTrigLevelLow,
    .dependsOn = {&chanProbeChg, &chanProbeAtten, &chanUnits, &chanImpedance, &chanScale, &chanOffset, &chanTrigCoup,
                  &chanInvert, &configTimeMode, &timeMode},
});
// The three levels share one list of dependencies. chanScale and chanOffset must be in it because
// the limits are in divisions: a change of either moves the limits in volts, even when the level
// itself stays the same.
PerChannel<cF64Ctrl> chanTrigLevelLow({
    .group = Group::chan1, .index = 20, .name = "chan#TrigLevelLow", .label = "Channel # Lower Trig Level",
    .limits = {-6, 6, 0.002, 0.05}, .digits = 6, .format = volts, .below = &chanTrigLevelHigh,
    .dependsOn = {&chanProbeChg, &chanProbeAtten, &chanUnits, &chanImpedance, &chanScale, &chanOffset, &chanTrigCoup,
                  &chanInvert, &configTimeMode, &timeMode},
});

// Uses the same type as chanBwLimit but is a separate setting: that one is part of chanYScale,
// this one of chanTrigScale, so the trigger can be limited while the channel is not.
PerChannel<cEnumCtrl<eBwLimit>> chanTrigHfRej({
    .group = Group::chan1, .index = 21, .name = "chan#TrigHfRej", .label = "Channel # Trig HF Reject",
    .initial = eBwLimit::off,
});
// Reaches the trigger through chanTrigScale, like the high-frequency reject.
PerChannel<cEnumCtrl<eNRejLimit>> chanTrigNRej({
    .group = Group::chan1, .index = 22, .name = "chan#TrigNRej", .label = "Channel # Trig Noise Reject",
    .initial = eNRejLimit::off,
});
// Shares eCoupling with chanCoupling, which allows just dc and ac. A coupling added to the
// enumeration is not offered here until it is in this list. The three levels depend on this
// control, so a new coupling may change them as well as chanTrigScale.
PerChannel<cEnumCtrl<eCoupling>> chanTrigCoup({
    .group = Group::chan1, .index = 23, .name = "chan#TrigCoup", .label = "Channel # Trig Coupling",
    .initial = eCoupling::dc, .allowed = {eCoupling::dc, eCoupling::ac, eCoupling::lfReject, eCoupling::tv},
});

// How the trigger uses the channel decides the hysteresis of its comparators.
PerChannel<cMntCtrl> chanTrigScale({
    .group = Group::chan1, .index = 24, .name = "chan#TrigScale", .label = "Channel # Trig Scale",
    .dependsOn = {&chanOffset, &chanYScale, &chanTrigLevel, &chanTrigLevelHigh, &chanTrigLevelLow, &chanTrigHfRej,
                  &chanTrigNRej, &chanTrigCoup,
                  &trigMode, &edgeSrc, &edgeSlope, &glitchSrc, &glitchPolarity, &nthEdgeSrc, &nthEdgeSlope,
                  &patnPattern, &orData, &seqPattern1, &seqPattern2, &seqE1Src, &seqE1Slope, &seqE2Src, &seqE2Slope,
                  &tvSrc, &tvPolarity, &edgeTransSrc, &edgeTransSlope, &runtSrc, &runtPolarity, &setupHoldDataSrc,
                  &setupHoldClkSrc, &setupHoldClkSlope, &delayArmSrc, &delayArmSlope, &delayTrigSrc, &delayTrigSlope,
                  &usbDpSrc, &usbDnSrc, &i2cClkSrc, &i2cDataSrc, &spiClkSrc, &spiMosiSrc, &spiMisoSrc, &spiFrameSrc,
                  &canSrc, &linSrc, &frayEventSrc, &uartTxSrc, &uartRxSrc, &i2sSclkSrc, &i2sWsSrc, &i2sSdataSrc,
                  &m1553InputLow, &a429Src, &serialDecodeMasterState, &serialDecodeState, &serialDecodeMode},
});
// clang-format on

}  // namespace orvista::ctrl
