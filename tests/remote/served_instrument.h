#pragma once

#include <atomic>
#include <memory>

#include "remote/commands/command_tree.h"
#include "remote/transport/parser_manager.h"

// Ports of an instrument that knows a few commands.
namespace served {

//     *IDN?                  identity
//     :LEVel n, :LEVel?      keeps a number
//     :WAIT                  as an acquisition without a trigger: only an abort ends it
//     :STOP                  aborts what others wait for
//     :WAIT?                 answers 1 after a fifth of a second
//     :MANY?                 16 megabytes
//     :SERVice mask          which bits of the status byte request service
//     :SYSTem:ERRor?         the number of the oldest error
//     :LANGuage?             identity, in the second command set
extern std::atomic<int> waits, level;
inline constexpr char identity[] = "MAKER,MODEL,0,1.0\n";

struct tInstrument {
    tInstrument();
    ~tInstrument();

    const orvista::cCommandTree main, other;
    std::unique_ptr<orvista::cJpParserMgr> manager;
    const int socketPort, telnetPort, vxi11Port;
};

}  // namespace served
