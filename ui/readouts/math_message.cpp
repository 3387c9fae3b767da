// Why math function 1 has no trace: over the grid, while it can't be computed.

#include "settings/math/math_controls.h"
#include "ui/messages/message_box.h"
#include "ui/messages/message_catalogue.h"
#include "ui/views/layout.h"
#include "ui/views/view_manager.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rules;

constexpr int widest = 400;

// Both noInput and none leave the switch and end at the last message, as does a value that isn't
// listed. The view's rule keeps none from being seen.
eMessage Reason() {
    switch (funcErrorMsg[0]) {
        case eMathErrorMsg::bandwidth:
            return eMessage::mathCutoffTooLow;
        case eMathErrorMsg::noData:
            return eMessage::mathHasNoResult;
        case eMathErrorMsg::noEdges:
            return eMessage::mathNeedsEdges;
        case eMathErrorMsg::none:
        case eMathErrorMsg::noInput:
            break;
    }
    return eMessage::mathSourceHasNoData;
}

// Called once to find the place and once to draw. Both have to use the same text and greatest
// width, or the text wouldn't fit the area found for it.
tMessageBox Box() {
    return tMessageBox(GetLocalText(Reason()), widest);
}

// Needs the function to be on as well: an error left from a function that is off shows no box.
const cRule isShown = All(Is(funcOn, eState::on), IsNot(funcErrorMsg, eMathErrorMsg::none));
View messageView{.place = [](const View&) { return Box().FitInto(layout::messagePanel, Align::end); },
                 .layer = eLayer::grid,
                 .rule = &isShown,
                 .unit = 0,
                 .draw = [](View& view) { Box().Draw(view.area); },
                 .reads = {{&funcErrorMsg, 0}}};
const cViewList views{&messageView};

}  // namespace
}  // namespace orvista
