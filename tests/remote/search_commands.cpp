/*
 * Sends search commands through the parser and checks their answers. The first test compares a
 * table of messages with fixed answers and error numbers. The second covers patterns of serial
 * triggers as well as of searches, and has no fixed answers: it sends each answer back as a
 * command and expects to be told the same again.
 */
#include "tests/remote/program.h"
#include "tests/settings/instrument.h"

using namespace orvista;

TEST_CASE("Search commands") {
    tInstrument instrument;
    tProgram program;
    // The order matters, because settings stay from message to message: "1010XXXX" from the sixth
    // message is answered by the eighth, after the seventh was refused. A $ keeps the digit in its
    // place, so 0x102 followed by "0x$F$" becomes 0x1F2.
    const tMessageCase cases[] = {
        {":SEAR:MODE RUNT;MODE?;STAT?;MODE OFF;MODE?;STAT?", "RUNT;1;OFF;0"},
        {":SEAR:GLIT:RANG 2E-6,5E-6;RANG?;QUAL RANG;QUAL?", "5.0E-06,2.0E-06;RANG"},
        {":SEAR:SER:CAN:PATT:ID?;ID \"0x1X\";ID?;DATA:LENG 1;:SEAR:SER:CAN:PATT:DATA \"0001XXXX\";DATA?",
         "\"0xXXX\";\"0x01X\";\"0x1X\""},
        {":SEAR:SER:LIN:PATT:DATA \"258\";DATA?;FORM HEX;DATA?;DATA \"0x$F$\";DATA?;FORM DEC",
         "\"258\";\"0x00000102\";\"0x000001F2\""},
        {":SEAR:SER:CAN:PATT:ID \"0x9A1\";ID?", "\"0x7A1\"", -151},  // 11 bits
        {":SEAR:SER:LIN:PATT:DATA:LENG 1;:SEAR:SER:LIN:PATT:FORM BIN;DATA \"1010XXXX\";DATA?;FORM DEC", "\"1010XXXX\""},
        // Where a setting holds digits, a digit is open or it isn't.
        {":SEAR:SER:LIN:PATT:FORM BIN;DATA \"1100XX00\"", "", -151},
        {":SEAR:SER:LIN:PATT:DATA?;FORM DEC;:SEAR:SER:CAN:PATT:DATA \"1100XX00\"", "\"1010XXXX\"", -151},
        {":SBUS1:SPI:WIDT 6;:SEAR:SER:SPI:PATT:WIDT 2;DATA \"0x3F$A\";DATA?;DATA \"1XXXX\";DATA?",
         "\"0x3FXA\";\"0x001X\""},
        {":SEAR:SER:I2S:PATT:DATA \"-3\";DATA?;:SEAR:SER:I2S:RANG 5,-3;RANG?", "\"-3\";-3,5"},
        // The range stays while a bus with shorter words is searched.
        {":SBUS1:I2S:TWID 24;RWID 24;:SEAR:MODE SER1;:SEAR:SER:I2S:RANG -1000,1000;:SEAR:MODE SER2;:SEAR:SER:I2S:RANG?;"
         ":SEAR:MODE SER1;:SEAR:SER:I2S:RANG?",
         "-128,127;-1000,1000"},
        {":SEAR:SER:FLEX:CYCL?;CYCL 5;CYCL?;FRAM 9;FRAM?", "ALL;5;9"},
        {":SEAR:SER:M1553:PATT:DATA \"101\";DATA?", "\"00000000101\""},
        {":SEAR:SER:M1553:PATT:DATA \"1X1\"", "", -151},  // a search needs every bit
        {":SEAR:SER:IIC:PATT:ADDR \"0x50\";ADDR?;:SEAR:SER:UART:DATA \"LF\";DATA?", "80;10"},
    };
    program.Check(cases);
}

TEST_CASE("Each pattern of a bus or a search is answered so that it comes back, whatever its bits and its notation") {
    tInstrument instrument;
    tProgram program;
    const std::string lin = ":SBUS1:LIN:TRIG:PATT:", i2s = ":SBUS1:I2S:TRIG:PATT:", can = ":SBUS1:CAN:TRIG:PATT:",
                      search = ":SEAR:SER:";
    struct tCase {
        // `setUp` prepares a pattern for the eight characters of `bits`, by a length of one byte
        // or a width of 8; for I2S it is a mere query. `pattern` is the header that FORM and DATA
        // are appended to.
        std::string setUp, pattern;
        bool hasNotation, hasDigits = false;  // which are open as a whole
    };
    const tCase cases[] = {
        {lin + "DATA:LENG 1", lin, true},
        {i2s + "DATA?", i2s, true},
        {can + "DATA:LENG 1", can, false},
        {search + "LIN:PATT:DATA:LENG 1", search + "LIN:PATT:", true, true},
        {search + "I2S:PATT:DATA?", search + "I2S:PATT:", true},
        {search + "CAN:PATT:DATA:LENG 1", search + "CAN:PATT:", false, true},
        {search + "FLEX:DATA:LENG 1", search + "FLEX:", false, true},
        {":SBUS1:SPI:WIDT 8", search + "SPI:PATT:", false},
    };
    for (const tCase& each : cases) {
        program.Ask(each.setUp);
        for (const std::string notation : {"HEX", "BIN", "DEC"}) {
            if (each.hasNotation) program.Ask(each.pattern + "FORM " + notation);
            for (const std::string bits : {"0X010011", "X1X00000", "XXXXXXXX", "0000XXXX", "00000011"}) {
                // Of the patterns above this leaves out only "0X010011", whose first digit mixes a
                // set first bit with an open second one.
                if (each.hasDigits && bits[0] != 'X' && bits[1] == 'X') continue;
                CAPTURE(each.pattern + notation + bits);
                const std::string query = each.pattern + "DATA?", command = each.pattern + "DATA ";
                const std::string answer = program.Ask(command + "\"" + bits + "\";" + query);
                // Overwrites the pattern with one whose last bit differs from that of `bits`, so
                // that an answer which restores nothing doesn't go unnoticed.
                program.Ask(command + (bits[7] == '1' ? "\"XXXXXXXX\"" : "\"XXXXXXX1\""));
                CHECK(program.Ask(command + answer + ";" + query) == answer);
                // Ask replaces the error with each message, so this is the error of sending the
                // answer back.
                CHECK(program.error.text == "No Error");
            }
        }
    }
}
