// Which measurements a source can have.
#pragma once

#include "controls/enumerations/meas_type.h"
#include "controls/signal_sources.h"
#include "controls/value_set.h"

namespace orvista::ctrl {

// Remote programs can ask for more than the menus list: measurements with a parameter, and of a part of the record.
enum class eMeasClient { panel, remote };
cSet<eMeasType> TypesFor(eChanId source, eMeasClient client);

// Those of the power analyses: they install them, no menu offers them, and without analyses there are none.
bool IsPowerType(eMeasType type);
// Only such measurements have a second source.
bool TakesTwoSources(eMeasType type);
// The two sides of a current probe with two ranges.
bool IsDualType(eMeasType type);
eChanId OtherSideOfProbe(eChanId first);  // none: it isn't the first side
// Whether a measurement of two sources can have these.
bool FitTogether(eMeasType type, eChanId first, eChanId second, eMeasClient client);
// What the snapshot shows.
cSet<eMeasType> SnapshotTypes();

}  // namespace orvista::ctrl
