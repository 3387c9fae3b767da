#pragma once

// What remote programs sent and got, for the panel and for a file. The settings remoteLog... say where it goes.

#include <span>
#include <string>
#include <vector>

namespace orvista {

// The remote side hands each message over when it has ended: what came, what was wrong with it, what was answered.
void WriteRemoteLog(std::span<const std::string> lines);

// The last lines for the screen, numbered, the oldest first. 80 are kept.
std::vector<std::string> GetRemoteLogLines(std::size_t wanted);
void ClearRemoteLogLines();

// The file that lines go to from now on, by its instrument path. False with the thread's last file error.
bool OpenRemoteLogFile(const std::string& path, bool append);
void CloseRemoteLogFile();

}  // namespace orvista
