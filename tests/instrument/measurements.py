"""Measurements against the same numbers computed from the downloaded record."""
import unittest

import numpy

from scope import InstrumentTest, wait_until, waveform

NONE = 9.9e37


def crossings(times, volts, base, top):
    """When the signal rises and when it falls through the middle, as far as it comes from one end and reaches the other.
    Also the longest time that it takes from end to end."""
    low, middle, high = (base + (top - base) * part for part in (0.1, 0.5, 0.9))
    ends = numpy.flatnonzero((volts <= low) | (volts >= high))
    steps = numpy.flatnonzero((volts[ends[:-1]] >= high) != (volts[ends[1:]] >= high))
    found = {True: [], False: []}
    longest = 0
    for begin, end in zip(ends[steps], ends[steps + 1]):
        side = volts[begin:end + 1] > middle
        change = begin + numpy.flatnonzero(side[1:] != side[:-1])  # several where it is noisy
        found[bool(volts[end] > volts[begin])].append((times[change] + times[change + 1]).mean() / 2)
        longest = max(longest, times[end] - times[begin])
    return numpy.array(found[True]), numpy.array(found[False]), longest


def computed(times, volts, base, top, code):
    """What a measurement's query should answer, by its header and words, and how far it may be off: by a step of the
    converter, less for means, and for times as far as noise of two steps moves an edge."""
    numbers = {"VMAX?": volts.max(), "VMIN?": volts.min(), "VPP?": numpy.ptp(volts),
               "VAVerage? DISPlay,": volts.mean(), "VRMS? DISPlay,": numpy.sqrt((volts ** 2).mean()),
               "VRMS? DISPlay,AC,": volts.std(), "SDEViation?": volts.std()}
    spans, counts, rates = {}, {}, {}
    slack = times[1] - times[0]
    if top < NONE:
        rising, falling, longest = crossings(times, volts, base, top)
        slack += 2 * code * longest / (0.8 * (top - base))
        numbers["VAMPlitude?"] = top - base
        counts = {"PEDGes?": len(rising), "NEDGes?": len(falling)}
        edges = numpy.sort(numpy.concatenate([rising, falling]))
        if len(edges) > 2:
            cycle = rising if edges[0] in rising else falling
            whole = volts[(times >= cycle[0]) & (times < cycle[-1])]
            numbers |= {"VAVerage? CYCLe,": whole.mean(), "VRMS? CYCLe,": numpy.sqrt((whole ** 2).mean())}
            spans = {"PERiod?": edges[2] - edges[0], "PWIDth?": falling[falling > rising[0]][0] - rising[0],
                     "NWIDth?": rising[rising > falling[0]][0] - falling[0]}
            rates = {"FREQuency?": 1 / spans["PERiod?"]}
    return ([(query, value, code * (0.2 if "," in query else 1.01)) for query, value in numbers.items()] +
            [(query, value, 2 * slack) for query, value in spans.items()] +
            [(query, value, 2 * slack * value ** 2) for query, value in rates.items()] +
            [(query, value or NONE, 0) for query, value in counts.items()])


class Measurements(InstrumentTest):
    def ask(self, query, source="CHANnel1"):
        return self.scpi.number(f":MEASure:{query}{'' if query.endswith(',') else ' '}{source}")

    def compare(self):
        times, volts = waveform(self.scpi, "CHANnel1")
        code = 256 * self.scpi.number(":WAVeform:YINCrement?")  # a step of the converter
        for query, wanted, limit in computed(times, volts, self.ask("VBASe?"), self.ask("VTOP?"), code):
            with self.subTest(query):
                self.assertAlmostEqual(self.ask(query), wanted, delta=limit)

    def test_agree_with_the_record(self):
        cases = [  # signal, volts and seconds a division, offset
            ("sine freq=1250 vpp=3 offset=0.5", 0.5, 200e-6, 0.5),
            ("square freq=2e6 vpp=8 duty=30", 2, 200e-9, 0),
            ("pulse freq=1000 vpp=2 width=1e-4", 0.5, 500e-6, 0),
            ("triangle freq=40000 vpp=0.2", 0.05, 10e-6, 0),
            ("dc offset=0.3", 0.2, 10e-6, 0),
        ]
        for text, volts, seconds, offset in cases:
            with self.subTest(text):
                self.scope.board("input ch1 " + text)
                self.scpi.send(f":CHANnel1:SCALe {volts};OFFSet {offset};:TIMebase:SCALe {seconds}")
                self.scpi.send(f":TRIGger:LEVel {offset};:DIGitize CHANnel1")
                self.compare()
                # The same stopped record, seen through other scales.
                self.scpi.send(f":TIMebase:SCALe {seconds * 2}")
                self.compare()
                self.scpi.send(f":TIMebase:SCALe {seconds / 2};:CHANnel1:SCALe {volts * 2}")
                self.compare()

    def test_extremes_are_those_of_all_samples(self):
        self.scope.board("input ch1 noise vpp=1")
        self.scpi.send(":CHANnel1:SCALe 0.2;:TIMebase:SCALe 1E-4;:DIGitize CHANnel1")
        times, volts = waveform(self.scpi, "CHANnel1", 5_000_000)
        self.assertGreater(len(volts), 1_000_000)
        for query, wanted, limit in (("VMAX?", volts.max(), 1e-3), ("VMIN?", volts.min(), 1e-3),
                                     ("VPP?", numpy.ptp(volts), 1e-3), ("SDEViation?", volts.std(), 5e-3),
                                     ("XMAX?", times[volts.argmax()], 1e-7)):
            with self.subTest(query):
                self.assertAlmostEqual(self.ask(query), wanted, delta=limit)

    def test_shown_is_what_is_answered(self):
        self.scope.board("input ch1 sine freq=1250 vpp=3")
        self.scpi.send(":CHANnel1:SCALe 0.5;:TIMebase:SCALe 2E-4;:DIGitize CHANnel1")
        self.assertEqual(self.scpi.ask(":MEASure:RESults?"), "")
        queries = ("VPP", "FREQuency", "VRMS", "RISetime")
        self.scpi.send(":MEASure:STATistics CURRent;:MEASure:" + " CHANnel1;".join(queries) + " CHANnel1")
        wait_until(lambda: "9.9E+37" not in self.scpi.ask(":MEASure:RESults?"), what="the results")
        self.assertEqual(self.scpi.ask(":MEASure:RESults?"),
                         ",".join(self.scpi.ask(f":MEASure:{query}? CHANnel1") for query in queries))

    def test_two_sources(self):
        self.scope.board("input ch1 sine freq=1250 vpp=3", "input ch2 sine freq=1250 vpp=1 phase=90")
        self.scpi.send(":CHANnel1:SCALe 0.5;:CHANnel2:DISPlay 1;SCALe 0.2;:TIMebase:SCALe 2E-4")
        self.scpi.send(":DIGitize CHANnel1,CHANnel2")
        for query, wanted, limit in (("PHASe?", -90, 2), ("DELay?", -2e-4, 5e-6), ("VRATio? DISPlay,", 9.54, 0.3)):
            with self.subTest(query):
                self.assertAlmostEqual(self.ask(query, "CHANnel1,CHANnel2"), wanted, delta=limit)
        self.scpi.send(":MEASure:DEFine DELay,+1,-1")  # from the first rise to the first fall
        self.assertAlmostEqual(self.ask("DELay?", "CHANnel1,CHANnel1"), 4e-4, delta=5e-6)

    def test_one_edge_on_channels_that_share_a_converter(self):
        self.scope.board(*(f"input ch{channel} square freq=1.00123e6 vpp=1 edge=2e-9" for channel in (1, 2)))
        self.scpi.send(":CHANnel1:SCALe 0.2;:CHANnel2:DISPlay ON;SCALe 0.2;:ACQuire:TYPE AVERage;COUNt 8")
        for scale in 2e-8, 5e-8, 2e-7:
            self.scpi.send(f":TIMebase:SCALe {scale};:DIGitize")
            with self.subTest(scale):
                first, second = (self.ask("TEDGe? +1,", f"CHANnel{channel}") for channel in (1, 2))
                self.assertAlmostEqual(first, second, delta=0.05e-9)

    def test_small_and_slow(self):
        """The phase of a signal 25 codes high isn't moved by noise and the converter's steps."""
        self.scope.board("input ch1 sine freq=50 vpp=2", "input ch2 sine freq=50 vpp=2 phase=90")
        self.scpi.send(":CHANnel2:DISPlay ON;SCALe 2;:CHANnel1:SCALe 0.5;:TIMebase:SCALe 0.005;:DIGitize")
        self.assertLess(abs(self.scpi.number(":MEASure:PHASe? CHANnel1,CHANnel2") + 90), 1)

    def test_rest_beside_the_middle(self):
        """A pulse ends where its fast edge passes the middle, though the signal rests near it for long."""
        self.scope.board("input ch1 drawn 0:0 1e-9:2 3e-4:2 3.00001e-4:0.95 8e-4:0.95 8.00001e-4:0 period=1e-3")
        self.scpi.send(":CHANnel1:SCALe 0.5;OFFSet 1;:TIMebase:SCALe 3E-4;:TRIGger:LEVel 1.5;:FUNCtion:OPERation LINear")
        self.scpi.send(":FUNCtion:DISPlay ON;:DIGitize;:WMEMory1:SAVE CHANnel1")
        for source in "CHANnel1", "FUNCtion", "WMEMory1":
            self.assertAlmostEqual(self.ask("PWIDth?", source), 3e-4, delta=2e-7)

    def test_trigger_frequency(self):
        for frequency in (1e3, 5):
            self.scope.board(f"input ch1 square freq={frequency} vpp=2")
            self.assertLess(abs(self.scpi.number(":TRIGger:FREQuency?") / frequency - 1), 1e-5)
        self.scope.board("input ch1 dc")
        self.assertGreater(self.scpi.number(":TRIGger:FREQuency?"), 9e37)

    def test_narrow_pulses(self):
        """Peak detect finds the time of pulses that fall between the points of the record."""
        self.scope.board("input ch1 pulse freq=1e3 width=1e-7 vpp=2")
        self.scpi.send(":ACQuire:TYPE PEAK;:TIMebase:SCALe 0.001;:TRIGger:LEVel 0.5;:DIGitize")
        for query in ("TEDGe? +6", "TVALue? 0.5,+6"):
            periods = self.scpi.number(f":MEASure:{query}") / 1e-3
            self.assertLess(periods, 5)
            self.assertLess(abs(periods - round(periods)), 1e-3)

    def test_digital_channels(self):
        self.scope.board("input d0 square freq=10000 vpp=3.3 offset=1.65 duty=25")
        self.scpi.send(":DIGital0:DISPlay 1;:POD1:THReshold 1.4;:TRIGger:SOURce DIGital0;:TIMebase:SCALe 1E-4;:DIGitize")
        for query, wanted in (("FREQuency?", 1e4), ("PWIDth?", 25e-6), ("DUTYcycle?", 25), ("VPP?", NONE)):
            with self.subTest(query):
                self.assertAlmostEqual(self.ask(query, "DIGital0"), wanted, delta=wanted / 500)

    def test_no_answer_from_what_was_cut_off(self):
        self.scope.board("input ch1 sine freq=1250 vpp=3")
        self.scpi.send(":FUNCtion:OPERation LINear;DISPlay ON;:CHANnel1:SCALe 0.2;:TIMebase:SCALe 2E-4;:DIGitize")
        for source in ("CHANnel1", "FUNCtion1"):
            self.assertAlmostEqual(self.ask("FREQuency?", source), 1250, delta=2)
            for query in ("VPP?", "VMAX?", "VRMS?", "RISetime?", "DUTYcycle?", "OVERshoot?"):
                self.assertEqual(self.ask(query, source), NONE, (query, source))

    def test_no_bound_and_no_other_signals_value(self):
        """As the screen's "> 2.54 V" would look like a value, they have none."""
        clipped = "*RST;:CHANnel1:SCALe 0.5;:DIGitize CHANnel1;"
        cursors = ":MARKer:MODE WAVeform;X1Position 5E-5;X2Position 0;"
        sine = "input ch1 sine freq={} vpp=8"
        for signal, settings, query in (
                (5000, clipped, ":MEASure:VTIMe? 5E-5,CHANnel1"),
                (5000, clipped + cursors, ":MARKer:Y1Position?"),
                (5000, clipped + cursors, ":MARKer:YDELta?"),
                (33e6, clipped + ":CHANnel1:SCALe 2;:DIGitize CHANnel1;", ":MEASure:FREQuency? CHANnel1"),
                (5000, "*RST;:DIGitize CHANnel1;" + cursors + ":CHANnel2:DISPlay ON;:MARKer:X1Y1source CHANnel2",
                 ":MARKer:Y1Position?"),
                (5000, "*RST;:DIGitize CHANnel1;" + cursors + ":DISPlay:CLEar", ":MARKer:Y1Position?")):
            with self.subTest(query=query, settings=settings):
                self.scope.board(sine.format(signal))
                self.scpi.send(settings)
                self.assertEqual(self.scpi.number(query), NONE)
        self.scpi.send(":DIGitize CHANnel1;" + cursors)
        self.assertAlmostEqual(self.scpi.number(":MARKer:Y2Position?"), 0, delta=0.1)

    def test_who_names_a_source_gets_it(self):
        self.scope.board("input ch1 sine freq=5000 vpp=2", "input ch2 sine freq=20000 vpp=1")
        for stops in "", ":DIGitize;":
            self.scpi.send("*RST;:CHANnel2:DISPlay ON;:MEASure:SOURce CHANnel1;:SEARch:STATe ON;MODE EDGE")
            self.scpi.send(stops + ":CHANnel1:DISPlay OFF;:SEARch:COUNt?")
            self.assertEqual(self.scpi.errors(), ['+109,"No Data For Operation"'])
            self.scpi.send(':SAVE:WMEMory "other"')
            self.assertEqual(self.scpi.errors(), ['+109,"No Data For Operation"'])
            self.assertAlmostEqual(self.scpi.number(":MEASure:VPP?"), 2, delta=0.1)
            self.assertEqual(self.scpi.number(":SEARch:COUNt?"), 5)  # it is back, and so is its search

    def test_statistics_are_of_one_quantity(self):
        self.scope.board("input ch1 sine freq=5000 vpp=2")
        self.scpi.send(":CHANnel1:SCALe 0.5;:MEASure:VMAX CHANnel1;:MEASure:STATistics ON")
        self.addCleanup(self.scpi.ask, ":CHANnel1:PROBe 1;UNITs VOLT;INVert OFF;*OPC?")
        for change, factor in (":PROBe 10", 10), (":UNITs AMPere", 10), (":INVert ON;OFFSet -1", 10), (":PROBe 1", 1):
            value, least, most = (float(x) for x in self.scpi.ask(f":CHANnel1{change};:MEASure:RESults?").split(",")[:3])
            self.assertAlmostEqual(value / factor, 1, delta=0.1)
            self.assertAlmostEqual(least, most, delta=0.1 * factor)

    def test_locked(self):
        self.scpi.send(":MEASure:ENABle OFF")
        self.addCleanup(self.scpi.ask, ":MEASure:ENABle ON;*OPC?")
        self.assertEqual(self.ask("VPP?"), NONE)
        self.scpi.send(":MEASure:VPP CHANnel1;:MEASure:ALL")
        self.scpi.ask(":CHANnel2:DISPlay ON;:POWer:ENABle ON;QUALity:APPLy;*OPC?")
        errors = self.scpi.errors()
        self.assertEqual(errors, ['-221,"Settings conflict;Measuring is locked: :MEASure:ENABle ON"'] * 4)


if __name__ == "__main__":
    unittest.main(verbosity=2)
