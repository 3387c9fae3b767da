"""The earlier build of the software: the same road through the instrument, and what it does differently."""
import itertools
import re
import time
import unittest

import bus_triggers
import road
from scope import Instrument, picture, wait_until
from viewers import Viewer


class EarlierBuild(road.Road):
    @classmethod
    def setUpClass(cls):
        cls.scope = Instrument(options=("--trace", "--build", "earlier"))

    def error(self, message):
        self.scpi.send(message)
        return [error.split(",")[0] for error in self.scpi.errors()]

    def test_what_it_lacks(self):
        self.assertEqual(self.error(':SYSTem:SIDNstring "ACME,7"'), ["-241"])
        self.assertNotIn("userIdnString", self.scpi.block(":SYSTem:SETup?").decode())
        self.assertEqual(self.error(":MEASure:BRATe? CHANnel1"), ["-241"])
        self.assertEqual(self.error(":SYSTem:DEBug ON"), ["-241"])
        own = self.scpi.ask("*IDN?")
        self.assertEqual(self.scpi.ask(":SYSTem:LANGuage TDS3K;*IDN?;:SYSTem:LANGuage ORVista"), own)

    def test_no_arbitrary_waveform_at_the_start(self):
        self.scope.board("input ch2 wavegen")
        self.scpi.send(":CHANnel2:DISPlay 1;SCALe 0.2;:WGEN:FUNCtion ARB;VOLTage 1;OUTPut 1")
        self.assertLess(self.scpi.number(":MEASure:VPP? CHANnel2"), 0.1)
        self.scpi.send(":WGEN:FUNCtion SIN")
        self.assertAlmostEqual(self.scpi.number(":MEASure:VPP? CHANnel2"), 1, delta=0.1)
        self.scpi.send(":WGEN:OUTPut 0")

    def test_segments_as_they_lie_in_the_memory(self):
        """Filled in circles, the first one there is hardly ever the oldest: those before it have negative times."""
        self.scpi.send(":TIMebase:SCALe 1E-5;:ACQuire:SEGMented:COUNt 20;MODE CIR")
        times = []
        for tries in range(1, 10):  # on a slow computer a short run may not even fill the memory
            self.scpi.send(":RUN")
            time.sleep(0.302 * tries)  # one takes 4 ms: this is half a round after the first one was written again
            count = int(self.scpi.ask(":STOP;*OPC?;:WAVeform:SEGMented:COUNt?").split(";")[1])
            times = [self.scpi.number(f":ACQuire:SEGMented:INDex {i + 1};:WAVeform:SEGMented:TTAG?")
                     for i in range(count)]
            self.assertEqual(times[:1], [0][:count])
            if min(times, default=0) < 0:
                break
        self.assertLess(times[-1], 0)
        self.assertEqual(sum(after < before for before, after in zip(times, times[1:])), 1)

    def test_address_that_the_network_gives_is_kept(self):
        settings = self.scope.root / "Corvane Flash" / "config" / "networkSettings.xml"
        wait_until(settings.exists, what="the file")
        self.assertIn("<ipAddress>127.0.0.1</ipAddress>", settings.read_text())

    def test_search_setup_as_it_prints_it(self):
        printed = self.scope.console().partition("FPGA search setup:\n")[2].splitlines()[:6]
        self.assertEqual([line[:21].strip() for line in printed[:5]],
                         ["fpga_" + name for name in ("search_enab", "memdata_serial", "search_bitEn", "lsByteSel",
                                                      "msByteSel")])
        self.assertNotIn("fpga_", printed[5])

    def test_power_is_scaled_as_any_product(self):
        """The power operator belongs to the efficiency analysis, which is chosen on the panel or by a setup."""
        setup = re.sub(rb"(<name>pwrAnalysisMode</name>\s*<val>)[^<]*", rb'\g<1>1,"efficiency"',
                       self.scpi.block(":SYSTem:SETup?"))
        self.scpi.socket.sendall(b":SYSTem:SETup #8%08d%s\n" % (len(setup), setup))
        self.scope.board("input ch1 sine freq=1000 vpp=4", "input ch2 sine freq=1000 vpp=4")
        self.scpi.send(":CHANnel2:DISPlay ON;UNITs AMPere;:FUNCtion:SOURce1 CHANnel1;SOURce2 CHANnel2;DISPlay ON")
        scales = []
        for operation in "MULTiply", "PMULtiply":
            self.scpi.ask(f":FUNCtion:OPERation {operation};:DIGitize;*OPC?")
            scales.append(self.scpi.ask(":FUNCtion:OPERation?;SCALe?;OFFSet?").split(";"))
        self.assertEqual([scale[0] for scale in scales], ["MULT", "PMUL"])
        self.assertEqual(scales[0][1:], scales[1][1:])

    def test_numbers_of_settings(self):
        """Channel 1 is group 4, for viewers that set a setting to 0."""
        viewer = Viewer(self.scope)
        self.addCleanup(viewer.close)
        self.scpi.ask(":CHANnel1:INVert ON;*OPC?")
        viewer.command(2, 4, 16)
        wait_until(lambda: self.scpi.ask(":CHANnel1:INVert?") == "0", what="the viewer")

    def test_setup_is_written_once_the_panel_rests(self):
        setup = self.scope.root / "Corvane Flash/config/setup.scp"

        def seconds_until_written(turn):
            before = setup.stat().st_mtime_ns
            turned = time.time()
            self.scope.board(f"knob TIMESDIV {turn}")
            wait_until(lambda: setup.stat().st_mtime_ns != before, what="the setup")
            return setup.stat().st_mtime - turned

        wait_until(setup.exists, what="the first setup")
        turns = itertools.cycle(("+1", "-1"))  # one that was just being written may come between
        wait_until(lambda: seconds_until_written(next(turns)) > 1.7, 20, "a setup written after almost two seconds")

    def test_probe_check_is_offered_for_voltages_alone(self):
        """A press that is taken shows a panel in the middle."""
        def middle():
            return picture(self.scpi)[210:230, 240:440]

        self.addCleanup(self.scope.board, "probe 1 none")
        for probe, name, is_offered in ("current sense=0.1", "K7714R", False), ("passive10", "Kestrix", True):
            self.scope.board("probe 1 none")
            wait_until(lambda: self.scpi.ask(":CHANnel1:PROBe:ID?") == "NONE", what="nothing")
            self.scope.board("probe 1 " + probe)
            wait_until(lambda: self.scpi.ask(":CHANnel1:PROBe:ID?") == name, what=name)
            self.scpi.ask("*RST;*OPC?")
            self.scope.board("key press CH1MODE", "key press SOFTKEY6")
            time.sleep(0.5)
            before = middle()
            self.scope.board("key press SOFTKEY5")
            time.sleep(0.5)
            self.assertEqual((middle() != before).any(axis=2).mean() > 0.5, is_offered, name)
        self.scope.board("key press SOFTKEY2")  # cancels


class TwoChannels(bus_triggers.BusTriggers):
    """Its one ASIC triggers on SPI itself."""
    triggers = [row for row in bus_triggers.TRIGGERS if row[0].startswith("spi")]
    test_without_the_frame_nothing_is_acquired = test_counters_follow_the_traffic_of_a_stopped_instrument = None
    test_counters_begin_anew_when_the_bus_is_read_in_another_way = None
    test_a_bus_goes_on_counting_when_another_one_rests = None

    @classmethod
    def setUpClass(cls):
        cls.scope = Instrument("model brask channels=2 digital=16\n", options=("--trace", "--build", "earlier"))

    def set_up(self, line, rate, setup):
        self.scope.board(f"bus {line}")
        self.scpi.send(f"*RST;:SBUS1:{setup};:POD1:THReshold 1.65;:TIMebase:SCALe {200 / rate}")


if __name__ == "__main__":
    unittest.main(verbosity=2)
