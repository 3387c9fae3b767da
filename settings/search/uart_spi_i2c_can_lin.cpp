/*
 * Holds the search settings for UART, SPI, I2C, CAN and LIN packets and keeps their values within
 * what the bus format can carry. The limits for UART and SPI come from the decoding settings of
 * the bus that SearchedBus names, and the CAN limits from the identifier length chosen for the
 * search itself. When a control named in dependsOn changes, the adjusting functions work the
 * limits out anew. Patterns are strings of fixed length, of which a shorter identifier or data
 * length needs just the beginning.
 */
#include "settings/search/search_controls.h"

#include <cctype>

#include "settings/search/searched_bus.h"
#include "settings/serial/bus_routines.h"
#include "settings/serial/serial_controls.h"

namespace orvista::ctrl {

namespace {

// Allows everything first, so that modes forbidden for an earlier data length come back once the
// length suits them.
void AdjSearchUartMode(cCtrl&) {
    searchUartMode.AllowAll();
    ForbidOtherUartData(searchUartMode, uartDataLength.Get(SearchedBus()));
}
// Both this and the modes go by the searched bus, which remains the last one while no bus is
// searched, so there is a data length to go by at all times.
void AdjSearchUartData(cCtrl&) {
    searchUartData.SetRange(0, HighestUartData(uartDataLength.Get(SearchedBus())));
}

// There are so many hexadecimal digits for all words.
void AdjSearchSpiWordCnt(cCtrl&) {
    // The division rounds down, as a word must fit whole: 8-bit words take 2 digits, which allows
    // 10 of them, and 12-bit words take 3, which allows 6.
    constexpr int digits = 20;
    searchSpiWordCnt.SetRange(1, digits / DigitsOfSpiWord());
}

// A mode that compares neither the address nor the data leaves the set empty, which the control
// permits through mayBeEmpty.
void AdjSearchCanSelToDef(cCtrl&) {
    cSet<eSelToDef> parts;
    if (Compares(searchCanMode.Get(), eCompared::address)) parts.Add(eSelToDef::idHex);
    if (Compares(searchCanMode.Get(), eCompared::data)) parts.Add(eSelToDef::dataHex);
    searchCanSelToDef.AllowOnly(parts);
}

// Rounded up to whole digits: 11 bits need 3 and 29 bits need 8.
int CanIdDigits() {
    return searchCanAddrMode == CanAddrMode::bits29 ? 8 : 3;
}
void AdjSearchCanAddrLength(cCtrl&) {
    searchCanAddrLength.Pin(CanIdDigits());
}

// The highest digit, which comes last, has fewer than four bits.
eCheck ChkSearchCanAddr(cCtrl&) {
    const eCheck outcome = searchCanAddr.StandardCheck();
    const auto place = std::size_t(CanIdDigits() - 1);
    // What the top digit has left: 29 bits less 7 full digits is 1 bit, so at most 1; 11 bits less
    // 2 full digits is 3 bits, so at most 7.
    const char highest = searchCanAddrMode == CanAddrMode::bits29 ? '1' : '7';
    std::string id = searchCanAddr;
    // The test for a hexadecimal digit keeps X out of the comparison, since as a character it
    // ranks above both limits and would be replaced. Letters A to F rank above 7 too, so they are
    // rightly caught.
    if (id.size() <= place || !std::isxdigit(static_cast<unsigned char>(id[place])) || id[place] <= highest)
        return outcome;
    // With 11 bits, 12F becomes 127, the F being the highest digit.
    id[place] = highest;
    // Compared with the value before this entry, so that an entry which ends up where it began is
    // reported as unchanged.
    const bool isNews = id != searchCanAddr.Previous();
    searchCanAddr.Preset(id);
    return isNews ? eCheck::coerced : eCheck::coercedUnchanged;
}

}  // namespace

// Rounds up to whole hexadecimal digits: 8 bits give 2 and 9 bits give 3. Word sizes of at least 1
// keep the result above zero, which AdjSearchSpiWordCnt needs for its division.
int DigitsOfSpiWord() {
    return (serialDecodeWordSize.Get(SearchedBus()) + 3) / 4;
}

// clang-format off
cEnumCtrl<UartTrigger> searchUartMode({
    .group = Group::search, .index = 6, .name = "searchUartMode", .label = "Search UART Mode",
    .initial = UartTrigger::rxData,
    .allowed = OfferedBy<UartTrigger>(eOfferedBy::search),
    .dependsOn = {&searchMode, &uartDataLength},
    .adjustLimits = AdjSearchUartMode,
});
cEnumCtrl<QualifierType> searchUartDataQual({
    .group = Group::search, .index = 7, .name = "searchUartDataQual", .label = "Search UART Data Qual",
    .initial = QualifierType::equal,
});
// These limits suit 8 data bits; the adjustment replaces them for the data length of the searched
// bus.
cI32Ctrl searchUartData({
    .group = Group::search, .index = 8, .name = "searchUartData", .label = "Search UART Data", .limits = {0, 255, 1},
    .digits = 3,
    .dependsOn = {&searchMode, &uartDataLength},
    .adjustLimits = AdjSearchUartData,
});
// The limit of 20 is reached with words of up to 4 bits, which take one digit each.
cI32Ctrl searchSpiWordCnt({
    .group = Group::search, .index = 9, .name = "searchSpiWordCnt", .label = "Search SPI Word Count", .initial = 1,
    .limits = {1, 20, 1}, .digits = 3,
    .dependsOn = {&searchMode, &serialDecodeWordSize},
    .adjustLimits = AdjSearchSpiWordCnt,
});
// One character for each bit: 80 of them match the 20 hexadecimal digits that limit
// searchSpiWordCnt.
cStringCtrl searchSpiBitData({
    .group = Group::search, .index = 10, .name = "searchSpiBitData", .label = "Search SPI Bit Data",
    .initial = AnyPattern(80), .characters = "01X", .length = 80,
});
cEnumCtrl<eSearchSpiMode> searchSpiMode({
    .group = Group::search, .index = 11, .name = "searchSpiMode", .label = "Search SPI Mode",
    .initial = eSearchSpiMode::mosi,
});
cEnumCtrl<SerialI2CTrigType> searchI2cMode({
    .group = Group::search, .index = 12, .name = "searchI2cMode", .label = "Search I2C Mode",
    .initial = SerialI2CTrigType::noAck,
    .allowed = OfferedBy<SerialI2CTrigType>(eOfferedBy::search),
});
// The initial -1 lies just below the 7-bit addresses from 0 to 127, so it can't be mistaken for
// one of them.
cI32Ctrl searchI2cAddr({
    .group = Group::search, .index = 13, .name = "searchI2cAddr", .label = "Search I2C Address", .initial = -1,
    .limits = {-1, 127, 1}, .digits = 3,
});
cEnumCtrl<QualifierType> searchI2cDataQual({
    .group = Group::search, .index = 14, .name = "searchI2cDataQual", .label = "Search I2C Data Qual",
    .initial = QualifierType::equal,
});
// As with the address, -1 lies outside the values of a byte.
cI32Ctrl searchI2cData({
    .group = Group::search, .index = 15, .name = "searchI2cData", .label = "Search I2C Data", .initial = -1,
    .limits = {-1, 255, 1}, .digits = 3,
});
cI32Ctrl searchI2cData2({
    .group = Group::search, .index = 16, .name = "searchI2cData2", .label = "Search I2C Data 2", .initial = -1,
    .limits = {-1, 255, 1}, .digits = 3,
});
cEnumCtrl<CanTrigger> searchCanMode({
    .group = Group::search, .index = 17, .name = "searchCanMode", .label = "Search CAN Mode",
    .initial = CanTrigger::remoteFrame,
    .allowed = OfferedBy<CanTrigger>(eOfferedBy::search),
});
// Depends on the mode alone, as that decides which parts can be defined.
cEnumCtrl<eSelToDef> searchCanSelToDef({
    .group = Group::search, .index = 18, .name = "searchCanSelToDef", .label = "Search CAN Select to Def",
    .initial = eSelToDef::idHex, .allowed = {eSelToDef::idHex, eSelToDef::dataHex}, .mayBeEmpty = true,
    .attributes = notRecalled,
    .dependsOn = {&searchCanMode},
    .adjustLimits = AdjSearchCanSelToDef,
});
cEnumCtrl<CanAddrMode> searchCanAddrMode({
    .group = Group::search, .index = 19, .name = "searchCanAddrMode", .label = "Search CAN Addr Mode",
    .initial = CanAddrMode::bits11,
});
cI32Ctrl searchCanAddrLength({
    .group = Group::search, .index = 20, .name = "searchCanAddrLength", .label = "Search CAN Addr Length",
    .initial = 3, .limits = {3, 8, 1}, .digits = 3,
    .dependsOn = {&searchCanAddrMode},
    .adjustLimits = AdjSearchCanAddrLength,
});
// Eight characters are enough for 29 bits. Changing the identifier length matters here because it
// moves the highest digit and its limit.
cStringCtrl searchCanAddr({
    .group = Group::search, .index = 21, .name = "searchCanAddr", .label = "Search CAN Addr",
    .initial = AnyPattern(8), .characters = "0123456789ABCDEFX$", .length = 8,
    .dependsOn = {&searchCanAddrMode},
    .check = ChkSearchCanAddr,
});
cI32Ctrl searchCanDataLength({
    .group = Group::search, .index = 22, .name = "searchCanDataLength", .label = "Search CAN Data Length",
    .initial = 4, .limits = {1, 8, 1}, .digits = 3,
});
// Two digits a byte, so 16 cover the longest data length of 8 bytes.
cStringCtrl searchCanData({
    .group = Group::search, .index = 23, .name = "searchCanData", .label = "Search CAN Data",
    .initial = AnyPattern(16), .characters = "0123456789ABCDEFX$", .length = 16,
});
cEnumCtrl<LinTrigger> searchLinMode({
    .group = Group::search, .index = 24, .name = "searchLinMode", .label = "Search LIN Mode",
    .initial = LinTrigger::id, .allowed = OfferedBy<LinTrigger>(eOfferedBy::search),
});
// LIN identifiers have 6 bits, 0 to 63; -1 lies outside them.
cI32Ctrl searchLinFrameId({
    .group = Group::search, .index = 25, .name = "searchLinFrameId", .label = "Search LIN Frame ID", .initial = -1,
    .limits = {-1, 63, 1}, .digits = 3,
});
cI32Ctrl searchLinDataLength({
    .group = Group::search, .index = 26, .name = "searchLinDataLength", .label = "Search LIN Data Length",
    .initial = 4, .limits = {1, 8, 1}, .digits = 3,
});
// Sized for 8 bytes at two digits each, whatever searchLinDataLength says.
cStringCtrl searchLinData({
    .group = Group::search, .index = 27, .name = "searchLinData", .label = "Search LIN Data",
    .initial = AnyPattern(16), .characters = "0123456789ABCDEFX$", .length = 16,
});
// clang-format on

}  // namespace orvista::ctrl
