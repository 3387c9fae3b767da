#pragma once

// The firmware of the keyboard's controller, which the instrument carries, and the way into its flash: the controller's
// own boot loader. The instrument updates a controller that has another version when it starts.

#include <cstdint>
#include <span>

namespace orvista {

inline constexpr int kbImageVersion = 32;

// The steps in their order. Each tells in the debug output what it does; false when it failed.
class cKbProgrammer {
public:
    bool InitUart();  // the controller runs its boot loader from now on, until RestoreKbUart
    bool Unlock();
    bool EraseAll();
    bool BlankCheck();
    bool WriteAll();
    bool VerifyAll();

    bool Program();  // all of them; then the controller runs the new firmware

private:
    void Send(std::span<const std::uint8_t> bytes);
    bool Receive(std::span<std::uint8_t> answer, int limitMs);  // all of it, in time
    bool SetKeyboardBaudRate();
    bool CheckBootVersion();
    bool ReadStatus();
    bool AwaitReady(int stepMs);
    bool ReadPage(std::uint32_t address, std::span<std::uint8_t> page);
};

}  // namespace orvista
