"""Random settings of a running and a stopped instrument: downloads, measurements and pictures against the signal's
formula. `SEED=... random_settings.py` tries the same again."""
import os
import random
import unittest

import numpy

from scope import PATIENCE, InstrumentTest, picture, waveform

SEED = int(os.environ.get("SEED", random.randrange(10 ** 6)))
TRIALS = int(os.environ.get("TRIALS", 100 // PATIENCE))
GRID = slice(20, 418), slice(18, 656)  # of a picture: eight by ten divisions


class Trial:
    """A sine that the screen shows whole, and how it is looked at."""

    def __init__(self, chance):
        pick = chance.choice
        self.scale = pick((1e-6, 5e-6, 2e-5, 1e-4, 3.3e-4, 1e-3))  # a division
        self.frequency = float(f"{chance.uniform(2.5, 15) / (10 * self.scale):.4g}")
        self.amplitude, self.offset = round(chance.uniform(0.1, 2), 3), round(chance.uniform(-1, 1), 3)
        self.factor, self.sign = pick((1, 10)), pick((1, 1, -1))
        self.volts = float(f"{self.factor * self.amplitude * chance.uniform(0.28, 0.9):.3g}")  # a division
        self.centre = self.sign * self.factor * self.offset
        self.rising = pick((True, False))
        self.position = round(chance.uniform(-3, 3), 1) * self.scale
        self.kind = pick(("NORMal", "NORMal", "HIREsolution", "AVERage;COUNt 4"))
        self.runs = pick((True, False))

    def settings(self):
        return (f":CHANnel1:PROBe {self.factor};INVert {int(self.sign < 0)};SCALe {self.volts};OFFSet {self.centre};"
                f":TRIGger:SLOPe {'POSitive' if self.rising else 'NEGative'};LEVel {self.centre};"
                f":TIMebase:SCALe {self.scale};POSition {self.position};:ACQuire:TYPE {self.kind}")

    def at(self, times):
        turn = 2 * numpy.pi * self.frequency * numpy.asarray(times)
        return self.centre + (1 if self.rising else -1) * self.factor * self.amplitude * numpy.sin(turn)

    def steepest(self):
        return 2 * numpy.pi * self.frequency * self.factor * self.amplitude

    def __str__(self):
        return f"{self.frequency} Hz, {self.amplitude} V at {self.offset} V, {'running' if self.runs else 'stopped'}, {self.settings()}"


class RandomSettings(InstrumentTest):
    def check_download(self, trial, step):
        times, volts = waveform(self.scpi, "CHANnel1", self.chance.choice((100, 500, 1000)))
        self.assertAlmostEqual(times[0], trial.position - 5 * trial.scale, delta=trial.scale / 15)
        late = 2e-3 * trial.scale + 0.51 * (times[1] - times[0]) * (trial.kind != "NORMal")
        self.assertLess(numpy.abs(volts - trial.at(times)).max(), 2.5 * step + late * trial.steepest())

    def check_measurements(self, trial, step):
        when = trial.position + self.chance.uniform(-4, 4) * trial.scale
        high = trial.factor * trial.amplitude
        for query, wanted, limit in (
                ("VMAX? CHANnel1", trial.centre + high, 2.5 * step), ("VPP? CHANnel1", 2 * high, 4 * step),
                ("FREQuency? CHANnel1", trial.frequency, trial.frequency / 50),
                (f"VTIMe? {when},CHANnel1", trial.at(when), 2.5 * step + 0.02 * trial.scale * trial.steepest())):
            self.assertAlmostEqual(self.scpi.number(f":MEASure:{query}"), wanted, delta=limit, msg=query)

    def check_picture(self, trial):
        """The trace passes each column near the rows that the formula has for it."""
        red, blue = (picture(self.scpi)[GRID][:, :, colour].astype(int) for colour in (0, 2))
        trace = (red > 90) & (blue < 60) & (red - blue > 60)
        height, width = trace.shape
        columns = numpy.arange(20, width - 20)
        times = trial.position + (columns - width / 2) * 10 * trial.scale / width
        rows = height / 2 - (trial.at(times) - trial.centre) / trial.volts * height / 8
        steep = trial.steepest() * 10 * trial.scale / width / trial.volts * height / 8  # rows a column
        missing = [column for column, row in zip(columns, rows)
                   if not trace[max(int(row - 3 - 2 * steep), 0):int(row + 4 + 2 * steep), column].any()]
        self.assertLess(len(missing), 5, missing)

    def test_same_as_the_formula(self):
        print(f"SEED={SEED}")
        for number in range(TRIALS):
            self.chance = random.Random(1000 * SEED + number)
            trial = Trial(self.chance)
            with self.subTest(number=number, trial=str(trial)):
                self.scope.board(f"input ch1 sine freq={trial.frequency} vpp={2 * trial.amplitude} offset={trial.offset}")
                self.scpi.send(f"{trial.settings()};:{'RUN' if trial.runs else 'DIGitize'}")
                step = 8 * trial.volts / 200
                checks = [lambda: self.check_download(trial, step), lambda: self.check_measurements(trial, step),
                          lambda: self.check_picture(trial)]
                self.chance.shuffle(checks)
                for check in checks:
                    check()


if __name__ == "__main__":
    unittest.main(verbosity=2)
