/*
 * Takes the remote commands that save pictures, waveforms, setups and other files, and those that
 * choose their format, name and folder. A command for a kind of file goes through SaveKind and
 * ChooseFormat, where the name's extension can pick the format; one that means a single format
 * goes through SaveIn, which also takes a slot number. Both paths settle the shared saveFormat
 * before SaveAs is called, since SaveAs is handed nothing but a name and WhyNotThere reads that
 * setting to explain a refusal. SaveTo then writes the file and waits for it.
 */
#include <optional>

#include "controls/engine.h"
#include "remote/commands/command_tables.h"
#include "remote/commands/control_bridge.h"
#include "remote/commands/shared_handlers.h"
#include "remote/engine/happening_reports.h"
#include "remote/engine/keywords.h"
#include "remote/engine/possible_words.h"
#include "runtime/directory_list.h"
#include "runtime/file_system.h"
#include "runtime/hooks/hooks.h"
#include "runtime/path_names.h"
#include "runtime/platform_profile.h"
#include "runtime/storage_table.h"
#include "runtime/text_utilities.h"
#include "settings/system/system_controls.h"
#include "settings/ui/ui_controls.h"
#include "settings/wfmmem/wfmmem_controls.h"
#include "storage/file_format.h"
#include "storage/requests/file_browser.h"
#include "storage/requests/save_and_recall.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rows;
using enum Happening;

// Format answers this while the set format is of another kind. SetFormat takes it as a word that
// changes nothing, so an answer can be sent back as it came.
constexpr std::string_view noFormat = "NONE";

// --- Formats

// Whether a file of just this name can be of the format.
bool StandsFor(std::string_view extension, const tFileFormat& format) {
    return !format.hasFilePerSignal && StrCaseCmp(format.extension, extension) == 0;
}

// The one of the kind that an extension stands for: the richer one of two bitmaps, which comes last.
std::optional<eSaveFormatId> FormatWithExtension(std::string_view extension, eFileKind kind) {
    // The loop goes on after a hit, so a later format replaces an earlier one with the same
    // extension. Formats that aren't allowed at present are passed over: if that is the last
    // bitmap, the other one is taken.
    std::optional<eSaveFormatId> chosen;
    for (const eSaveFormatId format : FormatsOfKind(kind))
        if (saveFormat.Allows(format) && StandsFor(extension, FormatOf(format))) chosen = format;
    return chosen;
}

// The result of FindEntry is used without a test, so each allowed format of the kind needs an
// entry in saveFormat's table.
std::string WordsFor(eFileKind kind) {
    cPossibleWords words;
    for (const eSaveFormatId format : FormatsOfKind(kind))
        if (saveFormat.Allows(format)) words.Add(ShortForm(KeywordOf(*FindEntry(saveFormat.Table(), int(format)))));
    words.Add(noFormat);
    return words.Text();
}

// By its word, or as its files end.
Happening SetFormat(RemoteCall& call) {
    const eFileKind kind{call.Suffix(0)};
    if (call.Text(0) == noFormat) return success;
    std::optional<eSaveFormatId> chosen = FormatWithExtension(call.Text(0), kind);
    // A matching keyword wins over a matching extension. Whether the format is allowed isn't asked
    // here, so the word for a forbidden one replaces what the extension gave and is refused below.
    // A format with a file per signal can be chosen by its keyword alone, as StandsFor turns it
    // down.
    for (const eSaveFormatId format : FormatsOfKind(kind))
        if (MatchesKeyword(call.Text(0), KeywordOf(*FindEntry(saveFormat.Table(), int(format))))) chosen = format;
    if (!chosen || !saveFormat.Allows(*chosen)) return RefusalBecause(illegalKeyword, "It " + WordsFor(kind));
    saveFormat.Set(*chosen);
    return success;
}
Happening Format(RemoteCall& call) {
    // One setting serves all kinds: with PNG set, the query for pictures answers it, and the query
    // for waveforms answers NONE.
    if (FormatOf(saveFormat).kind == eFileKind{call.Suffix(0)}) return AnswerSetting(call, saveFormat);
    call.Answer(noFormat);
    return success;
}

std::string ExtensionsOf(eFileKind kind) {
    std::string list;
    for (const eSaveFormatId format : FormatsOfKind(kind)) {
        const std::string extension(FormatOf(format).extension);
        // Formats that share an extension give one entry: the second bitmap finds its ending in
        // the list and is skipped.
        if (!saveFormat.Allows(format) || list.find(extension) != list.npos) continue;
        list += (list.empty() ? "" : ", ") + extension;
    }
    return list;
}

// A name's extension chooses the format, unless the one that is set has the same.
Happening ChooseFormat(std::string_view name, eFileKind kind) {
    ResolveCtrlSys();
    const std::string_view extension = SplitPath(name).extension;
    const tFileFormat& set = FormatOf(saveFormat);
    // Without an extension there is nothing to choose by, so the set format must be of this kind
    // already. SaveKind relies on settingsConflict meaning just this case.
    if (extension.empty()) return set.kind == kind ? success : settingsConflict;
    // With BMP8bit set, `a.bmp` stays at 8 bits. Without this line the search below would take the
    // last bitmap format and change the setting.
    if (set.kind == kind && StandsFor(extension, set)) return success;
    const std::optional<eSaveFormatId> chosen = FormatWithExtension(extension, kind);
    if (!chosen) return RefusalBecause(fileNameError, "Its ending can be " + ExtensionsOf(kind));
    saveFormat.Set(*chosen);
    ResolveCtrlSys();
    return success;
}

// --- Saving

std::string WhyNotThere(std::string_view name) {
    // Called after BuildSavePath has refused a name, to find the reason in words. The tests go
    // from the name itself to its folder, and each later text presumes that the earlier tests
    // passed.
    const tPathParts parts = SplitPath(name);
    const std::string folder(parts.folder.empty() ? saveRecallPath.Get() : parts.folder);
    const tFileFormat& format = FormatOf(saveFormat);
    // The base name is tested behind a lone backslash, so that a fault in the folder isn't blamed
    // on the name.
    if (!IsValidPath("\\" + std::string(parts.base))) return "No file can have this name";
    if (!parts.extension.empty() && StrCaseCmp(parts.extension, format.extension) != 0)
        return "Its ending can be " + std::string(format.extension);
    if (!DirectoryExists(folder)) return "There is no folder " + folder;
    if (IsUserVolume(folder)) return "No file can have this name";
    // This also guards the last return, which calls slotPath and subtracts 1 from the number of
    // slots.
    if (format.slots == 0 || !format.slotPath || !IsSamePath(format.folder, folder))
        return "Such files can't lie in " + folder;
    // What remains is a folder with fixed names. For ten slots the first and last come from
    // slotPath(0) and slotPath(9), as in `setup_0` to `setup_9`.
    return "Names there can be " + std::string(GetBaseName(GetFileName(format.slotPath(0)))) + " to " +
           std::string(GetBaseName(GetFileName(format.slotPath(format.slots - 1))));
}

// What went wrong while it was written is in the error queue already.
Happening SaveTo(const std::string& path) {
    return SaveFile(path, eWaitForFile::yes) == eJobResult::busy ? settingsConflict : success;
}

Happening SaveAs(std::string_view name) {
    const tSavePath target = BuildSavePath(name);
    // These two problems lie in the name or its folder, so they get an explanation. A missing
    // device has its own error, and what else stops the path counts as a settings conflict.
    if (target.problem == eMessage::invalidFileName || target.problem == eMessage::notInThisFolder)
        return RefusalBecause(fileNameError, WhyNotThere(name));
    if (target.problem == eMessage::none) return SaveTo(target.path);
    return target.problem == eMessage::noStorageDevice ? missingMedia : settingsConflict;
}

// In the chosen format of a kind.
Happening SaveKind(RemoteCall& call) {
    const Happening result = ChooseFormat(call.Text(0), eFileKind{call.Suffix(0)});
    // ChooseFormat found no extension and a format of another kind. The comma discards what
    // showMessage returns, and success keeps a second error from being reported.
    if (result == settingsConflict) return hooks::showMessage({eMessage::chooseFormat}), success;  // that is the error
    return result == success ? SaveAs(call.Text(0)) : result;
}

// In the one format that the header means: by name, or to one of the instrument's own files.
Happening SaveIn(const tFileFormat& format, RemoteCall& call) {
    if (!format.IsSaved()) return hardwareMissing;
    ResolveCtrlSys();
    // Asked after the settings are resolved and before saveFormat is changed, so a refusal leaves
    // the chosen format as it was.
    if (!saveFormat.Allows(format.id)) return RefusalBecause(illegalOperation, format.whyNot);
    saveFormat.Set(format.id);
    ResolveCtrlSys();
    if (call.Kind(0) != eParamClass::number) return SaveAs(call.Text(0));
    const double slot = call.Number(0);
    // The range is tested while the slot is still a double, because converting a negative one to
    // unsigned is undefined. With ten slots 9 passes and 10 is refused; with none, each number is.
    if (slot < 0 || slot >= format.slots) return RefuseSlot(format);
    const auto number = static_cast<unsigned>(slot);
    // Slots without a function of their own are plain files and take the same way as a named one.
    if (!format.saveSlot) return SaveTo(format.slotPath(number));
    return format.saveSlot(number) ? success : dataOutOfRange;
}

Happening SaveFormatOf(RemoteCall& call) {
    return SaveIn(FormatOf(eSaveFormatId{call.Suffix(0)}), call);
}

// Selects puts the kind into the row, and the handler gets it back as Suffix(0). Both sides must
// therefore use the same enum: eFileKind here, eSaveFormatId in Saves.
constexpr CommandForm SavesKind(eFileKind kind) {
    return Set(SaveKind, String.Optional()).Selects(int(kind));
}
constexpr CommandForm Saves(eSaveFormatId format) {
    return Set(SaveFormatOf, (String | Integer).Optional()).Selects(int(format));
}
constexpr CommandForm SetsFormat(eFileKind kind) {
    return Set(SetFormat, AnyWord).Selects(int(kind));
}
constexpr CommandForm AsksFormat(eFileKind kind) {
    return Get(Format).Selects(int(kind));
}

// The word none marks the side that a header lacks. `:SAVe` thus has two rows: one saves the
// setup, the other answers the query with a list of settings.
constexpr CommandRow saveRows[] = {
    {":SAVe:ARBitrary[:STARt]", Saves(eSaveFormatId::arbitrary).When([] { return PlatformProfile().waveGenerator; }),
     none, "Saves the generator's own shape."},
    {":SAVe:FILename", Set(SetFileName, String).Sets(newFile), Get(FileName),
     "The name of the next file that is saved."},
    {":SAVe:IMAGe:AREA", Control(saveArea), "Pictures are of the whole screen."},
    {":SAVe:IMAGe:FACTors", Control(saveFactors)},
    {":SAVe:IMAGe:FILEFormat|FORMat", SetsFormat(eFileKind::image), AsksFormat(eFileKind::image),
     "BMP8bit, BMP24bit or PNG. A name that ends with .bmp or .png chooses by itself."},
    {":SAVe:IMAGe:IGColors|INKSaver", Control(saveInvertGrat)},
    {":SAVe:IMAGe:PALette", Control(savePalette), "Colours, or shades of grey."},
    {":SAVe:IMAGe[:STARt]", SavesKind(eFileKind::image), none, "Saves a picture of the screen."},
    {":SAVe:LISTer[:STARt]", Saves(eSaveFormatId::lister), none, "Saves the list of decoded packets."},
    {":SAVe:MASK[:STARt]", Saves(eSaveFormatId::mask), none, "Saves the mask with its settings."},
    {":SAVe:MULTi[:STARt]", Saves(eSaveFormatId::multiChannel), none,
     "Saves all signals that are shown into one file, which reference waveforms can recall."},
    {":SAVe:POWer[:STARt]", Saves(eSaveFormatId::powerHarmonics), none, "Saves the table of harmonics."},
    {":SAVe:PWD", Set(SetFolder, String), Get(Folder),
     "The folder of the files that are named without one. It ends with a backslash: `\\usb\\`. The instrument's own "
     "flash, `\\Corvane Flash\\`, which the panel calls User Files, takes ten setups only, `setup_0` to `setup_9`. "
     "What the folder can't hold is refused; until one is chosen, it goes to a storage device."},
    {":SAVe[:SETup]", none,
     QueryList(":SAVE:FIL?;:SAVE:IMAG:AREA?;FACT?;FORM?;INKS?;PAL?;:SAVE:PWD?;:SAVE:WAV:FORM?;LENG?;SEGM?;")},
    {":SAVe[:SETup][:STARt]", Saves(eSaveFormatId::setup), none, "Saves the setup to a file, or under a number."},
    {":SAVe:WAVeform:FILEFormat|FORMat", SetsFormat(eFileKind::waveforms), AsksFormat(eFileKind::waveforms),
     "CSV (the points of the screen), ASCiixy (a file for each source, with its name behind the file's), BINary or KIV "
     "(for programs that analyse logic). NONE: what was saved last is no waveform. CSV has one value of a signal in "
     "each row; of the pairs of Peak Detect, ASCII XY has both. In XY mode "
     "the times of CSV begin at 0."},
    {":SAVe:WAVeform:LENGth", Control(dataLength), "How many points are saved."},
    {":SAVe:WAVeform:LENGth:MAX", Control(dataLengthMax)},
    {":SAVe:WAVeform:SEGMented", Control(saveSegmentMode),
     "With segments: saves the one that is shown, or all. KIV files have one."},
    {":SAVe:WAVeform[:STARt]", SavesKind(eFileKind::waveforms), none,
     "Saves what is shown. The name's ending chooses the format: .csv, .bin or .kiv. A name without one needs a format "
     "that was chosen before, and no file of another kind since. While the instrument runs, it is the next record, or "
     "the last one where no trigger comes. Without a record of the last order there is no file, but the error +109, as "
     "for `:WAVeform:DATA?`."},
    {":SAVe:WMEMory:SOURce", Control(wfmMemFileSaveSrc), "What `:SAVe:WMEMory` saves."},
    {":SAVe:WMEMory[:STARt]", Saves(eSaveFormatId::reference), none,
     "Saves the signal that `:SAVe:WMEMory:SOURce` names, for a reference memory; not in XY and Roll, also when these "
     "are stopped."},
};

}  // namespace

// constinit demands a value that is known at compile time, so the table is ready before dynamic
// initialization starts.
constinit const cCommandTree::Table saveCommands = saveRows;

Happening RefuseSlot(const tFileFormat& format) {
    const std::string numbers = "It can be 0 to " + std::to_string(format.slots - 1) + ", or a name";
    // For ten slots the text says 0 to 9. Without slots the string built above is dropped, as its
    // upper end would make no sense.
    return RefusalBecause(dataOutOfRange, format.slots ? numbers : "It takes a name");
}

// Its format is fixed here and no suffix is read, so a row that uses it needs no Selects.
Happening SaveMask(RemoteCall& call) {
    return SaveIn(FormatOf(eSaveFormatId::mask), call);
}

Happening SetFileName(RemoteCall& call) {
    const std::string name(call.Text(0));
    // Refusing backslash, slash and dot keeps folders and extensions out of the name.
    if (name.empty() || name.find_first_of("\\/.") != name.npos) return fileNameError;
    newFile.Set(name);
    return success;
}
Happening FileName(RemoteCall& call) {
    call.AnswerQuoted(newFile.Get());
    return success;
}

Happening SetFolder(RemoteCall& call) {
    const tPathParts parts = SplitPath(call.Text(0));
    if (parts.folder.empty() || !parts.name.empty()) return fileNameError;
    if (!DirectoryExists(parts.folder)) return fileNotFound;
    const std::string folder(parts.folder);
    return ChooseFolder(folder) ? success : RefusalBecause(fileNameError, "No files can lie in " + folder);
}
Happening Folder(RemoteCall& call) {
    call.AnswerQuoted(saveRecallPath.Get());
    return success;
}

}  // namespace orvista
