// Signals of the screen as HDF5 files: one, which can become a reference waveform again, or all that are shown.

#include "controls/engine.h"
#include "runtime/hooks/hooks.h"
#include "runtime/path_names.h"
#include "runtime/platform_profile.h"
#include "runtime/services.h"
#include "settings/channel/sources.h"
#include "settings/wfmmem/reference_routines.h"
#include "settings/wfmmem/wfmmem_controls.h"
#include "storage/file_error_messages.h"
#include "storage/file_format.h"
#include "storage/saved_waveforms.h"
#include "storage/waveform_program.h"

namespace orvista {
namespace {

// Writes either the one signal that the user has chosen or the shown ones, as mOfAll says, which
// the format's row fixes through MakeWriter. Prepare gathers copies in mWaveforms, and Write makes
// the file from these alone.
class cPrintDvrHdf5 : public cWaveformDvr {
public:
    cPrintDvrHdf5(const tPrintRequest& request, bool ofAll) : cWaveformDvr(request), mOfAll(ofAll) {}

    bool Await() override {
        // With all signals wanted, or none chosen, the wait gets an empty set instead of a source.
        const bool ofOne = !mOfAll && !ctrl::wfmMemFileSaveSrc.IsEmpty();
        return AwaitWaveforms(mRequest, ofOne ? cSourceSet{ctrl::wfmMemFileSaveSrc} : cSourceSet());
    }

    bool Prepare() override {
        // The waveforms of each segment go one after another into the same list, so one file holds
        // them together.
        const bool isDone = ForEachSegment(mRequest, [this](int, double) {
            std::vector<eChanId> sources;
            if (mOfAll)
                sources = GetShownWaveforms(true);
            else if (!ctrl::wfmMemFileSaveSrc.IsEmpty())
                sources = {ctrl::wfmMemFileSaveSrc};
            // A source that has no stored waveform is left out without an error; only an empty
            // list at the end is one.
            for (const eChanId source : sources)
                if (auto waveform = StoredWaveformOf(source)) mWaveforms.push_back(std::move(*waveform));
            return true;
        });
        // An unfinished walk keeps the error that it may have left; noData is only for one that
        // ended and found nothing.
        if (isDone && mWaveforms.empty()) SetLastFileError(eFileError::noData);
        return isDone && !mWaveforms.empty();
    }

    bool Write(cPrintIo& port) override {
        // The content is made before the port is opened, so a failure to make it opens nothing.
        const std::optional<std::string> content = MakeHdf5(mWaveforms);
        return content && port.Open() && port.Write(*content);
    }

private:
    const bool mOfAll;
    std::vector<tStoredWaveform> mWaveforms;
};

// --- The memories' own files

std::string FileOf(int memory) {
    // Memories count from 0 here but from 1 in the file names: memory 0 has the path of number 1.
    return MakeWfmMemPath(static_cast<unsigned>(memory) + 1);
}

bool SaveReference(int memory, const tReferenceRecord& record, double scale, double offset) {
    // Cleared first, so that an error found below belongs to this save and not to an earlier
    // operation; if there is none, writeFailed gives the reason.
    SetLastFileError(eFileError::none);
    const auto content = MakeHdf5({StoredReference(eChanId::r1 + memory, record, {scale, offset})});
    if (content && ReplaceWholeFile(FileOf(memory), *content)) return true;
    if (LastFileError() == eFileError::none) SetLastFileError(eFileError::writeFailed);
    return false;
}

// The memory keeps its present record unless the file was read and could be turned into a record.
bool LoadReference(int memory) {
    const std::optional<tStoredWaveform> waveform = ReadHdf5(FileOf(memory));
    std::optional<tReferenceRecord> record = waveform ? RecordOf(*waveform) : std::nullopt;
    if (!record) return false;
    SetReferenceRecord(eChanId::r1 + memory, std::move(*record));
    return true;
}

// Sets both hooks when the panel starts. The save hook tells the user of a failure itself, while
// RecallReference uses SaveReference directly and leaves the telling to its own caller.
const cServiceEntry service({
    .place = eService::panel,
    .name = "reference waveforms",
    .start =
        [](std::string&) {
            hooks::saveReference = [](int memory, const tReferenceRecord& record, double scale, double offset) {
                const bool isSaved = SaveReference(memory, record, scale, offset);
                if (!isSaved) ReportFileError();
                return isSaved;
            };
            hooks::loadReference = LoadReference;
            return true;
        },
});

// What somebody has called the signal; nothing where it has the name that it had from the first.
std::string GivenLabel(const tStoredWaveform& waveform) {
    std::string label = waveform.head.label;
    // Control characters and those beyond ASCII go before the comparison, so they can't make a
    // default name look like a given one.
    std::erase_if(label, [](char c) { return c < ' ' || c > '~'; });
    // The default name of any source counts, not just of the one that was saved, since the file
    // may come from another channel.
    for (const eChanId source : kAnalogSources | kFunctions | kReferences)
        if (label == ctrl::GetDefaultLabel(source)) return {};
    return label.substr(0, static_cast<std::size_t>(ctrl::wfmMemLabel[0].Length()));
}

// Nothing changes before the whole file has turned out good.
bool RecallReference(const std::string& path) {
    const std::optional<tStoredWaveform> waveform = ReadHdf5(path);
    std::optional<tReferenceRecord> record = waveform ? RecordOf(*waveform) : std::nullopt;
    if (!record) {
        // When the reading has left no reason of its own, the file counts as damaged.
        if (LastFileError() == eFileError::none) SetLastFileError(eFileError::badFile);
        return false;
    }
    const int memory = int(ctrl::wfmMemLoadFileMemSel.Get());
    // TakeReference gets SaveReference to keep the memory's own file in step; if it fails, label
    // and selection stay as they were.
    if (!ctrl::TakeReference(memory, std::move(*record), {waveform->head.yScale, waveform->head.yOffset},
                             SaveReference))
        return false;
    ctrl::SetSourceLabel(eChanId::r1 + memory, GivenLabel(*waveform));
    ctrl::wfmMemSel.Set(ctrl::wfmMemLoadFileMemSel);
    return true;
}

// A memory's own file goes with the memory.
bool SaveToMemory(unsigned slot) {
    const eChanId source = ctrl::wfmMemFileSaveSrc;
    // False is kept for a memory that can't be selected here. Other failures are told to the user
    // below and still return true.
    if (!ctrl::wfmMemSel.Allows(eWfmMemSel(slot))) return false;
    const bool isThere = !ctrl::wfmMemFileSaveSrc.IsEmpty() && AwaitWaveforms({}, {source});
    tReferenceRecord record = isThere ? CopyRecord(source) : tReferenceRecord();
    // Covers three cases at once: no source is chosen, the wait failed, or the source has no
    // samples.
    if (!record.HasSamples()) {
        SetLastFileError(eFileError::noData);
        ReportFileError();
    } else if (ctrl::TakeReference(static_cast<int>(slot), std::move(record), ctrl::ViewOf(source),
                                   hooks::saveReference)) {
        ctrl::wfmMemSel.Set(eWfmMemSel(slot));
    }
    return true;
}

// Both rows use the same writer class and extension, but only the first names a recall type, so
// files with several signals aren't offered for recall by their row. Slots count from 0, as the
// memories do.
const cFileFormat formats[]{
    cFileFormat({.id = eSaveFormatId::reference,
                 .extension = "h5",
                 .createWriter = MakeWriter<cPrintDvrHdf5, false>,
                 .isAvailable = ctrl::MayShowReferences,
                 .whyNot = ctrl::whyNoReferences,
                 .ofOneSignal = true,
                 .recalledAs = eRecallType::reference,
                 .recall = RecallReference,
                 .isRecallable = ctrl::MayShowReferences,
                 .slots = 4,
                 .slotPath = [](unsigned slot) { return FileOf(static_cast<int>(slot)); },
                 .saveSlot = SaveToMemory}),
    cFileFormat({.id = eSaveFormatId::multiChannel,
                 .extension = "h5",
                 .createWriter = MakeWriter<cPrintDvrHdf5, true>,
                 .isAvailable = ctrl::MayShowReferences,
                 .whyNot = ctrl::whyNoReferences}),
};

}  // namespace
}  // namespace orvista
