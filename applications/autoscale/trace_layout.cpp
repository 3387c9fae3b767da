#include "applications/autoscale/trace_layout.h"

#include <algorithm>
#include <cmath>

#include "hardware/acquisition/vertical_scale.h"

namespace orvista {
namespace {

constexpr int screenHeight = 200, screenTop = 228, screenCentre = tVerticalScale::kCentreCode;
constexpr int leastHeight = 18;  // a signal isn't made smaller for want of room
constexpr double perDivision = tVerticalScale::kCodesPerDivision;

eTraceSize DigitalSizeFor(int analogCount, int digitalCount) {
    // Up to so many digital traces are large, and up to so many medium.
    constexpr struct { int large, medium; } most[] = {{8, 16}, {4, 8}, {0, 8}, {0, 4}, {0, 4}};
    if (digitalCount == 0) return eTraceSize::medium;
    const auto& row = most[analogCount];
    return digitalCount <= row.large    ? eTraceSize::large
           : digitalCount <= row.medium ? eTraceSize::medium
                                        : eTraceSize::small;
}

int HeightOf(int traces, eTraceSize size) {
    const int onScreen = size == eTraceSize::large ? 8 : size == eTraceSize::medium ? 16 : 32;
    return (traces * screenHeight + onScreen - 1) / onScreen;
}

int GapBeside(int share) {
    return share >= 193 ? 6 : share >= 66 ? 3 : share >= 34 ? 2 : 1;
}

std::vector<int> computeTraceCenters(int count, int height, int gap) {
    std::vector<int> centres;
    for (int i = 0; i < count; ++i) centres.push_back(screenTop - height / 2 - gap * (i + 1) - height * i);
    return centres;
}

// Every second division, around the screen's centre.
std::vector<int> GroundCentres(int count) {
    if (count == 1) return {screenCentre};
    if (count == 2) return {screenCentre + 50, screenCentre - 50};
    if (count == 3) return {screenCentre + 50, screenCentre, screenCentre - 50};
    return {screenCentre + 75, screenCentre + 25, screenCentre - 25, screenCentre - 75};
}

double DivisionsUp(int centre) {
    return (centre - screenCentre) / perDivision;
}

int ScaleOfLevel(double volts, int height) {
    const double needed = std::abs(volts) / (height / 2 / perDivision);
    int scale = 4;  // 0.2 V a division: nobody looks for less in a level
    while (autoscaleScales[scale] < needed && scale + 1 < static_cast<int>(std::size(autoscaleScales))) ++scale;
    return scale;
}

int ScaleOfSignal(double volts, int height) {
    const int last = static_cast<int>(std::size(autoscaleScales)) - 1;
    const auto codes = [volts](int scale) { return volts / autoscaleScales[scale] * perDivision; };
    int scale = 0;
    while (scale < last && codes(scale) > height && codes(scale + 1) >= leastHeight) ++scale;
    return scale;
}

}  // namespace

tTraceLayout layoutAnalogTraces(int analogCount, int digitalCount, bool grounded) {
    tTraceLayout layout;
    layout.digitalSize = DigitalSizeFor(analogCount, digitalCount);
    if (analogCount == 0) return layout;
    if (grounded && digitalCount == 0) {
        constexpr int shares[] = {200, 100, 65, 50};
        const int share = shares[analogCount - 1];
        layout.traceHeight = share - GapBeside(share);
        layout.centres = GroundCentres(analogCount);
        return layout;
    }
    const int available = screenHeight - HeightOf(digitalCount, layout.digitalSize);
    const int gap = GapBeside(available / analogCount);
    layout.traceHeight = (available - (analogCount + 1) * gap) / analogCount;
    layout.centres = computeTraceCenters(analogCount, layout.traceHeight, gap);
    return layout;
}

tTracePlace relocateScopeChan(const cChannelSearch& found, int height, int centre) {
    const int largest = LargestScale(found.Channel());
    const int wanted = found.Found() == eFound::signal ? ScaleOfSignal(found.Top() - found.Bottom(), height)
                                                       : ScaleOfLevel(found.Middle(), height);
    // Finer scales can't be moved as far.
    const auto offsetAt = [&](int scale) { return found.Middle() - autoscaleScales[scale] * DivisionsUp(centre); };
    int scale = std::min(wanted, largest);
    while (scale < largest && !ReachesOffset(found.Channel(), scale, offsetAt(scale))) ++scale;
    return {autoscaleScales[scale], offsetAt(scale)};
}

tTracePlace relocateGrounded(const cChannelSearch& found, int height, int centre) {
    const int largest = LargestScale(found.Channel());
    const double farthest = std::max(found.Top(), -found.Bottom());
    int scale = 0;
    while (scale < largest && farthest > height / 2 / perDivision * autoscaleScales[scale]) ++scale;
    return {autoscaleScales[scale], -autoscaleScales[scale] * DivisionsUp(centre)};
}

}  // namespace orvista
