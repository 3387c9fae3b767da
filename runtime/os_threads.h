#pragma once

// Threads of the core: a name, one loop, and a stop that they obey at their own checkpoints.
//
//     Os::cThread tSpooler("tSpooler");
//     tSpooler.Start([] { while (Os::WaitForEvent(Os::eEvent::spoolerRequest)) ...; });

#include <chrono>
#include <functional>
#include <memory>
#include <string>

#include "runtime/os_monitor.h"

namespace orvista::Os {

struct tThreadRecord;

class cThread {
public:
    explicit cThread(std::string name);
    ~cThread();  // stops the thread and waits for its end
    cThread(const cThread&) = delete;
    cThread& operator=(const cThread&) = delete;

    bool Start(std::function<void()> body);  // false while it runs, or when the system refuses another thread
    void RequestStop();                      // ends every wait of the OS layer that the thread is in or comes to
    bool Join(std::chrono::nanoseconds limit = forever);  // false while it still runs
    void Stop();                                          // both; called from the thread itself, it only asks

    bool IsRunning() const;
    bool IsCurrent() const;  // called on this thread?
    const std::string& Name() const;

private:
    std::shared_ptr<tThreadRecord> mRecord;
};

// For the code that runs on a thread. On threads not started here nothing ever asks to stop.
bool StopRequested();
bool Sleep(std::chrono::nanoseconds time);     // false when the thread was told to stop meanwhile
void YieldCpu();                               // leaves the processor to others for a moment, in polling loops
void BusyWait(std::chrono::nanoseconds time);  // for microseconds between register accesses
int StopHandle();                              // becomes readable when the thread is to stop, for poll(); -1: none

}  // namespace orvista::Os
