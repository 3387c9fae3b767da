/*
 * Works out voltmeter samples when they are asked for, instead of taking them as time passes. Run
 * notes start, interval and window; Status and Pop derive from the board's time how many samples
 * there are by now. Pop has Compute make a sample when its first word is read, then hands out the
 * rest from mWords.
 */
#include "board/voltmeter.h"

#include <algorithm>
#include <numeric>

namespace board {

using namespace reg::fpga;

namespace {

const Attach<Voltmeter> attach;

constexpr Time intervalStep = 16 * nanosecond;
constexpr std::int64_t mostSamples = 204;  // that the memory holds; later ones are lost
constexpr std::uint32_t longestWindow = 4096;

}  // namespace

Voltmeter::Voltmeter(Board& board)
    : mBoard(board), mFrontEnd(board.Get<AnalogFrontEnd>()), mConverters(board.Get<ConverterActivity>()) {
    board.OnWrite(dvm_sample_run, [this](std::uint32_t mode) { Run(mode); });
    board.OnRead(dvm_status, [this] { return Status(); });
    board.OnRead(dvm_sram_read, [this] { return Pop(); });
}

void Voltmeter::Run(std::uint32_t mode) {
    if (mode == 0) {
        // The minimum keeps an earlier end, so stopping twice adds no samples.
        mEnd = std::min(mEnd, mBoard.Now());
        return;
    }
    mAsic = mode == 2 ? 1 : 0;
    mStart = mBoard.Now();
    mEnd = never;
    mInterval = std::max<Time>(mBoard.Value(dvm_sample_interval), 1) * intervalStep;
    mWindow = std::min(mBoard.Value(dvm_sample_window), longestWindow);
    mNext = mWord = 0;
}

// Those from before the last change of the front end are gone.
std::int64_t Voltmeter::Samples() {
    // Nothing has run yet, and the divisions below need an interval.
    if (mInterval == 0) return 0;
    mFrontEnd.Recipe(0);
    const Time changed = mFrontEnd.ChangedAt() - mStart;
    if (changed > 0 && changed > mNext * mInterval) {
        // Rounded up to the first sample not before the change: with 16 ns between samples, a
        // change after 40 ns leads to sample 3, at 48 ns. A half-read older sample is dropped.
        mNext = (changed + mInterval - 1) / mInterval;
        mWord = 0;
    }
    return std::min((std::min(mEnd, mBoard.Now()) - mStart) / mInterval, mostSamples);
}

std::uint32_t Voltmeter::Status() {
    // With 3 samples taken, one read and two words of the next gone, (3 - 1) * 5 - 2 = 8 words are
    // left. After a front end change mNext can be ahead of the samples, hence the limit at 0.
    const std::int64_t words = (Samples() - mNext) * wordsPerSample - mWord;
    return static_cast<std::uint32_t>(std::max<std::int64_t>(words, 0));
}

std::uint32_t Voltmeter::Pop() {
    if (mWord == 0) {
        if (mNext >= Samples()) return 0;
        Compute(mStart + mNext * mInterval);
    }
    const std::uint32_t word = mWords[mWord];
    if (++mWord == wordsPerSample) ++mNext, mWord = 0;
    return word;
}

void Voltmeter::Compute(Time at) {
    mWords[0] = mWindow;
    mCodes.resize(4 * mWindow);
    mRecord.trigger = at;
    mRecord.seed = static_cast<std::uint64_t>(at);
    mRecord.period = mBoard.Type().samplesPerNs == 5 ? 640 : 800;
    for (int quarter = 0, sampled = -1; quarter < 4; ++quarter) {
        const int channel = mConverters.ChannelOf(mAsic, quarter);
        mRecord.channels[channel] = mFrontEnd.Recipe(channel);
        // Neighbouring quarters on the same channel share one call, and each sums its own stretch
        // of the codes.
        if (channel != std::exchange(sampled, channel)) mRecord.Codes(channel, 0, mCodes);
        const auto first = mCodes.begin() + quarter * static_cast<std::ptrdiff_t>(mWindow);
        mWords[1 + quarter] = std::accumulate(first, first + mWindow, 0u);
    }
}

}  // namespace board
