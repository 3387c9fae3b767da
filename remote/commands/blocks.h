#pragma once

#include <string>

#include "remote/commands/command_row.h"
#include "remote/engine/remote_call.h"

namespace orvista {

// Files and other data of any content, as commands take and answer them.

// Keeps a block parameter; its Text() is valid while the command runs. "Too much data" above 64 MB.
Happening KeepBlock(cBlockInput& input, tScpiParam& parameter);

// The last item of an answer: data with its length before it, "#800001000...". Without data there is none to answer.
// The command is what a program would send with this block.
Happening AnswerBlock(RemoteCall& call, std::string data, const char* command = "");
// The same for a list, of which an empty one is an answer, too.
Happening AnswerList(RemoteCall& call, std::string data, const char* command = "");
// Likewise the content of a file, by its instrument path.
Happening AnswerFile(RemoteCall& call, std::string_view path);

// The head of a block of so many bytes, for whoever writes it by himself.
std::string BlockHead(std::size_t size);

namespace rows {
inline constexpr Parameter Block = BlockReadBy(KeepBlock);
}

}  // namespace orvista
