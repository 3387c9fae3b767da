/*
 * Checks the commands for serial buses through the parser. One test compares single messages with
 * fixed answers and error numbers, the other takes the setup that a bus answers with, resets the
 * instrument and sends that setup back. In both, one tProgram serves the whole test, so settings
 * last until a message changes or resets them.
 */
#include "tests/remote/program.h"
#include "tests/settings/instrument.h"

using namespace orvista;

TEST_CASE("Commands of serial buses") {
    tInstrument instrument;
    tProgram program;
    // Cases build on those before them. The range 20,"0xF0" is answered as -16,20: 0xF0 is 240,
    // which in eight signed bits is 240 - 256 = -16, and the lower limit comes first. The refused
    // 7,7 leaves that range in place, as its query shows. Likewise "$1" after "10" gives "11",
    // because $ keeps the bit that was there.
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

        // What is shown is decoded. A refusal changes nothing, and one bus doesn't bring the other.
        {"*RST;:SBUS2:DISP ON;:SBUS1:DISP?;:SBUS2:DISP?", "0;1"},
        {":TIM:MODE XY;:SBUS2:DISP?;:TIM:MODE MAIN;:SBUS2:DISP?", "0;1"},
        {"*RST;:TIM:MODE XY;:SBUS1:DISP ON;*OPC?", "1", -221},
        {":TIM:MODE MAIN;:SBUS1:DISP?", "0"},

        // Patterns of bits, or of digits for four of them
        {":SBUS1:CAN:TRIG:PATT:DATA:LENG 1;:SBUS1:CAN:TRIG:PATT:DATA \"0x1X\";DATA?;DATA \"0X1\";DATA?;DATA "
         "\"$$\";DATA?",
         "\"0001XXXX\";\"000000X1\";\"000000X1\""},
        {":SBUS1:CAN:TRIG:PATT:DATA \"12\"", "", -151},
        {":SBUS1:CAN:TRIG:PATT:ID \"0x1F\";ID?", "\"00000000000000000000000011111\""},
        {":SBUS1:LIN:TRIG:PATT:DATA:LENG 2;:SBUS1:LIN:TRIG:PATT:DATA?;DATA \"255\";DATA?;FORM BIN;DATA?;FORM HEX;"
         "DATA \"0x$X\";DATA?;FORM DEC;DATA?",
         "\"$\";\"255\";\"0000000011111111\";\"0x00FX\";\"000000001111XXXX\""},
        {":SBUS1:I2S:TRIG:PATT:DATA \"-8\";DATA?;FORM BIN;DATA?;FORM DEC", "\"-8\";\"11111000\""},
        {":SBUS1:I2S:TRIG LESS;TRIG:PATT:DATA \"-128\"", "", -151},
        {":SBUS1:I2S:TRIG:RANG 20,\"0xF0\";RANG?", "-16,20"},
        {":SBUS1:I2S:TRIG:RANG 500,-300", "", -222},
        {":SBUS1:I2S:TRIG:RANG 7,7;RANG?", "-16,20", -222},
        {":SBUS1:LIN:TRIG:PATT:DATA:LENG 2;:SBUS1:LIN:TRIG:PATT:FORM DEC;DATA \"99999\"", "", -151},
        {":SBUS1:A429:TRIG:PATT:SDI \"10\";SDI?;SDI \"$1\";SDI?", "\"10\";\"11\""},
        {":SBUS1:A429:TRIG:PATT:SDI \"101\"", "", -151},
        {":SBUS1:A429:TRIG:PATT:DATA \"101\";DATA?", "\"0000000000000000101\""},
        {":SBUS1:A429:TRIG:RANG 5,9;RANG?", "5,9"},
        {":SBUS1:A429:TRIG:RANG 9,3;RANG?", "5,9", -222},
    };
    program.Check(cases);
}

// Comparing two setups, one from before the reset and one from after sending it back, needs no
// knowledge of what a setup contains.
TEST_CASE("The setup of each serial bus is a message that brings it back") {
    tInstrument instrument;
    tProgram program;
    // Each change continues the header ":SBUS2:<mode>:". After a semicolon a header goes on at the
    // level of the one before, so DATA after TRIG:PATT:ADDR means TRIG:PATT:DATA. Changes that
    // have to leave that level start again with ":SBUS2:".
    const std::pair<const char*, const char*> changes[] = {
        {"IIC", "ASIZ BIT8;SOUR:CLOC CHAN3;DATA CHAN4;:SBUS2:IIC:TRIG READ7;TRIG:PATT:ADDR 80;DATA 5"},
        {"SPI", "WIDT 12;TRIG:TYPE MISO;:SBUS2:SPI:TRIG:PATT:MISO:WIDT 6;DATA \"1X0101\""},
        {"CAN",
         "BAUD 500000;TRIG:PATT:DATA:LENG 2;:SBUS2:CAN:TRIG:PATT:DATA \"0x12XX\";ID:MODE EXT;:SBUS2:CAN:TRIG:PATT:ID "
         "\"0x12345\""},
        {"LIN", "TRIG:PATT:DATA:LENG 2;:SBUS2:LIN:TRIG:PATT:FORM BIN;DATA \"0000000011XX0101\""},
        {"FLEX", "TRIG:FRAM:CCR 4;CCB 3"},
        {"UART", "WIDT 7;BAUD 12345;TRIG:TYPE TXD;DATA 65"},
        {"I2S", "TWID 16;RWID 12;TRIG INR;TRIG:RANG -2000,1999;:SBUS2:I2S:TRIG:PATT:DATA \"-1234\""},
        {"M1553", "TRIG:TYPE RTA11;RTA 3;PATT:DATA \"0101XXXXXX1\""},
        {"A429", "BAUD 50000;FORM DATASSM;TRIG:PATT:DATA \"000000000000000000101\""},
    };
    for (const auto& [mode, change] : changes) {
        CAPTURE(std::string(mode));
        const std::string header = std::string(":SBUS2:") + mode + ":";
        // For IIC this sends ":SBUS2:MODE IIC;:SBUS2:IIC:ASIZ BIT8;" and so on, ending with
        // ":SBUS2?". A change must not contain a query, since the whole answer is taken as the
        // setup.
        const std::string setup = program.Ask(std::string(":SBUS2:MODE ") + mode + ";" + header + change + ";:SBUS2?");
        CHECK(program.error.text == "No Error");
        // Equal setups alone would prove little if they belonged to another mode.
        CHECK(setup.find(std::string("MODE ") + mode) != setup.npos);
        // Without the reset the settings would still be in place, and a setup that lacks some of
        // them would pass.
        CHECK(program.Ask("*RST;" + setup + ";:SBUS2?") == setup);
        CHECK(program.error.text == "No Error");
    }
}
