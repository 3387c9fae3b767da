/*
 * Checks measurements in two ways: queries that answer one value at once, and commands that
 * install measurements whose results are read later. The expected values follow from the signals
 * fed to the board. Each test keeps one program, so sources, time scale and thresholds carry over
 * to the next row.
 */
#include "tests/remote/program.h"
#include "tests/settings/instrument.h"

using namespace orvista;
using doctest::Approx;

TEST_CASE("Measurement queries answer the value, or 9.9E+37") {
    tInstrument instrument;
    instrument.board.Run("input ch1 square freq=5000 vpp=2 offset=0.5");
    instrument.board.Run("input ch2 sine freq=5000 vpp=1 phase=-90");
    tProgram program;
    // The square swings 1 V around 0.5 V, so its RMS is the root of 1 + 0.25, or 1.118, and 1
    // without the offset. The sine's is 0.5 V over the root of 2, or 0.354.
    const struct {
        const char* query;
        double value, tolerance;
    } cases[] = {
        {":MEAS:FREQ?", 5000, 5},
        {":MEAS:DUTY? CHAN1", 50, 0.5},
        {":MEAS:VAV?", 0.5, 0.02},
        {":MEAS:VRMS? CYCLE", 1.118, 0.02},
        {":MEAS:VRMS? DISP,AC", 1, 0.02},
        {":MEAS:VRMS? AC,CYCL,CHAN2", 0.354, 0.01},
        {":MEAS:PHAS? CHAN1,CHAN2", 90, 5},
        {":MEAS:TVAL? 500 mV,2,CHAN1", -200e-6, 1e-6},
        {":MEAS:TEDG? +1,CHAN1", -400e-6, 1e-6},
        {":MEAS:VTIM? 20E-6,CHAN1", 1.5, 0.1},
        {":MEAS:FREQ? EXT", 9.9e37, 0},  // it can only be counted
        {":MEAS:FREQ?", 5000, 5},        // of the source before
        {":TIM:SCAL 20E-6;:MEAS:FREQ?", 9.9e37, 0},
        {":STOP;:MEAS:VMAX?", 1.5, 0.1},
    };
    for (const auto& each : cases) {
        CAPTURE(std::string(each.query));
        // A tolerance of 0 works for 9.9e37 because the parsed answer is the very same number.
        CHECK(std::abs(std::stod(program.Ask(each.query)) - each.value) <= each.tolerance);
        // A value that can't be measured is an answer, not an error.
        CHECK(program.error.text == "No Error");
    }
    CHECK(program.Ask(":MEAS:FREQ? EXT") == "9.9E+37");
}

TEST_CASE("Measure commands install measurements and answer their results") {
    tInstrument instrument;
    instrument.board.Run("input ch1 square freq=5000 vpp=2");
    tProgram program;
    // Thresholds stay in order and at least 1 percent apart by pushing the others along: a lower
    // one of 60 lifts the middle from 50 to 61, and an upper one of 15 presses the others to 14
    // and 13. Absolute levels in the wrong order are refused instead.
    const tMessageCase cases[] = {
        {":MEAS:RES?"},
        {":MEAS:SOUR CHAN1,CHAN2;SOUR?;PHAS;SOUR?", "CHAN1,CHAN2;CHAN1,CHAN2"},
        {":TIM:POS 3E-5;:MEAS:CLE;PPUL;PEDG;STAT MEAN;RES?", "+5.0E+00,+5.0E+00"},
        {":DIG;:MEAS:STAT ON;CLE;PPUL;RES?", "+5.0E+00,+5.0E+00,+5.0E+00,+5.0E+00,+0.0E+00,1"},
        {":MEAS:STAT:MCO?;MCO 20;MCO?;MCO INF;MCO?", "INF;20;INF"},
        {":MEAS?", ":MEAS:SOUR CHAN1,CHAN2;STAT ON"},
        {":MEAS:DEF? THR;DEF THR,PERC,80,50,20;DEF? THR;LOW?;UPP 70;DEF? THR",
         "THR,PERC,+90.0,+50.0,+10.0;THR,PERC,+80.0,+50.0,+20.0;+2.00000000E+001;THR,PERC,+70.0,+50.0,+20.0"},
        {":MEAS:DEF THR,ABS,800 mV,0 V,-0.5,CHAN2;DEF? THR,CHAN2;DEF THR,STAN,CHAN2;DEF? THR,CHAN2",
         "THR,ABS,+0.800000,+0.000000,-0.500000;THR,PERC,+90.0,+50.0,+10.0"},
        {":MEAS:LOW 60;DEF? THR;LOW 20;UPP 15;DEF? THR;DEF THR,STAN",
         "THR,PERC,+70.0,+61.0,+60.0;THR,PERC,+15.0,+14.0,+13.0"},
        {":MEAS:DEF THR,ABS,0,0.5,1", "", -221},
        {":MEAS:DEF THR,ABS,1", "", -109},
        {":MEAS:DEL;DEF DEL,-1,3;DEF? DEL", "-1,+3"},
        {":MEAS:FREQ? CYCL", "", -108},
        {":MEAS:FREQ EXT", "", -221},
        {":MEAS:VPP FUNC3", "", -224},
    };
    program.Check(cases);
}
