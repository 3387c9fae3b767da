#include "hardware/acquisition/acquisition_driver.h"
#include "remote/commands/command_tables.h"
#include "remote/commands/shared_handlers.h"
#include "remote/engine/status_module.h"
#include "settings/acquisition/apply_and_wait.h"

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
    call.answer(StatusNow(call).ReadEvent(registerOf(call)));
    return Happening::success;
}
Happening condition(RemoteCall& call) {
    call.answer(call.status().GetCondition(registerOf(call)));
    return Happening::success;
}

// :TER? and :AER?, of what the message has just ordered.
Happening latestEvent(RemoteCall& call) {
    ctrl::ResolveAndApply();
    return event(call);
}

constexpr CommandForm of(eRegister which, CommandForm form) {
    return form.selects(static_cast<std::int16_t>(which)).atAnyTime();
}
constexpr CommandForm latest(eRegister which) {
    return get(latestEvent).selects(static_cast<std::int16_t>(which));
}
constexpr CommandRow mask(const char* header, eRegister which, const char* text) {
    return {header, of(which, set(setEnable, Unsigned16)), of(which, get(enable)), text};
}

constexpr CommandRow statusRegisterRows[] = {
    {":AER", latest(eRegister::armed), "Whether the trigger was armed since the last query."},
    mask(":HWEenable", eRegister::hardware, "Which bits of `:HWERegister` count in `:OPERegister`."),
    {":HWERegister:CONDition", of(eRegister::hardware, get(condition)), "4096: the reference clock is locked."},
    {":HWERegister[:EVENt]", of(eRegister::hardware, get(event)),
     "4096: the reference clock was locked since the last query."},
    mask(":MTEenable", eRegister::maskTest, "Which bits of `:MTERegister` count in `:OPERegister`."),
    mask(":MTEE", eRegister::maskTest, "The same as `:MTEenable`."),
    {":MTERegister:CONDition", of(eRegister::maskTest, get(condition)), "What is true of the mask test now."},
    {":MTERegister[:EVENt]", of(eRegister::maskTest, get(event)),
     "The mask test since the last query: 1 it has ended, 2 a waveform failed, 256 it began, 512 a waveform passed, "
     "1024 the automatic mask is there."},
    mask(":OPEE", eRegister::operation, "Which bits of `:OPERegister` count in the status byte."),
    {":OPERegister:CONDition", of(eRegister::operation, get(condition)),
     "What is true now: 8 the instrument runs, 32 it was armed since the last `:AER?`. 128, 512, 2048 and 4096: "
     "`:PWRRegister`, `:MTERegister`, `:OVLRegister` and `:HWERegister` have events that their masks let through."},
    {":OPERegister[:EVENt]", of(eRegister::operation, get(event)),
     "What began since the last query, in the bits of `:OPERegister:CONDition?`."},
    mask(":OVLenable", eRegister::overload, "Which bits of `:OVLRegister` count in `:OPERegister`."),
    {":OVLRegister", of(eRegister::overload, get(event)),
     "Whose 50 ohm input was overloaded since the last query: 1 channel 1, 2 channel 2, 4, 8."},  // it has no
                                                                                                  // conditions
    mask(":PWRenable", eRegister::power, "Which bits of `:PWRRegister` count in `:OPERegister`."),
    {":PWRRegister:CONDition", of(eRegister::power, get(condition)), "What is true of the power analysis now."},
    {":PWRRegister[:EVENt]", of(eRegister::power, get(event)),
     "Power analysis since the last query: 1 set up, 2 applied, 4 deskewed."},
    {":TER", latest(eRegister::trigger), "Whether a trigger came since the last query."},
};

}  // namespace

constinit const cCommandTree::Table statusRegisterCommands = statusRegisterRows;

cStatusModule& StatusNow(RemoteCall& call) {
    call.status().FollowTriggers(AcqDriver().CountTriggers());
    return call.status();
}

}  // namespace orvista
