/*
 * Keeps for each pixel the colour and time of its last hit, and paints those that haven't faded.
 * Hits are added after each plot while collecting is on, or once on request, from the plotter's
 * bars if it has them, else from its finished picture. Times come from a clock that stands still
 * while fading is held, so a hold doesn't age anything.
 */
#include "board/display/persistence.h"

#include <algorithm>
#include <array>

#include "board/display/plane_mixer.h"
#include "registers/screen_planes.h"

namespace board {

namespace {

const Attach<Persistence> attach;

constexpr std::size_t pixels = std::size_t{WaveformPlane::width} * WaveformPlane::height;
constexpr Time frameTime = second / 60;

// Column by column, as traces are collected.
constexpr std::size_t PixelAt(int x, int y) {
    return static_cast<std::size_t>(x * WaveformPlane::height + y);
}

}  // namespace

Persistence::Persistence(Board& board)
    : mBoard(board),
      mPlotter(board.Get<TracePlotter>()),
      mFunctions(board.Get<FunctionPlotter>()),
      mTimes(pixels),
      mColours(pixels) {
    mPlotter.OnPlot([this](bool) {
        if ((mBoard.Value(reg::autostore_config) & reg::collectAll) != 0) Collect();
    });
    board.OnWrite(reg::autostore_config, [this](Place place, std::uint64_t config) {
        if (place.asic != 0) return;
        // Erasing comes first, so one write with both requests starts over with what is shown now.
        if ((config & reg::eraseCollected) != 0) Erase();
        if ((config & reg::collectOnce) != 0 && (config & reg::collectAll) != 0) Collect();  // what is shown now
    });
    board.OnWrite(reg::twinkle_fade_config, [this](Place place, std::uint64_t config) {
        if (place.asic != 0) return;
        ChangeLife();
        const bool held = (config & reg::fadeHeld) != 0;
        // Writing the same state again must not restart the hold or add its time twice.
        if (held == mIsHeld) return;
        if (held)
            mHeldSince = mBoard.Now();
        else
            mHeld += mBoard.Now() - mHeldSince;
        mIsHeld = held;
    });
    board.OnWrite(reg::twinkle_fade_persistance, [this](Place place, std::uint64_t) {
        if (place.asic == 0) ChangeLife();
    });
    board.Get<PlaneMixer>().AddLayer(Layer::persistence, [this](WaveformPlane& plane) { Draw(plane); });
}

Time Persistence::Clock() const {
    // Held from 10 s to 14 s, the clock stays at 10 s and reads 11 s at 15 s. It doesn't jump when
    // a hold begins or ends.
    return (mIsHeld ? mHeldSince : mBoard.Now()) - mHeld;
}

void Persistence::Erase() {
    // Colour 0 marks an empty pixel, so the times can stay.
    std::fill(mColours.begin(), mColours.end(), 0);
}

void Persistence::Collect() {
    // Functions go in first; where a channel touches the same pixel, its colour wins.
    if (mFunctions.IsShown()) {
        mComputed.Clear();
        mFunctions.Draw(mComputed);
        Add(mComputed);
    }
    const auto& touched = mPlotter.TouchedBars();
    if (!touched) return Add(mPlotter.Picture());
    const Time now = Clock();
    for (const TracePlotter::Touched& trace : *touched) {
        const auto colour = static_cast<std::uint8_t>(mBoard.Value(reg::color_autostore0 + trace.channel));
        for (const Bar& bar : trace.bars) {
            // The higher code is the upper row, and the lowest code has a second row below it. A
            // bar wholly outside of the plane ends up with top below bottom and is skipped.
            const int top = std::max(RowOfCode(bar.high), WaveformPlane::top);
            const int bottom = std::min(RowOfCode(bar.low) + 1, WaveformPlane::bottom);
            const std::size_t first = PixelAt(bar.column, top - WaveformPlane::top);
            for (std::size_t i = first; top <= bottom && i <= first + static_cast<std::size_t>(bottom - top); ++i) {
                mTimes[i] = now;
                mColours[i] = colour;
            }
        }
    }
}

void Persistence::Add(const WaveformPlane& picture) {
    constexpr int digital = 4, computed = 5;
    const Time now = Clock();
    std::array<std::uint8_t, 6> colours;
    for (int i = 0; i < 6; ++i) colours[i] = static_cast<std::uint8_t>(mBoard.Value(reg::color_autostore0 + i));
    // Codes below those of the channels don't tell where they come from, so the picture itself
    // decides between the last two colours.
    const int plain = &picture == &mComputed ? computed : digital;
    const std::span<const std::uint16_t> codes = picture.Codes();
    for (int y = 0; y < WaveformPlane::height; ++y)
        for (int x = 0; x < WaveformPlane::width; ++x) {
            const std::uint16_t code = codes[static_cast<std::size_t>(y * WaveformPlane::width + x)];
            if (code == 0) continue;
            mTimes[PixelAt(x, y)] = now;
            // Each channel has a block of 256 codes, so the difference of the blocks is the
            // channel.
            mColours[PixelAt(x, y)] = colours[code >= TraceCode(0, 0) ? code / 256 - TraceCode(0, 0) / 256 : plain];
        }
}

// A pixel has one colour only, so a trace fades by losing its pixels one after the other.
bool Persistence::HasFaded(std::size_t pixel, Time now) const {
    // A fixed scatter of 0 to 255 for each pixel. It lives for 64/256 to 255/256 of the set life:
    // with 4 s the first pixels go after 1 s, the last just before 4 s.
    const auto chance = static_cast<std::uint32_t>(pixel * 2654435761u) >> 24;
    return mLife != forever && now - mTimes[pixel] > mLife * (64 + 3 * chance / 4) / 256;
}

// What has faded doesn't come back when the rest may stay longer.
void Persistence::ChangeLife() {
    const bool isFading = (mBoard.Value(reg::twinkle_fade_config) & reg::fadeOn) != 0;
    // Counted in frames of 1/60 s, so 120 means 2 s.
    const Time life =
        isFading ? static_cast<Time>(mBoard.Value(reg::twinkle_fade_persistance)) * frameTime : Time{forever};
    if (life == mLife) return;
    const Time now = Clock();
    // Judged by the old life, so mLife may only change after this loop.
    for (std::size_t i = 0; i < pixels; ++i)
        if (HasFaded(i, now)) mColours[i] = 0;
    mLife = life;
}

// Faded pixels are passed over and not erased here; they keep their entry until a new hit, an
// erase or a change of life. The plane is stored row by row but the pixels here column by column,
// hence the two indices.
void Persistence::Draw(WaveformPlane& plane) const {
    if ((mBoard.Value(reg::autostore_config) & (reg::collectAll | reg::showCollected)) == 0) return;
    const Time now = Clock();
    const std::span<std::uint16_t> codes = plane.Codes();
    for (int y = 0; y < WaveformPlane::height; ++y)
        for (int x = 0; x < WaveformPlane::width; ++x)
            if (const std::size_t i = PixelAt(x, y); mColours[i] != 0 && !HasFaded(i, now))
                codes[static_cast<std::size_t>(y * WaveformPlane::width + x)] = mColours[i];
}

}  // namespace board
