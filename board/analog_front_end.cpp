#include "board/analog_front_end.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "board/delayed_signal.h"
#include "registers/store_path.h"

namespace board {

using namespace reg::preamp;

namespace {

const Attach<AnalogFrontEnd> attach;

// Volts at the chip's input that fill the screen, by coarse gain; the chip's gain is 0.390625 divided by them.
constexpr double fullScale[] = {0.05, 0.08,  0.08,  0.129, 0.129, 0.208, 0.262, 0.262,
                                0.42, 0.482, 0.482, 0.779, 0.957, 1.255, 1.55,  2.5};
constexpr double unityFullScale = 0.42;  // of the gain that the comparators always have

// The offset DAC: volts a code, and the code that gives 0 V.
constexpr double offsetStep = -4.03e-5, offsetZero = 131017;

// Comparator volts at each setting of the coarse level DAC from 2 on; the fine one takes 1/2770 V a code.
constexpr double coarseLevel[] = {0.54598, 0.45811,  0.37094,  0.28328,  0.19698,  0.10919,
                                  0.02576, -0.06219, -0.14816, -0.23574, -0.32277, -0.41038};
constexpr double coarseStep = 0.0873, fineStep = 1 / 2770.0;

// What can be off
const ErrorRow gainError{"gain", "%", ErrorRow::channel, {3, 1}};              // of each coarse gain
const ErrorRow vernierError{"vernier", "%", ErrorRow::channel, {1}};           // of its span
const ErrorRow zeroError{"zero", "mV", ErrorRow::channel, {2, 1}};             // of each input of the chip at each gain
const ErrorRow offsetError{"offset", "mV", ErrorRow::channel, {20, 12}};       // the offset DAC's zero
const ErrorRow offsetStepError{"step", "%", ErrorRow::channel, {0.3}};         // its volts per code
const ErrorRow rangeError{"range", "%", ErrorRow::channel, {2, 1}};            // of its other ranges
const ErrorRow dividerError{"divider", "%", ErrorRow::channel, {5, 2}};        // by 25 or 10
const ErrorRow sharedGainError{"sharedgain", "%", ErrorRow::channel, {2, 1}};  // while the partner channel is on
const ErrorRow sharedZeroError{"sharedzero", "mV", ErrorRow::channel, {5, 1}};
const ErrorRow peakingError{"peaking", "codes", ErrorRow::channel, {10}};  // of each path's flat response
const ErrorRow levelError{"level", "mV", ErrorRow::channel, {10}};         // of each comparator
const ErrorRow levelStepError{"levelstep", "%", ErrorRow::channel, {1}};   // of its coarse and fine steps
const ErrorRow externalError{"external", "mV", ErrorRow::board, {20}};     // levels of the other inputs
const ErrorRow skewError{"skew", "ps", ErrorRow::channel, {2000}};         // converted later than channel 1
// Its comparators answer later. They are matched: detectors see all channels at once, so nothing could make up for it.
const ErrorRow answerError{"trigger", "ps", ErrorRow::channel, {50}};
const ErrorRow podError{"level", "mV", ErrorRow::pod, {50}};

// What a step's end needs: the code of the flatness DAC at which it comes at once, and the time constant otherwise.
// Indices: [1] 50 ohm; [1] behind the divider.
struct Flat {
    int code;
    double seconds;
};
constexpr Flat flat[2][2] = {{{121, 0.28e-3}, {102, 41e-6}}, {{119, 0.5e-3}, {122, 0.5e-3}}};
constexpr double creepPerCode = 0.0012;

SignalPtr Filtered(const SignalPtr& signal, double above, double bandwidth) {
    return (above > 0 ? signal->Above(above) : signal)->Limited(bandwidth);
}

}  // namespace

void Preamp::Write(std::uint32_t word) {
    mChip[word & 7] = word & 0xFFF;
    mControl = static_cast<std::uint8_t>(word >> reg::relayByte);
    // Latching relays, moved by pulses.
    switch (mControl & (relayHA | relay5E | relayRC)) {
        case relayHA:
            mDivided = mPlatform != Platform::entry;
            break;
        case relayRC:
            mDivided = mPlatform == Platform::entry || mDivided;
            break;
        case relayRC | relay5E:
            mDivided = false;
            break;
        case relayHA | relayRC:
            mFiftyOhm = true;
            break;
        case relay5E:
            mFiftyOhm = false;
            break;
        default:
            break;
    }
}

std::size_t Preamp::GainStage() const {
    std::size_t i = 0;
    while (i < std::size(gainStages) &&
           (gainStages[i].a != Chip(stageA) || gainStages[i].b != Chip(stageB) || gainStages[i].c != Chip(stageC)))
        ++i;
    return i;
}

double Preamp::CoarseGain() const {
    const std::size_t stage = GainStage();
    if (stage == std::size(gainStages)) return 1;
    return 0.390625 / fullScale[stage] * (1 + Error(gainError, static_cast<int>(stage)) / 100);
}

double Preamp::Vernier() const {
    return 1 + Chip(vernier) / 255.0 * (1 + Error(vernierError) / 100);
}

double Preamp::Divider() const {
    if (!mDivided) return 1;
    // The resistors of the 50 ohm path are the better ones.
    if (mFiftyOhm && mGigahertz) return 0.1 * (1 + 0.8 * Error(dividerError, 1) / 100);
    return 0.04 * (1 + Error(dividerError) / 100);
}

// Each of the chip's inputs has a zero of its own at each gain.
double Preamp::InputError() const {
    const int input = Chip(auxiliaryInput) != 0 ? 2 : Chip(directInput) != 0 ? 1 : 0;
    return Error(zeroError, 32 * input + static_cast<int>(GainStage())) / 1000 / Divider();
}

// Below 1 GHz the 50 ohm path has nothing of its own that could creep.
double Preamp::Creep() const {
    const bool isSet = mChip[flatness.chipRegister] != 0;
    if (!isSet || (mFiftyOhm && !mGigahertz)) return 0;
    const double best = flat[mFiftyOhm][mDivided].code + std::round(Error(peakingError, 2 * mFiftyOhm + mDivided));
    return (best - Chip(flatness)) * creepPerCode;
}

double Preamp::Level(int comparator) const {
    constexpr int last = std::size(coarseLevel) - 1, middle = 6;
    const int coarse = Chip(CoarseLevel(comparator)) - 2, place = std::clamp(coarse, 0, last);
    const int items = 16 * comparator;  // this comparator's: its zero or the fine step, then the coarse steps
    double level = coarseLevel[place] - (coarse - place) * coarseStep;
    if (mErrors.Any()) {
        for (int i = std::min(place, middle); i < std::max(place, middle); ++i) {
            const double off = (coarseLevel[i + 1] - coarseLevel[i]) * Error(levelStepError, items + 1 + i) / 100;
            level += place > middle ? off : -off;
        }
        level += Error(levelError, items) / 1000;
    }
    return level - Chip(FineLevel(comparator)) * fineStep * (1 + Error(levelStepError, items) / 100);
}

double Preamp::Shift(double offsetCode) const {
    const int range = mControl & offsetRange;
    double ratio = range == 1 ? 1 : 12.83;
    if (mPlatform == Platform::tarnik) ratio = range == 3 ? 1 : range == 1 ? 3.92 : 16.625;
    if (ratio != 1) ratio *= 1 + Error(rangeError, range) / 100;
    const double step = offsetStep * (1 + Error(offsetStepError) / 100);
    return ratio * (step * (offsetCode - offsetZero) + Error(offsetError) / 1000);
}

Preamp::Path Preamp::Signal(double offsetCode, bool sharesConverter) const {
    double gain = 512 * Divider() * CoarseGain() * Vernier(), middle = 128;
    if (sharesConverter) {
        gain *= 1 + Error(sharedGainError) / 100;
        middle += 512 * Error(sharedZeroError) / 1000;
    }
    const double shift = Shift(offsetCode) + PathError() + InputError();
    return {middle + gain * shift,   gain,    Coupling(),
            Chip(limitsSignal) != 0, Creep(), flat[mFiftyOhm][mDivided].seconds};
}

Preamp::Threshold Preamp::Trigger(int comparator, double offsetCode) const {
    const int coupling = Chip(triggerCoupling);  // 0 DC, 1 AC, 2 LF reject
    const bool hfReject = Chip(rejectsHighFrequencies), limited = Chip(limitsTrigger);
    const double gainCode = Chip(vernier), width = Chip(hysteresis);

    // Volts at the connector times this, plus the error, are volts at the comparator.
    const double gain = CoarseGain() * unityFullScale / 0.390625 * Divider() * (hfReject ? 1.011 : 1);
    const double error = 0.019 + (limited ? 2e-8 : 3e-8) * gainCode * gainCode + (hfReject ? 0.002 : 0) +
                         (coupling == 1   ? -0.005
                          : coupling == 2 ? -0.01
                                          : 0);
    const double shift = coupling == 0 ? Shift(offsetCode) + PathError() + InputError() : 0;
    Threshold threshold;
    threshold.enabled = Chip(ComparatorOn(comparator)) != 0;
    threshold.middle = (Level(comparator) - error) / gain - shift;
    threshold.width = 8.7e-5 * std::pow(width, 1.5) / Vernier() / gain;
    threshold.above = std::max(Coupling(), coupling == 1 ? 10.0 : coupling == 2 ? 50e3 : 0);
    threshold.bandwidth = hfReject ? 50e3 : limited ? 25e6 : 0;
    return threshold;
}

AnalogFrontEnd::AnalogFrontEnd(Board& board)
    : mBoard(board),
      mErrors(board.Get<Errors>()),
      mPanel(board.Get<PatchPanel>()),
      mProbes(board.Get<Probes>()),
      mDacs(board.Get<DacBank>()) {
    mPanel.OnChange([this] { mConnectedAt = mBoard.Now(); });
    for (int channel = 0; channel < 4; ++channel) mPreamps.emplace_back(board.Type(), mErrors, channel);
    for (int channel = 0; channel < board.Type().channels; ++channel)
        board.OnWrite(reg::fpga::fe_chan1_control + channel,
                      [this, channel](std::uint32_t word) { Write(channel, word); });
    board.OnWrite(reg::fpga::ext_aux_mode, [this](std::uint32_t word) {
        if ((word & (reg::externalToSensitive | reg::externalToNormal)) != 0)
            mSensitive = (word & reg::externalToSensitive) != 0;
        ++mWrites;
    });
    // Searches for the zeros of these inputs come from a side, and look only at the end of the way.
    board.OnWrite(reg::dac_ext_trigger, [this](Place, std::uint64_t) { RenewExternal(mExternal.signal); });
    for (int pod = 0; pod < 2; ++pod)
        board.OnWrite(reg::dac_pod1 + pod, [this, pod](Place, std::uint64_t) {
            for (int bit = 8 * pod; bit < 8 * pod + 8; ++bit) RenewPod(bit, mDigital[bit].signal);
        });
    board.OnWrite(reg::scope_store_config, [this](Place, std::uint64_t) { mWrites += mErrors.Any(); });
}

bool AnalogFrontEnd::SharesConverter(int channel) const {
    const auto isStored = [this](int one) {
        const Place place = mBoard.PlaceOf(one);
        return (reg::storedChannels.Of(mBoard.Value({place.asic}, reg::scope_store_config)) >> place.unit & 1) != 0;
    };
    return isStored(channel) && isStored(channel ^ 1);
}

SignalPtr AnalogFrontEnd::AtFiftyOhm(int channel) const {
    return mPreamps[channel].IsFiftyOhm() ? mProbes.Connector(channel, true) : nullptr;
}

void AnalogFrontEnd::Write(int channel, std::uint32_t word) {
    mPreamps[channel].Write(word);
    ++mWrites;
}

unsigned AnalogFrontEnd::Changes() {
    return mWrites + mProbes.Changes() + mDacs.Changes() + mErrors.Changes();
}

void AnalogFrontEnd::Refresh() {
    if (mSeen == Changes()) return;
    // Another signal may have come long before somebody looks, and may have triggered since.
    const unsigned before = std::exchange(mSeen, Changes());
    const unsigned connections = mPanel.Changes() - std::exchange(mSeenConnections, mPanel.Changes());
    mChangedAt = mSeen - before == connections ? mConnectedAt : mBoard.Now();
    const double bandwidth = mBoard.Type().bandwidth * 1e6;
    for (int channel = 0; channel < mBoard.Type().channels; ++channel) {
        const SignalPtr input = mProbes.Connector(channel, mPreamps[channel].IsFiftyOhm());
        const double code = mDacs.OffsetCode(channel);
        const Preamp::Path path = mPreamps[channel].Signal(code, mErrors.Any() && SharesConverter(channel));
        const double skew = mErrors.Of(skewError, channel) - mErrors.Of(skewError, 0);
        const Time late = FromSeconds(skew * 1e-12), answers = FromSeconds(mErrors.Of(answerError, channel) * 1e-12);
        SignalPtr seen = Filtered(input, path.above, path.limited ? 25e6 : bandwidth);
        if (path.creep != 0)
            if (SignalPtr creeping = seen->Creeping(path.creep, path.creepTime)) seen = std::move(creeping);
        mRecipes[channel] = {MakeDelayed(std::move(seen), late), path.zero, path.gain, 0};
        for (int i = 0; i < 2; ++i) {
            const Preamp::Threshold threshold = mPreamps[channel].Trigger(i, code);
            const double limit = threshold.bandwidth > 0 ? threshold.bandwidth : bandwidth;
            Renew(mTrigger[2 * channel + i],
                  threshold.enabled ? MakeDelayed(Filtered(input, threshold.above, limit), answers) : nullptr,
                  threshold.middle + threshold.width / 2, threshold.middle - threshold.width / 2);
        }
    }
    RenewExternal(mPanel.External());
    for (int bit = 0; bit < 16; ++bit) RenewPod(bit, mPanel.Digital(bit));
}

// A comparator keeps its state while the signal rests between its levels, wherever these were before.
void AnalogFrontEnd::Renew(Comparator& comparator, const SignalPtr& signal, double rises, double falls) const {
    comparator = {signal, rises, falls, comparator.StateAt(mBoard.Now())};
}

void AnalogFrontEnd::RenewExternal(const SignalPtr& signal) {
    const double level = mDacs.ExternalLevel(mSensitive) + mErrors.Of(externalError) / 1000;
    Renew(mExternal, signal, level + 0.005, level - 0.005);
}

void AnalogFrontEnd::RenewPod(int bit, const SignalPtr& signal) {
    const double level = mDacs.PodThreshold(bit / 8) + mErrors.Of(podError, bit / 8) / 1000;
    Renew(mDigital[bit], signal, level + 0.05, level - 0.05);
}

const ChannelRecipe& AnalogFrontEnd::Recipe(int channel) {
    Refresh();
    return mRecipes[channel];
}
const Comparator& AnalogFrontEnd::TriggerInput(int channel, int comparator) {
    Refresh();
    return mTrigger[2 * channel + comparator];
}
const Comparator& AnalogFrontEnd::ExternalInput() {
    Refresh();
    return mExternal;
}
const Comparator& AnalogFrontEnd::DigitalInput(int bit) {
    Refresh();
    return mDigital[bit];
}

}  // namespace board
