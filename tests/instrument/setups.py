"""Setups that others wrote, and an instrument that is killed while it saves."""
import random
import time
import unittest

from scope import Instrument

SETTINGS = ":CHANnel1:SCALe?;:TIMebase:SCALe?;:CHANnel2:DISPlay?"
DEFAULTS = "1.0E+00;1.0E-04;0"


def setup(*controls, version="2.0"):
    rows = "".join(f'<ctrl type="{kind}"><name>{name}</name><val>{value}</val></ctrl>' for kind, name, value in controls)
    return (f'<?xml version="1.0"?><setup prod="Orvista" ver="01.00" srver="{version}">'
            f"<command_section/><control_section>{rows}</control_section></setup>")


class Setups(unittest.TestCase):
    def test_recall_from_a_program(self):
        scope = Instrument()
        self.addCleanup(scope.stop)
        good = [("f64", "chan1Scale", "0.2"), ("f64", "mainScale", "2e-03"), ("enum", "chan2On", '"on"')]
        recalled, refused = ("2.0E-01;2.0E-03;1", 0), (DEFAULTS, 1)
        for what, text, (settings, errors) in [
            ("decimal numbers and quoted values", setup(*good), recalled),
            ("unknown and broken entries", setup(("i32", "wobble", "3"), ("f64", "chan1Offset", "abc"),
                                                 ("enum", "chan1Coupling", '"zz"'), ("i32", "", "1"), *good), recalled),
            ("of a later software", setup(*good, version="3.0"), refused),
            ("cut off", setup(*good)[:200], refused),
            ("beyond all limits", setup(("f64", "chan1Scale", "1e300"), ("f64", "mainScale", "-5")),
             ("5.0E+00;5.0E-10;0", 0)),
        ]:
            with self.subTest(what):
                scope.scpi.send("*RST")
                scope.scpi.send(f":SYSTem:SETup #8{len(text):08}{text}")
                self.assertEqual(scope.scpi.ask(SETTINGS), settings)
                self.assertEqual(len(scope.scpi.errors()), errors)

    def test_what_is_saved_comes_back(self):
        scope = Instrument()
        self.addCleanup(scope.stop)
        looking = ":TRIGger:SWEep NORMal;SOURce CHANnel4;:CHANnel1:OFFSet 3;:SBUS1:DISPlay ON;:TIMebase:MODE XY"
        for what, settings, between in [
            ("edges of a delay that is no longer chosen", ":MEASure:DEFine DELay,-2,3;:MEASure:VPP CHANnel1;CLEar", ""),
            ("thresholds that a reference's scale keeps away", ":WMEMory1:YSCale MINimum", ""),
            ("the place of a bus, where another setup still looks for one", "", looking),
        ]:
            with self.subTest(what):
                scope.scpi.ask(f"*RST;{settings};*SAV 3;*OPC?")
                saved = scope.scpi.block(":SYSTem:SETup?")
                scope.scpi.ask(f"*RST;{between};*RCL 3;*OPC?")
                time.sleep(0.5)  # a few records
                self.assertEqual(scope.scpi.block(":SYSTem:SETup?"), saved)
        self.assertEqual(scope.scpi.errors(), [])

    def test_killed_while_saving(self):
        scope = Instrument()
        first, second = DEFAULTS, "2.0E-01;2.0E-03;1"
        for _ in range(3):
            scope.scpi.send("*RST;*SAV 4;:CHANnel1:SCALe 0.2;:TIMebase:SCALe 2E-3;:CHANnel2:DISPlay ON;*SAV 5;*SAV 3")
            self.assertEqual(scope.scpi.ask("*OPC?"), "1")
            scope.scpi.send("*RCL 4;*SAV 3;*RCL 5;*SAV 3;" * 8)
            time.sleep(random.uniform(0.02, 0.3))
            scope.kill()
            scope = Instrument(root=scope.root)
            scope.own_root = True
            scope.scpi.send("*RST;*RCL 3")
            self.assertIn(scope.scpi.ask(SETTINGS), (first, second))
            self.assertEqual(scope.scpi.errors(), [])
        scope.stop()


if __name__ == "__main__":
    unittest.main(verbosity=2)
