#include "remote/transport/rpc_messages.h"

#include <arpa/inet.h>
#include <sys/socket.h>
#include <sys/uio.h>

#include <algorithm>
#include <cerrno>

namespace orvista {
namespace {

constexpr std::uint32_t lastFragment = 0x80000000, rpcVersion = 2;
enum eMessageKind : std::uint32_t { callMessage, replyMessage };

std::size_t Filled(std::size_t size) {
    return (size + 3) / 4 * 4;
}

bool ReceiveAll(int socket, char* data, std::size_t size) {
    while (size > 0) {
        const ssize_t count = recv(socket, data, size, MSG_WAITALL);
        if (count < 0 && errno == EINTR) continue;
        if (count <= 0) return false;
        data += count;
        size -= static_cast<std::size_t>(count);
    }
    return true;
}

}  // namespace

cXdrWriter& cXdrWriter::Add(std::uint32_t number) {
    for (int shift = 24; shift >= 0; shift -= 8) mBytes += static_cast<char>(number >> shift);
    return *this;
}

cXdrWriter& cXdrWriter::Add(std::string_view bytes) {
    Add(static_cast<std::uint32_t>(bytes.size()));
    mBytes += bytes;
    mBytes.append(Filled(bytes.size()) - bytes.size(), '\0');
    return *this;
}

std::string_view cXdrReader::Take(std::size_t size) {
    mIsShort |= size > mBytes.size();
    const std::string_view taken = mBytes.substr(0, mIsShort ? 0 : size);
    mBytes.remove_prefix(taken.size());
    return taken;
}

std::uint32_t cXdrReader::Number() {
    std::uint32_t value = 0;
    for (const unsigned char byte : Take(4)) value = value << 8 | byte;
    return value;
}

std::string_view cXdrReader::Text() {
    const std::size_t size = Number();
    return Take(Filled(size)).substr(0, size);
}

bool ReadRpcCall(cXdrReader& message, tRpcCall& call) {
    call.id = message.Number();
    const bool isCall = message.Number() == callMessage && message.Number() == rpcVersion;
    call.program = message.Number();
    call.version = message.Number();
    call.procedure = message.Number();
    for (int i = 0; i < 2; ++i) {  // who calls, and the proof; nobody asks for them here
        message.Number();
        message.Text();
    }
    return isCall && message.IsComplete();
}

void WriteRpcCall(cXdrWriter& message, const tRpcCall& call) {
    message.Add(call.id).Add(callMessage).Add(rpcVersion).Add(call.program).Add(call.version).Add(call.procedure);
    for (int i = 0; i < 4; ++i) message.Add(0u);
}

void WriteRpcReply(cXdrWriter& message, const tRpcCall& call, eRpcReply reply) {
    message.Add(call.id).Add(replyMessage).Add(0u).Add(0u).Add(0u).Add(static_cast<std::uint32_t>(reply));
    if (reply == eRpcReply::otherVersion) message.Add(1u).Add(1u);
}

bool ReceiveRpcRecord(int socket, std::string& message, std::size_t limit) {
    message.clear();
    for (bool isLast = false; !isLast;) {
        char head[4];
        if (!ReceiveAll(socket, head, sizeof head)) return false;
        const std::uint32_t mark = cXdrReader({head, sizeof head}).Number();
        const std::size_t start = message.size(), size = mark & ~lastFragment;
        isLast = mark & lastFragment;
        if (size > limit - start || (size == 0 && !isLast)) return false;
        message.resize(start + size);
        if (!ReceiveAll(socket, message.data() + start, size)) return false;
    }
    return true;
}

bool SendRpcRecord(int socket, const std::string& message, bool mayWait) {
    std::uint32_t mark = htonl(static_cast<std::uint32_t>(message.size()) | lastFragment);
    iovec parts[] = {{&mark, sizeof mark}, {const_cast<char*>(message.data()), message.size()}};
    msghdr record{};
    record.msg_iov = parts;
    record.msg_iovlen = 2;
    const ssize_t sent = sendmsg(socket, &record, MSG_NOSIGNAL | (mayWait ? 0 : MSG_DONTWAIT));
    return sent == static_cast<ssize_t>(sizeof mark + message.size());
}

}  // namespace orvista
