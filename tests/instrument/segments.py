"""Segmented memory: one run catches many triggers, each with its record and its time."""
import contextlib
import time
import unittest

import numpy

from scope import InstrumentTest, wait_until, waveform


class Segments(InstrumentTest):
    def setUp(self):
        super().setUp()
        self.scope.board("clock speed=1", "input ch1 dc offset=-1", "input ch2 dc offset=0")
        self.scpi.ask(":CHANnel1:SCALe 0.5;:TIMebase:SCALe 1E-6;:TRIGger:SWEep NORMal;:ACQuire:MODE SEGMented;*OPC?")

    def fill(self, segments):
        self.scpi.ask(f":ACQuire:SEGMented:COUNt {segments};:SINGle;*OPC?")
        wait_until(lambda: not self.is_running(), what="the last segment")

    def count(self):
        return int(self.scpi.ask(":WAVeform:SEGMented:COUNt?"))

    def times(self, count):
        return numpy.array([float(self.scpi.ask(f":ACQuire:SEGMented:INDex {i + 1};:WAVeform:SEGMented:TTAG?"))
                            for i in range(count)])

    def test_no_trigger_is_missed_and_each_has_its_record(self):
        # Channel 2 rises by 4 V in 20 ms, again and again: its level tells when a record was made.
        self.scope.board("input ch1 drawn 0:-1 1e-5:-1 1.0001e-5:1 1.1e-5:1 1.1001e-5:-1 period=2e-5",
                         "input d0 drawn 0:0 1e-5:0 1.0001e-5:3 1.2e-5:3 1.2001e-5:0 period=2e-5",
                         "input ch2 drawn 0:-2 1.9999e-2:2 period=2e-2")
        self.scpi.ask(":CHANnel2:DISPlay ON;SCALe 1;:DIGital0:DISPlay ON;:MEASure:VAVerage CHANnel2;*OPC?")
        self.fill(1000)
        # All of them were measured by themselves.
        self.scpi.send(":MEASure:STATistics ON")
        wait_until(lambda: self.scpi.ask(":MEASure:RESults?").endswith(",1000"), what="the analysis")
        self.assertEqual(self.count(), 1000)
        times = self.times(1000)
        self.assertLess(numpy.abs(times - 2e-5 * numpy.arange(1000)).max(), 1e-9)

        levels = []
        for segment in (1, 500, 1000):
            self.scpi.send(f":ACQuire:SEGMented:INDex {segment}")
            shown = self.scpi.number(":MEASure:VAVerage? CHANnel2")
            when, volts = waveform(self.scpi, "CHANnel2")
            self.assertAlmostEqual(volts.mean(), shown, delta=0.01)
            levels.append(shown)
            for source, width in (("CHANnel1", 1e-6), ("DIGital0", 2e-6)):
                when, volts = waveform(self.scpi, source)
                high = when[volts > 0.5]
                self.assertAlmostEqual(high.min(), 0, delta=3e-8)
                self.assertAlmostEqual(high.max(), width, delta=3e-8)
        for level, later in ((levels[1], times[499]), (levels[2], times[999])):
            self.assertAlmostEqual((level - levels[0] - 0.02) % 4, (200 * later - 0.02) % 4, delta=0.02)

        self.fill(20)
        wait_until(lambda: self.scpi.ask(":MEASure:RESults?").endswith(",20"), what="the analysis of fewer")
        times = self.times(20)
        last = self.scpi.number(":MEASure:VAVerage? CHANnel2")
        self.scpi.ask(':SAVE:WAVeform:FORMat CSV;SEGMented ALL;:SAVE:WAVeform "all";*OPC?')
        rows = (self.scope.root / "usb" / "all.csv").read_text().splitlines()
        self.assertAlmostEqual(float(rows[-1].split(",")[0]), times[-1] + 5e-6, delta=1e-7)
        self.scpi.ask(':SAVE:WAVeform:FORMat ASCiixy;:SAVE:WAVeform "each";*OPC?')
        rows = (self.scope.root / "usb" / "each_Meas.csv").read_text().splitlines()
        self.assertEqual(len(rows), 21)
        self.assertAlmostEqual(float(rows[-1].split(",")[1]), last, delta=0.01)

    def test_each_is_saved_with_its_own_measurements(self):
        """Also those that nobody had asked for while they were acquired."""
        self.scpi.send(":TRIGger:SOURce EXTernal;:CHANnel1:SCALe 1;:ACQuire:SEGMented:COUNt 4;:SINGle")
        for segment in range(4):
            self.scope.board(f"input ch1 sine freq=1e6 vpp={segment + 1}")
            self.scpi.send(":TRIGger:FORCe")
            wait_until(lambda: self.count() > segment or not self.is_running(), what="the segment")
        wait_until(lambda: not self.is_running(), what="the last segment")
        self.scpi.send(":ACQuire:SEGMented:INDex 3;:MEASure:VPP CHANnel1;:FUNCtion:OPERation FFT;SOURce1 CHANnel1;DISPlay 1")
        self.scpi.ask(':SAVE:WAVeform:FORMat ASCiixy;SEGMented ALL;:SAVE:WAVeform "own";*OPC?')
        stick = self.scope.root / "usb"
        title, *rows = (stick / "own_Meas.csv").read_text().splitlines()
        self.assertEqual(title, "Segment, Pk-Pk (V),")
        measured = numpy.array([[float(value) for value in row.split(",")[:2]] for row in rows])
        numpy.testing.assert_allclose(measured, [[1, 1], [2, 2], [3, 3], [4, 4]], atol=0.2)

        # A spectrum has no time.
        frequencies = numpy.genfromtxt(stick / "own_F1.csv", delimiter=",", skip_header=3)[:, 0].reshape(4, -1)
        self.assertEqual(numpy.ptp(frequencies, axis=0).max(), 0)
        self.scpi.ask(':SAVE:WAVeform "own.csv";*OPC?')
        lines = (stick / "own.csv").read_text().splitlines()
        heads = [at for at, line in enumerate(lines) if line.startswith("x-axis")]
        self.assertEqual(len(heads), 8)
        self.assertEqual(len({lines[at + 2].split(",")[0] for at in heads[1::2]}), 1)
        self.scpi.ask(':SAVE:WAVeform "own.kiv";*OPC?')  # a head can't tell two tables apart
        self.assertEqual((stick / "own.kiv").read_bytes().count(b"TABLE_BEGIN"), 1)

    def test_saved_while_they_are_analyzed(self):
        self.scope.board("input ch1 pulse freq=50e3 width=1e-6 vpp=2", "input ch2 drawn 0:-2 1.9999e-2:2 period=2e-2")
        self.scpi.ask(":CHANnel2:DISPlay ON;SCALe 1;:MEASure:VAVerage CHANnel2;:MEASure:STATistics ON;*OPC?")
        self.scpi.ask(":SAVE:WAVeform:FORMat CSV;LENGth:MAX 0;:SAVE:WAVeform:LENGth 100;*OPC?")
        self.fill(300)
        self.scpi.ask(':SAVE:WAVeform:SEGMented ALL;:SAVE:WAVeform "early";*OPC?')
        lines = (self.scope.root / "usb" / "early.csv").read_text().splitlines()
        levels = numpy.array([float(line.split(",")[2]) for line in lines[3:]]).reshape(300, -1)[:, 0]
        rise = numpy.diff(levels) % 4  # by 4 mV, a tenth of a code
        self.assertLess(numpy.abs((rise + 2) % 4 - 2).max(), 0.2)
        wait_until(lambda: self.scpi.ask(":MEASure:RESults?").endswith(",300"), what="the rest of the analysis")

    def test_times_are_true_over_pauses_of_any_length(self):
        # The tags' counter comes round after 27.5 s; pauses near half of that are the hardest.
        events = numpy.array([1, 1.00002, 14.743895, 55.975581, 98.765432])
        period = 130
        points = " ".join(f"{t:.6f}:-1 {t + 1e-9:.9f}:1 {t + 1e-6:.6f}:1 {t + 2e-6:.6f}:-1" for t in events)
        self.scope.board("clock speed=100", f"input ch1 drawn 0:-1 {points} period={period}")
        self.fill(10)
        differences = [numpy.mod(numpy.roll(events, -i) - events[i], period) for i in range(len(events))]
        wanted = [numpy.append(first, first + period) for first in differences]  # any may have been the first
        times = self.times(10)
        self.assertLess(min(numpy.abs(times - each).max() for each in wanted), 1e-9)

    def test_waiting_and_stopping(self):
        self.scope.board("input ch1 drawn 0:-1 1e-3:-1 1.000001e-3:1 2e-3:1 2.000001e-3:-1 period=0.02")
        self.scpi.ask(":ACQuire:SEGMented:COUNt 1000;:RUN;*OPC?")
        wait_until(lambda: self.count() >= 10, what="ten segments")
        self.assertTrue(self.is_running())
        self.scope.board("key press RUN_STOP")
        wait_until(lambda: not self.is_running(), what="Run/Stop")
        count = self.count()
        self.assertGreaterEqual(count, 10)
        self.assertLess(numpy.abs(self.times(count) - 0.02 * numpy.arange(count)).max(), 1e-9)

        # Stopped before the first new one, the old ones are no answer.
        self.scope.board("input ch1 dc offset=-1")
        self.assertEqual(self.scpi.ask(":RUN;*OPC?;:WAVeform:SEGMented:COUNt?;:STOP;*OPC?"), "1;0;1")
        self.assertEqual(self.count(), 0)
        self.assertEqual(self.scpi.ask(":MEASure:VPP? CHANnel1"), "9.9E+37")

        # In circles the last ones are there, but for the one that was being written.
        self.scope.board("input ch1 drawn 0:-1 1e-3:-1 1.000001e-3:1 2e-3:1 2.000001e-3:-1 period=0.02")
        self.scpi.ask(":ACQuire:SEGMented:COUNt 10;MODE CIR;:RUN;*OPC?")
        time.sleep(0.5)
        self.scpi.ask(":STOP;*OPC?")
        self.assertEqual(self.count(), 9)
        self.assertLess(numpy.abs(self.times(9) - 0.02 * numpy.arange(9)).max(), 1e-9)
        self.scpi.send(":DIGitize")  # comes to an end all the same
        self.assertEqual(self.count(), 10)

        # Who waits gets the full memory, also of another program's run in circles, and that goes on.
        self.scope.board("input ch1 dc offset=-1")
        with contextlib.closing(self.scope.connect()) as other:
            other.send(":DIGitize;*OPC?")
            wait_until(self.is_running, what="the order")
            self.scpi.ask(":RUN;*OPC?")
            self.scope.board("input ch1 square freq=1000 vpp=2")
            self.assertEqual(other.stream.readline(), b"1\n")
        self.assertAlmostEqual(self.scpi.number(":MEASure:VMAX? CHANnel1"), 1, delta=0.1)
        self.assertTrue(self.is_running())
        self.scpi.ask(":STOP;*OPC?")

        # Without any segment it leaves nothing behind: the next record is one of its own.
        self.scope.board("input ch1 dc offset=-1")
        self.assertEqual(self.scpi.ask(":RUN;*OPC?;*RST;:DIGitize;*OPC?"), "1;1")

    def test_delay_reaches_all_of_a_record(self):
        self.scope.board("input ch1 sine freq=10e3 vpp=2")
        self.scpi.ask(":TRIGger:LEVel 0;:TIMebase:SCALe 5E-4;*OPC?")
        self.fill(4)
        self.scpi.send(":TIMebase:SCALe 1E-5;:TIMebase:POSition 2E-3")
        self.assertEqual(self.scpi.number(":TIMebase:POSition?"), 2e-3)
        self.assertAlmostEqual(self.scpi.number(":MEASure:VPP? CHANnel1"), 2, delta=0.1)
        self.scpi.send(":SEARch:STATe ON;MODE EDGE;EVENt 1")  # it stands at the time reference then
        self.assertLess(self.scpi.number(":TIMebase:POSition?"), -2.3e-3)
        self.assertAlmostEqual(self.scpi.number(":MEASure:VTIMe? %s,CHANnel1" % self.scpi.ask(":TIMebase:POSition?")),
                               0, delta=0.1)

    def test_complete_means_that_all_are_measured(self):
        self.scope.board("input ch1 pulse freq=1000 width=1e-4 vpp=2", "input ch2 triangle freq=20 vpp=4")
        self.scpi.ask(":CHANnel2:DISPlay ON;SCALe 1;:MEASure:VMAX CHANnel1;:ACQuire:SEGMented:COUNt 20;*OPC?")
        for run in [":DIGitize;*OPC?", ":SINGle;*OPC?", ":RUN;*OPC?"] * 5:
            self.assertEqual(self.scpi.ask(f"{run};:MEASure:RESults?").split(",")[-1], "20", run)
        # Which of them is shown stays so while nobody wants segments.
        self.scpi.send(":ACQuire:SEGMented:INDex 10")
        shown = self.scpi.ask(":MEASure:VAVerage? CHANnel2")
        for mode in "OFF", "ON":
            self.scpi.send(f":ACQuire:SEGMented:MODE {mode}")
            self.assertEqual(self.scpi.ask(":ACQuire:SEGMented:INDex?;:MEASure:VAVerage? CHANnel2"), f"10;{shown}")

    def test_after_averages(self):
        self.scope.board("input ch1 sine freq=5000 vpp=2")
        self.scpi.ask("*RST;:CHANnel1:SCALe 0.5;:ACQuire:TYPE AVERage;COUNt 4;:DIGitize;:ACQuire:MODE SEGMented;*OPC?")
        self.scope.board("input ch1 sine freq=5000 vpp=1")
        self.scpi.send(":RUN;*WAI")
        self.assertAlmostEqual(self.scpi.number(":MEASure:VPP? CHANnel1"), 1, delta=0.05)

    def test_analysis_can_be_ended(self):
        self.scope.board("input ch1 pulse freq=50e3 width=1e-6 vpp=2")
        self.scpi.ask(":MEASure:PWIDth CHANnel1;:MEASure:STATistics ON;:DISPlay:PERSistence INFinite;*OPC?")
        self.scpi.ask(":FUNCtion:OPERation FFT;SOURce1 CHANnel1;DISPlay ON;*OPC?")  # takes its time
        self.scpi.ask(":ACQuire:SEGMented:COUNt 1000;*OPC?")

        def counted():
            return int(self.scpi.ask(":MEASure:RESults?").split(",")[-1])

        for later in 0.02 * 1.7 ** numpy.arange(10):  # before the analysis the key ends the run, after it begins one
            self.scpi.send(":STOP;:SINGle")
            wait_until(lambda: not self.is_running(), what="the last segment")
            time.sleep(later)
            self.scope.board("key press RUN_STOP")
            if counted() < 1000:
                break
        self.assertLess(counted(), 1000)
        self.assertFalse(self.is_running())
        self.scpi.ask(":ACQuire:SEGMented:ANALyze;*OPC?")
        self.assertEqual(counted(), 1000)
        self.scope.board("input ch1 dc offset=-1", "key press RUN_STOP")  # the panel is free again
        wait_until(self.is_running, what="the next run")

    def test_what_is_not_possible_is_refused(self):
        for mode in (":TIMebase:MODE XY", ":TIMebase:MODE ROLL"):
            self.scpi.send(f"*RST;{mode};:ACQuire:MODE SEGMented")
            self.assertEqual(len(self.scpi.errors()), 1)
            self.assertEqual(self.scpi.ask(":ACQuire:MODE?"), "RTIM")
        self.scope.board("input ch1 pulse freq=50e3 width=1e-6 vpp=2")
        self.scpi.ask("*RST;:TIMebase:SCALe 1E-6;:ACQuire:MODE SEGMented;*OPC?")
        self.fill(5)
        self.scpi.send(":ACQuire:SEGMented:INDex 6")
        self.assertEqual(len(self.scpi.errors()), 1)
        self.assertEqual(self.scpi.ask(":ACQuire:SEGMented:INDex?"), "5")


if __name__ == "__main__":
    unittest.main(verbosity=2)
