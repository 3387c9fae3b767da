#pragma once

#include <string>

namespace orvista {

// As they are without --port-offset.
constexpr int telnetPort = 5024, socketPort = 5025, vxi11Port = 5026, debugServerPort = 5810, pagePort = 5850,
              vncPort = 5900;

bool CanListenOn(const std::string& address, int port);  // port 0: any
// Another program's port that this run needs; 0 when all are free. Waits a little for one that is just ending.
int FindPortInUse();

}  // namespace orvista
