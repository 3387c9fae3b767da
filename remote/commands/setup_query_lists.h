#pragma once

#include "controls/enumerations/serial_bus.h"
#include "controls/rows_for.h"
#include "hardware/trigger/trigger_setup.h"
#include "remote/engine/remote_call.h"

namespace orvista {

// Handlers of the queries that answer the setup of a whole subsystem, ":TIMebase?" for instance: the commands that
// would restore it. What belongs to it depends on how the instrument is set. Those for one of several channels or buses
// take the header's number.
Happening maskTestSetup(RemoteCall& call);
Happening demoSetup(RemoteCall& call);
Happening wavegenSetup(RemoteCall& call);
Happening measureSetup(RemoteCall& call);
Happening timebaseSetup(RemoteCall& call);
Happening displaySetup(RemoteCall& call);
Happening channelSetup(RemoteCall& call);
Happening allChannelsSetup(RemoteCall& call);
Happening digitalSetup(RemoteCall& call);
Happening busSetup(RemoteCall& call);
Happening serialBusSetup(RemoteCall& call);
Happening functionSetup(RemoteCall& call);
Happening triggerSetup(RemoteCall& call);

// What a bus answers behind its state and protocol, and the trigger behind mode and sweep. Their rows stand beside the
// commands.
struct tBusQueries {
    const char* queries;
};
using cBusQueries = cRowsFor<eSerialDecodeMode, tBusQueries>;

struct tTriggerQueries {
    const char* queries;
};
using cTriggerQueries = cRowsFor<eTrigMode, tTriggerQueries>;

}  // namespace orvista
