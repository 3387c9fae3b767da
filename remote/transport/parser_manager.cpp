/*
 * Takes in remote clients and gives each one a place with its own parser and thread. The listener
 * thread accepts telnet and socket clients, and the VXI-11 server hands over its links through
 * ServeLink; both ways meet in StartConnection, whose thread runs InetConnectionHandler until the
 * client has gone. A place is claimed before it is set up for a new client, and released as the
 * last step. Each connection's lock guards its transport pointer, since the listener and the
 * destructor look at it from outside.
 */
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
constexpr tKindNames NamesOf(RemoteTransport::eKind kind) {
    switch (kind) {
        case RemoteTransport::eKind::vxi11:
            return {"tRemVxi11", "VXI11"};
        case RemoteTransport::eKind::telnet:
            return {"tRemTelnet", "Telnet"};
        default:
            return {"tRemSocket", "Socket"};
    }
}

void Note(const RemoteTransport& transport, const char* what) {
    DebugPrintf("%s(%s): %s\n", NamesOf(transport.Kind()).text, transport.PeerName().c_str(), what);
}

void Note(const char* server, const cServerPort& port) {
    DebugPrintf(port.IsOpen() ? "%s Server is running on port %d\n" : "%s Server has no port\n", server, port.Port());
}

std::string Greeting() {
    const std::string description = ctrl::mdnsDescription.Get();
    return description.empty() ? "Welcome!\n" : "Welcome to " + description + "\n";
}

}  // namespace

// Sockets are opened only if telnet got its port. The members' order in the class matters here, as
// mSocketPort asks mTelnetPort.
cJpParserMgr::cJpParserMgr(const tRemoteLanguages& languages, const tRemotePorts& ports)
    : mLanguages(languages),
      mSettings{languages[0]},
      mStringDrivers(std::make_shared<cStringDriverPlaces>(*languages[0], mEverybody)),
      mTelnetPort(ports.listenAddress, ports.telnet),
      mSocketPort(ports.listenAddress, mTelnetPort.IsOpen() ? ports.socket : cServerPort::closed),
      mVxi11Port(ports.listenAddress, ports.vxi11) {
    SetHappeningReporter(mEverybody.get());
    for (tRemConnection& connection : mConnections) {
        ShowErrorsOf(connection.parser.Status());
        // Once for each place and not for each client, because the status registers outlive the
        // clients.
        connection.parser.Status().Report(Happening::powerOn);
    }
    if (mVxi11Port.IsOpen()) {
        const auto serve = [this](std::shared_ptr<cVxi11Link> link) { return ServeLink(std::move(link)); };
        mVxi11 = std::make_unique<cVxi11Server>(serve, mWatch, mVxi11Port, ports.registersVxi11);
    }
    Note("VXI-11", mVxi11Port);
    Note("Telnet", mTelnetPort);
    Note("Sockets", mSocketPort);
    // Last, since the new thread uses the ports and connections at once.
    mListener.Start([this] { Listen(); });
}

cJpParserMgr::~cJpParserMgr() {
    // Both sources of new clients end first, so that no connection starts behind the loops below.
    mListener.Stop();
    mVxi11.reset();
    for (tRemConnection& connection : mConnections) {
        const std::scoped_lock lock(connection.lock);
        if (!connection.transport) continue;
        connection.transport->Close();
        connection.parser.Abandon();
    }
    // A loop of its own: all clients have been told to go by now and end side by side, while this
    // one waits for them in turn.
    for (tRemConnection& connection : mConnections) {
        // A command may still wait for what never comes.
        if (connection.thread && !connection.thread->Join(2s)) connection.thread->Stop();
    }
    SetHappeningReporter(nullptr);
}

bool cJpParserMgr::ServeLink(std::shared_ptr<cVxi11Link> link) {
    // Links have the places from 6 to before 70, so they can't take those of telnet and sockets.
    tRemConnection* const connection = mConnections.Claim(mostSockets, mostSockets + mostLinks);
    if (!connection) return false;
    link->OnAbandoned([connection](bool isAbandoned) { connection->parser.Abandon(isAbandoned); });
    return StartConnection(*connection, std::move(link));
}

void cJpParserMgr::Listen() {
    pollfd ports[] = {{.fd = mTelnetPort.Socket(), .events = POLLIN, .revents = 0},
                      {.fd = mSocketPort.Socket(), .events = POLLIN, .revents = 0}};
    while (!Os::StopRequested()) {
        if (Os::Poll(ports) <= 0) continue;
        if (ports[0].revents) TelSocConnectNotify(mTelnetPort, true);
        if (ports[1].revents) TelSocConnectNotify(mSocketPort, false);
    }
}

void cJpParserMgr::TelSocConnectNotify(const cServerPort& port, bool isTelnet) {
    std::string peerName;
    const int socket = port.Accept(peerName);
    if (socket < 0) return;
    auto transport = std::make_unique<cSocketTransport>(socket, isTelnet, peerName);
    tRemConnection* connection = mConnections.Claim(0, mostSockets);
    if (!connection) connection = ClaimFromIdle();
    Note(*transport, connection ? "connected!" : "rejected");
    // The result isn't needed: if the thread didn't start, StartConnection has already dropped the
    // transport and freed the place.
    if (connection) return void(StartConnection(*connection, std::move(transport)));
    transport->Write("All connections of the instrument are in use.");
    transport->EndMessage(true);
}

// Who only hangs there gives its place to who comes.
cJpParserMgr::tRemConnection* cJpParserMgr::ClaimFromIdle() {
    // Starting at zero with a strict comparison leaves out whoever doesn't hang at all. Of clients
    // that hang for 0, 40 and 90 seconds, the last one is chosen. Links of VXI-11 fail the cast,
    // count as 0 and are never chosen.
    std::chrono::nanoseconds longest = 0ns;
    tRemConnection* idle = nullptr;
    for (tRemConnection& connection : mConnections) {
        const std::scoped_lock lock(connection.lock);
        const auto* const client = dynamic_cast<const cSocketTransport*>(connection.transport.get());
        const std::chrono::nanoseconds hangs = client ? client->Hangs() : 0ns;
        if (hangs > longest) longest = hangs, idle = &connection;
    }
    if (!idle) return nullptr;
    {
        const std::scoped_lock lock(idle->lock);
        // The lock was free between the loops, so the client may have left by itself meanwhile.
        if (idle->transport) idle->transport->Close();
        idle->parser.Abandon();
    }
    tRemConnection* free = nullptr;
    // The old client's thread frees the place by itself, which takes a while. Only the listener's
    // thread claims places of sockets, so nobody else can snatch it. After a second without a free
    // place the newcomer is rejected.
    for (const cDeadline patience(1s); !free && !patience.Expired();) free = mConnections.Claim(0, mostSockets);
    return free;
}

bool cJpParserMgr::StartConnection(tRemConnection& connection, std::shared_ptr<RemoteTransport> transport) {
    // The mark may be left from the client before, and would end the new one's waiting commands at
    // once.
    connection.parser.Abandon(false);
    // The thread of the client before has nothing left to do but to end.
    connection.thread = std::make_unique<Os::cThread>(NamesOf(transport->Kind()).thread);
    {
        const std::scoped_lock lock(connection.lock);
        connection.transport = std::move(transport);
    }
    if (connection.thread->Start([this, &connection] { InetConnectionHandler(connection); })) return true;
    // Without a thread nobody else would give the place back.
    Free(connection);
    return false;
}

void cJpParserMgr::InetConnectionHandler(tRemConnection& connection) {
    // Needs no lock: once this thread runs, only its own Free resets the pointer.
    RemoteTransport& transport = *connection.transport;
    auto* const client = dynamic_cast<cSocketTransport*>(&transport);
    const bool isTelnet = transport.Kind() == RemoteTransport::eKind::telnet;
    if (client) {
        // A telnet client counts as gone as soon as it ends its side, one of a raw socket may
        // still read. Links have no socket here and report through OnAbandoned instead.
        mWatch.Add(client->Socket(), !isTelnet, [&connection] { connection.parser.Abandon(); });
    }
    if (isTelnet) client->Greet(Greeting());

    // The first numbers are left to the string drivers, so the first link, at place 6, reports at
    // their count plus 6.
    const int index = static_cast<int>(cStringDriverPlaces::count + mConnections.IndexOf(connection));
    // Set before the present conditions are reported, so that a change in between isn't missed.
    mEverybody->SetReporter(index, &connection.parser.Status());
    ReportStatusConditions(connection.parser.Status());
    connection.parser.Serve(transport, mSettings);
    mEverybody->SetReporter(index, nullptr);
    // Must come before Free: a late callback would abandon the next client of this place.
    if (client) mWatch.Remove(client->Socket());
    Note(transport, "disconnected!");
    Free(connection);
}

void cJpParserMgr::Free(tRemConnection& connection) {
    {
        const std::scoped_lock lock(connection.lock);
        connection.transport.reset();
    }
    // Last, and outside the connection's lock: from here on another client may claim the place and
    // replace its thread object.
    mConnections.Release(connection);
}

void cJpParserMgr::SetLanguage(int index) {
    // Any index but 0 and 1 throws std::out_of_range before anything has changed; a negative one
    // becomes a huge number in the cast. Clients that come later get the language through
    // mSettings in Serve.
    mSettings.language = mLanguages.at(static_cast<std::size_t>(index));
    for (tRemConnection& connection : mConnections) connection.parser.Follow(mSettings);
}

void cJpParserMgr::SetTrace(bool on) {
    mSettings.isTraced = on;
    for (tRemConnection& connection : mConnections) connection.parser.Follow(mSettings);
    mStringDrivers->SetTrace(on);
}

}  // namespace orvista
