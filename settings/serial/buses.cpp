#include "settings/serial/serial_controls.h"

#include "settings/channel/channel_controls.h"
#include "settings/demo/demo_controls.h"
#include "settings/power/power_controls.h"
#include "settings/search/search_controls.h"
#include "settings/serial/protocols.h"
#include "settings/timebase/timebase_controls.h"
#include "settings/trigger/trigger_controls.h"
#include "settings/ui/ui_controls.h"
#include "settings/wavegen/wavegen_controls.h"

namespace orvista::ctrl {

// clang-format off
cEnumCtrl<eState> serialDecodeMasterState({
    .group = Group::serial, .index = 0, .name = "serialDecodeMasterState", .label = "Serial Decode Master State",
    .dependsOn = {&timeMode, &pwrState},
});
cEnumCtrl<eState> serialDecodeState({
    .group = Group::serial, .index = 1, .name = "serialDecodeState", .label = "Serial Decode State",
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots, .attributes = muxedLimits,
    .dependsOn = {&serialDecodeMode},
});
cEnumCtrl<eSerialDecodeMode> serialDecodeMode({
    .group = Group::serial, .index = 2, .name = "serialDecodeMode", .label = "Serial Decode Mode",
    .initial = eSerialDecodeMode::i2c,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots, .attributes = muxedLimits,
    .dependsOn = {&wavegenMode, &demoSignal},
});
cEnumCtrl<eSerialBus> serialBusMuxIndex({
    .group = Group::serial, .index = 3, .name = "serialBusMuxIndex", .label = "Serial Bus Mux Index",
    .initial = eSerialBus::serial1, .attributes = immediate,
    .dependsOn = {&menu, &trigMode, &serialBusSel, &searchMode},
});
cEnumCtrl<eSerialBus> serialBusSel({
    .group = Group::serial, .index = 4, .name = "serialBusSel", .label = "Serial Bus Select",
    .initial = eSerialBus::serial1,
});
cMntCtrl serialSrcAdj({
    .group = Group::serial, .index = 5, .name = "serialSrcAdj", .label = "Serial Source Adjust",
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
    .dependsOn = {&busSignals, &trigMode},
});
cI32Ctrl serialDecodeWordSize({
    .group = Group::serial, .index = 27, .name = "serialDecodeWordSize", .label = "Serial Decode Word Size",
    .initial = 8, .limits = {4, 16, 1}, .digits = 3,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
cMntCtrl serialConfig({
    .group = Group::serial, .index = 131, .name = "serialConfig", .label = "Config Serial",
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
    .dependsOn = {&chanInvert, &trigMode, &serialDecodeMode, &serialDecodeMasterState, &serialDecodeState,
                  &serialDecodeWordSize, &i2cClkSrc, &i2cDataSrc, &i2cTrig, &i2cAddr, &i2cData, &i2cDataQual,
                  &i2cData2, &i2cDecodeAddrMode, &spiFrame, &spiFrameSrc, &spiClkPolarity, &spiTimeout,
                  &spiMosiDataLength, &spiData, &spiMisoDataLength, &spiMisoData, &spiClkSrc, &spiMosiSrc,
                  &spiMisoSrc, &spiBitOrder, &spiTrigger, &canSignal, &canTrig, &canAddrMode, &canSampleLocation,
                  &canAddrLength, &canAddr, &canDataBytes, &canData, &canBitRate, &canSrc, &canUserBitRate, &linTrig,
                  &linBitRate, &linSignal, &linSrc, &linFrameId, &linStandard, &linSyncBreak, &linSampleLocation,
                  &linUserBitRate, &linDataBytes, &linData, &linParityState, &frayTrig, &frayError, &frayBitRate,
                  &frayChan, &frayFrameType, &frayCycleCntBase, &frayCycleCntRep, &fraySlotId, &frayEvent,
                  &frayEventSrc, &frayEventChg, &frayEventBssSlotHigh, &uartTxSrc, &uartRxSrc, &uartDataLength,
                  &uartParity, &uartBitRate, &uartPolarity, &uartBitOrder, &uartTrig, &uartDataQual, &uartData,
                  &uartBurstCnt, &uartIdleTime, &uartFrameId, &uartBase, &uartUserBitRate, &uartTrigBase, &i2sSclkSrc,
                  &i2sWsSrc, &i2sSdataSrc, &i2sTxWordSize, &i2sRxWordSize, &i2sDataAlign, &i2sWsPolarity,
                  &i2sDecodeBase, &i2sAudioChan, &i2sTrig, &i2sTrigBase, &i2sData, &i2sRangeMin, &i2sRangeMax,
                  &i2sBitsDefine, &i2sTrigWordSize, &i2sSclkPolarity, &m1553InputLow, &m1553Trigger, &m1553Rta,
                  &m1553Base, &m1553Data, &a429Src, &a429Speed, &a429SigType, &a429BitRate, &a429Trigger, &a429Base,
                  &a429Format, &a429Label, &a429LabelMin, &a429LabelMax, &a429Data, &a429Sdi, &a429Ssm},
});
cMntCtrl serialConfigHw({
    .group = Group::serial, .index = 132, .name = "serialConfigHw", .label = "Config Serial HW",
    .dependsOn = {&serialConfig},
});
// clang-format on

}  // namespace orvista::ctrl
