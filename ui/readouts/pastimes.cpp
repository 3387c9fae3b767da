// A board to draw on with two knobs, and a countdown.

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <vector>

#include "hardware/screen/drawing.h"
#include "hardware/screen/text_drawing.h"
#include "settings/preferences/preference_controls.h"
#include "settings/ui/ui_controls.h"
#include "ui/menus/menu_numbers.h"
#include "ui/readouts/readout_drawing.h"
#include "ui/views/layout.h"
#include "ui/views/view_manager.h"

namespace orvista {
namespace {

using namespace ctrl;

// --- Drawing board

constexpr Rect board{0, kScreenWidth - 1, layout::menuArea.top - 1, 0};

// Keeps the picture from one pass to the next. The number tells which drawing the pixels belong
// to, and the pixels stay empty until Clear has given them their size.
struct tDrawing {
    int number = -1;
    int x = 0, y = 0;  // where the pen was
    std::vector<std::uint8_t> pixels{};

    void Clear() {
        pixels.assign(std::size_t(board.Width() * board.Height()), colour::background);
        number = DrawingNumber();
        // The pen starts where the knobs are, so a new drawing doesn't begin with a line from the
        // old place.
        x = etchX, y = etchY;
    }
    void LineTo(int toX, int toY, std::uint8_t ink) {
        // One step for each pixel of the longer side leaves no holes. At least 1, since the loop
        // divides by it even when the pen hasn't moved. From (0, 0) to (4, 2) there are 4 steps,
        // through (1, 0), (2, 1) and (3, 1).
        const int steps = std::max({std::abs(toX - x), std::abs(toY - y), 1});
        for (int n = 0; n <= steps; ++n) {
            const int atX = x + (toX - x) * n / steps, atY = y + (toY - y) * n / steps;
            pixels[std::size_t(atY * board.Width() + atX)] = ink;
        }
    }
};

// A cross that leaves the pen's own place free.
void DrawPen(int x, int y) {
    constexpr int gap = 4, arm = 8;
    constexpr std::uint8_t ink = 78;
    const auto fill = [&](int left, int right, int bottom, int top) {
        // Near an edge of the board the arms are cut to it.
        FillRect(CommonRect({left, right, bottom, top}, board), ink, kDrawingPlane);
    };
    fill(x - gap - arm, x - gap, y, y);
    fill(x + gap, x + gap + arm, y, y);
    fill(x, x, y - gap, y - gap - arm);
    fill(x, x, y + gap + arm, y + gap);
}

void DrawBoard(View&) {
    // Static, so the picture is still there when the menu is left and opened again. It is begun
    // anew only when DrawingNumber changes.
    static tDrawing drawing;
    if (drawing.number != DrawingNumber()) drawing.Clear();
    const int x = std::clamp(etchX.Get(), board.left, board.right),
              y = std::clamp(etchY.Get(), board.top, board.bottom);
    if (etchPenState == eState::on) drawing.LineTo(x, y, std::uint8_t(etchColor.Get()));
    // Noted with the pen up as well, so that the next line starts where the pen is put down.
    drawing.x = x, drawing.y = y;
    GuiDvr().DrawImage({drawing.pixels.data(), board.Width(), board.Height()}, board.left, board.top, kDrawingPlane);
    // The cross is drawn over the image and not into the pixels, so it leaves no trace as it
    // moves.
    DrawPen(x, y);
}

const cRule drawsByHand = rules::Is(menu, menus::pastimes);
View boardView{.area = board,
               .layer = eLayer::sheet,
               .rule = &drawsByHand,
               .draw = DrawBoard,
               .reads = {&etchX, &etchY, &etchClear, &etchPenState, &etchColor}};

// --- Countdown

void DrawCountdown(View& view) {
    // The countdown is in seconds: 125 gives "002" and "05". A negative one has no digits and
    // shows a row of X instead.
    const int left = lostCountdown;
    const Rect& area = view.area;
    FillRect(area, colour::background, kDrawingPlane);
    if (left < 0) return DrawCentred("XXXXXX", area, ink::entryKnob, boldFont);
    char minutes[16], seconds[16];
    std::snprintf(minutes, sizeof minutes, "%03d", left / 60);
    std::snprintf(seconds, sizeof seconds, "%02d", left % 60);
    // Three digits against two, so the width is divided 3 to 2. Of 104 pixels the offset takes 62,
    // and the right part begins one pixel after the left one ends.
    const Rect leftHalf{area.left, area.left + area.Width() * 3 / 5, area.bottom, area.top};
    const Rect rightHalf{leftHalf.right + 1, area.right, area.bottom, area.top};
    DrawCentred(minutes, leftHalf, colour::text, boldFont);
    FillRect(rightHalf, colour::text, kDrawingPlane);
    DrawCentred(seconds, rightHalf, colour::background, boldFont);
}

const cRule counts = rules::Is(lostPressTheButton, eState::on);
View countdownView{.area = {548, 651, 64, 43},
                   .layer = eLayer::sheet,
                   .rule = &counts,
                   .draw = DrawCountdown,
                   .reads = {&lostCountdown}};

const cViewList views{&countdownView, &boardView};

}  // namespace
}  // namespace orvista
