#include "remote/commands/command_tables.h"
#include "remote/engine/status_module.h"
#include "settings/acquisition/apply_and_wait.h"
#include "settings/trigger/trigger_timer.h"

namespace orvista {
namespace {

using namespace rows;

eRegister registerOf(const RemoteCall& call) {
    return static_cast<eRegister>(call.suffix(0));
}

Happening setEnable(RemoteCall& call) {
    call.status().SetEnable(registerOf(call), static_cast<int>(call.number(0)));
    return Happening::success;
}
Happening enable(RemoteCall& call) {
    call.answer(call.status().GetEnable(registerOf(call)));
    return Happening::success;
}
Happening event(RemoteCall& call) {
    call.answer(call.status().ReadEvent(registerOf(call)));
    return Happening::success;
}
Happening condition(RemoteCall& call) {
    call.answer(call.status().GetCondition(registerOf(call)));
    return Happening::success;
}

// :TER? and :AER?: a trigger or an arming that the hardware has seen, but nobody has asked it for yet, counts.
Happening latestEvent(RemoteCall& call) {
    ctrl::readTrigStatusAndReport();
    ctrl::ResolveAndApply();
    return event(call);
}

constexpr CommandForm of(eRegister which, CommandForm form) {
    return form.selects(static_cast<std::int16_t>(which)).atAnyTime();
}
// ... which first looks at the hardware.
constexpr CommandForm latest(eRegister which) {
    return get(latestEvent).selects(static_cast<std::int16_t>(which));
}
constexpr CommandRow mask(const char* header, eRegister which) {
    return {header, of(which, set(setEnable, Unsigned16)), of(which, get(enable))};
}

constexpr CommandRow statusRegisterRows[] = {
    {":AER", latest(eRegister::armed)},
    mask(":HWEenable", eRegister::hardware),
    {":HWERegister:CONDition", of(eRegister::hardware, get(condition))},
    {":HWERegister[:EVENt]", of(eRegister::hardware, get(event))},
    mask(":MTEenable", eRegister::maskTest),
    mask(":MTEE", eRegister::maskTest),
    {":MTERegister:CONDition", of(eRegister::maskTest, get(condition))},
    {":MTERegister[:EVENt]", of(eRegister::maskTest, get(event))},
    mask(":OPEE", eRegister::operation),
    {":OPERegister:CONDition", of(eRegister::operation, get(condition))},
    {":OPERegister[:EVENt]", of(eRegister::operation, get(event))},
    mask(":OVLenable", eRegister::overload),
    {":OVLRegister", of(eRegister::overload, get(event))},  // it has no conditions
    mask(":PWRenable", eRegister::power),
    {":PWRRegister:CONDition", of(eRegister::power, get(condition))},
    {":PWRRegister[:EVENt]", of(eRegister::power, get(event))},
    {":TER", latest(eRegister::trigger)},
};

}  // namespace

constinit const cCommandTree::Table statusRegisterCommands = statusRegisterRows;

}  // namespace orvista
