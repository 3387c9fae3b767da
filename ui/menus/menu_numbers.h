/*
 * Gives names to menu numbers, so that a menu and the softkey that opens it agree on one value at
 * compile time. The menu puts the constant into its head as id, and a submenu row names the same
 * constant as its target. The cMenu constructor uses that number as an index into the table of
 * menus, so two menus must not share one. CheckMenus reports a clash when the program starts.
 */
#pragma once

// Menus that only their own softkeys open. Their numbers are those that nobody else uses.

#include "settings/ui/menu_ids.h"

namespace orvista::menus {

// The braces reject a number that doesn't fit the underlying type of eMenuId.
inline constexpr eMenuId displayMore{2};
inline constexpr eMenuId clearMeasurements{18};
inline constexpr eMenuId measureSettings{19};
inline constexpr eMenuId digitalBus{21};
inline constexpr eMenuId digitalThresholds{22};
// Used twice in the math menus: as the id of the second menu and as the target of "More" in the
// first.
inline constexpr eMenuId mathMore{33};
inline constexpr eMenuId spiSignals{36};
inline constexpr eMenuId spiClock{38};
inline constexpr eMenuId spiMosi{39};
inline constexpr eMenuId spiMiso{40};
inline constexpr eMenuId spiSelect{41};
inline constexpr eMenuId canSettings{44};
inline constexpr eMenuId linSignals{45};
inline constexpr eMenuId linSettings{46};
inline constexpr eMenuId flexRaySignals{47};
inline constexpr eMenuId flexRaySettings{48};
inline constexpr eMenuId uartSignals{49};
inline constexpr eMenuId uartBus{50};
inline constexpr eMenuId uartRate{51};
inline constexpr eMenuId uartTrigger{52};
inline constexpr eMenuId uartSettings{53};
inline constexpr eMenuId maskSetup{55};
inline constexpr eMenuId maskAutomatic{57};
inline constexpr eMenuId serialTrigger{58};
inline constexpr eMenuId io{59};
inline constexpr eMenuId utilityOptions{60};
inline constexpr eMenuId preferences{61};
inline constexpr eMenuId service{69};
inline constexpr eMenuId clock{71};
inline constexpr eMenuId screenSaver{73};
inline constexpr eMenuId pastimes{75};
inline constexpr eMenuId spiBus{77};
inline constexpr eMenuId canBus{78};
inline constexpr eMenuId rearPanel{81};
inline constexpr eMenuId print{85};
inline constexpr eMenuId flexRayBus{88};
// A gap in this list isn't free by that alone, as the enumerators of eMenuId, such as
// eMenuId::math, are places in the same table.
inline constexpr eMenuId maskOnError{89};
inline constexpr eMenuId listerSettings{91};
inline constexpr eMenuId powerSignals{92};
inline constexpr eMenuId annotation{93};
inline constexpr eMenuId lanSettings{94};
inline constexpr eMenuId i2sBus{96};
inline constexpr eMenuId a429Bus{97};
inline constexpr eMenuId a429Signals{101};
inline constexpr eMenuId m1553Signals{102};
inline constexpr eMenuId searchValues{104};
inline constexpr eMenuId referenceSettings{105};
inline constexpr eMenuId searchSpi{110};
inline constexpr eMenuId generatorSettings{116};
inline constexpr eMenuId generatorPresets{117};
inline constexpr eMenuId generatorModulation{118};
inline constexpr eMenuId arbCreate{119};
inline constexpr eMenuId arbWaveform{120};
inline constexpr eMenuId arbEditor{121};
inline constexpr eMenuId sequenceTerms{122};
inline constexpr eMenuId edgeThenEdge{123};
inline constexpr eMenuId printOptions{124};
// The lines aren't in strict order: 134 stands before 127, and 137 before 130. Look through the
// whole list before taking a number.
inline constexpr eMenuId searchWidths{134};
inline constexpr eMenuId cableCalibration{127};
inline constexpr eMenuId searchCopies{128};
inline constexpr eMenuId probeSettings{129};
inline constexpr eMenuId measureStatistics{137};
inline constexpr eMenuId powerHarmonics{130};
inline constexpr eMenuId powerInrush{131};
inline constexpr eMenuId powerSettings{133};
// The highest number here. A menu with this id needs a table of at least 140 places, because the
// constructor of cMenu doesn't check the range.
inline constexpr eMenuId probePairs{139};

}  // namespace orvista::menus
