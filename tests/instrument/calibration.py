"""The user's calibration: what is wrong before it is right after it, and nothing that fails or is cancelled harms."""
import shutil
import time
import unittest

from scope import PATIENCE, Instrument, patiently, wait_until, waveform

CABLE = tuple(f"input {name} calibrator" for name in ("ch1", "ch2", "ch3", "ch4", "ext"))
FACTORS = 768  # where they begin in the frame file
CHANNEL1, CHANNELS_2_TO_4 = slice(9068, 13276), slice(13276, 25900)  # of these
USERS = ":CHANnel1:PROBe 10;:CHANnel1:SCALe 2;:CHANnel1:OFFSet 3;:CHANnel2:PROBe:SKEW 5E-9;:TIMebase:SCALe 2E-6"
QUESTIONS = (":CHANnel1:PROBe?;:CHANnel1:SCALe?;:CHANnel1:OFFSet?;:CHANnel2:PROBe:SKEW?;:TIMebase:SCALe?;"
             ":ACQuire:POINts?")


class Calibration(unittest.TestCase):
    def start(self, *board, options=("--calChannel", "1")):
        self.scope = Instrument("\n".join((*CABLE, "clock speed=20", *board)) + "\n", options=options)
        self.addCleanup(self.scope.stop)
        self.scpi = self.scope.connect()
        self.scpi.socket.settimeout(patiently(100))
        self.addCleanup(self.scpi.close)
        self.cal = self.scope.root / "Secure" / "cal"
        self.factors = self.read_factors()

    def read_factors(self):
        return (self.cal / "framecal.dat").read_bytes()[FACTORS:]

    def log(self):
        return (self.cal / "callog.txt").read_text()

    def report(self):
        return (self.scope.root / "Corvane Flash" / "selftest" / "cal.txt").read_text()

    def calibrate(self):
        self.scpi.send(":CALibrate:STARt")
        return self.scpi.errors()

    def average(self, volts, scale):
        """In divisions off."""
        self.scope.board(f"input ch1 dc offset={volts}")
        self.scpi.send(f":CHANnel1:SCALe {scale};:CHANnel1:OFFSet {volts}")
        return abs(self.scpi.number(":MEASure:VAVerage? DISPlay,CHANnel1") - volts) / scale

    def trigger(self, level, scale):
        """How many divisions beside it a slow ramp triggers, on the channel or the external input."""
        source = "CHANnel1" if scale else "EXTernal"
        scale = scale or 1
        for name in ("ch1", "ext"):
            self.scope.board(f"input {name} triangle freq=1000 vpp={7 * scale}")
        self.scpi.send(f":CHANnel1:SCALe {scale};:CHANnel1:OFFSet 0;:TIMebase:SCALe 1E-5")
        self.scpi.send(f":TRIGger:SOURce {source};:TRIGger:LEVel {level},{source};:DIGitize")
        times, volts = waveform(self.scpi, "CHANnel1")
        return abs(volts[abs(times) < 2e-6].mean() - level) / scale

    @unittest.skipIf(PATIENCE > 1, "too much to compute")
    def test_wrong_before_right_after(self):
        self.start("errors seed=7 external=20", "errors ch1 level=10")
        levels = [(0.02, 0.01), (0.3, 0.07), (-2, 0.5), (7, 2)]
        before = [self.average(*level) for level in levels]
        self.assertGreater(max(before), 0.2)
        triggers = [(0.02, 0.01), (-0.1, 0.1), (2, 1), (0.5, None)]
        self.assertGreater(min(self.trigger(*level) for level in triggers), 0.1)

        self.scope.board(*CABLE)
        self.scpi.send("*RST;" + USERS)
        settings = self.scpi.ask(QUESTIONS)
        self.assertEqual(self.calibrate(), [])
        self.assertEqual(self.scpi.ask(QUESTIONS), settings)
        self.assertEqual(self.log().count("**** CAL PASSED ****"), 29)
        self.assertIn(" Calibration PASSED\n", self.report())
        for page, text in (("FtEnd", "Front End Regs"), ("Trig", "Trig Timer Block")):
            self.assertIn(text, (self.scope.root / "Temp" / f"{page}.html").read_text())
        self.assertEqual(self.scpi.ask(":CALibrate:STATus?"), '+0,"Calibrated"')
        calibrated = self.read_factors()
        self.assertNotEqual(calibrated[CHANNEL1], self.factors[CHANNEL1])
        self.assertEqual(calibrated[CHANNELS_2_TO_4], self.factors[CHANNELS_2_TO_4])

        self.scpi.send("*RST;:CHANnel1:PROBe 1")
        for level in levels:
            with self.subTest(level):
                self.assertLess(self.average(*level), 0.1)
        for level, scale in triggers:
            with self.subTest(trigger=level):
                self.assertLess(self.trigger(level, scale), 0.1 if scale else 0.01)

    @unittest.skipIf(PATIENCE > 1, "too much to compute")
    def test_a_defect_harms_nothing(self):
        self.start("errors ch1 divider=25")
        self.scpi.send(USERS)
        settings = self.scpi.ask(QUESTIONS)
        self.assertIn("-340", self.calibrate()[0])
        self.assertIn("Atten Gain and Offset", [line for line in self.log().splitlines() if "**** " in line][-2])
        self.assertIn(" Calibration FAILED\n", self.report())
        self.assertEqual(self.scpi.ask(":CALibrate:STATus?"), '-1,"Not Calibrated"')
        self.assertEqual(self.read_factors(), self.factors)
        self.assertEqual(self.scpi.ask(QUESTIONS), settings)

    def test_what_cant_work_is_refused(self):
        self.start("errors seed=3", options=())
        for wrong, right, reason in (
                ("input ch2 open", CABLE[1], "no calibrator signal at channel 2"),
                ("input ch4 open", CABLE[3], "no calibrator signal at channel 4"),  # it lies below the screen
                ("input ch3 dc offset=1.5", CABLE[2], "input offset > 1.00V at channel 3"),
                ("input ch4 sine freq=1000 vpp=3", CABLE[3], "input p-p noise > 2.00V at channel 4"),
                ("input ext open", CABLE[4], "no calibrator signal at the external trigger"),
                ("input d3 dc offset=3", "input d3 open", "logic edges and/or logic state high detected"),
                ("probe 1 passive10", "probe 1 none", "a probe is attached at channel 1")):
            with self.subTest(reason):
                self.scope.board(wrong)
                if "probe" in wrong:
                    wait_until(lambda: self.scpi.ask(":CHANnel1:PROBe:ID?") != "NONE")
                self.assertRegex(self.calibrate()[0], r"^-221,.*Not ready: \w")
                self.assertEqual(self.log().splitlines()[-1:], [reason])
                self.scope.board(right)
        self.assertEqual(self.scpi.ask(":CALibrate:STATus?"), '+0,"Calibrated"')
        self.assertEqual(self.read_factors(), self.factors)

    def test_a_sealed_instrument(self):
        self.start()
        self.scpi.send(":SYSTem:PRODuction:SEAL")
        self.scpi.ask("*OPC?")
        self.scope.scpi.close()
        self.scpi.close()
        self.scope.program.terminate()
        self.scope.program.wait()
        self.scope.program.stdout.close()
        self.scope.start()
        self.scope.scpi = self.scpi = self.scope.connect()
        self.assertEqual(self.scpi.ask(":CALibrate:PROTected?"), "PROTected")
        for forbidden in (":CALibrate:STARt", ":SYSTem:PRODuction:CALibration:RST"):
            self.scpi.send(forbidden)
            self.assertIn("-258", self.scpi.errors()[0])
        self.assertEqual(self.read_factors(), self.factors)
        self.scope.board("button calibration")
        wait_until(lambda: self.scpi.ask(":CALibrate:PROTected?") == "UNPRotected")

    def test_it_can_be_cancelled(self):
        self.start("clock speed=1", options=())
        self.scpi.send(USERS)
        settings = self.scpi.ask(QUESTIONS)
        other = self.scope.connect()
        self.addCleanup(other.close)
        for cancel, runs in ((lambda: self.scope.board("key press SOFTKEY1"), True),  # a key does no more than that
                             (lambda: self.scope.board("key press RUN_STOP"), True),
                             (lambda: other.send(":STOP"), False)):
            self.scpi.send(":CALibrate:STARt")
            time.sleep(2 * PATIENCE)
            begin = time.monotonic()
            cancel()
            self.assertEqual(self.scpi.ask(QUESTIONS), settings)
            self.assertLess(time.monotonic() - begin, patiently(2))
            self.assertIn("Calibration canceled", self.scpi.errors()[0])
            self.assertIn(" Calibration CANCELED\n", self.report())
            self.assertEqual(self.scpi.ask(":CALibrate:STATus?"), '+0,"Calibrated"')
            time.sleep(0.2)
            self.assertEqual(int(self.scpi.ask(":OPERegister:CONDition?")) & 8 != 0, runs)
        self.assertEqual(self.read_factors(), self.factors)

    def test_another_board(self):
        """Each has its own factors, label and name, and finds them again."""
        root, boards = Instrument.new_root(), {}
        for model in "", "model tarnik channels=4", "model brask digital=0", "":
            self.scope = Instrument(model + "\n", root=root)
            self.scpi = self.scope.connect()
            with self.subTest(model):
                label = "mine" if model in boards else ""
                self.assertEqual(self.scpi.ask(":CALibrate:STATus?;LABel?"), f'+0,"Calibrated";"{label}"')
                self.scpi.send('*RST;:TRIGger:SWEep AUTO;:CALibrate:LABel "mine"')
                self.assertLess(self.average(0.5, 0.1), 0.05)
                identity = self.scpi.ask("*IDN?").split(",")
                self.assertEqual(identity[1], "T500-4" if "tarnik" in model else "V500-4")
                self.assertEqual(boards.setdefault(model, identity), identity)
            self.scpi.close()
            self.scope.stop()
        shutil.rmtree(root)

    def test_a_cable(self):
        self.start()
        self.scope.board("clock speed=1", "input ch1 sine freq=10e6 vpp=2", "input ch2 sine freq=10e6 vpp=1 phase=-36")
        for key in ("UTILITY", "SOFTKEY4", "SOFTKEY2", "SOFTKEY3"):
            self.scope.board(f"key press {key}")
        wait_until(lambda: abs(self.scpi.number(":CHANnel2:PROBe:SKEW?") - 10e-9) < 0.2e-9)
        self.assertAlmostEqual(self.scpi.number(":CHANnel2:PROBe?"), 2, delta=0.02)

        questions = ":CHANnel1:PROBe?;:CHANnel2:PROBe?;PROBe:SKEW?;:CHANnel3:DISPlay?;:ACQuire:TYPE?"
        mine = self.scpi.ask(f"*RST;:CHANnel1:PROBe 10;:CHANnel3:DISPlay ON;{questions}")
        self.scope.board("input ch1 sine freq=200 vpp=2", "input ch2 sine freq=200 vpp=1", "key press SOFTKEY3")
        wait_until(lambda: "AVER" in self.scpi.ask(questions), what="a long measurement")
        self.scpi.ask("*SAV 1;*RST;*OPC?")  # which ends it
        self.assertEqual(self.scpi.ask(f"*RCL 1;{questions}"), mine)


if __name__ == "__main__":
    unittest.main()
