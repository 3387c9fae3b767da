#include "controls/engine.h"
#include "remote/commands/command_tables.h"
#include "remote/commands/shared_handlers.h"
#include "remote/engine/happening_reports.h"
#include "runtime/file_system.h"
#include "runtime/path_names.h"
#include "runtime/platform_profile.h"
#include "runtime/text_utilities.h"
#include "settings/system/system_controls.h"
#include "settings/wfmmem/reference_routines.h"
#include "settings/wfmmem/wfmmem_controls.h"
#include "storage/arbitrary_format.h"
#include "storage/file_format.h"
#include "storage/requests/file_browser.h"
#include "storage/requests/save_and_recall.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rows;
using enum Happening;

// Without a name it is the file that the panel's list has selected; without a folder it is looked for.
Happening findFile(std::string_view name, const tFileFormat& format, std::string& path) {
    ResolveCtrlSys();
    if (name.empty()) {
        const tFileBrowser& files = GetFileBrowser();
        path = files.SelectedPath();
        return files.list.getEntry(files.selectFile).IsFile() ? success : fileNotFound;
    }
    const tPathParts parts = splitPath(name);
    const bool isOther = !parts.extension.empty() && StrCaseCmp(parts.extension, format.extension) != 0;
    if (parts.base.empty() || isOther) return fileNameError;
    const std::string file = std::string(parts.base) + "." + std::string(format.extension);
    path = parts.folder.empty() ? FindFile(format.id, file) : joinPath(parts.folder, file);
    return success;
}

// What went wrong while it was read is in the error queue already.
Happening recallAs(eRecallType type, RemoteCall& call) {
    const tFileFormat& format = FormatOf(type);
    if (!format.recall) return hardwareMissing;
    std::string path;
    if (call.kind(0) == eParamClass::number) {
        if (call.number(0) < 0 || call.number(0) >= format.slots) return RefuseSlot(format);
        path = format.slotPath(static_cast<unsigned>(call.number(0)));
        if (getFileSize(path) == 0) return noData;
    } else if (const Happening result = findFile(call.text(0), format, path); result != success) {
        return result;
    }
    recallFile(type, path);
    return success;
}

Happening recall(RemoteCall& call) {
    return recallAs(eRecallType{call.suffix(0)}, call);
}

Happening recallReference(RemoteCall& call) {
    ResolveCtrlSys();
    if (!wfmMemLoadFileMemSel.Allows(eWfmMemSel(call.suffix(0)))) return hardwareMissing;
    if (!selectRecallType.Allows(eRecallType::reference)) return RefusalBecause(illegalOperation, whyNoReferences);
    wfmMemLoadFileMemSel.Set(eWfmMemSel(call.suffix(0)));
    return recallAs(eRecallType::reference, call);
}

// A table's column may be named, too: "file.csv",3.
Happening recallArb(RemoteCall& call) {
    if (call.given(1) && call.number(1) < 1) return parameterError;
    constexpr int usual = -1;
    SetArbColumn(call.given(1) ? static_cast<int>(call.number(1)) : usual);
    return recall(call);
}

constexpr CommandForm recalls(eRecallType type) {
    return set(recall, (String | Integer).optional()).selects(int(type));
}

constexpr CommandRow recallRows[] = {
    {":RECall|RECA:ARBitrary[:STARt]",
     set(recallArb, (String | Integer).optional(), Integer.optional()).selects(int(eRecallType::arbitrary)).when([] {
         return PlatformProfile().waveGenerator;
     }),
     none, "Brings a saved waveform into the generator: file or number, and which of the file's signals."},
    {":RECall|RECA:FILename", set(setFileName, String), get(fileName), "The name of the next file that is recalled."},
    {":RECall|RECA:MASK[:STARt]", recalls(eRecallType::mask), none,
     "Recalls a mask with its settings, and starts the test."},
    {":RECall|RECA:PWD", set(setFolder, String), get(folder), "The folder of the files that are named without one."},
    {":RECall|RECA[:SETup]", none, queryList(":REC:FIL?;")},
    {":RECall|RECA[:SETup][:STARt]", recalls(eRecallType::setup), none,
     "Recalls a setup file, or the one with this number."},
    {":RECall|RECA:WMEMory<n>[:STARt]", set(recallReference, (String | Integer).optional()), none,
     "Brings a saved waveform into a reference memory."},
};

}  // namespace

constinit const cCommandTree::Table recallCommands = recallRows;

}  // namespace orvista
