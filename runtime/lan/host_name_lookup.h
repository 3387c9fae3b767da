#pragma once

// The name under which the name server knows an address. Whoever asks again, or cancels, overtakes the lookup that
// runs.

#include <atomic>
#include <cstdint>
#include <mutex>
#include <string>

#include "runtime/message_queue.h"
#include "runtime/os_threads.h"

namespace orvista {

class cHostNameLookup {
public:
    void Start();
    void Stop();

    // Until a name is found the address itself stands for it. Server 0: there is none to ask.
    void Launch(std::uint32_t address, std::uint32_t server);
    void Cancel();                                  // then there is no name
    std::string Name(std::uint32_t address) const;  // empty when another one was looked up

private:
    struct tRequest {
        unsigned number;
        std::uint32_t address, server;
    };
    void Serve();
    std::string Resolve(const tRequest& request) const;
    std::string FindConfirmed(const tRequest& request) const;

    mutable std::mutex mLock;
    std::string mName;
    std::uint32_t mAddress = 0;
    std::atomic<unsigned> mNumber = 0;  // of the lookup that counts
    cMessageQueue<tRequest> mRequests{"host name lookups", 1};
    Os::cThread mThread{"tHostName"};
};

cHostNameLookup& HostNameLookup();

}  // namespace orvista
