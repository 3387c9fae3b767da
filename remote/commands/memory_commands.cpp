#include "remote/commands/command_tables.h"
#include "settings/areas/wfmmem/wfmmem_controls.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rows;

constexpr CommandRow memoryRows[] = {
    {":WMEMory<n>:CLEar", control(wfmMemClear), none},
    {":WMEMory<n>:COMPare", none, later},
    {":WMEMory<n>:DISPlay", later, control(wfmMemState)},
    {":WMEMory<n>:LABel", later},
    {":WMEMory<n>:SAVE", later, none},
    {":WMEMory<n>:SKEW", control(wfmMemXSkew)},
    {":WMEMory<n>:YOFFset", control(wfmMemYOffset)},
    {":WMEMory<n>:YRANge", later, control(wfmMemYRange)},
    {":WMEMory<n>:YSCale", later, control(wfmMemYScale)},
};

}  // namespace

constinit const cCommandTree::Table memoryCommands = memoryRows;

}  // namespace orvista
