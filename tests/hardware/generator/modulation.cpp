// What modulation does to the carrier at the front socket.

#include <algorithm>
#include <cmath>
#include <vector>

#include "tests/hardware/generator/generating_board.h"

using namespace orvista;
using board::Direction;
using board::Output;

namespace {

// The carrier's frequency from one rising crossing to the next, sorted.
std::vector<double> Frequencies(const board::SignalPtr& signal, double offset, double seconds) {
    std::vector<double> frequencies;
    const board::Time end = board::second + board::FromSeconds(seconds);
    // Stays 0 until the first crossing is found, so the stretch from the start of the search to
    // that crossing isn't taken for a period. A signal with n crossings gives n - 1 frequencies,
    // and one with fewer than two gives an empty list.
    board::Time last = 0;
    for (board::Time at = board::second;
         (at = signal->NextCrossing(at, offset, Direction::rising, end)) != board::never; last = at)
        if (last != 0) frequencies.push_back(1 / board::Seconds(at - last));
    // Callers take the front as the lowest frequency and the back as the highest.
    std::sort(frequencies.begin(), frequencies.end());
    return frequencies;
}

}  // namespace

TEST_CASE("AM swings the carrier's size around half of its amplitude") {
    // One board serves all the cases, so each Play also has to replace what the case before had
    // set.
    const tGeneratingBoard board;
    for (const double carrier : {100e3, 10e6}) {
        for (const eFgenSig shape : {eFgenSig::sine, eFgenSig::square, eFgenSig::ramp}) {
            for (const int depth : {0, 40, 100}) {
                CAPTURE(carrier);
                CAPTURE(static_cast<int>(shape));
                CAPTURE(depth);
                board.Play({.amplitude = 2, .offset = 0.3, .frequency = carrier, .modulationOn = true},
                           {.enabled = true, .type = eWgenMod::am, .shape = shape, .frequency = 1e3, .amDepth = depth});
                const board::SignalPtr signal = board.At(Output::wavegen);
                double smallest = 10, largest = 0;
                // 500 windows, 2 us apart, cover the 1 ms of the 1 kHz modulation. Each is one
                // carrier period long: 10 us at 100 kHz, 0.1 us at 10 MHz.
                for (int i = 0; i < 500; ++i) {  // a carrier's period at a time, over one of the modulation
                    const board::Time from = board::second + 2 * i * board::microsecond;
                    const board::Range range = signal->Extremes(from, from + board::FromSeconds(1 / carrier));
                    smallest = std::min(smallest, range.max - range.min);
                    largest = std::max(largest, range.max - range.min);
                }
                const board::Range all = signal->Extremes(board::second, board::second + board::millisecond);
                // Modulation may change the size but not the middle, which stays at the offset of
                // 0.3.
                CHECK((all.max + all.min) / 2 == doctest::Approx(0.3).epsilon(0.05));
                // The amplitude is measured from peak to peak. Depth 40 swings it between 2 * 1.4
                // / 2 = 1.4 and 2 * 0.6 / 2 = 0.6, depth 100 between 2 and 0, and depth 0 leaves
                // it at 1 throughout.
                CHECK(largest == doctest::Approx(2 * (1 + depth / 100.0) / 2).epsilon(0.03));
                CHECK(std::abs(smallest - 2 * (1 - depth / 100.0) / 2) < 0.03);
            }
        }
    }
    // Without it the whole carrier is back, and so is the probe compensation.
    board.Play({.amplitude = 2, .frequency = 1e3});
    const auto size = [&](Output output) {
        const board::Range range = board.At(output)->Extremes(board::second, board::second + board::millisecond);
        return range.max - range.min;
    };
    CHECK(size(Output::wavegen) == doctest::Approx(2).epsilon(0.02));
    // The compensation output swings over 371 codes, 371 / 150.44 = 2.466 V.
    CHECK(size(Output::compensation) == doctest::Approx(371 / 150.44).epsilon(0.02));
}

TEST_CASE("FM covers carrier plus and minus deviation, FSK is one of two frequencies for half of the time") {
    const tGeneratingBoard board;
    // The member other is the deviation in the FM cases and the hop frequency in the FSK cases;
    // the loops name it accordingly.
    struct tCase {
        double carrier, other, rate;
    };
    for (const auto& [carrier, deviation, rate] : {tCase{100e3, 20e3, 1e3}, {10e6, 5e6, 20e3}, {20e3, 20e3, 100}}) {
        CAPTURE(carrier);
        board.Play({.amplitude = 2, .frequency = carrier, .modulationOn = true},
                   {.enabled = true, .type = eWgenMod::fm, .frequency = rate, .fmDeviation = deviation});
        // Looks at two rounds of the modulation, so both extremes are passed. At 100 kHz and a
        // rate of 1 kHz that is 2 ms with about 200 crossings.
        const std::vector<double> seen = Frequencies(board.At(Output::wavegen), 0, 2 / rate);
        // Has to stop the test, because front and back below need a list that isn't empty.
        REQUIRE(seen.size() > 100);
        CHECK(seen.back() == doctest::Approx(carrier + deviation).epsilon(0.01));
        // The third case goes down to 20 - 20 = 0 kHz, so the margin is taken from the carrier: 5
        // % of 20 kHz is 1 kHz.
        CHECK(std::abs(seen.front() - (carrier - deviation)) < 0.05 * carrier);
        const board::Range range =
            board.At(Output::wavegen)->Extremes(board::second, board::second + board::FromSeconds(1 / rate));
        CHECK(range.max - range.min == doctest::Approx(2).epsilon(0.03));
    }
    for (const auto& [carrier, hop, rate] : {tCase{100e3, 20e3, 1e3}, {1e6, 10e6, 20e3}}) {
        CAPTURE(carrier);
        board.Play({.amplitude = 2, .frequency = carrier, .modulationOn = true},
                   {.enabled = true, .type = eWgenMod::fsk, .fskHopFrequency = hop, .fskRate = rate});
        const board::SignalPtr signal = board.At(Output::wavegen), sync = board.At(Output::modulationSync);
        const board::Time all = board::FromSeconds(2 / rate);
        // The sync output marks the halves: the carrier's frequency plays while it is high, from
        // start to middle, and the hop frequency while it is low. Two periods are searched, enough
        // to contain a rising edge wherever the search begins.
        const board::Time start = sync->NextCrossing(board::second, 0.5, Direction::rising, board::second + all);
        const board::Time middle = sync->NextCrossing(start, 0.5, Direction::falling, start + all);
        CHECK(board::Seconds(middle - start) == doctest::Approx(0.5 / rate).epsilon(1e-4));
        const auto count = [&](board::Time from, board::Time to) {
            int edges = 0;
            while ((from = signal->NextCrossing(from, 0, Direction::rising, to)) != board::never) ++edges;
            return edges;
        };
        // Half a period of the first case is 0.5 ms, which holds 50 rises at 100 kHz and 10 at 20
        // kHz. One more or less is allowed, as the halves needn't begin at a crossing.
        CHECK(std::abs(count(start, middle) - carrier / rate / 2) <= 1);
        // The second half is as long as the first, so it ends at middle + (middle - start).
        CHECK(std::abs(count(middle, 2 * middle - start) - hop / rate / 2) <= 1);
        for (const board::Time from : {start, middle}) {
            // Keeps clear of the switch. In the first case all is 2 ms, so the window runs from 20
            // to 270 us of a 500 us half and still holds five periods of the slowest signal, 20
            // kHz.
            const board::Range range = signal->Extremes(from + all / 100, (from + all / 100) + all / 8);
            CHECK(range.max - range.min == doctest::Approx(2).epsilon(0.03));
        }
    }
}

TEST_CASE("settings that change together act at once, in whatever order they had to be written") {
    const tGeneratingBoard board;
    const tWaveGenModulation fm{.enabled = true, .type = eWgenMod::fm, .frequency = 2e3, .fmDeviation = 30e3};
    const tWaveGenModulation am{.enabled = true, .type = eWgenMod::am, .frequency = 3e3, .amDepth = 80};
    const tWavegenSettings first{.amplitude = 1, .frequency = 200e3, .modulationOn = true},
        second{.shape = eFgenSig::ramp,
               .amplitude = 3,
               .offset = 0.5,
               .frequency = 50e3,
               .symmetry = 20,
               .modulationOn = true},
        third{.amplitude = 0.3, .frequency = 80e3, .noiseLevel = 0.05};
    // Modulation changes kind, goes away and comes back, and frequency, size and shape change with
    // it, so a value left over from the step before would spoil a later one.
    const std::pair<tWavegenSettings, tWaveGenModulation> steps[] = {
        {first, fm}, {second, am}, {third, {}}, {second, fm}, {first, am}, {second, am}, {third, {}}, {first, fm}};
    const auto levels = [](const tGeneratingBoard& from) {
        const board::SignalPtr signal = from.At(Output::wavegen);
        // Counting from a rising edge of the sync output puts the samples at the same phase of the
        // modulation each time.
        const board::Time start =
            from.At(Output::modulationSync)->NextCrossing(board::second, 0.5, Direction::rising, 2 * board::second);
        double sum = 0;  // of the parts that don't depend on when the carrier started
        // Takes the mean square of 2000 levels, since a plain mean would mostly show the offset
        // and hide the size. The step of 8/9 us doesn't divide the carriers' periods of 5, 20 and
        // 12.5 us evenly, so the samples spread over the carrier's phases.
        for (int i = 0; i < 2000; ++i) sum += std::pow(signal->Level(start + i * 8 * board::microsecond / 9), 2);
        return sum / 2000;
    };
    std::vector<double> seen;
    for (const auto& [settings, modulation] : steps) {
        // Nothing is reset between the steps here, so each result includes whatever the earlier
        // steps left behind.
        board.Play(settings, modulation);
        seen.push_back(levels(board));
    }
    for (std::size_t i = 0; i < std::size(steps); ++i) {  // the same from rest
        CAPTURE(i);
        // Initialising both drivers takes the history away. If the same step then gives another
        // level, the first pass was carrying something over.
        WavegenDriver().Init();
        WavegenModulation().Init();
        board.Play(steps[i].first, steps[i].second);
        CHECK(seen[i] == doctest::Approx(levels(board)).epsilon(0.02));
    }
}
