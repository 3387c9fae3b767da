/*
 * Answers register reads about the inputs by working the values out from the signals at the moment
 * of the read; nothing is gathered in between. Reads of extremes and of activity each move a mark
 * to the present, so the next read covers only the time after this one. Sums instead cover the
 * span from mSumStart to mSumEnd, which writes to the run register on ASIC 0 set, and reading them
 * changes nothing.
 */
#include "board/converter_activity.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <utility>

#include "registers/store_path.h"

namespace board {

namespace {

const Attach<ConverterActivity> attach;

constexpr std::uint64_t samplesPerBlock = 8;  // of a quarter; the four together have 32

}  // namespace

ConverterActivity::ConverterActivity(Board& board) : mBoard(board), mFrontEnd(board.Get<AnalogFrontEnd>()) {
    for (int quarter = 0; quarter < 4; ++quarter) {
        board.OnRead(reg::scope_c1_maxmin + quarter, [this, quarter](Place at) { return MaxMin(at, quarter); });
        board.OnRead(reg::q0_scope_sum + quarter, [this, quarter](Place at) { return Sum(at.asic, quarter); });
    }
    board.OnRead(reg::scope_sum_cnt, [this](Place) { return SumBlocks(); });
    board.OnWrite(reg::scope_run_hrm_sum, [this](Place at, std::uint64_t run) {
        if (at.asic != 0) return;
        const Time now = mBoard.Now();
        // A nonzero write restarts the span even while sums run. A zero write ends it only if it
        // is still open, so a second stop keeps the first end.
        if (run != 0) mSumStart = now, mSumEnd = never;
        if (run == 0 && mSumEnd == never) mSumEnd = now;
    });
    board.OnRead(reg::logic_activity, [this](Place at) { return at.asic == 0 ? PinActivity() : 0; });
    board.OnRead(reg::misc_activity, [this](Place at) { return at.asic == 0 ? ExternalActivity() : 0; });
}

void ConverterActivity::Reset() {
    // Equal start and end give zero blocks, and an end other than `never` makes a stop without a
    // run do nothing.
    mSumStart = mSumEnd = 0;
}

// The stored channels share an ASIC's four converter quarters.
int ConverterActivity::ChannelOf(int asic, int quarter) const {
    const unsigned stored = reg::storedChannels.Of(mBoard.Value({asic}, reg::scope_store_config));
    const int count = std::popcount(stored);
    int unit = 0;
    // With units 1 and 3 stored, count is 2: quarters 0 and 1 skip none and get unit 1, quarters 2
    // and 3 skip one and get unit 3. With none stored the loop runs out and unit 0 is taken.
    for (int skip = count > 0 ? quarter * count / 4 : 0; unit < 4; ++unit)
        if ((stored >> unit & 1) != 0 && skip-- == 0) break;
    return std::max(0, mBoard.ChannelAt({asic, unit < 4 ? unit : 0}));
}

std::uint64_t ConverterActivity::MaxMin(Place place, int quarter) {
    const ChannelRecipe& recipe = mFrontEnd.Recipe(ChannelOf(place.asic, quarter));
    const Time now = mBoard.Now();
    // A range that changed since then begins anew.
    const Time since = std::max(std::exchange(mMaxMinSince[place.asic][quarter], now), mFrontEnd.ChangedAt());
    const Range volts = recipe.signal->Extremes(std::min(since, now), now);
    // Half a code of noise widens the range both ways: a steady level at code 128 gives 129 as
    // highest and 128 as lowest.
    const auto code = [&](double level, double noise) {
        return static_cast<int>(
            std::clamp(std::round(recipe.zero + recipe.gain * level + noise), double{lowestCode}, double{highestCode}));
    };
    return reg::highestCode(code(volts.max, 0.5)) | reg::lowestCode(code(volts.min, -0.5));
}

std::uint64_t ConverterActivity::SumBlocks() const {
    const Time block = 32 * (mBoard.Type().samplesPerNs == 5 ? 640 : 800);
    constexpr std::int64_t most = std::int64_t{1} << 27;  // beyond that a sum would no longer fit its register
    return static_cast<std::uint64_t>(std::min((std::min(mSumEnd, mBoard.Now()) - mSumStart) / block, most));
}

// Enough samples, drawn evenly over the time, tell the mean; noise and clipping are in them.
std::uint64_t ConverterActivity::Sum(int asic, int quarter) const {
    constexpr int drawn = 4096;
    const int channel = ChannelOf(asic, quarter);
    AcquisitionRecord record;
    record.trigger = mSumStart;
    record.period = std::max<Time>(1, (std::min(mSumEnd, mBoard.Now()) - mSumStart) / drawn);
    // The seed depends on start and quarter, not on the read, so asking again about a finished
    // span draws the same noise.
    record.seed = Mix(static_cast<std::uint64_t>(mSumStart), static_cast<std::uint64_t>(quarter));
    record.channels[channel] = mFrontEnd.Recipe(channel);
    std::array<std::uint8_t, drawn> codes;
    record.Codes(channel, 0, codes);
    std::uint64_t sum = 0;
    for (const std::uint8_t code : codes) sum += code;
    // Multiplying before dividing keeps the fraction of the mean. A mean of 128 over 10 blocks
    // gives 128 * 10 * 8 = 10240.
    return sum * SumBlocks() * samplesPerBlock / drawn;
}

std::uint64_t ConverterActivity::PinActivity() {
    const Time now = mBoard.Now(), since = std::exchange(mPinsSince, now);
    std::uint64_t activity = 0;
    for (int bit = 0; bit < 16; ++bit) {
        const Comparator& pin = mFrontEnd.DigitalInput(bit);
        if (!pin.StateAt(now)) activity |= reg::PinBelow(bit);
        // Looks for a change from the state at the last read, so a pin that moved and came back
        // still counts as toggled.
        if (pin.NextChange(since, pin.StateAt(since), now) != never) activity |= reg::PinToggled(bit);
    }
    return activity;
}

std::uint64_t ConverterActivity::ExternalActivity() {
    const Time now = mBoard.Now(), since = std::exchange(mExternalSince, now);
    const Comparator& input = mFrontEnd.ExternalInput();
    const bool moved = input.NextChange(since, input.StateAt(since), now) != never;
    return (input.StateAt(now) ? reg::externalAbove : 0) | (moved ? reg::externalToggled : 0);
}

}  // namespace board
