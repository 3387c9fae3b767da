// Search and navigation.
#pragma once

#include "controls/controls.h"
#include "controls/enumerations/bus_base.h"
#include "controls/enumerations/navigate_mode.h"
#include "controls/enumerations/pattern_bit.h"
#include "controls/enumerations/qualifier_type.h"
#include "controls/enumerations/search_mode.h"
#include "controls/enumerations/serial_a429.h"
#include "controls/enumerations/serial_can_lin.h"
#include "controls/enumerations/serial_i2c_spi.h"
#include "controls/enumerations/serial_i2s.h"
#include "controls/enumerations/serial_m1553.h"
#include "controls/enumerations/serial_uart.h"
#include "controls/enumerations/slope.h"
#include "controls/enumerations/time_qual.h"
#include "controls/signal_sources.h"
#include "settings/ui/entry_selectors.h"

namespace orvista::ctrl {

// The switch ahead of searchMode: while it is off, off is the one mode allowed. It can't be on in
// XY time mode or while pwrState is set.
extern cEnumCtrl<eState> searchState;
extern cEnumCtrl<eSearchMode> searchMode;
// The four waveform kinds come together or not at all, by the platform profile; the serial kinds
// are counted off from serial1, one for each bus.
cSet<eSearchMode> KindsOfSearch();  // that this instrument has
// Setting this or searchCopyFromTrigger does nothing unless the matching CanSearchCopy function
// agrees, so a copy isn't started with a value that the other side refuses.
extern cMntCtrl searchCopyToTrigger;
extern cMntCtrl searchCopyFromTrigger;
extern cMntCtrl searchCopyUndo;
// Follows whether the undo still belongs to searchCopyUndo; its adjustment leaves one state
// allowed.
extern cEnumCtrl<eState> searchCopyUndoEnable;
extern cEnumCtrl<UartTrigger> searchUartMode;
extern cEnumCtrl<QualifierType> searchUartDataQual;
extern cI32Ctrl searchUartData;
// The upper limit shrinks as the words of the searched bus grow, because all words share 20
// hexadecimal digits.
extern cI32Ctrl searchSpiWordCnt;
extern cStringCtrl searchSpiBitData;
extern cEnumCtrl<eSearchSpiMode> searchSpiMode;
extern cEnumCtrl<SerialI2CTrigType> searchI2cMode;
extern cI32Ctrl searchI2cAddr;
extern cEnumCtrl<QualifierType> searchI2cDataQual;
extern cI32Ctrl searchI2cData;
extern cI32Ctrl searchI2cData2;
extern cEnumCtrl<CanTrigger> searchCanMode;
extern cEnumCtrl<eSelToDef> searchCanSelToDef;
extern cEnumCtrl<CanAddrMode> searchCanAddrMode;
// Not a free choice: pinned to 3 digits for 11-bit identifiers and 8 for 29-bit ones.
extern cI32Ctrl searchCanAddrLength;
// The lowest digit comes first, so the digit with fewer than four usable bits is at index 2 or 7.
extern cStringCtrl searchCanAddr;
extern cI32Ctrl searchCanDataLength;
extern cStringCtrl searchCanData;
extern cEnumCtrl<LinTrigger> searchLinMode;
extern cI32Ctrl searchLinFrameId;
extern cI32Ctrl searchLinDataLength;
extern cStringCtrl searchLinData;
extern cEnumCtrl<eI2sAudioChan> searchI2sAudioChan;
extern cEnumCtrl<eI2sTrigger> searchI2sMode;
extern cEnumCtrl<eBusBase> searchI2sBase;
extern cI32Ctrl searchI2sTrigWordSize;
extern cStringCtrl searchI2sData;
extern cStringCtrl searchI2sRangeMin;
extern cStringCtrl searchI2sRangeMax;
extern cEnumCtrl<eI2sBitsDefine> searchI2sBitsDefine;
extern cEnumCtrl<eM1553Trigger> searchM1553Mode;
extern cI32Ctrl searchM1553Rta;
extern cStringCtrl searchM1553Data;
extern cEnumCtrl<eSearchFrayMode> searchFrayMode;
extern cI32Ctrl searchFrayFrameId;
extern cI32Ctrl searchFrayCycNum;
extern cI32Ctrl searchFrayDataLength;
extern cStringCtrl searchFrayData;
extern cEnumCtrl<eChanId> searchWfmEdgeSrc;
extern cEnumCtrl<eSlope> searchWfmEdgeSlope;
extern cEnumCtrl<eChanId> searchWfmGlitchSrc;
extern cEnumCtrl<eSlope> searchWfmGlitchPolarity;
extern cEnumCtrl<eTimeQual> searchWfmGlitchMode;
// Each qualifier has its own width: greaterThan takes this one, lessThan the maximum, and inRange
// the separate pair below.
extern cF64Ctrl searchWfmGlitchMinWidth;
extern cF64Ctrl searchWfmGlitchMaxWidth;
extern cF64Ctrl searchWfmGlitchRangeMinWidth;
extern cF64Ctrl searchWfmGlitchRangeMaxWidth;
extern cEnumCtrl<eChanId> searchWfmEdgeTransSrc;
extern cEnumCtrl<eSlope> searchWfmEdgeTransSlope;
extern cEnumCtrl<eTimeQual> searchWfmEdgeTransQual;
// Serves as the bound for lessThan and greaterThan alike, as searchWfmRuntQualTime does for runts.
extern cF64Ctrl searchWfmEdgeTransQualTime;
extern cEnumCtrl<eChanId> searchWfmRuntSrc;
extern cEnumCtrl<eSlope> searchWfmRuntPolarity;
extern cEnumCtrl<eTimeQual> searchWfmRuntQual;
extern cF64Ctrl searchWfmRuntQualTime;
// On while a waveform search has a source or the lister shows the searched bus.
extern cEnumCtrl<eState> searchActive;
// Hands the present settings to both searches. The two update controls depend on it, so a changed
// setting leads to a new search.
extern cMntCtrl searchConfig;
extern cMntCtrl searchWfmUpdate;
extern cMntCtrl searchSerialUpdate;
extern cEnumCtrl<eNavigateMode> navigateMode;
extern cI32Ctrl navigateTimeDir;
extern cEnumCtrl<eState> navigateAutoZoom;
extern cEnumCtrl<eNavigateSegsMode> navigatePlayMode;
extern cI32Ctrl navigateSegsDir;
extern cI32Ctrl navigateSearchWfmEvents;
extern cEnumCtrl<eA429Trigger> searchA429Mode;
extern cI32Ctrl searchA429Label;
extern cStringCtrl searchA429Data;
extern cStringCtrl searchA429Sdi;
extern cStringCtrl searchA429Ssm;
extern cEnumCtrl<eA429SelToDef> searchA429SelToDef;
extern cI32Ctrl searchA429DataBitSel;
extern cEnumCtrl<ePatternBit> searchA429DataBitValue;
extern cI32Ctrl searchA429SsmBitSel;
extern cEnumCtrl<ePatternBit> searchA429SsmBitValue;
extern cI32Ctrl searchA429SdiBitSel;
extern cEnumCtrl<ePatternBit> searchA429SdiBitValue;

}  // namespace orvista::ctrl
