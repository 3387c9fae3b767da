/*
 * Counts how many recent waveforms touched each column and screen code, and turns the counts into
 * brightness. A plot is only marked as due at first; its bars are counted before the next plot or
 * when the layer is drawn, whichever comes first. Hits and the number of waveforms are halved
 * together as time passes, so their ratio remains a share of the waveforms.
 */
#include "board/display/afterglow.h"

#include <algorithm>
#include <cmath>

#include "board/display/plane_mixer.h"
#include "registers/screen_planes.h"

namespace board {

namespace {

const Attach<Afterglow> attach;

constexpr int codes = 256;

// Half of the light goes in this time, and a single hit after three.
constexpr Time halfLife = 30 * millisecond;
constexpr std::uint16_t oneHit = 4;

}  // namespace

Afterglow::Afterglow(Board& board)
    : mBoard(board), mFrontEnd(board.Get<AnalogFrontEnd>()), mPlotter(board.Get<TracePlotter>()) {
    // Plotted again, a record stands in another window, or alone. Persistence shows all of them by itself.
    mPlotter.OnPlot([this](bool again) {
        const bool isCollected = (mBoard.Value(reg::autostore_config) & reg::collectAll) != 0;
        mIsDue = !again && !isCollected && mPlotter.IsOneOfMany();
        // A change at the front end makes the old hits incomparable with the new trace, so they go
        // even if this plot is due.
        if (const unsigned last = std::exchange(mChanges, mFrontEnd.Changes()); !mIsDue || last != mChanges) Clear();
    });
    mPlotter.BeforePlot([this] { Collect(); });
    board.Get<PlaneMixer>().AddLayer(Layer::afterglow, [this](WaveformPlane& plane) { Draw(plane); });
}

void Afterglow::Clear() {
    // No waveforms means that the hits are empty already.
    if (std::exchange(mWaveforms, 0) == 0) return;
    for (auto& hits : mHits) hits.clear();
}

void Afterglow::Fade() {
    const Time now = mBoard.Now();
    const bool isHeld = (mBoard.Value(reg::twinkle_fade_config) & reg::fadeHeld) != 0;
    if (isHeld || mWaveforms == 0) mFaded = now;
    const Time halves = (now - mFaded) / halfLife;
    if (halves == 0) return;
    // Only whole half-lives are used up. After 70 ms the counts are halved twice and mFaded moves
    // by 60 ms, so the other 10 ms count next time.
    mFaded += halves * halfLife;
    // A shift by 32 or more would be undefined for the 32-bit count.
    const int shift = static_cast<int>(std::min<Time>(halves, 31));
    if (mWaveforms >> shift == 0) return Clear();
    mWaveforms >>= shift;
    for (auto& hits : mHits)
        for (std::uint16_t& hit : hits) hit = static_cast<std::uint16_t>(hit >> shift);
}

void Afterglow::Collect() {
    if (!std::exchange(mIsDue, false)) return;
    const auto& touched = mPlotter.TouchedBars();
    if (!touched) return Clear();
    Fade();
    mWaveforms += oneHit;
    mChannels.clear();
    for (const TracePlotter::Touched& trace : *touched) {
        auto& hits = mHits[static_cast<std::size_t>(trace.channel)];
        // Adds zeros if the hits were cleared, and leaves existing counts alone.
        hits.resize(std::size_t{WaveformPlane::width} * codes);
        mChannels.push_back(trace.channel);
        for (const Bar& bar : trace.bars) {
            std::uint16_t* column = &hits[static_cast<std::size_t>(bar.column * codes)];
            for (int code = bar.low; code <= bar.high; ++code)
                column[code] = static_cast<std::uint16_t>(column[code] + oneHit);
        }
    }
}

void Afterglow::Draw(WaveformPlane& plane) {
    Collect();
    Fade();
    // With one waveform alone there are no others to show.
    if (mWaveforms <= oneHit || !mPlotter.IsOneOfMany()) return;
    constexpr double darkest = 80, brightest = 170;
    for (const int channel : mChannels)
        for (std::size_t i = 0; i < mHits[static_cast<std::size_t>(channel)].size(); ++i) {
            const std::uint16_t hits = mHits[static_cast<std::size_t>(channel)][i];
            if (hits == 0) continue;
            // The root lifts rare hits: touched by a quarter of the waveforms, a point gets 80 +
            // 90 * 0.5 = 125, by all of them 170.
            const double share = std::min(static_cast<double>(hits) / mWaveforms, 1.0);
            const std::uint16_t code =
                TraceCode(channel, static_cast<int>(darkest + (brightest - darkest) * std::sqrt(share)));
            const int x = WaveformPlane::left + static_cast<int>(i) / codes, y = RowOfCode(static_cast<int>(i) % codes);
            // A code is two rows high.
            plane.Set(x, y, code);
            plane.Set(x, y + 1, code);
        }
}

}  // namespace board
