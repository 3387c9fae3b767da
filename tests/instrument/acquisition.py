"""Records and run control, as somebody at a bench would check them."""
import socket
import struct
import time
import unittest

import numpy

from scope import SLOWNESS, Instrument, InstrumentTest, patiently, picture, wait_until, waveform

LONGER = 5 if SLOWNESS > 1 else 1  # for records that are to be met in their midst


class Acquisition(InstrumentTest):
    def setUp(self):
        super().setUp()
        self.scope.board("clock speed=1", "input ch1 square freq=5000 vpp=2")
        self.scpi.ask(":CHANnel1:SCALe 0.5;:TRIGger:SWEep NORMal;*OPC?")

    def test_trigger_lies_at_time_zero(self):
        memory = 4e6
        # The signal's edges come each five divisions: some are always on the screen.
        for scale in (500e-12, 2e-9, 20e-9, 1e-6, 50e-6, 1e-3, 0.1, 5, 50):
            self.scope.board(f"clock speed={min(1000, max(1, scale * 200))}",
                             f"input ch1 square freq={0.2 / scale} vpp=2")
            for reference, left in (("LEFT", -1), ("CENTer", -5), ("RIGHt", -9)):
                for delay in (0, 3, -3):
                    with self.subTest(scale=scale, reference=reference, delay=delay):
                        self.scpi.send(f":TIMebase:SCALe {scale};REFerence {reference};POSition {delay * scale}")
                        self.scpi.send(":DIGitize CHANnel1")
                        times, volts = waveform(self.scpi, "CHANnel1")
                        step = times[1] - times[0]
                        self.assertAlmostEqual(times[0] / scale, left + delay, delta=0.02)
                        self.assertAlmostEqual((times[-1] + step - times[0]) / scale, 10, delta=0.02)
                        rate = self.scpi.number(":ACQuire:SRATe?")
                        self.assertLessEqual(rate, 5e9)
                        self.assertLessEqual(rate * 10 * scale, memory)
                        rises = numpy.flatnonzero((volts[:-1] < 0) & (volts[1:] >= 0))
                        edges = times[rises] + step * volts[rises] / (volts[rises] - volts[rises + 1])
                        self.assertGreater(len(edges), 0)
                        astray = numpy.abs(edges - numpy.round(edges / (5 * scale)) * 5 * scale)
                        source = 2e-5 * numpy.abs(edges).max()  # the board's signals hit slow frequencies to 20 ppm
                        self.assertLessEqual(astray.max(), max(step, 1 / rate) * 1.01 + source)

    def test_each_kind_of_record_has_the_signal_in_its_place(self):
        self.scope.board("input ch1 sine freq=3700 vpp=3")
        turn = 2 * numpy.pi * 3700
        early = []
        for kind in ("NORMal", "HIREsolution", "AVERage;COUNt 4"):
            self.scpi.send(f":TIMebase:SCALe 1E-4;:ACQuire:TYPE {kind};:DIGitize CHANnel1")
            for points in ("MAXimum", 100):
                self.scpi.send(f":WAVeform:POINts {points}")
                times, volts = waveform(self.scpi, "CHANnel1")
                waves = numpy.stack([numpy.sin(turn * times), numpy.cos(turn * times)], 1)
                fit = numpy.linalg.lstsq(waves, volts, None)[0]
                early.append(numpy.arctan2(fit[1], fit[0]) / turn)
        # Half a point would be 50 ns and 5 us. With the noise of single samples, a sine is told to 2.4 ns and 0.1 us.
        self.assertLess(numpy.ptp(early[::2]), 15e-9)
        self.assertLess(numpy.ptp(early), 0.5e-6)

    def test_antialiasing(self):
        def unrest(volts):
            """How much a slow wave moves the means of a hundredth of the screen."""
            return numpy.std([part.mean() for part in numpy.array_split(volts, 100)])

        # Of a full record one sample in 800 is kept, and a window's points are made of some of these.
        for frequency in (25_000_003, 100_003):
            self.scope.board(f"input ch1 sine freq={frequency} vpp=2")
            for on in ("OFF", "ON"):
                with self.subTest(frequency=frequency, on=on):
                    self.scpi.ask(f"*RST;:TIMebase:SCALe 5E-2;:ACQuire:DAALias {on};*OPC?")
                    self.scpi.send(":SINGle")
                    wait_until(lambda: not self.is_running(), what="the single acquisition")
                    self.assertEqual(self.scpi.ask(":ACQuire:AALias?"), "1" if on == "ON" else "0")
                    _, volts = waveform(self.scpi, "CHANnel1")
                    self.assertLess(unrest(volts), 0.1) if on == "ON" else self.assertGreater(unrest(volts), 0.5)
                    numpy.testing.assert_array_equal(waveform(self.scpi, "CHANnel1")[1], volts)
                    rms = self.scpi.number(":MEASure:VRMS? DISPlay,AC,CHANnel1")
                    self.assertAlmostEqual(rms, numpy.std(volts), delta=0.01)
        # What needs even samples gets them.
        for command in (":DIGitize", ":RUN;:FUNCtion:OPERation FFT;:FUNCtion:DISPlay ON"):
            self.assertEqual(self.scpi.ask(f"*RST;:ACQuire:AALias?;{command};:ACQuire:AALias?"), "1;0")

    def test_stop_keeps_what_a_slow_record_has_so_far(self):
        self.scope.board("input ch1 sine freq=10 vpp=2")
        for mode in ("NORMal", "PEAK", "HIREsolution"):
            with self.subTest(mode):
                self.scpi.ask(f":TIMebase:SCALe {0.1 * LONGER};:ACQuire:TYPE {mode};:RUN;*OPC?")
                time.sleep(0.8 * LONGER)  # of half a second before the trigger, and as much after it
                self.scpi.send(":STOP;:WAVeform:FORMat BYTE;:WAVeform:POINts:MODE RAW;:WAVeform:POINts 10000")
                codes = numpy.frombuffer(self.scpi.block(":WAVeform:DATA?"), "u1")
                missing = numpy.flatnonzero(codes == 0)
                self.assertGreater(missing.min(), 0.5 * len(codes))
                self.assertEqual(missing.max() - missing.min() + 1, len(missing))
                self.assertEqual(missing.max() + 1, len(codes))
                self.assertAlmostEqual(self.scpi.number(":MEASure:VPP?"), 2, delta=0.1)

    def test_stop_changes_neither_rate_nor_points_of_digital_channels_alone(self):
        self.scpi.ask(":DIGital0:DISPlay ON;:CHANnel1:DISPlay OFF;:TRIGger:SWEep AUTO;*OPC?")
        time.sleep(0.3)
        running = self.scpi.ask(":ACQuire:POINts?;SRATe?")
        self.assertEqual(self.scpi.ask(":STOP;:ACQuire:POINts?;SRATe?"), running)

    def test_stopped_record_through_other_scales(self):
        self.scope.board("input ch1 sine freq=5000 vpp=2 offset=0.2")
        self.scpi.send(":SINGle")
        wait_until(lambda: not self.is_running(), what="the single acquisition")
        self.scope.board("input ch1 dc offset=0")
        for view in (":TIMebase:SCALe 5E-5", ":TIMebase:SCALe 5E-4", ":TIMebase:SCALe 1E-4;POSition 2E-4",
                     ":CHANnel1:SCALe 2;OFFSet 1", ":CHANnel1:SCALe 0.1;OFFSet 0", ":TIMebase:SCALe 2E-5;POSition 0"):
            with self.subTest(view):
                self.scpi.ask(view + ";*OPC?")
                times, volts = waveform(self.scpi, "CHANnel1")
                wanted = 0.2 + numpy.sin(2 * numpy.pi * 5000 * times - numpy.arcsin(0.2))
                self.assertGreater(len(times), 100)
                self.assertLess(numpy.abs(volts - wanted).max(), 0.06)
                self.assertFalse(self.is_running())
        # All of it is still there where a thousandth of the screen shows it.
        self.scpi.send(":CHANnel1:SCALe 0.5;:TIMebase:SCALe 0.2")
        self.assertAlmostEqual(self.scpi.number(":MEASure:FREQuency?"), 5000, delta=25)
        self.assertAlmostEqual(self.scpi.number(":MEASure:VMAX?"), 1.2, delta=0.05)

    def test_measured_as_soon_as_it_is_there(self):
        """The single acquisition may be over before the panel has heard of it."""
        for turn in range(50):
            self.scpi.send(":SINGle")
            self.assertAlmostEqual(self.scpi.number(":MEASure:VPP? CHANnel1"), 2, delta=0.1)
            self.scpi.send(":SINGle;:DIGitize CHANnel1")
            self.assertAlmostEqual(self.scpi.number(":MEASure:VPP? CHANnel1"), 2, delta=0.1)

    def test_the_defaults_run_whatever_has_just_ended(self):
        for turn in range(40):
            self.scpi.ask(":ACQuire:MODE SEGMented;:RUN;*OPC?")  # ends when the memory is full
            time.sleep(0.0005 * turn)  # until the panel hears of it, too
            self.scpi.ask(":SYSTem:PRESet;*OPC?")
            time.sleep(0.05)
            self.assertTrue(self.is_running())

    def test_stopped_averages_tell_how_many_there_were(self):
        self.scpi.ask(":TIMebase:SCALe 1E-2;:ACQuire:TYPE AVERage;COUNt 64;:RUN;*OPC?")  # each takes 0.1 s
        time.sleep(0.4)
        self.assertIn(int(self.scpi.ask(":STOP;:WAVeform:COUNt?")), range(1, 30))
        self.scpi.ask(":TIMebase:SCALe 2E-4;:ACQuire:COUNt 60000;*OPC?")
        for _ in range(20):  # wherever in an acquisition that comes
            self.scpi.ask(":RUN;*OPC?")
            time.sleep(patiently(0.1))
            self.assertGreater(int(self.scpi.ask(":STOP;:WAVeform:COUNt?")), 3)

    def test_what_changes_nothing_of_an_acquisition_lets_it_go_on(self):
        scale = f":TIMebase:SCALe {0.2 * LONGER}"
        self.scpi.ask(scale + ";*OPC?")  # a record takes 2 s
        for message in (scale + ";POSition 0", ":MEASure:VPP CHANnel1;:MEASure:STATistics:RESet"):
            with self.subTest(message):
                self.scpi.send(":SINGle")
                time.sleep(1.2 * LONGER)
                start = time.monotonic()
                self.scpi.ask(message + ";*OPC?")
                wait_until(lambda: not self.is_running(), what="the record")
                self.assertLess(time.monotonic() - start, 1.9 * LONGER)
        self.scpi.ask(":TIMebase:SCALe 5E-3;:ACQuire:TYPE AVERage;COUNt 512;:RUN;*OPC?")  # each takes 50 ms
        time.sleep(patiently(1))
        self.scpi.ask(":MEASure:FREQuency CHANnel1;*OPC?")
        few = int(self.scpi.ask(":STOP;:WAVeform:COUNt?"))
        self.assertGreater(few, 5)

    def test_stopped_averages_to_their_end(self):
        self.scope.board("input ch1 sine freq=5000 vpp=2")
        self.scpi.send(":TIMebase:SCALe 1E-6;REFerence RIGHt;:ACQuire:TYPE AVERage;COUNt 4;:DIGitize")
        self.scpi.send(":TIMebase:MODE WINDow")
        self.assertAlmostEqual(self.scpi.number(":MEASure:VPP? CHANnel1"), 0.16, delta=0.04)

    def test_waiting_for_a_trigger(self):
        other = self.scope.connect()
        self.addCleanup(other.close)
        self.scpi.send(":TRIGger:LEVel 1.9")
        for turn in range(2):  # the second begins anew
            self.scpi.ask(":SINGle;*OPC?")
            wait_until(lambda: self.scpi.ask(":AER?") == "+1", what="the arming")
        self.assertTrue(self.is_running())
        other.ask(":STOP;*OPC?")
        self.assertFalse(self.is_running())
        self.scpi.ask(":SINGle;:TRIGger:LEVel 0;*OPC?")
        wait_until(lambda: not self.is_running(), what="the trigger")

        self.scpi.ask(":TRIGger:LEVel 1.9;*OPC?")
        other.send(":DIGitize CHANnel1")
        wait_until(self.is_running, what="the acquisition")
        time.sleep(0.3)
        self.scope.board("key press RUN_STOP")
        self.assertEqual(other.ask("*OPC?"), "1")
        wait_until(lambda: not self.is_running(), what="Run/Stop")
        other.send(":DIGitize CHANnel1")
        wait_until(self.is_running, what="the second acquisition")
        other.socket.setsockopt(socket.SOL_SOCKET, socket.SO_LINGER, struct.pack("ii", 1, 0))
        other.close()  # for good: who only says no more could still listen
        wait_until(lambda: not self.is_running(), what="the end of a command whose program has left")

    def test_a_new_order_ends_the_old_numbers(self):
        numbers = ":MEASure:VPP? CHANnel1;:MEASure:RESults?"
        others = (":SEARch:COUNt?", ":WAVeform:PREamble?", ":WAVeform:POINts 10;DATA?")
        waiting = self.scope.connect()
        self.addCleanup(waiting.close)
        for order, ending in ((":SINGle", ":STOP"), (":RUN", ":STOP"), (":DIGitize CHANnel1", ":STOP"),
                              (":RUN;:CHANnel1:COUPling AC", ":STOP"), (":SINGle", ":TRIGger:FORCe")):
            with self.subTest(order, ending=ending):
                self.scope.board("input ch1 square freq=5000 vpp=2")
                self.scpi.send("*RST;:CHANnel1:SCALe 0.5;:TRIGger:SWEep NORMal")
                self.scpi.send(":MEASure:STATistics CURRent;:MEASure:VPP CHANnel1;:SEARch:STATe ON;MODE EDGE")
                self.scpi.ask(":DIGitize;*OPC?")
                before = [float(value) for value in self.scpi.ask(numbers).split(";")]
                self.assertAlmostEqual(before[0], 2, delta=0.1)
                self.assertEqual(before[0], before[1])
                self.assertEqual(self.scpi.number(":SEARch:COUNt?"), 5)

                self.scope.board("input ch1 dc offset=0.2")
                waiting.send(order)
                wait_until(self.is_running, what="the run")
                time.sleep(0.1)
                self.scpi.ask(f"{ending};*OPC?")
                wait_until(lambda: not self.is_running(), what="the end of the run")
                if ending == ":STOP":
                    self.assertEqual(self.scpi.ask(numbers), "9.9E+37;9.9E+37")
                    for query in others:
                        self.scpi.send(query)
                        self.assertEqual(self.scpi.errors(), ['+109,"No Data For Operation"'], query)
                else:
                    self.assertLess(self.scpi.number(":MEASure:VPP? CHANnel1"), 0.1)

        # Programs that don't wait get the new record's as well.
        for order in (":SINGle", ":RUN"):
            for query, old, new in ((":MEASure:RESults?", 2, 1), (":SEARch:COUNt?", 5, 20)):
                self.scope.board("input ch1 square freq=5000 vpp=2")
                self.scpi.ask(":DIGitize;*OPC?")
                self.assertAlmostEqual(self.scpi.number(query), old, delta=0.1)
                self.scope.board("input ch1 square freq=20000 vpp=1")
                self.assertAlmostEqual(self.scpi.number(f"{order};{query}"), new, delta=1 if new == 20 else 0.1)

    def test_pictures_are_of_the_settings_that_they_name(self):
        def columns():
            """That hold something of the trace."""
            red, blue = (picture(self.scpi)[20:418, 18:656, colour].astype(int) for colour in (0, 2))
            return numpy.count_nonzero(((red > 90) & (blue < 60) & (red - blue > 60)).any(axis=0))

        self.scope.board("input ch1 sine freq=12500 vpp=2")
        for turn in range(4):
            self.scpi.ask("*RST;:TIMebase:SCALe 2E-5;*OPC?")
            time.sleep(0.1)
            self.scpi.ask(":TIMebase:SCALe 1E-4;*OPC?")
            self.assertGreater(columns(), 600)
        self.scpi.send("*RST")
        time.sleep(0.2)
        self.scpi.send("*RST")  # which clears the screen
        self.assertGreater(columns(), 600)
        self.scpi.ask(":TRIGger:SWEep NORMal;*OPC?")
        time.sleep(0.1)
        self.scope.board("input ch1 dc offset=0")
        self.assertGreater(columns(), 600)  # it may stay
        self.scpi.send(":TIMebase:SCALe 2E-5")
        self.assertLess(columns(), 30)
        self.scpi.send("*RST")
        self.assertGreater(columns(), 600)
        self.scpi.send(":CHANnel1:COUPling AC;:STOP")  # before the input has settled
        self.assertLess(columns(), 30)
        self.scpi.send(":TIMebase:SCALe 0.2;:RUN")
        self.assertLess(columns(), 30)
        wait_until(lambda: columns() > 600, what="a slow record that is looked at meanwhile")

    def test_the_box_of_all_measurements_follows_the_signal(self):
        def brightness():
            return picture(self.scpi)[100:300, 100:440].mean()

        bare = brightness()
        for ending in "*RST", ":MEASure:CLEar":
            self.scpi.send(":MEASure:ALL")
            wait_until(lambda: brightness() > bare + 20, what="the box")
            self.scpi.send(ending)
            wait_until(lambda: brightness() < bare + 10, what="its end")


class EquivalentTime(InstrumentTest):
    """Which only the largest models have."""

    @classmethod
    def setUpClass(cls):
        cls.scope = Instrument("model tarnik channels=4\n")

    def holes_soon_after(self, change):
        """In a record that has been filled for a moment."""
        self.scpi.ask(f":RUN;:TRIGger:HOLDoff 0.05;{change};:TER?")
        wait_until(lambda: self.scpi.ask(":TER?") == "+1", what="a trigger")
        time.sleep(0.1)
        self.scpi.send(":STOP;:WAVeform:FORMat BYTE")
        codes = numpy.frombuffer(self.scpi.block(":WAVeform:DATA?"), "u1")
        self.assertEqual(len(codes), 1000)
        return numpy.count_nonzero(codes == 0)

    def test_many_acquisitions_fill_a_record(self):
        frequency = 450000003
        self.scope.board(f"input ch1 sine freq={frequency} vpp=1")
        self.scpi.ask(":CHANnel1:SCALe 0.2;:ACQuire:MODE ETIMe;*OPC?")
        for scale, step in (1e-9, 1e-11), (2e-9, 2e-11):
            with self.subTest(scale=scale):
                self.assertGreater(self.holes_soon_after(f":TIMebase:SCALe {scale}"), 200)
                self.assertAlmostEqual(self.scpi.number(":MEASure:VPP?"), 0.78, delta=0.06)  # near the bandwidth
                self.scpi.send(":TRIGger:HOLDoff 4E-8;:DIGitize")
                times, volts = waveform(self.scpi, "CHANnel1")
                self.assertAlmostEqual(times[1] - times[0], step, delta=1e-15)
                turn = 2 * numpy.pi * frequency * times
                waves = numpy.stack([numpy.sin(turn), numpy.cos(turn)], 1)
                fit = numpy.linalg.lstsq(waves, volts, None)[0]
                self.assertLess(numpy.abs(volts - waves @ fit).max(), 0.016)  # two codes
                self.assertLess(abs(fit[1]), 0.01)  # it rises through zero at the trigger
        self.assertGreater(self.holes_soon_after(":DISPlay:CLEar"), 200)

    def test_an_average_is_downloaded_whole(self):
        """Acquisition memory has the last acquisition's samples alone."""
        self.scpi.ask(":TIMebase:SCALe 2E-9;:ACQuire:TYPE AVERage;COUNt 4;MODE ETIMe;*OPC?")
        self.scpi.ask(":DIGitize;*OPC?")
        self.scpi.send(":WAVeform:FORMat WORD")
        shown, raw = (self.scpi.block(f":WAVeform:POINts:MODE {mode};:WAVeform:DATA?") for mode in ("NORMal", "RAW"))
        self.assertEqual(raw, shown)

    def test_what_excludes_it_has_real_time_for_a_while(self):
        self.scpi.ask(":TIMebase:SCALe 2E-9;:ACQuire:MODE ETIMe;*OPC?")
        for on, off in ((":TIMebase:MODE ROLL", ":TIMebase:MODE MAIN"), (":MTESt:ENABle ON", ":MTESt:ENABle OFF"),
                        (":ACQuire:SEGMented:MODE ON", ":ACQuire:SEGMented:MODE OFF"), (":SINGle", ":RUN")):
            with self.subTest(on):
                self.scpi.send(on)
                self.assertLessEqual(self.scpi.number(":ACQuire:SRATe?"), 5e9)
                self.scpi.send(off + ";:RUN")
                self.assertEqual(self.scpi.ask(":ACQuire:MODE?;SRATe?"), "ETIM;5.0E+10")
        self.scpi.ask(":TIMebase:MODE ROLL;:ACQuire:MODE RTIMe;*OPC?")
        self.scpi.send(":ACQuire:MODE ETIMe")
        self.assertRegex(self.scpi.errors()[0], "-221,.*Roll.*real time")


if __name__ == "__main__":
    unittest.main(verbosity=2)
