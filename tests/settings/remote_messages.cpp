// What remote programs and the instrument's settings, messages and log have to do with each other.

#include <doctest/doctest.h>

#include "remote/transport/languages.h"
#include "remote/transport/parser_manager.h"
#include "remote/transport/remote_events.h"
#include "runtime/file_system.h"
#include "runtime/os_sync.h"
#include "settings/system/system_controls.h"
#include "storage/remote_command_log.h"
#include "tests/remote/remote_client.h"
#include "tests/settings/instrument.h"

using namespace orvista;

namespace {

// Member order counts here: the instrument comes up first, then the parser manager, then a client
// that connects to the manager's port. On the way out the destructor's body runs before the
// members go, in the reverse order.
struct tServedInstrument {
    tInstrument instrument;
    cJpParserMgr manager{RemoteLanguages(), {}};
    cRemoteClient client{manager.SocketPort()};

    tServedInstrument() {
        ConnectMessages();
        hooks::remoteSettingsChanged = [this] { manager.SetTrace(ctrl::remoteLogState == eState::on); };
        // The test's thread gives the action semaphore up for the life of the fixture, so code in
        // a test body that sets controls directly has to take it again with a guard.
        Os::ActionSem().Release();
    }
    ~tServedInstrument() {
        CHECK(Os::ActionSem().Wait());
        // The hook captured this fixture, so it is replaced before the manager it points to is
        // gone.
        hooks::remoteSettingsChanged = [] {};
    }
};

}  // namespace

TEST_CASE("Messages about limited settings become the command's error, also at the message's end") {
    tServedInstrument served;
    CHECK(served.client.Ask(":ACQ:COUN 1;COUN?") == "2\n");
    // A count of 1 is raised to the limit of 2, which the query in the same message already
    // answers, and the limit is reported as error -222 instead of a message on the panel.
    const std::string error = "-222,\"Data out of range;:ACQ:COUN can be 2 to 65536\"\n";
    CHECK(served.client.Ask(":SYST:ERR?") == error);
    // Here the setting is the last command of its message, so its error must be in the queue
    // before the next message asks for it.
    CHECK(served.client.Ask(":ACQ:COUN 1\n:SYST:ERR?") == error);
    CHECK(served.client.Ask(":SYST:ERR?") == "+0,\"No error\"\n");
    CHECK(served.instrument.TakeMessages().empty());
}

TEST_CASE("Errors tell what would have been possible, and what keeps it away") {
    tServedInstrument served;
    // The rows share one instrument and build on each other: XY mode from the second row holds
    // until the fifth goes back to MAIN. LEFT is a known reference that XY rules out, hence -221,
    // while TOP is no value at all, hence -224.
    constexpr const char* cases[][2] = {
        {":TIM:SCAL 99", "-222,\"Data out of range;:TIM:SCAL can be 5e-10 to 50 s/div\"\n"},
        {":TIM:MODE XY;SCAL 1", "-222,\"Data out of range;:TIM:SCAL can only be 0.0001 s/div\"\n"},
        {":TIM:REF LEFT", "-221,\"Settings conflict;:TIM:REF can only be CENT with :TIM:MODE XY\"\n"},
        {":TIM:REF TOP", "-224,\"Illegal parameter value;:TIM:REF can only be CENT\"\n"},
        {":TIM:MODE MAIN;SCAL LONG", "-224,\"Illegal parameter value;:TIM:SCAL can be 5e-10 to 50 s/div\"\n"},
        {":TRIG:SOUR CHAN7",
         "-224,\"Illegal parameter value;:TRIG:SOUR can be CHAN1, CHAN2, CHAN3, CHAN4, EXT, LINE, ...\"\n"},
        {":DISP:INT:WAV 300", "-222,\"Data out of range;:DISP:INT:WAV can be 0 to 100 %\"\n"},
        {":WMEM1:SAVE CHAN2", "-224,\"Illegal parameter value;CHAN2 is off\"\n"},
        {":SBUS1:MODE SPI;SPI:SOUR:MISO CHAN3;FRAM CHAN3",
         "-221,\"Settings conflict;CHAN3 is already :SBUS1:SPI:SOUR:MISO\"\n"},
        {":SEAR:MODE FOO", "-224,\"Illegal parameter value;:SEAR:MODE can be EDGE, GLIT, TRAN, RUNT, SER1, SER2\"\n"},
        {":LIST:DISP SBUS1", "-221,\"Settings conflict;Switch a serial bus on first.\"\n"},
        {":WMEM3:DISP ON", "-241,\"Hardware missing\"\n"},
        {":TRIG:MODE SEQ;SEQ:RES PATT1,ENT",
         "-221,\"Settings conflict;:TRIG:SEQ:RES can be NONE, PATT1,EXIT, EDGE1, PATT1,AND,EDGE1, ...\"\n"},
        {":TRIG:SEQ:FIND NONE",
         "-224,\"Illegal parameter value;:TRIG:SEQ:FIND can be PATT1,ENT, PATT1,EXIT, EDGE1, ...\"\n"},
        {":SBUS2:UART:TRIG:BURS 9999", "-222,\"Data out of range;:SBUS2:UART:TRIG:BURS can be 0 to 4096\"\n"},
        {":WGEN:OUTP:LOAD 75", "-128,\"Numeric data not allowed;:WGEN:OUTP:LOAD can be FIFT, ONEM\"\n"},
        {":CHAN1:LAB \"much too long\"", "-151,\"Invalid string data;Channel 1 Label can have 10 characters\"\n"},
        {":OPEE 65536", "-222,\"Data out of range;It can only be 0 to 65535\"\n"},
    };
    // The newline makes two messages of it, and the setting gives no answer, so Ask returns the
    // error alone. A row that left a second error behind would spoil the next row's answer.
    for (const auto& [message, error] : cases) {
        CHECK(served.client.Ask(std::string(message) + "\n:SYST:ERR?") == error);
    }
}

TEST_CASE("The panel shows the latest error of a client, however many it makes") {
    tServedInstrument served;
    std::vector<std::function<void()>> posted;
    // Calls meant for the panel are collected instead of run, so the test decides when, or
    // whether, they run.
    const auto postCall = std::exchange(hooks::postCall, [&](auto call, auto) { posted.push_back(std::move(call)); });
    // Three errors may post one call between them. The closing query gives Ask an answer to wait
    // for, so all three have been handled when the calls are counted.
    served.client.Ask(":NONE\n:NONE\n*ESE 999;*ESE?");
    REQUIRE(posted.size() == 1);
    posted[0]();
    CHECK(served.instrument.TakeMessages() == std::vector{eMessage::remoteError});
    // Once the first call has run, a new error posts again, which makes two.
    served.client.Ask(":NONE\n*ESE?");
    CHECK(posted.size() == 2);
    posted.clear();  // as a panel does that is locked
    served.client.Ask(":NONE\n*ESE?");
    // The second call was dropped without running, and the next error still has to post one. A
    // mark that was cleared just by running the call would keep the panel silent from then on.
    CHECK(posted.size() == 1);
    posted.clear();
    hooks::postCall = postCall;
}

TEST_CASE("The panel tells why a command's settings conflict") {
    tServedInstrument served;
    std::function<void()> posted;
    const auto postCall = std::exchange(hooks::postCall, [&](auto call, auto) { posted = std::move(call); });
    served.client.Ask(":TIM:MODE ROLL\n:ACQ:TYPE AVER;TYPE?");
    REQUIRE(posted);
    std::string text;
    const auto showMessage =
        std::exchange(hooks::showMessage, [&](const tMessage& message) { text = message.texts.at(0); });
    posted();
    // The panel's text has neither the error number nor the quotes that a client reads, but names
    // the same values and the setting that rules out the others.
    CHECK(text == "Settings conflict: :ACQ:TYPE can be NORM, PEAK, HIRE with :TIM:MODE ROLL");
    hooks::showMessage = showMessage;
    hooks::postCall = postCall;
}

TEST_CASE("The log keeps what remote programs sent, on the screen and in its file") {
    tServedInstrument served;
    // The state is set last, after a resolve, so that path, destination and write mode are in
    // force when the log starts.
    const auto setLog = [](eState state, eRemLogWriteMode mode) {
        const Os::cSemaphoreGuard action(Os::ActionSem());
        ctrl::remoteLogFilePath.Set("\\usb\\");
        ctrl::ResolveCtrlSys();
        ctrl::remoteLogDest.Set(eRemLogDest::fileAndScreen);
        ctrl::remoteLogWriteMode.Set(mode);
        ctrl::ResolveCtrlSys();
        ctrl::remoteLogState.Set(state, ctrl::quiet);
        ctrl::ResolveChanges(false);
    };
    CreateFolder("\\usb");
    // This query and the one after the log is switched off must not show up in the expected lines.
    served.client.Ask("*IDN?");
    setLog(eState::on, eRemLogWriteMode::create);
    CHECK(served.client.Ask(":ACQ:COUN 16;COUN?") == "16\n");
    CHECK(served.client.Ask(":NONE\n:ACQ:COUN?") == "16\n");
    while (GetRemoteLogLines(100).size() < 7) Os::Sleep(std::chrono::milliseconds(1));  // it follows the answer
    setLog(eState::off, eRemLogWriteMode::create);
    served.client.Ask("*IDN?");

    // Sent messages are marked with >, answers with < and errors with !. The caret stands under
    // the last character of the header that failed, the E of :NONE.
    const std::string expected =
        "       1: > :ACQ:COUN 16;COUN?<NL>\n"
        "       2: < 16\n"
        "       3: > :NONE<NL>\n"
        "       4: !     ^\n"
        "       5: ! -113, Undefined header\n"
        "       6: > :ACQ:COUN?<NL>\n"
        "       7: < 16\n";
    std::string screen;
    for (const std::string& line : GetRemoteLogLines(100)) screen += line + "\n";
    CHECK(screen == expected);
    // A smaller count gives the latest lines, not the first ones.
    CHECK(GetRemoteLogLines(1).at(0) == "       7: < 16");
    const std::string file = ReadWholeFile("\\usb\\scpi_log.txt").value_or("");
    // The file has a heading and an empty line before the same seven lines.
    CHECK(file.ends_with("\n\n" + expected));

    CreateFolder("\\Secure");
    {
        const Os::cSemaphoreGuard action(Os::ActionSem());
        tInstrument::Set("remoteLogFileName=..\\Secure\\log");
    }
    setLog(eState::on, eRemLogWriteMode::create);
    setLog(eState::off, eRemLogWriteMode::create);
    CHECK_FALSE(FileExists("\\Secure\\log.txt"));
}
