/*
 * Handles what concerns the instrument as a whole: clock, panel lock, menus, traffic log, network
 * addresses, setups, errors and software installation. The rows tie a header directly to a setting
 * or to a small handler, which checks its parameters, acts on settings or runtime services and
 * returns a Happening that tells how it went. Handlers that serve several headers tell them apart
 * by the number their row selects. RestoreSetup, NextError, InstallPackage and ShowStatusText lie
 * outside the unnamed namespace, so that other command files can use them too.
 */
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

Happening Capability(RemoteCall& call) {
    const std::optional<std::string> value = CapabilityOf(call.Text(0));
    if (!value) return parameterError;
    call.Answer(*value);
    return success;
}
// Answers the same lookup as Capability, but an unknown key gives false here and not an error.
Happening IsCapability(RemoteCall& call) {
    call.Answer(CapabilityOf(call.Text(0)).has_value());
    return success;
}

// --- The clock

// The clock never shows a time before the software was built.
Happening SetClockTo(const std::tm& wanted) {
    // mktime rewrites the fields it is given, so it works on a copy, and the wanted time goes to
    // the clock as it came. What it can't convert gives -1, which is before the build as well. A
    // time that is too early sets the clock to the build date and still reports an error.
    std::tm built = GetBuildDate(), given = wanted;
    const bool isTooEarly = std::mktime(&given) < std::mktime(&built);
    if (!SetClock(isTooEarly ? built : wanted)) return dataOutOfRange;
    updateClock.Set();
    return isTooEarly ? dataOutOfRange : success;
}

Happening SetDate(RemoteCall& call) {
    // Begins with the present time, so that hours, minutes and seconds stay as they are.
    std::tm wanted = ReadClock();
    // The month comes as a number or a word, and both count from 1: year 2030 and month 3 become
    // tm_year 130 and tm_mon 2.
    const double month = call.Kind(1) == eParamClass::number ? call.Number(1) : call.Value(1);
    wanted.tm_year = static_cast<int>(call.Number(0)) - 1900;
    wanted.tm_mon = static_cast<int>(month) - 1;
    wanted.tm_mday = static_cast<int>(call.Number(2));
    return SetClockTo(wanted);
}
Happening Date(RemoteCall& call) {
    const std::tm now = ReadClock();
    for (const int part : {now.tm_year + 1900, now.tm_mon + 1, now.tm_mday}) call.Answer(part);
    return success;
}

Happening SetTime(RemoteCall& call) {
    // The date stays that of today, and the whole goes through the same check against the build
    // date.
    std::tm wanted = ReadClock();
    wanted.tm_hour = static_cast<int>(call.Number(0));
    wanted.tm_min = static_cast<int>(call.Number(1));
    wanted.tm_sec = static_cast<int>(call.Number(2));
    return SetClockTo(wanted);
}
Happening Time(RemoteCall& call) {
    const std::tm now = ReadClock();
    for (const int part : {now.tm_hour, now.tm_min, now.tm_sec}) call.Answer(part);
    return success;
}

// --- The panel

Happening LockPanel(RemoteCall& call) {
    SetRemoteLock(call.Value(0) != 0);
    return success;
}
Happening IsPanelLocked(RemoteCall& call) {
    call.Answer(IsRemoteLockSet());
    return success;
}

Happening ShowMenu(RemoteCall& call) {
    // Words from featureMenu on aren't menus of their own but features within the analysis menu:
    // featureMenu + 2 opens that menu and then chooses feature 2.
    const int word = call.Value(0);
    const eMenuId wanted = word >= featureMenu ? eMenuId::analyze : eMenuId{word};
    // Checked before anything changes, so a menu that isn't there leaves the screen and the
    // feature as they were.
    if (!IsMenuAvailable(wanted)) return hardwareMissing;
    SelectMenu(wanted);
    if (word >= featureMenu) analyzeFeature.Set(eAnalyzeFeature{word - featureMenu});
    return success;
}

Happening ShowText(RemoteCall& call) {
    ShowStatusText(call.Text(0));
    return success;
}

// --- Setups and the log of commands

Happening Setup(RemoteCall& call) {
    return AnswerBlock(call, SetupInOneLine());
}

// Nobody is there to answer the panel's question whether the file may be overwritten.
Happening SetLog(bool on) {
    // Tested first, so neither the state nor the display is touched where there is no log.
    if (!remoteLogState.IsPresent()) return hardwareMissing;
    remoteLogState.Set(on ? eState::on : eState::off, byPartner);
    if (!on) remoteLogScreenDisp.Set(eState::off);  // nobody is there to take it off the waveforms
    return success;
}
// The overloads part by their argument: the rows need the one with a RemoteCall, and both handlers
// end in the one with a bool.
Happening SetLog(RemoteCall& call) {
    return SetLog(call.Value(0) != 0);
}
Happening SwitchLog(RemoteCall& call) {
    // These headers take no parameter; the row's 1 or 0 says on or off.
    return SetLog(call.Suffix(0) != 0);
}

// --- The network, as text: "192.168.1.20"

enum eAddress : std::int16_t { own, mask, gateway, nameServer };

// The order is that of eAddress, whose values the rows select; a new address needs its place in
// both.
cUi32Ctrl& AddressOf(const RemoteCall& call) {
    static const std::array<cUi32Ctrl*, 4> addresses{&ip, &subnetMask, &gatewayIp, &dns1Ip};
    return *addresses[call.Suffix(0)];
}

Happening SetAddress(RemoteCall& call) {
    // Converted before any setting is touched, so a text that is no address changes nothing.
    const std::optional<std::uint32_t> address = TextToAddress(call.Text(0));
    if (!address) return invalidString;
    AddressOf(call).Set(*address);
    return success;
}
Happening Address(RemoteCall& call) {
    // This is the setting being edited, which may differ from the address in use that Network
    // answers.
    call.AnswerQuoted(AddressToText(AddressOf(call)));
    return success;
}

// The addresses in use, whatever is being edited: instrument, subnet mask, gateway, name server.
Happening Network(RemoteCall& call) {
    const tLanConfig config = GetLanConfiguration();
    std::string text;
    // One quoted string with commas between the four, and none before the first, since text is
    // still empty then.
    for (const std::uint32_t address : {config.ip, config.subnetMask, config.gateway, config.nameServer1}) {
        text += (text.empty() ? "" : ",") + AddressToText(address);
    }
    call.AnswerQuoted(text);
    return success;
}

// --- For the makers

// Commands that would bring the instrument down.
Happening Refuse(RemoteCall&) {
    return illegalOperation;
}

// In kilobytes.
Happening AnswerMemory(RemoteCall& call, std::string_view line) {
    // If the file can't be opened, the loop is skipped and both numbers stay 0, just as when it
    // has no MemTotal line; the query then ends with noData.
    const tFile file(std::fopen("/proc/meminfo", "r"));
    long long total = 0, available = 0;
    char text[128];
    while (file && std::fgets(text, sizeof text, file.get())) {
        // sscanf leaves its target alone when the line begins otherwise, so each number keeps what
        // its own line gave through the others.
        std::sscanf(text, "MemTotal: %lld", &total);
        std::sscanf(text, "MemAvailable: %lld", &available);
    }
    if (total == 0) return noData;
    // With 4000000 in total and 2500000 available, 1500000 are in use. Memory that the system
    // could free at need counts as available.
    call.Answer(line == "total" ? total : total - available);
    return success;
}
Happening TotalMemory(RemoteCall& call) {
    return AnswerMemory(call, "total");
}
Happening UsedMemory(RemoteCall& call) {
    return AnswerMemory(call, "used");
}

// A row has a form to set and one to query. Control makes such a form of a setting, and none in a
// place takes that form away: the domain can be queried but not set, the network settings applied
// but not queried. The same handler or setting may stand in several rows.
constexpr CommandRow systemRows[] = {
    {":SYSTem:COMMunicate:GPIB[:SELF]:ADDRess", Control(instGpibAddr), "The address on a GPIB bus, 0 to 30."},
    {":SYSTem:DATA:VALue", Get(Capability).Takes(String),
     "What the instrument can, by a key: `\"COUN:CHAN\"` tells how many channels there are."},
    {":SYSTem:DATA:VERify", Get(IsCapability).Takes(String), "Whether `:SYSTem:DATA:VALue?` knows a key."},
    {":SYSTem:DATE", Set(SetDate, Integer, Integer | OneOf(monthWords), Integer), Get(Date), "Year, month, day."},
    {":SYSTem:DEBug", Set(SetLog, Boolean),
     "Writes down what remote programs send and get. Errors then quote what isn't understood."},
    {":SYSTem:DEBug:DESTination", Control(remoteLogDest)},
    {":SYSTem:DEBug:DISPlay", Control(remoteLogScreenDisp)},
    {":SYSTem:DEBug:FNAMe", Control(remoteLogFileName), "The name of the file that remote traffic is written to."},
    {":SYSTem:DEBug:STATe", Set(SetLog, Boolean), Control(remoteLogState)},
    {":SYSTem:DEBug:TRANsparent", Control(remoteLogTransparent),
     "Whether the traces are seen behind the traffic's lines on the screen."},
    {":SYSTem:DEBug:WMODe", Control(remoteLogWriteMode)},
    {":SYSTem:DSP", Set(ShowText, String), "A line of text on the screen; an empty one takes it away."},
    {":SYSTem:ERRor", Get(NextError).AtAnyTime(), "The oldest error, which leaves the queue; +0 when there is none."},
    {":SYSTem:INTernal:ASSert", Set(Refuse), "Refused."},
    {":SYSTem:INTernal:CRASh", Set(Refuse), "Refused."},
    {":SYSTem:INTernal:INSTall", Set(InstallPackage, String), none,
     "Has new software installed from a package on a drive, by the install service. This instrument has none: it "
     "leaves the error -230."},
    {":SYSTem:INTernal:LAN:ADDRess:DNS", Set(SetAddress, String).Selects(nameServer), Get(Address).Selects(nameServer),
     "The name server. Addresses count from `:SYSTem:INTernal:LAN:APPLy` on."},
    {":SYSTem:INTernal:LAN:ADDRess:GATeway", Set(SetAddress, String).Selects(gateway), Get(Address).Selects(gateway),
     "The gateway."},
    {":SYSTem:INTernal:LAN:ADDRess:IP", Set(SetAddress, String).Selects(own), Get(Address).Selects(own),
     "The instrument's own address."},
    {":SYSTem:INTernal:LAN:ADDRess:SUBNet", Set(SetAddress, String).Selects(mask), Get(Address).Selects(mask),
     "The subnet mask."},
    {":SYSTem:INTernal:LAN:APPLy", Control(configLan), none},
    {":SYSTem:INTernal:LAN:AUTomatic", Control(autoNetworkConfig), "Whether the network gives the address."},
    {":SYSTem:INTernal:LAN:CONFiguration", Get(Network), "How the instrument is connected now."},
    {":SYSTem:INTernal:LAN:NAMe:DOMain", none, Control(domainName), "The network's domain."},
    {":SYSTem:INTernal:LAN:NAMe:HOST", Control(hostName), "The instrument's name in the network."},
    {":SYSTem:INTernal:MTOTal", Get(TotalMemory), "The computer's memory, in kilobytes."},
    {":SYSTem:INTernal:MUSage", Get(UsedMemory), "How much of it is in use."},
    {":SYSTem:INTernal:REBoot", Set(Reboot).AtAnyTime(), "The same as `:REBoot`."},
    {":SYSTem:LANGuage", Control(remoteLang),
     "The command set. TDS3K is that of another family of instruments; this page tells of the other one. All "
     "connections change at once."},
    {":SYSTem:LANGuage:DEFault", Control(remoteLang), "The same as `:SYSTem:LANGuage`."},
    {":SYSTem:LLED", Control(lanLedDisplayMode),
     "What a LAN lamp at the front would show. This instrument has none, and keeps the setting."},
    {":SYSTem:LOCK", Set(LockPanel, Boolean), Get(IsPanelLocked), "Locks keys and knobs."},
    {":SYSTem:MENU", Set(ShowMenu, OneOf(menuWords)), "Opens a menu."},
    {":SYSTem:NETWork:LOG:STARt", Set(SwitchLog).Selects(1), "The same as `:SYSTem:DEBug ON`."},
    {":SYSTem:NETWork:LOG:STOP", Set(SwitchLog).Selects(0), "The same as `:SYSTem:DEBug OFF`."},
    {":SYSTem:PRECision", Control(deepAnalysisMode), "Always off."},
    {":SYSTem:PRESet", Set(ResetSettings), "The default setup."},
    {":SYSTem:PROTection:LOCK", Control(fiftyOhmImpedLock),
     "ON keeps all inputs at 1 megohm, so that no high voltage can damage them."},
    {":SYSTem:SETup", Set(RestoreSetup, Block), Get(Setup),
     "The whole setup as a block. What the query answers can be sent back."},
    {":SYSTem:SIDNstring", Control(userIdnString), "What `*IDN?` answers in the other command set."},
    {":SYSTem:SPATh", Set(SetFolder, String), Get(Folder), "The same as `:SAVe:PWD`."},
    {":SYSTem:SPLash", Control(CustomSplashScreenEnable), "Whether your own picture is shown at the start."},
    {":SYSTem:TIME", Set(SetTime, Integer, Integer, Integer), Get(Time), "Hours, minutes, seconds."},
};

}  // namespace

constinit const cCommandTree::Table systemCommands = systemRows;

Happening RestoreSetup(RemoteCall& call) {
    // The block is copied to a string for the engine, whose result becomes the Happening that the
    // program gets.
    return HappeningOf(cCtrlEngineOperator::Get().RecallSetupFromString(std::string(call.Text(0))));
}

Happening NextError(RemoteCall& call) {
    char text[256];
    // PopError fills the buffer and returns the number, so it has to run before the text is
    // quoted. The program gets the number first, then the text.
    call.Answer(call.Status().PopError(text));
    call.AnswerQuoted(text);
    return success;
}

// Nobody is there to answer the package's questions: the command is the answer.
Happening InstallPackage(RemoteCall& call) {
    // Refused before the package is touched.
    if (IsInstrumentSealed()) return illegalOperation;
    InstallUpdatePackage(std::string(call.Text(0)));
    // Tells that the package was handed over; how the installation went isn't known here.
    return success;
}

void ShowStatusText(std::string_view text) {
    // Clearing and showing use the same message type, lineStays, so an empty text takes away the
    // line that an earlier call put there.
    if (text.empty()) {
        hooks::clearMessage(MessageType::lineStays, eMessage::none);
    } else {
        hooks::showMessage({.type = MessageType::lineStays, .texts = {std::string(text)}});
    }
}

}  // namespace orvista
