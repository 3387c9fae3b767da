#include <cstdlib>

#include "remote/commands/command_tables.h"
#include "remote/engine/status_module.h"
#include "settings/areas/lan/lan_controls.h"
#include "settings/areas/preferences/preference_controls.h"
#include "settings/areas/system/system_controls.h"
#include "ui/input/front_panel_message.h"
#include "ui/input/input_locks.h"
#include "ui/input/press_handlers.h"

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

// --- The front panel, by the numbers of its keys and knobs

constexpr int lastKey = PK_MUX_POS, lastKnob = HKNB_CURSORS;

Happening pressKey(RemoteCall& call) {
    const double key = call.number(0);
    if (key < 0 || key > lastKey) return Happening::dataOutOfRange;
    postFpKeyMsg(static_cast<eToken>(key));
    return Happening::success;
}

Happening turnKnob(RemoteCall& call) {
    constexpr double mostSteps = 100;
    const double knob = call.number(0), steps = call.number(1);
    if (!IsKnobTurn(int(knob)) || std::abs(steps) > mostSteps) return Happening::dataOutOfRange;
    for (int step = 0; step < std::abs(steps); ++step) {
        postFpMsg(static_cast<eToken>(knob), eFpMsg::knobTurn, steps > 0 ? clockwise : counterClockwise);
    }
    return Happening::success;
}

Happening lastNumber(RemoteCall& call) {
    call.answer(call.suffix(0));
    return Happening::success;
}

Happening lockPanel(RemoteCall& call) {
    setRemoteLock(call.value(0) != 0);
    return Happening::success;
}
Happening isPanelLocked(RemoteCall& call) {
    call.answer(isRemoteLockSet());
    return Happening::success;
}

constexpr Word menuWords[] = {
    {"OFF", int(eMenuId::off)},
    {"CHANnel1", int(eMenuId::channel1)},
    {"CHANnel2", int(eMenuId::channel1) + 1},
    {"CHANnel3", int(eMenuId::channel1) + 2},
    {"CHANnel4", int(eMenuId::channel1) + 3},
    {"DIGital", int(eMenuId::digital)},
    {"MATH", int(eMenuId::math)},
    {"CURSors", int(eMenuId::cursors)},
    {"MEASure", int(eMenuId::measure)},
    {"ACQuire", int(eMenuId::acquire)},
    {"DISPlay", int(eMenuId::display)},
    {"HORizontal", int(eMenuId::horizontal)},
    {"LABel", int(eMenuId::label)},
    {"TRIGger", int(eMenuId::trigger)},
    {"MASK", int(eMenuId::analyze)},
    {"POWer", int(eMenuId::analyze)},
    {"SERial", int(eMenuId::serialDecode)},
    {"SAVE", int(eMenuId::save)},
    {"RECall", int(eMenuId::recall)},
    {"UTILity", int(eMenuId::utility)},
    {"SEGMented", int(eMenuId::segments)},
    {"REFerence", int(eMenuId::reference)},
    {"SEARch", int(eMenuId::search)},
    {"NAVigate", int(eMenuId::navigate)},
    {"WGEN", int(eMenuId::waveGenerator)},
};

Happening showMenu(RemoteCall& call) {
    selectMenu(eMenuId{call.value(0)});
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
    {":SYSTem:LOCK", set(lockPanel, Boolean), get(isPanelLocked)},
    {":SYSTem:MENU", set(showMenu, words(menuWords))},
    {":SYSTem:NETWork:LOG:STARt", later, none},
    {":SYSTem:NETWork:LOG:STOP", later, none},
    {":SYSTem:PRECision", control(deepAnalysisMode)},
    {":SYSTem:PRESet", later, none},
    {":SYSTem:PRODuction:CALibration:LOG", none, later},
    {":SYSTem:PRODuction:CALibration:RST", later, none},
    {":SYSTem:PRODuction:CDF", none, later},
    {":SYSTem:PRODuction:DOWNload", none, later},
    {":SYSTem:PRODuction:KEY", set(pressKey, Integer)},
    {":SYSTem:PRODuction:KEY:MAXimum", get(lastNumber).selects(lastKey)},
    {":SYSTem:PRODuction:KNOB", set(turnKnob, Integer, Integer)},
    {":SYSTem:PRODuction:KNOB:MAXimum", get(lastNumber).selects(lastKnob)},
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
