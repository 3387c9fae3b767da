#pragma once

#include <array>
#include <chrono>
#include <cstddef>

#include "runtime/os_sync.h"
#include "runtime/os_threads.h"

namespace orvista {

// A few things that are given out one by one and come back.
template <class Thing, std::size_t count>
class cPlaces {
public:
    // One of those from `first` to before `end`. Waits a moment when all are taken, since somebody may just be leaving;
    // null when nobody does.
    Thing* Claim(std::size_t first = 0, std::size_t end = count) {
        for (int tries = 4; tries > 0; --tries) {
            if (Thing* const thing = ClaimNow(first, end)) return thing;
            if (!Os::Sleep(std::chrono::milliseconds(10))) break;
        }
        return nullptr;
    }
    void Release(const Thing& thing) {
        const std::scoped_lock lock(mLock);
        mIsClaimed[IndexOf(thing)] = false;
    }

    std::size_t IndexOf(const Thing& thing) const { return static_cast<std::size_t>(&thing - mThings.data()); }
    auto begin() { return mThings.begin(); }
    auto end() { return mThings.end(); }

private:
    Thing* ClaimNow(std::size_t first, std::size_t end) {
        const std::scoped_lock lock(mLock);
        for (std::size_t i = first; i < end; ++i) {
            if (!std::exchange(mIsClaimed[i], true)) return &mThings[i];
        }
        return nullptr;
    }

    Os::cLock mLock{"CONN"};
    std::array<bool, count> mIsClaimed{};
    std::array<Thing, count> mThings{};
};

}  // namespace orvista
