#pragma once

namespace orvista {

// What the cursors read at the lower end of the grid; without that just below the grid.
int TopOfCursorValues();
int TopOfCursorPositions();  // beside their menu, in the right half

}  // namespace orvista
