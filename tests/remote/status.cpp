/*
 * Feeds happenings and commands to a client's status module, status byte and traffic log and
 * compares what the client can read back. Happenings enter through Report, directly or through a
 * cTeeReporter that passes them to the modules in its slots; they end up in the error queue, in
 * condition and event registers and, summed up, in the status byte. Errors, PopError and ReadEvent
 * consume what they return, so the order of the checks matters. The global reporter and the action
 * port outlive a test case, so the one that sets them puts both back to null.
 */
#include <doctest/doctest.h>

#include "remote/engine/happening_reports.h"
#include "tests/remote/bench_commands.h"

using namespace orvista;
using bench::tClient;

TEST_CASE("the error queue keeps the oldest errors and says when it has lost some") {
    tClient client;
    cStatusModule& status = client.status;
    // The queue ends with 30 entries: 29 times -221, then -350 in the last place, where it stands
    // for the eleven fileExists reports.
    for (int i = 0; i < 40; ++i) status.Report(i < 29 ? Happening::settingsConflict : Happening::fileExists);
    CHECK(status.GetQueueCount() == 30);
    CHECK(status.ReadEvent(eRegister::standardEvent) == (1 << 4 | 1 << 3));  // the lost ones count as well
    const std::string errors = client.Errors();
    CHECK(errors.ends_with("-221 Settings conflict\n-350 Queue overflow\n"));
    CHECK(client.transport.StatusByte().Read() == 0);
}

TEST_CASE("notes tell where an error is, as far as there is room") {
    tClient client;
    cStatusModule& status = client.status;
    const std::string note(80, 'n');
    // The notes in the queue share a limited room, which holds six of 80 characters. The seventh
    // Report still returns true, but its error carries a fixed text instead of the note.
    for (int i = 0; i < 7; ++i) CHECK(status.Report(Happening::syntaxError, note));
    status.Report(Happening::fileExists, "takes none");
    char text[60];
    CHECK(status.PopError(text) == -102);
    // PopError cuts the text to the buffer: 60 bytes hold 59 characters and the zero, 13 are
    // "Syntax error;", which leaves 46 of the note.
    CHECK(std::string(text) == "Syntax error;" + note.substr(0, 46));
    for (int i = 0; i < 5; ++i) status.PopError(text);
    status.PopError(text);
    CHECK(std::string(text) == "Syntax error;(Not enough room for explanatory text)");
    CHECK(client.Errors() == "100 File Exists\n");

    status.Report(Happening::syntaxError, "short");
    // With 81 characters the note is refused, but the error is queued all the same. Neither entry
    // shows a note afterwards, not even the one reported with "short".
    CHECK_FALSE(status.Report(Happening::syntaxError, note + "n"));
    CHECK(client.Errors() == "-102 Syntax error\n-102 Syntax error\n");
}

TEST_CASE("what happens to the instrument reaches the status byte and asks for service once") {
    tClient client;
    cStatusModule& status = client.status;
    cStatusByte& statusByte = client.transport.StatusByte();
    int requests = 0;
    statusByte.OnServiceRequest([&] { ++requests; });
    status.SetEnable(eRegister::statusByte, 0xFF);
    // Bit 6 is the request for service itself and can't be a reason for one, so 0xFF is kept as
    // 0xBF.
    CHECK(status.GetEnable(eRegister::statusByte) == 0xBF);

    cTeeReporter everybody(3);
    everybody.SetReporter(1, &status);
    everybody.Report(
        Happening::running);  // a condition of the operation register, bit 3, then of the status byte, bit 7
    everybody.Report(Happening::running);
    CHECK(statusByte.Read() == (1 << 7 | 1 << 6));
    CHECK(requests == 1);
    // Poll takes bit 6 away as it reads it, so the second one shows bit 7 alone, while Read leaves
    // it set. Bit 7 stays until the operation event register is read.
    CHECK(statusByte.Poll() == (1 << 7 | 1 << 6));
    CHECK(statusByte.Poll() == 1 << 7);
    CHECK(status.TestCondition(Happening::running));
    CHECK(status.ReadEvent(eRegister::operation) == 1 << 3);
    CHECK(statusByte.Read() == 0);

    everybody.Report(Happening::stopped);  // going away is no event here
    CHECK(status.GetCondition(eRegister::operation) == 0);
    CHECK(status.ReadEvent(eRegister::operation) == 0);

    everybody.Report(Happening::triggered);
    status.Report(Happening::syntaxError);
    // The syntax error also sets a standard event. With that register's mask at 0 it no longer
    // shows in the status byte, which leaves bit 0 for the trigger, bit 2 for the queued error and
    // bit 6.
    status.SetEnable(eRegister::standardEvent, 0);
    CHECK(statusByte.Read() == (1 << 0 | 1 << 2 | 1 << 6));
    cStatusByte nextClients;
    status.SetStatusByte(&nextClients);
    CHECK(nextClients.Read() == (1 << 0 | 1 << 2));
    status.ClearStatus();
    CHECK(nextClients.Read() == 0);
    CHECK(status.GetEnable(eRegister::trigger) == 1);
}

TEST_CASE("the instrument reports to every client, or to the one whose command runs") {
    tClient first, second;
    CHECK_FALSE(RemReportHappening(Happening::triggered));
    CHECK_FALSE(RemReportToCurrent(Happening::settingsConflict));

    cTeeReporter everybody(2);
    everybody.SetReporter(0, &first.status);
    everybody.SetReporter(1, &second.status);
    SetHappeningReporter(&everybody);
    for (const Happening fault : {Happening::calibrationLost, Happening::configurationLost, Happening::softwareFault}) {
        CHECK(RemReportHappening(fault));
    }
    // What a command has begun may fail later, when its client has gone and another one has its place.
    ExchangeActionPort(&second.status);
    const unsigned gone = CurrentClient();
    // Emptying and refilling the slot makes its occupant a new client, although it is the same
    // module. The number in gone then fits nobody, and the late error must reach neither queue.
    everybody.SetReporter(1, nullptr);
    everybody.SetReporter(1, &second.status);
    RemReportTo(gone, Happening::settingsConflict, "late");
    ExchangeActionPort(nullptr);
    SetHappeningReporter(nullptr);
    const std::string faults =
        "-313 Calibration memory lost\n-315 Configuration memory lost\n10 Software Fault Occurred\n";
    CHECK(first.Errors() == faults);
    CHECK(second.Errors() == faults);

    CHECK(ExchangeActionPort(&second.status) == nullptr);
    CHECK(RemReportToCurrent(Happening::settingsConflict));
    CHECK(ExchangeActionPort(nullptr) == &second.status);
    CHECK(first.Errors() == "");
    CHECK(second.Errors() == "-221 Settings conflict\n");
}

TEST_CASE("the log shows a message, its error and its answer, but no secrets") {
    bench::StartSettings();
    tClient client;
    std::string lines;
    client.log.OnMessage([&](std::span<const std::string> message) {
        for (const std::string& line : message) lines += line + "\n";
    });
    client.log.SetOn(true);
    const auto logged = [&](std::string_view sent) {
        lines.clear();
        client.Ask(sent);
        return lines;
    };
    CHECK(logged(":CHAN1:SUFF?\n") == "> :CHAN1:SUFF?<NL>\n< +0,+0,+0\n");
    // The caret stands under the last character of the refused header. *ESE 1 has run before the
    // error, which is why *ESE? answers +1 further down.
    CHECK(logged("*ESE 1;:FOO 7\n") == "> *ESE 1;:FOO 7<NL>\n?           ^\n? -113, Undefined header\n");
    CHECK(client.Errors() == "-113 Undefined header;*ESE 1;:FOO<Err> 7<NL>\n");
    // #3100 announces a length of three digits, 100 bytes. They are newlines here, none of which
    // may end the message, and the log shows their number instead.
    CHECK(logged(":DATA #3100" + std::string(100, '\n') + "\n") == "> :DATA #3100<block, len = 100 ><NL>\n");
    logged(":DATA:REF #3100" + std::string(100, '\n') + "\n");
    CHECK(client.Errors() == "-161 Invalid block data;:DATA:REF #3100<block, len = 100 ><Err><NL>\n");
    CHECK(logged(":BLOC?;*ESE?\n") == "> :BLOC?;*ESE?<NL>\n< <block, len = 1000 >;+1\n");
    // The semicolon inside the quotes belongs to the secret. After the second PASS, whose
    // parameter is refused, the log hides everything up to the newline, even *ESE?.
    CHECK(logged(":SYST:PASS 'abc;def';PASS 1;*ESE?\n") ==
          "> :SYST:PASS ***;PASS ***<NL>\n?                       ^\n? -128, Numeric data not allowed\n");
    CHECK(logged(":BENC:PASS \"abc\"\n") == "> :BENC:PASS ***<NL>\n");
    // The password is hidden although the message broke off at :FOO before reaching it, and the
    // next case hides one behind an unknown header that merely begins like PASS.
    CHECK(logged(":FOO 7;:SYST:pass 'abc'\n") == "> :FOO 7;:SYST:pass ***<NL>\n?    ^\n? -113, Undefined header\n");
    CHECK(logged(":SYST:PASSWD \"abc\"\n") == "> :SYST:PASSWD ***<NL>\n?            ^\n? -113, Undefined header\n");
    CHECK(client.Errors().find("abc") == std::string::npos);
    const std::string tooLong = logged(":ECHO:TEXT? '" + std::string(200, 'x') + "'\n");
    CHECK(tooLong.size() < 200);
    client.log.SetOn(false);
    CHECK(logged("*IDN?\n") == "");

    SUBCASE("a dropped message full of triggers takes no more lines than others") {
        tClient bus(true);
        std::size_t most = 0;
        bus.log.OnMessage([&](std::span<const std::string> message) { most = std::max(most, message.size()); });
        bus.log.SetOn(true);
        bus.transport.Send(":FOO ");
        for (int i = 0; i < 30; ++i) bus.transport.Send(eventTrigger);
        bus.transport.Send(eventEnd);
        bus.Ask("");
        CHECK(most == cTrafficLog::maxLines);
    }
}
