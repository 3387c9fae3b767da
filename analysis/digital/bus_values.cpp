/*
 * Lists the values of both digital buses with the screen columns where they begin. BuildBusValues
 * runs as an analysis step, reads the record of the zoomed or main window once for each bus, and
 * hands both lists to Keep together. Read brings each changed word to one bit a channel, and
 * PackMembers picks the bus's members from it. GetBusValues gives out a copy, so a reader doesn't
 * hold the lock while using it.
 */
#include "analysis/digital/bus_values.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <mutex>

#include "analysis/core/analysis_pass.h"
#include "hardware/records/signal_path.h"
#include "hardware/records/waveform_buffers.h"
#include "hardware/setup/acquisition_setup.h"
#include "hardware/setup/display_settings.h"
#include "hardware/setup/horizontal_axis.h"

namespace orvista {
namespace {

// Guards gValues, which Keep replaces as a whole and GetBusValues copies.
std::mutex gLock;
std::array<tBusValues, 2> gValues;

int ColumnAt(double time) {
    const cDvrXAxis& axis = TimeDriver().Window(AcqSetup().IsZoomOn() ? eWindow::zoom : eWindow::main);
    const double left = axis.LeftEdge(), span = axis.RightEdge() - left;
    // The small addition keeps a time that lies exactly on a column, but comes out as 4.9999999,
    // from falling into column 4. The clamp lets kPixels itself through, one past the last column,
    // as an end needs it.
    const double column = span > 0 ? std::floor((time - left) / span * cDvrXAxis::kPixels + 1e-6) : 0;
    return static_cast<int>(std::clamp<double>(column, 0, cDvrXAxis::kPixels));
}

// Of several values in one column the last one stays.
template <class Word, class Levels>
tBusValues Read(const tWaveBuffer& record, std::uint16_t members, Levels levelsOf) {
    tBusValues result;
    const auto words = record.Samples<Word>();
    Word before = 0;
    for (std::size_t i = 0; i < words.size(); ++i) {
        // Long stretches of equal words are passed over here, before the costlier unpacking and
        // the search for the column.
        if (i > 0 && words[i] == before) continue;
        before = words[i];
        const std::uint16_t bits = PackMembers(levelsOf(before), members);
        auto& values = result.values;
        // The word may have changed in channels that don't belong to this bus.
        if (!values.empty() && values.back().bits == bits) continue;
        const int column = ColumnAt(record.time.TimeAt(static_cast<double>(i)));
        if (!values.empty() && values.back().column == column) values.pop_back();
        values.push_back({column, bits});
    }
    result.end = ColumnAt(record.time.End());
    return result;
}

void Keep(std::array<tBusValues, 2> values) {
    const std::lock_guard lock(gLock);
    gValues = std::move(values);
}

void BuildBusValues() {
    const tWaveBuffer* record =
        GetSigWaveBuffer(eChanId::b1, AcqSetup().IsZoomOn() ? eWaveType::screenZoom : eWaveType::screenMain);
    std::array<tBusValues, 2> result;
    const auto members = GetDisplaySettings().busMembers;
    // Without a record the body doesn't run, and Keep empties both lists.
    for (std::size_t bus = 0; record && record->HasSamples() && bus < result.size(); ++bus) {
        // A halt leaves before Keep, so the former lists stay complete instead of being half
        // replaced.
        if (IsSigPathHaltRequested()) return;
        result[bus] = record->format == eSampleFormat::podWords
                          ? Read<std::uint32_t>(*record, members[bus], LevelsOf)
                          : Read<std::uint16_t>(*record, members[bus], [](std::uint16_t levels) { return levels; });
    }
    Keep(std::move(result));
}

const cAnalysisStep step({.place = eAnalysisPlace::digitalBuses,
                          .run = BuildBusValues,
                          .flag = eRunFlag::digitalBusLists,
                          .inQuickPass = true,
                          .clear = [] { Keep({}); }});

}  // namespace

// 0x13 has the pairs 11, 00 and 01 from channel 0 up; the levels are 1, 0 and 1, so the result is
// 5.
std::uint16_t LevelsOf(std::uint32_t word) {
    // Brings the even bits together: pairs, fours, eights.
    word &= 0x55555555;
    word = (word | word >> 1) & 0x33333333;
    word = (word | word >> 2) & 0x0F0F0F0F;
    word = (word | word >> 4) & 0x00FF00FF;
    return static_cast<std::uint16_t>(word | word >> 8);
}
// Moves the upper bit of each pair to where LevelsOf looks: 0x13 gives 1, a change in channel 0
// alone.
std::uint16_t ChangesOf(std::uint32_t word) {
    return LevelsOf(word >> 1);
}

std::uint16_t PackMembers(std::uint16_t levels, std::uint16_t members) {
    std::uint16_t packed = 0;
    // The place moves on with members alone, so gaps close: levels 1010 with members 1110 give
    // 101.
    for (int bit = 0, place = 0; bit < 16; ++bit)
        if (members >> bit & 1) packed |= static_cast<std::uint16_t>((levels >> bit & 1) << place++);
    return packed;
}

tBusValues GetBusValues(eChanId bus) {
    const std::lock_guard lock(gLock);
    return gValues[static_cast<std::size_t>(IndexInKind(bus))];
}

}  // namespace orvista
