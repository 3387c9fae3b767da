// A board that differs from its model: what the command takes, and that the front end follows.

#include "board/errors.h"

#include <doctest/doctest.h>

#include <cmath>

#include "board/analog_front_end.h"
#include "board/door.h"
#include "registers/preamp.h"

using namespace board;

namespace {

// The front end is a reference into the board beside it, so the board has to be declared, and thus
// built, first.
struct DriftingBoard {
    Board board;
    AnalogFrontEnd& frontEnd;

    explicit DriftingBoard(Platform platform = Platform::brask)
        : board(Model{platform}), frontEnd(board.Get<AnalogFrontEnd>()) {
        // Board time must not run on by itself, or results would depend on how fast the test is.
        board.SetClockSpeed(0);
    }
    // Returns a copy, so a recipe taken before stays as it was when a later line changes the
    // board. Channels count from 0 here but from 1 in the lines: ch2 goes with channel 1.
    ChannelRecipe After(const std::string& line, int channel = 0) {
        CHECK(board.Run(line) == "ok");
        return frontEnd.Recipe(channel);
    }
};

}  // namespace

TEST_CASE("errors move the channel that they name, add up, and go away again") {
    DriftingBoard drifting;
    const ChannelRecipe exact = drifting.frontEnd.Recipe(1);
    CHECK(drifting.After("errors ch2 gain=3", 1).gain == doctest::Approx(1.03 * exact.gain));
    const ChannelRecipe both = drifting.After("errors ch2 offset=-12", 1);
    CHECK(both.gain == doctest::Approx(1.03 * exact.gain));
    // The offset is in millivolts at the input and the gain in codes a volt, so -12 moves the zero
    // by -0.012 * gain codes. The gain error then stretches the whole distance from the middle
    // code, 128. With 100 codes a volt the offset's share would be 1.03 * -1.2 = -1.236 codes.
    CHECK(both.zero - 128 == doctest::Approx(1.03 * (exact.zero - 128 - 0.012 * exact.gain)));
    CHECK(drifting.frontEnd.Recipe(0).gain == exact.gain);
    CHECK(drifting.board.Run("status").find("errors=set ch2.gain=3 ch2.offset=-12") != std::string::npos);
    const ChannelRecipe again = drifting.After("errors none", 1);
    // Compared exactly, not approximately: the errors have to be taken from the exact recipe anew,
    // as undoing a factor of 1.03 by division could leave a rounding rest.
    CHECK(again.gain == exact.gain);
    CHECK(again.zero == exact.zero);
}

TEST_CASE("a seed draws within the model's limits, and always the same") {
    for (const auto& [platform, percent] : {std::pair{Platform::brask, 3.0}, {Platform::tarnik, 1.0}}) {
        DriftingBoard drifting(platform);
        const double exact = drifting.frontEnd.Recipe(0).gain;
        double least = 0, most = 0;
        for (int seed = 0; seed < 200; ++seed) {
            // The deviation in percent from the gain without errors. Each seed replaces the draw
            // before it; if the draws piled up, the gain would wander out of the limits over 200
            // seeds.
            const double off = 100 * (drifting.After("errors seed=" + std::to_string(seed)).gain / exact - 1);
            least = std::min(least, off);
            most = std::max(most, off);
        }
        // doctest's tolerance is epsilon times one plus the larger value. For 3 % the most must
        // therefore lie between 2.6 and about 3.44: the draws have to come near the limit as well
        // as stay about within it.
        CHECK(most == doctest::Approx(percent).epsilon(0.1));
        CHECK(least == doctest::Approx(-percent).epsilon(0.1));
        // The first board has 200 other seeds behind it, the second is new, so the draw may depend
        // on the seed alone and not on what went before.
        CHECK(drifting.After("errors seed=5").gain == DriftingBoard(platform).After("errors seed=5").gain);
    }
}

TEST_CASE("a comparator keeps its state while its input rests between two levels, from whatever side they came") {
    DriftingBoard drifting;
    const auto pod = [&](int code) {
        Door::Write(drifting.board, Window::asicMaster, reg::Row(reg::dac_pod1).offset, Width::word,
                    static_cast<std::uint32_t>(code));
    };
    constexpr int zero = 0x20000, far = 0x8000;
    drifting.frontEnd.DigitalInput(0);
    // The code 0x18000 puts the threshold above the input and gives low, 0x28000 puts it below and
    // gives high. Back at 0x20000 the input lies between the rising and the falling level, so the
    // state must be the one it came with. The third pass repeats the first side after the other
    // one, which rules out a state that merely stuck.
    for (const int side : {-far, far, -far}) {  // a higher code is a lower threshold
        pod(zero + side);
        pod(zero);
        CHECK(drifting.frontEnd.DigitalInput(0).StateAt(drifting.board.Now()) == (side > 0));
    }
}

TEST_CASE("with a wrong flatness code a trace creeps the rest of its way") {
    // 1 Mohm without divider: the best code is 121, and 10 codes beside it 1.2 % come late.
    const double high = 1, low = 0, tau = 0.28e-3;
    for (const auto& [code, first] : {std::pair{111, 0.988}, {121, 1.0}, {131, 1.012}}) {
        CAPTURE(code);
        DriftingBoard drifting;
        drifting.After("input ch1 square freq=100 vpp=1 offset=0.5");
        // The code stands above the low four bits, which hold 3; the relay byte 0x41 is the path
        // without divider.
        drifting.frontEnd.Write(0, 0x41 << reg::relayByte | 3 | static_cast<std::uint32_t>(code) << 4);
        const SignalPtr signal = drifting.frontEnd.Recipe(0).signal;
        const auto at = [&](double seconds) { return signal->Level(static_cast<Time>(seconds * second)); };
        CHECK(at(1e-6) == doctest::Approx(first).epsilon(1e-4));
        // After one tau a rest of 1/e is left: for code 111 that is 1 - 0.012 / 2.718 = 0.9956.
        CHECK(at(tau) == doctest::Approx(high + (first - high) / std::exp(1)).epsilon(1e-4));
        CHECK(at(4.9e-3) == doctest::Approx(high).epsilon(1e-6));
        // The fall at 5 ms misses its level by the same part of the step, but to the other side:
        // with code 111 the trace is still 0.012 above low.
        CHECK(at(5.001e-3) - low == doctest::Approx(high - first).epsilon(0.01));
        // A code above the best one overshoots, so there the highest level is the one right after
        // the edge; otherwise it is the settled one.
        CHECK(signal->Extremes(0, second / 10).max == doctest::Approx(std::max(first, high)).epsilon(1e-4));
        // The mean of a part is that of its levels.
        double sum = 0;
        // Sampled in the middle of each of 1000 steps of 1 us, short against tau, so that the sum
        // comes close to the integral.
        for (int i = 0; i < 1000; ++i) sum += at((i + 0.5) * 1e-6);
        CHECK(signal->Average(0, millisecond) == doctest::Approx(sum / 1000).epsilon(1e-4));
    }
}

TEST_CASE("the rear output gives what its register and the counters of the ASIC say") {
    // With port 5 the output register decides what comes out, with ports 0 and 1 a counter of the
    // ASIC does, whatever the output. The period register holds two ticks less than the period:
    // 1998 gives 2000, so 500 high ticks make a mean of 0.6 * 500 / 2000 = 0.15 V.
    struct {
        std::uint32_t output, port, period, high;
        Range levels;
        double mean, hertz;
    } const cases[] = {
        {5, 5, 0, 0, {0, 0}, 0, 0},
        {6, 5, 0, 0, {4.98, 4.98}, 4.98, 0},
        {7, 5, 0, 0, {-0.18, 0.18}, 0, 97.3e6},
        {6, 0, 1998, 500, {0, 0.6}, 0.15, 1e5},              // 200 MHz / 2000
        {5, 1, 1998, 1000, {0, 0.6}, 0.3, 156.25e6 / 2000},  // by the sample clock
    };
    for (const auto& c : cases) {
        CAPTURE(c.output);
        CAPTURE(c.port);
        // A new board for each case, so that no register keeps a value from the case before.
        Board board{Model{}};
        const auto write = [&](reg::Asic id, Width width, std::uint32_t value) {
            Door::Write(board, Window::asicMaster, reg::Row(id).offset, width, value);
        };
        CHECK(board.Run("input ch1 calibrator") == "ok");
        write(reg::calPortSel, Width::byte, c.port);
        write(reg::cal_freq, Width::word, c.period);
        write(reg::cal_dutyCycle, Width::word, c.high);
        Door::Write(board, Window::fpga, reg::Row(reg::fpga::ext_aux_mode).offset, Width::word,
                    c.output << reg::rearOutputShift);
        const SignalPtr signal = board.Get<PatchPanel>().Channel(0);
        CHECK(signal->Extremes(0, millisecond).min == doctest::Approx(c.levels.min));
        CHECK(signal->Extremes(0, millisecond).max == doctest::Approx(c.levels.max));
        CHECK(signal->Mean() == doctest::Approx(c.mean));
        // A signal that doesn't change has the period 1, not 0.
        CHECK(signal->Period() == doctest::Approx(c.hertz > 0 ? static_cast<double>(second) / c.hertz : 1));

        write(reg::calPortSel, Width::byte, 5);
        Door::Write(board, Window::fpga, reg::Row(reg::fpga::ext_aux_mode).offset, Width::word,
                    4 << reg::rearOutputShift);
        const PatchPanel& panel = board.Get<PatchPanel>();
        // Not merely an equal wave: the channel must get the very signal that the generator's sync
        // output gives.
        CHECK(panel.Channel(0) == panel.At(Output::generatorSync));
    }
}

TEST_CASE("a wrong line of errors is refused with what is right") {
    DriftingBoard drifting;
    // Each line is wrong in another way: a channel beyond the fourth, a channel without an error,
    // a seed for one channel, an error without a channel, or a number that isn't one.
    for (const char* line : {"errors", "errors ch5 gain=3", "errors ch1", "errors ch1 seed=3", "errors gain=3",
                             "errors none ch1", "errors seed=1.5", "errors ch1 gain=x"}) {
        CAPTURE(line);
        const std::string answer = drifting.board.Run(line);
        CHECK(answer.starts_with("error: "));
        CHECK(answer.find("Right is: errors seed=7") != std::string::npos);
        // Nothing of a refused line may stick, not even the part before its mistake.
        CHECK(drifting.board.Run("status").find("errors=none") != std::string::npos);
    }
}
