// The serial protocols: what all rooms need to know of one is its row. What a single room knows of it (its commands,
// how its frames are decoded) stands there, in a file that registers it: controls/rows_for.h.
#pragma once

#include <initializer_list>
#include <span>

#include "controls/enumerated_control.h"
#include "controls/enumerations/serial_bus.h"
#include "controls/signal_sources.h"

namespace orvista::ctrl {

// One of the signals that a bus consists of.
struct tBusLine {
    cEnumCtrl<eChanId>* source;  // for each bus
    const char* name;            // labels the channel, followed by the bus's number: "SCL1"
    // Where another setting decides on the name. Without one the line isn't in use.
    const char* (*nameOn)(int bus) = nullptr;
    cCtrl* namedBy = nullptr;

    const char* NameOn(int bus) const { return nameOn ? nameOn(bus) : name; }
    bool IsUsed(int bus) const { return *NameOn(bus) && !source->IsEmpty(bus); }
};

// Who decodes it, and so which buses can listen to the same signals.
enum class eBusDecoder {
    none,
    shared,      // in the acquisition ASIC, where only buses with two levels take a signal for themselves
    own,         // in the FPGA: each bus has its own signals
    ownChannel,  // ... which are analog channels
};

struct tProtocol {
    eSerialDecodeMode mode;
    const char* name;   // as lists of triggers add it: "Serial 1 (I2C)"
    const char* label;  // of its rows on the screen, with | between them
    int sign;           // in the symbol font
    int rows;           // that a decoded bus takes on the screen
    eBusDecoder decoder;
    bool twoLevels;  // compares its signal with an upper and a lower level
    std::initializer_list<tBusLine> lines;
};

std::span<const tProtocol> Protocols();
const tProtocol& ProtocolOf(eSerialDecodeMode mode);
// The one that a bus carries.
const tProtocol& ProtocolOf(int bus);

// That a bus takes on the screen now: 0 while it isn't decoded.
int DecodeRowCount(int bus);

// Adds what the bus listens to.
void AddBusSources(cSourceSet& sources, int bus);

// All by which buses find their signals.
extern cCtrlList busSignals;

}  // namespace orvista::ctrl
