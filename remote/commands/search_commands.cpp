/*
 * Takes the remote commands that set up a search in waveforms or bus packets, and those that count
 * and visit what it found. Plain settings go straight to their control. Bus patterns go through a
 * tSerialPattern, whose field is worked out from other settings when it is asked for, so a length
 * or format has to be set before the data. The handlers for the count and the events call
 * AwaitEvents first, which brings the search in line with the present settings. The notations of
 * LIN and I2S are variables that the pattern and FORMat rows share.
 */
#include <algorithm>
#include <optional>

#include "analysis/search/waveform_search.h"
#include "controls/engine.h"
#include "remote/commands/command_tables.h"
#include "remote/commands/control_bridge.h"
#include "remote/commands/serial_values.h"
#include "remote/engine/happening_reports.h"
#include "remote/engine/keywords.h"
#include "remote/engine/possible_words.h"
#include "settings/acquisition/apply_and_wait.h"
#include "settings/search/search_controls.h"
#include "settings/search/searched_bus.h"
#include "settings/serial/serial_controls.h"
#include "settings/ui/ui_controls.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rows;

// A search has a mode as long as it is on.
Happening SetMode(RemoteCall& call) {
    // A word other than OFF means on. The mode is checked and set first and the state last, so a
    // word that is refused leaves the search switched as it was.
    const bool isOn = !MatchesKeyword(call.Text(0), "OFF");
    if (isOn && searchState.Allows(eState::on)) {
        // While it is off, the setting itself takes nothing else.
        const tEnumEntry* const asked = EntryCalled(searchMode.Table(), call.Text(0));
        // EntryCalled gives null for a word that the table lacks, and this must be tested before
        // asked->value is read. A word in the table can still name a kind of search that isn't
        // among the possible ones.
        if (!asked || !KindsOfSearch().IsMember(eSearchMode(asked->value))) {
            cPossibleWords words;
            for (const eSearchMode kind : KindsOfSearch())
                words.Add(ShortForm(KeywordOf(*FindEntry(searchMode.Table(), int(kind)))));
            // The two cases get different errors: a known word that can't be used now is a
            // parameterError, an unknown one an illegalKeyword. The list of possible words goes
            // with both.
            const Happening error = asked ? Happening::parameterError : Happening::illegalKeyword;
            return RefusalBecause(error, ":SEAR:MODE " + words.Text());
        }
        // An error from the setting ends the command here, before the state is touched.
        if (const Happening result = SetSetting(searchMode, call.Parameter(0)); result != Happening::success)
            return result;
    }
    // For OFF this is the one step that is taken: searchMode isn't written.
    searchState.Set(isOn ? eState::on : eState::off);
    return Happening::success;
}

Happening SetPulseRange(RemoteCall& call) {
    // The widths may come in either order: 5 and 2 give shorter = 2 and longer = 5. The braces
    // matter, as minmax of a list returns values, while minmax of two arguments would return
    // references to temporaries that are gone after this line.
    const auto [shorter, longer] = std::minmax({call.Number(0), call.Number(1)});
    searchWfmGlitchRangeMaxWidth.Set(longer);
    searchWfmGlitchRangeMinWidth.Set(shorter);
    return Happening::success;
}
// The longest width comes first in the answer, whichever order was used to set the pair.
Happening PulseRange(RemoteCall& call) {
    return AnswerPair(call, searchWfmGlitchRangeMaxWidth, searchWfmGlitchRangeMinWidth);
}

Happening SetI2sRange(RemoteCall& call) {
    // The limits carry a sign, so the word size goes along with them. The same setting gives the
    // width of i2sWord, so range and pattern refer to words of one size.
    return SetSignedRange(call, searchI2sRangeMinDecimal, searchI2sRangeMaxDecimal, searchI2sTrigWordSize);
}
Happening I2sRange(RemoteCall& call) {
    // The lowest value comes first here, unlike in PulseRange.
    return AnswerPair(call, searchI2sRangeMinDecimal, searchI2sRangeMaxDecimal);
}

// --- What a search looks for in the data. Some settings hold digits: a byte has two of them.

tNotations linNotations = allDecimal, i2sNotations = allDecimal;

// The field is a function and not a stored value, so each use reads the length that is set at that
// moment. The int it is handed plays no part in the patterns that are written as lambdas here.
const tSerialPattern canId{.setting = searchCanAddr,
                           .field =
                               [](int) {
                                   return tField{0, searchCanAddrLength, true};
                               },
                           .hasDigits = true};
// The length counts bytes and the field counts digits, hence the factor 2. For `"0xDEAD"` the
// length must be 2, which gives a field of 4 digits; 8 bytes give 16.
const tSerialPattern canBytes{.setting = searchCanData,
                              .field =
                                  [](int) {
                                      return tField{0, 2 * searchCanDataLength};
                                  },
                              .hasDigits = true};
// The pattern keeps a pointer into linNotations, which SetNotation changes through the FORMat row.
// A new notation therefore counts for the next use of the pattern, with nothing to be copied.
const tSerialPattern linBytes{.setting = searchLinData,
                              .field =
                                  [](int) {
                                      return tField{0, 2 * searchLinDataLength};
                                  },
                              .notations = linNotations.data(),
                              .hasDigits = true};
// With a length of 2 the field has 4 digits, so `"0x12XX"` fills it: the first byte is compared
// and the second is left open.
const tSerialPattern flexRayBytes{.setting = searchFrayData,
                                  .field =
                                      [](int) {
                                          return tField{0, 2 * searchFrayDataLength};
                                      },
                                  .hasDigits = true};
// This setting holds bits, though it is answered in digits. Each digit stands for 4 bits: two
// words of two digits each give 2 * 4 * 2 = 16.
const tSerialPattern spiWords{.setting = searchSpiBitData,
                              .field =
                                  [](int) {
                                      return tField{0, searchSpiWordCnt * 4 * DigitsOfSpiWord()};
                                  },
                              .answersDigits = true};
// The width is the word size as it is set, without a factor for digits. The search mode goes along
// as the condition, read anew at each use, because it says how a sample is compared with this
// value.
const tSerialPattern i2sWord{.setting = searchI2sData,
                             .field =
                                 [](int) {
                                     return tField{0, searchI2sTrigWordSize};
                                 },
                             .notations = i2sNotations.data(),
                             .condition = [](int) { return searchI2sMode.Get(); }};
// The width is fixed, so no length has to be set before this pattern.
const tSerialPattern m1553Bits{.setting = searchM1553Data,
                               .field =
                                   [](int) {
                                       return tField{0, 11};
                                   },
                               .onlyBits = true};
// The width follows the format of the bus that is searched, not an argument of the command. After
// a change of that format the field can have another size: 23, 21 or 19 bits.
const tSerialPattern a429Bits{.setting = searchA429Data,
                              .field = [](int) { return A429DataField(a429Format.Get(SearchedBus())); },
                              .onlyBits = true};
// SDI and SSM are pairs of bits and share one field function; they differ in the setting alone.
const tSerialPattern a429SdiBits{.setting = searchA429Sdi, .field = A429PairField, .onlyBits = true, .isExact = true};
const tSerialPattern a429SsmBits{.setting = searchA429Ssm, .field = A429PairField, .onlyBits = true, .isExact = true};

// --- What was found

// With the settings as they are now. While the instrument runs, a record that was acquired with them. False: there is
// none to search.
bool AwaitEvents() {
    // Pending changes are resolved first, because searchState and searchActive are read right
    // after and have to reflect the commands that came before.
    ResolveCtrlSys();
    AwaitSegmentAnalysis();
    // A search that is off counts as done, since there is nothing to wait for. One that is on but
    // not active gives false, and the caller has to say why.
    bool isSearched = !searchState || searchActive;  // its source may be off
    if (searchActive) {
        isSearched = AwaitRecord();
        // A record alone isn't enough if the search in it is still pending. The present record is
        // then held and the question asked again; if the search is pending even so, or the record
        // can't be held, the result is false.
        if (isSearched && IsSearchPending()) isSearched = HoldPresentRecord() && !IsSearchPending();
    }
    // Done whatever the result is, because SetEvent and Event use the navigation without looking
    // at it. The second resolve comes after the mark so that the mark is dealt with before they go
    // on.
    navigateSearchWfmEvents.Mark();
    ResolveCtrlSys();
    return isSearched;
}

Happening EventCount(RemoteCall& call) {
    // The object is never read: what counts is its lifetime. It is made before AwaitEvents and
    // lasts to the end of the function, so the waiting and the counting both happen under it. For
    // searches in waveforms it stays empty.
    std::optional<cAllSegments> segments;
    // The comparison relies on the order of eSearchMode: the modes for buses have to be numbered
    // from serial1 on, behind those for waveforms.
    if (searchActive && searchMode >= eSearchMode::serial1) segments.emplace();  // packets of all are searched
    // That nothing was found would be a good result.
    if (!AwaitEvents()) {
        // The hint about the lister is for a bus search that is on but not active. A search in a
        // waveform, or an active one that got no record, has the plain error.
        if (searchMode < eSearchMode::serial1 || searchActive) return Happening::noData;
        return RefusalBecause(Happening::noData, "Packets are found when the lister shows them: :LISTer:DISPlay");
    }
    call.Answer(CountSearchEvents());
    return Happening::success;
}

Happening SetEvent(RemoteCall& call) {
    // The result isn't used: the call is there to bring the events up to date before one of them
    // is chosen by number.
    AwaitEvents();
    navigateSearchWfmEvents.Expect(forced);  // it may be the last one that was visited
    navigateSearchWfmEvents.SetNumber(call.Number(0));
    return Happening::success;
}
Happening Event(RemoteCall& call) {
    // Without a record this still answers the present number, where EventCount reports an error.
    AwaitEvents();
    call.Answer(navigateSearchWfmEvents.Get());
    return Happening::success;
}

// Shared by the length rows of FlexRay and LIN, whose patterns can both end with open bytes.
constexpr const char* comparedBytes =
    "How many bytes are compared, from the first one on. Those left open at the end needn't be there.";

// A pattern row names its tSerialPattern twice, to set and to ask, and both must be the same
// object. In the FlexRay rows the second template argument is the value that stands for all: -1
// for the cycle, because 0 is a cycle of its own, and 0 for the frame, whose numbers begin at 1.
// Rows with SetValue take a number or a text of bits, but answer through the plain control.
constexpr CommandRow searchRows[] = {
    {":SEARch:COUNt", none, Get(EventCount),
     "How many events the search has found: 5000 at most, or 2500 pulses or runts, those around the trigger. Packets "
     "are found when the lister shows them, and has room for them: some 2000 to 4000. Without a record, or with its "
     "source off, an error."},
    {":SEARch:EDGE:SLOPe", Control(searchWfmEdgeSlope), "Which edges are found."},
    {":SEARch:EDGE:SOURce", Control(searchWfmEdgeSrc), "The signal that is searched. It must be on."},
    {":SEARch:EVENt", Set(SetEvent, Integer).Sets(navigateSearchWfmEvents), Get(Event), "Goes to the n-th event."},
    {":SEARch:GLITch:GREaterthan", Control(searchWfmGlitchMinWidth), "For GREaterthan: how wide a pulse is at least."},
    {":SEARch:GLITch:LESSthan", Control(searchWfmGlitchMaxWidth), "For LESSthan: how wide a pulse is at most."},
    {":SEARch:GLITch:POLarity", Control(searchWfmGlitchPolarity), "Whether the pulses are high or low."},
    {":SEARch:GLITch:QUALifier", Control(searchWfmGlitchMode),
     "Whether pulses are found that are narrower than a time, wider, or between two."},
    {":SEARch:GLITch:RANGe", Set(SetPulseRange, Real.In(seconds), Real.In(seconds)), Get(PulseRange),
     "The longest and the shortest width for RANGe."},
    {":SEARch:GLITch:SOURce", Control(searchWfmGlitchSrc), "The signal that is searched. It must be on."},
    {":SEARch:MODE", Set(SetMode, AnyWord), Control(searchMode),
     "Turns the search on or off. SERial1 looks for packets of the first bus, as `:SEARch:SERial` says."},
    {":SEARch:RUNT:POLarity", Control(searchWfmRuntPolarity), "Whether the runts are high or low."},
    {":SEARch:RUNT:QUALifier", Control(searchWfmRuntQual),
     "Whether their width matters: narrower or wider than `TIME`."},
    {":SEARch:RUNT:SOURce", Control(searchWfmRuntSrc), "The signal that is searched. It must be on."},
    {":SEARch:RUNT:TIME", Control(searchWfmRuntQualTime), "The width for the qualifier."},
    {":SEARch:SERial:A429:LABel", Set(SetValue<searchA429Label>, numberOrBits), Control(searchA429Label),
     "The label, 0 to 255, or in octal: `\"0377\"`."},
    {":SEARch:SERial:A429:MODE", Control(searchA429Mode),
     "What is found: a label, a label with the bits of `PATTern`, or errors."},
    {":SEARch:SERial:A429:PATTern:DATA", setPattern<a429Bits>, pattern<a429Bits>,
     "The data bits for LABELBITS, 0 or 1: 23, 21 or 19 of them, as `:SBUS<n>:A429:FORMat` says."},
    {":SEARch:SERial:A429:PATTern:SDI", setPattern<a429SdiBits>, pattern<a429SdiBits>,
     "The two bits of SDI for LABELBITS."},
    {":SEARch:SERial:A429:PATTern:SSM", setPattern<a429SsmBits>, pattern<a429SsmBits>,
     "The two bits of SSM for LABELBITS."},
    {":SEARch:SERial:CAN:MODE", Control(searchCanMode),
     "What is found. DATA, RTR and ID: data frames, remote frames or both, with the identifier `PATTern:ID`. PAYLoad: "
     "data frames that also have the bytes of `PATTern:DATA`, and no others."},
    {":SEARch:SERial:CAN:PATTern:DATA", setPattern<canBytes>, pattern<canBytes>,
     "The bytes for PAYLoad: `\"0xDEAD\"`. Set `LENGth` before."},
    {":SEARch:SERial:CAN:PATTern:DATA:LENGth", Control(searchCanDataLength), "How many bytes the frame has, 1 to 8."},
    {":SEARch:SERial:CAN:PATTern:ID", setPattern<canId>, pattern<canId>,
     "The identifier: `\"0x123\"`. X leaves a digit open."},
    {":SEARch:SERial:CAN:PATTern:ID:MODE", Control(searchCanAddrMode), "Identifiers of 11 (STD) or 29 bits (EXT)."},
    {":SEARch:SERial:FLEXray:CYCLe", setNumberOrAll<searchFrayCycNum, -1>, numberOrAll<searchFrayCycNum, -1>,
     "The cycle's number, 0 to 63."},
    {":SEARch:SERial:FLEXray:DATA", setPattern<flexRayBytes>, pattern<flexRayBytes>,
     "The first bytes of the payload: `\"0x12XX\"`. Set `LENGth` before."},
    {":SEARch:SERial:FLEXray:DATA:LENGth", Control(searchFrayDataLength), comparedBytes},
    {":SEARch:SERial:FLEXray:FRAMe", setNumberOrAll<searchFrayFrameId, 0>, numberOrAll<searchFrayFrameId, 0>,
     "The frame's number, 1 to 2047."},
    {":SEARch:SERial:FLEXray:MODE", Control(searchFrayMode),
     "What is found: a frame's number, a cycle, both with data, or errors."},
    {":SEARch:SERial:I2S:AUDio", Control(searchI2sAudioChan), "Which channel's samples are compared."},
    {":SEARch:SERial:I2S:MODE", Control(searchI2sMode),
     "How a sample compares to `PATTern:DATA`, or for INRange and OUTRange to `RANGe`."},
    {":SEARch:SERial:I2S:PATTern:DATA", setPattern<i2sWord>, pattern<i2sWord>, "The value, written as `FORMat` says."},
    {":SEARch:SERial:I2S:PATTern:FORMat", Set(SetNotation<i2sNotations>, OneOf(notationWords)),
     Get(Notation<i2sNotations>, OneOf(notationWords)), notationText},
    {":SEARch:SERial:I2S:RANGe", Set(SetI2sRange, numberOrBits, numberOrBits), Get(I2sRange),
     "The lowest and the highest value, with their sign."},
    {":SEARch:SERial:IIC:MODE", Control(searchI2cMode),
     "What is found. READ7 and WRITe7: a transfer with this address and first byte; READ72 and WRITe72 with two bytes. "
     "EEPRom: a byte that an EEPROM sends. NOACk: a missing acknowledge."},
    {":SEARch:SERial:IIC:PATTern:ADDRess", Set(SetValue<searchI2cAddr>, numberOrBits), Control(searchI2cAddr),
     "The address without the read/write bit, 0 to 127. -1 or `\"0xXX\"`: any."},
    {":SEARch:SERial:IIC:PATTern:DATa2", Set(SetValue<searchI2cData2>, numberOrBits), Control(searchI2cData2),
     "The second byte, for READ72 and WRITe72. -1 or `\"0xXX\"`: any."},
    {":SEARch:SERial:IIC:PATTern:DATA", Set(SetValue<searchI2cData>, numberOrBits), Control(searchI2cData),
     "The first byte. -1 or `\"0xXX\"`: any. With READ7 and WRITe7 it needn't be there, then."},
    {":SEARch:SERial:IIC:QUALifier", Control(searchI2cDataQual), "For EEPRom: how the byte compares to `DATA`."},
    {":SEARch:SERial:LIN:ID", Set(SetValue<searchLinFrameId>, numberOrBits), Control(searchLinFrameId),
     "The identifier without its parity, 0 to 63. -1 or `\"0xXX\"`: any."},
    {":SEARch:SERial:LIN:MODE", Control(searchLinMode),
     "What is found: an identifier, one with these bytes, or errors."},
    {":SEARch:SERial:LIN:PATTern:DATA", setPattern<linBytes>, pattern<linBytes>,
     "The bytes for IDData, written as `FORMat` says. Set `LENGth` before."},
    {":SEARch:SERial:LIN:PATTern:DATA:LENGth", Control(searchLinDataLength), comparedBytes},
    {":SEARch:SERial:LIN:PATTern:FORMat", Set(SetNotation<linNotations>, OneOf(notationWords)),
     Get(Notation<linNotations>, OneOf(notationWords)), notationText},
    {":SEARch:SERial:M1553:MODE", Control(searchM1553Mode),
     "What is found: data words, command or status words, a terminal's address (RTA), one with the 11 bits of "
     "`PATTern:DATA` (RTA11), or errors."},
    {":SEARch:SERial:M1553:PATTern:DATA", setPattern<m1553Bits>, pattern<m1553Bits>,
     "The 11 bits behind the address, for RTA11."},
    {":SEARch:SERial:M1553:RTA", Set(SetValue<searchM1553Rta>, numberOrBits), Control(searchM1553Rta),
     "The remote terminal's address, 0 to 31."},
    {":SEARch:SERial:SPI:MODE", Control(searchSpiMode), "Which of the two data lines is searched."},
    {":SEARch:SERial:SPI:PATTern:DATA", setPattern<spiWords>, pattern<spiWords>,
     "The words: `\"0x06XX\"`. Set `WIDTh` before."},
    {":SEARch:SERial:SPI:PATTern:WIDTh", Control(searchSpiWordCnt), "How many words are compared."},
    {":SEARch:SERial:UART:DATA", Set(SetCharacter<searchUartData>, Integer | String), Control(searchUartData),
     "The character: a number, or a text such as `\"A\"`."},
    {":SEARch:SERial:UART:MODE", Control(searchUartMode),
     "What is found: a character on the receiving (RX) or sending line (TX), or errors. With nine bits, RX1Data, "
     "RX0Data and RXXData say what the ninth one is."},
    {":SEARch:SERial:UART:QUALifier", Control(searchUartDataQual), "How the character compares to `DATA`."},
    {":SEARch:STATe", Control(searchState), "Switches the search on or off."},
    {":SEARch:TRANsition:QUALifier", Control(searchWfmEdgeTransQual),
     "Whether edges are found that are faster or slower than `TIME`."},
    {":SEARch:TRANsition:SLOPe", Control(searchWfmEdgeTransSlope), "Whether the edges rise or fall."},
    {":SEARch:TRANsition:SOURce", Control(searchWfmEdgeTransSrc), "The signal that is searched. It must be on."},
    {":SEARch:TRANsition:TIME", Control(searchWfmEdgeTransQualTime), "How long the edge takes between the thresholds."},
};

}  // namespace

// The rows themselves are local to this file, and the command tree reaches them by this name.
// constinit has the compiler refuse a table that would need code at start-up.
constinit const cCommandTree::Table searchCommands = searchRows;

}  // namespace orvista
