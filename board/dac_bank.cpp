#include "board/dac_bank.h"

namespace board {

namespace {

constexpr int middle = 0x20000;

}  // namespace

DacBank::DacBank(Board& board) {
    Reset();
    // A DAC hangs on one of the ASICs; which one is the driver's knowledge.
    for (int dac = 0; dac < count; ++dac)
        board.OnWrite(reg::dac_offset1 + dac, [this, dac](Place, std::uint64_t code) {
            mCodes[dac] = static_cast<int>(code & 0x3FFFF);
            ++mChanges;
        });
}

void DacBank::Reset() {
    mCodes.fill(middle);
    ++mChanges;
}

double DacBank::ExternalLevel(bool sensitive) const {
    return (Code(reg::dac_ext_trigger) - middle) / (sensitive ? -62237.398 : -12447.5);
}

double DacBank::PodThreshold(int pod) const {
    return (middle - Code(reg::dac_pod1 + pod)) / 13000.0;
}

}  // namespace board
