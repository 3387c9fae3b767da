#include "hardware/trigger/resource_block.h"

namespace orvista {
namespace {

// Each resource has two paths. One that is off gives its invert bit: off and inverted it is always true.
constexpr std::uint32_t path1On = 1, path2On = 2, path1Inverted = 4, path2Inverted = 8;
constexpr std::uint32_t Path1(eDetector input) {
    return path1On | static_cast<std::uint32_t>(input) << 4;
}
constexpr std::uint32_t Path2(eDetector input) {
    return path2On | static_cast<std::uint32_t>(input) << 6;
}

}  // namespace

void cHoskarTrigResourceBlock::Write() {
    for (int i = 0; i < 3; ++i) WriteReg(reg::resourceA + i, mWords[i]);
}

void cHoskarTrigResourceBlock::SelectInput(eResource resource, eDetector input, bool inverted) {
    mWords[static_cast<int>(resource)] = Path1(input) | path2Inverted | (inverted ? path1Inverted : 0);
}

void cHoskarTrigResourceBlock::Combine(eResource resource, eOutput output, eDetector first, eDetector second,
                                       bool inverted) {
    mWords[static_cast<int>(resource)] = Path1(first) | Path2(second) | static_cast<std::uint32_t>(output) << 8 |
                                         (inverted ? path1Inverted | path2Inverted : 0);
}

}  // namespace orvista
