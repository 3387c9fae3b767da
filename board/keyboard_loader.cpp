/*
 * Plays a boot loader that takes commands byte by byte, changes a flash image and answers through
 * the callback given at construction. Receive waits for a run of zero bytes at the current speed,
 * gathers bytes until a command is complete and hands it to Obey. Restart resets the lock, speed,
 * errors and half-received bytes, but leaves the flash as it is.
 */
#include "board/keyboard_loader.h"

#include <algorithm>

namespace board {

using namespace orvista::loader;

namespace {

// Whole length, command byte included: programPage is that byte, two of address and a page. An
// unknown command counts as one byte, so Obey drops it at once.
std::size_t LengthOf(std::uint8_t command) {
    switch (command) {
        case programPage:
            return 3 + pageSize;
        case eraseAll:
            return 2;
        case checkId:
            return 1 + idCheck.size();
        case readPage:
            return 3;
        default:
            return 1;
    }
}

}  // namespace

void KeyboardLoader::Restart(bool runs) {
    mRuns = runs;
    mIsUnlocked = false;
    mSpeed = firstSpeed;
    mZeros = 0;
    mErrors = 0;
    mReceived.clear();
}

void KeyboardLoader::Receive(std::span<const std::uint8_t> bytes, int speed) {
    constexpr int zerosNeeded = 16;
    if (!mRuns || speed != mSpeed) return;
    for (const std::uint8_t byte : bytes) {
        // The zeros never reach mReceived. The count then stays at 16 until Restart, so a raised
        // speed needs no new run.
        if (mZeros < zerosNeeded) {
            mZeros = byte == 0 ? mZeros + 1 : 0;
            continue;
        }
        mReceived.push_back(byte);
        if (mReceived.size() < LengthOf(mReceived.front())) continue;
        Obey(mReceived);
        mReceived.clear();
    }
}

// Of a command with two bytes of address; empty beyond the flash.
std::span<std::uint8_t> KeyboardLoader::PageAt(std::span<const std::uint8_t> command) {
    // Bytes 0x12 and 0x01 give 0x11200.
    const std::uint32_t address = command[1] << 8 | command[2] << 16;
    if (address < flashStart || address - flashStart >= mFlash.size()) return {};
    return std::span(mFlash).subspan(address - flashStart, pageSize);
}

bool KeyboardLoader::Fails(std::uint8_t bit) {
    if (mIsUnlocked && !mIsWorn) return false;
    mErrors |= bit;
    return true;
}

void KeyboardLoader::Obey(std::span<const std::uint8_t> command) {
    switch (command[0]) {
        case keepSpeed:
            return Answer({keepSpeed});
        case raiseSpeed:
            Answer({raiseSpeed});
            mSpeed = workingSpeed;
            return;
        case tellVersion:
            return Answer({'V', 'E', 'R', '.', '1', '.', '0', '0'});
        case readStatus:
            return Answer({static_cast<std::uint8_t>(ready | mErrors), mIsUnlocked ? unlocked : std::uint8_t{0}});
        case clearStatus:
            mErrors = 0;
            return;
        case checkId:
            // A wrong identifier also locks a loader that was unlocked.
            mIsUnlocked = std::ranges::equal(command.subspan(1), idCheck);
            return;
        case eraseAll:
            // Without the right confirmation Fails isn't asked, so no error bit is set.
            if (command[1] == eraseConfirmed && !Fails(eraseFailed)) mFlash.fill(erased);
            return;
        case readPage:
            if (mIsUnlocked) mSend(PageAt(command));
            return;
        // The transform stops at the shorter range, so an address beyond the flash changes
        // nothing.
        case programPage:
            // Writing only takes bits away; erasing brings them back.
            if (!Fails(programFailed))
                std::ranges::transform(PageAt(command), command.subspan(3), PageAt(command).begin(), std::bit_and<>());
            return;
    }
}

}  // namespace board
