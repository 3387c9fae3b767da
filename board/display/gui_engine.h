#pragma once

// The GUI planes and the engine that fills, copies and draws in them.

#include <cstdint>
#include <span>

#include "board/board.h"

namespace board {

constexpr int screenWidth = 800;
constexpr int screenHeight = 480;
constexpr int guiPlanes = 5;  // 0 to 3 can be shown

class GuiEngine : public Device {
public:
    explicit GuiEngine(Board& board);

    // A line of a plane, four pixels a word.
    std::span<const std::uint32_t, screenWidth / 4> Words(int plane, int y) const {
        return std::span<const std::uint32_t, screenWidth / 4>(Line(plane, y), screenWidth / 4);
    }

private:
    struct Box {
        int x1, x2, y1, y2;
    };

    void Start(int operation);
    void Stream(std::span<const std::uint32_t> words);
    void Fill();
    void Copy();
    Box Target() const;   // as written
    Box Visible() const;  // cut to the clip rectangle and the screen
    std::uint32_t* Line(int plane, int y) const;
    int Plane(reg::Asic selector) const;

    Board& mBoard;

    // The picture that the port is taking in.
    Box mPicture{0, -1, 0, -1};
    Box mInside{0, -1, 0, -1};
    int mPlane = 0;
    bool mOneBit = false;
    std::uint8_t mOn = 0, mOff = 0;
    int mX = 0, mY = 0;  // its next pixel
};

}  // namespace board
