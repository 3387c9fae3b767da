#include "settings/areas/ui/ui_controls.h"

#include "settings/areas/lan/lan_controls.h"
#include "settings/areas/marker/marker_controls.h"
#include "settings/areas/mask/mask_controls.h"
#include "settings/areas/measurement/measurement_controls.h"
#include "settings/areas/serial/serial_controls.h"
#include "settings/areas/system/system_controls.h"
#include "settings/areas/trigger/trigger_controls.h"
#include "settings/areas/trigger/trigger_sources.h"

namespace orvista::ctrl {

// clang-format off
cEnumCtrl<eMarkerAdjust> markerAdjust({
    .group = Group::ui, .index = 20, .name = "markerAdjust", .label = "Marker Adjust", .initial = eMarkerAdjust::x,
    .attributes = notRecalled | noLimitMessage,
    .dependsOn = {&measMode, &markerMode},
});
cMntCtrl toggleAllPod0({
    .group = Group::ui, .index = 21, .name = "toggleAllPod0", .label = "Toggle All Pod 0",
});
cMntCtrl toggleAllPod1({
    .group = Group::ui, .index = 22, .name = "toggleAllPod1", .label = "Toggle All Pod 1",
});
cEnumCtrl<eChanId> trigSrcSel({
    .group = Group::ui, .index = 23, .name = "trigSrcSel", .label = "Trigger Source Select", .initial = eChanId::ch1,
    .allowed = kEdgeSources, .mayBeEmpty = true, .attributes = notRecalled | noLimitMessage,
    .dependsOn = {&menu, &trigMode, &edgeSrc, &glitchSrc, &patnChan, &tvSrc, &nthEdgeSrc, &edgeTransSrc, &runtSrc,
                  &setupHoldClkSrc, &setupHoldDataSrc, &usbDpSrc, &usbDnSrc, &orChan, &delayArmSrc, &delayTrigSrc,
                  &serialDecodeMode, &spiFrame, &i2cClkSrc, &i2cDataSrc, &spiClkSrc, &spiMosiSrc, &spiMisoSrc,
                  &spiFrameSrc, &canSrc, &linSrc, &frayEventSrc, &uartTxSrc, &uartRxSrc, &i2sSclkSrc, &i2sWsSrc,
                  &i2sSdataSrc, &m1553InputLow, &a429Src},
});
cEnumCtrl<eChanId> selDigChan({
    .group = Group::ui, .index = 40, .name = "selDigChan", .label = "Select Digital Chan", .initial = eChanId::d15,
    .allowed = kDigitalBits, .mayBeEmpty = true, .attributes = notRecalled | noLimitMessage,
});
cEnumCtrl<ePrintOptionCtrl> printOptionCtrlSelect({
    .group = Group::ui, .index = 41, .name = "printOptionCtrlSelect", .label = "Print Option Ctrl Select",
    .initial = ePrintOptionCtrl::setupInformation, .attributes = notRecalled | noLimitMessage,
    .dependsOn = {&printFactors, &printFormFeed, &printInvertGrat, &printLandscape},
});
cEnumCtrl<eIpConfigCtrl> ipConfigCtrlSelect({
    .group = Group::ui, .index = 42, .name = "ipConfigCtrlSelect", .label = "IP Config Ctrl Select",
    .initial = eIpConfigCtrl::automatic, .attributes = notRecalled | noLimitMessage,
    .dependsOn = {&autoNetworkConfig, &mdnsState},
});
cEnumCtrl<eChanId> selDigBusChan({
    .group = Group::ui, .index = 44, .name = "selDigBusChan", .label = "Select Digital Bus Channel",
    .initial = eChanId::d15, .allowed = kDigitalBits, .mayBeEmpty = true, .attributes = notRecalled | noLimitMessage,
});
cEnumCtrl<eChanId> selDigBus({
    .group = Group::ui, .index = 45, .name = "selDigBus", .label = "Select Digital Bus", .initial = eChanId::b1,
    .allowed = kDigitalBuses, .mayBeEmpty = true, .attributes = notRecalled | noLimitMessage,
});
cMntCtrl toggleAllBusPod0({
    .group = Group::ui, .index = 46, .name = "toggleAllBusPod0", .label = "Toggle All Bus Pod 0",
});
cMntCtrl toggleAllBusPod1({
    .group = Group::ui, .index = 47, .name = "toggleAllBusPod1", .label = "Toggle All Bus Pod 1",
});
cEnumCtrl<eMaskTestOnErrorCtrl> maskTestOnErrorCtrlSelect({
    .group = Group::ui, .index = 50, .name = "maskTestOnErrorCtrlSelect", .label = "Mask Test On Error Ctrl Select",
    .initial = eMaskTestOnErrorCtrl::stop, .attributes = notRecalled | noLimitMessage,
    .dependsOn = {&maskTestStopOnError, &maskTestSaveOnError, &maskTestPrintOnError, &maskTestMeasOnError},
});
cEnumCtrl<eAnalyzeFeature> analyzeFeature({
    .group = Group::ui, .index = 68, .name = "analyzeFeature", .label = "Analyze Feature",
    .initial = eAnalyzeFeature::voltmeter,
    .allowed = {eAnalyzeFeature::mask, eAnalyzeFeature::measurementThresholds, eAnalyzeFeature::triggerLevels,
                eAnalyzeFeature::video, eAnalyzeFeature::power, eAnalyzeFeature::voltmeter,
                eAnalyzeFeature::reference},
    .attributes = notRecalled | noLimitMessage,
});
cEnumCtrl<eChanId> analyzeTrigSrcSel({
    .group = Group::ui, .index = 69, .name = "analyzeTrigSrcSel", .label = "Analyze Trig Src Sel",
    .initial = eChanId::ch1, .allowed = kAnalogSources | cSourceSet{eChanId::ext, eChanId::d7, eChanId::d15},
    .attributes = notRecalled,
});
cEnumCtrl<eNetworkPrintCtrl> networkPrintCtrlSel({
    .group = Group::ui, .index = 91, .name = "networkPrintCtrlSel", .label = "Network Print Ctrl Select",
    .initial = eNetworkPrintCtrl::address,
    .dependsOn = {&networkPrintAddress, &networkPrintAddrIndex},
});
// clang-format on

}  // namespace orvista::ctrl
