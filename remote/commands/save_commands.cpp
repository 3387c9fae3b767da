#include <algorithm>
#include <optional>

#include "controls/engine.h"
#include "remote/commands/command_tables.h"
#include "remote/commands/shared_handlers.h"
#include "runtime/file_system.h"
#include "runtime/path_names.h"
#include "runtime/text_utilities.h"
#include "settings/system/system_controls.h"
#include "settings/ui/ui_controls.h"
#include "settings/wfmmem/wfmmem_controls.h"
#include "storage/requests/save_and_recall.h"
#include "storage/requests/save_formats.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rows;
using enum Happening;

using tFormats = cSet<eSaveFormatId>;

constexpr int noFormat = -1;
constexpr Word imageWords[] = {{"PNG", int(eSaveFormatId::png)},      {"BMP24bit", int(eSaveFormatId::bitmap24)},
                               {"BMP", int(eSaveFormatId::bitmap24)}, {"BMP8bit", int(eSaveFormatId::bitmap8)},
                               {"TIFF", int(eSaveFormatId::tif)},     {"NONE", noFormat}};
constexpr Word waveformWords[] = {{"CSV", int(eSaveFormatId::csv)},
                                  {"ASCiixy", int(eSaveFormatId::asciiXy)},
                                  {"BINary", int(eSaveFormatId::binary)},
                                  {"NONE", noFormat}};

// --- Formats

Happening setFormat(RemoteCall& call) {
    if (call.value(0) == noFormat) return success;
    const eSaveFormatId format{call.value(0)};
    if (!saveFormat.Allows(format)) return parameterError;
    saveFormat.Set(format);
    return success;
}
Happening answerFormat(RemoteCall& call, const tFormats& formats) {
    ResolveCtrlSys();
    call.answer(formats.IsMember(saveFormat) ? int(saveFormat.Get()) : noFormat);
    return success;
}
Happening imageFormat(RemoteCall& call) {
    return answerFormat(call, kImageFormats);
}
Happening waveformFormat(RemoteCall& call) {
    return answerFormat(call, kWaveformFormats);
}

// A name's extension chooses the format, unless the one that is set has the same.
Happening chooseFormat(std::string_view name, const tFormats& formats) {
    ResolveCtrlSys();
    const std::string_view extension = splitPath(name).extension;
    const bool isSet = formats.IsMember(saveFormat);
    if (extension.empty()) return isSet ? success : settingsConflict;
    const auto hasExtension = [&](eSaveFormatId format) {
        return saveFormat.Allows(format) && StrCaseCmp(saveFormatExtension(format), extension) == 0;
    };
    if (isSet && hasExtension(saveFormat)) return success;
    // The richer one of two bitmaps comes last.
    std::optional<eSaveFormatId> chosen;
    for (const eSaveFormatId format : formats)
        if (hasExtension(format) && (!chosen || kImageFormats.IsMember(format))) chosen = format;
    if (!chosen) return fileNameError;
    saveFormat.Set(*chosen);
    ResolveCtrlSys();
    return success;
}

// --- Saving

// What went wrong while it was written is in the error queue already.
Happening saveTo(const std::string& path) {
    return SaveFile(path, eWaitForFile::yes) == eJobResult::busy ? settingsConflict : success;
}

Happening saveAs(std::string_view name) {
    const tSavePath target = buildSavePath(name);
    if (target.problem == eMessage::none) return saveTo(target.path);
    return target.problem == eMessage::noStorageDevice   ? missingMedia
           : target.problem == eMessage::invalidFileName ? fileNameError
                                                         : settingsConflict;
}

Happening saveImage(RemoteCall& call) {
    const Happening result = chooseFormat(call.text(0), kImageFormats);
    return result == success ? saveAs(call.text(0)) : result;
}
Happening saveWaveform(RemoteCall& call) {
    const Happening result = chooseFormat(call.text(0), kWaveformFormats);
    return result == success ? saveAs(call.text(0)) : result;
}
Happening saveSetup(RemoteCall& call) {
    saveFormat.Set(eSaveFormatId::setup);
    ResolveCtrlSys();
    if (call.kind(0) != eParamClass::number) return saveAs(call.text(0));
    const double slot = call.number(0);
    return slot < 0 || slot >= setupSlots ? dataOutOfRange : saveTo(makeSetupPath(static_cast<unsigned>(slot)));
}

constexpr CommandRow saveRows[] = {
    {":SAVe:ARBitrary[:STARt]", later, none},
    {":SAVe:FILename", set(setFileName, String), get(fileName)},
    {":SAVe:IMAGe:AREA", control(saveArea)},
    {":SAVe:IMAGe:FACTors", control(saveFactors)},
    {":SAVe:IMAGe:FILEFormat|FORMat", set(setFormat, words(imageWords)), get(imageFormat, words(imageWords))},
    {":SAVe:IMAGe:IGColors|INKSaver", control(saveInvertGrat)},
    {":SAVe:IMAGe:PALette", control(savePalette)},
    {":SAVe:IMAGe[:STARt]", set(saveImage, String.optional()), none},
    {":SAVe:LISTer[:STARt]", later, none},
    {":SAVe:MASK[:STARt]", later, none},
    {":SAVe:MULTi[:STARt]", later, none},
    {":SAVe:POWer[:STARt]", later, none},
    {":SAVe:PWD", set(setFolder, String), get(folder)},
    {":SAVe[:SETup]", none,
     queryList(":SAVE:FIL?;:SAVE:IMAG:AREA?;FACT?;FORM?;INKS?;PAL?;:SAVE:PWD?;:SAVE:WAV:FORM?;LENG?;SEGM?;")},
    {":SAVe[:SETup][:STARt]", set(saveSetup, (String | Integer).optional()), none},
    {":SAVe:WAVeform:FILEFormat|FORMat", set(setFormat, words(waveformWords)),
     get(waveformFormat, words(waveformWords))},
    {":SAVe:WAVeform:LENGth", control(dataLength)},
    {":SAVe:WAVeform:LENGth:MAX", control(dataLengthMax)},
    {":SAVe:WAVeform:SEGMented", control(saveSegmentMode)},
    {":SAVe:WAVeform[:STARt]", set(saveWaveform, String.optional()), none},
    {":SAVe:WMEMory:SOURce", control(wfmMemFileSaveSrc)},
    {":SAVe:WMEMory[:STARt]", later, none},
};

}  // namespace

constinit const cCommandTree::Table saveCommands = saveRows;

Happening setFileName(RemoteCall& call) {
    const std::string name(call.text(0));
    if (name.empty() || name.find_first_of("\\/.") != name.npos) return fileNameError;
    newFile.Set(name);
    return success;
}
Happening fileName(RemoteCall& call) {
    ResolveCtrlSys();
    call.answerQuoted(newFile.Get());
    return success;
}

Happening setFolder(RemoteCall& call) {
    const tPathParts parts = splitPath(call.text(0));
    if (parts.folder.empty() || !parts.name.empty()) return fileNameError;
    if (!directoryExists(parts.folder)) return fileNotFound;
    saveRecallPath.Set(std::string(parts.folder));
    return success;
}
Happening folder(RemoteCall& call) {
    ResolveCtrlSys();
    call.answerQuoted(saveRecallPath.Get());
    return success;
}

}  // namespace orvista
