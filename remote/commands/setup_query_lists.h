#pragma once

#include <span>
#include <string>
#include <string_view>

#include "controls/rows_for.h"
#include "hardware/trigger/trigger_setup.h"
#include "remote/commands/command_row.h"
#include "remote/engine/remote_call.h"

namespace orvista {

// Handlers of the queries that answer the setup of a whole subsystem, ":TIMebase?" for instance: the commands that
// would restore it. What belongs to it depends on how the instrument is set. Those for one of several channels or buses
// take the header's number.
Happening MaskTestSetup(RemoteCall& call);
Happening DemoSetup(RemoteCall& call);
Happening WavegenSetup(RemoteCall& call);
Happening MeasureSetup(RemoteCall& call);
Happening TimebaseSetup(RemoteCall& call);
Happening DisplaySetup(RemoteCall& call);
Happening ChannelSetup(RemoteCall& call);
Happening AllChannelsSetup(RemoteCall& call);
Happening DigitalSetup(RemoteCall& call);
Happening BusSetup(RemoteCall& call);
// Beside their commands:
Happening SerialBusSetup(RemoteCall& call);
Happening TriggerSetup(RemoteCall& call);
Happening FunctionSetup(RemoteCall& call);

// The queries of all settings that have rows below a header, in the order of these: nothing can be forgotten.
std::string QueriesBelow(std::string_view header, std::span<const CommandRow> rows, const std::string& number = {});

// State and protocol, then all settings of the protocol.
std::string SerialBusQueries(int bus);

// What the trigger answers behind mode and sweep. The rows stand beside the commands.
struct tTriggerQueries {
    const char* queries;
    const char* ownRows = nullptr;  // all below this header as well
};
using cTriggerQueries = cRowsFor<eTrigMode, tTriggerQueries>;

}  // namespace orvista
