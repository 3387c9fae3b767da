// Watches the resistors of the 50 ohm inputs, which bear 5 V for as long as one likes. More interrupts, so that the
// software can switch the input to 1 Mohm.

#include <algorithm>
#include <array>
#include <cmath>

#include "board/analog_front_end.h"
#include "registers/interrupts.h"

namespace board {

namespace {

using namespace reg::fpga;

// The limit of 5.5 V is about 28.9 codes away from zero.
constexpr double voltsPerCode = 0.19, limit = 5.5;
constexpr Time interval = 10 * millisecond;
constexpr int samples = 64;     // in each interval
constexpr double slowness = 8;  // intervals that make the average

const ErrorRow zeroError{"overvoltage", "codes", ErrorRow::channel, {5}};

// Looks at the inputs at intervals, and only while one of them is at 50 ohm. A write to a
// channel's control register starts the chain; each look books the next. Register reads of the
// present voltage compute it directly, while the average changes only in Look.
class InputMonitor : public Device {
public:
    explicit InputMonitor(Board& board) : mBoard(board), mFrontEnd(board.Get<AnalogFrontEnd>()) {
        for (int channel = 0; channel < board.Type().channels; ++channel) {
            board.OnWrite(fe_chan1_control + channel, [this](std::uint32_t) { Watch(); });
            board.OnRead(overvoltage_ch1_avg + channel, [this, channel] {
                // The average is a mean of squared codes in 1/256 steps: 100 reads as 25604.
                constexpr double noise = 4;
                return static_cast<std::uint32_t>(std::min(mSquares[channel] * 256 + noise, 4294967295.0));
            });
        }
        board.OnRead(overvoltage_data, [this] {
            std::uint32_t word = mBoard.Value(overvoltage_data);  // of those that this model lacks
            for (int channel = 0; channel < mBoard.Type().channels; ++channel) {
                const SignalPtr signal = mFrontEnd.AtFiftyOhm(channel);
                const double volts = signal ? signal->Level(mBoard.Now()) : 0;
                // At 5 V without an error this is 120 + 26.3, so 146. Code clamps to 0 to 255,
                // which keeps the value inside its channel's byte.
                const auto code = static_cast<std::uint32_t>(std::lround(Code(channel, volts)));
                word = (word & ~(0xFFu << 8 * channel)) | code << 8 * channel;
            }
            return word;
        });
    }

private:
    double Code(int channel, double volts) const {
        constexpr double middle = 0x78;
        return std::clamp(middle + mFrontEnd.BoardErrors().Of(zeroError, channel) + volts / voltsPerCode, 0.0, 255.0);
    }

    bool IsNeeded() const {
        for (int channel = 0; channel < mBoard.Type().channels; ++channel)
            if (mFrontEnd.AtFiftyOhm(channel)) return true;
        return false;
    }

    void Watch() {
        if (mIsBooked || !IsNeeded()) return;
        mIsBooked = true;
        // When the board's clock runs fast, the looks move further apart in board time: at speed
        // 20 they come every 200 ms.
        mBoard.After(static_cast<Time>(std::max(1.0, mBoard.ClockSpeed())) * interval, [this] {
            // Cleared before Watch is called again, which would otherwise return at once and end
            // the chain.
            mIsBooked = false;
            for (int channel = 0; channel < mBoard.Type().channels; ++channel) Look(channel);
            Watch();
        });
    }

    void Look(int channel) {
        double& average = mSquares[channel];
        const SignalPtr signal = mFrontEnd.AtFiftyOhm(channel);
        if (!signal) return void(average = 0);
        const double zero = mBoard.Value(overvoltage_null) >> 8 * channel & 0xFF;
        double sum = 0;
        for (int i = 0; i < samples; ++i) {  // in step with no signal
            // Samples reach back over the last interval, one at a varying point in each of its 64
            // slices.
            const Time before = interval / samples * i + static_cast<Time>(Mix(++mTaken, 0) % (interval / samples));
            sum += std::pow(Code(channel, signal->Level(mBoard.Now() - before)) - zero, 2);
        }
        // Each look closes an eighth of the gap. If 6 V is applied from zero, the average passes
        // the square of the limit at the 14th look.
        average += (sum / samples - average) / slowness;
        if (std::sqrt(average) * voltsPerCode > limit) mBoard.Interrupt(reg::firstOverloadBit + channel);
    }

    Board& mBoard;
    AnalogFrontEnd& mFrontEnd;
    std::array<double, 4> mSquares{};  // codes, averaged
    std::uint64_t mTaken = 0;
    bool mIsBooked = false;
};

const Attach<InputMonitor> attach;

}  // namespace

}  // namespace board
