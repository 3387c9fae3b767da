#include "remote/transport/telnet_filter.h"

namespace orvista {
namespace {

enum eCommand : unsigned char {
    optionEnd = 240,
    optionStart = 250,
    will = 251,
    wont = 252,
    doIt = 253,
    dont = 254,
    escape = 255,
};

}  // namespace

std::size_t cTelnetFilter::Strip(char* data, std::size_t size, std::string& refusals) {
    std::size_t kept = 0;
    for (std::size_t i = 0; i < size; ++i) {
        // Enter is sent as a return and a newline, or as a return and a zero.
        const bool isEnter = mState == eState::afterReturn && data[i] == 0;
        if (isEnter) mState = eState::text;
        if (isEnter || Takes(static_cast<unsigned char>(data[i]), refusals)) data[kept++] = isEnter ? '\n' : data[i];
    }
    return kept;
}

// Whether the byte belongs to the text.
bool cTelnetFilter::Takes(unsigned char byte, std::string& refusals) {
    using enum eState;
    const auto refuse = [&](eCommand answer) {
        refusals += {static_cast<char>(escape), static_cast<char>(answer), static_cast<char>(byte)};
        mState = text;
    };
    switch (mState) {
        case text:
        case afterReturn:
            mState = byte == escape ? command : byte == '\r' ? afterReturn : text;
            return byte != escape;
        case command:
            mState = byte == will          ? offered
                     : byte == doIt        ? wanted
                     : byte == wont        ? declined
                     : byte == dont        ? declined
                     : byte == optionStart ? option
                                           : text;
            return byte == escape;
        case wanted:
            refuse(wont);
            return false;
        case offered:
            refuse(dont);
            return false;
        case declined:
            mState = text;
            return false;
        case option:
            if (byte == escape) mState = optionCommand;
            return false;
        case optionCommand:
            mState = byte == optionEnd ? text : option;
            return false;
    }
    return false;
}

void cTelnetFilter::Append(std::string& output, std::string_view text) {
    for (std::size_t at; (at = text.find(static_cast<char>(escape))) != std::string_view::npos;) {
        output.append(text.substr(0, at + 1)) += static_cast<char>(escape);
        text.remove_prefix(at + 1);
    }
    output += text;
}

}  // namespace orvista
