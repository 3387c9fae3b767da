/*
 * Checks the analysis pass from two sides. Some cases drive a running instrument, wait for signal
 * path updates and read what the pass reported; others put computed records into the waveform
 * buffers and call the analyzer or the statistics directly. Reports reach the checks through an
 * object that installs itself as the receiver, single measurements through a helper that gives
 * status and value. The analyzer is shared, so measurements, views and markers set by one case
 * stay in force until set again, and the cases put them back at their end.
 */
#include <doctest/doctest.h>

#include <map>
#include <mutex>
#include <numbers>
#include <random>
#include <vector>

#include "analysis/core/analysis_results.h"
#include "analysis/core/analyzer.h"
#include "analysis/digital/bus_values.h"
#include "analysis/edges/edge_finder.h"
#include "analysis/measure/statistics.h"
#include "hardware/setup/display_settings.h"
#include "runtime/hooks/hooks.h"
#include "tests/acquisition/running_instrument.h"
#include "tests/analysis/record.h"

using namespace orvista;
using namespace std::chrono_literals;
using doctest::Approx;

namespace {

// Keeps the last result of each slot, type and marker.
class cKeptResults : public cAnalysisResults {
public:
    // Reports arrive here from construction on. The destructor installs null, so that no later
    // pass reports to a dead object; two of these at once would displace each other.
    cKeptResults() { Install<cAnalysisResults>(this); }
    ~cKeptResults() override { Install<cAnalysisResults>(nullptr); }

    // The copy keeps the pointer to its definition, not the definition itself, so after another
    // SetMeasurements read only the values of a kept result.
    void ReportMeasResults(const tMeasResult& result) override { slots[result.definition->slot] = result; }
    void ReportMeasResultsComplete() override { ++completed; }
    void ReportMeasAllResults(const tMeasResult& result) override { types[result.definition->type] = result; }
    void ReportMarkerResults(const tMarkerReport& report) override { markers[report.marker] = report; }

    std::map<int, tMeasResult> slots;
    std::map<eMeasType, tMeasResult> types;
    std::map<int, tMarkerReport> markers;
    int completed = 0;
};

double Sine(double time, double frequency) {
    return std::sin(2 * std::numbers::pi * time * frequency);
}

// Runs one measurement outside the installed list. The value is written whatever the status, so
// callers look at the status first. The result itself can't be returned, as it points to the local
// definition.
eMeasStatus Measure(eMeasType type, double& value) {
    tMeasDefinition definition{.type = type, .source1 = eChanId::ch1};
    tMeasResult result;
    result.definition = &definition;
    Analyzer().DoMeasurement(result);
    value = result.value;
    return result.status;
}

}  // namespace

TEST_CASE("installed measurements follow the running instrument's signal") {
    tInstrument instrument;
    cKeptResults results;
    Analyzer().SetMeasurements({{.type = eMeasType::frequency, .source1 = eChanId::ch1, .slot = 2},
                                {.type = eMeasType::peakToPeak, .source1 = eChanId::ch1, .slot = 0},
                                {.type = eMeasType::frequency, .source1 = eChanId::ch2, .slot = 1}});
    // Waits for three updates, which the counts of at least 3 below rely on, then halts the signal
    // path so that the results stand still while they are checked.
    const auto look = [&] {
        instrument.SetRunMode(eRunMode::running);
        for (int i = 0; i < 3; ++i) REQUIRE(WaitForSigPathUpdate(5s));
        HaltSigPath();
    };
    look();
    CHECK(results.slots[2].status == eMeasStatus::ok);
    CHECK(results.slots[2].value == Approx(5000).epsilon(1e-3));
    CHECK(results.slots[2].resolution == 0.1);
    CHECK(results.slots[2].all.count >= 3);
    CHECK(results.slots[0].value == Approx(2).epsilon(0.05));
    CHECK(results.slots[1].status == eMeasStatus::noSignal);
    CHECK(results.completed >= 3);

    instrument.board.Run("input ch1 sine freq=12500 vpp=1.5");
    // Without this the statistics would mix the 5 kHz results with those of the new 12.5 kHz
    // signal.
    Analyzer().ResetMeasHistory();
    look();
    CHECK(results.slots[2].value == Approx(12500).epsilon(5e-3));  // 7 times its noise
    CHECK(results.slots[0].value == Approx(1.5).epsilon(0.05));

    // Stopped, a record gives the same values again and counts once.
    instrument.SetRunMode(eRunMode::stopped);
    REQUIRE(RequestSigPathReprocess());
    // Taken after one pass over the stopped record, so both compared results come from the same
    // samples. It has to be a copy, because the next report overwrites the slot.
    const tMeasResult before = results.slots[2];
    REQUIRE(RequestSigPathReprocess());
    CHECK(results.slots[2].value == before.value);
    CHECK(results.slots[2].all.count == before.all.count);
    // A newly installed measurement counts the stopped record once: the first turn brings the
    // count to 1 and the second leaves it there.
    Analyzer().SetMeasurements({{.type = eMeasType::maximum, .source1 = eChanId::ch1, .slot = 3}});
    for (int i = 0; i < 2; ++i) {
        REQUIRE(RequestSigPathReprocess());
        CHECK(results.slots[3].all.count == 1);
    }

    // The edges of the record in acquisition memory.
    tWaveBuffer& whole = *GetSigWaveBuffer(eChanId::ch1, eWaveType::memoryWhole);
    BuildEdgeDb(whole, 0);
    // The record's length in seconds times 12500 periods times two edges each; 10 ms would give
    // 250. The 2 allows for edges cut off at the ends.
    CHECK(std::abs(whole.edges->Count() - whole.time.count * whole.time.interval * 12500 * 2) <= 2);
    // One of 256 codes over 4 V is 15.6 mV. A sine of amplitude 0.75 V crosses zero at 0.75 * 2 pi
    // * 12500 = 58,905 V/s, so a code lasts about 0.27 us.
    constexpr double oneCode = 4.0 / 256 / (0.75 * 2 * 3.1416 * 12500);  // seconds of noise on this slope
    CHECK(std::abs(whole.edges->GetEntry(whole.edges->FindNearest(0)).Time()) < oneCode);
    Analyzer().SetMeasurements({});
}

TEST_CASE("the zoom window is measured first, the main window where that says nothing") {
    const cRecord main({}, [](double time) { return 2 * Sine(time, 1000); });
    // The views are bits, as the calls show: 1 is the main window alone, 3 is main and zoom. A
    // status other than ok becomes -1, which no signal here has as its value.
    const auto measure = [](eMeasType type, std::uint32_t views, eMeasWindow window) {
        Analyzer().SetViews(views);
        Analyzer().SetMeasWindow(window);
        double value = 0;
        return Measure(type, value) == eMeasStatus::ok ? value : -1;
    };
    constexpr eMeasWindow automatic = eMeasWindow::automatic;
    {
        // Differs from the main record in both frequency and amplitude, so the value tells which
        // window was measured. It leaves the zoom buffer at the end of this block.
        const cRecord zoom({.type = eWaveType::screenZoom}, [](double time) { return Sine(time, 4000); });
        CHECK(measure(eMeasType::frequency, 3, automatic) == Approx(4000).epsilon(0.01));
        CHECK(measure(eMeasType::frequency, 1, automatic) == Approx(1000).epsilon(0.01));
        CHECK(measure(eMeasType::frequency, 3, eMeasWindow::main) == Approx(1000).epsilon(0.01));
        CHECK(measure(eMeasType::maximum, 3, eMeasWindow::zoom) == Approx(1).epsilon(0.01));
    }
    {
        // 100 samples from time 0 are a tenth of the 1 kHz period. That holds no frequency, so the
        // automatic choice falls back to the main window and the fixed zoom window fails. A
        // maximum does exist there: sin(36 degrees) is 0.59, against 2 in the main window.
        const cRecord zoom({.type = eWaveType::screenZoom, .count = 100, .refIndex = 0},
                           [](double time) { return Sine(time, 1000); });
        CHECK(measure(eMeasType::frequency, 3, automatic) == Approx(1000).epsilon(0.01));
        CHECK(measure(eMeasType::frequency, 3, eMeasWindow::zoom) == -1);
        CHECK(measure(eMeasType::maximum, 3, automatic) == Approx(0.59).epsilon(0.02));
    }
    CHECK(measure(eMeasType::snapshotAll, 1, automatic) == -1);
    // The zoom view is still on, but its record went with the block above, so the main window has
    // to answer.
    CHECK(measure(eMeasType::frequency, 3, automatic) == Approx(1000).epsilon(0.01));
    Analyzer().SetViews(1);
}

TEST_CASE("markers read a signal's value and the levels of many") {
    const cRecord first({}, [](double time) { return 2 * Sine(time, 1000); });
    // Inverted, so the higher voltage has the lower code; a level decided from bare codes would
    // come out the wrong way round.
    const cRecord second({.source = eChanId::ch2, .format = eSampleFormat::codes8, .inverted = true},
                         [](double time) { return time < 0 ? 0.5 : -0.5; });
    cKeptResults results;
    // 0.25 ms is a quarter of the 1 kHz period, where the sine is at its 2 V peak. The second
    // marker is on ch3, which has no record.
    tMarkerSetup setup{.kind = eMarkerKind::value, .sources = {eChanId::ch1, eChanId::ch3}, .times = {0.25e-3, 0}};
    Analyzer().SetMarkerSetup(setup);
    Analyzer().DoAnalysis();
    CHECK(results.markers[0].status == eMeasStatus::ok);
    CHECK(results.markers[0].value == Approx(2).epsilon(0.01));
    CHECK(results.markers[1].status == eMeasStatus::noSignal);

    // At -0.25 ms ch1 is at -2 V and ch2 at 0.5 V, so both are present and ch2 alone is high. The
    // second marker at 1 s lies far outside a record that ends at 5 ms.
    setup = {
        .kind = eMarkerKind::pattern, .pattern = {eChanId::ch1, eChanId::ch2, eChanId::ch3}, .times = {-0.25e-3, 1}};
    Analyzer().SetMarkerSetup(setup);
    Analyzer().DoAnalysis();
    CHECK(results.markers[0].present == cSourceSet{eChanId::ch1, eChanId::ch2});
    CHECK(results.markers[0].high == cSourceSet{eChanId::ch2});
    CHECK(results.markers[1].status == eMeasStatus::noSignal);
    Analyzer().SetMarkerSetup({});
}

TEST_CASE("statistics of all results and of the latest") {
    std::mt19937 random(1);
    // The squares are near 1e12 while the variance is near 9, so a deviation taken as the
    // difference of large sums would lose digits.
    std::normal_distribution<double> values(1e6, 3);
    const tMeasDefinition definition{.type = eMeasType::frequency, .source1 = eChanId::ch1};
    cMeasHistory history("test");
    tMeasResult result;
    result.definition = &definition;
    result.history = &history;
    result.windowLength = 10;
    std::vector<double> all;
    // Computes the reference directly from the stored values, first the mean and then the squares
    // around it, with the sample deviation's divisor n - 1.
    const auto check = [](const tMeasStatistics& statistics, std::span<const double> values) {
        double sum = 0, squares = 0;
        for (const double value : values) sum += value;
        const double mean = sum / static_cast<double>(values.size());
        for (const double value : values) squares += (value - mean) * (value - mean);
        CHECK(statistics.count == values.size());
        CHECK(statistics.mean == Approx(mean).epsilon(1e-12));
        CHECK(statistics.minimum == std::ranges::min(values));
        CHECK(statistics.maximum == std::ranges::max(values));
        CHECK(statistics.deviation ==
              Approx(std::sqrt(squares / static_cast<double>(values.size() - 1))).epsilon(1e-4));
    };
    for (int i = 0; i < 300; ++i) {
        result.value = std::round(values(random) * 1000) / 1000;
        result.resolution = 1e-3;
        result.status = i % 4 ? eMeasStatus::ok : eMeasStatus::less;  // which doesn't count
        if (result.status == eMeasStatus::ok) all.push_back(result.value);
        UpdateMeasStatistics(result);
        // With a single value the divisor n - 1 would be zero.
        if (all.size() < 2) continue;
        check(result.all, all);
        // The window holds the last ten counted values, not the last ten updates; until there are
        // ten, it equals the statistics of all.
        check(result.recent, std::span(all).last(std::min<std::size_t>(all.size(), 10)));
    }
}

TEST_CASE("digital buses have their values where their inputs change") {
    tInstrument instrument;
    instrument.board.Run("input d1 square freq=5000 vpp=3 offset=1.5");
    instrument.board.Run("input d3 square freq=2500 vpp=3 offset=1.5");
    HaltSigPath();
    SignalSources().needed.Set({eChanId::ch1, eChanId::d1, eChanId::d3});
    // The first bus takes d1 and d3, the second d1 alone. Members are packed from the lowest bit
    // up, so d1 becomes bit 0 and d3 bit 1.
    ChangeDisplaySettings([](tDisplaySettings& settings) { settings.busMembers = {0b1010, 0b0010}; });
    RunState().Set(eRunFlag::digitalBusLists);
    instrument.SetRunMode(eRunMode::running);
    for (int i = 0; i < 3; ++i) REQUIRE(WaitForSigPathUpdate(5s));
    HaltSigPath();

    // The inputs count down, a step each 100 us.
    const tBusValues both = GetBusValues(eChanId::b1), one = GetBusValues(eChanId::b2);
    REQUIRE(both.values.size() >= 10);
    // d1 changes at every step of the first bus, so the second bus has just as many values.
    REQUIRE(one.values.size() == both.values.size());
    CHECK(both.end == 640);
    for (std::size_t i = 1; i < both.values.size(); ++i) {
        // Adding 3 modulo 4 is one step down, wrapping from 0 to 3. With 640 columns for 1 ms, a
        // step of 100 us is 64 columns, give or take one for rounding.
        CHECK(both.values[i].bits == (both.values[i - 1].bits + 3) % 4);
        CHECK(std::abs(both.values[i].column - static_cast<int>(64 * i)) <= 1);
        CHECK(one.values[i] == tBusValue{both.values[i].column, static_cast<std::uint16_t>(both.values[i].bits & 1)});
    }
    RunState().Clear(eRunFlag::digitalBusLists);
    ChangeDisplaySettings([](tDisplaySettings& settings) { settings.busMembers = {}; });
}
