/*
 * Checks how the range of the screen becomes the range of the voltmeter's scale in each mode.
 */
#include "ui/readouts/voltmeter.h"

#include <doctest/doctest.h>

using namespace orvista;

TEST_CASE("The voltmeter's scale shows what its mode can read of the screen") {
    // An rms is never negative. acRms runs from 0 to half the screen's height, so -3 to 5 gives 0
    // to 4; dcRms takes magnitudes, so -8 to -2 gives 2 to 8.
    const struct {
        eDvmModes mode;
        double bottom, top, left, right;
    } cases[] = {
        {eDvmModes::acRms, -3, 5, 0, 4}, {eDvmModes::dc, -3, 5, -3, 5},    {eDvmModes::dcRms, 2, 10, 2, 10},
        {eDvmModes::dcRms, -2, 6, 0, 6}, {eDvmModes::dcRms, -8, -2, 2, 8}, {eDvmModes::dcRms, -6, 2, 0, 6},
    };
    for (const auto& each : cases) {
        const tVoltmeterScale scale = ScaleOfVoltmeter(each.mode, each.bottom, each.top);
        CHECK(scale.left == each.left);
        CHECK(scale.right == each.right);
    }
}
