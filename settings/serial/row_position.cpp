// The rows of a decoded bus stand at the bottom of the grid. When traces lie there, a bus that is switched on looks for
// a place that is free; the position knob moves it from there.
#include <algorithm>
#include <array>
#include <atomic>
#include <cmath>
#include <numeric>
#include <optional>
#include <utility>

#include "analysis/core/analysis_pass.h"
#include "analysis/core/waveform_readout.h"
#include "controls/engine.h"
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

constexpr int division = 50, gridHeight = 8 * division, step = division / 10;  // in rows of the screen

// Which part of the traces lies in each row of the screen, from the bottom of the grid up.
using tTraces = std::array<double, gridHeight>;

// False when it has no record.
bool AddTrace(eChanId source, double perDivision, double middle, tTraces& traces) {
    constexpr int points = 1000;
    tDataReadout readout{.source = source, .points = points};
    if (!PrepareDataReadout(readout) || readout.format != eReadoutFormat::codes8) return false;
    const std::vector<std::byte> codes = ReadReadoutData(readout, 0, readout.points);
    for (const std::byte code : codes) {
        const double height = (readout.Value(std::to_integer<int>(code)) - middle) / perDivision * division;
        const double row = std::clamp(gridHeight / 2 + height, 0.0, gridHeight - 1.0);
        traces[std::size_t(row)] += 1.0 / double(codes.size());
    }
    return true;
}

std::optional<tTraces> TracesOnScreen() {
    tTraces traces{};
    for (const eChanId source : SignalSources().displayed.Get()) {
        const int index = IndexInKind(source);
        if (kAnalogSources.IsMember(source) && !AddTrace(source, chanScale[index], chanOffset[index], traces))
            return {};
        if (source == eChanId::f1) AddTrace(source, funcScale[index], funcOffset[index], traces);
        if (kReferences.IsMember(source)) AddTrace(source, wfmMemYScale[index], wfmMemYOffset[index], traces);
    }
    return traces;
}

// The lowest place at which it covers no more of the traces than it must; where it is when that is as good.
double FreePosition(int bus, const tTraces& traces) {
    constexpr int rowHeight = 21, margin = 4;
    constexpr double crossings = 0.03;  // edges that only pass through
    int below = 0;                      // the other buses' rows
    for (int other = bus + 1; other < PlatformProfile().serialBuses; ++other)
        below += rowHeight * DecodeRowCount(other);
    const int height = rowHeight * DecodeRowCount(bus) + margin;
    const auto covered = [&](int place) {
        const auto first = traces.begin() + below + place;
        return std::accumulate(place > 0 ? first - margin : first, first + height, 0.0);
    };
    const int last = gridHeight - below - height;
    double least = covered(0);
    for (int place = step; place <= last; place += step) least = std::min(least, covered(place));
    const int now = int(std::lround(serialRowPosition.Get(bus) * division));
    if (now <= last && covered(now) <= least + crossings) return serialRowPosition.Get(bus);
    int place = 0;
    while (covered(place) > least + crossings) place += step;
    return double(place) / division;
}

std::array<std::atomic<bool>, serialBusSlots> looksForPlace{};

// On the signal path, with the record that the screen shows.
void FindPlaces() {
    if (std::ranges::none_of(looksForPlace, [](const auto& looks) { return looks.load(); })) return;
    const std::optional<tTraces> traces = TracesOnScreen();
    if (!traces) return;
    for (int bus = 0; bus < PlatformProfile().serialBuses; ++bus) {
        if (!looksForPlace[bus].exchange(false) || DecodeRowCount(bus) == 0) continue;
        const double place = digitalState ? 0 : FreePosition(bus, *traces);  // digital channels leave room below them
        hooks::postCall([=] { serialRowPosition.Set(place, bus); }, {.resolve = true});
    }
}

const cAnalysisStep placing({.place = eAnalysisPlace::serialDecode, .run = FindPlaces, .inQuickPass = true});

void EffSerialRowPlace(cCtrl&) {
    static std::array<int, serialBusSlots> rowsBefore{};
    for (int bus = 0; bus < PlatformProfile().serialBuses; ++bus) {
        const int rows = DecodeRowCount(bus), before = std::exchange(rowsBefore[bus], rows);
        if (rows <= before || CtrlSys().recalling) continue;
        looksForPlace[bus] = true;
        HaltSigPathForAnalysis();
    }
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
    .onChange = EffSerialRowPlace,
});
// clang-format on

}  // namespace orvista::ctrl
