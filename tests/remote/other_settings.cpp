/*
 * Covers settings and service commands that have no test of their own elsewhere in this group,
 * then three cases that need a disturbed environment. A file size limit plays the full disk, a
 * pressed key locks a menu, and a hook on a register breaks the memory.
 */
#include <sys/resource.h>

#include <csignal>

#include "controls/engine.h"
#include "settings/ui/ui_controls.h"
#include "tests/remote/program.h"
#include "tests/settings/instrument.h"

using namespace orvista;

// A refused command must leave the old state, so some rows query it right after the refusal: the
// mode is still SEGM after ETIM, and WIND after XY.
TEST_CASE("Settings of mask tests, power analysis and service") {
    tInstrument instrument;
    instrument.board.Run("input ch1 square freq=5000 vpp=2");
    tProgram program;
    const tMessageCase cases[] = {
        {":MTES:AMAS:UNIT DIV;XDEL 0.5;XDEL?;UNIT ABS;YDEL 0.3;YDEL?;UNIT DIV;YDEL?", "5.0E-01;3.0E-01;3.0E-01"},
        {":MTES:RUM WAV,500;RUM?;RUM TIME,20;RUM?;RUM FOR;RUM?", "WAV,5.0E+02;TIME,2.0E+01;FOR"},
        {":MTES:RUM TIME", "", -109},
        {":MTES:NREG?;TITL?", "+0;\"\""},
        {":MTES:TSEQ:COD OFF;COD?;:HARD:SDUM:FORM PNG;FORM?;:MEAS:STAT MEAN;STAT?", "0;PNG;MEAN"},
        {"*RST;:MTES:TSEQ:COD?;:HARD:SDUM:FORM?;:MEAS:STAT?", "1;BMP;ON"},
        {":CHAN2:DISP ON;:POW:SLEW:SOUR I;SOUR?", "I"},
        {":ACQ:SEGM:MODE ON;:ACQ:MODE ETIM", "", -221},
        {":ACQ:MODE?;:ACQ:MODE RTIM;:TIM:MODE WIND;:POW:ENAB ON", "SEGM"},  // it was refused
        {":TIM:MODE XY", "", -221},
        {":TIM:MODE?;:POW:ENAB OFF", "WIND"},
        {":SYST:PROD:MAC \"00:30:D3:01:02:0F\";MAC?", "\"00:30:D3:01:02:0F\""},
        {":SYST:PROD:MAC \"00:30:D3:01:02\"", "", -151},
        {":SYST:PROD:RPR \"sh\"", "", 104},
        {":SYST:PROD:USB:HOST?", "+1"},
        {":SYST:INT:LAN:ADDR:IP \"10.0.0.7\";SUBN \"255.0.0.0\";GAT \"10.0.0.1\";DNS \"10.0.0.2\";IP?;SUBN?;GAT?;DNS?",
         "\"10.0.0.7\";\"255.0.0.0\";\"10.0.0.1\";\"10.0.0.2\""},
    };
    program.Check(cases);
}

TEST_CASE("A full disk is told apart from a wrong list of labels") {
    tInstrument instrument;
    tProgram program;
    // By default this signal ends the process when a file grows past its limit. Ignored, it lets
    // the write fail with an error that the command can report.
    std::signal(SIGXFSZ, SIG_IGN);
    rlimit files;
    getrlimit(RLIMIT_FSIZE, &files);
    // The hard limit stays as it was, because a process without privileges could not raise it
    // again.
    const rlimit full{1, files.rlim_max};
    // A one-byte limit can't hold the three bytes of a list. The list with the control character
    // gets -151 even then, so its content is judged before the disk. The last entry shows that
    // storing works again.
    for (const auto& [limit, list, error] : {std::tuple(files, "#13A\nB", 0), std::tuple(full, "#13A\nC", -250),
                                             std::tuple(full, "#13A\a ", -151), std::tuple(files, "#13A\nC", 0)}) {
        setrlimit(RLIMIT_FSIZE, &limit);
        program.Ask(std::string(":DISP:LABL ") + list);
        // Lifted before the check, so that the limit can't hit a report written to a file.
        setrlimit(RLIMIT_FSIZE, &files);
        CHECK(program.error.number == error);
    }
}

TEST_CASE("Once a program has pressed a key, menus that erase can't be shown") {
    tInstrument instrument;
    tProgram program;
    const auto shows = [](eMenuId menu) {
        // A menu that isn't allowed is replaced while the controls are resolved, so comparing
        // afterwards tells whether it stayed.
        ctrl::menu.Set(menu);
        ctrl::ResolveCtrlSys(true);
        return ctrl::menu == menu;
    };
    program.Ask(":SYST:PROD:KEY 99");  // there is no such key
    // A refused key doesn't count as pressed, so the erasing menu can still be shown.
    CHECK(program.error.number == -222);
    CHECK(shows(eMenuId::defaultOrErase));
    CHECK(shows(eMenuId::utility));
    program.Ask(":SYST:PROD:KEY 0");
    CHECK_FALSE(shows(eMenuId::defaultOrErase));
    CHECK(shows(eMenuId::utility));
}

TEST_CASE("A self test finds what is broken") {
    tInstrument instrument;
    tProgram program;
    const std::span<std::uint32_t> memory = instrument.board->Ddr(1);
    memory[1 << 12] = 4711;
    CHECK(program.Ask("*TST?") == "0");
    // The self test has to put back what it found in memory.
    CHECK(memory[1 << 12] == 4711);
    // An address line that is always low.
    instrument.board->OnWrite(reg::ddr_block_operation, [memory](auto...) { memory[1 << 12] = memory[0]; });
    CHECK(program.Ask("*TST?;:TEST:STAT?") == "1;+0,\"Failed\"");
    CHECK(program.Ask(":TEST:RES?").find("FAILED : DDR Mem Bus\n") != std::string::npos);
}
