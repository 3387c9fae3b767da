#include <utility>

#include "controls/engine.h"
#include "remote/commands/blocks.h"
#include "remote/commands/command_tables.h"
#include "remote/commands/control_bridge.h"
#include "remote/commands/keyword_tables.h"
#include "remote/commands/shared_handlers.h"
#include "remote/commands/until_reset.h"
#include "settings/system/system_controls.h"
#include "storage/printing/printers.h"
#include "storage/requests/print_request.h"
#include "storage/screen_image.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rows;

constexpr Word formatWords[] = {
    {"BMP", int(eImageFormat::bitmap24)}, {"BMP8bit", int(eImageFormat::bitmap8)}, {"PNG", int(eImageFormat::png)}};
tUntilReset formatOfDumps(eImageFormat::bitmap24);

Happening setDumpFormat(RemoteCall& call) {
    formatOfDumps = eImageFormat{call.value(0)};
    return Happening::success;
}
Happening dumpFormat(RemoteCall& call) {
    call.answer(eImageFormat{formatOfDumps});
    return Happening::success;
}
// --- Printers

constexpr Word slotWords[] = {{"NETPRT0", 0}, {"NETPRT1", 1}};

Happening setSlot(RemoteCall& call) {
    networkPrintAddrIndex.Set(call.value(0));
    return Happening::success;
}
Happening slot(RemoteCall& call) {
    ResolveCtrlSys();
    call.answer(networkPrintAddrIndex.Get());
    return Happening::success;
}

std::string NameOfPrinter(ePrintDriverId id) {
    const std::string name = getPrinterName(id).value_or("");
    const tEnumEntry* entry = FindEntry(printDriver.Table(), int(id));
    return name.empty() && entry ? MenuText(entry->text) : name;
}

Happening setActivePrinter(RemoteCall& call) {
    if (call.kind(0) != eParamClass::string) return SetSetting(printDriver, call.parameter(0));
    if (call.text(0).empty()) return Happening::success;  // as the query says without a printer
    ResolveCtrlSys();
    for (const ePrintDriverId id : printDriver.Allowed())
        if (NameOfPrinter(id) == call.text(0)) return printDriver.Set(id), Happening::success;
    return Happening::parameterError;
}
Happening activePrinter(RemoteCall& call) {
    ResolveCtrlSys();
    call.answerQuoted(printDriver.IsEmpty() ? "" : NameOfPrinter(printDriver));
    return Happening::success;
}
Happening listPrinters(RemoteCall& call) {
    ResolveCtrlSys();
    std::string list;
    for (const ePrintDriverId id : printDriver.Allowed())
        list += (list.empty() ? "" : ";") + std::to_string(int(id)) + "," + NameOfPrinter(id);
    call.answerQuoted(list);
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
// In the colours that were asked for, whatever the printer has.
Happening screenDump(RemoteCall& call) {
    const bool isGrey = printPalette.Requested() == ePalette::grey;
    return answerBlock(call, GetScreenImage({.format = formatOfDumps,
                                             .palette = isGrey ? ePalette::grey : ePalette::colour,
                                             .onWhite = printInvertGrat == eState::on}));
}

constexpr CommandRow hardcopyRows[] = {
    {":HARDcopy|HARDC|HCOPY:ACTIVeprinter|APRinter", set(setActivePrinter, AnyWord | String), get(activePrinter),
     "The printer by its name, as `:HARDcopy:PRINter:LIST?` tells it."},
    {":HARDcopy|HARDC|HCOPY:AREA", control(printArea), "What is printed: the whole screen."},
    {":HARDcopy|HARDC|HCOPY:DESTination", control(printDriver), "Which printer prints, of those that are there."},
    {":HARDcopy|HARDC|HCOPY:FACTors", control(printFactors), "Prints the settings below the picture."},
    {":HARDcopy|HARDC|HCOPY:FFEed", control(printFormFeed), "The settings get a page of their own."},
    {":HARDcopy|HARDC|HCOPY:FILename", set(setFileName, String), get(fileName),
     "The name of the next file that is saved."},
    {":HARDcopy|HARDC|HCOPY:GRAYscale", set(setGreyscale, Boolean), get(isGreyscale),
     "The same as `:HARDcopy:PALette`."},
    {":HARDcopy|HARDC|HCOPY:IGColors|INKSaver", control(printInvertGrat), "Prints on a white background."},
    {":HARDcopy|HARDC|HCOPY:LAYout", control(printLandscape), "Prints across the page."},
    {":HARDcopy|HARDC|HCOPY:NETWork:ADDRess", control(networkPrintAddress),
     "Where the network printer is: `ipp://`, `lpd://` or `socket://` and its address, or a Windows share."},
    {":HARDcopy|HARDC|HCOPY:NETWork:APPLy", control(networkPrintConfig), none, "Connects the network printer."},
    {":HARDcopy|HARDC|HCOPY:NETWork:DOMain", control(networkPrintDomain), "The domain of the user of a Windows share."},
    {":HARDcopy|HARDC|HCOPY:NETWork:PASSword", control(networkPrintPwd), none,
     "The password of the user of a Windows share."},
    {":HARDcopy|HARDC|HCOPY:NETWork:SLOT", set(setSlot, words(slotWords)), get(slot, words(slotWords)),
     "Which of the two network printers the other commands set up."},
    {":HARDcopy|HARDC|HCOPY:NETWork:USERname", control(networkPrintUsername),
     "The name of the user of a Windows share."},
    {":HARDcopy|HARDC|HCOPY:PALette", control(printPalette), "In colour, or in shades of grey."},
    {":HARDcopy|HARDC|HCOPY:PRINter|PRINT:LIST", none, get(listPrinters),
     "The printers that are there, with number and name."},
    {":HARDcopy|HARDC|HCOPY:SDUMp:DATa", none, get(screenDump), "A picture of the screen, as a block."},
    {":HARDcopy|HARDC|HCOPY:SDUMp:FORMat", set(setDumpFormat, words(formatWords)), get(dumpFormat, words(formatWords)),
     "The format of the picture that `:HARDcopy:SDUMp:DATa?` answers."},
    {":HARDcopy|HARDC|HCOPY:STARt", set(printScreen), none,
     "Prints the screen. Where no printer is connected, this leaves the error +105."},
    {":HARDcopy|HARDC|HCOPY[:SETup]", none, queryList(":HARD:APR?;AREA?;FACT?;FFE?;INKS?;PAL?;LAY?;")},
};

}  // namespace

constinit const cCommandTree::Table hardcopyCommands = hardcopyRows;

// What the words choose stays chosen. Pictures' formats are those of the query.
Happening printScreen(RemoteCall& call) {
    for (int i = 0; call.given(i); ++i) {
        const int word = call.value(i);
        if (word == printColour || word == printGrey)
            printPalette.Set(word == printGrey ? ePalette::grey : ePalette::colour);
        if (word == printPrinter0 || word == printPrinter1)
            printDriver.Set(word == printPrinter0 ? ePrintDriverId::usbPrinter0 : ePrintDriverId::usbPrinter1);
        if (word == printFactorsOn || word == printFactorsOff)
            printFactors.Set(word == printFactorsOn ? eState::on : eState::off);
    }
    ResolveChanges(false);
    sendPrintRequest(eWaitForFile::yes);
    return Happening::success;
}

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
