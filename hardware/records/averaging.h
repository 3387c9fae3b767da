#pragma once

// Averages over acquisitions. Each new record is replaced by the mean of those since the start; once the wanted number
// has come together, older ones fade out.

#include <algorithm>
#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include "hardware/setup/change_records.h"

namespace orvista {

class cAveraging {
public:
    explicit cAveraging(int wanted) : mWanted(std::max(wanted, 1)) {}

    void Add();  // the records in the arrays of the screen buffers, in 16-bit codes
    bool IsFull() const { return mCount >= mWanted; }
    int Count() const { return mCount; }

private:
    struct tPlace {
        std::uint32_t sum = 0;  // 65536 of the largest code fit in
        std::uint32_t count = 0;
    };
    using tPlaces = std::vector<tPlace>;
    int Add(tPlaces& places, std::span<std::uint16_t> codes) const;  // gives the fewest samples of a place

    std::array<std::array<tPlaces, 4>, 2> mPlaces;  // by window and channel
    int mWanted;
    int mCount = 0;  // of samples that each place has at least
};

}  // namespace orvista
