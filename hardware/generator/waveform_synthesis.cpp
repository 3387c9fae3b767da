/*
 * Computes the sample tables of the shapes, with the code ranges and the gain correction that
 * belong to them. MakeTable picks a maker by shape and returns the codes, the step and whether to
 * interpolate. Curves such as sine and ramp keep one table length, and their frequency lies in the
 * step alone. Fast squares and exponentials have about one point per 5 ns instead, the spacing of
 * the edge templates. A slow square is two points with repeat counts, unless it is modulated.
 */
#include "hardware/generator/waveform_synthesis.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "hardware/generator/square_templates.h"
#include "runtime/platform_profile.h"

namespace orvista {
namespace {

using namespace std::numbers;

constexpr int fullTable = 3815;                             // its smallest step is 0.1 Hz
constexpr double stepSeconds = 10e-9, pointSeconds = 5e-9;  // of the generator, and of templates

// In order: max, min, zero, span, offset limit. The span is max - min, as in 508 + 510 = 1018, and
// has to change with them because the gain is divided by it. A gaussian's zero is its lowest code,
// since the pulse has nothing below its base.
constexpr tShapeCodes wide{508, -510, -1, 1018, 0.5}, levels{424, -426, -1, 850, 0.5}, sinc{508, -340, -188, 848, 0.34},
    cardiac{508, -271, -95, 779, 0.480001}, gaussian{508, -220, -220, 728, 0.28};

std::int16_t Round(double value) {
    return static_cast<std::int16_t>(std::lround(value));
}

template <class Shape>
std::vector<std::int16_t> Codes(int points, Shape shape) {
    std::vector<std::int16_t> codes(points);
    for (int i = 0; i < points; ++i) codes[i] = Round(shape(i));
    return codes;
}

// One heartbeat, its peak of 1 at the start.
double Heartbeat(double x) {
    struct tBump {
        double height, centre, width;
    };
    constexpr tBump bumps[] = {
        {1, 0, 0.0045}, {-0.08, -0.016, 0.006}, {-0.286, 0.019, 0.008}, {0.22, 0.27, 0.045}, {0.12, -0.17, 0.025}};
    double level = 0;
    for (const tBump& bump : bumps) {
        // The remainder folds the distance into -0.5 to 0.5, so that a bump reaches across the end
        // of the period: x = 0.984 lies right on the centre -0.016.
        const double distance = std::remainder(x - bump.centre, 1) / bump.width;
        level += bump.height * std::exp(-distance * distance / 2);
    }
    // At x = 0 the two nearest bumps take 0.0023 and 0.0170 off the height of 1, which leaves
    // 0.98067. Other bumps need another divisor, or the peak misses the highest code.
    return level / 0.98067;
}

// Rises from the lowest code during the first symmetry percent of the points, then falls: with 20,
// point 763 is the top. At 0 or 100 one of the branches isn't reached, and so neither is its
// division by zero.
std::vector<std::int16_t> MakeRamp(int symmetry) {
    const int rise = static_cast<int>(std::lround(symmetry * fullTable * 0.01));
    return Codes(fullTable, [rise](int i) {
        return i < rise ? static_cast<double>(i) * wide.span / rise + wide.min
                        : wide.max - static_cast<double>(i - rise) * wide.span / (fullTable - rise);
    });
}

void Append(std::vector<std::int16_t>& codes, std::span<const std::int16_t> more) {
    codes.insert(codes.end(), more.begin(), more.end());
}

// An edge a part of a point later, or earlier.
tSquareTemplates::tEdge Late(const tSquareTemplates::tEdge& edge, double points) {
    tSquareTemplates::tEdge late;
    const int last = static_cast<int>(edge.size()) - 1;
    for (int i = 0; i <= last; ++i) {
        // Reads the edge between its points: for a delay of 0.3, late[5] comes from place 4.7.
        // Beyond the ends the first or last value repeats, and before stops at last - 1 so that
        // before + 1 exists.
        const double place = std::clamp(i - points, 0.0, static_cast<double>(last));
        const int before = std::min(static_cast<int>(place), last - 1);
        late[i] = Round(edge[before] + (edge[before + 1] - edge[before]) * (place - before));
    }
    return late;
}

constexpr double templatesFrom = 25e3;  // Hz; a slower square is switched between two levels by a timer

tWaveformTable MakeSquare(double frequency, double highTime, bool isPlain) {
    const std::int16_t high = levels.max, low = levels.min;
    const double period = 1 / frequency, lowTime = period - highTime, shorter = std::min(highTime, lowTime);
    const tSquareTemplates& templates = SquareTemplates();
    tWaveformTable table;
    std::vector<std::int16_t>& codes = table.codes;
    // The modulated square is even, whatever the high time: 1908 of 3815 points are high, or 1000
    // of 2000 at 100 kHz.
    if (isPlain) {
        const int points =
            frequency >= templatesFrom ? static_cast<int>(std::lround(period / pointSeconds)) : fullTable;
        codes.assign(points, low);
        std::fill_n(codes.begin(), (points + 1) / 2, high);
    } else if (frequency < templatesFrom) {
        // Counts of 10 ns: 1 kHz with 0.2 ms high gives 20000 and 80000. The low count is what
        // remains of the rounded period, so rounding the high time doesn't alter the frequency.
        const double steps = std::floor(period / stepSeconds + 0.5), up = std::floor(highTime / stepSeconds + 0.5);
        return {{high, low}, 1, false, static_cast<std::uint32_t>(up), static_cast<std::uint32_t>(steps - up)};
    } else if (shorter > 45e-9) {
        // The shorter part between its two edges, then the rest. An edge is in its middle after ten points less.
        const bool isUp = highTime <= lowTime;
        const auto& edge = isUp ? templates.rising : templates.falling;
        const auto& back = isUp ? templates.falling : templates.rising;
        // At 1 MHz a part of 203 ns is 40.6 points long, first is 51 and the period has 200
        // points. The returning edge's length is subtracted from first, which therefore must not
        // be smaller.
        const int first = std::max(static_cast<int>(shorter / pointSeconds + 10.5), 20);
        const int points = first + static_cast<int>(period / pointSeconds - first + 0.5);
        Append(codes, edge);
        codes.resize(first - back.size(), isUp ? high : low);
        // Whole points can't express every width, so the edge itself is shifted: its place is 40.6
        // points in the example, at the table's real spacing, less the points that are already
        // there. Widths between multiples of 5 ns come out this way.
        Append(codes, Late(back, shorter * frequency * points - static_cast<double>(codes.size())));
        codes.resize(points, isUp ? low : high);
    } else {
        const bool isUp = highTime < lowTime;
        const double width = shorter * 1e9;
        // So short a part has no room for two separate edges, and one of three complete pulses
        // stands for it: 30 ns and 35 ns both take the second.
        const int which = width < 26 ? 0 : width < 36 ? 1 : 2;
        Append(codes, (isUp ? templates.up : templates.down)[which]);
        codes.resize(std::lround(period / pointSeconds), isUp ? low : high);
    }
    // The step takes up the rounding of the point count: 3 MHz gives 67 points instead of 66.7,
    // and a step of 2.01 keeps the frequency.
    table.step = static_cast<double>(codes.size()) * frequency * stepSeconds;
    return table;
}

// A period lasts 2 pi time constants, after which less than 2 of the 850 codes are left to go. A
// slow rise runs from -424 to 423, and the fall is its mirror image.
tWaveformTable MakeExponential(double frequency, bool rises) {
    constexpr double edgesFrom = 160e3;  // Hz: from here on the jump back needs a shaped edge
    const bool hasEdge = frequency >= edgesFrom;
    const tSquareTemplates& templates = SquareTemplates();
    const auto& edge = rises ? templates.falling : templates.rising;
    // At 300 kHz this makes 666 points; the edge takes the last of them and the curve gets the
    // rest.
    const int points = hasEdge ? static_cast<int>(1 / frequency / pointSeconds) : fullTable;
    const int count = points - (hasEdge ? static_cast<int>(edge.size()) : 0);
    tWaveformTable table;
    table.codes = Codes(count, [&](int i) {
        const double part = levels.span * std::exp(-2 * pi * (i + 1) / count) - 1;
        return rises ? levels.max - part : part - levels.max;
    });
    if (hasEdge) Append(table.codes, edge);
    // Without a shaped edge the jump back must stay a step, which interpolation would turn into a
    // line.
    table.interpolate = hasEdge;
    table.step = points * frequency * stepSeconds;
    return table;
}

}  // namespace

const tShapeCodes& ShapeCodes(eFgenSig shape) {
    switch (shape) {
        case eFgenSig::sine:
        case eFgenSig::ramp:
        case eFgenSig::arbitrary:
            return wide;
        case eFgenSig::sinc:
            return sinc;
        case eFgenSig::cardiac:
            return cardiac;
        case eFgenSig::gaussianPulse:
            return gaussian;
        case eFgenSig::square:
        case eFgenSig::pulse:
        case eFgenSig::dc:
        case eFgenSig::noise:
        case eFgenSig::exponentialRise:
        case eFgenSig::exponentialFall:
            break;
    }
    return levels;
}

double FlatnessCorrection(eFgenSig shape, double f) {
    switch (shape) {
        case eFgenSig::sine:
            if (PlatformProfile().platform == ePlatform::braskEntry)
                return 0.99976 + f * (3.5416e-9 + f * (9.0521e-16 + f * (1.9595e-23 - f * 1.8411e-31)));
            return 0.99882 + f * (4.4357e-9 + f * (1.3229e-15 + f * (-8.663e-23 + f * 3.8316e-30)));
        case eFgenSig::sinc:
            return 1 + f * (4.1666e-8 + f * 1.5348e-13);
        case eFgenSig::cardiac:
            return 1 + f * (2.353e-7 + f * 5.723e-13);
        case eFgenSig::gaussianPulse:
            return 1 + f * (7.991e-9 + f * 2.527e-15);
        case eFgenSig::square:
        case eFgenSig::ramp:
        case eFgenSig::pulse:
        case eFgenSig::dc:
        case eFgenSig::noise:
        case eFgenSig::exponentialRise:
        case eFgenSig::exponentialFall:
        case eFgenSig::arbitrary:
            break;
    }
    return 1;
}

std::vector<std::int16_t> MakeSineTable(int points, double phase, int max, int zero, int min) {
    // The halving is in whole numbers: 508 and -510 give 509, and around a zero of -1 the sine
    // touches both limits. An odd distance would lose half a code.
    const double half = (max - min) / 2, start = phase * pi / 180;
    return Codes(points, [&](int i) { return std::sin(2 * pi * i / points + start) * half + zero; });
}

tWaveformTable MakeTable(const tWavegenSettings& settings, std::span<const std::int16_t> arbitrary) {
    const double frequency = settings.frequency;
    tWaveformTable table;
    switch (settings.shape) {
        case eFgenSig::square:
            // The duty cycle becomes a high time in seconds: 20 % at 1 kHz is 0.2 ms.
            return MakeSquare(frequency, settings.dutyCycle * 0.01 / frequency, settings.modulationOn);
        case eFgenSig::pulse:
            return MakeSquare(frequency, settings.pulseWidth, settings.modulationOn);
        case eFgenSig::exponentialRise:
        case eFgenSig::exponentialFall:
            return MakeExponential(frequency, settings.shape == eFgenSig::exponentialRise);
        case eFgenSig::dc:
        case eFgenSig::noise:  // the offset and the noise source make them
            // One code with step 0 holds the table still at zero.
            return {{static_cast<std::int16_t>(levels.zero)}, 0, false};
        case eFgenSig::ramp:
            table.codes = MakeRamp(settings.symmetry);
            // Between its last point and the first one a saw tooth has a step, not a line.
            table.interpolate = (settings.symmetry > 0 && settings.symmetry < 100) || frequency >= templatesFrom;
            break;
        case eFgenSig::sinc:
            table.codes = Codes(fullTable, [](int i) {
                // The table's length is odd, so i - 1907.5 is never 0. With an even length the
                // middle point would be 0 / 0.
                const double x = (i - fullTable / 2.0) * 40 * pi / fullTable;
                return std::sin(x) / x * (sinc.max - sinc.zero) + sinc.zero;
            });
            break;
        case eFgenSig::cardiac:
            table.codes = Codes(fullTable, [](int i) {
                return Heartbeat(static_cast<double>(i) / fullTable) * (cardiac.max - cardiac.zero) + cardiac.zero;
            });
            break;
        case eFgenSig::gaussianPulse:
            table.codes = Codes(fullTable, [](int i) {
                // At the ends y is about 4.27 and the curve has sunk to 1e-8, so the last point
                // meets the first without a step.
                const double y = (i - fullTable / 2.0) * pi / fullTable * e;
                return std::exp(-y * y) * gaussian.span + gaussian.zero;
            });
            break;
        case eFgenSig::arbitrary:
            table.codes.assign(arbitrary.begin(), arbitrary.end());
            // PlayTable needs at least one point, so an empty table becomes a steady zero.
            if (table.codes.empty()) table.codes = {static_cast<std::int16_t>(wide.zero)};
            table.interpolate = false;
            break;
        case eFgenSig::sine:
            table.codes = MakeSineTable(fullTable, 0, wide.max, wide.zero, wide.min);
            break;
    }
    table.step = static_cast<double>(table.codes.size()) * frequency * stepSeconds;
    return table;
}

}  // namespace orvista
