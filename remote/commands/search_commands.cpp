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
Happening setMode(RemoteCall& call) {
    const bool isOn = !matchesKeyword(call.text(0), "OFF");
    ResolveCtrlSys();
    if (isOn && searchState.Allows(eState::on)) {
        // While it is off, the setting itself takes nothing else.
        const tEnumEntry* const asked = EntryCalled(searchMode.Table(), call.text(0));
        if (!asked || !KindsOfSearch().IsMember(eSearchMode(asked->value))) {
            cPossibleWords words;
            for (const eSearchMode kind : KindsOfSearch())
                words.Add(shortForm(KeywordOf(*FindEntry(searchMode.Table(), int(kind)))));
            const Happening error = asked ? Happening::parameterError : Happening::illegalKeyword;
            return RefusalBecause(error, "Search Mode " + words.Text());
        }
        if (const Happening result = SetSetting(searchMode, call.parameter(0)); result != Happening::success)
            return result;
    }
    searchState.Set(isOn ? eState::on : eState::off);
    return Happening::success;
}

Happening setPulseRange(RemoteCall& call) {
    const auto [shorter, longer] = std::minmax({call.number(0), call.number(1)});
    searchWfmGlitchRangeMaxWidth.Set(longer);
    searchWfmGlitchRangeMinWidth.Set(shorter);
    return Happening::success;
}
Happening pulseRange(RemoteCall& call) {
    return AnswerPair(call, searchWfmGlitchRangeMaxWidth, searchWfmGlitchRangeMinWidth);
}

Happening setI2sRange(RemoteCall& call) {
    ResolveCtrlSys();
    return SetSignedRange(call, searchI2sRangeMinDecimal, searchI2sRangeMaxDecimal, searchI2sTrigWordSize);
}
Happening i2sRange(RemoteCall& call) {
    return AnswerPair(call, searchI2sRangeMinDecimal, searchI2sRangeMaxDecimal);
}

// --- What a search looks for in the data. Some settings hold digits: a byte has two of them.

tNotations linNotations = allDecimal, i2sNotations = allDecimal;

const tSerialPattern canId{.setting = searchCanAddr,
                           .field =
                               [](int) {
                                   return tField{0, searchCanAddrLength, true};
                               },
                           .hasDigits = true};
const tSerialPattern canBytes{.setting = searchCanData,
                              .field =
                                  [](int) {
                                      return tField{0, 2 * searchCanDataLength};
                                  },
                              .hasDigits = true};
const tSerialPattern linBytes{.setting = searchLinData,
                              .field =
                                  [](int) {
                                      return tField{0, 2 * searchLinDataLength};
                                  },
                              .notations = linNotations.data(),
                              .hasDigits = true};
const tSerialPattern flexRayBytes{.setting = searchFrayData,
                                  .field =
                                      [](int) {
                                          return tField{0, 2 * searchFrayDataLength};
                                      },
                                  .hasDigits = true};
const tSerialPattern spiWords{.setting = searchSpiBitData,
                              .field =
                                  [](int) {
                                      return tField{0, searchSpiWordCnt * 4 * DigitsOfSpiWord()};
                                  },
                              .answersDigits = true};
const tSerialPattern i2sWord{.setting = searchI2sData,
                             .field =
                                 [](int) {
                                     return tField{0, searchI2sTrigWordSize};
                                 },
                             .notations = i2sNotations.data(),
                             .condition = [](int) { return searchI2sMode.Get(); }};
const tSerialPattern m1553Bits{.setting = searchM1553Data,
                               .field =
                                   [](int) {
                                       return tField{0, 11};
                                   },
                               .onlyBits = true};
const tSerialPattern a429Bits{.setting = searchA429Data,
                              .field = [](int) { return A429DataField(a429Format.Get(SearchedBus())); },
                              .onlyBits = true};
const tSerialPattern a429SdiBits{.setting = searchA429Sdi, .field = A429PairField, .onlyBits = true, .isExact = true};
const tSerialPattern a429SsmBits{.setting = searchA429Ssm, .field = A429PairField, .onlyBits = true, .isExact = true};

// --- What was found

// With the settings as they are now. While the instrument runs, a record that was acquired with them. False: there is
// none to search.
bool AwaitEvents() {
    ResolveCtrlSys();
    AwaitSegmentAnalysis();
    bool isSearched = !searchState || searchActive;  // its source may be off
    if (searchActive) {
        do isSearched = AwaitRecord();
        while (isSearched && IsSearchPending());
    }
    navigateSearchWfmEvents.Mark();
    ResolveCtrlSys();
    return isSearched;
}

Happening eventCount(RemoteCall& call) {
    std::optional<cAllSegments> segments;
    if (searchMode >= eSearchMode::serial1) segments.emplace();  // packets of all are searched
    // That nothing was found would be a good result.
    if (!AwaitEvents()) {
        if (searchMode < eSearchMode::serial1 || searchActive) return Happening::noData;
        return RefusalBecause(Happening::noData, "Packets are found when the lister shows them: :LISTer:DISPlay");
    }
    call.answer(CountSearchEvents());
    return Happening::success;
}

Happening setEvent(RemoteCall& call) {
    AwaitEvents();
    navigateSearchWfmEvents.Expect(forced);  // it may be the last one that was visited
    navigateSearchWfmEvents.SetNumber(call.number(0));
    return Happening::success;
}
Happening event(RemoteCall& call) {
    AwaitEvents();
    call.answer(navigateSearchWfmEvents.Get());
    return Happening::success;
}

constexpr CommandRow searchRows[] = {
    {":SEARch:COUNt", none, get(eventCount)},
    {":SEARch:EDGE:SLOPe", control(searchWfmEdgeSlope)},
    {":SEARch:EDGE:SOURce", control(searchWfmEdgeSrc)},
    {":SEARch:EVENt", set(setEvent, Integer), get(event)},
    {":SEARch:GLITch:GREaterthan", control(searchWfmGlitchMinWidth)},
    {":SEARch:GLITch:LESSthan", control(searchWfmGlitchMaxWidth)},
    {":SEARch:GLITch:POLarity", control(searchWfmGlitchPolarity)},
    {":SEARch:GLITch:QUALifier", control(searchWfmGlitchMode)},
    {":SEARch:GLITch:RANGe", set(setPulseRange, Real.in(seconds), Real.in(seconds)), get(pulseRange)},
    {":SEARch:GLITch:SOURce", control(searchWfmGlitchSrc)},
    {":SEARch:MODE", set(setMode, AnyWord), control(searchMode)},
    {":SEARch:RUNT:POLarity", control(searchWfmRuntPolarity)},
    {":SEARch:RUNT:QUALifier", control(searchWfmRuntQual)},
    {":SEARch:RUNT:SOURce", control(searchWfmRuntSrc)},
    {":SEARch:RUNT:TIME", control(searchWfmRuntQualTime)},
    {":SEARch:SERial:A429:LABel", set(setValue<searchA429Label>, numberOrBits), control(searchA429Label)},
    {":SEARch:SERial:A429:MODE", control(searchA429Mode)},
    {":SEARch:SERial:A429:PATTern:DATA", setPattern<a429Bits>, pattern<a429Bits>},
    {":SEARch:SERial:A429:PATTern:SDI", setPattern<a429SdiBits>, pattern<a429SdiBits>},
    {":SEARch:SERial:A429:PATTern:SSM", setPattern<a429SsmBits>, pattern<a429SsmBits>},
    {":SEARch:SERial:CAN:MODE", control(searchCanMode)},
    {":SEARch:SERial:CAN:PATTern:DATA", setPattern<canBytes>, pattern<canBytes>},
    {":SEARch:SERial:CAN:PATTern:DATA:LENGth", control(searchCanDataLength)},
    {":SEARch:SERial:CAN:PATTern:ID", setPattern<canId>, pattern<canId>},
    {":SEARch:SERial:CAN:PATTern:ID:MODE", control(searchCanAddrMode)},
    {":SEARch:SERial:FLEXray:CYCLe", setNumberOrAll<searchFrayCycNum, -1>, numberOrAll<searchFrayCycNum, -1>},
    {":SEARch:SERial:FLEXray:DATA", setPattern<flexRayBytes>, pattern<flexRayBytes>},
    {":SEARch:SERial:FLEXray:DATA:LENGth", control(searchFrayDataLength)},
    {":SEARch:SERial:FLEXray:FRAMe", setNumberOrAll<searchFrayFrameId, 0>, numberOrAll<searchFrayFrameId, 0>},
    {":SEARch:SERial:FLEXray:MODE", control(searchFrayMode)},
    {":SEARch:SERial:I2S:AUDio", control(searchI2sAudioChan)},
    {":SEARch:SERial:I2S:MODE", control(searchI2sMode)},
    {":SEARch:SERial:I2S:PATTern:DATA", setPattern<i2sWord>, pattern<i2sWord>},
    {":SEARch:SERial:I2S:PATTern:FORMat", set(setNotation<i2sNotations>, words(notationWords)),
     get(notation<i2sNotations>, words(notationWords))},
    {":SEARch:SERial:I2S:RANGe", set(setI2sRange, numberOrBits, numberOrBits), get(i2sRange)},
    {":SEARch:SERial:IIC:MODE", control(searchI2cMode)},
    {":SEARch:SERial:IIC:PATTern:ADDRess", set(setValue<searchI2cAddr>, numberOrBits), control(searchI2cAddr)},
    {":SEARch:SERial:IIC:PATTern:DATa2", set(setValue<searchI2cData2>, numberOrBits), control(searchI2cData2)},
    {":SEARch:SERial:IIC:PATTern:DATA", set(setValue<searchI2cData>, numberOrBits), control(searchI2cData)},
    {":SEARch:SERial:IIC:QUALifier", control(searchI2cDataQual)},
    {":SEARch:SERial:LIN:ID", set(setValue<searchLinFrameId>, numberOrBits), control(searchLinFrameId)},
    {":SEARch:SERial:LIN:MODE", control(searchLinMode)},
    {":SEARch:SERial:LIN:PATTern:DATA", setPattern<linBytes>, pattern<linBytes>},
    {":SEARch:SERial:LIN:PATTern:DATA:LENGth", control(searchLinDataLength)},
    {":SEARch:SERial:LIN:PATTern:FORMat", set(setNotation<linNotations>, words(notationWords)),
     get(notation<linNotations>, words(notationWords))},
    {":SEARch:SERial:M1553:MODE", control(searchM1553Mode)},
    {":SEARch:SERial:M1553:PATTern:DATA", setPattern<m1553Bits>, pattern<m1553Bits>},
    {":SEARch:SERial:M1553:RTA", set(setValue<searchM1553Rta>, numberOrBits), control(searchM1553Rta)},
    {":SEARch:SERial:SPI:MODE", control(searchSpiMode)},
    {":SEARch:SERial:SPI:PATTern:DATA", setPattern<spiWords>, pattern<spiWords>},
    {":SEARch:SERial:SPI:PATTern:WIDTh", control(searchSpiWordCnt)},
    {":SEARch:SERial:UART:DATA", set(setCharacter<searchUartData>, Integer | String), control(searchUartData)},
    {":SEARch:SERial:UART:MODE", control(searchUartMode)},
    {":SEARch:SERial:UART:QUALifier", control(searchUartDataQual)},
    {":SEARch:STATe", control(searchState)},
    {":SEARch:TRANsition:QUALifier", control(searchWfmEdgeTransQual)},
    {":SEARch:TRANsition:SLOPe", control(searchWfmEdgeTransSlope)},
    {":SEARch:TRANsition:SOURce", control(searchWfmEdgeTransSrc)},
    {":SEARch:TRANsition:TIME", control(searchWfmEdgeTransQualTime)},
};

}  // namespace

constinit const cCommandTree::Table searchCommands = searchRows;

}  // namespace orvista
