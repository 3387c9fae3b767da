/*
 * Turns the generator's registers and waveform memory into signals. Run notes when a channel
 * starts; everything else is computed from the registers at the time of the call. Output and Bit
 * first ask Level for a constant that replaces the memory, and otherwise take the samples from
 * Memory, convert each point and hand the table to MakePlayed. A signal already made keeps its
 * copy of the points, so later register writes need a new one.
 */
#include "board/generator_channels.h"

#include <algorithm>
#include <cmath>
#include <cstring>

#include "board/composed_signal.h"
#include "registers/wave_generator.h"

namespace board {

namespace {

constexpr int memoryPoints = 8192;
constexpr double logicLow = -10, logicHigh = 10;

reg::Asic Of(GeneratorChannel channel, reg::Asic ofR) {
    return ofR + (channel == GeneratorChannel::g ? reg::generatorChannelStep : 0);
}

double Code(double code) {
    return std::clamp(code, -512.0, 511.0);
}

}  // namespace

double GeneratorChannels::Register(GeneratorChannel channel, reg::Asic ofR) const {
    // Compared before the step to channel g is added, so one list of signed registers serves both
    // channels.
    const bool isCode = ofR == reg::R_WFM_OFFSET_ADJ || ofR == reg::R_DC_offset_reg1 || ofR == reg::R_DC_offset_reg2;
    const reg::Asic id = Of(channel, ofR);
    return isCode ? static_cast<double>(mBoard.Signed({}, id)) : static_cast<double>(mBoard.Value(id));
}

void GeneratorChannels::Run(std::uint64_t before, std::uint64_t now) {
    const Time start = mBoard.Now();
    for (int channel = 0; channel < 2; ++channel) {
        // Bits 0 and 1 belong to the first channel, 2 and 3 to the second. Only a change from both
        // clear starts it anew: from 1 to 3 it plays on.
        const int bits = 3 << (2 * channel);
        if ((before & bits) != 0 || (now & bits) == 0) continue;
        mStarted[channel] = start;
        mHasRun = true;
    }
}

double GeneratorChannels::Noise(GeneratorChannel channel) const {
    return Register(channel, reg::R_noise_prbs_run) * Register(channel, reg::R_noise_gain) / 1024 * 1023;
}

double GeneratorChannels::Step(GeneratorChannel channel) const {
    // The throttle registers replace the frequency of r alone, and the second of them adds 18
    // finer bits.
    if (channel == GeneratorChannel::r && mBoard.Value(reg::fpga::throttle_config) == 1)
        return mBoard.Value(reg::fpga::throttle_freq_A) * 0x1p-18 +
               mBoard.Value(reg::fpga::throttle_extended_freq_A) * 0x1p-36;
    return Register(channel, reg::R_WFM_FREQ_ADJ) * 0x1p-18;
}

std::optional<double> GeneratorChannels::Level(GeneratorChannel channel) const {
    const double source = Register(channel, reg::R_output_control);
    if (source == 3) return std::nullopt;
    return Register(channel, source == 1 ? reg::R_DC_offset_reg2 : reg::R_DC_offset_reg1);
}

GeneratorChannels::Playing GeneratorChannels::Memory(GeneratorChannel channel) const {
    Playing playing;
    const int number = static_cast<int>(channel);
    playing.once = Register(channel, reg::R_mode_sel) == 1;
    // Repeated play needs a run bit that is set now. A single round outlasts its run bits, so it
    // asks mHasRun instead.
    if (!playing.once && (mBoard.Value(reg::wfm_run) & (3 << (2 * number))) == 0) return playing;
    if (playing.once && !mHasRun) return playing;

    const auto memory = const_cast<Board&>(mBoard).Memory(0, reg::demo_base);
    const auto sample = [&](int address) {
        std::uint16_t word;
        std::memcpy(&word, &memory[2 * static_cast<std::size_t>(number * memoryPoints + address)], sizeof word);
        // The low 10 bits are a signed sample: 0x3FF moves up to 0xFFC0, which is -64, and back
        // down to -1.
        return static_cast<float>(static_cast<std::int16_t>(word << 6) >> 6);
    };
    for (int segment = 0; segment < 2; ++segment) {
        PlayedTable::Run run;
        run.rounds = static_cast<std::uint64_t>(Register(channel, reg::R_wfm_frame_point1 + segment));
        if (run.rounds == 0) continue;
        const int start = static_cast<int>(Register(channel, reg::R_ARB_start1 + 2 * segment));
        const int stop = static_cast<int>(Register(channel, reg::R_ARB_stop1 + 2 * segment));
        // With stop below start, max still lets one point through, so no run is empty.
        for (int address = start; address <= std::max(start, stop); ++address) run.points.push_back(sample(address));
        playing.table.runs.push_back(std::move(run));
    }
    const double step = Step(channel);
    // A step of 0.5 makes 20 ns per point. Step 0 gives 0 instead of a division by zero, and
    // Period is 0 as well.
    playing.table.pointTime = step > 0 ? static_cast<double>(generatorStep) / step : 0;
    playing.table.interpolate = Register(channel, reg::R_chan_interp_on) != 0;
    playing.table.start = mStarted[number];
    return playing;
}

double GeneratorChannels::Playing::Period() const {
    // A lone segment just repeats, so its rounds don't count. Two segments of 100 points for 3
    // rounds and 50 points for 2 make 400 points, or 4000 ns at 10 ns each.
    double points = 0;
    for (const PlayedTable::Run& run : table.runs)
        points += static_cast<double>(run.points.size()) * static_cast<double>(table.runs.size() == 1 ? 1 : run.rounds);
    return points * table.pointTime;
}

SignalPtr GeneratorChannels::Output(GeneratorChannel channel, double gain, double offset) const {
    const double scale = Gain(channel), shift = Offset(channel);
    // Clipping to 10 bits comes before the caller's gain and offset, which therefore can exceed
    // that range.
    const auto code = [&](double sample) { return Code(sample * scale + shift); };
    if (const auto level = Level(channel)) return MakeConstant(offset + gain * code(*level));
    Playing playing = Memory(channel);
    for (PlayedTable::Run& run : playing.table.runs)
        for (float& point : run.points) point = static_cast<float>(code(point));
    if (playing.table.runs.empty()) return MakeConstant(offset + gain * code(0));
    return MakePlayed(std::move(playing), generatorSpread, gain, offset);
}

SignalPtr GeneratorChannels::Bit(GeneratorChannel channel, int bit) const {
    const auto level = [bit](double sample) {
        // Works on samples without the channel's own gain and offset. Negative ones show their
        // two's complement, so -1 has every bit set.
        return (static_cast<int>(sample) >> bit & 1) != 0 ? logicHigh : logicLow;
    };
    if (const auto code = Level(channel)) return MakeConstant(level(*code));
    Playing playing = Memory(channel);
    for (PlayedTable::Run& run : playing.table.runs)
        for (float& point : run.points) point = static_cast<float>(level(point));
    // Interpolated points would lie between the two logic levels and move the edges.
    playing.table.interpolate = false;
    if (playing.table.runs.empty()) return MakeConstant(logicLow);
    return MakePlayed(std::move(playing), nanosecond, 1, 0);
}

SignalPtr MakePlayed(GeneratorChannels::Playing playing, double spread, double gain, double offset) {
    if (playing.table.runs.empty()) return MakeConstant(offset);
    const bool once = playing.once;
    // Both times must be read before the table is moved into the signal below.
    const Time start = playing.table.start, end = start + static_cast<Time>(playing.Period());
    SignalPtr signal = MakePlayed(std::move(playing.table), spread, gain, offset);
    if (!once) return signal;
    // Before its start and after its end a single round rests at offset, the value of code 0.
    const SignalPtr rest = MakeConstant(offset);
    return MakeThen(MakeThen(rest, start, std::move(signal)), end, rest);
}

}  // namespace board
