/*
 * Runs the instrument's real command tables against a simulated instrument. Two tests walk through
 * the tables: one sends what each setting answers back to it and expects the same answer again,
 * the other looks for unknown headers in lists of queries. The rest send fixed messages and
 * compare answers and error numbers. Headers in the tables are patterns, so Spelled turns them
 * into text that can be sent, and SettingOf finds the setting behind a row so that it can be
 * changed without a command.
 */
#include <map>
#include <set>

#include "remote/commands/command_tables.h"
#include "remote/commands/control_bridge.h"
#include "tests/remote/program.h"
#include "tests/settings/instrument.h"

using namespace orvista;

namespace {

// A header as a program would send it: ":TRIGger[:EDGE]:SEQuence:EDGE<n>" is ":TRIGGER:SEQUENCE:EDGE1".
std::string Spelled(std::string_view header) {
    std::string text;
    // Two reasons to skip characters: a part in brackets is optional, and a name after a bar is
    // another word for the one before it. The second ends at the next colon or bracket, so
    // ":A|B[:C]:D" becomes ":A:D".
    bool isLeftOut = false, isAlias = false;
    for (std::size_t i = 0; i < header.size(); ++i) {
        const char c = header[i];
        if (c == ':' || c == '[') isAlias = false;
        if (c == '[') isLeftOut = true;
        if (c == '|') isAlias = true;
        if (!isLeftOut && !isAlias) text += c;
        // Comes after the character was judged, so that the closing bracket is left out too.
        if (c == ']') isLeftOut = false;
    }
    // Repeats until no placeholder is left, as a header may have several.
    for (std::size_t n; (n = text.find("<n>")) != text.npos;) text.replace(n, 3, 1, '1');
    return text;
}

// A row for a whole family has a negative unit, which is taken as member 0. That is the one meant
// by the suffix 1 that Spelled puts in. The form must be of the control kind, or there may be no
// control to return.
ctrl::cCtrl& SettingOf(const CommandForm& form) {
    return form.family ? form.family->Member(std::max<int>(form.unit, 0)) : *form.control;
}

}  // namespace

TEST_CASE("What a query answers brings the setting back") {
    tInstrument instrument;
    tProgram program;
    // Steps the setting away from its value before the answer is sent back; otherwise a command
    // that does nothing would pass as well.
    const auto bringsBack = [&](const std::string& header, ctrl::cCtrl& setting) {
        const std::string answer = program.Ask(header + "?");
        CAPTURE(header);
        CAPTURE(answer);
        CHECK(program.error.text == "No Error");
        setting.Step(1, true);
        instrument.Resolve();
        program.Ask(header + " " + answer);
        CHECK(program.error.text == "No Error");
        CHECK(program.Ask(header + "?") == answer);
    };
    for (const cCommandTree::Table table : MainCommands()) {
        for (const CommandRow& row : table) {
            // Both forms must be bound to a setting, as the answer of one is the parameter of the
            // other.
            if (row.command.kind != CommandForm::eKind::control || row.query.kind != CommandForm::eKind::control)
                continue;
            const std::string header = Spelled(row.header);
            ctrl::cCtrl& setting = SettingOf(row.query);
            // A row without a condition counts as available.
            if (!setting.IsPresent() || (row.query.available && !row.query.available())) continue;
            bringsBack(header, setting);
            // Each value of an enumeration has a word of its own.
            auto* const enumerated = dynamic_cast<ctrl::cEnumBaseCtrl*>(&setting);
            if (!enumerated || enumerated->Table().empty()) continue;
            const std::string before = program.Ask(header + "?");
            std::set<std::string> answers;
            for (const tEnumEntry& entry : enumerated->Table()) {
                // Entries that are no values, or that the setting does not accept at present,
                // cannot be reached by a command either.
                if (!entry.IsValue() || !enumerated->Accepts(entry.value)) continue;
                enumerated->SetValue(entry.value);
                instrument.Resolve();
                // Resolving may have moved the setting to another value, and then this one cannot
                // be tested.
                if (enumerated->Value() != entry.value) continue;
                bringsBack(header, setting);
                // The insertion fails if an earlier value gave the same answer, which a program
                // could not tell apart.
                CHECK_MESSAGE(answers.insert(program.Ask(header + "?")).second, header);
            }
            // Puts the first value back, so that the rows that follow do not run with the last one
            // of this enumeration.
            program.Ask(header + " " + before);
        }
    }
}

TEST_CASE("Lists of queries name commands that exist") {
    tInstrument instrument;
    tProgram program;
    for (const cCommandTree::Table table : MainCommands()) {
        for (const CommandRow& row : table) {
            if (row.query.kind != CommandForm::eKind::queryList) continue;
            program.Ask(Spelled(row.header) + "?");
            // -113 is an undefined header, so a list names a command that is not there. Other
            // errors are let through.
            CHECK_MESSAGE(program.error.number != -113, row.header);
        }
    }
}

TEST_CASE("Commands act, answer and refuse") {
    tInstrument instrument;
    instrument.Reset();
    // A period of 200 us, which the expected results of :AUT below depend on: 5.0E-05 a division,
    // and ten divisions of it are the range of 5.0E-04.
    instrument.board.Run("input ch1 square freq=5000 vpp=2");
    tProgram program;
    // Message, answer and, where one is expected, the error number. They run in order on one
    // instrument and build on each other: *SAV 7 in one is what *RCL 7 in the next brings back. An
    // error and an answer can come together, as with :ACQ:COUN 1, which is refused while COUN?
    // still answers 2.
    const tMessageCase cases[] = {
        {"*ESE 60;*ESE?", "+60"},
        {"*ESE 256", "", -222},
        {"*CLS;*OPC;*ESR?;*OPC?", "+1;1"},
        // What *LRN? answers is a command; this one brings the scale back.
        {":CHAN1:SCAL 0.5;:TIM:SCAL 1E-3;*SAV 7;*RST;:CHAN1:SCAL?;:TIM:SCAL?", "1.0E+00;1.0E-04"},
        {"*RCL 7;:CHAN1:SCAL?;:TIM:SCAL?", "5.0E-01;1.0E-03"},
        {"*RCL 10", "", -222},
        {"*RCL 6", "", 109},
        {":ACQ:COUN 1;COUN?", "2", -222},
        {":ACQ:AVER 1;TYPE?;AVER 0;TYPE?", "AVER;NORM"},
        {":TIM:MODE WIND;MODE?;MODE XY;MODE?;MODE MAIN;RANG 2E-3;SCAL?", "WIND;XY;2.0E-04"},
        {":TIM?", ":TIM:MODE MAIN;REF CENT;MAIN:RANG 2.0E-03;POS 0.0E+00"},
        {":CHAN2:LAB \"PULSE\";LAB?;PROB X20;PROB?;PROB 7.5;PROB?;PROB X1", "\"PULSE\";2.0E+01;7.5E+00"},
        {":CHAN1:BAND 2E7;BWL?;BAND?;BAND? MAX", "1;+2.50000000E+007;+5.00000000E+008"},
        {":CHAN1:RANG 8;SCAL?;PROT?;PROB:ID?", "1.0E+00;NORM;NONE"},
        {":CHAN2:UNIT AMP;OFFS 200MA;OFFS?;RANG 4A;SCAL?;:TRIG:LEV 50MA,CHAN2;LEV? CHAN2;:CHAN2:UNIT VOLT",
         "2.0E-01;5.0E-01;5.0E-02"},
        {":CHAN2:OFFS 200MA", "", -131},
        {":CHAN2:RANG 4A", "", -131},
        {":TRIG:LEV 50MA,CHAN2", "", -131},
        {":CHAN2:RANG 9.91E37", "", -222},  // not a number
        {":EXT:BWL 1", "", -220},
        {":VIEW CHAN3;VIEW? CHAN3;BLAN CHAN3;STAT? CHAN3", "1;0"},
        // A pod comes up with the channel that was asked for, not with all eight.
        {":BLAN POD1;VIEW DIG3;STAT? DIG3;STAT? DIG4;STAT? POD1;BLAN POD1;STAT? POD1", "1;0;1;0"},
        {":AUT DIS,CHAN1", "", -108},
        {":TIM:SCAL 1;:AUT;*OPC?;:TIM:SCAL?", "1;5.0E-05"},
        {":AUT CHAN1,CHAN2;:AUT:CHAN?;:CHAN2:DISP?;:CHAN1:SCAL?", "DISP;1;1.0E+00"},
        {":OPEE 1024;OPEE?", "+1024"},
        {":CHAN1:SCAL 0.5;:STOP;*TRG;:TER?;TER?", "+1;+0"},
        {":SBUS1:MODE IIC;DISP ON;:LIST:DISP SBUS1;:TIM:MODE?;MODE WIND;MODE?;MODE MAIN;MODE?", "MAIN;WIND;MAIN"},
        {":TIM?", ":TIM:MODE MAIN;REF CENT;MAIN:RANG 5.0E-04;POS 0.0E+00"},
        {":TIM:MODE XY;MODE?;:LIST:DISP?;:TIM:MODE MAIN;MODE?", "XY;OFF;MAIN"},
        {":SBUS1:DISP OFF;:TIM:MODE ROLL;:DIG CHAN1", "", -221},
        {":TIM:MODE MAIN;:BLAN;:DIG;:CHAN1:DISP?;:CHAN4:DISP?", "1;1"},  // with nothing on, everything comes
        {":TIM:MODE MAIN;:SYST:DATA:VAL? \"coun:chan\";VER? \"coun:chair\"", "4;0"},
        {":SYST:DATA:VAL? \"coun:chair\"", "", -220},
        {":SYST:DATE 2027,FEB,30", "", -222},
        {":SYST:DATE 2031,FEB,28;DATE?", "+2031,+2,+28"},
        {":SYST:INT:LAN:ADDR:GAT \"10.1.2.3\";GAT?", "\"10.1.2.3\""},
        {":SYST:INT:LAN:ADDR:GAT \"10.1.2\"", "", -151},
        {":FUNC:OPER FFT;SOUR SUBT;SOUR?;GOFT:OPER?;:FUNC:SOUR1?;SOUR CHAN2;SOUR?", "SUBT;SUBT;SUBT;CHAN2"},
        {":WGEN:PER 2E-3;FREQ?;OUTP 1;OUTP?;:DEMO:OUTP?;OUTP 1;OUTP?;:WGEN:OUTP?", "5.0E+02;1;0;1;0"},
        {":PEEK? 4096", "", -222},
        {":SYST:PROD:DOWN? \"\\Secure\\orvista\\store.xml\"", "", 104},
        {":SYST:PROD:DOWN? \"\\Temp\\..\\Secure\\orvista\\store.xml\"", "", 104},
        {":SYST:PROD:UPL \"\\Temp\\a.txt\",#15a;\nb!;DOWN? \"\\Temp\\a.txt\"", "#800000005a;\nb!"},
    };
    program.Check(cases);
    const char* const setups[] = {":CHAN2:PROB 10;COUP AC;RANG 160;OFFS 5;UNIT AMP",
                                  ":CHAN2:PROB 1;COUP DC;IMP FIFT;RANG 4"};
    // Takes the two setups in both orders, so each is learnt once and brought back over the other.
    // They differ in probe, coupling and unit or impedance, where a wrong order within the answer
    // could spoil a later part of it.
    for (const int first : {0, 1}) {
        program.Ask(setups[first]);
        const std::string channel = program.Ask(":CHAN2?");
        program.Ask(setups[1 - first]);
        program.Ask(channel);
        CHECK(program.error.number == 0);
        CHECK(program.Ask(":CHAN2?") == channel);
        program.Ask("*RST");
    }
    const std::string learnt = program.Ask(":CHAN1:SCAL 0.2;*LRN?");
    // #8 announces a length of eight digits, as in the #800000005 above, which stands before five
    // bytes.
    CHECK(learnt.starts_with(":SYST:SET #8"));
    CHECK(learnt.find('\n') == learnt.npos);  // programs read up to the first one
}

TEST_CASE("The operation register tells whether the instrument runs") {
    tInstrument instrument;
    instrument.Reset();
    tProgram program;
    // Its bit 5 says that an acquisition was armed, which may happen at any moment while it runs.
    const auto condition = [&](const std::string& command) { return std::stoi(program.Ask(command + ";:OPER:COND?")); };
    // Only bit 3 is compared, because bit 5 may be set as well: 8 and 40 are both right.
    CHECK((condition(":STOP;:RUN") & 8) == 8);
    // When stopped, no bit may be left, so the whole register is compared.
    CHECK(condition(":STOP;*OPC;*CLS") == 0);
}
