#include <utility>

#include "controls/engine.h"
#include "remote/commands/blocks.h"
#include "remote/commands/command_tables.h"
#include "remote/commands/keyword_tables.h"
#include "remote/commands/shared_handlers.h"
#include "settings/system/system_controls.h"
#include "storage/screen_image.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rows;

constexpr Word formatWords[] = {
    {"BMP", int(eImageFormat::bitmap24)}, {"BMP8bit", int(eImageFormat::bitmap8)}, {"PNG", int(eImageFormat::png)}};
eImageFormat formatOfDumps = eImageFormat::bitmap24;  // with the action lock

Happening setDumpFormat(RemoteCall& call) {
    formatOfDumps = eImageFormat{call.value(0)};
    return Happening::success;
}
Happening dumpFormat(RemoteCall& call) {
    call.answer(formatOfDumps);
    return Happening::success;
}
// The palette in other words.
Happening setGreyscale(RemoteCall& call) {
    printPalette.Set(call.value(0) ? ePalette::grey : ePalette::colour);
    return Happening::success;
}
Happening isGreyscale(RemoteCall& call) {
    ResolveCtrlSys();
    call.answer(printPalette == ePalette::grey);
    return Happening::success;
}
Happening screenDump(RemoteCall& call) {
    return answerBlock(call,
                       GetScreenImage({.format = formatOfDumps,
                                       .palette = printPalette == ePalette::grey ? ePalette::grey : ePalette::colour,
                                       .onWhite = printInvertGrat == eState::on}));
}

constexpr CommandRow hardcopyRows[] = {
    {":HARDcopy|HARDC|HCOPY:ACTIVeprinter|APRinter", later},
    {":HARDcopy|HARDC|HCOPY:AREA", control(printArea)},
    {":HARDcopy|HARDC|HCOPY:DESTination", later},
    {":HARDcopy|HARDC|HCOPY:FACTors", control(printFactors)},
    {":HARDcopy|HARDC|HCOPY:FFEed", control(printFormFeed)},
    {":HARDcopy|HARDC|HCOPY:FILename", set(setFileName, String), get(fileName)},
    {":HARDcopy|HARDC|HCOPY:GRAYscale", set(setGreyscale, Boolean), get(isGreyscale)},
    {":HARDcopy|HARDC|HCOPY:IGColors|INKSaver", control(printInvertGrat)},
    {":HARDcopy|HARDC|HCOPY:LAYout", control(printLandscape)},
    {":HARDcopy|HARDC|HCOPY:NETWork:ADDRess", later},
    {":HARDcopy|HARDC|HCOPY:NETWork:APPLy", later, none},
    {":HARDcopy|HARDC|HCOPY:NETWork:DOMain", later},
    {":HARDcopy|HARDC|HCOPY:NETWork:PASSword", later.secret(), none},
    {":HARDcopy|HARDC|HCOPY:NETWork:SLOT", later},
    {":HARDcopy|HARDC|HCOPY:NETWork:USERname", later},
    {":HARDcopy|HARDC|HCOPY:PALette", control(printPalette)},
    {":HARDcopy|HARDC|HCOPY:PRINter|PRINT:LIST", none, later},
    {":HARDcopy|HARDC|HCOPY:SDUMp:DATa", none, get(screenDump)},
    {":HARDcopy|HARDC|HCOPY:SDUMp:FORMat", set(setDumpFormat, words(formatWords)), get(dumpFormat, words(formatWords))},
    {":HARDcopy|HARDC|HCOPY:STARt", control(print), none},
    {":HARDcopy|HARDC|HCOPY[:SETup]", none, queryList(":HARD:AREA?;FACT?;FFE?;INKS?;PAL?;LAY?;")},
};

}  // namespace

constinit const cCommandTree::Table hardcopyCommands = hardcopyRows;

Happening screenImage(RemoteCall& call) {
    tImageChoice choice{.format = eImageFormat::bitmap24, .onWhite = printInvertGrat == eState::on};
    bool hasFormat = false, hasPalette = false;
    for (int i = 0; call.given(i); ++i) {
        const int word = call.value(i);
        if (word >= printPrinter0) return Happening::parameterError;
        if (std::exchange(word >= printColour ? hasPalette : hasFormat, true)) return Happening::settingsConflict;
        if (word == printGrey) choice.palette = ePalette::grey;
        if (word == printBitmap8) choice.format = eImageFormat::bitmap8;
        if (word == printPng) choice.format = eImageFormat::png;
    }
    return answerBlock(call, GetScreenImage(choice));
}

}  // namespace orvista
