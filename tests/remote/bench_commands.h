#pragma once

#include <string>

#include "remote/commands/command_tree.h"
#include "remote/engine/message_loop.h"
#include "remote/engine/status_module.h"
#include "remote/engine/traffic_log.h"
#include "tests/remote/scripted_transport.h"

// A small command set that shows what the engine understood.
namespace bench {

const orvista::cCommandTree& Commands();
// Brings up the few settings that some of the commands work with.
void StartSettings();

// What the commands received last.
struct tReceived {
    std::string block;
    std::string label;
    int triggers = 0;
};
extern tReceived received;

// One client: transport, status, log and engine. The host notes when the lock is taken and freed, and messages' ends.
struct tClient : orvista::cMessageHost {
    explicit tClient(bool marksEnd = false);

    // Runs what is sent and gives the answers, one line for each message.
    std::string Ask(std::string_view messages);
    // All queued errors, "-113 Undefined header" in a line each.
    std::string Errors();

    void StartCritical(eErrand) override { ++locks; }
    void StopCritical(bool) override { --locks; }
    orvista::Happening MessageEnded() override;

    cScriptedTransport transport;
    orvista::cTrafficLog log{transport};
    orvista::cStatusModule status;
    orvista::cMessageLoop loop;
    int locks = 0;
    int messages = 0;
    orvista::Happening endResult = orvista::Happening::success;
};

}  // namespace bench
