// Digital channels, pods and buses.
#pragma once

#include "controls/controls.h"
#include "controls/enumerations/bus_base.h"
#include "controls/enumerations/logic_family.h"
#include "controls/signal_sources.h"
#include "settings/digital/digital_values.h"

namespace orvista::ctrl {

// Declares the digital settings together with the controls that react to them. States, thresholds,
// bus members and labels are defined in digital_channels.cpp, positions and the selected channel
// in digital_layout.cpp.
extern cEnumCtrl<eState> digitalState;
extern cMntCtrl digitalAutoState;
extern cEnumCtrl<eState> digitalPod0State;
extern cEnumCtrl<eState> digitalPod1State;
extern cEnumCtrl<eLogicFamily> digitalPod0LogicFamily;
extern cEnumCtrl<eLogicFamily> digitalPod1LogicFamily;
extern cF64Ctrl digitalPod0UserLevel;
extern cF64Ctrl digitalPod1UserLevel;
extern cF64Ctrl digitalPod0Level;
extern cF64Ctrl digitalPod1Level;
extern cEnumCtrl<eDigBusId> digitalBusSelect;
extern cEnumCtrl<eState> digitalBus1State;
extern cEnumCtrl<eState> digitalBus2State;
extern cEnumCtrl<eState> digitalBus1BitState;
extern cEnumCtrl<eState> digitalBus2BitState;
extern cEnumCtrl<eBusBase> digitalBus1Base;
extern cEnumCtrl<eBusBase> digitalBus2Base;
extern cStringCtrl digitalBus1Label;
extern cStringCtrl digitalBus2Label;
// The link between the two halves: it updates the displayed sources, and the positions, their
// order and the channel selection depend on it.
extern cMntCtrl digitalYScale;
extern cEnumCtrl<eChanId> digitalChanSelect;
extern cEnumCtrl<eTraceSize> digitalTraceSize;
extern cI32Ctrl digitalBitPosition;
extern cMntCtrl digitalComputeOrder;
extern cI32Ctrl digitalSelectByOrder;
extern cEnumCtrl<int> digitalSelectByPosition;
// Holds one entry for each position, picked by digitalSelectByPosition.
extern cEnumCtrl<eChanId> digitalAtPosition;
extern cMntCtrl digitalConfigPosition;
extern cEnumCtrl<eDigBitId> digitalBitSelect;
extern cEnumCtrl<eState> digitalBitState;
extern cStringCtrl digitalBitLabel;

// Empties the stacking order down to its entry for none; the group argument isn't used.
void IniDigitalGroup(Group group);

}  // namespace orvista::ctrl
