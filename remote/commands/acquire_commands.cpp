#include "remote/commands/command_tables.h"
#include "settings/areas/acquisition/acquisition_controls.h"
#include "settings/areas/preferences/preference_controls.h"
#include "settings/areas/timebase/timebase_controls.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rows;

constexpr CommandRow acquireRows[] = {
    {":ACQuire:AALias", none, control(dither)},
    {":ACQuire:AMSRate", ignored(Real | AnyWord), none},
    {":ACQuire:AVERage", later},
    {":ACQuire:COMPlete", later, control(acqComplete)},
    {":ACQuire:COUNt", control(avgCount)},
    {":ACQuire:DAALias", control(wfmAntialiasing)},
    {":ACQuire:MODE", later},
    {":ACQuire:POINts", ignored(Real | AnyWord), control(acqPoints)},
    {":ACQuire:RSIGnal", control(acqRefSignalMode).ifOffers(acqRefSignalMode, eAcqRefSignalMode::input)},
    {":ACQuire:SEGMented:ANALyze", later, none},
    {":ACQuire:SEGMented:COUNt", control(wantedSegments)},
    {":ACQuire:SEGMented:INDex", control(indexSegment)},
    {":ACQuire:SEGMented:MODE", control(segmentedState)},
    {":ACQuire[:SETup]", none, queryList(":ACQ:MODE?;TYPE?;COMP?;COUNT?;SEGM:COUN?;")},
    {":ACQuire:SRATe", ignored(Real | AnyWord), control(dataSampleRate)},
    {":ACQuire:TYPE", later, control(acqMode)},
};

}  // namespace

constinit const cCommandTree::Table acquireCommands = acquireRows;

}  // namespace orvista
