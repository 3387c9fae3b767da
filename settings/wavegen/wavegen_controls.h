// Wave generator, arbitrary waveforms and modulation.
#pragma once

#include "controls/controls.h"
#include "controls/enumerations/wave_generator.h"
#include "controls/signal_sources.h"

namespace orvista::ctrl {

extern cEnumCtrl<eFgenSig> fgenSignal;
// A change of load rescales fgenAmplitude and fgenOffset by 2 or 0.5.
extern cEnumCtrl<eFgenImp> fgenImpedance;
// Peak to peak. With fgenOffset it is what gets recalled; the two levels are derived from this
// pair.
extern cF64Ctrl fgenAmplitude;
extern cF64Ctrl fgenOffset;
// Setting either level rewrites amplitude and offset, and setting one of those moves the levels.
extern cF64Ctrl fgenHighLevel;
extern cF64Ctrl fgenLowLevel;
// Carries the two levels over into amplitude and offset.
extern cMntCtrl fgenLevelConfig;
extern cF64Ctrl fgenFrequency;
extern cF64Ctrl fgenPeriod;
extern cI32Ctrl fgenDutyCycle;
extern cI32Ctrl fgenSymmetry;
extern cF64Ctrl fgenPulseWidth;
extern cI32Ctrl fgenAddNoise;
extern cMntCtrl fgenReset;
// Each of the five presets sets amplitude and offset together, or neither if they do not fit.
extern cMntCtrl fgenPresetTtl;
extern cMntCtrl fgenPresetCmos5;
extern cMntCtrl fgenPresetCmos33;
extern cMntCtrl fgenPresetCmos25;
extern cMntCtrl fgenPresetEcl;
extern cEnumCtrl<eState> arbInterpolate;
extern cEnumCtrl<eChanId> arbSrc;
extern cMntCtrl arbStore;
extern cI32Ctrl arbInitialPts;
extern cI32Ctrl arbCurrentPoint;
extern cI32Ctrl arbTotalPts;
extern cMntCtrl arbInit;
extern cF64Ctrl arbVolt;
extern cMntCtrl arbInsertPoint;
extern cMntCtrl arbRemovePoint;
extern cMntCtrl arbPublish;
extern cMntCtrl arbReset;
extern cMntCtrl arbSaveInternalMem;
// Can be on only while fgenSignal is one of the carriers.
extern cEnumCtrl<eState> wgenModState;
extern cEnumCtrl<eWgenMod> wgenModType;
extern cEnumCtrl<eFgenSig> wgenModSignal;
extern cF64Ctrl wgenModAmFreq;
extern cI32Ctrl wgenModAmDepth;
extern cI32Ctrl wgenModSymmetry;
extern cF64Ctrl wgenModFmFreq;
extern cF64Ctrl wgenModFmDev;
// Its lower limit is twice wgenModFskRate.
extern cF64Ctrl wgenModFskHopFreq;
extern cF64Ctrl wgenModFskRate;
extern cEnumCtrl<eState> wavegenOverload;
extern cEnumCtrl<eWgMode> wavegenMode;
extern cMntCtrl wavegenConfig;

}  // namespace orvista::ctrl
