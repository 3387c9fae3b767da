#pragma once

// The front panel's own microcontroller: reports keys and knobs over the UART, and lights the lamps.

#include <array>
#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "board/board.h"
#include "board/keyboard_loader.h"
#include "board/probes.h"
#include "registers/front_panel.h"

namespace board {

class KeyboardController : public Device {
public:
    explicit KeyboardController(Board& board);

private:
    void Restart(bool resetLine);
    void Receive(std::span<const std::uint8_t> bytes);
    void Obey(std::span<const std::uint8_t> command);
    void Send(orvista::eKbMessage type, std::initializer_list<std::uint8_t> payload);
    void SendRow(int row);
    void SendSense(int channel);

    std::string Key(Command& command);
    std::string Knob(Command& command);
    std::string Lamps(Command& command) const;
    std::string Firmware(Command& command);
    void SetKey(int place, bool down);

    Board& mBoard;
    Probes& mProbes;
    const orvista::eKeyboard mId;
    const orvista::tPanelLayout& mLayout;
    KeyboardLoader mLoader;
    bool mRuns = true;  // its normal firmware, not the boot loader
    std::uint8_t mVersion;
    std::vector<std::uint8_t> mReceived;
    std::array<std::uint8_t, orvista::keyRows> mRows{};  // bit n: the key of column n is down
    std::array<bool, orvista::keyRows> mUsed{};          // a key was pressed there
    std::array<std::uint8_t, orvista::lampGroups> mLamps{};
    std::array<std::uint8_t, 256> mFetched{};  // what the last I2C read brought
};

}  // namespace board
