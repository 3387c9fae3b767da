#include "analysis/decode/lister_store.h"
#include "controls/engine.h"
#include "remote/commands/blocks.h"
#include "remote/commands/command_tables.h"
#include "remote/commands/control_bridge.h"
#include "remote/commands/keyword_tables.h"
#include "remote/commands/setup_query_lists.h"
#include "remote/commands/shared_handlers.h"
#include "runtime/file_system.h"
#include "settings/acquisition/apply_and_wait.h"
#include "settings/display/display_controls.h"
#include "storage/label_list.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rows;

constexpr Word persistenceWords[] = {
    {"MINimum", int(ePersistMode::off)},
    {"INFinite", int(ePersistMode::infinite)},
};

Happening persistence(RemoteCall& call) {
    ResolveCtrlSys();
    if (persistMode == ePersistMode::variable) return AnswerSetting(call, persistTime);
    call.answer(persistMode == ePersistMode::off ? "MIN" : "INF");
    return Happening::success;
}

// A name a line.
Happening setLabelList(RemoteCall& call) {
    setLastFileError(eFileError::none);
    if (LabelMgr().Replace(call.text(0))) return Happening::success;
    return lastFileError() == eFileError::none ? Happening::invalidString : Happening::massStorageError;
}
Happening labelList(RemoteCall& call) {
    return answerBlock(call, LabelMgr().File());
}

// Of the record on the screen, read as the settings are now.
Happening listerData(RemoteCall& call) {
    if (listerDisplay == eListerDisp::off) return answerList(call, "");
    const cAllSegments segments;
    AwaitSegmentAnalysis();
    return ResolveApplyAndRun() ? answerList(call, ListerResults().Text()) : Happening::noData;
}

constexpr CommandRow displayRows[] = {
    {":DISPlay:ANNotation", control(annotationDisp)},
    {":DISPlay:ANNotation:BACKground", control(annotationBgMode)},
    {":DISPlay:ANNotation:COLor", control(annotationTextColor)},
    {":DISPlay:ANNotation:TEXT", control(annotationText)},
    {":DISPlay:CLEar", control(dispClear), none},
    {":DISPlay:CONNect|VECTors", control(vectors)},
    {":DISPlay:DATA", none, get(screenImage).takes(words(printWords).upTo(6))},
    {":DISPlay:HEADer", none, absent},
    {":DISPlay:INTensity|INTENSIT:WAVeform|WAVE", control(traceInten)},
    {":DISPlay:LABel", control(labels)},
    {":DISPlay:LABList|LLISt", set(setLabelList, Block), get(labelList)},
    {":DISPlay:PERSistence", set(setPersistence, Real.in(seconds) | words(persistenceWords)), get(persistence)},
    {":DISPlay[:SETup]", get(displaySetup)},
    {":LISTer:DATA", none, get(listerData)},
    {":LISTer:DISPlay", control(listerDisplay)},
    {":LISTer:REFerence", control(listerTimeFormat)},
};

}  // namespace

constinit const cCommandTree::Table displayCommands = displayRows;

Happening setPersistence(RemoteCall& call) {
    if (call.kind(0) == eParamClass::word) {
        persistMode.SetValue(call.value(0));
        return Happening::success;
    }
    persistMode.Set(ePersistMode::variable);
    return SetSetting(persistTime, call.parameter(0));
}

}  // namespace orvista
