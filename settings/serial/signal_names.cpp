/*
 * Looks up the label of a source, first with the trigger and then on the decoded serial buses. A
 * trigger type whose first line has a name decides alone, even if the answer is empty. Otherwise
 * the buses that are switched on are searched in ascending order, and the first match wins.
 */
#include "settings/serial/signal_names.h"

#include "runtime/platform_profile.h"
#include "settings/serial/protocols.h"
#include "settings/serial/serial_controls.h"
#include "settings/trigger/trigger_types.h"

namespace orvista::ctrl {

namespace {

std::string NameOnBus(int bus, eChanId source) {
    for (const tBusLine& line : ProtocolOf(bus).lines)
        if (line.IsUsed(bus) && line.source->Get(bus) == source) return line.NameOn(bus);
    return "";
}

}  // namespace

std::string GetSerialSignalName(eChanId source) {
    if (const tTriggerType* const type = TriggerType(); type && !type->lines.empty() && *type->lines[0].name) {
        for (const tTriggerLine& line : type->lines)
            if (*line.source == source) return line.name;
        return "";
    }
    for (int bus = 0; serialDecodeMasterState && bus < PlatformProfile().serialBuses; ++bus) {
        if (serialDecodeState.Get(bus) != eState::on) continue;
        const std::string name = NameOnBus(bus, source);
        // Buses count from 0 in the code and from 1 in the label: SCL on bus 0 becomes SCL1.
        if (!name.empty()) return name + std::to_string(bus + 1);
    }
    return "";
}

}  // namespace orvista::ctrl
