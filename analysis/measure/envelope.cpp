/*
 * Slides a window over an analog channel's record and gives the highest and lowest value found
 * around each place. GetEnvelope prepares a readout with extremes, ReadCodes turns its bytes into
 * numbers, and each place whose window fits into the record adds one entry to all three vectors,
 * which therefore stay equally long. Where a bound can't be known it becomes the largest double of
 * its sign, so that it limits nothing.
 */
#include "analysis/measure/envelope.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "analysis/core/waveform_readout.h"

namespace orvista {
namespace {

constexpr double kUnlimited = std::numeric_limits<double>::max();

std::vector<int> ReadCodes(const tDataReadout& readout) {
    const std::vector<std::byte> data = ReadReadoutData(readout, 0, readout.points);
    std::vector<int> codes;
    if (readout.format == eReadoutFormat::codes8) {
        for (const std::byte code : data) codes.push_back(std::to_integer<int>(code));
    } else {
        // Two bytes make a code, the low one first: 0x34 and 0x12 give 0x1234. A single byte left
        // at the end is dropped.
        for (std::size_t i = 0; i + 1 < data.size(); i += 2)
            codes.push_back(std::to_integer<int>(data[i]) | std::to_integer<int>(data[i + 1]) << 8);
    }
    return codes;
}

}  // namespace

std::optional<tEnvelope> GetEnvelope(eChanId channel, double halfWindow, double margin, int points) {
    tDataReadout readout{.source = channel, .extremes = true};
    if (!kAnalogSources.IsMember(channel) || !PrepareDataReadout(readout)) return {};
    const std::vector<int> codes = ReadCodes(readout);
    const int values = readout.valuesPerPoint, count = static_cast<int>(codes.size()) / values;
    // Rounds up to whole points, but forgives tiny errors of the division: 2.5 becomes 3, while 2
    // and 2.000000001 stay 2.
    const double half = std::floor(halfWindow / readout.xIncrement + 1 - 1e-8);
    // Written as a negation so that NaN is refused too, before the conversion to int below.
    if (count < 1 || !(half >= 0 && half < count)) return {};

    const tCodeLimits limits =
        CodeLimits(readout.format == eReadoutFormat::codes8 ? eSampleFormat::codes8 : eSampleFormat::codes16);
    const int reach = static_cast<int>(half);
    // Thins out the places, not the data: 1000 points with 100 wanted are visited at every tenth,
    // and each window still looks at all its points. With `points` below 1 nothing is thinned out.
    const double step = points >= 1 && count > points ? static_cast<double>(count) / points : 1;
    tEnvelope envelope;
    for (double place = reach; place < count - reach; place += step) {
        const int at = static_cast<int>(place);
        // They start the wrong way round, so that a window of nothing but holes is known by low >
        // high.
        int low = limits.largest, high = limits.smallest;
        // Both ends belong to the window: place 10 with a reach of 2 and two values per point
        // reads the values 16 to 25.
        for (int i = (at - reach) * values; i < (at + reach + 1) * values; ++i) {
            const int code = codes[static_cast<std::size_t>(i)];
            if (code == 0) continue;
            low = std::min(low, code);
            high = std::max(high, code);
        }
        envelope.times.push_back(readout.xOrigin + at * readout.xIncrement);
        const bool isEmpty = low > high;
        envelope.maxima.push_back(isEmpty || high >= limits.largest ? kUnlimited : readout.Value(high) + margin);
        envelope.minima.push_back(isEmpty || low <= limits.smallest ? -kUnlimited : readout.Value(low) - margin);
    }
    return envelope;
}

}  // namespace orvista
