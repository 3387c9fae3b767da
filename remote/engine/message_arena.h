#pragma once

#include <algorithm>
#include <cstddef>
#include <memory>

namespace orvista {

// Memory for one message: texts and scratch of the running unit. Giving back is moving one position, so a connection
// allocates nothing while it works.
class cMessageArena {
public:
    explicit cMessageArena(std::size_t size) : mBlock(std::make_unique<char[]>(size)), mSize(size) {}

    // Null when the message asks for more than there is.
    char* Allocate(std::size_t size) {
        if (size > mSize - mUsed) return nullptr;
        char* start = mBlock.get() + mUsed;
        mUsed = std::min(mSize, RoundUp(mUsed + size));
        return start;
    }
    // Shortens the latest allocation to what was really used.
    void Trim(const char* start, std::size_t used) { mUsed = std::min(mSize, RoundUp(start - mBlock.get() + used)); }
    void Reset() { mUsed = 0; }

private:
    static constexpr std::size_t RoundUp(std::size_t size) {
        constexpr std::size_t step = alignof(std::max_align_t);
        return (size + step - 1) / step * step;
    }

    std::unique_ptr<char[]> mBlock;
    std::size_t mSize;
    std::size_t mUsed = 0;
};

}  // namespace orvista
