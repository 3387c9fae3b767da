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
#include "settings/preferences/preference_controls.h"
#include "settings/system/system_controls.h"
#include "storage/sample_writers/waveform_record.h"
#include "ui/softkeys/choice_popup.h"

namespace orvista {
namespace {

using namespace rows;
using enum Happening;

Happening Options(RemoteCall& call) {
    call.Answer("0");
    return success;
}

Happening ClearStatus(RemoteCall& call) {
    StatusNow(call).ClearStatus();
    return success;
}

// *ESE and *SRE; the row selects the register.
Happening SetEnable(RemoteCall& call) {
    const double mask = call.Number(0);
    if (mask < 0 || mask > 255) {
        call.Status().Report(dataOutOfRange, "It can be 0 to 255");  // the instrument itself isn't asked
        return alreadyReported;
    }
    call.Status().SetEnable(static_cast<eRegister>(call.Suffix(0)), static_cast<int>(mask));
    return success;
}

Happening Enable(RemoteCall& call) {
    call.Answer(call.Status().GetEnable(static_cast<eRegister>(call.Suffix(0))));
    return success;
}

Happening Event(RemoteCall& call) {
    call.Answer(StatusNow(call).ReadEvent(static_cast<eRegister>(call.Suffix(0))));
    return success;
}

// Commands are complete when they end. What is left is that their settings reach the hardware, and that all segments of
// a run are measured.
Happening Complete(RemoteCall&) {
    ctrl::AwaitSegmentAnalysis();
    ctrl::ResolveAndApply();
    return success;
}

Happening ReportCompletion(RemoteCall& call) {
    Complete(call);
    call.Status().Report(operationComplete);
    return success;
}

Happening IsComplete(RemoteCall& call) {
    Complete(call);
    call.Answer(true);
    return success;
}

constexpr int setupFiles = 10;

Happening Save(RemoteCall& call) {
    const double file = call.Number(0);
    if (file < 0 || file >= setupFiles) return RefusalBecause(dataOutOfRange, "It can be 0 to 9");
    ctrl::ResolveAndApply();
    return HappeningOf(ctrl::cCtrlEngineOperator::Get().SaveSetup(MakeSetupPath(static_cast<unsigned>(file))));
}

Happening Recall(RemoteCall& call) {
    const double file = call.Number(0);
    if (file < 0 || file >= setupFiles) return RefusalBecause(dataOutOfRange, "It can be 0 to 9");
    const std::string path = MakeSetupPath(static_cast<unsigned>(file));
    if (GetFileSize(path) == 0) return noData;
    return HappeningOf(ctrl::cCtrlEngineOperator::Get().RecallSetup(path));
}

// A program sends the answer back, to bring all settings back.
Happening Learn(RemoteCall& call) {
    ctrl::ResolveAndApply();
    return AnswerBlock(call, SetupInOneLine(), ":SYST:SET ");
}

Happening Trigger(RemoteCall&) {
    return Digitize();
}

Happening SelfTest(RemoteCall& call) {
    call.Answer(RunSelfTest());
    return success;
}

constexpr CommandForm Of(eRegister which, CommandForm form) {
    return form.Selects(static_cast<std::int16_t>(which)).AtAnyTime();
}

constexpr CommandRow commonRows[] = {
    {"*CLS", Set(ClearStatus).AtAnyTime(), "Clears the status registers and the queue of errors."},
    {"*ESE", Of(eRegister::standardEvent, Set(SetEnable, Integer)), Of(eRegister::standardEvent, Get(Enable)),
     "Which bits of the standard event register count in the status byte."},
    {"*ESR", Of(eRegister::standardEvent, Get(Event)),
     "The standard event register, which is cleared: 1 operation complete, 4 query error, 8 device error, 16 execution "
     "error, 32 command error."},
    {"*IDN", Get(Identify).AtAnyTime(), "Maker, model, serial number, version."},
    {"*LRN", Get(Learn), "The whole setup, as a block for `:SYSTem:SETup`."},
    {"*OPC", Set(ReportCompletion), Get(IsComplete),
     "Sets the operation complete bit when all before it is done. The query answers 1 then."},
    {"*OPT", Get(Options).AtAnyTime(), "The options that are installed."},
    {"*RCL", Set(Recall, Integer), "Recalls the setup that `*SAV` saved."},
    {"*RST", Set(ResetSettings),
     "The default setup. What belongs to a probe stays: `:CHANnel<n>:PROBe`, its skew, and `UNITs`. So does what "
     "belongs to the instrument: network, printers, language; to a reference: unit, scale, offset, skew and label; and "
     "the wave generator, which `:WGEN:RST` resets."},
    {"*SAV", Set(Save, Integer),
     "Saves the setup under a number. No setup holds `:DEMO:OUTPut`, `:POWer:ENABle`, `:MEASure:ENABle`, "
     "`:MTESt:RMODe:FACTion:ENABle`, `:TRIGger:RANDom`, `:ACQuire:DAALias`, the reference clock, the points of the "
     "generator's own waveform, in which form programs get and send data, how autoscale works, how pictures and "
     "waveforms are saved and printed, and what belongs to the instrument or to a reference."},
    {"*SRE", Of(eRegister::statusByte, Set(SetEnable, Integer)), Of(eRegister::statusByte, Get(Enable)),
     "Which bits of the status byte ask for service."},
    {"*STB", Of(eRegister::statusByte, Get(Event)),
     "The status byte: 1 trigger, 16 an answer waits, 32 standard events, 64 service request, 128 operation."},
    {"*TRG", Set(Trigger), "Captures one record."},
    {"*TST", Get(SelfTest), "The self test: 0 when all is well."},
    {"*WAI", Set(Complete), "Waits until all before it is done."},
};

}  // namespace

constinit const cCommandTree::Table commonCommands = commonRows;

// Programs for another maker's instrument may want to see its name.
Happening Identify(RemoteCall& call) {
    const bool hasOwnName = ctrl::remoteLang != eRemoteLang::orvista && ctrl::userIdnString.IsPresent();
    call.Answer(hasOwnName ? ctrl::userIdnString.Get() : BuildIdentityString());
    return success;
}

Happening ResetSettings(RemoteCall&) {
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
