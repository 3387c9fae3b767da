"""Probes: what is plugged in decides scales, units and limits, and all numbers are those at its tip."""
import re
import shutil
import time
import unittest

from scope import Instrument, InstrumentTest, patiently, wait_until

PROBES = (  # board, name, factors that it can have, impedance, unit
    ("passive1", "Kestrix", (1,), "ONEM", "VOLT"),
    ("passive10", "Kestrix", (10,), "ONEM", "VOLT"),
    ("passive100", "Kestrix", (100,), "ONEM", "VOLT"),
    ("active", "ACTIVE-10", (10,), "FIFT", "VOLT"),
    ("amps", "AMPS-10", (10,), "FIFT", "AMP"),
    ("rail", "RAIL-1", (1,), "FIFT", "VOLT"),
    ("smart", "K7736R", (2, 10), "FIFT", "VOLT"),
    ("current sense=0.1", "K7714R", (5,), "ONEM", "AMP"),
    ("current sense=0.02", "K7714R", (25,), "ONEM", "AMP"),
    ("other", "Q4793T", (5, 10, 20), "FIFT", "VOLT"),
)


class Probes(InstrumentTest):
    def setUp(self):
        super().setUp()
        self.scope.board("input ch1 sine freq=1000 vpp=2")
        self.addCleanup(self.unplug)

    def unplug(self):
        self.scope.board("probe 1 none")
        self.await_probe("NONE")

    def plug(self, probe, name):
        self.scope.board("probe 1 " + probe)
        self.await_probe(name)

    def await_probe(self, name):
        wait_until(lambda: self.scpi.ask(":CHANnel1:PROBe:ID?") == name, what=name)

    def ask(self, *questions):
        return [self.scpi.ask(f":CHANnel1:{question}?") for question in questions]

    def number(self, question):
        return self.scpi.number(f":CHANnel1:{question}?")

    def test_each_kind(self):
        for probe, name, factors, impedance, unit in PROBES:
            with self.subTest(probe):
                self.unplug()
                self.plug(probe, name)
                self.assertEqual(self.ask("IMPedance", "UNITs"), [impedance, unit])
                self.assertEqual(self.scpi.ask(":AUToscale;*OPC?"), "1")
                self.assertEqual(self.scpi.errors(), [])  # a probe that keeps its factor is no fault of the program
                for factor in factors:
                    self.scpi.send(f":CHANnel1:PROBe {factor}")
                    self.assertAlmostEqual(self.number("PROBe"), factor, delta=1e-6 * factor)
                    if factor in (factors[0], 10) and probe != "other" or factor == 10:
                        self.scpi.send(":CHANnel1:SCALe 0.5")
                        self.assertAlmostEqual(self.scpi.number(":MEASure:VPP? CHANnel1"), 2, delta=0.08)
                if probe != "other":
                    self.scpi.send(":CHANnel1:PROBe 10000")  # the program is told that it stays
                    self.assertAlmostEqual(self.number("PROBe"), factors[-1], delta=1e-6 * factors[-1])
                    self.assertIn("-222", self.scpi.errors()[0])

    def test_signal_keeps_its_place(self):
        self.scpi.ask(":CHANnel1:SCALe 0.5;OFFSet 0.2;:TRIGger:LEVel 0.3;*OPC?")
        for probe, name, factor in (("passive10", "Kestrix", 10), ("none", "NONE", 1)):
            self.plug(probe, name)
            self.assertEqual((self.number("PROBe"), self.number("SCALe"), self.number("OFFSet")),
                             (factor, 0.5 * factor, 0.2 * factor))
            self.assertAlmostEqual(self.scpi.number(":TRIGger:LEVel?"), 0.3 * factor, delta=1e-6)

    def test_offset_in_the_probe(self):
        self.scpi.ask(":CHANnel1:COUPling AC;*OPC?")
        self.plug("active", "ACTIVE-10")
        self.scope.board("input ch1 dc offset=5")
        self.scpi.send(":CHANnel1:SCALe 0.05;OFFSet 5")
        self.assertAlmostEqual(self.scpi.number(":MEASure:VAVerage? CHANnel1"), 5, delta=0.05)
        self.scpi.send(":CHANnel1:OFFSet 20")
        self.assertAlmostEqual(self.number("OFFSet"), 12, delta=0.01)
        self.scpi.send(":CHANnel1:COUPling AC")
        self.assertEqual(self.ask("COUPling"), ["DC"])
        self.assertEqual([error[:4] for error in self.scpi.errors()], ["-222", "-221"])
        self.unplug()
        self.assertEqual(self.ask("IMPedance", "COUPling"), ["ONEM", "AC"])

    def test_setups_leave_the_probe(self):
        self.scpi.send(":SAVE:SETup \"bare\"")
        self.plug("active", "ACTIVE-10")
        self.scpi.send(":RECall:SETup \"bare\"")
        self.assertEqual(self.ask("PROBe:ID", "IMPedance"), ["ACTIVE-10", "FIFT"])
        self.assertEqual(self.number("PROBe"), 10)

    def runs(self):
        return int(self.scpi.ask(":OPERegister:CONDition?")) & 8 != 0

    def choose(self, setting, value):
        """What only the panel sets, by a setup."""
        file = self.scope.root / "usb" / "chosen.scp"
        file.unlink(missing_ok=True)
        self.scpi.ask(':SAVE:SETup "chosen";*OPC?')
        wait_until(lambda: file.exists() and "</setup>" in file.read_text(), what="the setup")
        text = re.sub(rf"(<name>{setting}</name>\s*<val>)[^<]*", rf"\g<1>{value}", file.read_text())
        file.write_text(text)
        self.scpi.ask(':RECall:SETup "chosen";*OPC?')

    def test_button(self):
        self.plug("smart", "K7736R")
        self.choose("chan1SingleButtonMode", '3,"runStop"')
        self.assertTrue(self.runs())
        time.sleep(1.1)  # what comes sooner after plugging counts as another probe
        for runs in (False, True):
            self.scope.board("probe 1 button")
            wait_until(lambda: self.runs() == runs, what="the button")
            time.sleep(0.1)  # until it is released
        self.assertEqual(self.ask("PROBe:ID"), ["K7736R"])

    def test_modes(self):
        """Side A touches the signal, side B ground."""
        self.plug("smart", "K7736R")
        self.scpi.send(":CHANnel1:SCALe 0.5")
        for mode, volts in (('0,"differential"', 2), ('2,"sideA"', 2), ('3,"sideB"', 0), ('4,"commonMode"', 1)):
            with self.subTest(mode):
                self.choose("chan1LcapTevraMode", mode)
                self.assertAlmostEqual(self.scpi.number(":MEASure:VPP? CHANnel1"), volts, delta=0.08)

    def test_pair_on_one_module(self):
        """The sensitive channel clamps; together they have all of the current."""
        self.scope.board("input ch1 square freq=1000 vpp=4 offset=2", "input ch2 open")
        self.plug("current pair=2", "K7714R-A")
        wait_until(lambda: self.scpi.number(":CHANnel2:PROBe?") == 0.1, what="the second output")
        self.scpi.send("*RST;:CHANnel2:DISPlay ON;:CHANnel1:SCALe 1;OFFSet 2;:TRIGger:LEVel 2;:TIMebase:SCALe 5E-4")
        for scale in 0.005, 0.02:  # the screen ends below the clamp, and above it
            self.scpi.send(f":CHANnel2:SCALe {scale};:DIGitize")
            for name, amperes in ("VAMPlitude", 4), ("VAVerage", 2), ("VRMS", 8 ** 0.5), ("VBASe", 0):
                with self.subTest(name, scale=scale):
                    self.assertAlmostEqual(self.scpi.number(f":MEASure:DUAL:{name}? CHANnel1,CHANnel2"), amperes,
                                           delta=0.02)
        self.scope.board("probe 2 none")
        wait_until(lambda: self.scpi.ask(":CHANnel2:PROBe:ID?") == "NONE", what="nothing")

    def test_pair_is_known(self):
        """The probe's other channel is the second source by itself, and no other one is."""
        self.scope.board("probe 3 current pair=4")
        wait_until(lambda: self.scpi.number(":CHANnel4:PROBe?") == 0.1, what="the second output")
        self.scpi.send(":CHANnel3:DISPlay ON;:MEASure:SOURce CHANnel3;:MEASure:DUAL:VPP")
        self.assertLess(self.scpi.number(":MEASure:DUAL:VPP?"), 1)
        self.assertEqual(self.scpi.ask(":CHANnel2:DISPlay?;:CHANnel4:DISPlay?"), "0;1")
        self.scpi.send(":MEASure:DUAL:VPP CHANnel3,CHANnel2")
        self.assertIn("second source", self.scpi.ask(":SYSTem:ERRor?"))
        self.scope.board("probe 3 none", "probe 4 none")

    def test_unusable(self):
        for probe, name in (("unknown", "Unknown"), ("short", "Unsupported")):
            with self.subTest(probe):
                self.plug(probe, name)
                self.scpi.ask("*RST;*OPC?")  # a setup doesn't mend the probe
                self.scope.board("key press SOFTKEY1")  # one notice, and the panel is free
                time.sleep(0.5)
                self.scope.board("key press RUN_STOP")
                wait_until(lambda: not self.runs(), what="the panel")
                self.scope.board("key press RUN_STOP", "probe 2 active")
                time.sleep(0.3)
                self.scope.board("probe 1 none")  # the other one isn't to blame
                wait_until(lambda: self.scpi.ask(":CHANnel2:PROBe:ID?") == "ACTIVE-10", what="the other probe")
                self.scope.board("probe 2 none")
                self.await_probe("NONE")
                self.scope.board("probe 1 active")  # the notice went with the probe, and the supply is back
                self.await_probe("ACTIVE-10")
                for runs in (False, True):
                    self.scope.board("key press RUN_STOP")
                    wait_until(lambda: self.runs() == runs, what="the panel")
                self.unplug()


class Calibration(InstrumentTest):
    """With the probe at the compensation output."""

    def setUp(self):
        super().setUp()
        self.scope.board("probe 1 none", "input ch1 compensation")
        wait_until(lambda: self.scpi.ask(":CHANnel1:PROBe:ID?") == "NONE", what="nothing")
        self.press("TRIGGER", "CH1MODE", "SOFTKEY6")  # the probe menu
        self.scpi.ask(":CHANnel1:SCALe 0.5;OFFSet 0.5;:CHANnel2:DISPlay ON;:TIMebase:SCALe 2E-3;*OPC?")

    def press(self, *keys):
        for key in keys:
            self.scope.board("key press " + key)
            self.scpi.ask("*OPC?")
            time.sleep(0.3)

    def settings(self):
        return self.scpi.ask(":CHANnel1:SCALe?;IMPedance?;:CHANnel2:DISPlay?;:TIMebase:SCALe?;:ACQuire:TYPE?")

    def plug(self, probe, name):
        self.scope.board("probe 1 none")
        wait_until(lambda: self.scpi.ask(":CHANnel1:PROBe:ID?") == "NONE", what="nothing")
        self.scope.board("probe 1 " + probe)
        wait_until(lambda: self.scpi.ask(":CHANnel1:PROBe:ID?") == name, what=name)

    def calibrate(self, outcome):
        self.press("SOFTKEY4", "SOFTKEY1")
        wait_until(lambda: outcome in self.scope.console()[self.told:], what=outcome)
        self.told = len(self.scope.console())

    def level(self, volts):
        self.scope.board(f"input ch1 dc offset={volts}")
        self.scpi.send(f":CHANnel1:SCALe 0.5;OFFSet {volts / 2}")
        return self.scpi.number(":MEASure:VAVerage? CHANnel1")

    def test_errors_of_the_probe_go(self):
        self.told = 0
        for probe, name in (("active", "ACTIVE-10"), ("heads", "HEADS-10"), ("other", "Q4793T"), ("rail", "RAIL-1")):
            with self.subTest(probe):
                self.scope.board("input ch1 compensation")
                self.plug(probe + " gain=1.03 offset=0.02", name)
                self.scpi.ask(":CHANnel1:SCALe 0.5;OFFSet 0.5;*OPC?")
                before = self.settings()
                self.calibrate("Probe Offset Equation")
                wait_until(lambda: self.settings() == before, what="the user's settings")
                for volts in (0, 2):
                    self.assertAlmostEqual(self.level(volts), volts, delta=0.01)
        self.plug("active gain=1.03 offset=0.02 serial=US2", "ACTIVE-10")  # another one
        self.assertGreater(abs(self.level(2) - 2), 0.05)

    def test_others_act_while_a_probe_is_demagnetized(self):
        self.plug("amps offset=0.02", "AMPS-10")
        self.told = len(self.scope.console())
        self.press("SOFTKEY4", "SOFTKEY1")
        self.scpi.ask(":TIMebase:SCALe 1E-3;*OPC?")
        self.assertNotIn("offset term", self.scope.console()[self.told:])
        wait_until(lambda: "offset term" in self.scope.console()[self.told:], 15, what="the calibration")
        self.assertAlmostEqual(self.scpi.number(":TIMebase:SCALe?"), 1e-3)

    def test_too_far_off(self):
        self.plug("active gain=1.07", "ACTIVE-10")
        before = self.settings()
        self.press("SOFTKEY4", "SOFTKEY1")
        wait_until(lambda: self.settings() == before, what="the user's settings")
        self.assertEqual(self.scpi.number(":CHANnel1:PROBe?"), 10)

    def uses_what_was_found(self):
        self.press("SOFTKEY1")  # while it measures, the panel is locked
        return self.scpi.number(":CHANnel1:PROBe?") == 10

    def test_guided_check(self):
        for probe, factor in (("none", 1), ("plain10", 10), ("passive10", 10), ("passive100", 100)):
            with self.subTest(probe):
                self.scope.board("probe 1 none")
                wait_until(lambda: self.scpi.ask(":CHANnel1:PROBe:ID?") == "NONE", what="nothing")
                self.scpi.ask(":CHANnel1:PROBe 1;*OPC?")
                self.scope.board("probe 1 " + probe)
                wait_until(lambda: probe[:2] != "pa" or self.scpi.number(":CHANnel1:PROBe?") == factor, what=probe)
                before = self.settings().split(";")[1:]
                self.press("SOFTKEY5", "SOFTKEY1")
                if probe == "plain10":
                    wait_until(self.uses_what_was_found, what="the question")
                wait_until(lambda: self.scpi.number(":CHANnel1:PROBe?") == factor and
                           self.settings().split(";")[1:] == before, what="its end")

    def test_leaving_the_check_cancels_it(self):
        self.scope.board("input ch1 dc offset=0")
        before = self.settings()
        self.press("SOFTKEY5", "SOFTKEY1")
        wait_until(lambda: self.settings() != before, what="the check")

        def is_left():  # while it measures, the panel is locked
            self.press("TRIGGER")
            return self.settings() == before

        wait_until(is_left, what="the user's settings")

    def test_programs_end_the_check(self):
        """Whether it measures or waits: what they save is the user's, and what they set behind a reset stays."""
        self.scope.board("input ch1 dc offset=0")
        mine = self.settings()
        for scale in "", "1.0E-03;":  # the smallest one, where it gives up
            with self.subTest(scale):
                self.press("SOFTKEY5", "SOFTKEY1")
                wait_until(lambda: self.settings() != mine and self.settings().startswith(scale), what="the check")
                self.scpi.ask("*SAV 1;*RST;:TIMebase:SCALe 5E-6;*OPC?")
                self.press("TRIGGER", "CH1MODE", "SOFTKEY6")
                self.assertEqual(self.scpi.number(":TIMebase:SCALe?"), 5e-6)
                self.scpi.ask("*RCL 1;*OPC?")
                self.assertEqual((self.settings(), self.scpi.errors()), (mine, []))


class PowerOn(unittest.TestCase):
    def test_same_probe_or_another(self):
        first = Instrument("probe 1 passive10")
        first.scpi.send(":CHANnel1:SCALe 2;:CHANnel2:PROBe 20;SCALe 4")
        first.scpi.ask("*OPC?")
        first.own_root = False
        first.stop()
        for board, scale, factor in (("probe 1 passive10", 2, 10), ("probe 1 active", 2, 10), ("probe 1 none", 2, 1)):
            with self.subTest(board):
                again = Instrument(board, root=first.root)
                ask = again.scpi.number
                self.assertEqual((ask(":CHANnel1:PROBe?"), ask(":CHANnel1:SCALe?")), (factor, scale))
                self.assertEqual((ask(":CHANnel2:PROBe?"), ask(":CHANnel2:SCALe?")), (20, 4))
                self.assertEqual(again.scpi.ask(":CHANnel1:IMPedance?"), "FIFT" if "active" in board else "ONEM")
                again.own_root = board.endswith("none")
                again.stop()


class Firmware(unittest.TestCase):
    """A probe with old firmware gets the instrument's, and nobody else waits for it."""

    def setUp(self):
        root = Instrument.new_root()
        self.addCleanup(shutil.rmtree, root)
        data = bytearray(4096)
        data[:3] = 2, 1, 256 - 3  # version 1.2 in words, and what makes the sum zero
        (root / "Secure/orvista/fpga").mkdir(parents=True)
        for name in "K7736R", "K7714R":
            (root / f"Secure/orvista/fpga/{name}.bin").write_bytes(data + bytes((1, 2)))
        self.scope = Instrument("probe 2 smart\n", root=root)
        self.addCleanup(self.scope.stop)

    def await_probe(self, name):
        """And how long the slowest answer took meanwhile."""
        slowest, answer, end = 0, "", time.monotonic() + patiently(10)
        while answer != name:
            self.assertLess(time.monotonic(), end, name)
            begin = time.monotonic()
            answer = self.scope.scpi.ask(":CHANnel1:PROBe:ID?")
            slowest = max(slowest, time.monotonic() - begin)
        return slowest

    def test_it_is_written(self):
        self.assertEqual(self.scope.scpi.ask(":CHANnel2:PROBe:ID?"), "K7736R")  # before anybody could ask
        for probe, name in ("smart", "K7736R"), ("current", "K7714R"):
            self.scope.board("probe 1 none")
            self.await_probe("NONE")
            self.scope.board("probe 1 " + probe)
            self.assertLess(self.await_probe(name), patiently(0.5))
        self.scope.board("probe 1 none")
        self.await_probe("NONE")
        self.scope.board("probe 1 smart")
        time.sleep(1)
        self.scope.board("probe 1 passive10")  # while it is written
        self.await_probe("Kestrix")


if __name__ == "__main__":
    unittest.main(verbosity=2)
