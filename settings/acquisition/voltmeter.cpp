#include "settings/acquisition/acquisition_controls.h"
#include "settings/channel/channel_controls.h"
#include "settings/serial/serial_controls.h"
#include "settings/timebase/timebase_controls.h"
#include "settings/trigger/trigger_controls.h"

namespace orvista::ctrl {

// clang-format off
cEnumCtrl<eState> dvmsState({
    .group = Group::acq, .index = 28, .name = "dvmsState", .label = "DVM State", .dependsOn = {&timeMode},
});
cEnumCtrl<eChanId> dvmSrc({
    .group = Group::acq, .index = 29, .name = "dvmSrc", .label = "DVM Source",
    .initial = eChanId::ch1, .allowed = kAnalogSources,
});
cEnumCtrl<eDvmModes> dvmMode({
    .group = Group::acq, .index = 30, .name = "dvmMode", .label = "DVM Mode",
    .initial = eDvmModes::acRms, .dependsOn = {&dvmSrc, &chanCoupling},
});
// It moves the trigger level, so not while the trigger uses the same channel.
cEnumCtrl<eState> dvmsAutoRange({
    .group = Group::acq, .index = 31, .name = "dvmsAutoRange", .label = "DVM Auto Range",
    .dependsOn = {&trigMode, &edgeSrc, &glitchSrc, &nthEdgeSrc, &patnPattern, &orData, &seqFind, &seqTrigger, &seqReset,
                  &seqPattern1, &seqPattern2, &seqE1Src, &seqE2Src, &tvSrc, &edgeTransSrc, &runtSrc, &setupHoldDataSrc,
                  &setupHoldClkSrc, &serialBusSel, &i2cClkSrc, &i2cDataSrc, &spiClkSrc, &spiMosiSrc, &spiMisoSrc,
                  &spiFrame, &spiFrameSrc, &canSrc, &linSrc, &usbDpSrc, &usbDnSrc, &frayTrig, &frayEventSrc, &uartTxSrc,
                  &uartRxSrc, &i2sSclkSrc, &i2sWsSrc, &i2sSdataSrc, &m1553InputLow, &delayArmSrc, &delayTrigSrc,
                  &a429Src},
});
cMntCtrl dvmReset({
    .group = Group::acq, .index = 32, .name = "dvmReset", .label = "DVM Reset",
});
cMntCtrl dvmConfig({
    .group = Group::acq, .index = 33, .name = "dvmConfig", .label = "DVM Config",
    .dependsOn = {&neededChan, &dvmSrc, &dvmMode, &chanOn},
});
cMntCtrl dvmPublish({
    .group = Group::acq, .index = 34, .name = "dvmPublish", .label = "DVM Publish",
});
// clang-format on

}  // namespace orvista::ctrl
