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
Happening FindFile(std::string_view name, const tFileFormat& format, std::string& path) {
    ResolveCtrlSys();
    if (name.empty()) {
        const tFileBrowser& files = GetFileBrowser();
        path = files.SelectedPath();
        return files.list.GetEntry(files.selectFile).IsFile() ? success : fileNotFound;
    }
    const tPathParts parts = SplitPath(name);
    const bool isOther = !parts.extension.empty() && StrCaseCmp(parts.extension, format.extension) != 0;
    if (parts.base.empty() || isOther) return fileNameError;
    const std::string file = std::string(parts.base) + "." + std::string(format.extension);
    path = parts.folder.empty() ? FindFile(format.id, file) : JoinPath(parts.folder, file);
    return success;
}

// What went wrong while it was read is in the error queue already.
Happening RecallAs(eRecallType type, RemoteCall& call) {
    const tFileFormat& format = FormatOf(type);
    if (!format.recall) return hardwareMissing;
    std::string path;
    if (call.Kind(0) == eParamClass::number) {
        if (call.Number(0) < 0 || call.Number(0) >= format.slots) return RefuseSlot(format);
        path = format.slotPath(static_cast<unsigned>(call.Number(0)));
        if (GetFileSize(path) == 0) return noData;
    } else if (const Happening result = FindFile(call.Text(0), format, path); result != success) {
        return result;
    }
    RecallFile(type, path);
    return success;
}

Happening Recall(RemoteCall& call) {
    return RecallAs(eRecallType{call.Suffix(0)}, call);
}

Happening RecallReference(RemoteCall& call) {
    if (!wfmMemLoadFileMemSel.Allows(eWfmMemSel(call.Suffix(0)))) return hardwareMissing;
    if (!selectRecallType.Allows(eRecallType::reference)) return RefusalBecause(illegalOperation, whyNoReferences);
    wfmMemLoadFileMemSel.Set(eWfmMemSel(call.Suffix(0)));
    return RecallAs(eRecallType::reference, call);
}

// A table's column may be named, too: "file.csv",3.
Happening RecallArb(RemoteCall& call) {
    if (call.Given(1) && call.Number(1) < 1) return parameterError;
    constexpr int usual = -1;
    SetArbColumn(call.Given(1) ? static_cast<int>(call.Number(1)) : usual);
    return Recall(call);
}

constexpr CommandForm Recalls(eRecallType type) {
    return Set(Recall, (String | Integer).Optional()).Selects(int(type));
}

constexpr CommandRow recallRows[] = {
    {":RECall|RECA:ARBitrary[:STARt]",
     Set(RecallArb, (String | Integer).Optional(), Integer.Optional()).Selects(int(eRecallType::arbitrary)).When([] {
         return PlatformProfile().waveGenerator;
     }),
     none,
     "Brings a saved waveform into the generator: file or number, and which of the file's columns. 1 is the first one, "
     "often of times; without a number the second one is taken."},
    {":RECall|RECA:FILename", Set(SetFileName, String), Get(FileName), "The name of the next file that is recalled."},
    {":RECall|RECA:MASK[:STARt]", Recalls(eRecallType::mask), none,
     "Recalls a mask with its settings, and starts the test."},
    {":RECall|RECA:PWD", Set(SetFolder, String), Get(Folder), "The folder of the files that are named without one."},
    {":RECall|RECA[:SETup]", none, QueryList(":REC:FIL?;")},
    {":RECall|RECA[:SETup][:STARt]", Recalls(eRecallType::setup), none,
     "Recalls a setup file, or the one with this number."},
    {":RECall|RECA:WMEMory<n>[:STARt]", Set(RecallReference, (String | Integer).Optional()), none,
     "Brings a saved waveform into a reference memory."},
};

}  // namespace

constinit const cCommandTree::Table recallCommands = recallRows;

}  // namespace orvista
