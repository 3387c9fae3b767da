#pragma once

#include <atomic>
#include <string>

#include "runtime/services.h"

namespace orvista {

// Brings the instrument up and takes it down, in a fixed order.
class cScopeMgr {
public:
    cScopeMgr();
    bool StartUp(std::string& error);
    void ShutDown();

    // Start-up is over: the setup is recalled and every service answers.
    bool IsStartupDone() const { return mStartupDone; }
    // Called by the user-interface thread once it has recalled the setup and serves.
    void SetUserInterfaceReady() { mUserInterfaceReady = true; }
    bool IsUserInterfaceReady() const { return mUserInterfaceReady; }

private:
    void WaitForUserInterface() const;

    cServiceSequence mServices;
    std::atomic<bool> mStartupDone = false;
    std::atomic<bool> mUserInterfaceReady = false;
};

cScopeMgr& ScopeMgr();

// Both return at once; the instrument then stops in order, from its main thread.
void RequestShutDown();
void RequestRestart();  // and starts anew, as after a power cycle

}  // namespace orvista
