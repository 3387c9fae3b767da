#pragma once

// What the file explorer does with a file. On the user-interface thread, with the action lock.

#include <string>

namespace orvista {

// Opens it as what it is: a setup, a mask, a waveform for the generator, a list of labels, a file of remote commands, a
// picture to start with. What it can't open it says.
void OpenFileByType(const std::string& path);

// Runs the lines of a file one after another as remote commands, while everybody else goes on. At the end it tells how
// that went: all lines run, and the first one that failed is named. With `deletes` the file goes when it has run.
void RunCommandFile(const std::string& path, bool deletes = false);

// Asks before it deletes a file of the user's.
void DeleteAfterQuestion(const std::string& path);

}  // namespace orvista
