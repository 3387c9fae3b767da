// Cursors.
#pragma once

#include "controls/controls.h"
#include "controls/signal_sources.h"
#include "settings/marker/marker_choices.h"

namespace orvista::ctrl {

extern cEnumCtrl<eMarkerMode> markerMode;
extern cEnumCtrl<eChanId> marker1Src;
extern cEnumCtrl<eChanId> marker2Src;
extern cEnumCtrl<eState> marker1XOn;
extern cEnumCtrl<eState> marker2XOn;
extern cF64Ctrl marker1X;
extern cF64Ctrl marker2X;
extern cEnumCtrl<eState> marker1YOn;
extern cEnumCtrl<eState> marker2YOn;
extern cF64Ctrl marker1Y;
extern cF64Ctrl marker2Y;
extern cF64Ctrl deltaY;
extern cF64Ctrl deltaX;
extern cF64Ctrl markerFreq;
extern cMntCtrl installMarkerMeas;
extern cF64Ctrl markerDualX;
extern cF64Ctrl markerDualY;
extern cEnumCtrl<eChanId> marker1DigSrc;
extern cEnumCtrl<eMarkerSelect> markerSelect;
extern cEnumCtrl<eMarkerXUnits> markerXUnits;
extern cEnumCtrl<eMarkerYUnits> markerYUnits;
extern cF64Ctrl marker1XAlt;
extern cF64Ctrl marker2XAlt;
extern cF64Ctrl markerDeltaXAlt;
extern cF64Ctrl marker1YAlt;
extern cF64Ctrl marker2YAlt;
extern cF64Ctrl markerDeltaYAlt;
extern cMntCtrl markerXRatioCfg;
extern cMntCtrl markerYRatioCfg;
extern cF64Ctrl markerXRatioStart;
extern cF64Ctrl markerXRatioEnd;
extern cF64Ctrl markerYRatioStart;
extern cF64Ctrl markerYRatioEnd;
extern cMntCtrl markerDfltLocation;

// What a cursor's position or a difference is read from: itself, or its twin in the unit that was chosen.
const cF64Ctrl& InChosenUnit(const cF64Ctrl& reading);

// The levels of this trace have become others, by a probe's factor, an inversion or a gain: cursors stay on it.
void KeepCursorsOn(eChanId trace, double factor, double shift = 0);

}  // namespace orvista::ctrl
