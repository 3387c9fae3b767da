#include "hardware/generator/demo_patterns.h"

#include <array>
#include <cmath>
#include <cstdio>
#include <numbers>
#include <string>

#include "hardware/chips/asic_access.h"
#include "hardware/chips/asic_peripherals.h"
#include "registers/bus_frames.h"

namespace orvista {
namespace {

using reg::BusFormat, reg::eBus;

constexpr int logicInputs = 16;
constexpr std::uint32_t pin = 21;  // in ladata_demo_sel0 and the others: what is connected

// --- Frames on a time axis

template <class... Values>
std::string Text(const char* form, Values... values) {
    char text[120];
    std::snprintf(text, sizeof text, form, values...);
    return text;
}

// Frames at an even pace, as the levels of all lines at any time.
class cTraffic {
public:
    cTraffic(BusFormat format, double frameTime) : mFormat(WithRate(format)), mFrameTime(frameTime) {}

    void Add(const std::string& frame) {
        const double quarter = 0.25 / mFormat.rate;
        double time = mNext;
        for (const reg::BusStep& step : reg::EncodeFrame(mFormat, frame).steps) {
            mSteps.push_back({time, step.levels});
            time += step.quarters * quarter;
        }
        mSteps.push_back({time, reg::LevelsAtRest(mFormat)});
        mNext = mFrameTime > 0 ? mNext + mFrameTime : time;
    }
    // For rising times.
    int Level(int line, double time) {
        while (mAt + 1 < mSteps.size() && mSteps[mAt + 1].time <= time) ++mAt;
        const bool isBefore = mSteps.empty() || mSteps[mAt].time > time;
        return (isBefore ? reg::LevelsAtRest(mFormat) : mSteps[mAt].levels)[static_cast<std::size_t>(line)];
    }

private:
    static BusFormat WithRate(BusFormat format) {
        if (format.rate <= 0) format.rate = reg::KindOf(format.bus).rate;
        return format;
    }
    struct tStep {
        double time;
        reg::BusLevels levels;
    };
    const BusFormat mFormat;
    const double mFrameTime;
    std::vector<tStep> mSteps;
    double mNext = 0;
    std::size_t mAt = 0;
};

// --- What the buses tell

cTraffic Can(double rate, int frames) {
    cTraffic traffic({.bus = eBus::can, .rate = rate}, 296 / rate);
    for (int i = 0; i < frames; ++i) {
        const std::string forms[] = {Text("07F:%02X.12.34.56", i), Text("1A5:%02X.01.02.03.04.05.06.07", i), "2C0:r4",
                                     Text("5D3:%02X", i)};
        traffic.Add(forms[i % 4] + (i == frames - 1 ? "!crc" : ""));
    }
    return traffic;
}

cTraffic Lin(double duration) {
    constexpr int frames = 16;
    cTraffic traffic({.bus = eBus::lin, .rate = 19200}, duration / frames);
    constexpr int identifiers[] = {0x21, 0x0A, 0x15, 0x2E};
    for (int i = 0; i < frames; ++i)
        traffic.Add(Text("%02X:%02X.10.20.30", identifiers[i % 4], i) + (i == 6 ? "!sum" : ""));
    return traffic;
}

cTraffic Uart(double duration) {
    constexpr std::string_view sent[] = {"Measure ", "More ", "Meet ", "Match "},
                               answers[] = {"ok", "yes", "on", "fine"};
    constexpr int turns = 16;
    cTraffic traffic({.bus = eBus::uart, .rate = 19200, .parity = reg::eParity::odd}, duration / (2 * turns));
    const auto bytes = [](std::string_view text) {
        std::string frame;
        for (const char letter : text) frame += Text(frame.empty() ? "%02X" : ".%02X", letter);
        return frame;
    };
    for (int i = 0; i < turns; ++i) {
        traffic.Add("t" + bytes(sent[i % 4]));
        traffic.Add(bytes(answers[i % 4]) + (i == 9 ? "!par" : ""));
    }
    return traffic;
}

// A clock and its data change within a step or two. Each frame begins with a step, so that they stay in their order.
constexpr double playerStep = 4e-6;

cTraffic I2c() {
    constexpr int frames = 60;
    cTraffic traffic({.bus = eBus::i2c, .rate = 62500}, 296 * playerStep);
    for (int i = 0; i < frames; ++i)
        traffic.Add(i == 31 ? std::string("50w!adr") : i % 3 == 2 ? Text("29r:%02X", i) : Text("29w:01.%02X", i));
    return traffic;
}

cTraffic Spi() {
    constexpr int frames = 40;
    cTraffic traffic({.bus = eBus::spi, .rate = 125e3}, 87 * playerStep);
    for (int i = 0; i < frames; ++i)
        traffic.Add(
            Text("%02X.A5.%02X.3C/%02X.%02X.%02X.%02X", i % 4 == 0 ? 0x06 : 0x80 + i, i, i, i + 1, i + 2, i + 3));
    return traffic;
}

cTraffic I2s(int words) {
    cTraffic traffic({.bus = eBus::i2s, .rate = 125e3}, 0);  // its clock has no gaps
    for (int i = 0; i < words; ++i) {
        const double angle = 2 * std::numbers::pi * i / 61;  // 0 comes at the start of each turn
        traffic.Add(Text("%d/%d", int(std::lround(100 * std::sin(angle))), int(std::lround(100 * std::sin(angle)))));
    }
    return traffic;
}

cTraffic FlexRay() {
    cTraffic traffic({.bus = eBus::flexRay}, 25e-6);
    for (const char* frame : {"1:0:01.02.03.04.05.06.07.08", "5:0:11.12.13.14.15.16.17.18",
                              "9:0:21.22.23.24.25.26.27.28", "20:0n:00.00.00.00.00.00.00.00"})
        traffic.Add(frame);
    return traffic;
}

cTraffic M1553() {
    cTraffic traffic({.bus = eBus::m1553}, 200e-6);
    // Terminal 1 is told to take 8 words at subaddress 24, then terminal 2.
    traffic.Add("c0B08+d0001+d0002+d0003+d0004+d0005+d0006+d0007+d0008");
    traffic.Add("c1308+d1234+d2345+d3456+d4567+d5678+d6789+d789A+d89AB");
    return traffic;
}

cTraffic Arinc() {
    cTraffic traffic({.bus = eBus::a429}, 360e-6);
    for (const char* frame : {"115:0:12345:3", "100:1:00FF0:3", "106:2:6ABCD:3", "116:0:54321:3", "115:1:12346:3"})
        traffic.Add(frame);
    return traffic;
}

// Which of a bus's lines each of the four is; -1: none.
using tLines = std::array<int, 4>;

void AddLines(tDemoStream& stream, cTraffic traffic, const tLines& lines, bool inverted = false) {
    for (std::size_t i = 0; i < stream.steps.size(); ++i) {
        const double time = (static_cast<double>(i) + 0.5) / stream.stepsPerSecond;
        for (std::size_t bit = 0; bit < lines.size(); ++bit)
            if (lines[bit] >= 0 && (traffic.Level(lines[bit], time) > 0) != inverted) stream.steps[i] |= 1 << bit;
    }
}

}  // namespace

tDemoStream MakeDemoStream(eDemoSig signal, bool isEntryModel) {
    const auto empty = [](std::size_t steps, double rate) {
        return tDemoStream{std::vector<std::uint8_t>(steps), rate};
    };
    constexpr int none = -1;
    tDemoStream stream;
    switch (signal) {
        case eDemoSig::can:
            stream = empty(18944, 125e3);
            AddLines(stream, Can(125e3, 64), {0, none, none, none});
            break;
        case eDemoSig::lin:
            stream = empty(27488, 250e3);
            AddLines(stream, Lin(0.109), {0, none, none, none});
            break;
        case eDemoSig::canAndLin:
            stream = empty(27488, 250e3);
            AddLines(stream, Can(250e3, 92), {0, none, none, none});
            AddLines(stream, Lin(0.109), {none, 0, none, none});
            break;
        case eDemoSig::uart:  // idle and 1 are low
            stream = empty(4448, 19200);
            AddLines(stream, Uart(0.23), {0, 1, none, none}, true);
            break;
        case eDemoSig::i2c:
            stream = empty(17824, 1 / playerStep);
            AddLines(stream, I2c(), {0, 1, none, none});
            break;
        case eDemoSig::spi: {
            enum { clock, mosi, miso, select };
            stream = empty(3488, 1 / playerStep);
            AddLines(stream, Spi(), isEntryModel ? tLines{clock, mosi, none, none} : tLines{select, clock, miso, mosi});
            break;
        }
        case eDemoSig::i2s:
            stream = empty(31264, 250e3);
            AddLines(stream, I2s(977), {none, 1, 0, 2});
            break;
        default:
            break;
    }
    return stream;
}

std::vector<double> MakeDemoLevels(eDemoSig signal, int points, double pointTime) {
    cTraffic traffic = signal == eDemoSig::flexRay ? FlexRay() : signal == eDemoSig::arinc ? Arinc() : M1553();
    std::vector<double> levels(static_cast<std::size_t>(points));
    for (std::size_t i = 0; i < levels.size(); ++i)
        levels[i] = traffic.Level(0, (static_cast<double>(i) + 0.5) * pointTime);
    return levels;
}

// --- The player

cHoskarDemoPattern& DemoPattern() {
    static cHoskarDemoPattern pattern;
    return pattern;
}

void cHoskarDemoPattern::Init() {
    mRunning = false;
    for (int input = 0; input < logicInputs; ++input) Hoskar().WriteRef(allAsics, reg::ladata_demo_sel0 + input, pin);
}

void cHoskarDemoPattern::Stop() {
    if (!mRunning) return;
    Hoskar().WriteRef(masterAsic, reg::serial_demo_config, 0);
    Hoskar().WriteRef(masterAsic, reg::internBus_control, 0);
    Init();
}

void cHoskarDemoPattern::StartLogic() {
    Stop();
    mRunning = true;
    for (int input = 0; input < 8; ++input)
        Hoskar().WriteRef(masterAsic, reg::ladata_demo_sel0 + input, static_cast<std::uint32_t>(input));
}

void cHoskarDemoPattern::StartSerial(std::span<const std::uint8_t> steps, double stepsPerSecond, eRoute route) {
    constexpr std::uint32_t memory = 0x800000, plays = 3, toInputs = 2;
    constexpr double tick = 5e-9;
    Stop();
    mRunning = true;
    std::vector<std::uint32_t> words(steps.size() / 4);
    for (std::size_t i = 0; i < words.size() * 4; ++i)
        words[i / 4] |= static_cast<std::uint32_t>(steps[i]) << 8 * (i % 4);
    const auto divider = static_cast<std::uint32_t>(1 / (tick * stepsPerSecond));
    constexpr std::uint32_t shortest = 200, longest = 65536;
    if (words.empty() || divider < shortest || divider > longest) return;
    ExtMemory().Write(masterAsic, memory, words);
    Hoskar().WriteRef(masterAsic, reg::serial_demo_addr_start, memory);
    Hoskar().WriteRef(masterAsic, reg::serial_demo_addr_end, memory + static_cast<std::uint32_t>(words.size()) - 1);
    Hoskar().WriteRef(masterAsic, reg::serial_demo_rate, divider - 1);
    Hoskar().WriteRef(masterAsic, reg::serial_demo_config, plays);
    if (route == eRoute::digitalInputs) Hoskar().WriteRef(masterAsic, reg::internBus_control, toInputs);
}

}  // namespace orvista
