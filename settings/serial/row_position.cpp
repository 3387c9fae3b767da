// The rows of a decoded bus stand at the bottom of the grid. When traces lie there, a bus that is switched on looks for
// a place that is free; the position knob moves it from there.
#include <algorithm>
#include <array>
#include <cmath>
#include <mutex>
#include <numeric>
#include <optional>
#include <utility>

#include "analysis/core/analysis_pass.h"
#include "analysis/core/waveform_readout.h"
#include "controls/engine.h"
#include "hardware/records/analyzer.h"
#include "hardware/records/signal_path.h"
#include "runtime/hooks/hooks.h"
#include "runtime/platform_profile.h"
#include "settings/channel/channel_controls.h"
#include "settings/digital/digital_controls.h"
#include "settings/math/math_controls.h"
#include "settings/serial/protocols.h"
#include "settings/serial/serial_controls.h"
#include "settings/wfmmem/wfmmem_controls.h"

namespace orvista::ctrl {

namespace {

constexpr int division = 50, gridHeight = 8 * division;  // in rows of the screen
constexpr int margin = 4;                                // between a bus and the traces

// What the signal path needs to know, which finds the place with the next record.
struct tTrace {
    eChanId source;
    double perDivision, middle;
};
struct tBusToPlace {
    int bus, place;     // where it is now, from the lowest one that it can have
    int below, height;  // what other buses take there, and its own rows
    bool looks;         // else it stays
};
struct tSearch {
    unsigned setup = 0;
    std::vector<tTrace> traces;
    std::vector<tBusToPlace> buses;
};
std::mutex searchLock;
std::optional<tSearch> wantedSearch;
unsigned setups = 0;  // so many were recalled: a place that was looked for before isn't theirs. With the action lock

// Which part of the traces lies in each row of the screen, from the bottom of the grid up. None: there is no record.
using tCovered = std::array<double, gridHeight>;

std::optional<tCovered> CoveredBy(const std::vector<tTrace>& traces) {
    constexpr int points = 1000;
    tCovered covered{};
    for (const auto& [source, perDivision, middle] : traces) {
        tDataReadout readout{.source = source, .points = points};
        if (!PrepareDataReadout(readout)) return {};
        if (readout.format != eReadoutFormat::codes8) continue;
        const std::vector<std::byte> codes = ReadReadoutData(readout, 0, readout.points);
        for (const std::byte code : codes) {
            const double height = (readout.Value(std::to_integer<int>(code)) - middle) / perDivision * division;
            const double row = std::clamp(gridHeight / 2 + height, 0.0, gridHeight - 1.0);
            covered[std::size_t(row)] += 1.0 / double(codes.size());
        }
    }
    return covered;
}

// The lowest one at which it covers no more of the traces than it must; the one that it has when that is as good.
int FreePlace(const tBusToPlace& bus, const tCovered& traces) {
    constexpr int step = division / 10;
    constexpr double crossings = 0.03;  // edges that only pass through
    const int last = gridHeight - bus.below - bus.height - margin;
    const auto covered = [&](int place) {
        const auto first = traces.begin() + bus.below + place;
        return std::accumulate(place > 0 ? first - margin : first, first + bus.height + margin, 0.0);
    };
    double least = covered(0);
    for (int place = step; place <= last; place += step) least = std::min(least, covered(place));
    if (bus.place <= last && covered(bus.place) <= least + crossings) return bus.place;
    int place = 0;
    while (covered(place) > least + crossings) place += step;
    return place;
}

void FindPlaces() {
    const std::scoped_lock lock(searchLock);
    if (!wantedSearch) return;
    std::optional<tCovered> covered = CoveredBy(wantedSearch->traces);
    if (!covered) return;
    std::ranges::stable_sort(wantedSearch->buses, {}, &tBusToPlace::looks);
    for (tBusToPlace& bus : wantedSearch->buses) {
        if (bus.looks) {
            bus.place = FreePlace(bus, *covered);
            hooks::postCall(
                [position = double(bus.place) / division, number = bus.bus, setup = wantedSearch->setup] {
                    if (setup == setups) serialRowPosition.Set(position, number);
                },
                {.resolve = true});
        }
        const int first = std::min(bus.below + bus.place, gridHeight - bus.height);
        std::fill_n(covered->begin() + first + margin, bus.height - 2 * margin, 1.0);  // buses may touch each other
    }
    wantedSearch.reset();
}

const cAnalysisStep placing({.place = eAnalysisPlace::serialDecode, .run = FindPlaces, .inQuickPass = true});

std::vector<tTrace> TracesOnScreen() {
    std::vector<tTrace> traces;
    for (const eChanId source : SignalSources().displayed.Get()) {
        const int index = IndexInKind(source);
        if (kAnalogSources.IsMember(source)) traces.push_back({source, chanScale[index], chanOffset[index]});
        if (source == eChanId::f1) traces.push_back({source, funcScale[index], funcOffset[index]});
        if (kReferences.IsMember(source)) traces.push_back({source, wfmMemYScale[index], wfmMemYOffset[index]});
    }
    return traces;
}

// Digital channels leave room at the bottom.
void EffSerialRowPlace(cCtrl&) {
    constexpr int rowHeight = 21;
    static std::array<int, serialBusSlots> topsBefore{};  // how high its rows reach on those of others
    tSearch search;
    search.setup = setups;
    int below = 0;
    for (int bus = PlatformProfile().serialBuses - 1; bus >= 0; --bus) {
        const int height = rowHeight * DecodeRowCount(bus), top = height > 0 ? below + height : 0;
        const bool rises = top > std::exchange(topsBefore[bus], top);
        if (height > 0)
            search.buses.push_back(
                {bus, int(std::lround(serialRowPosition.Get(bus) * division)), below, height, rises});
        below += height;
    }
    if (CtrlSys().recalling || digitalState || std::ranges::none_of(search.buses, &tBusToPlace::looks)) return;
    search.traces = TracesOnScreen();
    HaltSigPath();
    Analyzer().RequestAnalysis();
    const std::scoped_lock lock(searchLock);
    wantedSearch = std::move(search);
}

}  // namespace

// clang-format off
cF64Ctrl serialRowPosition({
    .group = Group::serial, .index = 133, .name = "serialRowPosition", .label = "Serial Position",
    .limits = {0, 7, 0.1, 0.1}, .digits = 2, .format = eBaseUnits::division,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots, .attributes = noLimitMessage,
});
cMntCtrl serialRowPlace({
    .group = Group::serial, .index = 134, .name = "serialRowPlace", .label = "Serial Row Place",
    .dependsOn = {&serialDecodeMasterState, &serialDecodeState, &serialDecodeMode},
    .recall = [](cCtrl&) { ++setups; }, .onChange = EffSerialRowPlace,
});
// clang-format on

}  // namespace orvista::ctrl
