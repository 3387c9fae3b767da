#include <cstdlib>

#include "calibration/calibration_manager.h"
#include "remote/commands/blocks.h"
#include "remote/commands/command_tables.h"
#include "runtime/file_system.h"
#include "runtime/path_names.h"
#include "runtime/secure_store.h"
#include "settings/areas/lan/lan_controls.h"
#include "settings/engine.h"
#include "ui/input/front_panel_message.h"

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

// --- Files: anywhere below the instrument's root, but for its secrets

bool isOpen(std::string_view path) {
    const auto names = PathNames(path);
    return !isInstrumentSealed() && names && !names->empty() && !isSamePath("\\" + names->front(), secureFolder);
}

Happening readFile(RemoteCall& call) {
    return isOpen(call.text(0)) ? answerFile(call, call.text(0)) : illegalOperation;
}
Happening writeFile(RemoteCall& call) {
    if (!isOpen(call.text(0))) return illegalOperation;
    return WriteWholeFile(call.text(0), call.text(1)) ? success : massStorageError;
}

// --- Calibration

Happening calibrationLog(RemoteCall& call) {
    return answerFile(call, joinPath(calFolder, "callog.txt"));
}
Happening forgetCalibration(RemoteCall&) {
    CalMgr().ResetAllDefaults();
    const bool isSaved = CalMgr().SaveFrameFile();
    ctrl::ResolveCtrlSys(true);
    return isSaved ? success : massStorageError;
}

constexpr CommandRow productionRows[] = {
    {":SYSTem:PRODuction:CALibration:LOG", get(calibrationLog)},
    {":SYSTem:PRODuction:CALibration:RST", set(forgetCalibration)},
    {":SYSTem:PRODuction:CDF", none, later},
    {":SYSTem:PRODuction:DOWNload", get(readFile).takes(String)},
    {":SYSTem:PRODuction:KEY", set(pressKey, Integer)},
    {":SYSTem:PRODuction:KEY:MAXimum", get(lastNumber).selects(lastKey)},
    {":SYSTem:PRODuction:KNOB", set(turnKnob, Integer, Integer)},
    {":SYSTem:PRODuction:KNOB:MAXimum", get(lastNumber).selects(lastKnob)},
    {":SYSTem:PRODuction[:LAN]:MACaddress", later},
    {":SYSTem:PRODuction[:LAN]:RESet", control(ctrl::defaultLan), none},
    {":SYSTem:PRODuction:LUG", later},
    {":SYSTem:PRODuction:MNUMber", get(modelNumber)},
    {":SYSTem:PRODuction:RPRocess", later, none},
    {":SYSTem:PRODuction:SEAL", set(seal), get(isSealed)},
    {":SYSTem:PRODuction:SERase", later, none},
    {":SYSTem:PRODuction:SNUMber", get(serialNumber)},
    {":SYSTem:PRODuction:SSCRipt", later},
    {":SYSTem:PRODuction:TFRequency", none, later},
    {":SYSTem:PRODuction:UPLoad", set(writeFile, String, Block)},
    {":SYSTem:PRODuction:USB:HOST", none, later},
};

}  // namespace

constinit const cCommandTree::Table productionCommands = productionRows;

}  // namespace orvista
