// State of the front panel: menu, entries, selectors.
#pragma once

#include "controls/controls.h"
#include "controls/enumerations/hex_val.h"
#include "controls/enumerations/pattern_bit.h"
#include "controls/enumerations/ref_signal_mode.h"
#include "controls/signal_sources.h"
#include "settings/ui/entry_selectors.h"
#include "settings/ui/generator_selectors.h"
#include "settings/ui/menu_ids.h"
#include "settings/ui/option_selectors.h"

namespace orvista::ctrl {

// These are declarations, and each definition must repeat the exact type. The order in which
// objects of different source files are constructed isn't fixed, so another file's static
// initialiser may take the address of a control, as dependsOn does, but must not read its value.
extern cEnumCtrl<eMenuId> menu;
// Few ids have names in eEntryInputDeviceId. Others are held as plain numbers cast to the type, so
// a switch over the names doesn't cover them.
extern cEnumCtrl<eEntryInputDeviceId> menuEntryIn;
extern cEnumCtrl<eChanId> labelChan;
extern cMntCtrl labelEnter;
extern cI32Ctrl predefLabel;
extern cMntCtrl predefEnter;
extern cStringCtrl newLabel;
extern cStringCtrl newFile;
extern cI32Ctrl outCharSelect;
extern cI32Ctrl inCharSelect;
extern cMntCtrl labelPosition;
extern cMntCtrl eraseLabel;
extern cMntCtrl defaultLabel;
extern cEnumCtrl<eStateBit> simplePatnBit;
extern cEnumCtrl<ePatternBit> seqP1Bit;
extern cEnumCtrl<ePatternBit> seqP2Bit;
extern cEnumCtrl<eSequenceTerm> seqTerm;
extern cMntCtrl toggleAllPod0;
extern cMntCtrl toggleAllPod1;
extern cEnumCtrl<eChanId> trigSrcSel;
extern cMntCtrl connectSoftkey;
// Three states, not a switch: waiting lies between off and shown, so a test for "not off" also
// takes in waiting.
extern cEnumCtrl<ScreenSaverState> screenSaverState;
extern cI32Ctrl serDataBitSel;
extern cEnumCtrl<ePatternBit> serDataBit;
// eSpiCfgId has no enumerators, so a value comes about by a cast from int and there is no name to
// compare with.
extern cEnumCtrl<eSpiCfgId> spiCfgSel;
extern cMntCtrl setAllBits;
extern cEnumCtrl<eSelToDef> selToDef;
extern cI32Ctrl canHexSel;
extern cEnumCtrl<eHexVal> canHexValue;
extern cI32Ctrl canHexDataSel;
extern cEnumCtrl<eHexVal> canHexDataValue;
extern cMntCtrl setAllHexVals;
extern cI32Ctrl canIdBitSel;
extern cEnumCtrl<ePatternBit> canIdBitValue;
extern cEnumCtrl<eChanId> selDigChan;
extern cEnumCtrl<eIpConfigCtrl> ipConfigCtrlSelect;
extern cEnumCtrl<eChanId> selDigBusChan;
extern cEnumCtrl<eChanId> selDigBus;
extern cMntCtrl toggleAllBusPod0;
extern cMntCtrl toggleAllBusPod1;
extern cEnumCtrl<eHexVal> busHexDataValue;
// Zero is g and one is f1, so the number can't serve as an index in label order.
extern cEnumCtrl<eFuncSel> funcSel;
extern cI32Ctrl canBitDataSel;
extern cEnumCtrl<ePatternBit> canBitDataValue;
extern cI32Ctrl i2sDataDecimal;
extern cI32Ctrl i2sBitDataSel;
extern cEnumCtrl<ePatternBit> i2sBitDataValue;
// As with spiCfgSel, the enum names no values and numbers have to be cast.
extern cEnumCtrl<eI2sCfgId> i2sCfgId;
extern cI32Ctrl i2sRangeMinDecimal;
extern cI32Ctrl i2sRangeMaxDecimal;
extern cI32Ctrl i2sBitRangeMinSel;
extern cEnumCtrl<ePatternBit> i2sBitRangeMinValue;
extern cI32Ctrl i2sBitRangeMaxSel;
extern cEnumCtrl<ePatternBit> i2sBitRangeMaxValue;
extern cEnumCtrl<eLinSelToDef> linSelToDef;
extern cI32Ctrl linBitDataSel;
extern cEnumCtrl<ePatternBit> linBitDataValue;
extern cI32Ctrl linHexDataSel;
extern cEnumCtrl<eHexVal> linHexDataValue;
// The numbers have a gap at 1, so code that steps through features should use the list in
// analyzeFeatureValues rather than count.
extern cEnumCtrl<eAnalyzeFeature> analyzeFeature;
extern cEnumCtrl<eChanId> analyzeTrigSrcSel;
extern cI32Ctrl searchCanAddrSel;
extern cEnumCtrl<eHexVal> searchCanAddrValue;
extern cI32Ctrl searchCanDataSel;
extern cEnumCtrl<eHexVal> searchCanDataValue;
extern cI32Ctrl searchLinDataSel;
extern cEnumCtrl<eHexVal> searchLinDataValue;
extern cI32Ctrl searchI2sDataDecimal;
extern cI32Ctrl searchI2sRangeMinDecimal;
extern cI32Ctrl searchI2sRangeMaxDecimal;
extern cI32Ctrl searchI2sBitDataSel;
extern cEnumCtrl<ePatternBit> searchI2sBitDataValue;
extern cI32Ctrl searchI2sBitRangeMinSel;
extern cEnumCtrl<ePatternBit> searchI2sBitRangeMinValue;
extern cI32Ctrl searchI2sBitRangeMaxSel;
extern cEnumCtrl<ePatternBit> searchI2sBitRangeMaxValue;
extern cI32Ctrl searchM1553BitDataSel;
extern cEnumCtrl<ePatternBit> searchM1553BitDataValue;
extern cI32Ctrl searchFrayDataSel;
extern cEnumCtrl<eHexVal> searchFrayDataValue;
extern cI32Ctrl searchSpiDigitSel;
extern cEnumCtrl<eHexVal> searchSpiDigitValue;
extern cI32Ctrl m1553BitDataSel;
extern cEnumCtrl<ePatternBit> m1553BitDataValue;
extern cEnumCtrl<eNetworkPrintCtrl> networkPrintCtrlSel;
extern cMntCtrl updateTrigModeNode;
extern cMntCtrl annotationNextChar;
extern cMntCtrl annotationPrevChar;
// Holds quantity and step size together: a test for frequency must accept both frequency and
// frequencyFine. The values themselves live in fgenFrequency and fgenPeriod.
extern cEnumCtrl<eFgenHorzParam> fgenHorzParam;
extern cEnumCtrl<eFgenVoltParam> fgenVoltParam;
extern cEnumCtrl<eFgenOffsetParam> fgenOffsetParam;
// On means the fine step, as in pulseWidthFineValues. This and the other eState selectors with
// such a list say how to adjust and hold no value.
extern cEnumCtrl<eState> fgenPulseWidthFine;
extern cEnumCtrl<eState> arbVoltVern;
extern cEnumCtrl<eState> arbPointVern;
// Unlike its neighbours it has no coarse and fine list in generator_selectors.h.
extern cEnumCtrl<eState> arbTransparent;
extern cEnumCtrl<eState> wgenModAmFreqVern;
extern cEnumCtrl<eState> wgenModFmFreqVern;
extern cEnumCtrl<eState> wgenModFmDevVern;
extern cEnumCtrl<eState> wgenModFskHopFreqVern;
extern cEnumCtrl<eState> wgenModFskRateVern;

}  // namespace orvista::ctrl
