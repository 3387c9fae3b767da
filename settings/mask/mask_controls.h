// Mask test.
#pragma once

#include "controls/controls.h"
#include "controls/signal_sources.h"
#include "settings/mask/mask_choices.h"

namespace orvista::ctrl {

// No line of this block gives a limit or a dependency: those stand with each definition, and a
// control's unit can only be read there.
extern cMntCtrl maskTestClear;
extern cEnumCtrl<eState> maskTestState;
extern cEnumCtrl<eState> maskTestShowStats;
extern cEnumCtrl<eMaskRunUntil> maskTestRunUntil;
extern cF64Ctrl maskTestRunUntilTime;
extern cF64Ctrl maskTestRunUntilNumTests;
extern cF64Ctrl maskTestRunUntilSigma;
extern cEnumCtrl<eState> maskTestStopOnError;
extern cEnumCtrl<eState> maskTestAllowOnError;
extern cEnumCtrl<eState> maskTestPrintOnError;
extern cEnumCtrl<eState> maskTestSaveOnError;
extern cEnumCtrl<eChanId> maskTestSrc;
extern cEnumCtrl<eState> maskTestSrcLock;
extern cEnumCtrl<eState> maskTestAllChans;
extern cEnumCtrl<eState> maskTestBindY;
extern cF64Ctrl maskTestY1;
extern cF64Ctrl maskTestY2;
extern cF64Ctrl maskTestX;
extern cF64Ctrl maskTestDeltaY;
extern cF64Ctrl maskTestDeltaX;
extern cEnumCtrl<eAutoUnits> maskTestAutoUnits;
// The vertical and the horizontal value each exist twice, in divisions and in volts or seconds.
// The four are controls of their own, and none of them depends on another.
extern cF64Ctrl maskTestAutoVertDiv;
extern cF64Ctrl maskTestAutoHorzDiv;
extern cF64Ctrl maskTestAutoVertVolt;
extern cF64Ctrl maskTestAutoHorzTime;
extern cMntCtrl maskTestAutoCreate;
extern cMntCtrl maskTestAutoCreateDone;
extern cMntCtrl maskTestAutoCreateCancel;
extern cMntCtrl maskTestResetStats;
extern cMntCtrl maskTestResetStatsCnd;
extern cMntCtrl maskTestReloadMask;
extern cMntCtrl maskTestReloadMaskCnd;
extern cMntCtrl maskTestConfig;
extern cEnumCtrl<eState> maskTestMeasOnError;
// Selects the region which MaskRegionNumVertices means. The vertex controls don't go by it: each
// region has its own pair.
extern cEnumCtrl<int> MaskRegionSel;
extern cStringCtrl maskTitle;
extern cI32Ctrl MaskRegionNumVertices;
// X is in seconds and Y in volts. One count holds for both controls of a region, so they must be
// filled to the same length.
extern cF64Ctrl MaskRegion0XVertices;
extern cF64Ctrl MaskRegion0YVertices;
extern cF64Ctrl MaskRegion1XVertices;
extern cF64Ctrl MaskRegion1YVertices;
extern cF64Ctrl MaskRegion2XVertices;
extern cF64Ctrl MaskRegion2YVertices;
extern cF64Ctrl MaskRegion3XVertices;
extern cF64Ctrl MaskRegion3YVertices;
extern cF64Ctrl MaskRegion4XVertices;
extern cF64Ctrl MaskRegion4YVertices;
extern cF64Ctrl MaskRegion5XVertices;
extern cF64Ctrl MaskRegion5YVertices;
extern cF64Ctrl MaskRegion6XVertices;
extern cF64Ctrl MaskRegion6YVertices;
extern cF64Ctrl MaskRegion7XVertices;
extern cF64Ctrl MaskRegion7YVertices;
// Depends on the test's state, the counts and all the vertices, so that a change of any part of
// the mask reaches this one control.
extern cMntCtrl maskRegion;

}  // namespace orvista::ctrl
