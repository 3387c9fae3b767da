"""Signals drawn from point to point, and what each measurement of them may answer: computed from the drawing, and as
far off as sampling, noise and the scale allow."""
import dataclasses
import itertools

import numpy

NONE = 9.9e37
EDGE, NOISE = 1.5e-9, 1.8  # of the front end: an edge's seconds, and with rounding how many codes a sample may be off


class Signal:
    def __init__(self, points, period):
        (self.times, self.volts), self.period = numpy.array(points, float).T, period

    def changed(self, factor=1.0, later=0.0):
        return Signal(list(zip(self.times + later, self.volts * factor)), self.period)

    def command(self, channel):
        points = " ".join(f"{time:.12g}:{volts:.9g}" for time, volts in zip(self.times, self.volts))
        return f"input ch{channel} drawn {points} period={self.period:.12g}"

    def at(self, times):
        return numpy.interp(times, self.times, self.volts, period=self.period)

    def points(self, start, end):
        """All between two times, and these."""
        first, last = (int(numpy.floor(time / self.period)) for time in (start, end))
        times = (self.times + self.period * numpy.arange(first - 1, last + 2)[:, None]).ravel()
        times = numpy.concatenate([[start], times[(times > start) & (times < end)], [end]])
        return times, self.at(times)

    def crossings(self, level, rising):
        times, volts = self.points(0, 4 * self.period)
        above = volts >= level
        at = numpy.flatnonzero(above[1:] & ~above[:-1] if rising else above[:-1] & ~above[1:])
        return times[at] + (level - volts[at]) / (volts[at + 1] - volts[at]) * (times[at + 1] - times[at])

    def edge(self, thresholds, rising):
        """When an edge passes its thresholds, in the order of time. There is one of each direction in a period."""
        bit = 1e-6 * numpy.ptp(self.volts)
        thresholds = numpy.clip(thresholds, self.volts.min() + bit, self.volts.max() - bit)[::1 if rising else -1]
        begun = self.crossings(thresholds[0], not rising)[1]
        ends = self.crossings(thresholds[2], rising)
        end = ends[ends > begun][0]
        passed = (self.crossings(threshold, rising) for threshold in thresholds)
        return numpy.array([times[times <= end][-1] for times in passed])


@dataclasses.dataclass
class View:
    """How somebody looks at a signal."""
    start: float
    end: float
    code: float  # volts of a step of the converter
    sample: float  # seconds between the samples whose extremes are known
    point: float  # between the values that edges are found in
    finest: float  # at least
    trigger: float  # by which the trigger's instant may be off
    ring: float = 0  # volts that interpolation, or two channels that are sampled in turn, add at an edge
    means: bool = False  # a value is the mean of many samples
    noiseless: bool = False  # then all samples of a level are rounded to the same side
    two: bool = False

    @property
    def span(self):
        return self.end - self.start

    @property
    def noise(self):
        return NOISE * self.code

    @property
    def step(self):
        return self.point + EDGE

    @property
    def border(self):  # a window begins with a column of the screen
        return self.step + self.span / 640 + self.trigger


class Range:
    """From the lowest to the highest value that somebody may answer. `sure`: he has to."""

    def __init__(self, *values, slack=0.0, sure=True):
        digits = 1e-4 * max(map(abs, values))  # of an answer
        self.low, self.high, self.sure = min(values) - slack - digits, max(values) + slack + digits, bool(sure)

    def __or__(self, other):
        return Range(self.low, self.high, other.low, other.high, sure=self.sure and other.sure)

    def __contains__(self, answer):
        return not self.sure if answer == NONE else self.low <= answer <= self.high

    def __str__(self):
        return f"{self.low:.5g} to {self.high:.5g}{'' if self.sure else ' or none'}"

    def times(self, factor):
        return Range(self.low * factor, self.high * factor, sure=self.sure)

    def inverse(self, factor=1.0):
        return Range(factor / self.high, factor / max(self.low, 1e-15), sure=self.sure)


class Place:
    """A time at which the signal has one of the values of a range."""

    def __init__(self, signal, late, values):
        self.signal, self.late, self.values = signal, late, values

    def __or__(self, other):
        return self

    def __contains__(self, answer):
        if answer == NONE:
            return not self.values.sure
        _, near = self.signal.points(answer - self.late, answer + self.late)
        return near.max() >= self.values.low and near.min() <= self.values.high

    def __str__(self):
        return f"where it is {self.values}"


def expected(signal, view):
    """The ranges by their queries."""
    answers = [Expected(signal, view, base, top).answers
               for base, top in itertools.product(resting(signal, view, False), resting(signal, view, True))]
    found = {}
    for query in set.intersection(*map(set, answers)):
        found[query] = answers[0][query]
        for other in answers[1:]:
            found[query] |= other[query]
    return found


def resting(signal, view, high):
    """What may be taken for top or base: the level at which the signal stays for most of its time in that half, or else
    the extreme, too. A level near the middle belongs to neither half."""
    volts = signal.at(numpy.linspace(view.start, min(view.end, view.start + 3 * signal.period), 20001))
    middle = (volts.min() + volts.max()) / 2
    most, least = (numpy.ptp(signal.points(view.start - by, view.end + by)[1]) for by in (view.border, -view.border))
    near = max(numpy.ptp(volts) / 20, 4 * view.code) + (most - least) / 2
    half = volts[volts >= middle] if high else volts[volts <= middle]
    extreme = half.max() if high else half.min()
    levels = {*signal.volts[signal.volts == numpy.roll(signal.volts, -1)], extreme}
    parts = {level: (abs(half - level) < view.code).mean() for level in levels}
    often = [level for level, part in parts.items() if part > 0.65 and abs(level - middle) > near]
    if numpy.ptp(half) < 16 * view.code:  # levels a few codes apart are a slope as well
        often = [level for level in often if not any(view.code < abs(other - level) < 4 * view.code
                                                     and part > parts[level] / 3 for other, part in parts.items())]
    if often and not view.two:
        return often
    # On a part of a slope it may stay several times longer than on the rest: that is as good as a level.
    slow = [level for level in numpy.percentile(half, range(5, 100, 5)) if abs(level - extreme) > view.noise
            and (abs(half - level) < view.code).mean() * numpy.ptp(half) > 2.5 * 2 * view.code]
    return [extreme, extreme + (view.ring if high else -view.ring), *(x for x, part in parts.items() if part > 0.1),
            *(slow[:1] if high else slow[-1:])]


class Expected:
    def __init__(self, signal, view, base, top):
        self.signal, self.view, self.base, self.top, self.height = signal, view, base, top, top - base
        self.answers = {}
        self.find_extremes()
        self.off = view.noise + view.code + self.missed  # of top and base
        if view.span < 300 * view.sample:  # so few samples may lie together by chance
            self.off += view.noise
        self.add_levels()
        self.find_edges()
        # Of a part of an edge, or of noise, nothing else is known.
        has_edges = self.height > max(numpy.ptp(signal.volts) / 2, 2.5 * view.noise, 4 * view.ring * view.two)
        self.told = self.told and has_edges
        if has_edges:
            self.add_times()
            self.add_counts()
            self.add_single_times()
        if has_edges and self.low <= base and self.high >= top:
            self.add_overshoot()
        self.add_sums(has_edges)
        self.add_value()

    def find_extremes(self):
        """The highest and lowest level, and those that last until the next sample, which can't be missed."""
        signal, view = self.signal, self.view
        _, volts = signal.points(view.start, view.end)
        near = [abs(signal.points(end - view.border, end + view.border)[1] - signal.at(end)).max()
                for end in (view.start, view.end)]
        self.missed = max(near) if view.span < 1.2 * signal.period else 0.0
        self.lowest, self.highest = volts.min() - view.ring - self.missed, volts.max() + view.ring + self.missed
        spacing = 2 * (view.sample + EDGE)  # against aliases they stand in random places, and a mean takes as long
        if spacing > signal.period / 5:
            self.low, self.high = volts.max(), volts.min()
            return
        times, _ = signal.points(view.start, min(view.end, view.start + 2 * signal.period))
        starts = numpy.clip(times[:, None] + numpy.linspace(-1, 0, 9) * spacing, view.start, view.end - spacing)
        lasting = signal.at(starts[:, :, None] + numpy.linspace(0, 1, 9) * spacing)
        self.low, self.high = lasting.max(2).min() + self.missed, lasting.min(2).max() - self.missed

    def add_levels(self):
        noise, off, base, top = self.view.noise, self.off, self.base, self.top
        lowest, low, high, highest = self.lowest, self.low, self.high, self.highest
        bases = (base, low, min(base, lowest)) if low > base else (base,)
        tops = (top, high, max(top, highest)) if high < top else (top,)
        if self.view.two and 4 * self.view.ring > self.height:  # then the spikes are
            bases = tops = lowest, highest
        large = high - low > 8 * self.view.code
        late = 2 * self.view.step
        self.answers |= {} if self.view.two else {
            "XMAX? ": Place(self.signal, late, Range(high - 2 * noise, highest, sure=large)),
            "XMIN? ": Place(self.signal, late, Range(lowest, low + 2 * noise, sure=large))}
        self.answers |= {
            "VMAX? ": Range(high, highest, slack=noise), "VMIN? ": Range(low, lowest, slack=noise),
            "VPP? ": Range(high - low, highest - lowest, slack=2 * noise),
            "VTOP? ": Range(*tops, slack=off, sure=large), "VBASe? ": Range(*bases, slack=off, sure=large),
            "VAMPlitude? ": Range(min(tops) - max(bases), max(tops) - min(bases), slack=2 * off, sure=large)}

    def find_edges(self):
        """With thresholds as far off as levels and noise may be."""
        signal, view, period = self.signal, self.view, self.signal.period
        thresholds, off = self.base + self.height * numpy.array([0.1, 0.5, 0.9]), 1.2 * self.off + view.noise
        self.edges = {}
        for rising in True, False:
            found = numpy.array([signal.edge(thresholds + by, rising) for by in (0, -off, off)])
            self.edges[rising] = found - numpy.round((found - found[0]) / period) * period
        self.late = max(numpy.ptp(edge[:, 1]) for edge in self.edges.values()) + view.step
        self.sure, self.perhaps = (self.shown(sign * (view.step + view.border)) for sign in (1, -1))
        # Some edges are missed when hardly a value lies beyond the outer thresholds.
        above = (self.edges[False][2, 0] - self.edges[True][2, 2]) % period
        below = (self.edges[True][1, 0] - self.edges[False][1, 2]) % period
        shortest = min(above, below)
        self.misses = shortest < (3 * view.step if view.sample == view.point else 2 * view.sample)
        self.told = (period > 12 * view.step + 4 * self.late and len(self.sure) > 2 and shortest > 1e-3 * period
                     and not self.misses)

    def shown(self, margin):
        """The edges within the window, and which of them rise."""
        rows, period = [], self.signal.period
        for rising, found in self.edges.items():
            middle = found[0, 1]
            times = middle + period * numpy.arange(numpy.floor((self.view.start - middle) / period) - 2,
                                                   (self.view.end - middle) / period + 3)
            before, after = (middle - found.min(), found.max() - middle)[::1 if margin > 0 else -1]
            sign = 1 if margin > 0 else -1
            starts, ends = times - sign * before - margin, times + sign * after + margin
            rows += [(time, rising) for time in times[(starts > self.view.start) & (ends < self.view.end)]]
        return sorted(rows)

    def add_times(self):
        period, step, late = self.signal.period, self.view.step, self.late
        rise, fall = self.edges[True][:, 1], self.edges[False][:, 1]
        widths = []
        for first, last in (rise, fall), (fall, rise):
            width = (last[0] - first[0]) % period
            changes = (last - first - width + period / 2) % period - period / 2
            widths.append(Range(*(width + changes), slack=late + step))
        narrowest = min(width.low for width in widths)
        for width in widths:
            width.sure = self.told and narrowest > 4 * step
        cycle = Range(period, slack=2 * late, sure=self.told)
        widest = (min if len(self.sure) > 3 else max)(width.high for width in widths)
        bit = Range(narrowest - step, widest, sure=widths[0].sure)
        self.answers |= {"PWIDth? ": widths[0], "NWIDth? ": widths[1], "BRATe? ": bit.inverse(),
                         "PERiod? ": cycle, "FREQuency? ": cycle.inverse(),
                         "DUTYcycle? ": Range(100 * widths[0].low / cycle.high,
                                              100 * widths[0].high / max(cycle.low, 1e-15), sure=widths[0].sure)}
        if self.told:
            self.answers |= {"DELay? CHANnel1,": Range(0, slack=2 * late),
                             "PHASe? CHANnel1,": Range(0, slack=720 * late / cycle.low)}
        for query, edge in ("RISetime? ", self.edges[True]), ("FALLtime? ", self.edges[False]):
            spans = numpy.subtract.outer(edge[:, 2], edge[:, 0])
            is_clear = 0.1 * self.height > self.view.noise + self.view.code / 2  # else it may begin with the noise
            self.answers[query] = Range(max(spans.min(), 0), spans.max() if is_clear else period, slack=2 * step,
                                        sure=self.told and spans.min() > 4 * step)
            if spans.max() + EDGE < self.view.finest / 2:
                self.answers[query] = Range(0, sure=False)  # between two values there is no time
            if self.misses:
                del self.answers[query]

    def add_single_times(self):
        """Of numbered edges and crossings of a level, and the value at a time."""
        if not self.told:
            return
        level, off = self.base + 0.3 * self.height, self.off + self.view.noise
        for rising, sign in (True, "+"), (False, "-"):
            found = [[time for time, is_rising in row if is_rising == rising] for row in (self.perhaps, self.sure)]
            number = len(found[1]) // 2
            if number < 1:
                continue
            edges = [row[number - 1] for row in found]
            self.answers[f"TEDGe? {sign}{number},"] = Range(*edges, slack=2 * self.late)
            later = [self.signal.edge(numpy.repeat(level + by, 3), rising)[1]
                     for by in (-off, 0, off)] - self.edges[rising][0, 1]
            later -= numpy.round(later / self.signal.period) * self.signal.period
            self.answers[f"TVALue? {level:.6g},{sign}{number},"] = Range(*(edge + by for edge in edges for by in later),
                                                                        slack=2 * self.view.step)

    def add_value(self):
        time = self.view.start + 0.37 * self.view.span
        late = self.view.step * (3 if self.view.means else 1) + self.view.trigger
        _, near = self.signal.points(time - late, time + late)
        self.answers[f"VTIMe? {time:.9g},"] = Range(*near, slack=self.view.noise + self.view.ring)

    def add_counts(self):
        for query, rising in ("PEDGes? ", True), ("NEDGes? ", False):
            few, many = (sum(edge[1] == rising for edge in row) for row in (self.sure, self.perhaps))
            self.answers[query] = Range(0 if self.misses else few, many, sure=self.told and few > 0)
            self.answers[query.replace("EDG", "PUL").replace("es", "Ses")] = Range(
                max(few - 1, 0) if not self.misses else 0, many, sure=self.told and few > 1)
        if self.told:
            self.answers["BWIDth? "] = Range(*(row[-1][0] - row[0][0] for row in (self.sure, self.perhaps)),
                                             slack=2 * self.late)

    def add_overshoot(self):
        error = self.off + self.view.noise + self.view.code
        largest, smallest = self.height + 2 * error, max(self.height - 2 * error, error)
        most = 100 * (max(self.highest - self.top, self.base - self.lowest) + error) / smallest
        least = 100 * (min(self.high - self.top, self.base - self.low) - error) / largest
        # It is looked for behind the edge nearest to the trigger, half as far as the screen goes.
        nearest = min((time for time, _ in self.perhaps), key=abs, default=self.view.end)
        is_seen = len(self.sure) > 3 and nearest + self.signal.period / 2 < self.view.end
        self.answers["OVERshoot? "] = Range(max(least, 0) if is_seen else 0, most, sure=self.told)
        self.answers["PREShoot? "] = Range(0, most, sure=False)

    def add_sums(self, has_edges):
        """Over all that is shown, and over whole cycles. Each value stands for the time until the next one."""
        view, period = self.view, self.signal.period
        _, volts = self.signal.points(view.start, view.end)
        ways = abs(numpy.diff(volts)).sum() / (numpy.ptp(volts) or 1) * view.step
        whole = max((len(self.sure) - 1) // 2, 1) * period
        self.add_means("DISPlay", (view.start, view.end), (ways + 2 * view.border) / view.span, True)
        self.answers["SDEViation? "] = self.answers["VRMS? DISPlay,AC,"]
        area = self.answers["VAVerage? DISPlay,"].times(view.span)
        self.answers["AREa? DISPlay,"] = Range(area.low, area.high, slack=abs(volts).max() * view.border)
        if has_edges:
            self.add_means("CYCLe", (0, period), (ways + 2 * self.late) / whole, self.told)

    def add_means(self, extent, window, part, sure):
        """`part` of the time may show another level."""
        times, volts = self.signal.points(*window)
        steps, before, after = numpy.diff(times), volts[:-1], volts[1:]
        mean = (steps * (before + after)).sum() / 2 / (times[-1] - times[0])
        square = (steps * (before ** 2 + before * after + after ** 2)).sum() / 3 / (times[-1] - times[0])
        height, largest, noise = self.highest - self.lowest, abs(volts).max(), self.view.noise
        rounding = noise / (2.7 if self.view.noiseless else 7)
        self.answers[f"VAVerage? {extent},"] = Range(mean, slack=min(part, 1) * height + rounding, sure=sure)
        for query, value, error in (("", square, largest), ("AC,", square - mean ** 2, height)):
            error = 2 * min(part, 1) * error ** 2 + noise ** 2 + 2 * rounding * error
            effective = (max(value + by, 0) ** 0.5 for by in (-error, error))
            self.answers[f"VRMS? {extent},{query}"] = Range(*effective, sure=sure)
