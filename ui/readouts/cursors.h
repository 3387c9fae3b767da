#pragma once

namespace orvista {

// What the cursors read at the lower end of the grid; without that just below the grid.
int TopOfCursorValues();

}  // namespace orvista
