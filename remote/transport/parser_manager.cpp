#include "remote/transport/parser_manager.h"

#include <poll.h>

#include "remote/engine/happening_reports.h"
#include "remote/transport/remote_events.h"
#include "remote/transport/socket_transport.h"
#include "remote/transport/vxi11_server.h"
#include "runtime/clocks.h"
#include "runtime/debug_output.h"
#include "runtime/handle_waiter.h"
#include "settings/lan/lan_controls.h"

namespace orvista {
namespace {

using namespace std::chrono_literals;

struct tKindNames {
    const char *thread, *text;
};
constexpr tKindNames namesOf(RemoteTransport::eKind kind) {
    switch (kind) {
        case RemoteTransport::eKind::vxi11:
            return {"tRemVxi11", "VXI11"};
        case RemoteTransport::eKind::telnet:
            return {"tRemTelnet", "Telnet"};
        default:
            return {"tRemSocket", "Socket"};
    }
}

void note(const RemoteTransport& transport, const char* what) {
    debugPrintf("%s(%s): %s\n", namesOf(transport.kind()).text, transport.peerName().c_str(), what);
}

void note(const char* server, const cServerPort& port) {
    debugPrintf(port.IsOpen() ? "%s Server is running on port %d\n" : "%s Server has no port\n", server, port.Port());
}

std::string greeting() {
    const std::string description = ctrl::mdnsDescription.Get();
    return description.empty() ? "Welcome!\n" : "Welcome to " + description + "\n";
}

}  // namespace

cJpParserMgr::cJpParserMgr(const tRemoteLanguages& languages, const tRemotePorts& ports)
    : mLanguages(languages),
      mSettings{languages[0]},
      mStringDrivers(std::make_shared<cStringDriverPlaces>(*languages[0], mEverybody)),
      mTelnetPort(ports.listenAddress, ports.telnet),
      mSocketPort(ports.listenAddress, mTelnetPort.IsOpen() ? ports.socket : cServerPort::closed),
      mVxi11Port(ports.listenAddress, ports.vxi11) {
    setHappeningReporter(mEverybody.get());
    for (tRemConnection& connection : mConnections) {
        ShowErrorsOf(connection.parser.status());
        connection.parser.status().Report(Happening::powerOn);
    }
    if (mVxi11Port.IsOpen()) {
        const auto serve = [this](std::shared_ptr<cVxi11Link> link) { return ServeLink(std::move(link)); };
        mVxi11 = std::make_unique<cVxi11Server>(serve, mWatch, mVxi11Port, ports.registersVxi11);
    }
    note("VXI-11", mVxi11Port);
    note("Telnet", mTelnetPort);
    note("Sockets", mSocketPort);
    mListener.Start([this] { Listen(); });
}

cJpParserMgr::~cJpParserMgr() {
    mListener.Stop();
    mVxi11.reset();
    for (tRemConnection& connection : mConnections) {
        const std::scoped_lock lock(connection.lock);
        if (!connection.transport) continue;
        connection.transport->close();
        connection.parser.Abandon();
    }
    for (tRemConnection& connection : mConnections) {
        // A command may still wait for what never comes.
        if (connection.thread && !connection.thread->Join(2s)) connection.thread->Stop();
    }
    setHappeningReporter(nullptr);
}

bool cJpParserMgr::ServeLink(std::shared_ptr<cVxi11Link> link) {
    tRemConnection* const connection = mConnections.Claim(mostSockets, mostSockets + mostLinks);
    if (!connection) return false;
    link->onAbandoned([connection](bool isAbandoned) { connection->parser.Abandon(isAbandoned); });
    return StartConnection(*connection, std::move(link));
}

void cJpParserMgr::Listen() {
    pollfd ports[] = {{.fd = mTelnetPort.Socket(), .events = POLLIN, .revents = 0},
                      {.fd = mSocketPort.Socket(), .events = POLLIN, .revents = 0}};
    while (!Os::StopRequested()) {
        if (Os::Poll(ports) <= 0) continue;
        if (ports[0].revents) telSocConnectNotify(mTelnetPort, true);
        if (ports[1].revents) telSocConnectNotify(mSocketPort, false);
    }
}

void cJpParserMgr::telSocConnectNotify(const cServerPort& port, bool isTelnet) {
    std::string peerName;
    const int socket = port.Accept(peerName);
    if (socket < 0) return;
    auto transport = std::make_unique<cSocketTransport>(socket, isTelnet, peerName);
    tRemConnection* connection = mConnections.Claim(0, mostSockets);
    if (!connection) connection = ClaimFromIdle();
    note(*transport, connection ? "connected!" : "rejected");
    if (connection) return void(StartConnection(*connection, std::move(transport)));
    transport->write("All connections of the instrument are in use.");
    transport->endMessage(true);
}

// Who only hangs there gives its place to who comes.
cJpParserMgr::tRemConnection* cJpParserMgr::ClaimFromIdle() {
    std::chrono::nanoseconds longest = 0ns;
    tRemConnection* idle = nullptr;
    for (tRemConnection& connection : mConnections) {
        const std::scoped_lock lock(connection.lock);
        const auto* const client = dynamic_cast<const cSocketTransport*>(connection.transport.get());
        const std::chrono::nanoseconds hangs = client ? client->hangs() : 0ns;
        if (hangs > longest) longest = hangs, idle = &connection;
    }
    if (!idle) return nullptr;
    {
        const std::scoped_lock lock(idle->lock);
        if (idle->transport) idle->transport->close();
        idle->parser.Abandon();
    }
    tRemConnection* free = nullptr;
    for (const cDeadline patience(1s); !free && !patience.Expired();) free = mConnections.Claim(0, mostSockets);
    return free;
}

bool cJpParserMgr::StartConnection(tRemConnection& connection, std::shared_ptr<RemoteTransport> transport) {
    connection.parser.Abandon(false);
    // The thread of the client before has nothing left to do but to end.
    connection.thread = std::make_unique<Os::cThread>(namesOf(transport->kind()).thread);
    {
        const std::scoped_lock lock(connection.lock);
        connection.transport = std::move(transport);
    }
    if (connection.thread->Start([this, &connection] { inetConnectionHandler(connection); })) return true;
    Free(connection);
    return false;
}

void cJpParserMgr::inetConnectionHandler(tRemConnection& connection) {
    RemoteTransport& transport = *connection.transport;
    auto* const client = dynamic_cast<cSocketTransport*>(&transport);
    const bool isTelnet = transport.kind() == RemoteTransport::eKind::telnet;
    if (client) {
        mWatch.Add(client->socket(), !isTelnet, [&connection] { connection.parser.Abandon(); });
    }
    if (isTelnet) client->greet(greeting());

    const int index = static_cast<int>(cStringDriverPlaces::count + mConnections.IndexOf(connection));
    mEverybody->SetReporter(index, &connection.parser.status());
    ReportStatusConditions(connection.parser.status());
    connection.parser.Serve(transport, mSettings);
    mEverybody->SetReporter(index, nullptr);
    if (client) mWatch.Remove(client->socket());
    note(transport, "disconnected!");
    Free(connection);
}

void cJpParserMgr::Free(tRemConnection& connection) {
    {
        const std::scoped_lock lock(connection.lock);
        connection.transport.reset();
    }
    mConnections.Release(connection);
}

void cJpParserMgr::SetLanguage(int index) {
    mSettings.language = mLanguages.at(static_cast<std::size_t>(index));
    for (tRemConnection& connection : mConnections) connection.parser.Follow(mSettings);
}

void cJpParserMgr::SetTrace(bool on) {
    mSettings.isTraced = on;
    for (tRemConnection& connection : mConnections) connection.parser.Follow(mSettings);
    mStringDrivers->SetTrace(on);
}

}  // namespace orvista
