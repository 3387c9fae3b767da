#include "remote/commands/command_tables.h"
#include "settings/areas/calibration/calibration_controls.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rows;

constexpr CommandRow calibrateRows[] = {
    {":CALibrate:DATE", none, later},
    {":CALibrate:EFBits", none, later},
    {":CALibrate:LABel", later},
    {":CALibrate:OUTPut", control(auxOutput).ifOffers(auxOutput, eAuxOutSel::triggerOutput)},
    {":CALibrate:PROTected", none, later},
    {":CALibrate:STARt", control(userCal), none},
    {":CALibrate:STATus", none, later},
    {":CALibrate:TEMPerature", none, later},
    {":CALibrate:TIME", none, later},
    {":DEBug:COMMand", later, none},
    {":DEBug:QUERy", none, later},
    {":TEST:DSTart", later, none},
    {":TEST:RESult", none, later},
    {":TEST:STARt", later, none},
    {":TEST:STATus", none, later},
};

}  // namespace

constinit const cCommandTree::Table calibrateCommands = calibrateRows;

}  // namespace orvista
