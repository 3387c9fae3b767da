#include "tests/remote/program.h"
#include "tests/settings/instrument.h"

using namespace orvista;

TEST_CASE("Commands of serial buses") {
    tInstrument instrument;
    tProgram program;
    const tMessageCase cases[] = {
        {":SBUS1:CAN:BAUD?;BAUD 5000000;BAUD?;BAUD 4000000;BAUD?;BAUD 250000;BAUD?", "125000;5000000;4000000;250000"},
        {":SBUS1:CAN:BAUD 4500000", "", -222},
        {":SBUS2:UART:BAUD?;BAUD 10000000;BAUD?;:SBUS1:UART:BAUD?", "19200;10000000;19200"},
        {":SBUS1:FLEX:BAUD 3000000;BAUD?", "5000000"},
        {":SBUS1:LIN:SAMP 62.5;SAMP?;SYNC?;SYNC 11;SYNC?", "+6.25000000E+001;+13;+11"},
        {":SBUS1:LIN:SAMP 65", "", -222},
        {":SBUS1:UART:FRAM?;FRAM 13;FRAM?;FRAM OFF;TRIG:DATA \"CR\";DATA?;DATA \"A\";DATA?", "OFF;13;13;65"},
        {":SBUS1:UART:TRIG:DATA \"XYZ\"", "", -151},
        {":SBUS1:FLEX:TRIG:FRAM:ID?;ID 7;ID?;CCR?;CCR 4;CCR?", "ALL;7;ALL;4"},
        {":SBUS1:IIC:TRIG:PATT:ADDR \"0x50\";ADDR?;ADDR (@0,2:3);ADDR?;ADDR 17;ADDR?", "80;13;17"},
        {":SBUS1:M1553:TRIG:RTA 5;RTA?;RTA \"0xXX\";RTA?", "5;-1"},

        // Patterns of bits, or of digits for four of them
        {":SBUS1:CAN:TRIG:PATT:DATA:LENG 1;:SBUS1:CAN:TRIG:PATT:DATA \"0x1X\";DATA?;DATA \"0X1\";DATA?;DATA "
         "\"$$\";DATA?",
         "\"0001XXXX\";\"000000X1\";\"000000X1\""},
        {":SBUS1:CAN:TRIG:PATT:DATA \"12\"", "", -151},
        {":SBUS1:CAN:TRIG:PATT:ID \"0x1F\";ID?", "\"00000000000000000000000011111\""},
        {":SBUS1:LIN:TRIG:PATT:DATA:LENG 2;:SBUS1:LIN:TRIG:PATT:DATA?;DATA \"255\";DATA?;FORM BIN;DATA?;FORM HEX;"
         "DATA \"0x$X\";DATA?;FORM DEC;DATA?",
         "\"$\";\"255\";\"0000000011111111\";\"0x00FX\";\"$\""},
        {":SBUS1:I2S:TRIG:PATT:DATA \"-8\";DATA?;FORM BIN;DATA?;FORM DEC", "\"-8\";\"11111000\""},
        {":SBUS1:I2S:TRIG LESS;TRIG:PATT:DATA \"-128\"", "", -151},
        {":SBUS1:I2S:TRIG:RANG 20,\"0xF0\";RANG?", "-16,20"},
        {":SBUS1:A429:TRIG:PATT:SDI \"10\";SDI?;SDI \"$1\";SDI?", "\"10\";\"11\""},
        {":SBUS1:A429:TRIG:PATT:SDI \"101\"", "", -151},
        {":SBUS1:A429:TRIG:PATT:DATA \"101\";DATA?", "\"0000000000000000101\""},
        {":SBUS1:A429:TRIG:RANG 5,9;RANG?", "5,9"},
    };
    program.Check(cases);
}

TEST_CASE("The setup of each serial bus is a message that brings it back") {
    tInstrument instrument;
    tProgram program;
    for (const char* mode : {"IIC", "SPI", "CAN", "LIN", "FLEX", "UART", "I2S", "M1553", "A429"}) {
        CAPTURE(std::string(mode));
        const std::string setup = program.Ask(std::string(":SBUS2:MODE ") + mode + ";:SBUS2?");
        CHECK(program.error.text == "No Error");
        CHECK(setup.find(std::string("MODE ") + mode) != setup.npos);
        CHECK(program.Ask("*RST;" + setup + ";:SBUS2?") == setup);
        CHECK(program.error.text == "No Error");
    }
}
