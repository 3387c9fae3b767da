#include "controls/engine.h"
#include "remote/commands/command_tables.h"
#include "remote/commands/keyword_tables.h"
#include "remote/commands/shared_handlers.h"
#include "runtime/platform_profile.h"
#include "settings/acquisition/acquisition_controls.h"
#include "settings/acquisition/apply_and_wait.h"
#include "settings/preferences/preference_controls.h"
#include "settings/timebase/timebase_controls.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rows;

enum eMode { realTime, equivalentTime, segmented };  // as acquisitionModeWords has them

Happening setMode(RemoteCall& call) {
    const int mode = call.value(0);
    if (mode != equivalentTime || PlatformProfile().equivalentTime)  // else the other setting says that there is none
        segmentedState.Set(mode == segmented ? eSegmentedMode::on : eSegmentedMode::off);
    if (mode != segmented) ctrl::realtime.Set(mode == realTime ? eState::on : eState::off);
    return Happening::success;
}

Happening mode(RemoteCall& call) {
    ResolveCtrlSys();
    call.answer(segmentedState != eSegmentedMode::off ? segmented : ctrl::realtime ? realTime : equivalentTime);
    return Happening::success;
}

Happening analyzeAllSegments(RemoteCall&) {
    AnalyzeSegmentsAnew();
    return Happening::success;
}

constexpr CommandRow acquireRows[] = {
    {":ACQuire:AALias", none, control(dither)},
    {":ACQuire:AMSRate", ignored(Real | AnyWord), none},
    {":ACQuire:AVERage", set(setAveraging, Boolean), get(isAveraging)},
    {":ACQuire:COMPlete", ignored(Integer), control(acqComplete)},
    {":ACQuire:COUNt", control(avgCount)},
    {":ACQuire:DAALias", control(wfmAntialiasing)},
    {":ACQuire:MODE", set(setMode, words(acquisitionModeWords)), get(mode, words(acquisitionModeWords))},
    {":ACQuire:POINts", ignored(Real | AnyWord), control(acqPoints)},
    {":ACQuire:RSIGnal", control(acqRefSignalMode).when([] { return PlatformProfile().referenceClock; })},
    {":ACQuire:SEGMented:ANALyze", set(analyzeAllSegments), none},
    {":ACQuire:SEGMented:COUNt", control(wantedSegments)},
    {":ACQuire:SEGMented:INDex", control(indexSegment)},
    {":ACQuire:SEGMented:MODE", control(segmentedState)},
    {":ACQuire[:SETup]", none, queryList(":ACQ:MODE?;TYPE?;COMP?;COUNT?;SEGM:COUN?;")},
    {":ACQuire:SRATe", ignored(Real | AnyWord), control(dataSampleRate)},
    {":ACQuire:TYPE", control(acqMode)},
};

}  // namespace

constinit const cCommandTree::Table acquireCommands = acquireRows;

Happening setAveraging(RemoteCall& call) {
    acqMode.Set(call.value(0) ? eAcqMode::averaging : eAcqMode::normal);
    return Happening::success;
}

Happening isAveraging(RemoteCall& call) {
    ResolveCtrlSys();
    call.answer(acqMode == eAcqMode::averaging);
    return Happening::success;
}

}  // namespace orvista
