"""Probes: what is plugged in decides scales, units and limits, and all numbers are those at its tip."""
import unittest

from scope import Instrument, InstrumentTest, wait_until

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

    def test_button(self):
        self.plug("smart", "K7736R")
        before = self.scpi.number(":CHANnel1:PROBe?")
        self.scope.board("probe 1 button")  # the light, unless the user chose something else
        self.assertEqual((self.ask("PROBe:ID"), self.number("PROBe")), (["K7736R"], before))

    def test_unusable(self):
        for probe, name in (("unknown", "Unknown"), ("short", "Unsupported")):
            with self.subTest(probe):
                self.plug(probe, name)
                self.scope.board("probe 2 active")
                self.scope.board("probe 1 none", "probe 2 none")
                self.await_probe("NONE")
                self.scope.board("key press SOFTKEY1")
                self.plug("active", "ACTIVE-10")  # the supply is back
                self.unplug()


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


if __name__ == "__main__":
    unittest.main(verbosity=2)
