/*
 * Describes, as constant tables, which controls of the old setup format carry over and how each is
 * stored, named and reshaped. Small constexpr helpers build the rows: the plain ones set index,
 * name and stored kind, ForBuses and AsList then change the form of a finished row, and the rest
 * cover shapes such as joined lists or patterns with a mask. The tables gather these rows by
 * group, and oldGroups puts the groups in order, using the channel and function tables four times
 * each with different prefixes. Nothing is read or converted here; the rows are data fixed at
 * compile time.
 */
#include "old_controls.h"
#include "words.h"

// Each control of the old format that has a successor, or belongs to one that has. The others are skipped.

namespace orvista::converter {

namespace {

// A word is stored as one byte, and the table supplies the words for it. Only the address of the
// table is kept, so it must be an object with static storage: the rows are constexpr, and the
// address of a temporary would not compile there.
constexpr tOldControl Word(int index, const char* name, const tWords& words) {
    // The braces fill the fields by position: index, name, stored kind, form, words, then for some
    // rows the list flag and the index of another list. A field inserted in the middle of
    // tOldControl would shift the values in the helpers that return such a list.
    return {index, name, eStored::byte, eForm::value, &words};
}
// Numbers carry no word table. The width belongs to the old setup and cannot be told from the
// name: tvLine is an int16, while nthEdgeEdgeNum is an int32.
constexpr tOldControl I16(int index, const char* name) {
    return {index, name, eStored::int16, eForm::value};
}
constexpr tOldControl I32(int index, const char* name) {
    return {index, name, eStored::int32, eForm::value};
}
// Keeps the top bit as part of the number. Taken as int32, 2147483648 would come out as
// -2147483648. The ip rows of the interfaces and the two source counts of the next measurement use
// this.
constexpr tOldControl U32(int index, const char* name) {
    return {index, name, eStored::uint32, eForm::value};
}
// Some counts are reals in the old setup too, such as maskTestRunUntilNumTests, so do not switch a
// row to an integer because its name sounds like one.
constexpr tOldControl F64(int index, const char* name) {
    return {index, name, eStored::real, eForm::value};
}
constexpr tOldControl Text(int index, const char* name) {
    return {index, name, eStored::text, eForm::value};
}

// One value then, one for each of the four buses today.
constexpr tOldControl ForBuses(tOldControl control) {
    // Only the form changes, and only in the copy passed by value; index, name, stored kind and
    // words stay. BusWord(75, "spiFrame", spiFrame) thus ends as index 75, byte, busValue, with
    // its words. A form set before is overwritten, so pass a plain value row and not one from
    // Special.
    control.form = eForm::busValue;
    return control;
}
constexpr tOldControl BusWord(int index, const char* name, const tWords& words) {
    return ForBuses(Word(index, name, words));
}
constexpr tOldControl BusI16(int index, const char* name) {
    return ForBuses(I16(index, name));
}
constexpr tOldControl BusI32(int index, const char* name) {
    return ForBuses(I32(index, name));
}
constexpr tOldControl BusF64(int index, const char* name) {
    return ForBuses(F64(index, name));
}
constexpr tOldControl BusText(int index, const char* name) {
    return ForBuses(Text(index, name));
}

// A list then and today.
constexpr tOldControl AsList(tOldControl control) {
    // The flag says that the old setup holds several values, the form says what becomes of them.
    // Both are needed, because the flag is also true for joinedLists, for oneEach and for the
    // halves made by HalfList.
    control.form = eForm::list;
    control.isList = true;
    return control;
}
// One word table serves the whole list; it cannot differ from element to element.
constexpr tOldControl WordList(int index, const char* name, const tWords& words) {
    return AsList(Word(index, name, words));
}
constexpr tOldControl I16List(int index, const char* name) {
    return AsList(I16(index, name));
}
constexpr tOldControl F64List(int index, const char* name) {
    return AsList(F64(index, name));
}

// For forms that need treatment of their own. The parameters stand in the order of the fields.
// Patterns leave words null, while the modes, the edge source and the pattern qualifier pass a
// table in addition to their form.
constexpr tOldControl Special(int index, const char* name, eStored stored, eForm form, const tWords* words = nullptr) {
    return {index, name, stored, form, words};
}
// Two lists that are one today.
constexpr tOldControl Joined(int index, const char* name, eStored stored, int other, const tWords* words = nullptr) {
    // The other index names the second list, in the same table. It is the last field but comes
    // before words in the parameters, since only trailing parameters can have a default. Joined(6,
    // "digitalBitState", eStored::byte, 14, &offOn) gives index 6, byte, joinedLists, the offOn
    // words, true and 14. The second list has a HalfList row of its own with the same stored kind.
    return {index, name, stored, eForm::joinedLists, words, true, other};
}
// One list whose values are controls of their own today.
constexpr tOldControl OneEach(int index, const char* name, eStored stored, const tWords* words = nullptr) {
    // The flag is the same as for AsList, but the elements part ways instead of staying together
    // as one list. No other index is set, as there is a single source.
    return {index, name, stored, eForm::oneEach, words, true};
}
// What another control's successor is made of, too.
constexpr tOldControl Half(int index, eStored stored) {
    // The row tells how the value is stored, but not which control it belongs to; unlike in a
    // Joined row, that link is not in the table. Keep a mask in step with its pattern: canData at
    // 96 and its half at 97 are both widePattern, while canAddr at 93 and its half at 94 are both
    // pattern.
    return {index, "", stored, eForm::partOfAnother};
}
constexpr tOldControl HalfList(int index, eStored stored) {
    // The null fills the words field so that true lands in isList, the field after it. The words
    // stand with the Joined row alone: index 14 has none, index 6 brings offOn.
    return {index, "", stored, eForm::partOfAnother, nullptr, true};
}

// Rows stand in ascending order of index, here and in the tables below, and gaps are controls left
// out, such as 10 and 13. Shared words like offOn serve rows in many tables, so a change to them
// reaches far beyond one group. quickActionMode is here at 24 and again in files at 46, with the
// same words.
constexpr tOldControl preferences[] = {
    Word(2, "screenSaverSelect", screenSaverSelect),
    I16(3, "screenSaverTimeout"),
    Word(4, "probeSenseOverride", offOn),
    Word(5, "delayedMainView", delayedMainView),
    Word(6, "autoscaleEnable", offOn),
    Word(7, "autoscaleMode", autoscaleMode),
    Word(8, "autoscaleChan", autoscaleChan),
    Word(9, "autoscaleTrig", offOn),
    Text(11, "screenSaverText"),
    Word(12, "digActivityLoc", digActivityLoc),
    Word(14, "expandMode", expandMode),
    Word(17, "wfmAntialiasing", offOn),
    Word(18, "autoscaleAcq", autoscaleAcq),
    Word(19, "fiftyOhmImpedLock", offOn),
    Word(20, "lanLedDisplayMode", lanLedDisplayMode),
    Word(21, "displayMeasStats", offOn),
    Word(22, "transparentReadout", offOn),
    Word(23, "remoteLang", remoteLang),
    Word(24, "quickActionMode", quickActions),
    Word(25, "muxKnobMode", muxKnobMode),
    Word(26, "deepAnalysisMode", offOn),
    Word(27, "measWindow", measWindow),
};

// timeMode is the one row that is not a plain value; it has a form of its own and words as well.
// Scale and range are separate rows, 2 and 9 for main, 5 and 10 for dlyd, and neither is worked
// out from the other here.
constexpr tOldControl timeBase[] = {
    Special(0, "timeMode", eStored::byte, eForm::timeMode, &timeMode),
    Word(1, "timeRef", timeRef),
    F64(2, "mainScale"),
    F64(3, "mainDelay"),
    F64(5, "dlydScale"),
    F64(6, "dlydDelay"),
    Word(8, "timeVernier", offOn),
    F64(9, "mainRange"),
    F64(10, "dlydRange"),
    Word(11, "runMode", runMode),
    Word(15, "segmentedState", offOn),
    Word(16, "zoomMode", offOn),
};

// Controls of the serial buses use the Bus helpers or busPattern and so become one per bus; the
// usb and chanExt rows stay single. A pattern takes more than one row: canAddr at 93 has its half
// at 94, and the pattern at 27 has its mask at 28 and its edge at 29. patnPattern occurs twice, as
// edgePattern at 27 and as timedPattern at 33, so the index identifies a row and the name does
// not. Words are shared across buses, as canSignals is by canSignal and linSignal.
constexpr tOldControl trigger[] = {
    Special(0, "trigMode", eStored::byte, eForm::trigMode, &trigModes),
    Word(1, "trigSweepMode", trigSweepMode),
    F64(2, "trigHoldoff"),
    Word(3, "trigHfRej", offOn),
    Word(4, "trigNRej", offOn),
    Word(5, "trigCoup", coupling),
    F64(6, "chanExtTrigLevel"),
    Special(8, "edgeSrc", eStored::byte, eForm::edgeSource, &sources),
    Word(9, "edgeSlope", slopes),
    Word(11, "glitchPolarity", glitchPolarity),
    Word(12, "glitchMode", glitchMode),
    F64(13, "glitchMinWidth"),
    F64(14, "glitchMaxWidth"),
    F64(15, "glitchRangeMinWidth"),
    F64(16, "glitchRangeMaxWidth"),
    Word(20, "tvMode", tvMode),
    Word(21, "tvPolarity", tvPolarity),
    Word(22, "tvStd", tvStd),
    I16(23, "tvLine"),
    Special(27, "patnPattern", eStored::pattern, eForm::edgePattern),
    Half(28, eStored::pattern),  // its mask
    Half(29, eStored::byte),     // the position of its edge
    Half(30, eStored::byte),
    Special(32, "patnQual", eStored::byte, eForm::patternQualifier, &patnQual),
    Special(33, "patnPattern", eStored::pattern, eForm::timedPattern),
    Half(34, eStored::pattern),
    Special(36, "seqPattern1", eStored::pattern, eForm::pattern),
    Half(37, eStored::pattern),
    Special(38, "seqPattern2", eStored::pattern, eForm::pattern),
    Half(39, eStored::pattern),
    Word(40, "seqE1Src", sources),
    Word(41, "seqE1Slope", slopes),
    Word(42, "seqE2Src", sources),
    Word(43, "seqE2Slope", slopes),
    Word(44, "seqFind", seqFind),
    Word(45, "seqTrigger", seqTrigger),
    Word(46, "seqReset", seqReset),
    I16(47, "seqEventCount"),
    F64(48, "seqTimeout"),
    BusWord(60, "i2cClkSrc", sources),
    BusWord(61, "i2cDataSrc", sources),
    BusWord(62, "i2cTrig", i2cTrig),
    BusI32(63, "i2cAddr"),
    BusI32(64, "i2cData"),
    F64(68, "chanExtProbeAtten"),
    Word(70, "chanExtUnits", units),
    Word(73, "chanExtProtect", offOn),
    Word(74, "chanExtCoupling", coupling),
    BusWord(75, "spiFrame", spiFrame),
    BusWord(76, "spiFrameSrc", sources),
    BusWord(77, "spiClkPolarity", slopes),
    BusF64(78, "spiTimeout"),
    BusI16(79, "spiMosiDataLength"),
    Special(80, "spiData", eStored::pattern, eForm::busPattern),
    Half(81, eStored::pattern),
    Word(82, "usbBitRate", bitRates),
    BusWord(83, "canSignal", canSignals),
    BusWord(84, "canTrig", canTrig),
    Word(85, "usbTrig", usbTrig),
    BusWord(86, "i2cDataQual", compare),
    BusWord(87, "canAddrMode", canAddrMode),
    BusWord(91, "canSampleLocation", samplePoints),
    BusI16(92, "canAddrLength"),
    Special(93, "canAddr", eStored::pattern, eForm::busPattern),
    Half(94, eStored::pattern),
    BusI16(95, "canDataBytes"),
    Special(96, "canData", eStored::widePattern, eForm::busPattern),
    Half(97, eStored::widePattern),
    BusWord(98, "canBitRate", bitRates),
    BusWord(99, "linTrig", linTrig),
    Word(100, "chanExtProbeHead", probeHeads),
    F64(105, "chanExtRange"),
    F64(106, "trigHoldoffTvField"),
    BusWord(108, "linBitRate", bitRates),
    BusWord(109, "linSignal", canSignals),
    BusI32(110, "i2cData2"),
    Word(111, "nthEdgeSlope", slopes),
    F64(112, "nthEdgeIdleTime"),
    I32(113, "nthEdgeEdgeNum"),
    BusWord(115, "spiClkSrc", sources),
    BusWord(116, "spiMosiSrc", sources),
    BusWord(117, "canSrc", sources),
    BusWord(118, "linSrc", sources),
    Word(119, "usbDpSrc", sources),
    Word(120, "usbDnSrc", sources),
    BusI32(121, "linFrameId"),
    BusWord(122, "linStandard", linStandard),
    BusWord(123, "linSyncBreak", linSyncBreak),
    BusWord(124, "linSampleLocation", samplePoints),
    BusWord(125, "frayTrig", frayTrig),
    BusWord(126, "frayError", frayError),
    BusWord(127, "frayBitRate", bitRates),
    BusWord(128, "frayChan", frayChan),
    BusWord(129, "frayFrameType", frayFrameType),
    BusI32(130, "frayCycleCntBase"),
    BusI32(131, "frayCycleCntRep"),
    BusI32(132, "fraySlotId"),
    BusWord(141, "uartTxSrc", sources),
    BusWord(142, "uartRxSrc", sources),
    BusI32(143, "uartDataLength"),
    BusWord(144, "uartParity", uartParity),
    BusWord(145, "uartBitRate", uartBitRate),
    BusWord(146, "uartPolarity", uartPolarity),
    BusWord(147, "uartBitOrder", bitOrders),
    BusWord(148, "uartTrig", uartTrig),
    BusWord(149, "uartDataQual", compare),
    BusI32(150, "uartData"),
    BusI32(151, "uartBurstCnt"),
    BusF64(152, "uartIdleTime"),
    BusI32(153, "uartFrameId"),
    BusWord(154, "uartBase", bases),
    BusI32(156, "canUserBitRate"),
    BusI32(157, "linUserBitRate"),
    BusI32(158, "uartUserBitRate"),
    BusWord(159, "uartTrigBase", bases),
    BusWord(160, "frayEvent", frayEvent),
    BusWord(161, "frayEventSrc", sources),
    Word(163, "chanExtUnits", units),
    BusWord(165, "i2sSclkSrc", sources),
    BusWord(166, "i2sWsSrc", sources),
    BusWord(167, "i2sSdataSrc", sources),
    BusI16(168, "i2sTxWordSize"),
    BusI16(169, "i2sRxWordSize"),
    BusWord(170, "i2sDataAlign", i2sDataAlign),
    BusWord(171, "i2sWsPolarity", i2sWsPolarity),
    BusWord(172, "i2sDecodeBase", bases),
    BusWord(173, "i2sAudioChan", audioChannels),
    BusWord(174, "i2sTrig", i2sTrig),
    BusWord(175, "i2sTrigBase", bases),
    BusWord(176, "frayEventChg", offOn),
    BusText(177, "i2sData"),
    BusText(178, "i2sRangeMin"),
    BusText(179, "i2sRangeMax"),
    BusWord(180, "i2sBitsDefine", i2sQualifiers),
    BusI16(181, "i2sTrigWordSize"),
    BusWord(182, "frayEventBssEnable", offOn),
    BusI32(183, "frayEventBssSlotHigh"),
    BusI32(184, "frayEventBssSlotLow"),
    BusWord(185, "i2sSclkPolarity", slopes),
    BusI16(186, "linDataBytes"),
    BusText(187, "linData"),
    BusWord(188, "spiBitOrder", bitOrders),
    BusWord(190, "m1553InputHigh", sources),
    BusWord(191, "m1553InputLow", sources),
    BusWord(192, "m1553Trigger", m1553Trigger),
    BusI32(193, "m1553Rta"),
    BusWord(194, "m1553Base", bases),
    BusText(196, "m1553Data"),
};

// The names are only endings. oldGroups uses this table four times, with chan1 to chan4 as
// prefixes, so a row added or changed here takes effect in four groups, and index 8 is Range in
// each of them. Keep channel numbers out of the names.
constexpr tOldControl channel[] = {
    Word(0, "On", offOn),
    F64(2, "ProbeAtten"),
    Word(3, "ProbeHead", probeHeads),
    Word(5, "Units", units),
    Word(6, "Protect", offOn),
    Word(7, "Vernier", offOn),
    F64(8, "Range"),
    F64(9, "Scale"),
    F64(10, "Offset"),
    F64(11, "Position"),
    Word(12, "BwLimit", offOn),
    Word(13, "Coupling", coupling),
    Word(14, "Impedance", impedances),
    Word(16, "Invert", offOn),
    F64(18, "TrigLevel"),
    Word(19, "TrigHfRej", offOn),
    Word(20, "TrigNRej", offOn),
    Word(21, "TrigCoup", coupling),
    Text(25, "Label"),
    F64(26, "Skew"),
    Word(29, "ProbeDiffMode", probeModes),
    F64(30, "TekOffset"),
    Word(31, "ProbeAttenUnits", units),
    F64(32, "ProbeAttenDecibel"),
};

// Lists 6 and 14 become one, as do 7 and 15, 32 and 33, 34 and 35. Without its HalfList row, the
// second index of a Joined row would point at an index that the table does not describe. Lists 31
// and 38 go the other way and are split into single controls, while digitalBitPosition stays a
// list. Both pods take their logic family from the same words.
constexpr tOldControl digital[] = {
    Word(4, "digitalPod0State", offOn),
    Joined(6, "digitalBitState", eStored::byte, 14, &offOn),
    Joined(7, "digitalBitLabel", eStored::text, 15),
    Word(8, "digitalPod0LogicFamily", digitalPod0LogicFamily),
    F64(10, "digitalPod0UserLevel"),
    F64(11, "digitalPod0Level"),
    Word(12, "digitalPod1State", offOn),
    HalfList(14, eStored::byte),
    HalfList(15, eStored::text),
    Word(16, "digitalPod1LogicFamily", digitalPod0LogicFamily),
    F64(18, "digitalPod1UserLevel"),
    F64(19, "digitalPod1Level"),
    Word(20, "digitalChanSelect", sources),
    I16(23, "digitalSelectByOrder"),
    Word(24, "digitalTraceSize", digitalTraceSize),
    I16List(27, "digitalBitPosition"),
    Word(30, "digitalBusSelect", digitalBusSelect),
    OneEach(31, "digitalBus1State", eStored::byte, &offOn),
    Joined(32, "digitalBus1BitState", eStored::byte, 33, &offOn),
    HalfList(33, eStored::byte),
    Joined(34, "digitalBus2BitState", eStored::byte, 35, &offOn),
    HalfList(35, eStored::byte),
    Word(36, "digitalBus1Base", bases),
    Word(37, "digitalBus2Base", bases),
    OneEach(38, "digitalBus1Label", eStored::text),
};

// Used four times like the channel table, with func1 to func4 as prefixes. Src1 and Src2 share the
// sources words with the trigger, measurement and marker rows, so a source is called the same in
// all of them.
constexpr tOldControl function[] = {
    Word(0, "On", offOn),
    Word(1, "Op", functionOps),
    Word(2, "Src1", sources),
    Word(3, "Src2", sources),
    F64(4, "Scale"),
    F64(5, "Offset"),
    Word(7, "FftWindow", fftWindows),
    F64(8, "FftSpan"),
    F64(9, "FftCenter"),
    Text(12, "Label"),
    F64(13, "Range"),
    Word(14, "LockFreq", offOn),
    Word(16, "Vernier", offOn),
};

// The indices of the four measurements follow no single step, so they are written out. Src1 is at
// 4, 9 and 14 for the first three, but the next step of five would hit 19, which is
// immedMeasResult; the fourth is at 41. The slopes came in a block of their own, from 46 in steps
// of four. The thresholds are lists and stay lists, one for each bound and unit.
constexpr tOldControl measurements[] = {
    Word(0, "measMode", measMode),
    Word(1, "nextMeasSrc1", sources),
    Word(2, "nextMeasSrc2", sources),
    Word(3, "nextMeasAlg", measAlgorithms),
    Word(4, "meas1Src1", sources),
    Word(5, "meas1Src2", sources),
    Word(6, "meas1Alg", measAlgorithms),
    Word(9, "meas2Src1", sources),
    Word(10, "meas2Src2", sources),
    Word(11, "meas2Alg", measAlgorithms),
    Word(14, "meas3Src1", sources),
    Word(15, "meas3Src2", sources),
    Word(16, "meas3Alg", measAlgorithms),
    F64(19, "immedMeasResult"),
    Word(20, "immedMeasStatus", immedMeasStatus),
    Word(23, "showMeas", offOn),
    WordList(24, "measDefThresholdType", measDefThresholdType),
    Word(25, "nextMeasSrc1Slope", slopes),
    Word(26, "nextMeasSrc2Slope", slopes),
    U32(27, "nextMeasSrc1Count"),
    U32(28, "nextMeasSrc2Count"),
    Word(31, "measDefThresholdSrc", sources),
    F64List(32, "measDefThresholdAbsoluteBot"),
    F64List(33, "measDefThresholdAbsoluteTop"),
    F64List(35, "measDefThresholdAbsoluteMid"),
    F64List(36, "measDefThresholdPercentBot"),
    F64List(37, "measDefThresholdPercentTop"),
    F64List(39, "measDefThresholdPercentMid"),
    Word(41, "meas4Src1", sources),
    Word(42, "meas4Src2", sources),
    Word(43, "meas4Alg", measAlgorithms),
    Word(46, "meas1Src1Slope", slopes),
    Word(47, "meas1Src2Slope", slopes),
    Word(50, "meas2Src1Slope", slopes),
    Word(51, "meas2Src2Slope", slopes),
    Word(54, "meas3Src1Slope", slopes),
    Word(55, "meas3Src2Slope", slopes),
    Word(58, "meas4Src1Slope", slopes),
    Word(59, "meas4Src2Slope", slopes),
};

// deltaX, deltaY and markerFreq are rows of their own and not worked out from the marker positions
// here, so they can only be as current as the old setup itself.
constexpr tOldControl markers[] = {
    Word(0, "markerMode", markerMode),
    Word(1, "marker1Src", sources),
    Word(2, "marker2Src", sources),
    Word(3, "marker1XOn", offOn),
    Word(4, "marker2XOn", offOn),
    F64(5, "marker1X"),
    F64(6, "marker2X"),
    Word(7, "marker1YOn", offOn),
    Word(8, "marker2YOn", offOn),
    F64(9, "marker1Y"),
    F64(10, "marker2Y"),
    F64(11, "deltaY"),
    F64(12, "deltaX"),
    F64(13, "markerFreq"),
    F64(24, "markerDualX"),
    F64(25, "markerDualY"),
    Word(27, "marker1DigSrc", sources),
    Word(28, "markerSelect", markerSelect),
};

// Modes and qualifiers use the word tables of the trigger, such as uartTrig, i2cTrig and compare,
// so a word changed for one changes for the other; searchFrayMode has its own. The rows are single
// values, not one per bus. Addresses and data that the trigger keeps as a pattern with a mask are
// text here, as canAddr and searchCanAddr show.
constexpr tOldControl searches[] = {
    Word(0, "searchState", offOn),
    Word(1, "searchMode", searchMode),
    Word(2, "searchUartMode", uartTrig),
    Word(3, "searchUartDataQual", compare),
    I32(4, "searchUartData"),
    I32(5, "searchSpiWordCnt"),
    Text(6, "searchSpiBitData"),
    Word(7, "searchI2cMode", i2cTrig),
    I32(8, "searchI2cAddr"),
    Word(9, "searchI2cDataQual", compare),
    I32(10, "searchI2cData"),
    I32(11, "searchI2cData2"),
    Word(12, "searchCanMode", canTrig),
    Word(13, "searchCanSelToDef", canSelections),
    Word(14, "searchCanAddrMode", canAddrMode),
    I16(15, "searchCanAddrLength"),
    Text(16, "searchCanAddr"),
    I16(17, "searchCanDataLength"),
    Text(18, "searchCanData"),
    Word(19, "searchLinMode", linTrig),
    I32(20, "searchLinFrameId"),
    I16(21, "searchLinDataLength"),
    Text(22, "searchLinData"),
    Word(23, "searchI2sAudioChan", audioChannels),
    Word(24, "searchI2sMode", i2sTrig),
    Word(25, "searchI2sBase", bases),
    Text(26, "searchI2sData"),
    Text(27, "searchI2sRangeMin"),
    Text(28, "searchI2sRangeMax"),
    Word(30, "searchM1553Mode", m1553Trigger),
    I32(31, "searchM1553Rta"),
    Text(32, "searchM1553Data"),
    Word(33, "searchFrayMode", searchFrayMode),
    I32(34, "searchFrayFrameId"),
    I32(35, "searchFrayCycNum"),
    I16(36, "searchFrayDataLength"),
    Text(37, "searchFrayData"),
    Word(38, "searchActive", offOn),
    Word(40, "navigateMode", navigateMode),
    I32(41, "navigateTimeDir"),
    Word(42, "navigateAutoZoom", offOn),
    Word(43, "navigatePlayMode", navigatePlayMode),
    I32(44, "navigateSegsDir"),
};

// A single row is enough for a group to be listed. Index 0 is an ordinary index, not a sign of an
// unset row.
constexpr tOldControl calibration[] = {
    Word(0, "calProtect", offOn),
};

// The half at 19 comes before the row it belongs to, serialDecodeMode at 20, whereas in the
// trigger table the halves follow. Code that walks the rows must not count on either order.
// serialDecodeMode shares the trigModes words with trigMode but has a different form. The rows at
// 21 to 23 become one per bus, as in the trigger table.
constexpr tOldControl acquisition[] = {
    Word(0, "acqMode", acqModes),
    I32(1, "avgCount"),
    Word(2, "dither", offOn),
    Word(4, "realtime", offOn),
    F64(5, "measSampleRate"),
    Word(6, "autoSampleRate", offOn),
    I32(7, "acqPoints"),
    Word(8, "autoPoints", offOn),
    I16(12, "acqComplete"),
    F64(13, "acqSampleRate"),
    F64(14, "dataSampleRate"),
    I32(15, "wavePoints"),
    Word(16, "acqRefSignalMode", refSignalModes),
    Half(19, eStored::byte),  // the state of the decoder
    Special(20, "serialDecodeMode", eStored::byte, eForm::decodeMode, &trigModes),
    BusI32(21, "serialDecodeWordSize"),
    BusWord(22, "i2cDecodeAddrMode", i2cDecodeAddrMode),
    BusWord(23, "linParityState", offOn),
    I32(27, "wantedSegments"),
    I32(28, "indexSegment"),
    I32(29, "acqSegments"),
    F64(30, "indexedTimeTag"),
    F64(31, "digitalSampleRate"),
    I32(32, "digitalAcqPoints"),
    Word(34, "analyzeSegmentsState", offOn),
};

// The indices jump from 4 to 11 and from 11 to 26. A new row takes the index its control has in
// the old setup, not the next free number.
constexpr tOldControl display[] = {
    Word(0, "gratType", gratType),
    I32(1, "gratInten"),
    Word(2, "persistMode", persistMode),
    Word(3, "vectors", offOn),
    I32(4, "traceInten"),
    Word(11, "labels", offOn),
    Word(26, "freezeWfmDispState", offOn),
    Word(28, "listerDisplay", offOn),
    Word(32, "listerLockToTime", offOn),
    Word(33, "listerTimeFormat", listerTimeFormat),
};

// ip, subnetMask, gatewayIp and dns1Ip are each one unsigned 32-bit number, while ipFieldSelect
// and ipFieldValue are small int16 values beside them. Listed as I32, an ip with its top bit set
// would turn negative.
constexpr tOldControl interfaces[] = {
    Word(1, "dhcpState", offOn),
    I16(2, "instGpibAddr"),
    Word(3, "ipSelect", ipSelect),
    I16(4, "ipFieldSelect"),
    I16(5, "ipFieldValue"),
    U32(6, "ip"),
    U32(7, "subnetMask"),
    U32(8, "gatewayIp"),
    U32(9, "dns1Ip"),
    Word(11, "configIoSelect", ioPorts),
    Text(12, "hostName"),
    Text(13, "domainName"),
    Word(14, "domainAttrSelect", domainAttrSelect),
    Word(15, "autoIpState", offOn),
    Word(16, "netBiosState", offOn),
    I16(17, "lanDevSettingsId"),
    Word(18, "tcpKeepAlive", offOn),
    I32(19, "tcpKeepAliveTime"),
    Word(21, "lanStatus", lanStatus),
    Word(22, "lanIdentify", offOn),
    Text(23, "lanUserName"),  // the password behind it stands in no setup any more
    Text(25, "webDescription"),
    Word(26, "lanManualState", offOn),
    Word(27, "dynDnsState", offOn),
};

// This group follows the empty row in oldGroups and so sits at position 20, not 19.
constexpr tOldControl diagnostics[] = {
    Word(0, "diagModeSelect", diagModeSelect),
    Word(2, "diagTestSelect", diagTestSelect),
};

// The limits for time, number of tests and sigma are separate rows, all of them reals, and
// maskTestRunUntil at 3 holds a word. Each is listed whatever that word is, so the table itself
// drops no limit that is not in use.
constexpr tOldControl maskTests[] = {
    Word(1, "maskTestState", offOn),
    Word(2, "maskTestShowStats", offOn),
    Word(3, "maskTestRunUntil", maskTestRunUntil),
    F64(4, "maskTestRunUntilTime"),
    F64(5, "maskTestRunUntilNumTests"),
    F64(6, "maskTestRunUntilSigma"),
    Word(7, "maskTestStopOnError", offOn),
    Word(8, "maskTestPrintOnError", offOn),
    Word(9, "maskTestSaveOnError", offOn),
    Word(10, "maskTestSrc", sources),
    Word(11, "maskTestSrcLock", offOn),
    Word(12, "maskTestScalingEnable", offOn),
    Word(13, "maskTestBindY", offOn),
    F64(14, "maskTestY1"),
    F64(15, "maskTestY2"),
    F64(17, "maskTestX"),
    F64(18, "maskTestDeltaY"),
    F64(19, "maskTestDeltaX"),
    Word(20, "maskTestAutoUnits", maskTestAutoUnits),
    F64(21, "maskTestAutoVertDiv"),
    F64(22, "maskTestAutoHorzDiv"),
    F64(23, "maskTestAutoVertVolt"),
    F64(24, "maskTestAutoHorzTime"),
    Word(33, "maskTestMeasOnError", offOn),
};

// The date and time are six rows, 25 to 30. The month is a word, stored as a byte, while the other
// five are int16, so the six cannot be read alike. Printing and saving have rows of their own but
// share the palettes and areas words.
constexpr tOldControl files[] = {
    Word(2, "selectRecallType", selectRecallType),
    Word(4, "printInvertGrat", offOn),
    I32(8, "saveRecallSelectFile"),
    I32(9, "fileExplorerSelectFile"),
    Word(16, "printDriver", printDriver),
    Word(20, "saveFactors", offOn),
    Word(21, "printPalette", palettes),
    Word(22, "printFormFeed", offOn),
    I32(23, "dataLength"),
    I16(25, "second"),
    I16(26, "minute"),
    I16(27, "hour"),
    I16(28, "day"),
    Word(29, "month", month),
    I16(30, "year"),
    Text(33, "saveRecallPath"),
    Text(34, "fileExplorerPath"),
    Word(36, "printDriverType", printDriverType),
    Word(38, "usingBattery", offOn),
    Word(39, "saveFormat", saveFormat),
    Word(40, "autoIncrement", offOn),
    Word(41, "savePalette", palettes),
    Word(42, "saveFactors", offOn),
    Word(43, "saveInvertGrat", offOn),
    Word(44, "saveArea", areas),
    Word(45, "printArea", areas),
    Word(46, "quickActionMode", quickActions),
    Word(47, "kivFormat", kivFormat),
    Word(48, "printLandscape", offOn),
    Word(49, "saveSegmentMode", saveSegmentMode),
    Word(51, "analyzeLed", offOn),
};

// selectMsgMeaning is a bare int32 without words, unlike the two selections before it.
constexpr tOldControl language[] = {
    Word(4, "selectLang", selectLang),
    Word(5, "selectMsgTest", selectMsgTest),
    I32(7, "selectMsgMeaning"),
};

// Many rows come in pairs, an int16 Sel row and then a Value row with hexDigits or bitValues, as
// at 78 and 79. The pairing is not fixed: 55 and 56 are both Sel rows and share the one value row
// at 57. The table records no link between the rows of a pair, so move or change them together.
constexpr tOldControl entries[] = {
    Word(3, "labelChan", sources),
    I16(5, "predefLabel"),
    Text(7, "newLabel"),
    Text(8, "newFile"),
    I16(9, "outCharSelect"),
    I16(10, "inCharSelect"),
    Word(14, "patnChan", sources),
    Word(15, "simplePatnBit", simplePatnBit),
    Word(21, "seqTerm", seqTerm),
    Word(22, "seqState", seqState),
    Word(24, "markerAdjust", markerAdjust),
    I32(25, "progress"),
    I16(32, "serDataBitSel"),
    Word(33, "serDataBit", bitValues),
    Word(36, "selToDef", canSelections),
    Word(37, "canBitsViewMode", canBitsViewMode),
    I16(38, "canHexSel"),
    Word(39, "canHexValue", hexDigits),
    I16(40, "canHexDataSel"),
    Word(41, "canHexDataValue", hexDigits),  // type i32
    I16(43, "canIdBitSel"),
    Word(44, "canIdBitValue", bitValues),
    Word(45, "selDigChan", sources),
    Word(46, "printOptionCtrlSelect", printOptionCtrlSelect),
    Word(47, "ipConfigCtrlSelect", ipConfigCtrlSelect),
    Word(48, "acqRefSignalSelect", refSignalModes),
    Word(49, "parserPortSelect", ioPorts),
    Word(50, "selDigBusChan", sources),
    Word(51, "selDigBus", sources),
    I16(55, "bus1HexDataSel"),
    I16(56, "bus2HexDataSel"),
    Word(57, "busHexDataValue", hexDigits),
    Word(59, "funcSel", funcSel),
    Word(60, "maskTestOnErrorCtrlSelect", maskTestOnErrorCtrlSelect),
    I16(61, "canBitDataSel"),
    Word(62, "canBitDataValue", bitValues),
    I32(63, "i2sDataDecimal"),
    I16(64, "i2sBitDataSel"),
    Word(65, "i2sBitDataValue", bitValues),
    I32(68, "i2sRangeMinDecimal"),
    I32(69, "i2sRangeMaxDecimal"),
    I16(71, "i2sBitRangeMinSel"),
    Word(72, "i2sBitRangeMinValue", bitValues),
    I16(73, "i2sBitRangeMaxSel"),
    Word(74, "i2sBitRangeMaxValue", bitValues),
    Word(75, "linSelToDef", linSelToDef),
    I16(76, "linBitDataSel"),
    Word(77, "linBitDataValue", bitValues),
    I16(78, "linHexDataSel"),
    Word(79, "linHexDataValue", hexDigits),
    Word(81, "analyzeFeature", analyzeFeature),
    I16(82, "searchCanAddrSel"),
    Word(83, "searchCanAddrValue", hexDigits),
    I16(84, "searchCanDataSel"),
    Word(85, "searchCanDataValue", hexDigits),
    I16(86, "searchLinDataSel"),
    Word(87, "searchLinDataValue", hexDigits),
    I32(88, "searchI2sDataDecimal"),
    I32(89, "searchI2sRangeMinDecimal"),
    I32(90, "searchI2sRangeMaxDecimal"),
    I16(92, "searchI2sBitDataSel"),
    Word(93, "searchI2sBitDataValue", bitValues),
    I16(94, "searchI2sBitRangeMinSel"),
    Word(95, "searchI2sBitRangeMinValue", bitValues),
    I16(96, "searchI2sBitRangeMaxSel"),
    Word(97, "searchI2sBitRangeMaxValue", bitValues),
    I16(98, "searchM1553BitDataSel"),
    Word(99, "searchM1553BitDataValue", bitValues),
    I16(100, "searchFrayDataSel"),
    Word(101, "searchFrayDataValue", hexDigits),
    I16(102, "searchM1553BitDataSel"),
    Word(103, "searchM1553BitDataValue", bitValues),
};

}  // namespace

// The place of a row is its group's position: the channels are at 3 to 6, the functions at 8 to
// 11. The empty row at 19 keeps the later ones in place, so do not remove it. The first number is
// larger than each index in the table beside it, 28 against 27 for preferences, and must stay so
// when a row is added. The size is fixed at 25: one row too many does not compile, but one too few
// silently leaves an empty group at the end. The outer braces are for std::array, the inner for
// the array within it.
const std::array<tOldGroup, 25> oldGroups{{
    {28, preferences},
    {18, timeBase},
    {198, trigger},
    {34, channel, "chan1"},
    {34, channel, "chan2"},
    {34, channel, "chan3"},
    {34, channel, "chan4"},
    {40, digital},
    {17, function, "func1"},
    {17, function, "func2"},
    {17, function, "func3"},
    {17, function, "func4"},
    {73, measurements},
    {29, markers},
    {45, searches},
    {7, calibration},
    {35, acquisition},
    {34, display},
    {32, interfaces},
    {},
    {5, diagnostics},
    {34, maskTests},
    {53, files},
    {8, language},
    {104, entries},
}};

}  // namespace orvista::converter
