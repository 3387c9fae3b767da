#pragma once

// Kinds of files that are saved and recalled: a row for each, beside the code that writes it.
//
//     const cFileFormat format({.id = eSaveFormatId::binary, .kind = eFileKind::waveforms, .extension = "bin",
//                               .createWriter = MakeWriter<cPrintDvrBin>});
//
// What can be chosen, which softkeys the save menus have, which files the panel lists and what remote commands take
// follows from the rows. What people and programs call a format stands in controls/enumerations/save_format.h.

#include <optional>

#include "controls/value_set.h"
#include "storage/print_driver.h"

namespace orvista {

// What a file holds, and so which of the save settings it takes.
enum class eFileKind {
    whole,      // one thing, always complete: no settings
    image,      // the screen: colours, area
    waveforms,  // samples: length, segments
    list,       // a table of its own
};

struct tFileFormat {
    eSaveFormatId id{};
    eFileKind kind = eFileKind::whole;
    std::string_view extension{};  // without a dot; empty: it can't be saved as a file

    // How it is saved: by the spooler while the instrument goes on, or at once. Neither: no longer, or not here.
    tWriterFactory createWriter = nullptr;
    bool (*save)(const std::string& path) = nullptr;  // false with the thread's last file error
    bool (*await)() = nullptr;                        // first, for programs: until it is what they would be answered
    bool onPanel = true;                              // false: only the web side offers it
    bool (*isAvailable)() = nullptr;                  // its settings stand in the dependencies of `saveFormat`
    std::string_view whyNot{};                        // it isn't available: for programs
    bool ofOneSignal = false;                         // which the user chooses
    bool isDeep = false;                              // takes all samples of a stopped record
    bool takesSegments = false;                       // all of them, where these are wanted
    bool hasFilePerSignal = false;                    // with the signal's name behind the file's

    // How it is recalled.
    std::optional<eRecallType> recalledAs{};
    bool (*recall)(const std::string& path) = nullptr;  // false with the thread's last file error
    bool (*isRecallable)() = nullptr;                   // its settings stand in the dependencies of `selectRecallType`

    // The instrument's own files of this kind, which programs call by numbers, and their folder.
    std::string_view folder{};
    unsigned slots = 0;
    std::string (*slotPath)(unsigned slot) = nullptr;
    // For files that belong to something; none: as any other path. False: this instrument hasn't got it.
    bool (*saveSlot)(unsigned slot) = nullptr;

    bool IsSaved() const { return createWriter || save; }
};

class cFileFormat {
public:
    explicit cFileFormat(const tFileFormat& row);
};

// A row without a writer when nobody has registered the format.
const tFileFormat& FormatOf(eSaveFormatId id);
const tFileFormat& FormatOf(eRecallType type);

cSet<eSaveFormatId> FormatsOfKind(eFileKind kind);
// Those of the save and recall menus; and which of them can be chosen with the settings as they are.
cSet<eSaveFormatId> SavedFormats();
cSet<eSaveFormatId> AvailableFormats();
cSet<eRecallType> RecalledTypes();
cSet<eRecallType> AvailableRecallTypes();

}  // namespace orvista
