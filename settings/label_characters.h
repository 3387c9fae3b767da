#pragma once

namespace orvista::ctrl {

// What the labels of channels, buses, functions and reference waveforms are made of, and how many of them fit.
inline constexpr char labelCharacters[] = "ABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789_~!#-+:./\\ ";
constexpr int labelLength = 10;

}  // namespace orvista::ctrl
