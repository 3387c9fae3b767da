/*
 * Puts a parser manager with two small command tables behind ports, so that tests can talk to it
 * as remote clients. Handlers leave their traces in shared atomics: `level` holds the number last
 * set, and `waits` counts the waits begun. WaitForEver blocks until its abort action releases
 * `endOfWait`, and the destructor checks that none ran into the time limit.
 */
#include "tests/remote/served_instrument.h"

#include <doctest/doctest.h>

#include "remote/engine/status_module.h"
#include "runtime/abort_service.h"
#include "runtime/os_sync.h"

namespace served {

using namespace orvista;
using namespace std::chrono_literals;

std::atomic<int> waits = 0, level = 0;
static std::atomic<int> forgotten = 0;  // waits that nobody ended

namespace {

using namespace rows;

Os::cSemaphore endOfWait("end of wait", 0);

Happening NextError(RemoteCall& call) {
    char text[256];
    call.Answer(call.Status().PopError(text));
    return Happening::success;
}
Happening Identify(RemoteCall& call) {
    call.Answer("MAKER,MODEL,0,1.0");
    return Happening::success;
}
Happening SetLevel(RemoteCall& call) {
    level = static_cast<int>(call.Number(0));
    return Happening::success;
}
Happening GetLevel(RemoteCall& call) {
    call.Answer(level.load());
    return Happening::success;
}
// As an acquisition without a trigger: only an abort ends it.
Happening WaitForEver(RemoteCall&) {
    // Counted before blocking, so a test that sees the number rise knows that the command has been
    // reached.
    ++waits;
    AtAbort([] { endOfWait.Release(); });
    if (!endOfWait.Wait(10s)) ++forgotten;
    return Happening::success;
}
Happening WaitABit(RemoteCall& call) {
    Os::Sleep(200ms);
    call.Answer(1);
    return Happening::success;
}
Happening ManyBytes(RemoteCall& call) {
    // The function captures nothing, so it doesn't depend on this call's variables. It writes one
    // block of 1048576 bytes 16 times, 16777216 in all, without holding them together in memory.
    call.AnswerBy([](RemoteStream& out) {
        const std::string block(1 << 20, '\xFF');
        for (int i = 0; i < 16; ++i) out.Write(block);
        return Happening::success;
    });
    return Happening::success;
}

Happening SetServiceEnable(RemoteCall& call) {
    call.Status().SetEnable(eRegister::statusByte, static_cast<int>(call.Number(0)));
    return Happening::success;
}

constexpr CommandRow table[] = {
    {":SERVice", Set(SetServiceEnable, Integer)},      {"*IDN", Get(Identify)},
    {":SYSTem:ERRor", Get(NextError).AtAnyTime()},     {":STOP", Ignored().ThatEndsWaiting()},
    {":WAIT", Set(WaitForEver), Get(WaitABit)},        {":MANY", Get(ManyBytes)},
    {":LEVel", Set(SetLevel, Integer), Get(GetLevel)},
};
constexpr CommandRow otherTable[] = {{":LANGuage", Get(Identify)}};

}  // namespace

tInstrument::tInstrument()
    : main{table},
      other{otherTable},
      manager(std::make_unique<cJpParserMgr>(tRemoteLanguages{&main, &other}, tRemotePorts{})),
      socketPort(manager->SocketPort()),
      telnetPort(manager->TelnetPort()),
      vxi11Port(manager->Vxi11Port()) {
    Os::ActionSem().Release();  // clients wait for it until the instrument has started
}

tInstrument::~tInstrument() {
    // The manager ends before the checks, while the command trees that it points to still exist.
    manager.reset();
    CHECK(forgotten == 0);
    // Takes back the constructor's release, so that it doesn't add up over several instruments.
    CHECK(Os::ActionSem().Wait(0s));
}

}  // namespace served
