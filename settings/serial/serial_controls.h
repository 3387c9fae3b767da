// Serial buses: signals, decoding and trigger values.
#pragma once

#include "controls/controls.h"
#include "controls/enumerations/bit_order.h"
#include "controls/enumerations/bit_rate.h"
#include "controls/enumerations/bus_base.h"
#include "controls/enumerations/pattern_bit.h"
#include "controls/enumerations/qualifier_type.h"
#include "controls/enumerations/serial_a429.h"
#include "controls/enumerations/serial_bus.h"
#include "controls/enumerations/serial_can_lin.h"
#include "controls/enumerations/serial_flexray.h"
#include "controls/enumerations/serial_i2c_spi.h"
#include "controls/enumerations/serial_i2s.h"
#include "controls/enumerations/serial_m1553.h"
#include "controls/enumerations/serial_uart.h"
#include "controls/enumerations/slope.h"
#include "controls/signal_sources.h"

namespace orvista::ctrl {

// Works together with serialDecodeState, which is per bus: rows appear on the screen only while
// both are on.
extern cEnumCtrl<eState> serialDecodeMasterState;
extern cEnumCtrl<eState> serialDecodeState;
// Selects the bus's row in Protocols(), and with it the source settings below that count for the
// bus.
extern cEnumCtrl<eSerialDecodeMode> serialDecodeMode;
// The bus whose values the muxed settings show when they are read without a bus number. To ask
// about a certain bus, pass it to Get, as DecodeRowCount does.
extern cEnumCtrl<eSerialBus> serialBusMuxIndex;
extern cEnumCtrl<eSerialBus> serialBusSel;
extern cMntCtrl serialSrcAdj;
extern cEnumCtrl<eChanId> i2cClkSrc;
extern cEnumCtrl<eChanId> i2cDataSrc;
extern cEnumCtrl<SerialI2CTrigType> i2cTrig;
extern cI32Ctrl i2cAddr;
extern cI32Ctrl i2cData;
extern cEnumCtrl<QualifierType> i2cDataQual;
extern cI32Ctrl i2cData2;
extern cEnumCtrl<eAddrModeSelect> i2cDecodeAddrMode;
// Also decides whether spiFrameSrc is in use: only with chipSelect or notChipSelect does that line
// have a name, "CS" or "~CS".
extern cEnumCtrl<SpiFrameType> spiFrame;
extern cEnumCtrl<eChanId> spiFrameSrc;
extern cEnumCtrl<eSlope> spiClkPolarity;
extern cF64Ctrl spiTimeout;
extern cI32Ctrl spiMosiDataLength;
extern cStringCtrl spiData;
extern cI32Ctrl spiMisoDataLength;
extern cStringCtrl spiMisoData;
extern cEnumCtrl<eChanId> spiClkSrc;
extern cEnumCtrl<eChanId> spiMosiSrc;
extern cEnumCtrl<eChanId> spiMisoSrc;
extern cEnumCtrl<eBitOrder> spiBitOrder;
extern cEnumCtrl<eSpiTrigOrSearchType> spiTrigger;
extern cI32Ctrl serialDecodeWordSize;
extern cEnumCtrl<eState> spiSummaryEnable;
// Gives the line of canSrc its name, such as "CAN_H", from the table that linSignal uses as well.
extern cEnumCtrl<SerialSignal> canSignal;
extern cEnumCtrl<CanTrigger> canTrig;
extern cEnumCtrl<CanAddrMode> canAddrMode;
extern cEnumCtrl<SampleLocation> canSampleLocation;
extern cI32Ctrl canAddrLength;
extern cStringCtrl canAddr;
extern cI32Ctrl canDataBytes;
extern cStringCtrl canData;
extern cEnumCtrl<BitRateSelect> canBitRate;
extern cEnumCtrl<eChanId> canSrc;
extern cI32Ctrl canUserBitRate;
extern cMntCtrl canCountReset;
extern cEnumCtrl<LinTrigger> linTrig;
extern cEnumCtrl<BitRateSelect> linBitRate;
extern cEnumCtrl<SerialSignal> linSignal;
extern cEnumCtrl<eChanId> linSrc;
extern cI32Ctrl linFrameId;
extern cEnumCtrl<LinStandard> linStandard;
extern cEnumCtrl<SyncBreakLengthSelect> linSyncBreak;
extern cEnumCtrl<SampleLocation> linSampleLocation;
extern cI32Ctrl linUserBitRate;
extern cI32Ctrl linDataBytes;
extern cStringCtrl linData;
extern cEnumCtrl<eState> linParityState;
extern cEnumCtrl<eFrayTrigger> frayTrig;
extern cEnumCtrl<eFrayError> frayError;
extern cEnumCtrl<BitRateSelect> frayBitRate;
extern cEnumCtrl<eFrayChan> frayChan;
extern cEnumCtrl<eFrayFrame> frayFrameType;
extern cI32Ctrl frayCycleCntBase;
extern cI32Ctrl frayCycleCntRep;
extern cI32Ctrl fraySlotId;
extern cEnumCtrl<eFrayEvent> frayEvent;
// The only signal of a FlexRay bus in the protocol table, and one that has to be an analog
// channel.
extern cEnumCtrl<eChanId> frayEventSrc;
extern cMntCtrl frayEventConfig;
extern cMntCtrl frayEventSetChg;
extern cEnumCtrl<eState> frayEventChg;
extern cI32Ctrl frayEventBssSlotHigh;
extern cMntCtrl frayAutoSet;
extern cMntCtrl frayCountReset;
// Transmit and receive are separate lines with a source each. One that is left empty isn't added
// to what the bus listens to.
extern cEnumCtrl<eChanId> uartTxSrc;
extern cEnumCtrl<eChanId> uartRxSrc;
extern cI32Ctrl uartDataLength;
extern cEnumCtrl<UartParity> uartParity;
extern cEnumCtrl<UartBitRateSelect> uartBitRate;
extern cEnumCtrl<UartPolarity> uartPolarity;
extern cEnumCtrl<eBitOrder> uartBitOrder;
extern cEnumCtrl<UartTrigger> uartTrig;
extern cEnumCtrl<QualifierType> uartDataQual;
extern cI32Ctrl uartData;
extern cI32Ctrl uartBurstCnt;
extern cF64Ctrl uartIdleTime;
extern cI32Ctrl uartFrameId;
extern cEnumCtrl<eBusBase> uartBase;
extern cI32Ctrl uartUserBitRate;
extern cEnumCtrl<eBusBase> uartTrigBase;
extern cMntCtrl uartCountReset;
// An I2S bus is made up of this clock, the word select and the data line, each with its own
// source.
extern cEnumCtrl<eChanId> i2sSclkSrc;
extern cEnumCtrl<eChanId> i2sWsSrc;
extern cEnumCtrl<eChanId> i2sSdataSrc;
extern cI32Ctrl i2sTxWordSize;
extern cI32Ctrl i2sRxWordSize;
extern cEnumCtrl<eI2sDataAlignment> i2sDataAlign;
extern cEnumCtrl<eI2sWsPolarity> i2sWsPolarity;
extern cEnumCtrl<eBusBase> i2sDecodeBase;
extern cEnumCtrl<eI2sAudioChan> i2sAudioChan;
extern cEnumCtrl<eI2sTrigger> i2sTrig;
extern cEnumCtrl<eBusBase> i2sTrigBase;
extern cStringCtrl i2sData;
extern cStringCtrl i2sRangeMin;
extern cStringCtrl i2sRangeMax;
extern cEnumCtrl<eI2sBitsDefine> i2sBitsDefine;
extern cI32Ctrl i2sTrigWordSize;
extern cEnumCtrl<eSlope> i2sSclkPolarity;
// The one source of a 1553 bus, compared with an upper and a lower level. It may be empty, and
// m1553AutoSet then does nothing.
extern cEnumCtrl<eChanId> m1553InputLow;
extern cEnumCtrl<eM1553Trigger> m1553Trigger;
extern cI32Ctrl m1553Rta;
extern cEnumCtrl<eBusBase> m1553Base;
extern cMntCtrl m1553AutoSet;
extern cStringCtrl m1553Data;
extern cEnumCtrl<eChanId> a429Src;
extern cEnumCtrl<eA429Speed> a429Speed;
extern cEnumCtrl<eA429SigType> a429SigType;
// From 10000 to 1000000 in steps of 100, adjusted again whenever a429Speed changes.
extern cI32Ctrl a429BitRate;
extern cEnumCtrl<eA429Trigger> a429Trigger;
extern cEnumCtrl<eBusBase> a429Base;
// Used by both trigger and decoding. It also limits a429SelToDef and a429DataBitSel, so these may
// change along with it.
extern cEnumCtrl<eA429Format> a429Format;
extern cI32Ctrl a429Label;
// Kept below a429LabelMax: to move both up, raise the maximum first.
extern cI32Ctrl a429LabelMin;
extern cI32Ctrl a429LabelMax;
extern cMntCtrl a429AutoSet;
extern cStringCtrl a429Data;
extern cStringCtrl a429Sdi;
extern cStringCtrl a429Ssm;
// This and the bit selections for data, SSM and SDI are shared by all buses and aren't recalled
// with a setup.
extern cEnumCtrl<eA429SelToDef> a429SelToDef;
extern cI32Ctrl a429DataBitSel;
extern cEnumCtrl<ePatternBit> a429DataBitValue;
extern cI32Ctrl a429SsmBitSel;
extern cEnumCtrl<ePatternBit> a429SsmBitValue;
extern cI32Ctrl a429SdiBitSel;
extern cEnumCtrl<ePatternBit> a429SdiBitValue;
extern cMntCtrl a429CountReset;
extern cMntCtrl serialConfig;
extern cMntCtrl serialConfigHw;
// From 0 to 7 in steps of 0.1. A division has 50 screen rows, so 2.5 lifts the bus by 125.
extern cF64Ctrl serialRowPosition;  // divisions above the place at the bottom of the grid
// Runs when decoding is switched or its mode changes, and starts a search for a free place for
// buses whose rows now reach higher than before. The place arrives later, with a record that can
// be read. A recall in between raises a counter, and the place found for the earlier setup is then
// dropped. No search starts during a recall or while digital channels are on.
extern cMntCtrl serialRowPlace;

}  // namespace orvista::ctrl
