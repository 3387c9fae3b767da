#pragma once

#include <array>
#include <memory>
#include <mutex>
#include <string>

#include "remote/engine/remote_transport.h"
#include "remote/engine/status_module.h"
#include "remote/transport/connection_parser.h"
#include "remote/transport/hang_up_watch.h"
#include "remote/transport/places.h"
#include "remote/transport/server_port.h"
#include "remote/transport/string_driver.h"
#include "runtime/os_threads.h"

namespace orvista {

class cVxi11Link;
class cVxi11Server;

// The command sets that clients can choose from. The instrument's own commands stay with the first one.
using tRemoteLanguages = std::array<const cCommandTree*, 2>;

struct tRemotePorts {
    std::string listenAddress = "127.0.0.1";
    int telnet = 0;  // 0: any free port
    int socket = 0;
    int vxi11 = 0;
    bool registersVxi11 = false;  // clients ask the computer's port mapper for it
};

// All connections of remote programs, and the ports that they come to.
//
// There are four places for commands that the instrument sends to itself, six for telnet and sockets, and others for
// the links of VXI-11.
class cJpParserMgr {
public:
    cJpParserMgr(const tRemoteLanguages& languages, const tRemotePorts& ports);
    ~cJpParserMgr();  // ends all connections
    cJpParserMgr(const cJpParserMgr&) = delete;
    cJpParserMgr& operator=(const cJpParserMgr&) = delete;

    // Where it listens; 0 where it doesn't.
    int TelnetPort() const { return mTelnetPort.Port(); }
    int SocketPort() const { return mSocketPort.Port(); }
    int Vxi11Port() const { return mVxi11Port.Port(); }

    // For the clients outside, at once.
    void SetLanguage(int index);
    void SetTrace(bool on);

    std::shared_ptr<cStringDriverPlaces> StringDrivers() const { return mStringDrivers; }

private:
    static constexpr std::size_t mostSockets = 6, mostLinks = 64;
    static constexpr std::size_t places = cStringDriverPlaces::count + mostSockets + mostLinks;

    struct tRemConnection {
        cJpInetParser parser;
        std::shared_ptr<RemoteTransport> transport;
        std::unique_ptr<Os::cThread> thread;
        std::mutex lock;  // guards the transport, while it comes or goes
    };

    bool ServeLink(std::shared_ptr<cVxi11Link> link);
    void Listen();
    void TelSocConnectNotify(const cServerPort& port, bool isTelnet);
    tRemConnection* ClaimFromIdle();
    bool StartConnection(tRemConnection& connection, std::shared_ptr<RemoteTransport> transport);
    void InetConnectionHandler(tRemConnection& connection);
    void Free(tRemConnection& connection);

    const tRemoteLanguages mLanguages;
    tClientSettings mSettings;
    const std::shared_ptr<cTeeReporter> mEverybody = std::make_shared<cTeeReporter>(static_cast<int>(places));
    const std::shared_ptr<cStringDriverPlaces> mStringDrivers;
    cPlaces<tRemConnection, mostSockets + mostLinks> mConnections;  // those of sockets first
    cHangUpWatch mWatch;
    cServerPort mTelnetPort, mSocketPort, mVxi11Port;
    std::unique_ptr<cVxi11Server> mVxi11;
    Os::cThread mListener{"tRemote"};
};

}  // namespace orvista
