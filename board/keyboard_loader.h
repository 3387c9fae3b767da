#pragma once

// The boot loader of the keyboard's controller, and the flash that it writes. The firmware's version is its first byte.

#include <array>
#include <cstdint>
#include <functional>
#include <span>
#include <vector>

#include "registers/keyboard_loader.h"

namespace board {

class KeyboardLoader {
public:
    static constexpr std::uint8_t erased = 0xFF;

    explicit KeyboardLoader(std::function<void(std::span<const std::uint8_t>)> send) : mSend(std::move(send)) {
        mFlash.fill(erased);
        SetVersion(32, false);
    }

    std::uint8_t Version() const { return mFlash[0]; }
    void SetVersion(std::uint8_t version, bool isWorn) {
        mFlash[0] = version;
        mIsWorn = isWorn;
    }

    void Restart(bool runs);
    void Receive(std::span<const std::uint8_t> bytes, int speed);

private:
    void Obey(std::span<const std::uint8_t> command);
    void Answer(std::initializer_list<std::uint8_t> bytes) { mSend({bytes.begin(), bytes.size()}); }
    std::span<std::uint8_t> PageAt(std::span<const std::uint8_t> command);
    bool Fails(std::uint8_t bit);

    std::function<void(std::span<const std::uint8_t>)> mSend;
    std::array<std::uint8_t, orvista::loader::pages * orvista::loader::pageSize> mFlash;
    bool mIsWorn = false;  // neither erased nor written any more
    bool mRuns = false, mIsUnlocked = false;
    int mSpeed = 0, mZeros = 0;  // by which it measures the speed
    std::uint8_t mErrors = 0;
    std::vector<std::uint8_t> mReceived;
};

}  // namespace board
