#pragma once

#include <algorithm>

namespace orvista {

// The chosen row of a list that is longer than its view, and the first row that the view shows. Rows count from 1; 0:
// none.
struct tListSelection {
    static constexpr int visibleRows = 9;

    int selected = 0, top = 0;

    void Select(int row, int count) {
        selected = std::clamp(row, 0, count);
        if (selected > 0 && selected < top) top = selected;
        if (selected - top >= visibleRows) top = selected - visibleRows + 1;
        top = std::clamp(top, std::min(count, 1), std::max(count - visibleRows + 1, 1));
    }
    void Centre(int row, int count) {
        top = row - visibleRows / 2;
        Select(row, count);
    }
    void Move(int rows, int count) {
        if (count > 0) Select(std::clamp(selected + rows, 1, count), count);
    }
};

}  // namespace orvista
