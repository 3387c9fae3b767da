#include <array>

#include "controls/engine.h"
#include "remote/commands/blocks.h"
#include "remote/commands/capabilities.h"
#include "remote/commands/command_tables.h"
#include "remote/commands/keyword_tables.h"
#include "remote/commands/setup_results.h"
#include "remote/commands/shared_handlers.h"
#include "remote/engine/status_module.h"
#include "runtime/clocks.h"
#include "runtime/file_system.h"
#include "runtime/hooks/hooks.h"
#include "runtime/lan/lan_configuration.h"
#include "runtime/lan/network_address.h"
#include "runtime/secure_store.h"
#include "runtime/version_info.h"
#include "settings/channel/channel_controls.h"
#include "settings/demo/demo_controls.h"
#include "settings/lan/lan_controls.h"
#include "settings/preferences/preference_controls.h"
#include "settings/system/system_controls.h"
#include "settings/ui/ui_controls.h"
#include "storage/requests/update_package.h"
#include "ui/input/input_locks.h"
#include "ui/input/press_handlers.h"
#include "ui/menus/menu_table.h"
#include "ui/state/menu_state.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rows;
using enum Happening;

Happening capability(RemoteCall& call) {
    const std::optional<std::string> value = CapabilityOf(call.text(0));
    if (!value) return parameterError;
    call.answer(*value);
    return success;
}
Happening isCapability(RemoteCall& call) {
    call.answer(CapabilityOf(call.text(0)).has_value());
    return success;
}

// --- The clock

// The clock never shows a time before the software was built.
Happening setClockTo(const std::tm& wanted) {
    std::tm built = getBuildDate(), given = wanted;
    const bool isTooEarly = std::mktime(&given) < std::mktime(&built);
    if (!setClock(isTooEarly ? built : wanted)) return dataOutOfRange;
    updateClock.Set();
    return isTooEarly ? dataOutOfRange : success;
}

Happening setDate(RemoteCall& call) {
    std::tm wanted = readClock();
    const double month = call.kind(1) == eParamClass::number ? call.number(1) : call.value(1);
    wanted.tm_year = static_cast<int>(call.number(0)) - 1900;
    wanted.tm_mon = static_cast<int>(month) - 1;
    wanted.tm_mday = static_cast<int>(call.number(2));
    return setClockTo(wanted);
}
Happening date(RemoteCall& call) {
    const std::tm now = readClock();
    for (const int part : {now.tm_year + 1900, now.tm_mon + 1, now.tm_mday}) call.answer(part);
    return success;
}

Happening setTime(RemoteCall& call) {
    std::tm wanted = readClock();
    wanted.tm_hour = static_cast<int>(call.number(0));
    wanted.tm_min = static_cast<int>(call.number(1));
    wanted.tm_sec = static_cast<int>(call.number(2));
    return setClockTo(wanted);
}
Happening time(RemoteCall& call) {
    const std::tm now = readClock();
    for (const int part : {now.tm_hour, now.tm_min, now.tm_sec}) call.answer(part);
    return success;
}

// --- The panel

Happening lockPanel(RemoteCall& call) {
    setRemoteLock(call.value(0) != 0);
    return success;
}
Happening isPanelLocked(RemoteCall& call) {
    call.answer(isRemoteLockSet());
    return success;
}

Happening showMenu(RemoteCall& call) {
    const int word = call.value(0);
    const eMenuId wanted = word >= featureMenu ? eMenuId::analyze : eMenuId{word};
    if (!IsMenuAvailable(wanted)) return hardwareMissing;
    selectMenu(wanted);
    if (word >= featureMenu) analyzeFeature.Set(eAnalyzeFeature{word - featureMenu});
    return success;
}

Happening showText(RemoteCall& call) {
    ShowStatusText(call.text(0));
    return success;
}

// --- Setups and the log of commands

Happening setup(RemoteCall& call) {
    ResolveCtrlSys();
    return answerBlock(call, SetupInOneLine());
}

// Nobody is there to answer the panel's question whether the file may be overwritten.
Happening setLog(bool on) {
    if (!remoteLogState.IsPresent()) return hardwareMissing;
    remoteLogState.Set(on ? eState::on : eState::off, byPartner);
    if (!on) remoteLogScreenDisp.Set(eState::off);  // nobody is there to take it off the waveforms
    return success;
}
Happening setLog(RemoteCall& call) {
    return setLog(call.value(0) != 0);
}
Happening switchLog(RemoteCall& call) {
    return setLog(call.suffix(0) != 0);
}

// --- The network, as text: "192.168.1.20"

enum eAddress : std::int16_t { own, mask, gateway, nameServer };

cUi32Ctrl& addressOf(const RemoteCall& call) {
    static const std::array<cUi32Ctrl*, 4> addresses{&ip, &subnetMask, &gatewayIp, &dns1Ip};
    return *addresses[call.suffix(0)];
}

Happening setAddress(RemoteCall& call) {
    const std::optional<std::uint32_t> address = TextToAddress(call.text(0));
    if (!address) return invalidString;
    addressOf(call).Set(*address);
    return success;
}
Happening address(RemoteCall& call) {
    ResolveCtrlSys();
    call.answerQuoted(AddressToText(addressOf(call)));
    return success;
}

// The addresses in use, whatever is being edited: instrument, subnet mask, gateway, name server.
Happening network(RemoteCall& call) {
    const tLanConfig config = GetLanConfiguration();
    std::string text;
    for (const std::uint32_t address : {config.ip, config.subnetMask, config.gateway, config.nameServer1}) {
        text += (text.empty() ? "" : ",") + AddressToText(address);
    }
    call.answerQuoted(text);
    return success;
}

// --- For the makers

// Commands that would bring the instrument down.
Happening refuse(RemoteCall&) {
    return illegalOperation;
}

// In kilobytes.
Happening answerMemory(RemoteCall& call, std::string_view line) {
    const tFile file(std::fopen("/proc/meminfo", "r"));
    long long total = 0, available = 0;
    char text[128];
    while (file && std::fgets(text, sizeof text, file.get())) {
        std::sscanf(text, "MemTotal: %lld", &total);
        std::sscanf(text, "MemAvailable: %lld", &available);
    }
    if (total == 0) return noData;
    call.answer(line == "total" ? total : total - available);
    return success;
}
Happening totalMemory(RemoteCall& call) {
    return answerMemory(call, "total");
}
Happening usedMemory(RemoteCall& call) {
    return answerMemory(call, "used");
}

constexpr CommandRow systemRows[] = {
    {":SYSTem:COMMunicate:GPIB[:SELF]:ADDRess", control(instGpibAddr), "The address on a GPIB bus, 0 to 30."},
    {":SYSTem:DATA:VALue", get(capability).takes(String),
     "What the instrument can, by a key: `\"COUN:CHAN\"` tells how many channels there are."},
    {":SYSTem:DATA:VERify", get(isCapability).takes(String), "Whether `:SYSTem:DATA:VALue?` knows a key."},
    {":SYSTem:DATE", set(setDate, Integer, Integer | words(monthWords), Integer), get(date), "Year, month, day."},
    {":SYSTem:DEBug", set(setLog, Boolean),
     "Writes down what remote programs send and get. Errors then quote what isn't understood."},
    {":SYSTem:DEBug:DESTination", control(remoteLogDest)},
    {":SYSTem:DEBug:DISPlay", control(remoteLogScreenDisp)},
    {":SYSTem:DEBug:FNAMe", control(remoteLogFileName), "The name of the file that remote traffic is written to."},
    {":SYSTem:DEBug:STATe", set(setLog, Boolean), control(remoteLogState)},
    {":SYSTem:DEBug:TRANsparent", control(remoteLogTransparent),
     "Whether the traces are seen behind the traffic's lines on the screen."},
    {":SYSTem:DEBug:WMODe", control(remoteLogWriteMode)},
    {":SYSTem:DSP", set(showText, String), "A line of text on the screen; an empty one takes it away."},
    {":SYSTem:ERRor", get(nextError).atAnyTime(), "The oldest error, which leaves the queue; +0 when there is none."},
    {":SYSTem:INTernal:ASSert", set(refuse), "Refused."},
    {":SYSTem:INTernal:CRASh", set(refuse), "Refused."},
    {":SYSTem:INTernal:INSTall", set(installPackage, String), none, "Installs new software from a package on a drive."},
    {":SYSTem:INTernal:LAN:ADDRess:DNS", set(setAddress, String).selects(nameServer), get(address).selects(nameServer),
     "The name server. Addresses count from `:SYSTem:INTernal:LAN:APPLy` on."},
    {":SYSTem:INTernal:LAN:ADDRess:GATeway", set(setAddress, String).selects(gateway), get(address).selects(gateway),
     "The gateway."},
    {":SYSTem:INTernal:LAN:ADDRess:IP", set(setAddress, String).selects(own), get(address).selects(own),
     "The instrument's own address."},
    {":SYSTem:INTernal:LAN:ADDRess:SUBNet", set(setAddress, String).selects(mask), get(address).selects(mask),
     "The subnet mask."},
    {":SYSTem:INTernal:LAN:APPLy", control(configLan), none},
    {":SYSTem:INTernal:LAN:AUTomatic", control(autoNetworkConfig), "Whether the network gives the address."},
    {":SYSTem:INTernal:LAN:CONFiguration", get(network), "How the instrument is connected now."},
    {":SYSTem:INTernal:LAN:NAMe:DOMain", none, control(domainName), "The network's domain."},
    {":SYSTem:INTernal:LAN:NAMe:HOST", control(hostName), "The instrument's name in the network."},
    {":SYSTem:INTernal:MTOTal", get(totalMemory), "The computer's memory, in kilobytes."},
    {":SYSTem:INTernal:MUSage", get(usedMemory), "How much of it is in use."},
    {":SYSTem:INTernal:REBoot", set(reboot).atAnyTime(), "The same as `:REBoot`."},
    {":SYSTem:LANGuage", control(remoteLang),
     "The command set. TDS3K is that of another family of instruments; this page tells of the other one. All "
     "connections change at once."},
    {":SYSTem:LANGuage:DEFault", control(remoteLang), "The same as `:SYSTem:LANGuage`."},
    {":SYSTem:LLED", control(lanLedDisplayMode),
     "What a LAN lamp at the front would show. This instrument has none, and keeps the setting."},
    {":SYSTem:LOCK", set(lockPanel, Boolean), get(isPanelLocked), "Locks keys and knobs."},
    {":SYSTem:MENU", set(showMenu, words(menuWords)), "Opens a menu."},
    {":SYSTem:NETWork:LOG:STARt", set(switchLog).selects(1), "The same as `:SYSTem:DEBug ON`."},
    {":SYSTem:NETWork:LOG:STOP", set(switchLog).selects(0), "The same as `:SYSTem:DEBug OFF`."},
    {":SYSTem:PRECision", control(deepAnalysisMode), "Always off."},
    {":SYSTem:PRESet", set(resetSettings), "The default setup."},
    {":SYSTem:PROTection:LOCK", control(fiftyOhmImpedLock),
     "ON keeps all inputs at 1 megohm, so that no high voltage can damage them."},
    {":SYSTem:SETup", set(restoreSetup, Block), get(setup),
     "The whole setup as a block. What the query answers can be sent back."},
    {":SYSTem:SIDNstring", control(userIdnString), "What `*IDN?` answers in the other command set."},
    {":SYSTem:SPATh", set(setFolder, String), get(folder), "The same as `:SAVe:PWD`."},
    {":SYSTem:SPLash", control(CustomSplashScreenEnable), "Whether your own picture is shown at the start."},
    {":SYSTem:TIME", set(setTime, Integer, Integer, Integer), get(time), "Hours, minutes, seconds."},
};

}  // namespace

constinit const cCommandTree::Table systemCommands = systemRows;

Happening restoreSetup(RemoteCall& call) {
    EndDemonstration();
    return HappeningOf(cCtrlEngineOperator::Get().RecallSetupFromString(std::string(call.text(0))));
}

Happening nextError(RemoteCall& call) {
    char text[256];
    call.answer(call.status().PopError(text));
    call.answerQuoted(text);
    return success;
}

// Nobody is there to answer the package's questions: the command is the answer.
Happening installPackage(RemoteCall& call) {
    if (isInstrumentSealed()) return illegalOperation;
    installUpdatePackage(std::string(call.text(0)));
    return success;
}

void ShowStatusText(std::string_view text) {
    if (text.empty()) {
        hooks::clearMessage(MessageType::lineStays, eMessage::none);
    } else {
        hooks::showMessage({.type = MessageType::lineStays, .texts = {std::string(text)}});
    }
}

}  // namespace orvista
