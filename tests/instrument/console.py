"""The debug console: service people look into the instrument, and try its parts."""
import time
import unittest
import xml.etree.ElementTree as ElementTree

import scope


def request(group, word, **arguments):
    return "<Req><Grp>{}</Grp><Fn>{}</Fn>{}</Req>".format(
        group, word, "".join(f'<P N="{name}">{value}</P>' for name, value in arguments.items()))


class Console(scope.InstrumentTest):
    def ask(self, *words, **arguments):
        answer = self.scpi.ask(f":DEBug:QUERy? '{request(*words, **arguments)}'")
        return {value.get("N"): value.text for value in ElementTree.fromstring(answer)}

    def test_each_group_tells_its_values(self):
        groups = self.ask("SYS", "GRPNAMES")["GRPNAMES"].split(",")
        self.assertEqual((groups[0], groups[-1]), ("SYS", "CAL_CONTROL"))
        for group in groups[3:]:
            if group != "MISC":
                self.assertTrue(self.ask(group, "REFRESH"), group)
        self.assertIn("4 Channel", self.ask("MISC", "BOARDID")["CHANNELS"])

    def test_settings_can_be_changed(self):
        self.ask("CTRL_SYS", "CTRL_SET", NAME="mainScale", VALUE="0.1")
        self.ask("CTRL_SYS", "CTRL_SET", NAME="timeMode", VALUE='"roll"')
        self.assertEqual(self.scpi.ask(":TIMebase:SCALe?;MODE?"), "1.0E-01;ROLL")
        settings = self.ask("CTRL_SYS", "CTRL_LIST", GRP="Time")
        self.assertEqual((float(settings["mainScale"]), settings["timeMode"].split(",")[1]), (0.1, '"roll"'))

    def test_status_pages_come_as_they_are(self):
        pages = self.ask("HOSKAR_STATUS", "REFRESH")
        for number in range(int(pages["COUNT"])):
            text = self.ask("HOSKAR_STATUS", "PRINT_STATUS", NAME=pages[f"NAME{number}"], DETAIL="True")["TEXT"]
            self.assertIn("\n", text, pages[f"NAME{number}"])
        self.scpi.send(":TIMebase:SCALe 1e-3;:CHANnel2:DISPlay ON")
        page = self.ask("HOSKAR_STATUS", "PRINT_STATUS", NAME="Acq Table")["TEXT"]
        self.assertIn("Time across screen : 1.000000e-02\n", page)
        self.assertIn("Data Type: S_2C_LFD\n", page)

    def test_what_is_set_reaches_the_hardware_until_the_reset(self):
        self.scpi.send(":CHANnel1:SCALe 1")
        average = ":DIGitize CHANnel1;:MEASure:VAVerage? DISPlay,CHANnel1"
        before = self.scpi.number(average)
        code = int(self.ask("RUXEL", "REFRESH", CHAN=0)["OFFSET"])
        self.assertEqual(self.ask("RUXEL", "OFFSET", CHAN=0, VALUE=hex(code + 2000)), {})
        self.assertGreater(abs(self.scpi.number(average) - before), 0.5)
        self.ask("MISC", "RESET")
        self.assertAlmostEqual(self.scpi.number(average), before, delta=0.05)

    def test_settings_take_back_what_was_tried(self):
        self.scope.board("input ch1 wavegen", "input ext sine freq=1000 vpp=2")
        self.scpi.send(":WGEN:OUTPut ON;VOLTage 0.5;:TIMebase:SCALe 5E-4;:CHANnel1:SCALe 0.2")
        self.scpi.send(":TRIGger:SOURce EXTernal")
        size = ":TRIGger:SWEep AUTO;:DIGitize;:MEASure:VPP? CHANnel1"

        def triggers():
            self.scpi.ask(":TRIGger:SWEep NORMal;:TER?;:SINGle")
            time.sleep(scope.patiently(0.3))
            return self.scpi.ask(":TER?") == "+1"

        for ends in (lambda: self.ask("MISC", "RESET"),
                     lambda: self.scpi.send(":WGEN:OUTPut ON;VOLTage 0.5;:TRIGger:LEVel 0,EXTernal")):
            self.ask("WAVE_GEN", "VERTICAL", AMPLITUDE=1)
            self.assertAlmostEqual(self.scpi.number(size), 1, delta=0.05)
            self.ask("WAVE_GEN", "CONTROL", VALUE=0)
            self.assertLess(self.scpi.number(size), 0.1)
            self.ask("EXT_TRIG", "TRIGLEVEL", VALUE=1.25)
            self.assertFalse(triggers())
            ends()
            self.assertTrue(triggers())
            self.assertAlmostEqual(self.scpi.number(size), 0.5, delta=0.03)
        outputs = self.ask("AUX_OUT", "REFRESH")
        self.ask("AUX_OUT", "PROBEOUT", VALUE=2)
        self.ask("AUX_OUT", "CALSIG", VALUE=1)
        self.ask("WAVE_GEN", "SET_WFM_DAC_LEVELS", VALUE=2)
        self.ask("DAC", "SET_DAC", NAME="dac_wavegen_offset", VALUE=0)
        self.ask("RUXEL", "ENTRIG1", CHAN=0, VALUE=0)
        self.ask("MISC", "RESET")
        self.assertAlmostEqual(self.scpi.number(size), 0.5, delta=0.03)
        self.assertAlmostEqual(self.scpi.number(":MEASure:VAVerage? DISPlay,CHANnel1"), 0, delta=0.03)
        self.assertEqual(self.ask("AUX_OUT", "REFRESH"), outputs)
        self.scpi.send(":WGEN:RST")

    def test_a_step_of_a_calibration_runs_alone(self):
        self.scpi.send(":WGEN:OUTPut ON")
        self.ask("CAL_CONTROL", "RUN_CAL", P1="over voltage", P2=1)
        self.assertEqual(self.scpi.ask(":WGEN:OUTPut?;:CALibrate:STATus?"), '1;+0,"Calibrated"')
        self.assertIn("CAL PASSED", self.scpi.block(":SYSTem:PRODuction:CALibration:LOG?").decode())
        self.ask("MISC", "CALTEXT")
        factors = (self.scope.root / "Secure/cal/framecal.txt").read_text()
        self.assertIn(" :: Over Voltage Value\n", factors)

    def test_raw_samples_come_to_the_stick(self):
        self.scope.board("input ch1 dc offset=3", "input ch2 dc offset=0")
        self.scpi.send(":CHANnel1:SCALe 1;:CHANnel2:DISPlay ON;:CHANnel2:SCALe 1")
        self.ask("CAL_CONTROL", "FullDUMPDEC2")
        means = []
        for name in ("rawData.txt", "rawDataB.txt"):
            samples = (self.scope.root / "usb" / name).read_text().splitlines()
            self.assertEqual(len(samples), 2_000_000)
            means.append(sum(map(int, samples[:3200])) / 3200)
        self.assertGreater(abs(means[0] - means[1]), 50)  # the channels take turns

    def test_the_self_test_names_what_failed(self):
        self.scope.board("input ch3 sine freq=1.37e6 vpp=400")  # no comparator reaches beyond
        self.assertEqual(self.scpi.ask("*TST?"), "1")
        self.assertIn("FAILED : Trigger Comparators\n   channel 3 #1, channel 3 #2\n",
                      self.scpi.block(":TEST:RESult?").decode())
        self.assertEqual(self.scpi.errors(), ['-330,"Self-test failed"'])
        self.scope.board("input ch3 open")
        self.assertEqual(self.scpi.ask("*TST?"), "0")

    def test_what_cannot_be_done_leaves_an_error(self):
        for text, error in (("<Req>", -102), ("", -102), ("<Grp>SYS</Grp><Fn>GRPNAMES</Fn>", -102),
                            ("<Req><Fn>GRPNAMES</Fn><Grp>SYS</Grp></Req>", -102), (request("sys", "GRPNAMES"), -310),
                            (request("SYS", "REFRESH"), -310), (request("RUXEL", "REFRESH", CHAN=4), -310),
                            (request("RUXEL", "OFFSET", VALUE=0x40000), -310), (request("RUXEL", "OFFSET"), -310),
                            (request("CAL_CONTROL", "RUN_CAL", P1="Nothing"), -310),
                            (request("CAL_CONTROL", "RUN_CAL", P1="Over voltage", P2=4), -310),
                            (request("PEEKPOKE", "POKE", NAME="revision", VALUE=1), -310)):
            self.scpi.send(f":DEBug:COMMand '{text}'")
            self.assertEqual([int(found.split(",")[0]) for found in self.scpi.errors()], [error], text)
        self.scpi.send(f":DEBug:COMMand '{request('SYS', 'GRPNAMES')}'")  # answers nothing


if __name__ == "__main__":
    unittest.main()
