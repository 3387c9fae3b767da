/*
 * Declares the static functions that take bus, GPIO, I2C and UART traffic to the board; they keep
 * no state of their own, as all of it lives in the Board they are given.
 */
#pragma once

// Where the functions of bus.h enter the board. Called with the lock held.

#include "board/board.h"
#include "board/bus.h"

namespace board {

struct Door {
    static std::uint32_t Read(Board& board, Window window, std::uint32_t offset, Width width);
    static void Write(Board& board, Window window, std::uint32_t offset, Width width, std::uint32_t value);
    // The offset moves on by 4 for each word.
    static void ReadBlock(Board& board, Window window, std::uint32_t offset, std::span<std::uint32_t> words);
    static void WriteBlock(Board& board, Window window, std::uint32_t offset, std::span<const std::uint32_t> words);
    // The offset stays the same for all words, as a port or FIFO needs.
    static void ReadPort(Board& board, Window window, std::uint32_t offset, std::span<std::uint32_t> words);
    static void WritePort(Board& board, Window window, std::uint32_t offset, std::span<const std::uint32_t> words);
    static void SetGpio(Board& board, int line, bool high);
    // False also when nothing answers at the address.
    static bool I2cWrite(Board& board, std::uint8_t address, std::span<const std::uint8_t> bytes);
    static bool I2cRead(Board& board, std::uint8_t address, std::uint8_t reg, std::span<std::uint8_t> bytes);
    static void UartWrite(Board& board, std::span<const std::uint8_t> bytes);
    static std::size_t UartRead(Board& board, std::span<std::uint8_t> bytes);  // what has come; 0 = nothing yet
    static void SetUartSpeed(Board& board, int baud);
};

}  // namespace board
