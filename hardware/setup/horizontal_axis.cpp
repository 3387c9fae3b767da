/*
 * Turns the time settings of a window from doubles into whole ticks, lays its edges on the pixel
 * grid, and finds the axis that belongs to a source. The setters store a value and mark a change
 * record; the edges and widths in ticks stay as they were until Apply computes them anew. The time
 * driver ties its axes to their change records in its constructor and keeps the skews of the
 * analog channels beside them.
 */
#include "hardware/setup/horizontal_axis.h"

#include <algorithm>
#include <cinttypes>
#include <cstdio>

namespace orvista {
namespace {

constexpr std::array<tTicks, kTimebaseSteps> kSteps = [] {
    std::array<tTicks, kTimebaseSteps> steps{};
    tTicks step = ToTicks(50);
    for (int i = 0; i < kTimebaseSteps; ++i) {
        steps[i] = step;
        // Three steps make a decade: 50 to 20 divides by 5 and doubles, 20 to 10 and 10 to 5
        // halve. Each division comes out even, down to 1600 ticks at 500 ps.
        step = i % 3 == 0 ? step / 5 * 2 : step / 2;
    }
    return steps;
}();
static_assert(kSteps.back() == ToTicks(500e-12));

tTicks RoundToMultiple(tTicks value, tTicks unit) {
    // The unit is 0 when Apply gets a full scale below 640 ticks; dividing by it must not happen.
    if (unit <= 0) return value;
    const tTicks half = value < 0 ? -unit / 2 : unit / 2;
    return (value + half) / unit * unit;
}

}  // namespace

tTicks TimebaseStep(int index) {
    return kSteps[std::clamp(index, 0, kTimebaseSteps - 1)];
}

// The table falls, so 70 us stops at 100 us, index 17, since 50 us would be too short. More than
// 50 s gives 0.
int TimebaseIndexOf(tTicks timePerDiv) {
    int index = 0;
    while (index + 1 < kTimebaseSteps && kSteps[index + 1] >= timePerDiv) ++index;
    return index;
}

void cDvrXAxis::Set(double& setting, double value, eChange kind) {
    if (setting == value) return;
    if (mChange) mChange->Mark(kind);
    setting = value;
}

void cDvrXAxis::Apply() {
    mScrTimePerDiv = ToUnits(mTimePerDiv);
    mScrFullScale = ToUnits(mFullScale);
    mScrTimePerPix = mScrFullScale / kPixels;
    // Needs the pixel width first. At 1 ms full scale a pixel is 5,000,000 ticks, and a delay of 1
    // us, 3,200,000 ticks, becomes one whole pixel.
    mScrTimeDelayPix = RoundToMultiple(ToUnits(mDelay), mScrTimePerPix);
    mTimebaseIndex = TimebaseIndexOf(mScrTimePerDiv);
    PlaceEdges();
}

void cDvrXAxis::PlaceEdges() {
    const auto left = static_cast<tTicks>(kPixels * mReference + 0.5);  // pixels before the reference point
    // Multiplied before dividing, so that a full scale which 640 doesn't divide loses less.
    mScrLeft = mScrTimeDelayPix - mScrFullScale * left / kPixels;
    mScrRight = mScrLeft + mScrFullScale;
}

std::string cDvrXAxis::Dump() const {
    std::string text;
    char line[80];
    const auto add = [&](const char* name, tTicks value) {
        std::snprintf(line, sizeof line, "%18s: 0x%016" PRIx64 ", %lg\n", name, static_cast<std::uint64_t>(value),
                      FromUnits(value));
        text += line;
    };
    add("scrLeft", mScrLeft);
    add("scrRight", mScrRight);
    add("scrFullScale", mScrFullScale);
    add("scrTimePerPix", mScrTimePerPix);
    add("scrTimeDelayPix", mScrTimeDelayPix);
    return text;
}

cPellinTimeDriver::cPellinTimeDriver() {
    for (int source = 0; source < 4; ++source)
        for (eWindow window : {eWindow::main, eWindow::zoom}) {
            mFunctions[source][Index(window)].SetChange(&DvrChanges().Of(eChanId::f1 + source));
            mReferences[source][Index(window)].SetChange(&DvrChanges().Of(eChanId::r1 + source));
        }
    for (eWindow window : {eWindow::main, eWindow::zoom}) Window(window).SetChange(&DvrChanges().Timebase(window));
}

cDvrXAxis& cPellinTimeDriver::GetSourceDriver(eChanId source, eWindow window) {
    switch (KindOf(source)) {
        case eSourceKind::function:
            return mFunctions[IndexInKind(source)][Index(window)];
        case eSourceKind::reference:
            return mReferences[IndexInKind(source)][Index(window)];
        default:
            return Window(window);
    }
}

void cPellinTimeDriver::SetChannelSkew(eChanId channel, double seconds) {
    // Compared in ticks: a difference that rounds away marks nothing.
    if (KindOf(channel) != eSourceKind::analog || mSkews[Number(channel)] == ToTicks(seconds)) return;
    DvrChanges().acquisition.Mark(eChange::skew);
    mSkews[Number(channel)] = ToTicks(seconds);
}

tTicks cPellinTimeDriver::GetChannelSkew(eChanId channel) const {
    return KindOf(channel) == eSourceKind::analog ? mSkews[Number(channel)].load() : 0;
}

cPellinTimeDriver& TimeDriver() {
    static cPellinTimeDriver driver;
    return driver;
}

}  // namespace orvista
