// The user's text on the picture.

#include <algorithm>
#include <string>
#include <vector>

#include "hardware/screen/drawing.h"
#include "hardware/screen/palettes.h"
#include "hardware/screen/text_drawing.h"
#include "settings/display/display_controls.h"
#include "ui/readouts/readout_drawing.h"
#include "ui/views/view_manager.h"

namespace orvista {
namespace {

using namespace ctrl;

constexpr int margin = 4, lineGap = 2;

// Lines end where the user ended them, else behind the last blank that fits, else where they are full.
std::vector<std::string> LinesOf(const std::string& text, std::size_t longest) {
    std::vector<std::string> lines;
    for (std::size_t at = 0; at < text.size();) {
        const std::size_t given = text.find_first_of("\r\n", at);
        std::size_t end = std::min(given, text.size());
        if (end - at > longest) {
            const std::size_t blank = text.rfind(' ', at + longest - 1);
            end = blank == text.npos || blank < at ? at + longest : blank + 1;
        }
        lines.push_back(text.substr(at, end - at));
        at = end == given ? end + 1 : end;
    }
    return lines;
}

struct tColours {
    std::uint8_t text, box;
};
tColours Colours() {
    const auto chosen = static_cast<std::uint8_t>(annotationTextColor.Get());
    switch (annotationBgMode) {
        case eAnnotationBgMode::inverted:
            return {colour::background, chosen};
        case eAnnotationBgMode::transparent:
            return {chosen, colour::transparent};
        default:
            return {chosen, colour::background};
    }
}

// The box is as large as its text.
void DrawAnnotation(View& view) {
    std::string text = annotationText;
    std::ranges::replace_if(
        text, [](char c) { return c == '\033' || c == '\0'; }, ' ');  // no codes of the fonts
    const Rect& area = view.area;
    const int pitch = getFontHeight(fixedFont) + lineGap, width = getCharWidth('W', fixedFont);
    std::vector<std::string> lines = LinesOf(text, std::size_t((area.width() - 2 * margin) / width));
    lines.resize(std::min(lines.size(), std::size_t((area.height() - 2 * margin) / pitch)));
    if (lines.empty()) return;
    int right = 0;
    for (const std::string& line : lines) right = std::max(right, getTextWidth(fixedFont, line));
    const auto [ink, box] = Colours();
    const int bottom = area.top + 2 * margin + pitch * static_cast<int>(lines.size()) - 1;
    fillRect({area.left, area.left + right + 2 * margin - 1, bottom, area.top}, box, kDrawingPlane);
    int y = area.top + margin;
    for (const std::string& line : lines)
        drawText(line, ink, 0, area.left + margin, (y += pitch) - lineGap, fixedFont, kDrawingPlane);
}

const cRule isShown = rules::Is(annotationDisp, eState::on);
View annotationView{.area = {kGraticule.left + 8, kGraticule.left + 294, kGraticule.top + 176, kGraticule.top + 10},
                    .layer = eLayer::grid,
                    .rule = &isShown,
                    .draw = DrawAnnotation,
                    .reads = {&annotationText, &annotationTextColor, &annotationBgMode}};
const cViewList views{&annotationView};

}  // namespace
}  // namespace orvista
