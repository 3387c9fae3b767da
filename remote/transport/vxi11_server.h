#pragma once

#include <list>
#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <string_view>

#include "remote/transport/hang_up_watch.h"
#include "remote/transport/rpc_messages.h"
#include "remote/transport/server_port.h"
#include "remote/transport/vxi11_device.h"
#include "runtime/os_threads.h"

namespace orvista {

// Answers the calls of VXI-11's clients, each on a thread of its own: a client that waits for its answer keeps nobody
// else waiting, and can still be told to stop by another connection.
class cVxi11Server {
public:
    // Registered with the computer's port mapper, clients find it by themselves.
    cVxi11Server(cVxi11Device& device, cHangUpWatch& watch, const cServerPort& port, bool isRegistered);
    ~cVxi11Server();

private:
    using tLink = cVxi11Device::tLink;
    struct tClient;
    using Procedure = void (cVxi11Server::*)(tClient&, cXdrReader&, cXdrWriter&);

    void Listen();
    bool SendIdleAway();
    void Serve(tClient& client);
    void Answer(tClient& client, cXdrReader& message, cXdrWriter& reply);
    static Procedure Find(const tRpcCall& call);
    void RequestService();
    void HangUp(tClient& client);
    eVxiError Enter(tClient& client, const cXdrReader& in, tLink link, std::uint32_t flags, std::uint32_t lockLimit);
    struct tGeneric;
    eVxiError Enter(tClient& client, cXdrReader& in, tGeneric& call);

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

    cVxi11Device& mDevice;
    cHangUpWatch& mWatch;
    const cServerPort& mPort;
    const bool mIsRegistered;
    std::mutex mLock;  // guards the clients and their links; nobody calls the device with it
    std::list<tClient> mClients;
    Os::cThread mListener{"tRemVxi11Rpc"};
};

}  // namespace orvista
