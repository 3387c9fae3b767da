// The measurements that the instrument takes of each acquisition: four slots, filled from the first one on.
#pragma once

#include <vector>

#include "analysis/core/measurement.h"
#include "settings/measurement/measurement_controls.h"

namespace orvista::ctrl {

inline constexpr int measSlots = 4;
inline constexpr int nextMeas = 4;  // the place of the measurement that the user puts together

struct tMeasSlotCtrls {
    cEnumCtrl<eChanId>&source1, &source2;
    cEnumCtrl<eSlope>&slope1, &slope2;
    cEnumCtrl<eMeasType>& type;
    cUi32Ctrl &count1, &count2;  // of a delay's edges; 0: the one nearest to the trigger
};
tMeasSlotCtrls GetMeasSlotCtrls(int slot);
tMeasDefinition MeasurementOf(int slot);

// What fills the slots, also while measurements are off.
std::vector<tMeasDefinition> InstalledMeasurements();
// The same type of the same sources; of a delay also the same edges.
bool IsSameMeasurement(const tMeasDefinition& a, const tMeasDefinition& b);
// Puts another measurement in the place of the one in its slot.
void ReplaceMeasurement(tMeasDefinition measurement);
void ClearPowerMeasurements();
// 0 while measurements are off.
int CountActiveMeas();
// The slot whose result the markers follow: the last one that is measured. -1: none.
int GetTrackedMeasSlot();

void ResetMeasStatistics();

// Routines of the actions.
void EffNewMeas(cCtrl&);
void EffInstallMeas(cCtrl&);
void EffClearMeas(cCtrl&);
void EffClearMeasN(cCtrl& control);
void EffDefaultQuickMeas(cCtrl&);

}  // namespace orvista::ctrl
