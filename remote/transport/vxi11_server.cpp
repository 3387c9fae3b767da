/*
 * Serves VXI-11 calls over RPC on one port. Listen accepts connections and gives each a thread, on
 * which Serve receives a record, Answer checks the call and picks its procedure, and that
 * procedure reads its arguments from one XDR stream and writes its results to another. Operations
 * on a link pass through Enter, which looks it up among the client's own and waits while another
 * link holds the device lock in mLockedBy. mLock guards the clients and their links; it is let go
 * before a thread waits on a link, since HangUp and GiveLockBack need it to end such a wait.
 */
#include "remote/transport/vxi11_server.h"

#include <netinet/in.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/socket.h>
#include <sys/time.h>
#include <unistd.h>

#include <algorithm>
#include <limits>
#include <random>

#include "remote/transport/port_mapper.h"
#include "remote/transport/socket_transport.h"
#include "runtime/clocks.h"
#include "runtime/debug_output.h"
#include "runtime/handle_waiter.h"

namespace orvista {
namespace {

using namespace std::chrono_literals;
using tWait = cVxi11Link::tWait;

constexpr std::uint32_t coreProgram = 0x0607AF, abortProgram = 0x0607B0, requestService = 30;
constexpr std::size_t mostClients = 32, mostBytes = 256 * 1024, longestHandle = 40;
// Greater than any time of the clock, so in SendIdleAway a client in work sorts behind the idle
// ones.
constexpr std::int64_t served = std::numeric_limits<std::int64_t>::max();  // at this moment
enum eFlag : std::uint32_t { waitsForLock = 1, isEnd = 8, hasStopCharacter = 128 };

constexpr std::uint32_t Code(eVxiError error) {
    return static_cast<std::uint32_t>(error);
}

tWait LockWait(std::uint32_t flags, std::uint32_t limit) {
    // Without the flag the limit named in the call is ignored, and no time is left for waiting.
    return tWait(flags & waitsForLock ? limit : 0);
}

// A connection to a port of the computer at the other end; -1 when nobody answers there.
int ConnectBack(int socket, std::uint16_t port) {
    sockaddr_storage peer{};
    socklen_t size = sizeof peer;
    if (getpeername(socket, reinterpret_cast<sockaddr*>(&peer), &size) != 0) return -1;
    // The port stands in the same place in both kinds of address.
    reinterpret_cast<sockaddr_in*>(&peer)->sin_port = htons(port);
    const int channel = ::socket(peer.ss_family, SOCK_STREAM | SOCK_CLOEXEC, 0);
    const timeval limit{.tv_sec = 3, .tv_usec = 0};
    // On Linux the send timeout bounds connect as well, so a computer that does not answer holds
    // the client's thread for about 3 seconds.
    setsockopt(channel, SOL_SOCKET, SO_SNDTIMEO, &limit, sizeof limit);
    if (connect(channel, reinterpret_cast<sockaddr*>(&peer), size) == 0) return channel;
    close(channel);
    return -1;
}

bool IsDeviceName(std::string_view name) {
    return name == "inst0" || name == "gpib0,7";
}

}  // namespace

// How a client hears that its links want service.
class cVxi11Server::cInterruptChannel {
public:
    ~cInterruptChannel() { Close(); }

    // Expects that no channel is open: a socket held already would be overwritten without being
    // closed. CreateInterruptChannel therefore asks IsOpen first.
    void Open(int socket, std::uint32_t program, std::uint32_t version) {
        const std::scoped_lock lock(mLock);
        mSocket = socket;
        mCall = {.id = 0, .program = program, .version = version, .procedure = requestService};
    }
    bool IsOpen() const {
        const std::scoped_lock lock(mLock);
        return mSocket >= 0;
    }
    void Close() {
        const std::scoped_lock lock(mLock);
        if (mSocket >= 0) close(std::exchange(mSocket, -1));
    }
    void Enable(tLink link, std::string_view handle) {
        const std::scoped_lock lock(mLock);
        mHandles[link] = handle;
    }
    void Disable(tLink link) {
        const std::scoped_lock lock(mLock);
        mHandles.erase(link);
    }
    // Never waits. What clients answer is of no interest.
    void Request(tLink link) {
        const std::scoped_lock lock(mLock);
        const auto handle = mHandles.find(link);
        if (mSocket < 0 || handle == mHandles.end()) return;
        // Drained so that answers do not pile up in the socket's buffer; MSG_DONTWAIT ends the
        // loop as soon as it is empty.
        char answers[256];
        while (recv(mSocket, answers, sizeof answers, MSG_DONTWAIT) > 0) continue;
        cXdrWriter call;
        ++mCall.id;
        WriteRpcCall(call, mCall);
        call.Add(handle->second);
        SendRpcRecord(mSocket, call.Bytes(), false);
    }

private:
    mutable std::mutex mLock;
    int mSocket = -1;
    tRpcCall mCall{};
    std::map<tLink, std::string> mHandles;
};

struct cVxi11Server::tClient {
    // The thread and the hang-up callback keep references to this object, so it must stay in place
    // in mClients until its thread has ended.
    tClient(int client, std::string name) : socket(client), peerName(std::move(name)) {}

    int socket;  // -1: it has gone
    const std::string peerName;
    std::map<tLink, LinkPointer> links;
    // Shared with the service request callbacks of the links, which may still be called after this
    // client is gone. Once closed, the channel ignores them.
    const std::shared_ptr<cInterruptChannel> interrupts = std::make_shared<cInterruptChannel>();
    std::int64_t silentSince = GetTimeMs();
    Os::cThread thread{"tRemVxi11Rpc"};
};

struct cVxi11Server::tGeneric {
    tLink link;
    std::uint32_t flags, lockLimit;
    tWait limit;
};

cVxi11Server::cVxi11Server(ServeLink serve, cHangUpWatch& watch, const cServerPort& port, bool isRegistered)
    : mServe(std::move(serve)),
      mWatch(watch),
      mPort(port),
      mIsRegistered(isRegistered && RegisterRpcProgram(coreProgram, port.Port()) &&
                    RegisterRpcProgram(abortProgram, port.Port())) {
    // Here isRegistered is the parameter: false means that registering was not wanted, true that
    // it was tried and failed.
    const char* const reason = isRegistered ? "no port mapper runs here" : "the port mapper names one instrument only";
    if (!mIsRegistered) DebugPrintf("VXI-11: clients have to know the port, since %s\n", reason);
    mListener.Start([this] { Listen(); });
}

cVxi11Server::~cVxi11Server() {
    if (mIsRegistered) {
        for (const std::uint32_t program : {coreProgram, abortProgram}) UnregisterRpcProgram(program);
    }
    // Listen alone adds and removes clients, so it has to stop before the list is walked without
    // the lock. The joins below must not hold mLock, because Serve takes it once more before it
    // ends.
    mListener.Stop();
    {
        const std::scoped_lock lock(mLock);
        for (tClient& client : mClients) {
            shutdown(client.socket, SHUT_RDWR);
            client.thread.RequestStop();
        }
    }
    for (tClient& client : mClients) client.thread.Join();
}

// --- Connections

void cVxi11Server::Listen() {
    while (!Os::StopRequested()) {
        if (!Os::WaitReadable(mPort.Socket())) continue;
        std::string peerName;
        const int socket = mPort.Accept(peerName);
        const std::scoped_lock lock(mLock);
        // Clients that have gone stay in the list until the next connection comes. They are
        // removed on the listener's thread, not on their own.
        mClients.remove_if([](const tClient& client) { return !client.thread.IsRunning(); });
        if (socket < 0) continue;
        // SendIdleAway only shuts a socket down, and the entry goes in a later round. So the list
        // can hold 33 clients for a while.
        if (mClients.size() >= mostClients && !SendIdleAway()) {
            close(socket);
            continue;
        }
        tClient& client = mClients.emplace_back(socket, peerName);
        client.thread.Start([this, &client] { Serve(client); });
    }
}

// As other connections do, who only hangs there gives its place to who comes. Who waits for a request for service
// stays. With the lock.
bool cVxi11Server::SendIdleAway() {
    constexpr std::int64_t patience = 10'000;
    const auto endOfPatience = [](const tClient& client) {
        if (client.silentSince == served || client.interrupts->IsOpen()) return served;
        // A client without links that fell silent at 5'000 ms may be sent away from 15'000 ms on;
        // one with links gets longestPause instead.
        return client.silentSince + (client.links.empty() ? patience : std::chrono::milliseconds(longestPause).count());
    };
    tClient& idle = *std::ranges::min_element(mClients, {}, endOfPatience);
    if (GetTimeMs() < endOfPatience(idle)) return false;
    // Marks it as chosen, so that the next newcomer does not pick the same client while its thread
    // is still ending.
    idle.silentSince = served;
    shutdown(idle.socket, SHUT_RDWR);
    return true;
}

void cVxi11Server::Serve(tClient& client) {
    const auto note = [&](std::int64_t since) {
        const std::scoped_lock lock(mLock);
        client.silentSince = since;
    };
    const timeval patience{.tv_sec = 60, .tv_usec = 0};
    SetUpSocket(client.socket);
    setsockopt(client.socket, SOL_SOCKET, SO_SNDTIMEO, &patience, sizeof patience);
    // This thread does not read the socket while a procedure waits. A client that hangs up
    // meanwhile is noticed through the watch, whose HangUp ends the wait.
    mWatch.Add(client.socket, false, [this, &client] { HangUp(client); });
    std::string message;
    while (ReceiveRpcRecord(client.socket, message, mostBytes + 1024)) {
        note(served);
        cXdrReader call(message);
        cXdrWriter reply;
        Answer(client, call, reply);
        // An empty reply means that the record was no call. There is nothing to answer, so the
        // connection ends.
        if (reply.Bytes().empty() || !SendRpcRecord(client.socket, reply.Bytes())) break;
        note(GetTimeMs());
    }
    // Taken off the watch before the descriptor is closed, since its number may then go to another
    // connection. The HangUp that follows catches links opened after the watch called it;
    // otherwise it finds an empty map.
    mWatch.Remove(client.socket);
    HangUp(client);
    client.interrupts->Close();
    const std::scoped_lock lock(mLock);
    // Under the lock, because SendIdleAway and the destructor shut this socket down under it. They
    // see either an open descriptor or -1, not a number that has been reused.
    close(std::exchange(client.socket, -1));
}

// Also while the client's own thread waits for an answer to one of them.
void cVxi11Server::HangUp(tClient& client) {
    std::map<tLink, LinkPointer> links;
    {
        const std::scoped_lock lock(mLock);
        // Swapping lets two calls of HangUp share no link. The rest runs without the lock, as
        // GiveLockBack takes it itself.
        links.swap(client.links);
    }
    for (const auto& [id, link] : links) {
        // Leave has to come first: from then on WaitFor ends with unknownLink before it looks at
        // its condition, so a TakeLock still waiting cannot take the lock again after it was given
        // back.
        link->Leave();
        GiveLockBack(id);
    }
}

// --- Calls

cVxi11Server::Procedure cVxi11Server::Find(const tRpcCall& call) {
    if (call.procedure == 0) return &cVxi11Server::Nothing;
    if (call.program == abortProgram) return call.procedure == 1 ? &cVxi11Server::Abort : nullptr;
    switch (call.procedure) {
        case 10:
            return &cVxi11Server::CreateLink;
        case 11:
            return &cVxi11Server::Write;
        case 12:
            return &cVxi11Server::Read;
        case 13:
            return &cVxi11Server::ReadStatusByte;
        case 14:
            return &cVxi11Server::Trigger;
        case 15:
            return &cVxi11Server::Clear;
        case 16:
        case 17:
            return &cVxi11Server::RemoteOrLocal;
        case 18:
            return &cVxi11Server::Lock;
        case 19:
            return &cVxi11Server::Unlock;
        case 20:
            return &cVxi11Server::EnableRequests;
        case 22:
            return &cVxi11Server::DoCommand;
        case 23:
            return &cVxi11Server::DestroyLink;
        case 25:
            return &cVxi11Server::CreateInterruptChannel;
        case 26:
            return &cVxi11Server::DestroyInterruptChannel;
        default:
            return nullptr;
    }
}

// Writes nothing when the message is no call at all.
void cVxi11Server::Answer(tClient& client, cXdrReader& message, cXdrWriter& reply) {
    tRpcCall call;
    if (!ReadRpcCall(message, call)) return;
    const bool isKnown = call.program == coreProgram || call.program == abortProgram;
    const Procedure procedure = Find(call);
    // The first failing check decides: a call of version 2 with an unknown procedure is answered
    // with otherVersion.
    eRpcReply kind = !isKnown            ? eRpcReply::noProgram
                     : call.version != 1 ? eRpcReply::otherVersion
                     : !procedure        ? eRpcReply::noProcedure
                                         : eRpcReply::success;
    cXdrWriter result;
    if (kind == eRpcReply::success) (this->*procedure)(client, message, result);
    // Known only after the procedure has read its arguments. That is why results go into a writer
    // of their own, which is dropped when the arguments were too short.
    if (!message.IsComplete()) kind = eRpcReply::badArguments;
    WriteRpcReply(reply, call, kind);
    if (kind == eRpcReply::success) reply.Append(result.Bytes());
}

cVxi11Server::tEntry cVxi11Server::Enter(tClient& client, const cXdrReader& in, tLink id, std::uint32_t flags,
                                         std::uint32_t lockLimit) {
    // Callers must have read all their arguments by now, so that a truncated call ends here before
    // it touches the link.
    if (!in.IsComplete()) return {{}, eVxiError::parameter};
    LinkPointer link;
    {
        const std::scoped_lock lock(mLock);
        const auto found = client.links.find(id);
        if (found == client.links.end()) return {{}, eVxiError::unknownLink};
        // The copied pointer keeps the link alive when CloseLink or HangUp removes it from the map
        // during the wait.
        link = found->second;
    }
    const auto isFree = [&] { return !mLockedBy || mLockedBy == id; };
    const eVxiError error = link->WaitFor(LockWait(flags, lockLimit), isFree);
    if (error == eVxiError::none) return {link, error};
    // When link 7 holds the lock and link 5 calls without waitsForLock, the wait has a limit of 0,
    // times out and is reported as lockedByAnother.
    return {{}, error == eVxiError::timeout ? eVxiError::lockedByAnother : error};
}

cVxi11Server::tEntry cVxi11Server::Enter(tClient& client, cXdrReader& in, tGeneric& call) {
    call.link = in.Number();
    call.flags = in.Number();
    call.lockLimit = in.Number();
    call.limit = tWait(in.Number());
    return Enter(client, in, call.link, call.flags, call.lockLimit);
}

eVxiError cVxi11Server::TakeLock(cVxi11Link& link, tLink id, tWait limit) {
    const eVxiError error = link.WaitFor(limit, [&] {
        // Set to 0 for each try, since a failed exchange writes the present holder into it. If
        // that is the link itself, locking again succeeds.
        tLink holder = 0;
        return mLockedBy.compare_exchange_strong(holder, id) || holder == id;
    });
    return error == eVxiError::timeout ? eVxiError::lockedByAnother : error;
}

bool cVxi11Server::GiveLockBack(tLink id) {
    // Succeeds only for the holder; for another link it changes nothing and wakes nobody.
    if (!mLockedBy.compare_exchange_strong(id, 0)) return false;
    const std::scoped_lock lock(mLock);
    // Each waiting link sleeps in its own monitor, so all of them have to be woken to look at
    // mLockedBy again.
    for (const tClient& client : mClients) {
        for (const auto& [other, link] : client.links) link->Wake();
    }
    return true;
}

cVxi11Server::LinkPointer cVxi11Server::Find(tLink id) {
    const std::scoped_lock lock(mLock);
    // Goes through all clients, since an abort arrives on another connection than the call it is
    // to end.
    for (const tClient& client : mClients) {
        const auto found = client.links.find(id);
        if (found != client.links.end()) return found->second;
    }
    return {};
}

eVxiError cVxi11Server::OpenLink(tClient& client, tLink& id) {
    // Nobody can guess another client's link.
    std::random_device random;
    // The shift keeps the top bit clear, so the number stays positive in a signed 32-bit integer
    // too. A 0 is drawn again, because it stands for nobody in mLockedBy and for no link in the
    // reply of CreateLink.
    do id = random() >> 1;
    while (id == 0 || Find(id));
    const auto link = std::make_shared<cVxi11Link>(client.peerName);
    // Set before the link is handed to mServe, so that no early request is missed. It holds the
    // channel and not the client, which may be gone by then.
    link->StatusByte().OnServiceRequest([channel = client.interrupts, id] { channel->Request(id); });
    if (!mServe(link)) return eVxiError::outOfResources;
    const std::scoped_lock lock(mLock);
    client.links[id] = link;
    return eVxiError::none;
}

eVxiError cVxi11Server::CloseLink(tClient& client, tLink id) {
    LinkPointer link;
    {
        const std::scoped_lock lock(mLock);
        const auto found = client.links.find(id);
        if (found == client.links.end()) return eVxiError::unknownLink;
        link = found->second;
        client.links.erase(found);
    }
    client.interrupts->Disable(id);
    link->Leave();
    GiveLockBack(id);
    return eVxiError::none;
}

void cVxi11Server::CreateLink(tClient& client, cXdrReader& in, cXdrWriter& out) {
    in.Number();  // the client's own number
    const bool locks = in.Number();
    const tWait limit(in.Number());
    const bool isKnown = IsDeviceName(in.Text());
    tLink link = 0;
    eVxiError error = !in.IsComplete() ? eVxiError::parameter : isKnown ? eVxiError::none : eVxiError::notAccessible;
    if (error == eVxiError::none) error = OpenLink(client, link);
    if (error == eVxiError::none && locks) {
        // Looked up again because HangUp may have removed the link since it was opened. If the
        // lock cannot be had, the link is closed too, and the client gets an error and link 0.
        const LinkPointer opened = Find(link);
        error = opened ? TakeLock(*opened, link, limit) : eVxiError::unknownLink;
        if (error != eVxiError::none) CloseLink(client, link);
    }
    if (error != eVxiError::none) link = 0;
    // The same port answers the calls that abort others.
    out.Add(Code(error)).Add(link).Add(static_cast<std::uint32_t>(mPort.Port())).Add(std::uint32_t{mostBytes});
}

void cVxi11Server::DestroyLink(tClient& client, cXdrReader& in, cXdrWriter& out) {
    out.Add(Code(CloseLink(client, in.Number())));
}

void cVxi11Server::Write(tClient& client, cXdrReader& in, cXdrWriter& out) {
    const tLink id = in.Number();
    const tWait limit(in.Number());
    // Declarators are evaluated from left to right, so these reads follow the order of the
    // arguments in the call. As arguments of one function call they would have no fixed order.
    const std::uint32_t lockLimit = in.Number(), flags = in.Number();
    const std::string_view data = in.Text();
    auto [link, error] = Enter(client, in, id, flags, lockLimit);
    if (link) error = link->Receive(data, flags & isEnd, limit);
    // Receive queues the data as a whole or not at all, so the count is either its full size or 0.
    out.Add(Code(error)).Add(static_cast<std::uint32_t>(error == eVxiError::none ? data.size() : 0));
}

void cVxi11Server::Read(tClient& client, cXdrReader& in, cXdrWriter& out) {
    const tLink id = in.Number();
    const std::size_t size = in.Number();
    const tWait limit(in.Number());
    const std::uint32_t lockLimit = in.Number(), flags = in.Number(), stopCharacter = in.Number();
    const cVxi11Link::tReadRequest request{.size = std::min(size, mostBytes),
                                           .stopAt = flags & hasStopCharacter ? int(stopCharacter & 0xFF) : -1};
    std::string data;
    std::uint32_t reason = 0;
    auto [link, error] = Enter(client, in, id, flags, lockLimit);
    if (link) error = link->Send(request, limit, data, reason);
    // Of 300'000 bytes asked for, at most 262'144 are given. Send then sets allAskedFor for its
    // smaller request, but the client has not got all it wanted.
    if (size > mostBytes) reason &= ~cVxi11Link::allAskedFor;
    out.Add(Code(error)).Add(reason).Add(data);
}

void cVxi11Server::ReadStatusByte(tClient& client, cXdrReader& in, cXdrWriter& out) {
    tGeneric call;
    const auto [link, error] = Enter(client, in, call);
    out.Add(Code(error)).Add(static_cast<std::uint32_t>(link ? link->StatusByte().Poll() : 0));
}

void cVxi11Server::Trigger(tClient& client, cXdrReader& in, cXdrWriter& out) {
    tGeneric call;
    const auto [link, error] = Enter(client, in, call);
    // The trigger is queued like data, so the engine meets it after what the client sent before.
    out.Add(Code(link ? link->Trigger(call.limit) : error));
}

void cVxi11Server::Clear(tClient& client, cXdrReader& in, cXdrWriter& out) {
    tGeneric call;
    const auto [link, error] = Enter(client, in, call);
    if (link) link->Clear();
    out.Add(Code(error));
}

// The panel stays usable beside remote programs, so there is nothing to switch.
void cVxi11Server::RemoteOrLocal(tClient& client, cXdrReader& in, cXdrWriter& out) {
    tGeneric call;
    out.Add(Code(Enter(client, in, call).error));
}

void cVxi11Server::Lock(tClient& client, cXdrReader& in, cXdrWriter& out) {
    const tLink id = in.Number();
    const std::uint32_t flags = in.Number(), limit = in.Number();
    const auto [link, error] = Enter(client, in, id, flags, limit);
    // Enter waits until the lock is free, but another link may take it before TakeLock does, which
    // then waits with the limit anew.
    out.Add(Code(link ? TakeLock(*link, id, LockWait(flags, limit)) : error));
}

void cVxi11Server::Unlock(tClient& client, cXdrReader& in, cXdrWriter& out) {
    const tLink id = in.Number();
    const eVxiError error = Enter(client, in, id, 0, 0).error;
    // lockedByAnother still proves that the link exists. GiveLockBack then fails, and the client
    // hears notLocked instead.
    const bool isOwn = error == eVxiError::none || error == eVxiError::lockedByAnother;
    out.Add(Code(!isOwn ? error : GiveLockBack(id) ? eVxiError::none : eVxiError::notLocked));
}

void cVxi11Server::DoCommand(tClient&, cXdrReader&, cXdrWriter& out) {
    out.Add(Code(eVxiError::notSupported)).Add(std::string_view());
}

void cVxi11Server::Abort(tClient&, cXdrReader& in, cXdrWriter& out) {
    // Does not pass through Enter, which would look among the caller's own links only and might
    // wait for the lock. The answer is none even when the link waits for nothing.
    const LinkPointer link = Find(in.Number());
    if (link) link->Abort();
    out.Add(Code(link ? eVxiError::none : eVxiError::unknownLink));
}

// --- Service requests

void cVxi11Server::EnableRequests(tClient& client, cXdrReader& in, cXdrWriter& out) {
    const tLink link = in.Number();
    const bool areWanted = in.Number();
    const std::string_view handle = in.Text();
    {
        const std::scoped_lock lock(mLock);
        if (!client.links.contains(link)) return void(out.Add(Code(eVxiError::unknownLink)));
    }
    if (handle.size() > longestHandle) return void(out.Add(Code(eVxiError::parameter)));
    // Works without an open channel as well: the handle is kept, and Request does nothing until
    // there is a socket.
    areWanted ? client.interrupts->Enable(link, handle) : client.interrupts->Disable(link);
    out.Add(Code(eVxiError::none));
}

// To the client's own computer only, whatever address it names: nobody is to send the instrument elsewhere.
void cVxi11Server::CreateInterruptChannel(tClient& client, cXdrReader& in, cXdrWriter& out) {
    in.Number();
    const std::uint32_t port = in.Number(), program = in.Number(), version = in.Number();
    const bool isTcp = in.Number() == 0;
    // The range is checked before the port is cut to 16 bits; 65616 would otherwise become port
    // 80.
    if (!in.IsComplete() || port == 0 || port > 0xFFFF) return void(out.Add(Code(eVxiError::parameter)));
    if (!isTcp) return void(out.Add(Code(eVxiError::notSupported)));
    if (client.interrupts->IsOpen()) return void(out.Add(Code(eVxiError::channelExists)));
    const int channel = ConnectBack(client.socket, static_cast<std::uint16_t>(port));
    if (channel < 0) return void(out.Add(Code(eVxiError::noChannel)));
    client.interrupts->Open(channel, program, version);
    out.Add(Code(eVxiError::none));
}

void cVxi11Server::DestroyInterruptChannel(tClient& client, cXdrReader&, cXdrWriter& out) {
    const bool isOpen = client.interrupts->IsOpen();
    // The handles stay, so a channel created later serves the links enabled before.
    client.interrupts->Close();
    out.Add(Code(isOpen ? eVxiError::none : eVxiError::noChannel));
}

}  // namespace orvista
