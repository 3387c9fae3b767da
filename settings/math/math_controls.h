// Math functions.
#pragma once

#include "controls/controls.h"
#include "controls/enumerations/base_units.h"
#include "controls/enumerations/math_function.h"
#include "controls/enumerations/meas_type.h"
#include "controls/enumerations/slope.h"
#include "controls/signal_sources.h"

namespace orvista::ctrl {

// Each of these holds one control per function, and unit 0 is function 1.
extern PerFunction<cEnumCtrl<eState>> funcOn;
extern PerFunction<cEnumCtrl<eFiltType>> funcOp;
extern PerFunction<cEnumCtrl<eChanId>> funcSrc1;
extern PerFunction<cEnumCtrl<eChanId>> funcSrc2;
extern PerFunction<cF64Ctrl> funcScale;
extern PerFunction<cF64Ctrl> funcOffset;
// Changes of the settings below gather here, and one setup then goes to the analyzer. Marking it
// forces that without a new value.
extern PerFunction<cMntCtrl> funcInstall;
extern PerFunction<cEnumCtrl<eFftWinType>> funcFftWindow;
extern PerFunction<cF64Ctrl> funcFftSpan;
extern PerFunction<cF64Ctrl> funcFftCenter;
extern PerFunction<cEnumCtrl<eFftVertType>> funcFftVertType;
extern PerFunction<cF64Ctrl> funcFftResolution;  // what the spectrum has: nobody sets it
extern PerFunction<cMntCtrl> funcAutoscaleDone;
// The operator decides which of the two cutoffs a computation sets: this one for lowPass, else the
// one of the high pass.
extern PerFunction<cF64Ctrl> funcLowPassBw;
extern PerFunction<cF64Ctrl> funcHighPassBw;
extern PerFunction<cEnumCtrl<eMeasType>> funcMeasTrend;
extern PerFunction<cF64Ctrl> funcOffsetCorrect;
extern PerFunction<cMntCtrl> funcMlogClear;
extern PerFunction<cUi32Ctrl> funcMlogMaxLength;
extern PerFunction<cF64Ctrl> funcMlogMinTime;
extern PerFunction<cF64Ctrl> funcPlotBusYOrg;
extern PerFunction<cF64Ctrl> funcPlotBusYinc;
extern PerFunction<cEnumCtrl<eBaseUnits>> funcPlotBusYUnits;
extern PerFunction<cEnumCtrl<eChanId>> funcPlotBusClock;
extern PerFunction<cEnumCtrl<eSlope>> funcPlotBusSlope;
extern PerFunction<cF64Ctrl> funcLinearGain;
extern PerFunction<cF64Ctrl> funcLinearOffset;
extern PerFunction<cStringCtrl> funcLabel;
// Eight times funcScale; it follows and isn't recalled.
extern PerFunction<cF64Ctrl> funcRange;
// While on, span and center come from the sample rate. Setting one of them turns it off; a preset,
// a new operator or a new source turns it on again.
extern PerFunction<cEnumCtrl<eState>> funcLockFreq;
extern PerFunction<cMntCtrl> funcPreset;
extern PerFunction<cEnumCtrl<eState>> funcVernier;
extern PerFunction<cMntCtrl> funcConfigX;
extern PerFunction<cEnumCtrl<eMathErrorMsg>> funcErrorMsg;

// Does nothing for groups other than func1.
void RclFuncGroup(Group group);

// A channel's levels have become so many times as high, by its probe's factor: function 1 keeps its place on the screen.
void KeepFunctionOn(eChanId channel, double factor);

}  // namespace orvista::ctrl
