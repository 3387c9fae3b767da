/*
 * Divides the height of the screen among the analog and digital traces, then finds for an analog
 * channel the scale and offset that put it in its share. LayoutAnalogTraces settles the size of
 * the digital traces first, because their height decides what is left for the analog ones. The
 * shares it returns go, one for each channel, to RelocateScopeChan or RelocateGrounded. Nothing is
 * kept between calls: results rest on the arguments, the table autoscaleScales and the limits of
 * the channel.
 */
#include "applications/autoscale/trace_layout.h"

#include <algorithm>
#include <cmath>

#include "hardware/setup/vertical_scale.h"

namespace orvista {
namespace {

// Codes grow upwards: the top, 228, is half a screen above the centre, and the bottom is 28.
constexpr int screenHeight = 200, screenTop = 228, screenCentre = tVerticalScale::kCentreCode;
constexpr int leastHeight = 18;  // a signal isn't made smaller for want of room
constexpr double perDivision = tVerticalScale::kCodesPerDivision;

// One analog and six digital traces use the row {4, 8}: six is more than 4 but not more than 8, so
// they are medium.
eTraceSize DigitalSizeFor(int analogCount, int digitalCount) {
    // Up to so many digital traces are large, and up to so many medium.
    constexpr struct { int large, medium; } most[] = {{8, 16}, {4, 8}, {0, 8}, {0, 4}, {0, 4}};
    if (digitalCount == 0) return eTraceSize::medium;
    // The row is the number of analog traces, which must be 0 to 4.
    const auto& row = most[analogCount];
    return digitalCount <= row.large    ? eTraceSize::large
           : digitalCount <= row.medium ? eTraceSize::medium
                                        : eTraceSize::small;
}

int HeightOf(int traces, eTraceSize size) {
    const int onScreen = size == eTraceSize::large ? 8 : size == eTraceSize::medium ? 16 : 32;
    // Rounds up so that the digital traces don't reach into the analog part: three small ones need
    // 18.75 codes and get 19.
    return (traces * screenHeight + onScreen - 1) / onScreen;
}

int GapBeside(int share) {
    return share >= 193 ? 6 : share >= 66 ? 3 : share >= 34 ? 2 : 1;
}

// Codes that the trace takes at the largest scale.
int LeastHeight(const cChannelSearch& found) {
    // Without a signal there is no swing to make room for; such a channel takes an equal part of
    // what is left.
    if (found.Found() != eFound::signal) return 0;
    const double largest = autoscaleScales[LargestScale(found.Channel())];
    return static_cast<int>(std::ceil((found.Top() - found.Bottom()) / largest * perDivision));
}

std::vector<int> ShareHeight(int height, const std::vector<const cChannelSearch*>& analog) {
    const int count = static_cast<int>(analog.size());
    std::vector<int> heights(count, 0);
    int sharing = count, left = height;
    // Whoever needs more than an equal part gets its least height, and the others share the rest.
    // With 190 codes and needs of 120 and 40, the first exceeds 95 and gets 120; the second then
    // gets the remaining 70.
    for (int i = 0; i < count && sharing > 0;) {
        const int least = LeastHeight(*analog[i]);
        // A height above 0 marks a trace that is already settled. Each restart settles one more,
        // so the loop ends.
        if (heights[i] > 0 || least <= left / sharing) {
            ++i;
            continue;
        }
        heights[i] = least;
        left -= least;
        --sharing;
        i = 0;  // the others have less now
    }
    if (left < sharing * leastHeight || left < 0) return std::vector<int>(count, height / count);  // no room for all
    for (int& each : heights)
        if (each == 0) each = left / sharing;
    return heights;
}

std::vector<tTraceShare> ComputeTraceCenters(const std::vector<int>& heights, int gap) {
    std::vector<tTraceShare> shares;
    int top = screenTop;
    for (const int height : heights) {
        // One gap goes above each trace, and the caller has kept one more for below the last. Two
        // traces of 95 with gaps of 3 are centred at 178 and 80.
        top -= gap;
        shares.push_back({height, top - height / 2});
        top -= height;
    }
    return shares;
}

// Every second division, around the screen's centre.
std::vector<tTraceShare> ShareByGround(int count) {
    constexpr int heights[] = {200, 100, 65, 50};
    const int height = heights[count - 1] - GapBeside(heights[count - 1]);
    if (count == 1) return {{height, screenCentre}};
    if (count == 2) return {{height, screenCentre + 50}, {height, screenCentre - 50}};
    if (count == 3) return {{height, screenCentre + 50}, {height, screenCentre}, {height, screenCentre - 50}};
    return {{height, screenCentre + 75},
            {height, screenCentre + 25},
            {height, screenCentre - 25},
            {height, screenCentre - 75}};
}

double DivisionsUp(int centre) {
    return (centre - screenCentre) / perDivision;
}

int ScaleOfLevel(double volts, int height) {
    // Half the share must hold the level, whatever its sign: 3 V in a height of 100 has two
    // divisions and needs 1.5 V a division.
    const double needed = std::abs(volts) / (height / 2 / perDivision);
    int scale = 4;  // 0.2 V a division: nobody looks for less in a level
    while (autoscaleScales[scale] < needed && scale + 1 < static_cast<int>(std::size(autoscaleScales))) ++scale;
    return scale;
}

int ScaleOfSignal(double volts, int height) {
    const int last = static_cast<int>(std::size(autoscaleScales)) - 1;
    const auto codes = [volts](int scale) { return volts / autoscaleScales[scale] * perDivision; };
    // Goes to coarser scales until the signal fits, but stops where the next would make it lower
    // than 18 codes. In 94 codes, 0.5 V is too high at 0.1 V a division (125) and fits at 0.2 V
    // (62.5).
    int scale = 0;
    while (scale < last && codes(scale) > height && codes(scale + 1) >= leastHeight) ++scale;
    return scale;
}

}  // namespace

tTraceLayout LayoutAnalogTraces(const std::vector<const cChannelSearch*>& analog, int digitalCount, bool grounded) {
    const int count = static_cast<int>(analog.size());
    tTraceLayout layout;
    layout.digitalSize = DigitalSizeFor(count, digitalCount);
    if (count == 0) return layout;
    // Placing by ground takes the whole screen, so it is used only without digital traces.
    if (grounded && digitalCount == 0) {
        layout.analog = ShareByGround(count);
        return layout;
    }
    const int available = screenHeight - HeightOf(digitalCount, layout.digitalSize);
    // Two analog traces above eight medium digital ones have 100 codes: the gap is 2, three gaps
    // take 6, and 47 remain for each.
    const int gap = GapBeside(available / count);
    layout.analog = ComputeTraceCenters(ShareHeight(available - (count + 1) * gap, analog), gap);
    return layout;
}

tTracePlace RelocateScopeChan(const cChannelSearch& found, tTraceShare share) {
    const int largest = LargestScale(found.Channel());
    const int wanted = found.Found() == eFound::signal ? ScaleOfSignal(found.Top() - found.Bottom(), share.height)
                                                       : ScaleOfLevel(found.Middle(), share.height);
    // Finer scales can't be moved as far.
    const auto offsetAt = [&](int scale) {
        // The offset is the voltage at the screen's centre. A middle of 1 V that belongs two
        // divisions up at 0.5 V a division needs an offset of 0 V.
        return found.Middle() - autoscaleScales[scale] * DivisionsUp(share.centre);
    };
    // The wanted scale comes from the whole table, but the channel may end earlier.
    int scale = std::min(wanted, largest);
    while (scale < largest && !ReachesOffset(found.Channel(), scale, offsetAt(scale))) ++scale;
    return {autoscaleScales[scale], NearestOffset(found.Channel(), scale, offsetAt(scale))};
}

tTracePlace RelocateGrounded(const cChannelSearch& found, tTraceShare share) {
    const int largest = LargestScale(found.Channel());
    // The side farther from 0 V decides: a signal from -3 V to 1 V needs room for 3 V in each
    // half.
    const double farthest = std::max(found.Top(), -found.Bottom());
    int scale = 0;
    while (scale < largest && farthest > share.height / 2 / perDivision * autoscaleScales[scale]) ++scale;
    return {autoscaleScales[scale], -autoscaleScales[scale] * DivisionsUp(share.centre)};
}

}  // namespace orvista
