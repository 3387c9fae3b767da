/*
 * Turns a record's three threshold codes into a middle code and a band of hysteresis around the
 * lower and the upper one, for 8-bit or 16-bit codes.
 */
#include "hardware/records/edge_levels.h"

#include <algorithm>

namespace orvista {

tEdgeLevelCodes GetEdgeLevelCodes(const tWaveBuffer& buffer) {
    const bool wide = buffer.scale.centre == 32768;
    const int top = wide ? 65280 : 255;
    const int hysteresis = wide ? 1024 : 4;
    const tWaveLevels& levels = buffer.levels;

    tEdgeLevelCodes codes;
    codes.low = levels.mLowerCode;
    // A signal that rests exactly on the threshold would never fall below it.
    const int base = wide ? levels.mRawBase : levels.mRawBase >> 8;
    if (codes.low == base && codes.low != top) codes.low += wide ? 128 : 1;
    // The margin of 3 keeps the limits of both later clamps in order. Codes 99, 100, 101 become
    // 98, 100, 102, with bands 94 to 99 and 101 to 106.
    codes.middle = std::clamp<int>(levels.mMiddleCode, 3, top - 3);
    codes.low = std::clamp(codes.low, 1, codes.middle - 2);
    codes.lowBelow = std::max(codes.low - hysteresis, 0);
    codes.lowAbove = std::min(codes.low + hysteresis, codes.middle - 1);
    codes.high = std::clamp<int>(levels.mUpperCode, codes.middle + 2, top - 1);
    codes.highBelow = std::max(codes.high - hysteresis, codes.middle + 1);
    codes.highAbove = std::min(codes.high + hysteresis, top);
    return codes;
}

}  // namespace orvista
