#include <array>
#include <charconv>
#include <cstdlib>

#include "board/bus.h"
#include "calibration/calibration_manager.h"
#include "controls/engine.h"
#include "hardware/chips/asic_access.h"
#include "hardware/chips/temperature_sensor.h"
#include "hardware/frontend/input_activity.h"
#include "hardware/records/orders.h"
#include "remote/commands/command_tables.h"
#include "remote/commands/keyword_tables.h"
#include "remote/commands/shared_handlers.h"
#include "runtime/abort_service.h"
#include "runtime/platform_profile.h"
#include "runtime/scope_manager.h"
#include "runtime/secure_store.h"
#include "runtime/version_info.h"
#include "settings/channel/sources.h"
#include "settings/display/display_controls.h"
#include "settings/lan/lan_controls.h"
#include "settings/preferences/preference_controls.h"
#include "settings/system/system_controls.h"
#include "settings/timebase/run_control.h"
#include "settings/timebase/timebase_controls.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rows;
using enum Happening;

// --- Acquiring

Happening AddSources(const RemoteCall& call, cSourceSet& sources) {
    for (int i = 0; call.Given(i); ++i) {
        const Happening result = AddSourceToSet(eChanId{call.Value(i)}, sources);
        if (result != success) return result;
    }
    return success;
}

Happening Digitize(RemoteCall& call) {
    cSourceSet sources;
    const Happening result = AddSources(call, sources);
    return result == success ? Digitize(sources) : result;
}

Happening RunAutoscale(RemoteCall& call) {
    cSourceSet sources;
    const bool isOff = call.Value(0) == autoscaleOff;
    for (int i = 0; call.Given(i); ++i) {
        const int word = call.Value(i);
        if (i > 0 && (isOff || word == autoscaleOff)) return parameterNotAllowed;
        if (word == autoscaleOff || word == autoscaleOn) continue;
        if (const Happening result = AddSourceToSet(eChanId{word}, sources); result != success) return result;
    }
    autoscaleMode.Set(isOff ? eAutoscaleMode::disabled : eAutoscaleMode::custom);
    autoscaleEnable.Set(isOff ? eState::off : eState::on);
    if (isOff || (call.Given(0) && sources.IsEmpty())) return success;
    if (!sources.IsEmpty()) {
        SetSourcesOn(sources);
        autoscaleChan.Set(eState::off);  // these, not all
    }
    ResolveCtrlSys();
    ctrl::autoscale.Set();
    return success;
}

// --- What is shown

Happening View(RemoteCall& call) {
    return SetSourceShown(eChanId{call.Value(0)}, true);
}

Happening Blank(RemoteCall& call) {
    if (call.Given(0)) return SetSourceShown(eChanId{call.Value(0)}, false);
    SetSourcesOn({});
    return success;
}

Happening IsViewed(RemoteCall& call) {
    bool on = false;
    const Happening result = IsSourceShown(eChanId{call.Value(0)}, on);
    call.Answer(on);
    return result;
}

// --- Activity of the digital channels

Happening ClearActivity(RemoteCall&) {
    if (!PlatformProfile().HasDigitalChannels()) return hardwareMissing;
    ReadDigitalActivity();
    return success;
}

Happening Activity(RemoteCall& call) {
    if (!PlatformProfile().HasDigitalChannels()) return hardwareMissing;
    tLogicActivity now = ReadDigitalActivity();
    std::uint32_t edges = now.toggled;
    if (edges) {  // the levels are those of now, not of the time before
        now = ReadDigitalActivity();
        edges |= now.toggled;
    }
    call.Answer(edges);
    call.Answer(now.high | now.toggled);
    return success;
}

// --- The instrument itself

Happening Temperature(RemoteCall& call) {
    call.Answer(TemperatureSensor().ReadTemperature());
    return success;
}

Happening Version(RemoteCall& call) {
    const int of = call.Value(0);
    call.Answer(of == softwareVersion ? GetSoftwareVersionText(true) : of == libraryVersion ? "Not found" : "Unknown");
    return success;
}

// Of the board alone, and only while the instrument isn't sealed.
Happening SetSerialNumber(RemoteCall& call) {
    if (IsInstrumentSealed() || call.Value(0) != 1) return queryAfterIndefinite;  // as programs have always known it
    return CalMgr().SetBoardSerial(call.Text(1)) ? success : notImplemented;
}

Happening SerialNumber(RemoteCall& call) {
    call.Answer(call.Value(0) == 1 ? CalMgr().GetBoardSerial() : GetSerialNumber());
    return success;
}

// --- Registers by their address

struct tPlace {
    board::Window window;
    std::uint32_t offset;
    board::Width width;
};

Happening PlaceOf(std::uint32_t address, int bytes, tPlace& place) {
    constexpr struct {
        std::uint32_t base;
        board::Window window;
    } windows[] = {{0xC0000000, board::Window::fpga},
                   {0xC0400000, board::Window::asicSlave},
                   {0xC0800000, board::Window::asicMaster},
                   {0xC0C00000, board::Window::asicAll}};
    place.width = bytes == 4 ? board::Width::word : bytes == 2 ? board::Width::half : board::Width::byte;
    for (const auto& [base, window] : windows) {
        if (address < base || address - base >= reg::asicWindowBytes) continue;
        if (window == board::Window::asicSlave && !Hoskar().HasSlave()) return hardwareMissing;
        place.window = window;
        place.offset = address - base;
        return success;
    }
    return dataOutOfRange;
}

// A number, or a text with one: "0xC0000010".
Happening NumberOf(const RemoteCall& call, int parameter, std::uint32_t& number) {
    if (call.Kind(parameter) != eParamClass::string) {
        number = static_cast<std::uint32_t>(call.Number(parameter));
        return success;
    }
    const std::string text(call.Text(parameter));
    char* end = nullptr;
    number = static_cast<std::uint32_t>(std::strtoul(text.c_str(), &end, 0));
    return text.empty() || *end ? invalidString : success;
}

Happening Peek(RemoteCall& call) {
    std::uint32_t address = 0;
    tPlace place;
    if (const Happening result = NumberOf(call, 0, address); result != success) return result;
    const int bytes = call.Given(1) ? static_cast<int>(call.Number(1)) : 1;
    if (const Happening result = PlaceOf(address, bytes, place); result != success) return result;
    call.Answer(std::to_string(board::Read(place.window, place.offset, place.width)));
    return success;
}

Happening Poke(RemoteCall& call) {
    std::uint32_t address = 0, value = 0;
    tPlace place;
    if (IsInstrumentSealed()) return illegalOperation;
    if (const Happening result = NumberOf(call, 0, address); result != success) return result;
    if (const Happening result = NumberOf(call, 1, value); result != success) return result;
    const int bytes = call.Given(2) ? static_cast<int>(call.Number(2)) : 1;
    if (const Happening result = PlaceOf(address, bytes, place); result != success) return result;
    board::Write(place.window, place.offset, place.width, value);
    return success;
}

constexpr Parameter manySources = OneOf(acquiredSourceWords).UpTo(5);

constexpr CommandRow rootRows[] = {
    {":ACTivity", Set(ClearActivity), Get(Activity), "Which digital channels are high, low or change."},
    {":AUToscale", Set(RunAutoscale, OneOf(autoscaleWords).UpTo(5)), "Finds the signals and shows them."},
    {":AUToscale:ACQUIREMODE|AMODE", Control(autoscaleAcq),
     "Whether autoscale chooses the normal acquisition, or keeps the present one."},
    {":AUToscale:CHANnels", Control(autoscaleChan), "Whether it looks at all channels, or only at those that are on."},
    {":AUToscale:FDEBug", Control(autoscaleFastDebugMode),
     "For production: shows more periods, and places traces by their ground."},
    {":BLANk", Set(Blank, OneOf(sourceWords).Optional()), "Switches a source off, or all."},
    {":CDISplay", Control(dispClear), none},
    {":DIGitize", Set(Digitize, manySources),
     "Captures one record of these sources, or of those that are on, and stops. Other sources go off, and so does "
     "persistence; `:RUN` doesn't bring them back."},
    {":LXI:IDENtify[:STATe]", Control(lanIdentify)},
    {":PEek", Get(Peek).Takes(Unsigned | String, Integer.Optional()),
     "A register of the board: address, and its width of 1, 2 or 4 bytes."},
    {":POke", Set(Poke, Unsigned | String, Unsigned | String, Integer.Optional()),
     "Writes a register of the board: address, value, width."},
    {":PRINt", Set(PrintScreen, OneOf(printWords).UpTo(6)), Get(ScreenImage).Takes(OneOf(printWords).UpTo(6)),
     "Prints the screen. The query answers with its picture, as a block."},
    {":REBoot", Set(Reboot).AtAnyTime(), "Starts the instrument's software anew."},
    {":RUN", Set(RunControl).Selects(0), "Acquires all the time, as the Run/Stop key does."},
    {":SERial", Set(SetSerialNumber, OneOf(boardWords).Optional(), String),
     Get(SerialNumber).Takes(OneOf(boardWords).Optional()), "The serial number."},
    {":SINGle", Set(RunControl).Selects(2),
     "Waits for one trigger, captures it and stops. It doesn't average: one record of high resolution takes the place "
     "(`:DIGitize` averages)."},
    {":STATus", Get(IsViewed).Takes(OneOf(sourceWords)), "1 when the source is shown."},
    {":STOP", Set(RunControl).Selects(1).ThatEndsWaiting(), "Ends acquisition, and what programs wait for."},
    {":TEMPerature", Get(Temperature), "The temperature inside, in degrees Celsius."},
    {":VERSion", Get(Version).Takes(OneOf(versionWords).Optional()),
     "The software's version, or that of one of its parts."},
    {":VIEW", Set(View, OneOf(sourceWords)), Get(IsViewed).Takes(OneOf(sourceWords)), "Switches a source on."},
};

}  // namespace

constinit const cCommandTree::Table rootCommands = rootRows;

Happening Reboot(RemoteCall&) {
    RequestRestart();
    return success;
}

void RunAs(eRunMode mode) {
    if (mode == eRunMode::stopped) {  // as the key does
        DoAbort();
        ClearAbort();
    }
    // A single one that still waits begins anew, and tells :AER?.
    if (runMode == mode && mode == eRunMode::single) runMode.Mark();
    // One that runs goes on, but from now on the program wants to know of a new record.
    if (runMode == mode && mode == eRunMode::running) Orders().DisownRecord();
    runMode.Set(mode);
}

Happening RunControl(RemoteCall& call) {
    constexpr std::array modes{eRunMode::running, eRunMode::stopped, eRunMode::single};
    RunAs(modes[call.Suffix(0)]);
    return success;
}

}  // namespace orvista
