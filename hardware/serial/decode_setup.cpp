/*
 * Copies one decode record into another and keeps the working and the latched record, each tied to
 * its own set of changes.
 */
#include "hardware/serial/decode_setup.h"

namespace orvista {

void tSerialDecodeSetup::CopyFrom(const tSerialDecodeSetup& other) {
    for (int bus = 0; bus < serialBusSlots; ++bus) SetDecodeOn(bus, other.DecodeOn(bus));
    SetListerOn(other.ListerOn());
    SetBusesSetUp(other.BusesSetUp());
    // Assigned without the setters, so a difference in these marks no change.
    buses = other.buses;
    listerBus = other.listerBus;
    listerTimeFormat = other.listerTimeFormat;
}

tSerialDecodeSetup& DecodeSetup() {
    static tSerialDecodeSetup setup{DvrChanges().acquisition};
    return setup;
}

tSerialDecodeSetup& LastDecodeSetup() {
    static tSerialDecodeSetup setup{DvrChanges().lastAcquisition};
    return setup;
}

}  // namespace orvista
