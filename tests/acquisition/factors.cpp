/*
 * Checks the arithmetic that turns a time base, a set of channels and an acquisition mode into a
 * sample rate, a depth and trigger delays. All tests but the last do without a board: a small
 * set-up holds its own settings, axis and factors, and a test changes the settings first and then
 * sets the time base, which calculates the factors. Some tests compare with tables of known
 * results, others go through all time bases and check rules that hold at each. The last one writes
 * delays to the registers of a simulated board and reads them back.
 */
#include <doctest/doctest.h>

#include <cmath>

#include "hardware/acquisition/trigger_delays.h"
#include "hardware/chips/asic_access.h"
#include "hardware/setup/acquisition_factors.h"
#include "runtime/platform_profile.h"
#include "tests/board/powered_board.h"

using namespace orvista;

namespace {

// A set-up of its own, so that tests don't depend on each other.
struct tScope {
    // The order of these members is the order of construction: the settings need the change
    // record, and the factors need the settings. The factors follow later changes of the settings,
    // but not before they are calculated again.
    cChange change;
    tAcqSetup setup{change};
    cDvrAcqFactors analog{eAcqKind::analog, setup};
    cDvrXAxis axis;

    explicit tScope(cSourceSet sources = {eChanId::ch1}) {
        tBoardId board;
        board.platform = ePlatform::brask;
        board.fourChannels = true;
        IdentifyPlatform(board);
        analog.UpdateChannels(sources);
    }
    // Settings changed through setup show in the factors after the next call, as this is where
    // they are calculated. Apply has to come between the axis values and Calculate.
    void SetTimebase(double scale, double delay = 0, double reference = 0.5) {
        axis.SetTimePerDiv(scale);
        axis.SetFullScale(scale * 10);
        axis.SetDelay(delay);
        axis.SetReference(reference);
        axis.Apply();
        analog.Calculate(axis);
    }
};

const cSourceSet kOne{eChanId::ch1};
const cSourceSet kPair{eChanId::ch1, eChanId::ch2};

}  // namespace

TEST_CASE("rates and depths of well-known settings") {
    // Apart from the first row, the depth is the rate times ten divisions: 5e9 for 1 us gives
    // 5000, and 6250 for 500 s gives 3'125'000. From 50 us to 100 us the rate of one channel
    // halves, and the depth stays at 2'500'000.
    const struct {
        double scale;
        eAcqMode mode;
        eTimeMode timeMode;
        cSourceSet sources;
        double rate;
        unsigned depth;
    } rows[] = {
        {500e-12, eAcqMode::normal, eTimeMode::normal, kOne, 5e9, 45},  // 25 across the screen, 10 beside it
        {100e-9, eAcqMode::normal, eTimeMode::normal, kOne, 5e9, 5000},
        {50e-6, eAcqMode::normal, eTimeMode::normal, kOne, 5e9, 2'500'000},
        {100e-6, eAcqMode::normal, eTimeMode::normal, kOne, 2.5e9, 2'500'000},
        {100e-6, eAcqMode::normal, eTimeMode::normal, kPair, 1.25e9, 1'250'000},
        {100e-9, eAcqMode::normal, eTimeMode::normal, {eChanId::ch1, eChanId::ch3}, 5e9, 5000},  // a chip each
        {100e-6, eAcqMode::peakDetect, eTimeMode::normal, kOne, 625e6, 625'000},
        {100e-6, eAcqMode::highResolution, eTimeMode::normal, kOne, 1.25e9, 1'250'000},
        {1e-3, eAcqMode::averaging, eTimeMode::normal, kOne, 250e6, 2'500'000},
        {50, eAcqMode::normal, eTimeMode::normal, kOne, 6250, 3'125'000},
        {100e-3, eAcqMode::normal, eTimeMode::roll, kOne, 62500, 62500},
    };
    for (const auto& row : rows) {
        CAPTURE(row.scale);
        tScope scope(row.sources);
        scope.setup.SetAcqMode(row.mode);
        scope.setup.SetTimeMode(row.timeMode);
        scope.SetTimebase(row.scale);
        CHECK(static_cast<double>(scope.analog.mSampleRate) == row.rate);
        CHECK(scope.analog.mDepth == row.depth);
    }
}

TEST_CASE("equivalent time has a sample for each pixel, and no more places than that takes") {
    // The last column is the interval in real time divided by the places. One channel has a sample
    // each 200 ps, and 40 places make that 5 ps, or 1000 samples on a screen of 5 ns. The pair
    // starts from 400 ps, so at 10 ns per division it takes 4 places to reach 100 ps.
    const struct {
        double scale;
        cSourceSet sources;
        eAcqMode mode;
        std::string_view store;
        unsigned places;
        double picoseconds;
    } rows[] = {
        {500e-12, kOne, eAcqMode::normal, "S_1C_RR", 40, 5},   {1e-9, kOne, eAcqMode::averaging, "S_1C_RR", 20, 10},
        {5e-9, kOne, eAcqMode::normal, "S_1C_RR", 4, 50},      {10e-9, kPair, eAcqMode::normal, "S_2C_RR", 4, 100},
        {20e-9, kOne, eAcqMode::normal, "S_1C_NORM", 1, 200},  {20e-9, kPair, eAcqMode::normal, "S_2C_RR", 2, 200},
        {1e-9, kOne, eAcqMode::peakDetect, "S_1C_BM", 1, 400},
    };
    for (const auto& row : rows) {
        CAPTURE(row.scale);
        tScope scope(row.sources);
        scope.setup.SetAcqMode(row.mode);
        scope.setup.SetRealtime(false);
        scope.SetTimebase(row.scale);
        CHECK(StoreModeName(scope.analog.mAcqConfig) == row.store);
        CHECK(scope.analog.mPlaces == row.places);
        CHECK(ToSeconds(scope.analog.mSamplePeriod) * 1e12 == doctest::Approx(row.picoseconds));
        scope.setup.SetTimeMode(eTimeMode::xy);
        scope.SetTimebase(row.scale);
        CHECK(scope.analog.mPlaces == 1);
    }
    // The memory reaches back to the window.
    tScope scope;
    scope.setup.SetRealtime(false);
    // Going back 30 us at 10 ps takes 3'000'000 samples. For 60 us the interval has to double,
    // which halves the places, and for 700 us a single place is left. A window 0.5 s after the
    // trigger needs no such reach and keeps all 20.
    for (const auto& [delay, places] : {std::pair{-30e-6, 20u}, {-60e-6, 10u}, {-700e-6, 1u}, {0.5, 20u}}) {
        scope.SetTimebase(1e-9, delay);
        CHECK(scope.analog.mPlaces == places);
    }
}

TEST_CASE("every time base: the rate is honest and the record holds the window") {
    // The delays are counted in screens. With the reference in the middle, -0.45 and 0.2 keep the
    // trigger inside of the window, -3 puts it to the right of the window, and 0.7 and 40 put it
    // to the left.
    for (eAcqMode mode : {eAcqMode::normal, eAcqMode::peakDetect, eAcqMode::highResolution})
        for (const cSourceSet sources : {kOne, kPair})
            for (double reference : {0.1, 0.5, 0.9})
                for (double screens : {-3.0, -0.45, 0.0, 0.2, 0.7, 40.0})
                    for (int index = 0; index < kTimebaseSteps; ++index) {
                        const double scale = ToSeconds(TimebaseStep(index));
                        INFO("scale ", scale, ", delay ", screens, " screens, reference ", reference, ", mode ",
                             static_cast<int>(mode));
                        tScope scope(sources);
                        scope.setup.SetAcqMode(mode);
                        scope.SetTimebase(scale, screens * scale * 10, reference);
                        const cDvrAcqFactors& f = scope.analog;

                        CHECK(f.mSampleRate <= 5'000'000'000 / sources.Count());
                        // The small excess allows for rounding in floating point; the next check
                        // compares whole samples with the same limit exactly.
                        CHECK(static_cast<double>(f.mSampleRate) * scale * 10 * ConfigFactor(f.mAcqConfig) <=
                              kAcqMemory * 1.000001);
                        CHECK(f.mDepth * ConfigFactor(f.mAcqConfig) <= kAcqMemory);
                        CHECK(f.mTimeRightMem - f.mTimeLeftMem == f.mDepth * f.mSamplePeriod);
                        CHECK(f.mTimeLeftMem % f.mSamplePeriod == 0);  // a sample lies at the trigger
                        // Before the trigger, memory is all there is; the settings keep the delay within it.
                        const tTicks reach = f.mMaxDepth * f.mSamplePeriod;
                        // Three screens before the trigger can lie further back than the memory
                        // reaches, and then the left border is not checked.
                        if (scope.axis.ScrLeft() > -reach)
                            CHECK(f.mTimeLeftMem <= scope.axis.ScrLeft() + 2 * f.mSamplePeriod);
                        CHECK(f.mTimeRightMem >= scope.axis.ScrRight() - f.mSamplePeriod);
                    }
}

TEST_CASE("segments share the memory") {
    tScope scope;
    scope.setup.SetSegmented(eSegmentedMode::on);
    for (int segments : {2, 25, 1000, 2000}) {
        CAPTURE(segments);
        scope.setup.SetSegmentCount(segments);
        scope.SetTimebase(10e-6);
        CHECK(scope.analog.mDepth > 0);
        // Widened to 64 bits, so that a depth far too large can't wrap round and pass.
        CHECK(static_cast<std::int64_t>(scope.analog.mDepth) * segments <= kMemoryBytes);
        CHECK(scope.analog.mDepth * scope.analog.mSamplePeriod >= scope.axis.ScrFullScale());
    }
}

TEST_CASE("the reduced record fills the window with points that are all alike") {
    const struct {
        double acquiredAt, shownAt;
        eAcqMode mode;
        unsigned points;
        eStoreMode store;
    } rows[] = {
        {500e-12, 500e-12, eAcqMode::normal, 640, eStoreMode::oneHighRes},  // interpolated
        {1e-6, 1e-6, eAcqMode::normal, 50000, eStoreMode::onePeak},         // each sample is a point
        {50e-6, 50e-6, eAcqMode::normal, 50000, eStoreMode::onePeak},       // 50 samples a point
        {50e-6, 50e-6, eAcqMode::averaging, 10000, eStoreMode::oneHighRes},
        {50e-6, 20e-9, eAcqMode::normal, 1000, eStoreMode::onePeak},  // a closer look after a stop
    };
    for (const auto& row : rows) {
        CAPTURE(row.shownAt);
        tScope scope;
        scope.setup.SetAcqMode(row.mode);
        scope.SetTimebase(row.acquiredAt);
        // The window has an axis apart from that of the record, as after a stop. The last row
        // shows 200 ns of a record taken at 5e9 samples a second, which makes 1000 samples and as
        // many points.
        cDvrXAxis window;
        window.SetTimePerDiv(row.shownAt);
        window.SetFullScale(row.shownAt * 10);
        window.Apply();
        cDvrAcqFactors reduced(eAcqKind::analog, scope.setup);
        reduced.CalculateMeas(window, scope.analog);
        CHECK(reduced.mDepth == row.points);
        CHECK(reduced.mAcqConfig == row.store);
        CHECK(reduced.mInterval * reduced.mDepth == doctest::Approx(row.shownAt * 10).epsilon(1e-12));
    }
}

TEST_CASE("delay registers wait until the record is full, at every time base") {
    for (int index = 0; index < kTimebaseSteps; ++index)
        for (eAcqMode mode : {eAcqMode::normal, eAcqMode::peakDetect}) {
            const double scale = ToSeconds(TimebaseStep(index));
            CAPTURE(scale);
            tScope scope;
            scope.setup.SetAcqMode(mode);
            scope.SetTimebase(scale, scale);
            const tAcqDelays delays = ComputeDelays(scope.analog, scope.axis, 0, 0);
            // The first delay counts in 5 ns, the other two in 6.4 ns. At 1 us per division the
            // window runs from -4 us to 6 us, which takes about 800 counts before the trigger and
            // about 940 after it.
            const double before = static_cast<double>(delays.preTrigger) * 5e-9;
            const double after = static_cast<double>(delays.postTrigger + delays.screen) * 6.4e-9;
            CHECK(before + 5e-9 >= -ToSeconds(scope.analog.mTimeLeftMem));
            CHECK(after + 12.8e-9 >= ToSeconds(scope.analog.mTimeRightMem));
            CHECK(after < ToSeconds(scope.analog.mTimeRightMem) + scale + 100e-9);  // and hardly longer
            CHECK(delays.postTrigger + delays.screen < kEndlessDelay);
        }
    tScope scope;
    scope.setup.SetTimeMode(eTimeMode::roll);
    scope.SetTimebase(0.1);
    CHECK(ComputeDelays(scope.analog, scope.axis, 0, 0).screen == kEndlessDelay);
}

TEST_CASE("triggers come no faster than the limit") {
    PoweredBoard board;
    // The chips are set up on this board first, since the delays are written and read back through
    // them.
    Hoskar().SetUp(board->Asics());
    cTriggerDelays delays;
    delays.SetTriggerRateLimit(1000);
    delays.Write({40, 3, kEndlessDelay});
    // A limit of 1000 triggers a second leaves 1 ms, or 200'000 counts of 5 ns, between two. The
    // delay before the trigger is stretched to nearly that, instead of the 40 asked for, while the
    // delays after it stay as given.
    CHECK(Hoskar().ReadRef40(masterAsic, reg::pre_trig_delay) == 199'820);
    CHECK(Hoskar().ReadRef40(slaveAsic, reg::scope_screen_delay) == kEndlessDelay);
    CHECK(Hoskar().ReadRef40(slaveAsic, reg::logic_post_trig_delay) == 3);
    delays.SetTriggerRateLimit(0);
    delays.Write({40, 3, 0});
    CHECK(Hoskar().ReadRef40(masterAsic, reg::pre_trig_delay) == 40);
}
