#pragma once

// Tells the network which services the instrument offers and under which names, by the computer's mDNS service. While
// there is none, nothing is announced; one that starts later is told.

#include <cstdint>
#include <memory>
#include <mutex>
#include <string>

#include "runtime/os_threads.h"

struct AvahiSimplePoll;

namespace orvista {

struct tLanConfig;

struct tAnnouncedNames {
    std::string host, service;  // as wanted, or with a number where somebody else has that name; empty: not announced
};

class cServiceAnnouncer {
public:
    void Announce(const tLanConfig& config);  // in place of what it announced before
    void Stop();                              // and withdraws all
    tAnnouncedNames Names() const;

    struct tWanted {
        std::string hostName, serviceName;  // empty: nothing is to be announced
        std::uint32_t address = 0;
        int interfaceIndex = 0;
        bool operator==(const tWanted&) const = default;
    };

private:
    void Serve();

    mutable std::mutex mLock;
    tWanted mWanted;
    tAnnouncedNames mNames;
    AvahiSimplePoll* mPoll = nullptr;  // of the thread, while it runs
    Os::cThread mThread{"tMdns"};
};

cServiceAnnouncer& ServiceAnnouncer();

}  // namespace orvista
