/*
 * Enters a program in rpcbind's table or removes it, with one RPC call over the mapper's local
 * socket. Each call makes its own connection, sends one record, reads one answer and closes again,
 * so no state stays between calls.
 */
#include "remote/transport/port_mapper.h"

#include <sys/socket.h>
#include <sys/time.h>
#include <sys/un.h>
#include <unistd.h>

#include <cstring>
#include <string>

#include "remote/transport/rpc_messages.h"

namespace orvista {
namespace {

constexpr char mapperSocket[] = "/run/rpcbind.sock";
constexpr std::uint32_t mapperProgram = 100000, mapperVersion = 4;
enum eProcedure : std::uint32_t { set = 1, unset = 2 };

int ConnectToMapper() {
    sockaddr_un address{};
    address.sun_family = AF_UNIX;
    std::memcpy(address.sun_path, mapperSocket, sizeof mapperSocket);
    const int mapper = socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0);
    // Half a second for each wait, so that a mapper which accepts but doesn't answer can't hold
    // the caller for long.
    const timeval limit{.tv_sec = 0, .tv_usec = 500000};
    for (const int direction : {SO_RCVTIMEO, SO_SNDTIMEO}) {
        setsockopt(mapper, SOL_SOCKET, direction, &limit, sizeof limit);
    }
    if (connect(mapper, reinterpret_cast<sockaddr*>(&address), sizeof address) == 0) return mapper;
    close(mapper);
    return -1;
}

// The address in the mapper's own way: "127.0.0.1.195.80", the port as its two bytes.
bool Call(eProcedure procedure, std::uint32_t program, const std::string& address) {
    const int mapper = ConnectToMapper();
    if (mapper < 0) return false;
    cXdrWriter question;
    WriteRpcCall(question, {.id = program, .program = mapperProgram, .version = mapperVersion, .procedure = procedure});
    // The entry's fields in the protocol's order: program, version 1, network, address and owner,
    // here the user's number as text.
    question.Add(program).Add(1u).Add("tcp").Add(address).Add(std::to_string(getuid()));
    std::string answer;
    const bool isAnswered = SendRpcRecord(mapper, question.Bytes()) && ReceiveRpcRecord(mapper, answer, 1024);
    close(mapper);
    cXdrReader reply(answer);
    // Skips the transaction number, message type, reply state, and the verifier's kind and length.
    // Then 0 means that the call was carried out, and 1 that the mapper agreed.
    for (int i = 0; i < 5; ++i) reply.Number();
    return isAnswered && reply.Number() == 0 && reply.Number() == 1;
}

}  // namespace

bool RegisterRpcProgram(std::uint32_t program, int port) {
    UnregisterRpcProgram(program);  // one that ended without a word may have left it
    // Port 50000 is 195 * 256 + 80, so its address ends in ".195.80".
    return Call(set, program, "0.0.0.0." + std::to_string(port >> 8) + "." + std::to_string(port & 0xFF));
}

void UnregisterRpcProgram(std::uint32_t program) {
    Call(unset, program, "");
}

}  // namespace orvista
