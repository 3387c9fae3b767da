#pragma once

#include <array>
#include <chrono>
#include <cstdint>
#include <mutex>
#include <vector>

#include "web/remote_panel/vnc_protocol.h"

// The instrument's screen in full colours, as the core copied it last, and which parts changed when.
class cScreenImage {
public:
    static constexpr int width = orvista::vnc::screenWidth, height = orvista::vnc::screenHeight;
    static constexpr int tileWidth = 32, tileHeight = 16;
    using tPixels = std::vector<std::uint32_t>;  // red in the lowest byte, then green, blue

    // Whether anything differs.
    bool Take(const orvista::vnc::tSharedData& data);

    // Brings a copy up to date that was so after change `seen`. The call gets the left top corner of each tile that
    // differs.
    template <class Changed>
    void Update(tPixels& copy, std::uint64_t& seen, Changed changed) const {
        const std::scoped_lock lock(mLock);
        for (int tile = 0; tile < tiles; ++tile) {
            if (mChangedAt[tile] <= seen) continue;
            const int x = tile % tilesInRow * tileWidth, y = tile / tilesInRow * tileHeight;
            for (int line = y; line < y + tileHeight; ++line) {
                const auto first = mPixels.begin() + line * width + x;
                std::copy(first, first + tileWidth, copy.begin() + line * width + x);
            }
            changed(x, y);
        }
        seen = mChange;
    }

    std::uint64_t Change() const;  // counts up with each that differs
    std::chrono::steady_clock::time_point TakenAt() const;

private:
    static constexpr int tilesInRow = width / tileWidth, tiles = tilesInRow * height / tileHeight;
    static_assert(width % tileWidth == 0 && height % tileHeight == 0);

    mutable std::mutex mLock;
    tPixels mPixels = tPixels(width * height);
    std::array<std::uint64_t, tiles> mChangedAt{};
    std::uint64_t mChange = 0;
    std::chrono::steady_clock::time_point mTakenAt{};
};
