"""The voltmeter against the signals that the board was asked for, beside whatever the instrument acquires."""
import math
import time
import unittest

from scope import PATIENCE, InstrumentTest, picture, wait_until, waveform

NONE = 9.9e37
RMS = {"sine": 1 / math.sqrt(2), "square": 1, "triangle": 1 / math.sqrt(3)}  # of an amplitude of 1


class Voltmeter(InstrumentTest):
    def setUp(self):
        super().setUp()
        self.scope.board("input ch1 sine freq=1000 vpp=2", "input ch2 open")
        self.scpi.send(":CHANnel1:SCALe 1;:CHANnel2:SCALe 1;:TRIGger:SOURce CHANnel1")

    def reads(self, wanted, delta, query=":DVM:CURRent?", seconds=4):
        """A second and a half are enough for a new signal, but tests share a computer."""
        wait_until(lambda: abs(self.scpi.number(query) - wanted) <= delta, seconds, f"{wanted} from {query}")

    def test_known_signals(self):
        self.scpi.send(":DVM:SOURce CHANnel2;ENABle 1")
        for shape, frequency, vpp, offset in (("sine", 20, 6, 1), ("triangle", 1234.5, 4, -2), ("square", 1e5, 2, 0.5),
                                              ("sine", 10e3, 1, 3)):
            with self.subTest(shape=shape, frequency=frequency):
                self.scope.board(f"input ch2 {shape} freq={frequency} vpp={vpp} offset={offset}")
                self.scpi.send(f":TRIGger:LEVel {offset + 0.1},CHANnel2")
                ac, code = vpp / 2 * RMS[shape], 0.04
                for mode, volts, share in (("ACRMs", ac, 0.03 * ac), ("DC", offset, 0.08 * vpp / 2),
                                           ("DCRMs", math.hypot(ac, offset), 0.03 * math.hypot(ac, offset))):
                    self.scpi.send(f":DVM:MODE {mode}")
                    self.reads(volts, share + code / 4)
                self.reads(frequency, 1e-4 * frequency, ":DVM:FREQuency?")
                self.assertAlmostEqual(self.scpi.number(":MEASure:COUNter? CHANnel2"), frequency, delta=1e-4 * frequency)
        self.scpi.send(":DVM:MODE DC")
        self.reads(3, 0.06)
        # What was read with another sign or factor is no answer.
        for change, wanted in ("INVert 1", -3), ("PROBe 10", -30), ("PROBe 1;INVert 0", 3):
            self.assertAlmostEqual(self.scpi.number(f":CHANnel2:{change};:DVM:CURRent?"), wanted, delta=0.9)

    def test_no_signal_is_in_step_with_it(self):
        self.scpi.send(":TRIGger:LEVel 0.5;:DVM:SOURce CHANnel1;MODE DC;ENABle 1")
        for frequency in 1e4, 10862, 1e7:
            self.scope.board(f"input ch1 sine freq={frequency} vpp=2 offset=0.5")
            self.reads(frequency, 1e-4 * frequency, ":DVM:FREQuency?")
            self.reads(0.5, 0.01)  # nothing of the last signal any more
            means = []
            for _ in range(10):
                means.append(self.scpi.number(":DVM:CURRent?"))
                time.sleep(0.2)
            self.assertLess(max(abs(mean - 0.5) for mean in means), 0.015, (frequency, means))

    def test_beside_every_acquisition(self):
        self.scope.board("input ch2 sine freq=2e6 vpp=4 offset=0.5")
        self.scpi.send(":DVM:SOURce CHANnel2;ENABle 1")
        for settings in (":CHANnel2:DISPlay 0", ":CHANnel2:DISPlay 1", ":CHANnel3:DISPlay 1;:CHANnel4:DISPlay 1",
                         ":TIMebase:SCALe 5", ":TIMebase:SCALe 1E-4;:ACQuire:TYPE AVERage", ":ACQuire:TYPE HIREsolution"):
            with self.subTest(settings):
                self.scpi.send(":DVM:ENABle 0;" + settings + ";:DVM:ENABle 1")
                self.reads(math.sqrt(2), 0.05)
                self.reads(2e6, 100, ":DVM:FREQuency?")

    def test_a_stopped_record_stays(self):
        self.scpi.ask(":DIGitize CHANnel1;*OPC?")
        before = waveform(self.scpi, "CHANnel1")[1]
        self.scope.board("input ch2 sine freq=1000 vpp=4")
        self.scpi.send(":DVM:SOURce CHANnel2;ENABle 1")
        self.reads(math.sqrt(2), 0.05)
        self.assertEqual(before.tolist(), waveform(self.scpi, "CHANnel1")[1].tolist())

    def test_no_number_for_what_cannot_be_read(self):
        self.scpi.send(":DVM:SOURce CHANnel2;ENABle 1;MODE DC;:TRIGger:LEVel 1,CHANnel2")
        for signal in ("dc offset=30", "dc offset=-30", "sine freq=50 vpp=11"):
            with self.subTest(signal):
                self.scope.board("input ch2 dc offset=1")
                self.reads(1, 0.02)
                self.scope.board("input ch2 " + signal)
                self.reads(NONE, 0)
                self.assertEqual({self.scpi.number(":DVM:CURRent?") for _ in range(500)}, {NONE})
                self.assertEqual(self.scpi.number(":DVM:FREQuency?"), NONE)
        self.scope.board("input ch2 sine freq=1000 vpp=2 offset=1")
        self.reads(1000, 0, ":DVM:FREQuency?")
        self.scope.board("input ch2 dc offset=2")
        self.reads(2, 0.02)
        self.reads(NONE, 0, ":DVM:FREQuency?", 8)

    def test_range_follows_the_signal(self):
        self.scpi.send(":DVM:SOURce CHANnel2;ENABle 1;MODE ACRMs;ARANge 1")
        for vpp, offset in ((30, 0), (0.02, 0), (2, 20)):
            with self.subTest(vpp=vpp, offset=offset):
                self.scope.board(f"input ch2 sine freq=1000 vpp={vpp} offset={offset}")
                wanted = vpp / 2 / math.sqrt(2)
                self.reads(wanted, 0.03 * wanted, seconds=12)
                time.sleep(1)
                scale = self.scpi.ask(":CHANnel2:SCALe?")
                time.sleep(1)
                self.assertEqual(self.scpi.ask(":CHANnel2:SCALe?"), scale)

    def test_stays_on(self):
        self.scope.board("input ch1 sine freq=1000 vpp=2 offset=1")
        self.scpi.ask(":DVM:ENABle 1;:TRIGger:LEVel:ASETup;:AUToscale;*OPC?")
        self.assertEqual(self.scpi.ask(":DVM:ENABle?"), "1")
        self.scpi.send(":DVM:MODE DC")
        self.reads(1, 0.05)

    def test_follows_on_the_screen(self):
        self.scpi.send(":DVM:ENABle 1;MODE DC")
        self.reads(0, 0.05)
        panel = picture(self.scpi)[40:120, 660:798]
        self.scope.board("input ch1 dc offset=3")
        wait_until(lambda: (picture(self.scpi)[40:120, 660:798] != panel).any(), 3, "another number")


if __name__ == "__main__":
    unittest.main(verbosity=2)
