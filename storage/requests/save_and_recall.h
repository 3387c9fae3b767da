#pragma once

// Saves in the format that the settings choose, and recalls files. By who holds the action lock; end with
// ResolveChanges.

#include <string>

#include "controls/enumerations/save_format.h"
#include "runtime/hooks/messages.h"
#include "settings/system/system_choices.h"
#include "storage/spooler.h"

namespace orvista {

// Where a file of the chosen format goes. What the name doesn't tell is chosen by settings: folder, name, extension.
// Where nobody has chosen a folder for such files, they go to the first storage device that takes them.
struct tSavePath {
    std::string path{};
    eMessage problem = eMessage::none;  // why there is no path
};
tSavePath BuildSavePath(std::string_view name = {});
// Whether files are there that a save to this path would replace.
bool ReplacesFiles(const std::string& path);

// What to do while a file is written: go on, as the panel does, or wait, as remote programs want it.
enum class eWaitForFile { no, yes };
eJobResult SaveFile(const std::string& path, eWaitForFile wait);
// The panel's save. False when nothing was saved; the user has been told why.
bool SendSaveRequest();

// Pictures that the instrument takes by itself: in the last picture format that was chosen, whatever is saved
// otherwise, and always in a new file.
void NotePictureFormat();  // it was chosen
bool CanSavePicture();
bool SavePicture();
// What the instrument logs: in the format of now if that is of waveforms, else as pictures.
eSaveFormatId FormatOfLog();
bool SaveNewFile(eSaveFormatId format);

// Where a file lies that is named without its folder: as it would be saved, in the chosen one, or else on a storage
// device.
std::string FindFile(eSaveFormatId format, const std::string& name);
// False: not loaded; the user, or the program whose command it was, has been told why.
bool RecallFile(eRecallType type, const std::string& path);

// The name with its number, or with the one behind the highest that files of the folder have.
std::string NextAutoIncrementName(const std::string& folder, const std::string& name);

}  // namespace orvista
