#pragma once

#include <atomic>
#include <functional>
#include <list>
#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <string_view>

#include "remote/transport/hang_up_watch.h"
#include "remote/transport/rpc_messages.h"
#include "remote/transport/server_port.h"
#include "remote/transport/vxi11_link.h"
#include "runtime/os_threads.h"

namespace orvista {

// Answers the calls of VXI-11's clients, each on a thread of its own: a client that waits for its answer keeps nobody
// else waiting, and can still be told to stop by another connection.
class cVxi11Server {
public:
    // Gives a new link to the engine; false when there is no place.
    using ServeLink = std::function<bool(std::shared_ptr<cVxi11Link>)>;

    // Registered with the computer's port mapper, clients find it by themselves.
    cVxi11Server(ServeLink serve, cHangUpWatch& watch, const cServerPort& port, bool isRegistered);
    ~cVxi11Server();

private:
    using tLink = std::uint32_t;
    using LinkPointer = std::shared_ptr<cVxi11Link>;
    class cInterruptChannel;
    struct tClient;
    using Procedure = void (cVxi11Server::*)(tClient&, cXdrReader&, cXdrWriter&);

    void Listen();
    bool SendIdleAway();
    void Serve(tClient& client);
    void Answer(tClient& client, cXdrReader& message, cXdrWriter& reply);
    static Procedure Find(const tRpcCall& call);
    void HangUp(tClient& client);
    LinkPointer Find(tLink id);
    eVxiError OpenLink(tClient& client, tLink& id);
    eVxiError CloseLink(tClient& client, tLink id);

    // What every operation of a link begins with: the link, or why it can't be used.
    struct tEntry {
        LinkPointer link;
        eVxiError error;
    };
    tEntry Enter(tClient& client, const cXdrReader& in, tLink id, std::uint32_t flags, std::uint32_t lockLimit);
    struct tGeneric;
    tEntry Enter(tClient& client, cXdrReader& in, tGeneric& call);
    eVxiError TakeLock(cVxi11Link& link, tLink id, cVxi11Link::tWait limit);
    bool GiveLockBack(tLink id);

    void Nothing(tClient&, cXdrReader&, cXdrWriter&) {}
    void CreateLink(tClient& client, cXdrReader& in, cXdrWriter& out);
    void DestroyLink(tClient& client, cXdrReader& in, cXdrWriter& out);
    void Write(tClient& client, cXdrReader& in, cXdrWriter& out);
    void Read(tClient& client, cXdrReader& in, cXdrWriter& out);
    void ReadStatusByte(tClient& client, cXdrReader& in, cXdrWriter& out);
    void Trigger(tClient& client, cXdrReader& in, cXdrWriter& out);
    void Clear(tClient& client, cXdrReader& in, cXdrWriter& out);
    void RemoteOrLocal(tClient& client, cXdrReader& in, cXdrWriter& out);
    void Lock(tClient& client, cXdrReader& in, cXdrWriter& out);
    void Unlock(tClient& client, cXdrReader& in, cXdrWriter& out);
    void EnableRequests(tClient& client, cXdrReader& in, cXdrWriter& out);
    void DoCommand(tClient& client, cXdrReader& in, cXdrWriter& out);
    void CreateInterruptChannel(tClient& client, cXdrReader& in, cXdrWriter& out);
    void DestroyInterruptChannel(tClient& client, cXdrReader& in, cXdrWriter& out);
    void Abort(tClient& client, cXdrReader& in, cXdrWriter& out);

    const ServeLink mServe;
    cHangUpWatch& mWatch;
    const cServerPort& mPort;
    const bool mIsRegistered;
    std::atomic<tLink> mLockedBy = 0;  // a locked instrument serves one link alone; 0: all
    std::mutex mLock;                  // guards the clients and their links
    std::list<tClient> mClients;
    Os::cThread mListener{"tRemVxi11Rpc"};
};

}  // namespace orvista
