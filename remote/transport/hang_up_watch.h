#pragma once

#include <functional>
#include <map>
#include <mutex>

#include "runtime/os_threads.h"

namespace orvista {

// Notices clients that leave while nobody reads from them, since one of their commands runs.
class cHangUpWatch {
public:
    // The callback runs on the watch's thread and must not wait.
    cHangUpWatch();
    ~cHangUpWatch();

    // Clients of raw sockets may send all they have to say, end their side, and still read the answers. They have left
    // when nothing can be sent to them any more.
    void Add(int socket, bool mayStillRead, std::function<void()> hasLeft);
    void Remove(int socket);  // before it is closed

private:
    struct tClient {
        bool mayStillRead;
        std::function<void()> hasLeft;
    };

    void Run();
    void Look(int socket);

    const int mEvents;
    std::mutex mLock;
    std::map<int, tClient> mClients;  // by socket
    Os::cThread mThread{"tRemWatch"};
};

}  // namespace orvista
