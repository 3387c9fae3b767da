// CTRL_SYS: the settings as they are now.

#include "calibration/console/console.h"
#include "controls/engine.h"

namespace orvista {
namespace {

bool ListGroups(cDebugCall& call) {
    for (const ctrl::cCtrlGrp* group : ctrl::cCtrlEngineOperator::Get().Groups())
        if (group->present) call.AddName(group->row->name);
    return true;
}

// Those of the group GRP, each with its value.
bool ListSettings(cDebugCall& call) {
    for (const ctrl::cCtrlGrp* group : ctrl::cCtrlEngineOperator::Get().Groups()) {
        if (call.GetArg("GRP") != group->row->name) continue;
        for (const ctrl::cCtrl* control : group->controls) {
            if (control->Kind() == ctrl::eKind::action || !control->IsPresent()) continue;
            call.SetResponse(control->Name(), control->Has(ctrl::secret) ? "***" : control->FormatValue());
        }
        return true;
    }
    return false;
}

constexpr tDebugWord words[] = {{"GRP_LIST", ListGroups}, {"CTRL_LIST", ListSettings}};

}  // namespace

constinit const cDebugGrp settingsGroup{"CTRL_SYS", words};

}  // namespace orvista
