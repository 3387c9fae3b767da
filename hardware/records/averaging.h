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
    using tSums = std::vector<std::uint32_t>;  // 65536 records of the largest code fit in
    void Add(tSums& sums, std::span<std::uint16_t> codes) const;

    std::array<std::array<tSums, 4>, 2> mSums;  // by window and channel
    int mWanted;
    int mCount = 0;
    bool mFading = false;
};

}  // namespace orvista
