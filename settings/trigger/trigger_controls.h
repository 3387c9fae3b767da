// Trigger mode, sources, levels and the conditions of each trigger type.
#pragma once

#include "controls/controls.h"
#include "controls/enumerations/bit_rate.h"
#include "controls/enumerations/bw_limit.h"
#include "controls/enumerations/coupling.h"
#include "controls/enumerations/slope.h"
#include "controls/enumerations/time_qual.h"
#include "controls/enumerations/trig_pattern.h"
#include "controls/enumerations/trig_sequence.h"
#include "controls/enumerations/trig_sweep.h"
#include "controls/enumerations/tv_standard.h"
#include "controls/enumerations/usb_trigger.h"
#include "controls/signal_sources.h"
#include "hardware/trigger/trigger_setup.h"

namespace orvista::ctrl {

extern cEnumCtrl<eTrigMode> trigMode;
extern cEnumCtrl<eTrigSweepMode> trigSweepMode;
// In seconds for all modes. With television it and trigHoldoffTvField follow each other, so
// setting one changes the other.
extern cF64Ctrl trigHoldoff;
extern cF64Ctrl trigHoldoffTvField;
// Filled when the mode changes to television and read when it leaves, unless a holdoff was set
// along with the mode.
extern cF64Ctrl trigHoldoffBesideTv;
extern cStringCtrl slopesTurned;  // by an inversion
// Follows trigHoldoff and passes it to the trigger hardware; the signal path is halted first.
extern cMntCtrl trigHoldoffConfig;
extern cMntCtrl trigHoldoffForce;
// This, the noise reject and the coupling below are common settings, copied to every channel's own
// control when they change.
extern cEnumCtrl<eBwLimit> trigHfRej;
extern cEnumCtrl<eNRejLimit> trigNRej;
extern cEnumCtrl<eCoupling> trigCoup;
extern cMntCtrl trigTimer;
extern cMntCtrl trigLevelAutoset;
extern cMntCtrl trigForceTrigger;
extern cEnumCtrl<eChanId> edgeSrc;
extern cEnumCtrl<eSlope> edgeSlope;
extern cEnumCtrl<eState> edgeRandomMode;
extern cEnumCtrl<eChanId> glitchSrc;
extern cEnumCtrl<eSlope> glitchPolarity;
extern cEnumCtrl<eTimeQual> glitchMode;
// Also the time of a pattern trigger with a duration or a timeout, not only of a pulse.
extern cF64Ctrl glitchMinWidth;
extern cF64Ctrl glitchMaxWidth;
extern cF64Ctrl glitchRangeMinWidth;
extern cF64Ctrl glitchRangeMaxWidth;
extern cEnumCtrl<eChanId> tvSrc;
extern cEnumCtrl<eTvMode> tvMode;
extern cEnumCtrl<eSlope> tvPolarity;
extern cEnumCtrl<eTvStandard> tvStd;
extern cI32Ctrl tvLine;
extern cF64Ctrl tvGenTime;
extern cI32Ctrl tvGenEdge;
extern cEnumCtrl<eState> tvHorzSyncEnable;
extern cF64Ctrl tvHorzSync;
extern cMntCtrl tvAutoSet;
extern cEnumCtrl<eState> tvRawMode;
// One character for each of 39 sources, with one edge at most.
extern cStringCtrl patnPattern;
extern cEnumCtrl<ePatternQual> patnQual;
// The source selected in both the pattern and the sequence modes.
extern cEnumCtrl<eChanId> patnChan;
extern cI32Ctrl patnBus1HexDataSel;
extern cI32Ctrl patnBus2HexDataSel;
extern cStringCtrl seqPattern1;
extern cEnumCtrl<eChanId> seqE1Src;
extern cEnumCtrl<eSlope> seqE1Slope;
extern cStringCtrl seqPattern2;
extern cEnumCtrl<eChanId> seqE2Src;
extern cEnumCtrl<eSlope> seqE2Slope;
// The values of the three stages serve as indexes into tables in patterns.cpp, so a new value in
// one of the enumerations needs an entry there.
extern cEnumCtrl<eSeqFind> seqFind;
extern cEnumCtrl<eSeqTrig> seqTrigger;
extern cEnumCtrl<eSeqReset> seqReset;
extern cI32Ctrl seqEventCount;
extern cF64Ctrl seqTimeout;
extern cEnumCtrl<eChanId> nthEdgeSrc;
extern cEnumCtrl<eSlope> nthEdgeSlope;
extern cF64Ctrl nthEdgeIdleTime;
extern cI32Ctrl nthEdgeEdgeNum;
// Upper or lower for triggers and serial buses with two levels, normal for the others.
extern cEnumCtrl<eTrigLevelSel> trigLevelSel;
extern cEnumCtrl<eChanId> edgeTransSrc;
extern cEnumCtrl<eSlope> edgeTransSlope;
extern cEnumCtrl<eTimeQual> edgeTransQual;
extern cF64Ctrl edgeTransQualTime;
extern cEnumCtrl<eChanId> runtSrc;
extern cEnumCtrl<eSlope> runtPolarity;
// With none, the duration in runtQualTime plays no part.
extern cEnumCtrl<eTimeQual> runtQual;
extern cF64Ctrl runtQualTime;
extern cEnumCtrl<eChanId> setupHoldDataSrc;
extern cEnumCtrl<eChanId> setupHoldClkSrc;
extern cEnumCtrl<eSlope> setupHoldClkSlope;
extern cF64Ctrl setupHoldSetupTime;
extern cF64Ctrl setupHoldHoldTime;
extern cEnumCtrl<BitRateSelect> usbBitRate;
extern cEnumCtrl<UsbTrigger> usbTrig;
extern cEnumCtrl<eChanId> usbDpSrc;
extern cEnumCtrl<eChanId> usbDnSrc;
// In contrast to patnPattern it may hold edges on many sources at once, and no levels.
extern cStringCtrl orData;
extern cEnumCtrl<eChanId> orChan;
// Shows and changes the character of orChan within orData.
extern cEnumCtrl<ePattern> orSlope;
extern cEnumCtrl<eChanId> delayArmSrc;
extern cEnumCtrl<eSlope> delayArmSlope;
extern cEnumCtrl<eChanId> delayTrigSrc;
extern cEnumCtrl<eSlope> delayTrigSlope;
extern cF64Ctrl delayTime;
extern cI32Ctrl delayEvents;
extern cMntCtrl trigConfig;

}  // namespace orvista::ctrl
