/*
 * Turns one bit position of the bytes in a range of DDR words into a signal of two levels, one
 * point a byte, beginning at the time of the last Start.
 */
#include "board/demo_player.h"

#include <algorithm>

#include "board/played_signal.h"

namespace board {

SignalPtr DemoPlayer::Line(int line, double low, double high, double spread) const {
    const auto memory = mBoard.Ddr(0);
    // The end register names the last word itself, hence the + 1. A start at or past the end
    // leaves no points, and the line stays low.
    const std::uint64_t end = std::min<std::uint64_t>(mBoard.Value(reg::serial_demo_addr_end) + 1, memory.size());
    PlayedTable table;
    table.runs.emplace_back();
    for (std::uint64_t word = mBoard.Value(reg::serial_demo_addr_start); word < end; ++word)
        for (int byte = 0; byte < 4; ++byte)
            table.runs[0].points.push_back(static_cast<float>((memory[word] >> (8 * byte + line) & 1) ? high : low));
    // A rate of 0 gives 5 ns a point, a rate of 3 gives 20 ns.
    table.pointTime = static_cast<double>((mBoard.Value(reg::serial_demo_rate) + 1) * 5 * nanosecond);
    table.start = mStarted;
    return table.runs[0].points.empty() ? MakeConstant(low) : MakePlayed(std::move(table), spread);
}

}  // namespace board
