#pragma once

#include <string>
#include <string_view>

#include "remote/engine/remote_transport.h"

namespace orvista {

// Lets the instrument send a message to itself: reads it from a text and collects the answer in a string.
class cStringStream : public RemoteStream {
public:
    // The text must live as long as it is read.
    void SetInput(std::string_view text) { mInput = text, mPosition = 0; }
    // What goes beyond the limit is dropped.
    void SetOutput(std::string& output, std::size_t limit);

    int Read() override;
    void Unread() override { --mPosition; }
    std::size_t ReadBlock(char* data, std::size_t size) override;
    bool Write(std::string_view text) override;
    Happening EndMessage(bool answered) override;

private:
    std::string_view mInput;
    std::size_t mPosition = 0;  // goes on beyond the end, so that Unread() needs no exception
    std::string* mOutput = nullptr;
    std::size_t mLimit = 0;
};

}  // namespace orvista
