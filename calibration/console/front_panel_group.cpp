// FRONT_PANEL: the keyboard's controller, and what it reads of the probes.

#include <algorithm>
#include <iterator>

#include "calibration/console/console.h"
#include "hardware/panel/keyboard_firmware.h"
#include "hardware/panel/keyboard_link.h"
#include "hardware/panel/probe_sense.h"
#include "runtime/debug_output.h"
#include "runtime/platform_profile.h"

namespace orvista {
namespace {

// Calls the getters with their default argument, whereas TEST_IO's VERSION, BOARDID and BOARDREV
// pass true.
bool Refresh(cDebugCall& call) {
    call.SetResponse("ENABLED", IsKeyboardEnabled());
    call.SetResponse("VERSION", GetKbFirmwareVersion());
    call.SetResponse("BOARDID", static_cast<int>(GetKbBoardId()));
    call.SetResponse("BOARDREV", GetKbBoardRev());
    return true;
}

// The contact and the adaptor of the channel CHAN, 0 to 3.
bool TellProbe(cDebugCall& call) {
    // Without CHAN this is channel 0, as a missing number reads as 0.
    const auto channel = static_cast<int>(call.GetArgUInt("CHAN"));
    if (channel < 0 || channel >= PlatformProfile().analogChannels) return false;
    call.SetResponse("SENSE", Probes().GetProbeSense(channel, true));
    call.SetResponse("ADAPTOR", Probes().GetProbeAdaptorState(channel, true));
    return true;
}

// One of the things that NAME may be.
struct tAction {
    const char* name;
    bool (*run)(cDebugCall& call);
};
// The array's length is deduced from the table. An unknown or missing NAME runs nothing and fails
// the request.
template <std::size_t count>
bool RunNamed(const tAction (&actions)[count], cDebugCall& call) {
    const auto action = std::ranges::find(actions, call.GetArg("NAME"), &tAction::name);
    return action != std::end(actions) && action->run(call);
}

// Passes the argument STATE on.
template <auto set, auto... first>
bool Switch(cDebugCall& call) {
    set(first..., call.GetArgBool("STATE"));
    // True says only that the call was made. Any STATE but "True", even a missing one, has passed
    // false.
    return true;
}
// The arguments are part of the template, so each row gets a plain function of its own:
// Act<SetKbSpeed, 9600> calls SetKbSpeed(9600).
template <auto act, auto... arguments>
bool Act(cDebugCall&) {
    act(arguments...);
    return true;
}
template <auto ask>
bool Ask(cDebugCall& call) {
    // The cast lets numbers and enumerators share one template; the answer is called VALUE
    // whichever row has asked.
    call.SetResponse("VALUE", static_cast<int>(ask(true)));
    return true;
}

bool TestLink(cDebugCall& call) {
    static constexpr tAction actions[] = {
        {"RESET_KB", Act<ResetKeyboard>},
        {"UART_MODE", Act<SetKbUartMode>},
        {"INIT_KB_UART", Act<RestoreKbUart>},
        {"VERSION", Ask<GetKbFirmwareVersion>},
        {"BOARDID", Ask<GetKbBoardId>},
        {"BOARDREV", Ask<GetKbBoardRev>},
        {"9600", Act<SetKbSpeed, 9600>},
        {"115200", Act<SetKbSpeed, 115200>},
        {"VER_CHECK", Switch<SetKbVersionCheck>},
        {"EN_COMM", Switch<SetKbControlBit>},
        {"RESET", Switch<SetKbLine, eKbLine::reset>},
        {"MODE", Switch<SetKbLine, eKbLine::mode>},
    };
    return RunNamed(actions, call);
}

// Each request makes a new cKbProgrammer, so a step can't rely on members that an earlier one has
// set.
template <bool (cKbProgrammer::*step)()>
bool RunStep(cDebugCall&) {
    return (cKbProgrammer().*step)();
}
// One request runs one step, and the step's result decides whether the request fails. The order is
// up to the sender, as none is kept here.
bool ProgramFirmware(cDebugCall& call) {
    static constexpr tAction steps[] = {
        {"INIT_PROG_UART", RunStep<&cKbProgrammer::InitUart>}, {"UNLOCK_MEM", RunStep<&cKbProgrammer::Unlock>},
        {"ERASE_MEM", RunStep<&cKbProgrammer::EraseAll>},      {"BLANK_CHECK", RunStep<&cKbProgrammer::BlankCheck>},
        {"PROG_MEM", RunStep<&cKbProgrammer::WriteAll>},       {"VERIFY_MEM", RunStep<&cKbProgrammer::VerifyAll>},
        {"PROG_KB", RunStep<&cKbProgrammer::Program>},
    };
    return RunNamed(steps, call);
}

// Without STATE the trace is switched off.
bool Trace(cDebugCall& call) {
    SwitchDebugCategory(debugKeyboardLink, call.GetArgBool("STATE"));
    return true;
}

// These words are all routines without a reader, so the shared REFRESH would fail for this group;
// it needs its own.
constexpr tDebugWord words[] = {{"REFRESH", Refresh},
                                {"TEST_IO", TestLink},
                                {"PROGRAMMER", ProgramFirmware},
                                {"TRACE", Trace},
                                {"PROBE", TellProbe}};

}  // namespace

// The group has no accepts check, so the words check their arguments themselves, as PROBE does
// with CHAN.
constinit const cDebugGrp frontPanelGroup{"FRONT_PANEL", words};

}  // namespace orvista
