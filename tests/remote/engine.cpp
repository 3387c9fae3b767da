/*
 * Sends program messages to a bench client and compares its answers, its error queue and what the
 * commands received. The tests lead from headers and parameters through errors and blocks to bus
 * events, very long messages and settings. Check gives each exchange a fresh client, but
 * bench::received and the bench settings are shared, so a test that relies on them sets them up
 * first. Where *ESE? follows a refused message, its +255 shows that reading goes on at the right
 * place.
 */
#include <doctest/doctest.h>

#include "tests/remote/bench_commands.h"

using namespace orvista;
using bench::tClient;

namespace {

struct tExchange {
    std::string sent;
    std::string answered;
    // One line for each error, oldest first. A row that leaves this out expects none.
    std::string errors = "";
};

void Check(const tExchange& exchange) {
    CAPTURE(exchange.sent);
    tClient client;
    std::string answers = client.Ask(exchange.sent);
    // The client puts a < where an answer begins. The tables leave it out, but the tests that call
    // Ask themselves expect it.
    std::erase(answers, '<');
    CHECK(answers == exchange.answered);
    CHECK(client.Errors() == exchange.errors);
    // Locks have to be balanced again after the message, whether it was refused or not.
    CHECK(client.locks == 0);
}

}  // namespace

// A header without a leading colon goes on from the path of the one before. After :TRIG:REJ? the
// path is still TRIG and NREJ? is found, but after :TRIG:EDGE:REJ? it is EDGE and NREJ? is
// undefined. *IDN? leaves the path alone. Suffixes reach the command counted from 0, so CHAN3
// answers +2.
TEST_CASE("headers are found as SCPI wants it") {
    const tExchange exchanges[] = {
        {"*IDN?\n", "MAKER,MODEL,0,1.0\n"},
        {"  *idn?  \r\n", "MAKER,MODEL,0,1.0\n"},
        {":CHAN3:SUFF?\n", "+2,+0,+0\n"},
        {"channel3:suffix?\n", "+2,+0,+0\n"},
        {":TRIG:REJ?;NREJ?\n", "HFR;MAKER,MODEL,0,1.0\n"},  // a default keyword doesn't move the path
        {":TRIG:EDGE:REJ?;*IDN?;REJ?\n", "HFR;MAKER,MODEL,0,1.0;HFR\n"},
        {":CHAN2:SUFF?;LAB?;:RUN?\n", "+1,+0,+0;\"a;\"\"b\"\"\";+7,+0,+0\n"},
        {":TRIG1:REJ1?\n", "HFR\n"},  // a superfluous 1
        {":CHAN5:SUFF?\n", "", "-113 Undefined header\n"},
        {":CHAN01:SUFF?\n", "", "-113 Undefined header\n"},
        {":CHANN1:SUFF?\n", "", "-113 Undefined header\n"},
        {":TRIG:EDGE:REJ?;NREJ?\n", "HFR\n", "-113 Undefined header\n"},
        {":ECHO:INT 5\n", "", "-113 Undefined header\n"},
        {":CHANNELCHANNEL1:SUFF?\n", "", "-112 Program mnemonic too long\n"},
        {"*IDN?FOO\n", "", "-103 Invalid separator\n"},
        {"?\n", "", "-102 Syntax error\n"},
        {"$1\n", "", "-102 Syntax error\n"},
        {"&\n", "", "-101 Invalid character\n"},
        {"\n;;\n", ""},
    };
    for (const tExchange& exchange : exchanges) Check(exchange);
}

// Halves round away from zero, and the range is checked after rounding: 32767.4 fits 16 bits,
// 32767.5 doesn't. Hexadecimal numbers are bit patterns, so #HFFFF is -1 as I16. The M in 500MV is
// milli, but in 20MHZ it is mega, and mega volts need MA. A boolean is rounded first: 0.49 is off,
// -0.5 becomes -1 and is on.
TEST_CASE("parameters are understood in every spelling") {
    const tExchange exchanges[] = {
        {":ECHO:INT? 12;INT? +1.2e1;INT? 120E -1;INT? #HC;INT? #q14;INT? #B1100;INT? .12E2\n",
         "+12;+12;+12;+12;+12;+12;+12\n"},
        {":ECHO:INT?;INT? MAX;INT? MINIMUM;INT? DEF\n", "none;max;min;default\n"},
        {":ECHO:INT? 2.5;INT? -2.5;INT? 0.000;INT? 2147483647.4\n", "+3;-3;+0;+2147483647\n"},
        {":ECHO:INT? 2147483648;INT? 5;INT? 1E30\n", "+5\n", "-222 Data out of range\n-222 Data out of range\n"},
        {":ECHO:I16? 32767.4;I16? -32768;I16? #HFFFF\n", "+32767;-32768;-1\n"},
        {":ECHO:I16? 32767.5;U8? 256;U8? -1;U8? #H100;U8? -0;U8? #HFF\n", "+0;+255\n",
         "-222 Data out of range;It can only be -32768 to 32767\n-222 Data out of range;It can only be 0 to 255\n"
         "-222 Data out of range;It can only be 0 to 255\n-222 Data out of range;It can only be 0 to 255\n"},
        {":ECHO:U32? 4294967295;U32? #HFFFFFFFF;U32? #H100000000\n", "+4294967295;+4294967295\n",
         "-222 Data out of range\n"},
        {":ECHO:REAL? 500MV;REAL? 2.5 kV;REAL? 3UV;REAL? 1MAV;REAL? 1V\n",
         "+5.00000000E-001;+2.50000000E+003;+3.00000000E-006;+1.00000000E+006;+1.00000000E+000\n"},
        {":ECHO:SING? 20MHZ;SING? 1.23456789KHZ\n", "+2.00000000E+007;+1.23456800E+003\n"},
        {":ECHO:REAL? 9.9E37;REAL? -9.9E37;REAL? 9.91E37;REAL? 1E38\n", "9.9E37;-9.9E37;9.91E37\n",
         "-222 Data out of range\n"},
        {":ECHO:REAL? 12345678901234567890;REAL? 0.00000000000000000001234\n", "+1.23456789E+019;+1.23400000E-020\n"},
        {":ECHO:REAL? 1S\n", "", "-131 Invalid suffix\n"},
        {":ECHO:INT? 1V\n", "", "-138 Suffix not allowed\n"},
        {":ECHO:REAL? 1E5000\n", "", "-123 Exponent too large\n"},
        {":ECHO:REAL? 1.2.3\n", "", "-121 Invalid character in number\n"},
        {":ECHO:REAL? 1ABCDEFGHIJKLMN\n", "", "-134 Suffix too long\n"},
        {":ECHO:INT? #Q9\n", "", "-121 Invalid character in number\n"},
        {":ECHO:BOOL? ON;BOOL? off;BOOL? 0.49;BOOL? -0.5;BOOL? MAYBE\n", "+1;+0;+0;+1\n",
         "-224 Illegal parameter value;It can be ON, OFF\n"},
        {":ECHO:TEXT? 'It''s';TEXT? \"a\"\"b\"\n", "\"It's\";\"a\"\"b\"\n"},
        {":ECHO:LIST? (@1,(2:3))\n", "@1,(2:3)\n"},
        {":ECHO:PROB? X10;PROB? 7.5\n", "+1;+7.50000000E+000\n"},
        {":ECHO:SOUR? CHAN1,FUNCTION,\"end\"\n", "+0,+25,end\n"},
        {":ECHO:TEXT? 5\n", "", "-128 Numeric data not allowed;It can only be a text in quotes\n"},
        {":ECHO:U8? \"5\"\n", "", "-158 String data not allowed;It can only be 0 to 255\n"},
        {":ECHO:INT? 1,2\n", "", "-108 Parameter not allowed\n"},
        {":ECHO:TEXT?\n", "", "-109 Missing parameter\n"},
        {":ECHO:INT? 1,\n", "", "-102 Syntax error\n"},
    };
    for (const tExchange& exchange : exchanges) Check(exchange);
}

// A value out of range spoils just its own unit, so the :SYST:ERR? after it in the same message
// already finds the error. An undefined header drops the units up to the newline, and *ESE? on the
// next line is answered again.
TEST_CASE("an error is queued once, before the next unit, and spares what comes after") {
    const tExchange exchanges[] = {
        {"*ESE 300;:SYST:ERR?\n", "-222,\"Data out of range\"\n"},
        {"*ESE 36;*ESE?;:SYST:ERR?\n", "+36;+0,\"No error\"\n"},
        // A command error takes the rest of its message with it; an answer that is out already gets its end.
        {"*IDN?;FOO;*IDN?\n*ESE?\n", "MAKER,MODEL,0,1.0\n+255\n", "-113 Undefined header\n"},
        {"*IDN?;:FORB;*IDN?\n*ESE?\n", "MAKER,MODEL,0,1.0\n+255\n", "-108 Parameter not allowed\n"},
        {":REF?;*ESE?\n", "+255\n", "-221 Settings conflict\n"},
        {":LONG?;*ESE?\n*ESE?\n", "#0...\n+255\n", "-440 Query UNTERMINATED after indefinite response\n"},
        {":CHAN1:LAB 'half\n*ESE?\n", "+255\n", "-151 Invalid string data\n"},
        {":FOO 'a;b\n*ESE?\n", "+255\n", "-113 Undefined header\n"},
    };
    for (const tExchange& exchange : exchanges) Check(exchange);

    tClient client;
    // This result is reported when the message ends, so it has to come after the error of the unit
    // itself.
    client.endResult = Happening::settingsConflict;
    client.Ask("*ESE 300\n");
    CHECK(client.Errors() == "-222 Data out of range\n-221 Settings conflict\n");

    SUBCASE("a text longer than any string") {
        // The refused text leaves no answer, but the next unit still gets its +5. The client keeps
        // its endResult from above, hence the second error.
        const std::string text(300, 'x');
        CHECK(client.Ask(":ECHO:TEXT? '" + text + "';:ECHO:INT? 5\n") == "<+5\n");
        CHECK(client.Errors() == "-223 Too much data\n-221 Settings conflict\n");
    }
}

TEST_CASE("a block's bytes are never taken for commands") {
    const std::string bytes = "1\n*TRG\n\"'";
    // One digit gives the length, so bytes may hold nine characters at most. It has exactly nine,
    // and the block begins with #19.
    const std::string block = "#1" + std::to_string(bytes.size()) + bytes;
    // A refused block must still be skipped by its length, or the *TRG line inside it would run.
    // In the fifth case the first block has already been taken when the second parameter is
    // refused. A block that starts with #0 has no length and runs to the end of the message.
    struct {
        std::string sent;
        std::string errors;
        std::string taken;
    } const cases[] = {
        {":DATA " + block, "", bytes},
        {":DATA:REF " + block, "-161 Invalid block data\n", ""},
        {":ECHO:U8? " + block, "-168 Block data not allowed\n", ""},
        {":DATA 5," + block, "-128 Numeric data not allowed\n", ""},
        {":DATA " + block + "," + block, "-108 Parameter not allowed\n", bytes},
        {":FOO " + block, "-113 Undefined header\n", ""},
        {":DATA #0abc", "", "abc"},
    };
    for (const auto& [sent, errors, taken] : cases) {
        CAPTURE(sent);
        // The bench's record is global, so without this a case would see the block of the case
        // before.
        bench::received = {};
        tClient client;
        CHECK(client.Ask(sent + "\n*ESE?\n") == "<+255\n");
        CHECK(client.Errors() == errors);
        CHECK(bench::received.block == taken);
        CHECK(bench::received.triggers == 0);
    }
}

TEST_CASE("buses break messages off with events") {
    bench::received = {};
    tClient client(true);
    // Device clear drops the unfinished *ID without an error, but the answer to *IDN? is already
    // out. That is why the expected text has no newline after it.
    client.transport.Send("*IDN?;*ID").Send(eventDeviceClear).Send("*ESE?").Send(eventEnd);
    client.transport.Send(eventTrigger).Send("*ESE?").Send(eventNewlineEnd);
    client.transport.Send("*ES").Send(eventUnterminated).Send(eventInterrupted).Send("*TRG;*ESE?").Send(eventEnd);
    client.transport.Send(":ECHO:TEXT? 'a\nb'").Send(eventEnd);  // here a newline may stand in a string
    client.transport.Send(":DATA #15ab").Send(eventEnd);         // and a block can end early
    CHECK(client.Ask("") == "<MAKER,MODEL,0,1.0<+255\n<+255\n<+255\n<\"a\nb\"\n");
    CHECK(client.Errors() == "-420 Query UNTERMINATED\n-410 Query INTERRUPTED\n-161 Invalid block data\n");
    // One trigger came as a bus event, the other as *TRG. Both must arrive at the same place.
    CHECK(bench::received.triggers == 2);
    CHECK(client.transport.UnreadSymbols() == 0);
}

TEST_CASE("a message of thousands of units needs no more memory than one") {
    std::string message, expected = "<";
    // The 5000 units of 24 characters make one message of 120000, and its answers have to be
    // joined by semicolons behind a single <.
    for (int i = 0; i < 5000; ++i) {
        message += ":ECHO:TEXT? 'some text';";
        expected += i ? ";\"some text\"" : "\"some text\"";
    }
    tClient client;
    CHECK(client.Ask(message + "\n") == expected + "\n");
    CHECK(client.Errors().empty());
    CHECK(client.messages == 1);
}

TEST_CASE("settings need no code of their own") {
    // The settings outlive each exchange's client, so the order of the rows matters: the setup
    // query at the end answers the SLOW, the 16 and the 5.0E-01 that earlier rows have set.
    bench::StartSettings();
    const tExchange exchanges[] = {
        {":CHAN2:SCAL 500MV;SCAL?;:CHAN1:SCAL?\n", "5.0E-01;5.0E+00\n"},
        {":CHAN3:SCAL MIN;SCAL?;SCAL MAX;SCAL?;SCAL DEF;SCAL?\n", "1.0E-03;1.0E+01;5.0E+00\n"},
        {":FUNC:SCAL 2;:FUNC2:SCAL?;:CHAN4:SCAL?\n", "2.0E+00;2.0E+00\n"},
        {":BENC:AVER 16;AVER?;POIN 3;POIN?\n", "16;16\n"},
        {":BENC:SPE QUICK;SPE?;SPE NORMALSPEED;SPE?;SPE SLOW;SPE?\n", "QUIC;NORM;SLOW\n"},
        {":BENC:SPE OTHER;SPE?\n", "SLOW\n", "-224 Illegal parameter value\n"},
        {":BENC:POW OFF;POW?;POW 1;POW?\n", "0;1\n"},
        {":BENC:ORD LSB;ORD?;ORD MSB;ORD?\n", "LSB;MSB\n"},  // two values, but neither off nor on
        {":BENC:TITL \"say \"\"hi\"\"\";TITL?;PRES\n", "\"say \"\"hi\"\"\"\n"},
        {":BENC:TURB 5;TURB?\n", "", "-241 Hardware missing\n-241 Hardware missing\n"},
        // What a setup query answers can be sent back.
        {":BENC?\n", ":BENC:SPE SLOW;AVER 16;:CHAN2:LAB \"a;\"\"b\"\"\";SCAL 5.0E-01;:BENC:POW 1\n"},
    };
    for (const tExchange& exchange : exchanges) Check(exchange);
}
