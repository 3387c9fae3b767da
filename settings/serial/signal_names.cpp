#include "settings/serial/signal_names.h"

#include <initializer_list>

#include "runtime/platform_profile.h"
#include "settings/serial/protocols.h"
#include "settings/serial/serial_controls.h"
#include "settings/trigger/trigger_controls.h"

namespace orvista::ctrl {

namespace {

struct tSignalName {
    eChanId source;
    const char* name;
};

std::string NameIn(std::initializer_list<tSignalName> names, eChanId source) {
    for (const tSignalName& each : names)
        if (each.source == source) return each.name;
    return "";
}

std::string NameOnBus(int bus, eChanId source) {
    for (const tBusLine& line : ProtocolOf(bus).lines)
        if (line.IsUsed(bus) && line.source->Get(bus) == source) return line.NameOn(bus);
    return "";
}

}  // namespace

std::string getSerialSignalName(eChanId source) {
    if (trigMode == eTrigMode::setupHold) return NameIn({{setupHoldClkSrc, "CLK"}, {setupHoldDataSrc, "DATA"}}, source);
    if (trigMode == eTrigMode::usb) return NameIn({{usbDpSrc, "D+"}, {usbDnSrc, "D-"}}, source);
    for (int bus = 0; serialDecodeMasterState && bus < PlatformProfile().serialBuses; ++bus) {
        if (serialDecodeState.Get(bus) != eState::on) continue;
        const std::string name = NameOnBus(bus, source);
        if (!name.empty()) return name + std::to_string(bus + 1);
    }
    return "";
}

}  // namespace orvista::ctrl
