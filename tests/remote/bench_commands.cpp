#include "tests/remote/bench_commands.h"

#include "controls/controls.h"
#include "controls/engine.h"
#include "controls/enumerations/bit_order.h"

namespace bench {

using namespace orvista;
using namespace orvista::rows;

tReceived received;

namespace {

enum class eSpeed { slow, normal, fast };
constexpr tEnumEntry speedValues[] = {
    {eSpeed::slow, "Slow", "slow"},
    {eSpeed::normal, "Normal", "normalSpeed"},
    {eSpeed::fast, "Fast", "fast", "QUICk"},
};
constexpr tEnumTable Values(eSpeed) {
    return speedValues;
}

ctrl::cEnumCtrl<eState> power({.group = ctrl::Group::bench1, .index = 0, .name = "power", .initial = eState::on});
ctrl::cEnumCtrl<eSpeed> speed({.group = ctrl::Group::bench1, .index = 1, .name = "speed", .initial = eSpeed::normal});
ctrl::cI32Ctrl averages(
    {.group = ctrl::Group::bench1, .index = 2, .name = "averages", .initial = 8, .limits = {2, 65536, 1}, .digits = 5});
ctrl::cStringCtrl title({.group = ctrl::Group::bench1, .index = 3, .name = "title", .initial = "BENCH"});
ctrl::cMntCtrl press({.group = ctrl::Group::bench1, .index = 4, .name = "press"});
ctrl::cStringCtrl password({.group = ctrl::Group::bench1, .index = 5, .name = "password", .attributes = ctrl::secret});
ctrl::cEnumCtrl<eBitOrder> order({.group = ctrl::Group::bench1, .index = 6, .name = "order"});
ctrl::PerChannel<ctrl::cF64Ctrl> scale({.group = ctrl::Group::bench2,
                                        .index = 0,
                                        .indexStep = 1,
                                        .name = "scale#",
                                        .initial = 5.0,
                                        .limits = {0.001, 10.0, 0.001},
                                        .digits = 3,
                                        .format = ctrl::voltsPerDivision});

constexpr Word rejectWords[] = {{"OFF", 0}, {"LFReject", 1}, {"HFReject", 2}};
constexpr Word probeWords[] = {{"X1", 0}, {"X10", 1}};
constexpr Word sourceWords[] = {{"CHANnel1", 0}, {"CHANnel2", 1}, {"FUNCtion", 25}};

Happening identify(RemoteCall& call) {
    call.answer("MAKER,MODEL,0,1.0");
    return Happening::success;
}

Happening setEventEnable(RemoteCall& call) {
    if (call.number(0) > 255) return Happening::dataOutOfRange;
    call.status().SetEnable(eRegister::standardEvent, static_cast<int>(call.number(0)));
    return Happening::success;
}

Happening eventEnable(RemoteCall& call) {
    call.answer(call.status().GetEnable(eRegister::standardEvent));
    return Happening::success;
}

Happening nextError(RemoteCall& call) {
    char text[256];
    const int number = call.status().PopError(text);
    call.answer(number);
    call.answerQuoted(text);
    return Happening::success;
}

Happening trigger(RemoteCall&) {
    ++received.triggers;
    return Happening::success;
}

// Answers a parameter as it was understood.
Happening echo(RemoteCall& call) {
    switch (call.kind(0)) {
        case eParamClass::number:
            call.answer(call.number(0));
            break;
        case eParamClass::string:
            call.answerQuoted(call.text(0));
            break;
        case eParamClass::expression:
            call.answer(call.text(0));
            break;
        case eParamClass::minimum:
            call.answer("min");
            break;
        case eParamClass::maximum:
            call.answer("max");
            break;
        case eParamClass::byDefault:
            call.answer(call.given(0) ? "default" : "none");
            break;
        default:
            call.answer(call.value(0));
            break;
    }
    return Happening::success;
}

Happening echoInteger(RemoteCall& call) {
    if (call.kind(0) != eParamClass::number) return echo(call);
    call.answer(static_cast<long long>(call.number(0)));
    return Happening::success;
}

Happening echoSingle(RemoteCall& call) {
    call.answer(static_cast<float>(call.number(0)));
    return Happening::success;
}

Happening sources(RemoteCall& call) {
    for (int i = 0; call.given(i); ++i) call.answer(call.value(i));
    call.answer(call.text(3));
    return Happening::success;
}

Happening suffixes(RemoteCall& call) {
    for (int i = 0; i < 3; ++i) call.answer(call.suffix(i));
    return Happening::success;
}

Happening reject(RemoteCall& call) {
    call.answer(2);
    return Happening::success;
}

Happening setLabel(RemoteCall& call) {
    received.label = std::to_string(call.suffix(0)) + " " + std::string(call.text(0));
    return Happening::success;
}

Happening label(RemoteCall& call) {
    call.answerQuoted("a;\"b\"");
    return Happening::success;
}

Happening refuse(RemoteCall& call) {
    call.answer("never sent");
    return Happening::settingsConflict;
}

Happening forbid(RemoteCall&) {
    return Happening::parameterNotAllowed;
}

Happening longAnswer(RemoteCall& call) {
    call.answerBy([](RemoteStream& out) {
        out.write("#0...");
        return Happening::indefiniteAnswer;
    });
    return Happening::success;
}

Happening takeBlock(cBlockInput& block, tScpiParam&) {
    received.block.clear();
    char bytes[3];
    while (const std::size_t count = block.read(bytes, sizeof bytes)) received.block.append(bytes, count);
    return Happening::success;
}

Happening refuseBlock(cBlockInput&, tScpiParam&) {
    return Happening::invalidBlock;
}

Happening accept(RemoteCall&) {
    return Happening::success;
}

constexpr CommandRow table[] = {
    {"*IDN", get(identify)},
    {"*ESE", set(setEventEnable, Integer), get(eventEnable)},
    {"*TRG", set(trigger)},
    {":SYSTem:ERRor", get(nextError)},
    {":SYSTem:PASSword", set(accept, String).secret()},
    {":ECHO:INTeger", get(echoInteger).takes(Integer.orLimit().optional())},
    {":ECHO:I16", get(echoInteger).takes(Integer16)},
    {":ECHO:U8", get(echoInteger).takes(Unsigned8)},
    {":ECHO:U32", get(echoInteger).takes(Unsigned)},
    {":ECHO:REAL", get(echo).takes(Real.in(ctrl::volts))},
    {":ECHO:SINGle", get(echoSingle).takes(Single.in(ctrl::hertz))},
    {":ECHO:BOOLean", get(echo).takes(Boolean)},
    {":ECHO:TEXT", get(echo).takes(String)},
    {":ECHO:LIST", get(echo).takes(Expression)},
    {":ECHO:PROBe", get(echo).takes(Real | words(probeWords))},
    {":ECHO:SOURces", get(sources).takes(words(sourceWords).upTo(3), String)},
    {":CHANnel<n>:SUFFix", get(suffixes)},
    {":CHANnel<n>:LABel", set(setLabel, String), get(label)},
    {":TRIGger[:EDGE]:REJect", set(accept, words(rejectWords)), get(reject, words(rejectWords))},
    {":TRIGger:NREJect", get(identify)},
    {":RUN", get(suffixes).selects(7)},
    {":DATA", set(accept, blockReadBy(takeBlock))},
    {":DATA:REFuse", set(accept, blockReadBy(refuseBlock))},
    {":REFuse", get(refuse)},
    {":FORBid", set(forbid)},
    {":LONG", get(longAnswer)},
    {":BENCh[:SETup]", none, queryList(":BENC:SPE?;AVER?;:CHAN2:LAB?;SCAL?;:BENC:POW?;")},
    {":BENCh:SPEed", control(speed)},
    {":BENCh:POWer", control(power)},
    {":BENCh:ORDer", control(order)},
    {":BENCh:AVERages", control(averages)},
    {":BENCh:TITLe", control(title)},
    {":BENCh:PRESs", control(press)},
    {":BENCh:PASSword", control(password)},
    {":BENCh:POINts", ignored(Integer), control(averages)},
    {":BENCh:TURBo", control(averages).when([] { return false; })},
    {":CHANnel<n>:SCALe", control(scale)},
    {":FUNCtion<n>:SCALe", control(scale, 3)},
};

constexpr ctrl::tGroupRow groups[] = {
    {.id = ctrl::Group::bench1, .name = "Bench"},
    {.id = ctrl::Group::bench2, .name = "Inputs"},
};

}  // namespace

const cCommandTree& commands() {
    static const cCommandTree tree{table};
    return tree;
}

void startSettings() {
    ctrl::cCtrlEngineOperator::Get().Start(groups);
    ctrl::ResolveCtrlSys();
}

tClient::tClient(bool marksEnd) : transport(marksEnd), loop(commands(), log, status, *this, &log) {
    status.setStatusByte(&transport.statusByte());
}

Happening tClient::messageEnded() {
    ++messages;
    ctrl::ResolveCtrlSys();
    return endResult;
}

std::string tClient::ask(std::string_view messages) {
    transport.send(messages);
    loop.Run();
    return transport.takeOutput();
}

std::string tClient::errors() {
    std::string all;
    char text[256];
    while (const int number = status.PopError(text)) all += std::to_string(number) + " " + text + "\n";
    return all;
}

}  // namespace bench
