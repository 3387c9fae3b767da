/*
 * Answers the queries for the instrument's event registers and sets the masks that decide which of
 * their bits count further up. Each row carries the number of its register, which comes back to
 * the shared handlers as the call's suffix. Reading events first brings the trigger count up to
 * date through StatusNow; conditions and masks are read as they are. The queries for arming and
 * triggers also have the settings applied first.
 */
#include "hardware/acquisition/acquisition_driver.h"
#include "remote/commands/command_tables.h"
#include "remote/commands/shared_handlers.h"
#include "remote/engine/status_module.h"
#include "settings/acquisition/apply_and_wait.h"

namespace orvista {
namespace {

using namespace rows;

eRegister RegisterOf(const RemoteCall& call) {
    // No header here has a number of its own, so suffix 0 is free for the register that the row
    // selects.
    return static_cast<eRegister>(call.Suffix(0));
}

Happening SetEnable(RemoteCall& call) {
    // Unsigned16 in the row bounds the number, so it fits an int.
    call.Status().SetEnable(RegisterOf(call), static_cast<int>(call.Number(0)));
    return Happening::success;
}
Happening Enable(RemoteCall& call) {
    call.Answer(call.Status().GetEnable(RegisterOf(call)));
    return Happening::success;
}
Happening Event(RemoteCall& call) {
    // Through StatusNow, so that triggers since the last look are counted before the register is
    // read.
    call.Answer(StatusNow(call).ReadEvent(RegisterOf(call)));
    return Happening::success;
}
Happening Condition(RemoteCall& call) {
    call.Answer(call.Status().GetCondition(RegisterOf(call)));
    return Happening::success;
}

// :TER? and :AER?, of what the message has just ordered.
Happening LatestEvent(RemoteCall& call) {
    // Applied before the read, or the answer would be of the settings before this message.
    ctrl::ResolveAndApply();
    return Event(call);
}

// AtAnyTime is given to these forms, not to those of Latest, which have settings to apply first.
constexpr CommandForm Of(eRegister which, CommandForm form) {
    return form.Selects(static_cast<std::int16_t>(which)).AtAnyTime();
}
constexpr CommandForm Latest(eRegister which) {
    return Get(LatestEvent).Selects(static_cast<std::int16_t>(which));
}
// One register serves the set and the query, so two headers may name the same mask, as :MTEenable
// and :MTEE do.
constexpr CommandRow Mask(const char* header, eRegister which, const char* text) {
    return {header, Of(which, Set(SetEnable, Unsigned16)), Of(which, Get(Enable)), text};
}

constexpr CommandRow statusRegisterRows[] = {
    {":AER", Latest(eRegister::armed), "Whether the trigger was armed since the last query."},
    Mask(":HWEenable", eRegister::hardware, "Which bits of `:HWERegister` count in `:OPERegister`."),
    {":HWERegister:CONDition", Of(eRegister::hardware, Get(Condition)), "4096: the reference clock is locked."},
    {":HWERegister[:EVENt]", Of(eRegister::hardware, Get(Event)),
     "4096: the reference clock was locked since the last query."},
    Mask(":MTEenable", eRegister::maskTest, "Which bits of `:MTERegister` count in `:OPERegister`."),
    Mask(":MTEE", eRegister::maskTest, "The same as `:MTEenable`."),
    {":MTERegister:CONDition", Of(eRegister::maskTest, Get(Condition)), "What is true of the mask test now."},
    {":MTERegister[:EVENt]", Of(eRegister::maskTest, Get(Event)),
     "The mask test since the last query: 1 it has ended, 2 a waveform failed, 256 it began, 512 a waveform passed, "
     "1024 the automatic mask is there."},
    Mask(":OPEE", eRegister::operation, "Which bits of `:OPERegister` count in the status byte."),
    {":OPERegister:CONDition", Of(eRegister::operation, Get(Condition)),
     "What is true now: 8 the instrument runs, 32 it was armed since the last `:AER?`. 128, 512, 2048 and 4096: "
     "`:PWRRegister`, `:MTERegister`, `:OVLRegister` and `:HWERegister` have events that their masks let through."},
    {":OPERegister[:EVENt]", Of(eRegister::operation, Get(Event)),
     "What began since the last query, in the bits of `:OPERegister:CONDition?`."},
    Mask(":OVLenable", eRegister::overload, "Which bits of `:OVLRegister` count in `:OPERegister`."),
    {":OVLRegister", Of(eRegister::overload, Get(Event)),
     "Whose 50 ohm input was overloaded since the last query: 1 channel 1, 2 channel 2, 4, 8."},  // it has no
                                                                                                  // conditions
    Mask(":PWRenable", eRegister::power, "Which bits of `:PWRRegister` count in `:OPERegister`."),
    {":PWRRegister:CONDition", Of(eRegister::power, Get(Condition)), "What is true of the power analysis now."},
    {":PWRRegister[:EVENt]", Of(eRegister::power, Get(Event)),
     "Power analysis since the last query: 1 set up, 2 applied, 4 deskewed."},
    {":TER", Latest(eRegister::trigger), "Whether a trigger came since the last query."},
};

}  // namespace

constinit const cCommandTree::Table statusRegisterCommands = statusRegisterRows;

cStatusModule& StatusNow(RemoteCall& call) {
    // The status learns of triggers from the driver's count. Handlers that read events come
    // through here, or they would miss triggers since the last look.
    call.Status().FollowTriggers(AcqDriver().CountTriggers());
    return call.Status();
}

}  // namespace orvista
