#include "remote/commands/command_tables.h"
#include "settings/areas/channel/channel_controls.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rows;

constexpr CommandRow channelRows[] = {
    {":CHANnel<n>:BANDwidth", later},
    {":CHANnel<n>:BWLimit", control(chanBwLimit)},
    {":CHANnel<n>:COUPling", control(chanCoupling)},
    {":CHANnel<n>:DISPlay", control(chanOn)},
    {":CHANnel<n>:IMPedance|INPut", control(chanImpedance)},
    {":CHANnel<n>:INVert", control(chanInvert)},
    {":CHANnel<n>:LABel", later},
    {":CHANnel<n>:OFFSet", control(chanOffset)},
    {":CHANnel<n>:PROBe", later, control(chanProbeAtten)},
    {":CHANnel<n>:PROBe:HEAD[:TYPE]", control(chanProbeHead)},
    {":CHANnel<n>:PROBe:ID", none, later},
    {":CHANnel<n>:PROBe:MMODel", control(chanTekProbe)},
    {":CHANnel<n>:PROBe:SKEW", control(chanSkew)},
    {":CHANnel<n>:PROBe:STYPe", control(chanProbeDiffMode)},
    {":CHANnel<n>:PROTection", none, later},
    {":CHANnel<n>:PROTection[:CLEar]", control(chanClearOverload), none},
    {":CHANnel<n>:RANGe", later, control(chanRange)},
    {":CHANnel<n>:SCALe", control(chanScale)},
    {":CHANnel<n>[:SETup]", none, later},
    {":CHANnel<n>:UNITs", control(chanUnits)},
    {":CHANnel<n>:VERNier", control(chanVernier)},
    {":EXTernal:BWLimit", later},
    {":EXTernal:PROBe", later, control(chanExtProbeAtten)},
    {":EXTernal:RANGe", control(chanExtRange)},
    {":EXTernal[:SETup]", none, queryList(":EXT:BWL?;RANG?;UNIT?;PROB?;")},
    {":EXTernal:UNITs", control(chanExtUnits)},
};

}  // namespace

constinit const cCommandTree::Table channelCommands = channelRows;

}  // namespace orvista
