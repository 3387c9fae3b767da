// Self tests; setups, files, printing, clock and the remote log.
#pragma once

#include "controls/controls.h"
#include "controls/enumerations/display_area.h"
#include "controls/enumerations/palette.h"
#include "controls/enumerations/save_format.h"
#include "settings/system/system_choices.h"

namespace orvista::ctrl {

extern cMntCtrl userSelftest;
// Setting this only posts the test, which runs later, whereas userSelftest runs its test within
// the change itself.
extern cMntCtrl userFpSelftest;

extern cMntCtrl deviceChange;
extern cMntCtrl defaultSetup;
// Without effect unless the default setup was the last action that offered an undo.
extern cMntCtrl undoDefaultSetup;
// Withdraws an undo that is on offer and offers none of its own.
extern cMntCtrl factoryDefault;
// Asks for a restart only if the erasure succeeds.
extern cMntCtrl secureErase;
extern cMntCtrl AbortSigPath;
extern cEnumCtrl<eRecallType> selectRecallType;
extern cEnumCtrl<eState> printInvertGrat;
extern cUi32Ctrl saveRecallFileType;
extern cMntCtrl saveRecallReadDir;
extern cMntCtrl fileExplorerReadDir;
extern cI32Ctrl saveRecallSelectFile;
extern cI32Ctrl fileExplorerSelectFile;
extern cMntCtrl autoscale;
// Only one undo can be on offer at a time, so this one and undoDefaultSetup exclude each other.
extern cMntCtrl undoAutoscale;
extern cEnumCtrl<ePrintDriverId> printDriver;
extern cMntCtrl print;
extern cMntCtrl printCancel;
extern cMntCtrl spoolDone;
extern cEnumCtrl<eState> printFactors;
extern cEnumCtrl<ePalette> printPalette;
extern cEnumCtrl<eState> printFormFeed;
extern cEnumCtrl<eState> dataLengthMax;
extern cI32Ctrl dataLength;
extern cMntCtrl updateClock;
// Moves the clock by the difference between the six settings below and their last reading; without
// a difference it does nothing.
extern cMntCtrl setClockHw;
extern cI32Ctrl second;
extern cI32Ctrl minute;
extern cI32Ctrl hour;
// Its range follows year and month, and that of month follows year. A whole date is best set from
// the year down: 31 is out of range while month is still february.
extern cI32Ctrl day;
extern cEnumCtrl<Month> month;
extern cI32Ctrl year;
extern cStringCtrl saveRecallPath;
extern cStringCtrl fileExplorerPath;
extern cUi32Ctrl fileExplorerFileType;
extern cEnumCtrl<eSaveFormatId> saveFormat;
extern cEnumCtrl<eState> autoIncrement;
extern cEnumCtrl<ePalette> savePalette;
extern cEnumCtrl<eState> saveFactors;
extern cEnumCtrl<eState> saveInvertGrat;
extern cEnumCtrl<eDisplayArea> saveArea;
extern cEnumCtrl<eDisplayArea> printArea;
extern cEnumCtrl<eKivFormatId> kivFormat;
extern cEnumCtrl<eState> printLandscape;
extern cEnumCtrl<eSaveSegment> saveSegmentMode;
// Follows the mask test, deep analysis and power settings; it isn't there to be chosen.
extern cEnumCtrl<eState> analyzeLed;
extern cMntCtrl saveRecallActiveDir;
extern cStringCtrl networkPrintDomain;
extern cStringCtrl networkPrintUsername;
extern cStringCtrl networkPrintPwd;
extern cMntCtrl networkPrintClearPwd;
extern cEnumCtrl<eState> networkPrintPwdApplied;
extern cStringCtrl networkPrintMaskedPwd;
extern cMntCtrl networkPrintPartialPwdMask;
extern cMntCtrl networkPrintFullPwdMask;
// Its values are plain int, without an enumeration of their own.
extern cEnumCtrl<int> networkPrintAddrIndex;
extern cStringCtrl networkPrintAddress;
extern cMntCtrl networkPrintConfig;
extern cMntCtrl networkPrintConfigComp;
extern cEnumCtrl<eNetPrintStatus> networkPrintStatus;
// Falls back to replace with a change of menu, unless it was set along with it.
extern cEnumCtrl<eKbEditMode> keyboardEditMode;
extern cEnumCtrl<eState> remoteLogState;
// Has a value for both destinations together but none for neither.
extern cEnumCtrl<eRemLogDest> remoteLogDest;
extern cEnumCtrl<eRemLogWriteMode> remoteLogWriteMode;
extern cMntCtrl remoteLogPublish;
extern cEnumCtrl<eState> remoteLogScreenDisp;
extern cEnumCtrl<eState> remoteLogTransparent;
extern cUi32Ctrl remoteLogFileType;
extern cStringCtrl remoteLogFilePath;
extern cStringCtrl remoteLogFileName;
extern cMntCtrl remoteLogReadDir;
extern cI32Ctrl remoteLogSelectFile;

}  // namespace orvista::ctrl
