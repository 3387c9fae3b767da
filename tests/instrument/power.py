"""Power measurements of the supply on the bench, with channels and functions set up by hand."""
import math
import time
import unittest

from scope import PATIENCE, SLOWNESS, InstrumentTest, picture, wait_until

SIGNALS = ("mainsvoltage", "mainscurrent", "outputvoltage", "outputcurrent")


class Supply(InstrumentTest):
    """A power supply on the bench, wired to the channels."""

    def setUp(self):
        super().setUp()
        self.scope.board(f"clock speed={1 / SLOWNESS}")
        self.supply("on")

    def tearDown(self):
        self.scope.board("probe 1 none", *(f"input ch{channel} open" for channel in range(1, 5)))
        wait_until(lambda: self.scpi.number(":CHANnel1:PROBe?") == 1, what="the probe to be gone")
        super().tearDown()

    def supply(self, *lines):
        self.scope.board(*(f"supply {line}" for line in lines))

    def divide(self, ratio):
        """The voltage comes through a probe, which the instrument takes a moment to recognise."""
        self.scope.board(f"probe 1 passive{ratio}")
        wait_until(lambda: self.scpi.number(":CHANnel1:PROBe?") == ratio, what="the probe")

    def wire(self, *signals):
        self.scope.board(*(f"input ch{i + 1} {signal}" for i, signal in enumerate(signals)))

    def show(self, signals, scales, timebase, power="SOURce1 CHANnel1;SOURce2 CHANnel2"):
        """Voltage and current, and their product as function 1."""
        self.scope.board(*(f"input ch{i + 1} {signal}" for i, signal in enumerate(signals)))
        for i, (scale, unit) in enumerate(scales):
            self.scpi.send(f":CHANnel{i + 1}:DISPlay ON;UNITs {unit};SCALe {scale}")
        self.scpi.send(f":POWer:ENABle ON;:TIMebase:SCALe {timebase};:TRIGger:SWEep AUTO")
        if power:
            self.scpi.send(f":FUNCtion:OPERation MULTiply;{power};DISPlay ON;AUToscale")
        self.scpi.ask(":DIGitize;*OPC?")

    def check(self, *expected):
        for query, value, tolerance in expected:
            with self.subTest(query):
                self.assertLess(abs(self.scpi.number(f":MEASure:{query}") - value), tolerance)


class Power(Supply):
    def test_quality(self):
        for values, real, apparent, reactive, angle, crest in (
                ("mains=230 freq=50 current=1 lag=30 h3=20 h5=10", 199.2, 235.7, 126, 32.3, 1.24),
                ("mains=120 freq=60 current=3 lag=60 h3=0 h5=0", 180, 360, 311.8, 60, 1.414)):
            self.supply(values)
            time.sleep(0.2 * SLOWNESS)  # the load changes shortly after the command
            self.divide(100)
            current = 0.5 if "current=1" in values else 2
            self.show(SIGNALS[:2], ((100, "VOLT"), (current, "AMPere")), 5e-3)
            self.check(("REAL?", real, 0.03 * real), ("REAL? FUNCtion", real, 0.03 * real),
                       ("APParent? CHANnel1,CHANnel2", apparent, 0.03 * apparent),
                       ("REACtive? CHANnel1,CHANnel2", reactive, 0.03 * reactive),
                       ("FACTor? CHANnel1,CHANnel2", real / apparent, 0.02), ("ANGLe? CHANnel1,CHANnel2", angle, 2),
                       ("CRESt? CHANnel2", crest, 0.03 * crest))
        self.scpi.send(":FUNCtion:OPERation ADD")
        self.check(("REAL?", 9.9e37, 1e30), ("FACTor? CHANnel1,CHANnel2", 9.9e37, 1e30))

    def test_harmonics(self):
        def check(distortion, expected):
            lines = self.scpi.block(":POWer:HARMonics:DATA?").decode().splitlines()[1:]
            values = [float(line.split(",")[1]) for line in lines]
            for number, value in enumerate(values, 1):
                wanted = expected.get(number, 0)
                self.assertLess(abs(value - wanted), 0.03 * wanted + 0.003 * expected[1], number)
            self.assertLess(abs(self.scpi.number(":POWer:HARMonics:THD?") - distortion), 1)
            return [line.split(",")[4] for line in lines]

        self.addCleanup(self.supply, "h7=0 h40=0")
        self.divide(100)
        self.scpi.send(":CHANnel2:UNITs AMPere")
        for values, line, distortion, expected in (
                ("mains=230 freq=50 current=1 lag=30 h3=20 h5=10", "HERTz50", 22.4, {1: 1, 3: 0.2, 5: 0.1}),
                ("mains=120 freq=59.9 current=3 lag=0 h3=0 h5=0 h40=5", "HERTz60", 5, {1: 3, 40: 0.15})):
            self.supply(values)
            self.scope.board("input ch1 mainsvoltage", "input ch2 mainscurrent")
            self.scpi.send(f":POWer:HARMonics:LINe {line};:POWer:SIGNals:AUTosetup HARMonics;:POWer:HARMonics:APPLy")
            states = check(distortion, expected)
            self.assertEqual([states[0], states[2]], ["Non Spec", "Pass"])
        self.assertEqual(states[39], "Fail")
        self.assertEqual(self.scpi.ask(":POWer:HARMonics:STATus?"), "FAIL")
        shown = self.table()
        wait_until(lambda: (self.table() != shown).any(), what="the table to follow the acquisitions")
        self.supply("h40=0 h7=10")
        self.soon(lambda: check(10, {1: 3, 7: 0.3}))

    def test_a_verdict_holds_for_the_current_that_is_there(self):
        def expect(status, row="", current=None):
            def check():
                third = self.scpi.block(":POWer:HARMonics:DATA?").decode().splitlines()[3].split(",")
                self.assertEqual(self.scpi.ask(":POWer:HARMonics:STATus?"), status)
                self.assertIn(row, third[4])
                if current:
                    self.assertAlmostEqual(float(third[1]), current, delta=0.03 * current)
            self.soon(check)

        self.supply("mains=230 freq=50 current=1 lag=0 h3=30 h5=0")
        self.divide(100)
        self.wire("mainsvoltage", "mainscurrent")
        self.scpi.send(":CHANnel2:UNITs AMPere;:POWer:SIGNals:CYCLes:HARMonics 5;"
                       ":POWer:SIGNals:AUTosetup HARMonics;:POWer:HARMonics:APPLy")
        expect("PASS", "Pass")
        self.scpi.send(":CHANnel2:PROBe 10")
        expect("FAIL", "Fail", 3)
        self.scpi.send(":CHANnel2:PROBe 1")
        self.supply("current=4")  # more than the channel shows
        expect("FAIL", "Clipped")
        self.check(("VMAX? FUNCtion", 9.9e37, 1e30))
        self.scpi.send(":CHANnel2:SCALe 2;:FUNCtion:OFFSet -90")  # the peaks of the spectrum lie above the screen
        expect("FAIL", "Pass", 1.2)  # since the beginning
        for change, status in (("SIGNals:SOURce:CURRent1 CHANnel3", "UNT"), ("SIGNals:SOURce:CURRent1 CHANnel2", "PASS"),
                               ("HARMonics:STANdard C", "UNT"), ("HARMonics:APPLy", "FAIL")):
            self.scpi.send(f":POWer:{change}")
            with self.subTest(change):
                expect(status)

    def table(self):
        return picture(self.scpi)[40:200, 20:640]

    def test_no_current(self):
        """What was read before goes, and the instrument goes on."""
        self.supply("mains=230 freq=50 current=1 lag=0 h3=0 h5=0")
        self.divide(100)
        self.wire("mainsvoltage", "mainscurrent")
        self.scpi.send(":CHANnel2:UNITs AMPere;:POWer:SIGNals:AUTosetup HARMonics;:POWer:HARMonics:APPLy")
        self.assertLess(abs(self.scpi.number(":POWer:HARMonics:THD?")), 1)
        self.assertEqual(self.scpi.errors(), [])
        self.wire("mainsvoltage", "open")
        self.scpi.send(":POWer:HARMonics:APPLy")
        self.assertEqual([told.split(",")[0] for told in self.scpi.errors()], ["-221"])
        self.assertEqual(self.scpi.ask(":POWer:HARMonics:STATus?"), "UNT")
        self.assertTrue(self.is_running())

    def test_efficiency(self):
        self.divide(100)
        self.supply("mains=230 freq=50 current=0.35 lag=0 h3=0 h5=0 output=12 load=5")
        scales = ((100, "VOLT"), (0.2, "AMPere"), (5, "VOLT"), (2, "AMPere"))
        self.scpi.send(":POWer:EFFiciency:TYPE ACDC;"
                       ":FUNCtion:GOFT:OPERation MULTiply;SOURce1 CHANnel3;SOURce2 CHANnel4")
        self.show(SIGNALS, scales, 5e-3)
        self.check(("IPOWer? CHANnel1,CHANnel2", 80.5, 2), ("OPOWer? CHANnel3,CHANnel4", 60, 1),
                   ("EFFiciency?", 74.5, 2))
        self.supply("current=0.5 load=6")
        time.sleep(0.2 * SLOWNESS)  # the load changes shortly after the command
        self.scpi.ask(":FUNCtion:RANGe 400;:DIGitize;*OPC?")
        self.check(("EFFiciency?", 100 * 72 / 115, 2))

    def test_ripple(self):
        for ripple, scale in ((0.05, 0.01), (0.2, 0.05)):
            self.supply(f"output=12 ripple={ripple}")
            self.scpi.send(":CHANnel1:COUPling AC")
            self.show(("outputvoltage",), ((scale, "VOLT"),), 2e-6, power="")
            self.check(("RIPPle? CHANnel1", ripple, 0.05 * ripple))

    def test_modulation(self):
        """The duty cycle of the switch's voltage, which is low while the switch is on."""
        self.divide(10)
        for duty, swing in ((40, 5), (60, 15)):
            self.supply(f"bus=100 switch=100e3 edge=100e-9 duty={duty} swing={swing} swingfreq=1e3")
            self.scpi.send(":CHANnel1:SCALe 20;OFFSet 50;:TRIGger:LEVel 50;"
                           ":FUNCtion:OPERation TRENd;SOURce1 CHANnel1;TRENd:MEASurement DUTYcycle;"
                           ":FUNCtion:DISPlay ON;RANGe 100;OFFSet 50")
            self.show(("switchvoltage",), ((20, "VOLT"),), 200e-6, power="")
            self.check(("VMIN? FUNCtion", 100 - duty - swing, 1), ("VMAX? FUNCtion", 100 - duty + swing, 1))
        self.supply("swing=0")

    def test_slew_rate(self):
        self.divide(10)
        self.scpi.send(":CHANnel1:SCALe 20;OFFSet 50;:TRIGger:SLOPe NEGative;LEVel 50")
        for bus, edge in ((100, 5e-9), (120, 5e-9)):
            self.supply(f"bus={bus} edge={edge} peak=0")
            self.show(("switchvoltage",), ((20, "VOLT"),), 20e-9, power="")
            self.scpi.send(":FUNCtion:OPERation DIFF;SOURce1 CHANnel1;:FUNCtion:DISPlay ON;AUToscale")
            self.check(("VMIN? FUNCtion", -bus / edge, 0.1 * bus / edge))

    def test_rejection(self):
        self.scpi.send(":WGEN:FUNCtion SINusoid;VOLTage 2;OUTPut ON")
        for rejection, corner, frequency, expected in ((30, 1e3, 100, 50), (30, 1e3, 1e3, 33), (20, 100, 10e3, 20)):
            self.supply(f"rejection={rejection} corner={corner}")
            self.scpi.send(f":WGEN:FREQuency {frequency}")
            scale = max(0.002, 0.3 / 10 ** (expected / 20))
            self.show(("wavegen", "rejected"), ((0.5, "VOLT"), (scale, "VOLT")), 0.5 / frequency, power="")
            self.check(("VRATio? CHANnel1,CHANnel2", expected, 1))

    def test_switching_loss(self):
        for values, energy, frequency in (("switch=100e3 duty=40 bus=100 peak=2 edge=200e-9 rds=0.1", 14.85e-6, 100e3),
                                          ("switch=50e3 duty=40 bus=50 peak=4 edge=500e-9 rds=0.1", 45.3e-6, 50e3)):
            self.supply(values)
            self.divide(10)
            self.scpi.send(":TRIGger:EDGE:SOURce CHANnel2;LEVel 1")
            self.show(("switchvoltage", "switchcurrent"), ((20, "VOLT"), (1, "AMPere")), 0.1 / frequency)
            self.scpi.send(":MEASure:COUNter CHANnel2")
            wait_until(lambda: self.scpi.number(":MEASure:CPLoss? FUNCtion,CHANnel2") < 1e30, what="the counter")
            self.check(("ELOSs? FUNCtion", energy, 0.05 * energy),
                       ("PLOSs? FUNCtion", energy * frequency, 0.05 * energy * frequency),
                       ("CPLoss? FUNCtion,CHANnel2", energy * frequency, 0.05 * energy * frequency))

    def capture(self, event, source, slope, level):
        """A single acquisition waits for something that happens once."""
        self.scpi.send(f":TRIGger:SWEep NORMal;:TRIGger:EDGE:SOURce CHANnel{source};SLOPe {slope};LEVel {level}")
        self.scpi.ask(":AER?")  # of earlier ones
        self.scpi.ask(":SINGle;*OPC?")
        wait_until(lambda: self.scpi.ask(":AER?") == "+1", what="the arming")
        time.sleep(0.2 * SLOWNESS)  # what comes before the trigger is to be recorded, too
        self.supply(event)
        wait_until(lambda: not int(self.scpi.ask(":OPERegister:CONDition?")) & 8, what="the event")

    def test_inrush(self):
        for inrush, scale in ((10, 5), (18, 5)):
            self.supply(f"mains=230 freq=50 current=1 lag=0 h3=0 h5=0 inrush={inrush}", "off")
            self.divide(100)
            self.show(SIGNALS[:2], ((100, "VOLT"), (scale, "AMPere")), 10e-3, power="")
            self.capture("on", 2, "POSitive", inrush / 2)
            self.check(("PCURrent? CHANnel2", inrush, 0.03 * inrush))

    def test_turn_on_and_off(self):
        self.divide(100)
        for start, hold, output, scale in ((0.05, 0.02, 12, 5), (0.04, 0.035, -7, 2)):
            self.supply(f"mains=230 freq=50 output={output} ripple=0.02 start={start} hold={hold}", "off")
            self.show(("mainsvoltage", "outputvoltage"), ((100, "VOLT"), (scale, "VOLT")), 20e-3, power="")
            self.capture("on", 1, "POSitive", 100)
            self.check(("ONTime? CHANnel1,CHANnel2", start + 0.009, 0.01 * (start + 0.009)))
            self.capture("off", 2, "NEGative" if output > 0 else "POSitive", output / 2)
            self.check(("OFFTime? CHANnel1,CHANnel2", hold + 0.009, 0.01 * (hold + 0.009)))

    def test_transient(self):
        self.supply("output=12 ripple=0 load=5")
        self.scpi.send(":CHANnel1:COUPling AC;:POWer:SIGNals:VSTeady:TRANsient 12;:POWer:SIGNals:OVERshoot 1")
        for event, dip, recover in (("load=8", 0.5, 50e-6), ("load=2", 0.8, 200e-6)):
            self.supply(f"dip={dip} recover={recover}")
            self.show(("outputvoltage",), ((0.25, "VOLT"),), recover, power="")
            down = event == "load=8"
            self.capture(event, 1, "NEGative" if down else "POSitive", -0.25 if down else 0.25)
            expected = recover * math.log(dip / 0.12)
            self.check(("TRESponse? CHANnel1", expected, 0.05 * expected))

    def test_it_leaves_the_other_settings_alone(self):
        self.scpi.send(":DISPlay:LABel ON;:FUNCtion:DISPlay ON;:POWer:ENABle ON;:POWer:PSRR:FREQuency:MINimum 200;"
                       ":POWer:ENABle OFF")
        self.assertEqual(self.scpi.ask(":DISPlay:LABel?;:FUNCtion:DISPlay?"), "1;1")
        for by_hand, left in (("", "0"), (":DISPlay:LABel OFF;:DISPlay:LABel ON;", "1")):
            self.scpi.send(f"*RST;:POWer:ENABle ON;:POWer:RIPPle:APPLy;{by_hand}:POWer:ENABle OFF")
            self.assertEqual(self.scpi.ask(":DISPlay:LABel?"), left, by_hand)
        self.scpi.send(":POWer:PSRR:FREQuency:MINimum 200")
        for limit, range, errors in (("MAXimum 2E7", "2.0E+07;1.0E+03", 0), ("MINimum 50", "2.0E+07;2.0E+01", 0),
                                     ("MAXimum 1E3", "1.0E+03;2.0E+01", 0), ("MINimum 500", "1.0E+03;1.0E+02", 1)):
            self.scpi.send(f":POWer:PSRR:FREQuency:{limit}")
            self.assertEqual(self.scpi.ask(":POWer:PSRR:FREQuency:MAXimum?;MINimum?"), range, limit)
            self.assertEqual(len(self.scpi.errors()), errors, limit)

    def test_setups_leave_it_off(self):
        self.scpi.send(":POWer:ENABle ON;*SAV 1;:MTESt:ENABle ON")
        self.assertEqual(len(self.scpi.errors()), 1)  # not both
        for recall in ("*RCL 1", "*RST"):
            self.scpi.send(f":POWer:ENABle ON;{recall}")
            self.assertEqual(self.scpi.ask(":POWer:ENABle?"), "0", recall)

    def sweep(self, *settings):
        self.scpi.send(f":POWer:ANALysis PSRR;:POWer:SIGNals:SOURce:VOLTage2 CHANnel2;:POWer:PSRR:{';'.join(settings)}")
        self.scpi.ask(":PWRRegister?")
        self.scpi.ask(":POWer:PSRR:APPLy;*OPC?")

    def test_what_ends_a_sweep_leaves_the_generator_off(self):
        self.wire("wavegen", "wavegen")
        self.sweep("FREQuency:MAXimum 10000")
        self.assertEqual(self.scpi.ask(":WGEN:OUTPut?"), "1")
        self.scpi.send("*SAV 1;:AUToscale")
        self.assertEqual([told[:4] for told in self.scpi.errors()], ["+109"])  # without the sweep there is no signal
        self.assertEqual(self.scpi.ask(":WGEN:OUTPut?;*RCL 1;:WGEN:OUTPut?"), "0;0")
        self.sweep("FREQuency:MAXimum 10000")
        self.assertEqual(self.scpi.ask(":WGEN:OUTPut?;*RST;:WGEN:OUTPut?"), "1;0")

    def test_a_sweep_ends_without_what_it_works_with(self):
        self.wire("wavegen", "wavegen")
        for loss in ":FUNCtion:DISPlay 0", ":FUNCtion:OPERation ADD", ":CHANnel2:DISPlay 0", ":WGEN:OUTPut 0", ":STOP":
            with self.subTest(loss):
                self.sweep("FREQuency:MAXimum 10000")
                self.assertEqual(self.scpi.ask(f"{loss};:WGEN:OUTPut?;:PWRRegister?"), "0;+2")
                self.scope.board("key press CH4MODE")
                wait_until(lambda: self.scpi.ask(":CHANnel4:DISPlay?") == "1", what="the panel")

    @unittest.skipIf(PATIENCE > 1, "takes minutes on a slow board")
    def test_supply_rejection(self):
        self.supply("rejection=30 corner=1e3")
        self.wire("wavegen", "rejected")
        self.sweep("FREQuency:MAXimum 10000;MINimum 1000")
        wait_until(lambda: int(self.scpi.ask(":PWRRegister?")) & 2, 300, what="the end of the sweep")
        for frequency in (1e3, 2e3, 9e3):
            expected = 30 + 10 * math.log10(1 + (1e3 / frequency) ** 2)
            self.check((f"VTIMe? {frequency},FUNCtion1", expected, 1), (f"VTIMe? {frequency},FUNCtion1", expected, 1))
        self.scpi.send(":RUN")
        self.assertEqual(self.scpi.ask(":FUNCtion:DISPlay?"), "0")  # no other function takes the curve's place
        self.sweep("FREQuency:MAXimum 10000")
        self.scope.board("key press SOFTKEY6")  # cancel
        wait_until(lambda: int(self.scpi.ask(":PWRRegister?")) & 2, what="the end")
        self.assertFalse(self.is_running())
        self.sweep("FREQuency:MAXimum 10000")
        self.scpi.send(":STOP")
        wait_until(lambda: int(self.scpi.ask(":PWRRegister?")) & 2, what="the end of a sweep that nothing goes on")
        self.assertEqual(self.scpi.ask(":WGEN:OUTPut?"), "0")
        for wires in (("wavegen", "sine freq=1e3 vpp=150"), ("open", "open")):  # too large a signal, and none
            self.wire(*wires)
            self.sweep("FREQuency:MAXimum 10000")
            wait_until(lambda: int(self.scpi.ask(":PWRRegister?")) & 2, 30, what="the refusal")
            self.assertEqual([told[:4] for told in self.scpi.errors()], ["-221"])
        self.wire("wavegen", "rejected")
        for end in (lambda: self.scope.board("key press RUN_STOP"),
                    lambda: self.scpi.send(":POWer:ANALysis HARMonics")):  # whoever chooses another one
            self.sweep("FREQuency:MAXimum 10000")
            end()
            wait_until(lambda: int(self.scpi.ask(":PWRRegister?")) & 2, 5, what="its end")


if __name__ == "__main__":
    unittest.main()
