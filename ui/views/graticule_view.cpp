// The grid behind the waveforms.

#include "hardware/screen/drawing.h"
#include "hardware/screen/graticule_image.h"
#include "settings/display/display_controls.h"
#include "settings/power/power_controls.h"
#include "settings/timebase/timebase_controls.h"
#include "ui/views/view_manager.h"

namespace orvista {
namespace {

// Both logX and logBoth lead to the same picture, as only the frequency lines differ from the full
// grid. A type not named here gets the full grid.
eGraticule Type() {
    switch (ctrl::gratType.Get()) {
        case eGratType::millivolts:
            return eGraticule::millivolts;
        case eGratType::ire:
            return eGraticule::ire;
        case eGratType::logX:
        case eGratType::logBoth:
            return eGraticule::logFrequency;
        default:
            return eGraticule::full;
    }
}

void DrawGrid(View& view) {
    // Has to come before DrawGraticule, which is given only area, plane and colour. The
    // frequencies are passed for each type, not just for the logarithmic one.
    SetGraticule({.type = Type(),
                  .halves = ctrl::zoomMode == eState::on,
                  .startHz = ctrl::pwrSweepMinFreq,
                  .endHz = ctrl::pwrSweepMaxFreq});
    DrawGraticule(view.area, kDrawingPlane, colour::graticule);
}

// The list under reads holds the four controls that Type and DrawGrid use; a control added to
// either belongs there too.
View gridView{.area = kGraticule,
              .layer = eLayer::back,
              .floor = eFloor::grid,
              .draw = DrawGrid,
              .reads = {&ctrl::gratType, &ctrl::zoomMode, &ctrl::pwrSweepMinFreq, &ctrl::pwrSweepMaxFreq}};
const cViewList views{&gridView};

}  // namespace
}  // namespace orvista
