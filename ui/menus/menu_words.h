#pragma once

// Labels that softkeys of several menus have. Our own have numbers 9480 to 9599; those of a single menu stand in its
// file and have numbers 2610 to 2999.

#include "controls/menu_texts.h"

namespace orvista::label {

inline constexpr tMenuText source{143, "Source"};
inline constexpr tMenuText threshold{1720, "Threshold"};
inline constexpr tMenuText probe{15, "Probe"};
inline constexpr tMenuText fine{89, "Fine"};
inline constexpr tMenuText autoSetup{1890, "Auto Setup"};
inline constexpr tMenuText lower{104, "Lower"};
inline constexpr tMenuText middle{105, "Middle"};
inline constexpr tMenuText upper{106, "Upper"};
inline constexpr tMenuText slope{9480, "Slope"};
inline constexpr tMenuText polarity{9481, "Polarity"};
inline constexpr tMenuText settings{9482, "Settings"};
inline constexpr tMenuText signals{9483, "Signals"};
inline constexpr tMenuText busConfig{9484, "Bus Config"};
inline constexpr tMenuText qualifier{9485, "Qualifier"};
inline constexpr tMenuText time{9486, "Time"};
inline constexpr tMenuText longerThan{9487, "Time >"};
inline constexpr tMenuText shorterThan{9488, "Time <"};
inline constexpr tMenuText level{9489, "Level"};
inline constexpr tMenuText units{9490, "Units"};
inline constexpr tMenuText scale{9491, "Scale"};
inline constexpr tMenuText offset{9492, "Offset"};
inline constexpr tMenuText clock{9493, "Clock"};
inline constexpr tMenuText data{9494, "Data"};
inline constexpr tMenuText baudRate{9495, "Baud Rate"};
inline constexpr tMenuText userBaud{9496, "User Baud"};
inline constexpr tMenuText base{9497, "Base"};
inline constexpr tMenuText bitOrder{9498, "Bit Order"};
inline constexpr tMenuText address{9499, "Address"};
inline constexpr tMenuText bits{9500, "#Bits"};
inline constexpr tMenuText cycles{9501, "Cycles"};
inline constexpr tMenuText duration{9502, "Duration"};
inline constexpr tMenuText voltage{9503, "Voltage"};
inline constexpr tMenuText current{9504, "Current"};
inline constexpr tMenuText apply{9505, "Apply"};
inline constexpr tMenuText mode{9506, "Mode"};
inline constexpr tMenuText type{9507, "Type"};
inline constexpr tMenuText label{9508, "Label"};
inline constexpr tMenuText options{9509, "Options"};
inline constexpr tMenuText frameId{9510, "Frame ID"};
inline constexpr tMenuText when{9511, "Trigger on"};
inline constexpr tMenuText display{9512, "Display"};
inline constexpr tMenuText samplePoint{9513, "Sample Point"};
inline constexpr tMenuText signal{9514, "Signal"};
inline constexpr tMenuText maxVoltage{9515, "Max Voltage"};
inline constexpr tMenuText steadyVoltage{9516, "Steady Vout"};
inline constexpr tMenuText cancel{345, "Cancel"};
inline constexpr tMenuText ok{346, "OK"};

}  // namespace orvista::label
