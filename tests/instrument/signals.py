"""Known signals: their volts, the level at which they trigger, and the event that each trigger mode picks out."""
import time
import unittest

import numpy

from scope import InstrumentTest, wait_until, waveform


def pulse(width, vpp=4, offset=0):
    return f"input ch1 pulse width={width} freq=1e4 vpp={vpp} offset={offset}"


def square(channel, frequency, more=""):
    return f"input ch{channel} square freq={frequency} vpp=4 {more}"


HIGH, LOW = "input ch2 dc offset=2", "input ch2 dc offset=-2"
GLITCH = "MODE GLITch;GLITch:SOURce CHANnel1;"
PATTERN = "MODE PATTern;PATTern:FORMat ASCii;:TRIGger:PATTern "
ONE = PATTERN + f'"1{"X" * 19}";:TRIGger:PATTern:'
TWO_LEVELS = ";:TRIGger:LEVel:HIGH 1,CHANnel1;LOW -1,CHANnel1"
RUNT = "MODE RUNT;RUNT:SOURce CHANnel1;POLarity "
TRANSITION = "MODE TRANsition;TRANsition:SOURce CHANnel1;SLOPe "
HOLD = "MODE SHOLd;SHOLd:SOURce:CLOCk CHANnel1;DATA CHANnel2;:TRIGger:SHOLd:SLOPe POSitive;TIME:SETup 1E-7;HOLD 1E-8"
BURST = "MODE EBURst;EBURst:SOURce CHANnel1;SLOPe POSitive;IDLE 1E-6;COUNt "
DELAY = ("MODE DELay;DELay:ARM:SOURce CHANnel1;SLOPe POSitive;:TRIGger:DELay:TDELay:TIME 1E-6;"
         ":TRIGger:DELay:TRIGger:SOURce CHANnel2;SLOPe POSitive;COUNt 3")
SEQUENCE = ("MODE SEQuence;SEQuence:EDGE1 CHANnel1,POSitive;EDGE2 CHANnel2,NEGative;FIND EDGE1;TRIGger EDGE2;"
            "RESet NONE")

# Settings; the signals with the event; channel, volts and direction at the trigger; signals that only come near.
MODES = [
    ("MODE EDGE;COUPling LFReject;LEVel 0", ["input ch1 sine freq=1e6 vpp=4"], (1, 0, 1),
     [["input ch1 sine freq=1000 vpp=4"]]),
    (GLITCH + "POLarity POSitive;QUALifier LESSthan;LESSthan 1E-6", [pulse(.95e-6)], (1, 0, -1), [[pulse(1.05e-6)]]),
    (GLITCH + "POLarity POSitive;QUALifier GREaterthan;GREaterthan 1E-6", [pulse(1.05e-6)], (1, 0, -1),
     [[pulse(.95e-6)]]),
    (GLITCH + "POLarity NEGative;QUALifier RANGe;RANGe 2E-6,1E-6", [pulse(98.5e-6)], (1, 0, 1),
     [[pulse(99.1e-6)], [pulse(97.9e-6)], [pulse(1.5e-6)]]),
    (PATTERN + f'"10{"X" * 18}"', ["input ch1 dc offset=2", square(2, 1000)], (2, 0, -1),
     [["input ch1 dc offset=-2", square(2, 1000)], ["input ch1 dc offset=2", HIGH]]),
    (PATTERN + f'"R1{"X" * 18}"', [square(1, 1000), HIGH], (1, 0, 1), [[square(1, 1000), LOW]]),
    (ONE + "QUALifier INRange;RANGe 2E-6,1E-6", [pulse(1.5e-6)], (1, 0, -1), [[pulse(.95e-6)], [pulse(2.05e-6)]]),
    (ONE + "QUALifier OUTRange;RANGe 2E-6,1E-6", [pulse(.95e-6)], (1, 0, -1), [[pulse(1.5e-6)]]),
    (TRANSITION + "POSitive;QUALifier GREaterthan;TIME 1E-6" + TWO_LEVELS, [square(1, 1e4, "edge=2.2e-6")], (1, 1, 1),
     [[square(1, 1e4, "edge=1.8e-6")]]),
    (TRANSITION + "NEGative;QUALifier LESSthan;TIME 1E-6" + TWO_LEVELS, [square(1, 1e4, "edge=1.8e-6")], (1, -1, -1),
     [[square(1, 1e4, "edge=2.2e-6")]]),
    (RUNT + "POSitive;QUALifier NONE" + TWO_LEVELS, [pulse(1e-6, 2, -1)], (1, -1, -1),
     [[pulse(1e-6)], [pulse(1e-6, .8, -2)], [pulse(1e-6, 2, 1)]]),
    (RUNT + "NEGative;QUALifier NONE" + TWO_LEVELS, [pulse(99e-6, 2, 1)], (1, 1, 1), [[pulse(99e-6)]]),
    (HOLD, [square(1, 1e6), square(2, 5e5, "phase=9")], (1, 0, 1), [[square(1, 1e6), square(2, 5e5, "phase=27")]]),
    (BURST + "1", [square(1, 4.5e5)], (1, 0, 1), [[square(1, 5.5e5)]]),
    (f'MODE OR;OR "XF{"X" * 18}"', [square(1, 1000), square(2, 1e4)], (2, 0, -1), [[square(1, 1000), HIGH]]),
    (DELAY, [square(1, 1e4), square(2, 1e6, "phase=90")], (2, 0, 1), [["input ch1 open", square(2, 1e6)]]),
    (SEQUENCE, [square(1, 1e5), square(2, 1e6)], (2, 0, -1),
     [["input ch1 open", square(2, 1e6)], [square(1, 1e5), HIGH]]),
    ("MODE TV;TV:SOURce CHANnel1;STANdard NTSC;MODE LINEField1;:TRIGger:TV:LINe 20", ["input ch1 video ntsc vpp=2"],
     (1, -.3, -1), [["input ch1 pulse freq=15734 width=58.8e-6 vpp=2"]]),
]


class Signals(InstrumentTest):
    def setUp(self):
        super().setUp()
        self.scope.board("input ch1 open", "input ch2 open")
        self.scpi.ask("*OPC?")

    def is_stopped(self):
        return int(self.scpi.ask(":OPERegister:CONDition?")) & 8 == 0

    def near_trigger(self, channel, seconds):
        """Volts at the trigger, and whether they rise or fall there."""
        times, volts = waveform(self.scpi, f"CHANnel{channel}")
        slope, level = numpy.polyfit(*(row[numpy.abs(times) <= seconds] for row in (times, volts)), 1)
        return level, numpy.sign(slope)

    def test_known_levels(self):
        self.scpi.send(":TRIGger:SWEep AUTO;:TIMebase:SCALe 1E-5")
        for impedance, scales in (("ONEMeg", (1e-3, 2e-3, 7e-3, .01, .034, .1, .77, 1, 5)), ("FIFTy", (1e-3, .13, 1))):
            for scale in scales:
                for offset, height in ((0, 3), (0, -3), (2.5, -3.5), (-6, 2)):
                    with self.subTest(impedance=impedance, scale=scale, offset=offset, height=height):
                        volts = (offset + height) * scale
                        self.scope.board(f"input ch1 dc offset={volts}")
                        self.scpi.send(f":CHANnel1:IMPedance {impedance};SCALe {scale};OFFSet {offset * scale}")
                        self.scpi.send(":DIGitize CHANnel1")
                        self.assertAlmostEqual(self.scpi.number(":MEASure:VAVerage? DISPlay,CHANnel1") / scale,
                                               volts / scale, delta=0.02 * 8)

    def test_trigger_level(self):
        slopes = {"POSitive": [1], "NEGative": [-1], "EITHer": [1, -1], "ALTernate": [1, -1]}
        self.scpi.send(":TRIGger:SWEep NORMal;:TIMebase:SCALe 2E-5")
        for scale in (.01, .13, 5):
            self.scope.board(f"input ch1 triangle freq=1000 vpp={6 * scale}")
            for inverted, reject, level in ((0, 0, .6), (1, 0, -1.5), (0, 1, -1.5), (1, 1, .6)):
                for slope, directions in slopes.items():
                    with self.subTest(scale=scale, inverted=inverted, reject=reject, slope=slope):
                        self.scpi.send(f":CHANnel1:INVert {inverted};SCALe {scale};:TRIGger:NREJect {reject}")
                        self.scpi.send(f":TRIGger:SLOPe {slope};LEVel {level * scale}")
                        seen = []
                        for _ in range(2):
                            self.scpi.send(":DIGitize CHANnel1")
                            volts, direction = self.near_trigger(1, 1e-5)
                            self.assertAlmostEqual(volts / scale, level, delta=0.1)
                            self.assertIn(direction, directions)
                            seen.append(direction)
                        if slope == "ALTernate":
                            self.assertNotEqual(*seen)

    def test_triggers_at_the_rear_output(self):
        """A pulse for each, shortly after it; a counter there counts them."""
        self.scope.board("input ch1 pulse freq=20 width=1e-6 vpp=2", "input ch2 calibrator")
        self.addCleanup(self.scope.board, "input ch2 open")
        self.scpi.send(":TRIGger:SWEep NORMal;:TRIGger:LEVel 0.5;:TRIGger:LEVel 1,CHANnel2;:CHANnel2:DISPlay 1;"
                       ":TIMebase:SCALe 1E-7;:DVM:SOURce CHANnel2;MODE FREQuency;ENABle 1")
        wait_until(lambda: abs(self.scpi.number(":DVM:FREQuency?") - 20) < 0.1, what="20 triggers a second")
        self.scpi.send(":DVM:ENABle 0;:DIGitize")
        self.assertAlmostEqual(self.scpi.number(":MEASure:TEDGe? +1,CHANnel2"), 30e-9, delta=2e-9)
        self.assertAlmostEqual(self.scpi.number(":MEASure:PWIDth? CHANnel2"), 100e-9, delta=3e-9)
        self.scpi.send(":RUN;:DVM:ENABle 1")
        wait_until(lambda: self.scpi.number(":DVM:FREQuency?") < 1000, what="triggers again")
        self.scope.board("input ch1 open")
        time.sleep(1)
        self.scope.board("input ch2 square freq=5000 vpp=4")  # after pulses that have ended
        wait_until(lambda: abs(self.scpi.number(":DVM:FREQuency?") - 5000) < 5, what="another signal")

    def test_modes_find_their_event_only(self):
        for settings, event, (channel, level, direction), neighbours in MODES:
            with self.subTest(settings):
                self.scpi.send("*RST;:CHANnel2:DISPlay ON;:CHANnel1:SCALe 1;:CHANnel2:SCALe 1;:TIMebase:SCALe 2E-7")
                self.scpi.ask(f":TRIGger:SWEep NORMal;{settings};*OPC?")
                for signals in neighbours:
                    self.scope.board("input ch1 open", "input ch2 open", *signals)
                    self.scpi.ask(":SINGle;*OPC?")
                    time.sleep(0.15)
                    self.assertFalse(self.is_stopped(), signals)
                    self.scpi.ask(":STOP;*OPC?")
                self.scope.board("input ch1 open", "input ch2 open", *event)
                self.scpi.ask(":SINGle;*OPC?")
                wait_until(self.is_stopped, 5, "the event")
                volts, slope = self.near_trigger(channel, 2e-8)
                self.assertEqual(slope, direction)
                self.assertAlmostEqual(volts, level, delta=1.5)


if __name__ == "__main__":
    unittest.main(verbosity=2)
