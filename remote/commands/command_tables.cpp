#include "remote/commands/command_tables.h"

namespace orvista {

std::span<const cCommandTree::Table> MainCommands() {
    static const cCommandTree::Table tables[] = {
        acquireCommands, calibrateCommands, channelCommands,  commonCommands,     digitalCommands,
        displayCommands, functionCommands,  hardcopyCommands, markerCommands,     maskTestCommands,
        measureCommands, memoryCommands,    powerCommands,    productionCommands, recallCommands,
        rootCommands,    saveCommands,      searchCommands,   serialBusCommands,  statusRegisterCommands,
        systemCommands,  timebaseCommands,  triggerCommands,  voltmeterCommands,  waveformCommands,
        wavegenCommands,
    };
    return tables;
}

}  // namespace orvista
