// Installed measurements, thresholds and statistics.
#pragma once

#include "controls/controls.h"
#include "controls/enumerations/meas_status.h"
#include "controls/enumerations/meas_type.h"
#include "controls/enumerations/meas_window.h"
#include "controls/enumerations/slope.h"
#include "controls/enumerations/threshold_def.h"
#include "controls/signal_sources.h"
#include "settings/measurement/measurement_choices.h"

namespace orvista::ctrl {

// Slots are measured only in the quickMeasure mode. In the others they keep their definitions, but
// the analyzer gets none of them.
extern cEnumCtrl<eMeasMode> measMode;
// Where a program names no source, this one is used, and the default measurements are made for it
// too.
extern cEnumCtrl<eChanId> nextMeasSrc1;
extern cEnumCtrl<eChanId> nextMeasSrc2;
extern cEnumCtrl<eMeasType> nextMeasAlg;
// The slots' controls are reached by number through GetMeasSlotCtrls, so a control added to a slot
// has to be added there as well.
extern cEnumCtrl<eChanId> meas1Src1;
extern cEnumCtrl<eChanId> meas1Src2;
extern cEnumCtrl<eMeasType> meas1Alg;
extern cEnumCtrl<eChanId> meas2Src1;
extern cEnumCtrl<eChanId> meas2Src2;
extern cEnumCtrl<eMeasType> meas2Alg;
extern cEnumCtrl<eChanId> meas3Src1;
extern cEnumCtrl<eChanId> meas3Src2;
extern cEnumCtrl<eMeasType> meas3Alg;
// Holds kInvalidMeasurement whenever immedMeasStatus is anything but ok. Its unit changes with
// each result that is published.
extern cF64Ctrl immedMeasResult;
extern cEnumCtrl<eMeasStatus> immedMeasStatus;
extern cMntCtrl installMeas;
extern cMntCtrl clearMeas;
extern cEnumCtrl<eState> showMeas;
extern cEnumCtrl<eThresholdDef> measDefThresholdType;
extern cEnumCtrl<eSlope> nextMeasSrc1Slope;
extern cEnumCtrl<eSlope> nextMeasSrc2Slope;
extern cUi32Ctrl nextMeasSrc1Count;
extern cUi32Ctrl nextMeasSrc2Count;
extern cMntCtrl defaultQuickMeas;
// Takes whatever the next measurement's controls hold, so these must be set and resolved before
// it.
extern cMntCtrl newMeas;
extern cEnumCtrl<eChanId> measDefThresholdSrc;
extern cF64Ctrl measDefThresholdAbsoluteBot;
extern cF64Ctrl measDefThresholdAbsoluteTop;
extern cF64Ctrl measDefThresholdAbsoluteMid;
extern cF64Ctrl measDefThresholdPercentBot;
extern cF64Ctrl measDefThresholdPercentTop;
extern cF64Ctrl measDefThresholdPercentMid;
extern cMntCtrl measDefUpdateThresholds;
extern cEnumCtrl<eChanId> meas4Src1;
extern cEnumCtrl<eChanId> meas4Src2;
extern cEnumCtrl<eMeasType> meas4Alg;
extern cEnumCtrl<eSlope> meas1Src1Slope;
extern cEnumCtrl<eSlope> meas1Src2Slope;
extern cEnumCtrl<eSlope> meas2Src1Slope;
extern cEnumCtrl<eSlope> meas2Src2Slope;
extern cEnumCtrl<eSlope> meas3Src1Slope;
extern cEnumCtrl<eSlope> meas3Src2Slope;
extern cEnumCtrl<eSlope> meas4Src1Slope;
extern cEnumCtrl<eSlope> meas4Src2Slope;
extern cUi32Ctrl Meas1Src1Count;
extern cUi32Ctrl Meas1Src2Count;
extern cUi32Ctrl Meas2Src1Count;
extern cUi32Ctrl Meas2Src2Count;
extern cUi32Ctrl Meas3Src1Count;
extern cUi32Ctrl Meas3Src2Count;
extern cUi32Ctrl Meas4Src1Count;
extern cUi32Ctrl Meas4Src2Count;
// EffClearMeasN works out the slot from the distance to this control's index, so the four must
// stay in sequence.
extern cMntCtrl clearMeas1;
extern cMntCtrl clearMeas2;
extern cMntCtrl clearMeas3;
extern cMntCtrl clearMeas4;
extern cMntCtrl resetMeasStats;
extern cMntCtrl incrementMeasStats;
// Also set by EffNewMeas when the next measurement is snapshotAll.
extern cMntCtrl measAll;
extern cEnumCtrl<eMeasWindow> measWindow;
extern cEnumCtrl<eState> relativeStdDev;
extern cI32Ctrl statisticsLength;

}  // namespace orvista::ctrl
