#include "settings/areas/ui/ui_controls.h"

#include "settings/areas/search/search_controls.h"
#include "settings/areas/serial/serial_controls.h"
#include "settings/areas/trigger/trigger_controls.h"

namespace orvista::ctrl {

// clang-format off
cEnumCtrl<eStateBit> simplePatnBit({
    .group = Group::ui, .index = 13, .name = "simplePatnBit", .label = "Simple Pattern Bit",
    .initial = eStateBit::any, .attributes = notRecalled,
    .dependsOn = {&patnChan, &patnPattern, &patnQual},
});
cEnumCtrl<ePatternBit> seqP1Bit({
    .group = Group::ui, .index = 14, .name = "seqP1Bit", .label = "Sequence Pattern 1 Bit",
    .initial = ePatternBit::any, .attributes = notRecalled,
    .dependsOn = {&patnChan, &seqPattern1},
});
cEnumCtrl<ePatternBit> seqP2Bit({
    .group = Group::ui, .index = 15, .name = "seqP2Bit", .label = "Sequence Pattern 2 Bit",
    .initial = ePatternBit::any, .attributes = notRecalled,
    .dependsOn = {&patnChan, &seqPattern2},
});
cEnumCtrl<eEdgeBit> seqE1Bit({
    .group = Group::ui, .index = 16, .name = "seqE1Bit", .label = "Sequence Edge 1 Bit", .initial = eEdgeBit::none,
    .attributes = notRecalled,
    .dependsOn = {&patnChan, &seqE1Src},
});
cEnumCtrl<eEdgeBit> seqE2Bit({
    .group = Group::ui, .index = 17, .name = "seqE2Bit", .label = "Sequence Edge 2 Bit", .initial = eEdgeBit::none,
    .attributes = notRecalled,
    .dependsOn = {&patnChan, &seqE2Src},
});
cEnumCtrl<eSequenceTerm> seqTerm({
    .group = Group::ui, .index = 18, .name = "seqTerm", .label = "Sequence Term", .initial = eSequenceTerm::pattern1,
    .attributes = notRecalled,
    .dependsOn = {&seqFind, &seqTrigger, &seqReset},
});
cEnumCtrl<eSequenceState> seqState({
    .group = Group::ui, .index = 19, .name = "seqState", .label = "Sequence State", .initial = eSequenceState::find,
    .attributes = notRecalled,
});
cI32Ctrl serDataBitSel({
    .group = Group::ui, .index = 27, .name = "serDataBitSel", .label = "Serial Data Bit Select", .limits = {0, 7, 1},
    .attributes = notRecalled | noLimitMessage,
    .dependsOn = {&serialBusMuxIndex, &spiMosiDataLength, &spiMisoDataLength, &spiTrigger},
});
cEnumCtrl<ePatternBit> serDataBit({
    .group = Group::ui, .index = 28, .name = "serDataBit", .label = "Serial Data Bit", .initial = ePatternBit::any,
    .attributes = notRecalled,
    .dependsOn = {&serialBusMuxIndex, &spiTrigger, &spiData, &spiMisoData, &uartData, &serDataBitSel},
});
cMntCtrl setAllBits({
    .group = Group::ui, .index = 30, .name = "setAllBits", .label = "Set All Bits",
});
cI32Ctrl canIdBitSel({
    .group = Group::ui, .index = 38, .name = "canIdBitSel", .label = "CAN ID Bit Select", .limits = {0, 10, 1},
    .attributes = notRecalled | noLimitMessage,
    .dependsOn = {&serialBusMuxIndex, &canAddrLength},
});
cEnumCtrl<ePatternBit> canIdBitValue({
    .group = Group::ui, .index = 39, .name = "canIdBitValue", .label = "CAN ID Bit Value",
    .initial = ePatternBit::any, .attributes = notRecalled,
    .dependsOn = {&serialBusMuxIndex, &canAddr, &canAddrMode, &canAddrLength, &canIdBitSel},
});
cI32Ctrl canBitDataSel({
    .group = Group::ui, .index = 51, .name = "canBitDataSel", .label = "CAN Bit Data Select", .limits = {0, 31, 1},
    .attributes = notRecalled | noLimitMessage,
    .dependsOn = {&serialBusMuxIndex, &canDataBytes},
});
cEnumCtrl<ePatternBit> canBitDataValue({
    .group = Group::ui, .index = 52, .name = "canBitDataValue", .label = "CAN Bit Data Value",
    .initial = ePatternBit::any, .attributes = notRecalled,
    .dependsOn = {&serialBusMuxIndex, &canData, &canDataBytes, &canBitDataSel},
});
cI32Ctrl i2sBitDataSel({
    .group = Group::ui, .index = 54, .name = "i2sBitDataSel", .label = "I2S Bit Data Select", .limits = {0, 7, 1},
    .attributes = notRecalled | noLimitMessage,
    .dependsOn = {&serialBusMuxIndex, &i2sTrigWordSize},
});
cEnumCtrl<ePatternBit> i2sBitDataValue({
    .group = Group::ui, .index = 55, .name = "i2sBitDataValue", .label = "I2S Bit Data Value",
    .initial = ePatternBit::low, .attributes = notRecalled,
    .dependsOn = {&serialBusMuxIndex, &i2sTrig, &i2sTrigWordSize, &i2sData, &i2sBitsDefine, &i2sBitDataSel},
});
cI32Ctrl i2sBitRangeMinSel({
    .group = Group::ui, .index = 59, .name = "i2sBitRangeMinSel", .label = "I2S Bit Range Min Select",
    .limits = {0, 7, 1}, .attributes = notRecalled | noLimitMessage,
    .dependsOn = {&serialBusMuxIndex, &i2sTrigWordSize},
});
cEnumCtrl<ePatternBit> i2sBitRangeMinValue({
    .group = Group::ui, .index = 60, .name = "i2sBitRangeMinValue", .label = "I2S Bit Range Min Value",
    .initial = ePatternBit::low, .allowed = {ePatternBit::low, ePatternBit::high}, .attributes = notRecalled,
    .dependsOn = {&serialBusMuxIndex, &i2sRangeMin, &i2sTrigWordSize, &i2sBitRangeMinSel},
});
cI32Ctrl i2sBitRangeMaxSel({
    .group = Group::ui, .index = 61, .name = "i2sBitRangeMaxSel", .label = "I2S Bit Range Max Select",
    .limits = {0, 7, 1}, .attributes = notRecalled | noLimitMessage,
    .dependsOn = {&serialBusMuxIndex, &i2sTrigWordSize},
});
cEnumCtrl<ePatternBit> i2sBitRangeMaxValue({
    .group = Group::ui, .index = 62, .name = "i2sBitRangeMaxValue", .label = "I2S Bit Range Max Value",
    .initial = ePatternBit::low, .allowed = {ePatternBit::low, ePatternBit::high}, .attributes = notRecalled,
    .dependsOn = {&serialBusMuxIndex, &i2sRangeMax, &i2sTrigWordSize, &i2sBitRangeMaxSel},
});
cI32Ctrl linBitDataSel({
    .group = Group::ui, .index = 64, .name = "linBitDataSel", .label = "LIN Bit Data Select", .limits = {0, 31, 1},
    .attributes = notRecalled | noLimitMessage,
    .dependsOn = {&serialBusMuxIndex, &linDataBytes},
});
cEnumCtrl<ePatternBit> linBitDataValue({
    .group = Group::ui, .index = 65, .name = "linBitDataValue", .label = "LIN Bit Data Value",
    .initial = ePatternBit::any, .attributes = notRecalled,
    .dependsOn = {&serialBusMuxIndex, &linData, &linDataBytes, &linBitDataSel},
});
cI32Ctrl searchI2sBitDataSel({
    .group = Group::ui, .index = 79, .name = "searchI2sBitDataSel", .label = "Search I2S Bit Data Select",
    .limits = {0, 7, 1}, .attributes = notRecalled | noLimitMessage,
    .dependsOn = {&searchI2sTrigWordSize},
});
cEnumCtrl<ePatternBit> searchI2sBitDataValue({
    .group = Group::ui, .index = 80, .name = "searchI2sBitDataValue", .label = "Search I2S Bit Data Value",
    .initial = ePatternBit::low, .allowed = {ePatternBit::low, ePatternBit::high}, .attributes = notRecalled,
    .dependsOn = {&searchI2sMode, &searchI2sTrigWordSize, &searchI2sData, &searchI2sBitsDefine, &searchI2sBitDataSel},
});
cI32Ctrl searchI2sBitRangeMinSel({
    .group = Group::ui, .index = 81, .name = "searchI2sBitRangeMinSel", .label = "Search I2S Bit Range Min Select",
    .limits = {0, 7, 1}, .attributes = notRecalled | noLimitMessage,
    .dependsOn = {&searchI2sTrigWordSize},
});
cEnumCtrl<ePatternBit> searchI2sBitRangeMinValue({
    .group = Group::ui, .index = 82, .name = "searchI2sBitRangeMinValue", .label = "Search I2S Bit Range Min Value",
    .initial = ePatternBit::low, .allowed = {ePatternBit::low, ePatternBit::high}, .attributes = notRecalled,
    .dependsOn = {&searchI2sRangeMin, &searchI2sTrigWordSize, &searchI2sBitRangeMinSel},
});
cI32Ctrl searchI2sBitRangeMaxSel({
    .group = Group::ui, .index = 83, .name = "searchI2sBitRangeMaxSel", .label = "Search I2S Bit Range Max Select",
    .limits = {0, 7, 1}, .attributes = notRecalled | noLimitMessage,
    .dependsOn = {&searchI2sTrigWordSize},
});
cEnumCtrl<ePatternBit> searchI2sBitRangeMaxValue({
    .group = Group::ui, .index = 84, .name = "searchI2sBitRangeMaxValue", .label = "Search I2S Bit Range Max Value",
    .initial = ePatternBit::low, .allowed = {ePatternBit::low, ePatternBit::high}, .attributes = notRecalled,
    .dependsOn = {&searchI2sRangeMax, &searchI2sTrigWordSize, &searchI2sBitRangeMaxSel},
});
cI32Ctrl searchM1553BitDataSel({
    .group = Group::ui, .index = 85, .name = "searchM1553BitDataSel", .label = "Search M1553 Bit Data Select",
    .limits = {0, 10, 1}, .attributes = notRecalled | noLimitMessage,
});
cEnumCtrl<ePatternBit> searchM1553BitDataValue({
    .group = Group::ui, .index = 86, .name = "searchM1553BitDataValue", .label = "Search M1553 Bit Data Value",
    .initial = ePatternBit::low, .allowed = {ePatternBit::low, ePatternBit::high}, .attributes = notRecalled,
    .dependsOn = {&searchM1553BitDataSel, &searchM1553Data},
});
cI32Ctrl m1553BitDataSel({
    .group = Group::ui, .index = 89, .name = "m1553BitDataSel", .label = "M1553 Bit Data Select",
    .limits = {0, 10, 1}, .attributes = notRecalled | noLimitMessage,
});
cEnumCtrl<ePatternBit> m1553BitDataValue({
    .group = Group::ui, .index = 90, .name = "m1553BitDataValue", .label = "M1553 Bit Data Value",
    .initial = ePatternBit::any, .attributes = notRecalled,
    .dependsOn = {&serialBusMuxIndex, &m1553BitDataSel, &m1553Data},
});
// clang-format on

}  // namespace orvista::ctrl
