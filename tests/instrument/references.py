"""Reference waveforms: copies that stay, and the files that keep and exchange them."""
import os
import select
import shutil
import time
import unittest

import h5py
import numpy

from scope import Instrument, InstrumentTest, wait_until, waveform

INVERTED = ":CHANnel1:PROBe 10;SCALe 5;OFFSet 3;INVert ON"


class References(InstrumentTest):
    def setUp(self):
        super().setUp()
        self.stick = self.scope.root / "usb"
        self.scope.board("input ch1 sine freq=5e3 vpp=2 offset=0.3", "input ch2 triangle freq=10e3 vpp=1",
                         "input d0 square freq=20e3 vpp=3 offset=1.5")
        self.scpi.ask(":CHANnel1:PROBe 1;:TIMebase:SCALe 5E-5;:CHANnel2:SCALe 0.2;:WMEMory1:CLEar;:WMEMory2:CLEar;*OPC?")

    def test_copy_lies_over_its_source(self):
        for settings, source in ((":CHANnel1:SCALe 0.5;OFFSet 0.13", "CHANnel1"), (INVERTED, "CHANnel1"),
                                 (":CHANnel1:SCALe 0.22;OFFSet 0.3", "CHANnel1"),  # half a division beyond the screen
                                 (":CHANnel1:SCALe 0.2;OFFSet 0", "CHANnel1"),  # more than the converter takes
                                 (":ACQuire:TYPE HIREsolution;:CHANnel2:DISPlay ON", "CHANnel2"),
                                 (":CHANnel2:DISPlay ON;:FUNCtion:OPERation SUBTract;:FUNCtion:DISPlay ON", "FUNCtion")):
            with self.subTest(settings):
                self.scpi.send(f"*RST;:CHANnel1:PROBe 1;:TIMebase:SCALe 5E-5;{settings};:DIGitize;:WMEMory2:SAVE {source}")
                times, volts = waveform(self.scpi, source)
                kept_times, kept = waveform(self.scpi, "WMEMory2")
                numpy.testing.assert_allclose(kept_times, times, atol=1e-12)
                numpy.testing.assert_allclose(kept, volts, atol=1e-9 + 1e-6 * numpy.ptp(volts))
                self.assertEqual(self.scpi.number(f":WMEMory2:COMPare? {source}"), 0)
                for value in "VMAX", "VMIN":
                    self.assertEqual(self.scpi.ask(f":MEASure:{value}? WMEMory2"),
                                     self.scpi.ask(f":MEASure:{value}? {source}"))
                for setting in "SCALe", "OFFSet":
                    self.assertEqual(self.scpi.ask(f":{source}:{setting}?"), self.scpi.ask(f":WMEMory2:Y{setting}?"))

    def test_function_of_a_clipped_signal(self):
        """Its true values are unknown, for the copy too, also when that comes from a file."""
        self.scpi.ask(":CHANnel1:SCALe 0.2;:FUNCtion:OPERation ADD;DISPlay ON;:DIGitize;:WMEMory2:SAVE FUNCtion;*OPC?")
        self.scpi.ask(':SAVE:WMEMory:SOURce FUNCtion;:SAVE:WMEMory "sum";:RECall:WMEMory1 "sum";*OPC?')
        for source in "FUNCtion", "WMEMory2", "WMEMory1":
            self.assertEqual(self.scpi.ask(f":MEASure:VPP? {source}"), "9.9E+37", source)

    def test_cleared_by_another_program_while_it_is_written(self):
        other = self.scope.connect()
        self.addCleanup(other.close)
        for _ in range(8):
            self.scpi.send(":WMEMory1:SAVE CHANnel1;*OPC?")
            time.sleep(0.02)
            other.ask(":WMEMory1:CLEar;*OPC?")
            self.assertEqual(self.scpi.stream.readline(), b"1\n")
        self.assertNotIn("with the action lock", self.scope.console())

    def test_stays_and_moves(self):
        self.scpi.ask(":CHANnel1:SCALe 0.5;:WMEMory1:SAVE CHANnel1;*OPC?")
        self.scope.board("input ch1 sine freq=20e3 vpp=1")
        self.assertAlmostEqual(self.scpi.number(":MEASure:VPP? WMEMory1"), 2, delta=0.05)
        self.assertAlmostEqual(self.scpi.number(":MEASure:FREQuency? WMEMory1"), 5e3, delta=10)
        rising = self.scpi.number(":MEASure:TEDGe? +1,WMEMory1")
        self.scpi.send(":WMEMory1:SKEW 2E-5")
        self.assertAlmostEqual(self.scpi.number(":MEASure:TEDGe? +1,WMEMory1"), rising + 2e-5, delta=1e-7)
        # The faster time base shows a part of it, and only that is measured.
        self.scpi.send(":TIMebase:SCALe 1E-6;:WMEMory1:SKEW 0")
        self.assertLess(self.scpi.number(":MEASure:VPP? WMEMory1"), 0.4)
        self.scpi.send(":WMEMory1:YOFFset 1;YSCale 2")
        self.assertEqual(self.scpi.number(":WMEMory1:YRANge?"), 16)
        self.scpi.send(":WMEMory2:SAVE CHANnel1")
        self.assertEqual(self.scpi.ask(":WMEMory1:DISPlay?;:WMEMory2:DISPlay?"), "0;1")

    def test_belongs_to_itself(self):
        """Neither the defaults nor a setup of before change it, and it comes back as it was."""
        self.scpi.ask(":SAVE:SETup 3;*OPC?")
        self.scpi.ask(":CHANnel1:UNITs AMPere;SCALe 0.4;:DIGitize;:WMEMory1:SAVE CHANnel1;*OPC?")
        self.scpi.ask(":WMEMory1:LABel 'MINE';SKEW 1E-5;YOFFset 0.1;:CHANnel1:UNITs VOLT;*OPC?")

        def found():
            return self.scpi.ask(":WMEMory1:DISPlay ON;YSCale?;YOFFset?;LABel?;SKEW?;:MEASure:VPP? WMEMory1")

        before = found()
        for action in "*RST", ":RECall:SETup 3":
            with self.subTest(action):
                self.scpi.ask(f"{action};:TIMebase:SCALe 5E-5;*OPC?")
                self.assertEqual(found(), before)

    def test_files(self):
        self.scpi.ask(f"{INVERTED};:CHANnel2:DISPlay ON;:POD1:DISPlay ON;:DIGitize;*OPC?")
        times, volts = waveform(self.scpi, "CHANnel1")
        self.scpi.ask(':SAVE:WMEMory:SOURce CHANnel1;:SAVE:WMEMory "one";:SAVE:MULTi "all";*OPC?')
        with h5py.File(self.stick / "one.h5") as file:
            (signal,) = file.values()
            samples, given = signal["samples"][:], signal.attrs
            numpy.testing.assert_allclose(samples, volts, atol=1e-5)
            found = given["x_origin"] + numpy.arange(len(samples)) * given["x_increment"]
            numpy.testing.assert_allclose(found, times, atol=1e-12)
            self.assertEqual((given["x_unit"], given["y_unit"], given["y_scale"], given["y_offset"]), ("s", "V", 5, 3))
        with h5py.File(self.stick / "all.h5") as file:
            self.assertEqual(sorted(file), ["Channel 1", "Channel 2", "D0-D7"])
            self.assertEqual(sorted(set(file["D0-D7/samples"][:] & 1)), [0, 1])
        self.assertEqual(self.scpi.ask(':RECall:WMEMory2 "one";:WMEMory2:YSCale?;YOFFset?'), "5.0E+00;3.0E+00")
        again_times, again = waveform(self.scpi, "WMEMory2")
        numpy.testing.assert_allclose(again_times, times, atol=1e-12)
        numpy.testing.assert_allclose(again, volts, atol=1e-5)
        self.scpi.ask(":SAVE:WMEMory 0;*OPC?")  # fills the memory, too
        numpy.testing.assert_allclose(waveform(self.scpi, "WMEMory1")[1], volts, atol=1e-5)

    def test_file_that_is_saved_anew_while_it_is_recalled(self):
        """The old one or the new one comes, with the name that somebody gave the signal."""
        self.scpi.ask(":CHANnel1:LABel 'CLOCK';:DIGitize;:SAVE:WMEMory:SOURce CHANnel1;:SAVE:WMEMory \"again\";*OPC?")
        other = self.scope.connect()
        self.addCleanup(other.close)
        for _ in range(4):
            other.send(':SAVE:WMEMory "again";*OPC?')
            while not select.select([other.socket], [], [], 0)[0]:
                self.scpi.ask(':RECall:WMEMory2 "again";*OPC?')
            other.stream.readline()
        self.assertEqual(self.scpi.ask(":WMEMory2:LABel?"), '"CLOCK"')
        self.scpi.ask(":CHANnel1:LABel '1';:WMEMory1:LABel 'MINE';:SAVE:WMEMory \"plain\";:RECall:WMEMory1 \"plain\";*OPC?")
        self.assertEqual(self.scpi.ask(":WMEMory1:LABel?"), '"REF1"')  # and not that of the signal before it

    def test_bad_files_change_nothing(self):
        self.scpi.ask(':CHANnel2:DISPlay ON;:SAVE:WMEMory:SOURce CHANnel2;:SAVE:WMEMory "other";*OPC?')
        self.scpi.ask(':SAVE:WMEMory:SOURce CHANnel1;:SAVE:WMEMory "good";:RECall:WMEMory2 "good";*OPC?')
        good = (self.stick / "good.h5").read_bytes()
        before = waveform(self.scpi, "WMEMory2")[1]
        own = self.scope.root / "Corvane Flash/wfmMem/wfm_mem_2.h5"
        kept = own.read_bytes()
        bad = self.stick / "bad.h5"

        def change(action):
            def write():
                bad.write_bytes(good)
                with h5py.File(bad, "r+") as file:
                    action(next(iter(file.values())))
            return write

        def without_samples(signal):
            del signal["samples"]

        def with_samples(samples):
            def replace(signal):
                del signal["samples"]
                signal["samples"] = samples
            return replace

        def elsewhere(layout):
            """A signal whose samples stand in another file: 100 good ones, which nobody may get to see."""
            def replace(signal):
                del signal["samples"]
                h5py.h5d.create(signal.id, b"samples", h5py.h5t.IEEE_F32LE, h5py.h5s.create_simple((100,)), layout())
            return replace

        def external():
            outside = self.scope.root / "outside"
            outside.write_bytes(numpy.linspace(-1, 1, 100, dtype="f4").tobytes())
            layout = h5py.h5p.create(h5py.h5p.DATASET_CREATE)
            layout.set_external(str(outside).encode(), 0, 400)
            return layout

        def virtual():
            layout = h5py.h5p.create(h5py.h5p.DATASET_CREATE)
            layout.set_virtual(h5py.h5s.create_simple((100,)), str(self.stick / "good.h5").encode(),
                               b"/Channel 1/samples", h5py.h5s.create_simple((100,)))
            return layout

        def linked(signal):
            del signal["samples"]
            signal["samples"] = h5py.ExternalLink(str(self.stick / "good.h5"), "/Channel 1/samples")

        def pipe():
            bad.unlink()
            os.mkfifo(bad)

        def foreign():
            with h5py.File(bad, "w") as file:
                file["data"] = numpy.zeros(100)

        for name, write in (("empty", lambda: bad.write_bytes(b"")), ("cut", lambda: bad.write_bytes(good[:-5000])),
                            ("no such file", lambda: bad.write_text("x-axis,1\n")), ("foreign", foreign),
                            ("without samples", change(without_samples)),
                            ("infinite", change(with_samples(numpy.full(100, numpy.inf, "f4")))),
                            ("all holes", change(with_samples(numpy.full(100, numpy.nan, "f4")))),
                            ("too many", change(with_samples(numpy.zeros(10**6, "f4")))),
                            ("table", change(with_samples(numpy.zeros((10, 10), "f4")))),
                            ("no interval", change(lambda signal: signal.attrs.modify("x_increment", 0.0))),
                            ("no number", change(lambda signal: signal.attrs.create("y_scale", "high"))),
                            ("external", change(elsewhere(external))), ("virtual", change(elsewhere(virtual))),
                            ("linked", change(linked)), ("pipe", pipe)):
            with self.subTest(name):
                write()
                self.scpi.ask(':RECall:WMEMory2 "bad";*OPC?')
                self.assertEqual([error.split(",")[0] for error in self.scpi.errors()], ["-250"])
                self.assertTrue((waveform(self.scpi, "WMEMory2")[1] == before).all())
                self.assertEqual(own.read_bytes(), kept)

        own.parent.rename(self.scope.root / "away")  # nothing can be written there
        for command in ":WMEMory2:SAVE CHANnel2", ":SAVE:WMEMory 1", ':RECall:WMEMory2 "other"':
            with self.subTest(command):
                self.scpi.ask(f"{command};*OPC?")
                self.assertEqual(len(self.scpi.errors()), 1)
                self.assertTrue((waveform(self.scpi, "WMEMory2")[1] == before).all())
        (self.scope.root / "away").rename(own.parent)

    def test_refused(self):
        for command in (":WMEMory1:SAVE CHANnel3", ":WMEMory1:SAVE DIGital0", ":WMEMory1:COMPare? CHANnel1",
                        ":TIMebase:MODE ROLL;:WMEMory1:SAVE CHANnel1", ':SAVE:WMEMory "never"', ":SAVE:MULTi"):
            with self.subTest(command):
                self.scpi.send(command)
                (error,) = self.scpi.errors()
                self.assertEqual("Not in XY and Roll" in error, self.scpi.ask(":TIMebase:MODE?") == "ROLL")


class Restart(unittest.TestCase):
    def test_survives(self):
        """A kill; an ordinary end; another kill; and a file that was damaged meanwhile."""
        scope = Instrument(root=Instrument.new_root())
        scope.board("input ch1 sine freq=5e3 vpp=2")
        scope.scpi.ask(f"{INVERTED};:TIMebase:SCALe 5E-5;:WMEMory1:SAVE CHANnel1;:WMEMory2:SAVE CHANnel1;*OPC?")
        scope.kill()  # at once
        scope = Instrument(root=scope.root)
        scope.scpi.ask(":WMEMory2:SKEW 1E-5;LABel 'MINE';YSCale 15;*OPC?")  # the scale is limited, also later
        shown = scope.scpi.ask(":WMEMory2:DISPlay?;YSCale?;YOFFset?;SKEW?;LABel?")
        times, volts = waveform(scope.scpi, "WMEMory2")
        scope.stop()
        for end in (Instrument.kill, Instrument.stop):
            scope = Instrument(root=scope.root)
            self.assertEqual(scope.scpi.ask(":WMEMory2:DISPlay?;YSCale?;YOFFset?;SKEW?;LABel?"), shown)
            found_times, found = waveform(scope.scpi, "WMEMory2")
            numpy.testing.assert_allclose(found_times, times, atol=1e-12)
            numpy.testing.assert_allclose(found, volts, atol=1e-5)
            end(scope)
        files = scope.root / "Corvane Flash/wfmMem"
        (files / "wfm_mem_2.h5").write_bytes(b"damaged")
        scope = Instrument(root=scope.root)
        scope.scpi.ask(":WMEMory1:DISPlay ON;*OPC?")
        self.assertGreater(len(waveform(scope.scpi, "WMEMory1")[1]), len(volts))  # all of it: no skew
        scope.scpi.ask(":WMEMory2:DISPlay ON;:WMEMory1:CLEar;*OPC?")
        self.assertFalse((files / "wfm_mem_1.h5").exists())
        scope.scpi.ask(":WMEMory1:SAVE CHANnel1;*OPC?")
        begun = "Startup sequence is complete"
        starts = scope.console().count(begun)
        scope.scpi.send(":SYSTem:PRODuction:SERase")
        wait_until(lambda: scope.console().count(begun) > starts, what="a start without anything of the user's")
        self.assertEqual(list(files.glob("*.h5")), [])
        scope.stop()
        shutil.rmtree(scope.root)


if __name__ == "__main__":
    unittest.main(verbosity=2)
