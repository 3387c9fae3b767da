// The arbitrary waveform while its points are edited: all of it, below that the points around the current one.

#include <algorithm>
#include <cmath>
#include <string>

#include "hardware/generator/arbitrary_waveform.h"
#include "hardware/screen/drawing.h"
#include "hardware/screen/text_drawing.h"
#include "runtime/number_text.h"
#include "settings/ui/ui_controls.h"
#include "settings/wavegen/wavegen_controls.h"
#include "ui/menus/menu_numbers.h"
#include "ui/views/layout.h"
#include "ui/views/view_manager.h"

namespace orvista {
namespace {

using namespace ctrl;

// Draws the generator's waveform twice while its menu is open: whole in the upper graph, and in
// the lower one a stretch around the current point. DrawEditor takes the curve from ArbMgr,
// chooses the stretch, outlines it in the upper graph and has two cGraph objects draw trace and
// cross. Rectangles are given as left, right, bottom, top, with rows counted downwards. Frame and
// fills come before the traces, which they would otherwise cover.
constexpr Rect editorArea{25, 648, 402, 37};
constexpr int font = 0, row = 19, margin = 4, levelWidth = 70, digits = 4;
constexpr Rect overview{editorArea.left + levelWidth, editorArea.right - 24, editorArea.top + row + 75,
                        editorArea.top + row + 1};
constexpr Rect detail{overview.left, overview.right, editorArea.bottom - row - 1, overview.bottom + row + 1};
constexpr std::uint8_t traceColour = ink::value, crossColour = 90, windowColour = ink::dim;

// Points of the waveform across a rectangle, its amplitude from the bottom to the top.
class cGraph {
public:
    cGraph(const Rect& area, const tArbCurve& curve, int first, int count)
        : mArea(area), mCurve(curve), mFirst(first), mCount(count) {}

    // Dividing by the count, not the count less one, puts the point behind the last on the right
    // edge, where the trace's final step ends.
    int X(int point) const { return mArea.left + (point - mFirst) * (mArea.Width() - 1) / mCount; }
    // Points swing around zero, without the offset, so adding a half puts 0 V in the middle; what
    // exceeds half the amplitude is held at the edge. In a graph of 75 rows 0 V gives 0.5 * 74 =
    // 37 rows above the bottom.
    int Y(int point) const {
        const double level = std::clamp(Volts(point) / mCurve.amplitude + 0.5, 0.0, 1.0);
        return mArea.bottom - static_cast<int>(std::lround(level * (mArea.Height() - 1)));
    }

    // With more points than columns each column shows a range, so that narrow peaks aren't lost.
    // The lower graph gets at most its width in points and therefore stays with DrawPoints.
    void DrawTrace() const { mCount <= mArea.Width() ? DrawPoints() : DrawColumns(); }

    void DrawCurrent(int point) const {
        const int x = X(point), y = Y(point);
        constexpr int gap = 4, half = 2;
        for (int dot = mArea.left; dot <= mArea.right; dot += gap)
            GuiDvr().DrawPixel(dot, y, crossColour, kDrawingPlane);
        for (int dot = mArea.top; dot <= mArea.bottom; dot += gap)
            GuiDvr().DrawPixel(x, dot, crossColour, kDrawingPlane);
        FillRect({x - half, x + half, y + half, y - half}, crossColour, kDrawingPlane);
    }

private:
    // Behind the last one comes the first one again.
    double Volts(int point) const { return mCurve.points[static_cast<std::size_t>(point) % mCurve.points.size()]; }

    void DrawPoints() const {
        for (int point = mFirst; point < mFirst + mCount; ++point) {
            // Looks one point past the stretch; at the waveform's end Volts turns that into the
            // first point, so the trace closes the period.
            const int x = X(point), next = X(point + 1), y = Y(point), yNext = Y(point + 1);
            if (mCurve.interpolate) {
                DrawLine(x, y, next, yNext, traceColour, kDrawingPlane);
            } else {
                GuiDvr().DrawHLine(x, next, y, traceColour, kDrawingPlane);
                GuiDvr().DrawVLine(next, std::max(y, yNext), std::min(y, yNext), traceColour, kDrawingPlane);
            }
        }
    }

    // Each column reaches over all of its points, and to the next one's first.
    void DrawColumns() const {
        int point = mFirst;
        for (int x = mArea.left; x <= mArea.right; ++x) {
            int top = Y(point), bottom = top;
            // `point` runs on from column to column. Reading Y after the increment also takes in
            // the next column's first point, so neighbouring bars join. With 1060 points on 530
            // columns the first bar covers points 0 to 3, point 3 being the first that lies one
            // column further.
            while (point < mFirst + mCount && X(point) <= x) {
                const int y = Y(++point);
                top = std::min(top, y);
                bottom = std::max(bottom, y);
            }
            GuiDvr().DrawVLine(x, bottom, top, traceColour, kDrawingPlane);
        }
    }

    const Rect mArea;
    const tArbCurve& mCurve;
    const int mFirst, mCount;
};

std::string VoltText(double value) {
    return FormatNumber(value, 1e-4, digits, readoutText, volts);
}
std::string TimeText(double value) {
    return FormatNumber(value, 1e-11, digits, readoutText, seconds);
}

void Label(const std::string& text, const Rect& area, Align across) {
    // Without the frame the text lies straight on the picture and brings its own background.
    const std::uint8_t behind = arbTransparent ? colour::background : colour::none;
    DrawTextInRect(text, area, {.across = across}, ink::text, behind, font, kDrawingPlane);
}

// Beside the graph, at this row.
void LevelLabel(double level, int y) {
    Label(VoltText(level), {editorArea.left + margin, detail.left - margin, y + row / 2, y - row / 2}, Align::end);
}

constexpr Rect RowAbove(const Rect& graph) {
    return {graph.left, graph.right, graph.top - 1, graph.top - row};
}

void DrawFrame() {
    if (arbTransparent) return;
    const tBoxColours colours{ink::lightEdge, ink::darkEdge, ink::face, colour::transparent};
    DrawFramedBox(editorArea, false, colours, kDrawingPlane, 1);
    for (const Rect& graph : {overview, detail}) FillRect(graph, colour::background, kDrawingPlane);
}

void DrawEditor(View&) {
    DrawFrame();
    // Both graphs refer to this curve, so the pointer is held until they are drawn. The clamps and
    // the division below count on at least one point.
    const std::shared_ptr<const tArbCurve> curve = ArbMgr().Curve();
    const int total = static_cast<int>(curve->points.size());
    const int current = std::clamp(arbCurrentPoint - 1, 0, total - 1);
    // Centred on the current point, but moved back inside at either end. Of 1000 points 530 are
    // shown: index 700 gives first = 435, index 990 gives 470 instead of 725.
    const int shown = std::min(total, detail.Width()), first = std::clamp(current - shown / 2, 0, total - shown);
    const double interval = curve->period / total;

    const cGraph all(overview, *curve, 0, total), around(detail, *curve, first, shown);
    if (shown < total) {
        const int left = all.X(first), right = all.X(first + shown);
        // The second fill is a pixel smaller on each side, which leaves an outline. Both have to
        // precede the trace.
        FillRect({left, right, overview.bottom, overview.top}, windowColour, kDrawingPlane);
        FillRect({left + 1, right - 1, overview.bottom - 1, overview.top + 1},
                 arbTransparent ? colour::transparent : colour::background, kDrawingPlane);
    }
    for (const cGraph* graph : {&all, &around}) {
        graph->DrawTrace();
        graph->DrawCurrent(current);
    }

    // Moved inwards by half a row, the outer labels stay within the graph's height.
    LevelLabel(curve->offset + curve->amplitude / 2, detail.top + row / 2);
    LevelLabel(curve->offset, (detail.top + detail.bottom) / 2);
    LevelLabel(curve->offset - curve->amplitude / 2, detail.bottom - row / 2);
    Label(TimeText(0), RowAbove(overview), Align::start);
    Label(TimeText(curve->period), RowAbove(overview), Align::end);
    constexpr Rect below{detail.left, detail.right, editorArea.bottom, detail.bottom + 1};
    Label(TimeText(first * interval), below, Align::start);
    Label(TimeText((first + shown) * interval), below, Align::end);
    // The points don't contain the offset; it is added for the text, while the graph leaves it
    // out.
    const double level = curve->offset + curve->points[static_cast<std::size_t>(current)];
    Label("[ " + std::to_string(current + 1) + " / " + std::to_string(total) + " ] : " + TimeText(current * interval) +
              ", " + VoltText(level),
          RowAbove(detail), Align::end);
}

const cRule isEditing = rules::Is(menu, menus::arbEditor);
View editor{.area = editorArea,
            .layer = eLayer::sheet,
            .rule = &isEditing,
            .draw = DrawEditor,
            .reads = {&arbPublish, &arbCurrentPoint, &arbTotalPts, &arbVolt, &arbInterpolate, &arbTransparent,
                      &fgenAmplitude, &fgenOffset, &fgenFrequency}};
const cViewList views{&editor};

}  // namespace
}  // namespace orvista
