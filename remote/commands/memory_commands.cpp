#include "remote/commands/command_tables.h"
#include "settings/wfmmem/wfmmem_controls.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rows;

Happening setShown(RemoteCall& call) {
    const bool on = call.value(0);
    if (on) wfmMemMasterState.Set(eState::on);
    wfmMemState[call.suffix(0)].Set(on ? eState::on : eState::off);
    return Happening::success;
}

constexpr CommandRow memoryRows[] = {
    {":WMEMory<n>:CLEar", control(wfmMemClear), none},
    {":WMEMory<n>:COMPare", none, later},
    {":WMEMory<n>:DISPlay", set(setShown, Boolean), control(wfmMemState)},
    {":WMEMory<n>:LABel", control(wfmMemLabel)},
    {":WMEMory<n>:SAVE", later, none},
    {":WMEMory<n>:SKEW", control(wfmMemXSkew)},
    {":WMEMory<n>:YOFFset", control(wfmMemYOffset)},
    {":WMEMory<n>:YRANge", control(wfmMemYScale).spreadOver(8), control(wfmMemYRange)},
    {":WMEMory<n>:YSCale", control(wfmMemYScale)},
};

}  // namespace

constinit const cCommandTree::Table memoryCommands = memoryRows;

}  // namespace orvista
