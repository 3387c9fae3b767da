/*
 * Sends rows of commands in order through one program and compares answers or error numbers;
 * displays, labels and masks carry over from row to row until *RST.
 */
#include "tests/remote/program.h"
#include "tests/settings/instrument.h"

using namespace orvista;

// A bus mask has one bit for each channel: 0x50 is 80, channels 4 and 6, and BIT5 adds 32 to make
// 112. The list 0:3,5,6 is 111, and taking out channel 1 leaves 109.
TEST_CASE("Commands of digital channels, pods and buses") {
    tInstrument instrument;
    tProgram program;
    const tMessageCase cases[] = {
        {":DIG3:DISP 1;:POD1:DISP?;:DIG2:DISP?;:DIG3:DISP?;:POD1:DISP 0;:DIG3:DISP?", "1;0;1;0"},
        {":POD1:THR CMOS;THR?;THR 2.4;THR?;:DIG7:THR?;THR -1.3;:TRIG:THR? POD1",
         "2.5E+00;2.4E+00;2.4E+00;ECL,-1.3E+00"},
        {":DIG3:LAB \"CLK\";LAB?;POS 5;POS?", "\"CLK\";+5"},
        {":DIG3?", ":DIG3:DISP 0;THR -1.3E+00;LAB \"CLK\";POS +5"},
        {":POD2?", ":POD2:DISP 0;THR 1.4E+00"},
        {":BUS1:MASK 15;MASK?;MASK \"0x50\";MASK?;DIG4?;BIT5?;BIT5 1;MASK?", "+15;+80;1;0;+112"},
        {":BUS1:MASK 0;BITS?;BITS (@0:3,5,6),1;BITS?;BITS (@1),0;BITS?;MASK?",
         "(@0:15),0;(@0:3,5,6),1;(@0,2,3,5,6),1;+109"},
        {":BUS1:BITS 3;BITS?;CLE;MASK?", "(@0,1),1;+0"},
        {":BUS1:BITS (@0:3)", "", -109},
        {":BUS1:BITS 15,1", "", -108},
        {":BUS1:BITS (@3:1),1", "", -171},
        {":BUS2:LAB \"abc\";LAB?;:DIG0:DISP 1;:BUS2:DISP 1;DISP?", "\"ABC\";1"},
        {":BUS2?", ":BUS2:DISP 1;LAB \"ABC\";MASK +65280"},
        {"*RST;:DIG3:DISP 1;:TIM:MODE XY;:DIG5:DISP 1", "", -221},  // those that are on rest
        {":TIM:MODE MAIN;:DIG3:DISP?;:DIG5:DISP?", "1;0"},
    };
    program.Check(cases);
}
