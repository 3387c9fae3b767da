#include "remote/commands/command_tables.h"
#include "remote/commands/setup_query_lists.h"
#include "settings/areas/digital/digital_controls.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rows;

constexpr CommandRow digitalRows[] = {
    {":BUS<n>:BIT<n>|DIGital<n>", later},
    {":BUS<n>:BITS", later},
    {":BUS<n>:CLEar", later, none},
    {":BUS<n>:DISPlay", later},
    {":BUS<n>:LABel", later},
    {":BUS<n>:MASK", later},
    {":BUS<n>[:SETup]", get(busSetup)},
    {":DIGital<n>:DISPlay", later},
    {":DIGital<n>:LABel", later},
    {":DIGital<n>:POSition", later},
    {":DIGital<n>[:SETup]", get(digitalSetup)},
    {":DIGital<n>:SIZE", control(digitalTraceSize)},
    {":DIGital<n>:THReshold", later},
    {":LCHAN0_7|POD1:DISPlay", later.selects(16)},
    {":LCHAN0_7|POD1:SIZE", control(digitalTraceSize).selects(16)},
    {":LCHAN0_7|POD1:THReshold", later.selects(16)},
    {":LCHAN0_7|POD1[:SETup]", get(digitalSetup).selects(16)},
    {":LCHAN8_15|POD2:DISPlay", later.selects(17)},
    {":LCHAN8_15|POD2:SIZE", control(digitalTraceSize).selects(17)},
    {":LCHAN8_15|POD2:THReshold", later.selects(17)},
    {":LCHAN8_15|POD2[:SETup]", get(digitalSetup).selects(17)},
};

}  // namespace

constinit const cCommandTree::Table digitalCommands = digitalRows;

}  // namespace orvista
