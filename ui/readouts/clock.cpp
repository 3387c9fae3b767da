// Time and date, at the lower right while no menu is shown.

#include "hardware/screen/drawing.h"
#include "hardware/screen/text_drawing.h"
#include "runtime/clocks.h"
#include "settings/system/system_controls.h"
#include "settings/ui/ui_controls.h"
#include "ui/views/layout.h"
#include "ui/views/view_manager.h"

namespace orvista {
namespace {

using namespace ctrl;

// Builds a calendar date from the clock controls and writes it right-aligned through a pattern,
// one view for the time and one for the date.
constexpr int font = 0;

void DrawDateTime(const View& view, const char* pattern) {
    // Just the fields set here are valid. Seconds, weekday and day of the year stay zero, so a
    // pattern mustn't use them. std::tm counts years from 1900 and months from zero, and the
    // month's enumerators are taken over unchanged, so they have to start at zero as well.
    std::tm date{};
    date.tm_year = year - 1900;
    date.tm_mon = static_cast<int>(month.Get());
    date.tm_mday = day;
    date.tm_hour = hour;
    date.tm_min = minute;
    std::string text = FormatDateTime(pattern, date);
    FitTextToWidth(text, font, view.area.Width());
    DrawTextInRect(text, view.area, {.across = Align::end}, ink::text, colour::none, font, kDrawingPlane);
}

const cRule withoutMenu = rules::Is(menu, eMenuId::off);

View timeView{.area = layout::clockTime,
              .rule = &withoutMenu,
              .draw = [](View& view) { DrawDateTime(view, "%I:%M %p"); },
              .reads = {&hour, &minute}};
View dateView{.area = layout::clockDate,
              .rule = &withoutMenu,
              .draw = [](View& view) { DrawDateTime(view, "%b %d, %Y"); },
              .reads = {&day, &month, &year}};
const cViewList views{&timeView, &dateView};

}  // namespace
}  // namespace orvista
