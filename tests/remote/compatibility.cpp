/*
 * Runs a second command language beside the instrument's own one and checks that both work on the
 * same settings. The command tree decides the language: a program given Compatibility() speaks the
 * second one, a program without it the own one. Values cross in both directions through the shared
 * instrument, so an answer can depend on what either program sent before. The headers are counted
 * first, then settings are converted, then come the second language's own memory and refusals, and
 * last the measurement records that both sides change.
 */
#include "remote/compatibility/compatibility_tables.h"
#include "tests/remote/program.h"
#include "tests/settings/instrument.h"

using namespace orvista;

namespace {

// The tree is built on the first call and lives until the process ends, so programs can go on
// referring to it.
const cCommandTree& Compatibility() {
    static const cCommandTree tree(CompatibilityCommands());
    return tree;
}

// "IMMed|MEAS<n>" are two headers, "A|MAIn" are two names of one.
int HeadersOf(std::string_view row) {
    // The first keyword with <n> decides. In X:IMMed|MEAS<n>:Y the X is passed over and the next
    // keyword has one bar, so the result is 2. Without a colon, find gives npos, which min turns
    // into the end of the row; remove_prefix must not go past that end either.
    for (std::size_t end; !row.empty(); row.remove_prefix(std::min(end + 1, row.size()))) {
        end = std::min(row.find(':'), row.size());
        const std::string_view segment = row.substr(0, end);
        if (segment.find("<n>") != segment.npos) return 1 + int(std::ranges::count(segment, '|'));
    }
    return 1;
}

}  // namespace

// The sums count headers, not rows, 205 in all. They have to be changed along with the tables,
// also when a row just gains or loses its query.
TEST_CASE("The second language is complete") {
    int commands = 0, queries = 0, both = 0;
    for (const cCommandTree::Table table : CompatibilityCommands()) {
        for (const CommandRow& row : table) {
            if (row.header[0] == '*') continue;
            const bool isCommand = row.command.kind != CommandForm::eKind::none;
            // The conditional yields the counter itself, so += changes it. A row without a command
            // form is counted as a query.
            const bool isQuery = row.query.kind != CommandForm::eKind::none;
            (isCommand && isQuery ? both : isCommand ? commands : queries) += HeadersOf(row.header);
        }
    }
    CHECK(commands == 9);
    CHECK(queries == 35);
    CHECK(both == 161);
}

// Nothing is reset between the rows, so they build on each other. The zoom position of 7.0E+01
// needs the 1E-4 per division set some rows earlier: 2E-4 is two of ten divisions, or 20 percent,
// past the middle at 50. The cursor distance of 2.0E-04 likewise uses the 3E-4 left by the row
// before. Keep this in mind when moving a row.
TEST_CASE("What one language sets, the other one reads") {
    tInstrument instrument;
    instrument.Reset();
    instrument.board.Run("input ch1 square freq=5000 vpp=2");
    // The trigger position is a percentage of the screen in one language and a time in the other.
    // At 1E-3 per division 20 percent lies 30 before the middle, which makes 3.0E-03. A position
    // of 150 has the effect of 100, or -5.0E-04 at 1E-4 per division.
    tProgram own, other(Compatibility());
    enum eSetBy { ownSets, otherSets };
    // The second language splits a channel's offset: 0.5 less one division of 0.2 reads as 0.3,
    // and at 0.5 per division as 0. The position stays 1, so an own offset of 1 reads back as 1.5,
    // and as 15 with a probe factor of 10.
    const struct {
        eSetBy by;
        // Averages go to the nearest power of two, the lower one on a tie: 12 gives 8, 13 gives
        // 16, 3 gives 2.
        const char *command, *query, *answer;
    } cases[] = {
        {otherSets, "HOR:MAI:SCA 1E-3;:HOR:TRIG:POS 20", ":TIM:SCAL?;POS?", "1.0E-03;3.0E-03"},
        {ownSets, ":TIM:SCAL 2E-4;POS 0", "HOR:SEC?;:HOR:TRIG:POS?;:HOR:POS?", "2.0E-04;5.0E+01;0.0E+00"},
        {otherSets, "HOR:TRIG:POS 150;:HOR:SCA 1E-4", ":TIM:SCAL?;POS?", "1.0E-04;-5.0E-04"},
        {otherSets, "HOR:TRIG:POS 50;:HOR:DEL:TIM 1E-4;STATE ON", ":TIM:POS?", "1.0E-04"},
        {otherSets, "HOR:DEL:STATE OFF", ":TIM:POS?", "0.0E+00"},
        {otherSets, "ZOO:STATE 1;:ZOO:HOR:SCA 1E-5;POS 50", ":TIM:MODE?;WIND:SCAL?;POS?", "WIND;1.0E-05;0.0E+00"},
        {ownSets, ":TIM:WIND:POS 2E-4;:TIM:MODE MAIN", "ZOO:HOR:POS?;:ZOO:STATE?", "7.0E+01;0"},
        {otherSets, "ACQ:MOD AVE;:ACQ:NUMAV 12", ":ACQ:TYPE?;COUN?", "AVER;8"},
        {otherSets, "ACQ:NUMAV 13", ":ACQ:COUN?", "16"},
        {otherSets, "ACQ:NUMAV 3;:ACQ:MOD PEAK", ":ACQ:COUN?;TYPE?", "2;PEAK"},
        {ownSets, ":ACQ:COUN 64;TYPE HIRE;TYPE AVER", "ACQ:MOD?;:ACQ:NUMAV?", "AVE;64"},
        {ownSets, ":STOP", "ACQ:STATE?", "0"},
        {ownSets, ":RUN", "ACQ:STATE?", "1"},
        {otherSets, "CH2:VOL 0.2;POS 1;OFFS 0.5;IMP FIFT;INV ON", ":CHAN2:SCAL?;OFFS?;IMP?;INV?",
         "2.0E-01;3.0E-01;FIFT;1"},
        {otherSets, "CH2:SCA 0.5", ":CHAN2:SCAL?;OFFS?", "5.0E-01;0.0E+00"},
        {ownSets, ":CHAN2:OFFS 1;PROB 10;IMP ONEM;BWL 1;UNIT AMP", "CH2:OFFS?;PRO?;BAN?;YUN?", "1.5E+01;1.0E+01;TWE;A"},
        {otherSets, "CH2:BAN HUN", ":CHAN2:BWL?", "1"},  // it has no such limit
        {ownSets, ":BLAN CHAN1;BLAN CHAN2", "MATH:HOR:POS?", "5.0E+01"},
        {ownSets, ":VIEW CHAN1;VIEW CHAN2", "CH1:BAN?", "FUL"},
        {otherSets, "SEL:CH3 ON;MATH 1", ":VIEW? CHAN3;VIEW? FUNC", "1;1"},
        {ownSets, ":BLAN CHAN3;BLAN FUNC", "SEL:CH3?;MATH?;:SEL?", "0;0;Unimplemented"},
        {otherSets, "CURS:FUNC VBA;MOD IND;VBA:POSITION1 -1E-4;POSITION2 2E-4", ":MARK:MODE?;X1P?;X2P?",
         "MAN;-1.0E-04;2.0E-04"},
        {otherSets, "CURS:MOD TRAC;VBA:POSITION2 3E-4", ":MARK:X1P?;X2P?", "0.0E+00;3.0E-04"},
        {ownSets, ":MARK:Y1P 0.5;Y2P -1;X1P 1E-4", "CURS:HBA:DELT?;:CURS:VBA:HDELT?", "-1.5E+00;2.0E-04"},
        {ownSets, ":MARK:MODE OFF", "CURS:FUNC?", "OFF"},
        {otherSets, "MATH:TYP FFT;SPECT:WIN BLA", ":FUNC:OPER?;WIND?", "FFT;BHAR"},
        {ownSets, ":FUNC:OPER SUBT;SOUR CHAN1;SOUR2 CHAN2;SCAL 0.5;OFFS 1", "MATH:TYP?;VERT:SCAL?;POS?",
         "DUAL;5.0E-01;-2.0E+00"},
        {otherSets, "DIS:PERS 3", ":DISP:PERS?", "3.0E+00"},
        {ownSets, ":DISP:PERS INF", "DIS:PERS?", "9.9E37"},
        {otherSets, "DIS:PERS 0", ":DISP:PERS?", "MIN"},
        {otherSets, "DIS:PERS 9.9E37", ":DISP:PERS?", "INF"},
        {otherSets, "DIS:PERS MINI;INTENSIT:WAVE 70", ":DISP:PERS?;INT:WAV?", "MIN;70"},
        {otherSets, "TRIG:A:TYP PUL;PUL:CLA WID;SOU CH2;WID:WID 2E-6;WHE LESS;POL NEG",
         ":TRIG:MODE?;GLIT:SOUR?;LESS?;"
         "QUAL?;POL?",
         "GLIT;CHAN2;2.0E-06;LESS;NEG"},
        {otherSets, "TRIG:A:PUL:CLA RUNT;RUNT:WHE OCC;THR:BOT TTL", ":TRIG:MODE?;LEV:HIGH? CHAN2;LOW? CHAN2",
         "RUNT;2.0E+00;8.0E-01"},
        {ownSets, ":TRIG:MODE TRAN;LEV:HIGH 1,CHAN2;LOW 0,CHAN2;:TRIG:TRAN:TIME 1E-6",
         "TRIG:MAI:PUL:CLA?;SLEWR:SLEWR?;DELTAT?", "SLEWR;1.0E+06;1.0E-06"},
        {otherSets, "TRIG:MAI:TYP VID;VID:STAN NTS;LINE 400", ":TRIG:MODE?;TV:MODE?;LIN?", "TV;LIN2;138"},
        {ownSets, ":TRIG:TV:STAN PAL;MODE LINEFIELD2;LINE 400", "TRIG:A:VID:SYS?;LINE?;FIELD?", "PAL;400;NUMER"},
        {otherSets, "TRIG:A:VID:HDTV:FORM HD1080I50", ":TRIG:TV:STAN?", "I1080_50"},
        {otherSets, "TRIG:A:TYP LOGI;LOGI:INPUT1:LOGICL HIGH;:TRIG:A:LOGI:INPUT2:SLO FALL;:TRIG:A:LOGI:CLA STATE",
         ":TRIG:MODE?;PATT?", "PATT;\"1FXXXXXXXXXXXXXXXXXX\",CHAN2,NEG"},
        {ownSets, ":TRIG:MODE EDGE;HOLD 1E-6;REJ HFR;SWE NORM;LEV 0.3;SLOP NEG;SOUR CHAN1",
         "TRIG:A:TYP?;HOLDO:VAL?;:TRIG:A:EDG:COUP?;SLO?;SOU?;:TRIG:A:MOD?;LEV?",
         "EDGE;1.0E-06;HFR;FALL;CH1;NORM;3.0E-01"},
        {otherSets, "TRIG:A:LEV ECL;EDG:SOU VERT;SLO RIS;COUP LFR", ":TRIG:LEV?;SOUR?;SLOP?;REJ?",
         "-1.3E+00;CHAN1;POS;LFR"},
        {otherSets, "MEASU:REFL:METH ABS;ABS:HIGH 1;MID 0.5;LOW 0.1", ":MEAS:DEF? THR,CHAN1",
         "THR,ABS,+1.000000,+0.500000,+0.100000"},
        {otherSets, "SYST:SIDN \"ACME,7\"", ":SYST:SIDN?", "\"ACME,7\""},
    };
    for (const auto& [by, command, query, answer] : cases) {
        CAPTURE(std::string(command));
        tProgram &sets = by == ownSets ? own : other, &reads = by == ownSets ? other : own;
        sets.Ask(command);
        // Checked apart from the answer, because a refused setting could still leave the expected
        // value in place.
        CHECK(sets.error.number == 0);
        CHECK(reads.Ask(query) == answer);
        CHECK(reads.error.number == 0);
    }
}

// The rows share one program, so the *RST in the second row has stored values to clear. A header
// of the own language is undefined here.
TEST_CASE("The second language remembers, answers and refuses") {
    tInstrument instrument;
    instrument.Reset();
    instrument.board.Run("input ch1 square freq=5000 vpp=2");
    tProgram program(Compatibility());
    const tMessageCase cases[] = {
        {"ACQ:STOPA SEQ;STOPA?;:CURS:MOD?;MOD IND;MOD?;:MATH:VAR1 2.5;VAR1?;:MESS:SHOW \"wait\";SHOW?",
         "SEQ;TRAC;IND;2.5E+00;\"wait\""},
        {"*RST;ACQ:STOPA?;:MATH:VAR1?;:MESS:SHOW?;:HOR:TRIG:POS?", "RUNST;0.0E+00;\"\";5.0E+01"},
        {"HEAD?;VERB?;:CH1:CONTRO?;:HOR:RECORDL?;RESO?;:HOR:DEL?", "0;0;1;10000;LOW;0;0.00E+00"},
        {":CHAN1:SCAL 1", "", -113},
        {"ACQ:MOD ENV", "", -224},
        {"ACQ:NUME 4", "", -113},
        {"CH1:BAN THI", "", -224},
        {"HOR:SCA 0", "", -224},
        {"DAT:STAR 5", "", 666},
        {"TRIG:A:PUL:SLEWR:SLEWR 0", "", -222},
        {"MEASU:MEAS0:STATE ON", "", -113},
        {"MEASU:IMM:STATE ON", "", -113},
        {"MEASU:MEAS1:SOU REF1", "", -241},
    };
    program.Check(cases);

    tProgram own;
    // The bit worth 8 in the operation condition is set while the instrument runs. It is read
    // through the own language, so the second one isn't its own witness.
    const auto isRunning = [&own] { return (std::stoi(own.Ask(":OPER:COND?")) & 8) != 0; };
    program.Ask("ACQ:STATE STOP");
    CHECK_FALSE(isRunning());
    program.Ask("ACQ:STATE RUN");
    CHECK(isRunning());
}

TEST_CASE("Measurement records are the instrument's measurements") {
    tInstrument instrument;
    instrument.Reset();
    instrument.board.Run("input ch1 square freq=5000 vpp=2");
    tProgram own, other(Compatibility());
    CHECK(other.Ask("MEASU:IMM:TYP FREQ;SOU CH1;VAL?") == own.Ask(":MEAS:FREQ? CHAN1"));
    // A phase that can't be measured still gets an answer, 9.9E+37, but it also leaves an error
    // behind.
    CHECK(other.Ask("MEASU:IMM:TYP PHA;SOU CH1;SOURCE2 CH4;VAL?") == "9.9E+37");
    CHECK(other.error.number == -221);

    // The record keeps its measurement, wherever the instrument lists it.
    other.Ask("MEASU:MEAS3:TYP PK2;SOU CH1;STATE ON");
    CHECK(own.Ask(":MEAS:RES?").starts_with("+2.0"));
    own.Ask(":MEAS:PER CHAN1");
    // The period installed by the own language appears in record 1, the first free one, although
    // record 3 was filled before it. Record 2 stays off.
    CHECK(other.Ask("MEASU:MEAS3:TYP?;STATE?;:MEASU:MEAS1:TYP?;STATE?;:MEASU:MEAS2:STATE?") == "PK2;1;PERI;1;0");
    CHECK(std::stod(other.Ask("MEASU:MEAS1:VAL?")) == doctest::Approx(2e-4).epsilon(0.01));
    other.Ask("MEASU:MEAS3:TYP FREQ");
    CHECK(std::stod(other.Ask("MEASU:MEAS3:VAL?")) == doctest::Approx(5000).epsilon(0.01));
    // stod reads just the first result. Getting 5000 shows that the changed record still stands
    // before the period, which would read 2e-4.
    CHECK(std::stod(own.Ask(":MEAS:STAT CURR;:MEAS:RES?")) == doctest::Approx(5000).epsilon(0.01));
    other.Ask("MEASU:MEAS3:STATE OFF");
    // A record that is switched off keeps its type, and its neighbour stays on.
    CHECK(other.Ask("MEASU:MEAS3:STATE?;TYP?;COUN?;:MEASU:MEAS1:STATE?") == "0;FREQ;0;1");
    own.Ask(":MEAS:CLE");
    CHECK(other.Ask("MEASU:MEAS1:STATE?;VAL?") == "0;9.9E+37");
}
