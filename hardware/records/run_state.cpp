/*
 * Holds the one run state that all threads share, as atomic words that need no lock.
 */
#include "hardware/records/run_state.h"

#include <initializer_list>

namespace orvista {
namespace {

constexpr std::uint64_t BitsOf(std::initializer_list<eRunFlag> flags) {
    std::uint64_t bits = 0;
    for (eRunFlag flag : flags) bits |= std::uint64_t{1} << static_cast<int>(flag);
    return bits;
}

// Flags left out here, such as segmentsPending or logIncrement, don't ask for a full pass by
// themselves.
constexpr std::uint64_t kFullPass =
    BitsOf({eRunFlag::digitalBusLists, eRunFlag::serialDecode, eRunFlag::math, eRunFlag::quickMeasure,
            eRunFlag::markers, eRunFlag::measureAll, eRunFlag::waveformSearch, eRunFlag::serialSearch,
            eRunFlag::powerCalculate, eRunFlag::switchingLoss});

}  // namespace

bool tRunState::NeedsFullPass() const {
    return (mFlags.load() & kFullPass) != 0;
}

// These are separate stores, so another thread may see the flags cleared while a plot still has
// its old marks.
void tRunState::Reset() {
    mFlags.store(0);
    channelsPerChip.store(1);
    for (cBlkUsed& plot : plots) plot.Reset();
}

tRunState& RunState() {
    static tRunState state;
    return state;
}

}  // namespace orvista
