#pragma once

// What viewers do with mouse and keyboard, as input of the front panel. All of it goes through the panel's own queue.

#include <mutex>
#include <optional>

#include "registers/front_panel.h"
#include "runtime/timer.h"
#include "web/remote_panel/vnc_protocol.h"

namespace orvista {

class cVncScopeEvents {
public:
    void Handle(const vnc::tEvent& event);  // keys, pointer and panel commands

private:
    void HandlePointer(const vnc::tEvent::tPointer& pointer);
    void PressSoftkey(vnc::tPoint at);
    void ReleaseSoftkey(vnc::tPoint at);
    void HoldSoftkey();  // long enough to read its help

    std::uint32_t mButtons = 0;

    std::mutex mLock;
    std::optional<eToken> mPressed;  // the softkey that the left button holds down
    bool mIsHeld = false;            // and its help is shown
    Os::cTimer mHold{"sHeldSoftkey", std::chrono::seconds(1), [this] { HoldSoftkey(); }};
};

}  // namespace orvista
