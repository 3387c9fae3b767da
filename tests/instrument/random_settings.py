"""Random signals, acquisitions, sources and scales: measurements, downloads and pictures against the signal's drawing.
`SEED=... random_settings.py` tries the same again, with `ONLY=...` one of its trials."""
import os
import random
import unittest

import numpy

from known_signals import EDGE, Signal, View, expected
from scope import PATIENCE, Instrument, picture, waveform

SEED = int(os.environ.get("SEED", random.randrange(10 ** 6)))
TRIALS = range(int(os.environ.get("TRIALS", 300 // PATIENCE)))
GRID = slice(20, 418), slice(18, 656)  # of a picture: eight by ten divisions

KINDS = "NORMal", "NORMal;DAALias OFF", "PEAK", "AVERage;COUNt 8", "HIREsolution"
MODELS = "", "model tarnik\n"
ETIME = "NORMal;MODE ETIMe"  # of the second model


def steps(edge, *levels):
    """Levels and their parts of the period, with edges between them."""
    points, time = [], 0
    for level, part in levels:
        points += [(time, level), (time + part - edge, level)]
        time += part
    return points


def shapes(chance):
    """From 0 to 1 in a period of 1, with one rising edge through the middle."""
    edge, high, narrow = 10 ** chance.uniform(-4, -2), chance.uniform(0.2, 0.8), 10 ** chance.uniform(-2, -1)
    short = 3 * edge
    return {
        "sine": [(place / 96, 0.5 + 0.5 * numpy.sin(2 * numpy.pi * place / 96)) for place in range(96)],
        "triangle": [(0, 0), (chance.uniform(0.1, 0.9), 1)],
        "square": steps(edge, (1, high), (0, 1 - high)),
        "pulse": steps(edge, (1, narrow), (0, 1 - narrow)),
        "ringing": steps(edge, (1, short), (0.75, short), (0.9, high), (0, short), (0.2, short),
                         (0.1, 1 - high - 4 * short)),
        "three levels": steps(edge, (1, 0.5), (0.13, 0.35), (0.19, 0.14), (0, 0.01)),
        "steps": steps(edge, (1, 0.1), (0.8, 0.4), (0, 0.1), (0.15, 0.4)),
    }


class Trial:
    def __init__(self, chance):
        pick = chance.choice
        self.scale = min(max(pick((1, 2, 5)) * 10.0 ** chance.randint(-9, -2), 5e-9), 0.1)  # a division
        self.source = pick(("CHANnel1", "CHANnel1", "linear", "sum", "WMEMory1", "zoom", "segments"))
        self.model = chance.randrange(2)
        if self.source == "segments":
            self.kind = pick(("NORMal", "PEAK", "HIREsolution")) + ";MODE SEGMented;SEGMented:COUNt 3"
        else:
            self.kind = pick(KINDS + (ETIME,) * self.model)
        name, shape = pick(list(shapes(chance).items()))
        self.cycles = 10 ** pick((chance.uniform(-0.2, 1.3), chance.uniform(0.5, 3.7)))
        fastest = chance.uniform(3e-8, 4e-8) if name in ("sine", "triangle", "square") else chance.uniform(1e-6, 2e-6)
        digits = 1 if self.source == "CHANnel1" and chance.random() < 0.5 else 8  # few: in step with the samples
        period = float(f"{max(10 * self.scale / self.cycles, fastest):.{digits}g}")
        self.volts = float(f"{10 ** chance.uniform(-1.5, 0.3):.3g}")  # a division
        height = chance.uniform(2 if self.source == "sum" else 1, 7.5) * self.volts
        self.signal = Signal([(time * period, (level - 0.5) * height) for time, level in shape], period)
        self.position = round(chance.uniform(-3, 3), 1) * self.scale
        self.second, self.sign = chance.uniform(0.2, 0.5), pick((1, -1))  # channel 2, added or subtracted
        self.part = pick((2, 5, 20))  # of the screen that the zoom shows
        self.zoomed = self.position + 4.5 * chance.uniform(-1, 1) * (1 - 1 / self.part) * self.scale
        self.text = (f"{name} of {1 / period:.5g} Hz and {height:.3g} V, {self.source}, {self.kind}, {self.volts} V and "
                     f"{self.scale:g} s a division at {self.position:g} s, model {self.model}")

    def settings(self):
        more = {"linear": ":FUNCtion:OPERation LINear;DISPlay ON;LINear:GAIN 2.5;OFFSet 0",
                "sum": f":CHANnel2:DISPlay ON;SCALe {self.volts};:FUNCtion:OPERation "
                       f"{'ADD' if self.sign > 0 else 'SUBTract'};DISPlay ON",
                "zoom": f":TIMebase:MODE WINDow;WINDow:SCALe {self.scale / self.part:g};POSition {self.zoomed:g};"
                        ":MEASure:WINDow ZOOM"}.get(self.source, "")
        return (f"*RST;:CHANnel1:SCALe {self.volts};:TIMebase:SCALe {self.scale};POSition {self.position};"
                f":ACQuire:TYPE {self.kind};{more}")

    def factor(self):
        return {"linear": 2.5, "sum": 1 + self.sign * self.second}.get(self.source, 1)

    def query(self):
        return {"linear": "FUNCtion", "sum": "FUNCtion", "WMEMory1": "WMEMory1"}.get(self.source, "CHANnel1")

    def trigger_error(self):
        """In seconds: its level is exact to a part of a code."""
        return numpy.ptp([self.signal.crossings(self.volts / 25 * by, True)[1] for by in (-0.5, 0.5)])

    def view(self, scpi):
        """The samples that there are say how exactly it is seen."""
        centre, part = (self.zoomed, self.part) if self.source == "zoom" else (self.position, 1)
        span, source = 10 * self.scale / part, self.query()
        means = self.kind.startswith(("AVERage", "HIREsolution"))
        scpi.send(f":WAVeform:SOURce {source};POINts:MODE NORMal;:WAVeform:POINts 65536")
        sample, shown = 1 / scpi.number(":ACQuire:SRATe?"), scpi.number(":WAVeform:XINCrement?")
        if "PEAK" in self.kind and part > 1:
            sample *= 4  # as many share a minimum and a maximum
        finest = max(sample, span / 65536 if part > 1 else shown)
        point = max(sample, shown) if means else max(sample, span / 25000) if part > 1 else finest
        # Between the samples of a zoom, their noise is interpolated, too.
        code = self.volts / 25 * {"linear": 2.5, "sum": 2, "zoom": 1.5}.get(self.source, 1)
        if source == "FUNCtion":
            code = max(code, scpi.number(":FUNCtion:RANGe?") / 250)
        signal, ring = self.signal, 0
        if shown < 0.99 * sample or span < 1000 * sample:
            ring = 0.15 * numpy.ptp(signal.volts) * self.factor()
        if self.source == "sum":
            changes = numpy.ptp(signal.at(signal.times + numpy.linspace(-1e-9, 1e-9, 41)[:, None]), axis=0)
            ring = max(ring, changes.max() * self.second)
        knows_extremes = source == "CHANnel1" and part == 1 and not means
        return View(centre - span / 2, centre + span / 2, code, sample if knows_extremes else point, point, finest,
                    self.trigger_error(), ring, means, "PEAK" in self.kind, self.source == "sum")


class RandomSettings(unittest.TestCase):
    @classmethod
    def setUpClass(cls):
        cls.scopes = [Instrument(model + "clock speed=20\n") for model in MODELS]

    @classmethod
    def tearDownClass(cls):
        for scope in cls.scopes:
            scope.stop()

    def check_measurements(self, trial, scpi, signal):
        if trial.source == "WMEMory1":
            scpi.send(":WMEMory1:SAVE CHANnel1")
        if trial.source == "segments":
            scpi.send(":ACQuire:SEGMented:INDex 2")
        wanted, wrong = expected(signal.changed(trial.factor()), trial.view(scpi)), []
        for query, values in wanted.items():
            answer = scpi.number(f":MEASure:{query}{trial.query()}")
            if answer not in values:
                wrong.append(f"{query.strip()} {answer:g}, not {values}")
        self.assertEqual(wrong, [])

    def check_download(self, trial, scpi, signal):
        times, volts = waveform(scpi, "CHANnel1", 1000)
        self.assertAlmostEqual(times[0], trial.position - 5 * trial.scale, delta=trial.scale / 15)
        late = 2e-3 * trial.scale + times[1] - times[0] + EDGE + trial.trigger_error()
        near = signal.at(times + late * numpy.linspace(-1, 1, 41)[:, None])
        beyond = numpy.maximum(near.min(0) - volts, volts - near.max(0)).max()
        self.assertLess(beyond, 2.5 * trial.volts / 25)

    def check_picture(self, trial, scpi, signal):
        """The trace passes each column near the rows that the drawing has for it."""
        red, blue = (picture(scpi)[GRID][:, :, colour].astype(int) for colour in (0, 2))
        trace = (red > 90) & (blue < 60) & (red - blue > 60)
        height, width = trace.shape
        columns = numpy.arange(20, width - 20)
        around = columns + numpy.linspace(-2, 2, 41)[:, None]
        volts = signal.at(trial.position + (around - width / 2) * 10 * trial.scale / width)
        rows = height / 2 - volts / trial.volts * height / 8
        missing = [column for column, above, below in zip(columns, rows.min(0), rows.max(0))
                   if not trace[max(int(above - 3), 0):int(below + 4), column].any()]
        self.assertLess(len(missing), 5, missing)

    def test_same_as_the_drawing(self):
        print(f"SEED={SEED}")
        for number in [int(os.environ["ONLY"])] if "ONLY" in os.environ else TRIALS:
            chance = random.Random(1000 * SEED + number)
            trial = Trial(chance)
            with self.subTest(number=number, trial=trial.text, settings=trial.settings()):
                scope = self.scopes[trial.model]
                scpi, signal = scope.scpi, trial.signal
                scope.board(signal.command(1), signal.changed(trial.second).command(2))
                scpi.ask(f"{trial.settings()};:DIGitize;*OPC?")
                signal = signal.changed(later=-signal.crossings(0, True)[0])  # the trigger is at time 0
                checks = [self.check_measurements]
                if trial.source == "CHANnel1" and trial.cycles < 15 and trial.scale > 1e-7 and trial.kind != "PEAK":
                    checks += [self.check_download, self.check_picture]
                    chance.shuffle(checks)
                for check in checks:
                    check(trial, scpi, signal)
                self.assertEqual(scpi.errors(), [])


if __name__ == "__main__":
    unittest.main(verbosity=2)
