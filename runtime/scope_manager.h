#pragma once

#include <atomic>
#include <string>

#include "runtime/services.h"

namespace orvista {

// Brings the instrument up and takes it down, in a fixed order. The board is on and identified all the while.
class cScopeMgr {
public:
    cScopeMgr();
    bool StartUp(std::string& error);  // returns when the instrument answers
    void ShutDown();
    std::string Addresses() const { return mServices.Addresses(); }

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

// Both return at once; the main thread then takes the instrument down in order.
void RequestShutDown();
void RequestRestart();  // and it starts anew, as after a power cycle
bool IsShutDownRequested();

}  // namespace orvista
