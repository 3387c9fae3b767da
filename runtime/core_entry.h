#pragma once

namespace orvista {

// Results of LaunchOrvista, which are also the program's exit codes.
enum eExitCode : int { exitDone = 0, exitFailed = 1, exitWrongOption = 2, exitRestart = 75 };

}  // namespace orvista

// The core's one entry: runs the instrument until it is told to stop. The arguments follow the program's name.
extern "C" int LaunchOrvista(int count, const char* const* arguments);
