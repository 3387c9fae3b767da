#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "remote/engine/remote_transport.h"

// A connection without a bus: plays bytes and stream events to the engine and keeps what it answers.
class cScriptedTransport : public orvista::RemoteTransport {
public:
    // Whether END marks messages, as on VXI-11 and USB, or newlines do, as on sockets.
    explicit cScriptedTransport(bool marksEnd = false) : mMarksEnd(marksEnd) {}

    cScriptedTransport& Send(std::string_view bytes) {
        for (const unsigned char c : bytes) mInput.push_back(c);
        return *this;
    }
    cScriptedTransport& Send(orvista::eStreamEvent event) {
        mInput.push_back(event);
        return *this;
    }
    // All answers so far. "<" stands where an answer was announced, a newline where it was ended.
    std::string TakeOutput() { return std::exchange(mOutput, {}); }
    std::size_t UnreadSymbols() const { return mInput.size() - mPosition; }

    int Read() override {
        mIsAtEnd = mPosition == mInput.size();
        return mIsAtEnd ? static_cast<int>(orvista::eventClosed) : mInput[mPosition++];
    }
    void Unread() override { mPosition -= mIsAtEnd ? 0 : 1; }
    std::size_t ReadBlock(char* data, std::size_t size) override {
        std::size_t count = 0;
        while (count < size && mPosition < mInput.size() && mInput[mPosition] < 256) {
            data[count++] = static_cast<char>(mInput[mPosition++]);
        }
        return count;
    }
    bool MarksEnd() const override { return mMarksEnd; }
    void BeginAnswer() override { mOutput += '<'; }
    bool Write(std::string_view text) override {
        mOutput += text;
        return true;
    }
    orvista::Happening EndMessage(bool answered) override {
        if (answered) mOutput += '\n';
        return orvista::Happening::success;
    }
    eKind Kind() const override { return mMarksEnd ? eKind::vxi11 : eKind::socket; }
    std::string PeerName() const override { return "script"; }
    void Close() override { mInput.clear(), mPosition = 0; }

private:
    bool mMarksEnd;
    std::vector<int> mInput;
    std::size_t mPosition = 0;
    bool mIsAtEnd = false;
    std::string mOutput;
};
