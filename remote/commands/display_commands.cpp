#include "analysis/decode/lister_store.h"
#include "controls/engine.h"
#include "remote/commands/blocks.h"
#include "remote/commands/command_tables.h"
#include "remote/commands/control_bridge.h"
#include "remote/commands/keyword_tables.h"
#include "remote/commands/setup_query_lists.h"
#include "remote/commands/shared_handlers.h"
#include "runtime/file_system.h"
#include "runtime/hooks/hooks.h"
#include "settings/display/display_controls.h"
#include "settings/display/lister.h"
#include "storage/label_list.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rows;

constexpr Word persistenceWords[] = {
    {"MINimum", int(ePersistMode::off)},
    {"INFinite", int(ePersistMode::infinite)},
};

Happening Persistence(RemoteCall& call) {
    if (persistMode == ePersistMode::variable) return AnswerSetting(call, persistTime);
    call.Answer(persistMode == ePersistMode::off ? "MIN" : "INF");
    return Happening::success;
}

// A name a line.
Happening SetLabelList(RemoteCall& call) {
    SetLastFileError(eFileError::none);
    if (LabelMgr().Replace(call.Text(0))) return Happening::success;
    return LastFileError() == eFileError::none ? Happening::invalidString : Happening::massStorageError;
}
Happening LabelList(RemoteCall& call) {
    return AnswerBlock(call, LabelMgr().File());
}

// Of the record on the screen, read as the settings are now.
Happening ListerData(RemoteCall& call) {
    if (listerDisplay == eListerDisp::off) return AnswerList(call, "");
    if (!AwaitList()) return Happening::noData;
    if (IsListedBusMissing()) hooks::showMessage({eMessage::busNotInRecord});
    return AnswerList(call, ListerResults().Text());
}

constexpr CommandRow displayRows[] = {
    {":DISPlay:ANNotation", Control(annotationDisp)},
    {":DISPlay:ANNotation:BACKground", Control(annotationBgMode), "What is behind the text."},
    {":DISPlay:ANNotation:COLor", Control(annotationTextColor), "The text's colour, named after what else has it."},
    {":DISPlay:ANNotation:TEXT", Control(annotationText), "The text itself."},
    {":DISPlay:CLEar", Control(dispClear), none},
    {":DISPlay:CONNect|VECTors", Control(vectors)},
    {":DISPlay:DATA", none, Get(ScreenImage).Takes(OneOf(printWords).UpTo(6)),
     "A picture of the screen, as a block. Right after a change it waits for a record, half a second at most; without "
     "one it leaves the old trace out."},
    {":DISPlay:HEADer", none, absent},
    {":DISPlay:INTensity|INTENSIT:WAVeform|WAVE", Control(traceInten)},
    {":DISPlay:LABel", Control(labels)},
    {":DISPlay:LABList|LLISt", Set(SetLabelList, Block), Get(LabelList),
     "The list of names that the label menu offers."},
    {":DISPlay:PERSistence", Set(SetPersistence, Real.In(seconds) | OneOf(persistenceWords)).Sets(persistTime),
     Get(Persistence),
     "How long traces stay: MINimum until the next one, INFinite until `:DISPlay:CLEar` or until one is "
     "moved, rescaled or hidden, or so many seconds."},
    {":DISPlay[:SETup]", Get(DisplaySetup)},
    {":LISTer:DATA", none, Get(ListerData),
     "The list of decoded packets, as a block of comma-separated lines. A time is that of a frame's start. `Too few "
     "samples` tells that bytes are missing: choose a faster time base. Where a record was taken without the bus, the "
     "list is empty, with an error that says so."},
    {":LISTer:DISPlay", Control(listerDisplay), "Shows the list of decoded packets, of one bus or of all that are on."},
    {":LISTer:REFerence", Control(listerTimeFormat),
     "Whether the list's times count from the trigger or from the packet before."},
};

}  // namespace

constinit const cCommandTree::Table displayCommands = displayRows;

Happening SetPersistence(RemoteCall& call) {
    if (call.Kind(0) == eParamClass::word) {
        persistMode.SetValue(call.Value(0));
        return Happening::success;
    }
    persistMode.Set(ePersistMode::variable);
    return SetSetting(persistTime, call.Parameter(0));
}

}  // namespace orvista
