/*
 * Runs a whole served instrument and talks to it as its clients would: over sockets, over telnet
 * and through the string driver with which it sends commands to itself. Errors belong to the
 * client that caused them, while level and waits are shared by all. Since waits counts the :WAIT
 * commands that have begun, tests set it to 0 and poll it before they rely on a command being
 * under way. Sockets and telnet together have six places, so how many clients a test keeps open
 * decides what the next one gets.
 */
#include <doctest/doctest.h>

#include <memory>
#include <vector>

#include "remote/transport/string_driver.h"
#include "runtime/abort_service.h"
#include "runtime/lan/lan_configuration.h"
#include "runtime/os_threads.h"
#include "tests/remote/remote_client.h"
#include "tests/remote/served_instrument.h"

using namespace orvista;
using namespace served;
using namespace std::chrono_literals;

TEST_CASE("Sockets answer line by line, telnet with a greeting, prompts and plain lines") {
    tInstrument instrument;
    cRemoteClient socket(instrument.socketPort);
    CHECK(socket.Ask("*IDN?") == identity);
    // :NONE is unknown and ends its message: LEV? before it is answered, *IDN? after it isn't.
    CHECK(socket.Ask(":LEV 3;LEV?;:NONE;*IDN?") == "+3\n");
    CHECK(socket.Ask(":SYST:ERR?") == "-113\n");

    cRemoteClient telnet(instrument.telnetPort);
    CHECK(telnet.ReadUntil(">>") == "Welcome to " + MakeDefaultServiceName() + "\n>>");
    // The options cut *IDN? in two and have to vanish from it. The offer (0xFB) is refused with
    // 0xFE, the wish (0xFD) with 0xFC. The literal is split because the D after \xF0 would be read
    // as one more hex digit.
    telnet.Send(
        "\xFF\xFB\x18\xFF\xFD\x01*I\xFF\xFA\x18\x01XY\xFF\xF0"
        "DN?\r");  // offers, wants and sets options
    // The zero belongs to the \r sent before it, and \r\n is a single end of line too; an extra
    // line would show up as a prompt of its own. Without the length, the string would stop at the
    // leading zero.
    telnet.Send(std::string("\0:LEV?\r\n", 8));
    CHECK(telnet.ReadUntil(">>") == std::string("\xFF\xFE\x18\xFF\xFC\x01") + identity + ">>");
    CHECK(telnet.ReadUntil(">>") == "+3\n>>");

    // What was said before a client ends its side is still answered.
    cRemoteClient hasty(instrument.socketPort);
    hasty.Send(":WAIT?\n*IDN?\n");
    hasty.SendNoMore();
    CHECK(hasty.ReadUntil("1.0\n") == std::string("+1\n") + identity);
    CHECK(hasty.IsHungUp());
}

TEST_CASE("Clients that misbehave leave the others alone") {
    tInstrument instrument;
    cRemoteClient good(instrument.socketPort);

    cRemoteClient silent(instrument.socketPort, 4096);  // never reads its 16 MB, twice
    REQUIRE(silent.Send(":MANY?\n:MANY?\n"));
    CHECK(good.Ask("*IDN?") == identity);

    cRemoteClient endless(instrument.socketPort);
    for (int i = 0; i < 100; ++i) REQUIRE(endless.Send(std::string(65536, 'A' + i % 26)));
    cRemoteClient noise(instrument.socketPort);
    std::string bytes;
    for (unsigned i = 0; i < 100000; ++i) bytes += static_cast<char>(i * i >> 3);
    REQUIRE(noise.Send(bytes));
    // #8 says that eight digits of length follow: 99999999 bytes are announced and two arrive, so
    // the message stays unfinished.
    cRemoteClient half(instrument.socketPort);
    REQUIRE(half.Send(":LEV 5;:LEV #89999999912"));
    CHECK(good.Ask("*IDN?") == identity);
    for (cRemoteClient* const client : {&endless, &noise, &half, &silent}) client->Leave();
    for (int i = 0; i < 50; ++i) CHECK(cRemoteClient(instrument.socketPort).Ask("*IDN?") == identity);
}

TEST_CASE("A client that leaves ends what its own command waits for, and nobody else's") {
    tInstrument instrument;
    waits = 0;
    cRemoteClient waiting(instrument.socketPort), leaving(instrument.socketPort), telnet(instrument.telnetPort);
    waiting.Send(":WAIT\n*IDN?\n");
    while (waits < 1) Os::Sleep(1ms);
    telnet.Leave();
    leaving.Leave();
    Os::Sleep(1200ms);
    CHECK_FALSE(IsAbortPending());
    std::vector<std::unique_ptr<cRemoteClient>> others;
    SUBCASE("by closing its side, when its place is needed: until then it may still read") {
        // Five others and the closed connection make six, so the client that asks for *IDN? below
        // needs the place of the one whose command waits.
        waiting.Leave();
        while (others.size() < 5) others.push_back(std::make_unique<cRemoteClient>(instrument.socketPort));
    }
    SUBCASE("by a broken connection, at once") {
        // Lingering for zero seconds makes close reset the connection instead of ending it in
        // order.
        const linger hard{.l_onoff = 1, .l_linger = 0};
        setsockopt(waiting.Handle(), SOL_SOCKET, SO_LINGER, &hard, sizeof hard);
        waiting.Leave();
    }
    CHECK(cRemoteClient(instrument.socketPort).Ask("*IDN?") == identity);
    others.clear();

    // All it has sent is run, but waits no more.
    waits = level = 0;
    cRemoteClient hasty(instrument.telnetPort);
    hasty.Send(":WAIT;:WAIT\n:LEV 77\n");
    hasty.Leave();
    while (level != 77) Os::Sleep(1ms);
    CHECK(waits == 2);
}

TEST_CASE("While one client's command waits, the others come, read their errors and go, or end it") {
    tInstrument instrument;
    waits = 0;
    cRemoteClient waiting(instrument.socketPort);
    waiting.Send(":WAIT\n*IDN?\n");
    while (waits < 1) Os::Sleep(1ms);
    // Ten clients in turn are more than there are places, so each has to give its place back even
    // though a command is waiting.
    for (int i = 0; i < 10; ++i) CHECK(cRemoteClient(instrument.socketPort).Ask(":NONE\n:SYST:ERR?") == "-113\n");
    CHECK(cRemoteClient(instrument.socketPort).Ask(":STOP;*IDN?") == identity);
    CHECK(waiting.ReadUntil("\n") == identity);
}

TEST_CASE("Six clients come to telnet and sockets, and the next one when somebody leaves") {
    tInstrument instrument;
    std::vector<std::unique_ptr<cRemoteClient>> clients;
    for (int i = 0; i < 6; ++i) {
        clients.push_back(std::make_unique<cRemoteClient>(instrument.socketPort));
        CHECK(clients.back()->Ask("*IDN?") == identity);
    }
    CHECK(cRemoteClient(instrument.telnetPort).ReadUntil("\n") == "All connections of the instrument are in use.\n");
    clients.pop_back();
    CHECK(cRemoteClient(instrument.telnetPort).ReadUntil(">>") == "Welcome to " + MakeDefaultServiceName() + "\n>>");

    instrument.manager->SetLanguage(1);
    CHECK(clients[0]->Ask(":LANG?") == identity);
    CHECK(clients[0]->Ask("*IDN?\n:LANG?") == identity);
}

TEST_CASE("The instrument stops while commands wait") {
    const auto start = std::chrono::steady_clock::now();
    auto instrument = std::make_unique<tInstrument>();
    waits = 0;
    cRemoteClient first(instrument->socketPort), second(instrument->socketPort);
    first.Send(":WAIT;:WAIT\n");
    while (waits < 1) Os::Sleep(1ms);
    second.Send("*IDN?\n");
    // One command waits, another :WAIT follows in the same message and a second client has sent a
    // query; the destructor has to get past all of them.
    instrument.reset();
    CHECK(std::chrono::steady_clock::now() - start < 8s);
}

TEST_CASE("The instrument sends commands to itself") {
    tInstrument instrument;
    const auto open = [&] { return std::make_unique<cStrDrvRem>(instrument.manager->StringDrivers(), true); };
    const auto driver = open();
    std::string answer;
    CHECK(driver->ParseStr(":LEV 4;*IDN?", &answer));
    CHECK(answer == identity);
    CHECK(driver->GetErrorText() == "No Error");
    CHECK(driver->Query(":LEV?;:LEV?;", answer));
    CHECK(answer == ":LEV +4;:LEV +4");

    struct {
        std::string queries;
        int error;
    } const failures[] = {{":LEV?;:NONE?", -113}, {":LEV 3", 109}, {std::string(511, ' '), -150}};
    // Query fails with 109 when the commands give no answer. 511 characters without an end are too
    // long, while 510 and a newline just fit.
    for (const auto& failure : failures) {
        CAPTURE(failure.queries);
        CHECK_FALSE(driver->Query(failure.queries, answer));
        CHECK(driver->GetErrorNumber() == failure.error);
    }
    CHECK(driver->ParseStr(std::string(510, ' ') + "\n"));

    // Four drivers are served at a time. A fifth can be made, but its commands fail with -300.
    const auto second = open(), third = open(), fourth = open();
    CHECK(fourth->ParseStr("*IDN?"));
    const auto fifth = open();
    CHECK_FALSE(fifth->ParseStr("*IDN?"));
    CHECK(fifth->GetErrorNumber() == -300);
    CHECK(fifth->GetErrorText() == "Device specific error");
}
