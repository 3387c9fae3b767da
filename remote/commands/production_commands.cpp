#include <algorithm>
#include <cctype>
#include <cstdlib>

#include "calibration/calibration_manager.h"
#include "controls/engine.h"
#include "remote/commands/blocks.h"
#include "remote/commands/command_tables.h"
#include "remote/commands/shared_handlers.h"
#include "runtime/file_system.h"
#include "runtime/lan/lan_configuration.h"
#include "runtime/path_names.h"
#include "runtime/secure_store.h"
#include "runtime/storage_table.h"
#include "settings/demo/demo_controls.h"
#include "settings/lan/lan_controls.h"
#include "settings/system/system_controls.h"
#include "ui/input/front_panel_message.h"
#include "ui/state/menu_state.h"

// What production and service need. A sealed instrument refuses all that could change what it is.

namespace orvista {
namespace {

using namespace rows;
using enum Happening;

// --- The panel's keys and knobs, by their tokens

constexpr int lastKey = PK_MUX_POS, lastKnob = HKNB_CURSORS;

Happening pressKey(RemoteCall& call) {
    const double key = call.number(0);
    if (key < 0 || key > lastKey) return dataOutOfRange;
    setRemoteKeyMode(true);  // first, so that this press can't open a hidden menu either
    postFpKeyMsg(static_cast<eToken>(key));
    return success;
}

// So many steps: clockwise, or with a minus sign counter-clockwise.
Happening turnKnob(RemoteCall& call) {
    constexpr double mostSteps = 100;
    const double knob = call.number(0), steps = call.number(1);
    if (!IsKnobTurn(int(knob)) || std::abs(steps) > mostSteps) return dataOutOfRange;
    for (int step = 0; step < std::abs(steps); ++step) {
        postFpMsg(static_cast<eToken>(knob), eFpMsg::knobTurn, steps > 0 ? clockwise : counterClockwise);
    }
    return success;
}

Happening lastNumber(RemoteCall& call) {
    call.answer(call.suffix(0));
    return success;
}

// --- Identity

Happening modelNumber(RemoteCall& call) {
    call.answer(getModelNumber());
    return success;
}
Happening serialNumber(RemoteCall& call) {
    call.answer(getSerialNumber());
    return success;
}
Happening seal(RemoteCall&) {
    return writeSecureValue("instrumentSealed", "true") ? success : massStorageError;
}
Happening isSealed(RemoteCall& call) {
    call.answer(isInstrumentSealed());
    return success;
}

// Six pairs of hexadecimal digits: "00:30:D3:01:02:03".
bool isMacAddress(std::string_view text) {
    constexpr std::string_view form = "xx:xx:xx:xx:xx:xx";
    const auto fits = [](char c, char wanted) {
        return wanted == 'x' ? std::isxdigit(static_cast<unsigned char>(c)) != 0 : c == ':' || c == '-';
    };
    return std::ranges::equal(text, form, fits);
}
Happening setMacAddress(RemoteCall& call) {
    if (isInstrumentSealed()) return illegalOperation;
    if (!isMacAddress(call.text(0))) return invalidString;
    return writeSecureValue("macAddress", call.text(0)) ? success : massStorageError;
}
Happening answerMacAddress(RemoteCall& call) {
    const std::string own = readSecureValue("macAddress");
    call.answerQuoted(own.empty() ? MacAddress() : own);
    return success;
}

// --- What could harm the instrument, or the computer that it runs on

Happening eraseSecurely(RemoteCall&) {
    if (isInstrumentSealed()) return illegalOperation;
    ctrl::secureErase.Set(ctrl::quiet);
    return success;
}
// There are no service programs and no scripts to run.
Happening refuse(RemoteCall&) {
    return illegalOperation;
}

Happening usbDrives(RemoteCall& call) {
    call.answer(std::ranges::count(listVolumes(), eVolumeKind::usb, &tVolume::kind));
    return success;
}

// --- Files: anywhere below the instrument's root, but for its secrets

bool isOpen(std::string_view path) {
    const auto names = pathNames(path);
    return !isInstrumentSealed() && names && !names->empty() && !isSamePath("\\" + names->front(), secureFolder);
}

Happening readFile(RemoteCall& call) {
    return isOpen(call.text(0)) ? answerFile(call, call.text(0)) : illegalOperation;
}
Happening writeFile(RemoteCall& call) {
    if (!isOpen(call.text(0))) return illegalOperation;
    return writeWholeFile(call.text(0), call.text(1)) ? success : massStorageError;
}

// --- Calibration

Happening calibrationLog(RemoteCall& call) {
    return answerFile(call, joinPath(calFolder, "callog.txt"));
}
Happening forgetCalibration(RemoteCall&) {
    if (CalMgr().IsProtected()) return mediaProtected;
    if (!CalMgr().Forget()) return massStorageError;
    ctrl::ResolveCtrlSys(true);
    return success;
}

constexpr CommandRow productionRows[] = {
    {":SYSTem:PRODuction:CALibration:LOG", get(calibrationLog),
     "What the last calibration has written down, as a block."},
    {":SYSTem:PRODuction:CALibration:RST", set(forgetCalibration), "Forgets the calibration."},
    {":SYSTem:PRODuction:CDF", none, absent},
    {":SYSTem:PRODuction:DOWNload", get(readFile).takes(String), "A file of the instrument, as a block."},
    {":SYSTem:PRODuction:KEY", set(pressKey, Integer), "Presses a key, by its number."},
    {":SYSTem:PRODuction:KEY:MAXimum", get(lastNumber).selects(lastKey), "The highest number of a key."},
    {":SYSTem:PRODuction:KNOB", set(turnKnob, Integer, Integer), "Turns a knob: its number, and steps to the right."},
    {":SYSTem:PRODuction:KNOB:MAXimum", get(lastNumber).selects(lastKnob), "The highest number of a knob."},
    {":SYSTem:PRODuction[:LAN]:MACaddress", set(setMacAddress, String), get(answerMacAddress),
     "The network address of the hardware."},
    {":SYSTem:PRODuction[:LAN]:RESet", control(ctrl::defaultLan), none},
    {":SYSTem:PRODuction:LUG", control(ctrl::miscSignal), "Which test signal the demo terminals carry."},
    {":SYSTem:PRODuction:MNUMber", get(modelNumber), "The model."},
    {":SYSTem:PRODuction:RPRocess", set(refuse, String), "Refused."},
    {":SYSTem:PRODuction:SEAL", set(seal), get(isSealed),
     "Once sealed, the instrument refuses all that could change what it is."},
    {":SYSTem:PRODuction:SERase", set(eraseSecurely),
     "Erases all that users have left in the instrument, and starts it anew."},
    {":SYSTem:PRODuction:SNUMber", get(serialNumber), "The serial number."},
    {":SYSTem:PRODuction:SSCRipt", set(refuse, String), get(refuse), "Refused."},
    {":SYSTem:PRODuction:TFRequency", get(triggerFrequency), "The trigger's frequency, as its counter has it."},
    {":SYSTem:PRODuction:UPLoad", set(writeFile, String, Block),
     "Writes a file into the instrument: its path, and its content."},
    {":SYSTem:PRODuction:USB:HOST", get(usbDrives), "How many USB drives are connected."},
};

}  // namespace

constinit const cCommandTree::Table productionCommands = productionRows;

}  // namespace orvista
