/*
 * Drives the cursors, first by plain commands and then on a signal acquired once while stopped.
 * Rows and later checks share one program, so modes and positions carry over. Cursors at -100 us
 * and 100 us are 2.0E-04 apart, which reads as 5.0E+03 in hertz.
 */
#include "tests/remote/program.h"
#include "tests/settings/instrument.h"

using namespace orvista;

TEST_CASE("Cursors and display by remote commands") {
    tInstrument instrument;
    instrument.board.Run("clock speed=1");
    instrument.board.Run("input ch1 square freq=5000 vpp=2");
    instrument.Set("chan1Scale=0.5 runMode=stop");
    instrument.Acquire();
    tProgram program;
    const tMessageCase cases[] = {
        {":MARK:MODE?;X1Y1?;XDEL?", "OFF;NONE;9.9E+37"},
        {":MARK:X1Y1 CHAN2", "", -221},
        {":TIM:MODE XY;:MARK:MODE WAV", "", -221},
        {":TIM:MODE MAIN;:MARK:MODE?", "OFF"},  // both were refused
        {":MARK:X1P -100 us;X2P 100E-6;MODE?;X1Y1?;X1P?;XDEL?", "MAN;CHAN1;-1.0E-04;2.0E-04"},
        {":MARK:Y1P -0.5;Y2P 1;YDEL?", "1.5E+00"},
        {":MARK:XUN HZ;XDEL?;XUN SEC;XDEL?", "5.0E+03;2.0E-04"},
        {":MARK:X1Y1 CHAN2", "", -221},
        {":MARK?", ":MARK:X1Y1 CHAN1;X2Y2 CHAN1;MODE MAN"},
        {":MARK:MODE HEX;MODE?;MODE OFF;MODE?", "HEX;OFF"},
        {":DISP:PERS?;PERS INF;PERS?;PERS 0.5;PERS?;PERS MIN;PERS?", "MIN;INF;5.0E-01;MIN"},
        {":HARD:GRAY 1;GRAY?;PAL?;PAL COL;GRAY?", "1;GRAY;0"},
        {":DISP:ANN:TEXT \"Don't touch\";TEXT?", "\"Don't touch\""},
    };
    program.Check(cases);
    // On the waveform: 1 V after the rising edge, -1 V before it.
    const auto level = [&](const char* time) {
        // In this mode the program sets just the time, and Y1P answers the waveform's level there.
        return std::stod(program.Ask(std::string(":MARK:MODE WAV;X1P ") + time + ";Y1P?"));
    };
    CHECK(level("50E-6") == doctest::Approx(1).epsilon(0.03));
    CHECK(level("-50E-6") == doctest::Approx(-1).epsilon(0.03));
    program.Ask(":RUN");
    // The level must also be found while new acquisitions come in.
    CHECK(level("50E-6") == doctest::Approx(1).epsilon(0.03));
    instrument.Set("nextMeasSrc1=ch1 nextMeasAlg=period newMeas");
    CHECK(program.Ask(":MARK:MODE?") == "MEAS");
    // The new measurement has moved the cursors to what it measured, one period of 5000 Hz, or 200
    // us.
    CHECK(std::stod(program.Ask(":MARK:XDEL?")) == doctest::Approx(200e-6).epsilon(0.001));
}
