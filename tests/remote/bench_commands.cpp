/*
 * Builds a command tree from a table of test commands and a client that drives the message loop
 * with it. Part of the commands run small handlers that answer what they were given or note it in
 * received; the others are bound to settings declared here. StartSettings has to bring those
 * settings up before commands use them. A client's Ask then sends text through its transport, runs
 * the loop and takes the output, while errors wait in its status module until Errors fetches them.
 */
#include "tests/remote/bench_commands.h"

#include "controls/controls.h"
#include "controls/engine.h"
#include "controls/enumerations/bit_order.h"
#include "remote/commands/blocks.h"

namespace bench {

using namespace orvista;
using namespace orvista::rows;

// Shared by all clients. Label and block are replaced by each new one, while triggers only counts
// up, so a test has to compare it with an earlier value.
tReceived received;

namespace {

enum class eSpeed { slow, normal, fast };
constexpr tEnumEntry speedValues[] = {
    {eSpeed::slow, "Slow", "slow"},
    {eSpeed::normal, "Normal", "normalSpeed"},
    {eSpeed::fast, "Fast", "fast", "QUICk"},
};
// The argument has no name because its type alone selects the table.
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

Happening Identify(RemoteCall& call) {
    call.Answer("MAKER,MODEL,0,1.0");
    return Happening::success;
}

Happening SetEventEnable(RemoteCall& call) {
    // 255 is the last value taken; 256 is refused before the register is touched.
    if (call.Number(0) > 255) return Happening::dataOutOfRange;
    call.Status().SetEnable(eRegister::standardEvent, static_cast<int>(call.Number(0)));
    return Happening::success;
}

Happening EventEnable(RemoteCall& call) {
    call.Answer(call.Status().GetEnable(eRegister::standardEvent));
    return Happening::success;
}

// Takes the error out of the queue, so each query gives the next one.
Happening NextError(RemoteCall& call) {
    char text[256];
    const int number = call.Status().PopError(text);
    call.Answer(number);
    call.AnswerQuoted(text);
    return Happening::success;
}

Happening Trigger(RemoteCall&) {
    ++received.triggers;
    return Happening::success;
}

// Answers a parameter as it was understood.
Happening Echo(RemoteCall& call) {
    // The kind the engine found decides how the parameter is read back. A word from a list ends in
    // the default branch and is answered by its value: X10 of probeWords gives 1.
    switch (call.Kind(0)) {
        case eParamClass::number:
            call.Answer(call.Number(0));
            break;
        case eParamClass::string:
            call.AnswerQuoted(call.Text(0));
            break;
        case eParamClass::expression:
            call.Answer(call.Text(0));
            break;
        case eParamClass::minimum:
            call.Answer("min");
            break;
        case eParamClass::maximum:
            call.Answer("max");
            break;
        case eParamClass::byDefault:
            // This kind covers both a parameter sent as default and one left out; Given tells them
            // apart.
            call.Answer(call.Given(0) ? "default" : "none");
            break;
        default:
            call.Answer(call.Value(0));
            break;
    }
    return Happening::success;
}

Happening EchoInteger(RemoteCall& call) {
    // Limits and a parameter left out have no number to convert, so Echo answers them.
    if (call.Kind(0) != eParamClass::number) return Echo(call);
    call.Answer(static_cast<long long>(call.Number(0)));
    return Happening::success;
}

Happening EchoSingle(RemoteCall& call) {
    call.Answer(static_cast<float>(call.Number(0)));
    return Happening::success;
}

Happening Sources(RemoteCall& call) {
    for (int i = 0; call.Given(i); ++i) call.Answer(call.Value(i));
    call.Answer(call.Text(3));
    return Happening::success;
}

Happening Suffixes(RemoteCall& call) {
    // Asks for three suffixes whatever the header has, so the answer also shows what the engine
    // reports for those that are not there.
    for (int i = 0; i < 3; ++i) call.Answer(call.Suffix(i));
    return Happening::success;
}

Happening Reject(RemoteCall& call) {
    // 2 is the value of HFReject. The word list in the query's row turns it into the HFR that the
    // client reads.
    call.Answer(2);
    return Happening::success;
}

Happening SetLabel(RemoteCall& call) {
    received.label = std::to_string(call.Suffix(0)) + " " + std::string(call.Text(0));
    return Happening::success;
}

Happening Label(RemoteCall& call) {
    // Has a semicolon and quotes inside, which also separate answers and end strings, so the
    // quoting is put to the test.
    call.AnswerQuoted("a;\"b\"");
    return Happening::success;
}

Happening Refuse(RemoteCall& call) {
    // The answer is given before the error, so at the time of the failure there is already
    // something to drop.
    call.Answer("never sent");
    return Happening::settingsConflict;
}

Happening Forbid(RemoteCall&) {
    return Happening::parameterNotAllowed;
}

Happening LongAnswer(RemoteCall& call) {
    // The function writes to the stream itself, and its own result tells that the answer has no
    // stated length. The handler's success only says that the answer was set up.
    call.AnswerBy([](RemoteStream& out) {
        out.Write("#0...");
        return Happening::indefiniteAnswer;
    });
    return Happening::success;
}

Happening Block(RemoteCall& call) {
    // Newlines otherwise end a message, so a thousand of them show whether a block is carried by
    // its length.
    return AnswerBlock(call, std::string(1000, '\n'));
}

Happening TakeBlock(cBlockInput& block, tScpiParam&) {
    received.block.clear();
    // Deliberately tiny, so that a longer block takes several reads: ten bytes need at least four.
    // A read of 0 bytes ends the loop.
    char bytes[3];
    while (const std::size_t count = block.Read(bytes, sizeof bytes)) received.block.append(bytes, count);
    return Happening::success;
}

Happening RefuseBlock(cBlockInput&, tScpiParam&) {
    // Returns without reading a byte, so the whole block is still waiting when the error is
    // reported.
    return Happening::invalidBlock;
}

Happening Accept(RemoteCall&) {
    return Happening::success;
}

// Each row joins a header with what its set and query forms do. Capitals mark the short form, as
// in :SYST:ERR, and a part in brackets may be left out. :BENCh:TURBo has a condition that is never
// true, to show a command that is not available.
constexpr CommandRow table[] = {
    {"*IDN", Get(Identify)},
    {"*ESE", Set(SetEventEnable, Integer), Get(EventEnable)},
    {"*TRG", Set(Trigger)},
    {":SYSTem:ERRor", Get(NextError)},
    {":SYSTem:PASSword", Set(Accept, String).Secret()},
    {":ECHO:INTeger", Get(EchoInteger).Takes(Integer.OrLimit().Optional())},
    {":ECHO:I16", Get(EchoInteger).Takes(Integer16)},
    {":ECHO:U8", Get(EchoInteger).Takes(Unsigned8)},
    {":ECHO:U32", Get(EchoInteger).Takes(Unsigned)},
    {":ECHO:REAL", Get(Echo).Takes(Real.In(ctrl::volts))},
    {":ECHO:SINGle", Get(EchoSingle).Takes(Single.In(ctrl::hertz))},
    {":ECHO:BOOLean", Get(Echo).Takes(Boolean)},
    {":ECHO:TEXT", Get(Echo).Takes(String)},
    {":ECHO:LIST", Get(Echo).Takes(Expression)},
    {":ECHO:PROBe", Get(Echo).Takes(Real | OneOf(probeWords))},
    {":ECHO:SOURces", Get(Sources).Takes(OneOf(sourceWords).UpTo(3), String)},
    {":CHANnel<n>:SUFFix", Get(Suffixes)},
    {":CHANnel<n>:LABel", Set(SetLabel, String), Get(Label)},
    {":TRIGger[:EDGE]:REJect", Set(Accept, OneOf(rejectWords)), Get(Reject, OneOf(rejectWords))},
    {":TRIGger:NREJect", Get(Identify)},
    {":RUN", Get(Suffixes).Selects(7)},
    {":DATA", Set(Accept, BlockReadBy(TakeBlock))},
    {":DATA:REFuse", Set(Accept, BlockReadBy(RefuseBlock))},
    {":REFuse", Get(Refuse)},
    {":FORBid", Set(Forbid)},
    {":LONG", Get(LongAnswer)},
    {":BLOCk", Get(Block)},
    {":BENCh[:SETup]", none, QueryList(":BENC:SPE?;AVER?;:CHAN2:LAB?;SCAL?;:BENC:POW?;")},
    {":BENCh:SPEed", Control(speed)},
    {":BENCh:POWer", Control(power)},
    {":BENCh:ORDer", Control(order)},
    {":BENCh:AVERages", Control(averages)},
    {":BENCh:TITLe", Control(title)},
    {":BENCh:PRESs", Control(press)},
    {":BENCh:PASSword", Control(password)},
    {":BENCh:POINts", Ignored(Integer), Control(averages)},
    {":BENCh:TURBo", Control(averages).When([] { return false; })},
    {":CHANnel<n>:SCALe", Control(scale)},
    {":FUNCtion<n>:SCALe", Control(scale, 3)},
};

constexpr ctrl::tGroupRow groups[] = {
    {.id = ctrl::Group::bench1, .name = "Bench"},
    {.id = ctrl::Group::bench2, .name = "Inputs"},
};

}  // namespace

// Built on the first call and then shared, so clients may keep the reference for as long as the
// program runs.
const cCommandTree& Commands() {
    static const cCommandTree tree{table};
    return tree;
}

// The groups must be started before their settings can be resolved.
void StartSettings() {
    ctrl::cCtrlEngineOperator::Get().Start(groups);
    ctrl::ResolveCtrlSys();
}

// The loop keeps to the transport, log and status declared before it in the class. Members are
// built in that order, so moving the loop ahead of them would hand it objects that do not exist
// yet.
tClient::tClient(bool marksEnd) : transport(marksEnd), loop(Commands(), log, status, *this, &log) {
    status.SetStatusByte(&transport.StatusByte());
}

Happening tClient::MessageEnded() {
    ++messages;
    // Settles the settings that the message changed, before the next message can ask for them.
    ctrl::ResolveCtrlSys();
    // A test can set this to make the end of a message fail.
    return endResult;
}

std::string tClient::Ask(std::string_view messages) {
    transport.Send(messages);
    loop.Run();
    return transport.TakeOutput();
}

// Empties the queue, since each error is removed as it is read. The number 0 means that none is
// left.
std::string tClient::Errors() {
    std::string all;
    char text[256];
    while (const int number = status.PopError(text)) all += std::to_string(number) + " " + text + "\n";
    return all;
}

}  // namespace bench
