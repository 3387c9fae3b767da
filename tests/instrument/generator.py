"""The wave generator: what was set, by commands or at the panel, is what a channel sees."""
import struct
import time
import unittest

import numpy

from scope import Instrument, InstrumentTest, wait_until, waveform

# Settings, and what a channel measures: peak to peak, average, frequency.
SIGNALS = [
    ("FUNCtion SINusoid;FREQuency 1000;VOLTage 2;VOLTage:OFFSet 0", 2, 0, 1000),
    ("FUNCtion SQUare;FREQuency 2500;VOLTage 1;VOLTage:OFFSet 0.5;:WGEN:FUNCtion:SQUare:DCYCle 30", 1, .3, 2500),
    ("FUNCtion RAMP;PERiod 2E-3;VOLTage:HIGH 2;LOW -1", 3, .5, 500),
    ("FUNCtion PULSe;FREQuency 1000;VOLTage 2;VOLTage:OFFSet 0;:WGEN:FUNCtion:PULSe:WIDTh 1E-4", 2, -.8, 1000),
    ("FUNCtion SINusoid;FREQuency 5E6;VOLTage 1;VOLTage:OFFSet 0.2", 1, .2, 5e6),
]
# Commands, the error that they answer, and what is set then.
LIMITS = [
    ("FUNCtion RAMP;FREQuency 3E5", -222, "FREQuency?", 2e5),
    ("FUNCtion GAUSsian;VOLTage 4.5", -222, "VOLTage?", 4),
    ("FUNCtion DC;VOLTage:HIGH 1", -220, "VOLTage:OFFSet?", 0),
    ("FUNCtion SQUare;MODulation:STATe 1", -221, "MODulation:STATe?", 0),
    ("OUTPut:LOAD FIFTy;:WGEN:VOLTage 3", -222, "VOLTage?", 2.5),
    ("VOLTage:HIGH 99", -222, "VOLTage:HIGH?", 4.75),
    ("VOLTage:LOW 0;HIGH 5", 0, "VOLTage?", 5),
    ("VOLTage:HIGH 5;LOW 0", -222, "VOLTage:HIGH?", 5),
    ("VOLTage:LOW 1;HIGH 4", -222, "VOLTage:LOW?", 1),
    ("VOLTage 500MV", 0, "VOLTage?", .5),
    ("FUNCtion PULSe;FREQuency 1E5;:WGEN:RST;:WGEN:FUNCtion PULSe", 0, "FUNCtion:PULSe:WIDTh?", 1e-4),
    ("FUNCtion PULSe;FREQuency 1E6;FUNCtion SIN;FREQuency 1E3;:WGEN:FUNCtion:PULSe:WIDTh 2E-4", 0,
     "FUNCtion:PULSe:WIDTh?", 2e-4),
]


def block(data):
    return b"#8%08d" % len(data) + data


class Generator(InstrumentTest):
    def setUp(self):
        super().setUp()
        self.scope.board("input ch1 open", "input ch2 wavegen")
        self.scpi.send(":WGEN:RST;:CHANnel1:DISPlay 0;:CHANnel2:DISPlay 1;SCALe 0.5;:TRIGger:EDGE:SOURce WGEN")
        self.scpi.ask("*OPC?")

    def tearDown(self):
        self.scpi.send(":WGEN:OUTPut 0")
        super().tearDown()

    def measure(self, what):
        return self.scpi.number(f":MEASure:{what}? CHANnel2")

    def load(self, command, data):
        self.scpi.socket.sendall(f":WGEN:ARBitrary:DATA{command} ".encode() + block(data) + b"\n")

    def error(self):
        return int(self.scpi.ask(":SYSTem:ERRor?").split(",")[0])

    def shape(self, points):
        """The waveform from its start on: a value in the middle of each point."""
        self.scpi.send(f":TIMebase:REFerence LEFT;SCALe {self.scpi.number(':WGEN:PERiod?') / 5}")
        times, volts = waveform(self.scpi, "CHANnel2")
        period = self.scpi.number(":WGEN:PERiod?")
        return numpy.interp((numpy.arange(points) + .5) * period / points, times, volts)

    def test_signals(self):
        self.scpi.send(":WGEN:OUTPut 1")
        for settings, size, average, frequency in SIGNALS:
            with self.subTest(settings):
                self.scpi.send(f":WGEN:{settings};:TIMebase:SCALe {.5 / frequency}")
                self.assertAlmostEqual(self.measure("VPP"), size, delta=.05 * size + .04)
                self.assertAlmostEqual(self.measure("VAVerage"),
                                       average, delta=.03)
                self.assertAlmostEqual(self.measure("FREQuency") / frequency, 1, delta=1e-2)

    def test_limits(self):
        for settings, error, query, value in LIMITS:
            with self.subTest(settings):
                self.scpi.send(f":WGEN:RST;:WGEN:{settings}")
                self.assertEqual(self.scpi.number(f":WGEN:{query}"), value)
                self.assertEqual(self.error(), error)

    def test_load(self):
        """The same voltage in other numbers."""
        self.scpi.send(":WGEN:OUTPut 1;VOLTage 2;:TIMebase:SCALe 5E-4;:WGEN:OUTPut:LOAD FIFTy")
        self.assertEqual(self.scpi.number(":WGEN:VOLTage?"), 1)
        self.assertAlmostEqual(self.measure("VPP"), 2, delta=.1)
        self.scpi.send(":CHANnel2:IMPedance FIFTy")
        self.assertAlmostEqual(self.measure("VPP"), 1, delta=.05)
        settings = self.scpi.ask(":WGEN?")
        self.scpi.send(f":WGEN:RST;{settings}")
        self.assertEqual(self.scpi.ask(":WGEN?"), settings)

    def test_key_and_overload(self):
        on = self.scpi.ask
        for state in ("1", "0", "1"):
            self.scope.board("key press WAVEGEN")
            wait_until(lambda: on(":WGEN:OUTPut?") == state, what="the output")
        self.scope.board("overload wavegen")
        wait_until(lambda: on(":WGEN:OUTPut?") == "0", .5, "the output to go off")
        self.scpi.send(":WGEN:OUTPut 1")
        self.assertEqual(on(":WGEN:OUTPut?"), "0")
        self.assertIn("-240", error := on(":SYSTem:ERRor?"))
        self.assertIn("overload", error)
        self.scope.board("overload wavegen off")
        self.scpi.send(":WGEN:OUTPut 1")
        self.assertEqual(on(":WGEN:OUTPut?"), "1")

    def test_offset_goes_back_to_0(self):
        """By a second press of its softkey."""
        self.scpi.ask(":WGEN:VOLTage:OFFSet 0.3;*OPC?")
        self.scope.board("key press WAVEGEN", "key press SOFTKEY4", "key press SOFTKEY4")
        wait_until(lambda: self.scpi.number(":WGEN:VOLTage:OFFSet?") == 0, what="0 V")

    def test_modulation(self):
        """One message changes carrier and modulation: its envelope goes from a quarter to three quarters."""
        self.scpi.send(":WGEN:OUTPut 1;FREQuency 1E5;VOLTage 2;MODulation:STATe 1;TYPE AM;AM:DEPTh 50;FREQuency 1000;"
                       ":TRIGger:EDGE:SOURce WMOD;:TIMebase:SCALe 1E-4")
        times, volts = waveform(self.scpi, "CHANnel2")
        slices = [numpy.ptp(part) for part in numpy.array_split(volts, 50)]
        self.assertAlmostEqual(max(slices), 1.5, delta=.1)
        self.assertAlmostEqual(min(slices), .5, delta=.1)

    def test_trigger(self):
        """The waveform starts at the trigger, shot after shot."""
        self.scpi.send(":WGEN:OUTPut 1;FUNCtion SQUare;FREQuency 1E5;VOLTage 2;:TIMebase:SCALe 2E-8")
        for _ in range(5):
            self.scpi.send(":DIGitize CHANnel2")
            times, volts = waveform(self.scpi, "CHANnel2")
            self.assertLess(abs(times[numpy.argmax(volts > 0)]), 30e-9)
            self.assertLess(volts[0], -.9)

    def test_own_shape(self):
        """From a program, and through a file."""
        scpi = self.scpi
        scpi.send(":WGEN:OUTPut 1;VOLTage 2;FREQuency 1000")
        wanted = [1, .5, 0, -.5, -1]
        scpi.send(":WGEN:ARBitrary:BYTeorder MSBFirst")
        self.load("", struct.pack(">5f", *wanted))
        self.assertEqual(scpi.ask(":WGEN:ARBitrary:BYTeorder?"), "MSBF")
        scpi.send(":WGEN:ARBitrary:BYTeorder LSBFirst")
        self.assertEqual(scpi.ask(":WGEN:ARBitrary:DATA:ATTRibute:POINts?;:WGEN:FUNCtion?"), "5;ARB")
        numpy.testing.assert_allclose(self.shape(5), wanted, atol=.05)

        for command, data, error in (("", struct.pack("<2f", 1, 1.5), -222), ("", struct.pack("<f", numpy.nan), -222),
                                     ("", bytes(9), -161), (":DAC", bytes(2 * 8193), -223)):
            self.load(command, data)
            self.assertEqual(self.error(), error)
        scpi.send(":WGEN:ARBitrary:STORe CHANnel1")
        self.assertEqual(self.error(), -221)
        scpi.send(':SAVE:PWD "\\usb\\";:SAVE:ARBitrary "own"')
        scpi.ask("*OPC?")
        self.load(":DAC", struct.pack("<3h", 511, -512, 0))
        numpy.testing.assert_allclose(self.shape(3), [1, -1, 0], atol=.05)
        scpi.send(':RECall:ARBitrary "\\usb\\own",3')
        self.assertEqual(self.error(), -250)
        self.assertEqual(scpi.ask(":WGEN:ARBitrary:DATA:ATTRibute:POINts?"), "3")
        scpi.send(':RECall:ARBitrary "\\usb\\own"')
        numpy.testing.assert_allclose(self.shape(5), wanted, atol=.05)
        wanted.reverse()
        for between, point in ((",", "."), ("; ", ","), ("\t", "."), ("  ", ".")):  # as spreadsheets write tables
            with self.subTest(between):
                table = "".join(f"{i * 1e-6}{between}{volts}\n".replace(".", point) for i, volts in enumerate(wanted))
                (self.scope.root / "usb" / "table.csv").write_text("Time" + between + "Volt\n" + table)
                scpi.send(':RECall:ARBitrary "\\usb\\table"')
                numpy.testing.assert_allclose(self.shape(5), wanted, atol=.05)
                self.assertAlmostEqual(scpi.number(":WGEN:FREQuency?"), 2e5, delta=1)
                scpi.send(":WGEN:FREQuency 1000")

    def test_shape_of_a_channel(self):
        self.scope.board("input ch1 sine freq=1000 vpp=2 offset=0.5")
        self.scpi.send(":CHANnel1:DISPlay 1;SCALe 0.5;:TRIGger:EDGE:SOURce CHANnel1;LEVel 0.5;:TIMebase:SCALe 1E-4;"
                       ":WGEN:FUNCtion ARB;OUTPut 1;ARBitrary:STORe CHANnel1")
        self.assertAlmostEqual(self.scpi.number(":WGEN:FREQuency?"), 1000, delta=1)
        self.scpi.send(":TRIGger:EDGE:SOURce WGEN;:TIMebase:SCALe 5E-4")
        self.assertAlmostEqual(self.measure("VPP"), 2, delta=.1)
        self.assertAlmostEqual(self.measure("VAVerage"), .5, delta=.03)


class Editor(unittest.TestCase):
    def test_points_survive(self):
        """Edited at the panel, and a power failure three seconds later."""
        scope = Instrument()
        scope.scpi.send(":WGEN:FUNCtion ARB;VOLTage 2")
        scope.scpi.ask("*OPC?")
        edit, existing, insert = "SOFTKEY5", "SOFTKEY2", "SOFTKEY4"
        for key in ("WAVEGEN", edit, existing, insert, insert):
            scope.board(f"key press {key}")
            time.sleep(.2)
        wait_until(lambda: scope.scpi.ask(":WGEN:ARBitrary:DATA:ATTRibute:POINts?") == "4", what="four points")
        scope.scpi.send(":WGEN:ARBitrary:DATA:POINt 2;VOLTage 0.3;POINt 3;VOLTage -0.2")
        scope.scpi.ask("*OPC?")
        time.sleep(3)
        scope.kill()
        scope = Instrument(root=scope.root)
        points = [scope.scpi.number(f":WGEN:ARBitrary:DATA:POINt {n};VOLTage?") for n in (1, 2, 3, 4)]
        self.assertEqual(points, [1, .3, -.2, -1])
        self.assertEqual(scope.scpi.ask(":WGEN:OUTPut?"), "0")
        scope.own_root = True
        scope.stop()


if __name__ == "__main__":
    unittest.main()
