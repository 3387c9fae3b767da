#include "applications/mask_test/mask_settings.h"
#include "remote/commands/blocks.h"
#include "remote/commands/command_tables.h"
#include "remote/commands/setup_results.h"
#include "remote/commands/shared_handlers.h"
#include "remote/commands/shown_sources.h"
#include "remote/commands/until_reset.h"
#include "remote/compatibility/emulated_settings.h"
#include "remote/engine/happening_reports.h"
#include "remote/engine/status_module.h"
#include "runtime/file_system.h"
#include "runtime/hooks/hooks.h"
#include "runtime/path_names.h"
#include "runtime/secure_store.h"
#include "runtime/self_test.h"
#include "settings/acquisition/acquisition_controls.h"
#include "settings/acquisition/apply_and_wait.h"
#include "settings/demo/demo_controls.h"
#include "settings/preferences/preference_controls.h"
#include "settings/system/system_controls.h"
#include "storage/sample_writers/waveform_record.h"
#include "ui/softkeys/choice_popup.h"

namespace orvista {
namespace {

using namespace rows;
using enum Happening;

Happening options(RemoteCall& call) {
    call.answer("0");
    return success;
}

Happening clearStatus(RemoteCall& call) {
    StatusNow(call).ClearStatus();
    return success;
}

// *ESE and *SRE; the row selects the register.
Happening setEnable(RemoteCall& call) {
    const double mask = call.number(0);
    if (mask < 0 || mask > 255) {
        call.status().Report(dataOutOfRange, "It can be 0 to 255");  // the instrument itself isn't asked
        return alreadyReported;
    }
    call.status().SetEnable(static_cast<eRegister>(call.suffix(0)), static_cast<int>(mask));
    return success;
}

Happening enable(RemoteCall& call) {
    call.answer(call.status().GetEnable(static_cast<eRegister>(call.suffix(0))));
    return success;
}

Happening event(RemoteCall& call) {
    call.answer(StatusNow(call).ReadEvent(static_cast<eRegister>(call.suffix(0))));
    return success;
}

// Commands are complete when they end. What is left is that their settings reach the hardware, and that all segments of
// a run are measured.
Happening complete(RemoteCall&) {
    ctrl::AwaitSegmentAnalysis();
    ctrl::ResolveAndApply();
    return success;
}

Happening reportCompletion(RemoteCall& call) {
    complete(call);
    call.status().Report(operationComplete);
    return success;
}

Happening isComplete(RemoteCall& call) {
    complete(call);
    call.answer(true);
    return success;
}

constexpr int setupFiles = 10;

Happening save(RemoteCall& call) {
    const double file = call.number(0);
    if (file < 0 || file >= setupFiles) return RefusalBecause(dataOutOfRange, "It can be 0 to 9");
    ctrl::ResolveAndApply();
    return HappeningOf(ctrl::cCtrlEngineOperator::Get().SaveSetup(makeSetupPath(static_cast<unsigned>(file))));
}

Happening recall(RemoteCall& call) {
    const double file = call.number(0);
    if (file < 0 || file >= setupFiles) return RefusalBecause(dataOutOfRange, "It can be 0 to 9");
    const std::string path = makeSetupPath(static_cast<unsigned>(file));
    if (getFileSize(path) == 0) return noData;
    ctrl::EndDemonstration();
    return HappeningOf(ctrl::cCtrlEngineOperator::Get().RecallSetup(path));
}

// A program sends the answer back, to bring all settings back.
Happening learn(RemoteCall& call) {
    ctrl::ResolveAndApply();
    return answerBlock(call, SetupInOneLine(), ":SYST:SET ");
}

Happening trigger(RemoteCall&) {
    return Digitize();
}

Happening selfTest(RemoteCall& call) {
    call.answer(runSelfTest());
    return success;
}

constexpr CommandForm of(eRegister which, CommandForm form) {
    return form.selects(static_cast<std::int16_t>(which)).atAnyTime();
}

constexpr CommandRow commonRows[] = {
    {"*CLS", set(clearStatus).atAnyTime(), "Clears the status registers and the queue of errors."},
    {"*ESE", of(eRegister::standardEvent, set(setEnable, Integer)), of(eRegister::standardEvent, get(enable)),
     "Which bits of the standard event register count in the status byte."},
    {"*ESR", of(eRegister::standardEvent, get(event)),
     "The standard event register, which is cleared: 1 operation complete, 4 query error, 8 device error, 16 execution "
     "error, 32 command error."},
    {"*IDN", get(identify).atAnyTime(), "Maker, model, serial number, version."},
    {"*LRN", get(learn), "The whole setup, as a block for `:SYSTem:SETup`."},
    {"*OPC", set(reportCompletion), get(isComplete),
     "Sets the operation complete bit when all before it is done. The query answers 1 then."},
    {"*OPT", get(options).atAnyTime(), "The options that are installed."},
    {"*RCL", set(recall, Integer), "Recalls the setup that `*SAV` saved."},
    {"*RST", set(resetSettings),
     "The default setup. What belongs to a probe stays: `:CHANnel<n>:PROBe`, its skew, and `UNITs`. So does what "
     "belongs to the instrument: network, printers, language; and to a reference: unit, scale, offset, skew and "
     "label."},
    {"*SAV", set(save, Integer),
     "Saves the setup under a number. No setup holds `:DEMO:OUTPut`, `:POWer:ENABle`, `:MEASure:ENABle`, "
     "`:TRIGger:RANDom`, the reference clock, how pictures and waveforms are saved and printed, and what belongs to a "
     "reference."},
    {"*SRE", of(eRegister::statusByte, set(setEnable, Integer)), of(eRegister::statusByte, get(enable)),
     "Which bits of the status byte ask for service."},
    {"*STB", of(eRegister::statusByte, get(event)),
     "The status byte: 1 trigger, 16 an answer waits, 32 standard events, 64 service request, 128 operation."},
    {"*TRG", set(trigger), "Captures one record."},
    {"*TST", get(selfTest), "The self test: 0 when all is well."},
    {"*WAI", set(complete), "Waits until all before it is done."},
};

}  // namespace

constinit const cCommandTree::Table commonCommands = commonRows;

// Programs for another maker's instrument may want to see its name.
Happening identify(RemoteCall& call) {
    const bool hasOwnName = ctrl::remoteLang != eRemoteLang::orvista && ctrl::userIdnString.IsPresent();
    call.answer(hasOwnName ? ctrl::userIdnString.Get() : buildIdentityString());
    return success;
}

Happening resetSettings(RemoteCall&) {
    ctrl::defaultSetup.Set(ctrl::quiet);
    CloseChoicePopup();
    hooks::clearMessage(MessageType::help, eMessage::none);
    ctrl::wavePoints.Set(ctrl::wavePoints.Initial(), ctrl::quiet);
    TransferSettings() = {};
    ctrl::SetClearsOnDelay(true);
    cUntilReset::ResetAll();
    EmulatedSettings() = {};
    return success;
}

}  // namespace orvista
