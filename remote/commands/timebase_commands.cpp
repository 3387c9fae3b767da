#include "remote/commands/command_tables.h"
#include "settings/areas/timebase/timebase_controls.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rows;

constexpr CommandRow timebaseRows[] = {
    {":TIMebase", none, later},
    {":TIMebase[:MAIN]:DELay|POSition", control(mainDelay)},
    {":TIMebase[:MAIN]:RANGe", later, control(mainRange)},
    {":TIMebase[:MAIN]:SCALe", control(mainScale)},
    {":TIMebase:MODE", later},
    {":TIMebase:REFerence", control(timeRef)},
    {":TIMebase:REFClock", later},
    {":TIMebase:SETup", none, later},
    {":TIMebase:VERNier", control(timeVernier)},
    {":TIMebase:WINDow:DELay|POSition", control(dlydDelay)},
    {":TIMebase:WINDow:RANGe", later, control(dlydRange)},
    {":TIMebase:WINDow:SCALe", control(dlydScale)},
};

}  // namespace

constinit const cCommandTree::Table timebaseCommands = timebaseRows;

}  // namespace orvista
