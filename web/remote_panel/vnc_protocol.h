#pragma once

// What the core and the program that serves its screen to viewers (tools/vnc-server) say to each other. That program
// includes this header and links nothing of the core. They meet in three pieces of shared memory, which the core makes
// and removes; the name of the instance follows theirs.

#include <array>
#include <cstddef>
#include <cstdint>

#include "web/remote_panel/shared_queue.h"

namespace orvista::vnc {

inline constexpr char sharedDataName[] = "VncSharedData";
inline constexpr char eventQueueName[] = "VncEventQueue";      // from the server to the core
inline constexpr char controlQueueName[] = "VncControlQueue";  // from the core to the server

// What not every panel has, numbered behind its lamps.
enum ePanelHas { panelHasFourChannels = 28, panelHasIntensityKnob = 29 };

inline constexpr int screenWidth = 800, screenHeight = 480;

// The core writes it between a request for a frame and its answer, the server reads it between answer and next request.
struct tSharedData {
    struct tColour {
        std::uint8_t red, green, blue;
    };

    std::uint32_t size;                // of all this
    std::array<char, 64> description;  // of the instrument, for the viewer's title; ends with a zero
    std::uint32_t width, height, bitsPerPixel;
    std::array<std::uint8_t, 4> reserved;
    std::uint32_t colourMapSize;  // from here to frameBytes, in bytes
    std::uint32_t colours;
    std::uint8_t hasColourMap;
    std::array<tColour, 256> colourMap;
    std::uint32_t frameBytes;
    std::array<std::uint8_t, screenWidth * screenHeight> frame;  // numbers of colours, row after row
    std::uint32_t end;
};
static_assert(offsetof(tSharedData, colourMap) == 93 && offsetof(tSharedData, frame) == 868);

struct tPoint {
    std::uint32_t x, y;
};

struct tEvent {  // tVncServerEventData
    enum eType : std::uint32_t {
        indicatorsWanted,  // answered by four messages with the panel's lamps
        stop,              // the server ends; answers `quit`
        frameWanted,       // answered by `frameReady`; one at a time
        keyChanged,
        pointerChanged,
        panelCommand,
    };
    struct tKey {
        std::uint32_t symbol;  // as X11 numbers them
        std::uint8_t pressed;
    };
    struct tPointer {
        tPoint at;
        std::uint32_t buttons;  // bits: left, middle, right, wheel up, wheel down
    };
    struct tPanelCommand {
        std::uint8_t command, first, second;
        std::array<std::uint32_t, 2> value;  // of a double, its low word first
    };

    eType type;
    union {
        tKey key;
        tPointer pointer;
        tPanelCommand panel;
    };
};
static_assert(sizeof(tEvent) == 16);

struct tControlMessage {  // tVncServeControlMessageData
    enum eType : std::uint32_t { quit, restart, frameReady, indicators };
    struct tRect {
        std::uint16_t left, right, bottom, top;  // inclusive
    };
    struct tFrame {
        std::array<tRect, 3> changed;
        std::uint32_t count;  // of those that count
    };
    struct tLamps {
        std::uint8_t group, bits;  // bit n: lamp 8 * group + n of eLamp, or ePanelHas behind them
    };

    eType type;
    union {
        tFrame frame;
        tLamps lamps;
    };
};
static_assert(sizeof(tControlMessage) == 32);

using tEventQueue = tSharedQueue<tEvent>;
using tControlQueue = tSharedQueue<tControlMessage>;

// A viewer's key symbols from here on stand for commands to the front panel: command, first and second argument in
// their lower bytes. X11 leaves this range to those who sell keyboards. The instrument's own page uses it.
inline constexpr std::uint32_t panelKeySymbols = 0x11000000;
// A viewer that sends this one is told which lamps shine and what the panel has: as text for the clipboard, 8
// hexadecimal digits.
inline constexpr std::uint32_t lampsWantedSymbol = panelKeySymbols | 0xFF0000;

}  // namespace orvista::vnc
