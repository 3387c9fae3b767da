#pragma once

// Remote procedure calls over a stream, as VXI-11 and port mappers speak them (RFC 5531, RFC 4506): numbers of 32 bits,
// the highest byte first; texts with their length, filled up to four bytes.

#include <cstdint>
#include <string>
#include <string_view>

namespace orvista {

class cXdrWriter {
public:
    cXdrWriter& Add(std::uint32_t number);
    cXdrWriter& Add(std::string_view bytes);
    void Append(std::string_view encoded) { mBytes += encoded; }
    const std::string& Bytes() const { return mBytes; }

private:
    std::string mBytes;
};

class cXdrReader {
public:
    explicit cXdrReader(std::string_view bytes) : mBytes(bytes) {}

    // 0 or nothing once there is no more.
    std::uint32_t Number();
    std::string_view Text();
    bool IsComplete() const { return !mIsShort; }  // nothing was missing so far

private:
    std::string_view Take(std::size_t size);

    std::string_view mBytes;
    bool mIsShort = false;
};

struct tRpcCall {
    std::uint32_t id, program, version, procedure;
};

enum class eRpcReply : std::uint32_t { success, noProgram, otherVersion, noProcedure, badArguments };

// What can't be a call is false; so is a connection that should end.
bool ReadRpcCall(cXdrReader& message, tRpcCall& call);
void WriteRpcCall(cXdrWriter& message, const tRpcCall& call);
void WriteRpcReply(cXdrWriter& message, const tRpcCall& call, eRpcReply reply);

// One message. False when the connection has ended, or the message is longer than the limit.
bool ReceiveRpcRecord(int socket, std::string& message, std::size_t limit);
bool SendRpcRecord(int socket, const std::string& message, bool mayWait = true);

}  // namespace orvista
