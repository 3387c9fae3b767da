// What the generator block gives to the demo outputs and to the logic inputs.

#include <cmath>
#include <string>

#include "board/probes.h"
#include "hardware/chips/asic_access.h"
#include "hardware/chips/asic_peripherals.h"
#include "hardware/generator/demo_patterns.h"
#include "tests/hardware/generator/generating_board.h"

using namespace orvista;
using board::Direction;
using board::Output;
using board::PatchPanel;

namespace {

struct tDemoBoard : tGeneratingBoard {
    using tGeneratingBoard::tGeneratingBoard;
    // Analogue inputs are taken at the connector, so the effect of a probe is included; logic
    // inputs come straight from the patch panel. The lock covers only the look-up, and the callers
    // evaluate the returned signal without it.
    board::SignalPtr In(int input) const {
        const auto lock = board::Lock();
        return input < PatchPanel::analog ? board::Powered()->Get<board::Probes>().Connector(input, false)
                                          : board::Powered()->Get<PatchPanel>().At(input);
    }
};

// Converts generator codes to volts at the demo outputs: 300 codes are 300 / 150.44 = 1.994 V.
constexpr double codesPerVolt = 150.44;

}  // namespace

TEST_CASE("demo signals come to channels 1 and 2 as long as they play, unless something else is wired there") {
    constexpr auto R = eGenChannel::R, G = eGenChannel::G;
    for (const bool isEntry : {false, true}) {
        const tDemoBoard board(isEntry ? "model entry" : "model brask");
        // On the entry model the signals arrive divided by 10 and G sits 31 codes higher, so its
        // minimum is (31 - 300) / 150.44 / 10 = -0.179 V. On the other model it is -1.994 V.
        const double probe = isEntry ? 10 : 1, ownCodes = isEntry ? 31 : 0;
        CHECK(board.In(0)->Extremes(0, board::second).max <= 1);  // the square of a fresh board
        WavegenDriver().BeginOtherSignal();
        WavegenDriver().StartChannel(5, {}, cHoskarArb::tPlay{});
        for (const eGenChannel channel : {R, G}) {
            GeneratorBlock().WriteSamples(channel, MakeSineTable(3815, channel == G ? 90 : 0, 300, 0, -300));
            GeneratorBlock().SetSegments(channel, 0, 3814, 0, 0);
            // The step is in table points per 10 ns: 3815 points, 1000 times a second, make
            // 0.03815. One round of the table thus lasts 1 ms.
            GeneratorBlock().SetFrequencyStep(channel, 1e3 * 3815 * 1e-8, true);
        }
        // Comes after both channels are loaded, so that they start together. The phase check below
        // relies on it.
        WavegenDriver().EnableOutput(true);
        const board::Range first = board.In(0)->Extremes(0, board::second),
                           second = board.In(1)->Extremes(0, board::second);
        CHECK(first.max == doctest::Approx(300 / codesPerVolt / probe).epsilon(0.01));
        CHECK(second.min == doctest::Approx((ownCodes - 300) / codesPerVolt / probe).epsilon(0.01));
        // The demo signals must not appear at the generator's front socket.
        CHECK(board.At(Output::wavegen)->Extremes(0, board::second).max == 0);
        // Both started at once: G is a quarter of a period ahead.
        const auto rises = [&](int input, double volts) {
            return board.In(input)->NextCrossing(board::second * 9, volts, Direction::rising, board::second * 10);
        };
        // The distance of the two rises in periods of 1 ms. The searches may stop in different
        // periods, so only the fraction counts: -0.75 - floor(-0.75) is 0.25 as well. G is
        // followed at its own middle, which isn't 0 on the entry model.
        const double ahead = board::Seconds(rises(0, 0) - rises(1, ownCodes / codesPerVolt / probe)) * 1e3;
        CHECK(std::abs(ahead - std::floor(ahead) - 0.25) < 1e-4);

        // A source of one's own replaces the demo signal at the input, and the start command
        // brings the demo signal back unchanged.
        board.Run("input ch1 dc offset=0.7");
        CHECK(board.In(0)->Level(0) == 0.7);
        board.Run("input ch1 start");
        CHECK(board.In(0)->Extremes(0, board::second).max == first.max);
        // With the output off, channel 2 gets a signal that reaches 371 / 150.44 = 2.466 V, the
        // same on both models.
        WavegenDriver().EnableOutput(false);
        CHECK(board.In(1)->Extremes(0, board::second).max == doctest::Approx(371 / codesPerVolt).epsilon(0.01));
    }
}

TEST_CASE("a single shot plays one round from its start") {
    const tDemoBoard board;
    WavegenDriver().BeginOtherSignal();
    WavegenDriver().StartChannel(0, {.once = true});
    // At 1 us a point the level goes up 1 us after the start and comes down 3 us later. 500 codes
    // are about 3.3 V, so the threshold of 1 V lies well inside both edges.
    const std::vector<std::int16_t> codes{0, 500, 500, 500, -500, 0};
    GeneratorBlock().WriteSamples(eGenChannel::R, codes);
    GeneratorBlock().SetSegments(eGenChannel::R, 0, 5, 0, 0);
    GeneratorBlock().SetFrequencyStep(eGenChannel::R, 0.01, false);  // a point lasts 1 us
    WavegenDriver().EnableOutput(true);
    board::Time before = 0;
    {
        const auto lock = board::Lock();
        // With the clock stopped, the shot starts exactly at the time kept in before, which the
        // check of the first microsecond needs.
        board::Powered()->SetClockSpeed(0);
        before = board::Powered()->Now();
    }
    // The second round shows that a finished shot can be fired again and begins at its first point
    // once more.
    for (int shot = 0; shot < 2; ++shot) {
        GeneratorBlock().Run(1);
        GeneratorBlock().Run(0);
        const board::SignalPtr signal = board.At(Output::demo);
        const board::Time end = before + board::second;
        // The search begins a second early, so a rise before the start would be found and fail the
        // check.
        const board::Time up = signal->NextCrossing(before - board::second, 1, Direction::rising, end);
        REQUIRE(up != board::never);
        CHECK(board::Seconds(up - before) == doctest::Approx(1e-6).epsilon(0.02));
        CHECK(board::Seconds(signal->NextCrossing(up, 1, Direction::falling, end) - up) ==
              doctest::Approx(3e-6).epsilon(0.01));
        // A second round of the six points would bring another rise within some 6 us, far inside
        // the second searched.
        CHECK(signal->NextCrossing(up, 1, Direction::rising, end) == board::never);
        const auto lock = board::Lock();
        // 1 ms is much longer than the shot, so it is over before the next one is fired.
        board::Powered()->Advance(board::millisecond);
        before = board::Powered()->Now();
    }
}

TEST_CASE("a stream of bits comes out of the demo outputs or in the place of logic pins, samples come bit by bit") {
    const tDemoBoard board;
    const auto write = [](reg::Asic id, std::uint32_t value) { Hoskar().WriteRef(masterAsic, id, value); };
    constexpr std::uint32_t address = 0x800000;
    const std::uint32_t words[] = {0x09050300, 0x00000001};  // line 0: 0111 1000; 1: 0100; 2: 0010; 3: 0001
    ExtMemory().Write(masterAsic, address, words);
    write(reg::serial_demo_addr_start, address);
    // The end address belongs to the stream: two words end at address + 1.
    write(reg::serial_demo_addr_end, address + 1);
    write(reg::serial_demo_rate, 1599);  // 8 us a byte
    const auto bits = [&](const board::SignalPtr& signal, double threshold, board::Time start) {
        std::string text;
        // Looks at the middle of each byte's 8 us, at 4, 12, 20 us and so on, well away from the
        // changes.
        for (int i = 0; i < 8; ++i)
            text += signal->Level(start + (8 * i + 4) * board::microsecond) > threshold ? '1' : '0';
        return text;
    };
    board::Time start = 0;
    {
        const auto lock = board::Lock();
        // Stops the board's time so that start is the very moment at which the write to
        // serial_demo_config sets the stream going.
        board::Powered()->SetClockSpeed(0);
        start = board::Powered()->Now();
    }
    write(reg::serial_demo_config, 3);
    CHECK(bits(board.At(Output::demo), 1.25, start) == "01111000");
    write(reg::internBus_control, 2);
    const char* const lines[] = {"01111000", "01000000", "00100000", "00010000"};
    for (int line = 0; line < 4; ++line)
        CHECK(bits(board.In(PatchPanel::digital0 + 6 + line), 0, start) == lines[line]);
    write(reg::serial_demo_config, 0);

    GeneratorBlock().WriteSample(eGenChannel::R, 0, 230);
    // A segment from point 0 to point 0 holds the one sample, so the moment of looking doesn't
    // matter.
    GeneratorBlock().SetSegments(eGenChannel::R, 0, 0, 0, 0);
    GeneratorBlock().SetFrameCounts(eGenChannel::R, 1, 0);
    GeneratorBlock().Run();
    // Pin n is given bit n of the sample, so the eight pins read together spell the held value,
    // 230 or 11100110 in binary.
    for (int pin = 0; pin < 8; ++pin) write(reg::ladata_demo_sel0 + pin, static_cast<std::uint32_t>(pin));
    int value = 0;
    for (int pin = 0; pin < 8; ++pin) value |= (board.In(PatchPanel::digital0 + pin)->Level(start) > 0) << pin;
    CHECK(value == 230);
    // With 21 selected the pins no longer show the sample's bits, and the level wired to d3 comes
    // through.
    for (int pin = 0; pin < 8; ++pin) write(reg::ladata_demo_sel0 + pin, 21);
    board.Run("input d3 dc offset=2");
    CHECK(board.In(PatchPanel::digital0 + 3)->Level(start) == 2);
}

TEST_CASE("The data lines of the buses' demo signals rest while their clock rises") {
    struct {
        eDemoSig signal;
        bool isEntryModel;
        // Bit masks within a step: 12 stands for two data lines, bits 2 and 3.
        std::uint8_t clock, data;
    } constexpr buses[] = {{eDemoSig::i2c, false, 1, 2}, {eDemoSig::spi, false, 2, 12}, {eDemoSig::spi, true, 1, 2}};
    for (const auto& bus : buses) {
        const std::vector<std::uint8_t> steps = MakeDemoStream(bus.signal, bus.isEntryModel).steps;
        int rises = 0, moved = 0;
        for (std::size_t i = 1; i < steps.size(); ++i) {
            // Keeps only a clock bit that is 1 now and was 0 in the step before. A data bit that
            // differs between the same two steps counts as moved.
            const int risen = steps[i] & ~steps[i - 1] & bus.clock;
            rises += risen != 0;
            moved += risen != 0 && ((steps[i] ^ steps[i - 1]) & bus.data) != 0;
        }
        // Without enough clock edges the next check would pass without having tested anything.
        CHECK(rises > 1000);
        CHECK(moved == 0);
    }
}
