"""The road through the whole instrument: signal, settings, record, measurement, picture, file, keys."""
import signal
import unittest

import numpy

from scope import Instrument, InstrumentTest, picture, wait_until, waveform

# The grid on the screen: its left column, its columns, its middle row, rows of a division.
LEFT, COLUMNS, CENTRE, ROWS = 17, 640, 219.5, 50


class Road(InstrumentTest):
    def setUp(self):
        super().setUp()
        self.scope.board("input ch1 square freq=5000 vpp=2", "input ch2 open")

    def test_first_signal(self):
        self.assertAlmostEqual(self.scpi.number(":MEASure:FREQuency? CHANnel1"), 5000, delta=5)
        self.assertAlmostEqual(self.scpi.number(":MEASure:VPP? CHANnel1"), 2, delta=0.16)
        self.scpi.send(":TIMebase:SCALe 1E-5")  # half a period has no frequency
        self.assertGreater(self.scpi.number(":MEASure:FREQuency? CHANnel1"), 9e37)

    def test_measured_downloaded_and_drawn_agree(self):
        cases = [  # signal, volts and seconds a division, offset, frequency, peak to peak, mean
            ("sine freq=1250 vpp=3 offset=0.5", 0.5, 200e-6, 0.5, 1250, 3, 0.5),
            ("triangle freq=40000 vpp=0.2", 0.05, 10e-6, 0, 40000, 0.2, 0),
            ("square freq=2e6 vpp=8 duty=30", 2, 200e-9, 0, 2e6, 8, -1.6),
        ]
        for text, volts, seconds, offset, frequency, peak, mean in cases:
            with self.subTest(text):
                self.scope.board("input ch1 " + text)
                self.scpi.send(f":CHANnel1:SCALe {volts};OFFSet {offset};:TIMebase:SCALe {seconds}")
                self.scpi.send(f":TRIGger:LEVel {offset};:DIGitize CHANnel1")
                full = 8 * volts
                times, samples = waveform(self.scpi, "CHANnel1")
                self.assertAlmostEqual(numpy.ptp(samples), peak, delta=0.02 * full)
                self.assertAlmostEqual(self.scpi.number(":MEASure:FREQuency? CHANnel1"), frequency,
                                       delta=0.002 * frequency)
                self.assertAlmostEqual(self.scpi.number(":MEASure:VPP? CHANnel1"), numpy.ptp(samples),
                                       delta=0.01 * full)
                self.assertAlmostEqual(self.scpi.number(":MEASure:VAVerage? CYCLe,CHANnel1"), mean, delta=0.02 * full)
                self.assertLess(abs(times[0] + 5 * seconds), 0.02 * seconds)
                self.compare_drawn(times / seconds, (samples - offset) / volts)

    def compare_drawn(self, divisions, height):
        """The yellow trace lies where the record says, in every seventh column."""
        grid = picture(self.scpi)[22:417, LEFT:LEFT + COLUMNS].astype(int)
        yellow = (grid[..., 0] > 110) & (grid[..., 1] > 110) & (grid[..., 2] < 60)
        columns = [column for column in range(0, COLUMNS, 7) if yellow[:, column].any()]
        self.assertGreater(len(columns), 80)
        astray = 0
        for column in columns:
            rows = numpy.flatnonzero(yellow[:, column]) + 22
            wanted = CENTRE - height[numpy.abs(divisions - (column + 0.5) / 64 + 5) <= 1.2 / 64] * ROWS
            astray += rows.min() > wanted.max() + 4 or rows.max() < wanted.min() - 4
        self.assertLessEqual(astray, 1)

    def test_stopped_record_stays(self):
        self.scpi.send(":CHANnel1:SCALe 0.5;:SINGle")
        wait_until(lambda: int(self.scpi.ask(":OPERegister:CONDition?")) & 8 == 0, what="the single acquisition")
        self.scope.board("input ch1 dc offset=0")
        self.assertAlmostEqual(self.scpi.number(":MEASure:FREQuency? CHANnel1"), 5000, delta=5)
        self.scpi.send(":TIMebase:SCALe 5E-5")
        self.assertAlmostEqual(self.scpi.number(":MEASure:FREQuency? CHANnel1"), 5000, delta=5)
        self.assertAlmostEqual(self.scpi.number(":MEASure:VPP? CHANnel1"), 2, delta=0.1)

    def test_keys_and_knobs(self):
        self.scpi.ask(":CHANnel1:SCALe 0.5;*OPC?")
        self.scope.board("knob CH1VOLT +1")
        wait_until(lambda: self.scpi.number(":CHANnel1:SCALe?") == 0.2, what="the knob")
        self.scope.board("key press CH2MODE")
        wait_until(lambda: self.scpi.ask(":CHANnel2:DISPlay?") == "1", what="the key")

    def test_probe(self):
        self.scope.board("probe 1 plain10")
        self.scpi.send(":CHANnel1:SCALe 0.1")
        self.assertAlmostEqual(self.scpi.number(":MEASure:VPP? CHANnel1"), 0.2, delta=0.016)
        self.scpi.send(":CHANnel1:PROBe 10")
        self.assertAlmostEqual(self.scpi.number(":MEASure:VPP? CHANnel1"), 2, delta=0.16)
        self.scpi.send(":CHANnel1:PROBe 1")
        self.scope.board("probe 1 none")

    def test_two_programs_and_the_panel_at_once(self):
        second = self.scope.connect()
        self.addCleanup(second.close)
        for turn in range(50):
            self.scpi.send(f":CHANnel1:SCALe {(0.1, 0.5, 2)[turn % 3]};OFFSet {turn % 5 * 0.1}")
            second.send(f":TIMebase:SCALe {(1e-6, 1e-4, 5e-3)[turn % 3]};:TRIGger:LEVel {turn % 3 * 0.1}")
            self.scope.board("knob CH1POS +2" if turn % 2 else "knob TIMEPOS -1")
            self.assertEqual((second.ask("*OPC?"), self.scpi.ask("*OPC?")), ("1", "1"))
        self.scpi.errors(), second.errors()  # limited values are told


class Start(unittest.TestCase):
    def test_setup_survives(self):
        settings = {":CHANnel1:SCALe": "2.0E-01", ":TIMebase:SCALe": "2.0E-03",
                    ":SEARch:SERial:I2S:PATTern:DATA": '"5"', ":SYSTem:SPLash": "0"}  # the last one is in no setup
        first = Instrument()
        for header, value in settings.items():
            first.scpi.send(f"{header} {value}")
        first.scpi.ask("*OPC?")
        first.own_root = False
        first.stop(signal.SIGINT)
        again = Instrument(root=first.root)
        again.own_root = True
        self.assertEqual({header: again.scpi.ask(f"{header}?") for header in settings}, settings)
        again.stop()


if __name__ == "__main__":
    unittest.main(verbosity=2)
