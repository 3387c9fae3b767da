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

Happening SetMode(RemoteCall& call) {
    const int mode = call.Value(0);
    if (mode != equivalentTime || PlatformProfile().equivalentTime)  // else the other setting says that there is none
        segmentedState.Set(mode == segmented ? eSegmentedMode::on : eSegmentedMode::off);
    if (mode != segmented) ctrl::realtime.Set(mode == realTime ? eState::on : eState::off);
    return Happening::success;
}

Happening Mode(RemoteCall& call) {
    call.Answer(segmentedState != eSegmentedMode::off ? segmented : ctrl::realtime ? realTime : equivalentTime);
    return Happening::success;
}

Happening AnalyzeAllSegments(RemoteCall&) {
    AnalyzeSegmentsAnew();
    return Happening::success;
}

constexpr CommandRow acquireRows[] = {
    {":ACQuire:AALias", none, Control(dither),
     "Whether the samples stand in random places now. Spectra, derivatives and `:DIGitize` get even ones."},
    {":ACQuire:AMSRate", Ignored(Real | AnyWord), none},
    {":ACQuire:AVERage", Set(SetAveraging, Boolean), Get(IsAveraging), "Averaging, or the normal acquisition."},
    {":ACQuire:COMPlete", Ignored(Integer), Control(acqComplete)},
    {":ACQuire:COUNt", Control(avgCount)},
    {":ACQuire:DAALias", Control(wfmAntialiasing)},
    {":ACQuire:MODE", Set(SetMode, OneOf(acquisitionModeWords)), Get(Mode, OneOf(acquisitionModeWords)),
     "RTIMe: all samples of a record come from one trigger. ETIMe: where a fast time base has few of them, many "
     "triggers of a signal that repeats fill a record with samples as close as the preamble tells; `:DIGitize` waits "
     "until it is full. The larger models have it in the normal acquisition and in averages, but not with `:SINGle`, "
     "in Roll and in mask tests. SEGMented: one record in several parts."},
    {":ACQuire:POINts", Ignored(Real | AnyWord), Control(acqPoints)},
    {":ACQuire:RSIGnal", Control(acqRefSignalMode).When([] { return PlatformProfile().referenceClock; }),
     "The 10 MHz reference clock: OUTPut puts out the instrument's own, INPut follows another one. Only models with "
     "such a connector have more than OFF."},
    {":ACQuire:SEGMented:ANALyze", Set(AnalyzeAllSegments), none,
     "Measures and draws all segments, one after the other; while the memory fills, when it is full."},
    {":ACQuire:SEGMented:COUNt", Control(wantedSegments), "Into how many segments the memory is divided."},
    {":ACQuire:SEGMented:INDex", Control(indexSegment),
     "Which segment is shown, measured and read, from 1; when stopped."},
    {":ACQuire:SEGMented:MODE", Control(segmentedState),
     "ON fills a segment with each trigger until all are full. CIR goes on until it is stopped, and keeps the latest "
     "ones."},
    {":ACQuire[:SETup]", none, QueryList(":ACQ:MODE?;TYPE?;COMP?;COUNT?;SEGM:COUN?;")},
    {":ACQuire:SRATe", Ignored(Real | AnyWord), Control(dataSampleRate)},
    {":ACQuire:TYPE", Control(acqMode),
     "NORMal: samples as they are. PEAK: the lowest and the highest sample of each point. AVERage: the mean of "
     "`:ACQuire:COUNt` acquisitions. HIREsolution: the mean of neighbouring samples."},
};

}  // namespace

constinit const cCommandTree::Table acquireCommands = acquireRows;

Happening SetAveraging(RemoteCall& call) {
    acqMode.Set(call.Value(0) ? eAcqMode::averaging : eAcqMode::normal);
    return Happening::success;
}

Happening IsAveraging(RemoteCall& call) {
    call.Answer(acqMode == eAcqMode::averaging);
    return Happening::success;
}

}  // namespace orvista
