/*
 * Defines the softkey texts once as inline constexpr objects, so the menus that include them share
 * one object for a name, and an edit here reaches their tables together. The tables hand them over
 * as the label of a softkey, written label::source and so on. The prefix matters: the search and
 * serial menus also bring enumerators such as data and address into scope, and without it those
 * are meant.
 */
#pragma once

// Labels that softkeys of several menus have. Our own have numbers 9480 to 9599; those of a single menu stand in its
// file and have numbers 2610 to 2999.

#include "controls/menu_texts.h"

namespace orvista::label {

inline constexpr tMenuText source{"Source"};
inline constexpr tMenuText threshold{"Threshold"};
inline constexpr tMenuText probe{"Probe"};
inline constexpr tMenuText fine{"Fine"};
inline constexpr tMenuText autoSetup{"Auto Setup"};
inline constexpr tMenuText lower{"Lower"};
inline constexpr tMenuText middle{"Middle"};
inline constexpr tMenuText upper{"Upper"};
inline constexpr tMenuText slope{"Slope"};
inline constexpr tMenuText polarity{"Polarity"};
inline constexpr tMenuText settings{"Settings"};
inline constexpr tMenuText signals{"Signals"};
inline constexpr tMenuText busConfig{"Bus Config"};
inline constexpr tMenuText qualifier{"Qualifier"};
inline constexpr tMenuText time{"Time"};
inline constexpr tMenuText longerThan{"Time >"};
inline constexpr tMenuText shorterThan{"Time <"};
inline constexpr tMenuText level{"Level"};
inline constexpr tMenuText units{"Units"};
inline constexpr tMenuText scale{"Scale"};
inline constexpr tMenuText offset{"Offset"};
inline constexpr tMenuText clock{"Clock"};
inline constexpr tMenuText data{"Data"};
inline constexpr tMenuText baudRate{"Baud Rate"};
inline constexpr tMenuText userBaud{"User Baud"};
inline constexpr tMenuText base{"Base"};
inline constexpr tMenuText bitOrder{"Bit Order"};
inline constexpr tMenuText address{"Address"};
// A number of bits. The search and serial menus each define a constant bits of their own with the
// text "Bits", so there label::bits and bits give different softkeys.
inline constexpr tMenuText bits{"#Bits"};
inline constexpr tMenuText cycles{"Cycles"};
inline constexpr tMenuText duration{"Duration"};
inline constexpr tMenuText voltage{"Voltage"};
inline constexpr tMenuText current{"Current"};
inline constexpr tMenuText apply{"Apply"};
inline constexpr tMenuText mode{"Mode"};
inline constexpr tMenuText type{"Type"};
inline constexpr tMenuText label{"Label"};
inline constexpr tMenuText options{"Options"};
inline constexpr tMenuText frameId{"Frame ID"};
// The serial trigger menu puts this text on position 0 for the condition of whichever protocol the
// bus has.
inline constexpr tMenuText when{"Trigger on"};
inline constexpr tMenuText display{"Display"};
inline constexpr tMenuText samplePoint{"Sample Point"};
inline constexpr tMenuText signal{"Signal"};
inline constexpr tMenuText maxVoltage{"Max Voltage"};
inline constexpr tMenuText steadyVoltage{"Steady Vout"};
inline constexpr tMenuText cancel{"Cancel"};
inline constexpr tMenuText ok{"OK"};

}  // namespace orvista::label
