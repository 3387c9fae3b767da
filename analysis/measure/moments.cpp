#include "analysis/measure/moments.h"

#include <cmath>

namespace orvista {
namespace {

// 32 bits hold the squares of so many codes, and with a fixed length the compiler adds eight at a time.
constexpr std::size_t kBlock = 256;

void AddBlock(const std::int16_t* codes, std::size_t count, tCodeSums& sums) {
    std::int32_t sum = 0, squares = 0;
    std::int16_t holes = 0;
    for (std::size_t i = 0; i < count; ++i) {
        const std::int32_t code = codes[i];
        holes = static_cast<std::int16_t>(holes + (codes[i] == kHoleCode));
        sum += code;
        squares += code * code;
    }
    // Holes were added like samples, which is faster than to look for them each time.
    sums.count += static_cast<std::int64_t>(count) - holes;
    sums.sum += sum - std::int64_t{holes} * kHoleCode;
    sums.squares += squares - std::int64_t{holes} * kHoleCode * kHoleCode;
}

}  // namespace

tCodeSums SumCodes(std::span<const std::int16_t> codes) {
    tCodeSums sums;
    for (; codes.size() >= kBlock; codes = codes.subspan(kBlock)) AddBlock(codes.data(), kBlock, sums);
    AddBlock(codes.data(), codes.size(), sums);
    return sums;
}

double tMoments::Deviation() const {
    return count > 0 ? std::sqrt(squares / count) : 0;
}

double tMoments::EffectiveValue() const {
    return std::hypot(Deviation(), mean);
}

tMoments ToVolts(const tCodeSums& sums, const tWaveLevels& levels) {
    if (sums.count == 0) return {};
    const auto count = static_cast<double>(sums.count);
    const double mean = static_cast<double>(sums.sum) / count;
    const double variance = std::max(0.0, static_cast<double>(sums.squares) / count - mean * mean);
    return {count, mean * levels.mVoltsPerCode + levels.mOffsetVolts,
            variance * count * levels.mVoltsPerCode * levels.mVoltsPerCode};
}

tMoments operator+(const tMoments& a, const tMoments& b) {
    const double count = a.count + b.count;
    if (count == 0) return {};
    const double apart = b.mean - a.mean;
    return {count, a.mean + apart * b.count / count, a.squares + b.squares + apart * apart * a.count * b.count / count};
}

}  // namespace orvista
