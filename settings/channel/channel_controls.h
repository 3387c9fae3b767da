// Analog channels, and the external trigger input.
#pragma once

#include "controls/controls.h"
#include "controls/enumerations/base_units.h"
#include "controls/enumerations/bw_limit.h"
#include "controls/enumerations/coupling.h"
#include "controls/enumerations/impedance.h"
#include "controls/enumerations/probe_id.h"
#include "controls/enumerations/probes.h"

namespace orvista::ctrl {

// Names the settings of the analog channels and of the external trigger input, so that other
// settings can read them, depend on them or mark them. A PerChannel setting holds one control for
// each channel and is picked by an index from 0, as in chanRange[unit]; those of the external
// input are single controls. Many work in chains: zoom decides the clamp voltages, for instance,
// and range and attenuation together decide whether the clamp is on.
extern PerChannel<cEnumCtrl<eState>> chanOn;
extern PerChannel<cMntCtrl> chanProbeChg;
extern PerChannel<cF64Ctrl> chanProbeAtten;
extern PerChannel<cUi32Ctrl> chanProbeAttenIndex;
extern PerChannel<cEnumCtrl<eProbeHead>> chanProbeHead;
extern PerChannel<cMntCtrl> chanProbeCal;
extern PerChannel<cEnumCtrl<eBaseUnits>> chanUnits;
extern PerChannel<cEnumCtrl<eState>> chanProtect;
extern PerChannel<cEnumCtrl<eState>> chanVernier;
extern PerChannel<cF64Ctrl> chanRange;
extern PerChannel<cF64Ctrl> chanScale;
extern PerChannel<cF64Ctrl> chanOffset;
extern PerChannel<cF64Ctrl> chanPosition;
extern PerChannel<cEnumCtrl<eBwLimit>> chanBwLimit;
extern PerChannel<cEnumCtrl<eCoupling>> chanCoupling;
extern PerChannel<cEnumCtrl<eImpedance>> chanImpedance;
extern PerChannel<cEnumCtrl<eState>> chanInvert;
extern PerChannel<cMntCtrl> chanYScale;
extern PerChannel<cF64Ctrl> chanTrigLevel;
extern PerChannel<cF64Ctrl> chanTrigLevelHigh;
extern PerChannel<cF64Ctrl> chanTrigLevelLow;
extern PerChannel<cEnumCtrl<eBwLimit>> chanTrigHfRej;
extern PerChannel<cEnumCtrl<eNRejLimit>> chanTrigNRej;
extern PerChannel<cEnumCtrl<eCoupling>> chanTrigCoup;
extern PerChannel<cMntCtrl> chanTrigScale;
extern PerChannel<cMntCtrl> chanOverload;
extern PerChannel<cMntCtrl> chanClearOverload;
extern PerChannel<cStringCtrl> chanLabel;
extern PerChannel<cF64Ctrl> chanSkew;
extern PerChannel<cMntCtrl> chanBadProbe;
extern PerChannel<cMntCtrl> chanClearBadProbe;
extern PerChannel<cEnumCtrl<eState>> chanProbeDiffMode;
extern PerChannel<cF64Ctrl> chanTekOffset;
extern PerChannel<cF64Ctrl> chanTekPosition;
extern PerChannel<cEnumCtrl<eBaseUnits>> chanProbeAttenUnits;
extern PerChannel<cF64Ctrl> chanProbeAttenDecibel;
extern PerChannel<cEnumCtrl<eProbeId>> chanProbeId;
extern PerChannel<cStringCtrl> chanProbeSerialNumber;
extern PerChannel<cEnumCtrl<eState>> chanProbeCaled;
extern PerChannel<cMntCtrl> chanProbeCheckOk;
extern PerChannel<cMntCtrl> chanProbeCheckCancel;
extern PerChannel<cEnumCtrl<eProbeCheck>> chanProbeCheck;
extern PerChannel<cEnumCtrl<eProbeId>> chanTekProbe;
extern PerChannel<cMntCtrl> chanProbeInt;
extern PerChannel<cEnumCtrl<eLcapTevraMode>> chanLcapTevraMode;
extern PerChannel<cEnumCtrl<eLcapButton>> chanSingleButtonMode;
// Free to choose only on the first channel of a current-probe pair. The second one gets the
// opposite state, so exactly one of the two is zoomed.
extern PerChannel<cEnumCtrl<eState>> chanTesselZoomIn;
extern PerChannel<cEnumCtrl<eState>> chanTesselClampState;
extern PerChannel<cF64Ctrl> chanRSense;
extern PerChannel<cEnumCtrl<eTesselRSenseModule>> chanRSenseModule;
// The largest double stands for "doesn't clamp", here as a positive and in chanNClampVolt as a
// negative number. Compare with that before using either as a real voltage.
extern PerChannel<cF64Ctrl> chanPClampVolt;
extern PerChannel<cF64Ctrl> chanNClampVolt;
extern PerChannel<cMntCtrl> chanProbeConfig;
extern PerChannel<cMntCtrl> chanProbeFindSignal;

// From here on there is no index. The controls have a negative Unit(), by which SourceOf() and the
// routines shared with the channels recognise the external input.
extern cF64Ctrl chanExtProbeAtten;
extern cUi32Ctrl chanExtProbeAttenIndex;
extern cEnumCtrl<eBaseUnits> chanExtUnits;
extern cF64Ctrl chanExtRange;
extern cEnumCtrl<eCoupling> chanExtCoupling;
extern cF64Ctrl chanExtTrigLevel;
extern cMntCtrl chanExtTrigScale;
extern cEnumCtrl<eBaseUnits> chanExtProbeAttenUnits;
extern cF64Ctrl chanExtProbeAttenDecibel;

void RclChanGroup(Group group);

}  // namespace orvista::ctrl
