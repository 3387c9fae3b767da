// What the panel's fields show and set is what programs read: whichever end a setting's text begins with.

#include <doctest/doctest.h>

#include "controls/engine.h"
#include "settings/search/search_controls.h"
#include "settings/serial/serial_controls.h"
#include "settings/trigger/trigger_controls.h"
#include "settings/ui/ui_controls.h"
#include "tests/remote/program.h"
#include "tests/settings/instrument.h"
#include "ui/state/pattern_fields.h"

using namespace orvista;
using namespace orvista::ctrl;

// Each case goes both ways: the text a program sends must appear in the panel's field, and a digit
// entered there must come back in the answer. Entering 7 over the 5 of 0x5A3 gives 7A3, whose bits
// 11110100011 end the answer.
TEST_CASE("Fields of digits show and set what programs read") {
    tInstrument instrument;
    tProgram program;
    struct tCase {
        std::string setUp;  // of the instrument, as a program writes it
        // The controls are held by reference, since the test has to turn the panel's own ones.
        cI32Ctrl& place;
        // Place 2 is the leading 5 of 5A3, counted from the right, but place 0 is the leading 1 of
        // 1XX4, counted from the left. A new case has to use its own field's direction.
        int at;
        cEnumBaseCtrl& value;
        int shown;  // there
        std::string digits;
        int entered;
        std::string query, answer;
    };
    // X has a separate value for bits and for digits. A digit with some bits known, such as 1X01,
    // is neither: it is shown as mixed and written $.
    const int any = int(ePatternBit::any), anyDigit = int(eHexVal::any);
    const tCase cases[] = {
        {":SBUS1:CAN:TRIG:PATT:ID \"0x5A3\"", canHexSel, 2, canHexValue, 5, "5A3", 7, ":SBUS1:CAN:TRIG:PATT:ID?",
         "\"00000000000000000011110100011\""},
        {":SBUS1:CAN:TRIG:PATT:ID \"0x5A3\"", canIdBitSel, 10, canIdBitValue, 1, "10110100011", any,
         ":SBUS1:CAN:TRIG:PATT:ID?", "\"000000000000000000X0110100011\""},
        {":SBUS1:CAN:TRIG:PATT:DATA:LENG 2;:SBUS1:CAN:TRIG:PATT:DATA \"0x1X$4\"", canHexDataSel, 0, canHexDataValue, 1,
         "1XX4", 14, ":SBUS1:CAN:TRIG:PATT:DATA?", "\"1110XXXXXXXX0100\""},
        {":SBUS1:LIN:TRIG:PATT:FORM BIN;DATA:LENG 1;:SBUS1:LIN:TRIG:PATT:DATA \"1X010000\"", linHexDataSel, 0,
         linHexDataValue, int(eHexVal::mixed), "$0", 9, ":SBUS1:LIN:TRIG:PATT:DATA?", "\"10010000\""},
        {":SBUS1:SPI:TRIG:PATT:MOSI:WIDT 4;DATA \"1010\"", serDataBitSel, 1, serDataBit, 0, "1010", 1,
         ":SBUS1:SPI:TRIG:PATT:MOSI:DATA?", "\"1110\""},
        {":SBUS1:M1553:TRIG:PATT:DATA \"10000000000\"", m1553BitDataSel, 10, m1553BitDataValue, 0, "10000000000", 1,
         ":SBUS1:M1553:TRIG:PATT:DATA?", "\"10000000001\""},
        {":SBUS1:A429:TRIG:PATT:SDI \"01\"", a429SdiBitSel, 0, a429SdiBitValue, 1, "01", any,
         ":SBUS1:A429:TRIG:PATT:SDI?", "\"0X\""},
        {":SEAR:SER:CAN:PATT:ID \"0x5A3\"", searchCanAddrSel, 2, searchCanAddrValue, 5, "5A3", 6,
         ":SEAR:SER:CAN:PATT:ID?", "\"0x6A3\""},
        {":SEAR:SER:LIN:PATT:DATA:LENG 1;:SEAR:SER:LIN:PATT:FORM HEX;DATA \"0x7X\"", searchLinDataSel, 1,
         searchLinDataValue, anyDigit, "7X", 2, ":SEAR:SER:LIN:PATT:DATA?", "\"0x72\""},
        {":SEAR:SER:M1553:PATT:DATA \"101\"", searchM1553BitDataSel, 0, searchM1553BitDataValue, 0, "00000000101", 1,
         ":SEAR:SER:M1553:PATT:DATA?", "\"10000000101\""},
    };
    for (const tCase& each : cases) {
        CAPTURE(each.setUp);
        program.Ask(each.setUp);
        each.place.Set(each.at);
        // The new place has to be resolved before the value under it is read.
        ResolveChanges(false);
        CHECK(each.value.Value() == each.shown);
        // A control that isn't found among the bit fields is looked up among the digit fields.
        // REQUIRE stops the test if it is in neither, as edited is dereferenced next.
        const auto edited = EditedBits(each.value) ? EditedBits(each.value) : EditedDigits(each.value);
        REQUIRE(edited);
        CHECK(edited->digits == each.digits);
        each.value.SetValue(each.entered);
        ResolveChanges(false);
        CHECK(program.Ask(each.query) == each.answer);
    }
    program.Ask(":SEAR:SER:LIN:PATT:FORM DEC;:SBUS1:LIN:TRIG:PATT:FORM DEC");  // they outlive the instrument
}
