/*
 * Sets the trigger by remote commands and checks that it reads back as it should, first with fixed
 * messages and answers, then by round trips. The answer to :TRIG? is itself a message: sent again
 * after *RST, it has to restore the same state. The round trips start from a list of prepared
 * setups and then from random values put straight into the controls. The random ones are compared
 * through the controls and not through the answer, so a setting that :TRIG? leaves out is noticed.
 */
#include <cstring>
#include <random>

#include "settings/channel/channel_controls.h"
#include "settings/digital/digital_channels.h"
#include "settings/trigger/trigger_controls.h"
#include "settings/trigger/trigger_mode.h"
#include "settings/trigger/trigger_sources.h"
#include "settings/trigger/trigger_types.h"
#include "tests/remote/program.h"
#include "tests/settings/instrument.h"

using namespace orvista;
using namespace orvista::ctrl;

// Values come back as the instrument keeps them, not as they were sent: the glitch range 3E-6,9E-6
// reads 9.0E-06,3.0E-06 with the larger limit first, and a user threshold of 2.5 reads CMOS
// because it is that family's level.
TEST_CASE("Trigger commands") {
    tInstrument instrument;
    instrument.board.Run("input ch1 square freq=5000 vpp=2");
    tProgram program;
    // A row holds a message, its answer and, where one is expected, an error number. Rows run in
    // order on one instrument and build on each other: 0x5XXX1 with a source but no slope gives
    // -109, yet the next row reads that pattern back. Patterns have 20 places or five hex digits,
    // so 10000000000000000101 reads 0x80005 once the format is HEX. An edge source overrides its
    // place: CHAN2,NEG turns the second one into F.
    const tMessageCase cases[] = {
        {":TRIG:SWE NORM;MODE AUTO;MODE?;SWE?;MODE GLIT;MODE?;MODE EDGE", "EDGE;AUTO;GLIT"},
        {":TRIG:HOLD 1E-6;HOLD?;HOLD MIN;HOLD?", "1.0E-06;4.0E-08"},
        {":TRIG:REJ LFR;REJ?;COUP?;HFR?;REJ HFR;REJ?;COUP?;REJ OFF;REJ?;HFR?", "LFR;LFR;0;HFR;DC;OFF;0"},
        {":TRIG:LEV 0.3;LEV?;LEV CHAN2,0.5;LEV 0.7,CHAN3;LEV? CHAN2;LEV? CHAN3;LEV?",
         "3.0E-01;5.0E-01;7.0E-01;3.0E-01"},
        {":TRIG:GLIT:SOUR CHAN2;LEV 0.2;LEV?;:TRIG:LEV? CHAN2", "2.0E-01;2.0E-01"},
        {":TRIG:LEV TTL,DIG3;THR? POD1;LEV ECL,CHAN1;LEV?", "TTL,1.4E+00;-1.3E+00"},
        {":TRIG:LEV CHAN1", "", -109},
        {":TRIG:LEV 1,2", "", -128},
        {":TRIG:LEV 1,TTL", "", -220},
        {":TRIG:LEV 1,LINE", "", -220},
        {":TRIG:LEV:HIGH 0.8,CHAN1;LOW -0.2,CHAN1;HIGH? CHAN1;LOW? CHAN1", "8.0E-01;-2.0E-01"},
        // A level that is just that of a logic family is the family.
        {":TRIG:THR POD1,USER,2.5;THR? POD1;THR POD2,USER,0.6;THR? DIG9;THR? DIG0",
         "CMOS,2.5E+00;USER,6.0E-01;CMOS,2.5E+00"},
        {":TRIG:THR POD1,USER", "", -109},
        {":TRIG:GLIT:RANG 5E-6,2E-6;RANG?;RANG 3E-6,9E-6;RANG?", "5.0E-06,2.0E-06;9.0E-06,3.0E-06"},
        {":TRIG:GLIT:RANG 1E-8,3E-9;RANG?", "1.0E-08,5.0E-09"},  // not "0.0": whole steps of 5 ns
        {":TRIG:TV:SOUR CHAN2;SOUR?", "CHAN2"},
        {":TRIG:MODE TV;HOLD 0.1;TV:STAN PAL;:TRIG:HOLD?;MODE EDGE", "1.0E-01"},
        {":TRIG:MODE TV;HOLD 1E-3;*SAV 5;*RST;*RCL 5;:TRIG:HOLD?;MODE EDGE;HOLD?", "1.0E-03;4.0E-08"},
        {":TIM:MODE XY;:TRIG:EBUR:COUN 3;COUN?;:TIM:MODE MAIN", "3"},

        // Patterns: channel 1 first, D0 last. Digits fill what they don't reach with zeros, states leave it open.
        {":TRIG:PATT \"0x1\";PATT?", "\"0x00001\",NONE,POS"},
        {":TRIG:PATT:FORM ASC;:TRIG:PATT \"1x0\";PATT?", "\"XXXXXXXXXXXXXXXXX1X0\",NONE,POS"},
        {":TRIG:PATT \"0000XXXXXXXXXXXX0001\",CHAN2,NEG;PATT?", "\"0F00XXXXXXXXXXXX0001\",CHAN2,NEG"},
        {":TRIG:PATT:FORM HEX;:TRIG:PATT?", "\"0F00XXXXXXXXXXXX0001\",CHAN2,NEG"},
        {":TRIG:PATT \"0x5XXX1\",DIG4", "", -109},
        {":TRIG:PATT?", "\"0x5XXX1\",NONE,POS"},
        {":TRIG:PATT \"0x$2\";PATT?", "\"0x000X2\",NONE,POS"},
        {":TRIG:PATT \"101\"", "", -151},
        {":TRIG:PATT \"10000000000000000101\";PATT?", "\"0x80005\",NONE,POS"},
        {":TRIG:OR \"RXXXXXXXXXXXXXXXXXFE\";OR?;OR \"E\";OR?", "\"RXXXXXXXXXXXXXXXXXFE\";\"XXXXXXXXXXXXXXXXXXXE\""},
        {":TRIG:SEQ:PATT1 \"10XX00000000000000X1\";PATT1?;PATT2?", "\"10XX00000000000000X1\";\"XXXXXXXXXXXXXXXXXXXX\""},
        {":TRIG:SEQ:PATT1 \"0x$000F\";PATT1?", "\"10XX0000000000001111\""},
        {":TRIG:SEQ:PATT1 \"101\"", "", -151},

        // Sequences
        {":TRIG:SEQ:EDGE2?;EDGE2 DIG3,NEG;EDGE2?;EDGE1 CHAN2,POS;EDGE1?", "NONE,POS;DIG3,NEG;CHAN2,POS"},
        {":TRIG:SEQ:FIND PATT1,AND,EDGE1;FIND?;FIND EDGE1;FIND?", "PATT1,AND,EDGE1;EDGE1,NONE,NONE"},
        {":TRIG:SEQ:TRIG EDGE2,COUN,NREF;TRIG?;RES TIM;RES?", "EDGE2,COUN,NREF;TIM,NONE,NONE"},
        {":TRIG:SEQ:FIND PATT1,AND", "", -109},
        {":TRIG:SEQ:FIND EDGE1,AND,EDGE2", "", -224},
        {":TRIG:SEQ:TRIG EDGE2,AND,EDGE2", "", -224},
        {":TRIG:SEQ:TRIG EDGE2,ENT", "", -221},
        {":TRIG:SEQ:FIND PATT1,ENT,EDGE1", "", -108},
        {":TRIG:SEQ:RES PATT1,AND,EDGE2", "", -221},
    };
    program.Check(cases);
}

TEST_CASE("The setup of each trigger mode is a message that brings it back") {
    tInstrument instrument;
    tProgram program;
    for (const std::string mode :
         {"EDGE", "EDGE;SOUR LINE", "GLIT", "GLIT;GLIT:SOUR NONE", "PATT", "TV", "EBUR", "SEQ", "USB", "OR", "DEL",
          "TV;TV:STAN PAL;MODE LIN1;LIN 200", "EBUR;EBUR:SOUR CHAN2", "RUNT;RUNT:SOUR CHAN2;QUAL GRE;TIME 1E-6",
          "TRAN;TRAN:SLOP NEG;TIME 2E-6", "SHOL;SHOL:SLOP NEG;TIME:HOLD 5E-9",
          "SBUS1;:SBUS1:DISP ON;MODE CAN;CAN:TRIG DATA;TRIG:PATT:DATA \"0x1X\"", "SBUS2;:SBUS2:DISP ON;MODE UART"}) {
        CAPTURE(mode);
        const std::string setup = program.Ask(":TRIG:MODE " + mode + ";:TRIG?");
        CHECK(program.error.text == "No Error");
        CHECK(setup.starts_with(":TRIG:MODE " + mode.substr(0, mode.find(';'))));
        // The reset keeps a setup from passing just because nothing has changed since it was read.
        // The final :TRIG? must give the same text, character by character.
        CHECK(program.Ask("*RST;" + setup + ";:TRIG?") == setup);
        CHECK(program.error.text == "No Error");
    }
}

TEST_CASE("Whatever the trigger is set to, its setup brings it back after a reset") {
    tInstrument instrument;
    tProgram program;
    // The fixed seed, and remainders instead of a library's distribution, give the same values on
    // every run, so a failure can be repeated.
    std::mt19937 random(7);
    // Goes by the control's type: a choice steps through its current list, a number is multiplied
    // by 0.5, 1, 3 or 700, and a pattern gets new characters in some places. Resolve then lets
    // dependent settings follow before the next control is asked for its choices.
    const auto setToAnything = [&](cCtrl& control) {
        if (auto* choice = dynamic_cast<cEnumBaseCtrl*>(&control)) {
            const std::vector<tChoice> choices = choice->Choices();
            if (!choices.empty()) choice->Step(int(random() % choices.size()), true);
        } else if (auto* number = dynamic_cast<cContCtrl*>(&control)) {
            number->SetNumber(number->Number() * std::array{0.5, 1.0, 3.0, 700.0}[random() % 4]);
        } else if (auto* pattern = dynamic_cast<cStringCtrl*>(&control)) {
            std::string states = pattern->Get();
            for (const int place : {0, 1, 2, 3, 9, 12, 20})
                states[std::size_t(place)] = pattern->Characters()[random() % std::strlen(pattern->Characters())];
            pattern->Set(states);
        }
        instrument.Resolve();
    };
    for (const auto& [mode, type] : cTriggerTypes::All()) {
        if (!GetTrigModes().IsMember(mode)) continue;
        // trigMode has to stay first: the loop that sets random values starts at 1 to leave the
        // mode alone, while values() still includes it.
        std::vector<cCtrl*> settings{&trigMode, &trigSweepMode, &trigHoldoff, &trigCoup, &trigNRej, &trigHfRej};
        for (cCtrl* setting : SettingsOf(type.conditions)) settings.push_back(setting);
        for (int i = 0; i < 10; ++i) {
            program.Ask("*RST");
            trigMode.Set(mode);
            instrument.Resolve();
            for (std::size_t n = 1; n < settings.size(); ++n) setToAnything(*settings[n]);
            for (const int channel : {0, 1, 2, 3}) {
                // Low levels reach -0.1 at most and high ones start at 0, so a channel's low level
                // stays below its high one whatever the numbers are.
                chanTrigLevel[channel].Set(0.1 * double(random() % 20) - 1);
                chanTrigLevelLow[channel].Set(0.1 * double(random() % 20) - 2);
                chanTrigLevelHigh[channel].Set(0.1 * double(random() % 20));
            }
            SetPodLogicFamily(eChanId::d0, eLogicFamily::ecl);
            instrument.Resolve();
            // Puts the state into one text: the saved value of each setting, then the levels of
            // the sources that the trigger uses now. Levels of other sources are left out, so a
            // difference there doesn't count.
            const auto values = [&] {
                std::string text;
                for (const cCtrl* setting : settings) text += setting->Name() + "=" + setting->SavedValue(0) + " ";
                for (const eChanId source : SignalSources().trigger.Get()) {
                    if (kDigitalBits.IsMember(source)) text += std::to_string(PodOf(source).level);
                    if (!kAnalogSources.IsMember(source)) continue;
                    const int channel = IndexInKind(source);
                    text += HasTwoTriggerLevels(source) ? chanTrigLevelLow[channel].FormatValue() + "," +
                                                              chanTrigLevelHigh[channel].FormatValue()
                                                        : chanTrigLevel[channel].FormatValue();
                    text += " ";
                }
                return text;
            };
            const std::string before = values(), setup = program.Ask(":TRIG?");
            CAPTURE(setup);
            program.Ask("*RST");
            program.Ask(setup);
            CHECK(program.error.text == "No Error");
            CHECK(values() == before);
        }
    }
}
