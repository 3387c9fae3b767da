// The trigger types: what all rooms need to know of one is its row, beside its settings. What a single room knows of it
// is registered there, by the same type: controls/rows_for.h.
#pragma once

#include <vector>

#include "controls/controls.h"
#include "controls/enumerations/slope.h"
#include "controls/record_fields.h"
#include "controls/rows_for.h"
#include "hardware/trigger/trigger_setup.h"

namespace orvista::ctrl {

struct tTriggerLine {
    cEnumCtrl<eChanId>* source;
    cEnumCtrl<eSlope>* slope = nullptr;  // turns round when the channel is inverted
    const char* name = "";               // labels the channel: "CLK"
};

struct tTriggerType {
    // In the symbol font. Of several the one for its slope: falling, rising, alternating, either.
    std::vector<int> signs;
    std::vector<tTriggerLine> lines{};
    std::vector<cStringCtrl*> patterns{};
    cEnumCtrl<eChanId>* selected = nullptr;  // the channel of a pattern whose level the knob moves
    cSourceSet (*sources)() = nullptr;       // none: all of its lines and patterns
    bool twoLevels = false;                  // compares its signal with an upper and a lower level
    bool onlyAdvanced = false;               // not on all models
    int busesBeside = 2;                     // with two levels each, which leave it comparators on a small model
    tRecordFields<tTrigSetup> conditions{};  // for the driver
};

using cTriggerTypes = cRowsFor<eTrigMode, tTriggerType>;

// That of the present mode; nullptr for a serial trigger, and without a trigger.
const tTriggerType* TriggerType();
// The bus that triggers; -1 when none does.
int TriggeringBus();
// What the trigger can be set to look at, for knobs and menus.
cSourceSet SelectableTriggerSources();

extern cCtrlList triggerSignals;     // sources, slopes and patterns of all types
extern cCtrlList triggerSelections;  // what SelectableTriggerSources finds of them

}  // namespace orvista::ctrl
