#pragma once

// What the screen shows of the traces.

#include <doctest/doctest.h>

#include <algorithm>
#include <cmath>
#include <vector>

#include "hardware/screen/screen_snapshot.h"
#include "hardware/setup/vertical_scale.h"

namespace orvista {

inline constexpr int kLeft = 17, kTop = 21, kBottom = 418;

// The screen as palette entries.
class cTraces {
public:
    cTraces() { REQUIRE(TakeSnapshot(mPixels)); }
    int At(int x, int y) const { return mPixels[static_cast<std::size_t>(y * kScreenWidth + x)]; }

    struct tRows {
        int top = 1000, bottom = -1;
        bool IsEmpty() const { return bottom < 0; }
    };
    // What a column of the grid shows of an analog channel, or of one colour.
    tRows Channel(int channel, int column, int from = kTop, int to = kBottom) const {
        const int first = 214 + 8 * channel;
        return Rows(first, first + 7, column, from, to);
    }
    tRows Rows(int firstColour, int lastColour, int column, int from = kTop, int to = kBottom) const {
        tRows rows;
        for (int y = from; y <= to; ++y) {
            const int colour = At(kLeft + column, y);
            if (colour < firstColour || colour > lastColour) continue;
            rows.top = std::min(rows.top, y);
            rows.bottom = y;
        }
        return rows;
    }

private:
    std::vector<std::uint8_t> mPixels = std::vector<std::uint8_t>(kScreenWidth * kScreenHeight);
};

// How a channel is shown.
struct tShown {
    double voltsPerDivision = 0.1;
    double offset = 0;
};

// Where a voltage lies on the panel: 50 pixels a division, the middle between rows 219 and 220.
inline double RowOf(double volts, const tShown& shown) {
    return 220 - (volts - shown.offset) / shown.voltsPerDivision * 50;
}

// The rows that a signal passes in a column, with room for the noise of the converter.
template <class Signal>
void CheckTrace(const cTraces& traces, int channel, const tShown& shown, double left, double perColumn, Signal signal,
                int from = kTop, int to = kBottom, double middle = 220, double height = 1) {
    int wrong = 0;
    const double perCode = std::abs(AcquiredScale(eChanId::ch1 + channel).voltsPerCode);
    const double noise = 4 * perCode / shown.voltsPerDivision * 25 + 3;
    for (int column = 1; column < 639; ++column) {
        double top = 1000, bottom = -1000;
        for (int i = -4; i <= 12; ++i) {  // a half column more on both sides
            const double y = middle + (RowOf(signal(left + (column + i / 8.0) * perColumn), shown) - 220) * height;
            top = std::min(top, y);
            bottom = std::max(bottom, y);
        }
        if (top < from + noise || bottom > to - noise) continue;  // leaves the window
        const cTraces::tRows rows = traces.Channel(channel, column, from, to);
        wrong += rows.IsEmpty() || rows.top < top - noise || rows.bottom > bottom + noise ||
                 rows.bottom < top - noise || rows.top > bottom + noise;
    }
    CHECK(wrong == 0);
}

}  // namespace orvista
