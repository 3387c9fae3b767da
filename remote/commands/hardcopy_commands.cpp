#include <utility>

#include "controls/engine.h"
#include "remote/commands/blocks.h"
#include "remote/commands/command_tables.h"
#include "remote/commands/control_bridge.h"
#include "remote/commands/keyword_tables.h"
#include "remote/commands/possible_values.h"
#include "remote/commands/shared_handlers.h"
#include "remote/commands/until_reset.h"
#include "remote/engine/happening_reports.h"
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

Happening SetDumpFormat(RemoteCall& call) {
    formatOfDumps = eImageFormat{call.Value(0)};
    return Happening::success;
}
Happening DumpFormat(RemoteCall& call) {
    call.Answer(eImageFormat{formatOfDumps});
    return Happening::success;
}
// --- Printers

constexpr Word slotWords[] = {{"NETPRT0", 0}, {"NETPRT1", 1}};

Happening SetSlot(RemoteCall& call) {
    networkPrintAddrIndex.Set(call.Value(0));
    return Happening::success;
}
Happening Slot(RemoteCall& call) {
    call.Answer(networkPrintAddrIndex.Get());
    return Happening::success;
}

std::string NameOfPrinter(ePrintDriverId id) {
    const std::string name = GetPrinterName(id).value_or("");
    const tEnumEntry* entry = FindEntry(printDriver.Table(), int(id));
    return name.empty() && entry ? MenuText(entry->text) : name;
}

Happening SetActivePrinter(RemoteCall& call) {
    if (call.Kind(0) != eParamClass::string) return SetSetting(printDriver, call.Parameter(0));
    if (call.Text(0).empty()) return Happening::success;  // as the query says without a printer
    ResolveCtrlSys();
    for (const ePrintDriverId id : printDriver.Allowed())
        if (NameOfPrinter(id) == call.Text(0)) return printDriver.Set(id), Happening::success;
    return Happening::parameterError;
}
Happening ActivePrinter(RemoteCall& call) {
    call.AnswerQuoted(printDriver.IsEmpty() ? "" : NameOfPrinter(printDriver));
    return Happening::success;
}
Happening ListPrinters(RemoteCall& call) {
    std::string list;
    for (const ePrintDriverId id : printDriver.Allowed())
        list += (list.empty() ? "" : ";") + std::to_string(int(id)) + "," + NameOfPrinter(id);
    call.AnswerQuoted(list);
    return Happening::success;
}

// The palette in other words.
Happening SetGreyscale(RemoteCall& call) {
    printPalette.Set(call.Value(0) ? ePalette::grey : ePalette::colour);
    return Happening::success;
}
Happening IsGreyscale(RemoteCall& call) {
    call.Answer(printPalette == ePalette::grey);
    return Happening::success;
}
// In the colours that were asked for, whatever the printer has.
Happening ScreenDump(RemoteCall& call) {
    const bool isGrey = printPalette.Requested() == ePalette::grey;
    return AnswerBlock(call, GetScreenImage({.format = formatOfDumps,
                                             .palette = isGrey ? ePalette::grey : ePalette::colour,
                                             .onWhite = printInvertGrat == eState::on}));
}

constexpr CommandRow hardcopyRows[] = {
    {":HARDcopy|HARDC|HCOPY:ACTIVeprinter|APRinter", Set(SetActivePrinter, AnyWord | String), Get(ActivePrinter),
     "The printer by its name, as `:HARDcopy:PRINter:LIST?` tells it."},
    {":HARDcopy|HARDC|HCOPY:AREA", Control(printArea), "What is printed: the whole screen."},
    {":HARDcopy|HARDC|HCOPY:DESTination", Control(printDriver), "Which printer prints, of those that are there."},
    {":HARDcopy|HARDC|HCOPY:FACTors", Control(printFactors), "Prints the settings below the picture."},
    {":HARDcopy|HARDC|HCOPY:FFEed", Control(printFormFeed), "The settings get a page of their own."},
    {":HARDcopy|HARDC|HCOPY:FILename", Set(SetFileName, String), Get(FileName),
     "The name of the next file that is saved."},
    {":HARDcopy|HARDC|HCOPY:GRAYscale", Set(SetGreyscale, Boolean), Get(IsGreyscale),
     "The same as `:HARDcopy:PALette`."},
    {":HARDcopy|HARDC|HCOPY:IGColors|INKSaver", Control(printInvertGrat), "Prints on a white background."},
    {":HARDcopy|HARDC|HCOPY:LAYout", Control(printLandscape), "Prints across the page."},
    {":HARDcopy|HARDC|HCOPY:NETWork:ADDRess", Control(networkPrintAddress),
     "Where the network printer is: `ipp://`, `lpd://` or `socket://` and its address, or a Windows share."},
    {":HARDcopy|HARDC|HCOPY:NETWork:APPLy", Control(networkPrintConfig), none, "Connects the network printer."},
    {":HARDcopy|HARDC|HCOPY:NETWork:DOMain", Control(networkPrintDomain), "The domain of the user of a Windows share."},
    {":HARDcopy|HARDC|HCOPY:NETWork:PASSword", Control(networkPrintPwd), none,
     "The password of the user of a Windows share."},
    {":HARDcopy|HARDC|HCOPY:NETWork:SLOT", Set(SetSlot, OneOf(slotWords)), Get(Slot, OneOf(slotWords)),
     "Which of the two network printers the other commands set up."},
    {":HARDcopy|HARDC|HCOPY:NETWork:USERname", Control(networkPrintUsername),
     "The name of the user of a Windows share."},
    {":HARDcopy|HARDC|HCOPY:PALette", Control(printPalette), "In colour, or in shades of grey."},
    {":HARDcopy|HARDC|HCOPY:PRINter|PRINT:LIST", none, Get(ListPrinters),
     "The printers that are there, with number and name."},
    {":HARDcopy|HARDC|HCOPY:SDUMp:DATa", none, Get(ScreenDump), "A picture of the screen, as a block."},
    {":HARDcopy|HARDC|HCOPY:SDUMp:FORMat", Set(SetDumpFormat, OneOf(formatWords)), Get(DumpFormat, OneOf(formatWords)),
     "The format of the picture that `:HARDcopy:SDUMp:DATa?` answers."},
    {":HARDcopy|HARDC|HCOPY:STARt", Set(PrintScreen), none,
     "Prints the screen. Where no printer is connected, this leaves the error +105."},
    {":HARDcopy|HARDC|HCOPY[:SETup]", none, QueryList(":HARD:APR?;AREA?;FACT?;FFE?;INKS?;PAL?;LAY?;")},
};

}  // namespace

constinit const cCommandTree::Table hardcopyCommands = hardcopyRows;

// What the words choose stays chosen. Pictures' formats are those of the query.
Happening PrintScreen(RemoteCall& call) {
    for (int i = 0; call.Given(i); ++i) {
        const int word = call.Value(i);
        if (word != printPrinter0 && word != printPrinter1) continue;
        const auto printer = word == printPrinter0 ? ePrintDriverId::usbPrinter0 : ePrintDriverId::usbPrinter1;
        if (!printDriver.Allows(printer))
            return RefusalBecause(Happening::parameterError, WhyRefused(printDriver, int(printer)));
        printDriver.Set(printer);
    }
    for (int i = 0; call.Given(i); ++i) {
        const int word = call.Value(i);
        if (word == printColour || word == printGrey)
            printPalette.Set(word == printGrey ? ePalette::grey : ePalette::colour);
        if (word == printFactorsOn || word == printFactorsOff)
            printFactors.Set(word == printFactorsOn ? eState::on : eState::off);
    }
    ResolveChanges(false);
    SendPrintRequest(eWaitForFile::yes);
    return Happening::success;
}

Happening ScreenImage(RemoteCall& call) {
    tImageChoice choice{.format = eImageFormat::bitmap24, .onWhite = printInvertGrat == eState::on};
    bool hasFormat = false, hasPalette = false;
    for (int i = 0; call.Given(i); ++i) {
        const int word = call.Value(i);
        if (word >= printPrinter0) return Happening::parameterError;
        if (std::exchange(word >= printColour ? hasPalette : hasFormat, true)) return Happening::settingsConflict;
        if (word == printGrey) choice.palette = ePalette::grey;
        if (word == printBitmap8) choice.format = eImageFormat::bitmap8;
        if (word == printPng) choice.format = eImageFormat::png;
    }
    return AnswerBlock(call, GetScreenImage(choice));
}

}  // namespace orvista
