#include "hardware/generator/demo_signals.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <numbers>
#include <random>
#include <vector>

#include "hardware/generator/demo_patterns.h"
#include "hardware/generator/generator_modulation.h"
#include "hardware/generator/wave_generator.h"
#include "runtime/platform_profile.h"

namespace orvista {
namespace {

using std::numbers::pi;
using tCodes = std::vector<std::int16_t>;
using tShape = std::function<double(double time)>;  // volts at an output

constexpr auto R = eGenChannel::R, G = eGenChannel::G;
constexpr double codesPerVolt = 1023 / 6.8;
constexpr double tick = 1 / cGeneratorBlock::stepsPerSecond;                  // a step is the points of this time
constexpr int period = 3815;                                                  // points of a sine
constexpr std::uint32_t first = 1, firstTwice = 3, both = 5, bothTwice = 15;  // run bits: two segments for each channel

std::int16_t CodeOf(double volts, double gain = 1) {
    return static_cast<std::int16_t>(std::clamp(std::lround(volts * codesPerVolt / gain), -512l, 511l));
}

bool IsEntryModel() {
    return PlatformProfile().platform == ePlatform::braskEntry;
}

tCodes Sample(int points, double pointTime, double gain, const tShape& shape) {
    tCodes codes(static_cast<std::size_t>(points));
    constexpr double exactly = 1e-6;  // a point at an edge lies behind it, whatever rounding makes of its time
    for (std::size_t i = 0; i < codes.size(); ++i)
        codes[i] = CodeOf(shape((static_cast<double>(i) + exactly) * pointTime), gain);
    return codes;
}

struct tTable {
    tCodes codes;
    double step = 1;  // points in 10 ns
    double gain = 1;
    bool interpolate = true;
};
tTable MakeTable(int points, double step, double gain, const tShape& shape, bool interpolate = true) {
    return {Sample(points, tick / step, gain, shape), step, gain, interpolate};
}

void Load(eGenChannel channel, const tTable& table) {
    cGeneratorBlock& block = GeneratorBlock();
    const int last = static_cast<int>(table.codes.size()) - 1;
    block.WriteSamples(channel, table.codes);
    block.SetSegments(channel, 0, last, 0, last);
    block.SetFrequencyStep(channel, table.step, table.interpolate);
    block.SetAmplitudeGain(channel, table.gain);
}

// The entry model's second output adds 31 codes of its own.
void CorrectSecondOutput() {
    constexpr std::uint32_t lower = 993;
    if (IsEntryModel()) GeneratorBlock().Write(G, reg::R_WFM_OFFSET_ADJ, lower);
}

void PlayTable(const tTable& table) {
    WavegenDriver().StartChannel(first, {});
    Load(R, table);
}
void PlayTables(const tTable& table, const tTable& second) {
    WavegenDriver().StartChannel(both, {}, {{}});
    Load(R, table);
    Load(G, second);
    CorrectSecondOutput();
}

// Two tables of one length on channel R: the first one so many times, then the second one.
void PlayInTurn(const tTable& table, const tTable& second, std::uint32_t count1, std::uint32_t count2) {
    WavegenDriver().StartChannel(firstTwice, {count1, count2});
    Load(R, table);
    const int size = static_cast<int>(table.codes.size());
    GeneratorBlock().WriteSamples(R, second.codes, size);
    GeneratorBlock().SetSegments(R, 0, size - 1, size, 2 * size - 1);
}

tTable Sine(double frequency, double gain, double phase = 0, int highest = 511, int lowest = -512) {
    return {MakeSineTable(period, phase, highest, 0, lowest), frequency * period * tick, gain, true};
}

// --- Shapes

// High for `width` from each multiple of `every` on, as often as `count` says.
double Pulses(double time, double every, double width, int count = 1 << 30, double start = 0) {
    const double turn = std::floor((time - start) / every);
    return time >= start && turn < count && time - start - turn * every < width ? 1 : 0;
}

// It begins and ends low, so that a single one has both edges.
double Ringing(double time) {
    constexpr double rise = 0.1e-6, fall = 0.9e-6;
    const auto after = [time](double edge) {
        const double since = time - edge;
        return since < 0 ? 0 : 0.8 * std::exp(-since / 150e-9) * std::sin(2 * pi * 5e6 * since);
    };
    return 2.5 * Pulses(time, 1, fall - rise, 1, rise) + after(rise) - after(fall);
}

double Transition(double time) {
    constexpr double pointTime = 50e-9, slowEdge = 100e-6 + 3e-6;  // one pulse of the third burst rises in five points
    const double since = time - slowEdge;
    if (since >= 0 && since < 5 * pointTime) return 3.3 * since / (5 * pointTime);
    const double burst = std::fmod(time, 50e-6);
    return 3.3 * Pulses(burst, 1e-6, 0.5e-6, 8);
}

double RfBurst(double time) {
    constexpr double length = 2e-6;
    return time >= length ? 0 : 1.6 * std::pow(std::sin(pi * time / length), 2) * std::sin(2 * pi * 10e6 * time);
}

double FmBurst(double time) {
    constexpr double length = 100e-6, middle = 0.7e6, swing = 0.4e6;
    const double turns = middle * time + swing * length / (2 * pi) * (1 - std::cos(2 * pi * time / length));
    return time >= length ? 0 : 2.4 * std::sin(2 * pi * turns);
}

// Bits that change 40 ns before the clock rises, one of them only 20 ns before.
struct tSetupHold {
    static constexpr double clock = 160e-9, pointTime = 20e-9;
    static constexpr int bits = 480, late = 203;
    std::vector<bool> data;

    tSetupHold() {
        std::minstd_rand random;
        while (data.size() < bits) data.push_back((random() >> 8 & 1) != 0);
        data[late] = !data[late - 1];
    }
    static double Clock(double time) { return 3.3 * (std::fmod(time + pointTime / 2, clock) >= clock / 2); }
    double Data(double time) const {
        // The clock rises in the middle of its period.
        const double early = clock / 2 + 40e-9 + pointTime / 2;
        auto bit = static_cast<std::size_t>((time + early) / clock) % bits;
        if (bit == late && std::fmod(time + early, clock) < 20e-9) --bit;
        return 3.3 * data[bit];
    }
};

double DisturbedSquare(double time) {
    return (time < 0.5e-3 ? 0.4 : -0.4) + 0.05 * std::sin(2 * pi * 100e3 * time);
}

double DistortedSine(double time) {
    const double angle = 2 * pi * 1000 * time;
    return 1.4 * (std::sin(angle) + 0.1 * std::sin(2 * angle) + 0.05 * std::sin(3 * angle));
}

// Line current of a rectifier: the odd harmonics of 10 A a volt.
double RectifierCurrent(double time) {
    constexpr double amperes[] = {0.620, 0.518, 0.350, 0.182, 0.063, 0.026, 0.040, 0.028};
    double sum = 0;
    for (std::size_t i = 0; i < std::size(amperes); ++i) {
        const double order = 2.0 * static_cast<double>(i) + 1;
        sum += (i % 2 == 0 ? 1 : -1) * amperes[i] * std::sin(2 * pi * 50 * order * time);
    }
    return sum * std::numbers::sqrt2 / 10;
}

double Ramp(double time, double from, double to) {  // 0 to 1
    return std::clamp((time - from) / (to - from), 0.0, 1.0);
}

// --- Signals with a way of their own

void PlayAmplitudeModulated() {
    WavegenDriver().StartChannel(both, {}, {{}});
    constexpr int points = period;
    tCodes envelope(points), carrier(points);
    for (int x = 0; x < points; ++x) {
        const double size = std::sin(x * 0.001646968625735147);
        envelope[static_cast<std::size_t>(x)] = static_cast<std::int16_t>(std::lround(size * 509 - 1.5));
        carrier[static_cast<std::size_t>(x)] =
            static_cast<std::int16_t>(std::lround(std::sin(x * 0.8234843128675735) * size * 509 - 1.5));
    }
    cGeneratorBlock& block = GeneratorBlock();
    block.WriteSamples(R, envelope);
    block.WriteSamples(G, carrier);
    constexpr std::int16_t glitch[] = {220, 150, 210, 230, 150, 150, 130, 70, 50, 128, 50, 90, 0, 90, 50};
    for (const int place : {1200, 3108}) block.WriteSamples(G, glitch, place);
    block.SetSegments(R, 0, points - 1, 0, 0);
    block.SetSegments(G, 0, points - 1, 0, points - 1);
    for (const eGenChannel channel : {R, G}) block.SetFrequencyStep(channel, 1, true);
}

// A clock, and after so many of its periods a short gap and a late pulse.
void PlayClockWithGlitch(const tDemoDetails& details) {
    WavegenDriver().StartChannel(firstTwice, {std::max(details.clocks, 1u), 1});
    constexpr int most = cGeneratorBlock::memoryPoints / 5 - 1;
    const double half = cGeneratorBlock::stepsPerSecond / std::max(details.clockRate, 0.1) / 2;  // points at full pace
    const int n = std::clamp(static_cast<int>(half), 2, most);
    const double step = std::min(1.0, n / half);  // a slow clock has no more points, but slower ones
    const std::int16_t high = CodeOf(2), low = CodeOf(0);
    tCodes codes(static_cast<std::size_t>(n) - 1, high);
    codes.push_back(CodeOf(0.2));
    codes.insert(codes.end(), static_cast<std::size_t>(n), low);
    const int clock = static_cast<int>(codes.size());
    codes.insert(codes.end(), static_cast<std::size_t>(n), low);
    codes.insert(codes.end(), 2, 511);
    codes.insert(codes.end(), 2 * static_cast<std::size_t>(n), low);
    GeneratorBlock().WriteSamples(R, codes);
    GeneratorBlock().SetSegments(R, 0, clock - 1, clock, static_cast<int>(codes.size()) - 1);
    GeneratorBlock().SetFrequencyStep(R, step, false);
}

void PlayDigitalBurst() {
    WavegenDriver().StartChannel(firstTwice, {40, 1});
    constexpr int burst = 7870, pointsPerBit = 10;
    tCodes codes(cGeneratorBlock::memoryPoints, CodeOf(0));
    int at = burst;
    for (const int byte : {0xDE, 0x46, 0x76, 0x00})
        for (int bit = 7; bit >= 0; --bit, at += pointsPerBit)
            std::fill_n(codes.begin() + at, pointsPerBit, CodeOf(byte >> bit & 1 ? 3.4 : 0));
    std::fill_n(codes.end() - 2, 2, CodeOf(3.4));
    GeneratorBlock().WriteSamples(R, codes);
    GeneratorBlock().SetSegments(R, 0, cGeneratorBlock::memoryPoints - 3, cGeneratorBlock::memoryPoints - 2,
                                 cGeneratorBlock::memoryPoints - 1);
    GeneratorBlock().SetFrequencyStep(R, 1, false);
}

void PlayAnalogAndDigital() {
    constexpr std::int16_t codes[] = {230, 228, 222, 213, 200, 185, 167, 148, 128, 108, 89,  71,  56,  43,  34,  28,
                                      26,  28,  34,  43,  56,  71,  89,  108, 128, 148, 167, 185, 200, 213, 222, 228};
    const tTable table{{std::begin(codes), std::end(codes)}, 0.001, 1, false};
    PlayTables(table, {table.codes, table.step, 0.33, false});
    DemoPattern().StartLogic();
}

void PlaySineWithGlitch() {
    const int width = IsEntryModel() ? 100 : 3;
    constexpr int points = 6250;
    WavegenDriver().StartChannel(7, {1, static_cast<std::uint32_t>(3'200'000 - width)}, {{}});
    tCodes glitch(static_cast<std::size_t>(width), IsEntryModel() ? 436 : 511);
    glitch.push_back(251);
    cGeneratorBlock& block = GeneratorBlock();
    block.WriteSamples(R, glitch);
    block.SetSegments(R, 0, width - 1, width, width);
    block.SetFrequencyStep(R, 1, true);
    block.SetAmplitudeGain(R, 0.8);
    block.WriteSamples(G, MakeSineTable(points, 45, 511, 0, -512));
    block.SetSegments(G, 0, points - 1, 0, points - 1);
    block.SetFrequencyStep(G, 31.25 * points * tick, true);
    constexpr std::uint32_t modulated = 1;
    block.Write(R, reg::R_wfm_select, modulated);
    WavegenDriver().SetSecondRole(cHoskarArb::eSecondRole::level);
}

// Traffic on top of a steady level of channel R.
void PlayStream(eDemoSig signal) {
    WavegenDriver().StartChannel(first, {});
    cGeneratorBlock& block = GeneratorBlock();
    block.WriteSample(R, 0, 0);
    block.SetSegments(R, 0, 0, 0, 0);
    const bool isCan = signal == eDemoSig::can || signal == eDemoSig::canAndLin;
    constexpr std::uint32_t belowZero = 597;  // CAN's low line less its high one
    if (isCan) block.Write(R, reg::R_WFM_OFFSET_ADJ, belowZero);
    const bool toInputs = (signal == eDemoSig::spi && !IsEntryModel()) || signal == eDemoSig::i2s;
    const tDemoStream stream = MakeDemoStream(signal, IsEntryModel());
    DemoPattern().StartSerial(
        stream.steps, stream.stepsPerSecond,
        toInputs ? cHoskarDemoPattern::eRoute::digitalInputs : cHoskarDemoPattern::eRoute::outputs);
}

tTable BusTable(eDemoSig signal, int points, double step, double gain, double volts) {
    tTable table{tCodes(static_cast<std::size_t>(points)), step, gain, signal == eDemoSig::arinc};
    std::ranges::transform(MakeDemoLevels(signal, points, tick / step), table.codes.begin(),
                           [&](double level) { return CodeOf(volts * level, gain); });
    return table;
}

// The first half on one output, then the second half on the other.
void PlayDualBus() {
    constexpr int half = 4000;
    const tTable table = BusTable(eDemoSig::m1553, 2 * half, 0.2, 0.74, 1.5);
    WavegenDriver().StartChannel(bothTwice, {1, half}, {{half, 1}});
    cGeneratorBlock& block = GeneratorBlock();
    const std::span<const std::int16_t> codes(table.codes);
    block.WriteSamples(R, codes.first(half));
    block.WriteSample(R, half, 0);
    block.WriteSample(G, 0, 0);
    block.WriteSamples(G, codes.last(half), 1);
    block.SetSegments(R, 0, half - 1, half, half);
    block.SetSegments(G, 0, 0, 1, half);
    for (const eGenChannel channel : {R, G}) {
        block.SetFrequencyStep(channel, table.step, false);
        block.SetAmplitudeGain(channel, table.gain);
    }
    CorrectSecondOutput();
}

// Two periods of the second sine lie in its memory, so that it can begin anywhere in the first one.
void PlayShiftedSines(double phase, double gain, bool isNew) {
    cGeneratorBlock& block = GeneratorBlock();
    if (isNew) {
        PlayTables(Sine(1000, gain), Sine(1000, gain));
        block.WriteSamples(G, MakeSineTable(period, 0, 511, 0, -512), period);
    }
    const int shift = static_cast<int>(phase / 360 * period) % period;
    const int start = shift < 0 ? -shift : period - shift;
    block.SetSegments(G, start, start + period - 1, start, start + period - 1);
    if (isNew) return;
    for (const eGenChannel channel : {R, G}) block.StopChannel(channel);
}

void PlayForRejection(const tDemoDetails& details, bool isNew) {
    if (isNew) PlayShiftedSines(0, 1, true);
    for (const eGenChannel channel : {R, G})
        GeneratorBlock().SetFrequencyStep(channel, details.frequency * period * tick, true);
    GeneratorBlock().SetAmplitudeGain(G, details.outputGain);
}

void PlayRunts() {
    const auto pulses = [](bool withRunt) {
        return MakeTable(4000, 0.8, 1, [withRunt](double time) {
            const bool isRunt = withRunt && time >= 20e-6 && time < 21e-6;
            return isRunt ? 1.5 * Pulses(time, 1e-6, 150e-9) : 3.2 * Pulses(time, 1e-6, 0.5e-6);
        });
    };
    PlayInTurn(pulses(true), pulses(false), 1, 3);
}

void PlaySetupAndHold() {
    const tSetupHold lines;
    PlayTables(MakeTable(3840, 0.5, 1, tSetupHold::Clock),
               MakeTable(3840, 0.5, 1, [&](double time) { return lines.Data(time); }));
}

// --- What a power supply does: its voltage, and its current or another voltage

void PlayPower(int points, double pointTime, const tShape& one, const tShape& two) {
    PlayTables(MakeTable(points, tick / pointTime, 0.8, one), MakeTable(points, tick / pointTime, 0.8, two));
}

void PlaySwitchingLoss() {
    constexpr int points = 996;
    constexpr double pointTime = 1.45e-8, turn = points * pointTime, edge = 70e-9;
    const auto isOn = [](double time) {  // 0 to 1, with its edges
        return Ramp(time, 0.25 * turn, 0.25 * turn + edge) - Ramp(time, 0.75 * turn, 0.75 * turn + edge);
    };
    PlayPower(
        points, pointTime, [=](double time) { return 2.6 - 2.5 * isOn(time); },
        [=](double time) {
            const double rise = Ramp(time, 0.25 * turn, 0.75 * turn);
            return (0.1 + 0.2 * rise) * std::max(isOn(time + edge / 2), isOn(time - edge / 2));
        });
}

double Ripple(double time) {
    const double place = time / (1880 * tick), triangle = 4 * std::abs(place - 0.5) - 1;
    const bool isSpike = place < 0.004 || std::abs(place - 0.5) < 0.002;
    return 0.05 * triangle + (isSpike ? (place < 0.25 ? 0.01 : -0.01) : 0);
}

void PlayInrush() {
    constexpr double start = 0.02;
    PlayPower(
        2000, 5e-5, [](double time) { return time < start ? 0 : 2.6 * std::sin(2 * pi * 50 * (time - start)); },
        [](double time) {
            const double since = time - start;
            if (since < 0) return 0.0;
            return (0.05 + 0.25 * std::exp(-since / 0.02) * std::exp(0.25)) * std::sin(2 * pi * 50 * since);
        });
}

void PlayTurnOn() {
    PlayPower(
        2000, 5e-4, [](double time) { return time >= 0.1 && time < 0.9 ? 2.6 : 0; },
        [](double time) { return time < 0.9 ? 2.7 * Ramp(time, 0.12, 0.15) : 0; });
}

void PlayTurnOff() {
    PlayPower(
        2000, 5e-4, [](double time) { return 2.5 * (time < 0.9 ? 1 - Ramp(time, 0.25, 0.3) : 1); },
        [](double time) { return time >= 0.2 && time < 0.85 ? 0 : 2.6; });
}

void PlayTransient() {
    constexpr double half = 25e-6;
    const auto bump = [](double since) { return since < 0 ? 0 : 0.3 * std::exp(-since / 0.7e-6); };
    PlayPower(
        1000, 5e-8, [=](double time) { return 2.2 - bump(time - half) + (time < half ? bump(time) : 0); },
        [](double time) { return time < half ? 0.05 : 0.24; });
}

double ModulatedPulses(double time) {
    const double width = 0.5 + 0.2 * std::sin(2 * pi * time / 1e-3);
    return 0.8 * Pulses(time, 20e-6, 20e-6 * width);
}

// --- Those that play the same whenever they are chosen

struct tSignalRow {
    eDemoSig signal;
    void (*play)();
};

template <eDemoSig signal>
void PlayTraffic() {
    PlayStream(signal);
}

using enum eDemoSig;
constexpr tSignalRow signals[] = {
    {sine, [] { PlayTable(Sine(5e6, 0.41)); }},
    {sineNoisy,
     [] {
         PlayTable(Sine(1000, 0.805, 0, 155, -216));
         GeneratorBlock().SetNoiseGain(R, 0.0625);
     }},
    {ringingPulse, [] { PlayTable(MakeTable(100, 0.5, 1, Ringing)); }},
    {ringingPulseSingle,
     [] {
         PlayTable(MakeTable(100, 0.5, 1, Ringing));
         GeneratorBlock().Write(R, reg::R_mode_sel, 1);
     }},
    {am, PlayAmplitudeModulated},
    {digitalBurst, PlayDigitalBurst},
    {mso, PlayAnalogAndDigital},
    {runt, PlayRunts},
    {transitionViolation, [] { PlayTable(MakeTable(4000, 0.2, 1, Transition)); }},
    {digitalBurstHoldoff, [] { PlayTable(MakeTable(4000, 0.2, 1, Transition)); }},
    {rfBurst,
     [] {
         PlayInTurn(MakeTable(400, 1, 1, RfBurst), MakeTable(400, 1, 1, [](double) { return 0.0; }), 1, 999);
         GeneratorBlock().SetNoiseGain(R, 0.0205078125);
     }},
    {fmBurst, [] { PlayTable(MakeTable(4981, 0.37735849056603776, 0.730994152, FmBurst)); }},
    {setupHold, PlaySetupAndHold},
    {sineGlitch, PlaySineWithGlitch},
    {edgeThenEdge,
     [] {
         PlayTables(MakeTable(1998, 1, 1, [](double time) { return 3.1 * Pulses(time, 1, 1e-6, 1, 1e-6); }),
                    MakeTable(1998, 1, 1, [](double time) { return 2.6 * Pulses(time, 0.5e-6, 100e-9, 16, 1.25e-6); }));
     }},
    {fftNoise, [] { PlayTable(MakeTable(7812, 0.078125, 0.15, DisturbedSquare)); }},
    {fftHarmonics, [] { PlayTable(MakeTable(7812, 0.078125, 0.5, DistortedSine)); }},
    {can, PlayTraffic<can>},
    {lin, PlayTraffic<lin>},
    {canAndLin, PlayTraffic<canAndLin>},
    {uart, PlayTraffic<uart>},
    {i2c, PlayTraffic<i2c>},
    {spi, PlayTraffic<spi>},
    {i2s, PlayTraffic<i2s>},
    {arinc, [] { PlayTable(BusTable(arinc, 4902, 0.0272333, 0.7080924855, 2.4)); }},
    {flexRay, [] { PlayTable(BusTable(flexRay, 5000, 0.5, 0.45, 1)); }},
    {m1553, [] { PlayTable(BusTable(m1553, 8000, 0.2, 0.74, 1.5)); }},
    {m1553Dual, PlayDualBus},
    {powerAcInput,
     [] {
         PlayPower(
             2000, 1e-5, [](double time) { return 2.5 * std::sin(2 * pi * 50 * time); }, RectifierCurrent);
     }},
    {powerSwitchingLoss, PlaySwitchingLoss},
    {powerOutputRipple, [] { PlayTable(MakeTable(1880, 1, 0.018, Ripple)); }},
    {powerInrush, PlayInrush},
    {powerTurnOn, PlayTurnOn},
    {powerTurnOff, PlayTurnOff},
    {powerTransient, PlayTransient},
    {powerModulation, [] { PlayTable(MakeTable(5000, 0.05, 0.24, ModulatedPulses, false)); }},
    {dvmVoltage, [] { PlayTable(Sine(0.1, 0.41)); }},
    {dvmFrequencyHigh, [] { PlayTables(Sine(1234.5, 0.3), Sine(1234.5, 0.3)); }},
    {dvmFrequencyLow,
     [] {
         PlayTables(Sine(500, 0.2), Sine(500, 0.2));
         for (const eGenChannel channel : {R, G}) GeneratorBlock().Write(channel, reg::R_WFM_OFFSET_ADJ, 256);
     }},
};

}  // namespace

cDemoSignals& DemoSignals() {
    static cDemoSignals signals;
    return signals;
}

void cDemoSignals::Set(eDemoSig signal, const tDemoDetails& details) {
    const bool isNew = mSignal != signal || WavegenDriver().Settings();
    if (isNew) {
        WavegenDriver().BeginOtherSignal();
        WavegenModulation().Stop();
        DemoPattern().Stop();
    }
    Forget();
    mSignal = signal;
    Play(details, isNew);
}

void cDemoSignals::Play(const tDemoDetails& details, bool isNew) {
    switch (*mSignal) {
        case eDemoSig::sinePhase:
            return PlayShiftedSines(details.phase, 0.3385, isNew);
        case eDemoSig::psrr:
            return PlayForRejection(details, isNew);
        case eDemoSig::updateRate:
            return PlayClockWithGlitch(details);
        default:
            break;
    }
    const auto* const row = std::ranges::find(signals, *mSignal, &tSignalRow::signal);
    if (isNew && row != std::end(signals)) row->play();
}

void cDemoSignals::SendPulse() {
    GeneratorBlock().Run(0);
    GeneratorBlock().Run(first);
}

void cDemoSignals::SetSpecialOutput(int mode) {
    if (mSpecial == mode && !WavegenDriver().Settings()) return;
    WavegenDriver().BeginOtherSignal();
    WavegenModulation().Stop();
    DemoPattern().Stop();
    Forget();
    mSpecial = mode;
    cGeneratorBlock& block = GeneratorBlock();
    constexpr double volts[] = {0, 0, 340 / codesPerVolt, -31 / codesPerVolt};
    switch (mode) {
        case 0: {
            constexpr int points = 7629;
            PlayTable({MakeSineTable(points, 0, 340, 185, -31), 1001.2 * points * tick, 1, true});
            return WavegenDriver().SetSecondRole(cHoskarArb::eSecondRole::standing);
        }
        case 1:
            return PlayTables(Sine(2000, 1 / 6.8), Sine(2000, 1 / 6.8));
        case 2:
        case 3:
            WavegenDriver().StartChannel(both, {}, {{}});
            block.WriteSample(R, 0, 0);
            block.WriteSample(G, 1, CodeOf(volts[mode]));
            block.SetSegments(R, 0, 0, 0, 0);
            return block.SetSegments(G, 1, 1, 1, 1);
        default:
            return;
    }
}

}  // namespace orvista
