#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

namespace orvista {

// Takes the telnet protocol out of what a client sends. Every option that it asks for or offers is refused, so that
// both sides stay with plain lines.
class cTelnetFilter {
public:
    // Leaves the text alone in the buffer and gives its size. Refusals are added to what is sent back.
    std::size_t Strip(char* data, std::size_t size, std::string& refusals);
    // Text as telnet carries it: the byte that starts a command is doubled.
    static void Append(std::string& output, std::string_view text);

private:
    enum class eState : std::uint8_t { text, afterReturn, command, wanted, offered, declined, option, optionCommand };

    bool Takes(unsigned char byte, std::string& refusals);

    eState mState = eState::text;
};

}  // namespace orvista
