#pragma once

#include <chrono>
#include <mutex>
#include <optional>
#include <string>
#include <thread>

#include "web/remote_panel/vnc_protocol.h"

// This program's end of what it shares with the instrument's core.
class cCoreLink {
public:
    explicit cCoreLink(const std::string& instance)
        : mData(orvista::vnc::sharedDataName + instance, mData.guest),
          mEvents(orvista::vnc::eventQueueName + instance, mEvents.guest),
          mControl(orvista::vnc::controlQueueName + instance, mControl.guest) {}
    bool IsOpen() const { return mData && mEvents && mControl; }
    const orvista::vnc::tSharedData& Data() const { return *mData; }

    // What the core would do, had it ended in order.
    void RemoveNames() {
        mData.RemoveName();
        mEvents.RemoveName();
        mControl.RemoveName();
    }

    // While the core is busy for a moment, keys wait; from somebody who holds one down for long some are lost.
    bool Send(const orvista::vnc::tEvent& event) {
        const std::scoped_lock lock(mSendLock);
        for (int patienceMs = 50; patienceMs > 0; --patienceMs) {
            if (mEvents->Send(event)) return true;
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return false;
    }

    std::optional<orvista::vnc::tControlMessage> Receive(std::chrono::milliseconds limit) {
        return mControl->Receive(limit);
    }
    void WakeReceiver() { mControl->Wake(); }

private:
    orvista::vnc::cSharedMemory<orvista::vnc::tSharedData> mData;
    orvista::vnc::cSharedMemory<orvista::vnc::tEventQueue> mEvents;
    orvista::vnc::cSharedMemory<orvista::vnc::tControlQueue> mControl;
    std::mutex mSendLock;
};
