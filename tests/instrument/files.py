"""Files as people save them, read by the tools that they use."""
import struct
import unittest

import numpy

from scope import Instrument, wait_until, waveform

DEFAULTS = ("*RST;:CHANnel1:SCALe 0.5;:CHANnel2:SCALe 0.1;:TIMebase:SCALe 5E-6;:DIGitize CHANnel1,CHANnel2;"
            ":SAVE:WAVeform:LENGth:MAX 1")
SIGNALS = {"CHANnel1": "ch1 sine freq=5e4 vpp=2 offset=0.25", "CHANnel2": "ch2 triangle freq=2e5 vpp=0.5"}


def read_binary(data):
    """Label, times and values of each waveform."""
    cookie, size, count = struct.unpack_from("<4sii", data)
    assert (cookie, size) == (b"VQ10", len(data)), (cookie, size, len(data))
    at, waveforms = 12, []
    for _ in range(count):
        head_size, _, buffers, points, _, _, _, increment, origin = struct.unpack_from("<5if3d", data, at)
        label = data[at + 112:at + 127].decode().rstrip()
        at += head_size
        for _ in range(buffers):
            head_size, _, width, size = struct.unpack_from("<ihhi", data, at)
            kind = {4: "<f4", 1: "u1"}[width]
            values = numpy.frombuffer(data, kind, points, at + head_size)
            waveforms.append((label, origin + numpy.arange(points) * increment, values))
            at += head_size + size
    assert at == len(data)
    return waveforms


class Files(unittest.TestCase):
    @classmethod
    def setUpClass(cls):
        cls.scope = Instrument()
        cls.stick = cls.scope.root / "usb"
        cls.scope.board(*("input " + signal for signal in SIGNALS.values()))
        scpi = cls.scpi = cls.scope.scpi
        scpi.send(DEFAULTS)

    @classmethod
    def tearDownClass(cls):
        cls.scope.stop()

    def tearDown(self):
        self.assertEqual(self.scpi.errors(), [])

    def save(self, what, name):
        self.assertEqual(self.scpi.ask(f':SAVE:{what} "{name}";*OPC?'), "1")
        return self.stick / name

    def samples(self, source):
        self.scpi.send(":WAVeform:POINts:MODE RAW;:WAVeform:POINts MAXimum")
        return waveform(self.scpi, source)

    def test_table(self):
        path = self.save("WAVeform", "table.csv")
        with open(path) as file:
            self.assertEqual([next(file), next(file)], ["x-axis,1,2\n", "second,Volt,Volt\n"])
        times, *columns = numpy.genfromtxt(path, delimiter=",", skip_header=2, unpack=True)
        self.assertAlmostEqual(times[0], -2.5e-5)
        self.assertAlmostEqual(times[-1], 2.5e-5, delta=2.01e-9)
        for source, column in zip(SIGNALS, columns):
            all_times, samples = self.samples(source)
            measured = numpy.interp(times, all_times, samples)
            inside = numpy.isfinite(column)
            self.assertGreater(inside.mean(), 0.99)
            self.assertLess(numpy.abs(column - measured)[inside].max(), 0.15 * numpy.ptp(samples))
            self.assertLess(numpy.abs(column - measured)[inside].mean(), 0.02 * numpy.ptp(samples))

    def test_rows_have_their_values(self):
        """Wherever the trigger stands: between two pixels, or beside the screen."""
        self.scope.board("input d1 square freq=1e5 vpp=3 offset=1.5")
        self.scpi.send(":POD1:DISPlay ON")
        for scale, position in (5e-6, 1.23e-7), (5e-6, 1.65e-5), (2e-9, 3.21e-7), (1e-7, 0):
            with self.subTest(scale=scale, position=position):
                self.scpi.send(f":TIMebase:SCALe {scale};POSition {position};:DIGitize;:SAVE:WAVeform:FORMat CSV")
                length = self.scpi.number(":SAVE:WAVeform:LENGth?")
                table = numpy.loadtxt(self.save("WAVeform", "rows.csv"), delimiter=",", skiprows=2)
                self.assertEqual(table.shape, (length, 4))
                self.assertAlmostEqual((table[0, 0] - position) / scale, -5, delta=0.01)
                self.scpi.send(":SAVE:WAVeform:FORMat ASCiixy")
                length = self.scpi.number(":SAVE:WAVeform:LENGth?")
                self.save("WAVeform", "deep")
                self.assertEqual(len((self.stick / "deep_1.csv").read_text().splitlines()), length + 2)
        self.scpi.send(":POD1:DISPlay OFF;:TIMebase:POSition 0;SCALe 5E-6;:DIGitize CHANnel1,CHANnel2")

    def test_spectrum(self):
        """Tables have it behind the signals; a binary file only has what goes over time."""
        self.scpi.send(":FUNCtion:OPERation FFT;SOURce1 CHANnel1;DISPlay ON")
        self.addCleanup(self.scpi.send, ":FUNCtion:DISPlay OFF")
        lines = self.save("WAVeform", "spectrum.csv").read_text().splitlines()
        self.assertEqual([line for line in lines if line[0].isalpha()],
                         ["x-axis,1,2", "second,Volt,Volt", "x-axis,F1", "Hertz,dBV"])
        binary = read_binary(self.save("WAVeform", "spectrum.bin").read_bytes())
        self.assertEqual([label for label, _, _ in binary], ["1", "2"])

    def test_values_come_from_the_record_that_has_them(self):
        self.scpi.send(":TIMebase:MODE WINDow;:TIMebase:WINDow:RANGe 5E-6;:MEASure:WINDow ZOOM")
        self.scpi.send(":MARKer:MODE WAVeform;:MARKer:X1Y1source CHANnel1;:MARKer:X1Position 1.5E-5")
        self.scpi.send(":DIGitize CHANnel1,CHANnel2")
        self.assertLess(abs(self.scpi.number(":MARKer:Y1Position?")), 10)
        with open(self.save("WAVeform", "zoomed.csv")) as file:
            self.assertEqual([line for line in file if ",," in line or line.endswith(",\n")], [])
        self.scpi.send(":MARKer:MODE OFF;:MEASure:WINDow AUTO;:TIMebase:MODE MAIN")

    def test_samples(self):
        self.scpi.send(":SAVE:WAVeform:FORMat ASCiixy")
        self.save("WAVeform", "xy")
        binary = read_binary(self.save("WAVeform", "all.bin").read_bytes())
        self.assertEqual([label for label, _, _ in binary], ["1", "2"])
        for (label, times, values), source in zip(binary, SIGNALS):
            all_times, samples = self.samples(source)
            numpy.testing.assert_allclose(times, all_times, atol=1e-12)
            numpy.testing.assert_allclose(values, samples, atol=1e-6)
            rows = numpy.genfromtxt(self.stick / f"xy_{label}.csv", delimiter=",", skip_header=2)
            numpy.testing.assert_allclose(rows[:, 0], times, atol=1e-12)
            numpy.testing.assert_allclose(rows[:, 1], samples, atol=1e-5)

    def test_words_and_logic(self):
        """Each table as its head describes it."""
        self.scope.board("input d1 square freq=1e5 vpp=3 offset=1.5")
        for pods in False, True:
            self.scpi.send(f":POD1:DISPlay {int(pods)};:DIGitize")
            head, _, data = self.save("WAVeform", f"logic{pods}.kiv").read_bytes().partition(b"HEADER_END\n")
            tables, at = head.decode().split("TABLE_BEGIN ")[1:], 0
            self.assertEqual([table.split('"')[1] for table in tables],
                             ["Scope Analog Ch1", "Scope Analog Ch2"] + pods * ["Scope Digital Data"])
            for table, source in zip(tables, [*SIGNALS, "POD1"]):
                told = dict(line.split("=", 1) for line in table.splitlines() if "=" in line and " " not in line)
                rows, trigger = int(told["NUM_ROWS"]), int(told["TRIGGER_ROW"])
                times, expected = self.samples(source)
                self.assertEqual(rows, len(expected))
                self.assertLess(abs(times[trigger]), 1.01 * (times[1] - times[0]))
                if source == "POD1":
                    self.assertIn('COLUMN "D0-D7" VALUE NBYTES=1', table)
                    numpy.testing.assert_array_equal(numpy.frombuffer(data, "u1", rows, at), expected)
                    at += rows
                    continue
                step, origin, reference = (float(told[key]) for key in ("Y_INC", "Y_ORG", "Y_REF"))
                values = (numpy.frombuffer(data, "<i2", rows, at) - reference) * step + origin
                numpy.testing.assert_allclose(values, expected, atol=256 * step)
                at += 2 * rows
            self.assertEqual(at, len(data))
        self.scpi.send(":POD1:DISPlay 0;:DIGitize CHANnel1,CHANnel2")

    def test_setup(self):
        self.save("SETup", "mine.scp")
        self.scpi.send(":CHANnel2:SCALe 5")
        self.assertEqual(self.scpi.number(':RECall:SETup "mine";:CHANnel2:SCALe?'), 0.1)

    def test_picture_is_of_its_moment(self):
        self.scpi.send(":HARDcopy:INKSaver OFF;:SAVE:IMAGe:INKSaver OFF;:SAVE:IMAGe:FORMat BMP8bit")
        self.scpi.ask("*OPC?")
        shown = self.scpi.block(":DISPlay:DATA? BMP8bit")
        for name in "first.bmp", "next.bmp":  # without the message that the first one is saved
            self.assertEqual(self.save("IMAGe", name).read_bytes(), shown)

    def test_settings_beside_a_picture(self):
        triggers = {"EDGE": "Mode Edge, Source 1, Slope Rising, Level 0.0V",
                    "GLITch": "Mode Pulse Width, Source 1, Polarity Positive, Qualifier t < 30ns, Level 0.0V",
                    "PATTern": "Mode Pattern, Qualifier Entered\nPattern 1 X1XX 4 D15 XXXX XXXX XXXX XXX0 D0"}
        self.scpi.send(":TRIGger:PATTern:FORMat ASCii;:TRIGger:PATTern 'X1XXXXXXXXXXXXXXXXX0';:SAVE:IMAGe:FACTors ON")
        for mode, told in triggers.items():
            with self.subTest(mode):
                self.scpi.send(f":TRIGger:MODE {mode}")
                self.save("IMAGe", "told.png")
                sections = (self.stick / "told_setup.txt").read_text().split("\n\n")
                self.assertEqual([section.split("\n")[0] for section in sections],
                                 ["ANALOG", "TRIGGER", "HORIZONTAL", "ACQUISITION", ""])
                self.assertIn("Ch 2 Scale 100mV/, Pos 0.0V, Coup DC, BW Limit Off, Inv Off, Imp 1M Ohm\n"
                              "     Probe 1.00:1, Skew 0.0s", sections[0])
                self.assertEqual(sections[1].split("\n", 2)[2], told)
        self.scpi.send(":TRIGger:MODE EDGE;:SAVE:IMAGe:FACTors OFF")

    def test_told_is_what_is_used(self):
        self.scpi.send(":FUNCtion:SOURce1 CHANnel1;SOURce2 CHANnel2;OPERation MULTiply;DISPlay ON;SCALe 0.5;:SEARch:STATe ON")
        self.addCleanup(self.scpi.send, ":FUNCtion:DISPlay OFF;:SEARch:STATe OFF;:SAVE:IMAGe:FACTors OFF")
        self.scpi.send(":SAVE:IMAGe:FORMat PNG;:SAVE:IMAGe:FACTors ON")
        self.save("IMAGe", "used.png")
        told = dict(section.split("\n", 1) for section in (self.stick / "used_setup.txt").read_text().split("\n\n")[:-1])
        self.assertEqual(told["MATH"], "Ch1*Ch2, Scale 500mV^2/, Offset 0.0V^2")
        self.assertEqual(told["SEARCH"], "Mode Edge")

    def test_written_on_a_stick_that_is_pulled_out(self):
        away = self.scope.root / "away"
        self.scpi.send(':SAVE:PWD "\\usb\\";:TIMebase:SCALe 1E-4;:DIGitize;:SAVE:WAVeform:FORMat ASCiixy')
        self.scpi.send(':SAVE:WAVeform "pulled";*OPC?')
        wait_until(lambda: any(self.stick.glob(".new-*")), what="the first bytes")
        self.stick.rename(away)
        self.scpi.stream.readline()
        self.assertEqual(len(self.scpi.errors()), 1)
        wait_until(lambda: "usb" not in self.scpi.ask(":SAVE:PWD?"), what="the instrument to miss it")
        self.assertTrue(any(away.glob(".new-*")))
        away.rename(self.stick)
        wait_until(lambda: not any(self.stick.glob(".new-*")), what="the stick to be clean")

    # The last ones by name: they leave the others' record behind.

    def test_the_last_order_has_no_record(self):
        """What programs save is what they would be answered. A person saves the trace that is there."""
        self.scpi.send(":SBUS1:MODE UART;DISPlay ON;:LISTer:DISPlay SBUS1;:TRIGger:SWEep NORMal;LEVel 3;:SINGle;:STOP")
        self.assertEqual(self.scpi.errors(), [])
        before = sorted(self.stick.iterdir())
        for save in ('WAVeform "x.csv"', 'WAVeform "x.bin"', 'WAVeform "x.kiv"', 'MULTi "x"', 'WMEMory "x"', 'WMEMory 1',
                     'LISTer "x"'):
            self.scpi.send(f":SAVE:{save}")
            self.assertEqual([error.split(",")[0] for error in self.scpi.errors()], ["+109"], save)
        self.assertEqual(sorted(self.stick.iterdir()), before)

        # Who waits for it keeps nobody else from saving.
        other = self.scope.connect()
        self.addCleanup(other.close)
        self.scpi.send(':RUN;:SAVE:WAVeform "late.csv";*OPC?')
        self.assertEqual(other.ask(':SAVE:IMAGe "meanwhile.png";*OPC?'), "1")
        self.assertFalse((self.stick / "late.csv").exists())
        other.send(":TRIGger:FORCe")
        self.assertEqual(self.scpi.stream.readline(), b"1\n")
        self.assertTrue((self.stick / "late.csv").exists())
        # While no other one follows, that record will do.
        again = self.save("WAVeform", "again.csv")
        self.assertEqual(again.read_text(), (self.stick / "late.csv").read_text())
        self.scpi.send(DEFAULTS)

    def test_while_running(self):
        # Of the record before it there were fewer points.
        self.scpi.send(":SAVE:WAVeform:LENGth:MAX 0;:SAVE:WAVeform:LENGth 2000;:TIMebase:SCALe 2E-9;:DIGitize")
        self.scpi.send(":RUN;:TIMebase:SCALe 1E-4")
        table = numpy.genfromtxt(self.save("WAVeform", "running.csv"), delimiter=",", skip_header=2)
        self.assertEqual(len(table), 2000)
        self.scpi.send(":SAVE:WAVeform:LENGth:MAX 1")
        self.assertAlmostEqual(table[0, 0], -5e-4)
        self.assertAlmostEqual(numpy.ptp(table[:, 1]), 2, delta=0.1)
        self.scpi.send(":CHANnel1:DISPlay OFF;:CHANnel2:DISPlay OFF;:POD1:DISPlay ON")
        table = numpy.genfromtxt(self.save("WAVeform", "digital.csv"), delimiter=",", skip_header=2)
        self.assertGreater(len(table), 10_000)
        self.scpi.send(":POD1:DISPlay OFF;:CHANnel1:DISPlay ON;:CHANnel2:DISPlay ON")

    def test_xy_table(self):
        self.scpi.send(":TIMebase:MODE XY")
        table = numpy.genfromtxt(self.save("WAVeform", "xy_table.csv"), delimiter=",", skip_header=2)
        self.assertTrue(numpy.isfinite(table).all())
        self.assertAlmostEqual(numpy.ptp(table[:, 1]), 2, delta=0.1)


if __name__ == "__main__":
    unittest.main(verbosity=2)
