#pragma once

// The one door between the drivers and the instrument board. Everything above it is the product;
// what stands below answers register by register.

#include <cstdint>
#include <span>
#include <string>

namespace board {

// The board's address windows. The last one reaches every acquisition ASIC at once.
enum class Window : std::uint8_t { fpga, asicMaster, asicSlave, asicAll };

enum class Width : std::uint8_t { byte, half, word };

// Single accesses act: a write may start something, a read may count or clear.
std::uint32_t Read(Window window, std::uint32_t offset, Width width);
void Write(Window window, std::uint32_t offset, Width width, std::uint32_t value);

// Block accesses. Memory windows advance by word; a port (a FIFO, a font stream) takes or gives word after word.
void ReadBlock(Window window, std::uint32_t offset, std::span<std::uint32_t> words);
void WriteBlock(Window window, std::uint32_t offset, std::span<const std::uint32_t> words);
void ReadPort(Window window, std::uint32_t offset, std::span<std::uint32_t> words);
void WritePort(Window window, std::uint32_t offset, std::span<const std::uint32_t> words);

// The board's other lines.
std::uint32_t ReadAdc(
    int input);  // identification and supply voltages: count in the upper half, volts = count x 2.5 / 1023
void SetGpio(int line, bool high);
bool GetGpio(int line);
void SetInterruptHandler(void (*handler)());  // called when the board raises its one interrupt line; null = none
bool I2cWrite(std::uint8_t address, std::span<const std::uint8_t> bytes);
bool I2cRead(std::uint8_t address, std::uint8_t reg, std::span<std::uint8_t> bytes);
void UartWrite(std::span<const std::uint8_t> bytes);                 // to the keyboard controller
std::size_t UartRead(std::span<std::uint8_t> bytes, int timeoutMs);  // what came from it; 0 = nothing in time
void SetUartSpeed(int baud);

// Switches the board on: reads "<root>/board.conf", opens "<root>/board.sock". False, with a sentence, when it can't.
bool PowerOn(const std::string& root, std::string& error);
void PowerOff();

}  // namespace board
