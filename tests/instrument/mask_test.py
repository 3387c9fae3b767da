"""The mask test as people and programs use it: masks, counts, what ends a run, and what happens on failure."""
import time
import unittest

import numpy

from scope import PATIENCE, Instrument, InstrumentTest, patiently, picture, wait_until, waveform

RUNNING = 8
STARTED, ENDED, NEW_FAILURES, AUTOMASK = 1 << 8, 1 << 0, 1 << 1, 1 << 10


NARROW = ("MASK_FILE_R93ZZ\nEdge\n\n/* Region Number */ 1\n/* Number of Vertices */ 4\n"
          "0.5, MAX\n0.5, 0.5\n0.51, 0.5\n0.51, MAX\n")  # nothing above the middle for a hundredth of the width


def load_mask(scpi, text):
    scpi.socket.sendall(b":MTESt:DATA #8%08d" % len(text) + text.encode() + b"\n")


def make_mask(scpi):
    """An automatic one; channel 2 triggers, so that channel 1 can be moved."""
    scpi.ask(":MTERegister?")
    scpi.send(":MTESt:AMASk:CREate")
    told = int(scpi.ask(":MTERegister?"))
    assert told & AUTOMASK, told
    return told


def counts(scpi):
    return [int(count) for count in scpi.ask(":MTESt:COUNt:WAVeforms?;FWAVeforms?").split(";")]


def share(scpi, tests=1000):
    """Of the waveforms from now on, how many fail."""
    scpi.ask(":MTESt:COUNt:RESet;*OPC?")
    wait_until(lambda: counts(scpi)[0] >= tests, what=f"{tests} tests")
    tested, failed = counts(scpi)
    return failed / tested


class MaskTest(InstrumentTest):
    def setUp(self):
        super().setUp()
        self.input()
        self.scope.board("input ch2 square freq=1e6 vpp=2")
        self.scpi.ask(":CHANnel1:SCALe 0.5;:CHANnel2:DISPlay ON;:TIMebase:SCALe 2E-7;:TRIGger:SOURce CHANnel2;*OPC?")

    def input(self, offset=0, phase=0):
        self.scope.board(f"input ch1 sine freq=1e6 vpp=2 offset={offset} phase={phase}")

    def is_running(self):
        return int(self.scpi.ask(":OPERegister:CONDition?")) & RUNNING != 0

    def test_an_automatic_mask_fits_its_signal_and_no_other(self):
        tolerances = ("UNITs DIV;XDELta 0.25;YDELta 0.25", "UNITs ABSolute;XDELta 5E-8;YDELta 0.125")
        for tolerance in tolerances:
            for stopped in (False, True):
                with self.subTest(tolerance=tolerance, stopped=stopped):
                    self.input()
                    self.scpi.ask(f":RUN;:MTESt:AMASk:{tolerance};*OPC?")
                    if stopped:
                        self.scpi.ask(":SINGle;*OPC?")
                        wait_until(lambda: not self.is_running(), what="the single acquisition")
                    make_mask(self.scpi)
                    self.scpi.ask(":RUN;*OPC?")
                    self.assertEqual(share(self.scpi), 0)
                    self.input(offset=0.25)
                    self.assertGreater(share(self.scpi), 0.99)
                    self.input(phase=36)  # a tenth of a period: 100 ns
                    self.assertGreater(share(self.scpi), 0.99)

    def test_the_mask_follows_its_signal_while_it_is_locked(self):
        make_mask(self.scpi)
        self.scpi.ask(":CHANnel1:SCALe 0.7;OFFSet 0.2;:TIMebase:SCALe 5E-7;*OPC?")
        self.assertEqual(share(self.scpi), 0)
        self.scpi.ask(":MTESt:LOCK OFF;:CHANnel1:SCALe 0.5;*OPC?")
        self.assertGreater(share(self.scpi), 0.99)

    def test_a_good_signal_passes_wherever_its_mask_lies(self):
        self.input()
        make_mask(self.scpi)
        for command in (":TIMebase:SCALe 1E-7", ":TIMebase:POSition 5E-7", ":CHANnel1:OFFSet -1.5", ":CHANnel1:SCALe 0.1",
                        ":CHANnel1:SCALe 0.5;OFFSet 0;:TIMebase:POSition 0;SCALe 1E-5", ":TIMebase:SCALe 1E-4"):
            self.scpi.ask(command + ";*OPC?")
            self.assertEqual(share(self.scpi, 100), 0, command)
        self.scpi.ask(":TIMebase:SCALe 1E-5;*OPC?")  # its levels are still compared
        self.scope.board("input ch1 sine freq=1e6 vpp=3")
        self.assertGreater(share(self.scpi, 100), 0.99)
        self.input()
        self.scpi.ask("*RST;:CHANnel1:SCALe 0.2;:TIMebase:SCALe 2E-7;*OPC?")  # 10 divisions high
        make_mask(self.scpi)
        self.assertEqual(share(self.scpi), 0)
        self.scpi.ask(":SINGle;:MTESt:AMASk:XDELta 0;YDELta 0;*OPC?")  # as narrow as can be around one record
        make_mask(self.scpi)
        shown = picture(self.scpi)[20:420, 18:657].astype(int)
        self.assertEqual(((shown[..., 0] > 200) & (shown[..., 1] < 60) & (shown[..., 2] < 60)).sum(), 0)

    def test_a_record_that_completes_meanwhile_makes_no_other_mask(self):
        self.scope.board("input ch1 sine freq=1000 vpp=2")
        for _ in range(10):
            self.scpi.ask("*RST;:TIMebase:SCALe 2E-4;:CHANnel1:SCALe 1;OFFSet -2;*OPC?")
            self.scpi.send(":WMEMory1:SAVE CHANnel1;:MTESt:AMASk:CREate")  # the record behind the saved one has begun
            self.assertEqual(share(self.scpi, 5), 0)

    def test_no_waveform_stays_behind_a_test(self):
        """An automatic mask collects them; that ends with the test."""
        def coloured():
            shown = picture(self.scpi)[60:380, 18:657].astype(int)
            return (shown.max(axis=2) - shown.min(axis=2) > 60).sum()

        self.scpi.ask(":CHANnel2:DISPlay OFF;*OPC?")
        make_mask(self.scpi)
        self.scpi.ask(":MTESt:ENABle OFF;*OPC?")
        self.assertGreater(coloured(), 500)
        self.scope.board("input ch1 dc offset=-1.9")
        self.soon(lambda: self.assertEqual(coloured(), 0))

    def test_what_is_done_about_failures_leaves_their_share(self):
        self.scope.board("input ch2 square freq=7.3 vpp=2 duty=20")
        self.scpi.ask(":TIMebase:SCALe 1E-6;:MTESt:SOURce CHANnel2;:TRIGger:SOURce CHANnel1;*OPC?")
        load_mask(self.scpi, NARROW)
        self.scpi.ask(":MTESt:SCALe:X1 -5E-6;XDELta 1E-5;Y1 -1;Y2 2;*OPC?")
        # Of averages fewer fail: the first ones of a pulse still have what was before it.
        for action, acquisition, expected in (("MEASure", "NORMal", 0.2), ("SAVE", "NORMal", 0.2),
                                              ("SAVE", "AVERage;COUNt 2", 0.17)):
            self.scpi.ask(f":ACQuire:TYPE {acquisition};:MTESt:RMODe:FACTion:{action} ON;:MTESt:COUNt:RESet;*OPC?")
            # Over a dozen pulses: nothing is tested while a picture is taken.
            wait_until(lambda: self.scpi.number(":MTESt:COUNt:TIME?") > 1.8, 30, what="1.8 s of tests")
            tested, failed = counts(self.scpi)
            self.assertAlmostEqual(failed / tested, expected, delta=0.08 * PATIENCE, msg=f"{action} {acquisition}")

    def test_failures_at_the_rear_output(self):
        """A pulse for each one, and none for the others."""
        self.scope.board("input ch3 calibrator")
        self.addCleanup(self.scope.board, "input ch3 open")
        self.scpi.send(":CALibrate:OUTPut MASK;:CHANnel3:DISPlay 1")
        make_mask(self.scpi)
        self.assertEqual(share(self.scpi), 0)
        self.assertLess(self.scpi.number(":MEASure:VMAX? CHANnel3"), 0.2)
        self.input(offset=1)
        self.assertGreater(share(self.scpi), 0.99)
        self.assertAlmostEqual(self.scpi.number(":MEASure:VMAX? CHANnel3"), 2.5, delta=0.1)

    def test_counts_that_are_asked_together_belong_together(self):
        make_mask(self.scpi)
        self.input(offset=1)
        share(self.scpi)
        for _ in range(20):
            tested, failed = counts(self.scpi)
            self.assertEqual(tested, failed)
        tested, again = self.scpi.ask(":MTESt:COUNt:WAVeforms?;RESet;WAVeforms?").split(";")
        self.assertLess(int(again), int(tested))

    def test_a_run_ends_at_its_limit_and_the_next_one_counts_from_0(self):
        told = make_mask(self.scpi)
        wait_until(lambda: (told | int(self.scpi.ask(":MTERegister?"))) & STARTED, what="the event")
        for limit, least in (("WAVeforms;RMODe:WAVeforms 3000", 3000), ("SIGMa;RMODe:SIGMa 5", 4299)):
            self.scpi.ask(f":STOP;:MTESt:RMODe {limit};:RUN;*OPC?")
            for _ in range(2):
                wait_until(lambda: not self.is_running(), what="the end of the run")
                tested = counts(self.scpi)[0]
                self.assertGreaterEqual(tested, least)
                self.assertLess(tested, least + 5000)
                self.scpi.ask(":RUN;*OPC?")
        wait_until(lambda: int(self.scpi.ask(":MTERegister?")) & ENDED, what="the event")

        self.scpi.ask(":MTESt:RMODe FORever;:RUN;*OPC?")
        share(self.scpi)
        self.scpi.ask(":STOP;*OPC?")
        self.scpi.ask(":MTERegister?")
        self.assertTrue(int(self.scpi.ask(":DIGitize;:MTERegister?")) & ENDED)
        before = counts(self.scpi)[0]
        self.scpi.ask(":RUN;*OPC?")
        self.scpi.ask(":MEASure:VPP? CHANnel1")  # halts the run, and lets it go on
        self.assertGreater(counts(self.scpi)[0], before)

    def test_the_first_failure_stays_on_the_screen(self):
        make_mask(self.scpi)
        self.scpi.ask(":MTESt:RMODe:FACTion:STOP ON;*OPC?")
        self.scpi.ask(":MTERegister?")
        self.input(offset=0.4)
        wait_until(lambda: not self.is_running(), what="the failure")
        self.assertGreaterEqual(counts(self.scpi)[1], 1)
        wait_until(lambda: int(self.scpi.ask(":MTERegister?")) & NEW_FAILURES, what="the event")
        self.assertAlmostEqual(waveform(self.scpi, "CHANnel1")[1].mean(), 0.4, delta=0.02)

    def test_each_failure_is_saved(self):
        make_mask(self.scpi)
        self.scpi.ask(':SAVE:IMAGe:FORMat PNG;:SAVE:FILename "fail";:MTESt:RMODe:FACTion:SAVE ON;*OPC?')
        self.assertEqual(self.scpi.ask(":MTESt:RMODe:FACTion:SAVE?"), "1")
        self.scpi.ask(':SAVE:SETup "other";*OPC?')  # another format is chosen now
        folder = self.scope.root / "usb"
        self.assertEqual(list(folder.glob("fail*")), [])
        self.input(offset=0.4)
        wait_until(lambda: len(list(folder.glob("fail*.png"))) >= 3, what="three pictures")
        self.assertTrue(self.is_running())

    def test_each_run_that_fails_has_its_picture(self):
        """However soon the next one begins."""
        make_mask(self.scpi)
        self.scpi.ask(':SAVE:IMAGe:FORMat PNG;:SAVE:FILename "end";:MTESt:RMODe:FACTion:STOP ON;SAVE ON;*OPC?')
        self.input(offset=0.4)
        wait_until(lambda: not self.is_running(), what="the first failure")
        for start in (":RUN", ":SINGle") * 3:
            self.scpi.send(start)
            wait_until(lambda: not self.is_running(), what="the next failure")
        wait_until(lambda: len(list((self.scope.root / "usb").glob("end*.png"))) == 7, what="seven pictures")

    def test_failures_are_printed_instead(self):
        folder = self.scope.root / "printer"
        folder.mkdir()
        wait_until(lambda: "13,printer" in self.scpi.ask(":HARDcopy:PRINter:LIST?"), what="the printer")
        make_mask(self.scpi)
        self.scpi.ask(":SAVE:IMAGe:FORMat PNG;:MTESt:RMODe:FACTion:SAVE ON;*OPC?")
        self.scpi.ask(":HARDcopy:DESTination PRINter0;:MTESt:RMODe:FACTion:PRINt ON;*OPC?")
        self.assertEqual(self.scpi.ask(":MTESt:RMODe:FACTion:SAVE?;PRINt?"), "0;1")
        self.input(offset=0.4)
        wait_until(lambda: len(list(folder.glob("*.pdf"))) >= 2, what="two prints")
        self.assertTrue(self.is_running())

    def test_only_failures_are_measured(self):
        make_mask(self.scpi)
        self.scpi.ask(":MTESt:RMODe:FACTion:MEASure ON;:MEASure:VAVerage CHANnel1;:MEASure:STATistics ON;*OPC?")
        self.input(offset=0.4)
        wait_until(lambda: self.scpi.ask(":MEASure:RESults?").split(",")[-1] not in ("0", "1"), what="measurements")
        results = self.scpi.ask(":MEASure:RESults?").split(",")
        self.assertGreater(float(results[2]), 0.35)  # the smallest

    def test_a_setup_holds_the_mask(self):
        make_mask(self.scpi)
        title = self.scpi.ask(":MTESt:TITLe?")
        setup = self.scpi.block(":SYSTem:SETup?")
        self.scpi.ask("*RST;*OPC?")
        self.assertEqual([self.scpi.ask(f":MTESt:{what}?") for what in ("NREGions", "ENABle")], ["+0", "0"])
        self.scpi.socket.sendall(b":SYSTem:SETup #8%08d" % len(setup) + setup + b"\n")
        self.assertEqual(self.scpi.ask(":MTESt:TITLe?"), title)
        self.assertEqual(share(self.scpi), 0)
        self.input(offset=0.25)
        self.assertGreater(share(self.scpi), 0.99)
        self.assertEqual(self.scpi.ask(":MTESt:DELete;NREGions?;ENABle?"), "+0;0")

    def test_files_slots_and_programs_have_one_text(self):
        make_mask(self.scpi)
        self.scpi.ask(':SAVE:MASK "sine";:SAVE:MASK 2;*OPC?')
        text = self.scpi.block(":MTESt:DATA?")
        self.assertTrue(text.startswith(b"MASK_FILE_R93ZZ"))
        self.assertEqual((self.scope.root / "usb" / "sine.msk").read_bytes(), text)
        title, scale = self.scpi.ask(":MTESt:TITLe?"), self.scpi.number(":TIMebase:SCALe?")

        def load_block():
            self.scpi.socket.sendall(b":MTESt:DATA #8%08d" % len(text) + text + b"\n")

        for load in (lambda: self.scpi.send(':RECall:MASK "sine"'), lambda: self.scpi.send(":RECall:MASK 2"), load_block):
            self.scpi.ask("*RST;*OPC?")
            load()
            self.assertEqual(self.scpi.errors(), [])
            self.assertEqual(self.scpi.ask(":MTESt:TITLe?"), title)
            self.assertEqual(self.scpi.number(":TIMebase:SCALe?"), scale)
            self.assertEqual(self.scpi.ask(":TRIGger:SOURce?"), "CHAN2")
            self.input()
            self.assertEqual(share(self.scpi), 0)
            self.input(offset=0.25)
            self.assertGreater(share(self.scpi), 0.99)

    def test_what_is_wrong_with_a_file_costs_only_itself(self):
        head = "MASK_FILE_R93ZZ\nEye\n"
        region = "/* Region Number */ 1\n/* Number of Vertices */ 4\n0, 0.9\n0, MAX\n1, MAX\n1, 0.9\n\n"
        folder = self.scope.root / "usb"
        (folder / "keep.png").write_bytes(b"kept")
        cases = (
            (head + region, "1", ""),
            (head + region.replace(" 1", " 9", 1) + region, "1", "line 3"),
            (head + region + 'setup\n:TIM:SCAL 1e-6\n:DISK:DELete "keep.png"\n:TRIG:SLOP NEG\nend_setup\n', "1", "line 12"),
            (head + region.replace("1, 0.9", "1, x"), "0", "line 8"),
            (head, "0", "line"), ("", "0", "no mask"), ("\x00\xff" * 999, "0", "no mask"))
        for text, enabled, told in cases:
            with self.subTest(text=text[:200]):
                (folder / "hand.msk").write_text(text, encoding="latin-1")
                self.scpi.send(':RECall:MASK "hand"')
                errors = self.scpi.errors()
                self.assertEqual(len(errors), 1 if told else 0, errors)
                self.assertIn(told, " ".join(errors))
                self.assertEqual(self.scpi.ask(":MTESt:ENABle?"), enabled)
                self.assertEqual((folder / "hand.msk").read_text(encoding="latin-1"), text)
                if "SLOP" in text:
                    self.assertEqual(self.scpi.ask(":TRIGger:SLOPe?"), "NEG")
        self.assertTrue((folder / "keep.png").exists())

    def test_a_sequence_lays_the_eye_under_the_mask_and_puts_everything_back(self):
        self.scope.board("bus can line=ch1 rate=500000 123:DE.AD 7AB:55.AA.0F")
        (self.scope.root / "usb" / "eye.msk").write_text(
            "MASK_FILE_R93ZZ\nEye\n\n/* Region Number */ 1\n/* Number of Vertices */ 4\n"
            "0.3, 0.45\n0.3, 0.55\n0.7, 0.55\n0.7, 0.45\n")
        self.scpi.ask(':RECall:MASK "eye";*OPC?')
        self.scpi.send(":SBUS1:DISPlay ON;MODE SPI;:TRIGger:MODE SBUS1")  # a long one

        def settings():
            return [self.scpi.ask(query) for query in (":TIMebase?", ":TRIGger?", ":DISPlay?")]

        def show_eye():
            self.scpi.send(":MTESt:TSEQuence:CAN:HIGH 500000")
            wait_until(lambda: abs(self.scpi.number(":TIMebase:RANGe?") / 4e-6 - 1) < 0.01, 20, "the eye")

        def demonstrate():
            self.scope.board("key press HELP", "key press SOFTKEY5", "key press SOFTKEY1")
            wait_until(lambda: self.scpi.ask(":DEMO:OUTPut?") == "1", what="the demonstration")
            self.scope.board("key press TRIGGER")
            wait_until(lambda: self.scpi.ask(":DEMO:OUTPut?") == "0", what="its end")

        kept = settings()
        show_eye()
        self.assertEqual(self.scpi.ask(":MTESt:TSEQuence?"), ":MTES:TSEQ:CAN:HIGH 500000")
        wait_until(lambda: counts(self.scpi)[0] > 100, what="tests")
        self.scpi.ask(':SAVE:MASK "running";*OPC?')
        self.scpi.send(":MTESt:STOP")
        wait_until(lambda: self.scpi.ask(":MTESt:TSEQuence?") == "", what="the end")
        self.assertEqual(settings(), kept)
        for change, others in (("*SAV 1;:TIMebase:SCALe 1", lambda: self.scpi.ask("*RCL 1;*OPC?")),
                               ("", lambda: self.scpi.ask("*SAV 1;*RST;*RCL 1;*OPC?")), ("", demonstrate)):
            self.scpi.send(change)
            show_eye()
            others()
            wait_until(lambda: self.scpi.ask(":MTESt:TSEQuence?") == "", what="the end by others")
            self.assertEqual(settings(), kept)
        self.scpi.ask('*RST;:RECall:MASK "running";*OPC?')
        wait_until(lambda: self.scpi.ask(":MTESt:TSEQuence?") != "", what="the sequence of the file")
        self.scpi.send("*RST")
        wait_until(lambda: self.scpi.ask(":MTESt:TSEQuence?") == "", what="its end")
        self.assertEqual(self.scpi.ask(":MTESt:NREGions?"), "+0")

    def test_a_mask_that_can_not_be_made_is_an_error(self):
        other = self.scope.connect()
        self.addCleanup(other.close)
        region = "MASK_FILE_R93ZZ\nOther\n\n/* Region Number */ 1\n/* Number of Vertices */ 3\n0, 0\n0.5, 1\n1, 0\n"
        for end, regions in ((":STOP", 0), ("*RST", 0), (":MTESt:DELete", 0), (f":MTESt:DATA #3{len(region):03}{region}", 1)):
            with self.subTest(end):
                self.scpi.ask("*RST;:TRIGger:SWEep NORMal;:TRIGger:LEVel 3;*OPC?")
                self.scpi.send(":MTESt:AMASk:CREate;*OPC?")
                time.sleep(patiently(0.2))
                other.send(end)
                self.assertEqual(self.scpi.stream.readline(), b"1\n")
                self.assertEqual([told[:4] for told in self.scpi.errors()], ["-221"])
                other.ask(":TRIGger:LEVel 0;:RUN;*OPC?")
                time.sleep(0.2)
                self.assertEqual(other.number(":MTESt:NREGions?"), regions)  # it doesn't come later
                self.assertEqual(other.errors(), [])

    def test_data_logger_and_sweep_go_on_until_they_are_stopped(self):
        self.scpi.ask(":MTESt:TSEQuence:DLOGger;*OPC?")
        self.scpi.send("*RST")
        wait_until(lambda: self.scpi.ask(":MTESt:TSEQuence?") == "", what="the end by a reset")
        folder = self.scope.root / "usb"
        before = len(list(folder.glob("*.png")))
        self.scpi.send(":MTESt:TSEQuence:DLOGger")
        for _ in range(2):
            wait_until(lambda: len(list(folder.glob("*.png"))) >= before + 3, what="three pictures")
            self.scpi.ask(':SAVE:SETup "other";*OPC?')  # neither waveforms nor pictures
            before = len(list(folder.glob("*.png")))
        self.scpi.send(":MTESt:STOP")
        wait_until(lambda: self.scpi.ask(":MTESt:TSEQuence?") == "", what="the end")
        self.scpi.send(":MTESt:TSEQuence:FSWeep")
        wait_until(lambda: self.scpi.ask(":FUNCtion:OPERation?") == "MLOG", what="the sweep")
        time.sleep(0.5)
        self.scope.board("key press RUN_STOP")  # most likely within an acquisition
        wait_until(lambda: self.scpi.ask(":MTESt:TSEQuence?") == "", what="its end")

    def test_not_beside_the_power_analysis(self):
        region = "MASK_FILE_R93ZZ\nEye\n\n/* Region Number */ 1\n/* Number of Vertices */ 3\n0, 0\n0.5, 1\n1, 0\n"
        self.scpi.send(":POWer:ENABle ON")
        for command in (":MTESt:ENABle ON", ":MTESt:AMASk:CREate", f":MTESt:DATA #3{len(region):03}{region}"):
            self.scpi.send(command)
            self.assertEqual(self.scpi.errors(), ['-221,"Settings conflict;Switch the power analysis off first."'])
        self.assertEqual(self.scpi.ask(":MTESt:ENABle?;NREGions?"), "0;+0")


if __name__ == "__main__":
    unittest.main()
