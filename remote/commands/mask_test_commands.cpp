#include "remote/commands/command_tables.h"
#include "remote/commands/setup_query_lists.h"
#include "remote/commands/shared_handlers.h"
#include "settings/areas/acquisition/acquisition_controls.h"
#include "settings/areas/mask/mask_controls.h"
#include "settings/areas/trigger/trigger_controls.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rows;

constexpr CommandRow maskTestRows[] = {
    {":MTESt:AFIT|ALIGNFIT", ignored(Boolean.optional()), none},
    {":MTESt:ALL", control(maskTestAllChans).ifOffers(maskTestState, eState::on)},
    {":MTESt:AMASk:CREate", control(maskTestAutoCreate).ifOffers(maskTestState, eState::on), none},
    {":MTESt:AMASk:SAVE|STORe", later, none},
    {":MTESt:AMASk:SOURce", control(maskTestSrc).ifOffers(maskTestState, eState::on)},
    {":MTESt:AMASk:UNITs", control(maskTestAutoUnits).ifOffers(maskTestState, eState::on)},
    {":MTESt:AMASk:XDELta", later},
    {":MTESt:AMASk:YDELta", later},
    {":MTESt:AVERage", set(setAveraging, Boolean), get(isAveraging)},
    {":MTESt:AVERage:COUNt", control(avgCount)},
    {":MTESt:CHANnel", get(allChannelsSetup)},
    {":MTESt:COUNt:FWAVeforms", none, later},
    {":MTESt:COUNt:RESet", control(maskTestResetStats), none},
    {":MTESt:COUNt:TIME", none, later},
    {":MTESt:COUNt:WAVeforms", none, later},
    {":MTESt:DATA", later},
    {":MTESt:DELete", control(maskTestClear).ifOffers(maskTestState, eState::on), none},
    {":MTESt:ENABle", control(maskTestState).ifOffers(maskTestState, eState::on)},
    {":MTESt:ISENabled", none, queryList(":MTES:ENAB?;")},
    {":MTESt:LOCK", control(maskTestSrcLock).ifOffers(maskTestState, eState::on)},
    {":MTESt:NREGions", none, later},
    {":MTESt:RMODe", control(maskTestRunUntil).ifOffers(maskTestState, eState::on)},
    {":MTESt:RMODe:FACTion:ENABle", control(maskTestAllowOnError).ifOffers(maskTestState, eState::on)},
    {":MTESt:RMODe:FACTion:MEASure", control(maskTestMeasOnError).ifOffers(maskTestState, eState::on)},
    {":MTESt:RMODe:FACTion:PRINt", control(maskTestPrintOnError).ifOffers(maskTestState, eState::on)},
    {":MTESt:RMODe:FACTion:SAVE", control(maskTestSaveOnError).ifOffers(maskTestState, eState::on)},
    {":MTESt:RMODe:FACTion:STOP", control(maskTestStopOnError).ifOffers(maskTestState, eState::on)},
    {":MTESt:RMODe:SIGMa", control(maskTestRunUntilSigma).ifOffers(maskTestState, eState::on)},
    {":MTESt:RMODe:TIME", control(maskTestRunUntilTime).ifOffers(maskTestState, eState::on)},
    {":MTESt:RMODe:WAVeforms", control(maskTestRunUntilNumTests).ifOffers(maskTestState, eState::on)},
    {":MTESt:RUMode", later},
    {":MTESt:RUMode:SOFailure", control(maskTestStopOnError).ifOffers(maskTestState, eState::on)},
    {":MTESt:SCALe:BIND", control(maskTestBindY).ifOffers(maskTestState, eState::on)},
    {":MTESt:SCALe:X1", control(maskTestX).ifOffers(maskTestState, eState::on)},
    {":MTESt:SCALe:XDELta", control(maskTestDeltaX).ifOffers(maskTestState, eState::on)},
    {":MTESt:SCALe:Y1", control(maskTestY1).ifOffers(maskTestState, eState::on)},
    {":MTESt:SCALe:Y2", control(maskTestY2).ifOffers(maskTestState, eState::on)},
    {":MTESt[:SETup]", get(maskTestSetup)},
    {":MTESt:SOURce", control(maskTestSrc).ifOffers(maskTestState, eState::on)},
    {":MTESt:STARt", set(runControl).selects(0)},
    {":MTESt:STOP", set(runControl).selects(1)},
    {":MTESt:TITLe", none, later},
    {":MTESt:TRIGger:SOURce", control(edgeSrc)},
    {":MTESt:TSEQuence", none, later},
    {":MTESt:TSEQuence:CAN:HIGH", later, none},
    {":MTESt:TSEQuence:CAN:LOW", later, none},
    {":MTESt:TSEQuence:CODelay", later},
    {":MTESt:TSEQuence:DLOGger", later, none},
    {":MTESt:TSEQuence:FLEXray:TP1", later, none},
    {":MTESt:TSEQuence:FLEXray:TP4", later, none},
    {":MTESt:TSEQuence:FSWeep", later, none},
    {":MTESt:TSEQuence:M1553", later, none},
};

}  // namespace

constinit const cCommandTree::Table maskTestCommands = maskTestRows;

}  // namespace orvista
