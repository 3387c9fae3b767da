#pragma once

#include "controls/controls.h"
#include "controls/enumerations/serial_i2s.h"
#include "remote/commands/bit_patterns.h"
#include "remote/engine/remote_call.h"

namespace orvista {

// Data and identifiers that a serial bus triggers on or that a search looks for: texts with a character for each bit,
// or for searches a hexadecimal digit for four. Where open bits keep them from being a number or its digits, they are
// answered in bits, and taken so in every notation: each answer brings its pattern back.

// How a program wants to write and read it, where it can choose.
enum class eNotation { asWritten, hexadecimal, binary, decimal };

// What of the setting's text is in use.
struct tField {
    int first = 0;
    int count = 0;
    bool lowestFirst = false;
};

struct tSerialPattern {
    ctrl::cStringCtrl& setting;
    tField (*field)(int bus);
    const eNotation* notations = nullptr;  // by bus; none: as written
    bool onlyBits = false;                 // no hexadecimal digits
    bool isExact = false;                  // shorter and longer texts are refused
    bool hasDigits = false;                // the setting holds hexadecimal digits
    bool answersDigits = false;            // ... or its bits are answered so
    // The data are signed numbers, and some conditions leave out the highest or the lowest one.
    eI2sTrigger (*condition)(int bus) = nullptr;
};

// `bus` is also the setting's mux index, where it has one.
Happening SetSerialPattern(const tSerialPattern& pattern, std::string_view text, int bus);
std::string SerialPatternText(const tSerialPattern& pattern, int bus);

// A number whose highest bit of so many is its sign.
int SignExtended(int value, int bits);

}  // namespace orvista
