#include "remote/commands/command_tables.h"
#include "settings/areas/system/system_controls.h"
#include "settings/areas/wfmmem/wfmmem_controls.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rows;

constexpr CommandRow saveRows[] = {
    {":SAVe:ARBitrary[:STARt]", later, none},
    {":SAVe:FILename", later},
    {":SAVe:IMAGe:AREA", control(saveArea)},
    {":SAVe:IMAGe:FACTors", control(saveFactors)},
    {":SAVe:IMAGe:FILEFormat|FORMat", later},
    {":SAVe:IMAGe:IGColors|INKSaver", control(saveInvertGrat)},
    {":SAVe:IMAGe:PALette", control(savePalette)},
    {":SAVe:IMAGe[:STARt]", later, none},
    {":SAVe:LISTer[:STARt]", later, none},
    {":SAVe:MASK[:STARt]", later, none},
    {":SAVe:MULTi[:STARt]", later, none},
    {":SAVe:POWer[:STARt]", later, none},
    {":SAVe:PWD", later},
    {":SAVe[:SETup]", none,
     queryList(":SAVE:FIL?;:SAVE:IMAG:AREA?;FACT?;FORM?;INKS?;PAL?;:SAVE:PWD?;:SAVE:WAV:FORM?;LENG?;SEGM?;")},
    {":SAVe[:SETup][:STARt]", later, none},
    {":SAVe:WAVeform:FILEFormat|FORMat", later},
    {":SAVe:WAVeform:LENGth", control(dataLength), later},
    {":SAVe:WAVeform:LENGth:MAX", control(dataLengthMax)},
    {":SAVe:WAVeform:SEGMented", control(saveSegmentMode)},
    {":SAVe:WAVeform[:STARt]", later, none},
    {":SAVe:WMEMory:SOURce", control(wfmMemFileSaveSrc)},
    {":SAVe:WMEMory[:STARt]", later, none},
};

}  // namespace

constinit const cCommandTree::Table saveCommands = saveRows;

}  // namespace orvista
