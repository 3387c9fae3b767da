/*
 * Speaks VXI-11 to a served instrument at the level of single RPC calls and checks links, errors,
 * locks, aborts and requests for service. A cLink owns one connection and the link made on it. Its
 * methods put the link's number before their arguments and go through Call, which sends a call,
 * waits for the reply and returns the numbers after the RPC head. Read also uses the raw reply
 * that Call leaves in the object and keeps the reason for Reason(), so both tell of the latest
 * call or read.
 */
#include <doctest/doctest.h>

#include <chrono>
#include <map>

#include "remote/transport/rpc_messages.h"
#include "runtime/os_threads.h"
#include "tests/remote/remote_client.h"
#include "tests/remote/served_instrument.h"

using namespace orvista;
using namespace served;
using namespace std::chrono_literals;

namespace {

enum eProcedure : std::uint32_t {
    createLink = 10,
    deviceWrite = 11,
    deviceRead = 12,
    deviceReadStb = 13,
    deviceTrigger = 14,
    deviceClear = 15,
    deviceLock = 18,
    deviceUnlock = 19,
    enableSrq = 20,
    destroyLink = 23,
    createInterrupts = 25,
};
constexpr std::uint32_t core = 0x0607AF, asynchronous = 0x0607B0;

// One program with one link.
class cLink {
public:
    explicit cLink(const tInstrument& instrument) : mClient(instrument.vxi11Port) {
        const auto reply = Call(createLink, cXdrWriter().Add(1u).Add(0u).Add(0u).Add("inst0"));
        REQUIRE(reply.at(0) == 0);
        mLink = reply.at(1);
    }

    // The reply's numbers; the first is the error.
    std::vector<std::uint32_t> Call(std::uint32_t procedure, const cXdrWriter& arguments,
                                    std::uint32_t program = core) {
        cXdrWriter call;
        WriteRpcCall(call, {.id = ++mCalls, .program = program, .version = 1, .procedure = procedure});
        call.Append(arguments.Bytes());
        REQUIRE(SendRpcRecord(mClient.Handle(), call.Bytes()));
        REQUIRE(ReceiveRpcRecord(mClient.Handle(), mReply, 1 << 20));
        cXdrReader reply(mReply);
        std::vector<std::uint32_t> numbers;
        // A reply starts with six numbers: the call's id comes first and the sixth is 0 if the
        // call was accepted; callers get what follows. Text is turned into numbers here as well,
        // which works because XDR pads it to four bytes.
        for (std::size_t i = 0; i < mReply.size() / 4; ++i) numbers.push_back(reply.Number());
        REQUIRE(numbers[0] == mCalls);
        REQUIRE(numbers[5] == 0);
        return {numbers.begin() + 6, numbers.end()};
    }
    std::uint32_t Write(std::string_view text, std::uint32_t wait = 2000, bool isEnd = true) {
        // Flag 8 marks the end of a message; without it, the next write continues the same one.
        return Call(deviceWrite, Own().Add(wait).Add(0u).Add(isEnd ? 8u : 0u).Add(text)).at(0);
    }
    // The text, or the error's number.
    std::string Read(std::uint32_t size = 1000, std::uint32_t wait = 2000) {
        const auto reply = Call(deviceRead, Own().Add(size).Add(wait).Add(0u).Add(0u).Add(0u));
        mReason = reply.at(1);
        if (reply.at(0)) return std::to_string(reply.at(0));
        // The six numbers of the head, the error and the reason take 8 * 4 = 32 bytes; the text
        // with its length follows.
        return std::string(cXdrReader(std::string_view(mReply).substr(32)).Text());
    }
    std::string Ask(std::string_view query) {
        CHECK(Write(query) == 0);
        return Read();
    }
    std::vector<std::uint32_t> Do(std::uint32_t procedure, std::uint32_t flags = 0, std::uint32_t wait = 0) {
        return Call(procedure, Own().Add(flags).Add(wait).Add(wait));
    }
    cXdrWriter Own() const { return cXdrWriter().Add(mLink); }
    std::uint32_t Reason() const { return mReason; }
    cRemoteClient& Client() { return mClient; }

private:
    cRemoteClient mClient;
    std::uint32_t mLink = 0, mCalls = 0, mReason = 0;
    std::string mReply;
};

}  // namespace

TEST_CASE("VXI-11 links write and read, each its own answers") {
    tInstrument instrument;
    cLink one(instrument), other(instrument);
    CHECK(one.Ask("*IDN?\n") == identity);
    CHECK(one.Reason() == 4);
    CHECK(one.Write("*ID", 2000, false) == 0);
    CHECK(one.Ask("N?") == identity);

    CHECK(one.Write("*IDN?") == 0);
    CHECK(other.Ask(":LEV 8;LEV?") == "+8\n");
    // The reason is 1 when the requested size was reached and 4 at the end of the answer. What a
    // short read leaves stays for the next one.
    CHECK(one.Read(5) == "MAKER");
    CHECK(one.Reason() == 1);
    CHECK(one.Read() == std::string(identity).substr(5));

    CHECK(one.Write(":MANY?") == 0);
    std::size_t size = 0;
    do size += one.Read(1 << 20).size();
    while (one.Reason() != 4);
    CHECK(size == (16u << 20) + 1);
}

TEST_CASE("VXI-11 notices what a client forgets, and what it waits for in vain") {
    tInstrument instrument;
    cLink one(instrument), other(instrument);
    // Error 15 is a timeout: nothing was asked, so nothing comes, and the link also finds -420 in
    // its error queue.
    CHECK(one.Read(100, 50) == "15");
    CHECK(one.Ask(":SYST:ERR?") == "-420\n");
    CHECK(one.Write("*IDN?") == 0);
    while ((one.Do(deviceReadStb).at(1) & 0x10) == 0) Os::Sleep(1ms);
    CHECK((other.Do(deviceReadStb).at(1) & 0x10) == 0);
    CHECK(one.Ask(":SYST:ERR?") == "-410\n");

    CHECK(one.Write(":MANY?") == 0);
    CHECK(one.Ask("*IDN?") == identity);
    CHECK(one.Ask(":SYST:ERR?") == "-410\n");

    CHECK(one.Write(":LEV 8;:LEV", 2000, false) == 0);
    // Reading in the middle of a message drops its unfinished part: :LEV 8 has run, while the
    // second :LEV must not join up with the next write.
    CHECK(one.Read(100, 50) == "15");  // half a message
    CHECK(one.Ask(":LEV?;:SYST:ERR?") == "+8;-420\n");
}

TEST_CASE("A VXI-11 link that waits keeps no other one waiting") {
    tInstrument instrument;
    cLink one(instrument), other(instrument);
    waits = level = 0;
    CHECK(one.Write(":NONE") == 0);
    CHECK(one.Write(":WAIT;:LEV 9") == 0);
    while (waits < 1) Os::Sleep(1ms);
    CHECK(other.Ask(":SYST:ERR?") == "+0\n");
    CHECK(level == 0);
    bool goesOn = true;
    SUBCASE("the other one stops it") {
        CHECK(other.Ask(":STOP;*IDN?") == identity);
    }
    SUBCASE("a clear drops the rest of the message") {
        // The clear ends the wait and drops :LEV 9 but leaves the error queue alone, so the -113
        // from :NONE is still there at the end.
        CHECK(one.Do(deviceClear).at(0) == 0);
        goesOn = false;
    }
    SUBCASE("who leaves has the rest run") {
        one.Client().Leave();
    }
    while (goesOn && level != 9) Os::Sleep(1ms);
    CHECK(other.Ask(":LEV?") == (goesOn ? "+9\n" : "+0\n"));
    if (!goesOn) CHECK(one.Ask(":SYST:ERR?") == "-113\n");
}

TEST_CASE("VXI-11 locks, aborts and requests for service") {
    tInstrument instrument;
    cLink one(instrument), other(instrument);
    CHECK(one.Call(deviceLock, one.Own().Add(0u).Add(0u)).at(0) == 0);
    // Error 11 says that another link holds the lock, 12 that the link has none to give back.
    CHECK(other.Write("*IDN?") == 11);
    CHECK(other.Do(deviceClear).at(0) == 11);
    CHECK(one.Call(deviceUnlock, one.Own()).at(0) == 0);
    CHECK(one.Call(deviceUnlock, one.Own()).at(0) == 12);
    CHECK(other.Ask("*IDN?") == identity);

    // A second connection ends the read that the first one waits in.
    Os::cThread reader("reader");
    std::string result;
    reader.Start([&] { result = one.Read(100, 10000); });
    while (other.Call(1, one.Own(), asynchronous).at(0) == 0 && !reader.Join(5ms)) continue;
    CHECK(result == "23");

    cServerPort requests("127.0.0.1", 0);
    const cXdrWriter channel = cXdrWriter().Add(0u).Add(static_cast<std::uint32_t>(requests.Port()));
    cXdrWriter create = channel;
    create.Add(0x0607B1u).Add(1u).Add(0u);
    REQUIRE(one.Call(createInterrupts, create).at(0) == 0);
    CHECK(one.Call(enableSrq, one.Own().Add(1u).Add("my handle")).at(0) == 0);
    std::string peer, request;
    const int socket = requests.Accept(peer);
    REQUIRE(socket >= 0);
    // 16 is the bit for a ready answer, so *IDN? brings the request. It arrives on the connection
    // that the instrument has made to requests, as a call of procedure 30 with the handle given to
    // enableSrq.
    CHECK(one.Ask(":SERV 16;*IDN?") == identity);
    REQUIRE(ReceiveRpcRecord(socket, request, 1000));
    cXdrReader call(request);
    tRpcCall head;
    REQUIRE(ReadRpcCall(call, head));
    CHECK(head.procedure == 30);
    CHECK(call.Text() == "my handle");
    close(socket);
}

TEST_CASE("VXI-11 refuses what isn't a call") {
    tInstrument instrument;
    cLink good(instrument);
    // Uses a new connection for each message and returns the sixth number of the reply, or -1 if
    // none comes. An unknown program gives 1, a wrong version 2, an unknown procedure 3 and
    // unreadable arguments 4.
    const auto answer = [&](const cXdrWriter& message) {
        const cRemoteClient client(instrument.vxi11Port);
        std::string reply;
        if (!SendRpcRecord(client.Handle(), message.Bytes()) || !ReceiveRpcRecord(client.Handle(), reply, 1000))
            return -1;
        cXdrReader numbers(reply);
        for (int i = 0; i < 5; ++i) numbers.Number();
        return static_cast<int>(numbers.Number());
    };
    const auto call = [](std::uint32_t program, std::uint32_t version, std::uint32_t procedure) {
        cXdrWriter message;
        WriteRpcCall(message, {.id = 1, .program = program, .version = version, .procedure = procedure});
        return message;
    };
    CHECK(answer(call(core, 1, 0)) == 0);
    CHECK(answer(call(core + 5, 1, 0)) == 1);
    CHECK(answer(call(core, 2, 0)) == 2);
    CHECK(answer(call(core, 1, 99)) == 3);
    CHECK(answer(call(core, 1, deviceWrite)) == 4);
    CHECK(answer(cXdrWriter().Add(7u)) == -1);
    CHECK(answer(cXdrWriter().Add(std::string(5'000'000, 'x'))) == -1);
    const cRemoteClient half(instrument.vxi11Port);
    // The record's head announces 255 bytes, of which three arrive. The length is given because
    // the literal contains zeros.
    CHECK(::send(half.Handle(), "\x80\0\0\xFFzzz", 7, 0) == 7);
    CHECK(good.Ask("*IDN?") == identity);
}
