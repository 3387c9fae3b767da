/*
 * Answers the status registers of the frame managers and turns strobe writes into calls of the
 * registered handlers. Writes change a few flags, and each read puts its status word together from
 * them. Frame counts are computed from the board's clock, so no timer has to run.
 */
#include "board/frame_manager.h"

#include "registers/frame_managers.h"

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
    // The quarter of the present frame, 0 to 3, in bits 9 and 10. At 10 ms, 2.4 quarters have
    // passed, which gives 2.
    board.OnRead(reg::frame_status,
                 [this](Place) { return static_cast<std::uint64_t>(mBoard.Now() / (frameTime / 4) & 3) << 9; });
}

void FrameManager::Reset() {
    mConfiguration = 0;
    mArmed = mRunning = mSecondFrame = false;
}

void FrameManager::Configure(std::uint64_t value) {
    using reg::frameArm, reg::frameHold;
    // Only a rising bit arms, so the same value written twice arms once. Hold is handled
    // afterwards and wins if one write sets both.
    if ((value & frameArm) != 0 && (mConfiguration & frameArm) == 0) {
        mArmed = mRunning = true;
        mSecondFrame = !mSecondFrame;
    }
    if ((value & frameHold) != 0) mRunning = false;
    if ((value & frameHold) == 0 && (mConfiguration & frameHold) != 0) mRunning = true;
    mConfiguration = value;
}

void FrameManager::Receive(std::uint64_t command) {
    const auto tell = [this](Strobe strobe) {
        for (const auto& handler : mHandlers) handler(strobe);
    };
    switch (command) {
        case reg::frameStart:
        case reg::frameStartMainOnly:
            mRunning = true;
            mArmed = false;
            return tell(Strobe::acquire);
        case reg::frameStop:
            tell(Strobe::stop);  // a record that is complete by now is still drawn
            mRunning = mArmed = false;
            return;
        // The switch compares whole words, so both bits together need their own case. Handlers run
        // before mRunning falls and can still ask what it was; start and draw set it first.
        case reg::frameStop | reg::frameDraw:
            tell(Strobe::finish);
            mRunning = mArmed = false;
            return;
        case reg::frameDraw:
            mRunning = true;
            ++mDrawn;
            return tell(Strobe::draw);
        case reg::frameRearm:
            mRunning = true;
            return;
        default:
            return;
    }
}

std::uint64_t FrameManager::StatusA() const {
    return reg::frameDone | (mArmed ? reg::frameArmed : 0) | (mConfiguration & reg::frameShownZoom) |
           (mSecondFrame ? 10 : 5);
}

std::uint64_t FrameManager::StatusC() const {
    // At 1 s with two draw strobes these are 60 frames and 62 drawn.
    const auto frames = static_cast<std::uint32_t>(mBoard.Now() / frameTime);
    return reg::mainFrameState(mRunning ? 1 : 0) | reg::frameCount(frames) | reg::drawnCount(frames + mDrawn);
}

}  // namespace board
