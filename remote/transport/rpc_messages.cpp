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

std::size_t filled(std::size_t size) {
    return (size + 3) / 4 * 4;
}

bool receiveAll(int socket, char* data, std::size_t size) {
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

cXdrWriter& cXdrWriter::add(std::uint32_t number) {
    for (int shift = 24; shift >= 0; shift -= 8) mBytes += static_cast<char>(number >> shift);
    return *this;
}

cXdrWriter& cXdrWriter::add(std::string_view bytes) {
    add(static_cast<std::uint32_t>(bytes.size()));
    mBytes += bytes;
    mBytes.append(filled(bytes.size()) - bytes.size(), '\0');
    return *this;
}

std::string_view cXdrReader::take(std::size_t size) {
    mIsShort |= size > mBytes.size();
    const std::string_view taken = mBytes.substr(0, mIsShort ? 0 : size);
    mBytes.remove_prefix(taken.size());
    return taken;
}

std::uint32_t cXdrReader::number() {
    std::uint32_t value = 0;
    for (const unsigned char byte : take(4)) value = value << 8 | byte;
    return value;
}

std::string_view cXdrReader::text() {
    const std::size_t size = number();
    return take(filled(size)).substr(0, size);
}

bool ReadRpcCall(cXdrReader& message, tRpcCall& call) {
    call.id = message.number();
    const bool isCall = message.number() == callMessage && message.number() == rpcVersion;
    call.program = message.number();
    call.version = message.number();
    call.procedure = message.number();
    for (int i = 0; i < 2; ++i) {  // who calls, and the proof; nobody asks for them here
        message.number();
        message.text();
    }
    return isCall && message.isComplete();
}

void WriteRpcCall(cXdrWriter& message, const tRpcCall& call) {
    message.add(call.id).add(callMessage).add(rpcVersion).add(call.program).add(call.version).add(call.procedure);
    for (int i = 0; i < 4; ++i) message.add(0u);
}

void WriteRpcReply(cXdrWriter& message, const tRpcCall& call, eRpcReply reply) {
    message.add(call.id).add(replyMessage).add(0u).add(0u).add(0u).add(static_cast<std::uint32_t>(reply));
    if (reply == eRpcReply::otherVersion) message.add(1u).add(1u);
}

bool ReceiveRpcRecord(int socket, std::string& message, std::size_t limit) {
    message.clear();
    for (bool isLast = false; !isLast;) {
        char head[4];
        if (!receiveAll(socket, head, sizeof head)) return false;
        const std::uint32_t mark = cXdrReader({head, sizeof head}).number();
        const std::size_t start = message.size(), size = mark & ~lastFragment;
        isLast = mark & lastFragment;
        if (size > limit - start || (size == 0 && !isLast)) return false;
        message.resize(start + size);
        if (!receiveAll(socket, message.data() + start, size)) return false;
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
