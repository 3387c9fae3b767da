#pragma once

// The serial boot loader of the keyboard's controller, which writes its flash. It starts with the mode line low.

#include <array>
#include <cstdint>

namespace orvista::loader {

inline constexpr std::uint32_t flashStart = 0x4000, pageSize = 256;
inline constexpr int pages = 192;

inline constexpr int firstSpeed = 9600, workingSpeed = 57600;  // bits per second, before and after the handshake

enum eCommand : std::uint8_t {
    programPage = 0x41,  // two bytes of address, the middle one first, then the page
    clearStatus = 0x50,
    readStatus = 0x70,  // answers two bytes
    eraseAll = 0xA7,    // with eraseConfirmed
    keepSpeed = 0xB0,   // both are answered by themselves
    raiseSpeed = 0xB3,
    checkId = 0xF5,      // with where the code stands, its length, and the code
    tellVersion = 0xFB,  // answers eight characters: "VER.1.00"
    readPage = 0xFF,     // two bytes of address; answers the page
};
inline constexpr std::uint8_t eraseConfirmed = 0xD0;

// Both bytes of the status when all is well and the code was right.
inline constexpr std::uint8_t ready = 0x80, unlocked = 0x0C;
inline constexpr std::uint8_t eraseFailed = 0x20, programFailed = 0x10;  // more bits of the first one

// The code that protects the flash, behind the place where it stands and its length.
inline constexpr std::array<std::uint8_t, 11> idCheck{0xDF, 0xFF, 0x00, 0x07, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF};

}  // namespace orvista::loader
