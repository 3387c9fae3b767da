/*
 * Rebuilds the generator's outputs from its registers whenever one of them changes. Register
 * handlers store what must be remembered, such as run bits, relays, modulation tables and start
 * times, and then mostly call Change, which gives the patch panel new lazy signals. Those lead to
 * Stage, Lug1, Lug2 and the two sync functions, which read the registers when they are evaluated.
 * Stage and a modulated Lug1 share Carrier, and Carrier and Sync both take their paces from
 * Modulated, so that the sync follows the carrier.
 */
#include "board/wave_generator.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "registers/wave_generator.h"

namespace board {

namespace {

using namespace reg::fpga;

const Attach<WaveGenerator> attach;

constexpr double codesPerVolt = 150.44;  // of the demo outputs
constexpr double socketCodes = 850;      // that make the front socket's full scale

// The front socket's offset: the code that gives 0 V, and codes per volt without and with the divider.
constexpr double offsetZero = 133376, offsetGain = 38721, dividedOffsetGain = 173470.08, divider = 4.48;

// The comparator that watches the socket.
constexpr double calibratorZero = 131072, calibratorGain = 13173.07;

// 0 to 1 V when a period begins, and back in its middle.
SignalPtr MakeSync(Time start, double period) {
    // Written this way round, the test also catches a period that is not a number. Sync relies on
    // 0 giving a flat signal.
    if (!(period > 0)) return MakeConstant(0);
    return MakePlayed(PlayedTable{{{{1, 0}}}, period / 2, false, start}, nanosecond);
}

// Stage, Lug1 and Lug2 each pass a seed of their own. A constant signal's level goes into the
// noise itself, which saves a sum.
SignalPtr WithNoise(SignalPtr signal, double vpp, std::uint64_t seed) {
    if (vpp <= 0) return signal;
    if (signal->Period() == 1) return MakeNoise(vpp, signal->Level(0), seed);  // on a constant level
    return MakeSum(std::move(signal), MakeNoise(vpp, 0, seed));
}

}  // namespace

WaveGenerator::WaveGenerator(Board& board)
    : mBoard(board), mPanel(board.Get<PatchPanel>()), mDacs(board.Get<DacBank>()), mChannels(board), mPlayer(board) {
    const auto change = [this](Place place, std::uint64_t) {
        if (place.asic == 0) Change();
    };
    // The run register is left out because its handler needs the bits from before the write as
    // well.
    for (int id = reg::R_wfm_frame_point1; id <= reg::B_dc_mux_reg_val_off; ++id)
        if (id != reg::wfm_run) board.OnWrite(static_cast<reg::Asic>(id), change);
    board.OnWrite(reg::demo_base, change);
    board.OnWrite(reg::dac_wavegen_offset, change);
    board.OnWrite(reg::wfm_run, [this](Place place, std::uint64_t bits) {
        if (place.asic != 0) return;
        const std::uint64_t before = std::exchange(mRun, bits);
        Change();
        mChannels.Run(before, bits);  // last: who looks for triggers from the change on sees what plays once
    });
    board.OnWrite(fg_control, [this](std::uint32_t value) { Control(value); });
    board.OnRead(fg_status, [this] { return Status(); });
    for (int number = throttle_config; number <= throttle_div_A; ++number)
        board.OnWrite(static_cast<reg::Fpga>(number), [this](std::uint32_t) { Change(); });
    for (int number = mod_arb_config; number <= mod_arb_pulse_period_count; ++number)
        board.OnWrite(static_cast<reg::Fpga>(number), [this](std::uint32_t) { Change(); });
    board.OnWrite(mod_arb_config, [this](std::uint32_t) { mModulationStart = mBoard.Now(); });
    board.OnWrite(mod_arb_sram_write_reg, [this](std::uint32_t word) {
        // The upper 12 bits are the address, the lower 18 a signed value. Shifting left by 14
        // brings its sign to the top, and shifting back spreads it: 0x3FFFF becomes -1.
        mModulation[word >> 20] = static_cast<std::int32_t>(word << 14) >> 14;
    });
    // The address is in bits 19 to 28 and the gain in the lowest 11 bits, where 1024 stands for a
    // gain of 1.
    board.OnWrite(mod_arb_amp_adj_sram_write_reg,
                  [this](std::uint32_t word) { mGains[word >> 19 & 1023] = word & 2047; });

    for (int id = reg::serial_demo_addr_start; id <= reg::serial_demo_config; ++id)
        board.OnWrite(static_cast<reg::Asic>(id), change);
    for (int id = reg::ladata_demo_sel0; id <= reg::ladata_demo_sel15; ++id)
        board.OnWrite(static_cast<reg::Asic>(id), change);
    board.OnWrite(reg::internBus_control, change);
    board.OnWrite(reg::serial_demo_config, [this](Place, std::uint64_t) { mPlayer.Start(); });
}

// Clears the run bits alone; relays and modulation tables stay as they are.
void WaveGenerator::Reset() {
    mRun = 0;
    Change();
}

void WaveGenerator::Change() {
    // Kept as a member because two use it: the socket's output, when its relay is on, and the
    // comparator in Status.
    mStage = LazySignal([this] { return Stage(); });
    mPanel.SetOutput(Output::wavegen, LazySignal([this] { return mOutputOn ? mStage.Get() : MakeConstant(0); }));
    mPanel.SetOutput(Output::demo, LazySignal([this] { return Lug1(); }));
    // Until a channel runs or has run, the compensation output is left as the panel has it.
    if (mRun != 0 || mChannels.HasRun()) mPanel.SetOutput(Output::compensation, LazySignal([this] { return Lug2(); }));
    mPanel.SetOutput(Output::generatorSync, LazySignal([this] { return Sync(); }));
    mPanel.SetOutput(Output::modulationSync, LazySignal([this] { return ModulationSync(); }));

    ConnectDemos();
}

void WaveGenerator::ConnectDemos() {
    const bool lends = mBoard.Value(reg::B_output_control) != 3;
    // The exchange makes this act on a change only, so repeated calls neither lend nor take back
    // twice.
    if (std::exchange(mLends, lends) != lends)
        for (const auto& [input, output] :
             {std::pair{PatchPanel::channel1, Output::demo}, std::pair{PatchPanel::channel2, Output::compensation}})
            lends ? mPanel.Lend(input, output) : mPanel.TakeBack(input);

    // What a logic input gets instead of its pin: a line of the player, or a bit of a channel's samples.
    constexpr int firstLine = 6, bitsOfSample = 10;
    // The player's lines go first, from pin 6 on. Otherwise sources 0 to 9 are bits of channel r
    // and 10 to 19 bits of channel g, so 13 is bit 3 of g. With a higher source the pin is given
    // back.
    for (int pin = 0; pin < PatchPanel::digital; ++pin) {
        const int line = pin - firstLine, source = static_cast<int>(mBoard.Value(reg::ladata_demo_sel0 + pin));
        if (mPlayer.ReplacesPins() && line >= 0 && line < DemoPlayer::lines) {
            mPanel.ReplacePin(pin, LazySignal([this, line] { return mPlayer.Line(line, -10, 10, nanosecond); }));
        } else if (source < 2 * bitsOfSample) {
            const auto channel = source < bitsOfSample ? GeneratorChannel::r : GeneratorChannel::g;
            mPanel.ReplacePin(
                pin, LazySignal([this, channel, source] { return mChannels.Bit(channel, source % bitsOfSample); }));
        } else {
            mPanel.GiveBackPin(pin);
        }
    }
}

// A write switches at most one relay, and the members remember the others. Change follows for
// other values too, since FullScale reads the attenuator from the same register.
void WaveGenerator::Control(std::uint32_t value) {
    using enum reg::eGeneratorRelay;
    switch (const reg::eGeneratorRelay relay = reg::generatorRelay.Of(value)) {
        case on:
        case off:
            mOutputOn = relay == on;
            break;
        case divided:
        case undivided:
            mDivided = relay == divided;
            break;
        default:
            break;
    }
    Change();
}

// Lists the stretches of constant frequency that make up one modulation period. An empty list
// means no modulation, which is what the callers test. A step is the number of table points per
// generatorStep.
WaveGenerator::Modulation WaveGenerator::Modulated() const {
    Modulation modulation;
    const std::uint32_t config = mBoard.Value(mod_arb_config);
    const auto add = [&](std::uint32_t ticks, double step) {
        // The gain table is addressed by the whole part of the step, held within its 1024 places.
        const auto place = static_cast<std::size_t>(std::clamp(step, 0.0, 1023.0));
        const double gain =
            (config & reg::modulationGainTable) != 0 ? mGains[place] / 1024.0 : mChannels.Gain(GeneratorChannel::r);
        // Parts without ticks are dropped. The lower limit on the step keeps the callers'
        // divisions by the first step possible.
        if (ticks > 0) modulation.parts.push_back({ticks, std::max(step, 1e-9), gain});
    };
    constexpr double tick = 16.0 * nanosecond;
    if ((config & ~reg::modulationGainTable) == reg::modulatesFrequency) {
        const int shift = static_cast<int>(mBoard.Value(mod_arb_shift) & 31);
        // Full scale is a hair below a power of two: a gain of 131072 with shift 0 gives 1 -
        // 2^-18.
        const double span =
            mBoard.Value(mod_arb_gain) / 131072.0 * (std::ldexp(1.0, shift) - std::ldexp(1.0, shift - 18));
        const double points = mBoard.Value(mod_arb_freq_adj_times_update_interval) * 0x1p-18;  // in an update
        const std::uint32_t stop = std::min<std::uint32_t>(mBoard.Value(mod_arb_sram_stop_address), mModulation.size());
        if (points <= 0) return modulation;
        // One update of interval + 1 ticks is shared among the points it advances. An interval of
        // 9 is 160 ns, and with 2 points in an update each lasts 80 ns. The check above keeps 0
        // out of the division.
        modulation.tick = tick * (mBoard.Value(mod_arb_update_interval) + 1) / points;
        for (std::uint32_t i = mBoard.Value(mod_arb_sram_start_address); i < stop; ++i)
            add(1, mBoard.Value(mod_arb_offset) * 0x1p-18 + mModulation[i] * 0x1p-18 * span);
    } else if ((config & ~reg::modulationGainTable) == reg::shiftsFrequency) {
        // The low count is cut to the whole period, so that all - low can't wrap. A period of 100
        // with 30 low gives 30 and 70 ticks; with 120 low it gives 100 and 0, and add drops the
        // latter.
        const std::uint32_t all = mBoard.Value(mod_arb_pulse_period_count),
                            low = std::min(mBoard.Value(mod_arb_pulse_low_count), all);
        modulation.tick = tick;
        add(low, mBoard.Value(mod_arb_pulse_low_value) * 0x1p-18);
        add(all - low, mBoard.Value(mod_arb_pulse_high_value) * 0x1p-18);
    }
    return modulation;
}

// The front socket's stage counts one code more than the samples have, which its offset takes into account.
SignalPtr WaveGenerator::Carrier(double gain, double offset) const {
    // Puts together channel r's signal in volts, where gain is volts per code. The cases are tried
    // in order: a constant level, an empty memory, which gives the same as level 0, then modulated
    // frequency, plain playing, and playing under channel g's envelope.
    constexpr GeneratorChannel r = GeneratorChannel::r, g = GeneratorChannel::g;
    const double own = mChannels.Gain(r);
    offset += gain * mChannels.Offset(r);
    if (const auto level = mChannels.Level(r)) return MakeConstant(offset + gain * own * (*level + 1));
    GeneratorChannels::Playing playing = mChannels.Memory(r);
    if (playing.table.runs.empty()) return MakeConstant(offset + gain * own);

    // For products the offset is added afterwards, or the envelope would scale it too.
    const auto shifted = [offset](SignalPtr signal) {
        return offset == 0 ? signal : MakeSum(std::move(signal), MakeConstant(offset));
    };
    const Modulation modulation = Modulated();
    if (!modulation.parts.empty()) {
        // Played at one pace, then faster and slower. The low-pass takes of each frequency what it takes of a sine.
        const double pace = modulation.parts.front().step, points = playing.Period() / playing.table.pointTime;
        // What a Gaussian low-pass leaves of a sine, exp(-(2 pi f s)^2 / 2), with step / points as
        // the periods in one generatorStep.
        const auto passes = [points](double step) {
            const double turns = step / points * generatorSpread / static_cast<double>(generatorStep);
            return std::exp(-std::pow(2 * std::numbers::pi * turns, 2) / 2);
        };
        playing.table.pointTime = static_cast<double>(generatorStep) / pace;
        playing.table.start = 0;
        playing.once = false;
        std::vector<Pace> paces;
        PlayedTable gains{{}, modulation.tick, false, mModulationStart};
        for (const Modulation::Part& part : modulation.parts) {
            // The carrier is filtered at the first part's pace, so that loss is divided out and
            // the part's own put in. The first part thus keeps exactly its gain.
            const auto size = static_cast<float>(part.gain * passes(part.step) / passes(pace));
            paces.push_back({part.ticks * modulation.tick, part.step / pace});
            if (part.ticks > 1 || gains.runs.empty()) gains.runs.push_back({{}, part.ticks});
            gains.runs.back().points.push_back(size);
        }
        const SignalPtr carrier =
            MakePaced(MakePlayed(std::move(playing), generatorSpread, gain, gain), paces, mModulationStart);
        return shifted(MakeProduct(carrier, MakePlayed(std::move(gains), generatorSpread)));
    }
    if (mBoard.Value(reg::R_wfm_select) != 1)
        return MakePlayed(std::move(playing), generatorSpread, gain * own, gain * own + offset);
    // Channel g's codes become a factor, with 512 codes for 1.
    const SignalPtr envelope =
        MakePlayed(mChannels.Memory(g), generatorSpread, mChannels.Gain(g) / 512, mChannels.Offset(g) / 512);
    return shifted(MakeProduct(MakePlayed(std::move(playing), generatorSpread, gain * own, gain * own), envelope));
}

// Each attenuator step divides by 4: 6.9 V, 1.725 V and so on. The divider brings 6.9 V down to
// about 1.54 V.
double WaveGenerator::FullScale() const {
    return 6.9 / std::pow(4, reg::generatorAttenuator.Of(mBoard.Value(fg_control))) / (mDivided ? divider : 1);
}

SignalPtr WaveGenerator::Stage() const {
    // The full scale spread over the socket's codes, about 8.1 mV each at 6.9 V. In the offset
    // below, 38721 codes above its zero make +1 V without the divider.
    const double volts = FullScale() / socketCodes;
    const double offset =
        (mDacs.Code(reg::dac_wavegen_offset) - offsetZero) / (mDivided ? dividedOffsetGain : offsetGain);
    return WithNoise(Carrier(volts, offset), volts * mChannels.Noise(GeneratorChannel::r), 31);
}

SignalPtr WaveGenerator::WithLine(SignalPtr signal, int line) const {
    // Lines that already replace logic pins are not added to the lugs as well.
    if (!mPlayer.Plays() || mPlayer.ReplacesPins()) return signal;
    return MakeSum(std::move(signal), mPlayer.Line(line, 0, 2.5, generatorSpread));
}

SignalPtr WaveGenerator::Lug1() const {
    constexpr double volt = 1 / codesPerVolt;
    const std::uint64_t source = mBoard.Value(reg::B_output_control);
    // Sources other than 1 and 2 leave the lug at 0 V, but a line of the player still comes
    // through.
    if (source != 1 && source != 2) return WithLine(MakeConstant(0), 0);
    const GeneratorChannel channel = source == 1 ? GeneratorChannel::r : GeneratorChannel::g;
    // Only channel r can be modulated, and then Carrier has to build the signal; otherwise the
    // channel's own output will do.
    const bool modulated = source == 1 && (mBoard.Value(reg::R_wfm_select) == 1 || !Modulated().parts.empty());
    SignalPtr signal = modulated ? Carrier(volt, 0) : mChannels.Output(channel, volt, 0);
    return WithLine(WithNoise(std::move(signal), volt * mChannels.Noise(channel), 32), 0);
}

SignalPtr WaveGenerator::Lug2() const {
    constexpr double volt = 1 / codesPerVolt;
    // 31 codes, about 0.21 V, go on top of the signal on entry models.
    const double shift = mBoard.Type().platform == Platform::entry ? 31 * volt : 0;
    SignalPtr signal = mChannels.Output(GeneratorChannel::g, volt, shift);
    return WithLine(WithNoise(std::move(signal), volt * mChannels.Noise(GeneratorChannel::g), 33), 1);
}

SignalPtr WaveGenerator::Sync() const {
    const GeneratorChannels::Playing playing = mChannels.Memory(GeneratorChannel::r);
    const Modulation modulation = Modulated();
    if (modulation.parts.empty()) return MakeSync(playing.table.start, playing.Period());
    const double pace = modulation.parts.front().step;
    std::vector<Pace> paces;
    for (const Modulation::Part& part : modulation.parts)
        paces.push_back({part.ticks * modulation.tick, part.step / pace});
    // Without a point time there are no points, so MakeSync gets a period of 0 and stays flat.
    // Otherwise 1000 points at pace 4 give a period of 250 generator steps, which MakePaced then
    // stretches as it does the carrier's.
    const double points = playing.table.pointTime > 0 ? playing.Period() / playing.table.pointTime : 0;
    return MakePaced(MakeSync(0, points / pace * static_cast<double>(generatorStep)), paces, mModulationStart);
}

// The period is that of all parts together, from the modulation's start. Without parts it is the
// period of channel g's memory, which serves as the envelope in Carrier.
SignalPtr WaveGenerator::ModulationSync() const {
    const Modulation modulation = Modulated();
    double ticks = 0;
    for (const Modulation::Part& part : modulation.parts) ticks += part.ticks;
    if (ticks > 0) return MakeSync(mModulationStart, ticks * modulation.tick);
    const GeneratorChannels::Playing playing = mChannels.Memory(GeneratorChannel::g);
    return MakeSync(playing.table.start, playing.Period());
}

// The comparator between the socket and the calibrator's voltage.
std::uint32_t WaveGenerator::Status() const {
    // The stage is taken ahead of the output relay, so the comparator sees it with the output off
    // as well. With the bit set, 0 V is compared instead.
    const bool looksAtStage = (mBoard.Value(fg_control) & 0x80) == 0;
    const double volts = looksAtStage ? mStage.Get()->Level(mBoard.Now()) : 0;
    // The threshold falls as the calibrator's code rises: 131072 is 0 V, and about 13173 codes
    // more make -1 V. The result is 1 above it, else 0.
    return volts > (calibratorZero - mDacs.Code(reg::dac_calibrator)) / calibratorGain;
}

}  // namespace board
