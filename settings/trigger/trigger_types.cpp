/*
 * Answers questions about the present trigger from the table of types, where each type has a row.
 * Serial modes have no row, so they are told by their place in the enumeration. The two lists at
 * the end collect settings from all rows, for others to depend on.
 */
#include "settings/trigger/trigger_types.h"

#include "settings/serial/protocols.h"
#include "settings/trigger/trigger_controls.h"

namespace orvista::ctrl {

const tTriggerType* TriggerType() {
    return cTriggerTypes::Find(trigMode);
}

int TriggeringBus() {
    // serial1 gives 0 and the mode after it 1; a mode before serial1 comes out negative and so
    // ends as -1.
    const int bus = int(trigMode.Get()) - int(eTrigMode::serial1);
    return bus >= 0 && bus < serialBusSlots ? bus : -1;
}

cSourceSet SelectableTriggerSources() {
    cSourceSet sources;
    if (TriggeringBus() >= 0) AddBusSources(sources, TriggeringBus());
    const tTriggerType* const type = TriggerType();
    if (!type) return sources;
    if (type->selected) return type->selected->IsEmpty() ? sources : cSourceSet{*type->selected};
    for (const tTriggerLine& line : type->lines) {
        // One empty line empties the whole answer: with D+ on ch1 and D- unset, ch1 isn't given
        // either.
        if (line.source->IsEmpty()) return {};
        sources.Add(*line.source);
    }
    return sources;
}

cCtrlList triggerSignals([] {
    cCtrlList::tSettings settings;
    for (const auto& [mode, type] : cTriggerTypes::All()) {
        for (const tTriggerLine& line : type.lines) {
            settings.push_back(line.source);
            if (line.slope) settings.push_back(line.slope);
        }
        settings.insert(settings.end(), type.patterns.begin(), type.patterns.end());
    }
    return settings;
});

cCtrlList triggerSelections([] {
    cCtrlList::tSettings settings;
    for (const auto& [mode, type] : cTriggerTypes::All()) {
        if (type.selected) {
            settings.push_back(type.selected);
        } else {
            for (const tTriggerLine& line : type.lines) settings.push_back(line.source);
        }
    }
    return settings;
});

}  // namespace orvista::ctrl
