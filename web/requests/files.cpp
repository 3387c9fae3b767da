// Files that the pages save and recall, and what can be chosen for them.

#include "applications/mask_test/mask_test.h"
#include "controls/engine.h"
#include "runtime/file_system.h"
#include "settings/acquisition/acquisition_controls.h"
#include "settings/channel/sources.h"
#include "settings/system/system_controls.h"
#include "settings/timebase/timebase_controls.h"
#include "settings/wfmmem/wfmmem_controls.h"
#include "storage/file_format.h"
#include "storage/requests/save_and_recall.h"
#include "storage/saved_waveforms.h"
#include "storage/spooler.h"
#include "web/requests/screen_pictures.h"
#include "web/requests/web_link.h"

namespace orvista {
namespace {

using namespace ctrl;
using web::eRequest;
using web::eResult;

tWebAnswer Refuse(eResult why) {
    return {.result = static_cast<std::uint32_t>(why)};
}

// --- Save

struct tSaveChoice {
    eSaveFormatId format;
    eKivFormatId kiv;
    bool onWhite, isGrey, allSegments;
    int source;  // of formats with a file for each signal: its number plus 1, 0: the first
    int points;

    // Unpacks the bits of the first number: 0x02010003 means format 3, kiv 0, on white, neither
    // grey nor all segments, and source 2, which is the signal with number 1. The points are
    // limited before the cast, as a larger number would turn negative.
    explicit tSaveChoice(const tWebRequest& request)
        : format(eSaveFormatId(request.first & 0xFF)),
          kiv(eKivFormatId(request.first >> 8 & 0xFF)),
          onWhite(request.first >> 16 & 1),
          isGrey(request.first >> 17 & 1),
          allSegments(request.first >> 18 & 1),
          source(static_cast<int>(request.first >> 24)),
          points(static_cast<int>(std::min(request.second, 0x7FFFFFFFu))) {}
};

// The files of ASCII XY with the numbers that requests have for them: that of the source, and after all sources those
// of the second lines of serial buses.
std::vector<std::pair<int, std::string>> FilesOfShown() {
    std::vector<std::pair<int, std::string>> files;
    for (const eChanId source : GetShownWaveforms(true)) files.emplace_back(Number(source), NameOfSaved(source));
    // The first line of a bus goes under the number of its serial source. A further line has no
    // source of its own, so bus 1 gets kSources + 1 for it.
    for (const tShownBusLine& line : GetShownBusLines())
        files.emplace_back(line.line == 0 ? Number(eChanId::ser1 + line.bus) : kSources + line.bus, line.name);
    return files;
}

std::string NamesOfShown() {
    std::string names;
    for (const auto& [number, name] : FilesOfShown()) names += (names.empty() ? "" : ",") + name;
    return names;
}

// An empty name means that nothing shown has this number. Check takes that as a source that is
// off, and Save as no particular file.
std::string NameOfFile(int wanted) {
    for (const auto& [number, name] : FilesOfShown())
        if (number == wanted) return name;
    return {};
}

// Finds the first reason against a save, and CheckSave and Save both go by it. The order matters:
// the format comes from a byte of the request and can be any number up to 255, so it must be found
// among the known values before FormatOf is asked about it.
eResult Check(const tSaveChoice& choice) {
    if (!FindEntry(Values(choice.format), int(choice.format))) return eResult::formatNotAllowed;
    const tFileFormat& format = FormatOf(choice.format);
    if (!format.IsSaved()) return eResult::formatNotAllowed;
    // Only formats that the panel offers have to be available at the moment; the others pass here.
    if (!AvailableFormats().IsMember(choice.format) && format.onPanel)
        return choice.format == eSaveFormatId::lister ? eResult::noLister : eResult::formatNotAllowed;
    if (choice.format == eSaveFormatId::mask && MaskTest().Regions().empty()) return eResult::noMask;
    if (choice.format == eSaveFormatId::kiv && !KivFormatsOfShown().IsMember(choice.kiv))
        return eResult::kivFormatNotAllowed;
    if (format.kind == eFileKind::waveforms && GetShownWaveforms(true).empty()) return eResult::noSource;
    // Source 0 stands for the first file and needs no name, so only a chosen source is looked up.
    if (format.hasFilePerSignal && choice.source > 0 && NameOfFile(choice.source - 1).empty())
        return eResult::sourceIsOff;
    return eResult::ok;
}

// Lets a page ask before it saves. Beyond the result it returns what the page needs next: for
// ASCII XY the names of the files, for a picture the number under which it has just been stored.
tWebAnswer CheckSave(const tWebRequest& request) {
    const tSaveChoice choice(request);
    if (const eResult result = Check(choice); result != eResult::ok) return Refuse(result);
    if (choice.format == eSaveFormatId::asciiXy) return {.text = NamesOfShown()};
    if (FormatOf(choice.format).kind == eFileKind::image)
        return {.value = StoreScreenPicture(choice.onWhite).value_or(0)};
    return {};
}

// Of formats that are saved at once: the file, which lies in Temp until it is on its way.
class cStoredFile : public cPrintDvr {
public:
    explicit cStoredFile(const tPrintRequest&) {}
    static inline std::string path;  // of the job that is prepared next, under the action lock

    // Takes the file into memory and deletes it, also when reading fails, so that nothing stays
    // behind in Temp. Write then needs only the port.
    bool Prepare() override {
        auto content = ReadWholeFile(path);
        DeletePath(path);
        if (content) mContent = std::move(*content);
        return content.has_value();
    }
    bool Write(cPrintIo& port) override { return port.Open() && port.Write(mContent); }

private:
    std::string mContent;
};

// Starts a print job that writes into the connection of the request. It checks everything again,
// since the screen may have changed after CheckSave, or a page may not have asked at all.
tWebAnswer Save(const tWebRequest& request) {
    const tSaveChoice choice(request);
    if (const eResult result = Check(choice); result != eResult::ok) return Refuse(result);
    const tFileFormat& format = FormatOf(choice.format);
    tPrintRequest wanted{
        .createWriter = format.createWriter,
        .isLong = format.kind != eFileKind::image,
        .palette = choice.isGrey ? ePalette::grey : ePalette::colour,
        .invertGrat = choice.onWhite,
        .allSegments = choice.allSegments && format.takesSegments && segmentedState != eSegmentedMode::off,
        .points = choice.points};
    // Such a format writes a whole file by itself. The file is made here, while the action lock is
    // held, and the job only passes it on through cStoredFile.
    if (format.save) {
        cStoredFile::path = "\\Temp\\web." + std::string(format.extension);
        if (!format.save(cStoredFile::path)) return Refuse(eResult::fatal);
        wanted.createWriter = MakeWriter<cStoredFile>;
    }
    // With source 0 this looks for number -1 and gets an empty name, by which the port takes the
    // first file.
    const std::string part = format.hasFilePerSignal ? NameOfFile(choice.source - 1) : std::string();
    const eKivFormatId before = kivFormat;
    // The job takes its format from the control, so the request's choice is put there just while
    // the job starts. It is put back before the result is looked at, so a failed start restores it
    // too.
    kivFormat.Put(choice.kiv);  // what the panel has chosen stays
    // Making the port resets the peer's marks for the file. When the job ends, EndWebFile releases
    // the thread that waits in Answer.
    const eJobResult result = StartPrintJob({.request = wanted,
                                             .port = MakeWebPort(request.peer, part),
                                             .name = "web." + std::string(format.extension),
                                             .ended = [peer = request.peer] { EndWebFile(*peer); }});
    kivFormat.Put(before);
    if (result != eJobResult::done) return Refuse(result == eJobResult::busy ? eResult::fatal : eResult::noData);
    // Makes Answer send this answer first, then let the job write, and wait for the end of the
    // file.
    return {.hasFile = true};
}

// --- Choices

std::string Option(int value, const std::string& text) {
    return "<OPTION value=\"" + std::to_string(value) + "\">" + text + "</OPTION>\n";
}

// Builds either the options of a list or a script that maps each format to its extension: format 3
// with the extension csv gives the line extMap[3] = ".csv"; in the second form. Both leave out
// formats that aren't available now.
std::string FormatOptions(bool asExtensions) {
    std::string text = asExtensions ? "var extMap = new Array();\n" : "";
    for (const tEnumEntry& entry : saveFormatValues) {
        const eSaveFormatId format{entry.value};
        if (!entry.IsValue() || !AvailableFormats().IsMember(format)) continue;
        text += asExtensions ? "extMap[" + std::to_string(entry.value) + "] = \"." +
                                   std::string(FormatOf(format).extension) + "\";\n"
                             : Option(entry.value, MenuText(entry.text));
    }
    return text;
}

// The first number selects the question. The numbers in the options of case 1 are those of
// FilesOfShown, so a save has to send them plus 1.
tWebAnswer Choices(const tWebRequest& request) {
    std::string text;
    switch (request.first) {
        case 0:
        case 3:
            return {.text = FormatOptions(request.first == 3)};
        case 1:
            for (const auto& [number, name] : FilesOfShown()) text += Option(number, name);
            return {.text = text};
        case 2:
            for (const tEnumEntry& entry : wfmMemLoadFileMemSel.Table())
                if (entry.IsValue() && wfmMemLoadFileMemSel.Accepts(entry.value))
                    text += Option(entry.value, MenuText(entry.text));
            return {.text = text};
        case 4:
            return {.value = static_cast<std::uint32_t>(saveFormat.Value())};
        case 5: {
            // Least, greatest and present length, parted by commas; the limits are cut to whole
            // numbers.
            const Limits& limits = dataLength.GetLimits();
            return {.text = std::to_string(long(limits.min)) + "," + std::to_string(long(limits.max)) + "," +
                            std::to_string(dataLength.Get())};
        }
        default:
            return {.result = 1};
    }
}

// --- Recall

// The peer has put the file into Temp.
tWebAnswer Recall(const tWebRequest& request) {
    const eRecallType type{static_cast<int>(request.first)};
    // The range is tested first, so the set is asked only about 0 to 3.
    if (request.first > 3 || !AvailableRecallTypes().IsMember(type)) return Refuse(eResult::formatNotAllowed);
    if (type == eRecallType::reference) {
        // A reference needs a memory to go to, which the second number selects. The control is set
        // and resolved before the recall, so that the file is loaded with the new choice in
        // effect.
        if (!wfmMemLoadFileMemSel.Accepts(static_cast<int>(request.second))) return Refuse(eResult::noReference);
        wfmMemLoadFileMemSel.SetValue(static_cast<int>(request.second));
        ResolveCtrlSys();
    }
    const std::string path = "\\Temp\\web." + std::string(FormatOf(type).extension);
    const bool isRecalled = RecallFile(type, path);
    // Deleted whether or not the recall worked, so the next file can take the same name.
    DeletePath(path);
    return isRecalled ? tWebAnswer{} : Refuse(eResult::fatal);
}

// Constructing these objects enters the functions into the table that Answer searches.
const cWebCommand commands[] = {
    {eRequest::checkSave, CheckSave}, {eRequest::save, Save}, {eRequest::choices, Choices}, {eRequest::recall, Recall}};

}  // namespace
}  // namespace orvista
