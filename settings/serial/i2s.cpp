#include "settings/serial/serial_controls.h"

#include "settings/trigger/trigger_sources.h"
#include "settings/ui/ui_controls.h"

namespace orvista::ctrl {

// clang-format off
cEnumCtrl<eChanId> i2sSclkSrc({
    .group = Group::serial, .index = 86, .name = "i2sSclkSrc", .label = "I2S Serial Clock Source",
    .initial = eChanId::ch1, .allowed = kBusSignals, .mayBeEmpty = true,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots, .attributes = muxedLimits,
});
cEnumCtrl<eChanId> i2sWsSrc({
    .group = Group::serial, .index = 87, .name = "i2sWsSrc", .label = "I2S Word Select Source",
    .initial = eChanId::ch2, .allowed = kBusSignals, .mayBeEmpty = true,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots, .attributes = muxedLimits,
    .dependsOn = {&i2sSclkSrc},
});
cEnumCtrl<eChanId> i2sSdataSrc({
    .group = Group::serial, .index = 88, .name = "i2sSdataSrc", .label = "I2S Serial Data Source",
    .initial = eChanId::ch3, .allowed = kBusSignals, .mayBeEmpty = true,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots, .attributes = muxedLimits,
    .dependsOn = {&i2sSclkSrc, &i2sWsSrc},
});
cI32Ctrl i2sTxWordSize({
    .group = Group::serial, .index = 89, .name = "i2sTxWordSize", .label = "I2S Tx Word Size", .initial = 8,
    .limits = {4, 32, 1}, .format = bits,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
cI32Ctrl i2sRxWordSize({
    .group = Group::serial, .index = 90, .name = "i2sRxWordSize", .label = "I2S Rx Word Size", .initial = 8,
    .limits = {4, 32, 1}, .format = bits,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
cEnumCtrl<eI2sDataAlignment> i2sDataAlign({
    .group = Group::serial, .index = 91, .name = "i2sDataAlign", .label = "I2S Data Align",
    .initial = eI2sDataAlignment::standard,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
cEnumCtrl<eI2sWsPolarity> i2sWsPolarity({
    .group = Group::serial, .index = 92, .name = "i2sWsPolarity", .label = "I2S WS Polarity",
    .initial = eI2sWsPolarity::left,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
cEnumCtrl<eBusBase> i2sDecodeBase({
    .group = Group::serial, .index = 93, .name = "i2sDecodeBase", .label = "I2S Decode Base",
    .initial = eBusBase::decimal, .allowed = {eBusBase::hex, eBusBase::decimal},
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
cEnumCtrl<eI2sAudioChan> i2sAudioChan({
    .group = Group::serial, .index = 94, .name = "i2sAudioChan", .label = "I2S Audio Channel",
    .initial = eI2sAudioChan::left,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots, .attributes = muxedLimits,
    .dependsOn = {&i2sTrig},
});
cEnumCtrl<eI2sTrigger> i2sTrig({
    .group = Group::serial, .index = 95, .name = "i2sTrig", .label = "I2S Trigger", .initial = eI2sTrigger::equal,
    .allowed = {eI2sTrigger::equal, eI2sTrigger::notEqual, eI2sTrigger::lessThan, eI2sTrigger::greaterThan,
                eI2sTrigger::inRange, eI2sTrigger::outOfRange, eI2sTrigger::increasing, eI2sTrigger::decreasing},
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
cEnumCtrl<eBusBase> i2sTrigBase({
    .group = Group::serial, .index = 96, .name = "i2sTrigBase", .label = "I2S Trigger Base",
    .initial = eBusBase::decimal, .allowed = {eBusBase::binary, eBusBase::decimal},
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
cStringCtrl i2sData({
    .group = Group::serial, .index = 97, .name = "i2sData", .label = "I2S Data",
    .initial = "00000000000000000000000000000000", .characters = "01X", .length = 32,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots, .attributes = muxedLimits,
    .dependsOn = {&i2sTrig},
});
cStringCtrl i2sRangeMin({
    .group = Group::serial, .index = 98, .name = "i2sRangeMin", .label = "I2S Range Min",
    .initial = "11110110000000000000000000000000", .characters = "01", .length = 32,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
    .dependsOn = {&i2sRangeMinDecimal, &i2sTrigWordSize},
});
cStringCtrl i2sRangeMax({
    .group = Group::serial, .index = 99, .name = "i2sRangeMax", .label = "I2S Range Max",
    .initial = "00001010000000000000000000000000", .characters = "01", .length = 32,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
    .dependsOn = {&i2sRangeMaxDecimal, &i2sTrigWordSize},
});
cEnumCtrl<eI2sBitsDefine> i2sBitsDefine({
    .group = Group::serial, .index = 100, .name = "i2sBitsDefine", .label = "I2S Bits Define",
    .initial = eI2sBitsDefine::data,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots, .attributes = muxedLimits,
    .dependsOn = {&i2sTrig},
});
cI32Ctrl i2sTrigWordSize({
    .group = Group::serial, .index = 101, .name = "i2sTrigWordSize", .label = "I2S Trig Word Size", .initial = 8,
    .limits = {4, 32, 1}, .format = bits,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots, .attributes = muxedLimits,
    .dependsOn = {&i2sRxWordSize, &i2sTxWordSize},
});
cEnumCtrl<eSlope> i2sSclkPolarity({
    .group = Group::serial, .index = 102, .name = "i2sSclkPolarity", .label = "I2S SCLK Polarity",
    .initial = eSlope::positive, .allowed = {eSlope::negative, eSlope::positive},
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
// clang-format on

}  // namespace orvista::ctrl
