// What a sequence of events waits for, in plain words, while it is being set up.

#include <sstream>
#include <string>
#include <utility>
#include <vector>

#include "controls/menu_texts.h"
#include "hardware/screen/drawing.h"
#include "hardware/screen/palettes.h"
#include "hardware/screen/text_drawing.h"
#include "settings/system/message_controls.h"
#include "settings/trigger/trigger_controls.h"
#include "settings/ui/ui_controls.h"
#include "ui/menus/menu_numbers.h"
#include "ui/readouts/readout_drawing.h"
#include "ui/readouts/screen_positions.h"
#include "ui/summary/summary_text.h"
#include "ui/views/layout.h"
#include "ui/views/view_manager.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rules;

// Shows a framed box at the lower left of the grid with the steps of the sequence trigger and the
// terms they use. Lines builds the text as pairs of title and content; Place sizes the box from it
// and Draw builds it again to write it. Both take the column of the contents from TitleWidth, and
// both count on the same line height and margin, so a change to the layout concerns the two
// together.
constexpr int lineHeight = 18, margin = 6;

using tLine = std::pair<std::string, std::string>;

// The three steps, then the patterns and edges that they name.
std::vector<tLine> Lines() {
    constexpr tMenuText find{"First, find:"}, trigger{"Then, trigger on:"}, reset{"Reset on:"};
    std::vector<tLine> lines{{MenuText(find), seqFind.FormatValue()},
                             {MenuText(trigger), seqTrigger.FormatValue()},
                             {MenuText(reset), seqReset.FormatValue()}};
    // The result of Find is used unchecked, so the sequence mode must have its entry among the
    // trigger words.
    std::istringstream words(cTriggerWords::Find(eTrigMode::sequence)->condition());
    std::string line;
    std::getline(words, line);  // the steps once more
    while (std::getline(words, line)) lines.emplace_back("", line);
    return lines;
}

int TitleWidth(const std::vector<tLine>& lines) {
    int width = 0;
    for (const auto& [title, text] : lines) width = std::max(width, GetTextWidth(plainFont, title));
    // The widest title plus a gap of 12 columns, so that the contents of all titled lines begin at
    // one column.
    return width + 2 * margin;
}

Rect Place(const View&) {
    const std::vector<tLine> lines = Lines();
    const int titles = TitleWidth(lines);
    int width = 0;
    for (const auto& [title, text] : lines)
        width = std::max(width, (title.empty() ? 0 : titles) + GetTextWidth(plainFont, text));
    // Five lines take 5 * 18 + 6 = 96 rows, the margin being split into 3 above and 3 below.
    const int height = static_cast<int>(lines.size()) * lineHeight + margin;
    // A long pattern must not push the box past the grid's right edge.
    const int right = std::min(kGraticule.left + width + 2 * margin, kGraticule.right);
    return PlaceAtLowerEnd(eFloor::settings, kGraticule.left, right, height);
}

void Draw(View& view) {
    constexpr int frameStyle = 1;
    const Rect& area = view.area;
    DrawFramedBox(area, false, {ink::lightEdge, ink::darkEdge, ink::face, colour::transparent}, kDrawingPlane,
                  frameStyle);
    const std::vector<tLine> lines = Lines();
    const int titles = TitleWidth(lines);
    int top = area.top + margin / 2;
    for (const auto& [title, text] : lines) {
        // Each line is 17 rows high, which leaves one row free before the next.
        const Rect line{area.left + margin, area.right - margin, top + lineHeight - 2, top};
        DrawLeft(title, line, ink::dim);
        DrawLeft(text, {line.left + (title.empty() ? 0 : titles), line.right, line.bottom, line.top}, ink::text);
        top += lineHeight;
    }
}

const cRule isShown = All(Is(trigMode, eTrigMode::sequence), IsOneOf(menu, {eMenuId::trigger, menus::sequenceTerms}));
// The language is read as well, since the titles change with it and so may the width of the box.
View view{.place = Place,
          .layer = eLayer::grid,
          .floor = eFloor::settings,
          .rule = &isShown,
          .draw = Draw,
          .reads = {&seqFind, &seqTrigger, &seqReset, &seqPattern1, &seqPattern2, &seqE1Src, &seqE1Slope, &seqE2Src,
                    &seqE2Slope, &seqEventCount, &seqTimeout, &selectLang}};
const cViewList views{&view};

}  // namespace
}  // namespace orvista
