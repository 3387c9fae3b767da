#include "remote/transport/vxi11_server.h"

#include <netinet/in.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/socket.h>
#include <sys/time.h>
#include <unistd.h>

#include <algorithm>
#include <limits>

#include "remote/transport/port_mapper.h"
#include "remote/transport/socket_transport.h"
#include "runtime/clocks.h"
#include "runtime/debug_output.h"
#include "runtime/handle_waiter.h"

namespace orvista {
namespace {

using namespace std::chrono_literals;
using tWait = cVxi11Device::tWait;

constexpr std::uint32_t coreProgram = 0x0607AF, abortProgram = 0x0607B0, requestService = 30;
constexpr std::size_t mostClients = 32, mostBytes = 256 * 1024, longestHandle = 40;
constexpr std::int64_t served = std::numeric_limits<std::int64_t>::max();  // at this moment
enum eFlag : std::uint32_t { waitsForLock = 1, isEnd = 8, hasStopCharacter = 128 };

constexpr std::uint32_t code(eVxiError error) {
    return static_cast<std::uint32_t>(error);
}

tWait lockWait(std::uint32_t flags, std::uint32_t limit) {
    return tWait(flags & waitsForLock ? limit : 0);
}

// A connection to a port of the computer at the other end; -1 when nobody answers there.
int connectBack(int socket, std::uint16_t port) {
    sockaddr_storage peer{};
    socklen_t size = sizeof peer;
    if (getpeername(socket, reinterpret_cast<sockaddr*>(&peer), &size) != 0) return -1;
    // The port stands in the same place in both kinds of address.
    reinterpret_cast<sockaddr_in*>(&peer)->sin_port = htons(port);
    const int channel = ::socket(peer.ss_family, SOCK_STREAM | SOCK_CLOEXEC, 0);
    const timeval limit{.tv_sec = 3, .tv_usec = 0};
    setsockopt(channel, SOL_SOCKET, SO_SNDTIMEO, &limit, sizeof limit);
    if (connect(channel, reinterpret_cast<sockaddr*>(&peer), size) == 0) return channel;
    close(channel);
    return -1;
}

bool isDeviceName(std::string_view name) {
    return name == "inst0" || name == "gpib0,7";
}

}  // namespace

struct cVxi11Server::tClient {
    struct tRequests {  // for service
        bool areWanted = false;
        std::string handle;
    };

    explicit tClient(int client) : socket(client) {}
    ~tClient() {
        if (interrupts >= 0) close(interrupts);
    }

    int socket;  // -1: it has gone
    std::map<tLink, tRequests> links;
    int interrupts = -1;  // a connection to the client, for service requests
    tRpcCall interruptCall{};
    std::int64_t silentSince = getTimeMs();
    Os::cThread thread{"tRemVxi11Rpc"};
};

struct cVxi11Server::tGeneric {
    tLink link;
    std::uint32_t flags, lockLimit;
    tWait limit;
};

cVxi11Server::cVxi11Server(cVxi11Device& device, cHangUpWatch& watch, const cServerPort& port, bool isRegistered)
    : mDevice(device),
      mWatch(watch),
      mPort(port),
      mIsRegistered(isRegistered && RegisterRpcProgram(coreProgram, port.Port()) &&
                    RegisterRpcProgram(abortProgram, port.Port())) {
    const char* const reason = isRegistered ? "no port mapper runs here" : "the port mapper names one instrument only";
    if (!mIsRegistered) debugPrintf("VXI-11: clients have to know the port, since %s\n", reason);
    mDevice.statusByte().onServiceRequest([this] { RequestService(); });
    mListener.Start([this] { Listen(); });
}

cVxi11Server::~cVxi11Server() {
    if (mIsRegistered) {
        for (const std::uint32_t program : {coreProgram, abortProgram}) UnregisterRpcProgram(program);
    }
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
        mClients.remove_if([](const tClient& client) { return !client.thread.IsRunning(); });
        if (socket < 0) continue;
        if (mClients.size() >= mostClients && !SendIdleAway()) {
            close(socket);
            continue;
        }
        tClient& client = mClients.emplace_back(socket);
        client.thread.Start([this, &client] { Serve(client); });
    }
}

// As other connections do, who only hangs there gives its place to who comes. Who waits for a request for service
// stays. With the lock.
bool cVxi11Server::SendIdleAway() {
    constexpr std::int64_t patience = 10'000;
    const auto silentSince = [](const tClient& client) { return client.interrupts < 0 ? client.silentSince : served; };
    tClient& idle = *std::ranges::min_element(mClients, {}, silentSince);
    if (getTimeMs() - silentSince(idle) < patience) return false;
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
    mWatch.Add(client.socket, false, [this, &client] { HangUp(client); });
    std::string message;
    while (ReceiveRpcRecord(client.socket, message, mostBytes + 1024)) {
        note(served);
        cXdrReader call(message);
        cXdrWriter reply;
        Answer(client, call, reply);
        if (reply.bytes().empty() || !SendRpcRecord(client.socket, reply.bytes())) break;
        note(getTimeMs());
    }
    mWatch.Remove(client.socket);
    HangUp(client);
    const std::scoped_lock lock(mLock);
    close(std::exchange(client.socket, -1));
}

// Also while the client's own thread waits for an answer to one of them.
void cVxi11Server::HangUp(tClient& client) {
    std::map<tLink, tClient::tRequests> links;
    {
        const std::scoped_lock lock(mLock);
        links.swap(client.links);
    }
    for (const auto& [link, requests] : links) mDevice.DestroyLink(link);
}

// Never waits. What clients answer is of no interest.
void cVxi11Server::RequestService() {
    const std::scoped_lock lock(mLock);
    for (tClient& client : mClients) {
        char answers[256];
        while (client.interrupts >= 0 && recv(client.interrupts, answers, sizeof answers, MSG_DONTWAIT) > 0) continue;
        for (const auto& [link, requests] : client.links) {
            if (client.interrupts < 0 || !requests.areWanted) continue;
            cXdrWriter call;
            ++client.interruptCall.id;
            WriteRpcCall(call, client.interruptCall);
            call.add(requests.handle);
            SendRpcRecord(client.interrupts, call.bytes(), false);
        }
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
    eRpcReply kind = !isKnown            ? eRpcReply::noProgram
                     : call.version != 1 ? eRpcReply::otherVersion
                     : !procedure        ? eRpcReply::noProcedure
                                         : eRpcReply::success;
    cXdrWriter result;
    if (kind == eRpcReply::success) (this->*procedure)(client, message, result);
    if (!message.isComplete()) kind = eRpcReply::badArguments;
    WriteRpcReply(reply, call, kind);
    if (kind == eRpcReply::success) reply.append(result.bytes());
}

// What every operation asks before it begins.
eVxiError cVxi11Server::Enter(tClient& client, const cXdrReader& in, tLink link, std::uint32_t flags,
                              std::uint32_t lockLimit) {
    if (!in.isComplete()) return eVxiError::parameter;
    {
        const std::scoped_lock lock(mLock);
        if (!client.links.contains(link)) return eVxiError::unknownLink;
    }
    return mDevice.MayUse(link, lockWait(flags, lockLimit));
}

eVxiError cVxi11Server::Enter(tClient& client, cXdrReader& in, tGeneric& call) {
    call.link = in.number();
    call.flags = in.number();
    call.lockLimit = in.number();
    call.limit = tWait(in.number());
    return Enter(client, in, call.link, call.flags, call.lockLimit);
}

void cVxi11Server::CreateLink(tClient& client, cXdrReader& in, cXdrWriter& out) {
    in.number();  // the client's own number
    const bool locks = in.number();
    const tWait limit(in.number());
    const bool isKnown = isDeviceName(in.text());
    tLink link = 0;
    eVxiError error = !in.isComplete() ? eVxiError::parameter : isKnown ? eVxiError::none : eVxiError::notAccessible;
    if (error == eVxiError::none) error = mDevice.CreateLink(link);
    if (error == eVxiError::none && locks) error = mDevice.Lock(link, limit);
    if (error == eVxiError::none) {
        const std::scoped_lock lock(mLock);
        client.links[link];
    } else {
        mDevice.DestroyLink(std::exchange(link, 0));
    }
    // The same port answers the calls that abort others.
    out.add(code(error)).add(link).add(static_cast<std::uint32_t>(mPort.Port())).add(std::uint32_t{mostBytes});
}

void cVxi11Server::DestroyLink(tClient& client, cXdrReader& in, cXdrWriter& out) {
    const tLink link = in.number();
    {
        const std::scoped_lock lock(mLock);
        if (client.links.erase(link) == 0) return void(out.add(code(eVxiError::unknownLink)));
    }
    out.add(code(mDevice.DestroyLink(link)));
}

void cVxi11Server::Write(tClient& client, cXdrReader& in, cXdrWriter& out) {
    const tLink link = in.number();
    const tWait limit(in.number());
    const std::uint32_t lockLimit = in.number(), flags = in.number();
    const std::string_view data = in.text();
    eVxiError error = Enter(client, in, link, flags, lockLimit);
    if (error == eVxiError::none) error = mDevice.Write(link, data, flags & isEnd, limit);
    out.add(code(error)).add(static_cast<std::uint32_t>(error == eVxiError::none ? data.size() : 0));
}

void cVxi11Server::Read(tClient& client, cXdrReader& in, cXdrWriter& out) {
    const tLink link = in.number();
    const std::size_t size = in.number();
    const tWait limit(in.number());
    const std::uint32_t lockLimit = in.number(), flags = in.number(), stopCharacter = in.number();
    const cVxi11Device::tReadRequest request{.size = std::min(size, mostBytes),
                                             .stopAt = flags & hasStopCharacter ? int(stopCharacter & 0xFF) : -1};
    std::string data;
    std::uint32_t reason = 0;
    eVxiError error = Enter(client, in, link, flags, lockLimit);
    if (error == eVxiError::none) error = mDevice.Read(link, request, limit, data, reason);
    if (size > mostBytes) reason &= ~cVxi11Device::allAskedFor;
    out.add(code(error)).add(reason).add(data);
}

void cVxi11Server::ReadStatusByte(tClient& client, cXdrReader& in, cXdrWriter& out) {
    tGeneric call;
    std::uint32_t statusByte = 0;
    eVxiError error = Enter(client, in, call);
    if (error == eVxiError::none) error = mDevice.ReadStatusByte(call.link, statusByte);
    out.add(code(error)).add(statusByte);
}

void cVxi11Server::Trigger(tClient& client, cXdrReader& in, cXdrWriter& out) {
    tGeneric call;
    eVxiError error = Enter(client, in, call);
    if (error == eVxiError::none) error = mDevice.Trigger(call.link, call.limit);
    out.add(code(error));
}

void cVxi11Server::Clear(tClient& client, cXdrReader& in, cXdrWriter& out) {
    tGeneric call;
    eVxiError error = Enter(client, in, call);
    if (error == eVxiError::none) error = mDevice.Clear(call.link);
    out.add(code(error));
}

// The panel stays usable beside remote programs, so there is nothing to switch.
void cVxi11Server::RemoteOrLocal(tClient& client, cXdrReader& in, cXdrWriter& out) {
    tGeneric call;
    out.add(code(Enter(client, in, call)));
}

void cVxi11Server::Lock(tClient& client, cXdrReader& in, cXdrWriter& out) {
    const tLink link = in.number();
    const std::uint32_t flags = in.number(), limit = in.number();
    const eVxiError error = Enter(client, in, link, flags, limit);
    out.add(code(error == eVxiError::none ? mDevice.Lock(link, lockWait(flags, limit)) : error));
}

void cVxi11Server::Unlock(tClient& client, cXdrReader& in, cXdrWriter& out) {
    const tLink link = in.number();
    const eVxiError error = Enter(client, in, link, 0, 0);
    out.add(code(error == eVxiError::none || error == eVxiError::lockedByAnother ? mDevice.Unlock(link) : error));
}

void cVxi11Server::DoCommand(tClient&, cXdrReader&, cXdrWriter& out) {
    out.add(code(eVxiError::notSupported)).add(std::string_view());
}

void cVxi11Server::Abort(tClient&, cXdrReader& in, cXdrWriter& out) {
    out.add(code(mDevice.Abort(in.number())));
}

// --- Service requests

void cVxi11Server::EnableRequests(tClient& client, cXdrReader& in, cXdrWriter& out) {
    const tLink link = in.number();
    const bool areWanted = in.number();
    const std::string_view handle = in.text();
    const std::scoped_lock lock(mLock);
    const auto found = client.links.find(link);
    if (found == client.links.end()) return void(out.add(code(eVxiError::unknownLink)));
    if (handle.size() > longestHandle) return void(out.add(code(eVxiError::parameter)));
    found->second = {areWanted, std::string(handle)};
    out.add(code(eVxiError::none));
}

// To the client's own computer only, whatever address it names: nobody is to send the instrument elsewhere.
void cVxi11Server::CreateInterruptChannel(tClient& client, cXdrReader& in, cXdrWriter& out) {
    in.number();
    const std::uint32_t port = in.number(), program = in.number(), version = in.number();
    const bool isTcp = in.number() == 0;
    if (!in.isComplete() || port == 0 || port > 0xFFFF) return void(out.add(code(eVxiError::parameter)));
    if (!isTcp) return void(out.add(code(eVxiError::notSupported)));
    if (client.interrupts >= 0) return void(out.add(code(eVxiError::channelExists)));
    const int channel = connectBack(client.socket, static_cast<std::uint16_t>(port));
    if (channel < 0) return void(out.add(code(eVxiError::noChannel)));
    const std::scoped_lock lock(mLock);
    client.interrupts = channel;
    client.interruptCall = {.id = 0, .program = program, .version = version, .procedure = requestService};
    out.add(code(eVxiError::none));
}

void cVxi11Server::DestroyInterruptChannel(tClient& client, cXdrReader&, cXdrWriter& out) {
    const std::scoped_lock lock(mLock);
    if (client.interrupts < 0) return void(out.add(code(eVxiError::noChannel)));
    close(std::exchange(client.interrupts, -1));
    out.add(code(eVxiError::none));
}

}  // namespace orvista
