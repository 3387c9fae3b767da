/*
 * Turns the core's frames of colour numbers into full colours and notes for each tile which change
 * touched it last. Take() compares, copies and counts under the lock; Update() hands on, under the
 * same lock, just the tiles with a higher number than the caller has seen.
 */
#include "screen_image.h"

#include <algorithm>

using orvista::vnc::tSharedData;

bool cScreenImage::Take(const tSharedData& data) {
    std::array<std::uint32_t, 256> colours;
    std::ranges::transform(data.colourMap, colours.begin(), [](tSharedData::tColour c) {
        return c.red | std::uint32_t{c.green} << 8 | std::uint32_t{c.blue} << 16;
    });

    const std::scoped_lock lock(mLock);
    const std::uint64_t next = mChange + 1;
    bool differs = false;
    for (int y = 0; y < height; ++y) {
        std::array<std::uint32_t, width> line;
        std::transform(&data.frame[y * width], &data.frame[y * width] + width, line.begin(),
                       [&](std::uint8_t number) { return colours[number]; });
        for (int x = 0; x < width; x += tileWidth) {
            const auto shown = mPixels.begin() + y * width + x;
            if (std::equal(shown, shown + tileWidth, &line[x])) continue;
            std::copy_n(&line[x], tileWidth, shown);
            // With tiles of 32 by 16, x = 64 and y = 20 give row 1, column 2: tile tilesInRow + 2.
            mChangedAt[y / tileHeight * tilesInRow + x / tileWidth] = next;
            differs = true;
        }
    }
    if (differs) mChange = next;
    // Set for a frame without differences too, or the seats would hold a still screen for an old
    // picture.
    mTakenAt = std::chrono::steady_clock::now();
    return differs;
}

std::uint64_t cScreenImage::Change() const {
    const std::scoped_lock lock(mLock);
    return mChange;
}

std::chrono::steady_clock::time_point cScreenImage::TakenAt() const {
    const std::scoped_lock lock(mLock);
    return mTakenAt;
}
