#include "board/frame_manager.h"

namespace board {

namespace {

const Attach<FrameManager> attach;

constexpr Time frameTime = second / 60;

}  // namespace

FrameManager::FrameManager(Board& board) : mBoard(board) {
    const Place first{};  // a write reaches the others as well
    board.OnWrite(reg::fm_configC, [this, first](Place at, std::uint64_t value) {
        if (at == first) Configure(value);
    });
    board.OnWrite(reg::fm_strobe, [this, first](Place at, std::uint64_t command) {
        if (at == first) Receive(command);
    });
    board.OnRead(reg::fm_statusA, [this](Place) { return StatusA(); });
    board.OnRead(reg::fm_statusC, [this](Place) { return StatusC(); });
    board.OnRead(reg::frame_status,
                 [this](Place) { return static_cast<std::uint64_t>(mBoard.Now() / (frameTime / 4) & 3) << 9; });
}

void FrameManager::Reset() {
    mConfiguration = 0;
    mArmed = mRunning = mSecondFrame = false;
}

void FrameManager::Configure(std::uint64_t value) {
    constexpr std::uint64_t hold = 1, arm = 2;
    if ((value & arm) != 0 && (mConfiguration & arm) == 0) {
        mArmed = mRunning = true;
        mSecondFrame = !mSecondFrame;
    }
    if ((value & hold) != 0) mRunning = false;
    if ((value & hold) == 0 && (mConfiguration & hold) != 0) mRunning = true;
    mConfiguration = value;
}

void FrameManager::Receive(std::uint64_t command) {
    const auto tell = [this](Strobe strobe) {
        for (const auto& handler : mHandlers) handler(strobe);
    };
    switch (command) {
        case 1:
        case 2:
            mRunning = true;
            mArmed = false;
            return tell(Strobe::acquire);
        case 4:
            tell(Strobe::stop);  // a record that is complete by now is still drawn
            mRunning = mArmed = false;
            return;
        case 4 | 16:
            tell(Strobe::finish);
            mRunning = mArmed = false;
            return;
        case 16:
            mRunning = true;
            ++mDrawn;
            return tell(Strobe::draw);
        case 0x1A008:
            mRunning = true;
            return;  // pending plots come with their acquisition
        default:
            return;
    }
}

std::uint64_t FrameManager::StatusA() const {
    constexpr std::uint64_t frameDone = 1 << 14, armed = 1 << 5, secondWindow = 1 << 4;
    return frameDone | (mArmed ? armed : 0) | (mConfiguration & secondWindow) | (mSecondFrame ? 10 : 5);
}

std::uint64_t FrameManager::StatusC() const {
    const std::uint64_t frames = static_cast<std::uint64_t>(mBoard.Now() / frameTime);
    return (mRunning ? 1 : 0) | (frames & 3) << 8 | ((frames + mDrawn) & 3) << 10;
}

}  // namespace board
