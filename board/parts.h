#pragma once

// What a board consists of; for the board's own files only.

#include <array>
#include <chrono>
#include <deque>
#include <map>
#include <vector>

#include "board/asic_file.h"
#include "board/board.h"

namespace board {

struct Board::Parts {
    std::vector<AsicFile> asics;
    std::array<std::vector<WriteHandler>, reg::asicCount> writes;
    std::array<ReadHandler, reg::asicCount> reads;
    std::map<reg::Asic, std::function<void(int, std::span<const std::uint32_t>)>> ports;

    std::array<std::uint32_t, reg::fpga::count> fpga{};
    std::array<std::vector<std::function<void(std::uint32_t)>>, reg::fpga::count> fpgaWrites;
    std::array<std::function<std::uint32_t()>, reg::fpga::count> fpgaReads;
    std::function<void(std::span<std::uint32_t>)> fifo;
    std::uint32_t interrupts = 0;  // latched sources
    std::uint32_t lasting = 0;     // those whose cause is still there: they latch again at once

    std::array<bool, 32> gpio{};
    std::array<std::function<void(bool)>, 32> gpioHandlers;
    std::map<std::uint8_t, I2cDevice> i2c;
    std::function<void(std::span<const std::uint8_t>)> uart;
    std::deque<std::uint8_t> uartToCpu;
    int uartSpeed = 9600;

    std::multimap<Time, std::function<void()>> actions;
    std::multimap<std::chrono::steady_clock::time_point, std::function<void()>> byHand;
    struct Entry {
        std::string help;
        std::function<std::string(Command&)> handler;
    };
    std::map<std::string, Entry> commands;
    std::vector<std::function<std::string()>> status;

    std::unordered_map<std::type_index, Device*> byType;  // null while it is being made
    std::vector<std::unique_ptr<Device>> devices;
    std::function<void()> wake;  // tells those who wait for an interrupt, a byte or the next action
};

// What an ASIC and the FPGA answer at rest, and the parts that need no device model of their own.
void InstallAsicBasics(Board& board);
void SetAsicRest(Board& board);
void InstallFpgaBasics(Board& board);
void InstallBoardCommands(Board& board);

}  // namespace board
