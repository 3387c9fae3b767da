/*
 * Runs the mask test on a simulated instrument that keeps acquiring, and compares its counts, and
 * for failures also the picture, with what the input signal must give. tMaskedScope starts the
 * instrument, installs the mask test as the monitor and takes it out again at the end. A case sets
 * an input, hands a region to Test, which also resets the counts, and then waits with Share or on
 * Statistics. The waits have deadlines, so a signal path that stands still fails a check instead
 * of hanging.
 */
#include "applications/mask_test/mask_test.h"

#include <thread>

#include "hardware/records/mask_monitor.h"
#include "hardware/records/orders.h"
#include "runtime/clocks.h"
#include "tests/display/running_scope.h"
#include "tests/display/traces.h"

using namespace orvista;
using namespace std::chrono_literals;

namespace {

// Channel 1 triggers, channel 2 is tested.
struct tMaskedScope : tRunningScope {
    tMaskedScope() : tRunningScope("input ch1 sine freq=1e6 vpp=2\ninput ch2 dc offset=0") {
        Install<cMaskMonitor>(dynamic_cast<cMaskMonitor*>(&MaskTest()));
        Change([] {
            SetWindow(eWindow::main, 1e-6);
            Show({eChanId::ch1, eChanId::ch2});
        });
    }
    ~tMaskedScope() {
        // The mask is switched off and cleared while the monitor is still installed, and the
        // signal path is halted before the monitor is taken out from under it.
        Change([] { MaskTest().Configure({}), MaskTest().Clear(); });
        HaltSigPath();
        Install<cMaskMonitor>(nullptr);
    }

    // The mask's window is the screen.
    static tMaskTestSetup Setup() {
        const tChanFrontEnd& input = ChanFrontEnd(eChanId::ch2);
        const cDvrXAxis& time = TimeDriver().Main();
        // Corners of a region are shares of this window. With 8 divisions in mRange, a height of
        // 0.95 lies (0.95 - 0.5) * 8 = 3.6 divisions above the middle.
        return {.isOn = true,
                .source = eChanId::ch2,
                .window = {time.LeftEdge(), time.FullScale(), input.mOffset - input.mRange / 2,
                           input.mOffset + input.mRange / 2}};
    }
    static void Test(const tMaskRegion& region, tMaskTestSetup setup = Setup()) {
        // The running acquisition ends first and the statistics are reset last, so waveforms
        // judged by the former mask don't count.
        EndAcquisition();
        Change([&] {
            MaskTest().SetRegions(std::span(&region, 1));
            MaskTest().Configure(setup);
            MaskTest().ResetStatistics();
        });
    }
    // The share of waveforms that fail.
    static double Share(std::uint64_t waveforms) {
        const cDeadline limit(10s);
        while (MaskTest().Statistics().tested < waveforms && !limit.Expired()) std::this_thread::sleep_for(5ms);
        const tMaskStatistics counts = MaskTest().Statistics();
        CHECK(counts.tested >= waveforms);
        // max keeps the division defined when nothing was tested; failed[1] is channel 2's count.
        return static_cast<double>(counts.failed[1]) / static_cast<double>(std::max<std::uint64_t>(counts.tested, 1));
    }
};

tMaskRegion Box(double left, double right, double from, double to) {
    return {0, {left, left, right, right}, {from, to, to, from}};
}

}  // namespace

TEST_CASE("A trace that comes within a tenth of a division of a mask passes, one that is as far inside fails") {
    tMaskedScope scope;
    const struct {
        double volts, offset, time;  // a division, and the middle of the screen
    } scales[] = {{0.5, 0, 1e-6}, {0.02, 0.05, 100e-9}, {1, -2, 10e-6}};
    const struct {
        tMaskRegion region;
        double edge;  // in divisions above the middle
        int inside;   // its direction
    } masks[] = {
        {{0, {0, 0, 1, 1}, {kMaskTop, 0.95, 0.95, kMaskTop}}, 3.6, 1},
        {{0, {0.3, 0.3, 0.4, 0.4}, {kMaskTop, 0.5, 0.5, kMaskTop}}, 0, 1},
        {{0, {0, 0, 1, 1}, {kMaskBottom, 0.05, 0.05, kMaskBottom}}, -3.6, -1},
        {Box(0.45, 0.55, 0.6, 0.7), 0.8, 1},
        {Box(0.45, 0.55, 0.6, 0.7), 1.6, -1},
    };
    for (const auto& scale : scales) {
        tRunningScope::Change([&] {
            tRunningScope::SetChannel(eChanId::ch2, scale.volts, scale.offset);
            tRunningScope::SetWindow(eWindow::main, scale.time);
        });
        for (const auto& [region, edge, inside] : masks)
            for (const bool enters : {false, true}) {
                CAPTURE(scale.volts);
                CAPTURE(edge);
                // A tenth of a division to either side of the edge. For the edge at 3.6 the level
                // is at 3.7 when it enters and at 3.5 when it doesn't: 1.85 V or 1.75 V at 0.5 V a
                // division.
                const double divisions = edge + (enters ? 0.1 : -0.1) * inside;
                scope.board.Run("input ch2 dc offset=" + std::to_string(scale.offset + divisions * scale.volts));
                scope.Test(region);
                // A level that doesn't move makes the waveforms alike, so the share is exactly 0
                // or 1.
                CHECK(scope.Share(20) == (enters ? 1 : 0));
            }
    }
}

TEST_CASE("Each waveform counts once, whatever halts the signal path") {
    tMaskedScope scope;
    scope.board.Run("input ch2 square freq=33337 duty=30 vpp=1 offset=0.5");  // it isn't locked to the trigger
    // The box is 0.003 of 10 us wide, 30 ns against a period of 30 us, so a waveform fails about
    // as often as the signal is high, 30% of the time.
    scope.Test(Box(0.5, 0.503, 0.7, 0.8));
    for (int i = 0; i < 20; ++i) {
        tRunningScope::Change([] {});
        std::this_thread::sleep_for(10ms);
    }
    // Approx adds 1 to the larger value before it applies epsilon, so shares from about 0.17 to
    // 0.44 pass.
    CHECK(scope.Share(3000) == doctest::Approx(0.3).epsilon(0.1));

    tRunningScope::Run(eRunMode::stopped);
    const std::uint64_t before = MaskTest().Statistics().tested;
    tRunningScope::Run(eRunMode::single);
    const cDeadline limit(10s);
    while (MaskTest().Statistics().tested == before && !limit.Expired()) std::this_thread::sleep_for(1ms);
    // Stopped before the comparison, as the single run must have added exactly one.
    tRunningScope::Run(eRunMode::stopped);
    CHECK(MaskTest().Statistics().tested == before + 1);
}

TEST_CASE("A run ends at its limit, or with the first waveform that fails on the screen") {
    constexpr int grey = 56, red = 77;
    tMaskedScope scope;
    const auto runs = [&](const tMaskTestSetup& setup) {
        tRunningScope::Run(eRunMode::stopped);
        Orders().Give();
        scope.Test(Box(0.5, 0.6, 0.6, 0.65), setup);
        tRunningScope::Run(eRunMode::running);
        const cDeadline limit(10s);
        while (!Orders().IsCaptured() && !limit.Expired()) std::this_thread::sleep_for(1ms);
        return MaskTest().Statistics();
    };
    tMaskTestSetup setup = scope.Setup();
    setup.lastTest = 4299;
    // The input is still at 0 V, below the box, so this run has no failure to end it before the
    // limit.
    tMaskStatistics counts = runs(setup);
    CHECK(counts.tested >= 4299);
    CHECK(!counts.HasFailures());

    // High for 3 us in 300 us, against a box 1 us wide: about 4 waveforms in 300 fail.
    scope.board.Run("input ch2 square freq=3333.7 duty=1 vpp=0.5 offset=0.25");  // rarely high: 0.5 V is within
    setup.lastTest = 0;
    setup.stops = true;
    for (std::uint64_t i = 1; i < 5; ++i) {
        counts = runs(setup);
        CHECK(counts.failed[1] >= 1);
        const cTraces screen;
        int errors = 0, area = 0;
        // The box covers columns 320 to 383; the loop looks a little further on both sides.
        for (int column = 300; column < 400; ++column) {
            errors += !screen.Rows(red, red, column).IsEmpty();
            area += !screen.Rows(grey, grey, column).IsEmpty();
        }
        CHECK(errors > 0);
        CHECK(area >= 62);  // of 64 columns: a steep edge may cover one
    }
}
