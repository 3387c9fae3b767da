#pragma once

#include "remote/commands/command_tree.h"

namespace orvista {

// The instrument's command set, a table for each root keyword. It stands beside its handlers in "<name>_commands.cpp".
extern const cCommandTree::Table acquireCommands, calibrateCommands, channelCommands, commonCommands, digitalCommands,
    displayCommands, functionCommands, hardcopyCommands, markerCommands, maskTestCommands, measureCommands,
    memoryCommands, powerCommands, productionCommands, recallCommands, rootCommands, saveCommands, searchCommands,
    serialBusCommands, statusRegisterCommands, systemCommands, timebaseCommands, triggerCommands, voltmeterCommands,
    waveformCommands, wavegenCommands;

// All of them, for whoever wants to walk through the rows.
std::span<const cCommandTree::Table> MainCommands();

}  // namespace orvista
