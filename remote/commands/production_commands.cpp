#include <algorithm>
#include <cctype>
#include <cstdlib>

#include "calibration/calibration_manager.h"
#include "controls/engine.h"
#include "remote/commands/blocks.h"
#include "remote/commands/command_tables.h"
#include "remote/commands/control_bridge.h"
#include "remote/commands/shared_handlers.h"
#include "runtime/file_system.h"
#include "runtime/lan/lan_configuration.h"
#include "runtime/path_names.h"
#include "runtime/secure_store.h"
#include "runtime/storage_table.h"
#include "settings/demo/demo_controls.h"
#include "settings/lan/lan_controls.h"
#include "settings/system/system_controls.h"
#include "settings/wavegen/wavegen_controls.h"
#include "ui/input/front_panel_message.h"
#include "ui/state/menu_state.h"

// What production and service need. A sealed instrument refuses all that could change what it is.

namespace orvista {
namespace {

using namespace rows;
using enum Happening;

// --- The panel's keys and knobs, by their tokens

constexpr int lastKey = PK_MUX_POS, lastKnob = HKNB_CURSORS;

Happening PressKey(RemoteCall& call) {
    const double key = call.Number(0);
    if (key < 0 || key > lastKey) return dataOutOfRange;
    SetRemoteKeyMode(true);  // first, so that this press can't open a hidden menu either
    PostFpKeyMsg(static_cast<eToken>(key));
    return success;
}

// So many steps: clockwise, or with a minus sign counter-clockwise.
Happening TurnKnob(RemoteCall& call) {
    constexpr double mostSteps = 100;
    const double knob = call.Number(0), steps = call.Number(1);
    if (!IsKnobTurn(int(knob)) || std::abs(steps) > mostSteps) return dataOutOfRange;
    for (int step = 0; step < std::abs(steps); ++step) {
        PostFpMsg(static_cast<eToken>(knob), eFpMsg::knobTurn, steps > 0 ? clockwise : counterClockwise);
    }
    return success;
}

Happening LastNumber(RemoteCall& call) {
    call.Answer(call.Suffix(0));
    return success;
}

// --- Identity

Happening ModelNumber(RemoteCall& call) {
    call.Answer(GetModelNumber());
    return success;
}
Happening SerialNumber(RemoteCall& call) {
    call.Answer(GetSerialNumber());
    return success;
}
Happening Seal(RemoteCall&) {
    return WriteSecureValue("instrumentSealed", "true") ? success : massStorageError;
}
Happening IsSealed(RemoteCall& call) {
    call.Answer(IsInstrumentSealed());
    return success;
}

// Six pairs of hexadecimal digits: "00:30:D3:01:02:03".
bool IsMacAddress(std::string_view text) {
    constexpr std::string_view form = "xx:xx:xx:xx:xx:xx";
    const auto fits = [](char c, char wanted) {
        return wanted == 'x' ? std::isxdigit(static_cast<unsigned char>(c)) != 0 : c == ':' || c == '-';
    };
    return std::ranges::equal(text, form, fits);
}
Happening SetMacAddress(RemoteCall& call) {
    if (IsInstrumentSealed()) return illegalOperation;
    if (!IsMacAddress(call.Text(0))) return invalidString;
    return WriteSecureValue("macAddress", call.Text(0)) ? success : massStorageError;
}
Happening AnswerMacAddress(RemoteCall& call) {
    const std::string own = ReadSecureValue("macAddress");
    call.AnswerQuoted(own.empty() ? MacAddress() : own);
    return success;
}

// --- Signals

// They carry it until something else plays, or nothing any more.
Happening SetTerminals(RemoteCall& call) {
    const Happening result = SetSetting(ctrl::miscSignal, call.Parameter(0));
    if (result == success) ctrl::wavegenMode.Set(eWgMode::special);
    return result;
}

// --- What could harm the instrument, or the computer that it runs on

Happening EraseSecurely(RemoteCall&) {
    if (IsInstrumentSealed()) return illegalOperation;
    ctrl::secureErase.Set(ctrl::quiet);
    return success;
}
// There are no service programs and no scripts to run.
Happening Refuse(RemoteCall&) {
    return illegalOperation;
}

Happening UsbDrives(RemoteCall& call) {
    call.Answer(std::ranges::count(ListVolumes(), eVolumeKind::usb, &tVolume::kind));
    return success;
}

// --- Files: anywhere below the instrument's root, but for its secrets

bool IsOpen(std::string_view path) {
    const auto names = PathNames(path);
    return !IsInstrumentSealed() && names && !names->empty() && !IsSamePath("\\" + names->front(), secureFolder);
}

Happening ReadFile(RemoteCall& call) {
    return IsOpen(call.Text(0)) ? AnswerFile(call, call.Text(0)) : illegalOperation;
}
Happening WriteFile(RemoteCall& call) {
    if (!IsOpen(call.Text(0))) return illegalOperation;
    return WriteWholeFile(call.Text(0), call.Text(1)) ? success : massStorageError;
}

// --- Calibration

Happening CalibrationLog(RemoteCall& call) {
    return AnswerFile(call, JoinPath(calFolder, "callog.txt"));
}
Happening ForgetCalibration(RemoteCall&) {
    if (CalMgr().IsProtected()) return mediaProtected;
    if (!CalMgr().Forget()) return massStorageError;
    ctrl::ResolveCtrlSys(true);
    return success;
}

constexpr CommandRow productionRows[] = {
    {":SYSTem:PRODuction:CALibration:LOG", Get(CalibrationLog),
     "What the last calibration has written down, as a block."},
    {":SYSTem:PRODuction:CALibration:RST", Set(ForgetCalibration), "Forgets the calibration."},
    {":SYSTem:PRODuction:CDF", none, absent},
    {":SYSTem:PRODuction:DOWNload", Get(ReadFile).Takes(String), "A file of the instrument, as a block."},
    {":SYSTem:PRODuction:KEY", Set(PressKey, Integer), "Presses a key, by its number."},
    {":SYSTem:PRODuction:KEY:MAXimum", Get(LastNumber).Selects(lastKey), "The highest number of a key."},
    {":SYSTem:PRODuction:KNOB", Set(TurnKnob, Integer, Integer), "Turns a knob: its number, and steps to the right."},
    {":SYSTem:PRODuction:KNOB:MAXimum", Get(LastNumber).Selects(lastKnob), "The highest number of a knob."},
    {":SYSTem:PRODuction[:LAN]:MACaddress", Set(SetMacAddress, String), Get(AnswerMacAddress),
     "The network address of the hardware."},
    {":SYSTem:PRODuction[:LAN]:RESet", Control(ctrl::defaultLan), none},
    {":SYSTem:PRODuction:LUG", Set(SetTerminals, AnyWord).Sets(ctrl::miscSignal), Control(ctrl::miscSignal),
     "Has the demo terminals carry a test signal, until `:DEMO:OUTPut` 0: a sine at the first one or at both, or the "
     "high or low level of the second one's square wave."},
    {":SYSTem:PRODuction:MNUMber", Get(ModelNumber), "The model."},
    {":SYSTem:PRODuction:RPRocess", Set(Refuse, String), "Refused."},
    {":SYSTem:PRODuction:SEAL", Set(Seal), Get(IsSealed),
     "Once sealed, the instrument refuses all that could change what it is."},
    {":SYSTem:PRODuction:SERase", Set(EraseSecurely),
     "Erases all that users have left in the instrument, and starts it anew."},
    {":SYSTem:PRODuction:SNUMber", Get(SerialNumber), "The serial number."},
    {":SYSTem:PRODuction:SSCRipt", Set(Refuse, String), Get(Refuse), "Refused."},
    {":SYSTem:PRODuction:TFRequency", Get(TriggerFrequency), "The trigger's frequency, as its counter has it."},
    {":SYSTem:PRODuction:UPLoad", Set(WriteFile, String, Block),
     "Writes a file into the instrument: its path, and its content."},
    {":SYSTem:PRODuction:USB:HOST", Get(UsbDrives), "How many USB drives are connected."},
};

}  // namespace

constinit const cCommandTree::Table productionCommands = productionRows;

}  // namespace orvista
