"""Demo signals: what comes out of them, and that the buses' traffic is real."""
import struct
import time
import unittest

from scope import Instrument, InstrumentTest, wait_until


class Demos(InstrumentTest):
    def play(self, signal, *settings):
        self.scpi.send(f":DEMO:FUNCtion {signal};:DEMO:OUTPut ON")
        for setting in settings:
            self.scpi.send(setting)
        self.scpi.ask("*OPC?")

    def test_signals(self):
        """Frequency and levels of some, on both channels."""
        self.scpi.send(":CHANnel2:DISPlay ON;:CHANnel1:OFFSet 0.5;:CHANnel2:OFFSet 0.5")
        for signal, scale, first, second in (
                ("SINE", 1e-7, (5e6, 1.4, -1.4), None),
                ("PHASe", 5e-4, (1e3, 1.15, -1.15), (1e3, 1.15, -1.15)),
                ("RINGingpulse", 1e-6, (500e3, 3.0, -0.6), None),
                ("FFTHarmonics", 5e-4, (1e3, 1.4, -1.4), None),
                ("SHOLd", 1e-7, (6.25e6, 3.3, 0), None),
                ("ACINput", 1e-2, (50, 2.5, -2.5), (50, 0.3, -0.3))):
            self.play(signal, f":TIMebase:SCALe {scale};:DIGitize")
            for channel, expected in (("CHANnel1", first), ("CHANnel2", second)):
                for query, value in zip(("FREQuency", "VMAX", "VMIN"), expected or ()):
                    with self.subTest(signal, channel=channel, query=query):
                        found = self.scpi.number(f":MEASure:{query}? {channel}")
                        self.assertLess(abs(found - value), 0.12 if query != "FREQuency" else value / 50)

    def test_single_pulse(self):
        """Each one that is sent is caught, and begins with its rise."""
        scpi = self.scpi
        scpi.ask("*OPC?")
        self.scope.board("key press HELP", "key press SOFTKEY3")
        scpi.ask(":DEMO:FUNCtion SINGle;:DEMO:OUTPut ON;*OPC?")
        self.scope.board("key press SOFTKEY4")  # auto setup
        wait_until(lambda: scpi.ask(":TRIGger:SWEep?") == "NORM", what="the set-up")
        sends = (lambda: self.scope.board("key press SOFTKEY3"), lambda: scpi.send(":DEMO:FUNCtion SINGle"))
        for send in (*sends, *sends):
            time.sleep(0.2)
            scpi.ask(":TER?")
            send()
            wait_until(lambda: scpi.ask(":TER?") == "+1", what="the pulse")
        scpi.send(":STOP")
        self.assertAlmostEqual(scpi.number(":MEASure:PWIDth? CHANnel1"), 0.8e-6, delta=0.05e-6)

    def test_signals_for_production(self):
        """Frequency and mean at both terminals, until something ends them."""
        self.scpi.send(":CHANnel2:DISPlay ON;:CHANnel2:OFFSet 1;:TIMebase:SCALe 1E-3")
        for signal, frequencies, means in (("BOTH", (2000, 2000), (0, 0)), ("DEMO", (1001.2, 1000), (1.23, 1.23)),
                                           ("HIGH", None, (0, 2.26)), ("ZERO", None, (0, -0.2))):
            self.scpi.send(f":SYSTem:PRODuction:LUG {signal};:DIGitize")
            for i in range(2):
                with self.subTest(signal, channel=i + 1):
                    mean = self.scpi.number(f":MEASure:VAVerage? DISPlay,CHANnel{i + 1}")
                    self.assertAlmostEqual(mean, means[i], delta=0.05)
                    if frequencies:
                        frequency = self.scpi.number(f":MEASure:FREQuency? CHANnel{i + 1}")
                        self.assertAlmostEqual(frequency / frequencies[i], 1, delta=0.01)
        for end in ":DEMO:OUTPut 0", "*RST":
            self.scpi.send(f":SYSTem:PRODuction:LUG ZERO;{end};:CHANnel2:DISPlay ON;:TIMebase:SCALe 1E-3;:DIGitize")
            self.assertAlmostEqual(self.scpi.number(":MEASure:FREQuency? CHANnel2"), 1000, delta=10)

    def test_buses(self):
        """The lister reads what a bus's demo signal says."""
        for signal, setting, scale, level, words in (
                ("CAN", "CAN;CAN:SOURce CHANnel1;SIGNal:BAUDrate 125000", 1e-3, -1.6, ("07F,", "1A5,", "2C0,", "5D3,")),
                ("I2C", "IIC;IIC:SOURce:CLOCk CHANnel1;DATA CHANnel2", 1e-3, 1.2, ("29W", "29R")),
                ("ARINc", "A429;A429:SOURce CHANnel1", 2e-4, 1.2, ("115", "106"))):
            self.scpi.send("*RST;:CHANnel2:DISPlay ON")
            self.play(signal, f":TIMebase:SCALe {scale}", f":TRIGger:LEVel {level},CHANnel1",
                      f":TRIGger:LEVel {level},CHANnel2", f":SBUS1:MODE {setting}", ":SBUS1:DISPlay ON",
                      ":LISTer:DISPlay SBUS1",
                      ":TRIGger:LEVel:HIGH 1.2,CHANnel1", ":TRIGger:LEVel:LOW -1.2,CHANnel1")
            self.scpi.ask(":DIGitize;*OPC?")
            listed = self.scpi.block(":LISTer:DATA?").decode()
            with self.subTest(signal, listed=listed[:400]):
                for word in words:
                    self.assertIn(word, listed)

    def test_demonstrations(self):
        """Softkeys begin an application's list, Next and the knob go on in it; all show what they are about."""
        scpi, board = self.scpi, self.scope.board
        scpi.ask("*OPC?")
        board("key press HELP", "key press SOFTKEY5", "key press SOFTKEY2")
        for turn, triggers in (None, "RUNT"), ("key press SOFTKEY2", "TRAN"), ("knob ENTRY +1", "GLIT"), \
                ("knob ENTRY +1", "DEL"):
            if turn:
                board(turn)
            wait_until(lambda: scpi.ask(":TRIGger:MODE?") == triggers, what=triggers)
            scpi.ask(":TER?")
            wait_until(lambda: scpi.ask(":TER?") == "+1", what="a trigger")
        board("key press SOFTKEY6")
        wait_until(lambda: scpi.ask(":DEMO:OUTPut?") == "0", what="the end")
        board("key press SOFTKEY3")
        wait_until(lambda: scpi.ask(":DEMO:FUNCtion?") == "UPD", what="the spectrum")
        self.assertGreater(scpi.number(":MEASure:VMAX? FUNCtion"), -20)  # the clock's first harmonic

    def test_power_demonstrations(self):
        """Each runs from the menu to its result."""
        self.scpi.ask("*OPC?")
        self.scope.board("key press HELP", "key press SOFTKEY5", "key press SOFTKEY4")
        wait_until(lambda: self.scpi.ask(":CHANnel1:DISPlay?") == "0", what="the advice that comes first")

        def go_on(demo):
            self.scope.board("key press SOFTKEY2")
            wait_until(lambda: self.scpi.ask(":DEMO:FUNCtion?;:POWer:ANALysis?") == demo, what=demo)

        def wait_for_analysis():
            """Some are applied several times."""
            wait_until(lambda: int(self.scpi.ask(":PWRRegister?")) & 2, what="the analysis")
            while time.sleep(0.3) or int(self.scpi.ask(":PWRRegister?")):
                pass

        self.scpi.ask(":PWRRegister?")
        for demo, query, expected in (
                ("ACIN;QUAL", "FACTor? CHANnel1,CHANnel2", 0.687), ("ACIN;HARM", "VRMS? CHANnel2", 0.9),
                ("INR;INR", "PCURrent? CHANnel2", 3.1),
                ("SWIT;SWIT", "ELOSs? FUNCtion", 1.79e-6), ("SWIT;SLEW", "VMAX? FUNCtion", 36.5e6),
                ("MOD;MOD", "VMAX? FUNCtion", 69), ("RIPP;RIPP", "RIPPle? CHANnel1", 0.118),
                ("TON;ONOF", "ONTime? CHANnel1,CHANnel2", 50.6e-3),
                ("TOFF;ONOF", "OFFTime? CHANnel2,CHANnel1", 100e-3), ("PTR;TRAN", "TRESponse? CHANnel1", 2.02e-6)):
            go_on(demo)
            if demo[:2] in ("TO", "PT", "IN"):
                wait_until(lambda: not self.is_running(), what="what happens once")
            else:
                wait_for_analysis()
            with self.subTest(demo):
                self.assertLess(abs(self.scpi.number(f":MEASure:{query}") / expected - 1), 0.05)
        go_on("PSRR;PSRR")
        self.scope.board("key press SOFTKEY6")  # cancel
        wait_until(lambda: not self.is_running(), what="the end of the sweep")
        self.assertEqual(self.scpi.errors(), [])

    def test_guided(self):
        """Steps with their softkeys; the stored bursts are looked at in the menu for them."""
        self.scpi.ask("*OPC?")
        self.scope.board("key press HELP", "key press SOFTKEY6", "key press SOFTKEY4")
        wait_until(lambda: self.scpi.ask(":DEMO:FUNCtion?") == "RFB", what="bursts")
        self.scope.board("key press SOFTKEY1")
        wait_until(lambda: self.scpi.number(":WAVeform:SEGMented:COUNt?") == 1000, 20, "the stored bursts")
        self.assertEqual(self.scpi.ask(":DEMO:OUTPut?"), "1")

    def test_leaving(self):
        """Whatever ends a demonstration: the inputs and what the user had are there again, or what has replaced it."""
        scpi, board = self.scpi, self.scope.board
        mine = (":TIMebase:SCALe?;:DISPlay:INTensity:WAVeform?;:CHANnel1:PROBe?;UNITs?;:CHANnel2:DISPlay?;"
                ":TRIGger:MODE?;:WGEN:FREQuency?;VOLTage?;OUTPut?;ARBitrary:DATA:ATTRibute:POINts?;:DEMO:OUTPut?")
        guided, listed = "SOFTKEY6", "SOFTKEY5"
        for menu, demo, leave in (
                (guided, "SOFTKEY1", "TRIGGER"), (guided, "SOFTKEY1", "MENU_OFF"), (guided, "SOFTKEY2", "TRIGGER"),
                (guided, "SOFTKEY3", "MENU_OFF"), (guided, "SOFTKEY4 SOFTKEY1", "TRIGGER"),
                (guided, "SOFTKEY5", "ACQUIRE"), (guided, "SOFTKEY5", "MENU_OFF"), (guided, "SOFTKEY6", "SOFTKEY6"),
                (guided, "SOFTKEY6", "DFLT_SETUP"), (guided, "SOFTKEY2 SOFTKEY3 SOFTKEY1", "SOFTKEY6"),
                (guided, "SOFTKEY2", "*RST"), (listed, "SOFTKEY1", "*RCL 3"), (listed, "SOFTKEY1", "SOFTKEY6"),
                (listed, "SOFTKEY2", "TRIGGER"), (listed, "SOFTKEY3", "MENU_OFF"), (listed, "SOFTKEY4", "SOFTKEY6"),
                (listed, "SOFTKEY5", "DFLT_SETUP")):
            scpi.send("*RST")
            scpi.socket.sendall(b":WGEN:ARBitrary:DATA #228" + struct.pack("<7f", 1, .5, 0, -1, 0, .3, .4) + b"\n")
            scpi.ask(":WGEN:FREQuency 1234;VOLTage 2;OUTPut 1;:TIMebase:SCALe 2E-4;:DISPlay:INTensity:WAVeform 70;"
                     ":CHANnel1:PROBe 100;UNITs AMPere;*SAV 3;*OPC?")
            before = scpi.ask(mine)
            board("key press HELP", f"key press {menu}")
            for key in demo.split():
                at = scpi.ask(mine)
                board(f"key press {key}")
                wait_until(lambda: scpi.ask(mine) != at, what="the demonstration")
            if demo == "SOFTKEY6":
                for _ in range(11):  # as far as its own shape
                    board("key press SOFTKEY1")
                wait_until(lambda: scpi.ask(":WGEN:FUNCtion?") == "ARB", what="the shape")
            if leave[0] == "*":
                scpi.ask(f"{leave};*OPC?")
            board("key press TRIGGER" if leave[0] == "*" else f"key press {leave}")
            with self.subTest(menu, demo=demo, leave=leave):
                if leave in ("DFLT_SETUP", "*RST"):
                    before = before.replace("2.0E-04;70", "1.0E-04;50")
                wait_until(lambda: scpi.ask(mine) == before, what=before)
                self.assertAlmostEqual(scpi.number(":MEASure:FREQuency? CHANnel1"), 5000, delta=20)
        scpi.send(":CHANnel1:PROBe 1;UNITs VOLT")

    def test_leaving_a_bus(self):
        """The user's list is there again, and the digital channels where they were."""
        scpi, board = self.scpi, self.scope.board
        mine = ":LISTer:DISPlay?;:DIGital0:POSition?;:DIGital3:POSition?"
        before = scpi.ask(f":POD1:DISPlay ON;:SBUS1:DISPlay ON;:LISTer:DISPlay SBUS1;{mine}")
        board("key press HELP", "key press SOFTKEY5", "key press SOFTKEY1")
        wait_until(lambda: scpi.ask(":DEMO:OUTPut?") == "1", what="the demonstration")
        board("key press TRIGGER")
        wait_until(lambda: scpi.ask(":DEMO:OUTPut?") == "0", what="its end")
        self.assertEqual(scpi.ask(mine), before)

    def test_end(self):
        """The defaults end a demonstration, and the front socket is silent while one plays."""
        self.play("SINE", ":TIMebase:SCALe 1E-7")
        self.assertEqual(self.scpi.ask(":DEMO:OUTPut?"), "1")
        self.scpi.send("*RST")
        wait_until(lambda: self.scpi.ask(":DEMO:OUTPut?") == "0", what="the end of the demonstration")

    def test_undone_autoscale(self):
        """A training signal goes on."""
        self.play("SINE")
        for key, scale in ("AUTOSCALE", 5e-8), ("SOFTKEY1", 1e-4):
            self.scope.board(f"key press {key}")
            wait_until(lambda: self.scpi.number(":TIMebase:SCALe?") == scale, what=key)
            self.assertEqual(self.scpi.ask(":DEMO:OUTPut?"), "1")

    def test_stopped(self):
        """Its record is gone, and no numbers come from the demonstration's."""
        self.scpi.ask(":STOP;*OPC?")
        self.scope.board("key press HELP", "key press SOFTKEY5", "key press SOFTKEY2")
        wait_until(lambda: self.scpi.ask(":TRIGger:MODE?") == "RUNT" and self.is_running(), what="the demonstration")
        self.scope.board("key press SOFTKEY6")
        wait_until(lambda: self.scpi.ask(":TRIGger:MODE?") == "EDGE", what="its end")
        self.assertFalse(self.is_running())
        self.assertGreater(self.scpi.number(":MEASure:FREQuency? CHANnel1"), 9e37)

    def test_probes(self):
        """The volts of a demonstration are true, whatever hangs there."""
        for probe, factor in (("none", 100), ("plain10", 10), ("passive10", 10)):
            self.scope.board(f"probe 1 {probe}")
            self.scpi.ask(f":CHANnel1:PROBe {factor};*OPC?")
            self.scope.board("key press HELP", "key press SOFTKEY6", "key press SOFTKEY1")
            wait_until(lambda: self.scpi.ask(":DEMO:FUNCtion?") == "UPD", what="the clock")
            with self.subTest(probe):  # a few of its pulses are higher
                wait_until(lambda: abs(self.scpi.number(":MEASure:VTOP? CHANnel1") - 2.0) < 0.1, what="its top")
            self.scope.board("key press SOFTKEY6")
            wait_until(lambda: self.scpi.number(":CHANnel1:PROBe?") == factor, what="the factor")
        self.scope.board("probe 1 none")
        wait_until(lambda: self.scpi.ask(":CHANnel1:PROBe:ID?") == "NONE", what="nothing")
        self.scpi.send(":CHANnel1:PROBe 1")


class PowerOff(unittest.TestCase):
    def test_during_a_demonstration(self):
        """The next start has the user's settings."""
        first = Instrument()
        first.scpi.ask(":TIMebase:SCALe 2E-4;*OPC?")
        first.board("key press HELP", "key press SOFTKEY6", "key press SOFTKEY2")
        wait_until(lambda: first.scpi.ask(":CHANnel2:DISPlay?") == "1", what="mixed signals")
        first.own_root = False
        first.stop()
        second = Instrument(root=first.root)
        second.own_root = True
        self.assertEqual(second.scpi.ask(":TIMebase:SCALe?;:CHANnel2:DISPlay?"), "2.0E-04;0")
        second.stop()


if __name__ == "__main__":
    unittest.main(verbosity=2)
