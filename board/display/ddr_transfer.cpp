// Moves blocks of 32-bit words between an ASIC's DDR memory and the window that the processor sees.

#include <cstring>

#include "board/board.h"

namespace board {
namespace {

class DdrTransfer : public Device {
public:
    explicit DdrTransfer(Board& board) : mBoard(board) {
        board.OnWrite(reg::ddr_block_operation,
                      [this](Place place, std::uint64_t operation) { Move(place, operation); });
        board.OnRead(reg::ddr_block_ahb_working, [](Place) { return 0; });  // done within the write
    }

private:
    void Move(Place place, std::uint64_t operation) {
        const auto memory = mBoard.Ddr(place.asic);
        const auto window = mBoard.Memory(place.asic, reg::ddr_buf_base);
        const std::uint64_t start = mBoard.Value(place, reg::ddr_block_ahb_addr);
        const std::uint64_t bytes = 4 * (mBoard.Value(place, reg::ddr_block_ahb_length) + 1);
        if (start + bytes / 4 > memory.size() || bytes > window.size()) return;
        if (operation == 4) std::memcpy(window.data(), &memory[start], bytes);
        if (operation == 1) std::memcpy(&memory[start], window.data(), bytes);
    }

    Board& mBoard;
};

const Attach<DdrTransfer> attach;

}  // namespace
}  // namespace board
