// Graticule, persistence, intensity, labels, annotation.
#pragma once

#include "controls/controls.h"
#include "controls/enumerations/lister.h"
#include "settings/display/display_choices.h"

namespace orvista::ctrl {

// The controls are defined in several sources. A definition can still list the address of a
// control from another source in its dependsOn, as an address is valid before the object is
// constructed.
extern cEnumCtrl<eGratType> gratType;
extern cI32Ctrl gratInten;
extern cEnumCtrl<eBacklightLevel> backlightLevel;
extern cEnumCtrl<ePersistMode> persistMode;
extern cF64Ctrl persistTime;
extern cEnumCtrl<eState> vectors;
extern cI32Ctrl traceInten;
// plotXConfig and plotYConfig both depend on this one, so a change of the bounds reaches them
// without being listed there again.
extern cMntCtrl plotBounds;
extern cMntCtrl plotXConfig;
extern cMntCtrl plotYConfig;
extern cMntCtrl dispClear;
extern cEnumCtrl<eState> labels;
extern cMntCtrl configPersist;
extern cMntCtrl captureWfmPersist;
extern cStringCtrl zOrder;
extern cMntCtrl dispClearPersist;
extern cMntCtrl freezeWfmDisp;
extern cEnumCtrl<eListerDisp> listerDisplay;
extern cMntCtrl listerUpdate;
extern cMntCtrl listerSetProtocol;
extern cMntCtrl listerIndexZoom;
extern cMntCtrl listerIndexUndoZoom;
extern cEnumCtrl<eState> listerLockToTime;
extern cEnumCtrl<eListerTimeFormat> listerTimeFormat;
extern cEnumCtrl<eState> annotationDisp;
extern cStringCtrl annotationText;
extern cEnumCtrl<eColor> annotationTextColor;
extern cEnumCtrl<eAnnotationBgMode> annotationBgMode;
extern cMntCtrl annotationClear;

}  // namespace orvista::ctrl
