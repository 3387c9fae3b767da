// Acquisition mode, segments, rates and points; the voltmeter.
#pragma once

#include "controls/controls.h"
#include "controls/enumerations/acq_mode.h"
#include "controls/enumerations/dvm_modes.h"
#include "controls/enumerations/ref_signal_mode.h"
#include "controls/signal_sources.h"

namespace orvista::ctrl {

extern cEnumCtrl<eAcqMode> acqMode;
// Fixed at 1 in high resolution and in all time modes but the normal one.
extern cI32Ctrl avgCount;
extern cEnumCtrl<eState> dither;
extern cMntCtrl neededChan;
extern cEnumCtrl<eState> realtime;
extern cF64Ctrl measSampleRate;
extern cI32Ctrl acqPoints;
extern cMntCtrl calcPathSkews;
extern cMntCtrl acqXConfig;
extern cMntCtrl acqYConfig;
// Percent: 100 in the normal time mode, 0 in the others.
extern cI32Ctrl acqComplete;
extern cF64Ctrl acqSampleRate;
// Keeps the rate of the last record while the acquisition is stopped, whereas acqSampleRate
// follows each new configuration.
extern cF64Ctrl dataSampleRate;
// At most the points of the main window, or those of the whole record when a stopped one can be
// viewed.
extern cI32Ctrl wavePoints;
extern cEnumCtrl<eAcqRefSignalMode> acqRefSignalMode;
extern cMntCtrl pllEvent;
extern cMntCtrl pllEventClear;
extern cI32Ctrl wantedSegments;
extern cI32Ctrl indexSegment;
extern cI32Ctrl acqSegments;
extern cF64Ctrl indexedTimeTag;
extern cF64Ctrl digitalSampleRate;
extern cI32Ctrl digitalAcqPoints;
extern cMntCtrl analyzeSegments;
bool CanAnalyzeSegments();
extern cEnumCtrl<eState> analyzeSegmentsState;
// -1 is automatic; other rates can be set only while the generator shows the demo signal for the
// update rate.
extern cI32Ctrl updateRate;
extern cEnumCtrl<eState> dvmsState;
extern cEnumCtrl<eChanId> dvmSrc;
extern cEnumCtrl<eDvmModes> dvmMode;
extern cEnumCtrl<eState> dvmsAutoRange;
extern cMntCtrl dvmReset;
extern cMntCtrl dvmConfig;
extern cMntCtrl dvmPublish;

void IniAcqGroup(Group group);

}  // namespace orvista::ctrl
