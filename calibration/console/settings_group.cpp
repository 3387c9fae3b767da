// CTRL_SYS: the settings as they are now.

#include "calibration/console/console.h"
#include "controls/action_control.h"
#include "controls/engine.h"
#include "runtime/debug_output.h"
#include "runtime/secure_store.h"

namespace orvista {
namespace {

bool ListGroups(cDebugCall& call) {
    for (const ctrl::cCtrlGrp* group : ctrl::cCtrlEngineOperator::Get().Groups())
        if (group->present) call.AddName(group->row->name);
    return true;
}

std::string ValueOf(const ctrl::cCtrl& control) {
    if (control.Has(ctrl::secret)) return "***";
    return control.Kind() == ctrl::eKind::numeric ? control.FormatValue(realSettingText)
                                                  : control.SavedValue(ctrl::currentMux);
}

// Those of the group GRP, each with its value.
bool ListSettings(cDebugCall& call) {
    for (const ctrl::cCtrlGrp* group : ctrl::cCtrlEngineOperator::Get().Groups()) {
        if (call.GetArg("GRP") != group->row->name) continue;
        for (const ctrl::cCtrl* control : group->controls) {
            if (control->Kind() == ctrl::eKind::action || !control->IsPresent()) continue;
            call.SetResponse(control->Name(), ValueOf(*control));
        }
        return true;
    }
    return false;
}

// NAME to VALUE, written as in the list. Actions take none. Among them are some that a sealed instrument refuses.
bool SetSetting(cDebugCall& call) {
    ctrl::cCtrl* control = ctrl::cCtrlEngineOperator::Get().FindControl(std::string(call.GetArg("NAME")));
    if (!control || !control->IsPresent() || IsInstrumentSealed()) return false;
    if (control->Kind() == ctrl::eKind::action)
        static_cast<ctrl::cMntCtrl*>(control)->Set();
    else if (!control->RecallValue(std::string(call.GetArg("VALUE")), control->ValueType(), ctrl::currentMux))
        return false;
    ctrl::ResolveChanges(true);
    return true;
}

// Who sets what, and what follows from it.
bool Trace(cDebugCall& call) {
    SwitchDebugCategory(debugSettings, call.GetArgBool("STATE"));
    return true;
}

constexpr tDebugWord words[] = {
    {"GRP_LIST", ListGroups}, {"CTRL_LIST", ListSettings}, {"CTRL_SET", SetSetting}, {"TRACE", Trace}};

}  // namespace

constinit const cDebugGrp settingsGroup{"CTRL_SYS", words};

}  // namespace orvista
