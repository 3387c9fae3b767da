// Search for events in what was acquired, and travel through it.

#include "analysis/search/search_events.h"
#include "settings/acquisition/acquisition_controls.h"
#include "settings/search/search_controls.h"
#include "settings/search/searched_bus.h"
#include "settings/search/trigger_copies.h"
#include "settings/serial/serial_controls.h"
#include "settings/system/undo_setup.h"
#include "settings/trigger/trigger_controls.h"
#include "settings/ui/ui_controls.h"
#include "ui/menus/bus_values.h"
#include "ui/menus/digits.h"
#include "ui/menus/menu_numbers.h"
#include "ui/menus/menu_table.h"
#include "ui/menus/menu_words.h"
#include "ui/readouts/navigation_status.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rules;
using enum eSoftkey;

// Later rules and the menus keep the addresses of these, so they must live as long as the menus
// and stand above them in the file.
const cRule isEdge = Is(searchMode, eSearchMode::edge), isPulse = Is(searchMode, eSearchMode::pulseWidth),
            isTransition = Is(searchMode, eSearchMode::edgeTransition), isRunt = Is(searchMode, eSearchMode::runt);
// This rule and the next two tell apart which softkey has position 4 of the pulse search: one
// limit, the other limit, or a menu with both. The part isPulse is needed because the qualifier
// alone says nothing about what is searched for.
const cRule pulseAbove = All(&isPulse, Is(searchWfmGlitchMode, eTimeQual::greaterThan));
const cRule pulseBelow = All(&isPulse, Is(searchWfmGlitchMode, eTimeQual::lessThan));
const cRule pulseWithin = All(&isPulse, Is(searchWfmGlitchMode, eTimeQual::inRange));
// Without a qualifier there is no time to compare with, so position 4 stays empty.
const cRule runtTimed = All(&isRunt, IsNot(searchWfmRuntQual, eTimeQual::none));
constexpr tMenuText eventsFound{"Search events found"}, needsLister{"Packets are found when the lister shows them"};

// --- Packets of a bus. What a condition doesn't need isn't there.

template <eSerialDecodeMode protocol>
cRule Searches() {
    // The searched bus follows from the distance to serial1: serial2 gives bus 1. The modes for
    // waveforms give a negative number, and the test for that must come first so that no bus below
    // 0 is asked for its protocol.
    const auto searches = [] {
        const int bus = int(searchMode.Get()) - int(eSearchMode::serial1);
        return bus >= 0 && serialDecodeMode.Get(bus) == protocol;
    };
    // The result changes with the search mode and also when a bus gets another protocol, so both
    // controls are named.
    return When(searches, {&searchMode, &serialDecodeMode});
}
// A search concerns one bus with one protocol, so at most one of these holds. That lets the
// protocols share the same positions in the menu.
const cRule i2c = Searches<eSerialDecodeMode::i2c>(), spi = Searches<eSerialDecodeMode::spi>(),
            can = Searches<eSerialDecodeMode::can>(), lin = Searches<eSerialDecodeMode::lin>(),
            flexRay = Searches<eSerialDecodeMode::flexRay>(), uart = Searches<eSerialDecodeMode::uart>(),
            i2s = Searches<eSerialDecodeMode::i2s>(), m1553 = Searches<eSerialDecodeMode::m1553>(),
            a429 = Searches<eSerialDecodeMode::a429>();

using enum eCompared;

// Each rule asks for the protocol and for a part of the packet that the chosen condition compares.
// The bare words address, data and so on are enumerators here, while the texts of the softkeys
// have label:: before them.
const cRule i2cAddress = All(&i2c, Compares(searchI2cMode, address)),
            i2cWithData = All(&i2c, Compares(searchI2cMode, data)),
            i2cSecond = All(&i2c, Compares(searchI2cMode, secondByte)),
            i2cQualified = All(&i2c, Compares(searchI2cMode, qualifier));
const cRule canId = All(&can, Compares(searchCanMode, address)), canWithData = All(&can, Compares(searchCanMode, data));
const cRule linId = All(&lin, Compares(searchLinMode, address)), linWithData = All(&lin, Compares(searchLinMode, data));
// Frame id, cycle and data have a rule each, since a condition may need them separately.
const cRule frameId = All(&flexRay, Compares(searchFrayMode, address)),
            frameCycle = All(&flexRay, Compares(searchFrayMode, cycle)),
            frameData = All(&flexRay, Compares(searchFrayMode, data));
const cRule uartByData = All(&uart, Compares(searchUartMode, data));
// A single word and a range both need the channel and the word, so either of them brings the two
// softkeys.
const cRule i2sWord = All(&i2s, Any(Compares(searchI2sMode, data), Compares(searchI2sMode, range)));
const cRule m1553Address = All(&m1553, Compares(searchM1553Mode, address)),
            m1553Bits = All(&m1553, Compares(searchM1553Mode, data));
const cRule a429ByLabel = All(&a429, Compares(searchA429Mode, address)),
            a429Bits = All(&a429, Compares(searchA429Mode, data));
// Keeps the copy menu to searches of waveforms and to no search at all. Position 5 is thereby free
// for FlexRay data and for the bits of MIL-STD-1553.
const cRule ofWaveform = IsOneOf(searchMode, {eSearchMode::off, eSearchMode::edge, eSearchMode::pulseWidth,
                                              eSearchMode::edgeTransition, eSearchMode::runt});

// As the list has it.
std::string UartData(const cCtrl&) {
    // Takes the base of the bus that is searched, which needn't be the one selected in the serial
    // menu. The softkey lists uartBase as a further read for this reason.
    return CharacterText(searchUartData, uartBase.Get(SearchedBus()));
}

// The text of softkeys for bit patterns. The counts have "#Bits" in label::bits.
constexpr tMenuText searchFor{"Search for"}, bytes{"#Bytes"}, bits{"Bits"};

// How many there are; "(?)": only the points of the screen could be searched.
std::string EventsFound() {
    // Comes before the result is fetched, so an inactive search of a bus shows the hint and not a
    // number. The comparison needs the serial modes to stand after those for waveforms.
    if (searchMode >= eSearchMode::serial1 && !searchActive) return MenuText(needsLister);
    const auto result = SearchResult();
    // With 12 events and more beyond them the text ends in ">=12", and a reduced search adds "(?)"
    // after the number.
    return MenuText(eventsFound) + ": " + (result->hasMore ? ">=" : "") + std::to_string(result->events.size()) +
           (result->isReduced ? "(?)" : "");
}

// Many softkeys share a position, and their rules decide which one is there, so rules on the same
// position must exclude each other. A pulse search with a range has source, polarity, qualifier
// and "Width" on 1 to 4. A CAN search shows the id and its bits together, and the number of bytes
// only if the condition compares data.
const cMenu search({.id = eMenuId::search,
                    .title = "Search Menu",
                    .summary = EventsFound,
                    .summaryReads = {&searchMode, &searchActive, &navigateSearchWfmEvents}},
                   {{.position = 0, .kind = choice, .target = &searchMode, .label = "Search", .master = &searchState},
                    {1, choice, &searchWfmEdgeSrc, label::source, &isEdge},
                    {2, choice, &searchWfmEdgeSlope, label::slope, &isEdge},
                    {1, choice, &searchWfmGlitchSrc, label::source, &isPulse},
                    {2, choice, &searchWfmGlitchPolarity, label::polarity, &isPulse},
                    {3, choice, &searchWfmGlitchMode, label::qualifier, &isPulse},
                    {4, number, &searchWfmGlitchMinWidth, label::longerThan, &pulseAbove},
                    {4, number, &searchWfmGlitchMaxWidth, label::shorterThan, &pulseBelow},
                    {4, submenu, menus::searchWidths, "Width", &pulseWithin},
                    {1, choice, &searchWfmEdgeTransSrc, label::source, &isTransition},
                    {2, choice, &searchWfmEdgeTransSlope, label::slope, &isTransition},
                    {3, choice, &searchWfmEdgeTransQual, label::qualifier, &isTransition},
                    {4, number, &searchWfmEdgeTransQualTime, label::time, &isTransition},
                    {1, choice, &searchWfmRuntSrc, label::source, &isRunt},
                    {2, choice, &searchWfmRuntPolarity, label::polarity, &isRunt},
                    {3, choice, &searchWfmRuntQual, label::qualifier, &isRunt},
                    {4, number, &searchWfmRuntQualTime, label::time, &runtTimed},
                    {5, submenu, menus::searchCopies, "Copy", &ofWaveform},

                    {1, choice, &searchI2cMode, searchFor, &i2c},
                    As(I2cAddress, {2, number, &searchI2cAddr, label::address, &i2cAddress}),
                    {2, choice, &searchI2cDataQual, label::qualifier, &i2cQualified},
                    As(HexOrAny<2>, {3, number, &searchI2cData, label::data, &i2cWithData}),
                    As(HexOrAny<2>, {4, number, &searchI2cData2, "Data2", &i2cSecond}),

                    {1, choice, &searchSpiMode, searchFor, &spi},
                    {2, number, &searchSpiWordCnt, "#Words", &spi},
                    {3, submenu, menus::searchSpi, label::data, &spi},

                    {1, choice, &searchCanMode, searchFor, &can},
                    {2, choice, &searchCanAddrMode, "ID", &canId},
                    {3, number, &searchCanDataLength, bytes, &canWithData},
                    {4, submenu, eMenuId::searchCan, bits, &canId},

                    {1, choice, &searchLinMode, searchFor, &lin},
                    As(HexOrAny<2>, {2, number, &searchLinFrameId, label::frameId, &linId}),
                    {3, number, &searchLinDataLength, bytes, &linWithData},
                    {4, submenu, eMenuId::searchLin, label::data, &linWithData},

                    {1, choice, &searchFrayMode, searchFor, &flexRay},
                    As(AllOr<0>, {2, number, &searchFrayFrameId, label::frameId, &frameId}),
                    As(AllOr<-1>, {3, number, &searchFrayCycNum, "Cycle", &frameCycle}),
                    {4, number, &searchFrayDataLength, bytes, &frameData},
                    {5, submenu, eMenuId::searchFlexRay, label::data, &frameData},

                    {1, choice, &searchUartMode, searchFor, &uart},
                    {2, choice, &searchUartDataQual, label::qualifier, &uartByData},
                    As(UartData, {3, number, &searchUartData, label::data, &uartByData}, {&uartBase}),

                    {1, choice, &searchI2sMode, searchFor, &i2s},
                    {2, choice, &searchI2sAudioChan, "Channel", &i2sWord},
                    {3, submenu, eMenuId::searchI2s, "Word", &i2sWord},

                    {1, choice, &searchM1553Mode, searchFor, &m1553},
                    As(HexOrAny<2>, {2, number, &searchM1553Rta, "RTA", &m1553Address}),
                    PlaceSoftkey(3, searchM1553BitDataSel, "Bit", &m1553Bits),
                    {4, choice, &searchM1553BitDataValue, "Value", &m1553Bits},
                    AllBitsSoftkey(5, bits, &m1553Bits),

                    {1, choice, &searchA429Mode, searchFor, &a429},
                    As(A429Label, {2, number, &searchA429Label, label::label, &a429ByLabel}),
                    {3, submenu, eMenuId::searchA429Bits, bits, &a429Bits}});

// Has the same rule as the softkey that leads here, so it applies only while the qualifier is a
// range. The lower limit is labelled "Time >" and the upper one "Time <": a pulse is wanted
// between them.
const cMenu widths(
    {.id = menus::searchWidths, .title = "Search Width Menu", .rule = &pulseWithin, .fallback = eMenuId::search},
    {{0, number, &searchWfmGlitchRangeMinWidth, label::longerThan},
     {1, number, &searchWfmGlitchRangeMaxWidth, label::shorterThan}});

// Copying depends on the search mode and the trigger mode alike, in this direction and in the
// other, so both rules read both controls.
const cRule canCopyTo = When(CanSearchCopyToTrigger, {&searchMode, &trigMode});
const cRule canCopyFrom = When(CanSearchCopyFromTrigger, {&searchMode, &trigMode});
const cRule canUndo = When([] { return IsUndoAvailable(searchCopyUndo); }, {&searchCopyUndo});

// The rules stand in the last field here. The field in which the search menu has its rules is
// null, so these softkeys don't depend on them for their place.
const cMenu copies({.id = menus::searchCopies, .title = "Search Copy Menu"},
                   {{0, action, &searchCopyToTrigger, "Copy to", nullptr, "Trigger", &canCopyTo},
                    {1, action, &searchCopyFromTrigger, "Copy from", nullptr, "Trigger", &canCopyFrom},
                    {2, action, &searchCopyUndo, "Undo", nullptr, "Copy", &canUndo}});

const cRule bySegments = Is(navigateMode, eNavigateMode::segments);

// Needs navigation by search and a bus as what is searched. With a search for edges, for instance,
// this doesn't hold.
const cRule byPackets =
    All(Is(navigateMode, eNavigateMode::search),
        IsOneOf(searchMode, {eSearchMode::serial1, eSearchMode::serial2, eSearchMode::serial3, eSearchMode::serial4}));

// Position 1 has the play mode for segments or the auto zoom for packets. The two need different
// values of navigateMode and can't meet, and in other modes the position is empty. The status text
// draws on many settings, so one that it comes to use must be added to the reads.
const cMenu navigate({.id = eMenuId::navigate,
                      .title = "Navigate Menu",
                      .summary = NavigationStatus,
                      .summaryReads = {&navigateMode, &navigateTimeDir, &navigateSegsDir, &navigatePlayMode,
                                       &searchActive, &navigateSearchWfmEvents, &indexSegment, &acqSegments,
                                       &indexedTimeTag}},
                     {{0, choice, &navigateMode, "Navigate"},
                      {1, choice, &navigatePlayMode, "Play Mode", &bySegments},
                      {1, onOff, &navigateAutoZoom, "Auto Zoom", &byPackets}});

}  // namespace
}  // namespace orvista
