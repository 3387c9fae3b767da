#include "remote/commands/command_tables.h"
#include "remote/engine/status_module.h"
#include "settings/areas/lan/lan_controls.h"
#include "settings/areas/preferences/preference_controls.h"
#include "settings/areas/system/system_controls.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rows;

Happening nextError(RemoteCall& call) {
    char text[256];
    call.answer(call.status().PopError(text));
    call.answerQuoted(text);
    return Happening::success;
}

constexpr CommandRow systemRows[] = {
    {":SYSTem:COMMunicate:GPIB[:SELF]:ADDRess", control(instGpibAddr)},
    {":SYSTem:DATA:VALue", none, later},
    {":SYSTem:DATA:VERify", none, later},
    {":SYSTem:DATE", later},
    {":SYSTem:DEBug", later, none},
    {":SYSTem:DEBug:DESTination", control(remoteLogDest)},
    {":SYSTem:DEBug:DISPlay", control(remoteLogScreenDisp)},
    {":SYSTem:DEBug:FNAMe", later},
    {":SYSTem:DEBug:STATe", later},
    {":SYSTem:DEBug:TRANsparent", control(remoteLogTransparent)},
    {":SYSTem:DEBug:WMODe", control(remoteLogWriteMode)},
    {":SYSTem:DSP", later, none},
    {":SYSTem:ERRor", get(nextError)},
    {":SYSTem:INTernal:ASSert", later, none},
    {":SYSTem:INTernal:CRASh", later, none},
    {":SYSTem:INTernal:INSTall", later, none},
    {":SYSTem:INTernal:LAN:ADDRess:DNS", later},
    {":SYSTem:INTernal:LAN:ADDRess:GATeway", later},
    {":SYSTem:INTernal:LAN:ADDRess:IP", later},
    {":SYSTem:INTernal:LAN:ADDRess:SUBNet", later},
    {":SYSTem:INTernal:LAN:APPLy", later, none},
    {":SYSTem:INTernal:LAN:AUTomatic", control(autoNetworkConfig)},
    {":SYSTem:INTernal:LAN:CONFiguration", none, later},
    {":SYSTem:INTernal:LAN:NAMe:DOMain", none, later},
    {":SYSTem:INTernal:LAN:NAMe:HOST", later},
    {":SYSTem:INTernal:MTOTal", none, later},
    {":SYSTem:INTernal:MUSage", none, later},
    {":SYSTem:INTernal:REBoot", later, none},
    {":SYSTem:LANGuage", later},
    {":SYSTem:LANGuage:DEFault", control(remoteLang)},
    {":SYSTem:LLED", control(lanLedDisplayMode)},
    {":SYSTem:LOCK", later},
    {":SYSTem:MENU", later, none},
    {":SYSTem:NETWork:LOG:STARt", later, none},
    {":SYSTem:NETWork:LOG:STOP", later, none},
    {":SYSTem:PRECision", control(deepAnalysisMode)},
    {":SYSTem:PRESet", later, none},
    {":SYSTem:PRODuction:CALibration:LOG", none, later},
    {":SYSTem:PRODuction:CALibration:RST", later, none},
    {":SYSTem:PRODuction:CDF", none, later},
    {":SYSTem:PRODuction:DOWNload", none, later},
    {":SYSTem:PRODuction:KEY", later, none},
    {":SYSTem:PRODuction:KEY:MAXimum", none, later},
    {":SYSTem:PRODuction:KNOB", later, none},
    {":SYSTem:PRODuction:KNOB:MAXimum", none, later},
    {":SYSTem:PRODuction[:LAN]:MACaddress", later},
    {":SYSTem:PRODuction[:LAN]:RESet", later, none},
    {":SYSTem:PRODuction:LUG", later},
    {":SYSTem:PRODuction:MNUMber", none, later},
    {":SYSTem:PRODuction:RPRocess", later, none},
    {":SYSTem:PRODuction:SEAL", later},
    {":SYSTem:PRODuction:SERase", later, none},
    {":SYSTem:PRODuction:SNUMber", none, later},
    {":SYSTem:PRODuction:SSCRipt", later},
    {":SYSTem:PRODuction:TFRequency", none, later},
    {":SYSTem:PRODuction:UPLoad", later, none},
    {":SYSTem:PRODuction:USB:HOST", none, later},
    {":SYSTem:PROTection:LOCK", control(fiftyOhmImpedLock)},
    {":SYSTem:SETup", later, later},
    {":SYSTem:SIDNstring", later},
    {":SYSTem:SPATh", later},
    {":SYSTem:SPLash", control(CustomSplashScreenEnable)},
    {":SYSTem:TIME", later},
};

}  // namespace

constinit const cCommandTree::Table systemCommands = systemRows;

}  // namespace orvista
