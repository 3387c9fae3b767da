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
Happening identify(RemoteCall& call);
Happening nextError(RemoteCall& call);

// The default setup, a new start of the instrument, and its software from a package.
Happening resetSettings(RemoteCall& call);
Happening reboot(RemoteCall& call);
Happening restoreSetup(RemoteCall& call);
Happening installPackage(RemoteCall& call);

// The connection's registers, with all triggers and armings until now.
cStatusModule& StatusNow(RemoteCall& call);

// The row selects: 0 runs, 1 stops, 2 acquires once.
Happening runControl(RemoteCall& call);
void RunAs(eRunMode mode);

// The screen as a block, in the format and colours that the query's printWords ask for.
Happening screenImage(RemoteCall& call);
// Prints it, in the way that the command's printWords ask for.
Happening printScreen(RemoteCall& call);

// How often the trigger's condition is met, whatever is acquired.
Happening triggerFrequency(RemoteCall& call);

Happening setHoldoff(RemoteCall& call);
// The holdoff keeps its time.
Happening SetVideoStandard(const tScpiParam& standard);

// In the status line, until there is another text. An empty one takes it away.
void ShowStatusText(std::string_view text);

// A word is the mode; a time lets traces fade.
Happening setPersistence(RemoteCall& call);

// By name, or to one of the instrument's own files.
Happening saveMask(RemoteCall& call);

// For a number of one of the instrument's own files of a format that it hasn't.
Happening RefuseSlot(const tFileFormat& format);

// The name and the folder of the next file that is saved or recalled.
Happening setFileName(RemoteCall& call);
Happening fileName(RemoteCall& call);
Happening setFolder(RemoteCall& call);
Happening folder(RemoteCall& call);

// Averaging on or off.
Happening setAveraging(RemoteCall& call);
Happening isAveraging(RemoteCall& call);

// "Settings conflict" when there can't be such cursors now.
Happening SetCursorMode(eMarkerMode mode);

// Where the cursors are, and how far apart. The row selects the cursor.
enum eMarkerPosition : std::int16_t { markerX1, markerX2, markerY1, markerY2 };
Happening setMarkerPosition(RemoteCall& call);
Happening markerPosition(RemoteCall& call);
Happening markerXDelta(RemoteCall& call);
Happening markerYDelta(RemoteCall& call);

// The label of any source. One that follows from a serial bus ("SCL") stays: "Settings conflict".
Happening takeSourceLabel(eChanId source, std::string_view label);
Happening sourceLabel(RemoteCall& call, eChanId source);

}  // namespace orvista
