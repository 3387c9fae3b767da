"""Power analyses as programs run them: a set-up, its steps, the numbers."""
import time
import unittest

from power import SIGNALS, Supply
from scope import SLOWNESS, Instrument, wait_until


class Analyses(Supply):
    def test_switching_analyses(self):
        self.divide(10)
        self.scope.board("input ch1 switchvoltage", "input ch2 switchcurrent")
        self.scpi.send(":CHANnel2:UNITs AMPere;:POWer:SWITch:CONDuction RDS;RDS 0.1")
        for values, energy, frequency in (("switch=20e3 duty=5 bus=100 peak=3 edge=30e-9 rds=0.1", 5.22e-6, 20e3),
                                          ("switch=20e3 duty=40 bus=12 peak=3 edge=200e-9 rds=0.667", 122e-6, 20e3),
                                          ("switch=100e3 duty=40 bus=100 peak=2 edge=200e-9 rds=0.1", 14.85e-6, 100e3),
                                          ("switch=50e3 duty=40 bus=50 peak=4 edge=500e-9 rds=0.1", 45.3e-6, 50e3)):
            self.supply(values)
            self.scpi.send(":POWer:SIGNals:AUTosetup SWITch;:POWer:SWITch:APPLy")
            power = energy * frequency
            self.check(("CPLoss? FUNCtion,CHANnel1", power, 0.05 * power), ("PLOSs? FUNCtion", power, 0.05 * power),
                       ("ELOSs? FUNCtion", energy, 0.05 * energy))
        self.scpi.send(":FUNCtion:OPERation ABSolute")
        self.check(("VAVerage? DISPlay,FUNCtion", 30, 2))  # of another function nothing is left out
        self.supply("peak=2 rds=0.1")
        for values, source, highest, slope in (("bus=100 switch=100e3 duty=40 edge=5e-9", "V", "VMAX", 20e9),
                                               ("bus=60 switch=200e3 edge=20e-9", "V", "VMAX", 3e9),
                                               ("bus=100 switch=500e3 edge=90e-9", "V", "VMAX", 1.11e9),
                                               ("switch=100e3 duty=20 edge=300e-9", "V", "VMAX", 333e6),
                                               ("duty=50", "I", "VMIN", -6.67e6),
                                               ("switch=250e3 edge=1e-6", "I", "VMIN", -2e6)):
            self.supply(values)
            self.scpi.send(f":POWer:SLEW:SOURce {source};:POWer:SIGNals:AUTosetup SLEW;:POWer:SLEW:APPLy")
            self.check((f"{highest}? FUNCtion", slope, 0.08 * abs(slope)))
        self.assertEqual(self.scpi.errors(), [])
        for voltage in ("open", "square freq=100e3 vpp=0.05"):  # nothing, and too little behind this probe
            self.scope.board(f"input ch1 {voltage}")
            self.scpi.send(":POWer:SIGNals:AUTosetup SWITch")
            self.assertEqual([error.split(",")[0] for error in self.scpi.errors()], ["-221"], voltage)
            self.assertTrue(self.is_running())

    def test_guided_analyses(self):
        """Prepare, arm, switch, read: each step is a command that is over when the next one may come."""
        self.divide(100)
        self.scope.board("input ch1 mainsvoltage", "input ch2 mainscurrent", "input ch3 outputvoltage",
                         "input ch4 outputcurrent")
        self.scpi.send(":CHANnel2:UNITs AMPere;:POWer:SIGNals:VMAXimum:INRush 700;:POWer:SIGNals:IEXPected 20;"
                       ":POWer:SIGNals:VMAXimum:ONOFf:ON 700;OFF 700;:POWer:SIGNals:DURation:ONOFf:ON 0.2;OFF 0.2")
        self.supply("mains=230 freq=50 current=1 lag=0 h3=0 h5=0 output=12 ripple=0 load=5")
        turn = ":POWer:SIGNals:SOURce:VOLTage2 CHANnel3;:POWer:ONOFf:TEST"
        load = ":POWer:SIGNals:SOURce:VOLTage1 CHANnel3;CURRent1 CHANnel4;:POWer:SIGNals:OVERshoot"
        transient = "TRESponse? CHANnel3"
        for analysis, before, setup, event, query, expected, tolerance in (
                ("INRush", "off inrush=10", "", "on", "PCURrent? CHANnel2", 10, 0.03),
                ("INRush", "off inrush=18", "", "on", "PCURrent? CHANnel2", 18, 0.03),
                ("ONOFf", "off start=0.05", f"{turn} ON", "on", "ONTime? CHANnel1,CHANnel3", 0.059, 0.01),
                ("ONOFf", "hold=0.02", f"{turn} OFF", "off", "OFFTime? CHANnel1,CHANnel3", 0.029, 0.01),
                ("ONOFf", "off start=0.08", f"{turn} ON", "on", "ONTime? CHANnel1,CHANnel3", 0.089, 0.01),
                ("ONOFf", "hold=0.05", f"{turn} OFF", "off", "OFFTime? CHANnel1,CHANnel3", 0.059, 0.01),
                ("TRANsient", "on dip=0.5 recover=50e-6", f"{load} 1;DURation:TRANsient 500e-6;"
                 ":POWer:TRANsient:IINitial 5;INEW 8", "load=8", transient, 71.4e-6, 0.05),
                ("TRANsient", "dip=0.8 recover=200e-6", f"{load} 2;DURation:TRANsient 2e-3", "load=5", transient,
                 240.8e-6, 0.05)):
            with self.subTest(f"{analysis} {event} {before}"):
                self.supply(before)
                time.sleep(0.3 * SLOWNESS)  # what is switched comes to rest
                self.scpi.send(f"{setup};:POWer:{analysis}:APPLy")
                if analysis != "TRANsient":
                    self.scpi.send(f":POWer:{analysis}:NEXT")
                self.scpi.ask("*OPC?")
                self.supply(event)
                value = self.scpi.number(f":POWer:{analysis}:NEXT;:MEASure:{query}")
                self.assertLess(abs(value - expected), tolerance * expected)
                self.assertFalse(self.is_running())  # the record stays
                self.assertEqual(self.scpi.errors(), [])
        self.scpi.send(":POWer:INRush:APPLy;NEXT;:POWer:ONOFf:NEXT;:POWer:INRush:NEXT")
        self.assertEqual([error.split(",")[0] for error in self.scpi.errors()], ["+104", "-221"])  # and no event
        self.assertTrue(self.is_running())
        for leave in (":POWer:INRush:EXIT", ":POWer:ANALysis QUALity", ":POWer:ENABle OFF", "*RST"):
            self.scpi.send(f":POWer:INRush:APPLy;NEXT;{leave}")
            self.assertEqual(self.scpi.ask(":TRIGger:SWEep?"), "AUTO", leave)  # it acquires as before
            self.scpi.send(":POWer:INRush:NEXT")
            self.assertEqual([error.split(",")[0] for error in self.scpi.errors()], ["+104"], leave)

    def test_reset_meanwhile(self):
        """What another program resets and stops in the midst of a set-up stays so."""
        self.divide(100)
        self.wire("mainsvoltage", "mainscurrent")
        other = self.scope.connect()
        self.addCleanup(other.close)
        for moment in (0.05, 0.1, 0.2, 0.3):
            self.scpi.send(":POWer:SIGNals:AUTosetup QUALity")
            time.sleep(moment)
            other.ask("*RST;:STOP;*OPC?")
            with self.subTest(moment):
                self.assertEqual(self.scpi.ask(":TIMebase:SCALe?;:CHANnel1:SCALe?"), "1.0E-04;1.0E+00")
                self.assertFalse(self.is_running())

    def analyse(self, analysis, *expected):
        """A set-up and an analysis by two commands, then the numbers."""
        self.scpi.send(f":POWer:SIGNals:AUTosetup {analysis};:POWer:{analysis}:APPLy")
        self.check(*expected)
        self.assertEqual(self.scpi.errors(), [])

    def test_line_analyses(self):
        self.divide(100)
        self.wire(*SIGNALS)
        self.scpi.send(":CHANnel2:UNITs AMPere;:CHANnel4:UNITs AMPere")
        for values, factor, real in (("mains=230 freq=50 current=1 lag=30 h3=20 h5=10", 0.845, 199.2),
                                     ("mains=120 freq=60 current=3 lag=60 h3=0 h5=0", 0.5, 180)):
            self.supply(values)
            self.analyse("QUALity", ("FACTor? CHANnel1,CHANnel2", factor, 0.02), ("REAL?", real, 0.03 * real))
        for values, efficiency in (("mains=230 freq=50 current=0.35 lag=0 output=12 load=5", 74.5),
                                   ("current=0.5 load=6", 62.6)):
            self.supply(values)
            time.sleep(0.2 * SLOWNESS)  # the load changes shortly after the command
            self.analyse("EFFiciency", ("EFFiciency?", efficiency, 2))
        self.divide(10)  # too little for the mains in a quarter of the screen
        self.supply("mains=120 current=1")
        self.analyse("EFFiciency", ("EFFiciency?", 60, 2))
        self.wire(*SIGNALS[2:], *SIGNALS[2:])
        self.scope.board("probe 1 none")
        wait_until(lambda: self.scpi.number(":CHANnel1:PROBe?") == 1, what="the probe to be gone")
        self.scpi.send(":POWer:EFFiciency:TYPE DCDC")
        self.analyse("EFFiciency", *[("EFFiciency?", 100, 1)] * 3)
        self.wire("dc offset=-48", "dc offset=2", *SIGNALS[2:])
        self.analyse("EFFiciency", ("EFFiciency?", -75, 1))
        self.assertNotEqual(self.scpi.ask(":MEASure:RESults?"), "")
        self.assertEqual(self.scpi.ask(":POWer:ENABle OFF;:MEASure:RESults?"), "")  # they go with it

    def test_output_and_switch_analyses(self):
        for ripple in (0.05, 0.3):
            self.supply(f"output=12 ripple={ripple}")
            self.wire("outputvoltage")
            self.analyse("RIPPle", ("RIPPle? CHANnel1", ripple, 0.05 * ripple))
        self.divide(10)
        self.wire("switchvoltage", "switchcurrent")
        for duty, swing in ((40, 5), (60, 15)):
            self.supply(f"bus=100 switch=100e3 edge=100e-9 duty={duty} swing={swing} swingfreq=1e3")
            self.analyse("MODulation", ("VMIN? FUNCtion", 100 - duty - swing, 1),
                         ("VMAX? FUNCtion", 100 - duty + swing, 1))
        self.supply("swing=0 duty=40")
        self.scpi.send(":POWer:MODulation:TYPE PWIDth")
        self.analyse("MODulation", ("VMAX? FUNCtion", 6e-6, 1e-7))
        self.supply("switch=250e3 swing=5 peak=2")
        for settings, lowest, highest in (("VAV", 55.1, 65.1), ("VAV;SOURce I", 0.7, 0.9), ("ACR", 0.936, 0.978),
                                          ("VRAT", -33.97, -33.97)):
            self.scpi.send(f":POWer:MODulation:TYPE {settings}")
            self.analyse("MODulation", ("VMIN? FUNCtion", lowest, 0.01 * abs(lowest)),
                         ("VMAX? FUNCtion", highest, 0.01 * abs(highest)))
        self.supply("swing=0")


class PowerOff(unittest.TestCase):
    def test_while_a_capture_waits(self):
        """The next start doesn't wait for something that happens once."""
        first = Instrument()
        self.assertEqual(first.scpi.ask(":POWer:INRush:APPLy;NEXT;:TRIGger:SWEep?"), "NORM")
        first.own_root = False
        first.stop()
        second = Instrument(root=first.root)
        second.own_root = True
        self.assertEqual(second.scpi.ask(":TRIGger:SWEep?;:ACQuire:TYPE?"), "AUTO;NORM")
        second.stop()


if __name__ == "__main__":
    unittest.main()
