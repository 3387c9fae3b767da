"""Math functions against numpy's results on the downloaded sources."""
import unittest

import numpy

from scope import InstrumentTest, wait_until, waveform


class Math(InstrumentTest):
    def setUp(self):
        super().setUp()
        self.scope.board("input ch1 sine freq=200e3 vpp=2", "input ch2 sine freq=400e3 vpp=1 offset=0.2")
        self.scpi.send(":TIMebase:SCALe 1E-6;:CHANnel1:SCALe 0.5;:CHANnel2:DISPlay ON;SCALe 0.3;OFFSet 0.11;INVert ON")

    def show(self, operation, *settings):
        """The record of a single acquisition with this function, and what the function makes of it."""
        self.scpi.send(f":FUNCtion:OPERation {operation};:FUNCtion:DISPlay ON")
        for setting in settings:
            self.scpi.send(f":FUNCtion:{setting}")
        self.scpi.ask(":DIGitize;*OPC?")
        return waveform(self.scpi, "CHANnel1")[1], waveform(self.scpi, "CHANnel2")[1], *waveform(self.scpi, "FUNCtion")

    def test_numbers(self):
        """Each point, with each kind of record, at a scale that shows the function well."""
        for mode in ("NORMal", "AVERage", "HIREsolution"):
            self.scpi.send(f":ACQuire:TYPE {mode}")
            for operation, formula in (("ADD", lambda a, b: a + b), ("SUBTract", lambda a, b: a - b),
                                       ("MULTiply", lambda a, b: a * b), ("SQUare", lambda a, b: a * a),
                                       ("EXP", lambda a, b: numpy.exp(a))):
                with self.subTest(mode=mode, operation=operation):
                    first, second, _, found = self.show(operation)
                    expected = formula(first, second)
                    height = self.scpi.number(":FUNCtion:RANGe?")
                    self.assertLess(abs(found - expected).max(), 2 * height / 65536)
                    self.assertGreater(numpy.ptp(expected), height / 3)
                    self.assertIn(self.scpi.ask(":FUNCtion:SCALe?")[0], "125")

    def test_spectrum(self):
        _, _, frequencies, levels = self.show("FFT", "FFT:WINDow FLATtop")
        step = frequencies[1] - frequencies[0]
        highest = levels.argmax()
        self.assertLess(abs(frequencies[highest] - 200e3), 2 * step)
        self.assertLess(abs(levels[highest] + 3.01), 0.1)
        self.assertEqual(self.scpi.number(":FUNCtion:SCALe?"), 20)
        # No line gets lost where there are fewer points than the spectrum has.
        fewer, few = waveform(self.scpi, "FUNCtion", 100)
        self.assertEqual(few.max(), levels[highest])
        self.assertLess(abs(fewer[few.argmax()] - 200e3), fewer[1] - fewer[0])
        self.scpi.ask(':SAVE:WAVeform:FORMat CSV;LENGth:MAX 0;:SAVE:WAVeform:LENGth 100;:SAVE:WAVeform "lines";*OPC?')
        table = (self.scope.root / "usb" / "lines.csv").read_text().split("x-axis")[2].splitlines()[2:]
        rows = numpy.array([[float(field) for field in row.split(",")] for row in table])
        self.assertEqual(len(rows), 100)
        self.assertLess(abs(rows[:, 1].max() - levels[highest]), 0.01)
        self.assertLess(abs(rows[rows[:, 1].argmax(), 0] - 200e3), rows[1, 0])

    def test_faster_than_the_points(self):
        """A product has its mean and a difference its height, also of signals that the screen shows as bands."""
        self.scope.board("input ch1 sine freq=5.003e6 vpp=2", "input ch2 sine freq=5.003e6 vpp=2 phase=60")
        self.scpi.send(":CHANnel2:INVert OFF;SCALe 0.5;OFFSet 0;:TIMebase:SCALe 1E-3;:FUNCtion:DISPlay ON")
        for kind in "NORMal", "PEAK":
            for operation, query, wanted in (("MULTiply", "VAVerage? DISPlay,", 0.25), ("SUBTract", "VPP? ", 2)):
                with self.subTest(kind=kind, operation=operation):
                    self.scpi.send(f":ACQuire:TYPE {kind};:FUNCtion:OPERation {operation};:DIGitize")
                    self.assertAlmostEqual(self.scpi.number(f":MEASure:{query}FUNCtion"), wanted, delta=0.05 * wanted)
        # These points have edges, but not those of the signal.
        self.scpi.ask(':SAVE:WMEMory:SOURce FUNCtion;:SAVE:WMEMory "fast";:RECall:WMEMory1 "fast";*OPC?')
        self.scpi.ask(":WMEMory2:SAVE CHANnel1;*OPC?")
        for source in "CHANnel1", "FUNCtion", "WMEMory1", "WMEMory2":
            self.assertEqual(self.scpi.ask(f":MEASure:FREQuency? {source};PEDGes? {source}"), "9.9E+37;9.9E+37", source)
        self.scope.board("input ch1 square freq=7e5 vpp=2 duty=10")  # half of these pulses lie between the samples
        self.scpi.send(":FUNCtion:OPERation MAGNify;:DIGitize")
        self.assertEqual(self.scpi.ask(":MEASure:FREQuency? FUNCtion;PEDGes? CHANnel1"), "9.9E+37;+7.0E+03")

    def test_trend_of_thousands_of_cycles(self):
        """One value for each, from one edge of the screen to the other."""
        self.scope.board("input ch1 square freq=1e6 vpp=1 duty=30")
        self.scpi.send(":TIMebase:SCALe 1E-3;:CHANnel2:DISPlay OFF")
        self.scpi.send(":FUNCtion:OPERation TRENd;DISPlay ON;TRENd:MEASurement PWIDth;:DIGitize")
        times, widths = waveform(self.scpi, "FUNCtion")
        self.assertLess(abs(times[[0, -1]] - (-5e-3, 5e-3)).max(), 2e-6)
        self.assertLess(abs(widths - 3e-7).max(), 1e-8)

    def test_stopped(self):
        """Another operator is computed with the same record."""
        first, second, _, _ = self.show("ADD")
        self.scpi.send(":STOP;:FUNCtion:OPERation SUBTract")
        found = waveform(self.scpi, "FUNCtion")[1]
        self.assertTrue((waveform(self.scpi, "CHANnel1")[1] == first).all())
        self.assertLess(abs(found - (first - second)).max(), 2 * self.scpi.number(":FUNCtion:RANGe?") / 65536)

    def test_scale_of_a_stopped_record(self):
        """It fits what is there, and then the signal that the next run finds."""
        self.show("SQUare")
        for vpp, scale in ((1, 0.05), (3, 0.5)):
            self.scope.board(f"input ch1 sine freq=200e3 vpp={vpp}")
            before = self.scpi.ask(":FUNCtion:SCALe?")
            self.scpi.ask(":FUNCtion:AUToscale;:MEASure:VPP? FUNCtion")
            self.assertEqual(self.scpi.ask(":FUNCtion:SCALe?"), before)
            self.scpi.ask(":DIGitize;*OPC?")
            self.assertEqual(self.scpi.number(":FUNCtion:SCALe?"), scale)
        self.scpi.ask(":FUNCtion:SCALe 2;:DIGitize;*OPC?")
        self.assertEqual(self.scpi.number(":FUNCtion:SCALe?"), 2)

    def test_cursors_before_the_scale(self):
        """They stand at a quarter of the screen, or at the level that somebody gave them."""
        for operation in "FFT", "INTegrate":
            for levels, set_them in (None, ""), ([-20, -80], ";:MARKer:Y1Position -20;Y2Position -80"):
                with self.subTest(operation, levels=levels):
                    wait_until(lambda: self.scpi.number("*RST;:STOP;:WAVeform:POINts?") == 0, what="no record")
                    self.scpi.ask(f":FUNCtion:OPERation {operation};:FUNCtion:DISPlay ON;"
                                  f":MARKer:MODE MANual;:MARKer:X1Y1 FUNCtion{set_them};:DIGitize;*OPC?")
                    scale, offset = (self.scpi.number(f":FUNCtion:{name}?") for name in ("SCALe", "OFFSet"))
                    self.assertNotEqual(scale, 1)
                    for marker, expected in zip((1, 2), levels or [offset - 2 * scale, offset + 2 * scale]):
                        self.assertAlmostEqual(self.scpi.number(f":MARKer:Y{marker}Position?"), expected)

    def test_nested(self):
        """The spectrum of a product has the sum and the difference of the frequencies."""
        self.scpi.send(":FUNCtion:GOFT:OPERation MULTiply")
        self.show("FFT", "SOURce1 GOFT", "FFT:WINDow BHARris")
        _, _, frequencies, levels = self.show("FFT")
        for frequency in (200e3, 600e3):
            near = abs(frequencies - frequency) < 60e3
            self.assertGreater(levels[near].max(), -20)

    def test_signal_like_others(self):
        """A function is measured and read by cursors, and its spectrum in hertz."""
        self.show("SUBTract")
        found = waveform(self.scpi, "FUNCtion")[1]
        step = self.scpi.number(":FUNCtion:RANGe?") / 250
        self.assertLess(abs(self.scpi.number(":MEASure:VPP? FUNCtion") - numpy.ptp(found)), step)
        self.show("FFT")
        self.assertLess(abs(self.scpi.number(":MEASure:XMAX? FUNCtion") - 200e3), 2e5)
        self.scpi.send(":MARKer:MODE MANual;X1Y1source FUNCtion;:MARKer:X1Position 2E5")
        self.assertEqual(self.scpi.number(":MARKer:X1Position?"), 2e5)

    def test_kept(self):
        """What somebody sets stays, and the answer to :FUNCtion? brings all of it back."""
        for settings in ("OPERation MULTiply;SCALe 0.3;OFFSet -0.2", "OPERation FFT;FFT:VTYPe VRMS;:FUNCtion:SCALe 0.05",
                         "OPERation LOWPass;FREQuency:LOWPass 3E5;:FUNCtion:SCALe 0.3",
                         "OPERation LINear;LINear:GAIN 3;OFFSet -1;:FUNCtion:OFFSet -1.2",
                         "GOFT:OPERation MULTiply;:FUNCtion:OPERation FFT;SOURce1 GOFT;SPAN 2E6;CENTer 1.5E6"):
            with self.subTest(settings):
                self.scpi.send(f":FUNCtion:DISPlay ON;{settings}")
                self.scpi.ask(":DIGitize;*OPC?")
                self.assertEqual(self.scpi.errors(), [])
                answer = self.scpi.ask(":FUNCtion?")
                self.scpi.send("*RST;:TIMebase:SCALe 1E-6;:CHANnel1:SCALe 0.5;:CHANnel2:SCALe 0.3;OFFSet 0.11")
                self.scpi.send(answer)
                self.scpi.ask(":DIGitize;*OPC?")
                self.assertEqual(self.scpi.ask(":FUNCtion?"), answer)


if __name__ == "__main__":
    unittest.main()
