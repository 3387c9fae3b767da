#pragma once

#include "remote/commands/command_tables.h"

namespace orvista {

// The command set of another family of oscilloscopes, "TDS3K", for programs that were written for these. Its handlers
// work the same settings as the instrument's own command set.
extern const cCommandTree::Table emulatedAcquisition, emulatedChannels, emulatedCursorsAndMath, emulatedInstrument,
    emulatedMeasurements, emulatedTriggers, emulatedWaveforms;

// All of them, and the common commands.
std::span<const cCommandTree::Table> CompatibilityCommands();

}  // namespace orvista
