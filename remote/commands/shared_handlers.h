#pragma once

#include <string_view>

#include "controls/enumerations/run_mode.h"
#include "controls/signal_sources.h"
#include "remote/engine/remote_call.h"
#include "settings/marker/marker_choices.h"

// Handlers that stand in the tables of several root keywords.

namespace orvista {

class cStatusModule;
struct tFileFormat;

// "*IDN?", and the oldest error of the connection.
Happening Identify(RemoteCall& call);
Happening NextError(RemoteCall& call);

// The default setup, a new start of the instrument, and its software from a package.
Happening ResetSettings(RemoteCall& call);
Happening Reboot(RemoteCall& call);
Happening RestoreSetup(RemoteCall& call);
Happening InstallPackage(RemoteCall& call);

// The connection's registers, with all triggers and armings until now.
cStatusModule& StatusNow(RemoteCall& call);

// The row selects: 0 runs, 1 stops, 2 acquires once.
Happening RunControl(RemoteCall& call);
void RunAs(eRunMode mode);

// The screen as a block, in the format and colours that the query's printWords ask for.
Happening ScreenImage(RemoteCall& call);
// Prints it, in the way that the command's printWords ask for.
Happening PrintScreen(RemoteCall& call);

// How often the trigger's condition is met, whatever is acquired.
Happening TriggerFrequency(RemoteCall& call);

Happening SetHoldoff(RemoteCall& call);
// The holdoff keeps its time.
Happening SetVideoStandard(const tScpiParam& standard);

// In the status line, until there is another text. An empty one takes it away.
void ShowStatusText(std::string_view text);

// A word is the mode; a time lets traces fade.
Happening SetPersistence(RemoteCall& call);

// By name, or to one of the instrument's own files.
Happening SaveMask(RemoteCall& call);

// For a number of one of the instrument's own files of a format that it hasn't.
Happening RefuseSlot(const tFileFormat& format);

// The name and the folder of the next file that is saved or recalled.
Happening SetFileName(RemoteCall& call);
Happening FileName(RemoteCall& call);
Happening SetFolder(RemoteCall& call);
Happening Folder(RemoteCall& call);

// Averaging on or off.
Happening SetAveraging(RemoteCall& call);
Happening IsAveraging(RemoteCall& call);

// "Settings conflict" when there can't be such cursors now.
Happening SetCursorMode(eMarkerMode mode);

// Where the cursors are, and how far apart. The row selects the cursor.
enum eMarkerPosition : std::int16_t { markerX1, markerX2, markerY1, markerY2 };
Happening SetMarkerPosition(RemoteCall& call);
Happening MarkerPosition(RemoteCall& call);
Happening MarkerXDelta(RemoteCall& call);
Happening MarkerYDelta(RemoteCall& call);

// The label of any source. One that follows from a serial bus ("SCL") stays: "Settings conflict".
Happening TakeSourceLabel(eChanId source, std::string_view label);
Happening SourceLabel(RemoteCall& call, eChanId source);

}  // namespace orvista
