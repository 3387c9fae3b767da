#include "analysis/math/bus_charts.h"

#include <algorithm>
#include <cmath>

#include "analysis/digital/bus_values.h"
#include "analysis/math/result_scale.h"
#include "analysis/math/source_values.h"
#include "hardware/setup/display_settings.h"

namespace orvista {
namespace {

double ValueOf(const tMathSetup& setup, std::uint16_t levels, std::uint16_t members) {
    return setup.busOrigin + PackMembers(levels, members) * setup.busIncrement;
}

// Numbers that differ by a few counts only don't fill the screen, and those far from 0 keep their places when they
// change a bit.
void ChooseScale(tMathJob& job) {
    if (!job.setup.chooseScale) return;
    tExtremes span = FindExtremes(job.values);
    if (span.IsEmpty()) span = {};
    const double middle = (span.low + span.high) / 2, least = 10 * job.setup.busIncrement;
    if (span.high - span.low < least) span = {middle - least / 2, middle + least / 2};
    job.scale = FitScale(span, job.setup);
    if (std::abs(middle) > 4 * job.scale->range) job.scale->range = RoundRangeUp(middle / 4, job.setup);
}

}  // namespace

// While a channel changes, the bus still says what it said before.
eMathErrorMsg ChartBusTiming(tMathJob& job) {
    if (job.source1.format != eSampleFormat::podWords) return eMathErrorMsg::noInput;
    const std::uint16_t members = GetDisplaySettings().busMembers[IndexInKind(job.setup.source1)];
    const std::span<const std::uint32_t> words = job.source1.Words();
    double value = kNoResult;
    for (std::size_t i = 0; i < words.size(); ++i) {
        const bool isNew = i == 0 || words[i] != words[i - 1];
        if (isNew && !(ChangesOf(words[i]) & members)) value = ValueOf(job.setup, LevelsOf(words[i]), members);
        job.values[i] = value;
    }
    ChooseScale(job);
    return eMathErrorMsg::none;
}

eMathErrorMsg ChartBusStates(tMathJob& job) {
    if (job.source1.format != eSampleFormat::podWords || job.source2->format != eSampleFormat::bits)
        return eMathErrorMsg::noInput;
    const std::uint16_t members = GetDisplaySettings().busMembers[IndexInKind(job.setup.source1)];
    const std::span<const std::uint32_t> words = job.source1.Words();
    const std::span<const std::uint16_t> clocks = job.source2->Samples<std::uint16_t>();
    const int shift = 2 * (IndexInKind(job.setup.busClock) % 8);
    const std::size_t count = std::min(words.size(), clocks.size());
    const eSlope slope = job.setup.busSlope;

    // A clock that changes may do so over several samples; where it ends tells which edge it was. The numbers are those
    // from before it, as a register would take them.
    bool wasHigh = slope == eSlope::positive;
    std::uint16_t levels = 0;  // the last ones that were certain
    double value = kNoResult;
    std::size_t firstEdge = count;
    std::fill(job.values.begin(), job.values.end(), kNoResult);
    for (std::size_t i = 0; i < count; ++i) {
        const std::uint16_t changes = ChangesOf(words[i]);
        levels = static_cast<std::uint16_t>((levels & changes) | (LevelsOf(words[i]) & ~changes));
        const auto isChanging = [&](std::size_t at) { return (clocks[at] >> shift & 2) != 0; };
        std::size_t end = i;
        while (end < count && isChanging(end)) ++end;
        if (end == count) break;  // nobody knows where it went
        const bool isHigh = (clocks[end] >> shift & 1) != 0;
        const bool counts = slope == eSlope::either || slope == (isHigh ? eSlope::positive : eSlope::negative);
        if (end > i && isHigh != wasHigh && counts) {
            value = ValueOf(job.setup, levels, members);
            firstEdge = std::min(firstEdge, i);
        }
        wasHigh = isHigh;
        for (; i < end; ++i) job.values[i] = value;
        job.values[i] = value;
    }
    if (firstEdge == count) return eMathErrorMsg::noEdges;
    job.first = static_cast<int>(firstEdge);
    ChooseScale(job);
    return eMathErrorMsg::none;
}

}  // namespace orvista
