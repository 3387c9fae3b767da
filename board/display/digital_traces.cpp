/*
 * The constructor finds out from registers and the line map which inputs have a trace in this
 * plot, and in which rows; Draw then walks the record column by column and paints them. If the
 * plot is off, has no slots or the record has no logic data, the list stays empty and Draw does
 * nothing. Draw needs the record that the object was built from, as the sample positions were
 * worked out for it.
 */
#include "board/display/digital_traces.h"

#include <algorithm>

#include "registers/trace_plotters.h"

namespace board {

namespace {

using namespace reg;

constexpr int screenLines = 480, firstZoomLine = 219;
constexpr int unknown = -1;

struct Rows {
    int slot, top, bottom;
};

std::vector<Rows> ReadRows(std::span<const std::uint8_t> map, bool zoom, bool split) {
    const int first = split && zoom ? firstZoomLine : 0, end = split && !zoom ? firstZoomLine : screenLines;
    std::vector<Rows> result;
    for (int line = first; line < end; ++line) {
        if ((map[line] & lineBeginsSlot) == 0) continue;
        // The line that begins a slot may already be its top; if not, the top is the next one. The
        // bottom is the last of the bottom lines that follow each other, and a slot whose bottom
        // isn't found before the end is dropped.
        const int top = (map[line] & lineRole) == lineTop ? line : line + 1;
        int bottom = top + 1;
        while (bottom < end && (map[bottom] & lineRole) != lineBottom) ++bottom;
        while (bottom + 1 < end && (map[bottom + 1] & (lineRole | lineBeginsSlot)) == lineBottom) ++bottom;
        if (bottom < end) result.push_back({slotOfLine.Of(map[line]), top, bottom});
    }
    return result;
}

}  // namespace

DigitalTraces::DigitalTraces(const Board& board, const FinishedRecord& record, int plot) {
    const bool last = plot % 2 != 0, zoom = plot >= delayedCurrent;
    const std::uint64_t slots = board.Value(last ? reg::tdb_enab_last : reg::tdb_enab_cur);
    const std::uint64_t enabled = board.Value(reg::xl_pix_plot_enable);
    if (slots == 0 || (enabled >> plot & 1) == 0 || FormatOf(record.logic.mode).element == Element::none) return;

    const reg::Asic pairs = last ? reg::tdb_bit1514_last : reg::tdb_bit1514_cur;
    const std::uint64_t chosen = board.Value(reg::selected_tdb);
    const auto map = const_cast<Board&>(board).Memory(0, reg::li_base);
    for (const Rows& rows : ReadRows(map, zoom, board.Value(reg::xl_plot_delayed) != 0)) {
        if ((slots >> rows.slot & 1) == 0) continue;
        for (int input = 0; input < AcquisitionRecord::bitCount; ++input) {
            // Two inputs share a register, in falling order: input 5 is in the register at offset
            // 7 - 2 = 5, and as an odd one in the bits from 4 up.
            const std::uint64_t pair = board.Value(pairs + (7 - input / 2));
            if (slotOfLine.Of(pair >> (input % 2 * 4)) != rows.slot) continue;
            if (!record.logic.bits[input].signal) continue;
            const bool isSelected = (chosen & digitalSelected) != 0 && selectedDigital.Of(chosen) == input;
            mTraces.push_back({input, rows.top, rows.bottom, isSelected});
        }
    }
    // Later traces paint over earlier ones, so the selected one ends up on top; the others keep
    // their order.
    std::stable_partition(mTraces.begin(), mTraces.end(), [](const Trace& trace) { return !trace.selected; });
    const auto colour = [&](reg::Asic id) { return static_cast<std::uint16_t>(board.Value(id)); };
    mPlain = {colour(reg::color_digital_hi), colour(reg::color_digital_trans), colour(reg::color_digital_low)};
    mSelected = {colour(reg::color_digital_sel_hi), colour(reg::color_digital_sel_trans),
                 colour(reg::color_digital_sel_low)};
    mPoints = ReadLogicGeometry(board, record, Reducer::points, plot);
    mColumns = ReadColumns(board, {0, digitalPath}, plot);
}

void DigitalTraces::Draw(const FinishedRecord& record, WaveformPlane& plane) const {
    if (mTraces.empty() || mPoints.buckets.Count() == 0) return;
    const AcquisitionRecord& logic = record.logic;
    // Both reducers at once: the samples of a column are those of its points.
    BucketWalk points(mPoints.buckets), columns(mColumns);
    std::int64_t sample = mPoints.first;
    std::vector<int> before(mTraces.size(), unknown);
    for (int column = mColumns.first; column <= mColumns.last; ++column) {
        std::int64_t count = 0;
        // A column takes a number of points, and each point a number of samples. A column without
        // samples still looks at one, but doesn't move on.
        for (std::uint32_t left = columns.Next(); left > 0; --left) count += points.Next();
        const std::array<std::uint16_t, 2> pods{logic.PodGlitch(0, sample, std::max<std::int64_t>(count, 1)),
                                                logic.PodGlitch(1, sample, std::max<std::int64_t>(count, 1))};
        const bool isStored = record.IsStored(logic, logic.trigger + sample * logic.period);
        // Must come before the check, or a column that isn't stored would shift all that follow.
        sample += count;
        if (!isStored) continue;
        for (std::size_t i = 0; i < mTraces.size(); ++i)
            DrawColumn(mTraces[i], pods[mTraces[i].input / 8] >> mTraces[i].input % 8 * 2 & 3, before[i],
                       WaveformPlane::left + column, plane);
    }
}

// `state` has the level, and above it whether it changes inside of the column.
void DigitalTraces::DrawColumn(const Trace& trace, int state, int& before, int x, WaveformPlane& plane) const {
    const Colours& colours = trace.selected ? mSelected : mPlain;
    const int level = state & 1;
    // A level that differs from the column before also gets a vertical, as the change fell between
    // the two. States 0, 1, 1 draw low, vertical, high.
    if ((state & 2) != 0 || (before != unknown && before != level)) {
        for (int y = trace.top; y <= trace.bottom; ++y) plane.Set(x, y, colours.change);
    } else {
        plane.Set(x, level != 0 ? trace.top : trace.bottom, level != 0 ? colours.high : colours.low);
    }
    // After a change inside the column the level at its end isn't known, so the next column draws
    // a plain level and no second vertical.
    before = (state & 2) != 0 ? unknown : level;
}

}  // namespace board
