#include "settings/areas/trigger/trigger_controls.h"

namespace orvista::ctrl {

// clang-format off
cMntCtrl trigConfig({
    .group = Group::trig, .index = 80, .name = "trigConfig", .label = "Config Trigger",
    .dependsOn = {&trigMode, &edgeSrc, &edgeSlope, &edgeRandomMode, &glitchSrc, &glitchPolarity, &glitchMode,
                  &glitchMinWidth, &glitchMaxWidth, &glitchRangeMinWidth, &glitchRangeMaxWidth, &nthEdgeSrc,
                  &nthEdgeSlope, &nthEdgeIdleTime, &nthEdgeEdgeNum, &tvSrc, &tvPolarity, &tvStd, &tvMode, &tvLine,
                  &tvGenTime, &tvGenEdge, &tvHorzSyncEnable, &tvHorzSync, &tvRawMode, &patnPattern, &patnQual,
                  &seqPattern1, &seqPattern2, &seqE1Src, &seqE1Slope, &seqE2Src, &seqE2Slope, &seqFind, &seqTrigger,
                  &seqReset, &seqEventCount, &seqTimeout, &usbTrig, &usbBitRate, &usbDpSrc, &usbDnSrc, &edgeTransSrc,
                  &edgeTransSlope, &edgeTransQual, &edgeTransQualTime, &runtSrc, &runtPolarity, &runtQual,
                  &runtQualTime, &setupHoldDataSrc, &setupHoldClkSrc, &setupHoldClkSlope, &setupHoldSetupTime,
                  &setupHoldHoldTime, &delayArmSrc, &delayArmSlope, &delayTrigSrc, &delayTrigSlope, &delayTime,
                  &delayEvents, &orData},
});
// clang-format on

}  // namespace orvista::ctrl
