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

Happening nextError(RemoteCall& call) {
    char text[256];
    call.answer(call.status().PopError(text));
    return Happening::success;
}
Happening identify(RemoteCall& call) {
    call.answer("MAKER,MODEL,0,1.0");
    return Happening::success;
}
Happening setLevel(RemoteCall& call) {
    level = static_cast<int>(call.number(0));
    return Happening::success;
}
Happening getLevel(RemoteCall& call) {
    call.answer(level.load());
    return Happening::success;
}
// As an acquisition without a trigger: only an abort ends it.
Happening waitForEver(RemoteCall&) {
    ++waits;
    atAbort([] { endOfWait.Release(); });
    if (!endOfWait.Wait(10s)) ++forgotten;
    return Happening::success;
}
Happening waitABit(RemoteCall& call) {
    Os::Sleep(200ms);
    call.answer(1);
    return Happening::success;
}
Happening manyBytes(RemoteCall& call) {
    call.answerBy([](RemoteStream& out) {
        const std::string block(1 << 20, '\xFF');
        for (int i = 0; i < 16; ++i) out.write(block);
        return Happening::success;
    });
    return Happening::success;
}

Happening setServiceEnable(RemoteCall& call) {
    call.status().SetEnable(eRegister::statusByte, static_cast<int>(call.number(0)));
    return Happening::success;
}

constexpr CommandRow table[] = {
    {":SERVice", set(setServiceEnable, Integer)},      {"*IDN", get(identify)},
    {":SYSTem:ERRor", get(nextError).atAnyTime()},     {":STOP", ignored().thatEndsWaiting()},
    {":WAIT", set(waitForEver), get(waitABit)},        {":MANY", get(manyBytes)},
    {":LEVel", set(setLevel, Integer), get(getLevel)},
};
constexpr CommandRow otherTable[] = {{":LANGuage", get(identify)}};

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
    manager.reset();
    CHECK(forgotten == 0);
    CHECK(Os::ActionSem().Wait(0s));
}

}  // namespace served
