/*
 * Defines the settings of I2C and SPI buses, held per serial bus slot apart from one SPI switch.
 * What may be chosen follows the trigger, the number of bus inputs and, on the small model, the
 * demo signals. Bus sources depend on one another in a fixed order, so they are worked out from
 * the clock onwards. At the end a table carries the settings into the bus and decode
 * configurations; for SPI the pattern and its length are taken from whichever data line triggers.
 */
#include "settings/serial/serial_controls.h"

#include "runtime/platform_profile.h"

#include "settings/demo/demo_controls.h"
#include "settings/serial/bus_routines.h"
#include "settings/trigger/trigger_sources.h"

namespace orvista::ctrl {

namespace {

// A trigger that compares an address or data without ten bits gets 7-bit addresses, so the top is
// 127. With ten bits it is 1023. Triggers that compare neither also get 1023, so switching to one
// of them doesn't cut down a long address. The -1 below the real addresses is there in all cases.
void AdjI2cAddr(cCtrl&) {
    const SerialI2CTrigType trigger = i2cTrig;
    const bool isOfTransfer = Compares(trigger, eCompared::address) || Compares(trigger, eCompared::data);
    i2cAddr.SetRange(-1, isOfTransfer && !Compares(trigger, eCompared::tenBits) ? 127 : 1023);
}

// While the small model plays its demo signals, they have no line for a frame.
bool IsSmallDemo() {
    // Both parts must hold: other models keep their full choice during a demo, and the small one
    // regains it afterwards. The settings that ask this list demoModeWarning in dependsOn, or they
    // would miss the change.
    return PlatformProfile().platform == ePlatform::braskEntry && demoModeWarning;
}

// Begins with the full set so that the chip select types return when the demo ends. OfferAllowed
// comes last, since it has to work from the final set.
void AdjSpiFrame(cCtrl&) {
    spiFrame.AllowAll();
    if (IsSmallDemo()) spiFrame.AllowOnly({SpiFrameType::timeout});
    spiFrame.OfferAllowed();
}

// The usual rules for a bus source apply first. With few inputs or in the small demo the choice
// then shrinks to the source of MOSI: if that is channel 2, MISO can be channel 2 and nothing
// else.
void AdjSpiMisoSrc(cCtrl& control) {
    AdjBusSource(control);
    if (!HasFewBusInputs() && !IsSmallDemo()) return;
    cSourceSet shared;
    shared.Add(spiMosiSrc.Get());
    spiMisoSrc.AllowOnly(shared);
}

// The pattern is that of the line that triggers.
template <eSpiTrigOrSearchType line, auto& setting, auto field>
void Awaited(tSpiBus& bus, int mux) {
    // The MOSI and MISO entries in the table write to the same bus members. As a slot has one
    // trigger line, at most one of them passes this test and neither overwrites the other. Both
    // reads name the slot, because the configuration may be built for one that isn't current.
    if (spiTrigger.Get(mux) == line) bus.*field = setting.Get(mux);
}

// Runs as initialise and not as adjustLimits, as it reads no other setting. MOSI is also the
// initial value, so the narrowed set still contains it.
void IniSpiTrigger(cCtrl&) {
    if (HasFewBusInputs()) spiTrigger.AllowOnly({eSpiTrigOrSearchType::mosi});
    spiTrigger.OfferAllowed();
}

}  // namespace

// clang-format off
cEnumCtrl<eChanId> i2cClkSrc({
    .group = Group::serial, .index = 6, .name = "i2cClkSrc", .label = "I2C Clock Source", .initial = eChanId::ch1,
    .allowed = kBusSignals, .mayBeEmpty = true,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots, .attributes = muxedLimits,
    .dependsOn = {&serialDecodeMode},
    .adjustLimits = AdjBusSource,
});
// Comes after the clock in the order of sources, hence the dependency on i2cClkSrc and none in
// return.
cEnumCtrl<eChanId> i2cDataSrc({
    .group = Group::serial, .index = 7, .name = "i2cDataSrc", .label = "I2C Data Source", .initial = eChanId::ch2,
    .allowed = kBusSignals, .mayBeEmpty = true,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots, .attributes = muxedLimits,
    .dependsOn = {&serialDecodeMode, &i2cClkSrc},
    .adjustLimits = AdjBusSource,
});
cEnumCtrl<SerialI2CTrigType> i2cTrig({
    .group = Group::serial, .index = 8, .name = "i2cTrig", .label = "I2C Trigger",
    .initial = SerialI2CTrigType::start,
    .allowed = OfferedBy<SerialI2CTrigType>(eOfferedBy::trigger),
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
// The fixed limits are the widest AdjI2cAddr can set: 1023 is the highest 10-bit address.
cI32Ctrl i2cAddr({
    .group = Group::serial, .index = 9, .name = "i2cAddr", .label = "I2C Address", .initial = -1,
    .limits = {-1, 1023, 1}, .digits = 4,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots, .attributes = muxedLimits,
    .dependsOn = {&i2cTrig},
    .adjustLimits = AdjI2cAddr,
});
// A data byte runs from 0 to 255; the initial -1 lies outside it and so can't be confused with a
// byte of 0. The same holds for i2cData2.
cI32Ctrl i2cData({
    .group = Group::serial, .index = 10, .name = "i2cData", .label = "I2C Data", .initial = -1,
    .limits = {-1, 255, 1}, .digits = 3,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
cEnumCtrl<QualifierType> i2cDataQual({
    .group = Group::serial, .index = 11, .name = "i2cDataQual", .label = "I2C Data Qualifier",
    .initial = QualifierType::equal,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
cI32Ctrl i2cData2({
    .group = Group::serial, .index = 12, .name = "i2cData2", .label = "I2C Data 2", .initial = -1,
    .limits = {-1, 255, 1}, .digits = 3,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
// Concerns the decoder alone. The range of i2cAddr follows i2cTrig and not this mode.
cEnumCtrl<eAddrModeSelect> i2cDecodeAddrMode({
    .group = Group::serial, .index = 13, .name = "i2cDecodeAddrMode", .label = "I2C Decode Addr Mode",
    .initial = eAddrModeSelect::bits7,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
// Its allowed set depends on the model and the demo, which are the same for all slots, so it does
// without muxedLimits.
cEnumCtrl<SpiFrameType> spiFrame({
    .group = Group::serial, .index = 14, .name = "spiFrame", .label = "SPI Frame Type",
    .initial = SpiFrameType::notChipSelect,
    .allowed = {SpiFrameType::notChipSelect, SpiFrameType::chipSelect, SpiFrameType::timeout},
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
    .dependsOn = {&demoModeWarning},
    .adjustLimits = AdjSpiFrame,
});
// Last in the order clock, MOSI, MISO, frame, and so dependent on the three before it. A new
// source in this group must be placed in that order without closing a circle.
cEnumCtrl<eChanId> spiFrameSrc({
    .group = Group::serial, .index = 15, .name = "spiFrameSrc", .label = "SPI Frame Source", .initial = eChanId::ch4,
    .allowed = kBusSignals, .mayBeEmpty = true,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots, .attributes = muxedLimits,
    .dependsOn = {&serialDecodeMode, &spiClkSrc, &spiMosiSrc, &spiMisoSrc},
    .adjustLimits = AdjBusSource,
});
cEnumCtrl<eSlope> spiClkPolarity({
    .group = Group::serial, .index = 16, .name = "spiClkPolarity", .label = "SPI Clock Polarity",
    .initial = eSlope::positive, .allowed = {eSlope::negative, eSlope::positive},
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
// From 100 ns to 10 s in steps of 20 ns, starting at 10 microseconds.
cF64Ctrl spiTimeout({
    .group = Group::serial, .index = 17, .name = "spiTimeout", .label = "SPI Timeout", .initial = 1e-05,
    .limits = {1e-07, 10.0, 2e-08}, .digits = 3, .format = seconds,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
cI32Ctrl spiMosiDataLength({
    .group = Group::serial, .index = 18, .name = "spiMosiDataLength", .label = "SPI MOSI Data Length", .initial = 8,
    .limits = {4, 64, 1},
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
// The pattern for MOSI, although the name doesn't say so; spiMisoData is its counterpart. It
// always has 64 characters, enough for the longest data length, and X leaves a bit open.
cStringCtrl spiData({
    .group = Group::serial, .index = 19, .name = "spiData", .label = "SPI Data", .initial = AnyPattern(64),
    .characters = "01X", .length = 64,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
cI32Ctrl spiMisoDataLength({
    .group = Group::serial, .index = 20, .name = "spiMisoDataLength", .label = "SPI MISO Data Length", .initial = 8,
    .limits = {4, 64, 1},
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
cStringCtrl spiMisoData({
    .group = Group::serial, .index = 21, .name = "spiMisoData", .label = "SPI MISO Data", .initial = AnyPattern(64),
    .characters = "01X", .length = 64,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
cEnumCtrl<eChanId> spiClkSrc({
    .group = Group::serial, .index = 22, .name = "spiClkSrc", .label = "SPI Clock Source", .initial = eChanId::ch1,
    .allowed = kBusSignals, .mayBeEmpty = true,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots, .attributes = muxedLimits,
    .dependsOn = {&serialDecodeMode},
    .adjustLimits = AdjBusSource,
});
cEnumCtrl<eChanId> spiMosiSrc({
    .group = Group::serial, .index = 23, .name = "spiMosiSrc", .label = "SPI MOSI Source", .initial = eChanId::ch2,
    .allowed = kBusSignals, .mayBeEmpty = true,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots, .attributes = muxedLimits,
    .dependsOn = {&serialDecodeMode, &spiClkSrc},
    .adjustLimits = AdjBusSource,
});
// AdjSpiMisoSrc reads the MOSI source and the demo state, so both have to be listed here for the
// choice to follow them.
cEnumCtrl<eChanId> spiMisoSrc({
    .group = Group::serial, .index = 24, .name = "spiMisoSrc", .label = "SPI MISO Source", .initial = eChanId::ch3,
    .allowed = kBusSignals, .mayBeEmpty = true,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots, .attributes = muxedLimits,
    .dependsOn = {&serialDecodeMode, &spiClkSrc, &spiMosiSrc, &demoModeWarning},
    .adjustLimits = AdjSpiMisoSrc,
});
cEnumCtrl<eBitOrder> spiBitOrder({
    .group = Group::serial, .index = 25, .name = "spiBitOrder", .label = "SPI Bit Order",
    .initial = eBitOrder::msbFirst,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
});
cEnumCtrl<eSpiTrigOrSearchType> spiTrigger({
    .group = Group::serial, .index = 26, .name = "spiTrigger", .label = "SPI Trigger",
    .initial = eSpiTrigOrSearchType::mosi,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots,
    .initialise = IniSpiTrigger,
});
// Has no muxedBy, so there is one value for all slots.
cEnumCtrl<eState> spiSummaryEnable({
    .group = Group::serial, .index = 28, .name = "spiSummaryEnable", .label = "SPI Summary Enable",
});
// Four SPI entries name no member but a function, Awaited, which picks the member and decides
// whether to write it. They rely on spiTrigger of the same slot. The word size goes to the bus as
// well as to the decoder, and comes from serialDecodeWordSize, not from the pattern lengths.
const cBusFields fields({
    {eSerialDecodeMode::i2c,
     {&tSerialBusConfig::i2c,
      {{&tI2cBus::clock, i2cClkSrc, SignalFrom}, {&tI2cBus::data, i2cDataSrc, SignalFrom},
       {&tI2cBus::trigger, i2cTrig}, {&tI2cBus::address, i2cAddr}, {&tI2cBus::firstData, i2cData},
       {&tI2cBus::secondData, i2cData2}, {&tI2cBus::dataQualifier, i2cDataQual}},
      {{&tBusDecodeSetup::i2cAddress, i2cDecodeAddrMode}}}},
    {eSerialDecodeMode::spi,
     {&tSerialBusConfig::spi,
      {{&tSpiBus::frame, spiFrame}, {&tSpiBus::clock, spiClkSrc, SignalFrom}, {&tSpiBus::mosi, spiMosiSrc, SignalFrom},
       {&tSpiBus::miso, spiMisoSrc, SignalFrom}, {&tSpiBus::chipSelect, spiFrameSrc, SignalFrom},
       {&tSpiBus::trigger, spiTrigger}, {&tSpiBus::clockSlope, spiClkPolarity}, {&tSpiBus::bitOrder, spiBitOrder},
       {&tSpiBus::timeout, spiTimeout}, {&tSpiBus::wordSize, serialDecodeWordSize},
       {spiMosiDataLength, Awaited<eSpiTrigOrSearchType::mosi, spiMosiDataLength, &tSpiBus::dataLength>},
       {spiData, Awaited<eSpiTrigOrSearchType::mosi, spiData, &tSpiBus::data>},
       {spiMisoDataLength, Awaited<eSpiTrigOrSearchType::miso, spiMisoDataLength, &tSpiBus::dataLength>},
       {spiMisoData, Awaited<eSpiTrigOrSearchType::miso, spiMisoData, &tSpiBus::data>}},
      {{&tBusDecodeSetup::spiWordSize, serialDecodeWordSize}, {&tBusDecodeSetup::spiBitOrder, spiBitOrder}}}},
});
// clang-format on

}  // namespace orvista::ctrl
