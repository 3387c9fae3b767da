/*
 * Collects the seven emulated command tables and the common one in a function-local static array,
 * so the returned span stays valid.
 */
#include "remote/compatibility/compatibility_tables.h"

namespace orvista {

std::span<const cCommandTree::Table> CompatibilityCommands() {
    static const cCommandTree::Table tables[] = {
        commonCommands,     emulatedAcquisition,  emulatedChannels, emulatedCursorsAndMath,
        emulatedInstrument, emulatedMeasurements, emulatedTriggers, emulatedWaveforms,
    };
    return tables;
}

}  // namespace orvista
