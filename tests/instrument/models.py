"""What only some models have: smaller ones show and take no more."""
import time
import unittest

from scope import Instrument, InstrumentTest, wait_until

MISSING = -241


class EntryModel(InstrumentTest):
    """Two channels, eight digital ones."""

    @classmethod
    def setUpClass(cls):
        cls.scope = Instrument("model entry channels=2\nprobe 1 passive10\ninput ch1 sine freq=1000 vpp=2")

    def test_what_is_missing_is_refused(self):
        for command, error in ((":SYSTem:MENU CHANnel3", MISSING), (":SYSTem:MENU WGEN", MISSING),
                               (":MEASure:STATistics:DISPlay ON", MISSING), (":POWer:PSRR:APPLy", MISSING),
                               (':TRIGger:OR "RXXXXXXXXXXXXXXXXXXF"', -151), (':TRIGger:OR "RXXXXXXXXF"', None),
                               (':TRIGger:PATTern "0xC0000"', -151), (':TRIGger:PATTern "0xC00"', -151),
                               (':TRIGger:PATTern "0x300"', None)):
            with self.subTest(command):
                self.scpi.send(command)
                self.assertEqual([int(found.split(",")[0]) for found in self.scpi.errors()], [error] if error else [])
        self.assertEqual(self.scpi.ask(":TRIGger:OR?;PATTern?"), '"RXXXXXXXXF";"0x300",NONE,POS')
        self.scpi.send(":MEASure:VPP CHANnel1;:DIGitize")
        self.assertAlmostEqual(self.scpi.number(":MEASure:RESults?"), 2, delta=0.1)

    def test_resting_digital_channels_arent_shown(self):
        self.scpi.send(":DIGital3:DISPlay ON")
        for rests, returns in ((":TIMebase:MODE XY", ":TIMebase:MODE MAIN"),
                               (":SBUS1:DISPlay ON", ":SBUS1:DISPlay OFF")):
            with self.subTest(rests):
                self.assertEqual(self.scpi.ask(f"{rests};:DIGital3:DISPlay?;{returns};:DIGital3:DISPlay?"), "0;1")

    def test_no_sense_contacts(self):
        self.scpi.send(":CHANnel1:PROBe 10;SCALe 0.5")
        self.assertEqual(self.scpi.ask(":CHANnel1:PROBe:ID?"), "NONE")
        self.assertAlmostEqual(self.scpi.number(":MEASure:VPP? CHANnel1"), 2, delta=0.08)

    def test_the_demo_terminals_come_through_a_probe(self):
        for command, ratio in ((":SYSTem:PRODuction:LUG DEMO", 10), (":DEMO:OUTPut 0", 1), (":DEMO:OUTPut 1", 10),
                               ("*RST", 1)):
            with self.subTest(command):
                self.assertEqual(self.scpi.number(f"{command};:CHANnel2:PROBe?"), ratio)


class ReferenceClock(InstrumentTest):
    @classmethod
    def setUpClass(cls):
        cls.scope = Instrument("model tarnik")

    def becomes(self, locked, running, source):
        expected = f"+{4096 * locked};{8 * running};{source}"
        wait_until(lambda: self.state() == expected, what=expected)

    def state(self):
        locked, operation, source = self.scpi.ask(":HWERegister:CONDition?;:OPERegister:CONDition?;:ACQ:RSIG?").split(";")
        return f"{locked};{int(operation) & 8};{source}"

    def test_without_it_nothing_is_acquired(self):
        self.becomes(True, True, "OFF")
        self.scpi.send(":ACQuire:RSIGnal INPut")
        self.becomes(False, False, "INP")
        self.scope.board("reference on")
        self.becomes(True, True, "INP")
        self.scope.board("reference off")
        self.becomes(False, False, "INP")
        self.scope.board("key press SOFTKEY1")  # cancels the wait
        self.becomes(True, True, "OFF")

    def test_what_a_program_waits_for_ends_without_it(self):
        self.scope.board("reference on", "input ch1 open")
        self.addCleanup(self.scope.board, "reference off", "input ch1 start")
        self.scpi.send(":ACQuire:RSIGnal INPut;:TRIGger:SWEep NORMal;:STOP")
        self.addCleanup(self.scpi.ask, ":ACQuire:RSIGnal OFF;*OPC?")
        self.becomes(True, False, "INP")
        waiting = self.scope.connect()
        self.addCleanup(waiting.close)
        waiting.send(":DIGitize;*OPC?")
        self.becomes(True, True, "INP")
        self.scope.board("reference off")
        self.assertEqual(waiting.stream.readline(), b"1\n")
        self.scope.board("reference on")
        self.becomes(True, False, "INP")
        time.sleep(0.3)
        self.assertEqual(self.state(), "+4096;0;INP")  # and nothing begins anew


if __name__ == "__main__":
    unittest.main()
