// Reference waveform memories.
#pragma once

#include "controls/controls.h"
#include "controls/enumerations/base_units.h"
#include "controls/enumerations/wfm_mem_sel.h"
#include "controls/signal_sources.h"

namespace orvista::ctrl {

// Declares the controls of the reference memories, so that whoever includes it works on the same
// objects. Those of the first group exist once for all memories together, those of the second are
// held in a PerMemory.
extern cEnumCtrl<eState> wfmMemMasterState;
extern cEnumCtrl<eWfmMemSel> wfmMemSel;
extern cEnumCtrl<eChanId> wfmMemSrc;
extern cEnumCtrl<eChanId> wfmMemFileSaveSrc;
extern cMntCtrl wfmMemLoadMem;
extern cEnumCtrl<eWfmMemSel> wfmMemLoadFileMemSel;
extern cEnumCtrl<eState> wfmMemInfoEnable;
extern cMntCtrl wfmMemClearAll;

// Like those above these are extern objects: a static initialiser in another source file can't
// count on them being constructed already.
extern PerMemory<cEnumCtrl<eState>> wfmMemState;
extern PerMemory<cMntCtrl> wfmMemClear;
extern PerMemory<cEnumCtrl<eState>> wfmMemLoaded;
extern PerMemory<cStringCtrl> wfmMemLabel;
extern PerMemory<cEnumCtrl<eBaseUnits>> wfmMemYUnits;
extern PerMemory<cEnumCtrl<eState>> wfmMemYVernier;
extern PerMemory<cF64Ctrl> wfmMemYScale;
extern PerMemory<cF64Ctrl> wfmMemYRange;
extern PerMemory<cF64Ctrl> wfmMemYOffset;
extern PerMemory<cMntCtrl> wfmMemYConfig;
extern PerMemory<cEnumCtrl<eBaseUnits>> wfmMemXUnits;
extern PerMemory<cF64Ctrl> wfmMemXScale;
extern PerMemory<cF64Ctrl> wfmMemXRange;
extern PerMemory<cF64Ctrl> wfmMemXPosition;
extern PerMemory<cF64Ctrl> wfmMemXSkew;
extern PerMemory<cMntCtrl> wfmMemXConfig;

}  // namespace orvista::ctrl
