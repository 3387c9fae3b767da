// Power analysis.
#pragma once

#include "controls/controls.h"
#include "controls/enumerations/meas_type.h"
#include "controls/enumerations/wave_generator.h"
#include "controls/signal_sources.h"
#include "settings/power/power_choices.h"

namespace orvista::ctrl {

// The definitions are spread over several .cpp files. A dependsOn may take the address of a
// control from another file, since an address is valid before the object is constructed. Its value
// isn't: the order in which files initialise their globals is open, so don't read one control to
// initialise another.
extern cEnumCtrl<eState> pwrState;
extern cEnumCtrl<ePwrAnls> pwrAnalysisMode;
extern cEnumCtrl<eChanId> pwrVoltSrc1;
extern cEnumCtrl<eChanId> pwrVoltSrc2;
extern cEnumCtrl<eChanId> pwrCurrSrc1;
extern cEnumCtrl<eChanId> pwrCurrSrc2;
extern cI32Ctrl pwrQualityCycles;
extern cI32Ctrl pwrHarmonicsCycles;
extern cI32Ctrl pwrEffCycles;
extern cF64Ctrl pwrEffDuration;
extern cEnumCtrl<ePwrIo> pwrEffIo;
extern cMntCtrl pwrAutoSetup;
extern cMntCtrl pwrAutoSkew;
extern cMntCtrl pwrApply;
extern cEnumCtrl<eMeasType> pwrQualityMeas;
extern cEnumCtrl<ePwrLineFreq> pwrLineFreq;
extern cEnumCtrl<ePwrHarmonicsStd> pwrHarmonicsStd;
extern cEnumCtrl<ePwrHarmonicsDisp> pwrHarmonicsDisp;
// May be none, -1, so test for that before using the value as an index.
extern cEnumCtrl<ePwrXSrc> pwrXSrc;
// Both references are percentages, but the one for the current may be 0 and this one starts at 1.
extern cI32Ctrl pwrSwLossVoltRef;
extern cI32Ctrl pwrSwLossCurrRef;
extern cEnumCtrl<ePwrCond> pwrSwLossConduct;
extern cF64Ctrl pwrSwLossRds;
extern cF64Ctrl pwrSwLossVce;
extern cI32Ctrl pwrSwLossCycles;
extern cF64Ctrl pwrInrushExp;
extern cF64Ctrl pwrInrushMaxVolt;
extern cF64Ctrl pwrTurnOnMaxVolt;
extern cF64Ctrl pwrTurnOnSteadyVolt;
extern cF64Ctrl pwrTurnOnDuration;
extern cF64Ctrl pwrTurnOffMaxVolt;
extern cF64Ctrl pwrTurnOffSteadyVolt;
extern cF64Ctrl pwrTurnOffDuration;
extern cF64Ctrl pwrTransientSteadyVolt;
extern cF64Ctrl pwrModulationDuration;
// A change is passed on to funcMeasTrend[0], except during a recall.
extern cEnumCtrl<eMeasType> pwrModulationType;
extern cF64Ctrl pwrOutputDuration;
extern cF64Ctrl pwrTransientDuration;
extern cI32Ctrl pwrOvershoot;
extern cEnumCtrl<ePwrTurnOnOff> pwrTurnOnOff;
extern cF64Ctrl pwrTransInitial;
extern cF64Ctrl pwrTransNew;
extern cEnumCtrl<eState> pwrTransPrmpt;
// The sweep's axis divides by this and takes the logarithm of maximum over minimum: it must be
// above 0 and below pwrSweepMaxFreq.
extern cF64Ctrl pwrSweepMinFreq;
extern cF64Ctrl pwrSweepMaxFreq;
extern cEnumCtrl<eState> pwrSweepIsRunning;
extern cEnumCtrl<eState> pwrSweepCompleted;
extern cF64Ctrl pwrMaxRatio;
extern cEnumCtrl<eFgenImp> pwrWgenImp;
extern cF64Ctrl pwrWgenAmp;
extern cMntCtrl pwrConfig;
extern cEnumCtrl<ePwrUserPrompt> pwrUserPrompt;
extern cMntCtrl pwrAbortTest;
extern cI32Ctrl pwrHarmonicsIndex;
extern cMntCtrl pwrBarPublish;
extern cMntCtrl pwrListerPublish;

}  // namespace orvista::ctrl
