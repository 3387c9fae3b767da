#pragma once

#include <chrono>
#include <mutex>
#include <optional>
#include <string>

#include "web/remote_panel/vnc_protocol.h"

namespace orvista {

// The core's end of what it shares with the VNC server program. Events are received by tVnc alone; any thread sends.
class cVncServerManager {
public:
    explicit cVncServerManager(const std::string& instance);
    bool IsOpen() const { return mData && mEvents && mControl; }

    std::optional<vnc::tEvent> Receive(std::chrono::milliseconds limit) { return mEvents->Receive(limit); }
    void WakeReceiver() { mEvents->Wake(); }

    void Describe(const std::string& instrument);  // before the server starts
    void CopyScreen();                             // and tells the server
    void Send(const vnc::tControlMessage& message);

private:
    void CopyColours();

    vnc::cSharedMemory<vnc::tSharedData> mData;
    vnc::cSharedMemory<vnc::tEventQueue> mEvents;
    vnc::cSharedMemory<vnc::tControlQueue> mControl;
    std::mutex mSendLock;
    std::optional<std::uint32_t> mColourVersion;  // of the colours that the server has
};

}  // namespace orvista
