/*
 * Fills boxes, copies them from plane to plane and draws pictures that arrive through a port, all
 * in DDR memory with four 8-bit pixels a word. Fill and copy are done within the write that starts
 * them. A picture is only set up by that write; the words that follow on the port then move a
 * position through it until its last row is full. Drawing is cut to the clip rectangle and the
 * screen.
 */
#include "board/display/gui_engine.h"

#include <algorithm>

#include "registers/screen_planes.h"

namespace board {
namespace {

const Attach<GuiEngine> attach;

std::uint32_t Mask(int x) {
    // The leftmost pixel is in the highest byte: x = 6 gives 0x0000FF00.
    return 0xFF000000u >> 8 * (x & 3);
}

void Put(std::uint32_t* line, int x, std::uint8_t colour) {
    std::uint32_t& word = line[x >> 2];
    word = (word & ~Mask(x)) | (colour * 0x01010101u & Mask(x));
}

}  // namespace

GuiEngine::GuiEngine(Board& board) : mBoard(board) {
    board.OnWrite(reg::font_operation, [this](Place place, std::uint64_t operation) {
        if (place.asic == 0) Start(static_cast<int>(operation));
    });
    board.OnPort(reg::font_port1_base, [this](int asic, std::span<const std::uint32_t> words) {
        if (asic == 0) Stream(words);
    });
}

std::uint32_t* GuiEngine::Line(int plane, int y) const {
    return &mBoard.Ddr(0)[reg::PlaneLine(plane, y)];
}

int GuiEngine::Plane(reg::Asic selector) const {
    // Selectors past the last plane mean the last one, which keeps the lines within the planes.
    return std::min(static_cast<int>(mBoard.Value(selector) & 15), guiPlanes - 1);
}

GuiEngine::Box GuiEngine::Target() const {
    const auto value = [this](reg::Asic id) { return static_cast<int>(mBoard.Value(id)); };
    // The corners may be written in any order.
    const auto [x1, x2] = std::minmax({value(reg::draw_x1), value(reg::draw_x2)});
    const auto [y1, y2] = std::minmax({value(reg::draw_y1), value(reg::draw_y2)});
    return {x1, x2, y1, y2};
}

GuiEngine::Box GuiEngine::Visible() const {
    const auto value = [this](reg::Asic id) { return static_cast<int>(mBoard.Value(id)); };
    // If nothing is visible, a first edge lies beyond its last one, and the loops over the box
    // don't run.
    const Box box = Target();
    return {std::max(box.x1, value(reg::clip_main_x1)), std::min({box.x2, value(reg::clip_main_x2), screenWidth - 1}),
            std::max(box.y1, value(reg::clip_main_y1)), std::min({box.y2, value(reg::clip_main_y2), screenHeight - 1})};
}

void GuiEngine::Start(int operation) {
    if (operation == reg::fillBox) Fill();
    if (operation == reg::copyPlane) Copy();
    if (operation != reg::takeData) return;
    // Kept for the whole picture, so register writes between its words don't disturb it. The uncut
    // box is needed too, as hidden pixels still take up data.
    mPicture = Target();
    mInside = Visible();
    mPlane = Plane(reg::font_dest_sel);
    mOneBit = (mBoard.Value(reg::font_source_sel) & reg::bitsFromPort) != 0;
    mOn = static_cast<std::uint8_t>(mBoard.Value(reg::font_on_color));
    mOff = static_cast<std::uint8_t>(mBoard.Value(reg::font_off_color));
    mX = mPicture.x1;
    mY = mPicture.y1;
}

void GuiEngine::Fill() {
    const Box box = Visible();
    const int plane = Plane(reg::font_dest_sel);
    const auto colour = static_cast<std::uint8_t>(mBoard.Value(reg::font_on_color));
    // Whole words are filled at once, the edges pixel by pixel: for x from 5 to 14 these are 5 to
    // 7, the word of 8 to 11, then 12 to 14. A box within one word, such as 5 to 6, is done by the
    // first loop alone.
    const int firstWhole = (box.x1 + 3) & ~3;
    const int endWhole = std::max((box.x2 + 1) & ~3, firstWhole);
    for (int y = box.y1; y <= box.y2; ++y) {
        std::uint32_t* line = Line(plane, y);
        for (int x = box.x1; x < std::min(firstWhole, box.x2 + 1); ++x) Put(line, x, colour);
        std::fill(line + firstWhole / 4, line + endWhole / 4, colour * 0x01010101u);
        for (int x = endWhole; x <= box.x2; ++x) Put(line, x, colour);
    }
}

void GuiEngine::Copy() {
    const Box box = Visible();
    // The masks below would change pixels even for an empty width.
    if (box.x1 > box.x2) return;
    const int from = Plane(reg::font_source_sel);
    const int to = Plane(reg::font_dest_sel);
    const int first = box.x1 >> 2;
    const int last = box.x2 >> 2;
    // For x from 5 to 14 the masks are 0x00FFFFFF and 0xFFFFFF00. If both ends are in one word, as
    // with 5 to 6, only their common part 0x00FFFF00 may change.
    std::uint32_t firstMask = 0xFFFFFFFFu >> 8 * (box.x1 & 3);
    const std::uint32_t lastMask = 0xFFFFFFFFu << 8 * (3 - (box.x2 & 3));
    if (first == last) firstMask &= lastMask;
    const auto merge = [](std::uint32_t& word, std::uint32_t value, std::uint32_t mask) {
        word = (word & ~mask) | (value & mask);
    };
    for (int y = box.y1; y <= box.y2; ++y) {
        const std::uint32_t* source = Line(from, y);
        std::uint32_t* target = Line(to, y);
        merge(target[first], source[first], firstMask);
        if (first == last) continue;
        std::copy(source + first + 1, source + last, target + first + 1);
        merge(target[last], source[last], lastMask);
    }
}

// Pictures come highest bit or byte first, their rows without padding. Of a one-bit picture colour 0 leaves the pixel.
void GuiEngine::Stream(std::span<const std::uint32_t> words) {
    const int bits = mOneBit ? 1 : 8;
    for (const std::uint32_t word : words) {
        // A row may end in the middle of a word, and the next begins with the bit or byte after
        // it. What is left after the last row is ignored, as are words before any picture was
        // started.
        for (int shift = 32 - bits; shift >= 0 && mY <= mPicture.y2; shift -= bits) {
            const std::uint32_t data = word >> shift;
            const std::uint8_t colour = !mOneBit ? static_cast<std::uint8_t>(data) : data & 1 ? mOn : mOff;
            const bool inside = mX >= mInside.x1 && mX <= mInside.x2 && mY >= mInside.y1 && mY <= mInside.y2;
            if (inside && (colour != 0 || !mOneBit)) Put(Line(mPlane, mY), mX, colour);
            // Moves on for clipped pixels and those left alone as well, or the rest of the picture
            // would slip.
            if (++mX > mPicture.x2) {
                mX = mPicture.x1;
                ++mY;
            }
        }
    }
}

}  // namespace board
